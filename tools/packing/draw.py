"""Composes pictures from the drawings in assets/drawings and the paintings of the installed art package.

Positions and sizes are in points. The origin is the lower left corner of the canvas, and y points up. A point has `K` pixels:
two in pictures that must be sharp, one in backgrounds. `density(k)` changes `K` for a block.
"""
import contextlib
import functools
import io
import math
import os
import re
import subprocess

from PIL import Image, ImageChops, ImageDraw, ImageEnhance, ImageFilter, ImageFont, features

from .sources import ART, ROOT, Fault

DRAWINGS = [os.path.join(ROOT, 'assets', 'drawings'), os.path.join(ROOT, 'assets', 'effects', 'drawings')]

TITLE = '/usr/share/fonts/truetype/adf/AccanthisADFStdNo3-Bold.otf'
TEXT = '/usr/share/fonts/truetype/adf/RomandeADFStd-DemiBold.otf'

IVORY, GOLD, DARK = '#fff4d8', ('#fff6cf', '#f0b850'), '#140d0a'

# Turns off a ligature of both fonts that replaces "oe" with "œ".
SHAPING = ['-rlig'] if features.check('raqm') else None

K = 2               # pixels per point
used = set()        # the drawings that the current job has read, so that it runs again when one of them changes


@contextlib.contextmanager
def density(pixels):
    global K
    before, K = K, pixels
    try:
        yield
    finally:
        K = before


def plain(recipe):
    """Marks a recipe whose picture has one pixel per point: backgrounds and other soft pictures."""
    @functools.wraps(recipe)
    def run(*args):
        with density(1):
            image = recipe(*args)
        image.info['density'] = 1
        return image
    return run


def px(points):
    return round(points * K)


def canvas(w, h, colour=(0, 0, 0, 0)):
    return Image.new('RGBA', (px(w), px(h)), rgba(colour))


# ---------------------------------------------------------------- pieces

def drawing_path(name):
    for folder in DRAWINGS:
        path = os.path.join(folder, name + '.svg')
        if os.path.exists(path):
            return path
    raise FileNotFoundError(f'no drawing "{name}"')


@functools.lru_cache(None)
def natural_size(name):
    """Returns the width and height of a drawing in points."""
    with open(drawing_path(name), encoding='utf-8') as file:
        head = re.search(r'<svg[^>]*>', file.read(4000), re.S).group(0)
    size = [re.search(rf'\b{side}="([\d.]+)', head) for side in ('width', 'height')]
    if all(size):
        return tuple(float(s.group(1)) for s in size)
    box = re.search(r'viewBox="([^"]+)"', head).group(1).split()
    return float(box[2]), float(box[3])


def piece(name, w=None, h=None):
    """Returns a drawing in its own size, or scaled to w x h points. If only one side is given, keeps the proportions."""
    used.add(drawing_path(name))
    nw, nh = natural_size(name)
    if w is None and h is None:
        w, h = nw, nh
    elif h is None:
        h = nh * w / nw
    elif w is None:
        w = nw * h / nh
    return _rendered(name, px(w), px(h))


@functools.lru_cache(400)
def _rendered(name, w, h):
    svg = drawing_path(name)
    done = subprocess.run(['rsvg-convert', '-w', str(w), '-h', str(h), svg], capture_output=True)
    if done.returncode:
        raise Fault(f'{os.path.relpath(svg, ROOT)}: {done.stderr.decode().strip().splitlines()[-1]}')
    image = Image.open(io.BytesIO(done.stdout)).convert('RGBA')
    return image if image.size == (w, h) else image.resize((w, h), Image.LANCZOS)


def in_colours_of(name, other, w):
    """Returns a drawing, w points wide, in the colours of another one: gradients with the same name are taken from there."""
    texts = []
    for one in (name, other):
        used.add(drawing_path(one))
        with open(drawing_path(one), encoding='utf-8') as file:
            texts.append(file.read())
    gradient_ = re.compile(r'<linearGradient id="(\w+)".*?</linearGradient>', re.S)
    theirs = {found.group(1): found.group(0) for found in gradient_.finditer(texts[1])}
    svg = gradient_.sub(lambda found: theirs.get(found.group(1), found.group(0)), texts[0])
    done = subprocess.run(['rsvg-convert', '-w', str(px(w))], input=svg.encode(), capture_output=True, check=True)
    return Image.open(io.BytesIO(done.stdout)).convert('RGBA')


def nine(name, w, h, edge_x, edge_y=None, scale=1.0):
    """Stretches a drawing to w x h points as a nine-slice. Its corners are not stretched, only scaled by `scale`."""
    nw, nh = natural_size(name)
    src = piece(name, nw * scale, nh * scale)
    ex, ey = px(edge_x * scale), px((edge_y or edge_x) * scale)
    out = canvas(w, h)
    sx, sy = (0, ex, src.width - ex, src.width), (0, ey, src.height - ey, src.height)
    dx, dy = (0, ex, out.width - ex, out.width), (0, ey, out.height - ey, out.height)
    for i in range(3):
        for j in range(3):
            if dx[i + 1] > dx[i] and dy[j + 1] > dy[j]:
                part = src.crop((sx[i], sy[j], sx[i + 1], sy[j + 1]))
                out.paste(part.resize((dx[i + 1] - dx[i], dy[j + 1] - dy[j]), Image.LANCZOS), (dx[i], dy[j]))
    return out


def put(ground, image, x, y, anchor=(0.5, 0.5)):
    """Draws an image on the ground, with the image's anchor at (x, y)."""
    at = (round(x * K - image.width * anchor[0]), round(ground.height - y * K - image.height * (1 - anchor[1])))
    box = (max(0, at[0]), max(0, at[1]), min(ground.width, at[0] + image.width), min(ground.height, at[1] + image.height))
    if box[0] < box[2] and box[1] < box[3]:
        part = image.crop((box[0] - at[0], box[1] - at[1], box[2] - at[0], box[3] - at[1]))
        ground.alpha_composite(part, (box[0], box[1]))


def faded(image, opacity):
    image = image.copy()
    image.putalpha(image.getchannel('A').point(lambda a: round(a * opacity)))
    return image


def fading_out(image, left=0, right=0, foot=0, top=0):
    """Fades out the edges of a picture. The numbers are the widths of the faded edges in points."""
    w, h = image.size
    mask = Image.new('L', image.size, 255)
    for turn, box in ((90, (0, 0, px(left), h)), (270, (w - px(right), 0, w, h)), (180, (0, h - px(foot), w, h)), (0, (0, 0, w, px(top)))):
        if box[0] < box[2] and box[1] < box[3]:
            ramp = Image.linear_gradient('L').rotate(turn).resize((box[2] - box[0], box[3] - box[1]))
            mask.paste(ImageChops.multiply(mask.crop(box), ramp), box)
    image = image.copy()
    image.putalpha(ImageChops.multiply(image.getchannel('A'), mask))
    return image


def rgba(colour):
    if isinstance(colour, (tuple, list)):
        return tuple(colour) if len(colour) == 4 else tuple(colour) + (255,)
    colour = colour.lstrip('#')
    return tuple(int(colour[i:i + 2], 16) for i in range(0, len(colour), 2)) + ((255,) if len(colour) == 6 else ())


def gradient(w, h, top, bottom):
    """Returns a vertical gradient of w x h points."""
    w, h = px(w), px(h)
    strip = Image.new('RGBA', (1, max(1, h)))
    for y in range(h):
        t = y / max(1, h - 1)
        strip.putpixel((0, y), tuple(round(a + (b - a) * t) for a, b in zip(rgba(top), rgba(bottom))))
    return strip.resize((w, max(1, h)))


def tinted(image, colour):
    """Colours a white or light drawing and keeps its shading."""
    alpha = image.getchannel('A')
    out = ImageChops.multiply(image.convert('RGB'), Image.new('RGB', image.size, rgba(colour)[:3])).convert('RGBA')
    out.putalpha(alpha)
    return out


def drained(image, colour=0.15, light=0.6):
    """Makes a picture grey and dark, for things that are closed, locked or not owned."""
    alpha = image.getchannel('A')
    image = ImageEnhance.Brightness(ImageEnhance.Color(image).enhance(colour)).enhance(light)
    image.putalpha(alpha)
    return image


def blurred(image, points):
    return image.filter(ImageFilter.GaussianBlur(points * K))


def fit(image, w, h):
    return image.resize((px(w), px(h)), Image.LANCZOS)


# ---------------------------------------------------------------- text

@functools.lru_cache(200)
def face(font, size):
    return ImageFont.truetype(font, size)


def text_width(text, size):
    return face(TITLE, 200).getlength(text, features=SHAPING) * size / 200


def label(text, size, fill=IVORY, font=TITLE, edge=0, edge_colour=DARK, shadow=True):
    """Returns text as a picture with a margin of 8 points."""
    over = 2 if K > 1 else 3
    k, pad = over * K, 8
    pen = face(font, round(size * k))
    left, _, right, _ = pen.getbbox(text, features=SHAPING)
    ascent, descent = pen.getmetrics()
    w, h = right - left + 2 * pad * k, ascent + descent + 2 * pad * k
    at = (pad * k - left, pad * k)
    body, rim = Image.new('L', (w, h)), Image.new('L', (w, h))
    ImageDraw.Draw(body).text(at, text, 255, pen, features=SHAPING)
    ImageDraw.Draw(rim).text(at, text, 255, pen, features=SHAPING, stroke_width=round(edge * k), stroke_fill=255)
    out = Image.new('RGBA', (w, h))
    if shadow:
        dark = ImageChops.offset(rim, 0, round(1.6 * k)).filter(ImageFilter.GaussianBlur(1.3 * k)).point(lambda a: round(a * 0.8))
        out.putalpha(dark)
    if edge:
        out.alpha_composite(Image.merge('RGBA', [Image.new('L', (w, h), c) for c in rgba(edge_colour)[:3]] + [rim]))
    top, bottom = fill if isinstance(fill, (tuple, list)) and not isinstance(fill[0], int) else (fill, fill)
    colour = Image.new('RGBA', (w, h), rgba(bottom))
    with density(1):
        colour.paste(gradient(w, round(ascent * 0.85), top, bottom), (0, pad * k + round(ascent * 0.15)))
    colour.paste(rgba(top), (0, 0, w, pad * k + round(ascent * 0.15)))
    colour.putalpha(body)
    out.alpha_composite(colour)
    return out.resize((round(w / over), round(h / over)), Image.LANCZOS)


def write(ground, text, x, y, size, anchor='m', **style):
    """Writes text on a picture. x is the left end, the middle or the right end (anchor l, m or r), y the middle of the capital letters."""
    image = label(text, size, **style)
    shift = {'l': 8 * K, 'm': image.width / 2, 'r': image.width - 8 * K}[anchor]
    _, top, _, bottom = face(style.get('font', TITLE), 300).getbbox('H')
    middle = (8 + (top + bottom) / 2 * size / 300) * K
    at = (round(x * K - shift), round(ground.height - y * K - middle))
    layer = Image.new('RGBA', ground.size)
    layer.paste(image, at)
    ground.alpha_composite(layer)


def lettering(text, w, h, size, fill=GOLD, edge=4, edge_colour='#3a1408', glow=None, up=0):
    """Returns a picture of w x h points with large text, `up` points above its middle. If the text is too wide, makes it smaller."""
    size = min(size, size * (w - 24) / text_width(text, size))
    out = canvas(w, h)
    if glow:
        put(out, halo(w, h * 1.1, glow, 0.75), w / 2, h / 2)
    write(out, text, w / 2, h / 2 + up, size, fill=fill, edge=edge, edge_colour=edge_colour)
    return out


# ---------------------------------------------------------------- light

def additive(ground, glow):
    """Brightens the ground with the colours of a glow. The ground's transparency stays the same."""
    lit = Image.new('RGB', ground.size)
    lit.paste(glow.convert('RGB'), mask=glow.getchannel('A'))
    ground.paste(ImageChops.add(ground.convert('RGB'), lit), mask=ground.getchannel('A'))


def halo(w, h, colour, power=1.0):
    """Returns a soft round light that is brightest in the middle."""
    spot = Image.radial_gradient('L').point(lambda a: max(0, min(255, round((1 - min(1, a / 180)) ** 1.8 * 255 * power))))
    light = Image.new('RGBA', (256, 256), rgba(colour))
    light.putalpha(spot)
    return light.resize((px(w), px(h)), Image.BICUBIC)


def add_light(ground, x, y, w, h, colour, power=1.0):
    layer = Image.new('RGBA', ground.size)
    spot = halo(w, h, colour, power)
    layer.paste(spot, (round((x - w / 2) * K), round(ground.height - (y + h / 2) * K)))
    additive(ground, layer)


def vignette(image, strength=0.6):
    shade = Image.radial_gradient('L').resize(image.size, Image.BICUBIC).point(lambda a: round(max(0, a - 70) / 185 * 255 * strength))
    image.paste(Image.new('RGBA', image.size, (4, 5, 14, 255)), mask=shade)
    return image


def round_mask(size):
    """Returns a mask with a white disc, `size` points wide."""
    s = px(size)
    disc = Image.new('L', (s * 3, s * 3))
    ImageDraw.Draw(disc).ellipse((0, 0, s * 3 - 1, s * 3 - 1), fill=255)
    return disc.resize((s, s), Image.LANCZOS)


# ---------------------------------------------------------------- paintings

def painting(path):
    """Returns a painting of the art package. Some versions of the package contain it as "webp" instead."""
    path = f'{ART}/images/{path}'
    return Image.open(path if os.path.exists(path) else os.path.splitext(path)[0] + '.webp').convert('RGBA')


def cover(path, w, h, focus=(0.5, 0.5)):
    """Returns the part of a painting that fills w x h points. `focus` says which part, from (0, 0) at the upper left to (1, 1)."""
    return _covered(path, px(w), px(h), focus).copy()


@functools.lru_cache(24)
def _covered(path, w, h, focus):
    image = painting(path)
    k = max(w / image.width, h / image.height)
    image = image.resize((math.ceil(image.width * k), math.ceil(image.height * k)), Image.LANCZOS)
    left, top = round((image.width - w) * focus[0]), round((image.height - h) * focus[1])
    return image.crop((left, top, left + w, top + h))


def grade(image, tint, amount):
    """Tints a landscape with one colour, so that portraits and gems stand out from it."""
    grey = ImageEnhance.Color(image).enhance(0.75)
    toned = ImageChops.multiply(grey.convert('RGB'), Image.new('RGB', image.size, rgba(tint)[:3]))
    toned = ImageChops.add(toned, Image.new('RGB', image.size, tuple(c // 9 for c in rgba(tint)[:3])))
    return Image.blend(grey.convert('RGB'), toned, amount).convert('RGBA')


def hero(picture, height, flip=False):
    """Returns a portrait without its empty margins, `height` points high."""
    image = painting(f'portraits/{picture}.png')
    image = image.crop(image.getchannel('A').point(lambda a: 255 if a > 40 else 0).getbbox())
    if flip:
        image = image.transpose(Image.FLIP_LEFT_RIGHT)
    image = image.resize((round(image.width * height * K / image.height), px(height)), Image.LANCZOS)
    return ImageEnhance.Contrast(ImageEnhance.Color(image).enhance(1.12)).enhance(1.06)


def shade_below(w, h, strength=235):
    """Returns a dark gradient for the lower end of a painting, behind numbers and names."""
    return gradient(w, h, (8, 8, 20, 0), (8, 8, 20, strength))


def scenery(path, w=1334, h=750, focus=(0.5, 0.4), dim=0.8, soft=0.0, tint='#ffdcae', edges=0.7):
    out = cover(path, w, h, focus)
    if soft:
        out = blurred(out, soft)
    out = ImageEnhance.Brightness(grade(out, tint, 0.45)).enhance(dim)
    return vignette(out, edges)


def table(lamp=(0.26, 0.9), w=1334, h=750):
    """Returns the table behind most screens: dark planks, lit by a warm lamp at the upper left."""
    out = ImageEnhance.Brightness(cover('maps/background.jpg', w, h)).enhance(0.42)
    out = grade(out, '#c9a27a', 0.5)
    add_light(out, w * lamp[0], h * lamp[1], 1500, 1150, '#a8642a', 0.55)
    return vignette(out, 0.85)
