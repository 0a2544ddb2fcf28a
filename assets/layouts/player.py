"""The player's profile, hero and elements."""
from _build import *

page('zhujuexiangqing0.csb', {
    'Image_ZJ': {'at': [204, 284], 'size': [315, 480], 'picture': 'zhujue_01.png'}, 'Text_ZJXX': {'at': [408, 540], 'style': 'title'},
    'Text_MC': left(420, 452, 'heading', text='Rowena'), 'Text_DJ': left(462, 404, 'value', px=26, text='11'),
    'Text_2_0': left(420, 346, 'caption'), 'Text_JY': right(750, 346, 'value', px=25, text='120/432'), 'Text_2_0_1': left(420, 298, 'caption'),
    'Text_TL': right(750, 298, 'value', px=25, text='48/60'),
    'Text_2_0_0': left(420, 250, 'caption'), 'Text_HFSJ': right(750, 250, 'value', px=25, text='3m 12s'), 'Text_2_0_1_1': left(420, 202, 'caption'),
    'Text_QBHF': right(750, 202, 'value', px=25, text='58m'),
    'Text_ID': left(460, 120, 'value', px=24, text='100001'), 'btn_FH': {'at': [782, 528], **round_button('button_close')},
}, order=['Image_ZJ'], under={'': [nine('popup', 408, 270, 816, 540), ribbon(408, 537, 420, 76), glow(204, 300, 420, 520)]},
     after={'Image_ZJ': [picture('divider', 594, 156, 340, 20), text('ID', 420, 120, 'caption', anchor=[0, 0.5]),
                         text('Lv.', 420, 404, 'value', px=26, anchor=[0, 0.5])]})

page('zhujue.csb', under={'': [table()]}, length=60)
page('Left.csb', {
    'Panel_1': {'size': [500, 654]}, 'Text_ZJMC': {'at': [258, 134], 'style': 'title', 'px': 32, 'text': 'Rowena'},
    'Image_XX': {'at': [258, 380], 'size': [457, 580], 'picture': 'zhujue_01_1.png'}, 'sp_VIP': hidden(picture='touming.png'), 'fnt_VIP': hidden(text='0'),
    'sp_LVM': {'at': [86, 61], 'style': 'value', 'px': 24, 'visible': True}, 'fnt_LV': {'at': [130, 60], 'scale': 0.52, 'text': '11'},
    'Text_ZJJY': {'at': [322, 61], 'style': 'value', 'px': 21, 'text': '120/432'},
    'LoadingBar_JY': {'at': [322, 60], 'size': [276, 30], 'picture': 'bar_fill-276x30.png', 'percent': 60},
}, order=['Image_XX', 'LoadingBar_JY'], under={'Panel_1': [glow(258, 380, 620, 700), text('Hero', 40, 702, 'title', anchor=[0, 0.5])]},
     after={'Image_XX': [{'type': 'image', 'at': [258, 100], 'size': [500, 220], 'picture': 'shade_round.png'}, ribbon(258, 131, 420, 76),
                         nine('bar_track', 322, 60, 290, 40), plate(112, 60, 124, 48)]})

# Each gem floats above a spot of light. The number, the gem and the plus button have the same positions in both modes.
given, ground = {'Panel_1': {'size': [834, 654]}, 'ProjectNode_UP': {'at': [0, 564]}}, []
for i, colour in enumerate(names.COLOURS[:6]):
    x, y = 140 + 270 * (i % 3), 422 if i < 3 else 148
    ground.append(nine('panel', x, y, 258, 262))
    given[f'ProjectNode_{i}'] = {'at': [x - 81, y - 152]}
    given[f'sp_{i}'] = {'at': [x - 56, y + 46], 'picture': f'gem_{i}_{colour}.png', 'scale': 1.3}
    given['Image_GY' + (str(i) if i else '')] = {'at': [x - 56, y + 16], 'size': [170, 170], 'picture': f'pool_{i}.png'}
    given[f'Text_{i}'] = {'at': [x + 54, y + 18], 'style': 'name', 'px': 26, 'text': 'Spark'}
page('Right.csb', given, order=['Image_GY'] + [f'Image_GY{i}' for i in range(1, 6)], under={'Panel_1': ground})

POINTS = {'Text_SYYS': left(34, 46, 'caption', px=24), 'Text_SYSL': left(172, 47, 'value', px=36, text='2')}
page('shang1.csb', {'Panel_1': {'size': [834, 90]}, **POINTS, 'bnt_SYCZ': {'at': [696, 46], **button('second', 220, 80, 0.95), 'text': ''},
                    'Text_SYCZ': {'at': [696, 49], 'style': 'button text', 'px': 25},
                    'Text_DJT': left(522, 47, 'value', text='1')}, order=['bnt_SYCZ'],
     under={'Panel_1': [plate(140, 46, 252, 52), plate(516, 46, 120, 52), picture('item_powder', 468, 48, 62)]})
page('shang_0.csb', {'Panel_1': {'size': [834, 90]}, **POINTS, 'bnt_SYCZ': {'at': [394, 46], **button('second', 170, 80, 0.95), 'text': ''},
                     'Text_SYCZ': {'at': [394, 49], 'style': 'button text', 'px': 25},
                     'bnt_QD': {'at': [594, 46], **button('primary', 196, 80, 0.95), 'text': ''},
                     'Text_QD': {'at': [594, 49], 'style': 'button text', 'px': 25}, 'bnt_FH': {'at': [762, 46], **round_button('button_close', 80)}},
     order=['bnt_SYCZ', 'bnt_QD'], under={'Panel_1': [plate(140, 46, 252, 52)]})
PLUS, MINUS = ({'picture': f'{sign}_touch_64.png', 'size': [80, 80], 'text': ''} for sign in ('plus', 'minus'))
page('xijie.csb', {'Panel_1': {'at': [-36, 0], 'size': [234, 305]}, 'btn_YSL': {'at': [197, 78], **PLUS},
                   'Text_ZJSZ': {'at': [171, 216], 'style': 'large value', 'px': 50, 'text': '4'}, 'Text_ZSZ': hidden(style='caption', text=''),
                   'Text_BJL': left(82, 79, 'value', px=25, text='8.0%')},
     under={'Panel_1': [plate(117, 78, 220, 52), text('Surge', 18, 79, 'caption', px=20, anchor=[0, 0.5])]})
page('xijie1.csb', {'Panel_1': {'at': [-15, 0], 'size': [234, 305]}, 'btn_J': {'at': [197, 78], **PLUS}, 'btn_JH': {'at': [37, 78], **MINUS},
                    'Text_ZJSZ1': {'at': [171, 216], 'style': 'large value', 'px': 50, 'text': '4'}},
     under={'Panel_1': [plate(117, 78, 220, 52), text('Points', 117, 79, 'caption')]})

show()
