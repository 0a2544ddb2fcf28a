"""The card collection, and the screen for a single card with its tabs."""
from _build import *

# ---------------------------------------------------------------- collection

page('tujian.csb', {'Panel_tujian': {'size': [1334, 750]}, 'Text_1': {'at': [720, 310], **NOTHING}}, under={'Panel_tujian': [table()]},
     over={'Text_1': nothing_here()})
# A dark corner, so that the ribbons with city names fade out before they scroll below the button.
page('fanhui1.csb', {'Panel_GD': {'size': [1334, 96]}, 'bnt_FH': back(at=[1284, 46])},
     under={'Panel_GD': [top_shade(48), *[{'type': 'image', 'at': [1284, 30], 'size': [300, 190], 'picture': 'shade_round.png'}] * 2]})
page('tujianxia.csb', {'Panel_GD': {'size': [1334, 108]}, **arrows()}, under={'Panel_GD': [strip()]})
page('gundong.csb', {'Panel_GD': {'size': [120, 120]}, 'bnt_ZY': {'size': [120, 120], 'picture': 'tuteng_0.png'}})
page('gundong_1.csb', {'Panel_GD': {'at': [-29, -13], 'size': [36, 36]}, 'Text_SL': {'at': [18, 18], 'style': 'value', 'px': 20, 'text': '2'}},
     under={'Panel_GD': [picture('red_dot', 18, 18, 36)]})
page('xin.csb', {'Image_new': {'at': [0, 0], **stretched('title', 92, 40, 0.6)}})
page('yishangzhen.csb', {'Image_in': {'at': [0, 0], **stretched('plate', 176, 44)}},
     over={'': [text('In the team', 0, 1, 'label', px=22, color=[141, 255, 106])]})
page('zhenyingming.csb', {'Text_ZY': {'at': [150, 31], 'style': 'name', 'px': 28, 'text': 'Larkhaven'}}, under={'': [ribbon(150, 30, 300, 64)]})

tabs = (('btn_YY', 'Image_YYY', 'Text_YY', 560), ('btn_KZH', 'Image_KZHY', 'Text_KZH', 480), ('btn_QB', 'Image_QBY', 'Text_QB', 400))
given = {'Panel_GD': {'size': [188, 750]}, 'Image_DL': {'size': [100, 110], 'picture': 'touming.png', 'visible': False}, 'Text_1': hidden(),
         'btn_YS': {'at': [60, 230], 'size': [96, 96], 'picture': 'touming.png'}, 'Text_YSSX': {'at': [60, 296], 'style': 'caption'},
         'Image_YSS': {'at': [60, 230], 'size': [68, 68], 'picture': 'stone_8.png'}, 'Node_1': {'at': [50, 230]}}
for name, mark, words_, y in tabs:
    given[name] = side_tab(y)
    given[mark] = {'at': [0, y], 'anchor': [0.263, 0.5], 'size': [190, 80], 'picture': 'tab_side_chosen.png'}
    given[words_] = {'at': [60, y + 1], 'style': 'label', 'px': 20}
page('tujianshang.csb', given, order=[t[0] for t in tabs] + [t[1] for t in tabs] + [t[2] for t in tabs],
     after={'Image_YSS': [picture('energy_socket', 60, 230, 84)]},
     under={'Panel_GD': [{'type': 'image', 'at': [1292, 378], 'size': [84, 552], 'picture': 'shade_side.png'}, picture('crease.png', 130, 378, 36, 552)]})

# ---------------------------------------------------------------- single card

given = {
    'Panel_CARD': {'size': [1334, 750]}, 'btn_skillFH': {'at': [1284, 700], **round_button('button_close')},
    'Image_JQ': {'at': [1222, 530], 'size': [132, 132], 'picture': 'tuteng_0.png'},
    'Text_ZY': {'at': [1222, 440], 'style': 'name', 'px': 28, 'text': 'Larkhaven'},
    'sp_M': {'at': [1139, 370], 'size': [52, 52], 'picture': 'icon_jinbi_big.png'}, 'Text_M': amount(1222, 370, text='128450'), 'btn_QJ': plus(1222, 370, 186),
    'sp_H': {'at': [1139, 306], 'size': [52, 52], 'picture': 'icon_yinghun_big.png'}, 'Text_H': amount(1222, 306, text='3940'), 'btn_HJ': plus(1222, 306, 186),
    'btn_Left': hidden(picture='arrow.png'), 'btn_Right': hidden(picture='arrow.png'),
    'Text_MS': {'at': [80, 74], 'anchor': [0, 0.5], 'size': [1000, 84], 'style': 'sentence', 'align': 'left',
                'text': 'Born above the gate of Larkhaven, he has never once locked it, only stood in it.'},
    **{f'Image_TIEL{i}': {'at': [116 + 200 * (i // 2) + (-70 if i % 2 == 0 else 70) if i < 8 else 1213 + (-80 if i == 8 else 80), 148], 'size': [18, 18],
                          'picture': 'stud.png' if i < 8 else 'touming.png'} for i in range(10)},
}
for tab in ('XQ', 'SJ', 'FJ', 'JJ'):
    given[f'btn_{tab}'] = {'size': [200, 98], 'picture': 'tab_hang_idle.png', 'zoom': False}
    given[f'Image_{tab}'] = {'at': [100, 49], 'size': [200, 98], 'picture': 'tab_hang_chosen.png'}
    given[f'Text_{tab}'] = {'at': [100, 45], 'style': 'label', 'px': 27, 'color': [169, 180, 208]}
    given[f'Text_{tab}2'] = {'at': [100, 45], 'style': 'label', 'px': 27}
given['btn_JJ']['color'] = [120, 130, 165]       # grey, because this tab has no content yet
page('shengji.csb', given, order=['Panel_CARD', 'sp_M', 'sp_H'], under={'Panel_CARD': [table(), glow(238, 450, 760, 860, opacity=110)]},
     before={'Image_TIEL0': [{'type': 'image', 'at': [667, 148], 'size': [1334, 34], 'picture': 'beam.png', 'slice': [20, 12, 20, 12]}]},
     over={purse: [plate(109, 26, 186, z=-1)] for purse in ('sp_M', 'sp_H')})  # inside the icons, because some screens hide these together with the amounts

for file, name, caption, kind in (('shangzhen.csb', 'btn_SZ', 'Join team', 'primary'), ('xiazhen.csb', 'btn_XZ', 'Leave team', 'second'),
                                  ('zhaohuan.csb', 'btn_XZ', 'Summon', 'primary')):
    page(file, {name: {**button(kind, 200, 98), 'text': caption, 'px': 27}})
page('CZduihuan.csb', {'btn_XZ': {**button('primary', 200, 98), 'text': 'Trade', 'px': 27},
                       'Image_CDTB': {'at': [-40, 100], 'size': [46, 46], 'picture': 'icon_jinbi_big.png'}, 'Text_CDTB': left(-10, 100, 'value', text='300')},
     order=['Image_CDTB'], over={'Image_CDTB': [plate(63, 23, 150, z=-1)]})

page('datu.csb', {
    'Panel_CARD': {'size': [1334, 750]}, 'Image_YHBG': {'at': [667, 375], 'size': [1334, 750], 'picture': 'night.png'},
    'Text_JJ': {'at': [190, 160], 'style': 'title', 'text': 'Marshal Corvane'},
    'Text_NR': {'at': [60, 78], 'anchor': [0, 0.5], 'size': [1180, 84], 'style': 'sentence', 'align': 'left', 'outline': [8, 8, 20, 2]},
    'btn_FH': {'at': [1284, 700], **round_button('button_close')},
}, before={'Text_JJ': [ribbon(190, 158, 380, 76)]})

PANEL = nine('panel', 350, 265, 700, 530)

options = {'Panel_3': {'size': [700, 530]}, 'Text_SJ': {'at': [350, 478], 'style': 'heading'}}
rows = []
for i, y in enumerate((372, 236, 100)):
    rows.append(nine('plate', 350, y, 640, 112, 1.0))
    options[f'btn_YH{i + 1}'] = {'at': [560, y], **button('primary' if i == 0 else 'second', 180, 80), 'text': 'Release', 'px': 23}
    options[f'Image_WFFJ{i}'] = {'at': [560, y], 'size': [60, 68], 'picture': 'padlock.png', 'visible': False}
options.update({'Text_XX1': left(60, 392, px=24, size=[380, 34], align='left'), 'Text_XX2': left(60, 256, px=24, size=[380, 34], align='left'),
                'Text_XX3': left(60, 120, px=24, size=[380, 34], align='left', text='Every card: all copies but one'),
                'Text_FJ0': left(112, 350, 'value', text='20'), 'Text_FJ1': left(112, 214, 'value', text='120'),
                'Text_FJ2': left(112, 78, 'value', text='480')})
page('fenjiejiemian.csb', options, under={'Panel_3': [PANEL] + rows},
     over={amount_: [picture('icon_soul', -30, 18, 42)] for amount_ in ('Text_FJ0', 'Text_FJ1', 'Text_FJ2')})

page('jinjie.csb', {'Panel_3': {'size': [700, 530]}},
     over={'Panel_3': [PANEL, glow(350, 330, 360, 320, opacity=150), picture('lamp', 350, 330, 130), text('Coming soon!', 350, 196, 'title'),
                       text('New ways to grow are still in the forge.', 350, 146, 'sentence', px=24)]})
page('manjiLV.csb', {'fnt_SJH': {'at': [0, 9], 'scale': 0.85, 'text': '15'}}, under={'': [picture('level_now', 0, 9, 100)]})

# ---------------------------------------------------------------- level up

given = {'Panel_4': {'size': [700, 530]}}
for i, (name, drawing) in enumerate((('SM', 'badge_hp'), ('GJ', 'badge_attack_0_sword'), ('HJ', 'badge_armour'), ('FL', 'badge_magic'))):
    y = 370 - 39 * i
    given[f'Text_{name}Q'] = value(250, y, 27, text='12')
    given[f'Text_{name}H'] = value(405, y, 27, text='13', color=[141, 255, 106])
    given[f'Image_JT{i}'] = {'at': [328, y], 'size': [34, 24], 'picture': 'arrow_small.png'}
    given[f'Image_{name}'] = {'at': [52, y], 'size': [80, 80], 'scale': 0.45, 'picture': drawing + '.png'}
    given[f'Text_{name}'] = left(82, y, 'caption')
given.update({
    'Image_SJQ': {'at': [188, 428], 'size': [88, 88], 'picture': 'pic_lv02.png'}, 'fnt_SJQ': {'at': [188, 428], 'scale': 0.75, 'text': '12'},
    'Image_SJH': {'at': [392, 428], 'size': [88, 88], 'picture': 'pic_lv01.png'}, 'fnt_SJH': {'at': [392, 428], 'scale': 0.75, 'text': '13'},
    'Image_SJGC': {'at': [290, 428], 'size': [60, 42], 'picture': 'arrow_small.png'},
    'Image_8': {'at': [570, 300], 'size': [200, 300], 'picture': 'touming.png'},
    'Text_JJJS': hidden(), 'Text_GJFS': {'at': [562, 446], 'style': 'heading'},
    'Text_MJLA': {'at': [350, 84], 'size': [560, 60], 'style': 'heading', 'visible': False},
    'Image_2': {'at': [562, 374], **stretched('plate', 224, 84)}, 'Image_HUN': {'at': [484, 374], 'size': [52, 52], 'picture': 'icon_yinghun_big.png'},
    'Text_HUN0': right(556, 375, 'value', px=23, text='90'), 'Text_HUN0_0': left(558, 374, 'caption', px=21, text='/3940'),
    'Image_2_0': {'at': [562, 272], **stretched('plate', 224, 84)}, 'Image_KP': {'at': [494, 272], 'size': [66, 66], 'picture': 'night.png'},
    'Text_HUN1': right(590, 273, 'value', px=27, text='1'), 'Text_HUN1_0': left(592, 272, 'caption', px=23, text='/3'),
    'btn_SJ': {'at': [350, 80], **button('primary', 300, 100)}, 'Text_QD': {'at': [150, 54], 'style': 'button text', 'px': 30},
    'ProjectNode_1': {'at': [350, 428]},
})
page('shengjihou.csb', given, order=['Image_8', 'Image_2', 'Image_2_0'],
     under={'Panel_4': [nine('panel', 350, 235, 700, 530), picture('divider', 350, 190, 600, 20), glow(350, 80, 520, 230, opacity=130)]})

show()
