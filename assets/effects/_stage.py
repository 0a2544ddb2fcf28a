"""The tools for writing the game's effects.

An effect consists of parts, which are moving drawings. Each part has tracks, such as its position or opacity, and each track
has keys: values at certain times. Recipes use seconds and points, and the class Effect converts them to the frames and scales
that the engine reads. Parts are invisible by default, so an effect starts and ends with an empty screen unless a recipe
changes this.
"""
import math
import os
import random
import re
import sys
import zlib

HERE = os.path.dirname(os.path.abspath(__file__))
FOLDERS = (os.path.join(os.path.dirname(HERE), 'drawings'), os.path.join(HERE, 'drawings'))

sys.path.insert(0, os.path.join(HERE, '..', '..', 'tools'))
from packing.names import COLOURS  # noqa: E402

FRAMES = 60         # per second

# The light, middle and dark colour of each gem, in the order of the gems. The last one is the attack gem.
GEMS = (('#d8f0ff', '#4fa8ff', '#1c50d0'), ('#ffe0c0', '#ff5a40', '#c01c18'), ('#eaffc8', '#74e05a', '#1e8a2c'),
        ('#ffe4c4', '#d89058', '#7a4420'), ('#fffbd0', '#ffd040', '#d88808'), ('#f4dcff', '#c070ff', '#6a28c8'),
        ('#fff4dc', '#ff8a38', '#a02818'))
GEM_NAMES = COLOURS[:6]
WHITE, GOLD, EMBER, STEEL, BLOOD = '#ffffff', '#ffd070', '#ff8a2a', '#9cc4f6', '#e03020'
HEAL, ICE, POISON, SILENCE, NIGHT = '#80f080', '#b8ecff', '#b4e020', '#9a84b8', '#10142a'

EFFECTS = {}        # name -> recipe
DRAWINGS = {}       # picture name -> (width, height) in points
WORDS = {}          # picture name -> text and style of a picture that consists of lettering

for folder in FOLDERS:
    for file in os.listdir(folder):
        with open(os.path.join(folder, file), 'rb') as drawing:
            size = re.search(rb'width="([\d.]+)" height="([\d.]+)"', drawing.read(400))
        if size:
            DRAWINGS[file[:-4]] = tuple(float(number) for number in size.groups())


def word(name, text, height, upper='#fff6cf', lower='#f0b850', edge='#2a0c08'):
    """Adds a picture that consists of lettering, `height` points high. Parts with the size 100 show it unscaled."""
    WORDS[name] = {'text': text, 'px': height, 'fill': [upper, lower], 'edge': round(height * 0.07, 1), 'edge_color': edge}
    DRAWINGS[name] = (100, 100)


def effect(*names):
    """Registers a recipe under one or more names. The recipe gets the Effect and, if there are several names, the index of the name."""
    def register(make):
        for index, name in enumerate(names):
            EFFECTS[name] = (lambda fx, index=index: make(fx, index)) if len(names) > 1 else make
        return make
    return register


def rgb(colour):
    if not isinstance(colour, str):
        return list(colour)
    return [int(colour[i:i + 2], 16) for i in (1, 3, 5)]


def tone(colour, other, share):
    """Mixes two colours. `share` is the share of the second one."""
    return '#' + ''.join(f'{round(a + (b - a) * share):02x}' for a, b in zip(rgb(colour), rgb(other)))


def number(value):
    value = round(value, 3)
    return int(value) if value == int(value) else value


def polar(angle, radius, squash=1.0):
    """Returns a point on a circle around the origin. The angle is in degrees, clockwise from the top, like all angles in the engine."""
    return (math.sin(math.radians(angle)) * radius, math.cos(math.radians(angle)) * radius * squash)


def fit(picture, width, height):
    """Returns the `size` with which a drawing fills width x height points."""
    own = DRAWINGS[picture]
    return (width, height * own[0] / own[1])


def shift(point, by):
    return (point[0] + by[0], point[1] + by[1])


def ease(kind, t):
    """Returns how far a movement is at the share t of its time. "in" starts slowly, "out" ends slowly, "hold" jumps at the end."""
    return {'in': t * t, 'out': 1 - (1 - t) ** 2, 'both': t * t * (3 - 2 * t), 'hold': 0.0}.get(kind, t)


def mix(a, b, t):
    if isinstance(a, (tuple, list)):
        return tuple(x + (y - x) * t for x, y in zip(a, b))
    return a + (b - a) * t


def sample(keys, time):
    """Returns the value of a track at a time."""
    if time <= keys[0][0]:
        return keys[0][1]
    for before, after in zip(keys, keys[1:]):
        if time < after[0]:
            part = (time - before[0]) / (after[0] - before[0])
            return mix(before[1], after[1], ease(after[2] if len(after) > 2 else None, part))
    return keys[-1][1]


def turned(keys, length, phase):
    """Starts a loop at another phase, so that similar parts do not move in step.

    The part may jump where the old loop started, so it should be invisible at that moment.
    """
    phase %= 1
    if phase == 0:
        return list(keys)
    fine = []
    for before, after in zip(keys, keys[1:]):
        steps = 4 if len(after) > 2 else 1
        fine += [(before[0] + (after[0] - before[0]) * i / steps,) for i in range(steps)]
    times = [t for t, in fine] + [keys[-1][0]]
    start = phase * length
    late = [(t - start, sample(keys, t)) for t in times if t > start]
    early = [(t + length - start, sample(keys, t)) for t in times if t < start]
    seam = length - start
    if early and early[0][0] <= seam:
        early[0] = (seam + 0.002, early[0][1])
    return [(0, sample(keys, start))] + late + early + [(length, sample(keys, start))]


class Part:
    """A drawing, or a joint, which is invisible and moves the parts inside it.

    Keys are (second, value) or (second, value, ease).
    """

    def __init__(self, fx, name, picture, rest):
        self.fx, self.name, self.picture, self.rest = fx, name, picture, rest

    def move(self, **tracks):
        """Adds tracks: at, turn, opacity (0 to 1), color, scale, or size, which is the width in points."""
        own = self.fx.tracks.setdefault(self.name, {})
        for name, keys in tracks.items():
            if name == 'size':
                width = DRAWINGS[self.picture][0]
                name, keys = 'scale', [(k[0], mix((0, 0), k[1], 1 / width) if isinstance(k[1], (tuple, list))
                                        else k[1] / width, *k[2:]) for k in keys]
            own[name] = keys
        return self

    def cycle(self, length, phase=0.0, **tracks):
        """Adds tracks that repeat forever. `phase` is the share of the loop at which they start."""
        self.fx.loops[self.name] = length
        return self.move(**{name: turned(keys, length, phase) for name, keys in tracks.items()})


class Effect:
    """Collects the parts and tracks of one effect."""

    def __init__(self, name):
        self.name = name
        self.random = random.Random(zlib.crc32(name.encode()))
        self.parts, self.animations, self.content = [], {}, None
        self.tracks, self.loops = None, {}
        self.animation('animation')

    def animation(self, name, length=None):
        """Starts an animation, to which all following movements belong. The first call renames the default animation."""
        if not self.tracks and 'animation' in self.animations and name != 'animation':
            del self.animations['animation']
        self.tracks = {}
        self.animations[name] = [length, self.tracks]
        return self

    def recoloured(self, animations):
        """Copies the first animation in other colours. `animations` maps the name of each copy to its new colours by old colour."""
        length, tracks = list(self.animations.values())[0]
        for name, colours in animations.items():
            self.animations[name] = [length, {part: dict(own) for part, own in tracks.items()}]
            for part in self.parts:
                tint = tuple(part.rest.get('color', (255, 255, 255)))
                for old, new in colours.items():
                    if tuple(rgb(old)) == tint and part.name in tracks:
                        self.animations[name][1][part.name]['color'] = [(0, new)]

    def lasts(self, length):
        """Sets the length of the current animation in seconds. By default, it ends with its last key."""
        list(self.animations.values())[-1][0] = length
        return self

    def part(self, picture=None, at=(0, 0), size=None, turn=0, opacity=0, color=WHITE, light=True, inside=None,
             anchor=None, flip=False, name=None):
        """Adds a drawing. Drawings that are light brighten what is below them, all others cover it."""
        rest = {}
        if inside:
            rest['in'] = inside.name
        if picture:
            rest['picture'] = picture
            if light:
                rest['blend'] = 'add'
        else:
            opacity = 1
        if tuple(at) != (0, 0):
            rest['at'] = [number(at[0]), number(at[1])]
        if anchor:
            rest['anchor'] = list(anchor)
        scale = 1 if size is None else size / DRAWINGS[picture][0]
        if flip:
            rest['scale'] = [number(-scale), number(scale)]
        elif scale != 1:
            rest['scale'] = number(scale)
        if turn:
            rest['turn'] = number(turn)
        if opacity != 1:
            rest['opacity'] = round(opacity * 255)
        if rgb(color) != [255, 255, 255]:
            rest['color'] = rgb(color)
        part = Part(self, name or f"{(picture or 'joint').replace('fx_', '')}{len(self.parts) + 1}", picture, rest)
        self.parts.append(part)
        return part

    def joint(self, at=(0, 0), inside=None):
        return self.part(None, at, inside=inside)

    def between(self, low, high):
        return self.random.uniform(low, high)

    # ------------------------------------------------------------ movements that end. t is when they start, `lasts` how long they take

    def flash(self, colour, size, t=0.0, lasts=0.3, peak=1.0, at=(0, 0), inside=None):
        """Adds a coloured glow with a white core, which appears at once and fades out slowly."""
        for tint, share, strength in ((colour, 1.0, peak), (WHITE, 0.5, peak * 0.9)):
            self.part('fx_glow', at, color=tint, inside=inside).move(
                opacity=[(t, 0), (t + lasts * 0.18, strength, 'out'), (t + lasts, 0, 'in')],
                size=[(t, size * share * 0.4), (t + lasts * 0.25, size * share, 'out'), (t + lasts, size * share * 0.8)])

    def ring(self, colour, size, t=0.0, lasts=0.4, peak=0.9, start=0.25, at=(0, 0), squash=1.0, inside=None):
        """Adds a ring that grows from the share `start` of its size to its full size. If `start` is greater than 1, the ring shrinks."""
        wide = (size, size * squash)
        self.part('fx_ring', at, color=colour, inside=inside).move(
            opacity=[(t, 0), (t + lasts * 0.12, peak, 'out'), (t + lasts, 0, 'in')],
            size=[(t, mix((0, 0), wide, start)), (t + lasts, wide, 'out')])

    def burst(self, picture, count, colour, reach, t=0.0, lasts=0.5, size=24, start=8, light=True, spin=240, fall=0,
              at=(0, 0), squash=1.0, spread=(0, 360), peak=1.0, shrink=0.3, along=False):
        """Adds pieces that fly apart from one point. If `along` is set, each piece points in the direction in which it flies."""
        colours = [colour] if isinstance(colour, str) else colour
        step = (spread[1] - spread[0]) / count
        for i in range(count):
            angle = spread[0] + step * (i + 0.5 + self.between(-0.3, 0.3))
            far, pace = reach * self.between(0.7 if count < 7 else 0.45, 1.05), lasts * self.between(0.8, 1.0)
            begin, end = shift(at, polar(angle, start, squash)), shift(at, polar(angle, far, squash))
            middle = mix(begin, end, 0.72)
            big = size * self.between(0.75, 1.2)
            turn = angle - 90 if along else self.between(0, 360)
            piece = self.part(picture, begin, color=colours[i % len(colours)], light=light, turn=turn)
            piece.move(at=[(t, begin), (t + pace * 0.45, middle, 'out'), (t + pace, (end[0], end[1] - fall), 'in' if fall else 'out')],
                       opacity=[(t, 0), (t + 0.02, peak), (t + pace * 0.55, peak), (t + pace, 0, 'in')],
                       size=[(t, big * 0.5), (t + pace * 0.2, big, 'out'), (t + pace, big * shrink, 'in')])
            if not along and spin:
                piece.move(turn=[(t, turn), (t + pace, turn + self.between(0.5, 1) * spin * (1 if i % 2 else -1), 'out')])

    def rise(self, picture, count, colour, width, height, t=0.0, lasts=0.9, size=20, light=True, at=(0, 0), sway=6,
             peak=1.0, spin=0, spread=0.5):
        """Adds pieces that float up from a line, one after another. If `height` is negative, they sink."""
        colours = [colour] if isinstance(colour, str) else colour
        for i in range(count):
            x = at[0] + width * ((i + 0.5) / count - 0.5) + self.between(-0.3, 0.3) * width / count
            begin = t + lasts * spread * ((i * 0.618) % 1)
            last = lasts * (1 - spread)
            up, drift = height * self.between(0.75, 1.05), self.between(-sway, sway)
            big = size * self.between(0.7, 1.15)
            piece = self.part(picture, (x, at[1]), color=colours[i % len(colours)], light=light)
            piece.move(at=[(begin, (x, at[1])), (begin + last, (x + drift, at[1] + up), 'out')],
                       opacity=[(begin, 0), (begin + last * 0.2, peak, 'out'), (begin + last * 0.6, peak), (begin + last, 0, 'in')],
                       size=[(begin, big * 0.4), (begin + last * 0.3, big, 'out'), (begin + last, big * 0.7)])
            if spin:
                piece.move(turn=[(begin, 0), (begin + last, spin * (1 if i % 2 else -1))])

    def slash(self, colour, length, t=0.0, lasts=0.28, turn=0, at=(0, 0), core=True, flip=False):
        """Adds the flash of a blade, which quickly grows long and then thins out."""
        for tint, share in ((colour, 1.0), (WHITE, 0.82))[:2 if core else 1]:
            sign = -1 if flip else 1
            long, thick = length * share * sign, length * share
            self.part('fx_slash', at, color=tint, turn=turn).move(
                opacity=[(t, 0), (t + lasts * 0.2, 1, 'out'), (t + lasts * 0.5, 1), (t + lasts, 0, 'in')],
                size=[(t, (long * 0.2, thick * 0.5)), (t + lasts * 0.3, (long, thick), 'out'), (t + lasts, (long * 1.08, thick * 0.25), 'in')])

    def rays(self, colour, size, t=0.0, lasts=0.8, peak=0.7, turn=25, at=(0, 0)):
        """Adds rays of light that turn by `turn` degrees."""
        self.part('fx_rays', at, color=colour).move(
            opacity=[(t, 0), (t + lasts * 0.2, peak, 'out'), (t + lasts, 0, 'in')],
            size=[(t, size * 0.4), (t + lasts * 0.3, size, 'out'), (t + lasts, size * 1.1)],
            turn=[(t, 0), (t + lasts, turn, 'out')])

    def puff(self, count, colour, reach, t=0.0, lasts=0.9, size=80, at=(0, 0), peak=0.6, squash=1.0, up=12):
        """Adds smoke that spreads from one point and thins out."""
        for i in range(count):
            end = shift(at, polar(360 * i / count + self.between(-20, 20), reach * self.between(0.6, 1), squash))
            big, turn = size * self.between(0.8, 1.2), self.between(0, 360)
            self.part('fx_smoke', at, color=colour, light=False).move(
                at=[(t, mix(at, end, 0.2)), (t + lasts, (end[0], end[1] + up), 'out')],
                opacity=[(t, 0), (t + lasts * 0.15, peak, 'out'), (t + lasts, 0)],
                size=[(t, big * 0.4), (t + lasts, big * 1.25, 'out')],
                turn=[(t, turn), (t + lasts, turn + self.between(-40, 40))])

    def lettering(self, picture, t=0.0, lasts=1.2, at=(0, 0), slide=0):
        """Adds a word that appears, stays long enough to be read and disappears. If `slide` is 0 it shrinks into place, else it slides in."""
        word, width = self.part(picture, at, light=False), 100
        away = t + lasts * 0.82
        return word.move(
            opacity=[(t, 0), (t + 0.12, 1, 'out'), (away, 1), (t + lasts, 0, 'in')],
            at=[(t, (at[0] - slide, at[1])), (t + 0.22, (at[0] + slide * 0.02, at[1]), 'out'),
                (away, (at[0] + slide * 0.04, at[1])), (t + lasts, (at[0] + slide * 0.5, at[1]), 'in')],
            size=[(t, width * (1 if slide else 1.7)), (t + 0.16, width * (1 if slide else 0.96), 'out'), (t + 0.24, width, 'both'),
                  (away, width), (t + lasts, width * (1 if slide else 1.08), 'in')])

    # ------------------------------------------------------------ movements that repeat forever

    def breath(self, picture, colour, size, length=2.0, low=0.12, high=0.32, at=(0, 0), swell=1.08, phase=0.0, turn=0,
               light=True):
        """Adds a piece that slowly grows brighter and fades again."""
        wide = size if isinstance(size, (tuple, list)) else (size, size * 1.0)
        return self.part(picture, at, color=colour, turn=turn, light=light).cycle(
            length, phase, opacity=[(0, low), (length / 2, high, 'both'), (length, low, 'both')],
            size=[(0, wide), (length / 2, mix((0, 0), wide, swell), 'both'), (length, wide, 'both')])

    def wheel(self, colour, size, length=30.0, peak=0.3, at=(0, 0), back=False):
        """Adds rays that keep turning. A loop is an eighth of a turn, after which the drawing looks the same."""
        self.part('fx_rays', at, color=colour, size=size).cycle(
            length, opacity=[(0, peak)], turn=[(0, 0), (length, -45 if back else 45)])

    def drift(self, picture, count, colour, length, box, way, size=20, peak=0.3, light=True, spin=0, keep=None, sway=0,
              shares=1, flat=1.0):
        """Adds pieces that start somewhere in a box, drift along a way and start again. They avoid the box `keep`."""
        colours = [colour] if isinstance(colour, str) else colour
        left, bottom, right, top = box
        for i in range(count):
            for _ in range(60):
                begin = (self.between(left, right), self.between(bottom, top))
                end = shift(begin, mix((0, 0), way, self.between(0.7, 1.2)))
                if not keep or not any(keep[0] < x < keep[2] and keep[1] < y < keep[3]
                                       for x, y in (mix(begin, end, s / 6) for s in range(7))):
                    break
            else:
                continue
            big = size * self.between(0.6, 1.3)
            lasts = length / shares
            bend = shift(mix(begin, end, 0.5), (self.between(-sway, sway), self.between(-sway, sway) * 0.4))
            piece = self.part(picture, begin, color=colours[i % len(colours)], light=light)
            turn = self.between(0, 360) if spin else 0
            piece.cycle(length, (i + self.between(0, 0.5)) / count, at=[(0, begin), (lasts / 2, bend), (lasts, end)],
                        opacity=[(0, 0), (lasts * 0.25, peak * self.between(0.6, 1), 'both'), (lasts * 0.7, peak * 0.8), (lasts, 0, 'both')]
                        + ([(length, 0)] if shares > 1 else []),
                        size=[(0, (big * 0.8, big * 0.8 * flat)), (lasts, (big * 1.1, big * 1.1 * flat))],
                        **({'turn': [(0, turn), (lasts, turn + spin * (1 if i % 2 else -1))]} if spin else {}))

    def twinkle(self, count, colour, width, height, length=2.4, size=22, peak=0.5, at=(0, 0), rim=False):
        """Adds sparks that light up in different places, each once per loop."""
        colours = [colour] if isinstance(colour, str) else colour
        for i in range(count):
            if rim:
                where = polar(360 * i / count + self.between(-15, 15), 1)
                place = shift(at, (where[0] * width / 2, where[1] * height / 2))
            else:
                place = shift(at, (width * ((i * 0.618 + 0.1) % 1 - 0.5), height * ((i * 0.382 + self.between(0, 0.3)) % 1 - 0.5)))
            big, lasts = size * self.between(0.6, 1.2), min(length * 0.4, 0.9)
            begin = (length - lasts) * ((i * 0.618) % 1)
            self.part('fx_spark', place, color=colours[i % len(colours)]).cycle(
                length, opacity=[(begin, 0), (begin + lasts * 0.4, peak, 'out'), (begin + lasts, 0, 'in')],
                size=[(begin, big * 0.3), (begin + lasts * 0.4, big, 'out'), (begin + lasts, big * 0.3, 'in')],
                turn=[(begin, 0), (begin + lasts, 45)])

    # ------------------------------------------------------------ output

    def document(self):
        """Returns the effect in the engine's format."""
        parts = [{'name': part.name, **part.rest} for part in self.parts]
        animations = {}
        for name, (length, tracks) in self.animations.items():
            last = max([keys[-1][0] for track in tracks.values() for keys in track.values()]
                       + [self.loops.get(part, 0) for part in tracks])
            animations[name] = {'length': number((length or last) * FRAMES), 'tracks': {
                part: {prop: [self.key(prop, key) for key in self.again(part, keys, length or last)]
                       for prop, keys in track.items()} for part, track in tracks.items()}}
        words = {name: WORDS[name] for name in sorted(self.pictures()) if name in WORDS}
        return {**({'size': self.content} if self.content else {}), **({'pictures': words} if words else {}),
                'parts': parts, 'animations': animations}

    def again(self, part, keys, length):
        """Repeats the keys of a loop that is shorter than its animation."""
        loop = self.loops.get(part, length)
        times = round(length / loop, 2)
        if times < 1.5 or len(keys) == 1:
            return keys
        if times != int(times):
            raise ValueError(f'{self.name}: a loop of {loop} s does not fit into {length} s')
        return [(key[0] + loop * i + (0.002 if i and n == 0 and keys[0][1] != keys[-1][1] else 0), *key[1:])
                for i in range(int(times)) for n, key in enumerate(keys) if n or not i or keys[0][1] != keys[-1][1] or keys[0][0]]

    @staticmethod
    def key(prop, key):
        """Converts one key to the engine's units: frames, and opacity from 0 to 255."""
        value = key[1]
        if prop == 'opacity':
            value = max(0, min(255, round(value * 255)))
        elif prop == 'color':
            value = rgb(value)
        elif isinstance(value, (tuple, list)):
            value = [number(v) for v in value]
        elif isinstance(value, float):
            value = number(value)
        return [number(key[0] * FRAMES), value, *(key[2:3] if len(key) > 2 and key[2] else [])]

    def pictures(self):
        """Returns the pictures that the parts show."""
        return {part.picture for part in self.parts if part.picture}
