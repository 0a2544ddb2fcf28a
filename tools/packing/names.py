"""Names for the game's numbers, and the file names that the manifest's patterns stand for.

A pattern such as "%s_card_icon.jpg" stands for several files. The game's tables and the lists in this file say which.
"""
import re

COLOURS = ('blue', 'red', 'green', 'brown', 'yellow', 'purple', 'attack')      # of gems 0 to 6
CAMPS = (('bell', 'Larkhaven'), ('tree', 'Thornwick'), ('anvil', 'Anvil Deep'), ('trident', 'Saltspire'), ('flame', 'Cinderhold'))    # emblem, name
CITIES, RANKS = range(len(CAMPS)), (1, 2, 3)
VOICES = [f'{event}_{build}' for event in ('join', 'dead') for build in ('man', 'woman', 'beast', 'stone', 'spirit', 'dragon')]
ITEMS = ('gachacoin_item.png', 'gachadiamond_item.png', 'arenaticket_item.png', 'challengerefresh_item.png', 'elementrefresh_item.png')
STAGES = (8, 9, 10, 11, 12)             # the number of conquest stages in each city


def stages(widgets, file):
    """Replaces each widget that exists once per stage ("btn_1_%d") with one for every stage of the city. Leaves out optional ones."""
    city = re.fullmatch(r'zhengfuguanka(\d)(?:_0)?\.csb', file)
    if not city:
        return widgets
    found = []
    for widget in widgets:
        if '%d' not in widget['name']:
            found.append(widget)
        elif 'OPTIONAL' not in (widget.get('note') or ''):
            found += [{**widget, 'name': widget['name'].replace('%d', str(i))} for i in range(STAGES[int(city.group(1))])]
    return found


def layouts(manifest):
    """Returns the manifest's entries for layouts by file name."""
    filled = {
        '%s%s.csb': ['noticeiOS_Asia.csb'], 'dengji%d.csb': [f'dengji{n}.csb' for n in range(4)], 'SJCS_%s.csb': ['SJCS_en.csb'],
        'chengshinei%s.csb': [f'chengshinei{n}.csb' for n in CITIES], 'zhengfuguanka%s.csb': [f'zhengfuguanka{n}.csb' for n in CITIES],
        'zhengfuguanka%s_0.csb': [f'zhengfuguanka{n}_0.csb' for n in CITIES],
    }
    return {file: {**spec, 'widgets': stages([w for w in spec['widgets'] if file in w.get('only', [file])], file)}
            for name, spec in manifest['layouts'].items() for file in (filled[name] if spec.get('pattern') else [name])}


ANIMATION_STEP, SOUND_STEP = 0, 1       # types of steps in the table `ani_config`


def steps(animations, kind):
    """Returns the names of the animations or sounds in `ani_config`."""
    return sorted({row['name'] for row in animations.values() if isinstance(row, dict) and row.get('type') == kind and row.get('name')})


def spines(manifest, animations):
    """Returns the manifest's entries for animations by name."""
    filled = {
        '%s': ['interface_zskb_1'], '<step name>': steps(animations, ANIMATION_STEP),
        'interface_paihangbang0%d_1': [f'interface_paihangbang0{n}_1' for n in RANKS],
        'scene_%s_%d_%d': [f'scene_{city}_{n}_{n - 1}' for city in CITIES for n in (1, 2)],
    }
    found = {}
    for name, spec in manifest['spines'].items():
        for file in filled[name] if spec.get('pattern') else [name]:
            if file not in found or not spec.get('pattern'):
                found[file] = spec
    return found


def sounds(manifest, animations):
    """Returns the manifest's entries for sounds by file name."""
    filled = {'%s.mp3': [voice + '.mp3' for voice in VOICES], '<step name>': steps(animations, SOUND_STEP)}
    return {file: spec for name, spec in manifest['sounds'].items() for file in (filled[name] if spec.get('pattern') else [name])}


def image_folder(manifest, name):
    """Returns the folder of a picture, or None if the game never loads it as a file."""
    images = manifest['images']
    if name in images:
        return images[name]['folder']
    if name in ITEMS:
        return images['%s.png']['folder']
    if re.fullmatch(r'floor[1-4]\.png', name):
        return images['<floor picture>']['folder']
    for pattern, spec in images.items():
        if spec.get('pattern') and pattern != '%s.png' and (not spec.get('frame_of') or spec.get('also_file')):
            if fits(pattern, name):
                return spec['folder']
    return None


def fits(pattern, name):
    """Whether a file name is the pattern with numbers in place of "%s" and "%d"."""
    return re.fullmatch(re.escape(pattern).replace('%s', r'-?\d+').replace('%d', r'-?\d+'), name)


def frame_size(manifest, name):
    """Returns the size that a frame must have, or None if any size will do."""
    images = manifest['images']
    fitting = [images[name]] if name in images else [spec for pattern, spec in images.items() if spec.get('frame_of') and fits(pattern, name)]
    return fitting[0].get('size') if fitting else None


def frame_names(manifest):
    return {frame for sheet in manifest['sheets'].values() for frame in sheet['frames']}
