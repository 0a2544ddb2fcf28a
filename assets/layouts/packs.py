"""Drawing cards, and the chests of the ladder with its ranking."""
from _build import *

page('chouka.csb', under={'': [picture('bg_table.jpg', 667, 375, 1334, 750)]})
page('ChaBao.csb', {'Image_KB': {'at': [0, 0], 'anchor': [0, 0], 'size': [230, 280], 'picture': 'lotteryshop_coin_item.png'}})
page('ChouKa_Left.csb', {
    'Panel_5': {'size': [450, 654]}, 'btn_JBC': {'at': [300, 408], **button('primary', 210, 80, 0.9), 'text': ''}, 'btn_ZSC': {'at': [300, 82], **button('primary', 210, 80, 0.9), 'text': ''},
    'Text_JBC': left(296, 411, 'value', px=27, text='500'), 'Text_ZSC': left(296, 85, 'value', px=27, text='100'),
    'ProjectNode_10': {'at': [100, 408]}, 'ProjectNode_5': {'at': [100, 82]},
}, order=['btn_JBC', 'btn_ZSC'], under={'Panel_5': [glow(230, 575, 420, 420, opacity=120), glow(230, 250, 420, 420, 'blue', opacity=140)]},
     after={'btn_ZSC': [picture('icon_gold', 262, 410, 46), picture('icon_diamond', 262, 84, 46)]})
page('YongYou.csb', {'Panel_5': {'at': [0, 0], 'size': [0, 0]}, 'Text_YY': {'at': [-18, 0], 'style': 'label', 'px': 20}, 'Text_YY_0': left(30, 0, 'value', px=24, text='3')}, under={'Panel_5': [plate(0, 0, 150)]})
page('ChouKa_Right.csb', {'Panel_5': {'size': [884, 750]}, 'Node_yuan': {'at': [230, -50]}}, length=60,
     under={'Panel_5': [glow(445, 365, 760, 760), picture('medallion', 445, 365, 520), {'type': 'image', 'at': [445, 365], 'size': [268, 318], 'picture': 'panel_soft.png', 'slice': slices('panel')},
                        text('Drag a pack here', 445, 366, 'sentence', px=24, w=200, h=90), text('Every pack holds three cards.', 445, 66, 'caption')]})
page('ChouKa_Up.csb', {'Panel_GD': {'size': [1334, 96]}, 'Text_QIAN': amount(850, 48, text='128450'), 'btn_QIAN': plus(850, 48, 190), 'Text_ZUAN': amount(1080, 48, text='1260'), 'btn_ZUAN': plus(1080, 48, 170),
                       'btn_skillFH': {**round_button('button_back')}},
     under={'Panel_GD': [*money('icon_gold', 850, 48, 190), *money('icon_diamond', 1080, 48, 170)]})
page('Queding.csb', {'Panel_5': {'at': [0, 0], 'size': [0, 0]}, 'btn_ZF': {'at': [0, 0], 'anchor': [0, 0], 'size': [280, 130], 'picture': 'confirm.png', 'pressed': 'confirm_pressed.png'},
                     'Text_QD': {'at': [140, 69], 'style': 'button text', 'text': 'OK'}})

# ---------------------------------------------------------------- ladder chests

page('tiantijunqi.csb', {'Panel_tujian': {'size': [1334, 750]}, 'Text_13': {'at': [667, 96], 'size': [1240, 34], 'style': 'sentence'}, 'Text_13_0': {'at': [667, 56], 'size': [1240, 34], 'style': 'caption'}}, length=60,
     under={'Panel_tujian': [table()]})
page('TianTiBaoXS.csb', {'Panel_1': {'size': [1334, 96]}, 'btn_FH': back(at=[1284, 46]), 'Text_ZUAN': amount(1080, 48, text='1260'), 'btn_ZUAN': plus(1080, 48, 170)},
     under={'Panel_1': [top_shade(48), text('Ladder chests', 40, 48, 'screen title', anchor=[0, 0.5]), *money('icon_diamond', 1080, 48, 170)]})

mid = 165
page('TianTiBaoX0.csb', {
    'Panel_1': {'size': [330, 520]}, 'Image_BG0': {'at': [mid, 262], **stretched('panel', 310, 500)}, 'Image_BG1': {'at': [mid, 186], 'size': [250, 90], 'picture': 'glow_ember.png'},
    'Image_BG2': {'at': [mid, 262], 'size': [310, 300], 'picture': 'glow_ember.png'}, 'Image_GX0': {'at': [mid, 272], 'size': [330, 330], 'picture': 'rays.png'},
    'Image_LB0': {'at': [mid, 268], 'size': [216, 216], 'picture': 'icon_tiantibaoxiang02.png'},
    'Image_DJJS': {'at': [mid, 66], **stretched('button_primary_normal', 270, 80, 0.9)}, 'Image_SJBG': {'at': [mid, 132], **stretched('plate', 200, 44)}, 'Image_SJZ': {'at': [92, 132], 'size': [44, 44], 'picture': 'clock.png'},
    'Text_DJJS': {'at': [mid, 69], 'style': 'button text', 'px': 25}, 'Text_LJDK': {'at': [mid, 69], 'size': [270, 80], 'style': 'button text', 'px': 25}, 'Text_DK': {'at': [mid, 69], 'style': 'button text', 'px': 25, 'visible': False},
    'Text_JSDJS': {'at': [178, 132], 'style': 'value', 'px': 24, 'text': '3h 0m'}, 'Text_SJWB': {'at': [178, 132], 'style': 'value', 'px': 24, 'text': '2h 12m'},
    'Text_BXW': {'at': [mid, 316], 'style': 'heading', 'color': [169, 180, 208]}, 'Text_KQTJ': {'at': [mid, 224], 'size': [230, 110], 'style': 'sentence', 'px': 24},
    'Text_DW': {'at': [mid, 448], 'style': 'name', 'text': 'Oak box'}, 'Text_DW0': {'at': [mid, 448], 'style': 'name', 'text': 'First chest'},
}, order=['Image_BG0', 'Image_BG2', 'Image_GX0', 'Image_BG1', 'Image_LB0', 'Image_DJJS', 'Image_SJBG', 'Image_SJZ'], length=668, after={'Image_BG0': [picture('divider', mid, 420, 240, 18)]}, over={'Text_LJDK': [nine('button_primary_normal', 135, 37, 270, 80, 0.9, z=-1)]},
     tracks={'Image_GX0': {'turn': [[0, 0], [120, 0], [470, 120], [668, 210]]}, 'Image_LB0': {'turn': [[0, 0], [470, 0], [488, -4, 'both'], [500, 4, 'both'], [512, -3, 'both'], [524, 3, 'both'], [536, 0, 'both'], [668, 0]],
                                                                                              'scale': [[0, 1], [120, 1], [295, 1.02, 'both'], [470, 1, 'both'], [668, 1]]}})

page('TianTiBaoXTips.csb', {
    'Panel_CARD': {'size': [1334, 750]}, 'Text_1': {'at': [667, 614], 'style': 'title', 'text': 'Oak box'}, 'Image_LB': {'at': [480, 424], 'size': [240, 240], 'picture': 'icon_tiantibaoxiang02.png'},
    'btn_FH': {'at': [530, 182], **button('second', 220), 'text': 'Back'}, 'btn_KSJS': {'at': [812, 182], **button('primary', 240), 'text': ''}, 'btn_LJDK': {'at': [812, 182], **button('primary', 240), 'text': ''},
    'Text_KSJS': {'at': [812, 186], 'style': 'button text', 'px': 25}, 'Text_LJDK': {'at': [780, 186], 'style': 'button text', 'px': 23},
    'Image_ZUAN0': {'at': [860, 184], 'size': [38, 38], 'picture': 'icon_zuanshi_big.png'}, 'Text_ZUAN0': left(882, 186, 'value', px=25, text='8'),
    'Text_DDJS': left(640, 284, 'caption'), 'Image_KSJSSJ': {'at': [868, 284], **stretched('plate', 150, 42)}, 'Text_KSJSSJ': {'at': [868, 284], 'style': 'value', 'px': 24, 'text': '3h 0m'},
    'Image_SJBG': {'at': [868, 284], **stretched('plate', 170, 42)}, 'Image_SJZ': {'at': [800, 284], 'size': [40, 40], 'picture': 'clock.png'}, 'Text_SJWB': {'at': [880, 284], 'style': 'value', 'px': 24, 'text': '2h 12m'},
    'Image_JB': {'at': [666, 476], 'size': [62, 62], 'picture': 'icon_jinbi_big.png'}, 'Text_JB': left(712, 476, px=24), 'Text_JBS': right(960, 476, 'value', px=26, text='400~500'),
    'Image_KA': {'at': [666, 390], 'size': [62, 62], 'picture': 'hub_cards.png'}, 'Text_KP': left(712, 390, px=24), 'Text_KPS': right(960, 390, 'value', px=26, text='x1'),
    'Text_KP0': left(712, 390, px=24, text='', visible=True), 'Text_KPS0': right(960, 390, 'value', px=26, text=''),
}, order=['btn_KSJS', 'btn_LJDK', 'Image_KSJSSJ', 'Image_SJBG'], length=60, under={'Panel_CARD': [dim(), nine('popup', 667, 376, 760, 520), ribbon(667, 611, 420, 76), glow(480, 424, 330, 330), picture('divider', 810, 334, 320, 20)]})

page('BXDH.csb', {'Panel_1': {'size': [1334, 750]}, 'Image_1': {'at': [667, 375], 'size': [300, 300], 'picture': 'icon_tiantibaoxiang02.png'}}, length=90, under={'Panel_1': [{**glow(667, 375, 760, 760), 'name': 'light'}]},
     tracks={'Image_1': {'scale': [[0, 0.2], [18, 1.15, 'out'], [28, 1, 'both'], [90, 1]], 'turn': [[28, 0], [40, -5, 'both'], [52, 5, 'both'], [64, -3, 'both'], [74, 0, 'both']]}, 'light': {'opacity': [[0, 0], [20, 255, 'out'], [70, 120], [90, 0, 'in']]}})

# ---------------------------------------------------------------- ranking

page('paihangbang.csb', under={'': [dim(205)]})
page('panhangbangR.csb', {
    'Panel_1': {'size': [880, 750]}, 'Image_BG': {'at': [452, 392], **stretched('panel', 836, 784)}, 'Text_PHB': {'at': [452, 735], 'style': 'title', 'px': 22},
    'Text_WDPM': left(96, 72, 'caption'), 'Text_PMDJ': {'at': [250, 72], 'style': 'value', 'px': 30, 'text': '23'}, 'Image_HG': {'at': [250, 74], 'size': [56, 63], 'picture': 'icon_paiming01.png'},
    'Text_LV2': {'at': [390, 72], 'style': 'value', 'px': 26, 'text': 'Lv. 11'}, 'Image_HZ': {'at': [540, 72], 'size': [58, 51], 'picture': 'ladder_badge.png'}, 'Text_LV': left(576, 72, 'value', px=28, text='12'),
    'Image_XS': {'at': [690, 72], 'size': [44, 44], 'picture': 'star_lit.png'}, 'Text_XS': left(718, 72, 'value', px=28, text='3'),
    'Image_WSB': {'at': [452, 72], 'size': [20, 20], 'picture': 'touming.png'}, 'Text_WCJ': {'at': [250, 72], 'style': 'sentence', 'px': 24}, 'btn_FH': {'at': [924, 700], **round_button('button_close')},
}, order=['Image_BG'], after={'Image_BG': [ nine('plate', 452, 72, 740, 70)]})
page('paiming.csb', {
    'Panel_1': {'size': [718, 110]}, 'Image_PMBG0': hidden(picture='touming.png'), 'Image_PMBG': {'at': [359, 55], 'size': [710, 100], 'picture': 'stripe.png'},
    'Image_DYPMBG': {'at': [359, 55], 'size': [710, 100], 'picture': 'stripe_gold.png'}, 'Image_JDG': {'at': [66, 55], 'size': [150, 150], 'picture': 'glow_ember.png'},
    'Image_DGT_0': {'at': [359, 55], 'size': [718, 106], 'picture': 'touming.png'}, 'Image_DGT': {'at': [359, 55], 'size': [718, 106], 'picture': 'touming.png'},
    'Image_HG': {'at': [62, 55], 'size': [72, 81], 'picture': 'icon_paiming01.png'}, 'fnt_PM': {'at': [62, 55], 'scale': 0.75, 'text': '4'},
    'Text_16': left(126, 55, 'name', text='Tallow'), 'Text_LV3': right(420, 55, 'caption'), 'Text_LV2': left(428, 55, 'value', px=25, text='14'),
    'Text_LV': left(552, 55, 'value', px=27, text='7'), 'Text_XS': left(668, 55, 'value', px=27, text='3'),
}, over={'Panel_1': [picture('ladder_badge', 520, 55, 50), picture('star_lit', 640, 57, 40)]})

show()
