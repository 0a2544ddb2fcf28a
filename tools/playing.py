"""A player of the real server, for tools that measure what the tables bring him."""
import hashlib
import json
import os
import subprocess
import urllib.parse
import urllib.request
from collections import Counter

ROOT = os.path.dirname(os.path.dirname(os.path.abspath(__file__)))
MONDAY = 1_699_833_600  # a midnight
DAY, HOUR = 24 * 3600, 3600
PURSES = {'coin': 'gold', 'heroSoul': 'souls', 'diamond': 'diamonds'}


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
        with urllib.request.urlopen(request) as reply:
            return json.load(reply)

    def control(self, what, **wish):
        return self.post('test/' + what, json.dumps(wish))


class Player:
    """Somebody with a plan. `refused` wishes cost nothing, so he simply tries."""

    def __init__(self, server, tables, battles):
        self.server, self.tables, self.battles = server, tables, battles
        self.uid, self.tables_from, self.time, self.fought = '', 0, 0, 0
        self.bought = Counter()
        self.log_in()
        server.control('player', uid=self.uid, set={'newbie_step': 8, 'name': f'Player of {battles}'})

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

    def own(self, purse):
        return self.state[purse]

    # --- A day

    def play_day(self, day):
        """What he earned, what he bought, and how he stands in the evening."""
        before = self.state
        spent, self.bought = Counter(), Counter()
        for hour in (8, 20):
            self.now = MONDAY + day * DAY + hour * HOUR
            self.server.control('clock', set=self.now)
            self.log_in()
            self.take_gifts()
            for _ in range(self.battles // 2):
                self.fight()
            self.take_gifts()
            rich = self.state
            self.go_shopping()
            poor = self.state
            spent.update({purse: rich[purse] - poor[purse] for purse in PURSES})
        return {purse: poor[purse] - before[purse] + spent[purse] for purse in PURSES}, poor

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

    def fight(self):
        self.fought += 1
        won = self.fought % 4 != 0
        ways = [self.fight_on_ladder] if self.fought % 5 == 0 else []
        any(way(won) for way in ways + [self.conquer, self.fight_in_a_room, self.fight_again])

    # Each says whether there was such a battle.

    def meet(self, won, **where):
        if self.ask('dungeon/start', team_index=0, buff_city='0', new_team=self.state['teams'][0]['cards'], **where) is None:
            return False
        where.pop('floor', None), where.pop('room', None)
        self.ask('dungeon/end', win=won, get_ext_award=won, **where)
        return True

    def fight_on_ladder(self, won):
        if self.ask('pvp/start_botladder') is None:
            return False
        self.ask('pvp/end_ladder', get_city_jeton=0, win=won, is_bot=True)
        return True

    def fight_in_arena(self, won):
        """With four cards that he drafts, the first of each three."""
        run = self.ask('arena/check_arena', kind='pve')
        if run is None:
            return False
        for step in range(run['step'], 5):
            card = run['cards_pool'][step - 1][0]
            self.ask('arena/select_card', kind='pve', step=step, card_id=card)
        team = self.ask('arena/check_arena', kind='pve')['selected_cards']
        if self.ask('arena/start_fight', new_team=team, team_index='0') is None:
            return False
        self.ask('arena/end_fight', win=won)
        return True

    def fight_in_war(self, won):
        self.ask('invade/find_opponent')
        if self.ask('invade/start_invade', team_index=0, buff_city='0', new_team=self.state['teams'][0]['cards']) is None:
            return False
        self.ask('invade/end_invade', win=won)
        return True

    def conquer(self, won):
        return any(self.meet(won, dungeon_type='conquer', city_id=city) for city in self.cities(1))

    def fight_in_a_room(self, won):
        for city in reversed(self.cities(2)):
            rooms = self.state['cities'][city]['floors']['1']['rooms']
            for room, of in sorted(rooms.items()):
                if of['status'] == 1 and self.meet(won, dungeon_type='challenge', city_id=city, floor='1', room=room):
                    self.ask('dungeon/get_challenge_floor_award', city_id=city, floor='1')
                    return True
        return False

    def fight_again(self, won):
        for city in self.cities(2)[-1:]:
            last = str(self.state['cities'][city]['cur_conquer'] - 1)
            return self.meet(won, dungeon_type='replay', city_id=city, floor=last)
        return False

    def cities(self, status):
        return [city for city, of in sorted(self.state['cities'].items()) if of['status'] == status]

    # --- Shopping

    def go_shopping(self):
        self.open_packs()
        saved = self.open_city()
        self.choose_team()
        while self.raise_a_card():
            self.bought['levels'] += 1
        while self.state['coin'] >= saved + self.tables['common_config']['gacha_coin'] and self.buy_pack('coin'):
            pass
        while self.buy_pack('diamond'):
            pass
        self.open_packs()

    def buy_pack(self, kind):
        if self.ask('gacha/buy_gacha_item', gacha_type=kind) is None:
            return False
        self.bought['gold packs' if kind == 'coin' else 'diamond packs'] += 1
        return True

    def open_packs(self):
        for kind in ('coin', 'diamond'):
            while self.ask('gacha/gacha', gacha_type=kind) is not None:
                pass

    def open_city(self):
        """Gold to keep for the next city, once his level would let him in."""
        state = self.state
        for city, of in sorted(state['cities'].items()):
            if of['status'] == 2 and not state['capital_city']:
                self.ask('city/set_capital', city_id=city)
            if of['status'] != 0 or state['lv'] < self.tables['city_config'][city]['need_ulv']:
                continue
            if self.ask('city/open_city', city_id=city) is None:
                opened = sum(of['status'] != 0 for of in state['cities'].values())
                return self.tables['common_config']['open_city_cost_coin'][opened]
            self.bought['cities'] += 1
        return 0

    def choose_team(self):
        cards = self.state['cards']
        best = sorted((card for card in cards if cards[card]['num'] > 0),
                      key=lambda card: (-cards[card]['lv'] - 2 * self.quality(card), card))[:4]
        self.ask('card/set_team', new_team=best + [''] * (4 - len(best)), team_index=0, buff_city='0')
        self.team = best

    def quality(self, card):
        return next(row['quality'] for row in self.tables['card_config'] if row['id'] == card)

    def raise_a_card(self):
        """The lowest of the team first, then whoever else can be raised."""
        cards = self.state['cards']
        order = sorted(cards, key=lambda card: (card not in self.team, cards[card]['lv'], card))
        return any(self.ask('card/upgrade', card_id=card, lv_num=1) is not None for card in order)
