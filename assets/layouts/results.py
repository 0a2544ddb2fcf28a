"""After a battle: the player's panel slides in on the left, what was won lies on the right."""
from _build import *

# The player's panel stands in the middle at first; its own middle lies at 375.
page('PVEshengli.csb', {'jiangli1': {'at': [292, 0]}, **{f'jiangli0{i}': {'at': [730, 500 - 112 * i]} for i in range(4)}}, under={'': [dim(200)]})

RISE = {'scale': [[0, 0.4], [14, 1.12, 'out'], [22, 1, 'both']], 'opacity': [[0, 0], [10, 255]]}


def player(file, words_, colour, frames, light):
    page(file, {
        'Panel_1': {'size': [530, 750]}, 'Text_SL': {'at': [375, 650], 'style': 'title', 'px': 46, 'color': colour},
        'Image_ZJ': {'at': [375, 390], 'size': [420, 500], 'picture': 'zhujue_01_1_1.png'},
        'fnt_LV': {'at': [256, 196], 'scale': 0.7, 'text': '11'}, 'LoadingBar_JY': {'at': [410, 196], 'size': [250, 24], 'picture': 'bar_fill-250x24.png', 'percent': 60},
        **({'Node_effIp': {'at': [375, 400]}, 'Node_effDown': {'at': [375, 400]}} if file == 'jiangli1.csb' else {}),
    }, order=['Image_ZJ'] if file != 'jiangli1.csb' else ['Node_effDown', 'Image_ZJ'],
         under={'Panel_1': [{**glow(375, 420, 620, 700, light), 'name': 'light'}]},
         after={'Image_ZJ': [{'type': 'image', 'at': [375, 186], 'size': [560, 180], 'picture': 'shade_round.png'}, {**ribbon(375, 647, 430, 92), 'name': 'ribbon'},
                             nine('bar_track', 410, 196, 262, 34), picture('level_now', 256, 196, 76)]},
         length=frames, tracks={
             'ribbon': RISE, 'Text_SL': {'scale': [[0, 0.2], [18, 1.2, 'out'], [28, 1, 'both']], 'opacity': [[0, 0], [12, 255]]},
             'light': {'opacity': [[0, 0], [40, 220, 'out'], [frames, 160, 'both']]},
             'Image_ZJ': {'at': [[0, [315, 390]], [26, [381, 390], 'out'], [34, [375, 390], 'both']], 'opacity': [[0, 0], [16, 255]]}})


player('jiangli1.csb', 'Victory!', [255, 224, 146], 150, 'ember')
player('jiangli1_0.csb', 'Defeat', [190, 200, 224], 241, 'blue')

page('jiangli2.csb', {'Image_board': {'at': [960, 375], 'size': [748, 750], 'picture': 'touming.png'}}, length=1)
page('jiangli3.csb', {'Image_board': {'at': [320, 310], **stretched('panel', 640, 620)}}, after={'Image_board': [ribbon(320, 606, 360, 76), text('Spoils', 320, 609, 'title')]}, length=60)

page('jiangli0.csb', {
    'Panel_1': {'size': [500, 104]}, 'Image_JL0': {'at': [41, 44], 'size': [76, 76], 'picture': 'icon_jinbi_big.png'},
    'Text_JLX0': left(98, 46, px=27, text='Gold'), 'Text_JL0': right(476, 46, 'value', px=32, text='500'),
}, under={'Panel_1': [nine('plate', 250, 44, 500, 88)]})

BOARD = [nine('panel', 320, 310, 640, 620)]
DEFEAT = BOARD + [ribbon(320, 606, 360, 76), text('Stand up again', 320, 609, 'title', px=32)]


def stronger():
    """Two ways to a better team."""
    return {'btn_PD': {'at': [180, 150], **button('primary', 240), 'text': 'Draw cards', 'px': 25}, 'btn_QH': {'at': [460, 150], **button('second', 240), 'text': 'Train heroes', 'px': 25}}


page('SBjiesuan.csb', {'Panel_1': {'size': [640, 620]}, **stronger(), 'Text_MS': {'at': [320, 390], 'size': [520, 200], 'style': 'sentence'}},
     under={'Panel_1': DEFEAT + [picture('hub_packs', 180, 250, 92), picture('hub_cards', 460, 250, 92)]})
page('JJCjiesuan.csb', {'Panel_1': {'size': [640, 620]}, 'Text_2': {'at': [320, 470], 'style': 'heading'}, 'Text_CS': {'at': [320, 300], 'style': 'damage', 'px': 150, 'text': '3'}},
     under={'Panel_1': BOARD + [ribbon(320, 606, 360, 76), text('Arena', 320, 609, 'title'), glow(320, 310, 460, 420)]})
page('JJCSBjiesuan.csb', {'Panel_1': {'size': [640, 620]}, 'Text_MS': {'at': [320, 420], 'size': [520, 130], 'style': 'sentence'},
                          'Image_SSZG1': {'at': [240, 250], 'size': [110, 110], 'picture': 'heart_lost.png'}, 'Image_SSZG2': {'at': [400, 250], 'size': [110, 110], 'picture': 'heart_lost.png'}},
     under={'Panel_1': DEFEAT + [picture('heart.png', 240, 250, 110, 110), picture('heart.png', 400, 250, 110, 110)]})


def ladder(file, given, ground):
    page(file, {'Panel_1': {'size': [640, 620]}, 'ProjectNode_6': {'at': [320, 430]}, 'Node_Num': {'at': [320, 430]}, 'Text_LV': {'at': [372, 306], 'style': 'title', 'text': '12'}, **given},
         under={'Panel_1': BOARD + [ribbon(320, 606, 360, 76), text('Ladder', 320, 609, 'title'), text('Grade', 292, 306, 'heading')] + ground})


ladder('PVPjiesuan.csb', {
    'Image_LB': {'at': [196, 180], 'size': [120, 120], 'picture': 'icon_tiantibaoxiang02.png'}, 'Text_LB': {'at': [196, 96], 'style': 'label', 'px': 23, 'text': 'Oak box'},
    'Image_DB': {'at': [444, 180], 'size': [84, 84], 'picture': 'icon_chengshidaibi1_big.png'}, 'Text_DB': {'at': [444, 96], 'style': 'label', 'px': 23}, 'Text_DB1': {'at': [520, 180], 'style': 'value', 'px': 30, 'text': 'x5'},
}, [picture('divider', 320, 262, 520, 20)])
ladder('PVPjiesuan1.csb', {
    'Image_DB': {'at': [190, 230], 'size': [56, 56], 'picture': 'icon_chengshidaibi1_big.png'}, 'Text_DB': left(228, 230, px=24, text='City tokens'), 'Text_DB1': left(464, 230, 'value', text='x2'),
    'Text_MS': {'at': [320, 176], 'size': [560, 60], 'style': 'sentence', 'px': 22}, 'btn_PD': {'at': [180, 86], **button('primary', 240), 'text': 'Draw cards', 'px': 25},
    'btn_QH': {'at': [460, 86], **button('second', 240), 'text': 'Train heroes', 'px': 25},
}, [picture('divider', 320, 268, 520, 20)])

# ---------------------------------------------------------------- a new level of the player

boxes = []
for x in (205, 667, 1129):
    boxes += [nine('panel', x, 228, 400, 170), picture('divider', x, 230, 300, 19)]
given = {
    'Panel_1': {'size': [1334, 750]}, 'btn_ZF': {'at': [667, 60], **button('primary', 260, 92), 'text': ''}, 'Text_QD': {'at': [667, 64], 'style': 'button text'},
    'fnt_ZJDJ': {'text': '12', 'scale': 1.7}, 'Image_YHRW': {'at': [667, 474], 'size': [328, 390], 'picture': 'zhujue_01_1_1.png'},
    'Panel_2': {'at': [0, 0], 'size': [1334, 750]}, 'Image_CBZ': {'at': [420, 420], 'size': [330, 240], 'picture': 'wing.png'}, 'Image_CBY': {'at': [914, 420], 'size': [330, 240], 'picture': 'wing.png', 'flip': True},
}
for old, new, a, b in (('Text_SMQ0', 'Text_SMH0', '70', '72'), ('Text_SMQ1', 'Text_SMH1', '48', '68')):
    given[old] = {'style': 'value', 'px': 30, 'text': a, 'color': [169, 180, 208]}
    given[new] = {'style': 'value', 'px': 34, 'text': b, 'color': [141, 255, 106]}
given['Text_TF'] = {'style': 'value', 'px': 34, 'text': '+1', 'color': [141, 255, 106]}
for name in ('Text_TLSX', 'Text_TLZ', 'Text_ZJTF'):
    given[name] = {'style': 'heading', 'px': 26, 'at': [{'Text_TLSX': 205, 'Text_TLZ': 667, 'Text_ZJTF': 1129}[name], 262]}
page('zhujueshengjiH.csb', given, order=['Panel_2', 'Image_YHRW', 'btn_ZF'], length=120,
     under={'Panel_1': [dim(210), glow(667, 470, 1200, 900), ribbon(667, 704, 520, 76), text('A new level!', 667, 707, 'title')]},
     after={'Image_YHRW': [{'type': 'image', 'at': [667, 340], 'size': [500, 130], 'picture': 'shade_round.png'}, picture('level_now', 667, 402, 150)] + boxes
            + [picture('arrow_small', 205, 194, 40, 28), picture('arrow_small', 667, 194, 40, 28)]})

show()
