"""Recipes for pictures of cards, their heroes and the player's hero."""
from PIL import Image

from . import cards
from .draw import *


def card_painting(card, w, h, drawn):
    """Returns a card's painting, squeezed by a few percent, because every layout that shows it stretches it by as much."""
    return fit(cards.art(card, drawn, h), w, h)


def card_head(card):
    """Returns a small card with the hero's face in the frame of the card's quality."""
    out = canvas(100, 100)
    put(out, cards.head(card['picture'], card['head'], 88), 50, 50)
    put(out, nine(f'card_frame_{card["quality"]}', 100, 100, 56, scale=0.5), 50, 50)
    return out


@plain
def card_figure(card):
    return cards.cut_out(card['picture'], 520, 660, True, head=card['head'][0], behind=card['behind'])


@plain
def card_screen(card):
    return cards.full_screen(card)


@plain
def player_figure(number, w, h):
    return cards.cut_out(cards.PLAYERS[number][0], w, h)


@plain
def player_bust(number, w, h):
    """Returns the upper half of the player's hero, fading out at the waist."""
    whole = cards.cut_out(cards.PLAYERS[number][0], w, h * 1.2, foot=0)
    return fading_out(whole.crop((0, 0, whole.width, px(h))), foot=h * 0.3)


def player_head(number):
    picture, place = cards.PLAYERS[number]
    return cards.head(picture, place, 110, round_=True)


def speaker(picture, place):
    """Returns the portrait of a speaker in the tutorial."""
    w, h = 260, 300
    x, y, tall = place
    figure = hero(picture, 118 / tall)
    out = canvas(w, h)
    out.paste(figure, (round(out.width * 0.5 - figure.width * x), round(out.height * 0.36 - figure.height * y)))
    return fading_out(out, left=34, right=34, foot=50)


def card_back():
    w, h = 322, 491
    out = canvas(w, h)
    field = canvas(w - 26, h - 26, '#141d3a')
    add_light(field, (w - 26) / 2, (h - 26) / 2, 420, 560, '#3a5cb0', 0.9)
    rays = tinted(piece('fx_rays', 560), '#6a90e0')
    put(field, faded(rays, 0.35), (w - 26) / 2, (h - 26) / 2)
    add_light(field, (w - 26) / 2, (h - 26) / 2 + 4, 260, 300, '#ffb040', 0.75)
    out.paste(field, (px(13), px(13)))
    put(out, piece('medallion', 250), w / 2, h / 2)
    put(out, piece('lamp', 150), w / 2, h / 2 + 4)
    for y, turn in ((h - 66, 0), (66, 180)):
        put(out, piece('divider', 220).rotate(turn), w / 2, y)
    put(out, nine('card_frame_max', w - 4, h - 4, 56, scale=1.25), w / 2, h / 2)
    return out


def card_fan(left, right):
    """Returns two cards to the left and right of the ring on the screen for card packs. Their heroes look at it."""
    out = canvas(884, 560)
    for card, x, turn, flip in ((left, 170, 9, False), (right, 714, -9, True)):
        face = canvas(270, 435)
        put(face, drained(cards.art(card, 258, 423, flip), 1, 0.82), 135, 217.5)
        face.alpha_composite(shade_below(270, 130, 200), (0, px(305)))
        put(face, nine(f'card_frame_{card["quality"]}', 270, 435, 56, scale=1), 135, 217.5)
        put(out, face.rotate(turn, expand=True, resample=Image.BICUBIC), x, 292)
    return out


def card_rush():
    """Returns the blurred back of a card that turns fast. It is hardly brighter than the back itself, because eight cards turn at once."""
    out = canvas(272, 172)
    put(out, canvas(256, 146, '#141d3a'), 136, 86)
    put(out, piece('medallion', 96), 136, 86)
    put(out, piece('energy_8_all', 62), 136, 86)
    put(out, nine('card_frame_0', 268, 150, 56, scale=0.85), 136, 86)
    w = out.width
    slim = out.resize((max(1, w // 26), out.height), Image.BOX).resize(out.size, Image.BICUBIC)
    add_light(slim, 136, 86, 330, 210, '#5a90ff', 0.15)
    return faded(slim, 0.92)


def choice(number):
    """Returns the head of a hero that the player can choose, in a brass ring."""
    out = canvas(210, 210)
    picture, place = cards.PLAYERS[number]
    put(out, cards.head(picture, place, 175, round_=True), 105, 105)
    put(out, piece('energy_socket', 210), 105, 105)
    return out
