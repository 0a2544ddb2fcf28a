"""What people write for a skill, and the 20 values a row that the game reads instead.

assets/tables/README.md explains every word to whoever writes skills.
"""
import re
from collections import namedtuple

from .names import COLOURS

STATUSES = ('poisoned', 'burning', 'frozen', 'silenced', 'bound', 'stunned', 'cursed', 'shielded', 'taunting')
CURSED = STATUSES.index('cursed')       # one of the harmful ones, by chance: nobody can be asked for it
SIDES = {'friend': 0, 'enemy': 1, 'card': 2}
PLURALS = {'friends': 'friend', 'enemies': 'enemy', 'cards': 'card'}

# What a row does: its number in the game, whether it chooses cards (each such row has a group of targets of its own),
# when it runs, and whether it shows gems to pick, as those that choose cards show cards. Rows run by their numbers, those
# with `late` after all others.
Logic = namedtuple('Logic', 'number chooses late shows', defaults=(False, 0, False))
LOGICS = {
    'damage': Logic(0, True, 1), 'true damage': Logic(0, True, 1), 'break armour': Logic(0, True, 1), 'bolts': Logic(0, True, 1),
    'recolour': Logic(1, shows=True), 'scatter': Logic(2, shows=True), 'clear': Logic(3, shows=True),
    'blow up': Logic(4, shows=True), 'burn up': Logic(5, shows=True),
    'cleanse': Logic(7, True), 'heal': Logic(8, True), 'raise': Logic(9, True), 'lower': Logic(10, True),
    'status': Logic(11, True), 'count': Logic(12), 'drain': Logic(13, True), 'keep the turn': Logic(14),
    'turn on neighbours': Logic(15, True), 'swap values': Logic(16, True), 'change amounts': Logic(19), 'wait': Logic(21),
    'bonus': Logic(22), 'transform': Logic(28, True, 2), 'devour': Logic(29, True), 'destroy': Logic(30, True),
    'duel': Logic(31, True), 'cast one': Logic(32), 'change places': Logic(33, True),
}
HURTING = {0, 13, 15, 30}
CLEARING = {3, 4, 5}
# Which rows bring about what a row counts, by its way of counting.
COUNTS_OF = {1: {1, 2}, 3: CLEARING, 4: {4}}
ONE_CARD = {1, 4, 5, 9, 10}  # ways to choose that find a single card, and not always the caster
AMOUNTS = ('damage', 'raise', 'lower', 'drain')

RAISED = ('attack', 'armour', 'life', 'magic', 'all', 'random', 'energy')
LOWERED = ('attack', 'armour', 'magic', 'energy')
DRAINED = ('attack', 'armour', 'life', 'magic', 'energy', 'random')
SWAPPED = DRAINED[:5]
DUELLED = (*SWAPPED, 'cost')
GRANTED = ('attack', 'armour', 'life', None, 'magic')
COUNTED = {'attack': 7, 'armour': 8, 'life': 9, 'energy': 10}
WINS = ('higher', 'lower', 'higher or equal', 'lower or equal', 'equal')

# What a card can wait for: the turn, or something that happens. Each is judged for the card that waits.
MOMENTS = {'the battle starts': 10, 'any turn starts': 1, 'your turn starts': 6, 'your turn ends': 8}
EVENTS = {
    'it dies': 1, 'its skill kills': 2, 'it kills': 3, 'any card dies': 4, 'fourth match': 5, 'a card is charged': 6,
    'a card gains energy': 7, 'an enemy dies': 9, 'a friend dies': 10, 'blue surge': 11, 'it hits a new enemy': 12,
    'it dies, secondly': 14, 'an Elf friend dies': 15, 'your turn: a card is charged': 16, 'your turn: a card gains energy': 17,
    'red surge': 19, 'green surge': 20, 'brown surge': 21, 'yellow surge': 22, 'purple surge': 23,
}


class Slip(Exception):
    """Something in a row that makes no sense; `unknown` is the member that such a row does not have."""

    def __init__(self, said, unknown=None):
        super().__init__(said)
        self.unknown = unknown


def known(name, names, what):
    if name is None:
        raise Slip(f'nothing says which {what}')
    if name not in names:
        raise Slip(f'no {what} "{name}"')
    return names[name] if isinstance(names, dict) else names.index(name)


class Row:
    """One row on its way from words to values."""

    def __init__(self, words, places, former):
        self.words, self.places, self.former = dict(words), places, former
        self.select, self.kind, self.pick, self.share = [-1] * 10, 0, 0, 0
        self.logic, self.numbers = [-1] * 4, ['0', '0']
        if 'do' not in words:
            raise Slip('a row without "do"')
        self.does = self.take('do')
        known(self.does, tuple(LOGICS), 'such thing to do as')

    def take(self, name, default=None):
        return self.words.pop(name, default)

    def values(self):
        getattr(self, 'write_' + re.sub(r'\W', '_', self.does))()
        if self.words:
            unknown = next(iter(self.words))
            raise Slip(f'"{self.does}" knows no "{unknown}"', unknown)
        return [*self.select, self.kind, self.pick, LOGICS[self.does].number, *self.logic, *self.numbers, self.share]

    # --- Members that several share

    def amount(self, **more):
        """A number, with an "m" for the caster's magic. Without one it comes from a row that counts."""
        said = self.take('amount')
        if said is not None:
            self.numbers[0] = self.number(said, **more)

    def number(self, said, everything=False):
        if everything and said == 'all':
            return '-1'
        if not re.fullmatch(r'[1-9]\d*m?|m', str(said)):
            raise Slip(f'an amount of "{said}"')
        return str(said)

    def second(self, number):
        """The second number, which says for random cards how many they are."""
        if self.numbers[1] != '0':
            raise Slip(f'random cards leave no place for "{number}"')
        self.numbers[1] = number

    def value(self, names):
        return known(self.take('value'), names, 'value')

    def skill(self, member='then'):
        return self.numbered(self.take(member), 'skill')

    def numbered(self, name, kind):
        if name is None:
            raise Slip(f'nothing says which {kind}')
        if not re.fullmatch(rf'\d+_{kind}', str(name)):
            raise Slip(f'no {kind} "{name}"')
        return name.split('_')[0]

    def to(self):
        """Whom the row is for."""
        said, only = self.take('to'), self.take('only')
        if said is None:
            raise Slip(f'"{self.does}" without "to"')
        if said == 'the same':
            if not self.former or self.former.select[1] < 0:
                raise Slip('"the same" needs a row before it that chooses cards')
            self.select, self.pick, self.numbers[1] = self.former.select, self.former.pick, self.former.numbers[1]
            self.former.share = 1
            return
        if said == 'caster':
            self.select[:2] = 0, 2
        elif said == 'neighbours':
            self.select[:2] = 0, 12
        elif said == 'random enemies' and self.does == 'bolts':
            self.select[:2] = 1, 11
        elif found := re.fullmatch(r'(a|[1-4]) random (other )?(\w+)', str(said)):
            self.choose(3, found[3], found[2])
            self.numbers[1] = found[1].replace('a', '1')
        elif found := re.fullmatch(r'(every|picked|first|last|weakest|strongest) (other )?(\w+)( and its neighbours| and a random one)?',
                                   str(said)):
            how = dict(every=0, picked=1, first=4, last=5, weakest=9, strongest=10)[found[1]]
            if found[4] and how != 1:
                raise Slip(f'no target "{said}"')
            self.choose({None: how, ' and its neighbours': 6, ' and a random one': 7}[found[4]], found[3], found[2])
            self.pick = int(how == 1)
        else:
            raise Slip(f'no target "{said}"')
        for name in [only] if isinstance(only, str) else only or []:
            kind, place = known(name, self.places, 'kind of card')
            if kind not in FILTERS:
                raise Slip(f'nobody is chosen by "{name}"')
            self.select[FILTERS[kind]] = place

    def choose(self, how, side, other):
        self.select[:2] = known(PLURALS.get(side, side), SIDES, 'target'), how
        if other:
            self.select[8] = 0

    def gems(self):
        """Which gems: a colour (7: any, or the player's choice) and how many of it."""
        said = str(self.take('gems'))
        if found := re.fullmatch(r'all (\w+)', said):
            return known(found[1], COLOURS, 'colour'), 0
        if found := re.fullmatch(r'([1-9]\d*) (\w+)', said):
            self.numbers[0] = found[1]
            return 7 if found[2] == 'random' else known(found[2], COLOURS, 'colour'), 2
        self.pick = 1
        if found := re.fullmatch(r'the picked (?:(\w+) )?gem', said):
            return known(found[1], COLOURS, 'colour') if found[1] else 7, 1
        return known(said, {'the picked row': 9, 'the picked column': 10, 'the picked row and column': 11,
                            'the colour of the picked gem': 7, 'the colour of the picked card': 8}, 'gems'), 0

    # --- What hurts and heals

    def write_damage(self, kind=0):
        self.to()
        style, others = 0, self.take('others')
        if found := re.fullmatch(r'([1-9]\d*) to ([1-9]\d*)', str(self.words.get('amount'))):
            self.take('amount')
            self.numbers[0], style = found[1], 1
            self.second(found[2])
            if int(found[1]) >= int(found[2]):
                raise Slip(f'an amount of "{found[0]}"')
        self.amount()
        if others is not None:
            self.second(self.number(others))
            style = 6
        self.logic = [kind, -1, style, -1]

    def write_true_damage(self):
        self.write_damage(1)

    def write_break_armour(self):
        self.write_damage(2)

    def write_bolts(self):
        self.to()
        self.amount()
        if self.select[1] != 11:
            raise Slip('bolts fly "to": "random enemies"')
        self.logic = [0, -1, 11, -1]

    def write_cleanse(self):
        self.to()

    def write_heal(self):
        self.to()
        self.amount(everything=True)

    def write_drain(self):
        self.to()
        self.amount()
        self.logic[0] = self.value(DRAINED)

    def write_turn_on_neighbours(self):
        self.to()

    def write_destroy(self):
        self.to()
        if (card := self.take('card')) is not None:
            self.numbered(card, 'card')
            self.logic[0], self.numbers[0] = 0, card

    # --- The board

    def write_recolour(self):
        colour, how = self.gems()
        into = self.take('into')
        if into == 'the colour of the picked card':
            if self.pick or (how == 2) != (colour == 7):
                raise Slip('a picked card gives its colour to "all" of one, or to "random" gems')
            self.select[0], self.pick = 7, 1
            self.logic = [-1, 7, 1, -1] if how else [colour, 7, 0, -1]
        else:
            if (colour == 7 and how == 2) or colour > 7:
                raise Slip('"scatter" turns random gems')
            self.logic = [colour, known(into, COLOURS, 'colour'), how, -1]

    def write_scatter(self):
        self.amount()
        if 'to' in self.words:
            self.to()
            if not self.pick:
                raise Slip('"scatter" has "to" for a picked card alone')
        into = self.take('into')
        self.logic[1] = 7 if into == 'the colour of the picked card' else known(into, COLOURS, 'colour')
        if self.logic[1] == 7 and not self.pick:
            raise Slip('nobody is picked for "the colour of the picked card"')

    def write_clear(self):
        self.logic[:2] = self.gems()
        if self.pick and self.logic[:2] == [7, 0]:
            raise Slip('no gems "the colour of the picked gem": only "recolour" knows them')

    def write_blow_up(self):
        self.write_clear()
        if self.pick:
            if self.logic[0] not in (7, 8):
                raise Slip('a picked gem is blown up alone')
            self.logic[1] = 0

    def write_burn_up(self):
        self.write_clear()

    def write_keep_the_turn(self):
        pass

    # --- Values and statuses

    def write_raise(self):
        self.to()
        self.amount()
        self.logic[:2] = self.value(RAISED), int(self.take('last', False))

    def write_lower(self):
        self.to()
        self.amount(everything=True)
        self.logic[0] = self.value(LOWERED)

    def write_status(self):
        self.to()
        self.logic[0] = known(self.take('status'), STATUSES, 'status')
        if self.take('for ever', False):
            self.logic[1] = 1
        if self.take('stays', False):
            self.logic[2] = 0

    def write_swap_values(self):
        who = self.take('to')
        between = known(who, ('caster', 'caster and picked card', 'picked card'), 'target')
        if between == 0:
            self.select[:2] = 0, 2
        first = self.value(SWAPPED)
        self.logic = [first, known(self.take('with'), SWAPPED, 'value'), between, -1]

    def write_bonus(self):
        self.kind = 1
        self.amount()
        self.logic[3] = self.value(GRANTED)
        if (only := self.take('only')) is not None:
            kind, place = known(only, self.places, 'kind of card')
            self.select[:2], self.share = (0, 0), 1
            self.logic[1:3] = known(kind, {'colour': 2, 'city': 3, 'race': 4, 'legend': 5}, 'bonus for a'), place

    # --- Numbers for the other rows

    def write_count(self):
        what, each = str(self.take('what')), self.take('every', 1)
        if not isinstance(each, int) or each < 1:
            raise Slip(f'counts every {each}')
        self.numbers = [str(each), self.number(self.take('gives', 1))]
        if what == 'gems recoloured':
            mode, value = 1, -1
        elif found := re.fullmatch(r'(\w+) gems (cleared|blown up|on the board)', what):
            mode, value = {'cleared': 3, 'blown up': 4, 'on the board': 101}[found[2]], known(found[1], COLOURS, 'colour')
        elif found := re.fullmatch(r"(its|the enemies'|the target's) (\w+)", what):
            mode = {'its': 102, "the enemies'": 103, "the target's": 104}[found[1]]
            value = known(found[2], COUNTED, 'value')
        else:
            raise Slip(f'nobody counts "{what}"')
        target = self.take('for')
        known(target, tuple(LOGICS), 'row to count for')
        if mode == 104:
            self.to()
            if target not in ('damage', 'true damage', 'break armour'):
                raise Slip(f'"{target}" does not look at each target: only damage does')
        if (mode, value) == (3, COLOURS.index('attack')):
            raise Slip('nobody counts the attack gems that are cleared')
        self.logic = [LOGICS[target].number, mode, value, -1]

    def write_change_amounts(self):
        kind, place = self.asked(str(self.take('only')))
        target = known(self.take('of'), AMOUNTS, 'kind of amounts')
        times, plus = self.take('times'), self.take('plus')
        if (times is None) == (plus is None):
            raise Slip('"times" or "plus"')
        self.numbers[0] = self.number(plus if times is None else times)
        self.logic = [kind, place, int(times is None), target]

    def asked(self, said):
        if found := re.fullmatch(r'(life|armour|attack) up to (\d+)', said):
            return 5 + ('life', 'armour', 'attack').index(found[1]), int(found[2])
        kind, place = known(said, self.places, 'kind of card')
        return known(kind, ('colour', 'status', 'city', 'race', 'legend'), 'amount by'), place

    # --- Other skills and other cards

    def write_wait(self):
        self.kind = 2
        moment = self.take('for')
        if moment in MOMENTS:
            self.logic = [MOMENTS[moment], 0, 0, -1]
        else:
            self.logic = [0, known(moment, EVENTS, 'moment'), 0, -1]
        self.numbers[0] = self.skill()

    def write_transform(self):
        self.to()
        self.numbers[0] = self.numbered(self.take('into'), 'card')
        level = self.take('level')
        if level is not None:
            known(level, range(1, 16), 'level')
            self.second(self.number(level))
        self.logic = [int(not self.take('keeps values', False)), -1, -1, int(level is not None)]

    def write_devour(self):
        self.to()

    def write_duel(self):
        self.to()
        self.logic = [self.value(DUELLED), -1, -1, known(self.take('wins'), WINS, 'way to win')]
        self.numbers[0] = self.skill()
        self.second(self.numbered(self.take('as'), 'card'))

    def write_cast_one(self):
        skills = [int(self.numbered(name, 'skill')) for name in self.take('of', [])]
        if not 2 <= len(skills) <= 4:
            raise Slip('"of" names two to four skills')
        self.logic[:len(skills)] = skills

    def write_change_places(self):
        self.to()
        other = self.take('with')
        self.logic[:2] = -1 if other is None else known(other, {'caster': 8}, 'card to change with'), self.take('after', 1)


FILTERS = {'race': 2, 'colour': 3, 'city': 4, 'status': 5, 'weapon': 6}


def kinds_of_cards(language, cities):
    """Each word by which cards are told apart: what it speaks of, and its number there."""
    lists = {'race': language['race_name'], 'colour': COLOURS[:6], 'city': [city['name'] for city in cities.values()],
             'status': STATUSES, 'weapon': language['attack_types']}
    found = {name: (kind, place) for kind, names in lists.items() for place, name in enumerate(names)}
    del found[STATUSES[CURSED]]
    return {**found, 'legend': ('legend', 1)}


def in_turn(row):
    """Sorts finished rows as they run."""
    number = row[12]
    late = {logic.number: logic.late for logic in LOGICS.values()}.get(number, 0)
    if number == LOGICS['raise'].number and row[14] == 1:
        late = 3
    return (late, 0 if late else number, 0 if late else -row[11])


def written(skill, places):
    """The rows of a skill as values. What no description promises is started by other skills; it is silent, unless its
    damage must be seen."""
    rows, former = [], None
    for words in skill['rows']:
        row = Row(words, places, former)
        rows.append((row, row.values()))
        former = row
    rows = [[*values[:-1], row.share] for row, values in rows]
    check(skill, rows)
    if 'description' not in skill:
        kind = int(not any(row[12] in HURTING for row in rows))
        for row in rows:
            row[10] = kind
    return rows


def is_raised(row):
    """Whether the game adds to the numbers of such a row what another one has counted."""
    mode = row[14]
    if row[12] in CLEARING:
        return mode == 2
    if row[12] == LOGICS['recolour'].number:
        return mode == 7 and row[15] == 1
    return row[12] in {LOGICS[name].number for name in ('damage', 'scatter', 'raise', 'lower', 'drain')}


def picked_for(row):
    """What the player picks for a row: a gem, or a card of which side, and whether the caster is one of them."""
    if row[12] == LOGICS['scatter'].number and row[14] == 7 or row[12] == LOGICS['recolour'].number and row[0] == 7:
        return SIDES['card'], False
    if row[12] in (LOGICS['recolour'].number, *CLEARING):
        return 'gem' if row[13] != 8 else (SIDES['card'], False)
    return row[0], row[8] != -1 or row[12] == LOGICS['devour'].number


def charges_caster(row):
    """Whether the caster may have energy again when the row is through."""
    energy, reaches_caster = SWAPPED.index('energy'), row[0] != SIDES['enemy'] and row[8] == -1
    return (row[12] == LOGICS['raise'].number and row[13] == RAISED.index('energy') and reaches_caster
            or row[12] == LOGICS['drain'].number and row[13] == energy
            or row[12] == LOGICS['swap values'].number and energy in row[13:15])


def check(skill, rows):
    """What makes no sense in rows that are sound alone."""
    if not 1 <= len(rows) <= 6:
        raise Slip('needs one to six rows')
    numbers = {row[12] for row in rows}
    for name in ('count', 'change amounts'):
        if sum(row[12] == LOGICS[name].number for row in rows) > 1:
            raise Slip(f'two rows "{name}", of which only one would work')
    counted = {row[13] for row in rows if row[12] == LOGICS['count'].number}
    amounts = {LOGICS[name].number for name in ('damage', 'scatter', 'heal', 'raise', 'lower', 'drain', 'bonus')}
    for row in rows:
        if row[12] in amounts and row[17] == '0' and row[12] not in counted:
            raise Slip('a row without "amount"')
    if not counted <= {row[12] for row in rows if is_raised(row)}:
        raise Slip('counts for something that no row does, or that no count changes')
    if any(row[12] == LOGICS['count'].number and row[14] in COUNTS_OF and not numbers & COUNTS_OF[row[14]] for row in rows):
        raise Slip('counts gems that no row touches')
    changed = {LOGICS[AMOUNTS[row[16]]].number for row in rows if row[12] == LOGICS['change amounts'].number}
    if not changed <= numbers:
        raise Slip('changes the amounts of something that no row does')
    if LOGICS['keep the turn'].number in numbers and any(map(charges_caster, rows)):
        raise Slip('who keeps the turn and charges himself casts for ever')
    for name in ('duel', 'change places'):
        for row in rows:
            meets_one = row[1] in ONE_CARD or (row[1], row[18]) == (3, '1')
            if row[12] == LOGICS[name].number and not meets_one and row[13] != -1:
                raise Slip(f'"{name}" is for one other card')
    if any(row[12] == LOGICS['change places'].number and row[0] == SIDES['card'] and row[13] == -1 for row in rows):
        raise Slip('cards of both sides do not shuffle')
    showing = {logic.number for logic in LOGICS.values() if logic.chooses or logic.shows}
    if any(row[11] and row[12] not in showing for row in rows):
        raise Slip('a row asks for a pick and shows nothing to pick from')
    if len({picked_for(row) for row in rows if row[11]}) > 1:
        raise Slip('what is picked first serves all rows: they must ask for the same')
    swaps = [in_turn(row) for row in rows if row[12] == LOGICS['swap values'].number and row[15]]
    picks = [in_turn(row) for row in rows if row[11] and picked_for(row) != 'gem']
    if swaps and not picks:
        raise Slip('nobody is picked to swap with')
    if swaps and min(swaps) < min(picks):
        raise Slip('nobody is picked yet when values are swapped: a row that runs earlier has to ask')
    if any(row[19] for row in rows if row[12] != LOGICS['bonus'].number):
        choosing = [row for row in sorted(rows, key=in_turn) if row[12] in CHOOSING and row[:2] != [0, 2]]
        if choosing and not choosing[0][19] or any(row[:2] != choosing[0][:2] for row in choosing):
            raise Slip('who is "the same" for one row is it for all')
    for number in re.findall(r'(\d+)#', skill.get('description', '')):
        if not any(f'{number}m' in row[17:19] for row in rows):
            raise Slip(f'its text promises {number}#, no row has "{number}m"')


CHOOSING = {logic.number for logic in LOGICS.values() if logic.chooses}


def build(source, places):
    """The table that the game reads, and what is wrong in the source."""
    table, faults = {}, []
    for key, skill in source.items():
        try:
            table[key] = {'description': skill.get('description', ''), 'parms': written(skill, places)}
        except Slip as slip:
            faults.append(f'skill_config/{key}: {slip}')
    return table, faults
