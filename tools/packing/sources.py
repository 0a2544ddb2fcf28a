"""Reads the sources in assets/: JSON files, and recipes, which are Python programs that print JSON."""
import glob
import json
import os
import re
import subprocess
import sys

ROOT = os.path.dirname(os.path.dirname(os.path.dirname(os.path.abspath(__file__))))

# The folder with the images, sounds and music of the installed art package: the newest version that has them all.
ART = max((core for core in glob.glob('/usr/share/games/wesnoth/*/data/core')
           if os.path.isdir(f'{core}/images') and os.path.isdir(f'{core}/music')), default='/usr/share/games/wesnoth')


class Fault(Exception):
    """A mistake in a source. The message names the source and the mistake."""


def typeset(text):
    """Replaces straight apostrophes with typographic ones."""
    return text.replace("'", '’')


def parsed(text, source):
    """Parses JSON text. Fails if an object contains the same member twice."""
    def members(pairs):
        found = dict(pairs)
        if len(found) < len(pairs):
            names = [name for name, _ in pairs]
            raise Fault(f'{source}: "{next(name for name in names if names.count(name) > 1)}" stands there twice')
        return found

    try:
        return json.loads(text, object_pairs_hook=members)
    except ValueError as error:
        raise Fault(f'{source}: not JSON: {error}') from None


def read(name):
    """Returns the content of a JSON file in assets/."""
    with open(os.path.join(ROOT, 'assets', name), encoding='utf-8') as file:
        return parsed(file.read(), f'assets/{name}')


def run_recipe(source):
    """Runs a recipe and returns the JSON that it prints. If it fails, raises a Fault with the file and line of the mistake."""
    done = subprocess.run([sys.executable, os.path.join(ROOT, source)], cwd=ROOT, capture_output=True, text=True)
    if done.returncode:
        fault = (done.stderr.strip().splitlines() or ['failed'])[-1]
        if f'{Fault.__name__}: ' in fault:
            fault = fault.split(': ', 1)[1]
            raise Fault(fault if fault.startswith('assets/') else f'{source}: {fault}')
        lines = dict(re.findall(rf'File "{ROOT}/(assets/[^"]+)", line (\d+)', done.stderr))      # the last line that was reached in each file
        places = [f'{file}:{line}' for file, line in lines.items()][-2:]
        raise Fault(': '.join([*(places or [source]), fault]))
    return parsed(done.stdout, source)


def folder(name):
    """Yields each source in a folder of assets/: its path, its name without the extension, and its content."""
    for path in sorted(glob.glob(os.path.join(ROOT, 'assets', name, '*.json')) + glob.glob(os.path.join(ROOT, 'assets', name, '*.py'))):
        stem, ending = os.path.splitext(os.path.basename(path))
        if not stem.startswith('_'):
            source = os.path.relpath(path, ROOT)
            yield source, stem, run_recipe(source) if ending == '.py' else read(f'{name}/{stem}.json')
