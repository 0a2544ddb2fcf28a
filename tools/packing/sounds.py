"""Sounds: what assets/sounds says, or a short tone for a name that it leaves out."""
import os
import subprocess

from . import sources
from .draw import PICTURES
from .sources import ROOT, Fault

FOLDER = os.path.join(ROOT, 'assets', 'sounds')
CORE = os.path.dirname(PICTURES)


def written(work):
    """File name -> what ffmpeg reads."""
    found = {}
    os.makedirs(work, exist_ok=True)
    os.environ['WORK'] = work
    places = {'{sounds}': os.path.join(CORE, 'sounds'), '{music}': os.path.join(CORE, 'music'), '{here}': FOLDER, '{work}': work}
    for source, _, said in sources.folder('sounds'):
        for name, arguments in said.items():
            if name in found:
                raise Fault(f'{source}: "{name}" is made twice')
            for mark, place in places.items():
                arguments = [a.replace(mark, place) for a in arguments]
            found[name] = arguments
    return found


def tone(name, kind):
    """A soft chord of its own for every name; music is a quiet minute."""
    pitch = 220 * 2 ** (sum(map(ord, name)) % 24 / 12)
    seconds = 20 if kind == 'music' else 0.4
    chord = '+'.join(f'0.1*sin(2*PI*{pitch * step:.1f}*t)' for step in (1, 1.25, 1.5))
    fade = f'afade=t=in:d={seconds / 20},afade=t=out:st={seconds * 0.3}:d={seconds * 0.7}'
    return ['-f', 'lavfi', '-i', f'aevalsrc={chord}:d={seconds}', '-af', fade]


def mp3(target, arguments, name, stamps):
    """Writes one sound. The stamps of its sources only make it new when one of them changes."""
    done = subprocess.run(['ffmpeg', '-v', 'error', '-y', *arguments, '-ar', '44100', '-map_metadata', '-1', *(() if '-b:a' in arguments or '-q:a' in arguments else ('-q:a', '4')),
                           '-f', 'mp3', target], capture_output=True, text=True, stdin=subprocess.DEVNULL)
    if done.returncode:
        raise Fault(f'assets/sounds: {name}: {(done.stderr.strip().splitlines() or ["ffmpeg failed"])[-1]}')


def stamps(arguments):
    """When the files among the arguments were written."""
    return [os.stat(a).st_mtime_ns for a in arguments if a.startswith('/') and os.path.isfile(a)]
