"""The screen for card packs, and the ladder's chests and ranking."""
from _build import *

page('chouka.csb', under={'': [table()]})
page('ChaBao.csb', {'Image_KB': {'at': [0, 0], 'anchor': [0, 0], 'size': [230, 280], 'picture': 'lotteryshop_coin_item.png'}},
     before={'Image_KB': [picture('pack_shadow.png', 115, 132, 180, 219)]})      # visible after the last pack, when the game fades out its picture
page('ChouKa_Left.csb', {
    'Panel_5': {'size': [450, 654]}, 'btn_JBC': {'at': [300, 408], **button('primary', 206, 80, 0.9), 'text': ''},
    'btn_ZSC': {'at': [300, 82], **button('primary', 206, 80, 0.9), 'text': ''},
    'Text_JBC': left(294, 411, 'value', px=29, text='500'), 'Text_ZSC': left(294, 85, 'value', px=29, text='100'),
    'ProjectNode_10': {'at': [108, 408]}, 'ProjectNode_5': {'at': [108, 82]},
}, order=['btn_JBC', 'btn_ZSC'], under={'Panel_5': [glow(230, 575, 420, 420, opacity=120), glow(230, 250, 420, 420, 'blue', opacity=140)]},
     after={'btn_ZSC': [picture('icon_gold', 262, 410, 46), picture('icon_diamond', 262, 84, 46)]})
page('YongYou.csb', {'Panel_5': {'at': [0, 0], 'size': [0, 0]}, 'Text_YY': {'at': [-18, 0], 'style': 'label', 'px': 20},
                     'Text_YY_0': left(30, 0, 'value', px=24, text='3')}, under={'Panel_5': [plate(0, 0, 150)]})
page('ChouKa_Right.csb', {'Panel_5': {'size': [884, 750]}, 'Node_yuan': {'at': [230, -50]}}, length=60,
     under={'Panel_5': [glow(445, 365, 900, 760), picture('card_fan.png', 445, 352, 884, 560), disc(445, 365, 364),
                        picture('medallion', 445, 365, 440), picture('pack_place.png', 445, 365, 200, 240),
                        text('Drag a pack here', 445, 366, 'sentence', px=25, w=170, h=90), plate(445, 50, 420, 48),
                        text('Every pack holds three cards', 445, 51, 'sentence', px=23)]})
page('ChouKa_Up.csb', {'Panel_GD': {'size': [1334, 96]}, 'Text_QIAN': amount(850, 48, text='128450'), 'btn_QIAN': plus(850, 48, 190),
                       'Text_ZUAN': amount(1080, 48, text='1260'), 'btn_ZUAN': plus(1080, 48, 170),
                       'btn_skillFH': {**round_button('button_back')}},
     under={'Panel_GD': [top_shade(48), text('Card packs', 40, 48, 'title', anchor=[0, 0.5]), *money('icon_gold', 850, 48, 190),
                         *money('icon_diamond', 1080, 48, 170)]})
page('Queding.csb', {'Panel_5': {'at': [0, 0], 'size': [0, 0]},
                     'btn_ZF': {'at': [0, 0], 'anchor': [0, 0], 'size': [280, 130], 'picture': 'confirm.png', 'pressed': 'confirm_pressed.png'},
                     'Text_QD': {'at': [140, 69], 'style': 'button text', 'text': 'OK'}})

# ---------------------------------------------------------------- ladder chests

page('tiantijunqi.csb', {'Panel_tujian': {'size': [1334, 750]}, 'Text_13': left(40, 702, 'title'),
                         'Text_13_0': {'at': [667, 78], 'size': [1240, 40], 'style': 'sentence'}}, length=60,
     under={'Panel_tujian': [table(), top_shade()]})
page('TianTiBaoXS.csb', {'Panel_1': {'size': [1334, 96]}, 'btn_FH': back(at=[1284, 46]), 'Text_ZUAN': amount(1080, 48, text='1260'),
                         'btn_ZUAN': plus(1080, 48, 170)},
     under={'Panel_1': money('icon_diamond', 1080, 48, 170)})

# A slot shows its chest, or the outline of one. The chest waits until frame 470. Then it is ready: it shakes, its rays shine, and
# the button "Open" appears below the other texts of the slot.
mid = 165
OPEN = {'type': 'node', 'name': 'open', 'at': [0, 0], 'visible': False,
        'nodes': [nine('button_primary_normal', mid, 76, 260, 80, 0.9), text('Open', mid, 79, 'button text', px=26)]}
page('TianTiBaoX0.csb', {
    'Panel_1': {'size': [330, 520]}, 'Image_BG0': {'at': [mid, 262], **stretched('panel', 310, 500)},
    'Image_BG1': {'at': [mid, 262], 'size': [236, 206], 'picture': 'chest_missing.png'},
    'Image_BG2': {'at': [mid, 262], 'size': [310, 300], 'picture': 'glow_ember.png'},
    'Image_GX0': {'at': [mid, 272], 'size': [330, 330], 'picture': 'rays.png'},
    'Image_LB0': {'at': [mid, 268], 'size': [290, 290], 'picture': 'icon_tiantibaoxiang02.png'},
    'Image_DJJS': {'at': [mid, 76], **stretched('button_second_normal', 260, 80, 0.9)}, 'Image_SJBG': {'at': [180, 145], **stretched('plate', 190, 46)},
    'Image_SJZ': {'at': [88, 145], 'size': [54, 54], 'picture': 'clock.png'},
    'Text_DJJS': {'at': [mid, 79], 'style': 'button text', 'px': 25}, 'Text_LJDK': {'at': [mid, 79], 'size': [260, 80], 'style': 'button text', 'px': 26},
    'Text_DK': {'at': [mid, 79], 'style': 'button text', 'px': 25, 'visible': False},
    'Text_JSDJS': {'at': [mid, 145], 'style': 'value', 'px': 27, 'text': '3h 0m'},
    'Text_SJWB': {'at': [190, 145], 'style': 'value', 'px': 27, 'text': '2h 12m'},
    'Text_BXW': {'at': [mid, 448], 'style': 'name', 'px': 28, 'color': [169, 180, 208]},
    'Text_KQTJ': {'at': [mid, 96], 'size': [230, 80], 'style': 'sentence', 'px': 24},
    'Text_DW': {'at': [mid, 448], 'style': 'name', 'px': 28, 'text': 'Oak chest'},
    'Text_DW0': {'at': [mid, 448], 'style': 'name', 'px': 28, 'text': 'First chest'},
    'opened': {'at': [mid, 297], 'size': [290, 348], 'picture': 'icon_tiantibaoxiang01_open.png', 'visible': False},
}, order=['Image_BG0', 'Image_BG2', 'Image_GX0', 'Image_BG1', 'Image_LB0', 'Image_DJJS', 'Image_SJBG', 'Image_SJZ'], length=668, after={'Image_LB0': [OPEN]},
     over={'opened': [glow(145, 160, 420, 420, z=-1), picture('rays.png', 145, 160, 420, 420, z=-1)],
           'Text_LJDK': [nine('button_primary_normal', 130, 37, 260, 80, 0.9, z=-1)], 'Text_KQTJ': [picture('padlock', 115, 206, 74)]},
     tracks={'open': {'visible': [[0, False], [470, True]]},
             'Image_GX0': {'turn': [[0, 0], [120, 0], [470, 135], [668, 225]], 'opacity': [[0, 69], [469, 69, 'hold'], [470, 255]]},
             'Image_LB0': {'turn': [[0, 0], [470, 0], [488, -4, 'both'], [500, 4, 'both'], [512, -3, 'both'], [524, 3, 'both'], [536, 0, 'both'], [668, 0]],
                           'scale': [[0, 1], [120, 1], [295, 1.02, 'both'], [470, 1, 'both'], [668, 1]]}})

page('TianTiBaoXTips.csb', {
    'Panel_CARD': {'size': [1334, 750]}, 'Text_1': {'at': [667, 614], 'style': 'title', 'text': 'Oak chest'},
    'Image_LB': {'at': [480, 424], 'size': [240, 240], 'picture': 'icon_tiantibaoxiang02.png'},
    'btn_FH': {'at': [530, 182], **button('second', 220), 'text': 'Back'}, 'btn_KSJS': {'at': [812, 182], **button('primary', 240), 'text': ''},
    'btn_LJDK': {'at': [812, 182], **button('primary', 280), 'text': ''},
    'Text_KSJS': {'at': [812, 186], 'style': 'button text', 'px': 25}, 'Text_LJDK': {'at': [768, 186], 'style': 'button text', 'px': 27},
    'Image_ZUAN0': {'at': [860, 184], 'size': [42, 42], 'picture': 'icon_zuanshi_big.png'}, 'Text_ZUAN0': left(884, 186, 'value', px=27, text='8'),
    'Text_DDJS': left(640, 284, px=24), 'Image_KSJSSJ': {'at': [868, 284], **stretched('plate', 150, 42)},
    'Text_KSJSSJ': {'at': [868, 284], 'style': 'value', 'px': 24, 'text': '3h 0m'},
    'Image_SJBG': {'at': [868, 284], **stretched('plate', 170, 42)}, 'Image_SJZ': {'at': [800, 284], 'size': [40, 40], 'picture': 'clock.png'},
    'Text_SJWB': {'at': [880, 284], 'style': 'value', 'px': 24, 'text': '2h 12m'},
    'Image_JB': {'at': [666, 476], 'size': [62, 62], 'picture': 'icon_jinbi_big.png'}, 'Text_JB': left(712, 476, px=24),
    'Text_JBS': right(960, 476, 'value', px=26, text='400~500'),
    'Image_KA': {'at': [666, 390], 'size': [62, 62], 'picture': 'hub_cards.png'}, 'Text_KP': left(712, 390, px=24),
    'Text_KPS': right(960, 390, 'value', px=26, text='x1'),
    'Text_KP0': left(712, 390, px=24, text='', visible=True), 'Text_KPS0': right(960, 390, 'value', px=26, text=''),
}, order=['btn_KSJS', 'btn_LJDK', 'Image_KSJSSJ', 'Image_SJBG'], length=60,
     under={'Panel_CARD': [dim(), nine('popup', 667, 358, 760, 556), ribbon(667, 611, 420, 76), glow(480, 424, 330, 330),
                           picture('divider', 810, 334, 320, 20)]})

page('BXDH.csb', {'Panel_1': {'size': [1334, 750]}, 'Image_1': {'at': [667, 375], 'size': [300, 300], 'picture': 'icon_tiantibaoxiang02.png'}}, length=90,
     under={'Panel_1': [{**glow(667, 375, 760, 760), 'name': 'light'}]},
     tracks={'Image_1': {'scale': [[0, 0.2], [18, 1.15, 'out'], [28, 1, 'both'], [90, 1]],
                         'turn': [[28, 0], [40, -5, 'both'], [52, 5, 'both'], [64, -3, 'both'], [74, 0, 'both']]},
             'light': {'opacity': [[0, 0], [20, 255, 'out'], [70, 120], [90, 0, 'in']]}})

# ---------------------------------------------------------------- ranking

page('paihangbang.csb', under={'': [dim(205), glow(1107, 346, 620, 680), picture('btn_normal_tianti.png', 1107, 346, 420, 420)]})
page('panhangbangR.csb', {
    'Panel_1': {'size': [880, 750]}, 'Image_BG': {'at': [420, 375], **stretched('panel', 920, 850)},
    'Text_PHB': {'at': [1107, 640], 'style': 'title', 'px': 44},
    'Text_WDPM': left(40, 51, 'caption', px=22), 'Text_PMDJ': left(186, 52, 'value', px=42, text='23'),
    'Image_HG': {'at': [214, 52], 'size': [64, 72], 'picture': 'icon_paiming01.png'},
    'Text_LV2': left(465, 52, 'value', px=28, text='11'), 'Image_HZ': {'at': [561, 52], 'size': [62, 55], 'picture': 'ladder_badge.png'},
    'Text_LV': left(599, 52, 'value', px=28, text='12'),
    'Image_XS': {'at': [705, 54], 'size': [42, 42], 'picture': 'star_lit.png'}, 'Text_XS': left(735, 52, 'value', px=28, text='3'),
    'Image_WSB': {'at': [214, 52], 'size': [64, 72], 'picture': 'medal_cold.png'}, 'Text_WCJ': left(262, 52, 'sentence', px=24),
    'btn_FH': {'at': [880, 700], **round_button('button_close')},
    'Text_1': {'at': [435, 270], **NOTHING, 'text': 'There is room on this ladder.'},
}, order=['Image_BG'], over={'Text_1': nothing_here('lamp_burning.png')},
     after={'Image_BG': [*edge_window(420, 920, 750, 100)[2::2], text('Lv.', 457, 52, 'caption', px=23, anchor=[1, 0.5])]})
page('paiming.csb', {
    'Panel_1': {'size': [718, 110]}, 'Image_PMBG0': hidden(picture='touming.png'), 'Image_PMBG': {'at': [359, 55], 'size': [746, 104], 'picture': 'stripe.png'},
    'Image_DYPMBG': {'at': [359, 55], 'size': [746, 104], 'picture': 'stripe_first.png'},
    'Image_JDG': {'at': [58, 55], 'size': [170, 150], 'picture': 'glow_ember.png'},
    'Image_DGT_0': {'at': [359, 55], 'size': [718, 106], 'picture': 'touming.png'},
    'Image_DGT': {'at': [359, 55], 'size': [718, 106], 'picture': 'touming.png'},
    'Image_HG': {'at': [58, 55], 'size': [80, 90], 'picture': 'icon_paiming01.png'}, 'fnt_PM': {'at': [58, 55], 'scale': 0.75, 'text': '4'},
    'Text_16': left(130, 71, 'name', px=29, text='Tallow'), 'Text_LV3': left(131, 34, 'caption', px=23), 'Text_LV2': left(172, 34, 'value', px=24, text='14'),
    'Text_LV': left(530, 56, 'value', px=28, text='7'), 'Text_XS': left(666, 56, 'value', px=28, text='3'),
}, over={'Panel_1': [picture('ladder_badge', 492, 55, 60), picture('star_lit', 636, 57, 42)]})

show()
