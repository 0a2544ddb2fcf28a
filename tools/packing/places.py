"""Recipes for grounds and landscapes: what lies behind the screens, the board, and the views of cities and arenas."""
from PIL import Image, ImageChops, ImageEnhance

from . import cards
from .draw import *
from .icons import flat


@plain
def login_view():
    """The lamps are lit: the coast at dusk, the light at the upper left."""
    out = scenery('story/landscape-bridge_sun.jpg', 1334, 750, (0.5, 0.35), 0.72, 0.8, '#ffc890', 0.75)
    add_light(out, 330, 600, 1200, 900, '#ff9a40', 0.4)
    out.alpha_composite(gradient(1334, 240, (6, 8, 20, 0), (6, 8, 20, 220)), (0, 510))
    return out


def gate(scene, focus, colour):
    """An arena behind its frame."""
    out = canvas(520, 560)
    painting = ImageEnhance.Brightness(grade(cover(scene, 500, 540, focus), colour, 0.5)).enhance(0.9)
    painting.alpha_composite(shade_below(500, 230, 245), (0, px(310)))
    out.paste(painting, (px(10), px(10)))
    put(out, nine('card_frame_max', 520, 560, 56, scale=1.25), 260, 280)
    return out


def gate_with(scene, focus, colour, figure, flip):
    out = gate(scene, focus, colour)
    person = hero(figure, 400, flip)
    layer = canvas(520, 560)
    put(layer, person, 260, 300)
    room = canvas(520, 560)
    put(room, flat(490, 530, '#ffffff'), 260, 280)
    layer.putalpha(ImageChops.multiply(layer.getchannel('A'), room.getchannel('A')))
    out.alpha_composite(layer)
    foot = canvas(520, 560)
    put(foot, shade_below(496, 250, 250), 260, 137)
    out.alpha_composite(foot)
    put(out, nine('card_frame_max', 520, 560, 56, scale=1.25), 260, 280)
    return out


@plain
def war_view(part):
    """The field between two cities; both halves meet while an opponent is searched for."""
    out = scenery('story/landscape-battlefield.jpg', 1334, 750, (0.5, 0.35), 0.6, 1.2, '#ffb890', 0.7)
    return out if part is None else out.crop((667 * part, 0, 667 * (part + 1), 750))


TABLES = ['#c9a06a', '#9cb070', '#b0a8a0', '#8cb0c4', '#d08a60']       # wood, moss, stone, wet planks, scorched wood


@plain
def battle_ground(city):
    scene, focus = cards.SCENES[city]
    out = scenery(scene, 1334, 750, focus, 0.8, 2.5, ['#ffe0a8', '#d0f0b8', '#f0d0a8', '#c0dcff', '#ffc0a0'][city], 0.35)
    return out


def battle_table(city):
    """The city's table with the board on it: one opaque picture, so that the board costs one draw."""
    cloth = ImageEnhance.Brightness(grade(cover('maps/background.jpg', 700, 700, (0.1 + city * 0.2, 0.5)), TABLES[city], 0.7)).enhance(0.8)
    put(cloth, piece('board_cells'), 350, 350)
    put(cloth, piece('board_frame'), 350, 350)
    return cloth


def floor_view(number):
    scene = ['story/swamp-03.jpg', 'story/grim-altar.jpg', 'story/landscape-castle.jpg', 'story/landscape-battlefield_nohumans.jpg'][number - 1]
    out = canvas(240, 110)
    view = ImageEnhance.Brightness(grade(cover(scene, 228, 98, (0.5, 0.45)), '#ffd0a0', 0.4)).enhance(0.85)
    out.paste(view, (px(6), px(6)))
    put(out, nine('card_frame_0', 240, 110, 56, scale=0.72), 120, 55)
    return out


def hub_view(w=1334, h=750):
    out = ImageEnhance.Color(scenery('story/landscape-mountains-04.jpg', w, h, (0.5, 0.25), 1.04, 0.6, '#ffe8c8', 0.4)).enhance(1.25)
    add_light(out, 260, 640, 1100, 900, '#ffb45a', 0.5)           # the sun stands at the upper left, as on every piece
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


def medallion(title, scene, focus, figures):
    """Carousel picture, 450 x 450: a round view, heroes who step out over the ring, the name on a ribbon."""
    out = canvas(450, 450)
    view = ImageEnhance.Brightness(ImageEnhance.Color(cover(scene, 380, 380, focus)).enhance(1.15)).enhance(0.9)
    view.alpha_composite(shade_below(380, 190, 200), (0, px(190)))
    disc = round_mask(380)
    out.paste(view, (px(35), px(35)), disc)
    crowd = canvas(450, 450)
    for picture, x, top, height, flip in figures:
        figure = hero(picture, height, flip)
        cards._lay(crowd, figure, round(px(x) - figure.width / 2), px(top), 0.8)
    room, free = Image.new('L', out.size), Image.new('L', out.size)
    room.paste(disc, (px(35), px(35)))
    free.paste(Image.linear_gradient('L').rotate(180).resize((px(450), px(60))), (0, px(150)))
    free.paste(255, (0, 0, px(450), px(150)))                      # above this line the heroes stand before the ring
    for mask in (room, free):
        part = crowd.copy()
        part.putalpha(ImageChops.multiply(crowd.getchannel('A'), mask))
        out.alpha_composite(part)
        if mask is room:
            out.alpha_composite(piece('medallion'))
    put(out, nine('title', 330, 76, 74, 30), 225, 46)
    write(out, title, 225, 48, 42, fill=GOLD, edge=2)
    return out


@plain
def medallion_blurred(*what):
    return blurred(medallion(*what), 5)


MEDALLIONS = {
    'maoxian': ('Conquest', 'story/landscape-mountains-01.jpg', (0.5, 0.4), [('humans/grand-knight', 215, -8, 420, False)]),
    'tianti': ('Ladder', 'story/landscape-mountains-03.jpg', (0.4, 0.3), [('elves/high-lord', 225, 30, 390, False)]),
    'chengzhan': ('City war', 'story/landscape-castle.jpg', (0.5, 0.4), [('drakes/flameheart', 225, 20, 400, False)]),
    'jingjichang': ('Arena', 'story/landscape-battlefield_nohumans.jpg', (0.5, 0.2), [('humans/royal-warrior', 225, 40, 380, False)]),
}


@plain
def view(scene, focus, w, h, light, tint='#ffdcae'):
    """A place of a city as a painting in a brass frame."""
    out = canvas(w, h)
    painting = vignette(ImageEnhance.Brightness(grade(cover(scene, w - 16, h - 16, focus), tint, 0.35)).enhance(light), 0.5)
    out.paste(painting, (8, 8))
    put(out, nine('card_frame_max', w, h, 56), w / 2, h / 2)
    return out


VIEWS = {'hall': ('story/landscape-castle.jpg', (0.5, 0.45), 578, 409), 'guild': ('story/landscape-bridge_sun.jpg', (0.5, 0.4), 400, 195),
         'market': ('story/landscape-hills-02.jpg', (0.5, 0.5), 400, 195), 'memories': ('story/landscape-battlefield.jpg', (0.5, 0.4), 578, 214)}
