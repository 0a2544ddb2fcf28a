"""Recipes for the pictures of goods, rewards and tasks, whose names are in the server's tables."""
from PIL import Image

from . import cards
from .draw import *

SIZE = 220


def _ground():
    """Returns the soft light behind every offer."""
    out = canvas(SIZE, SIZE)
    put(out, halo(SIZE, SIZE, '#5a90ff', 0.55), SIZE / 2, SIZE / 2)
    return out


def _lay(out, pieces):
    """Draws pieces from back to front. Each consists of a drawing, x, y, its width and, if it is turned, an angle in degrees."""
    for name, x, y, w, *turn in pieces:
        part = piece(name, w)
        put(out, part.rotate(turn[0], expand=True, resample=Image.BICUBIC) if turn else part, x, y)
    return out


HEAP = [('icon_diamond', x, y, 66) for x, y in (
    (110, 158), (82, 146), (138, 146), (60, 128), (160, 128), (96, 132), (126, 132), (78, 116), (142, 116), (110, 118))]
OFFERS = {
    'diamonds_1': [('icon_diamond', 110, 110, 132)],
    'diamonds_2': [('icon_diamond', 110, 150, 88), ('icon_diamond', 64, 106, 88), ('icon_diamond', 156, 106, 88), ('icon_diamond', 110, 82, 96)],
    'diamonds_3': [*HEAP, ('bowl', 110, 66, 190)],
    'gold_pack': [('pack_gold', 110, 110, 160)], 'diamond_pack': [('pack_diamond', 110, 110, 160)], 'ticket': [('item_ticket', 110, 110, 180)],
    'powder': [('item_powder', 110, 110, 170)],
    'purse': [('purse', 110, 110, 170)], 'gold': [('chest_open', 110, 110, 180)], 'souls': [('flask', 110, 110, 176)],
    'kit': [('pack_gold', 80, 136, 98, 9), ('pack_gold', 138, 136, 98, -9), ('icon_gold', 64, 50, 68), ('icon_soul', 152, 50, 68)],
    'week': [('pack_diamond', 52, 132, 92, 12), ('pack_diamond', 168, 132, 92, -12), ('pack_diamond', 110, 140, 100), ('item_ticket', 110, 52, 104)],
}


def offer(what):
    return _lay(_ground(), OFFERS[what])


def offer_chest():
    """Returns the picture of the largest offer of diamonds: an open chest."""
    return _lay(_ground(), [('chest_open', 110, 112, 184),
                            *[('icon_diamond', x, y, 58) for x, y in ((72, 122), (148, 122), (92, 130), (128, 130), (110, 118))]])


def offer_hero(card):
    """Returns the picture of an offer that contains a hero and card packs."""
    out = _lay(_ground(), [('pack_diamond', 46, 108, 92, 14), ('pack_diamond', 174, 108, 92, -14)])
    put(out, faced(card, 116, 186, 0.5), 110, 112)
    return out


def faced(card, w, h, corners):
    """Returns a card's painting in the frame of the card's quality."""
    out = canvas(w, h)
    put(out, cards.art(card, w - 8, h - 8), w / 2, h / 2)
    put(out, nine(f'card_frame_{card["quality"]}', w, h, 56, scale=corners), w / 2, h / 2)
    return out


def packs():
    """Returns a picture of three card packs, spread like a hand of cards."""
    out = canvas(160, 130)
    return _lay(out, [('pack_diamond', 44, 60, 78, 13), ('pack_diamond', 116, 60, 78, -13), ('pack_diamond', 80, 66, 84)])


def errand(*drawn):
    """Returns the picture of a task: drawings on top of each other, each with its width."""
    return _lay(canvas(100, 100), [(name, 50, 50, w) for name, w in drawn])


ERRANDS = {'battle': [('crossed_swords', 92)], 'room': [('lamp', 74)], 'ladder': [('ladder_badge', 98)], 'arena': [('item_ticket', 96)],
           'pack': [('pack_gold', 80)], 'hero': [('hub_hero', 88)],
           'cards': [('hub_cards', 88)], 'chest': [('chest', 94)], 'level': [('level_now', 92), ('star_lit', 56)], 'war': [('icon_trophy', 88)]}
