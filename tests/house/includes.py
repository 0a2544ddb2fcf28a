#!/usr/bin/env python3
"""The order of the house: who may include from whom.

engine/ stands alone, the game (Classes/) stands on it, host/ on both; server/ and tools/ share nothing with
them. Tests may include from everywhere. Prints every include that breaks this.
"""
import re
import sys
from pathlib import Path

HOUSE = Path(__file__).resolve().parents[2]
ALLOWED = {
    'engine': {'engine'},
    'Classes': {'Classes', 'engine'},
    'host': {'host', 'Classes', 'engine'},
    'server': {'server'},
    'tools': {'tools'},
}
INCLUDE = re.compile(r'^\s*#\s*include\s*"([^"]+)"', re.MULTILINE)


def target(source, name):
    """The top folder that the included file stands in; None when it is no file of this house."""
    for base in (source.parent, HOUSE, HOUSE / 'Classes', HOUSE / 'tests'):
        file = (base / name).resolve()
        if file.is_file() and file.is_relative_to(HOUSE):
            return file.relative_to(HOUSE).parts[0]
    return None


def sources():
    for folder in ALLOWED:
        for file in sorted((HOUSE / folder).rglob('*')):
            if file.suffix in ('.h', '.cpp', '.inc'):
                yield folder, file


def main():
    wrong = []
    for folder, file in sources():
        for name in INCLUDE.findall(file.read_text()):
            if target(file, name) not in ALLOWED[folder]:
                wrong.append(f'{file.relative_to(HOUSE)} includes "{name}"')
    print('\n'.join(wrong))
    return 1 if wrong else 0


if __name__ == '__main__':
    sys.exit(main())
