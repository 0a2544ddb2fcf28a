"""Recipes for backgrounds: those of the screens and of the board, and the views of cities and arenas."""
import random

from PIL import Image, ImageChops, ImageDraw, ImageEnhance, ImageFilter, ImageOps

from . import cards, draw, worldmap
from .draw import *


@plain
def login_view():
    """Returns the background of the login screen: a coast with street lamps at dusk."""
    out = scenery('story/landscape-bridge_sun.jpg', 1334, 750, (0.5, 0.35), 0.72, 0.8, '#ffc890', 0.75)
    add_light(out, 330, 600, 1200, 900, '#ff9a40', 0.4)
    add_light(out, 667, 390, 1900, 420, '#ff7a28', 0.42)     # the last sunlight along the hills
    add_light(out, 667, 190, 1300, 420, '#ffa848', 0.3)      # light of the large lamp on the meadow
    for x, y, tall in ((786, 268, 24), (880, 277, 25), (968, 259, 24), (1054, 234, 23), (404, 200, 25), (304, 200, 22), (222, 222, 18), (158, 246, 14)):
        street_lamp(out, x, y, tall)
    out.alpha_composite(gradient(1334, 240, (6, 8, 20, 0), (6, 8, 20, 220)), (0, 510))
    return out


def street_lamp(ground, x, y, tall):
    """Draws a burning street lamp with its light. The foot of its post is at (x, y)."""
    post = canvas(max(2, tall / 9), tall * 1.3, '#1c120a')
    add_light(ground, x, y, tall * 7, tall * 2, '#ffa040', 0.5)
    put(ground, post, x, y + tall * 0.65)
    add_light(ground, x, y + tall * 1.6, tall * 5, tall * 5, '#ff9a30', 0.8)
    put(ground, piece('lamp', None, tall), x, y + tall * 1.6)


def gate(scene, focus, colour):
    """Returns the framed view of an arena."""
    out = canvas(520, 560)
    painting = ImageEnhance.Brightness(grade(cover(scene, 500, 540, focus), colour, 0.5)).enhance(0.9)
    painting.alpha_composite(shade_below(500, 230, 245), (0, px(310)))
    out.paste(painting, (px(10), px(10)))
    put(out, nine('card_frame_max', 520, 560, 56, scale=1.25), 260, 280)
    return out


def gate_with(scene, focus, colour, figure, flip):
    """Returns the framed view of an arena with a hero in front of it."""
    out = gate(scene, focus, colour)
    person = hero(figure, 400, flip)
    layer = canvas(520, 560)
    put(layer, person, 260, 300)
    room = canvas(520, 560)
    put(room, canvas(490, 530, '#ffffff'), 260, 280)
    layer.putalpha(ImageChops.multiply(layer.getchannel('A'), room.getchannel('A')))
    out.alpha_composite(layer)
    foot = canvas(520, 560)
    put(foot, shade_below(496, 250, 250), 260, 137)
    out.alpha_composite(foot)
    put(out, nine('card_frame_max', 520, 560, 56, scale=1.25), 260, 280)
    return out


@plain
def war_view(part):
    """Returns the background of the city war, or its left (0) or right half (1). The halves slide together during the search for an opponent."""
    out = scenery('story/landscape-battlefield_nohumans.jpg', 1334, 750, (0.5, 0.35), 0.6, 1.2, '#ffb890', 0.7)
    return out if part is None else out.crop((667 * part, 0, 667 * (part + 1), 750))


@plain
def duel(w=1334, h=750):
    """Returns the background of a duel: a battlefield, blue on the left and red on the right, with a slanting line of light between them."""
    halves = []
    for colour in ('#4a80ff', '#ff5a28'):
        field = ImageEnhance.Color(cover('story/landscape-battlefield_nohumans.jpg', w, h, (0.5, 0.3))).enhance(0.25)
        field = ImageChops.multiply(field.convert('RGB'), Image.new('RGB', field.size, rgba(colour)[:3]))
        halves.append(ImageEnhance.Brightness(field.convert('RGBA')).enhance(1.15))
    over = 2
    right = Image.new('L', (w * over, h * over))
    ImageDraw.Draw(right).polygon([(747 * over, 0), (w * over, 0), (w * over, h * over), (587 * over, h * over)], fill=255)
    out = halves[0]
    out.paste(halves[1], mask=right.resize((w, h), Image.LANCZOS))
    for colour, wide, soft_, power in (('#ffb040', 44, 16, 0.8), ('#ffe8b0', 14, 4, 0.95), ('#ffffff', 5, 0.8, 1)):
        seam = Image.new('L', (w, h))
        ImageDraw.Draw(seam).line((749, -10, 585, h + 10), 255, wide)
        out.paste(Image.new('RGBA', out.size, rgba(colour)), mask=seam.filter(ImageFilter.GaussianBlur(soft_)).point(lambda a, p=power: round(a * p)))
    out = vignette(out, 0.5)
    out.alpha_composite(shade_below(w, 170, 235), (0, h - 170))
    return out


TABLES = ['#c9a06a', '#9cb070', '#b0a8a0', '#8cb0c4', '#d08a60']       # wood, moss, stone, wet planks, scorched wood


def under_the_mountain(bright):
    """Returns the background of Anvil Deep, which is inside a mountain."""
    return ImageEnhance.Brightness(blurred(arches(1334, 750, LIGHTS[2]), 2)).enhance(bright)


@plain
def battle_ground(city):
    if city == 2:
        return under_the_mountain(0.9)
    scene, focus = cards.SCENES[city]
    out = scenery(scene, 1334, 750, focus, 0.8, 2.5, ['#ffe0a8', '#d0f0b8', '#f0d0a8', '#c0dcff', '#ffc0a0'][city], 0.35)
    return out


@plain
def talk_ground(city):
    """Returns the background of the dialogues before and after a battle."""
    if city == 2:
        return under_the_mountain(0.5)
    scene, focus = cards.SCENES[city]
    out = scenery(scene, 1334, 750, focus, 0.36, 3, ['#ffd0a0', '#ffd0a0', None, '#90c0ff', '#ff8850'][city], 0.6)
    add_light(out, 667, 260, 1500, 640, LIGHTS[city], 0.28)
    return out


def battle_table(city):
    """Returns a city's table with the board on it. As a single opaque picture, it needs only one draw call."""
    cloth = ImageEnhance.Brightness(grade(cover('maps/background.jpg', 700, 700, (0.1 + city * 0.2, 0.5)), TABLES[city], 0.7)).enhance(0.8)
    put(cloth, piece('board_cells'), 350, 350)
    put(cloth, piece('board_frame'), 350, 350)
    return cloth


# The colour of each city's light.
LIGHTS = ['#ff9c38', '#6ac860', '#e88a40', '#5a98ff', '#ff5a30']


def masonry(w, h, colour):
    """Returns a wall of rough stone blocks."""
    chance, out = random.Random(7), canvas(w, h, colour)
    pen, y = ImageDraw.Draw(out), 0
    while y < out.height:
        x, tall = -px(chance.uniform(0, 60)), px(26)
        while x < out.width:
            wide = px(chance.uniform(38, 78))
            light = chance.uniform(0.8, 1.2)
            pen.rectangle((x + px(1), y + px(1), x + wide - px(1), y + tall - px(1)), fill=tuple(round(c * light) for c in rgba(colour)[:3]))
            x += wide
        y += tall
    return blurred(out, 0.8)


def arches(w, h, light):
    """Returns a cellar: two rows of dark stone arches with a city's light behind them."""
    out = canvas(w, h, '#08070c')
    add_light(out, w / 2, h * 0.42, w * 1.8, h * 1.9, light, 0.95)
    for count, top, colour, rim in ((7, 0.7, '#4c4248', 0.5), (3, 0.93, '#2a2229', 0.32)):
        gaps = Image.new('L', out.size)
        step = out.width / count
        for i in range(count):
            left, right = (i + 0.12) * step, (i + 0.88) * step
            crown, bow = out.height * (1 - top), (right - left) / 2
            ImageDraw.Draw(gaps).ellipse((left, crown, right, crown + 2 * bow), fill=255)
            ImageDraw.Draw(gaps).rectangle((left, crown + bow, right, out.height), fill=255)
        wall = masonry(w, h, colour)
        shine = Image.new('RGBA', out.size, rgba(light))
        shine.putalpha(gaps.filter(ImageFilter.GaussianBlur(px(9))).point(lambda a, rim=rim: round(a * rim)))
        additive(wall, shine)
        out.paste(wall, mask=ImageChops.invert(gaps).filter(ImageFilter.GaussianBlur(px(0.6))))
        add_light(out, w / 2, h * 0.3, w * 0.9, h * 1.1, light, 0.22)
    out.alpha_composite(shade_below(w, h * 0.3, 190), (0, out.height - px(h * 0.3)))
    return vignette(out, 0.5)


CLOSED_FLOORS = {2: 'story/grim-altar.jpg', 3: 'story/landscape-castle.jpg', 4: 'story/landscape-battlefield_nohumans.jpg'}


def floor_view(number):
    """Returns the picture of a floor of the challenge tower. Floors that players cannot enter are grey."""
    out = canvas(240, 110)
    view = drained(cover(CLOSED_FLOORS[number], 228, 98, (0.5, 0.45)), 0.12, 0.42) if number in CLOSED_FLOORS else fit(arches(456, 196, LIGHTS[0]), 228, 98)
    view.alpha_composite(shade_below(228, 56, 235), (0, px(42)))
    out.paste(view, (px(6), px(6)))
    put(out, nine('card_frame_0', 240, 110, 56, scale=0.72), 120, 55)
    return out


@plain
def cellar(city, w, h):
    """Returns the cellar of a city, which is behind the doors of the challenge rooms."""
    out = nine('panel', w, h, 48)
    view = ImageEnhance.Brightness(arches(w - 28, h - 30, LIGHTS[city])).enhance(0.85)
    put(out, view, w / 2, h / 2 + 1)
    rim = nine('panel', w, h, 48)
    inside = Image.new('L', rim.size, 255)
    inside.paste(0, (px(20), px(20), rim.width - px(20), rim.height - px(22)))
    rim.putalpha(ImageChops.multiply(rim.getchannel('A'), inside))
    out.alpha_composite(rim)
    return out


def hub_view(w=1334, h=750):
    out = ImageEnhance.Color(scenery('story/landscape-mountains-04.jpg', w, h, (0.5, 0.25), 1.04, 0.6, '#ffe8c8', 0.4)).enhance(1.25)
    add_light(out, 260, 640, 1100, 900, '#ffb45a', 0.5)           # the sun, at the upper left like the light on all drawings
    out.alpha_composite(gradient(w, 130, (6, 8, 20, 220), (6, 8, 20, 0)))
    out.alpha_composite(gradient(w, 190, (6, 8, 20, 0), (6, 8, 20, 240)), (0, px(h - 190)))
    return out


@plain
def hub_ground():
    return hub_view()


@plain
def hub_strip(number):
    out = hub_view()
    x, y = (number - 1) % 3 * 444, (number - 1) // 3 * 250
    return out.crop((x, y, x + 445, y + 250))


@plain
def landscape(scene, focus, dim, soft, tint, edges=0.6):
    return scenery(scene, 1334, 750, focus, dim, soft, tint, edges)


@plain
def table_ground(x, y):
    return table((x, y))


def medallion_ribbon():
    return nine('title', 330, 76, 74, 30)


def medallion(title, scene, focus, figures):
    """Returns a picture of the hub's ring menu: a round view, heroes who reach over its rim, and the name on a ribbon."""
    out = canvas(450, 450)
    view = ImageEnhance.Brightness(ImageEnhance.Color(cover(scene, 380, 380, focus)).enhance(1.15)).enhance(0.9)
    view.alpha_composite(shade_below(380, 190, 200), (0, px(190)))
    disc = round_mask(380)
    out.paste(view, (px(35), px(35)), disc)
    crowd = canvas(450, 450)
    for picture, x, top, height, flip in figures:
        figure = hero(picture, height, flip)
        cards.draw_figure(crowd, figure, round(px(x) - figure.width / 2), px(top), 0.8)
    room, free = Image.new('L', out.size), Image.new('L', out.size)
    room.paste(disc, (px(35), px(35)))
    free.paste(Image.linear_gradient('L').rotate(180).resize((px(450), px(60))), (0, px(150)))
    free.paste(255, (0, 0, px(450), px(150)))                      # above this line, the heroes are in front of the rim
    for mask in (room, free):
        part = crowd.copy()
        part.putalpha(ImageChops.multiply(crowd.getchannel('A'), mask))
        out.alpha_composite(part)
        if mask is room:
            out.alpha_composite(piece('medallion'))
    put(out, medallion_ribbon(), 225, 46)
    write(out, title, 225, 48, 42, fill=GOLD, edge=2)
    return out


@plain
def medallion_blurred(*what):
    """Returns the blurred picture that the game lays over the sharp one. It has a hole for the ribbon, so that the name stays readable."""
    out = blurred(medallion(*what), 3)
    ribbon = canvas(450, 450)
    put(ribbon, medallion_ribbon(), 225, 46)
    out.putalpha(ImageChops.subtract(out.getchannel('A'), ribbon.getchannel('A')))
    return out


MEDALLIONS = {
    'maoxian': ('Conquest', 'story/landscape-mountains-01.jpg', (0.5, 0.4), [('humans/grand-knight', 215, 2, 410, False)]),
    'tianti': ('Ladder', 'story/landscape-mountains-03.jpg', (0.4, 0.3), [('elves/high-lord', 225, 30, 390, False)]),
    'chengzhan': ('City war', 'story/landscape-castle.jpg', (0.5, 0.4), [('drakes/flameheart', 225, 20, 400, False)]),
    'jingjichang': ('Arena', 'story/landscape-battlefield_nohumans.jpg', (0.5, 0.2), [('humans/royal-warrior', 225, 40, 380, False)]),
}


# ---------------------------------------------------------------- inside the cities

# The town hall of each city: painting, scale, position of the visible part (from (0, 0) at the upper left to (1, 1)), tint and
# brightness. Anvil Deep's entry is only used for its map.
HALLS = [('story/landscape-castle.jpg', 1, (0.5, 0.45), '#ffd890', 0.95), ('story/swamp-03.jpg', 1, (0.5, 0.45), '#c8f0a8', 0.95),
         ('story/landscape-mountains-05.jpg', 1, (0.5, 0.45), '#e8b070', 0.95), ('story/landscape-mountains-03.jpg', 2.3, (0.62, 0.34), '#a8ccff', 0.95),
         ('story/landscape-hills-02.jpg', 1.9, (0.95, 0.1), '#ff9868', 0.8)]

# The numbers of the cards that are shown in each city: at the guild, the market and the challenge; and the two at the memories.
PEOPLE = [(3, 9, 53), (2, 24, 5001), (13, 14, 5009), (4, 11, 5010), (106, 16, 5017)]
RIVALS = [(104, 8), (5, 30), (6, 21), (27, 16), (26, 104)]


def enlarged(scene, w, h, times, focus):
    """Returns w x h points of a painting after enlarging it."""
    whole = cover(scene, w * times, h * times)
    x, y = round((whole.width - px(w)) * focus[0]), round((whole.height - px(h)) * focus[1])
    return whole.crop((x, y, x + px(w), y + px(h)))


def door(painting, w, h, light):
    """Returns a painting in a golden frame, with a dark lower end for the name. `light` is its brightness."""
    out = canvas(w, h)
    painting.alpha_composite(shade_below(w - 16, 110, 215), (0, painting.height - px(110)))
    out.paste(ImageEnhance.Brightness(vignette(painting, 0.4)).enhance(light), (px(8), px(8)))
    put(out, nine('card_frame_max', w, h, 56, scale=0.8), w / 2, h / 2)
    return out


@plain
def hall(city, w, h, light):
    if city == 2:
        return door(arches(w - 16, h - 16, LIGHTS[city]), w, h, light)
    scene, times, focus, tint, bright = HALLS[city]
    return door(ImageEnhance.Brightness(grade(enlarged(scene, w - 16, h - 16, times, focus), tint, 0.35)).enhance(bright), w, h, light)


def draw_hero(out, card, x, flip=False):
    """Draws a hero in front of a wide landscape. The hero's head is half as high as the picture."""
    head_x, head_y, head_size = card['head']
    figure = cards.soften_cuts(hero(card['picture'], out.height / draw.K * max(0.5 / head_size, 0.63 / (1 - head_y)), flip))
    left = round(out.width * x - figure.width * (1 - head_x if flip else head_x))
    cards.draw_figure(out, figure, left, round(out.height * 0.37 - figure.height * head_y), 0.75)


def backdrop(card, w, h, side=0.5):
    """Returns the landscape of a card's city in the light of its gem colour. `side` is the position of the brightest spot."""
    light, (scene, focus) = cards.LIGHT[card['gem']], cards.SCENES[card['camp']]
    out = ImageEnhance.Brightness(grade(blurred(cover(scene, w, h, focus), 1.6), light, 0.75)).enhance(0.72)
    add_light(out, w * side, h * 0.6, w * 0.8, h * 1.6, light, 0.5)
    return out


@plain
def doorkeeper(card, w, h, light):
    out = backdrop(card, w - 16, h - 16)
    draw_hero(out, card, 0.5)
    return door(out, w, h, light)


@plain
def rivals(left, right, w, h, light):
    """Returns two heroes who look at each other, with crossed swords between them."""
    out, other = backdrop(left, w - 16, h - 16, 0.26), backdrop(right, w - 16, h - 16, 0.74)
    seam = Image.linear_gradient('L').rotate(90).resize((px(200), out.height))
    mask = Image.new('L', out.size)
    mask.paste(255, (out.width // 2, 0, out.width, out.height))
    mask.paste(seam, (out.width // 2 - px(100), 0))
    out.paste(other, mask=mask)
    draw_hero(out, left, 0.26)
    draw_hero(out, right, 0.74, True)
    put(out, piece('crossed_swords', 76), (w - 16) / 2, (h - 16) * 0.64)
    return door(out, w, h, light)


# ---------------------------------------------------------------- maps of the cities

WASH = ['#e8d49a', '#c8d8a0', '#dcc4a0', '#b8d0d8', '#e8b898']


@plain
def chart(city, w, h):
    """Returns the background of a city's stages: its landscape in brown ink on old paper that is burnt at the edges."""
    scene, _, focus, *_ = HALLS[city]
    ink = ImageOps.autocontrast(blurred(cover(scene, w, h, focus), 1.2).convert('L'), 2)
    out = ImageOps.colorize(ink, '#6a4a28', WASH[city]).convert('RGBA')
    out = Image.blend(out, Image.new('RGBA', out.size, rgba(WASH[city])), 0.42)
    paper = worldmap.parchment(out.width, out.height, '#fff4dc', random.Random(city))
    out = ImageChops.multiply(out.convert('RGB'), paper.convert('RGB')).convert('RGBA')
    burnt = Image.new('L', out.size, 255)
    burnt.paste(0, (px(26), px(26), out.width - px(26), out.height - px(26)))
    out.paste(Image.new('RGBA', out.size, rgba('#7a4a1c')), mask=burnt.filter(ImageFilter.GaussianBlur(px(26))).point(lambda a: round(a * 0.85)))
    return out
