"""Describes what the sources of the tables may contain, and finds the places that differ.

A form describes a value:

    int, str ...                a value of this type
    a pattern, range or value   a matching text, a number in the range, or exactly this value
    (form, form ...)            a value that matches one of these forms
    [form]                      a list of one or more values that match the form
    [form, ...]                 a list of any length, also an empty one
    [form, form]                a list with exactly these values
    {"member": form}            a record with this member; "member?" may be missing, and a pattern stands for all matching names
"""
import json
import re

# Texts that refer to a card, a skill, an item or a picture.
NAMED = {'card': re.compile(r'\d+_card'), 'skill': re.compile(r'\d+_skill'), 'item': re.compile(r'\w+_item'),
         'picture': re.compile(r'.+\.(png|jpg)')}
CARD_ID, SKILL_ID, ITEM_ID, PICTURE = NAMED.values()

WORDS = re.compile(r'.+', re.DOTALL)
KEY, PLACE, NUMBER = re.compile(r'\w+'), re.compile(r'\d+'), re.compile(r'-?\d+')
CITY_KEY, FLOOR_KEY, ROOM_KEY = re.compile('[0-4]'), re.compile('[1-4]'), re.compile('[1-5]')
COUNT, SOME = range(10 ** 8), range(1, 10 ** 8)
PERCENT, LEVEL, FAVOR = range(101), range(1, 16), range(4)
ANY = (int, float)
PAIR = [ANY, ANY]

AWARD = {**{f'{name}?': SOME for name in ('exp', 'coin', 'heroSoul', 'invade_jeton', 'diamond', 'stamina', 'reputation')},
         'card?': [[CARD_ID, SOME]], 'item?': [[ITEM_ID, SOME]]}
GIFT = {'award': AWARD}
CARD = {
    'id': CARD_ID, 'name': WORDS, 'description': WORDS, 'quality': range(7), 'shape': str, 'camp': COUNT, 'race': COUNT, 'attack_type': COUNT,
    'type': [range(6)], 'f_maxmp': range(1, 100), 'skill': [SKILL_ID], 'voice': str, 'words_1': WORDS, 'words_2': WORDS, '_portrait': str,
    '_head': [ANY, ANY, ANY], 'change_id?': CARD_ID,
    **{f'{name}?': [COUNT] for name in ('attack', 'defense', 'hp', 'maxmp')}, 'new_skill_ani?': [[KEY], [ANY], ANY],
    'new_attack_ani?': [[KEY], [ANY], ANY], 'dead_sound?': KEY, 'join_voice?': KEY,
    **{f'{name}_defense?': PERCENT for name in ('poison', 'burn', 'frozen', 'silence', 'wrap', 'stun')}}
STAGE = {'name': WORDS, '_enemy': [CARD_ID], 'mission_msg?': str, 'newbietip?': str, 'enemy_picture?': CARD_ID, 'stamina?': COUNT,
         'ai_level?': range(1, 5), '_lv?': LEVEL, '_favor?': FAVOR, '_nature?': COUNT, '_award?': AWARD, 'box_award?': AWARD}
ROOM = {'name?': WORDS, 'enemy?': [CARD_ID], 'lv?': LEVEL, 'params?': [str, ...], 'ext_term_desc?': [str, ...], 'stamina?': COUNT,
        'enemy_nature?': COUNT, 'enemy_favor?': FAVOR, 'award?': AWARD, 'ext_award?': AWARD}
TALK = [[('0', '1'), (CARD_ID, ''), WORDS], ...]
TASK = {'counts': KEY, 'task_id': re.compile(r'(F0[0-4]|[AGIK])\w+'), 'show_type': range(3), 'icon': PICTURE, 'title': WORDS, 'desc': re.compile('.*%d.*')}
GOODS = {'name': WORDS, 'desc': WORDS, 'cost_diamond': SOME, 'icon': PICTURE, 'award': AWARD, 'discount_rate?': float,
         'daily_limit_cnt?': SOME, 'forever_limit_cnt?': SOME}
LETTER = {'title': WORDS, 'sender': WORDS, 'content': WORDS, 'award?': AWARD}
CHEST = {'name': WORDS, 'quality': re.compile('[a-d]'), 'hours': SOME}
LETTERS = ('welcome', 'first_defeat', 'first_charge', 'city_0', 'city_1', 'city_2', 'city_3', 'city_4', 'reputation', 'favour', 'favours',
           'ladder', 'war', 'draws')
COMMON = ('open_city_cost_coin city_reputation city_num get_team_lv max_card_lv max_user_lv favor_wins stamina_recover_gap_min '
          'buy_stamina_cost_diamond buy_stamina_return_stamina gacha_coin gacha_diamond open_task_lv open_charactor_lv open_arena_lv '
          'open_pvp_lv open_invade_lv open_arena_coin arena_card_favor arena_card_lv arena_fight_stamina pvp_stamina pvp_max_round '
          'pvp_bot_wait_seconds pvp_cityjeton_drop_rate invade_fight_stamina invade_defense_stamina open_timingbox_diamond_coe '
          'unlock_ladder_box_diamond unlock_exladderbox_need_grade refresh_challenge_floor_diamond unlock_challenge_floor_diamond '
          'unlock_challenge_floor_coin refresh_challenge_room_diamond challenge_award_cnt refresh_challenge_award_cnt_hour guide_mod').split()
PACK = {'odds': [PERCENT] * 5}

TABLES = {
    'card_config': [CARD],
    'skill_config': {SKILL_ID: {'description?': WORDS, 'rows': [dict]}},
    'ani_config': {re.compile(r'\w+\*?'): {'type': COUNT, 'name': str, 'time': ANY, 'startP': int, 'endP': int, 'fatherNode': int, 'targetID': str}},
    'city_config': {CITY_KEY: {'name': WORDS, 'type': [range(6)], 'need_ulv': COUNT, 'team_name': WORDS, 'team_skills': [COUNT],
                               'city_msg': [WORDS], 'allies': [CITY_KEY, ...]}},
    'common_config': {name: (ANY, [ANY]) for name in COMMON},
    'conquer_config': {CITY_KEY: {NUMBER: STAGE}},
    'conversation_config': {CITY_KEY: {NUMBER: {'before?': TALK, 'after?': TALK}}},
    'challenge_config': {CITY_KEY: {FLOOR_KEY: {'rooms?': {ROOM_KEY: ROOM}, 'term?': (WORDS, [str] * 5), 'room_names?': [WORDS] * 5}}},
    'challation_config': {CITY_KEY: {FLOOR_KEY: {ROOM_KEY: {'before?': TALK, 'in?': TALK, 'after?': TALK}}}},
    'userlv_config': {'exp': PAIR, 'stamina': PAIR, 'lv_add_stamina': COUNT},
    'cardup_config': {'souls': [SOME] * 5, 'copies': [[COUNT]] * 5, 'dismiss_product_heroSoul': {PLACE: SOME}, 'summon_coe': {PLACE: SOME}},
    'language_config': {'function_guide': {KEY: [str]}, **{name: [str] for name in (
        'Guide_Language', 'Guide_Story', 'race_name', 'attack_types', 'reputation_name', 'login_tips')}},
    'item_config': {ITEM_ID: {'name': WORDS, 'desc': str}},
    'sign_config': {PLACE: GIFT},
    'invadeshop_config': {PLACE: {'cost_invade_jeton': SOME, **GIFT}},
    'reputationshop_config': {
        'card_prices': [SOME], 'item_prices': {ITEM_ID: SOME}, 'everywhere': {PLACE: {'cost_city_jeton': SOME, **GIFT}},
        'cities': {CITY_KEY: [(CARD_ID, ITEM_ID)] * 4}},
    'server': {
        'draws': {'coin': {**PACK, 'first': [CARD_ID]},
                  'diamond': {**PACK, 'always': range(5), 'promises': [{'packs': SOME, 'quality': range(5)}, ...]},
                  'cards': SOME, 'award_days': SOME, 'awards': [{'value': SOME, **GIFT}]},
        'shop': {'diamond': {PLACE: {'cost_CNY': SOME, 'icon': PICTURE, 'shopid': KEY, 'exfirstcharge_award?': AWARD, **GIFT}},
                 'item': {PLACE: {**GOODS, 'icon_ani': KEY}}, 'package': {PLACE: GOODS}},
        'launchgift': {PLACE: GIFT},
        'chests': {'free': {**CHEST, 'coin': [COUNT, COUNT], 'heroSoul': [COUNT, COUNT]},
                   'ladder': [{**CHEST, 'chance': PERCENT, 'card_quality?': [range(5)], **GIFT}], 'floor_card_odds': [PERCENT] * 5},
        'daily_tasks': {'shown': SOME, 'award': AWARD, 'tasks': [{**TASK, 'total': SOME}]},
        'main_tasks': {'shown': SOME, 'chains': [{**TASK, 'steps': [{'total': (SOME, 'all'), **GIFT}]}]},
        'mails': {name: LETTER for name in LETTERS},
        'bot_skip': [CARD_ID, ...], 'names': [WORDS], 'notices': [[str] * 5],
        'new_player': {'coin': COUNT, 'diamond': COUNT, 'heroSoul': COUNT, 'cards': [CARD_ID], 'teams': [[[(CARD_ID, '')] * 4, CITY_KEY]] * 4},
        'battle': {'lost_stamina_kept': ANY, 'replay_share': ANY, 'reputation': {KEY: COUNT}, 'reputation_for_city_lv': SOME, 'max_city_lv': SOME},
        'capital_price': SOME, 'capital_award': {'coin': COUNT, 'city_jeton': COUNT, 'title': WORDS, 'content': WORDS},
        'ladder': {'grades': SOME, 'stars': [SOME], 'safe_grades': [SOME, ...], 'exp': PAIR, 'max_city_jeton': COUNT, 'season_diamond': COUNT,
                   'season_grades_back': COUNT, 'bot': {'quality': PAIR, 'favor': PAIR, 'nature_for_grade': ANY}},
        'arena': {'qualities': [[range(5)] * 3] * 4, 'enemies': [range(1, 5)], 'losses': SOME, 'wins': SOME, 'exp': PAIR, 'pvp_factor': ANY,
                  'award_for_win': AWARD, 'packs': [{'wins': SOME, 'item': ITEM_ID}, ...], 'card_price': SOME},
        'war': {**{name: PAIR for name in ('won', 'lost', 'jeton', 'search_coin', 'exp')},
                **{name: ANY for name in ('cup', 'coin_share', 'most_coin', 'shield_hours', 'opponent_minutes', 'reputation')},
                'rank_awards': [{'rank': COUNT, **GIFT}]}},
}

TEXTS = {re.compile('packaged|downloaded|literals'): {re.compile('.*', re.DOTALL): {'en': str, 'fills?': str}}}


def matches(value, form):
    """Whether a value matches a form."""
    if isinstance(form, dict):
        return isinstance(value, dict) and not any(unfit_members('', value, form))
    if isinstance(form, list):
        forms = form if len(form) > 1 and ... not in form else form[:1] * len(value) if isinstance(value, list) else []
        return isinstance(value, list) and len(value) == len(forms) and (bool(value) or ... in form) and all(map(matches, value, forms))
    if isinstance(form, tuple):
        return any(matches(value, one) for one in form)
    if isinstance(form, re.Pattern):
        return isinstance(value, str) and bool(form.fullmatch(value))
    if isinstance(form, type):
        return isinstance(value, form) and (form is bool or not isinstance(value, bool))
    return isinstance(value, int) and value in form if isinstance(form, range) else value == form


def unfit(where, value, form):
    """Yields a message for each part of a value that does not match its form. `where` is the path to the value."""
    if matches(value, form):
        return
    if isinstance(form, dict) and isinstance(value, dict):
        yield from unfit_members(where, value, form)
    elif isinstance(form, list) and isinstance(form[0], dict) and value and isinstance(value, list):
        for place, one in enumerate(value):
            name = one.get('id', one.get('task_id', place)) if isinstance(one, dict) else place
            yield from unfit(f'{where}/{name}', one, form[0])
    else:
        place, _, member = where.rpartition('/')
        wrong = [one for one in value if not matches(one, form[0])] if isinstance(form, list) and isinstance(value, list) else []
        fault = f'hold {written(wrong[0])}' if wrong and (len(form) == 1 or ... in form) else f'be {written(value)}'
        yield f'{place}: "{member}" cannot {fault}'


def written(value):
    return json.dumps(value, ensure_ascii=False)


def unfit_members(where, record, form):
    names = {name.removesuffix('?'): name for name in form if isinstance(name, str)}
    if names and not record:
        yield f'{where}: says nothing'
        return
    for name, marked in names.items():
        if name == marked and name not in record:
            yield f'{where}: no "{name}"'
    for member, value in record.items():
        named = names.get(member) or next((name for name in form if isinstance(name, re.Pattern) and name.fullmatch(member)), None)
        if named:
            yield from unfit(f'{where}/{member}', value, form[named])
        else:
            yield f'{where}: knows no "{member}"'
