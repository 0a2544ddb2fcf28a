"""Checks that a finished pack contains everything that the manifest asks for, with the right sizes, positions and names."""
import io
import json
import os
import re
import xml.etree.ElementTree as ElementTree

from PIL import Image

from . import names, sources

PLACEHOLDER = re.compile(r'%%|%[-\d.]*l?[a-zA-Z]')
FRAMES = 60         # per second


class Check:
    def __init__(self, pack):
        self.pack, self.faults = pack, []
        self.manifest = sources.read('manifest.json')
        self.files = {}
        for at in ('packaged', 'unpacked'):
            top = os.path.join(pack, at)
            for folder, _, found in os.walk(top):
                for name in found:
                    path = os.path.join(folder, name)
                    self.files[os.path.relpath(path, top).replace(os.sep, '/')] = path

    def fault(self, text):
        self.faults.append(text)

    def path(self, folder, name):
        found = self.files.get(f'{folder.strip("/")}/{name}'.lstrip('/'))
        if not found:
            self.fault(f'{folder.strip("/") or "top folder"}: no file "{name}"')
        return found

    def document(self, path):
        try:
            with open(path, encoding='utf-8') as file:
                return json.load(file)
        except ValueError as error:
            self.fault(f'{os.path.basename(path)}: not JSON: {error}')
            return {}

    def table(self, name):
        return self.document(os.path.join(self.pack, 'tables', name + '.json'))

    # ------------------------------------------------------------ layouts

    def layouts(self):
        for name, spec in names.layouts(self.manifest).items():
            path = self.path(spec['folder'], name)
            if path:
                self.layout(name, spec, self.document(path))

    def layout(self, name, spec, layout):
        if spec.get('size') and layout.get('size') != spec['size']:
            self.fault(f'{name}: size {layout.get("size")} instead of {spec["size"]}')
        frames = (spec.get('timeline') or {}).get('frames', 0)
        if last_frame(layout) < frames and frames > FRAMES:         # timelines of up to a second may be shorter
            self.fault(f'{name}: {last_frame(layout)} frames instead of {frames}')
        parents = {widget['name']: widget.get('parent') for widget in spec['widgets']}
        with_fixed_children = set()         # these must not move either
        for widget in spec['widgets']:
            parent = widget.get('parent') if widget.get('fixed') else None
            while parent:
                with_fixed_children.add(parent)
                parent = parents.get(parent)
        for widget in spec['widgets']:
            self.widget(name, widget, layout, widget['name'] in with_fixed_children)

    def widget(self, name, widget, layout, has_fixed_children):
        parent, what = widget.get('parent'), widget['name']
        homes = [layout] if not parent else [n for n in walk(layout) if n.get('name') == parent]
        found = [n for home in homes for n in home.get('nodes', []) if n.get('name') == what]
        if not found:
            self.fault(f'{name}: no "{what}" in {parent or "the root"}')
            return
        fitting = [n for n in found if n.get('type', 'node') == widget['type']]
        if not fitting:
            self.fault(f'{name}: "{what}" is a {found[0].get("type", "node")} instead of a {widget["type"]}')
            return
        node = fitting[0]
        if 'tag' in widget and node.get('tag', -1) != widget['tag']:
            self.fault(f'{name}: "{what}" has the tag {node.get("tag", -1)} instead of {widget["tag"]}')
        if widget.get('fixed') or has_fixed_children:
            wanted = {'at': widget.get('at'), 'scale': widget.get('scale') or 1, 'turn': 0, 'anchor': widget.get('anchor') or anchor(node)}
            if widget.get('fixed') and widget['type'] != 'sprite':
                wanted['size'] = widget.get('size')
            actual = {'at': [0, 0], 'scale': 1, 'turn': 0, 'anchor': anchor(node), **node}
            for member, value in wanted.items():
                if value is not None and actual.get(member) != value:
                    self.fault(f'{name}: "{what}" has {member} {actual.get(member)} instead of {value}')

    # ------------------------------------------------------------ other files

    def sheets(self):
        for name, spec in self.manifest['sheets'].items():
            path = self.path(spec['folder'], name)
            self.path(spec['folder'], spec['texture'])
            frames = self.document(path).get('frames', {}) if path else {}
            for frame in spec['frames']:
                if frame not in frames:
                    self.fault(f'{name}: no frame "{frame}"')
                elif (size := names.frame_size(self.manifest, frame)) and frames[frame][2:] != size:
                    self.fault(f'{name}: "{frame}" has the size {frames[frame][2:]} instead of {size}')

    def images(self):
        cards = [row['picture'] for row in self.table('card_config')]
        for name, spec in self.manifest['images'].items():
            if spec.get('frame_of') and not spec.get('also_file'):
                continue
            for file in image_files(name, cards) if spec.get('pattern') else [name]:
                path = self.path(spec['folder'], file)
                if path and spec.get('size'):
                    self.image(path, file, spec['size'])

    def image(self, path, name, wanted):
        with Image.open(path) as image:
            dots = round((image.info.get('dpi') or (72, 72))[0] / 72)
            size = [image.width / dots, image.height / dots]
        if size != wanted:
            self.fault(f'{name}: {size[0]:g} x {size[1]:g} points instead of {wanted[0]} x {wanted[1]}')

    def spines(self):
        for name, spec in names.spines(self.manifest, self.table('ani_config')).items():
            skeleton, atlas = self.path(spec['folder'], name + '.json'), self.path(spec['folder'], name + '.atlas')
            if not skeleton or not atlas:
                continue
            made = self.document(skeleton).get('animations', {})
            self.path(spec['folder'], self.document(atlas).get('picture', ''))
            for animation in spec['animations']:
                if animation not in made:
                    self.fault(f'{name}.json: no animation "{animation}"')
                    continue
                max_seconds, frames = spec.get('length'), last_frame(made[animation])
                if isinstance(max_seconds, dict):
                    max_seconds = max_seconds.get(animation)
                if max_seconds and animation not in spec.get('loops', []) and frames > max_seconds * FRAMES + 0.5:
                    self.fault(f'{name}.json: "{animation}" takes {frames / FRAMES:.2f} s, longer than {max_seconds} s')

    def sounds(self):
        for name, spec in names.sounds(self.manifest, self.table('ani_config')).items():
            path = self.path(spec['folder'], name)
            if path and os.path.getsize(path) < 500:
                self.fault(f'{name}: the sound is empty')

    def other_files(self):
        for kind in ('fonts', 'particles', 'data'):
            for name, spec in self.manifest[kind].items():
                if spec['folder'] and not spec.get('pattern'):
                    self.path(spec['folder'], name)

    def texts(self):
        words = sources.read('texts.json')
        for section, folder, name in (('downloaded', '/', 'languages.xml'), ('packaged', 'JsonData', 'locallanguages.xml')):
            path = self.path(folder, name)
            root = ElementTree.parse(path).getroot() if path else ElementTree.Element('none')
            english = next((e for e in root if e.get('id') == 'en'), [])
            found = {e.get('key'): e.get('value') for e in reversed(list(english))}
            for key, text in words[section].items():
                if key not in found:
                    self.fault(f'{name}: no text "{key}"')
                elif PLACEHOLDER.findall(found[key]) != PLACEHOLDER.findall(text['en']):
                    self.fault(f'{name}: "{key}" does not have the same placeholders as "{text["en"]}"')

    def archive(self):
        index, packed = self.path('JsonData', 'aa.xml'), self.path('JsonData', 'yy.yy')
        if not index or not packed:
            return
        with open(packed, 'rb') as file:
            data, at = io.BytesIO(file.read()), 12
        for entry in ElementTree.parse(index).getroot():
            data.seek(at)
            path = entry.get('filepath')
            plain = os.path.join(self.pack, 'unpacked', path)
            content = data.read(int(entry.get('size')))
            if not os.path.exists(plain) or open(plain, 'rb').read() != content:
                self.fault(f'yy.yy: "{path}" differs from the file in "unpacked"')
                return
            at += len(content) + 13

    def run(self):
        for part in (self.layouts, self.sheets, self.images, self.spines, self.sounds, self.other_files, self.texts, self.archive):
            part()
        return self.faults


def walk(node):
    for child in node.get('nodes', []):
        yield child
        yield from walk(child)


def anchor(node):
    """Returns the default anchor of a node."""
    return [0, 0] if node.get('type', 'node') in ('node', 'panel', 'scroll view', 'layout') else [0.5, 0.5]


def last_frame(timed):
    """Returns the last frame of a layout or of an animation."""
    if 'length' in timed:
        return timed['length']
    return max((key[0] for tracks in timed.get('tracks', {}).values() for keys in tracks.values() for key in keys), default=0)


def image_files(pattern, cards):
    """Returns the file names that a pattern stands for."""
    two, six, cities = range(1, 3), range(6), names.CITIES
    fills = {
        '%d_card_load.jpg': range(1, 6), 'zhujue_0%d.png': two, 'zhujue_0%d_1.png': two, 'zhujue_0%d_1_1.png': two, 'icon_touxiang0%d.png': two,
        'pic_xinshoutouxiang0%d.png': six, 'icon_gongji_%d.png': range(5),
        'icon_pinzhi%d.png': range(-1, 5), 'pic_pinzhi%d.png': (-1, 1, 2, 3, 4), 'pic_bg%s_1.jpg': cities, 'pic_bg%s_2.jpg': cities,
        'cellar_%s.png': cities, 'tuteng_%d.png': cities, 'tuteng_%s_qi.png': cities, 'icon_tiantibaoxiang0%d.png': range(6),
        'icon_tiantibaoxiang0%d_open.png': range(1, 6), 'icon_paiming0%d.png': range(1, 4), 'pic_debuff%d.png': six,
        '%d_card_img.jpg': list(range(1, 12)) + cards,
    }
    if pattern == '%s.png':
        return names.ITEMS
    if pattern == '<floor picture>':
        return [f'floor{n}.png' for n in range(1, 5)]
    return [re.sub('%[sd]', str(value), pattern) for value in fills.get(pattern, cards)]
