"""Prints all effects: {"<name>": {"parts": [...], "animations": {...}}, ...}."""
import importlib
import json
import os
import sys

import _stage

for file in sorted(os.listdir(_stage.HERE)):
    if file.startswith('_') and file.endswith('.py'):
        importlib.import_module(file[:-3])

NAMES = set(_stage.EFFECTS)


def made(name):
    """Runs the recipe of an effect and returns the finished Effect."""
    effect = _stage.Effect(name)
    _stage.EFFECTS[name](effect)
    return effect


if __name__ == '__main__':
    json.dump({name: made(name).document() for name in _stage.EFFECTS}, sys.stdout, separators=(',', ':'))
