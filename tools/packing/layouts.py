"""Writes all layouts: those from assets/layouts, and plain ones for layouts that have no recipe yet.

Replaces each style with its members and checks that all members, styles and files exist.
"""
import os

from . import effects, sheets, sources, widgets
from .sources import Fault

# Members that any node may have, and further members by node type.
COMMON = {'type', 'name', 'tag', 'at', 'anchor', 'size', 'scale', 'turn', 'opacity', 'color', 'z', 'visible', 'flip', 'touch', 'swallow', 'nodes', 'note'}
OWN = {
    'node': set(), 'panel': {'fill', 'picture', 'slice', 'clip'}, 'image': {'picture', 'slice'}, 'sprite': {'picture'},
    'text': {'text', 'font', 'px', 'align', 'valign', 'outline', 'shadow'}, 'bitmap text': {'text', 'font'},
    'button': {'picture', 'pressed', 'disabled', 'slice', 'zoom', 'text', 'font', 'px', 'outline', 'textColor'},
    'loading bar': {'picture', 'percent', 'from'}, 'check box': {'picture', 'mark', 'pressed', 'disabled', 'markDisabled', 'selected'},
    'text field': {'hint', 'limit', 'numeric', 'picture', 'slice', 'font', 'px', 'textColor', 'hintColor'},
    'scroll view': {'inner', 'direction'}, 'layout': {'file'},
}
PICTURED = ('picture', 'pressed', 'disabled', 'mark', 'markDisabled')
TOP = {'size', 'nodes', 'length', 'ranges', 'tracks', 'note'}


def written():
    """Returns the layouts from assets/layouts by file name, and the source of each."""
    found, origin = {}, {}
    for source, stem, said in sources.folder('layouts'):
        for name, layout in ({stem + '.csb': said} if source.endswith('.json') else said).items():
            if name in found:
                raise Fault(f'{source}: "{name}" is also in {origin[name]}')
            found[name], origin[name] = layout, source
    return found, origin


class Finisher:
    """Replaces the styles of layouts with their members, and collects their mistakes and the files that they use."""

    def __init__(self, styles):
        self.styles, self.faults, self.pictures, self.fonts, self.files = styles, [], {}, {}, {}

    def finish(self, layout, where):
        self.where = where
        self.faults += [f'{where}: unknown member "{m}"' for m in layout if m not in TOP]
        names = []
        layout['nodes'] = [self.node(n, names) for n in layout.get('nodes', [])]
        for name, tracks in layout.get('tracks', {}).items():
            if names.count(name) != 1:
                self.faults.append(f'{where}: a track for "{name}", but {"no node" if name not in names else "more than one node"} has this name')
            self.faults += [f'{where}: {name}: unknown track "{t}"' for t in tracks if t not in effects.TRACKS]
            for key in tracks.get('picture', []):
                self.pictures.setdefault(key[1], where)
        return layout

    def node(self, node, names):
        node, called = dict(node), node.get('name') or f'a {node.get("type", "node")}'
        style = node.pop('style', None)
        if style and style not in self.styles:
            self.faults.append(f'{self.where}: {called}: no style "{style}" in assets/styles.json')
        kind = node.get('type', 'node')
        known = COMMON | OWN.get(kind, set())
        for member, value in self.styles.get(style, {}).items():
            if member in known:
                node.setdefault(member, value)
        if kind not in OWN:
            self.faults.append(f'{self.where}: {called}: unknown type "{kind}"')
        self.faults += [f'{self.where}: {called}: unknown member "{m}"' for m in node if m not in known]
        if kind == 'sprite':
            node.pop('size', None)
        if node.get('text'):
            node['text'] = sources.typeset(node['text'])
        for member in PICTURED:
            if node.get(member):
                self.pictures.setdefault(node[member], f'{self.where}: {called}')
        if node.get('font'):
            self.fonts.setdefault(node['font'], f'{self.where}: {called}')
        if node.get('file'):
            self.files.setdefault(node['file'], f'{self.where}: {called}')
        names.append(node.get('name'))
        if node.get('nodes'):
            node['nodes'] = [self.node(child, names) for child in node['nodes']]
        return {m: tidy(v) for m, v in node.items()}


def tidy(value):
    """Rounds numbers to two decimals, so that the files stay short."""
    if isinstance(value, float):
        return int(value) if value == int(value) else round(value, 2)
    if isinstance(value, (list, tuple)) and not (value and isinstance(value[0], dict)):
        return [tidy(v) for v in value]
    return value


def lines(nodes, depth):
    """Returns nodes as JSON with one line per node."""
    pad = '  ' * depth
    out = []
    for node in nodes:
        children = node.get('nodes')
        head = sheets.dump({m: v for m, v in node.items() if m != 'nodes'})
        out.append(pad + head if not children else f'{pad}{head[:-1]}, "nodes": [\n{lines(children, depth + 1)}\n{pad}]}}')
    return ',\n'.join(out)


def write(path, layout):
    """Writes a layout unless the file already has the same content."""
    members = [f'  {sheets.dump(m)}: {sheets.dump(v)}' for m, v in layout.items() if m not in ('nodes', 'tracks')]
    members.append('  "nodes": [\n' + lines(layout['nodes'], 2) + '\n  ]' if layout['nodes'] else '  "nodes": []')
    if layout.get('tracks'):
        members.append('  "tracks": {\n' + ',\n'.join(f'    {sheets.dump(n)}: {sheets.dump(t)}' for n, t in layout['tracks'].items()) + '\n  }')
    text = '{\n' + ',\n'.join(members) + '\n}\n'
    try:
        with open(path, encoding='utf-8') as file:
            if file.read() == text:
                return
    except OSError:
        os.makedirs(os.path.dirname(path), exist_ok=True)
    with open(path, 'w', encoding='utf-8') as file:
        file.write(text)


def all_layouts(specs):
    """Returns all layouts by file name, and the Finisher that has checked them. `specs` are the manifest's entries by file name."""
    found, origin = written()
    finisher = Finisher(sources.read('styles.json'))
    members = COMMON.union(*OWN.values())
    finisher.faults += [f'assets/styles.json: {name}: unknown member "{m}"' for name, style in finisher.styles.items() for m in style if m not in members]
    made = {}
    for name in list(specs) + [n for n in found if n not in specs]:
        try:
            layout = found.get(name) or widgets.layout(name, spec=specs[name])
            made[name] = finisher.finish(layout, f'{origin.get(name, "plain")}: {name}')
        except Fault as fault:
            finisher.faults.append(str(fault))
    for file, where in finisher.files.items():
        if file not in made:
            finisher.faults.append(f'{where}: no layout "{file}"')
    return made, finisher
