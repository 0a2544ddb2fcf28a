"""Translates the rows of skills from words into the numbers that the game reads.

assets/tables/skills.md explains all words to people who write skills. In the game's table, a row is a list of 20 values, which
are named below. If a row makes no sense, this raises a Slip that says why.
"""
import re
from collections import namedtuple

from .names import COLOURS

# The positions of the values in a finished row. RACE to WEAPON limit the row to one kind of card; -1 (ANY) allows all.
(SIDE, CHOICE, RACE, COLOUR, CITY, STATUS, WEAPON, _, SPARES_CASTER, _, KIND, HAS_PICK, LOGIC,
 VALUE_1, VALUE_2, VALUE_3, VALUE_4, NUMBER_1, NUMBER_2, SHARES_TARGETS) = range(20)
FILTERS = {'race': RACE, 'colour': COLOUR, 'city': CITY, 'status': STATUS, 'weapon': WEAPON}
ANY = -1


class Side:
    FRIEND, ENEMY, BOTH = range(3)


class Choice:
    """How a row chooses cards of a side."""
    (EVERY, PICKED, CASTER, RANDOM, FIRST, LAST, PICKED_AND_NEIGHBOURS, PICKED_AND_RANDOM, _, WEAKEST, STRONGEST,
     RANDOM_WITH_REPEATS, NEIGHBOURS) = range(13)


class Kind:
    CAST, PASSIVE, WAITING = range(3)       # passive rows run without an animation


class Gems:
    """The gems that a row is about."""
    OPEN_COLOUR, COLOUR_OF_PICKED_CARD, PICKED_ROW, PICKED_COLUMN, PICKED_ROW_AND_COLUMN = range(7, 12)     # instead of a colour
    ALL, PICKED, RANDOM = range(3)                                                                          # gems of this colour


class Damage:
    NORMAL, TRUE, ARMOUR_ONLY = range(3)                        # what it hurts
    FIXED, BETWEEN, LESS_FOR_OTHERS, BOLTS = 0, 1, 6, 11        # how its amount is chosen


class Count:
    """The things that a "count" row can count."""
    GEMS_RECOLOURED, GEMS_CLEARED, GEMS_BLOWN_UP = 1, 3, 4
    GEMS_ON_BOARD, VALUE_OF_CASTER, VALUE_OF_ENEMIES, VALUE_OF_TARGET = range(101, 105)


STATUSES = ('poisoned', 'burning', 'frozen', 'silenced', 'bound', 'stunned', 'cursed', 'shielded', 'taunting')
CURSED = STATUSES.index('cursed')       # turns into a random harmful status, so no card ever has it
SIDES = {'friend': Side.FRIEND, 'enemy': Side.ENEMY, 'card': Side.BOTH}
PLURALS = {'friends': 'friend', 'enemies': 'enemy', 'cards': 'card'}
CHOICES = {'every': Choice.EVERY, 'picked': Choice.PICKED, 'first': Choice.FIRST, 'last': Choice.LAST, 'weakest': Choice.WEAKEST,
           'strongest': Choice.STRONGEST}

# The things that a row can do.
# number: the game's code. Rows run in the order of these numbers.
# chooses: the row has target cards, which the player may pick.
# late: 1 if the row runs after all others, 2 if it runs even later.
# shows: the player may pick a gem for the row.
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
HURTING = {LOGICS[name].number for name in ('damage', 'drain', 'turn on neighbours', 'destroy')}
CLEARING = {LOGICS[name].number for name in ('clear', 'blow up', 'burn up')}
# Gems can only be counted if the skill also has a row that does this to them.
NEEDED_FOR_COUNTING = {Count.GEMS_RECOLOURED: {LOGICS['recolour'].number, LOGICS['scatter'].number}, Count.GEMS_CLEARED: CLEARING,
                       Count.GEMS_BLOWN_UP: {LOGICS['blow up'].number}}
ONE_OTHER_CARD = {Choice.PICKED, Choice.FIRST, Choice.LAST, Choice.WEAKEST, Choice.STRONGEST}
AMOUNTS = ('damage', 'raise', 'lower', 'drain')         # that "change amounts" can change

# The values of a card. Each kind of row numbers them differently.
RAISED = ('attack', 'armour', 'life', 'magic', 'all', 'random', 'energy')
LOWERED = ('attack', 'armour', 'magic', 'energy')
DRAINED = ('attack', 'armour', 'life', 'magic', 'energy', 'random')
SWAPPED = DRAINED[:5]
DUELLED = (*SWAPPED, 'cost')
GRANTED = ('attack', 'armour', 'life', None, 'magic')
COUNTED = {'attack': 7, 'armour': 8, 'life': 9, 'energy': 10}
WINS = ('higher', 'lower', 'higher or equal', 'lower or equal', 'equal')

# A "wait" row waits for a moment of the turn or for an event. "it" and "your" refer to the card with this skill.
MOMENTS = {'the battle starts': 10, 'any turn starts': 1, 'your turn starts': 6, 'your turn ends': 8}
EVENTS = {
    'it dies': 1, 'its skill kills': 2, 'it kills': 3, 'any card dies': 4, 'fourth match': 5, 'a card is charged': 6,
    'a card gains energy': 7, 'an enemy dies': 9, 'a friend dies': 10, 'blue surge': 11, 'it hits a new enemy': 12,
    'it dies, secondly': 14, 'an Elf friend dies': 15, 'your turn: a card is charged': 16, 'your turn: a card gains energy': 17,
    'red surge': 19, 'green surge': 20, 'brown surge': 21, 'yellow surge': 22, 'purple surge': 23,
}


class Slip(Exception):
    """A mistake in a row. If the row has a member that it cannot have, `unknown` is that member."""

    def __init__(self, said, unknown=None):
        super().__init__(said)
        self.unknown = unknown


def known(name, names, what):
    """Returns the number of a name. Raises a Slip if the name is missing or not in the list."""
    if name is None:
        raise Slip(f'nothing says which {what}')
    if name not in names:
        raise Slip(f'no {what} "{name}"')
    return names[name] if isinstance(names, dict) else names.index(name)


class Row:
    """Translates one row from words into values. Each kind of row has a method `write_...`, which takes the words that it knows."""

    def __init__(self, words, places, previous):
        self.words, self.places, self.previous = dict(words), places, previous
        # values() puts these together to the finished row.
        self.select, self.kind, self.pick, self.share = [ANY] * 10, Kind.CAST, 0, 0
        self.logic, self.numbers = [-1] * 4, ['0', '0']
        if 'do' not in words:
            raise Slip('a row without "do"')
        self.does = self.take('do')
        known(self.does, tuple(LOGICS), 'such thing to do as')

    def take(self, name, default=None):
        """Returns a member and removes it, so that only unknown members are left in the end."""
        return self.words.pop(name, default)

    def values(self):
        getattr(self, 'write_' + re.sub(r'\W', '_', self.does))()
        if self.words:
            unknown = next(iter(self.words))
            raise Slip(f'"{self.does}" knows no "{unknown}"', unknown)
        return [*self.select, self.kind, self.pick, LOGICS[self.does].number, *self.logic, *self.numbers, self.share]

    # --- Members that several kinds of rows have

    def amount(self, **more):
        """Reads "amount". If it is missing, the amount comes from a "count" row."""
        said = self.take('amount')
        if said is not None:
            self.numbers[0] = self.number(said, **more)

    def number(self, said, everything=False):
        """Checks an amount such as "6", "6m" (6 plus the caster's magic) or, if `everything` is set, "all"."""
        if everything and said == 'all':
            return '-1'
        if not re.fullmatch(r'[1-9]\d*m?|m', str(said)):
            raise Slip(f'an amount of "{said}"')
        return str(said)

    def second(self, number):
        """Sets the second number, unless it already contains how many random cards to choose."""
        if self.numbers[1] != '0':
            raise Slip(f'cannot combine random cards with "{number}"')
        self.numbers[1] = number

    def value(self, names):
        return known(self.take('value'), names, 'value')

    def skill(self, member='then'):
        return self.numbered(self.take(member), 'skill')

    def numbered(self, name, kind):
        """Returns the number in an id such as "6_skill"."""
        if name is None:
            raise Slip(f'nothing says which {kind}')
        if not re.fullmatch(rf'\d+_{kind}', str(name)):
            raise Slip(f'no {kind} "{name}"')
        return name.split('_')[0]

    def to(self):
        """Reads the target cards from "to" and "only"."""
        said, only = self.take('to'), self.take('only')
        if said is None:
            raise Slip(f'"{self.does}" without "to"')
        if said == 'the same':
            if not self.previous or self.previous.select[CHOICE] < 0:
                raise Slip('"the same" needs an earlier row that chooses cards')
            self.select, self.pick, self.numbers[1] = self.previous.select, self.previous.pick, self.previous.numbers[1]
            self.previous.share = 1
            return
        if said == 'caster':
            self.select[:2] = Side.FRIEND, Choice.CASTER
        elif said == 'neighbours':
            self.select[:2] = Side.FRIEND, Choice.NEIGHBOURS
        elif said == 'random enemies' and self.does == 'bolts':
            self.select[:2] = Side.ENEMY, Choice.RANDOM_WITH_REPEATS
        elif found := re.fullmatch(r'(a|[1-4]) random (other )?(\w+)', str(said)):
            self.choose(Choice.RANDOM, found[3], found[2])
            self.numbers[1] = found[1].replace('a', '1')
        elif found := re.fullmatch(r'(every|picked|first|last|weakest|strongest) (other )?(\w+)( and its neighbours| and a random one)?',
                                   str(said)):
            choice = CHOICES[found[1]]
            if found[4] and choice != Choice.PICKED:
                raise Slip(f'no target "{said}"')
            self.pick = int(choice == Choice.PICKED)
            if found[4]:
                choice = Choice.PICKED_AND_NEIGHBOURS if 'neighbours' in found[4] else Choice.PICKED_AND_RANDOM
            self.choose(choice, found[3], found[2])
        else:
            raise Slip(f'no target "{said}"')
        for name in [only] if isinstance(only, str) else only or []:
            kind, place = known(name, self.places, 'kind of card')
            if kind not in FILTERS:
                raise Slip(f'"to" cannot be limited to "{name}"')
            self.select[FILTERS[kind]] = place

    def choose(self, choice, side, other):
        self.select[:2] = known(PLURALS.get(side, side), SIDES, 'target'), choice
        if other:
            self.select[SPARES_CASTER] = 0

    def gems(self):
        """Reads "gems". Returns a colour, or one of the codes in Gems, and whether all, the picked or random gems of it are meant."""
        said = str(self.take('gems'))
        if found := re.fullmatch(r'all (\w+)', said):
            return known(found[1], COLOURS, 'colour'), Gems.ALL
        if found := re.fullmatch(r'([1-9]\d*) (\w+)', said):
            self.numbers[0] = found[1]
            return Gems.OPEN_COLOUR if found[2] == 'random' else known(found[2], COLOURS, 'colour'), Gems.RANDOM
        self.pick = 1
        if found := re.fullmatch(r'the picked (?:(\w+) )?gem', said):
            return known(found[1], COLOURS, 'colour') if found[1] else Gems.OPEN_COLOUR, Gems.PICKED
        return known(said, {'the picked row': Gems.PICKED_ROW, 'the picked column': Gems.PICKED_COLUMN,
                            'the picked row and column': Gems.PICKED_ROW_AND_COLUMN, 'the colour of the picked gem': Gems.OPEN_COLOUR,
                            'the colour of the picked card': Gems.COLOUR_OF_PICKED_CARD}, 'gems'), Gems.ALL

    # --- Damage and healing

    def write_damage(self, kind=Damage.NORMAL):
        self.to()
        style, others = Damage.FIXED, self.take('others')
        if found := re.fullmatch(r'([1-9]\d*) to ([1-9]\d*)', str(self.words.get('amount'))):
            self.take('amount')
            self.numbers[0], style = found[1], Damage.BETWEEN
            self.second(found[2])
            if int(found[1]) >= int(found[2]):
                raise Slip(f'an amount of "{found[0]}"')
        self.amount()
        if others is not None:
            self.second(self.number(others))
            style = Damage.LESS_FOR_OTHERS
        self.logic = [kind, -1, style, -1]

    def write_true_damage(self):
        self.write_damage(Damage.TRUE)

    def write_break_armour(self):
        self.write_damage(Damage.ARMOUR_ONLY)

    def write_bolts(self):
        self.to()
        self.amount()
        if self.select[CHOICE] != Choice.RANDOM_WITH_REPEATS:
            raise Slip('"bolts" needs "to": "random enemies"')
        self.logic = [Damage.NORMAL, -1, Damage.BOLTS, -1]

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
            if self.pick or (how == Gems.RANDOM) != (colour == Gems.OPEN_COLOUR):
                raise Slip('"the colour of the picked card" only works with "gems" such as "all red" or "10 random"')
            self.select[SIDE], self.pick = Gems.OPEN_COLOUR, 1
            self.logic = [colour, Gems.OPEN_COLOUR, Gems.ALL, -1] if how == Gems.ALL else [-1, Gems.OPEN_COLOUR, Gems.PICKED, -1]
        else:
            if (colour == Gems.OPEN_COLOUR and how == Gems.RANDOM) or colour > Gems.OPEN_COLOUR:
                raise Slip('"recolour" cannot recolour these gems; use "scatter" for random ones')
            self.logic = [colour, known(into, COLOURS, 'colour'), how, -1]

    def write_scatter(self):
        self.amount()
        if 'to' in self.words:
            self.to()
            if not self.pick:
                raise Slip('"scatter" can only have "to" for a picked card')
        into = self.take('into')
        self.logic[1] = Gems.OPEN_COLOUR if into == 'the colour of the picked card' else known(into, COLOURS, 'colour')
        if self.logic[1] == Gems.OPEN_COLOUR and not self.pick:
            raise Slip('"the colour of the picked card" needs "to" with a picked card')

    def write_clear(self):
        self.logic[:2] = self.gems()
        if self.pick and self.logic[:2] == [Gems.OPEN_COLOUR, Gems.ALL]:
            raise Slip('only "recolour" can have "the colour of the picked gem"')

    def write_blow_up(self):
        self.write_clear()
        if self.pick:
            if self.logic[0] not in (Gems.OPEN_COLOUR, Gems.COLOUR_OF_PICKED_CARD):
                raise Slip('"blow up" can only have "the picked gem" or "the colour of the picked card" as picked gems')
            self.logic[1] = Gems.ALL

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
        cards = ('caster', 'caster and picked card', 'picked card')
        between = known(self.take('to'), cards, 'target')
        if cards[between] == 'caster':
            self.select[:2] = Side.FRIEND, Choice.CASTER
        first = self.value(SWAPPED)
        self.logic = [first, known(self.take('with'), SWAPPED, 'value'), between, -1]

    def write_bonus(self):
        self.kind = Kind.PASSIVE
        self.amount()
        self.logic[3] = self.value(GRANTED)
        if (only := self.take('only')) is not None:
            kind, place = known(only, self.places, 'kind of card')
            self.select[:2], self.share = (Side.FRIEND, Choice.EVERY), 1
            self.logic[1:3] = known(kind, {'colour': 2, 'city': 3, 'race': 4, 'legend': 5}, 'bonus for a'), place

    # --- Numbers for the other rows

    def write_count(self):
        what, each = str(self.take('what')), self.take('every', 1)
        if not isinstance(each, int) or each < 1:
            raise Slip(f'counts every {each}')
        self.numbers = [str(each), self.number(self.take('gives', 1))]
        if what == 'gems recoloured':
            mode, value = Count.GEMS_RECOLOURED, -1
        elif found := re.fullmatch(r'(\w+) gems (cleared|blown up|on the board)', what):
            mode = {'cleared': Count.GEMS_CLEARED, 'blown up': Count.GEMS_BLOWN_UP, 'on the board': Count.GEMS_ON_BOARD}[found[2]]
            value = known(found[1], COLOURS, 'colour')
        elif found := re.fullmatch(r"(its|the enemies'|the target's) (\w+)", what):
            mode = {'its': Count.VALUE_OF_CASTER, "the enemies'": Count.VALUE_OF_ENEMIES, "the target's": Count.VALUE_OF_TARGET}[found[1]]
            value = known(found[2], COUNTED, 'value')
        else:
            raise Slip(f'cannot count "{what}"')
        target = self.take('for')
        known(target, tuple(LOGICS), 'row to count for')
        if mode == Count.VALUE_OF_TARGET:
            self.to()
            if target not in ('damage', 'true damage', 'break armour'):
                raise Slip(f'cannot count "the target\'s" values for "{target}", only for damage')
        if (mode, value) == (Count.GEMS_CLEARED, COLOURS.index('attack')):
            raise Slip('cannot count the attack gems that are cleared')
        self.logic = [LOGICS[target].number, mode, value, -1]

    def write_change_amounts(self):
        kind, place = self.asked(str(self.take('only')))
        target = known(self.take('of'), AMOUNTS, 'kind of amounts')
        times, plus = self.take('times'), self.take('plus')
        if (times is None) == (plus is None):
            raise Slip('needs either "times" or "plus"')
        self.numbers[0] = self.number(plus if times is None else times)
        self.logic = [kind, place, int(times is None), target]

    def asked(self, said):
        """Returns for which cards "change amounts" works: a code for the kind of condition, and its value."""
        if found := re.fullmatch(r'(life|armour|attack) up to (\d+)', said):
            return 5 + ('life', 'armour', 'attack').index(found[1]), int(found[2])
        kind, place = known(said, self.places, 'kind of card')
        return known(kind, ('colour', 'status', 'city', 'race', 'legend'), 'amount by'), place

    # --- Other skills and other cards

    def write_wait(self):
        self.kind = Kind.WAITING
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
            raise Slip('"of" needs two to four skills')
        self.logic[:len(skills)] = skills

    def write_change_places(self):
        self.to()
        other = self.take('with')
        self.logic[:2] = -1 if other is None else known(other, {'caster': 8}, 'card to change with'), self.take('after', 1)


def kinds_of_cards(language, cities):
    """Returns all words that name a kind of card, such as "red" or "Elf", each with what it describes and its number in that list."""
    lists = {'race': language['race_name'], 'colour': COLOURS[:6], 'city': [city['name'] for city in cities.values()],
             'status': STATUSES, 'weapon': language['attack_types']}
    found = {name: (kind, place) for kind, names in lists.items() for place, name in enumerate(names)}
    del found[STATUSES[CURSED]]
    return {**found, 'legend': ('legend', 1)}


def in_turn(row):
    """Returns a sort key that puts finished rows in the order in which they run."""
    number = row[LOGIC]
    late = {logic.number: logic.late for logic in LOGICS.values()}.get(number, 0)
    if number == LOGICS['raise'].number and row[VALUE_2] == 1:
        late = 3
    return (late, 0 if late else number, 0 if late else -row[HAS_PICK])


def written(skill, places):
    """Returns the rows of a skill as lists of values.

    A skill without a description is started by other skills. It is passive, so that it runs without an animation, unless it hurts.
    """
    rows, previous = [], None
    for words in skill['rows']:
        row = Row(words, places, previous)
        rows.append((row, row.values()))
        previous = row
    rows = [[*values[:-1], row.share] for row, values in rows]
    check(skill, rows)
    if 'description' not in skill:
        hurts = any(row[LOGIC] in HURTING for row in rows)
        for row in rows:
            row[KIND] = Kind.CAST if hurts else Kind.PASSIVE
    return rows


def is_raised(row):
    """Whether the game adds the result of a "count" row to the amount of this row."""
    if row[LOGIC] in CLEARING:
        return row[VALUE_2] == Gems.RANDOM
    if row[LOGIC] == LOGICS['recolour'].number:
        return row[VALUE_2] == Gems.OPEN_COLOUR and row[VALUE_3] == Gems.PICKED
    return row[LOGIC] in {LOGICS[name].number for name in ('damage', 'scatter', 'raise', 'lower', 'drain')}


def picked_for(row):
    """Returns what the player picks for a row: 'gem', or a pair: the side of the card, and whether the caster cannot be picked."""
    if row[LOGIC] == LOGICS['scatter'].number and row[VALUE_2] == Gems.OPEN_COLOUR:
        return Side.BOTH, False
    if row[LOGIC] == LOGICS['recolour'].number and row[SIDE] == Gems.OPEN_COLOUR:
        return Side.BOTH, False
    if row[LOGIC] in (LOGICS['recolour'].number, *CLEARING):
        return 'gem' if row[VALUE_1] != Gems.COLOUR_OF_PICKED_CARD else (Side.BOTH, False)
    return row[SIDE], row[SPARES_CASTER] != -1 or row[LOGIC] == LOGICS['devour'].number


def charges_caster(row):
    """Whether a row can give the caster new energy."""
    energy, reaches_caster = SWAPPED.index('energy'), row[SIDE] != Side.ENEMY and row[SPARES_CASTER] == -1
    return (row[LOGIC] == LOGICS['raise'].number and row[VALUE_1] == RAISED.index('energy') and reaches_caster
            or row[LOGIC] == LOGICS['drain'].number and row[VALUE_1] == energy
            or row[LOGIC] == LOGICS['swap values'].number and energy in (row[VALUE_1], row[VALUE_2]))


def check(skill, rows):
    """Raises a Slip if the rows of a skill do not fit together."""
    if not 1 <= len(rows) <= 6:
        raise Slip('needs one to six rows')
    numbers = {row[LOGIC] for row in rows}
    for name in ('count', 'change amounts'):
        if sum(row[LOGIC] == LOGICS[name].number for row in rows) > 1:
            raise Slip(f'two rows "{name}", but the game would only use one of them')
    counted = {row[VALUE_1] for row in rows if row[LOGIC] == LOGICS['count'].number}
    amounts = {LOGICS[name].number for name in ('damage', 'scatter', 'heal', 'raise', 'lower', 'drain', 'bonus')}
    for row in rows:
        if row[LOGIC] in amounts and row[NUMBER_1] == '0' and row[LOGIC] not in counted:
            raise Slip('a row without "amount"')
    if not counted <= {row[LOGIC] for row in rows if is_raised(row)}:
        raise Slip('counts for something that no row does, or that no count changes')
    if any(row[LOGIC] == LOGICS['count'].number and row[VALUE_2] in NEEDED_FOR_COUNTING and not numbers & NEEDED_FOR_COUNTING[row[VALUE_2]] for row in rows):
        raise Slip('counts gems that no row touches')
    changed = {LOGICS[AMOUNTS[row[VALUE_4]]].number for row in rows if row[LOGIC] == LOGICS['change amounts'].number}
    if not changed <= numbers:
        raise Slip('changes amounts, but no row has such amounts')
    if LOGICS['keep the turn'].number in numbers and any(map(charges_caster, rows)):
        raise Slip('who keeps the turn and charges himself casts for ever')
    for name in ('duel', 'change places'):
        for row in rows:
            is_for_one_card = row[CHOICE] in ONE_OTHER_CARD or (row[CHOICE], row[NUMBER_2]) == (Choice.RANDOM, '1')
            if row[LOGIC] == LOGICS[name].number and not is_for_one_card and row[VALUE_1] != -1:
                raise Slip(f'"{name}" is for one other card')
    if any(row[LOGIC] == LOGICS['change places'].number and row[SIDE] == Side.BOTH and row[VALUE_1] == -1 for row in rows):
        raise Slip('"change places" cannot shuffle cards of both sides')
    showing = {logic.number for logic in LOGICS.values() if logic.chooses or logic.shows}
    if any(row[HAS_PICK] and row[LOGIC] not in showing for row in rows):
        raise Slip('a row asks for a pick and shows nothing to pick from')
    if len({picked_for(row) for row in rows if row[HAS_PICK]}) > 1:
        raise Slip('what is picked first serves all rows: they must ask for the same')
    swaps = [in_turn(row) for row in rows if row[LOGIC] == LOGICS['swap values'].number and row[VALUE_3]]
    picks = [in_turn(row) for row in rows if row[HAS_PICK] and picked_for(row) != 'gem']
    if swaps and not picks:
        raise Slip('nobody is picked to swap with')
    if swaps and min(swaps) < min(picks):
        raise Slip('nobody is picked yet when values are swapped: a row that runs earlier has to ask')
    if any(row[SHARES_TARGETS] for row in rows if row[LOGIC] != LOGICS['bonus'].number):
        choosing = [row for row in sorted(rows, key=in_turn) if row[LOGIC] in CHOOSING and row[:2] != [Side.FRIEND, Choice.CASTER]]
        if choosing and not choosing[0][19] or any(row[:2] != choosing[0][:2] for row in choosing):
            raise Slip('if a row uses "the same", all rows that choose cards must choose the same')
    for number in re.findall(r'(\d+)#', skill.get('description', '')):
        if not any(f'{number}m' in row[NUMBER_1:NUMBER_2 + 1] for row in rows):
            raise Slip(f'its text promises {number}#, no row has "{number}m"')


CHOOSING = {logic.number for logic in LOGICS.values() if logic.chooses}


def build(source, places):
    """Returns the table that the game reads, and the mistakes in the source."""
    table, faults = {}, []
    for key, skill in source.items():
        try:
            table[key] = {'description': skill.get('description', ''), 'parms': written(skill, places)}
        except Slip as slip:
            faults.append(f'skill_config/{key}: {slip}')
    return table, faults
