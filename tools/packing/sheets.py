"""Combines many drawings in one picture, a sprite sheet, and writes the list of its frames."""
import json
import os

from PIL import Image

from . import draw, icons, pictures
from .draw import *
from .names import COLOURS
from .sources import Fault

LIMIT = 2048        # the maximum width and height of any picture, in pixels


def arrange(sizes, width=LIMIT, gap=4):
    """Arranges boxes in rows, the tallest first. All numbers are pixels.

    sizes: name -> (width, height). Returns the position of each box and the size of the whole picture, or None if it would be
    too large.
    """
    x = y = shelf = 0
    places, right = {}, 0
    for name in sorted(sizes, key=lambda n: (-sizes[n][1], -sizes[n][0], n)):
        w, h = sizes[name]
        if x + w > width:
            x, y, shelf = 0, y + shelf + gap, 0
        if w > width or y + h > LIMIT:
            return None
        places[name] = (x, y)
        x, shelf, right = x + w + gap, max(shelf, h), max(right, x + w)
    return places, (right, y + shelf)


def compose(images, width):
    """Returns one picture that contains all images, and the frame of each image: x, y, width and height in points."""
    arranged = arrange({name: image.size for name, image in images.items()}, max([width] + [image.width for image in images.values()]))
    if not arranged:
        raise Fault(f'sheet of {len(images)} drawings: larger than {LIMIT} x {LIMIT} pixels')
    places, size = arranged
    sheet = Image.new('RGBA', size)
    for name, image in images.items():
        sheet.paste(image, places[name])
    frames = {name: [*(v / draw.K for v in places[name]), *(v / draw.K for v in images[name].size)] for name in images}
    return sheet, {name: [int(v) if v == int(v) else v for v in box] for name, box in sorted(frames.items())}


def write_json(path, document):
    """Writes a JSON file with one line for each member of the two upper levels, so that diffs are readable."""
    lines = []
    for key, value in document.items():
        if isinstance(value, dict) and value:
            inner = ',\n'.join(f'    {dump(k)}: {dump(v)}' for k, v in value.items())
            lines.append(f'  {dump(key)}: {{\n{inner}\n  }}')
        elif isinstance(value, list) and value and isinstance(value[0], dict):
            lines.append(f'  {dump(key)}: [\n' + ',\n'.join('    ' + dump(v) for v in value) + '\n  ]')
        else:
            lines.append(f'  {dump(key)}: {dump(value)}')
    with open(path, 'w', encoding='utf-8') as file:
        file.write('{\n' + ',\n'.join(lines) + '\n}\n')


def dump(value):
    return json.dumps(value, ensure_ascii=False)


# Light and dark splinters of each gem colour.
SHARDS = [('#7ab8ff', '#2a6ae0'), ('#ff9a7a', '#d0281c'), ('#a0f080', '#2a9a34'), ('#e0a468', '#8a5424'), ('#ffe870', '#e09a10'), ('#d8a0ff', '#7a34d0')]


def shard(colour, number):
    """Returns one splinter of a gem. Its shape, angle and brightness depend on its number."""
    out = canvas(26, 26)
    light, deep = SHARDS[colour]
    cut = tinted(piece('fx_shard', 20, 24 - 3 * (number % 3)), light if number % 2 else deep)
    put(out, cut.rotate(number * 83, expand=True, resample=Image.BICUBIC), 13, 13)
    return out


def half(image):
    """Keeps the right half of a two-coloured stone, which lies over the left half of another one."""
    out = image.copy()
    out.paste((0, 0, 0, 0), (0, 0, out.width // 2, out.height))
    for x in range(max(2, draw.K)):                      # a dark seam between the two colours
        for y in range(out.height):
            place = (out.width // 2 + x, y)
            out.putpixel(place, (20, 13, 8, out.getpixel(place)[3]))
    return out


def frame(name):
    """Returns the picture of a frame by the name that the game uses."""
    stem = name[:-4]
    parts = stem.split('_')
    if parts[0] == 'stone' and parts[1] == 'ban':
        return half(icons.scaled(f'energy_{parts[2]}_{COLOURS[int(parts[2])]}', 64))
    if parts[0] == 'stonex':
        return icons.scaled(f'energy_{parts[1]}_{COLOURS[int(parts[1])]}', 64)
    if parts[0] == 'stone' and len(parts) == 3:
        return shard(int(parts[1]), int(parts[2]))
    if parts[0] == 'stone' and int(parts[1]) < 7:
        return icons.exact(f'gem_{parts[1]}_{COLOURS[int(parts[1])]}', 80, 80)
    recipe = pictures.fixed_pictures().get(name)
    if not recipe:
        raise Fault(f'assets/manifest.json: no drawing for the frame "{name}"')
    return recipe[0](*recipe[1:])


def sheet(target, names, picture, width):
    """Writes the frame list to `target` and the picture next to it."""
    images = {name: frame(name) for name in names} or {'empty': canvas(4, 4)}
    image, frames = compose(images, width)
    draw_to = os.path.join(os.path.dirname(target), picture)
    image.save(draw_to, 'PNG', dpi=(72 * draw.K, 72 * draw.K))
    write_json(target, {'picture': picture, 'size': [side / draw.K for side in image.size], 'frames': frames if names else {}})
