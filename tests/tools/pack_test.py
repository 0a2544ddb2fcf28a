#!/usr/bin/python3
"""Tests the pack tool: the mistakes that it finds in sources, and the files that it makes."""
import glob
import os
import re
import sys
import tempfile
import unittest

sys.path.insert(0, os.path.join(os.path.dirname(os.path.abspath(__file__)), '..', '..', 'tools'))
sys.dont_write_bytecode = True
from packing import check, effects, forms, layouts, main, sheets, sounds, sources, texts, widgets  # noqa: E402
from packing.jobs import Jobs  # noqa: E402
from packing.sources import Fault  # noqa: E402


def written(target, text, source):
    with open(source, encoding='utf-8') as file, open(target, 'w', encoding='utf-8') as out:
        effects.draw.used.add(source)
        out.write(text + file.read())


class Sources(unittest.TestCase):
    def test_mistakes_in_layouts_are_named(self):
        cases = [
            ({'nodes': [{'type': 'text', 'name': 'a', 'txet': 'x'}]}, 'a: unknown member "txet"'),
            ({'nodes': [{'type': 'txt', 'name': 'a'}]}, 'a: unknown type "txt"'),
            ({'nodes': [{'type': 'text', 'name': 'a', 'style': 'grand'}]}, 'a: no style "grand"'),
            ({'nodes': [], 'tracks': {'b': {'at': [[0, [0, 0]]]}}}, 'a track for "b", but no node has this name'),
            ({'nodes': [], 'sise': [1, 2]}, 'unknown member "sise"'),
        ]
        for layout, wanted in cases:
            finisher = layouts.Finisher({'title': {'px': 36}})
            finisher.finish(layout, 'x.json: x.csb')
            self.assertEqual(len(finisher.faults), 1, layout)
            self.assertIn(wanted, finisher.faults[0])

    def test_a_style_adds_only_members_that_fit_the_node_and_are_missing(self):
        finisher = layouts.Finisher({'title': {'px': 36, 'outline': [0, 0, 0, 2], 'textColor': [1, 2, 3]}})
        node = finisher.finish({'nodes': [{'type': 'text', 'style': 'title', 'px': 20}]}, 'x')['nodes'][0]
        self.assertEqual(node, {'type': 'text', 'px': 20, 'outline': [0, 0, 0, 2]})

    def test_small_buttons_are_rejected(self):
        with self.assertRaisesRegex(Fault, 'a button of 250 x 76 points is too small'):
            widgets.button('second', 250, 76)

    def test_a_recipe_cannot_move_a_fixed_widget(self):
        with self.assertRaisesRegex(Fault, 'ProjectNode_1" has the fixed position'):
            widgets.layout('zhupan.csb', {'ProjectNode_1': {'at': [1, 2]}})
        with self.assertRaisesRegex(Fault, 'no widget "ProjectNode_99"'):
            widgets.layout('zhupan.csb', {'ProjectNode_99': {'at': [1, 2]}})

    def test_mistakes_in_animations_are_named(self):
        part, moves = {'name': 'a', 'picture': 'fx_glow'}, {'length': 6, 'tracks': {}}
        cases = [
            ({'parts': [{**part, 'in': 'b'}], 'animations': {'animation': moves}}, 'is inside "b"'),
            ({'parts': [{**part, 'colour': 1}], 'animations': {'animation': moves}}, 'unknown member "colour"'),
            ({'parts': [part], 'animations': {'other': moves}}, 'no animation "animation"'),
            ({'parts': [part], 'animations': {'animation': {'tracks': {'c': {}}}}}, 'a track for "c"'),
        ]
        for skeleton, wanted in cases:
            faults = effects.check('x', skeleton, 'x.json', {'animations': ['animation']})
            self.assertEqual(len(faults), 1, skeleton)
            self.assertIn(wanted, faults[0])

    def test_sounds_that_players_would_not_hear_well_are_rejected(self):
        cases = [
            ('sin(2*PI*90*t)*(0.4-t)', 'quieter on a phone'),
            ('gte(t,0.2)*sin(2*PI*900*t)*(0.4-t)', 'starts with 0.20 s of silence'),
            ('sin(2*PI*900*t)', 'is cut off'),
            ('0', 'is silent'),
        ]
        with tempfile.TemporaryDirectory() as folder:
            for wave, wanted in cases:
                reads = ['-f', 'lavfi', '-i', f"aevalsrc='{wave}':d=0.4"]
                with self.assertRaisesRegex(Fault, wanted):
                    sounds.mp3(os.path.join(folder, 'a.mp3'), {'loudness': -20, 'reads': reads}, 'a.mp3', [])

    def test_layouts_can_use_any_drawing_as_a_picture(self):
        for name, known in (('panel.png', True), ('panel-66.png', True), ('bar_fill-300x20.png', True), ('nothing.png', False)):
            self.assertEqual(bool(main.layout_picture(name)), known, name)


class PackCheck(unittest.TestCase):
    SPEC = {'size': [300, 200], 'widgets': [
        {'name': 'Panel_1', 'type': 'panel', 'parent': None, 'at': [0, 0]},
        {'name': 'btn_QD', 'type': 'button', 'parent': 'Panel_1', 'at': [150, 60], 'size': [200, 84], 'tag': 1, 'fixed': True}]}

    def test_differences_between_a_layout_and_the_manifest_are_named(self):
        cases = [
            ('', {}, {}),
            ('no "btn_QD" in Panel_1', {}, {'name': 'btn_QX'}),
            ('"btn_QD" is a image instead of a button', {}, {'type': 'image'}),
            ('"btn_QD" has the tag 2 instead of 1', {}, {'tag': 2}),
            ('"btn_QD" has at [151, 60]', {}, {'at': [151, 60]}),
            ('"btn_QD" has size [200, 80]', {}, {'size': [200, 80]}),
            ('"btn_QD" has scale 1.1', {}, {'scale': 1.1}),
            ('"btn_QD" has anchor [0, 0]', {}, {'anchor': [0, 0]}),
            ('"Panel_1" has at [10, 0]', {'at': [10, 0]}, {}),
        ]
        with tempfile.TemporaryDirectory() as pack:
            for fault, panel, button in cases:
                walk = check.Check(pack)
                node = {'type': 'button', 'name': 'btn_QD', 'tag': 1, 'at': [150, 60], 'size': [200, 84], **button}
                walk.layout('x.csb', self.SPEC, {'size': [300, 200], 'nodes': [{'type': 'panel', 'name': 'Panel_1', **panel, 'nodes': [node]}]})
                self.assertEqual(len(walk.faults), bool(fault), walk.faults)
                self.assertIn(fault, ''.join(walk.faults))


class Texts(unittest.TestCase):
    def test_texts_in_other_languages_are_rejected(self):
        slip = {'downloaded': {'key801': {'en': 'Level up', 'de': 'Stufe'}}}
        self.assertEqual(list(forms.unfit('texts', slip, forms.TEXTS)), ['texts/downloaded/key801: knows no "de"'])

    def test_all_texts_that_the_game_uses_exist(self):
        existing = {key for part in sources.read('texts.json').values() for key in part}
        for path in glob.glob(os.path.join(sources.ROOT, 'Classes', '**', '*.cpp'), recursive=True):
            with open(path, encoding='utf-8') as source:
                used = re.findall(r'"(key_?\w*\d)"|translated\("([^"]+)"', source.read())
            missing = {key or words for key, words in used} - existing
            self.assertEqual(missing, set(), f'{os.path.relpath(path, sources.ROOT)} uses texts that assets/texts.json does not contain')


class Output(unittest.TestCase):
    def test_only_changed_files_are_made_again(self):
        with tempfile.TemporaryDirectory() as out:
            source = os.path.join(out, 'source')

            def run(text, content=None):
                if content is not None:
                    with open(source, 'w', encoding='utf-8') as file:
                        file.write(content)
                    os.utime(source, ns=(len(content), len(content)))
                jobs = Jobs(out)
                jobs.add('a/b', written, text, source)
                return jobs.run()

            self.assertEqual(run('x', 'one'), ['a/b'])
            self.assertEqual(run('x'), [])
            self.assertEqual(run('y'), ['a/b'])
            self.assertEqual(run('y', 'three'), ['a/b'])
            os.remove(os.path.join(out, 'a/b'))
            self.assertEqual(run('y'), ['a/b'])

    def test_drawings_in_a_sheet_do_not_touch(self):
        sizes = {str(i): (40 + 13 * i % 90, 30 + 29 * i % 70) for i in range(60)}
        places, (width, height) = sheets.arrange(sizes, 512)
        boxes = [(x, y, x + sizes[n][0], y + sizes[n][1]) for n, (x, y) in places.items()]
        self.assertTrue(all(b[2] <= width <= 512 and b[3] <= height for b in boxes))
        for i, a in enumerate(boxes):
            for b in boxes[:i]:
                self.assertTrue(a[2] + 4 <= b[0] or b[2] + 4 <= a[0] or a[3] + 4 <= b[1] or b[3] + 4 <= a[1])

    def test_the_archive_contains_all_files_and_its_edition_changes_with_them(self):
        def packed(languages):
            """Packs a small tree and returns the archive and its index."""
            for name, content in (('languages.xml', languages), ('Music/a&b.mp3', b'')):
                with open(os.path.join(out, 'tree', name), 'wb') as file:
                    file.write(content)
            texts.archive(os.path.join(out, 'tree'), out)
            with open(os.path.join(out, 'yy.yy'), 'rb') as archive, open(os.path.join(out, 'aa.xml'), encoding='utf-8') as index:
                return archive.read(), index.read()

        with tempfile.TemporaryDirectory() as out:
            os.makedirs(os.path.join(out, 'tree', 'Music'))
            archive, index = packed(b'12345')
            self.assertEqual(archive, bytes(12) + bytes(13) + b'12345' + bytes(13))
            self.assertIn('filepath="Music/a&amp;b.mp3" offset="12" size="0"', index)
            self.assertIn(f'resource_version="{texts.RESOURCE_VERSION}"', index)
            # The indexes differ only in the edition, by which an installed game notices new content.
            _, newer_index = packed(b'12346')
            edition, newer_edition = (re.search(r'edition="(\w+)"', text)[1] for text in (index, newer_index))
            self.assertNotEqual(newer_edition, edition)
            self.assertEqual(newer_index.replace(newer_edition, edition), index)


if __name__ == '__main__':
    unittest.main()
