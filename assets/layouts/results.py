"""The screens after a battle, with the player's panel on the left and the rewards on the right; and the player's level-up."""
from _build import *

# The player's panel is in the middle of the screen at first. Its own middle is at x = 375.
page('PVEshengli.csb', {'jiangli1': {'at': [292, 0]}, 'jiangli3': {'at': [660, 74]}, 'FileNode_4': {'at': [660, 74]},
                        **{f'jiangli0{i}': {'at': [730, 530 - 112 * i]} for i in range(4)}},
     under={'': [dim(212)]}, over={'': [text('Tap to go on', 667, 40, 'label', px=23, color=[169, 180, 208])]})

RISE = {'scale': [[0, 0.4], [14, 1.12, 'out'], [22, 1, 'both']], 'opacity': [[0, 0], [10, 255]]}


def player(file, won, words_, frames):
    """Adds the player's panel: golden after a victory, grey after a defeat.

    The game adds effects for a new level at fixed positions, so the level and the experience bar cannot move.
    """
    letters = {'color': [92, 28, 12], 'outline': [255, 236, 170, 1]} if won else {'color': [214, 222, 240]}
    page(file, {
        'Panel_1': {'size': [530, 750]}, 'Text_SL': {'at': [375, 681], 'style': 'title', 'px': 48, 'text': words_, **letters},
        'Image_ZJ': {'at': [375, 386], 'size': [520, 500], 'picture': 'zhujue_01_1_1.png', **({} if won else {'color': [128, 140, 176]})},
        'fnt_LV': {'at': [250, 240], 'scale': 0.7, 'text': '11'},
        'LoadingBar_JY': {'at': [407, 240], 'size': [268, 24], 'picture': 'bar_fill-268x24.png', 'percent': 60},
        **({'Node_effIp': {'at': [375, 400]}, 'Node_effDown': {'at': [375, 400]}} if won else {}),
    }, order=(['Node_effDown'] if won else []) + ['Image_ZJ', 'LoadingBar_JY'],
         under={'Panel_1': [{**glow(375, 420, 700, 800, 'ember' if won else 'blue'), 'name': 'light'},
                            *([{**picture('rays.png', 375, 440, 640, 640), 'name': 'rays'}] if won else [])]},
         after={'Image_ZJ': [{'type': 'image', 'at': [375, 226], 'size': [620, 200], 'picture': 'shade_round.png'},
                             {**nine('title_gold' if won else 'title_ash', 375, 676, 450, 96, 1.0), 'name': 'ribbon'},
                             nine('bar_track', 410, 240, 276, 36)], 'LoadingBar_JY': [picture('level_now', 250, 240, 84)]},  # covers the left end of the bar
         length=frames, tracks={
             'ribbon': RISE, 'Text_SL': {'scale': [[0, 0.2], [18, 1.2, 'out'], [28, 1, 'both']], 'opacity': [[0, 0], [12, 255]]},
             'light': {'opacity': [[0, 0], [40, 230 if won else 140, 'out'], [frames, 190 if won else 115, 'both']]},
             **({'rays': {'turn': [[0, 0], [frames, 30, 'out']], 'opacity': [[0, 0], [30, 255, 'out'], [frames, 153, 'both']]}} if won else {}),
             'Image_ZJ': {'at': [[0, [315, 386]], [26, [381, 386], 'out'], [34, [375, 386], 'both']], 'opacity': [[0, 0], [16, 255]]}})


player('jiangli1.csb', True, 'Victory!', 150)
player('jiangli1_0.csb', False, 'Defeat', 241)


def board(title, height, lost=False):
    """Returns a panel with a title. Its upper end stays in place, whatever its height is."""
    return [nine('panel', 320, 620 - height / 2, 640, height), nine('title_ash' if lost else 'title', 320, 602, 380, 76), text(title, 320, 605, 'title', px=34)]


page('jiangli2.csb', {'Image_board': {'at': [960, 375], 'size': [748, 750], 'picture': 'touming.png'}}, length=1)
page('jiangli3.csb', {'Image_board': {'at': [320, 350], **stretched('panel', 640, 540)},
                      'missedBonus': {'at': [320, 162], 'size': [500, 76], 'style': 'sentence', 'px': 25,
                                      'text': 'Bonus missed: Bring Calder', 'visible': False}},
     after={'Image_board': board('Rewards', 540)[1:]}, length=60)

page('jiangli0.csb', {
    'Panel_1': {'size': [500, 104]}, 'Image_JL0': {'at': [41, 44], 'size': [80, 80], 'picture': 'icon_jinbi_big.png'},
    'Text_JLX0': left(104, 46, px=28, text='Gold'), 'Text_JL0': right(474, 46, 'value', px=38, text='500'),
}, under={'Panel_1': [nine('plate', 250, 44, 500, 92)]})


def stronger(y=150):
    """Returns the two buttons that lead to a better team."""
    return {'btn_PD': {'at': [180, y], **button('primary', 240), 'text': 'Draw cards', 'px': 25},
            'btn_QH': {'at': [460, y], **button('second', 240), 'text': 'Level up cards', 'px': 25}}


page('SBjiesuan.csb', {'Panel_1': {'size': [640, 620]}, **stronger(), 'Text_MS': {'at': [320, 482], 'size': [540, 110], 'style': 'sentence', 'px': 25}},
     under={'Panel_1': board('Stand up again', 540, True) + [glow(180, 296, 260, 260, opacity=130), picture('pack_gold', 180, 294, 138),
                                                             picture('kapaiback.png', 430, 296, 104, 158, turn=-9),
                                                             picture('kapaiback.png', 488, 298, 104, 158, turn=8)]})
page('JJCjiesuan.csb', {'Panel_1': {'size': [640, 620]}, 'Text_2': {'at': [320, 176], 'style': 'heading', 'px': 28},
                        'Text_CS': {'at': [320, 368], 'style': 'damage', 'px': 150, 'text': '3'}},
     under={'Panel_1': board('Arena', 500) + [glow(320, 368, 460, 460), picture('rays.png', 320, 368, 440, 440, opacity=90),
                                              disc(320, 368, 262), picture('medallion', 320, 368, 320)]})
page('JJCSBjiesuan.csb', {'Panel_1': {'size': [640, 620]}, 'Text_MS': {'at': [320, 470], 'size': [460, 110], 'style': 'sentence', 'px': 25},
                          'Image_SSZG1': {'at': [225, 300], 'size': [150, 150], 'picture': 'heart_lost_large.png'},
                          'Image_SSZG2': {'at': [415, 300], 'size': [150, 150], 'picture': 'heart_lost_large.png'}},
     under={'Panel_1': board('Arena', 470, True) + [picture('badge_hp', 225, 300, 150), picture('badge_hp', 415, 300, 150)]})


def ladder(file, lost, badge, grade, line, given, **more):
    page(file, {'Panel_1': {'size': [640, 620]}, 'ProjectNode_6': {'at': [320, badge]}, 'Node_Num': {'at': [320, badge]},
                'Text_LV': left(352, grade, 'title', text='12'), **given},
         under={'Panel_1': board('Ladder', 620, lost) + [glow(320, badge, 420, 360, 'blue' if lost else 'ember', opacity=178),
                                                         text('Grade', 338, grade, 'heading', anchor=[1, 0.5]), picture('divider', 320, line, 520, 20)]},
         **more)


ladder('PVPjiesuan.csb', False, 438, 312, 268, {
    'Image_LB': {'at': [320, 166], 'size': [150, 150], 'picture': 'icon_tiantibaoxiang02.png'},
    'Text_LB': {'at': [320, 66], 'style': 'label', 'px': 23, 'text': 'Oak chest'},
    'Image_DB': {'at': [500, 158], 'size': [88, 88], 'picture': 'icon_chengshidaibi1_big.png'}, 'Text_DB': {'at': [520, 66], 'style': 'label', 'px': 23},
    'Text_DB1': left(548, 158, 'value', px=34, text='x5'),
    'noRoom': {'at': [320, 243], 'style': 'sentence', 'px': 23, 'text': 'No room for a chest. Open one to win the next!'},
})
ladder('PVPjiesuan1.csb', True, 446, 326, 294, {
    'Image_DB': {'at': [150, 178], 'size': [48, 48], 'picture': 'icon_chengshidaibi1_big.png'}, 'Text_DB': left(192, 178, px=24, text='City tokens'),
    'Text_DB1': right(508, 178, 'value', text='x2'),
    'Text_MS': {'at': [320, 250], 'size': [420, 64], 'style': 'sentence', 'px': 23}, **stronger(86),
}, over={'Image_DB': [plate(194, 24, 400, 56, z=-1)]})

# ---------------------------------------------------------------- the player's level-up

# The hero rises and spreads her wings, the new level appears on her chest, and three boxes with its benefits rise one after another.
given = {
    'Panel_1': {'size': [1334, 750]}, 'btn_ZF': {'at': [667, 60], **button('primary', 260, 92), 'text': ''},
    'Text_QD': {'at': [667, 64], 'style': 'button text'},
    'fnt_ZJDJ': {'text': '12', 'scale': 1.7}, 'Image_YHRW': {'at': [667, 462], 'size': [437, 420], 'picture': 'zhujue_01_1_1.png'},
    'Panel_2': {'at': [0, 0], 'size': [1334, 750]},
    'Image_CBZ': {'at': [382, 452], 'size': [330, 240], 'scale': 1.33, 'picture': 'wing.png'},
    'Image_CBY': {'at': [952, 452], 'size': [330, 240], 'scale': 1.33, 'picture': 'wing.png', 'flip': True},
    'Text_SMQ0': {'style': 'value', 'px': 27, 'text': '70', 'color': [169, 180, 208]},
    'Text_SMH0': {'style': 'value', 'px': 30, 'text': '72', 'color': [141, 255, 106]},
    'Text_SMQ1': {'style': 'value', 'px': 27, 'text': '48', 'color': [169, 180, 208]},
    'Text_SMH1': {'style': 'value', 'px': 30, 'text': '68', 'color': [141, 255, 106]},
    'Text_TF': {'style': 'value', 'px': 34, 'text': '+1', 'color': [141, 255, 106]}}
boxes, tracks = [], {
    'light': {'opacity': [[0, 0], [30, 255, 'out'], [120, 190, 'both']]},
    'rays': {'turn': [[0, 0], [120, 24, 'out']], 'opacity': [[0, 0], [24, 200, 'out'], [120, 110, 'both']]},
    'ribbon': {'scale': [[0, 0.4], [14, 1.1, 'out'], [22, 1, 'both']], 'opacity': [[0, 0], [10, 255]]},
    'Image_YHRW': {'at': [[0, [667, 402]], [22, [667, 470], 'out'], [32, [667, 462], 'both']], 'opacity': [[0, 0], [14, 255]]},
    'level': {'scale': [[0, 0], [34, 0], [48, 1.15, 'out'], [56, 1, 'both']]},
    'fnt_ZJDJ': {'scale': [[0, 0], [38, 0], [52, 2.1, 'out'], [62, 1.7, 'both']]}}
for wing, side in (('Image_CBZ', -1), ('Image_CBY', 1)):        # the wings unfold from behind her back
    tracks[wing] = {'turn': [[0, -50 * side], [12, -50 * side], [38, 4 * side, 'out'], [48, 0, 'both']],
                    'at': [[0, [667 + 119 * side, 488]], [12, [667 + 119 * side, 488]], [38, [667 + 295 * side, 437], 'out'],
                           [48, [667 + 285 * side, 452], 'both']],
                    'scale': [[0, 0.5], [12, 0.5], [38, 1.38, 'out'], [48, 1.33, 'both']], 'opacity': [[0, 0], [12, 0], [22, 255]]}
for i, (x, head, values) in enumerate(((205, 'Text_TLSX', ('Text_SMQ0', 'Text_SMH0')), (667, 'Text_TLZ', ('Text_SMQ1', 'Text_SMH1')),
                                       (1129, 'Text_ZJTF', ('Text_TF',)))):
    start = 56 + 9 * i
    given[head] = {'style': 'heading', 'px': 26, 'at': [x, 262]}
    boxes.append(group(x, 226, nine('panel', 0, 0, 356, 166), picture('divider', 0, 2, 300, 19),
                       *([picture('arrow_small', 0, -32, 28, 20)] if len(values) > 1 else []), name=f'box_{i}'))
    tracks[f'box_{i}'] = {'at': [[0, [x, -110]], [start, [x, -110]], [start + 16, [x, 234], 'out'], [start + 22, [x, 226], 'both']]}
    for words_ in (head, *values):
        tracks[words_] = {'opacity': [[0, 0], [start + 14, 0], [start + 24, 255]]}
tracks['btn_ZF'] = tracks['Text_QD'] = tracks['Text_TF']  # the button appears with the last box
page('zhujueshengjiH.csb', given, order=['Panel_2', 'Image_YHRW', 'btn_ZF'], length=120, tracks=tracks,
     under={'Panel_1': [dim(252), {**glow(667, 470, 1200, 900), 'name': 'light'}, {**picture('rays.png', 667, 462, 900, 900), 'name': 'rays'}]},
     after={'Image_YHRW': [{'type': 'image', 'at': [667, 330], 'size': [500, 130], 'picture': 'shade_round.png'},
                           {**picture('level_now', 667, 402, 156), 'name': 'level'}, *boxes,
                           group(667, 700, nine('title_gold', 0, 0, 460, 84),
                                 text('A new level!', 0, 4, 'title', color=[92, 28, 12], outline=[255, 236, 170, 1]), name='ribbon')]})

show()
