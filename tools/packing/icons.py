"""Recipes for small pictures: icons, buttons, frames, strips and lettering."""
from PIL import Image, ImageChops, ImageDraw, ImageEnhance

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
    return fading_out(out, left=110, right=110)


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
    out = canvas(9, 9)
    put(out, tinted(Image.merge('RGBA', [round_mask(9)] * 4), '#8a2a18'), 4.5, 4.5)
    return out


def to_challenge():
    out = canvas(100, 80)
    put(out, piece('stage_next', 78), 50, 40)
    return out


def logo():
    """The game's name under its lamp."""
    out = canvas(760, 300)
    put(out, halo(760, 330, '#ffa030', 0.8), 380, 150)
    put(out, piece('lamp', 120), 380, 220)
    write(out, 'Pelmix', 380, 92, 150, fill=GOLD, edge=6, edge_colour='#3a1408')
    return out


def choice_ring():
    out = canvas(212, 212)
    put(out, halo(212, 212, '#ffa030', 1.0), 106, 106)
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


def line():
    return tinted(flat(3, 64, '#ffffff'), '#b57c31')


def stripe(colour):
    """A row's ground that fades to both ends."""
    out = flat(256, 16, colour)
    return fading_out(out, left=60, right=60)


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


def gone(name, size):
    """The dark shape of a drawing: what is not reached yet."""
    return drained(piece(name, size), 0.0, 0.28)


@plain
def soft_ring():
    return tinted(piece('fx_ring', 600), '#ffd070')
