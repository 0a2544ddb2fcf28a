"""A recipe for every picture that the game asks for by name, and for those that only layouts use.

`PICTURES` maps a file name to its recipe and arguments; a name with a place to fill ("%s_card_icon.jpg") is filled from
the tables by `all_pictures`. Recipes draw at two pixels a point; those marked `plain` at one.
"""
import functools
import math
import random

from PIL import Image, ImageChops, ImageDraw, ImageEnhance, ImageFilter

from . import cards, draw
from .draw import *

CITIES = [('bell', 'Larkhaven'), ('tree', 'Thornwick'), ('anvil', 'Anvil Deep'), ('trident', 'Saltspire'), ('flame', 'Cinderhold')]
SPEAKERS = {0: '3_card', 1: '104_card', 2: '204_card', 3: '4_card'}


def plain(recipe):
    """A picture with one pixel a point: backgrounds and what is soft anyway."""
    @functools.wraps(recipe)
    def run(*args):
        with density(1):
            image = recipe(*args)
        image.info['density'] = 1
        return image
    return run


# ---------------------------------------------------------------- small things

def scaled(name, w, h=None, room=None):
    """A drawing in the middle of a picture of w x h, as large as fits in room (or the whole)."""
    h = h or w
    nw, nh = natural_size(name)
    k = min((room or w) / nw, (room or h) / nh)
    out = canvas(w, h)
    put(out, piece(name, nw * k, nh * k), w / 2, h / 2)
    return out


def exact(name, w=None, h=None):
    return piece(name, w, h).copy()


def sliced(name, w, h, edge_x, edge_y=None, scale=1.0):
    return nine(name, w, h, edge_x, edge_y, scale)


def slim(name, scale, edge):
    """A drawing that layouts stretch: its middle is cut to a few columns, for a squeezed middle would blur."""
    w, h = natural_size(name)
    whole = piece(name, w * scale, h * scale)
    side, middle = px(edge * scale), px(4)
    out = Image.new('RGBA', (2 * side + middle, whole.height))
    out.paste(whole.crop((0, 0, side, whole.height)), (0, 0))
    out.paste(whole.crop(((whole.width - middle) // 2, 0, (whole.width + middle) // 2, whole.height)), (side, 0))
    out.paste(whole.crop((whole.width - side, 0, whole.width, whole.height)), (side + middle, 0))
    return out


def turned_piece(name, w, h, degrees):
    out = canvas(w, h)
    put(out, piece(name).rotate(degrees, expand=True, resample=Image.BICUBIC), w / 2, h / 2)
    return out


def empty(w, h):
    return canvas(w, h)


def flat(w, h, colour):
    return canvas(w, h, colour)


def words(text, w, h, size, fill, edge_colour, glow):
    return lettering(text, w, h, size, fill, 4.5, edge_colour, glow)


# ---------------------------------------------------------------- cards and people

def card_painting(card, w, h, drawn):
    """Drawn a little wider than it is kept: every face that shows it stretches it by a few percent."""
    return fit(cards.art(card, drawn, h), w, h)


def card_head(card):
    return cards.head(card['picture'], card['head'], 100)


@plain
def card_figure(card):
    return cards.cut_out(card['picture'], 460, 660, True)


@plain
def card_screen(card):
    return cards.full_screen(card)


@plain
def player_figure(number, w, h):
    return cards.cut_out(cards.PLAYERS[number][0], w, h)


def player_head(number):
    picture, place = cards.PLAYERS[number]
    return cards.head(picture, place, 110, round_=True)


def speaker(picture, place):
    """Bust of who speaks in the guide, fading out at the lower edge."""
    w, h = 260, 300
    x, y, tall = place
    figure = hero(picture, 118 / tall)
    out = canvas(w, h)
    layer = canvas(w, h)
    layer.paste(figure, (round(out.width * 0.5 - figure.width * x), round(out.height * 0.36 - figure.height * y)))
    mask = Image.new('L', out.size, 255)
    mask.paste(Image.linear_gradient('L').rotate(180).resize((out.width, px(50))), (0, out.height - px(50)))
    side = Image.linear_gradient('L').rotate(90).resize((px(34), out.height))
    mask.paste(ImageChops.multiply(mask.crop((0, 0, px(34), out.height)), side), (0, 0))
    mask.paste(ImageChops.multiply(mask.crop((out.width - px(34), 0, out.width, out.height)), side.transpose(Image.FLIP_LEFT_RIGHT)), (out.width - px(34), 0))
    layer.putalpha(ImageChops.multiply(layer.getchannel('A'), mask))
    out.alpha_composite(layer)
    return out


def card_back():
    w, h = 322, 491
    out = canvas(w, h)
    field = canvas(w - 26, h - 26, '#141d3a')
    add_light(field, (w - 26) / 2, (h - 26) / 2, 420, 560, '#3a5cb0', 0.9)
    rays = tinted(piece('fx_rays', 560), '#6a90e0')
    put(field, faded(rays, 0.35), (w - 26) / 2, (h - 26) / 2)
    add_light(field, (w - 26) / 2, (h - 26) / 2 + 4, 260, 300, '#ffb040', 0.75)
    out.paste(field, (px(13), px(13)))
    put(out, faded(piece('medallion', 250), 1), w / 2, h / 2)
    put(out, piece('lamp', 150), w / 2, h / 2 + 4)
    for y, turn in ((h - 66, 0), (66, 180)):
        put(out, piece('divider', 220).rotate(turn), w / 2, y)
    put(out, nine('card_frame_max', w - 4, h - 4, 56, scale=1.25), w / 2, h / 2)
    return out


def card_rush():
    """A card that turns too fast to be seen."""
    out = canvas(272, 172)
    put(out, cards.grade(cover('story/landscape-mountains-03.jpg', 246, 128, (0.5, 0.35)), '#ffd8a0', 0.5), 136, 86)
    put(out, nine('card_frame_4', 268, 150, 56, scale=0.85), 136, 86)
    w = out.width
    slim = out.resize((max(1, w // 26), out.height), Image.BOX).resize(out.size, Image.BICUBIC)
    add_light(slim, 136, 86, 330, 210, '#ffc060', 0.8)
    return faded(slim, 0.92)


# ---------------------------------------------------------------- icons

def item(name, size=100):
    return scaled(name, size)


def badge_on_ring(name):
    out = canvas(160, 160)
    put(out, halo(160, 160, '#ffb040', 0.7), 80, 80)
    put(out, piece(name, 138), 80, 80)
    return out


def crown_over_sword():
    out = badge_on_ring('badge_attack_0_sword')
    put(out, piece('icon_gold', 62), 80, 128)
    return out


def streak(w, h, turn):
    line = piece('fx_streak', max(w, h), min(w, h)).rotate(turn, expand=True)
    out = canvas(w, h)
    put(out, line, w / 2, h / 2)
    return out


def chest_kind(kind, size):
    """Ladder chests: 1 the free one, then tin, oak, iron and the lamp's own."""
    tones = {1: ('#ffffff', 1.0), 2: ('#c8d4e8', 0.35), 3: ('#ffe0b8', 1.0), 4: ('#9ab8ff', 0.75), 5: ('#ffd070', 1.5)}
    tone, colour = tones[kind]
    chest = tinted(ImageEnhance.Color(piece('chest', size * 0.84)).enhance(colour), tone)
    out = canvas(size, size)
    if kind == 5:
        put(out, halo(size, size, '#ffb030', 0.9), size / 2, size / 2)
        put(out, faded(tinted(piece('fx_rays', size), '#ffd070'), 0.5), size / 2, size / 2)
    put(out, chest, size / 2, size / 2 - 6)
    if kind == 4 or kind == 5:
        put(out, piece('icon_diamond' if kind == 4 else 'icon_soul', size * 0.2), size / 2, size * 0.74)
    return out


def reward_box(name):
    out = canvas(240, 300)
    put(out, piece(name, 216), 120, 138)
    return out


def stamp(stars):
    out = canvas(110, 110)
    put(out, piece('seal'), 55, 55)
    for x, y, size in {3: ((33, 50, 28), (55, 66, 32), (77, 50, 28)), 2: ((41, 57, 32), (69, 57, 32)), 1: ((55, 58, 40),)}[stars]:
        put(out, piece('star_lit', size), x, y)
    return out


def ring(size, width, colour, start=0, end=360):
    over = 3
    w = px(size) * over
    out = Image.new('RGBA', (w, w))
    pen = ImageDraw.Draw(out)
    edge = round(width * K * over)
    pen.arc((1, 1, w - 2, w - 2), start - 90, end - 90, rgba('#160d08'), edge + over * K * 3)
    pen.arc((over * K * 2, over * K * 2, w - over * K * 2, w - over * K * 2), start - 90, end - 90, rgba(colour), edge)
    return out.resize((px(size), px(size)), Image.LANCZOS)


def selector():
    out = canvas(190, 120)
    put(out, halo(190, 150, '#ffa030', 1.0), 95, 50)
    put(out, piece('fx_streak', 150, 10), 95, 12)
    return out


def tip_strip():
    """Dark, with both ends fading out, so that it may be stretched in the middle."""
    w, h = 300, 100
    out = gradient(w, h, (26, 34, 64, 236), (8, 11, 26, 236))
    pen = ImageDraw.Draw(out)
    for y, colour in ((0, '#eec266'), (h - 2, '#b57c31')):
        pen.rectangle((0, px(y), out.width, px(y + 2) - 1), fill=rgba(colour))
    mask = Image.new('L', out.size, 255)
    left = Image.linear_gradient('L').rotate(90).resize((px(110), out.height))
    mask.paste(left, (0, 0))
    mask.paste(left.transpose(Image.FLIP_LEFT_RIGHT), (out.width - px(110), 0))
    out.putalpha(ImageChops.multiply(out.getchannel('A'), mask))
    return out


@plain
def soft_halo(w, h, colour, power=0.95):
    out = canvas(w, h)
    put(out, halo(w, h, colour, power), w / 2, h / 2)
    return out


def attack_icon(kind):
    return scaled(f"badge_attack_{kind}_{['sword', 'bow', 'staff', 'spear', 'claw'][kind]}", 44)


def skill_icon(name, locked=False):
    """A skill of a card: the package's painted icon in a notched brass setting."""
    size = 102
    icon = Image.open(f'{PICTURES}/attacks/{name}.png').convert('RGB').crop((3, 3, 57, 57)).resize((px(size - 16),) * 2, Image.LANCZOS)
    ground = canvas(size - 16, size - 16, '#160c14')
    add_light(ground, 43, 43, 130, 130, '#5a2412', 1.0)
    icon = ImageChops.lighter(ground.convert('RGB'), icon).convert('RGBA')        # the icon's black becomes a dim glow
    out = canvas(size, size)
    put(out, icon, size / 2, size / 2)
    put(out, nine('card_frame_0', size, size, 56, scale=0.72), size / 2, size / 2)
    return out


def skill_chosen():
    """Lies over the chosen skill and round it."""
    out = canvas(150, 150)
    put(out, nine('card_frame_max', 106, 106, 56, scale=0.72), 75, 75)
    glow = canvas(150, 150)
    put(glow, nine('card_frame_max', 110, 110, 56, scale=0.72), 75, 75)
    light = blurred(glow, 8)
    light = Image.merge('RGBA', [Image.new('L', light.size, c) for c in (255, 160, 50)] + [light.getchannel('A')])
    light.alpha_composite(out)
    return light


def card_ground(w, h, gold):
    """An opaque card without a painting, in iron or in white gold."""
    out = canvas(w, h)
    put(out, flat(w - 14, h - 14, '#141d3a'), w / 2, h / 2)
    put(out, nine('card_frame_max' if gold else 'card_frame_0', w - (2 if gold else 4), h - (2 if gold else 4), 56, scale=1.25), w / 2, h / 2)
    return out


@plain
def load_bar(w, h):
    out = gradient(w, h, '#ffd27a', '#b03a0a')
    ImageDraw.Draw(out).rectangle((0, 0, out.width, px(2)), fill=rgba('#fff2bd'))
    return out


def arrow_touch(right):
    """An arrow with room for a finger round it."""
    out = scaled('arrow', 80, 92, 70)
    return out.transpose(Image.FLIP_LEFT_RIGHT) if right else out


def road_dot():
    out = canvas(9, 9)
    put(out, tinted(Image.merge('RGBA', [round_mask(9)] * 4), '#8a2a18'), 4.5, 4.5)
    return out


def to_challenge():
    out = canvas(100, 80)
    put(out, piece('stage_next', 78), 50, 40)
    return out


@plain
def login_view():
    """The lamps are lit: the coast at dusk, the light at the upper left."""
    out = scenery('story/landscape-bridge_sun.jpg', 1334, 750, (0.5, 0.35), 0.72, 0.8, '#ffc890', 0.75)
    add_light(out, 330, 600, 1200, 900, '#ff9a40', 0.4)
    out.alpha_composite(gradient(1334, 240, (6, 8, 20, 0), (6, 8, 20, 220)), (0, 510))
    return out


def logo():
    """The game's name under its lamp."""
    out = canvas(760, 300)
    put(out, halo(760, 330, '#ffa030', 0.8), 380, 150)
    put(out, piece('lamp', 120), 380, 220)
    write(out, 'Pelmix', 380, 92, 150, fill=GOLD, edge=6, edge_colour='#3a1408')
    return out


def choice(number):
    """A hero to choose: the head in a brass ring."""
    out = canvas(170, 170)
    picture, place = cards.PLAYERS[number]
    put(out, cards.head(picture, place, 142, round_=True), 85, 85)
    put(out, piece('energy_socket', 170), 85, 85)
    return out


def choice_ring():
    out = canvas(212, 212)
    put(out, halo(212, 212, '#ffa030', 1.0), 106, 106)
    return out


def speech_tail():
    out = canvas(40, 34)
    ImageDraw.Draw(out).polygon([(0, 0), (px(40), 0), (px(34), px(33))], fill=rgba('#e2c88e'), outline=rgba('#6a4017'))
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


def roomy(kind, state, w, h, bw, bh):
    """A button with room for a finger round it."""
    out = canvas(w, h)
    put(out, nine(f'button_{kind}_{state}', bw, bh, 44, 38), w / 2, h / 2)
    return out


def line():
    return tinted(flat(3, 64, '#ffffff'), '#b57c31')


def stripe(colour):
    """A row's ground that fades to both ends."""
    out = flat(256, 16, colour)
    mask = Image.new('L', out.size, 255)
    left = Image.linear_gradient('L').rotate(90).resize((px(60), out.height))
    mask.paste(left, (0, 0))
    mask.paste(left.transpose(Image.FLIP_LEFT_RIGHT), (out.width - px(60), 0))
    out.putalpha(ImageChops.multiply(out.getchannel('A'), mask))
    return out


def rays():
    return faded(tinted(piece('fx_rays', 256), '#ffd070'), 0.7)


def goods_ground():
    out = canvas(192, 210)
    put(out, nine('panel', 188, 206, 48, None, 0.75), 96, 105)
    put(out, nine('plate', 130, 40, 22, 20, 0.9), 96, 29)
    return out


def mail_read():
    return drained(piece('hub_mail'), 0.2, 0.7)


def struck():
    """An old price is crossed out."""
    out = canvas(120, 30)
    ImageDraw.Draw(out).line((px(6), px(22), px(114), px(8)), rgba('#ff6a50'), px(3))
    return out


@plain
def war_view(part):
    """The field between two cities; both halves meet while an opponent is searched for."""
    out = scenery('story/landscape-battlefield.jpg', 1334, 750, (0.5, 0.35), 0.6, 1.2, '#ffb890', 0.7)
    return out if part is None else out.crop((667 * part, 0, 667 * (part + 1), 750))


def search_button():
    """The wanted action as a hexagon, with a glass in place of the swords."""
    out = canvas(150, 120)
    blank = piece('button_fight_normal').copy()
    put(out, blank, 75, 60)
    field = canvas(88, 48)
    field.alpha_composite(gradient(88, 48, '#ffa03c', '#ea7420'))
    mask = canvas(88, 48)
    put(mask, halo(120, 74, '#ffffff', 3.0), 44, 24)
    field.putalpha(mask.getchannel('A'))
    put(out, field, 75, 76)
    put(out, piece('magnifier', 50), 75, 76)
    return out


def capital_mark():
    out = canvas(220, 110)
    put(out, nine('plate', 216, 84, 22, 20), 110, 55)
    put(out, piece('icon_trophy', 48), 40, 55)
    write(out, 'Your capital', 132, 56, 22, fill=GOLD, edge=1.6)
    return out


def arrow_slim(right):
    out = scaled('arrow', 50, 92, 50)
    return out.transpose(Image.FLIP_LEFT_RIGHT) if right else out


def lamp_shadow():
    return faded(drained(piece('lamp', 180), 0.3, 0.9), 0.12)


def soft(name, w, h, edge, opacity):
    """A half transparent panel: screens fade every node in to its full light, so it lies in the picture."""
    return faded(nine(name, w, h, edge), opacity)


def gone(name, size):
    """The dark shape of a drawing: what is not reached yet."""
    return drained(piece(name, size), 0.0, 0.28)


# ---------------------------------------------------------------- places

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


@plain
def update_screen(card):
    return cards.full_screen(card)


@plain
def soft_ring():
    return tinted(piece('fx_ring', 600), '#ffd070')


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

# ---------------------------------------------------------------- the world map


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


# ---------------------------------------------------------------- names

def fixed_pictures():
    """Every picture with a name of its own: file name -> recipe, arguments."""
    gold = (('#fff6cf', '#f0b850'), '#3a1408', '#ff8a20')
    made = {
        'icon_zuanshi_big.png': (scaled, 'icon_diamond', 80), 'icon_yinghun_big.png': (scaled, 'icon_soul', 80),
        'icon_jinbi_big.png': (scaled, 'icon_gold', 80), 'icon_tili.png': (scaled, 'icon_stamina', 80),
        'icon_chengzhandaibi_big.png': (scaled, 'icon_war_token', 80), 'icon_shengwang_big.png': (scaled, 'icon_reputation', 80),
        'icon_jiangbei01.png': (scaled, 'icon_trophy', 80), 'icon_chengshidaibi1_big.png': (scaled, 'icon_city_token', 80),
        'icon_fang.png': (scaled, 'badge_armour', 44), 'icon_xue.png': (scaled, 'badge_hp', 44),
        'icon_gongji_01.png': (scaled, 'badge_attack_0_sword', 44), 'icon_lan.png': (scaled, 'badge_magic', 44),
        'arenaticket_item.png': (item, 'item_ticket'), 'gachacoin_item.png': (item, 'pack_gold'), 'gachadiamond_item.png': (item, 'pack_diamond'),
        'challengerefresh_item.png': (item, 'item_oil'), 'elementrefresh_item.png': (item, 'item_powder'),
        'lotteryshop_coin_item.png': (exact, 'pack_gold'), 'lotteryshop_diamond_item.png': (exact, 'pack_diamond'),
        'pic_kapai1.png': (sliced, 'card_frame_max', 320, 540, 56, None, 1.25),
        'kapaiback.png': (card_back,), 'pic_card1_blur.png': (card_rush,),
        'stone_7.png': (scaled, 'energy_7_dead', 64), 'stone_8.png': (scaled, 'energy_8_all', 64),
        'transparent.png': (flat, 80, 80, '#0a0c1899'), 'touming.png': (empty, 20, 20),
        'pic_ewaihuihe.png': (words, 'Extra turn!', 420, 120, 66, *gold),
        'pic_gongjibaoji.png': (words, 'Critical hit!', 420, 120, 66, ('#fff0d0', '#ff7a2a'), '#4a0808', '#ff4a10'),
        'pic_baojixuneng.png': (words, 'Energy surge!', 420, 120, 62, ('#f0faff', '#6ab8ff'), '#081a4a', '#3a8aff'),
        'pic_resetboard.png': (words, 'New board!', 420, 120, 66, ('#f8ffe0', '#8ae060'), '#0a3010', '#50c040'),
        'pic_combo.png': (words, 'Combo', 190, 80, 52, ('#fff6cf', '#f0b850'), '#3a1408', None),
        'pic_combo1.png': (words, 'Combo', 200, 80, 56, ('#fff0c0', '#ff9a30'), '#4a1004', None),
        'pic_combo2.png': (words, 'Combo', 210, 80, 60, ('#ffffe0', '#ff6a20'), '#5a0404', '#ff6a10'),
        'pic_pvpxianshou.png': (crown_over_sword,), 'pic_pvphoushou.png': (badge_on_ring, 'badge_armour'),
        'colorHRight.png': (streak, 200, 40, 180), 'colorHLeft.png': (streak, 200, 40, 0),
        'colorVDown.png': (streak, 40, 200, 90), 'colorVUp.png': (streak, 40, 200, 270),
        'icon_suocheng.png': (scaled, 'padlock', 70, 80), 'icon_zhengfu.png': (exact, 'crossed_swords'),
        'stagepointer.png': (exact, 'hint_arrow'), 'icon_baoxiang01.png': (reward_box, 'chest_open'), 'icon_baoxiang02.png': (reward_box, 'chest'),
        'stretch_02.png': (sliced, 'card_frame_max', 200, 560, 56),
        'pic_zhang01.png': (stamp, 3), 'pic_zhang02.png': (stamp, 2), 'pic_zhang03.png': (stamp, 1),
        'bg_city0.jpg': (hub_ground,), 'pic_bgquan01.png': (soft_ring,), 'pic_bgquan02.png': (soft_ring,),
        'pic_jingjibg.jpg': (landscape, 'story/landscape-battlefield_nohumans.jpg', (0.5, 0.3), 0.62, 1.5, '#ffd0a0'),
        'btn_normal_chouka.png': (scaled, 'hub_packs', 110), 'pic_zhujiemianjindutiao.png': (ring, 130, 8, '#8dff6a'),
        'icon_xing02_1.png': (exact, 'star_lit'), 'btn_001.png': (exact, 'button_fight_normal'), 'btn_normal_tab.png': (exact, 'tab_hang_idle'),
        'btn_fanhui01.png': (scaled, 'button_back', 62), 'btn_jiantou01.png': (scaled, 'arrow_dim', 50, 80), 'btn_jiantou02.png': (scaled, 'arrow', 50, 80),
        'pic_xuanzhong01.png': (selector,), 'pic_kabaobg2.png': (sliced, 'panel', 300, 340, 48),
        'pic_tips.png': (tip_strip,), 'panel_2.png': (sliced, 'panel', 120, 120, 48, None, 0.75),
        'tab_on.png': (exact, 'switch_on'), 'tab_off.png': (exact, 'switch_off'), 'pic_lv01.png': (exact, 'level_next'), 'pic_lv02.png': (exact, 'level_now'),
        'panel_liaotian03.png': (exact, 'bubble_other'), 'panel_liaotian04.png': (exact, 'bubble_own'), 'panel_liaotian05.png': (sliced, 'plate', 526, 66, 22, 20),
        'chenghaoyun_00000.png': (soft_halo, 260, 120, '#ffc860'), 'loading01.png': (exact, 'spinner'), 'Frd11.png': (sliced, 'plate', 60, 40, 22, 20, 0.8),
    }
    for kind, what in MEDALLIONS.items():
        made[f'btn_normal_{kind}.png'] = (medallion, *what)
        made[f'btn_mohu_{kind}.png'] = (medallion_blurred, *what)
    for n in range(1, 10):
        made[f'shouyebg_0{n}.jpg'] = (hub_strip, n)
    for n in range(1, 6):
        made[f'icon_tiantibaoxiang0{n}.png'] = (chest_kind, n, 240)
    for n in range(1, 4):
        made[f'icon_paiming0{n}.png'] = (exact, f'medal_{n}')
    for n in range(1, 5):
        made[f'floor{n}.png'] = (floor_view, n)
    for n, sign in enumerate(('poison', 'fire', 'ice', 'silence', 'bind', 'stun')):
        made[f'pic_debuff{n}.png'] = (scaled, f'status_{n}_{sign}', 20)
    for n, (sign, _) in enumerate(CITIES):
        made[f'tuteng_{n}.png'] = (exact, f'totem_{n}_{sign}')
        made[f'tuteng_{n}_qi.png'] = (scaled, f'flag_{n}_{sign}', 180)
        made[f'pic_bg{n}_1.jpg'] = (battle_ground, n)
        made[f'pic_bg{n}_2.jpg'] = (battle_table, n)
    for n in range(-1, 5):
        made[f'icon_pinzhi{n}.png'] = (exact, f'quality_{max(0, n)}')
        made[f'pic_pinzhi{n}.png'] = (exact, f'card_frame_{max(0, n)}')
    for n in range(5):
        made[f'icon_gongji_{n}.png'] = (attack_icon, n)
    for n in (1, 2):
        made[f'zhujue_0{n}.png'] = (player_figure, n - 1, 420, 640)
        made[f'zhujue_0{n}_1.png'] = (player_figure, n - 1, 460, 660)
        made[f'zhujue_0{n}_1_1.png'] = (player_figure, n - 1, 420, 500)
        made[f'icon_touxiang0{n}.png'] = (player_head, n - 1)
    return made


def card_pictures(table):
    """The pictures of every card of the table."""
    made = {}
    people = {row['id']: cards.portrait(row) for row in table}
    for row in table:
        card, number = people[row['id']], row['picture']
        made[f'{number}_card_icon.jpg'] = (card_painting, card, 180, 110, 194)
        made[f'{number}_card_big.jpg'] = (card_painting, card, 300, 520, 314)
        made[f'{number}_card_head.png'] = (card_head, card)
        made[f'{number}_card_cha.png'] = (card_figure, card)
        made[f'{number}_card_img.jpg'] = (card_screen, card)
    for n, number in enumerate(('104', '17', '106', '10', '109'), 1):
        made[f'{n}_card_load.jpg'] = (update_screen, people[number + '_card'])
    for n in range(6):
        picture, place = cards.PLAYERS[n - 4] if n > 3 else (people[SPEAKERS[n]]['picture'], people[SPEAKERS[n]]['head'])
        made[f'pic_xinshoutouxiang0{n}.png'] = (speaker, picture, place)
    return made


# Pictures that only layouts name, made when one of them does.
EXTRA = {
    'lamp_shadow.png': (lamp_shadow,),
    'war.jpg': (war_view, None), 'war_left.jpg': (war_view, 0), 'war_right.jpg': (war_view, 1), 'search.png': (search_button,), 'capital_mark.png': (capital_mark,),
    'capital.png': (roomy, 'primary', 'normal', 242, 124, 238, 92), 'capital_pressed.png': (roomy, 'primary', 'pressed', 242, 124, 238, 92), 'arrow_slim.png': (arrow_slim, False), 'arrow_slim_right.png': (arrow_slim, True),
    'goods.png': (goods_ground,), 'mail_read.png': (mail_read,), 'struck.png': (struck,),
    'gate_normal.png': (gate_with, 'story/landscape-battlefield_nohumans.jpg', (0.5, 0.2), '#ffd8a8', 'humans/royal-warrior', False),
    'gate_elite.png': (gate_with, 'story/landscape-castle.jpg', (0.5, 0.4), '#c8a8ff', 'elves/high-lord', False),
    'confirm.png': (roomy, 'primary', 'normal', 280, 130, 256, 92), 'confirm_pressed.png': (roomy, 'primary', 'pressed', 280, 130, 256, 92),
    'line.png': (line,), 'stripe.png': (stripe, '#5a78c040'), 'stripe_gold.png': (stripe, '#f0b85060'), 'rays.png': (rays,),
    'shade_round.png': (soft_halo, 256, 128, '#060812'), 'wing.png': (exact, 'wing'),
    'login.jpg': (login_view,), 'logo.png': (logo,), 'choice_0.png': (choice, 0), 'choice_1.png': (choice, 1), 'choice_ring.png': (choice_ring,), 'speech_tail.png': (speech_tail,),
    'story.jpg': (landscape, 'story/landscape-hills-01.jpg', (0.5, 0.4), 0.45, 2, '#ffc890'),
    'road_dot.png': (road_dot,), 'to_challenge.png': (to_challenge,),
    **{f'world_{column}{row}.jpg': (world_part, column, row) for column in (0, 1) for row in (0, 1)},
    **{f'view_{name}{"_pressed" if pressed else ""}.png': (view, *what, 0.62 if pressed else 0.95) for name, what in VIEWS.items() for pressed in (False, True)},
    **{f'city_{n}.jpg': (landscape, scene, focus, 0.36, 3, '#ffd0a0') for n, (scene, focus) in enumerate(cards.SCENES)},
    'arrow_touch.png': (arrow_touch, False), 'arrow_touch_right.png': (arrow_touch, True),
    'panel_soft.png': (soft, 'panel', 160, 160, 48, 0.72), 'heart.png': (scaled, 'badge_hp', 64), 'heart_lost.png': (gone, 'badge_hp', 64),
    'strip.png': (gradient, 16, 102, (6, 8, 20, 120), (6, 8, 20, 240)),
    'plus_touch.png': (scaled, 'button_plus', 80, None, 46),
    'load_bar.png': (load_bar, 1334, 16),
    **{f'skill_{n}.png': (skill_icon, name) for n, name in enumerate(('greatsword-human', 'heater-shield', 'frenzy', 'lightbeam'))},
    'skill_chosen.png': (skill_chosen,), 'card_ground.png': (card_ground, 322, 491, False), 'card_ground_gold.png': (card_ground, 322, 491, True),
    'favour.png': (scaled, 'gem_1_red', 38), 'favour_dark.png': (gone, 'gem_1_red', 38),
    'night.png': (flat, 16, 16, '#141d3a'), 'shade.png': (gradient, 16, 64, (8, 8, 20, 0), (8, 8, 20, 240)),
    'shade_top.png': (gradient, 16, 64, (6, 8, 20, 225), (6, 8, 20, 0)),
    'bg_table.jpg': (table_ground, 0.045, 0.92), 'bg_table_plain.jpg': (table_ground, 0.26, 0.9),
    **{f'glow_{name}{"" if power == 100 else f"_{power}"}.png': (soft_halo, 256, 256, colour, 0.95 * power / 100)
       for name, colour in (('ember', '#ffa030'), ('blue', '#5a90ff')) for power in range(10, 101, 10)},
}
