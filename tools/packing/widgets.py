"""Builds layouts from the widgets that assets/manifest.json lists.

The manifest contains the name, type, parent and tag of every widget, and its position if the game's code depends on it.
`layout` builds the tree of widgets and adds the members that a recipe gives them. All other widgets get a plain position and look
that depends on their type, so that every layout works before anyone has written a recipe for it.
"""
import json
import re

from . import draw, names, sources, texts
from .sources import Fault

# Drawings that are stretched as nine-slices: the width of their left and right edges, and the height of the top and bottom ones.
EDGES = {'panel': (48, 48), 'panel_ember': (48, 48), 'panel_parchment': (48, 48), 'popup': (96, 96), 'paper': (40, 40), 'plate': (22, 20), 'title': (74, 30),
         'title_gold': (74, 30), 'title_ash': (74, 30), 'title_green': (74, 30),
         'bar_track': (20, 15), 'bar_fill': (20, 15), 'beam': (20, 16), 'bubble_other': (20, 18), 'bubble_own': (20, 18), 'tab_side_idle': (60, 30),
         'tab_side_chosen': (60, 30),
         'tab_hang_idle': (40, 40), 'tab_hang_chosen': (40, 40)}
EDGES.update({f'button_{kind}_{state}': (44, 38) for kind in ('primary', 'second') for state in ('normal', 'pressed', 'disabled')})
EDGES.update({f'button_leave_{state}': (44, 38) for state in ('normal', 'pressed')})
EDGES.update({f'card_frame_{quality}': (56, 56) for quality in (0, 1, 2, 3, 4, 'max')})

MAIN_ACTIONS = re.compile('QD|GM|KS|_DL')       # abbreviations in the names of buttons: OK, buy, start, log in

_manifest = _words = None


def manifest():
    global _manifest
    if _manifest is None:
        _manifest = sources.read('manifest.json')
    return _manifest


def words(key):
    """Returns a text of the game by its key, or None. It fills a widget until the game sets the real text."""
    global _words
    if _words is None:
        read = texts.read()
        _words = {**read['packaged'], **read['downloaded']}
    return _words[key]['en'] if key in _words else None


# ---------------------------------------------------------------- nodes without a name, which only decorate

def slices(drawing, scale=1.0):
    """Returns the `slice` member of a node that stretches a drawing."""
    x, y = EDGES[drawing]
    x, y = round(x * scale, 2), round(y * scale, 2)
    return [x, y, x, y]


def stretched(drawing, w, h, scale=1.0):
    """Returns the members of an image or button that shows a drawing as a nine-slice."""
    mark = '' if scale == 1 else f'-{round(scale * 100)}'
    return {'picture': f'{drawing}{mark}.png', 'slice': slices(drawing, scale), 'size': [w, h]}


def nine(drawing, x, y, w, h, scale=1.0, **more):
    return {'type': 'image', 'at': [x, y], **stretched(drawing, w, h, scale), **more}


def picture(name, x, y, w=None, h=None, **more):
    """Returns an image node. `name` is a file name, or the name of a drawing without its extension."""
    node = {'type': 'image', 'at': [x, y], 'picture': name if '.' in name else name + '.png', **more}
    if w:
        if h is None:
            nw, nh = draw.natural_size(name.split('.')[0])
            h = round(nh * w / nw, 1)
        node['size'] = [w, h]
    return node


def text(words_, x, y, style='sentence', w=None, h=0, **more):
    node = {'type': 'text', 'at': [x, y], 'style': style, 'text': words_, **more}
    if w:
        node['size'] = [w, h]
    return node


def group(x, y, *nodes, **more):
    return {'type': 'node', 'at': [x, y], 'nodes': list(nodes), **more}


def dim(alpha=190, w=1334, h=750, **more):
    """Returns a panel that darkens the screen behind a pop-up."""
    return {'type': 'panel', 'at': [0, 0], 'size': [w, h], 'fill': [5, 6, 16, alpha], **more}


def glow(x, y, w, h, colour='ember', opacity=255, **more):
    """Returns a soft light. Weaker ones have their own pictures, because screens fade in every node to full opacity."""
    strength = round(opacity / 25.5) * 10
    return picture(f'glow_{colour}.png' if strength == 100 else f'glow_{colour}_{strength}.png', x, y, w, h, **more)


def button(kind, w, h=84, scale=1.0):
    """Returns the look of a button: "primary" for the main action of a screen, "second" for all others."""
    if min(w, h) < 80:
        raise Fault(f'a button of {w} x {h} points is too small to tap: 80 x 80 at least')
    mark = '' if scale == 1 else f'-{round(scale * 100)}'
    return {'style': kind, 'size': [w, h], 'slice': slices(f'button_{kind}_normal', scale),
            **{member: f'button_{kind}_{state}{mark}.png' for member, state in (('picture', 'normal'), ('pressed', 'pressed'), ('disabled', 'disabled'))}}


def leaving(w):
    """Returns the look of a button that abandons something, such as a battle."""
    return {**button('second', w), 'picture': 'button_leave_normal.png', 'pressed': 'button_leave_pressed.png'}


def round_button(drawing, size=84):
    nw, nh = draw.natural_size(drawing)
    return {'picture': drawing + '.png', 'size': [size, round(size * nh / nw, 1)]}


# ---------------------------------------------------------------- the tree

def layout(name, given=None, under=None, over=None, before=None, after=None, order=(), spec=None, **top):
    """Returns the whole layout.

    given: the members of widgets by widget name, or by "parent/name" if two widgets have the same name.
    under, over: decorations by parent ("" is the root), drawn below or above all its widgets.
    before, after: decorations by widget, drawn directly below or above it.
    order: the widgets to draw first, in this order.
    top: further members of the layout itself, such as `tracks`.
    """
    given, under, over = dict(given or {}), dict(under or {}), dict(over or {})
    spec = spec or find(name)
    nodes, roots = [], []
    for widget in spec['widgets']:
        node = {'type': widget['type'], 'name': widget['name']}
        node.update({m: widget[m] for m in ('tag', 'at', 'anchor', 'size', 'scale') if widget.get(m) is not None})
        both = f'{widget.get("parent")}/{widget["name"]}'
        node['_wanted'], node['_widget'] = given.pop(both, None) or given.get(widget['name']) or {}, widget
        nodes.append(node)
    for i, node in enumerate(nodes):
        above = node['_widget'].get('parent')
        parent = next((n for n in nodes[i - 1::-1] + nodes[i + 1:] if n['name'] == above and n is not node), None) if above else None
        if above and not parent:
            raise Fault(f'assets/manifest.json: {name}: the parent of "{node["name"]}" is "{above}", but no widget has this name')
        node['_parent'] = parent
        (parent.setdefault('nodes', []) if parent else roots).append(node)
    for key in given:
        if not any(key == n['name'] for n in nodes):
            raise Fault(f'{name}: no widget "{key}" in assets/manifest.json')
    size = top.pop('size', None) or spec.get('size')
    for node in nodes:
        widget, wanted = node['_widget'], node['_wanted']
        if widget.get('fixed') and 'at' in wanted and widget.get('at') is not None and list(wanted['at']) != list(widget['at']):
            raise Fault(f'{name}: "{node["name"]}" has the fixed position {widget["at"]}')
        if not wanted:
            dress(node, widget, size)
        else:
            caption(node, widget, wanted)
        node.update(wanted)
    place(roots, size or [400, 300])
    for node in [next(n for n in nodes if n['name'] == one) for one in reversed(order)]:
        home = node['_parent']['nodes'] if node['_parent'] else roots
        home.remove(node)
        home.insert(0, node)
    for beside, shift in ((before, 0), (after, 1)):
        for sibling, more in (beside or {}).items():
            node = next((n for n in nodes if n['name'] == sibling), None)
            if not node:
                raise Fault(f'{name}: no widget "{sibling}" to decorate')
            home = node['_parent']['nodes'] if node['_parent'] else roots
            at = next(i for i, n in enumerate(home) if n is node) + shift
            home[at:at] = more
    for parent, more in under.items():
        home = roots if not parent else owner(name, nodes, parent)
        home[:0] = more
    for parent, more in over.items():
        home = roots if not parent else owner(name, nodes, parent)
        home.extend(more)
    for node in nodes:
        for member in ('_wanted', '_widget', '_parent'):
            del node[member]
    out = {'size': size} if size else {}
    if (spec.get('timeline') or {}).get('frames'):
        out['length'] = spec['timeline']['frames']
    out.update(top)
    out['nodes'] = roots
    return out


def owner(name, nodes, parent):
    """Returns the children of a widget."""
    for node in nodes:
        if node['name'] == parent:
            return node.setdefault('nodes', [])
    raise Fault(f'{name}: no widget "{parent}" to decorate')


def find(name):
    """Returns the manifest's entry for a layout, which may be one of the files that a pattern stands for."""
    found = names.layouts(manifest()).get(name)
    if not found:
        raise Fault(f'assets/manifest.json has no layout "{name}"')
    return found


def note_words(widget):
    """Returns a placeholder for the text that the game will set, guessed from the manifest's note about the widget."""
    if 'text' in widget:
        return widget['text']
    note = widget.get('note') or ''
    key = re.search(r'key_?L?\d+', note)
    if key and words(key.group(0)):
        return re.sub(r'%[-\d.]*l?[duf]', '0', words(key.group(0)).split('\n')[0]).replace('%s', 'Name')
    if widget['type'] != 'button' and re.search(r'%l?[dufs]|number|count|level|price', note):
        return '0'
    return ''


def caption(node, widget, wanted):
    """Adds a placeholder to a text or button if its recipe gives it no text."""
    if 'text' not in wanted and (node['type'] in ('text', 'bitmap text') or (node['type'] == 'button' and 'style' in wanted)):
        said = note_words(widget)
        if said:
            node['text'] = said


def dress(node, widget, size):
    """Gives a widget without a recipe a plain look that fits its type."""
    kind, name = node['type'], node['name']
    box = node.get('size')
    said = note_words(widget)
    if kind == 'text':
        node.update(style='value' if said in ('', '0') else 'sentence', text=said or name.replace('Text_', ''))
    elif kind == 'bitmap text':
        node['text'] = said or '1'
    elif kind == 'button':
        if re.search(r'back', widget.get('note') or '') and node.get('at') in ([1289, 700], None) and not said and (size or [0])[0] >= 1334:
            node.update(round_button('button_back'))
            node.setdefault('at', [1289, 700])
        else:
            w, h = box or (200, 84)
            node.update(button('primary' if MAIN_ACTIONS.search(name) else 'second', w, h, 1.0 if h >= 80 and w >= 90 else max(0.25, min(w / 90, h / 80, 1))))
            if said:
                node['text'] = said
    elif kind == 'image':
        w, h = box or (80, 80)
        scale = 1.0 if w >= 46 and h >= 42 else max(0.2, min(w / 46, h / 42))
        node.update(stretched('plate', w, h, round(scale, 2)))
    elif kind == 'sprite':
        node['picture'] = 'plate.png'
        node.pop('size', None)
    elif kind == 'check box':
        node.update(picture='tick_off.png', mark='tick_on.png')
    elif kind == 'text field':
        node.update(stretched('plate', *(box or (180, 50))))
        node['hint'] = name.replace('TextField_', '')
    elif kind == 'loading bar':
        w, h = box or (200, 20)
        node.update(picture=f'bar_fill-{round(w)}x{round(h)}.png', size=[w, h])
    elif kind == 'scroll view':
        node.update(size=box or [600, 400], inner=box or [600, 400])
    elif kind == 'panel' and not box and not node['_parent'] and size:
        node['size'] = size


def place(nodes, size):
    """Gives a position to all nodes without one: texts from the top down, pictures in a row, buttons along the lower edge."""
    free = [n for n in nodes if 'at' not in n]
    w, h = size
    if free:
        if w < 120 or h < 90:
            for node in free:
                node['at'] = [0, 0] if node['type'] in ('panel', 'scroll view') else [w / 2, h / 2]
        else:
            rows = {'words': [], 'pictures': [], 'buttons': []}
            for node in free:
                kind = node['type']
                if kind in ('panel', 'scroll view', 'layout'):
                    node['at'] = [0, 0]
                else:
                    rows['words' if 'text' in kind and kind != 'text field' else 'buttons' if kind in ('button', 'check box') else 'pictures'].append(node)
            columns = 1 + (len(rows['words']) - 1) // 9 if rows['words'] else 1
            for i, node in enumerate(rows['words']):
                line, column = i % 9, i // 9
                node['at'] = [round(w * (column + 0.5) / columns), round(h - 56 - line * min(44, (h - 150) / min(9, len(rows['words'])) if h > 200 else 30))]
            for kind, y in (('pictures', h * 0.42), ('buttons', min(70, h * 0.25))):
                for i, node in enumerate(rows[kind]):
                    node['at'] = [round(w * (i + 0.5) / len(rows[kind])), round(y)]
    for node in nodes:
        if node.get('nodes'):
            place(node['nodes'], node.get('size') or ([0, 0] if node['type'] in ('node', 'sprite') else size))


LAYOUTS = {}
_is_shown = False


def page(name, *given, **more):
    """Adds a layout to those that show() prints."""
    if _is_shown:
        raise Fault(f'{name}: page() after show() has no effect')
    LAYOUTS[name] = layout(name, *given, **more)


def show():
    """Prints all layouts of a recipe. Call this at the end."""
    global _is_shown
    _is_shown = True
    print(json.dumps(LAYOUTS, ensure_ascii=False))
