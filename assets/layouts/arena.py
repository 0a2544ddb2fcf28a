"""Arena, draft and matchmaking."""
from _build import *


def banner(x, y, w, words_):
    return [ribbon(x, y - 3, w, 76), text(words_, x, y, 'title')]


# The light fades in and pulses, and the arrow between the two gates attracts attention.
page('JingJiJieM.csb', {'Panel_tujian': {'size': [1334, 750]}, 'Image_22': {'at': [667, 40], 'size': [42, 60], 'picture': 'arrow_down.png'}},
     order=['Panel_tujian'], length=240,
     under={'Panel_tujian': [{**picture('pic_jingjibg.jpg', 667, 375, 1334, 750), 'name': 'ground'}, {**glow(667, 400, 1100, 900), 'name': 'light'},
                             picture('divider', 667, 40, 520, 20)]},
     tracks={'ground': {'scale': [[0, 1.08], [55, 1, 'out']]}, 'light': {'opacity': [[0, 0], [55, 90, 'out'], [148, 150, 'both'], [240, 90, 'both']]},
             'Image_22': {'scale': [[0, 0], [40, 0], [52, 1.15, 'out'], [55, 1], [100, 1.16, 'both'], [148, 1, 'both'], [194, 1.16, 'both'],
                                    [240, 1, 'both']]}})


def arena(file, view, given, over):
    page(file, {'Panel_1': {'size': [520, 560]}, 'Image_DWBG': {'anchor': [0, 0], 'size': [520, 560], 'picture': view}, **given}, order=['Image_DWBG'],
         over={'Panel_1': over})


arena('JingJ.csb', 'gate_normal.png',
      {'Text_MS1': {'at': [260, 84], 'size': [420, 90], 'style': 'sentence', 'px': 28}, 'Image_S': hidden(picture='padlock.png')},
      banner(260, 520, 360, 'Arena'))
arena('TianT.csb', 'gate_elite.png',
      {'Text_MS1': {'at': [260, 84], 'size': [420, 90], 'style': 'sentence', 'px': 28},
       'Text_MS': {'at': [260, 96], 'size': [440, 100], 'style': 'sentence', 'px': 34},
       'Image_S': {'at': [260, 300], 'size': [112, 128], 'picture': 'padlock.png'}}, banner(260, 520, 400, 'Elite Arena'))


def top(file, given=None, decor=(), title=None):
    """Adds the bar at the top of a screen. The game puts its root at the upper edge, so the bar is below it."""
    page(file, {'Panel_5': {'at': [0, -96], 'size': [1334, 96]}, 'btn_FH': back(at=[1284, 46]), **(given or {})},
         under={'Panel_5': [top_shade(48)] + ([text(title, 40, 48, 'title', anchor=[0, 0.5])] if title else []) + list(decor)})


top('JingJS.csb', title='Two arenas')
top('JJCSKS.csb')
top('JJCMPS.csb', {'btn_SM': {'at': [1130, 46], **round_button('button_help', 80)}, 'Text_MP': amount(700, 48, text='2'),
                   'Text_TL': amount(930, 48, text='128450'), 'btn_TL': plus(930, 48, 190)},
    [plate(700, 48, 150), picture('item_ticket', 634, 48, 62, 62), *money('icon_gold', 930, 48, 190)], title='Elite Arena')
page('fanhui.csb', {'Panel_1': {'size': [1334, 96]}, 'bnt_FH': back(at=[1284, 46]), 'btn_SM': {'at': [1170, 46], **round_button('button_help', 80)}},
     under={'Panel_1': [top_shade(48)]})

page('Menpiao1.csb', under={'': [picture('pic_jingjibg.jpg', 667, 375, 1334, 750), glow(667, 400, 900, 700), picture('item_ticket', 667, 440, 300, 300)]})
page('JJCMP.csb', {'Panel_5': {'at': [0, 0], 'size': [0, 0]}, 'btn_GM': {'at': [0, 0], **button('primary', 320, 104), 'text': ''},
                   'Text_JB': left(162, 56, 'value', px=36, text='1'),
                   'Image_JB': {'at': [122, 54], 'size': [64, 64], 'picture': 'arenaticket_item.png'}},
     under={'Panel_5': [text('Enter the arena', 0, 84, 'heading')]})
page('JJCMPX.csb', {'Panel_5': {'size': [1334, 108]}, 'Text_1': {'at': [667, 70], 'size': [1240, 34], 'style': 'sentence'},
                    'Text_2': {'at': [667, 32], 'size': [1240, 30], 'style': 'caption'}},
     under={'Panel_5': [{'type': 'image', 'at': [667, 84], 'size': [1334, 168], 'picture': 'shade_top.png', 'turn': 180}]})

# ---------------------------------------------------------------- draft

page('Xuanka.csb', under={'': [table()]}, length=240)
page('JJCSKS1.csb', {'Panel_5': {'at': [0, 0], 'size': [0, 0]}, 'Text_QXZKP': {'at': [0, 6], 'style': 'title', 'px': 32},
                     'Text_TX': {'at': [0, -42], 'style': 'sentence', 'px': 22},
                     'Text_TURN': {'at': [300, 6], 'style': 'value', 'px': 30, 'text': '1/4'}}, under={'Panel_5': [ribbon(0, 4, 460, 72)]})
page('JJCSKYB.csb', {'Panel_5': {'size': [300, 654]}, 'Text_YXKP': {'at': [146, 654], 'style': 'name'}},
     under={'Panel_5': [{'type': 'image', 'at': [146, 566 - 158 * i], 'size': [268, 150], 'picture': 'panel_soft.png', 'slice': slices('panel')}
                        for i in range(4)]})
page('SZAN.csb', {'Panel_5': {'at': [0, 0], 'size': [0, 0]}, 'btn_SZ': {'at': [91, 32], **button('primary', 180, 80), 'px': 25}})
page('JLKP.csb', {'Panel_5': {'at': [0, 0], 'size': [312, 70]}, 'Text_SM': hidden(), 'Text_SM1': hidden(),
                  'Text_YYY': {'at': [156, 36], 'style': 'label', 'px': 28, 'color': [141, 255, 106]}},
     under={'Panel_5': [{'type': 'panel', 'at': [16, 6], 'size': [280, 60], 'fill': [13, 18, 38, 255]}, plate(156, 36, 300, 76)]})
page('JJCJL0.csb', {'Panel_5': {'size': [374, 750]}, 'Image_YH': {'at': [187, 410], 'size': [150, 150], 'picture': 'icon_jinbi_big.png'},
                    'Text_YHS': {'at': [187, 288], 'style': 'large value', 'text': '500'},
                    'Image_SX0': {'at': [312, 400], 'turn': 90, 'size': [280, 16], 'picture': 'divider.png'}},
     under={'Panel_5': [disc(187, 410, 190)]})

# ---------------------------------------------------------------- matchmaking

page('pipei.csb', {
    'Panel_1': {'size': [1334, 750]}, 'Image_PPQ': {'at': [667, 375], 'size': [236, 236], 'picture': 'spinner.png'},
    'Text_SJ': {'at': [667, 376], 'style': 'large value', 'px': 40, 'text': '00:00'},
    'Text_TT': {'at': [667, 607], 'style': 'title'}, 'Text_PPZ': {'at': [667, 61], 'style': 'sentence'}, 'FileNode_2': {'at': [60, 150]},
    'FileNode_3': {'at': [749, 150]},
}, order=['Image_PPQ'], length=240,
     under={'Panel_1': [picture('duel.jpg', 667, 375, 1334, 750), disc(667, 375, 250), ribbon(667, 604, 340, 76), plate(667, 60, 520, 52)]})
FIGURE = {'at': [262, 296], 'size': [449, 570], 'picture': 'zhujue_01_1.png'}
FOOT = {'type': 'image', 'at': [262, 40], 'size': [500, 180], 'picture': 'shade_round.png'}
for file, flip in (('wanjia.csb', False), ('wanjia2.csb', True)):
    page(file, {
        'Panel_1': {'size': [525, 400]}, 'Image_XX': {**FIGURE, **({'flip': True} if flip else {})},
        'Text_ZJMC': {'at': [262, 46], 'style': 'name', 'px': 32, 'text': 'Rowena'},
        'sp_LVM': {'at': [240, -5], 'style': 'value', 'px': 24}, 'fnt_LV': {'at': [284, -5], 'scale': 0.55, 'text': '11'},
    }, order=['Image_XX'], after={'Image_XX': [FOOT, ribbon(262, 43, 400, 76), plate(262, -6, 136, 46)]})
page('difang.csb', {'Panel_1': {'size': [525, 400]}, 'Image_XX': {**FIGURE, 'picture': 'zhujue_02_1.png', 'flip': True}}, over={'Panel_1': [FOOT]})

show()
