"""Recipes for small pictures: icons, buttons, frames, backgrounds of rows, and lettering."""
from PIL import Image, ImageDraw

from .draw import *


def scaled(name, w, h=None, room=None):
    """Returns a picture of w x h points with a drawing in its middle, as large as fits into `room` points (default: the whole picture)."""
    h = h or w
    nw, nh = natural_size(name)
    k = min((room or w) / nw, (room or h) / nh)
    out = canvas(w, h)
    put(out, piece(name, nw * k, nh * k), w / 2, h / 2)
    return out


def exact(name, w=None, h=None):
    return piece(name, w, h).copy()


def slim(name, scale, edge):
    """Returns a drawing that layouts stretch as a nine-slice. Its middle is only a few columns wide: a wide one would blur if it is squeezed."""
    w, h = natural_size(name)
    whole = piece(name, w * scale, h * scale)
    side, middle = px(edge * scale), px(4)
    out = Image.new('RGBA', (2 * side + middle, whole.height))
    out.paste(whole.crop((0, 0, side, whole.height)), (0, 0))
    out.paste(whole.crop(((whole.width - middle) // 2, 0, (whole.width + middle) // 2, whole.height)), (side, 0))
    out.paste(whole.crop((whole.width - side, 0, whole.width, whole.height)), (side + middle, 0))
    return out


def still_empty():
    """Returns the shade over the empty part of an energy stone. The line at its lower end is the surface of the energy."""
    out = canvas(80, 80, (5, 6, 12, 74))
    ImageDraw.Draw(out).rectangle((0, out.height - px(2.5), out.width, out.height), fill=rgba('#fff4c8f0'))
    return out


def pack(name):
    """Returns a card pack with a wide margin, because players can touch the whole picture."""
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
    """Returns a ladder chest: the free one (1), tin (2), oak (3), iron (4), or the most valuable one with rays behind it (5)."""
    out = canvas(size, size)
    if kind == 5:
        put(out, halo(size, size, '#ffb030', 0.8), size / 2, size / 2)
        put(out, rays(0.5, size), size / 2, size / 2)
    put(out, piece(f'chest_{kind}', size * 0.88), size / 2, size / 2 - 6)
    return out


def chest_opened(kind, size):
    """Returns the same chest with an open lid. The picture is taller, and the chest stands at the same height."""
    out = canvas(size, size * 1.2)
    put(out, in_colours_of('chest_open', f'chest_{kind}', size * 0.88), size / 2, size * 0.09, (0.5, 0.0))
    return out


def pack_place():
    """Returns the dashed outline of the place for a card pack."""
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
    """Returns the background of the first row in a ranking: red, with a thin line of gold at its lower end."""
    out = canvas(746, 104, (196, 80, 26, 204))
    ImageDraw.Draw(out).rectangle((0, out.height - px(2.5), out.width, out.height), fill=rgba('#f0b850'))
    return fading_out(out, left=140, right=140)


def reward_box(name, w, flat=1.0):
    """Returns a reward chest. Open chests are drawn flatter, because the game stretches them upwards."""
    out = canvas(240, 300)
    nw, nh = natural_size(name)
    put(out, piece(name, w, w * nh / nw * flat), 120, 138)
    return out


def stamp(stars):
    """Returns a seal with one to three stars."""
    out = canvas(110, 110)
    put(out, piece('seal'), 55, 55)
    for x, y, size in {3: ((33, 50, 28), (55, 66, 32), (77, 50, 28)), 2: ((41, 57, 32), (69, 57, 32)), 1: ((55, 58, 40),)}[stars]:
        put(out, piece('star_lit', size), x, y)
    return out


def ring(size, width, colour, start=0, end=360):
    """Returns a ring, or an arc from one angle to another, clockwise from the top."""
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
    """Returns the shade at the right edge of the screen, below which a row of cards continues."""
    return gradient(16, 64, (9, 8, 14, 0), (9, 8, 14, 255)).rotate(90, expand=True)


def crease():
    """Returns a soft dark line that hides the edge of a scrolling row."""
    return fading_out(canvas(36, 200, '#09080ecc'), left=18, right=18, top=18, foot=8)


def colour_strip():
    """Returns the background of the colour filter in the card collection. The gems leave its right end free."""
    out = canvas(440, 92)
    put(out, nine('panel', 424, 92, 48, 48, 0.62), 212, 46)
    return out


def tip_strip():
    """Returns the dark background of a tip. Only its ends fade out, so layouts can stretch the middle."""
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


# Favour at which a skill opens -> width of the gems in its icon, and their positions.
FAVOUR_SIGNS = {1: (50, ((51, 51),)), 2: (34, ((35, 51), (67, 51))), 3: (34, ((35, 64), (67, 64), (51, 36)))}


def skill_icon(number):
    """Returns the icon of a skill: swords for the one that the card casts (0), or one to three gems for its favour skills."""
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
    """Returns the glowing frame around the selected skill."""
    out = canvas(150, 150)
    put(out, nine('card_frame_max', 106, 106, 56, scale=0.72), 75, 75)
    glow = canvas(150, 150)
    put(glow, nine('card_frame_max', 110, 110, 56, scale=0.72), 75, 75)
    light = blurred(glow, 8)
    light = Image.merge('RGBA', [Image.new('L', light.size, c) for c in (255, 160, 50)] + [light.getchannel('A')])
    light.alpha_composite(out)
    return light


def card_ground(w, h, gold):
    """Returns a card without a painting, with an iron or a white-gold frame."""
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
    """Returns the dark groove of the loading bar. Its upper edge is a brass rim, 6 points high."""
    out = gradient(w, h, '#070b1a', '#1b2644')
    draw = ImageDraw.Draw(out)
    for top, colour in ((0, '#160d08'), (1, '#ffe7a8'), (2, '#d9a552'), (3.5, '#8a5a22'), (5, '#160d08')):
        draw.rectangle((0, px(top), out.width, px(6) - 1), fill=rgba(colour))
    return out


def arrow_touch(right):
    """Returns an arrow with a margin, so that it is easy to tap."""
    out = scaled('arrow', 80, 92, 70)
    return out.transpose(Image.FLIP_LEFT_RIGHT) if right else out


def road_dot():
    out = canvas(13, 13)
    put(out, tinted(Image.merge('RGBA', [round_mask(13)] * 4), '#8a2a18'), 6.5, 6.5)
    return out


def logo():
    """Returns the game's name below a lamp that hangs from the upper edge of the screen."""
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
    """Returns the ring of embers with a tick that marks the selected hero."""
    out = ring_of_embers()
    put(out, piece('tick_on', 62), 214, 56)
    return out


def speech_tail():
    out = canvas(40, 34)
    ImageDraw.Draw(out).polygon([(0, 0), (px(40), 0), (px(34), px(33))], fill=rgba('#e2c88e'), outline=rgba('#6a4017'))
    return out


def roomy(kind, state, w, h, bw, bh):
    """Returns a button of bw x bh points in a picture of w x h points. The margin makes it easier to tap."""
    out = canvas(w, h)
    put(out, nine(f'button_{kind}_{state}', bw, bh, 44, 38), w / 2, h / 2)
    return out


def stripe(colour):
    """Returns the background of a row. Both of its ends fade out."""
    out = canvas(256, 16, colour)
    return fading_out(out, left=60, right=60)


def rays(power, size=512):
    return faded(tinted(piece('fx_rays', size), '#ffd070'), power)


def goods_ground():
    """Returns the background of an article in a shop, with a plate for the price."""
    out = canvas(210, 214)
    put(out, nine('panel', 206, 210, 48, None, 0.75), 105, 107)
    put(out, halo(170, 160, '#ff9a40', 0.6), 105, 112)
    put(out, nine('beam', 184, 12, 20, 16, 0.35), 105, 60)
    put(out, nine('plate', 146, 40, 22, 20, 0.9), 105, 33)
    return out


def mail_read():
    return drained(piece('hub_mail'), 0.2, 0.7)


def struck():
    """Returns the line that crosses out an old price."""
    out = canvas(120, 30)
    ImageDraw.Draw(out).line((px(6), px(22), px(114), px(8)), rgba('#ff6a50'), px(3))
    return out


def search_button():
    """Returns the button that searches for an opponent: the fight button with a magnifier instead of the swords, and a margin."""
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
    """Returns a half-transparent panel. The picture itself is transparent, because screens fade in every node to full opacity."""
    return faded(nine(name, w, h, edge), opacity)


def slot(w, h):
    """Returns the background of an empty slot in a team. It is narrower than the picture, which is as large as the area that players can tap."""
    out = canvas(w, h)
    put(out, soft('panel', 392, 234, 48, 0.72), 199, 121)
    return out


def round_plate(size):
    """Returns the disc behind a number or picture. The rim of a large disc is hardly wider than that of a small one."""
    out, line, rim = canvas(size, size), 2, 4 + size / 45
    for wide, part, own in ((size, None, 0), (size - 2 * line, 'rim', 58), (size - 2 * (line + rim), None, 0), (size - 2 * (line + rim) - 3, 'field', 48)):
        disc = canvas(wide, wide, '#160d08')
        if part:
            put(disc, piece('round_plate', wide * 64 / own), wide / 2, wide / 2)
        disc.putalpha(round_mask(wide).resize(disc.size))
        put(out, disc, size / 2, size / 2)
    return out


def pool(colour):
    """Returns the light and the flat shadow below a floating gem."""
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
    """Returns a lamp with rays as a watermark for paper."""
    out = canvas(366, 366)
    for part in (faded(piece('fx_rays', 366), 0.35), piece('lamp', 174)):
        put(out, tinted(drained(part, 0, 1), '#b08850'), 183, 183)
    return faded(out, 0.16)


def seal_lamp():
    """Returns a red wax seal with a lamp on it."""
    out = exact('seal', 100)
    lamp = piece('lamp', None, 50)
    for shift, colour in ((-1.2, '#ff9a84'), (0, '#4a0a08')):
        mark = Image.new('RGBA', lamp.size, rgba(colour))
        mark.putalpha(lamp.getchannel('A').point(lambda a: round(a * 0.62)))
        put(out, mark, 50, 52 + shift)
    put(out, faded(tinted(drained(lamp, 0, 1.1), '#c83a2c'), 0.55), 50, 52)
    return out


def cold(name, colour=0.45, light=0.62, size=None):
    """Returns a dark, greyish version of a drawing. If `colour` and `light` are 0, only a black silhouette is left."""
    return drained(exact(name, size), colour, light)


def lamp(lit, w, h, tall):
    """Returns a lamp, `tall` points high, either burning or cold."""
    out = canvas(w, h)
    if lit:
        put(out, halo(w, h, '#ff9a30', 0.95), w / 2, h / 2)
    shape = piece('lamp', None, tall)
    if tall > 100:              # fade out its chain, which would otherwise end abruptly
        shape = fading_out(shape, top=tall * 0.16)
    put(out, shape if lit else drained(shape, 0, 0.38), w / 2, h / 2)
    return out


def window_icon():
    """Returns the icon of the game's window."""
    out = Image.composite(canvas(64, 64, '#1b2850'), canvas(64, 64), _ellipse(64, 64, 32, 32, 60, 60))
    put(out, halo(58, 58, '#ff9a30', 0.95), 32, 31)
    put(out, piece('medallion', 64), 32, 32)
    put(out, piece('lamp', None, 56), 32, 34)
    return out


def post():
    """Returns an upright beam, which holds the floors of the challenge tower."""
    return nine('beam', 440, 26, 20, 16, 0.76).rotate(90, expand=True)


def rail():
    """Returns the brass rail between doors. Both of its ends fade out."""
    return fading_out(nine('beam', 820, 12, 20, 16, 0.35), left=60, right=60)


@plain
def soft_ring():
    return tinted(piece('fx_ring', 600), '#ffd070')
