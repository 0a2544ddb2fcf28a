"""Simulates a player on the real server. tools/heroes, tools/journey and tools/month use this to measure the game's balance.

The player thinks for two seconds before each move, claims every reward, chooses the heroes that win most often and saves hero
souls for four of them. The game itself (`pelmix-soak --stage`) fights all battles.
"""
import hashlib
import json
import os
import random
import subprocess
import tempfile
import urllib.parse
import urllib.request
from collections import Counter
from contextlib import contextmanager
from itertools import count

ROOT = os.path.dirname(os.path.dirname(os.path.abspath(__file__)))
MONDAY = 1_699_833_600  # the start of the first day, at midnight UTC
DAY, HOUR, MINUTE = 24 * 3600, 3600, 60
PURSES = {'coin': 'gold', 'heroSoul': 'souls', 'diamond': 'diamonds'}
SECONDS_AROUND_BATTLE = 40   # for the story before it, the choice of the team and the result
LESSONS = ('-7', '-6', '-5')    # the numbers of their stages
LESSON_TIME = 2 * MINUTE
FEATURES = {'open_task_lv': 'tasks', 'open_charactor_lv': 'elements'}
DUEL_LEVEL = 8          # the level of the heroes in measure_heroes
WIN_RATE_PER_LEVEL = 0.015     # a team wins this much more often if one hero has one level more
MOST_TOKENS = 100       # the player does not save for goods that cost more
CLOSED, OPEN, PASSED = range(3)  # the status of cities and challenge rooms
WITHOUT_PROXY = urllib.request.build_opener(urllib.request.ProxyHandler({}))


def read_tables(folder):
    tables = {}
    for name in os.listdir(folder):
        with open(os.path.join(folder, name), encoding='utf-8') as file:
            tables[name.removesuffix('.json')] = json.load(file)
    return tables


class Server:
    def __init__(self, program, tables, data):
        self.process = subprocess.Popen(
            [program, '--test', '--port', '0', '--chat-port', '0', '--tables', tables, '--data', data,
             '--with-parent', str(os.getpid())], stdout=subprocess.PIPE, text=True, env={**os.environ, 'TZ': 'UTC'})
        self.port = json.loads(self.process.stdout.readline())['http']

    def post(self, path, body):
        request = urllib.request.Request(f'http://127.0.0.1:{self.port}/{path}', body.encode())
        with WITHOUT_PROXY.open(request) as reply:
            return json.load(reply)

    def control(self, command, **members):
        """Sends a command that the server only accepts with --test."""
        return self.post('test/' + command, json.dumps(members))


@contextmanager
def serve(build, seed):
    with tempfile.TemporaryDirectory() as data:
        server = Server(os.path.join(build, 'pelmix-server'), os.path.join(build, 'pack/tables'), data)
        server.control('random', seed=seed)
        yield server
        server.process.terminate()
        server.process.wait()


class Trial:
    """Fights battles with the game itself. Each call uses new random numbers."""

    def __init__(self, build):
        self.soak, self.seeds = os.path.join(build, 'pelmix-soak'), count(1, 1000)

    def fight(self, user, battles=1, careless=False, **place):
        """Returns the summary of `pelmix-soak --stage`. `place` is a stage, a challenge room or an `enemy`."""
        with tempfile.NamedTemporaryFile('w', suffix='.json') as file:
            json.dump({**place, 'user_info': user}, file)
            file.flush()
            run = subprocess.run([self.soak, '--stage', file.name, '--battles', str(battles), '--seed', str(next(self.seeds)),
                                  *['--careless'] * careless], stdout=subprocess.PIPE, text=True, check=False)
        return json.loads(run.stdout)

    def duel(self, own, other, level, battles, favour):
        """Returns the share of battles that four heroes win against four others of the same level and favour."""
        enemy = {'team': other, 'card_lv': [level] * 4, 'card_favor': [favour] * 4}
        return self.fight(somebody(own, level, favour), battles, enemy=enemy)['won'] / battles


def somebody(team, level, favour, elements=0):
    """Returns the part of a login reply that describes a player with these heroes."""
    cards = [{'id': card, 'exp': 0, 'favor': favour, 'lv': level, 'num': 1, 'is_new': False} for card in team]
    return {'cards': cards, 'teams': [[team, '0']], 'cur_team_index': 0, 'newbie_step': 8, 'lv': 1,
            **{f'nature_{colour}': elements for colour in range(6)}}


def heroes_of(tables):
    """Returns the cards that players can own."""
    return {card['id']: card for card in tables['card_config'] if card['quality'] <= 4}


def measure_heroes(tables, trial, duels=400, battles=4, favour=1):
    """Returns for each hero how often random teams with this hero win."""
    chance, won, fought = random.Random(1), Counter(), Counter()
    heroes = list(heroes_of(tables))
    for _ in range(duels):
        eight = chance.sample(heroes, 8)
        share = trial.duel(eight[:4], eight[4:], DUEL_LEVEL, battles, favour)
        fought.update(eight)
        won.update({**dict.fromkeys(eight[:4], share), **dict.fromkeys(eight[4:], 1 - share)})
    return {hero: won[hero] / max(1, fought[hero]) for hero in heroes}


class Player:
    """Plays day by day. The server refuses requests that are not possible at the moment, so the player simply tries them."""

    def __init__(self, server, tables, trial, win_rates, hours, minutes):
        """`win_rates` is the result of measure_heroes. The player plays every day at these hours, for this many minutes in total."""
        self.server, self.tables, self.trial, self.win_rates = server, tables, trial, win_rates
        self.hours, self.seconds_per_visit = hours, minutes * MINUTE / len(hours)
        self.uid, self.tables_from, self.time = '', 0, 0
        self.chance = random.Random(minutes)
        self.day, self.team, self.beaten = 0, [], None
        self.known, self.diary = set(), []
        self.stages = {}         # the result of the first try of each stage
        self.modes = {}          # the sums of costs and rewards for each kind of battle
        self.turns = count()
        self.start_visit(hours[0])
        server.control('player', uid=self.uid, set={'name': f'Player {minutes}'})

    def ask(self, path, **members):
        self.time += 1
        text = json.dumps({'uid': self.uid, 'timestamp': self.time, **members})
        signature = hashlib.md5((text + 'lantern-salt').encode()).hexdigest()[:10]
        reply = self.server.post('api/' + path, f'data={urllib.parse.quote(text)}&captcha={signature}')
        return None if 'error_code' in reply else reply['data']

    def log_in(self):
        data = self.ask('login/login', last_update_time=self.tables_from, openid='', token='', platform='',
                        client_version='1.0.11', arena='iOS_Asia')
        self.uid, self.tables_from = data['user_info']['uid'], data['last_update_time']
        return data['user_info']

    @property
    def state(self):
        return self.server.control('player', uid=self.uid)

    def name(self, card):
        return next(row['name'] for row in self.tables['card_config'] if row['id'] == card)

    def cities(self, status):
        return [city for city, of in sorted(self.state['cities'].items()) if of['status'] == status]

    # --- Time and news

    def start_visit(self, hour):
        self.began = self.now = MONDAY + self.day * DAY + hour * HOUR
        self.server.control('clock', set=self.now)
        self.log_in()

    def spend(self, seconds):
        self.now += round(seconds)
        self.server.control('clock', set=self.now)

    @property
    def minute(self):
        return (self.now - self.began) / MINUTE

    def note(self, deed, began, met=()):
        """Adds an entry to the diary, with everything that is new to the player. `met` was new at the start of the deed, the rest
        at its end."""
        state, common = self.state, self.tables['common_config']
        won = [*(('hero', self.name(card)) for card, of in state['cards'].items() if of['num'] > 0),
               *(('mode', feature) for level, feature in FEATURES.items() if state['lv'] >= common[level]),
               *(('city', f"{self.tables['city_config'][city]['name']} is free") for city in self.cities(PASSED)),
               *(('skill', f"{self.name(card)}'s skill {skill}") for card in self.team
                 for skill in range(1, state['cards'][card]['favor'] + 1))]
        news = []
        for moment, seen in ((began, met), (self.minute, won)):
            new = [one for one in dict.fromkeys(seen) if one not in self.known]
            self.known.update(new)
            news += [(moment, one) for one in new]
        self.diary.append((self.day, began, deed, state['lv'], news))

    # --- A day

    def play_day(self):
        """Returns the income of the day and the player's record in the evening."""
        before, self.spent = self.state, Counter()
        for hour in self.hours:
            self.start_visit(hour)
            if not self.diary:
                self.learn()
            while self.now - self.began < self.seconds_per_visit:
                self.settle()
                if not (self.try_what_is_new() or self.go_on() or self.do_a_task() or self.fight_elsewhere()):
                    break
            self.settle()
        self.day += 1
        after = self.state
        return {purse: after[purse] - before[purse] + self.spent[purse] for purse in PURSES}, after

    def learn(self):
        self.known.update(('hero', self.name(card)) for card in self.state['cards'])
        for step, room in enumerate(LESSONS, 1):
            began = self.minute
            self.ask('dungeon/start', dungeon_type='conquer', city_id='0', room=room, team_index=0, buff_city='0',
                     new_team=['1_card', '', '', ''])
            self.spend(LESSON_TIME)
            self.ask('dungeon/end', dungeon_type='conquer', city_id='0', win=True)
            self.ask('charactor/set_newbie_step', step=step)
            self.note('a lesson', began, [('mode', f'lesson {step}')])
        self.choose_team()
        self.go_on()

    def settle(self):
        """Claims rewards, reads letters, opens packs and goes shopping."""
        heroes, began = len(self.state['cards']), self.minute
        letters = [('letter', f"a letter: {mail['title'].removeprefix(mail['sender'] + ': ')}") for mail in self.ask('mail/info')['mails']]
        self.take_gifts()
        rich = self.state
        self.go_shopping()
        poor = self.state
        self.spent.update({purse: rich[purse] - poor[purse] for purse in PURSES})
        if len(poor['cards']) > heroes or not self.known.issuperset(letters):
            self.spend(MINUTE / 2)
            self.note('opens packs and letters', began, letters)

    def take_gifts(self):
        self.ask('activity/get_sign_award')
        self.ask('activity/get_launchgift')
        self.ask('city/get_city_award')
        for index, chest in enumerate(self.state['chests']):
            if chest['status'] == 3 and chest['can_get_time'] <= self.now:
                self.ask('activity/open_timing_box', box_index=index)
            self.ask('activity/start_ladder_timing', box_index=index)
        for step in range(len(self.tables['server']['draws']['awards'])):
            self.ask('activity/get_gachaward', step=step)
        for task in self.ask('task/info')['tasks']:
            if task['completed']:
                self.ask('task/get_award', task_id=task['task_id'])
        for index, mail in enumerate(self.ask('mail/info')['mails']):
            if mail['award']:
                self.ask('mail/get_mail_award', mail_index=index)

    # --- Battles. Each function returns whether there was one.

    def try_what_is_new(self):
        return any(('mode', mode) not in self.known and self.fight_in(mode) for mode in self.WAYS)

    def do_a_task(self):
        """Fights for one of the daily tasks."""
        table = self.tables['server']['daily_tasks']['tasks']
        return any(not task['isDone'] and self.fight_in(self.TASKS.get(table[task['task']]['counts']))
                   for task in self.state['dailyTasks'])

    def go_on(self):
        """Fights the next stage of the story. After a defeat, the player waits for the next day or for a stronger team."""
        state = self.state
        strength = self.day, [state['cards'][card]['lv'] for card in self.team]
        for city in self.cities(OPEN):
            stage = state['cities'][city]['cur_conquer']
            row, began = self.tables['conquer_config'][city][str(stage)], self.minute
            if self.beaten == strength or not self.start_in_city(dungeon_type='conquer', city_id=city):
                return False
            met = self.try_stage(city, stage) if (city, stage) not in self.stages else self.trial.fight(
                self.log_in(), city=city, stage=stage)
            won = self.chance.random() < met['won'] / met['battles']
            self.beaten = None if won else strength
            self.end_in_city(won, 'conquer', city)
            self.spend(met['seconds'] + SECONDS_AROUND_BATTLE)
            self.tally('the cities', state, won, met)
            self.note(row['name'] + ('' if won else ' is lost'), began,
                      [('enemy', f'{self.name(enemy)} as an enemy') for enemy in row['_enemy']])
            return True
        return False

    def try_stage(self, city, stage):
        """Fights the stage ten times to measure the chance to win it."""
        self.stages[city, stage] = met = self.trial.fight(self.log_in(), 10, city=city, stage=stage)
        return met

    def fight_elsewhere(self):
        """Fights in the other modes, one after the other."""
        modes = list(self.WAYS)
        first = next(self.turns) % len(modes)
        return any(self.fight_in(mode) for mode in modes[first:] + modes[:first])

    def fight_in(self, mode):
        before, began = self.state, self.minute
        met = mode and self.WAYS[mode](self)
        if not met:
            return False
        self.spend(met['seconds'] + SECONDS_AROUND_BATTLE)
        self.tally(mode, before, met['won'] > 0, met)
        self.note(mode, began, [('mode', mode)])
        return True

    def tally(self, mode, before, won, met):
        """Adds the costs and rewards of a battle to the sums of its mode. Chests that are opened later do not count."""
        after = self.state
        self.modes.setdefault(mode, Counter()).update(
            battles=1, won=won, seconds=met['seconds'], stamina=max(0, before['stamina'] - after['stamina']),
            tokens=after['invade_jeton'] - before['invade_jeton'],
            **{name: after[purse] - before[purse] for purse, name in PURSES.items()})

    def start_in_city(self, **where):
        return self.ask('dungeon/start', team_index=0, buff_city='0', new_team=self.slots(), **where) is not None

    def end_in_city(self, won, kind, city, has_met_term=False):
        self.ask('dungeon/end', win=won, get_ext_award=has_met_term, dungeon_type=kind, city_id=city)

    def fight_in_a_room(self):
        for city in reversed(self.cities(PASSED)):
            rooms = self.state['cities'][city]['floors']['1']['rooms']
            for room in sorted(room for room, of in rooms.items() if of['status'] == OPEN):
                if self.start_in_city(dungeon_type='challenge', city_id=city, floor='1', room=room):
                    met = self.trial.fight(self.log_in(), city=city, floor='1', room=room)
                    self.end_in_city(met['won'] > 0, 'challenge', city, met['terms'] > 0)
                    self.ask('dungeon/get_challenge_floor_award', city_id=city, floor='1')
                    return met
        return None

    def fight_again(self):
        for city in self.cities(PASSED)[-1:]:
            stage = self.state['cities'][city]['cur_conquer'] - 1
            if self.start_in_city(dungeon_type='replay', city_id=city, floor=str(stage)):
                met = self.trial.fight(self.log_in(), city=city, stage=stage)
                self.end_in_city(met['won'] > 0, 'replay', city)
                return met
        return None

    def fight_on_ladder(self):
        reply = self.ask('pvp/start_botladder')
        if reply is None:
            return None
        met = self.trial.fight(self.log_in(), enemy=reply['enemy'])
        self.ask('pvp/end_ladder', get_city_jeton=1, win=met['won'] > 0, is_bot=True)
        return met

    def fight_in_war(self):
        self.ask('invade/find_opponent')
        reply = self.ask('invade/start_invade', team_index=0, buff_city='0', new_team=self.slots())
        if reply is None:
            return None
        met = self.trial.fight(self.log_in(), enemy=reply['enemy'])
        self.ask('invade/end_invade', win=met['won'] > 0)
        return met

    def fight_in_arena(self):
        """Drafts four heroes, each time the best of three, and fights with them."""
        run = self.ask('arena/check_arena', kind='pve')
        if run is None:
            return None
        for step in range(run['step'], 5):
            self.ask('arena/select_card', kind='pve', step=step, card_id=max(run['cards_pool'][step - 1], key=self.win_rates.get))
        team = self.ask('arena/check_arena', kind='pve')['selected_cards']
        reply = self.ask('arena/start_fight', new_team=team, team_index='0')
        if reply is None:
            return None
        common = self.tables['common_config']
        level, favour = common['arena_card_lv'], common['arena_card_favor']
        enemy = {**reply['enemy'], 'card_lv': [level] * 4, 'card_favor': [favour] * 4}
        met = self.trial.fight(somebody(team, level, favour), enemy=enemy)
        self.ask('arena/end_fight', win=met['won'] > 0)
        self.ask('arena/get_award', kind='pve')
        return met

    WAYS = {'the arena': fight_in_arena, 'a challenge room': fight_in_a_room, 'the ladder': fight_on_ladder,
            'the city war': fight_in_war, 'replaying an earlier stage': fight_again}
    TASKS = {'arena_won': 'the arena', 'room_won': 'a challenge room', 'duel_ended': 'the ladder'}

    # --- Shopping

    def go_shopping(self):
        self.open_packs()
        saved = self.open_city()
        self.choose_team()
        self.spend_tokens()
        while self.raise_a_hero():
            pass
        while self.allot_elements():
            pass
        while self.state['coin'] >= saved + self.tables['common_config']['gacha_coin'] and self.buy_pack('coin'):
            pass
        self.spend_diamonds()
        self.open_packs()

    def buy_pack(self, kind):
        return self.ask('gacha/buy_gacha_item', gacha_type=kind) is not None

    def open_packs(self):
        for kind in ('coin', 'diamond'):
            while self.ask('gacha/gacha', gacha_type=kind) is not None:
                pass

    def open_city(self):
        """Opens the next city once all open ones are conquered. Returns the gold that the player has to save for it."""
        free = self.cities(PASSED)
        if free and not self.state['capital_city']:
            self.ask('city/set_capital', city_id=free[0])
        if self.cities(OPEN) or not self.cities(CLOSED) or self.ask('city/open_city', city_id=self.cities(CLOSED)[0]) is not None:
            return 0
        return self.tables['common_config']['open_city_cost_coin'][len(free)]

    def ranking(self, state):
        """Returns the player's heroes, the strongest first."""
        cards = state['cards']
        return sorted((card for card in cards if cards[card]['num'] > 0),
                      key=lambda card: (-self.win_rates[card] - WIN_RATE_PER_LEVEL * cards[card]['lv'], card))

    def best_four(self, state):
        return self.ranking(state)[:4]

    def choose_team(self):
        self.team = self.best_four(self.state)
        self.ask('card/set_team', new_team=self.slots(), team_index=0, buff_city='0')

    def slots(self):
        return self.team + [''] * (4 - len(self.team))

    def raise_a_hero(self):
        """Levels up the weakest hero of the team, or saves souls for it. Other heroes get a level only if the whole team lacks copies."""
        state = self.state
        cards, heroes = state['cards'], heroes_of(self.tables)
        for card in [*sorted(self.team, key=lambda card: cards[card]['lv']), *self.ranking(state)]:
            copies = self.tables['cardup_config']['lvup_consume'][heroes[card]['lvup_consume_id']]['cardnum']
            level = cards[card]['lv']
            if level <= len(copies) and cards[card]['num'] > copies[level - 1]:
                return self.ask('card/upgrade', card_id=card, lv_num=1) is not None
        return False

    def allot_elements(self):
        """Spends a point on the colours of the team, evenly."""
        nature, heroes = self.state['nature'], heroes_of(self.tables)
        colours = {colour for card in self.team for colour in heroes[card]['type']}
        return self.ask('charactor/allot_nature', nature_type=str(min(colours, key=nature.__getitem__))) is not None

    def lacks(self, goods):
        """Returns whether the goods contain a hero that the player does not have."""
        cards = self.state['cards']
        return any(card not in cards or cards[card]['num'] == 0 for card, _ in goods['award'].get('card', []))

    def spend_tokens(self):
        """Buys missing heroes, then souls."""
        cities = self.tables['reputationshop_config']
        shops = [(cities[city], 'cost_city_jeton', 'shop/reputation_shopping', {'city_id': city}) for city in self.cities(PASSED)]
        for shop, price, path, where in (*shops, (self.tables['invadeshop_config'], 'cost_invade_jeton', 'shop/invade_shopping', {})):
            for key, goods in sorted(shop.items(), key=lambda item: item[1][price]):
                if goods[price] <= MOST_TOKENS and self.lacks(goods) and self.ask(path, index=key, **where) is None:
                    break
            else:
                souls = next(key for key, goods in shop.items() if 'heroSoul' in goods['award'])
                while self.ask(path, index=souls, **where) is not None:
                    pass

    def spend_diamonds(self):
        """Buys the goods that are only sold once. Then buys packs until the collection is complete, and souls after that."""
        shop = self.tables['server']['shop']
        for key, goods in shop['package'].items():
            if 'forever_limit_cnt' in goods:
                self.shop('package', key)
        is_complete = all(self.state['cards'].get(card, {'num': 0})['num'] for card in heroes_of(self.tables))
        souls = next(key for key, goods in shop['item'].items() if 'heroSoul' in goods['award'])
        while self.shop('item', souls) if is_complete else self.buy_pack('diamond'):
            pass

    def shop(self, kind, key):
        return self.ask('shop/shopping', shop_type=kind, index=key, payway='', orderid='') is not None
