"""Tests tools/tables: makes one mistake at a time in the game's tables and expects the message that names it."""
import copy
import glob
import importlib.machinery
import importlib.util
import os
import re
import unittest
from functools import reduce
from operator import getitem

ROOT = os.path.dirname(os.path.dirname(os.path.dirname(os.path.abspath(__file__))))
loader = importlib.machinery.SourceFileLoader('tables', os.path.join(ROOT, 'tools', 'tables'))
tables = importlib.util.module_from_spec(importlib.util.spec_from_loader('tables', loader))
loader.exec_module(tables)


from packing import skills  # noqa: E402  (the tool has added its folder to the path)

SOURCES = tables.read()
EFFECTS = tables.recipes('effects', 'recipes').NAMES
SOUNDS = set(tables.recipes('sounds', 'sounds').SOUNDS)


def faults(mistake=lambda sources: None):
    """Returns the tool's messages about the game's tables with this mistake."""
    changed = copy.deepcopy(SOURCES)
    mistake(changed)
    return tables.source_faults(changed) or tables.Checks(tables.build(changed), EFFECTS, SOUNDS).run()


def put(value, *path):
    """Returns a mistake that writes a value into the sources."""
    def mistake(sources):
        parent = reduce(getitem, path[:-1], sources)
        parent[path[-1]] = value
    return mistake


def drop(*path):
    """Returns a mistake that removes a member from the sources."""
    def mistake(sources):
        parent = reduce(getitem, path[:-1], sources)
        del parent[path[-1]]
    return mistake


ROW_OF = {card['id']: row for row, card in enumerate(SOURCES['card_config'])}
SWAP = {'do': 'swap values', 'to': 'caster and picked card', 'value': 'attack', 'with': 'attack'}
MISTAKES = (
    (put('999_skill', 'card_config', 0, 'skill', 0), 'card_config/1_card/skill: no skill 999_skill'),
    (put('2_skill', 'card_config', 0, 'skill', 1), '1_card: exactly its first skill can be cast'),
    (put('Osric Lampkeeper', 'card_config', 0, 'name'), '3_card: a second Osric Lampkeeper'),
    (put([['sparkle'], [0], 1.8], 'card_config', 0, 'new_skill_ani'), '1_card: no animation step sparkle'),
    (put('2_card', 'card_config', 0, 'id'), '2_card: a second 2_card'),
    (put(4, 'card_config', 0, 'type'), 'card_config/1_card: "type" cannot be 4'),
    (drop('skill_config', '1_skill', 'rows'), 'skill_config/1_skill: no "rows"'),
    (put('humans/nobody', 'card_config', 0, '_portrait'), '1_card: no portrait humans/nobody'),
    (put('whale', 'card_config', 0, 'voice'), '1_card: no sound dead_whale.mp3'),
    (put(7, 'card_config', 0, 'camp'), '1_card: no city 7'),
    (put('nothing', 'ani_config', 'cast_0', 'name'), 'cast_0: no animation nothing'),
    (drop('ani_config', 'shake'), '1_card: no animation step shake'),
    (put('88_skill', 'skill_config', '201_skill', 'rows', 0, 'then'), '201_skill: starts 88_skill, which does not exist'),
    (put('1_skill', 'skill_config', '201_skill', 'rows', 0, 'then'), '201_skill: starts 1_skill, which asks the player for a pick'),
    (put({'do': 'raise', 'to': 'every friend', 'value': 'energy', 'amount': 4}, 'skill_config', '25_skill', 'rows', 0),
     '25_skill: who keeps the turn and charges himself casts for ever'),
    (put(9, 'card_config', ROW_OF['109_card'], 'f_maxmp'), '109_card: keeps the turn, and three copies give the fourth 9 energy'),
    (put('juggle', 'skill_config', '1_skill', 'rows', 0, 'do'), 'skill_config/1_skill: no such thing to do as "juggle"'),
    (drop('skill_config', '1_skill', 'rows', 0, 'do'), '1_skill: a row without "do"'),
    (drop('skill_config', '1_skill', 'rows', 0, 'to'), '1_skill: "damage" without "to"'),
    (drop('skill_config', '8_skill', 'rows', 0, 'into'), '8_skill: nothing says which colour'),
    (put('picked foe', 'skill_config', '1_skill', 'rows', 0, 'to'), '1_skill: no target "foe"'),
    (put('pink', 'skill_config', '8_skill', 'rows', 0, 'into'), '8_skill: no colour "pink"'),
    (put('sleepy', 'skill_config', '31_skill', 'rows', 0, 'status'), '31_skill: no status "sleepy"'),
    (put('Gnome', 'skill_config', '65_skill', 'rows', 0, 'only'), '65_skill: no kind of card "Gnome"'),
    (put('the sun rises', 'skill_config', '201_skill', 'rows', 0, 'for'), '201_skill: no moment "the sun rises"'),
    (put(0, 'skill_config', '22_skill', 'rows', 0, 'amount'), '22_skill: an amount of "0"'),
    (put(0, 'skill_config', '8_skill', 'rows', 2, 'every'), '8_skill: counts every 0'),
    (put([{'do': 'heal', 'to': 'every friend', 'amount': 1}, {'do': 'count', 'what': 'its armour', 'for': 'heal'}],
         'skill_config', '8_skill', 'rows'), '8_skill: counts for something that no row does, or that no count changes'),
    (put([{'do': 'recolour', 'gems': '6 green', 'into': 'red'}, {'do': 'count', 'what': 'its armour', 'for': 'recolour'}],
         'skill_config', '8_skill', 'rows'), '8_skill: counts for something that no row does, or that no count changes'),
    (put([{'do': 'count', 'what': 'red gems cleared', 'for': 'damage'}, {'do': 'damage', 'to': 'every enemy'}],
         'skill_config', '8_skill', 'rows'), '8_skill: counts gems that no row touches'),
    (put([{'do': 'heal', 'to': 'picked friend', 'amount': 1}, {'do': 'damage', 'to': 'picked enemy', 'amount': 1}],
         'skill_config', '8_skill', 'rows'), '8_skill: what is picked first serves all rows'),
    (put([{'do': 'damage', 'to': 'picked enemy', 'amount': 3}, SWAP], 'skill_config', '8_skill', 'rows'), '8_skill: nobody is picked yet when'),
    (put([{'do': 'devour', 'to': 'picked friend'}, SWAP], 'skill_config', '8_skill', 'rows'), '8_skill: nobody is picked yet when'),
    (put([{'do': 'clear', 'gems': 'the picked gem'}, SWAP], 'skill_config', '8_skill', 'rows'), '8_skill: nobody is picked to swap with'),
    (put([{'do': 'change places', 'to': 'every friend', 'with': 'caster'}],
         'skill_config', '8_skill', 'rows'), '8_skill: "change places" is for one other card'),
    (put([{'do': 'duel', 'to': 'first enemy', 'value': 'magic', 'wins': 'equal', 'then': '101_skill', 'as': '1_card'}],
         'skill_config', '101_skill', 'rows'), '101_skill: starts itself over and over'),
    (put([{'do': 'damage', 'to': 'every enemy'}] + [{'do': 'count', 'what': 'its armour', 'for': 'damage'}] * 2,
         'skill_config', '8_skill', 'rows'), '8_skill: two rows "count"'),
    (put([{'do': 'damage', 'to': 'every enemy', 'amount': 1}] + [{'do': 'change amounts', 'of': 'damage', 'only': 'red', 'times': 2}] * 2,
         'skill_config', '8_skill', 'rows'), '8_skill: two rows "change amounts"'),
    (put([{'do': 'count', 'what': "the enemies' attack", 'for': 'raise'}, {'do': 'raise', 'to': 'caster', 'value': 'armour'}],
         'skill_config', '109_skill', 'rows'), 'starts 109_skill, where "the enemies\' attack"'),
    (put('loud', 'skill_config', '8_skill', 'rows', 0, 'how'), '8_skill: "recolour" knows no "how"'),
    (drop('skill_config', '22_skill', 'rows', 0, 'amount'), '22_skill: a row without "amount"'),
    (put(6, 'skill_config', '1_skill', 'rows', 0, 'amount'), '1_skill: its text promises 6#, no row has "6m"'),
    (drop('card_config', 0, '_head'), 'card_config/1_card: no "_head"'),
    (drop('conquer_config', '0', '-3'), 'conquest of city 0: stages'),
    (drop('card_config', 0, 'quality'), 'card_config/1_card: no "quality"'),
    (put('998_card', 'reputationshop_config', 'cities', '0', 0), 'reputationshop_config/0/1/award/item: no card 998_card'),
    (put('997_card', 'server', 'draws', 'coin', 'first', 0), 'server/draws/coin/first: no card 997_card'),
    (put('996_card', 'challenge_config', '0', '1', 'rooms', '1', 'params', 0), 'params: no card 996_card'),
    (put('icon_cake.png', 'server', 'daily_tasks', 'tasks', 0, 'icon'), 'server/daily_tasks/tasks/Aday1/icon: no picture icon_cake.png'),
    (put('sparkle', 'server', 'shop', 'item', '1', 'icon_ani'), 'server/shop/item/1: no animation sparkle'),
    (put({'name': 'Cake', 'desc': ''}, 'item_config', 'cake_item'), 'item_config: no picture cake_item.png'),
    (put({'before': []}, 'conversation_config', '0', '99'), 'conversation 0/99: no such stage'),
    (put([1, 6], 'common_config', 'get_team_lv'), 'get_team_lv: shorter than 4'),
    (put(['995_card'], 'conquer_config', '1', '2', '_enemy'), 'conquer_config/1/2/_enemy: no card 995_card'),
    (put(['4_card'], 'conquer_config', '1', '2', '_enemy'), 'conquest 1/2: the computer cannot play 4_card'),
    (put(['53_card'] * 5, 'conquer_config', '1', '2', '_enemy'), 'conquest 1/2: one to four enemies'),
    (put([], 'challenge_config', '0', '1', 'rooms', '1', 'params'), 'room 1_1_1: its script reads 8 params'),
    (put([], 'challation_config', '0', '1', '5', 'in'), 'room 1_1_5: its script reads 4 lines'),
    (put([['1', '8888_card', 'Hello.']], 'conversation_config', '0', '1', 'before'), 'conversation_config/0/1/before: no card 8888_card'),
    (put([['0', '', 'x' * 91]], 'conversation_config', '0', '1', 'after'), 'conversation 0/1: a line of 91 characters'),
    (put({'item': [['cake_item', 1]]}, 'sign_config', '2', 'award'), 'sign_config/2/award/item: no item cake_item'),
    (put({'gold': 5}, 'server', 'mails', 'welcome', 'award'), 'server/mails/welcome/award: knows no "gold"'),
    (put('W' * 33, 'challenge_config', '0', '1', 'rooms', '1', 'ext_term_desc', 0), 'is longer than 32 characters'),
    (put('A tournament!|0|', 'language_config', 'Guide_Language', 0), 'the word "tournament" would contain the player\'s name'),
    (put('picked enemy', 'skill_config', '52_skill', 'rows', 0, 'to'), '52_skill: a row asks for a pick and shows nothing to pick from'),
    (put('cakes_eaten', 'server', 'daily_tasks', 'tasks', 0, 'counts'), 'task Aday1: the server does not count "cakes_eaten"'),
    (put(33, 'server', 'main_tasks', 'chains', 0, 'steps', -1, 'total'), 'main_tasks/Acard: its last step must be "all"'),
    (put(21, 'server', 'shop', 'item', '1', 'cost_diamond'), 'shop/1: costs 21, its parts 20'),
    (put(0.4, 'server', 'shop', 'package', '1', 'discount_rate'), 'shop/bundle 1: the crossed-out price is 112, but its parts cost 90'),
    (lambda tables: tables['card_config'][0].update(attack=[5] * 15, defense=[5] * 15, hp=[5] * 15, maxmp=[5] * 15),
     '1_card: level 2 gives nothing'),
    (put('Hello.', 'card_config', 0, 'words_3'), 'card_config/1_card: knows no "words_3"'),
    (put(['1_skill', '61_skil'], 'card_config', 0, 'skill'), 'card_config/1_card: "skill" cannot hold "61_skil"'),
    (put([5.0, 0.2, 0.3], 'card_config', 0, '_head'), '1_card: its "_head" is outside of the portrait'),
    (put('2_card', 'card_config', 0, 'change_id'), '1_card: its other form 2_card is not a card of quality 5'),
    (put('201_skill', 'skill_config', '202_skill', 'rows', 0, 'then'), '202_skill: starts 201_skill, which waits itself'),
    (put('900_card', 'skill_config', '47_skill', 'rows', 0, 'as'), '47_skill: is shown as 900_card, which does not exist'),
    (put({'name': 'The Ninth Lamp', '_enemy': ['53_card']}, 'conquer_config', '0', '9'), 'conquest of city 0: 9 stages, 8 on its map'),
    (put({'card': ['1_card', 1]}, 'conquer_config', '0', '1', '_award'), 'conquer_config/0/1/_award: "card" cannot hold "1_card"'),
    (put({'award': {'coin': 5}}, 'sign_config', '8'), 'sign_config: its page shows seven days'),
    (put({'award': {}}, 'server', 'launchgift', '7'), 'server/launchgift/7/award: says nothing'),
    (put('Aday1', 'server', 'daily_tasks', 'tasks', 1, 'task_id'), 'a second task Aday1'),
    (put(2, 'server', 'main_tasks', 'chains', 1, 'steps', 2, 'total'), 'task Alv: each step asks for more than the one before'),
    (put(61, 'server', 'chests', 'ladder', 0, 'chance'), 'chests/ladder: the chances make 101 percent'),
    (put('53_card', 'reputationshop_config', 'cities', '0', 0), 'reputationshop_config/0/1: has no price'),
    (put('Salt & Spire', 'city_config', '3', 'name'), '"&" in a text'),
)


# Rows of skills in words, and the 20 values that the game reads. tools/packing/skills.py names the positions.
ROWS = (
    ({'do': 'damage', 'to': 'picked enemy', 'amount': '6m'},
     [1, 1, -1, -1, -1, -1, -1, -1, -1, -1, 0, 1, 0, 0, -1, 0, -1, '6m', '0', 0]),
    ({'do': 'status', 'to': 'every other friend', 'only': 'Elf', 'status': 'shielded', 'stays': True},
     [0, 0, 1, -1, -1, -1, -1, -1, 0, -1, 0, 0, 11, 7, -1, 0, -1, '0', '0', 0]),
    ({'do': 'lower', 'to': 'weakest enemy', 'value': 'magic', 'amount': 2},
     [1, 9, -1, -1, -1, -1, -1, -1, -1, -1, 0, 0, 10, 2, -1, -1, -1, '2', '0', 0]),
    ({'do': 'clear', 'gems': 'the picked row and column'},
     [-1, -1, -1, -1, -1, -1, -1, -1, -1, -1, 0, 1, 3, 11, 0, -1, -1, '0', '0', 0]),
    ({'do': 'bonus', 'value': 'magic', 'amount': 1, 'only': 'Thornwick'},
     [0, 0, -1, -1, -1, -1, -1, -1, -1, -1, 1, 0, 22, -1, 3, 1, 4, '1', '0', 1]),
    ({'do': 'wait', 'for': 'your turn ends', 'then': '109_skill'},
     [-1, -1, -1, -1, -1, -1, -1, -1, -1, -1, 2, 0, 21, 8, 0, 0, -1, '109', '0', 0]),
)


# The phases of a skill in SkillManage.cpp, by the number that tools/packing/skills.py gives them ("late").
LATE_PHASES = ('Preparation', 'Damage', 'Transformation')


class TablesTest(unittest.TestCase):
    def test_a_skill_row_in_words_becomes_its_twenty_values(self):
        for words, values in ROWS:
            with self.subTest(words['do']):
                written = {**SOURCES, 'skill_config': {'1_skill': {'description': '', 'rows': [words]}}}
                self.assertEqual(tables.built_skills(written), ({'1_skill': {'description': '', 'parms': [values]}}, []))

    def test_the_game_the_tool_and_the_page_about_skills_know_the_same_kinds_of_rows(self):
        with open(os.path.join(ROOT, 'Classes/CoreFight/Skills/SkillLogics.cpp')) as source:
            rows = {int(number): row for row, number in re.findall(r'^ +{(.*)}, +// (\d+)$', source.read(), re.M)}
        with open(os.path.join(ROOT, 'Classes/CoreFight/Skills/SkillManage.cpp')) as source:
            phases = dict(re.findall(r'case Logic::(\w+): return Phase::(\w+);', source.read()))
        with open(os.path.join(ROOT, 'assets/tables/skills.md')) as source:
            page = source.read()
        self.assertEqual(list(rows), list(range(len(rows))), 'the comments in SkillLogics.cpp must number its rows from 0')
        for name, logic in skills.LOGICS.items():
            with self.subTest(name):
                row = rows.get(logic.number, '')
                self.assertIn('logics::', row, f'SkillLogics.cpp has no function in row {logic.number}')
                self.assertEqual('ChoosesCards' in row, logic.chooses, 'SkillLogics.cpp and skills.py disagree about whether it chooses cards')
                self.assertEqual(bool(re.search(r'logics::\w+, \w', row)), logic.chooses or logic.shows,
                                 'SkillLogics.cpp and skills.py disagree about whether it shows what the player can pick')
                function = re.search(r'logics::(\w+)', row)[1]
                self.assertEqual(LATE_PHASES.index(phases.get(function.capitalize(), 'Preparation')), logic.late,
                                 'SkillManage.cpp and skills.py disagree about when it runs')
                self.assertTrue(f'`{name}`' in page, 'assets/tables/skills.md does not explain it')
        nameless = [row for number, row in rows.items()
                    if 'logics::' in row and number not in {logic.number for logic in skills.LOGICS.values()}]
        self.assertEqual(nameless, [], 'skills.py has no word for it')

    def test_the_tool_and_the_server_count_the_same_events(self):
        rules = ''
        for path in glob.glob(os.path.join(ROOT, 'server/rules/*.cpp')):
            with open(path) as source:
                rules += source.read()
        counted = ''.join(re.findall(r'countDeed\(turn, ([^;]*)\);', rules))
        counted += re.search(r'battleTypes\[\] = ([^;]*);', rules)[1]  # each type of battle counts its victories
        self.assertEqual(set(re.findall(r'"(\w+)"', counted)), tables.DEEDS)

    def test_the_games_tables_have_no_mistakes(self):
        self.assertEqual(faults(), [])

    def test_stages_and_their_rooms_keep_the_whole_enemy_team(self):
        raider, lord = '53_card', '5001_card'
        changed = copy.deepcopy(SOURCES)
        changed['conquer_config']['1']['9']['_enemy'] = [raider, lord, raider]
        built = tables.build(changed)
        stage, room = built['conquer_config']['1']['9'], built['challenge_config']['1']['4']['rooms']['5']
        self.assertEqual((stage['_enemy'], stage['enemy_picture']), ([raider, lord, raider], lord))
        self.assertEqual([card for card, _ in room['enemy']], [raider, lord, raider])

    def test_later_chests_contain_more(self):
        conquest = tables.build(copy.deepcopy(SOURCES))['conquer_config']
        chests = [[stage['box_award'] for stage in city.values() if 'box_award' in stage] for city in conquest.values()]
        for earlier, later in zip(chests, chests[1:]):
            self.assertLess(earlier[0]['coin'], later[0]['coin'])
        for first, *_, last in chests:
            self.assertLess(first['diamond'], last['diamond'])

    def test_two_skills_with_the_same_number_are_reported(self):
        with self.assertRaisesRegex(tables.sources.Fault, 'skill_config: "1_skill" stands there twice'):
            tables.sources.parsed('{"1_skill": {}, "2_skill": {}, "1_skill": {}}', 'skill_config')

    def test_each_mistake_is_reported(self):
        for mistake, message in MISTAKES:
            with self.subTest(message):
                found = faults(mistake)
                self.assertTrue(any(message in fault for fault in found), found)


if __name__ == '__main__':
    unittest.main()
