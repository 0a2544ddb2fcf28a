"""Makes files on all CPU cores, skipping those that are up to date.

A job consists of a target file, the function that makes it and the function's arguments. The target is up to date if nothing
that it depends on has changed: the arguments, the files that the job has read, and the functions and constants of this package
that the function uses.
"""
import hashlib
import json
import multiprocessing
import os
import subprocess
import sys
import time
import traceback
import types

from . import draw
from .sources import Fault


def code_of(function):
    """Returns the bytecode and constants of a function and of everything that it uses in this package.

    Unlike the source text, this does not change when lines move.
    """
    seen, found = set(), []

    def walk(code, scope):
        found.append(code.co_code.hex())
        for constant in code.co_consts:
            if isinstance(constant, types.CodeType):
                walk(constant, scope)
            else:
                found.append(repr(constant))
        names = [scope[n] for n in code.co_names if n in scope]
        modules = [v for v in names if isinstance(v, types.ModuleType) and v.__name__.startswith(__package__)]
        names += [vars(m)[n] for m in modules for n in code.co_names if n in vars(m)]
        for value in names:
            value = getattr(value, '__wrapped__', value)
            if isinstance(value, types.FunctionType):
                if value not in seen and value.__module__.startswith(__package__):
                    reach(value)
            elif isinstance(value, (int, float, str, tuple, list, dict)) and value is not draw.K:
                found.append(repr(value))

    def reach(function):
        seen.add(function)
        found.append(repr(function.__defaults__))
        walk(function.__code__, function.__globals__)

    reach(getattr(function, '__wrapped__', function))
    return ' '.join(found)


class Jobs:
    def __init__(self, out):
        self.out, self.list, self.state_file = out, {}, os.path.join(out, '.made')
        try:
            with open(self.state_file, encoding='utf-8') as file:
                self.state = json.load(file)
        except (OSError, ValueError):
            self.state = {}
        self.codes, self.stamps = {}, {}

    def add(self, path, function, *args):
        if path in self.list:
            raise Fault(f'two jobs make {path}')
        self.list[path] = (function, args)

    def key(self, function, args):
        if function not in self.codes:
            self.codes[function] = hashlib.sha1(code_of(function).encode()).hexdigest()
        return hashlib.sha1((self.codes[function] + json.dumps(args, sort_keys=True, default=str)).encode()).hexdigest()

    def stamp(self, path):
        if path not in self.stamps:
            try:
                self.stamps[path] = os.stat(path).st_mtime_ns
            except OSError:
                self.stamps[path] = 0
        return self.stamps[path]

    def fresh(self, path, key):
        before = self.state.get(path)
        return (before and before['key'] == key and os.path.exists(os.path.join(self.out, path))
                and all(self.stamp(name) == stamp for name, stamp in before['read'].items()))

    def run(self):
        """Makes the outdated files and returns their paths. If some jobs fail, finishes the others and then raises one Fault for all."""
        keys = {path: self.key(*job) for path, job in self.list.items()}
        stale = [path for path in self.list if not self.fresh(path, keys[path])]
        if not stale:
            return []
        faults, shown = [], time.time()
        work = [(os.path.join(self.out, path), path) + self.list[path] for path in stale]
        with multiprocessing.get_context('fork').Pool(os.cpu_count(), os.nice, (5,)) as pool:
            for done, (path, read, fault) in enumerate(pool.imap_unordered(make, work, 2), 1):
                if fault:
                    faults.append(fault)
                else:
                    self.state[path] = {'key': keys[path], 'read': {name: self.stamp(name) for name in read}}
                if time.time() - shown > 5:
                    shown = time.time()
                    print(f'  {done} of {len(stale)} files', flush=True)
        self.save()
        if faults:
            raise Fault('\n'.join(sorted(set(faults))))
        return stale

    def save(self):
        """Saves which files are up to date. Flushes the files to the disk first, so that the list is right even after a power failure."""
        os.makedirs(self.out, exist_ok=True)
        subprocess.run(['sync', '-f', self.out])
        self.state = {path: made for path, made in self.state.items() if path in self.list or path.startswith('.')}
        with open(self.state_file + '.new', 'w', encoding='utf-8') as file:
            json.dump(self.state, file)
        os.replace(self.state_file + '.new', self.state_file)


def writes(function):
    """Whether a recipe writes its file itself: then its first argument is called "target". All other recipes return a picture."""
    code = getattr(function, '__wrapped__', function).__code__
    return code.co_argcount > 0 and code.co_varnames[0] == 'target'


def save(target, image):
    dots = 72 * image.info.get('density', draw.K)
    if target.endswith('.jpg'):
        image.convert('RGB').save(target, 'JPEG', quality=88, dpi=(dots, dots))
    else:
        image.save(target, 'PNG', dpi=(dots, dots))


def make(work):
    """Runs one job. Returns its path, the files that it has read, and the error message or None."""
    target, path, function, args = work
    os.makedirs(os.path.dirname(target), exist_ok=True)
    draw.used.clear()
    try:
        if writes(function):
            function(target, *args)
        else:
            save(target, function(*args))
        return path, list(draw.used), None
    except Fault as fault:
        return path, [], str(fault)
    except Exception as error:
        place = traceback.extract_tb(sys.exc_info()[2])[-1]
        return path, [], f'{path}: {type(error).__name__}: {error} ({os.path.basename(place.filename)}:{place.lineno})'
