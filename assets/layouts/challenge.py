"""The challenge rooms under a city, and what its hall tells about the city."""
from _build import *

page('tiaozhan.csb', under={'': [picture('bg_table.jpg', 667, 375, 1334, 750)]}, length=60)
page('tiaozhanshang.csb', {'Panel_5': {'size': [1334, 96]}, 'bnt_FH': back(at=[1284, 46]), 'Text_JB': amount(860, 48, text='128450'), 'btn_QJ': plus(860, 48, 190), 'Text_DB': amount(1080, 48, text='3940'), 'btn_DB': plus(1080, 48, 176)},
     under={'Panel_5': [top_shade(48), text('Challenge', 40, 48, 'screen title', anchor=[0, 0.5]), *money('icon_gold', 860, 48, 190), *money('icon_soul', 1080, 48, 176)]})

given, order = {'Panel_1': {'size': [280, 550]}}, []
for i in range(4):                                  # suffix 3 is the first floor, at the foot of the tower
    y = 74 + 134 * (3 - i)
    given[f'Image_TZBG{i}'] = {'at': [150, y], 'size': [240, 110], 'picture': f'floor{4 - i}.png'}
    given[f'btn_TZGQ{i}'] = {'at': [150, y], 'size': [240, 110], 'picture': f'floor{4 - i}.png'}
    given[f'Image_DQLG{i}'] = {'at': [150, y], 'size': [250, 120], 'picture': 'card_frame_max.png', 'slice': [56] * 4}
    given[f'Image_{i}'] = {'at': [150, y + 12], 'size': [44, 50], 'picture': 'padlock.png'}
    given[f'Text_MC{i}'] = {'at': [150, y - 32], 'style': 'label', 'px': 22, 'text': f'Floor {4 - i}'}
    order += [f'Image_TZBG{i}', f'btn_TZGQ{i}', f'Image_DQLG{i}']
page('tiaozhanguan.csb', given, order=order)

given, order, names_ = {'Panel_1': {'size': [1034, 390]}}, [], []
for room in range(5):
    down, x, y = 4 - room, 112 + 202 * room, 214
    given[f'btn_TZGQ{down}'] = {'at': [x, y], 'size': [150, 150], 'picture': 'stage_next.png'}
    given[f'btn_TZGQ_{down}'] = {'at': [x, y], 'size': [150, 150], 'picture': 'stage_won.png'}
    given[f'btn_TZGQ_0_{down}'] = {'at': [x, y], 'size': [230, 230], 'picture': 'glow_ember.png'}
    given[f'Image_LG_{down}'] = hidden(picture='touming.png')
    given[f'Image_{room}_{room}'] = {'at': [x + 58, y + 58], 'size': [80, 80], 'picture': 'pic_zhang03.png'}
    given[f'Image_{room}'] = {'at': [x, y + 4], 'size': [64, 73], 'picture': 'padlock.png'}
    given[f'Image_JT{room}'] = {'at': [x, y + 112], 'size': [40, 47], 'picture': 'hint_arrow.png'}
    given[f'Text_MC{down}'] = {'at': [x, 104], 'size': [190, 60], 'style': 'label', 'px': 23, 'text': 'The Long Night'}
    order += [f'btn_TZGQ_0_{down}', f'btn_TZGQ{down}', f'btn_TZGQ_{down}']
page('tiaozhanguan_0.csb', given, order=order, under={'Panel_1': [{'type': 'image', 'at': [515, 200], 'size': [1020, 370], 'picture': 'panel_soft.png', 'slice': slices('panel')}]
                                                      + [picture('arrow_small', 213 + 202 * i, 214, 34, 24) for i in range(4)]})

page('tiaozhanxia1.csb', {
    'Panel_1': {'size': [570, 250]}, 'btn_XYB': {'at': [480, 124], **button('primary', 164, 84, 0.95), 'text': ''}, 'Text_XYB': {'at': [480, 128], 'style': 'button text', 'text': 'Fight'}, 'btn_SX': {'at': [480, 124], **button('second', 164, 92, 0.95), 'text': ''},
    'Text_SX': {'at': [480, 143], 'style': 'button text', 'px': 22}, 'Image_ZUANX': {'at': [460, 110], 'size': [32, 32], 'picture': 'icon_zuanshi_big.png'}, 'Text_ZUANX': left(482, 111, 'value', px=23, text='5'),
    'Text_TGJL': left(28, 222, 'caption', px=20), 'Image_JB0': {'at': [52, 184], 'size': [50, 50], 'picture': 'icon_jinbi_big.png'}, 'Text_JB0': left(84, 194, 'value', px=24, text='120'), 'Text_JB1': left(84, 170, 'caption', px=20, text='Gold'),
    'Text_EWJL': left(210, 222, 'caption', px=20), 'Image_ZUAN': {'at': [234, 184], 'size': [50, 50], 'picture': 'icon_zuanshi_big.png'}, 'Text_ZUAN0': left(266, 194, 'value', px=24, text='3'), 'Text_ZUAN1': left(266, 170, 'caption', px=20, text='Diamonds'),
    'Image_LAN0': {'at': [204, 112], **stretched('plate', 364, 64)}, 'Image_LAN1': {'at': [204, 44], **stretched('plate', 364, 64)}, 'Text_JLTJ0': left(36, 130, 'caption', px=20), 'Text_JLTJ1': left(36, 62, 'caption', px=20),
    'Text_JLTJNR0': {'at': [36, 102], 'anchor': [0, 0.5], 'size': [336, 28], 'style': 'sentence', 'px': 20, 'align': 'left', 'text': 'Win'}, 'Text_JLTJNR1': {'at': [36, 34], 'anchor': [0, 0.5], 'size': [336, 28], 'style': 'sentence', 'px': 20, 'align': 'left'},
    'Text_WMTG': {'at': [480, 124], 'size': [164, 84], 'style': 'heading', 'px': 27},
}, order=['btn_XYB', 'btn_SX', 'Image_LAN0', 'Image_LAN1'], under={'Panel_1': [nine('panel', 285, 125, 566, 248)]})
page('tiaozhanxia3.csb', {
    'Panel_1': {'size': [570, 250]}, 'Text_EWJL': {'at': [285, 178], 'size': [480, 70], 'style': 'sentence', 'px': 24}, 'btn_JB': {'at': [160, 76], **button('second', 230, 84), 'text': ''}, 'btn_ZUAN': {'at': [410, 76], **button('primary', 230, 84), 'text': ''},
    'Text_JB': left(160, 79, 'value', px=27, text='2000'), 'Text_ZUAN': left(412, 79, 'value', px=27, text='50'),
}, order=['btn_JB', 'btn_ZUAN'], under={'Panel_1': [nine('panel', 285, 125, 566, 248)]}, over={'btn_JB': [picture('icon_gold', 78, 44, 42)], 'btn_ZUAN': [picture('icon_diamond', 82, 44, 42)]})
page('tiaozhanxia4.csb', {
    'Panel_1': {'size': [440, 240]}, 'Text_1': {'at': [286, 202], 'style': 'name', 'px': 24}, 'Text_LQCS': left(196, 154, 'caption'), 'Text_LQCS1': right(416, 154, 'value', px=25, text='1/3'), 'Text_CZ': left(196, 108, 'caption'),
    'Text_SJWB': right(416, 68, 'value', px=25, text='7h 12m'), 'Image_BX': {'at': [104, 118], 'size': [150, 188], 'picture': 'icon_baoxiang02.png'}, 'Image_SJZ': {'at': [218, 68], 'size': [36, 36], 'picture': 'clock.png'},
}, under={'Panel_1': [nine('panel', 220, 122, 438, 240), glow(104, 122, 200, 200)]})

# ---------------------------------------------------------------- the city hall

page('City_Details.csb', under={'': [picture('bg_table.jpg', 667, 375, 1334, 750)]}, length=60)
tabs = (('btn_YY', 'Image_YYY', 'Text_YY'), ('btn_KZH', 'Image_KZHY', 'Text_KZH'), ('btn_QB', 'Image_QBY', 'Text_QB'))
given = {'Panel_GD': {'size': [150, 750]}, 'Image_DL': {'size': [100, 110], 'picture': 'touming.png', 'visible': False}}
for i, (name, mark, words_) in enumerate(tabs):
    y = 560 - 86 * i
    given[name], given[mark], given[words_] = side_tab(y, zoom=False), side_tab(y, True), {'at': [60, y + 1], 'size': [112, 64], 'style': 'label', 'px': 20}
page('City_Details_Left.csb', given, order=[t[0] for t in tabs] + [t[1] for t in tabs] + [t[2] for t in tabs])

page('City_Details_Right.csb', {
    'Panel_GD': {'size': [1334, 750]}, 'Image_TT': {'at': [391, 484], 'size': [204, 204], 'picture': 'tuteng_0.png'}, 'Text_CSMC': {'at': [391, 348], 'style': 'title', 'text': 'Larkhaven'},
    'btn_KSZD': {'size': [242, 124], 'picture': 'capital.png', 'pressed': 'capital_pressed.png', 'text': 'Make capital', 'style': 'primary', 'px': 25}, 'Image_DQZC': {'size': [220, 110], 'picture': 'capital_mark.png'},
    'Image_XH': {'at': [352, 262], 'size': [42, 42], 'picture': 'icon_zuanshi_big.png'}, 'Text_XH': left(380, 262, 'value', px=26, text='100'), 'Text_ZD1': hidden(style='caption', text=''),
    'Text_YSSX': left(620, 584, 'caption', px=24), 'Image_YSZ': {'at': [784, 584], 'size': [64, 64], 'picture': 'energy_bed.png'}, 'Text_JQ': left(900, 584, 'caption', px=24), 'Image_JQ': {'at': [1080, 576], 'size': [110, 110], 'picture': 'tuteng_0_qi.png'},
    **{f'Text_{name}0': left(630, y + 44, 'ink heading', px=25) for name, y in (('FWGH', 418), ('NLGH', 286), ('DBLY', 154))},
    **{f'Text_{name}1': {'at': [630, y - 8], 'anchor': [0, 0.5], 'size': [590, 68], 'style': 'ink', 'px': 23, 'align': 'left', 'text': 'Every roof has a bell, and every bell has a name.'} for name, y in (('FWGH', 418), ('NLGH', 286), ('DBLY', 154))},
}, order=['Image_TT', 'btn_KSZD'], under={'Panel_GD': [nine('panel', 391, 366, 380, 520), glow(391, 484, 340, 340), nine('panel', 925, 366, 700, 520), nine('paper', 925, 306, 664, 384)]}, after={'Image_YSZ': [picture('energy_socket', 784, 584, 78)]})

page('City_Level_Right1.csb', {'Panel_GD': {'at': [0, 0], 'size': [0, 0]}, 'Image_HJ': {'at': [-62, 0], 'size': [40, 40], 'picture': 'icon_fang.png'}, 'Text_JGL0': left(-36, 0, 'value', px=25, color=[141, 255, 106], text='+1'), 'Text_JGL2': left(6, 0, 'caption', px=20, text='Armour')})
page('City_Level_Right.csb', {
    'Panel_GD': {'size': [210, 580]}, 'Text_Lv': {'at': [105, 520], 'style': 'heading', 'text': 'Lv.1'}, 'Text_JGL0': {'at': [105, 420], 'style': 'large value', 'text': '10%'}, 'Image_JLBG1': {'at': [105, 290], 'size': [230, 600], 'picture': 'glow_ember.png'},
    'Image_HBKG': {'at': [105, 290], 'size': [200, 560], 'picture': 'stretch_02.png'}, 'Image_JSBK0': {'at': [105, 60], 'size': [64, 64], 'picture': 'stage_won.png'}, 'Image_JSBK1': hidden(picture='touming.png'),
    'FileNode_1': {'at': [105, 316]}, 'FileNode_2': {'at': [105, 250]}, 'FileNode_3': {'at': [105, 184]},
}, order=['Image_JLBG1'], after={'Image_JLBG1': [nine('panel', 105, 290, 196, 556), picture('divider', 105, 368, 150, 14)]})
page('City_Prestige_Up.csb', {
    'Panel_GD': {'size': [210, 360]}, 'Text_JGL2': {'at': [105, 64], 'size': [180, 40], 'style': 'label', 'px': 22, 'text': 'Guest'}, 'Text_JGL0': {'at': [105, 314], 'style': 'heading', 'px': 27, 'text': 'LV.1'}, 'Image_JQ': {'at': [105, 190], 'size': [150, 150], 'picture': 'tuteng_0_qi.png'},
    'Text_DB': hidden(style='caption', text=''), 'Image_DB': hidden(picture='touming.png'), 'Image_HBKG': {'at': [105, 180], 'size': [204, 356], 'picture': 'card_frame_max.png', 'slice': [56] * 4}, 'Image_JLBG1': {'at': [105, 180], 'size': [220, 360], 'picture': 'glow_ember.png'},
}, order=['Image_JLBG1'], after={'Image_JLBG1': [nine('panel', 105, 180, 196, 348)]})
given, ground = {'Panel_GD': {'size': [1334, 260]}, 'Image_JQ': {'at': [70, 60], 'size': [100, 100], 'picture': 'tuteng_0_qi.png'}}, []
for i in range(5):
    x = 262 + 216 * i
    ground.append(nine('plate', x, 130, 208, 224))
    given[f'Text_SWLV{i}'] = {'at': [x, 212], 'style': 'label', 'px': 24, 'text': f'Lv.{i + 1}'}
    given[f'Text_SWLV_{i}'] = {'at': [x, 180], 'style': 'label', 'px': 20, 'text': 'Team skill'}
    given[f'Text_SWLVNR{i}'] = {'at': [x, 100], 'size': [176, 124], 'style': 'sentence', 'px': 20, 'text': 'All cards of the team gain 1 attack.'}
page('City_Prestige_Right.csb', given, under={'Panel_GD': ground})

show()
