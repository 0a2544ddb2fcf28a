"""Recipes for small pictures: icons, buttons, frames, strips and lettering."""
from PIL import Image, ImageDraw

from .draw import *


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


def still_empty():
    """Lies over the empty part of an energy stone; its lowest line is the surface of the energy."""
    out = canvas(80, 80, (5, 6, 12, 74))
    ImageDraw.Draw(out).rectangle((0, out.height - px(2.5), out.width, out.height), fill=rgba('#fff4c8f0'))
    return out


def pack(name):
    """A card pack with air round it: it is touched as large as the picture."""
    out = canvas(230, 280)
    put(out, piece(name, 180), 115, 132)
    return out


def words(text, w, h, size, fill, edge_colour, glow, up=0):
    return lettering(text, w, h, size, fill, 4.5, edge_colour, glow, up)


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
    """Ladder chests: 1 the free one, then tin, oak, iron and the lamp's own, before rays."""
    out = canvas(size, size)
    if kind == 5:
        put(out, halo(size, size, '#ffb030', 0.8), size / 2, size / 2)
        put(out, rays(0.5, size), size / 2, size / 2)
    put(out, piece(f'chest_{kind}', size * 0.88), size / 2, size / 2 - 6)
    return out


def chest_opened(kind, size):
    """The same chest with its lid up: it stands on the same ground, and is taller."""
    out = canvas(size, size * 1.2)
    put(out, in_colours_of('chest_open', f'chest_{kind}', size * 0.88), size / 2, size * 0.09, (0.5, 0.0))
    return out


def pack_place():
    """The dashed outline of a pack."""
    out = canvas(200, 240)
    pen, edge = ImageDraw.Draw(out), px(3)
    for x0, y0, x1, y1 in ((5, 5, 195, 5), (5, 235, 195, 235), (5, 5, 5, 235), (195, 5, 195, 235)):
        length, step = max(x1 - x0, y1 - y0), 17
        for i in range(round(length / step)):
            a, b = i * length / round(length / step), i * length / round(length / step) + 10
            box = (x0 + a, y0, x0 + b, y0) if x1 > x0 else (x0, y0 + a, x0, y0 + b)
            pen.line([px(v) for v in box], rgba('#ffd27a'), edge)
    return out


def stripe_first():
    """The first place of a list: embers over a thin line of gold."""
    out = canvas(746, 104, (196, 80, 26, 204))
    ImageDraw.Draw(out).rectangle((0, out.height - px(2.5), out.width, out.height), fill=rgba('#f0b850'))
    return fading_out(out, left=140, right=140)


def reward_box(name, w, flat=1.0):
    """The game stretches an opened one upwards: it is drawn flatter."""
    out = canvas(240, 300)
    nw, nh = natural_size(name)
    put(out, piece(name, w, w * nh / nw * flat), 120, 138)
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
    return out


def side_shade():
    """The right edge of the screen, under which a row of cards goes on."""
    return gradient(16, 64, (9, 8, 14, 0), (9, 8, 14, 255)).rotate(90, expand=True)


def crease():
    """A soft dark line, under which a row that scrolls comes to its end."""
    return fading_out(canvas(36, 200, '#09080ecc'), left=18, right=18, top=18, foot=8)


def colour_strip():
    """Lies under the gems of the handbook's colour filter, which leave its right end free."""
    out = canvas(440, 92)
    put(out, nine('panel', 424, 92, 48, 48, 0.62), 212, 46)
    return out


def tip_strip():
    """Dark, with both ends fading out, so that it may be stretched in the middle."""
    w, h = 300, 100
    out = gradient(w, h, (26, 34, 64, 236), (8, 11, 26, 236))
    pen = ImageDraw.Draw(out)
    for y, colour in ((0, '#eec266'), (h - 2, '#b57c31')):
        pen.rectangle((0, px(y), out.width, px(y + 2) - 1), fill=rgba(colour))
    return fading_out(out, left=110, right=110)


@plain
def soft_halo(w, h, colour, power=0.95):
    out = canvas(w, h)
    put(out, halo(w, h, colour, power), w / 2, h / 2)
    return out


def attack_icon(kind):
    return scaled(f"badge_attack_{kind}_{['sword', 'bow', 'staff', 'spear', 'claw'][kind]}", 44)


# Where the gems of a favour skill lie, and how large they are.
FAVOUR_SIGNS = {1: (50, ((51, 51),)), 2: (34, ((35, 51), (67, 51))), 3: (34, ((35, 64), (67, 64), (51, 36)))}


def skill_icon(number):
    """A skill of a card in a brass setting: swords for the one that is cast, else as many gems as the favour that opens it."""
    ground, light = ('#141d3a', '#ff5a40') if number else ('#5a2412', '#ffa040')
    field, out = canvas(86, 86, ground), canvas(102, 102)
    add_light(field, 43, 43, 110, 110, light, 0.8)
    put(out, field, 51, 51)
    if number:
        size, places = FAVOUR_SIGNS[number]
        for x, y in places:
            put(out, piece('gem_1_red', size), x, y)
    else:
        put(out, piece('crossed_swords', 62), 51, 51)
    put(out, nine('card_frame_0', 102, 102, 56, scale=0.72), 51, 51)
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
    put(out, canvas(w - 14, h - 14, '#141d3a'), w / 2, h / 2)
    put(out, nine('card_frame_max' if gold else 'card_frame_0', w - (2 if gold else 4), h - (2 if gold else 4), 56, scale=1.25), w / 2, h / 2)
    return out


@plain
def load_bar(w, h):
    out = gradient(w, h, '#ffd27a', '#b03a0a')
    ImageDraw.Draw(out).rectangle((0, 0, out.width, px(2)), fill=rgba('#fff2bd'))
    return out


def load_track(w, h):
    """What the bar runs in: a dark groove under a rim of brass, 6 points high."""
    out = gradient(w, h, '#070b1a', '#1b2644')
    draw = ImageDraw.Draw(out)
    for top, colour in ((0, '#160d08'), (1, '#ffe7a8'), (2, '#d9a552'), (3.5, '#8a5a22'), (5, '#160d08')):
        draw.rectangle((0, px(top), out.width, px(6) - 1), fill=rgba(colour))
    return out


def arrow_touch(right):
    """An arrow with room for a finger round it."""
    out = scaled('arrow', 80, 92, 70)
    return out.transpose(Image.FLIP_LEFT_RIGHT) if right else out


def road_dot():
    out = canvas(13, 13)
    put(out, tinted(Image.merge('RGBA', [round_mask(13)] * 4), '#8a2a18'), 6.5, 6.5)
    return out


def logo():
    """The game's name under its lamp, which hangs from the screen's upper edge."""
    out = canvas(760, 420)
    put(out, halo(760, 330, '#ffa030', 0.8), 380, 150)
    put(out, piece('chain', 24), 380, 376)
    put(out, piece('lamp', 120), 380, 220)
    write(out, 'Pelmix', 380, 92, 150, fill=GOLD, edge=6, edge_colour='#3a1408')
    return out


def ring_of_embers():
    out = canvas(270, 270)
    embers = canvas(270, 270)
    put(embers, ring(236, 9, '#ffd27a'), 135, 135)
    for _ in range(2):
        put(out, tinted(blurred(embers, 8), '#ffa040'), 135, 135)
    put(out, faded(tinted(blurred(embers, 4), '#ffc060'), 0.9), 135, 135)
    put(out, embers, 135, 135)
    return out


def choice_ring():
    """Who is chosen stands in a ring of embers and has a tick."""
    out = ring_of_embers()
    put(out, piece('tick_on', 62), 214, 56)
    return out


def speech_tail():
    out = canvas(40, 34)
    ImageDraw.Draw(out).polygon([(0, 0), (px(40), 0), (px(34), px(33))], fill=rgba('#e2c88e'), outline=rgba('#6a4017'))
    return out


def roomy(kind, state, w, h, bw, bh):
    """A button with room for a finger round it."""
    out = canvas(w, h)
    put(out, nine(f'button_{kind}_{state}', bw, bh, 44, 38), w / 2, h / 2)
    return out


def stripe(colour):
    """A row's ground that fades to both ends."""
    out = canvas(256, 16, colour)
    return fading_out(out, left=60, right=60)


def rays(power, size=512):
    return faded(tinted(piece('fx_rays', size), '#ffd070'), power)


def goods_ground():
    """A place on the shelf under a warm light, with a plate for the price."""
    out = canvas(210, 214)
    put(out, nine('panel', 206, 210, 48, None, 0.75), 105, 107)
    put(out, halo(170, 160, '#ff9a40', 0.6), 105, 112)
    put(out, nine('beam', 184, 12, 20, 16, 0.35), 105, 60)
    put(out, nine('plate', 146, 40, 22, 20, 0.9), 105, 33)
    return out


def mail_read():
    return drained(piece('hub_mail'), 0.2, 0.7)


def struck():
    """An old price is crossed out."""
    out = canvas(120, 30)
    ImageDraw.Draw(out).line((px(6), px(22), px(114), px(8)), rgba('#ff6a50'), px(3))
    return out


def search_button():
    """The wanted action as a hexagon, with a glass in place of the swords; it has room round it."""
    button = exact('button_fight_normal')
    beside = button.crop((px(40), px(16), px(41), px(96)))
    button.paste(beside.resize((px(70), px(80))), (px(40), px(16)))
    put(button, piece('magnifier', 50), 75, 76)
    out = canvas(150, 120)
    put(out, fit(button, 117, 94), 75, 73)
    return out


def capital_mark():
    out = canvas(220, 110)
    put(out, nine('panel', 220, 90, 48, 48, 0.74), 110, 55)
    put(out, piece('icon_trophy', 46), 42, 55)
    write(out, 'Your capital', 133, 56, 21, fill=GOLD, edge=1.6)
    return out


def lamp_shadow():
    return faded(drained(piece('lamp', 180), 0.3, 0.9), 0.12)


def soft(name, w, h, edge, opacity):
    """A half transparent panel: screens fade every node in to its full light, so it lies in the picture."""
    return faded(nine(name, w, h, edge), opacity)


def slot(w, h):
    """Where a card of the team will lie: the touch area is wider than the card, whose left part the ground fills."""
    out = canvas(w, h)
    put(out, soft('panel', 392, 234, 48, 0.72), 199, 121)
    return out


def round_plate(size):
    """The disc behind a number or picture. A large one has hardly more rim than a small one."""
    out, line, rim = canvas(size, size), 2, 4 + size / 45
    for wide, part, own in ((size, None, 0), (size - 2 * line, 'rim', 58), (size - 2 * (line + rim), None, 0), (size - 2 * (line + rim) - 3, 'field', 48)):
        disc = canvas(wide, wide, '#160d08')
        if part:
            put(disc, piece('round_plate', wide * 64 / own), wide / 2, wide / 2)
        disc.putalpha(round_mask(wide).resize(disc.size))
        put(out, disc, size / 2, size / 2)
    return out


def pool(colour):
    """What a floating gem throws on the panel below it: a pool of its light, and a flat shadow."""
    out = canvas(170, 170)
    put(out, halo(170, 170, colour, 0.5), 85, 85)
    shadow = canvas(170, 170)
    shadow.paste('#04060e', mask=_ellipse(170, 170, 85, 44, 96, 26))
    out.alpha_composite(faded(blurred(shadow, 4), 0.75))
    return out


def _ellipse(w, h, x, y, wide, tall):
    mask = Image.new('L', (px(w), px(h)))
    ImageDraw.Draw(mask).ellipse((px(x - wide / 2), px(h - y - tall / 2), px(x + wide / 2), px(h - y + tall / 2)), fill=255)
    return mask


def watermark():
    """The lamp before its rays, as a stain in the paper."""
    out = canvas(366, 366)
    for part in (faded(piece('fx_rays', 366), 0.35), piece('lamp', 174)):
        put(out, tinted(drained(part, 0, 1), '#b08850'), 183, 183)
    return faded(out, 0.16)


def seal_lamp():
    """Red wax with the lamp pressed into it."""
    out = exact('seal', 100)
    lamp = piece('lamp', None, 50)
    for shift, colour in ((-1.2, '#ff9a84'), (0, '#4a0a08')):
        mark = Image.new('RGBA', lamp.size, rgba(colour))
        mark.putalpha(lamp.getchannel('A').point(lambda a: round(a * 0.62)))
        put(out, mark, 50, 52 + shift)
    put(out, faded(tinted(drained(lamp, 0, 1.1), '#c83a2c'), 0.55), 50, 52)
    return out


def cold(name, colour=0.45, light=0.62, size=None):
    """A drawing that is not lit yet; without colour and light only its dark shape is left."""
    return drained(exact(name, size), colour, light)


def lamp(lit, w, h, tall):
    """The lamp of a door or of a city's level: in its own light, or cold."""
    out = canvas(w, h)
    if lit:
        put(out, halo(w, h, '#ff9a30', 0.95), w / 2, h / 2)
    shape = piece('lamp', None, tall)
    if tall > 100:              # its chain would end in a straight cut
        shape = fading_out(shape, top=tall * 0.16)
    put(out, shape if lit else drained(shape, 0, 0.38), w / 2, h / 2)
    return out


def window_icon():
    """The lit lamp in a ring, as large as it stands in a desktop's panel."""
    out = Image.composite(canvas(64, 64, '#1b2850'), canvas(64, 64), _ellipse(64, 64, 32, 32, 60, 60))
    put(out, halo(58, 58, '#ff9a30', 0.95), 32, 31)
    put(out, piece('medallion', 64), 32, 32)
    put(out, piece('lamp', None, 56), 32, 34)
    return out


def post():
    """What holds the floors of the tower: an upright beam."""
    return nine('beam', 440, 26, 20, 16, 0.76).rotate(90, expand=True)


def rail():
    """Brass between the doors; both ends fade."""
    return fading_out(nine('beam', 820, 12, 20, 16, 0.35), left=60, right=60)


@plain
def soft_ring():
    return tinted(piece('fx_ring', 600), '#ffd070')
