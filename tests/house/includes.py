"""Checks which folders include which.

engine/ includes nothing else. The game (Classes/) may include engine/, and host/ may include both. server/ and tools/ share no code
with them. Tests may include everything. LAYERS lists the layers within the game and within the server from the bottom up: a file
should only include files of its own layer and of those below. upwards.txt lists the old exceptions, and there must not be new ones.

Prints all includes that break these rules. `--list` prints what upwards.txt should contain now.
"""
import re
import sys
from pathlib import Path

ROOT = Path(__file__).resolve().parents[2]
EXCEPTIONS = Path(__file__).with_name('upwards.txt')
ALLOWED = {
    'engine': {'engine'},
    'Classes': {'Classes', 'engine'},
    'host': {'host', 'Classes', 'engine'},
    'server': {'server'},
    'tools': {'tools'},
}
LAYERS = {
    'Classes': ['Tools', 'Parse', 'NetWork', 'CoreFight', 'UI'],
    'server': ['store', 'rules', 'wire', 'duels'],
}
TOP_FILES = {'SceneManager.h', 'SystemManager.h', 'Stages.h', 'GameApplication.h'}  # in Classes/; they use all screens
INCLUDE = re.compile(r'^\s*#\s*include\s*"([^"]+)"', re.MULTILINE)


def target(source, name):
    """Returns the path of the included file, or None if this project has no such file."""
    for base in (source.parent, ROOT, ROOT / 'Classes', ROOT / 'server', ROOT / 'tests'):
        file = (base / name).resolve()
        if file.is_file() and file.is_relative_to(ROOT):
            return file.relative_to(ROOT)
    return None


def layer(file):
    """Returns the number of a file's layer, or None if it belongs to no layer."""
    top, folder = file.parts[:2]
    layers = LAYERS.get(top, [])
    if folder in TOP_FILES:
        folder = 'UI'
    return layers.index(folder) if folder in layers else None


def includes():
    for folder in ALLOWED:
        for file in sorted((ROOT / folder).rglob('*')):
            if file.suffix in ('.h', '.cpp', '.inc'):
                for name in INCLUDE.findall(file.read_text()):
                    yield folder, file.relative_to(ROOT), name, target(file, name)


def main():
    faults, upwards = [], []
    for folder, source, name, included in includes():
        if included is None or included.parts[0] not in ALLOWED[folder]:
            faults.append(f'{source} includes "{name}"')
            continue
        own, other = layer(source), layer(included)
        if own is not None and other is not None and other > own:
            upwards.append(f'{source} {name}')
    if '--list' in sys.argv:
        print('\n'.join(upwards))
        return 0
    known = EXCEPTIONS.read_text().split('\n')
    faults += [f'{line}: includes a higher layer' for line in upwards if line not in known]
    faults += [f'{line}: no longer exists, so remove it from {EXCEPTIONS.name}' for line in known if line and line not in upwards]
    print('\n'.join(faults))
    return 1 if faults else 0


if __name__ == '__main__':
    sys.exit(main())
