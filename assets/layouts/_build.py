"""The tools for writing layouts: everything in tools/packing/widgets.py, and pieces that several screens use."""
import os
import sys

sys.path.insert(0, os.path.join(os.path.dirname(os.path.abspath(__file__)), '..', '..', 'tools'))
sys.dont_write_bytecode = True
from packing.widgets import *  # noqa: E402, F401, F403


def frame(quality, x, y, w, h, scale):
    """Returns a card's frame. `scale` is the scale of its corners."""
    return {'type': 'image', 'at': [x, y], 'picture': f'card_frame_{quality}.png', 'slice': [56] * 4, 'size': [round(w / scale, 1), round(h / scale, 1)],
            'scale': scale}


def quality(x, y, w, h, scale):
    """Returns the members of the image in which the game shows the frame of a card's quality."""
    return {'at': [x, y], 'picture': 'pic_pinzhi1.png', 'slice': [56] * 4, 'size': [round(w / scale, 1), round(h / scale, 1)], 'scale': scale}


def sprite(name, x, y, scale=1.0, **more):
    node = {'type': 'sprite', 'at': [x, y], 'picture': name, **more}
    return node if scale == 1 else {**node, 'scale': scale}


def disc(x, y, size, **more):
    """Returns a dark disc with a brass rim, which is the background of a number or picture."""
    return picture(f'round_plate-{size}x{size}.png', x, y, size, size, **more)


def plate(x, y, w, h=44, **more):
    return nine('plate', x, y, w, h, 1.0 if h >= 42 else round(h / 44, 2), **more)


def ribbon(x, y, w, h=64, **more):
    """Returns a ribbon, which is the background of a title or name."""
    return nine('title', x, y, w, h, 1.0 if h >= 62 and w >= 152 else round(min(h / 62, w / 152), 2), **more)


def value(x, y, px=28, **more):
    return {'at': [x, y], 'style': 'value', 'px': px, **more}


def back(**more):
    """Returns the members of the button that leaves a screen, at its upper right."""
    return {'at': [1284, 700], **round_button('button_back'), **more}


def money(icon, x, y, w=178):
    """Returns the background of an amount of money: a plate with the currency's icon at its left end."""
    return [plate(x, y, w), picture(icon, x - w / 2 + 10, y, 52)]


def amount(x, y, **more):
    return value(x + 2, y, 25, **more)


def plus(x, y, w=178):
    """Returns the members of the plus button next to an amount of money. It looks small, but the area that players can tap is large."""
    return {'at': [x + w / 2 - 12, y], 'picture': 'plus_touch.png', 'size': [80, 80]}


def left(x, y, style='sentence', **more):
    return {'at': [x, y], 'anchor': [0, 0.5], 'style': style, **more}


def right(x, y, style='sentence', **more):
    return {'at': [x, y], 'anchor': [1, 0.5], 'style': style, **more}


def hidden(**more):
    return {'visible': False, 'at': [0, 0], **more}


def table(**more):
    """Returns the wooden table that most screens have as their background."""
    return picture('bg_table.jpg', 667, 375, 1334, 750, **more)


def top_shade(y=702):
    """Returns the dark bar at the top of a screen, behind its title and the player's money."""
    return {'type': 'image', 'at': [667, y], 'size': [1334, 96], 'picture': 'shade_top.png'}


def strip(y=51, h=102):
    """Returns the dark bar at the bottom of a screen."""
    return {'type': 'image', 'at': [667, y], 'size': [1334, h], 'picture': 'strip.png'}


def night(x, y, alpha=130):
    """Returns the dark background of a pop-up whose middle is at (x, y).

    It is much larger than the screen, because the whole layout is still small when the pop-up starts to open.
    """
    return dim(alpha, 13340, 7500, at=[x - 6670, y - 3750])


def edge_window(x, w, head, foot):
    """Returns a window at the left edge of the screen. Beams at the heights `head` and `foot` separate its list from the rest."""
    right = x + w / 2 - 14
    dark = {'type': 'image', 'picture': 'night_strip.png'}
    return [nine('panel', x, 375, w, 850), {**dark, 'at': [right / 2, (750 + head) / 2], 'size': [right, 750 - head]},
            {**dark, 'at': [right / 2, foot / 2], 'size': [right, foot]},
            nine('beam', right / 2, head, right + 8, 10, 0.3), nine('beam', right / 2, foot, right + 8, 10, 0.3)]


NOTHING = {'style': 'heading', 'size': [760, 44]}        # members of the text that an empty screen shows


def nothing_here(lamp='lamp_cold.png'):
    """Returns the lamp above the text of an empty screen. It burns if the player has done everything there."""
    return [glow(380, 196, 420, 420, opacity=90), picture(lamp, 380, 182, 190, 400)]


def side_tab(y, chosen=False, **more):
    """Returns the members of a tab at the left edge of the screen, which hides 50 of its 190 points."""
    return {'at': [45, y], 'size': [190, 80], 'picture': f'tab_side_{"chosen" if chosen else "idle"}.png', **more}


def column(file, tabs, **more):
    """Adds a layout with tabs at the left edge of the screen.

    tabs: the names of three widgets for each tab: its button, the picture of the selected tab and its text.
    more: further members by widget name.
    """
    given = {'Panel_1': {'size': [150, 654]}, 'Image_DL': {'size': [100, 110], 'picture': 'touming.png', 'visible': False}}
    for i, (name, mark, words_) in enumerate(tabs):
        y = 560 - 86 * i
        given[name], given[mark] = side_tab(y, zoom=False), side_tab(y, True)
        given[words_] = {'at': [60, y + 1], 'size': [112, 64], 'style': 'label', 'px': 20}
    for name, members in more.items():
        given[name].update(members)
    page(file, given, order=[widget for kind in zip(*tabs) for widget in kind])


def fight(x=95, y=205, **more):
    """Returns the members of the button that starts a battle."""
    return {'at': [x, y], 'size': [150, 120], 'picture': 'button_fight_normal.png', 'pressed': 'button_fight_pressed.png',
            'disabled': 'button_fight_disabled.png', **more}


def arrows():
    """Returns the arrows at both ends of a scrolling list."""
    return {'btn_JTZ': {'at': [150, 56], 'size': [80, 92], 'picture': 'arrow_touch.png'},
            'btn_JTY': {'at': [1300, 56], 'size': [80, 92], 'picture': 'arrow_touch_right.png'}}
