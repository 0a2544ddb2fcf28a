"""The challenge rooms of a city, and its town hall with the city's skills, levels and reputation."""
from _build import *

page('tiaozhan.csb', under={'': [table()]}, length=60)
page('tiaozhanshang.csb', {'Panel_5': {'size': [1334, 96]}, 'bnt_FH': back(at=[1284, 46]), 'Text_JB': amount(860, 48, text='128450'),
                           'btn_QJ': plus(860, 48, 190), 'Text_DB': amount(1080, 48, text='3940'), 'btn_DB': plus(1080, 48, 176)},
     under={'Panel_5': [top_shade(48), text('Challenge', 40, 48, 'title', anchor=[0, 0.5]), *money('icon_gold', 860, 48, 190),
                        *money('icon_soul', 1080, 48, 176)]})

# A tower with four floors. The game only has the lowest one, so the others are grey and boarded up.
given, order = {'Panel_1': {'size': [280, 550]}}, []
for i in range(4):                                  # widget names count from the top: 3 is the lowest floor
    y = 66 + 136 * (3 - i)
    given[f'Image_TZBG{i}'] = {'at': [152, y], 'size': [240, 110], 'picture': f'floor{4 - i}.png'}
    given[f'btn_TZGQ{i}'] = {'at': [152, y], 'size': [240, 110], 'picture': f'floor{4 - i}.png'}
    given[f'Image_DQLG{i}'] = {'at': [152, y], 'size': [312.5, 150], 'scale': 0.8, 'picture': 'card_frame_max.png', 'slice': [56] * 4}
    given[f'Image_{i}'] = {'at': [152, y + 12], **({'size': [44, 50], 'picture': 'padlock.png'} if i == 3 else
                                                   {'size': [216, 72], 'picture': 'boarded_up.png'})}
    given[f'Text_MC{i}'] = {'at': [152, y - 32], 'style': 'label', 'px': 23, 'text': f'Floor {4 - i}'}
    order += [f'Image_TZBG{i}', f'btn_TZGQ{i}', f'Image_DQLG{i}']
page('tiaozhanguan.csb', given, order=order, under={'Panel_1': [picture('post.png', 152, 270, 26, 440)]})

# Five doors in a cellar. Lamps burn above those that are open.
given, order, lamps = {'Panel_1': {'size': [1034, 390]}, 'cellar': {'at': [510, 195], 'size': [1008, 384], 'picture': 'cellar_0.png'}}, ['cellar'], []
for room in range(5):
    down, x, y = 4 - room, 114 + 198 * room, 196
    given[f'btn_TZGQ{down}'] = {'at': [x, y], 'size': [140, 140], 'picture': 'stage_next.png'}
    given[f'btn_TZGQ_{down}'] = {'at': [x, y], 'size': [140, 140], 'picture': 'stage_won.png'}
    given[f'btn_TZGQ_0_{down}'] = {'at': [x, y], 'size': [168, 168], 'picture': 'chosen_ring.png'}
    given[f'Image_LG_{down}'] = hidden(picture='touming.png')
    given[f'Image_{room}_{room}'] = {'at': [x + 52, y - 46], 'size': [74, 74], 'picture': 'pic_zhang03.png'}
    given[f'Image_{room}'] = {'at': [x, y], 'size': [140, 140], 'picture': 'stage_closed.png'}
    given[f'Image_JT{room}'] = {'at': [x, 308], 'size': [88, 100], 'picture': 'lamp_lit.png'}
    given[f'Text_MC{down}'] = {'at': [x, 76], 'size': [188, 100], 'style': 'label', 'px': 22, 'text': 'The Long Night'}
    order += [f'btn_TZGQ_0_{down}', f'btn_TZGQ{down}', f'btn_TZGQ_{down}']
    lamps.append(picture('lamp_out.png', x, 308, 88, 100))
page('tiaozhanguan_0.csb', given, order=order, after={'cellar': [picture('rail.png', 510, 196, 820, 12), *lamps]})

FIGHT = {'size': [150, 120], 'picture': 'button_fight_normal.png', 'pressed': 'button_fight_pressed.png', 'disabled': 'button_fight_disabled.png', 'text': ''}
# A star marks each condition of the bonus. The bonus is shown by its picture, so its name is invisible.
page('tiaozhanxia1.csb', {
    'Panel_1': {'size': [570, 250]}, 'btn_XYB': {'at': [466, 128], **FIGHT}, 'Text_XYB': {'at': [466, 106], 'style': 'button text', 'text': 'Fight!'},
    'btn_SX': {'at': [464, 128], **button('second', 172, 104), 'text': ''},
    'Text_SX': {'at': [464, 148], 'style': 'button text', 'px': 23}, 'Image_ZUANX': {'at': [444, 110], 'size': [36, 36], 'picture': 'icon_zuanshi_big.png'},
    'Text_ZUANX': left(468, 111, 'value', px=26, text='5'),
    'Text_TGJL': left(38, 208, 'caption', px=20), 'Image_JB0': {'at': [62, 168], 'size': [52, 52], 'picture': 'icon_jinbi_big.png'},
    'Text_JB0': left(96, 168, 'value', px=30, text='120'), 'Text_JB1': {'at': [96, 140], 'style': 'caption', 'px': 20, 'text': 'Gold', 'visible': False},
    'Text_EWJL': left(206, 208, 'caption', px=20), 'Image_ZUAN': {'at': [230, 168], 'size': [52, 52], 'picture': 'icon_zuanshi_big.png'},
    'Text_ZUAN0': left(264, 168, 'value', px=30, text='3'), 'Text_ZUAN1': {**left(290, 168, 'caption', px=20, text='Diamonds'), 'opacity': 0},
    **{f'Image_LAN{i}': {'at': [48, y], 'size': [26, 26], 'picture': 'icon_xing02_1.png'} for i, y in enumerate((112, 54))},
    **{f'Text_JLTJ{i}': hidden(style='caption', text='') for i in (0, 1)},
    'Text_JLTJNR0': {'at': [68, 125], 'anchor': [0, 1], 'size': [318, 80], 'style': 'sentence', 'px': 21, 'align': 'left', 'valign': 'top', 'text': 'Win'},
    'Text_JLTJNR1': {'at': [68, 67], 'anchor': [0, 1], 'size': [318, 40], 'style': 'sentence', 'px': 21, 'align': 'left', 'valign': 'top'},
    'Text_WMTG': {'at': [474, 128], 'size': [156, 104], 'style': 'heading', 'px': 27},
}, order=['btn_XYB', 'btn_SX', 'Image_LAN0', 'Image_LAN1'], under={'Panel_1': [nine('panel', 283, 128, 554, 236)]})
page('tiaozhanxia3.csb', {
    'Panel_1': {'size': [570, 250]}, 'Text_EWJL': {'at': [283, 182], 'size': [360, 76], 'style': 'sentence', 'px': 26},
    'btn_JB': {'at': [158, 82], **button('second', 230, 88), 'text': ''}, 'btn_ZUAN': {'at': [408, 82], **button('primary', 230, 88), 'text': ''},
    'Text_JB': left(158, 85, 'value', px=30, text='2000'), 'Text_ZUAN': left(412, 85, 'value', px=30, text='50'),
}, order=['btn_JB', 'btn_ZUAN'], under={'Panel_1': [nine('panel', 283, 128, 554, 236)]},
     over={'btn_JB': [picture('icon_gold', 78, 46, 44)], 'btn_ZUAN': [picture('icon_diamond', 82, 46, 44)]})
page('tiaozhanxia4.csb', {
    'Panel_1': {'size': [440, 240]}, 'Text_1': {'at': [294, 196], 'style': 'name', 'px': 26}, 'Text_LQCS': left(196, 146, 'caption', px=22),
    'Text_LQCS1': right(406, 146, 'value', px=25, text='1/3'), 'Text_CZ': left(196, 102, 'caption', px=22),
    'Text_SJWB': left(236, 58, 'value', px=28, text='7h 12m'), 'Image_BX': {'at': [100, 120], 'size': [170, 212], 'picture': 'icon_baoxiang02.png'},
    'Image_SJZ': {'at': [209, 58], 'size': [38, 38], 'picture': 'clock.png'},
}, under={'Panel_1': [nine('panel', 219, 123, 430, 236), glow(100, 120, 200, 200)]})

# ---------------------------------------------------------------- the city hall

page('City_Details.csb', {
    'Text_Level': left(340, 602, size=[660, 40], align='left', valign='center', text='Every 100 points of reputation light another lamp.'),
    'reputation': left(712, 21, 'value', px=27, text='430'),
}, under={'': [table()]}, before={'reputation': [plate(732, 20, 140, 46), picture('icon_reputation', 682, 20, 42)]},
     over={'Text_Level': [text('Lamps bring light. Reputation also brings larger gifts and team skills.', 0, -22, 'caption', anchor=[0, 0.5])]},
     length=60)
tabs = (('btn_YY', 'Image_YYY', 'Text_YY'), ('btn_KZH', 'Image_KZHY', 'Text_KZH'), ('btn_QB', 'Image_QBY', 'Text_QB'))
given = {'Panel_GD': {'size': [150, 750]}, 'Image_DL': {'size': [100, 110], 'picture': 'touming.png', 'visible': False}}
for i, (name, mark, words_) in enumerate(tabs):
    y = 560 - 86 * i
    given[name], given[mark], given[words_] = side_tab(y, zoom=False), side_tab(y, True), {'at': [60, y + 1], 'size': [112, 64], 'style': 'label', 'px': 20}
page('City_Details_Left.csb', given, order=[t[0] for t in tabs] + [t[1] for t in tabs] + [t[2] for t in tabs])

page('City_Details_Right.csb', {
    'Panel_GD': {'size': [1334, 750]}, 'Image_TT': {'at': [391, 484], 'size': [204, 204], 'picture': 'tuteng_0.png'},
    'Text_CSMC': {'at': [391, 348], 'style': 'title', 'text': 'Larkhaven'},
    'btn_KSZD': {'size': [242, 124], 'picture': 'capital.png', 'pressed': 'capital_pressed.png', 'text': 'Make capital', 'style': 'primary', 'px': 25},
    'Image_DQZC': {'size': [220, 110], 'picture': 'capital_mark.png'},
    'Image_XH': {'at': [352, 262], 'size': [42, 42], 'picture': 'icon_zuanshi_big.png'}, 'Text_XH': left(380, 262, 'value', px=26, text='100'),
    'Text_ZD1': hidden(style='caption', text=''),
    'Text_YSSX': left(620, 566, 'caption', px=24), 'Image_YSZ': {'at': [784, 566], 'size': [56, 56], 'picture': 'energy_bed.png'},
    'Text_JQ': left(900, 566, 'caption', px=24), 'Image_JQ': {'at': [1004, 566], 'size': [84, 84], 'picture': 'tuteng_0_qi.png'},
    **{f'Text_{name}0': left(630, y + 44, 'ink heading', px=25) for name, y in (('FWGH', 418), ('NLGH', 298), ('DBLY', 178))},
    **{f'Text_{name}1': {'at': [630, y - 10], 'anchor': [0, 0.5], 'size': [590, 68], 'style': 'ink', 'px': 23, 'align': 'left', 'valign': 'top',
                         'text': 'Every roof has a bell, and every bell has a name.'} for name, y in (('FWGH', 418), ('NLGH', 298), ('DBLY', 178))},
}, order=['Image_TT', 'btn_KSZD'],
     under={'Panel_GD': [nine('panel', 391, 366, 350, 520), glow(391, 484, 340, 340), nine('panel', 933, 366, 684, 520), nine('paper', 933, 306, 650, 384)]},
     after={'Image_YSZ': [picture('energy_socket', 784, 566, 70)]})

page('City_Level_Right1.csb', {'Panel_GD': {'at': [0, 0], 'size': [0, 0]}, 'Image_HJ': {'at': [-62, 0], 'size': [40, 40], 'picture': 'icon_fang.png'},
                               'Text_JGL0': left(-36, 0, 'value', px=25, color=[141, 255, 106], text='+1'),
                               'Text_JGL2': left(6, 0, 'caption', px=20, text='Armour')})
# Each level lights a lamp. The first number of a level is hidden, because it has no effect in the game.
page('City_Level_Right.csb', {
    'Panel_GD': {'at': [0, -70], 'size': [210, 580]}, 'Text_Lv': {'at': [105, 502], 'style': 'heading', 'text': 'Lv.1'},
    'Text_JGL0': {'at': [105, 122], 'style': 'large value', 'px': 46, 'text': '10%', 'visible': False},
    'Image_JLBG1': {'at': [105, 376], 'size': [330, 520], 'picture': 'glow_ember.png'},
    'Image_HBKG': {'at': [105, 376], 'size': [200, 396], 'picture': 'touming.png'},
    'Image_JSBK1': {'at': [105, 500], 'size': [108, 108], 'picture': 'level_next.png'},
    'Image_JSBK0': {'at': [105, 322], 'size': [143, 300], 'picture': 'lamp_burning.png'},
    'FileNode_1': {'at': [105, 142]}, 'FileNode_2': {'at': [105, 100]}, 'FileNode_3': {'at': [105, 58]},
}, order=['Image_JLBG1', 'Image_HBKG', 'Image_JSBK1', 'Image_JSBK0', 'Text_Lv'],
     after={'Image_JLBG1': [nine('panel', 105, 376, 196, 392), picture('level_cold.png', 105, 500, 108, 108), picture('lamp_cold.png', 105, 322, 143, 300)]})
page('City_Prestige_Up.csb', {
    'Panel_GD': {'at': [0, -180], 'size': [210, 360]}, 'Text_JGL2': {'at': [105, 312], 'size': [180, 40], 'style': 'name', 'px': 28, 'text': 'Guest'},
    'Text_JGL0': {'at': [105, 46], 'style': 'value', 'px': 27, 'text': 'Lv.1'},
    'Image_JQ': {'at': [105, 176], 'size': [176, 176], 'picture': 'tuteng_0_qi.png'},
    'Text_DB': hidden(style='caption', text=''), 'Image_DB': hidden(picture='touming.png'),
    'Image_HBKG': {'at': [105, 180], 'size': [204, 352], 'picture': 'card_frame_max.png', 'slice': [56] * 4},
    'Image_JLBG1': {'at': [105, 180], 'size': [240, 400], 'picture': 'glow_ember.png'},
}, order=['Image_JLBG1'], after={'Image_JLBG1': [nine('panel', 105, 180, 196, 344)]}, before={'Text_JGL0': [plate(105, 46, 110)]})
# Skills that the city does not give yet are on dull paper, and the others on a bright panel. The game itself only changes the
# colour of their texts.
given, ground, lit = {'Panel_GD': {'size': [1334, 260]}, 'Image_JQ': hidden(picture='tuteng_0_qi.png')}, [], {}
for i, points in enumerate(sources.read('tables/common_config.json')['city_reputation']):
    x = 255 + 210 * i
    ground += [{'type': 'image', 'at': [x, 152], 'size': [196, 262], 'picture': 'parchment_cold.png', 'slice': slices('panel_parchment')},
               text('Team skill', x, 242, 'ink', px=22, font='title.ttf'), picture('padlock', x, 204, 26),
               picture('divider', x, 102, 150, 14), picture('icon_reputation', x - 34, 62, 44),
               text(str(points), x - 4, 62, 'ink', px=28, font='title.ttf', anchor=[0, 0.5])]
    given[f'Image_SW{i}'] = {'at': [x, 152], **stretched('panel', 196, 262, 0.75)}
    lit[f'Image_SW{i}'] = [glow(98, 131, 330, 400, z=-1), text('Team skill', 98, 221, 'name', px=23), picture('divider', 98, 81, 150, 14),
                           picture('icon_reputation', 64, 41, 44), text(str(points), 94, 41, 'value', anchor=[0, 0.5])]
    given[f'Text_SWLVNR{i}'] = {'at': [x, 156], 'size': [184, 100], 'px': 27, 'font': 'title.ttf', 'color': [91, 94, 108], 'text': '+1 attack.'}
    given[f'Text_SWLV{i}'] = given[f'Text_SWLV_{i}'] = hidden(style='caption', text='')
page('City_Prestige_Right.csb', given, order=list(lit), under={'Panel_GD': ground}, over=lit)

show()
