#!/usr/bin/env python3
"""The order of the house: who may include from whom.

engine/ stands alone, the game (Classes/) stands on it, host/ on both; server/ and tools/ share nothing with
them. Tests may include from everywhere. Within the game and within the server the rooms stand on each other in
the order of ROOMS; upwards.txt lists the includes that still point the other way, and no new one may join them.

Prints every include that breaks this. `--list` prints upwards.txt as it would be today.
"""
import re
import sys
from pathlib import Path

HOUSE = Path(__file__).resolve().parents[2]
KNOWN = Path(__file__).with_name('upwards.txt')
ALLOWED = {
    'engine': {'engine'},
    'Classes': {'Classes', 'engine'},
    'host': {'host', 'Classes', 'engine'},
    'server': {'server'},
    'tools': {'tools'},
}
ROOMS = {
    'Classes': ['Tools', 'Parse', 'NetWork', 'CoreFight', 'UI'],
    'server': ['store', 'rules', 'wire', 'duels'],
}
SWITCHERS = {'SceneManager.h', 'SystemManager.h', 'Stages.h', 'GameApplication.h'}  # they know all screens
INCLUDE = re.compile(r'^\s*#\s*include\s*"([^"]+)"', re.MULTILINE)


def target(source, name):
    """The included file, from the top folder; None when it is no file of this house."""
    for base in (source.parent, HOUSE, HOUSE / 'Classes', HOUSE / 'server', HOUSE / 'tests'):
        file = (base / name).resolve()
        if file.is_file() and file.is_relative_to(HOUSE):
            return file.relative_to(HOUSE)
    return None


def floor(file):
    """How high the room of a file stands in its house; None for what belongs to no room."""
    parts = file.parts
    rooms = ROOMS.get(parts[0], [])
    room = parts[1]
    if room in SWITCHERS:
        room = 'UI'
    return rooms.index(room) if room in rooms else None


def includes():
    for folder in ALLOWED:
        for file in sorted((HOUSE / folder).rglob('*')):
            if file.suffix in ('.h', '.cpp', '.inc'):
                for name in INCLUDE.findall(file.read_text()):
                    yield folder, file.relative_to(HOUSE), name, target(file, name)


def main():
    wrong, upwards = [], []
    for folder, source, name, included in includes():
        if included is None or included.parts[0] not in ALLOWED[folder]:
            wrong.append(f'{source} includes "{name}"')
            continue
        here, there = floor(source), floor(included)
        if here is not None and there is not None and there > here:
            upwards.append(f'{source} {name}')
    if '--list' in sys.argv:
        print('\n'.join(upwards))
        return 0
    known = KNOWN.read_text().split('\n')
    wrong += [f'{line}: points upwards' for line in upwards if line not in known]
    wrong += [f'{line}: is mended, take it out of {KNOWN.name}' for line in known if line and line not in upwards]
    print('\n'.join(wrong))
    return 1 if wrong else 0


if __name__ == '__main__':
    sys.exit(main())
