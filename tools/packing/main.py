"""Makes the resource pack from assets/, repeating only the steps whose sources have changed.

The pack has two parts: `packaged` is installed with the game, and `unpacked` is the content of the archive "yy.yy", which the
game unpacks at its first start.
"""
import argparse
import glob
import hashlib
import json
import os
import re
import subprocess
import sys
import time

from . import draw, effects, fonts, icons, layouts, names, particles, pictures, sheets, sounds, sources, texts, widgets
from .jobs import Jobs
from .sources import ROOT, Fault

LAYOUT_PICTURES = 'StudioRes/UI/images/General'     # folder of the pictures that only layouts use
LIST = 'files.txt'


def place(folder, name):
    """Returns the path of a file in the pack. If its folder in the manifest ends with "/", the file belongs to the archive."""
    if folder.endswith('/'):
        return os.path.join('unpacked', folder.strip('/'), name)
    return os.path.join('packaged', folder, name)


def fingerprint(*patterns):
    """Returns a text that changes whenever one of the files changes."""
    found = sorted(p for pattern in patterns for p in glob.glob(os.path.join(ROOT, pattern), recursive=True) if os.path.isfile(p) and '__pycache__' not in p)
    return hashlib.sha1(repr([(p, os.stat(p).st_mtime_ns) for p in found]).encode()).hexdigest()


class Pack:
    def __init__(self, out):
        self.out, self.jobs = out, Jobs(out)
        self.manifest = sources.read('manifest.json')
        self.extra = set()          # files that steps and jobs write in addition to the targets of the jobs
        self.changed = False

    def once(self, name, key, step):
        """Runs a step if its key has changed or one of its files is missing. Otherwise returns the step's previous result.

        A step returns its result and the files that it has written.
        """
        before = self.jobs.state.get('.' + name)
        if before and before['key'] == key and all(os.path.exists(os.path.join(self.out, f)) for f in before.get('files', [])):
            return before['found']
        found, files = step()
        self.changed = True
        self.jobs.state['.' + name] = {'key': key, 'found': found, 'files': files}
        return found

    def table(self, name):
        with open(os.path.join(self.out, 'tables', name + '.json'), encoding='utf-8') as file:
            return json.load(file)

    # ------------------------------------------------------------ steps

    def tables(self):
        def step():
            done = subprocess.run([sys.executable, os.path.join(ROOT, 'tools', 'tables'), '--out', os.path.join(self.out, 'tables')],
                                  capture_output=True, text=True)
            if done.returncode:
                raise Fault((done.stderr + done.stdout).strip())
            return None, ['tables/card_config.json', 'tables/ani_config.json']
        self.once('tables', fingerprint('assets/tables/*', 'tools/tables', 'assets/effects/*', 'assets/sounds/*'), step)

    def layouts(self):
        """Writes all layouts and returns the pictures and fonts that they use."""
        specs = names.layouts(self.manifest)

        def step():
            made, finisher = layouts.all_layouts(specs)
            for fault in finisher.faults[:]:
                if fault.startswith('plain:'):
                    finisher.faults.remove(fault)
                    finisher.faults.append('assets/manifest.json: ' + fault[7:])
            if finisher.faults:
                raise Fault('\n'.join(finisher.faults))
            files = []
            for name, layout in made.items():
                files.append(place(specs[name]['folder'] if name in specs else 'StudioRes/UI/CSD', name))
                layouts.write(os.path.join(self.out, files[-1]), layout)
            return {'pictures': finisher.pictures, 'fonts': finisher.fonts, 'files': files}, files
        found = self.once('layouts', fingerprint('assets/layouts/**', 'assets/*.json', 'assets/tables/*', 'assets/drawings/*', 'tools/packing/*.py'), step)
        self.extra |= set(found['files'])
        return found

    def effects(self):
        animations = self.table('ani_config')
        specs = names.spines(self.manifest, animations)

        def step():
            files = effects.write_effects(os.path.join(self.out, 'unpacked', 'SpineAnime'), specs)
            return files, ['unpacked/SpineAnime/' + f for f in files]
        code = fingerprint('assets/effects/**', 'assets/drawings/fx_*', 'assets/drawings/gem_*', 'tools/packing/effects.py', 'tools/packing/sheets.py',
                           'tools/packing/draw.py')
        files = self.once('effects', code + hashlib.sha1(json.dumps(specs, sort_keys=True).encode()).hexdigest(), step)
        self.extra |= {'unpacked/SpineAnime/' + f for f in files}

    def sounds(self):
        wanted = names.sounds(self.manifest, self.table('ani_config'))
        work = os.path.join(self.out, 'work')
        made = self.once('sounds', fingerprint('assets/sounds/**', 'tools/packing/sounds.py') + sources.ART, lambda: (sounds.written(work), []))
        if missing := [f'assets/sounds: no recipe for "{name}"' for name in wanted if name not in made]:
            raise Fault('\n'.join(missing))
        for name, sound in made.items():
            self.jobs.add(place('Music/', name), sounds.mp3, sound, name, sounds.stamps(sound))

    def pictures(self, named):
        """Adds the jobs for all pictures. `named` maps the pictures that layouts use to the layouts."""
        made = {**pictures.fixed_pictures(), **pictures.card_pictures(self.table('card_config'))}
        frames, faults = names.frame_names(self.manifest), []
        for name, (recipe, *arguments) in made.items():
            folder = names.image_folder(self.manifest, name)
            if folder:
                self.jobs.add(place(folder, name), recipe, *arguments)
        for name, where in named.items():
            if (name in made and names.image_folder(self.manifest, name)) or name in frames:
                continue
            recipe = layout_picture(name)
            if recipe:
                self.jobs.add(place(LAYOUT_PICTURES, name), *recipe)
            else:
                faults.append(f'{where}: no picture "{name}"')
        for name, spec in self.manifest['images'].items():
            if not spec.get('pattern') and name not in made and (not spec.get('frame_of') or spec.get('also_file')):
                faults.append(f'assets/manifest.json: no recipe for the picture "{name}"')
        if faults:
            raise Fault('\n'.join(faults))

    def sheets(self):
        for name, spec in self.manifest['sheets'].items():
            path = place(spec['folder'], name)
            self.jobs.add(path, sheets.sheet, spec['frames'], spec['texture'], 1024)
            self.extra.add(os.path.join(os.path.dirname(path), spec['texture']))

    def fonts(self, named):
        for name, source in fonts.FACES.items():
            self.jobs.add(place('fonts', name), fonts.copied, source)
        self.jobs.add(place('fonts', 'pictures.ttf'), fonts.part, fonts.FONTS + 'noto/NotoColorEmoji.ttf', fonts.NEW_EMOJI)
        for name, style in fonts.BITMAP.items():
            path = place(self.manifest['fonts'][name]['folder'], name)
            self.jobs.add(path, fonts.bitmap, *style)
            self.extra.add(path[:-4] + '_font.png')
        for name, where in named.items():
            if name not in fonts.FACES and name not in fonts.BITMAP:
                raise Fault(f'{where}: no font "{name}"')

    def small_files(self):
        for name, system in particles.files().items():
            self.jobs.add(place('effect', name), particles.write, system)
        self.jobs.add(place('effect', 'ember.png'), icons.soft_halo, 32, 32, '#ffffff')
        self.jobs.add('packaged/icon.png', icons.window_icon)
        words = texts.read()
        self.jobs.add('unpacked/languages.xml', write_text, texts.languages(words['downloaded'] | words['literals'], True))
        self.jobs.add(place('JsonData', 'locallanguages.xml'), write_text, texts.languages(words['packaged'], False))
        self.jobs.add(place('JsonData', 'channel.xml'), write_text, texts.channel())
        self.jobs.add('packaged/settings.json', write_text, json.dumps(sources.read('settings.json'), indent=2))

    def sweep(self):
        """Removes files that no source makes any more. Fails if two files have the same name, because the game finds them by name."""
        wanted, seen, removed = set(self.jobs.list) | self.extra | {place('JsonData', 'yy.yy'), place('JsonData', 'aa.xml'), 'packaged/' + LIST}, {}, False
        for at in ('packaged', 'unpacked'):
            for folder, _, files in os.walk(os.path.join(self.out, at)):
                for name in files:
                    path = os.path.relpath(os.path.join(folder, name), self.out)
                    if path not in wanted:
                        os.remove(os.path.join(self.out, path))
                        removed = True
                    elif name in seen:
                        raise Fault(f'two files are called "{name}": {seen[name]} and {path}')
                    else:
                        seen[name] = path
        return removed

    def archive(self):
        tree = os.path.join(self.out, 'unpacked')
        stamps = sorted((p, os.stat(p).st_mtime_ns) for at, _, files in os.walk(tree) for p in (os.path.join(at, f) for f in files))
        key = hashlib.sha1(repr((stamps, texts.RESOURCE_VERSION)).encode()).hexdigest()
        folder = os.path.join(self.out, 'packaged', 'JsonData')

        def step():
            texts.archive(tree, folder)
            return None, [place('JsonData', 'yy.yy'), place('JsonData', 'aa.xml')]
        self.once('archive', key, step)

    def list_packaged(self):
        """Lists the installed files. The game reads this list on Android, where it cannot search folders."""
        folder = os.path.join(self.out, 'packaged')
        found = sorted(os.path.relpath(os.path.join(at, f), folder) for at, _, files in os.walk(folder) for f in files)
        with open(os.path.join(folder, LIST), 'w', encoding='utf-8') as file:
            file.writelines(name + '\n' for name in found if name != LIST)

    def make(self):
        self.tables()
        found = self.layouts()
        self.effects()
        self.sounds()
        self.pictures(found['pictures'])
        self.sheets()
        self.fonts(found['fonts'])
        self.small_files()
        self.changed = bool(self.jobs.run()) or self.changed
        self.sweep()
        self.archive()
        self.list_packaged()
        if self.changed:
            self.jobs.save()


def write_text(target, text):
    with open(target, 'w', encoding='utf-8') as file:
        file.write(text)


def layout_picture(name):
    """Returns the recipe of a picture that only layouts use, or None.

    Its name is the name of a drawing with an optional size: "panel.png" has the drawing's own size, "panel-66.png" is scaled to
    66 percent, "bar_fill-300x20.png" is stretched to 300 x 20 points, and in "card_frame_0-268x150-85.png" the corners are scaled
    to 85 percent.
    """
    if name in pictures.EXTRA:
        return pictures.EXTRA[name]
    match = re.fullmatch(r'(\w+?)(?:-(\d+)(?:x(\d+)(?:-(\d+))?)?)?\.png', name)
    if not match:
        return None
    drawing, a, b, corners = match.groups()
    try:
        w, h = draw.natural_size(drawing)
    except FileNotFoundError:
        return None
    if b:
        a, b = int(a), int(b)
        if drawing == 'round_plate':
            return icons.round_plate, a
        if drawing not in widgets.EDGES:
            return icons.exact, drawing, a, b
        x, y = widgets.EDGES[drawing]
        scale = int(corners) / 100 if corners else min(1, a / (2 * x + 4), b / (2 * y + 2))
        return draw.nine, drawing, a, b, x, y, scale
    scale = int(a) / 100 if a else 1
    if drawing.startswith(('title', 'button_primary', 'button_second', 'button_leave', 'plate', 'bar_track')):
        return icons.slim, drawing, scale, widgets.EDGES[drawing][0]
    return icons.exact, drawing, w * scale, h * scale


def run():
    parser = argparse.ArgumentParser(description='Makes the resource pack from assets/.')
    parser.add_argument('--out', default=os.path.join(ROOT, 'build', 'pack'), metavar='DIR', help='folder for the pack (default: build/pack)')
    out, start = os.path.abspath(parser.parse_args().out), time.time()
    try:
        pack = Pack(out)
        pack.make()
    except Fault as fault:
        print(fault, file=sys.stderr)
        return 1
    if pack.changed:
        print(f'The pack is ready after {time.time() - start:.0f} s.')
    else:
        print('The pack is up to date.')
    return 0
