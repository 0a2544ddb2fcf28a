"""What numbers are called, and which files the manifest's names stand for: places to fill ("%s_card_icon.jpg") are filled from the
game's tables."""
import re

COLOURS = ('blue', 'red', 'green', 'brown', 'yellow', 'purple', 'attack')      # of the gems, by their numbers
CAMPS = (('bell', 'Larkhaven'), ('tree', 'Thornwick'), ('anvil', 'Anvil Deep'), ('trident', 'Saltspire'), ('flame', 'Cinderhold'))    # sign and city
CITIES, RANKS = range(len(CAMPS)), (1, 2, 3)
VOICES = [f'{event}_{build}' for event in ('join', 'dead') for build in ('man', 'woman', 'beast', 'stone', 'spirit', 'dragon')]
ITEMS = ('gachacoin_item.png', 'gachadiamond_item.png', 'arenaticket_item.png', 'challengerefresh_item.png', 'elementrefresh_item.png')


STAGES = (8, 9, 10, 11, 12)             # conquest stages of the five cities


def stages(widgets, file):
    """Widgets that exist once for each stage of a city ("btn_1_%d"); what a stage may have or not is left out."""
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
    """File name -> entry."""
    filled = {
        '%s%s.csb': ['noticeiOS_Asia.csb'], 'dengji%d.csb': [f'dengji{n}.csb' for n in range(4)], 'SJCS_%s.csb': ['SJCS_en.csb'],
        'chengshinei%s.csb': [f'chengshinei{n}.csb' for n in CITIES], 'zhengfuguanka%s.csb': [f'zhengfuguanka{n}.csb' for n in CITIES],
        'zhengfuguanka%s_0.csb': [f'zhengfuguanka{n}_0.csb' for n in CITIES],
    }
    return {file: {**spec, 'widgets': stages([w for w in spec['widgets'] if file in w.get('only', [file])], file)}
            for name, spec in manifest['layouts'].items() for file in (filled[name] if spec.get('pattern') else [name])}


def steps(animations, kind):
    return sorted({row['name'] for row in animations.values() if isinstance(row, dict) and row.get('type') == kind and row.get('name')})


def spines(manifest, animations):
    """Name without ending -> entry."""
    filled = {
        '%s': ['interface_zskb_1'], '<step name>': steps(animations, 0), 'interface_paihangbang0%d_1': [f'interface_paihangbang0{n}_1' for n in RANKS],
        'scene_%s_%d_%d': [f'scene_{city}_{n}_{n - 1}' for city in CITIES for n in (1, 2)],
    }
    found = {}
    for name, spec in manifest['spines'].items():
        for file in filled[name] if spec.get('pattern') else [name]:
            if file not in found or not spec.get('pattern'):
                found[file] = spec
    return found


def sounds(manifest, animations):
    """File name -> entry."""
    filled = {'%s.mp3': [voice + '.mp3' for voice in VOICES], '<step name>': steps(animations, 1)}
    return {file: spec for name, spec in manifest['sounds'].items() for file in (filled[name] if spec.get('pattern') else [name])}


def image_folder(manifest, name):
    """The folder of a picture, or None when nothing asks for it by name."""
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
    """Whether a name is a pattern whose places are filled with numbers."""
    return re.fullmatch(re.escape(pattern).replace('%s', r'-?\d+').replace('%d', r'-?\d+'), name)


def frame_size(manifest, name):
    """How large a frame has to be, or None when nobody counts on it."""
    images = manifest['images']
    fitting = [images[name]] if name in images else [spec for pattern, spec in images.items() if spec.get('frame_of') and fits(pattern, name)]
    return fitting[0].get('size') if fitting else None


def frame_names(manifest):
    return {frame for sheet in manifest['sheets'].values() for frame in sheet['frames']}
