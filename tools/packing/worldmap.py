"""Recipe for the world map, drawn in ink and watercolour on old paper."""
import functools
import math
import random

from PIL import Image, ImageChops, ImageDraw, ImageFilter

from .draw import *


def coast(points, rough, rnd):
    """Bends the sides of a polygon at random until it looks like a coast."""
    for _ in range(5):
        longer = []
        for (x0, y0), (x1, y1) in zip(points, points[1:] + points[:1]):
            longer += [(x0, y0), ((x0 + x1) / 2 + rnd.uniform(-1, 1) * rough, (y0 + y1) / 2 + rnd.uniform(-1, 1) * rough)]
        points, rough = longer, rough * 0.52
    return points


def parchment(w, h, colour, rnd):
    """Returns old paper of one colour, with large and small soft stains."""
    paper = Image.new('RGB', (w, h), rgba(colour)[:3])
    for size, depth in ((170, 44), (46, 22)):
        few = (w // size + 3, h // size + 3)
        stains = Image.frombytes('L', few, bytes(255 - rnd.randrange(depth) for _ in range(few[0] * few[1])))
        paper = ImageChops.multiply(paper, Image.merge('RGB', [stains.resize((w, h), Image.BICUBIC)] * 3))
    return paper.convert('RGBA')


CITY_PLACES = ((777, 1311), (1282, 987), (1140, 1302), (962, 1561), (1500, 1346))      # in points from the map's lower left corner

# The outline of the land. A bay north of Larkhaven reaches as far as Saltspire.
SHORE = [(600, 120), (760, 230), (900, 160), (1100, 90), (1420, 150), (1700, 90), (2100, 200), (2400, 60), (2500, 700), (2400, 1500),
         (2250, 2000), (2420, 2330), (1500, 2360), (1358, 2335), (1270, 2035), (1130, 1892), (930, 1850), (744, 1921), (458, 1964), (287, 1721),
         (372, 1540), (510, 1470), (566, 1400), (560, 1320), (536, 1250), (590, 1180), (640, 1130), (632, 1064), (730, 1030), (850, 985),
         (868, 950), (820, 890), (760, 820), (690, 740), (560, 620), (440, 520), (520, 360)]

# Mountains and forests near the cities: drawing, x, y, scale, tint.
RUST = '#ffc0a0'
COUNTRY = [('map_mountain', x, y, size, None) for x, y, size in (
    (976, 1344, 0.95), (932, 1288, 0.95), (1264, 1338, 0.85), (1320, 1284, 0.98), (1252, 1258, 0.82))]
COUNTRY += [('map_mountain', x, y, size, RUST) for x, y, size in (
    (1278, 1582, 0.92), (1440, 1614, 0.95), (1346, 1510, 0.92), (1430, 1470, 0.8), (1606, 1480, 0.95), (1590, 1590, 0.9),
    (1748, 1514, 1), (1724, 1404, 0.9), (1800, 1314, 0.95), (1700, 1244, 0.8))]
COUNTRY += [('map_forest', x, y, size, None) for x, y, size in (
    (1022, 1052, 1), (1100, 1030, 1.05), (1070, 960, 0.95), (1130, 890, 1), (1424, 1070, 1), (1502, 1030, 1.1), (1562, 1092, 1),
    (1470, 950, 1.05), (1400, 870, 1), (1270, 812, 1.05), (1180, 790, 0.9), (1560, 900, 0.9), (1133, 1606, 1))]


@functools.lru_cache(1)
def world():
    """Returns the whole map."""
    w, h, rnd = 2268, 2528, random.Random(11)
    sea, land = parchment(w, h, '#9fbdb0', rnd), parchment(w, h, '#f2dcab', rnd)
    shore = coast(SHORE, 90, rnd)
    small = Image.new('L', (w // 2, h // 2))
    ImageDraw.Draw(small).polygon([(x / 2, y / 2) for x, y in shore], fill=255)
    small = small.filter(ImageFilter.GaussianBlur(1.6))                             # so that the coastline is smooth
    mask = small.resize((w, h), Image.BICUBIC).point(lambda a: max(0, min(255, (a - 128) * 6 + 128)))
    for reach, tone in ((22, 46), (13, 60), (5, 90)):                               # lines in the sea along the coast
        line = small.filter(ImageFilter.GaussianBlur(reach)).point(lambda a: 255 if 60 < a < 100 else 0)
        line = line.filter(ImageFilter.GaussianBlur(0.7)).resize((w, h), Image.BICUBIC)
        sea.paste(rgba('#4a6a66'), mask=line.point(lambda a, t=tone: a * t // 255))
    out = sea
    out.paste(land, mask=mask)
    out.paste(rgba('#4a2f18'), mask=ImageChops.subtract(mask.filter(ImageFilter.MaxFilter(5)), mask))
    river = coast([(2268, 1330), (1656, 1407), (1402, 1392), (1297, 1376), (1180, 1400), (1092, 1420), (952, 1432), (822, 1474), (692, 1446), (500, 1464)], 26,
                  rnd)[:289]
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
    put(out, piece('map_compass', 180), 430, 1290)
    return out


def _signs(out, mask, river, rnd):
    """Draws the mountains and forests of COUNTRY, and fills the rest of the map with random mountains, forests and waves."""
    signs = [(name, x, 2528 - y, size, tint) for name, x, y, size, tint in COUNTRY]
    taken = [(x, 2528 - y, 190) for x, y in CITY_PLACES] + [(x, y, 60) for x, y in river] + [(430, 1238, 130)] + [(x, y, 100) for _, x, y, _, _ in signs]
    taken += [((x0 + (x1 - x0) * t), 2528 - (y0 + (y1 - y0) * t) + 34 * math.sin(math.pi * t), 70)
              for (x0, y0), (x1, y1) in zip(CITY_PLACES, CITY_PLACES[1:]) for t in (0.2, 0.35, 0.5, 0.65, 0.8)]
    for _ in range(2600):
        x, y = rnd.uniform(60, 2200), rnd.uniform(60, 2460)
        dry = all(mask.getpixel((min(2267, max(0, round(x + a))), min(2527, max(0, round(y + b))))) > 200
                  for a, b in ((0, 0), (70, 0), (-70, 0), (0, 60), (0, -40)))
        near = 600 < x < 1800 and 820 < y < 1720
        rocky = math.sin(x / 310 + 1) + math.cos(y / 270 + x / 900) + (1.4 if y > 1850 and x > 1200 else 0)
        if dry and (near or abs(rocky) < 0.55):
            continue        # leave open land between the cities, and between mountains and forests
        name = ('map_mountain' if rocky > 0 else 'map_forest') if dry else 'map_wave'
        if name == 'map_wave' and any(mask.getpixel((min(2267, max(0, round(x + a))), min(2527, round(y + b)))) > 50
                                      for a, b in ((0, 40), (-60, 0), (60, 0), (0, -30))):
            continue
        room = {'map_mountain': 104, 'map_forest': 96, 'map_wave': 88}[name]
        if all(math.dist((x, y), (a, b)) > max(room, r) for a, b, r in taken):
            taken.append((x, y, room))
            signs.append((name, x, y, rnd.uniform(0.85, 1.3) if dry else 0.9, None))
    for i, (name, x, y, size, tint) in enumerate(sorted(signs, key=lambda sign: sign[2])):
        sign = piece(name, round(natural_size(name)[0] * size))
        if tint:
            sign = tinted(sign, tint)
        put(out, sign.transpose(Image.FLIP_LEFT_RIGHT) if name == 'map_forest' and i % 2 else sign, x, 2528 - y)


@plain
def world_part(column, row):
    """Returns a quarter of the map, because pictures can be 2048 x 2048 pixels at most."""
    return world().crop((column * 1134, row * 1264, (column + 1) * 1134, (row + 1) * 1264))
