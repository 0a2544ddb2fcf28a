"""Writes the animations from assets/effects. Several animations share one picture with their drawings."""
import hashlib
import os

from . import draw, sources
from .draw import *
from .sheets import LIMIT, arrange, compose, dump, write_json
from .sources import Fault

# Widths and heights of the shared pictures in pixels. The drawings of an animation go into the smallest size that fits them, so
# that a screen loads little more than it needs. The game puts pictures of the first size into one texture.
SIZES = (640, 1024, LIMIT)

PART = {'name', 'in', 'picture', 'at', 'anchor', 'scale', 'turn', 'opacity', 'color', 'visible', 'blend', 'note'}
TRACKS = {'at', 'scale', 'turn', 'opacity', 'color', 'visible', 'picture'}


def written():
    """Returns the skeletons from assets/effects by name, and the source of each."""
    found, origin = {}, {}
    for source, stem, said in sources.folder('effects'):
        for effect, skeleton in ({stem: said} if source.endswith('.json') else said).items():
            if effect in found:
                raise Fault(f'{source}: "{effect}" is also in {origin[effect]}')
            found[effect], origin[effect] = skeleton, source
    return found, origin


def check(name, skeleton, source, spec):
    """Returns a message for each mistake in a skeleton. `spec` is its entry in the manifest, if it has one."""
    faults, parts = [], {}
    for part in skeleton.get('parts', []):
        faults += [f'{source}: {name}: part "{part.get("name")}": unknown member "{m}"' for m in part if m not in PART]
        if part.get('in') and part['in'] not in parts:
            faults.append(f'{source}: {name}: part "{part.get("name")}" is inside "{part["in"]}", which is not an earlier part')
        parts[part.get('name')] = part
    for animation, what in skeleton.get('animations', {}).items():
        for part, tracks in what.get('tracks', {}).items():
            if part not in parts:
                faults.append(f'{source}: {name}: {animation}: a track for "{part}", but no part has this name')
            faults += [f'{source}: {name}: {animation}: {part}: unknown track "{t}"' for t in tracks if t not in TRACKS]
    for animation in (spec or {}).get('animations', []):
        if animation not in skeleton.get('animations', {}):
            faults.append(f'{source}: {name}: no animation "{animation}"')
    return faults


def drawings_of(skeleton):
    """Returns the pictures that the parts show, including those that they change to during an animation."""
    named = [part['picture'] for part in skeleton['parts'] if part.get('picture')]
    for animation in skeleton.get('animations', {}).values():
        for tracks in animation.get('tracks', {}).values():
            named += [key[1] for key in tracks.get('picture', [])]
    return sorted({name for name in named if name})


def lettering_of(style):
    image = label(style['text'], style.get('px', 60), fill=style.get('fill', GOLD), edge=style.get('edge', 3),
                  edge_colour=style.get('edge_color', '#3a1408'))
    return image.crop(image.getbbox())


def drawn(name, own, where):
    """Returns the image of a drawing, or of lettering that the skeleton declares in `own`."""
    if name in own:
        return lettering_of(own[name])
    try:
        image = piece(name)
    except FileNotFoundError:
        raise Fault(f'{where}: no drawing "{name}"') from None
    if image.width > 640 or image.height > 640:          # large drawings are soft, so fewer pixels are enough
        k = 640 / max(image.size)
        return piece(name, image.width * k / draw.K, image.height * k / draw.K)
    return image


def fits(names, images, width):
    arranged = arrange({name: images[name].size for name in names}, width)
    return arranged and max(arranged[1]) <= width


def write_effects(folder, specs):
    """Writes all skeletons, their frame lists and the shared pictures. Returns the file names."""
    skeletons, origin = written()
    faults = [f'assets/effects: no recipe for the animation "{name}"' for name in specs if name not in skeletons]
    for name, skeleton in skeletons.items():
        faults += check(name, skeleton, origin[name], specs.get(name))
    if faults:
        raise Fault('\n'.join(faults))

    pages, widths, page_of, images = [], [], {}, {}
    needs = {}
    for name, skeleton in skeletons.items():
        own = skeleton.get('pictures', {})
        keys = {}
        for picture in drawings_of(skeleton):
            key = picture if picture not in own else picture + '#' + hashlib.sha1(dump(own[picture]).encode()).hexdigest()[:8]
            if key not in images:
                images[key] = drawn(picture, own, origin[name])
            keys[picture] = key
        needs[name] = keys
    for name in sorted(needs, key=lambda n: (any('#' in k for k in needs[n].values()), n)):
        wanted = set(needs[name].values())
        width = next((size for size in SIZES if fits(wanted, images, size)), LIMIT)
        for number, page in enumerate(pages):
            if widths[number] == width and fits(page | wanted, images, width):
                page |= wanted
                break
        else:
            number = len(pages)
            pages.append(wanted)
            widths.append(width)
        page_of[name] = number

    os.makedirs(folder, exist_ok=True)
    files, frames = [], []
    for number, page in enumerate(pages):
        image, boxes = compose({key: images[key] for key in page} or {'empty': canvas(4, 4)}, widths[number])
        files.append(f'effects_{number}.png')
        image.save(os.path.join(folder, files[-1]), 'PNG', dpi=(72 * draw.K, 72 * draw.K))
        frames.append(boxes)
    for name, skeleton in skeletons.items():
        plain = {key: value for key, value in skeleton.items() if key != 'pictures'}
        write_json(os.path.join(folder, name + '.json'), plain)
        boxes = frames[page_of[name]]
        write_json(os.path.join(folder, name + '.atlas'),
                   {'picture': f'effects_{page_of[name]}.png', 'frames': {picture: boxes[key] for picture, key in needs[name].items()}})
        files += [name + '.json', name + '.atlas']
    return files
