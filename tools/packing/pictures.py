"""Lists the recipe of every picture, both of those that the game loads by name and of those that only layouts use.

Each list maps file names to a recipe and its arguments. Recipes draw two pixels per point, or one if they are marked `plain`.
"""
from . import cards, names, sources, wares
from .draw import *
from .icons import *
from .people import *
from .places import *
from .worldmap import *

SPEAKERS = {0: '3_card', 1: '104_card', 2: '204_card', 3: '4_card'}


def fixed_pictures():
    """Returns the recipes of all pictures that do not depend on the tables."""
    gold = (('#fff6cf', '#f0b850'), '#3a1408', '#ff8a20')
    made = {
        'icon_zuanshi_big.png': (scaled, 'icon_diamond', 80), 'icon_yinghun_big.png': (scaled, 'icon_soul', 80),
        'icon_jinbi_big.png': (scaled, 'icon_gold', 80), 'icon_tili.png': (scaled, 'icon_stamina', 80),
        'icon_chengzhandaibi_big.png': (scaled, 'icon_war_token', 80), 'icon_shengwang_big.png': (scaled, 'icon_reputation', 80),
        'icon_jiangbei01.png': (scaled, 'icon_trophy', 80), 'icon_chengshidaibi1_big.png': (scaled, 'icon_city_token', 80),
        'icon_fang.png': (scaled, 'badge_armour', 44), 'icon_xue.png': (scaled, 'badge_hp', 44),
        'icon_gongji_01.png': (scaled, 'badge_attack_0_sword', 44), 'icon_lan.png': (scaled, 'badge_magic', 44),
        'arenaticket_item.png': (scaled, 'item_ticket', 100), 'gachacoin_item.png': (scaled, 'pack_gold', 100),
        'gachadiamond_item.png': (scaled, 'pack_diamond', 100),
        'challengerefresh_item.png': (scaled, 'item_oil', 100), 'elementrefresh_item.png': (scaled, 'item_powder', 100),
        'lotteryshop_coin_item.png': (pack, 'pack_gold'), 'lotteryshop_diamond_item.png': (pack, 'pack_diamond'),
        'pic_kapai1.png': (nine, 'card_frame_max', 320, 540, 56, None, 1.25),
        'kapaiback.png': (card_back,), 'pic_card1_blur.png': (card_rush,),
        'stone_7.png': (scaled, 'sealed_stone', 100), 'stone_8.png': (scaled, 'energy_8_all', 64),
        'transparent.png': (still_empty,), 'touming.png': (canvas, 20, 20),
        'pic_ewaihuihe.png': (words, 'Extra turn!', 420, 120, 50, *gold),
        'pic_gongjibaoji.png': (words, 'Critical hit!', 420, 120, 66, ('#fff0d0', '#ff7a2a'), '#4a0808', '#ff4a10'),
        'pic_baojixuneng.png': (words, 'Energy surge!', 420, 120, 46, ('#f0faff', '#6ab8ff'), '#081a4a', '#3a8aff'),
        'pic_resetboard.png': (words, 'New board!', 420, 120, 66, ('#f8ffe0', '#8ae060'), '#0a3010', '#50c040'),
        # These words are near the upper edge, because the number next to them is even higher.
        'pic_combo.png': (words, 'Combo', 190, 80, 52, ('#fff6cf', '#f0b850'), '#3a1408', None, 15),
        'pic_combo1.png': (words, 'Combo', 200, 80, 56, ('#fff0c0', '#ff9a30'), '#4a1004', None, 14),
        'pic_combo2.png': (words, 'Combo', 210, 80, 60, ('#ffffe0', '#ff6a20'), '#5a0404', '#ff6a10', 12),
        'pic_pvpxianshou.png': (crown_over_sword,), 'pic_pvphoushou.png': (badge_on_ring, 'badge_armour'),
        'colorHRight.png': (streak, 200, 40, 180), 'colorHLeft.png': (streak, 200, 40, 0),
        'colorVDown.png': (streak, 40, 200, 90), 'colorVUp.png': (streak, 40, 200, 270),
        'icon_suocheng.png': (scaled, 'padlock', 70, 80), 'icon_zhengfu.png': (exact, 'crossed_swords'),
        'stagepointer.png': (exact, 'hint_arrow'), 'icon_baoxiang01.png': (reward_box, 'chest_open', 216, 0.86),
        'icon_baoxiang02.png': (reward_box, 'chest', 190),
        'stretch_02.png': (nine, 'card_frame_max', 200, 560, 56),
        'pic_zhang01.png': (stamp, 3), 'pic_zhang02.png': (stamp, 2), 'pic_zhang03.png': (stamp, 1),
        'bg_city0.jpg': (hub_ground,), 'pic_bgquan01.png': (soft_ring,), 'pic_bgquan02.png': (soft_ring,),
        'pic_jingjibg.jpg': (landscape, 'story/landscape-plain.jpg', (0.5, 0.4), 0.78, 1.5, '#ffc890'),
        'btn_normal_chouka.png': (scaled, 'hub_packs', 110), 'pic_zhujiemianjindutiao.png': (ring, 130, 8, '#8dff6a'),
        'icon_xing02_1.png': (exact, 'star_lit'), 'btn_001.png': (exact, 'button_fight_normal'), 'btn_normal_tab.png': (exact, 'tab_hang_idle'),
        'btn_fanhui01.png': (scaled, 'button_back', 62), 'btn_jiantou01.png': (scaled, 'arrow_dim', 50, 80), 'btn_jiantou02.png': (scaled, 'arrow', 50, 80),
        'pic_xuanzhong01.png': (selector,), 'pic_yansebg.png': (colour_strip,), 'pic_kabaobg2.png': (nine, 'panel', 300, 340, 48),
        'pic_tips.png': (tip_strip,), 'panel_2.png': (nine, 'panel', 120, 120, 48, None, 0.75),
        'tab_on.png': (scaled, 'switch_on', 120, 80), 'tab_off.png': (scaled, 'switch_off', 120, 80), 'pic_lv01.png': (exact, 'level_next'),
        'pic_lv02.png': (exact, 'level_now'),
        'panel_liaotian03.png': (exact, 'bubble_other'), 'panel_liaotian04.png': (exact, 'bubble_own'),
        'panel_liaotian05.png': (nine, 'plate', 526, 66, 22, 20),
        'chenghaoyun_00000.png': (soft_halo, 260, 120, '#ffc860'), 'loading01.png': (exact, 'spinner'), 'Frd11.png': (nine, 'plate', 60, 40, 22, 20, 0.8),
    }
    for kind, what in MEDALLIONS.items():
        made[f'btn_normal_{kind}.png'] = (medallion, *what)
        made[f'btn_mohu_{kind}.png'] = (medallion_blurred, *what)
    for n in range(1, 10):
        made[f'shouyebg_0{n}.jpg'] = (hub_strip, n)
    made['icon_tiantibaoxiang00.png'] = (scaled, 'chest_missing', 240, None, 206)
    for n in range(1, 6):
        made[f'icon_tiantibaoxiang0{n}.png'] = (chest_kind, n, 240)
        made[f'icon_tiantibaoxiang0{n}_open.png'] = (chest_opened, n, 240)
    for n in range(1, 4):
        made[f'icon_paiming0{n}.png'] = (exact, f'medal_{n}')
    for n in range(1, 5):
        made[f'floor{n}.png'] = (floor_view, n)
    for n, sign in enumerate(('poison', 'fire', 'ice', 'silence', 'bind', 'stun')):
        made[f'pic_debuff{n}.png'] = (scaled, f'status_{n}_{sign}', 20)
    for n, (sign, _) in enumerate(names.CAMPS):
        made[f'tuteng_{n}.png'] = (exact, f'totem_{n}_{sign}')
        made[f'cellar_{n}.png'] = (cellar, n, 1008, 384)
        made[f'tuteng_{n}_qi.png'] = (scaled, f'flag_{n}_{sign}', 180)
        made[f'pic_bg{n}_1.jpg'] = (battle_ground, n)
        made[f'pic_bg{n}_2.jpg'] = (battle_table, n)
    for n in range(-1, 5):
        made[f'icon_pinzhi{n}.png'] = (exact, f'quality_{max(0, n)}')
        made[f'pic_pinzhi{n}.png'] = (exact, f'card_frame_{max(0, n)}')
    for n in range(5):
        made[f'icon_gongji_{n}.png'] = (attack_icon, n)
    for n in (1, 2):
        made[f'zhujue_0{n}.png'] = (player_figure, n - 1, 520, 640)
        made[f'zhujue_0{n}_1.png'] = (player_figure, n - 1, 520, 660)
        made[f'zhujue_0{n}_1_1.png'] = (player_bust, n - 1, 520, 500)
        made[f'icon_touxiang0{n}.png'] = (player_head, n - 1)
    made.update({f'offer_{what}.png': (wares.offer, what) for what in wares.OFFERS})
    made['offer_diamonds_4.png'] = (wares.offer_chest,)
    made.update({f'task_{what}.png': (wares.errand, *drawn) for what, drawn in wares.ERRANDS.items()})
    return made


def card_pictures(table):
    """Returns the recipes for the pictures of every card in the card table."""
    made = {}
    people = {row['id']: cards.portrait(row) for row in table}
    for row in table:
        card, number = people[row['id']], row['picture']
        made[f'{number}_card_icon.jpg'] = (card_painting, card, 180, 110, 194)
        made[f'{number}_card_big.jpg'] = (card_painting, card, 300, 520, 314)
        made[f'{number}_card_head.png'] = (card_head, card)
        made[f'{number}_card_cha.png'] = (card_figure, card)
        made[f'{number}_card_img.jpg'] = (card_screen, card)
    made['offer_flags.png'] = (wares.offer_hero, people['109_card'])
    for n, number in enumerate(('104', '17', '106', '10', '109'), 1):
        made[f'{n}_card_load.jpg'] = (card_screen, people[number + '_card'])
    for n in range(6):
        picture, place = cards.PLAYERS[n - 4] if n > 3 else (people[SPEAKERS[n]]['picture'], people[SPEAKERS[n]]['head'])
        made[f'pic_xinshoutouxiang0{n}.png'] = (speaker, picture, place)
    return made


def views():
    """Returns the recipes for the areas of each city, normal and pressed, and for the screen with card packs."""
    people = {int(row['id'][:-len('_card')]): cards.portrait(row) for row in sources.read('tables/card_config.json')}
    made = {'card_fan.png': (card_fan, people[104], people[26])}
    for city in range(5):
        guild, market, challenge = (people[number] for number in PEOPLE[city])
        for end, light in (('', 1), ('_pressed', 0.62)):
            made[f'hall_{city}{end}.png'] = (hall, city, 578, 409, light)
            for name, who, h in (('guild', guild, 195), ('market', market, 195), ('challenge', challenge, 196)):
                made[f'{name}_{city}{end}.png'] = (doorkeeper, who, 416, h, light)
            made[f'memories_{city}{end}.png'] = (rivals, *(people[number] for number in RIVALS[city]), 826, 212, light)
    return made


# Pictures that only layouts use. Those that no layout uses are not made.
EXTRA = {
    'lamp_shadow.png': (lamp_shadow,), 'watermark.png': (watermark,), 'seal_lamp.png': (seal_lamp,), 'panel_cold.png': (cold, 'panel'),
    'packs.png': (wares.packs,),
    **{f'pool_{n}.png': (pool, colour) for n, colour in enumerate(('#3a8cff', '#ff4a4a', '#50e060', '#d08a4a', '#ffc830', '#a050ff'))},
    'war.jpg': (war_view, None), 'war_left.jpg': (war_view, 0), 'war_right.jpg': (war_view, 1), 'search.png': (search_button,),
    'capital_mark.png': (capital_mark,),
    'capital.png': (roomy, 'primary', 'normal', 242, 124, 216, 88), 'capital_pressed.png': (roomy, 'primary', 'pressed', 242, 124, 216, 88),
    'goods.png': (goods_ground,), 'mail_read.png': (mail_read,), 'struck.png': (struck,),
    'gate_normal.png': (gate_with, 'story/landscape-battlefield_nohumans.jpg', (0.5, 0.2), '#ffd8a8', 'humans/royal-warrior', False),
    'gate_elite.png': (gate_with, 'story/landscape-castle.jpg', (0.5, 0.4), '#c8a8ff', 'elves/high-lord', False),
    'confirm.png': (roomy, 'primary', 'normal', 280, 130, 256, 92), 'confirm_pressed.png': (roomy, 'primary', 'pressed', 280, 130, 256, 92),
    'shade_side.png': (side_shade,), 'crease.png': (crease,), 'stripe.png': (stripe, '#5a78c040'), 'rays.png': (rays, 0.7),
    'shade_round.png': (soft_halo, 256, 128, '#060812'), 'wing.png': (exact, 'wing'),
    'login.jpg': (login_view,), 'logo.png': (logo,), 'choice_0.png': (choice, 0), 'choice_1.png': (choice, 1), 'choice_ring.png': (choice_ring,),
    'chosen_ring.png': (ring_of_embers,),
    'speech_tail.png': (speech_tail,),
    'story.jpg': (landscape, 'story/landscape-hills-01.jpg', (0.5, 0.4), 0.45, 2, '#ffc890'),
    'road_dot.png': (road_dot,),
    **{f'world_{column}{row}.jpg': (world_part, column, row) for column in (0, 1) for row in (0, 1)},
    'duel.jpg': (duel,), 'rays_soft.png': (rays, 0.45), 'pack_place.png': (pack_place,), 'stripe_first.png': (stripe_first,),
    'medal_cold.png': (cold, 'medal_3', 0, 0.6),
    **views(), **{f'chart_{n}.jpg': (chart, n, 1166, 600) for n in range(5)},
    **{f'city_{n}.jpg': (talk_ground, n) for n in range(5)},
    'arrow_touch.png': (arrow_touch, False), 'arrow_touch_right.png': (arrow_touch, True),
    'slot.png': (slot, 420, 244), 'panel_soft.png': (soft, 'panel', 160, 160, 48, 0.72), 'heart.png': (scaled, 'badge_hp', 64),
    'heart_lost.png': (cold, 'badge_hp', 0, 0.28, 64), 'heart_lost_large.png': (cold, 'badge_hp', 0, 0.28, 150),
    'pack_shadow.png': (cold, 'pack_gold', 0, 0, 180),
    **{f'{name}_dark.png': (cold, name, 0.75, 0.4) for name in ('hub_hero', 'hub_tasks', 'hub_friends')},
    'lamp_lit.png': (lamp, True, 88, 100, 64), 'lamp_out.png': (lamp, False, 88, 100, 64), 'lamp_burning.png': (lamp, True, 190, 400, 300),
    'lamp_cold.png': (lamp, False, 190, 400, 300),
    'level_cold.png': (cold, 'level_next', 0, 0.42), 'parchment_cold.png': (cold, 'panel_parchment', 0.6, 0.86), 'post.png': (post,), 'rail.png': (rail,),
    'night_strip.png': (canvas, 16, 16, '#0a0e1ee0'), 'strip.png': (gradient, 16, 102, (6, 8, 20, 120), (6, 8, 20, 240)),
    'plus_touch.png': (scaled, 'button_plus', 80, None, 46), **{f'{sign}_touch_64.png': (scaled, f'button_{sign}', 80, None, 64) for sign in ('plus', 'minus')},
    'settings_touch.png': (scaled, 'hub_settings', 80, None, 62),
    'load_bar.png': (load_bar, 1334, 16), 'load_track.png': (load_track, 667, 22),
    **{f'skill_{n}.png': (skill_icon, n) for n in range(4)},
    'skill_chosen.png': (skill_chosen,), 'card_ground.png': (card_ground, 322, 491, False), 'card_ground_gold.png': (card_ground, 322, 491, True),
    'favour.png': (scaled, 'gem_1_red', 38), 'favour_dark.png': (cold, 'gem_1_red', 0, 0.28, 38),
    'night.png': (canvas, 16, 16, '#141d3a'), 'shade.png': (gradient, 16, 64, (8, 8, 20, 0), (8, 8, 20, 240)),
    'shade_top.png': (gradient, 16, 64, (6, 8, 20, 225), (6, 8, 20, 0)),
    'bg_table.jpg': (table_ground, 0.045, 0.92),
    **{f'glow_{name}{"" if power == 100 else f"_{power}"}.png': (soft_halo, 256, 256, colour, 0.95 * power / 100)
       for name, colour in (('ember', '#ffa030'), ('blue', '#5a90ff')) for power in range(10, 101, 10)},
}
