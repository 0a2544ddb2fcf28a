"""Recipe for the map of the Lantern Coast, in ink and wash on old paper."""
import functools
import math
import random

from PIL import Image, ImageChops, ImageDraw, ImageFilter

from .draw import *


def coast(points, rough, rnd):
    """Breaks a polygon's sides at random until it looks like a shore."""
    for _ in range(5):
        longer = []
        for (x0, y0), (x1, y1) in zip(points, points[1:] + points[:1]):
            longer += [(x0, y0), ((x0 + x1) / 2 + rnd.uniform(-1, 1) * rough, (y0 + y1) / 2 + rnd.uniform(-1, 1) * rough)]
        points, rough = longer, rough * 0.52
    return points


def parchment(w, h, colour, rnd):
    """Old paper: large and small soft stains over one colour."""
    paper = Image.new('RGB', (w, h), rgba(colour)[:3])
    for size, depth in ((170, 44), (46, 22)):
        few = (w // size + 3, h // size + 3)
        stains = Image.frombytes('L', few, bytes(255 - rnd.randrange(depth) for _ in range(few[0] * few[1])))
        paper = ImageChops.multiply(paper, Image.merge('RGB', [stains.resize((w, h), Image.BICUBIC)] * 3))
    return paper.convert('RGBA')


CITY_PLACES = ((777, 1311), (1282, 987), (620, 830), (1010, 620), (1480, 560))      # on the map, from its lower left corner

SHORE = [(600, 120), (760, 230), (900, 160), (1100, 90), (1420, 150), (1700, 90), (2100, 200), (2400, 60), (2500, 700), (2400, 1500), (2250, 2000), (2420, 2330),
         (1500, 2360), (1358, 2335), (1270, 2035), (1130, 1892), (930, 1850), (744, 1921), (458, 1964), (287, 1721), (372, 1478), (601, 1321), (660, 1178), (600, 1000),
         (420, 900), (380, 640), (520, 420)]


@functools.lru_cache(1)
def world():
    """The Lantern Coast in ink and wash on old paper."""
    w, h, rnd = 2268, 2528, random.Random(11)
    sea, land = parchment(w, h, '#9fbdb0', rnd), parchment(w, h, '#f2dcab', rnd)
    shore = coast(SHORE, 90, rnd)
    small = Image.new('L', (w // 2, h // 2))
    ImageDraw.Draw(small).polygon([(x / 2, y / 2) for x, y in shore], fill=255)
    for x, y in CITY_PLACES:                                                        # no city stands in the water
        island = [(x + 190 * math.cos(a / 7 * math.tau) * 1.15, h - y + 30 + 190 * math.sin(a / 7 * math.tau)) for a in range(7)]
        ImageDraw.Draw(small).polygon([(a / 2, b / 2) for a, b in coast(island, 70, rnd)], fill=255)
    mask = small.resize((w, h), Image.BICUBIC).point(lambda a: 255 if a > 128 else 0).filter(ImageFilter.GaussianBlur(0.8))
    for reach, tone in ((22, 46), (13, 60), (5, 90)):                               # depth lines along the shore
        line = small.filter(ImageFilter.GaussianBlur(reach)).point(lambda a: 255 if 60 < a < 100 else 0).filter(ImageFilter.GaussianBlur(0.7)).resize((w, h), Image.BICUBIC)
        sea.paste(rgba('#4a6a66'), mask=line.point(lambda a, t=tone: a * t // 255))
    out = sea
    out.paste(land, mask=mask)
    out.paste(rgba('#4a2f18'), mask=ImageChops.subtract(mask.filter(ImageFilter.MaxFilter(5)), mask))
    river = coast([(2268, 1290), (1740, 1400), (1500, 1480), (1040, 1435), (880, 1310), (560, 1330)], 60, rnd)[:161]
    wet = out.copy()
    for colour, width in (('#4a2f18', 16), ('#9fbdb0', 10)):
        ImageDraw.Draw(wet).line(river, rgba(colour), width, joint='curve')
    out.paste(wet, mask=mask)
    _signs(out, mask, river, rnd)
    pen = ImageDraw.Draw(out)
    for (x0, y0), (x1, y1) in zip(CITY_PLACES, CITY_PLACES[1:]):
        steps = int(math.dist((x0, y0), (x1, y1)) / 24)
        for t in (i / steps for i in range(1, steps)):
            x, y = x0 + (x1 - x0) * t, h - (y0 + (y1 - y0) * t) + 34 * math.sin(math.pi * t)
            pen.ellipse((x - 5, y - 5, x + 5, y + 5), fill=rgba('#8a2a18'))
    put(out, piece('map_compass', 220), 240, 500)
    return out


def _signs(out, mask, river, rnd):
    """Mountains, woods and waves where there is room for them."""
    taken = [(x, 2528 - y, 190) for x, y in CITY_PLACES] + [(x, y, 60) for x, y in river] + [(240, 2028, 150)]
    taken += [((x0 + (x1 - x0) * t), 2528 - (y0 + (y1 - y0) * t) + 34 * math.sin(math.pi * t), 70)
              for (x0, y0), (x1, y1) in zip(CITY_PLACES, CITY_PLACES[1:]) for t in (0.2, 0.35, 0.5, 0.65, 0.8)]
    signs = []
    for _ in range(2600):
        x, y = rnd.uniform(60, 2200), rnd.uniform(60, 2460)
        dry = mask.getpixel((round(x), round(y))) > 200 and mask.getpixel((min(2267, round(x + 70)), round(y))) > 200 and mask.getpixel((max(0, round(x - 70)), round(y))) > 200
        rocky = math.sin(x / 310 + 1) + math.cos(y / 270 + x / 900) + (1.4 if y > 1850 and x > 1200 else 0)
        if dry and abs(rocky) < 0.55:                                               # open country between hills and woods
            continue
        name = ('map_mountain' if rocky > 0 else 'map_forest') if dry else 'map_wave'
        if name == 'map_wave' and mask.getpixel((round(x), min(2527, round(y + 40)))) > 50:
            continue
        room = {'map_mountain': 104, 'map_forest': 96, 'map_wave': 88}[name]
        if all(math.dist((x, y), (a, b)) > max(room, r) for a, b, r in taken):
            taken.append((x, y, room))
            signs.append((name, x, y, rnd.uniform(0.85, 1.3) if dry else 1.1))
    for i, (name, x, y, size) in enumerate(sorted(signs, key=lambda sign: sign[2])):
        sign = piece(name, round(natural_size(name)[0] * size))
        put(out, sign.transpose(Image.FLIP_LEFT_RIGHT) if name == 'map_forest' and i % 2 else sign, x, 2528 - y)


@plain
def world_part(column, row):
    """A quarter of the map: no picture may be larger than 2048 pixels."""
    return world().crop((column * 1134, row * 1264, (column + 1) * 1134, (row + 1) * 1264))
