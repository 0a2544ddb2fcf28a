"""What the recipes of this folder are built with: everything of tools/packing/widgets.py, and pieces that screens share."""
import os
import sys

sys.path.insert(0, os.path.join(os.path.dirname(os.path.abspath(__file__)), '..', '..', 'tools'))
sys.dont_write_bytecode = True
from packing.widgets import *  # noqa: E402, F401, F403


def frame(quality, x, y, w, h, scale):
    """A card's frame whose corners are drawn at scale."""
    return {'type': 'image', 'at': [x, y], 'picture': f'card_frame_{quality}.png', 'slice': [56] * 4, 'size': [round(w / scale, 1), round(h / scale, 1)],
            'scale': scale}


def quality(x, y, w, h, scale):
    """Members of the nine-slice into which code loads the frame of a card's quality."""
    return {'at': [x, y], 'picture': 'pic_pinzhi1.png', 'slice': [56] * 4, 'size': [round(w / scale, 1), round(h / scale, 1)], 'scale': scale}


def sprite(name, x, y, scale=1.0, **more):
    node = {'type': 'sprite', 'at': [x, y], 'picture': name, **more}
    return node if scale == 1 else {**node, 'scale': scale}


def disc(x, y, size, **more):
    """Dark ground of a number or picture in a ring of brass."""
    return picture(f'round_plate-{size}x{size}.png', x, y, size, size, **more)


def plate(x, y, w, h=44, **more):
    return nine('plate', x, y, w, h, 1.0 if h >= 42 else round(h / 44, 2), **more)


def ribbon(x, y, w, h=64, **more):
    """Ground of a title or name."""
    return nine('title', x, y, w, h, 1.0 if h >= 62 and w >= 152 else round(min(h / 62, w / 152), 2), **more)


def value(x, y, px=28, **more):
    return {'at': [x, y], 'style': 'value', 'px': px, **more}


def back(**more):
    """The button at the upper right that leaves a screen."""
    return {'at': [1284, 700], **round_button('button_back'), **more}


def money(icon, x, y, w=178):
    """Ground of a currency: its icon over the left end of a plate."""
    return [plate(x, y, w), picture(icon, x - w / 2 + 10, y, 52)]


def amount(x, y, **more):
    return value(x + 2, y, 25, **more)


def plus(x, y, w=178):
    """The button at the right end of a currency: small to see, large to touch."""
    return {'at': [x + w / 2 - 12, y], 'picture': 'plus_touch.png', 'size': [80, 80]}


def left(x, y, style='sentence', **more):
    return {'at': [x, y], 'anchor': [0, 0.5], 'style': style, **more}


def right(x, y, style='sentence', **more):
    return {'at': [x, y], 'anchor': [1, 0.5], 'style': style, **more}


def hidden(**more):
    return {'visible': False, 'at': [0, 0], **more}


def table(**more):
    """The war table, under the lamp of the upper left corner."""
    return picture('bg_table.jpg', 667, 375, 1334, 750, **more)


def top_shade(y=702):
    """Dark upper edge on which a screen's title and means stand."""
    return {'type': 'image', 'at': [667, y], 'size': [1334, 96], 'picture': 'shade_top.png'}


def strip(y=51, h=102):
    return {'type': 'image', 'at': [667, y], 'size': [1334, h], 'picture': 'strip.png'}


def night(x, y, alpha=130):
    """Night behind a box with its middle at (x, y). It reaches far beyond the screen: the whole layout grows as it opens."""
    return dim(alpha, 6670, 3750, at=[x - 3335, y - 1875])


def edge_window(x, w, head, foot):
    """A window that comes out of the screen's edge: only its right rim shows, and beams part head and foot from the list."""
    right = x + w / 2 - 14
    dark = {'type': 'image', 'picture': 'night_strip.png'}
    return [nine('panel', x, 375, w, 850), {**dark, 'at': [right / 2, (750 + head) / 2], 'size': [right, 750 - head]},
            {**dark, 'at': [right / 2, foot / 2], 'size': [right, foot]},
            nine('beam', right / 2, head, right + 8, 10, 0.3), nine('beam', right / 2, foot, right + 8, 10, 0.3)]


NOTHING = {'style': 'heading', 'size': [760, 44]}        # a line that says so, whatever its words are


def nothing_here(lamp='lamp_cold.png'):
    """A lamp over the middle of that line, a burning one when all is done; it comes and goes with it."""
    return [glow(380, 196, 420, 420, opacity=90), picture(lamp, 380, 182, 190, 400)]


def side_tab(y, chosen=False, **more):
    """A tab at the left edge: 140 of its 190 points show."""
    return {'at': [45, y], 'size': [190, 80], 'picture': f'tab_side_{"chosen" if chosen else "idle"}.png', **more}


def column(file, tabs, **more):
    """Tabs at the left edge under the lamp: button, mark and words of each; more: further members of a widget."""
    given = {'Panel_1': {'size': [150, 654]}, 'Image_DL': {'size': [100, 110], 'picture': 'touming.png', 'visible': False}}
    for i, (name, mark, words_) in enumerate(tabs):
        y = 560 - 86 * i
        given[name], given[mark] = side_tab(y, zoom=False), side_tab(y, True)
        given[words_] = {'at': [60, y + 1], 'size': [112, 64], 'style': 'label', 'px': 20}
    for name, members in more.items():
        given[name].update(members)
    page(file, given, order=[widget for kind in zip(*tabs) for widget in kind])


def fight(x=95, y=205, **more):
    return {'at': [x, y], 'size': [150, 120], 'picture': 'button_fight_normal.png', 'pressed': 'button_fight_pressed.png',
            'disabled': 'button_fight_disabled.png', **more}


def arrows():
    """Both ends of a strip that scrolls."""
    return {'btn_JTZ': {'at': [150, 56], 'size': [80, 92], 'picture': 'arrow_touch.png'},
            'btn_JTY': {'at': [1300, 56], 'size': [80, 92], 'picture': 'arrow_touch_right.png'}}
