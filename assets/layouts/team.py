"""The team screens: the background, the slots for cards, the tabs on the left and the panels for each kind of battle on the right."""
from _build import *

page('junqi.csb', {'Image_back': {'at': [667, 375], 'size': [1334, 750], 'picture': 'bg_table.jpg'}})

slots = {'Panel_1': {'size': [864, 500]}}
for i, (x, y, words_) in enumerate(((217, 374, 'Text_11_0'), (647, 374, 'Text_22_0'), (217, 124, 'Text_33_0'), (647, 124, 'Text_44_0'))):
    slots[f'Image_ZW{i + 1}'] = {'size': [420, 244], 'picture': 'slot.png'}
    slots[words_] = {'at': [x - 11, y - 52], 'style': 'sentence', 'px': 24, 'color': [169, 180, 208]}
    slots[f'plus_{i}'] = {'at': [x - 11, y + 16], 'size': [72, 72], 'picture': 'button_plus.png'}
page('youbiankuang_0.csb', slots, length=120,
     tracks={f'plus_{i}': {'scale': [[0, 1], [60, 1.12, 'both'], [120, 1, 'both']]} for i in range(4)})

page('junqizuo.csb', {'Panel_GD': {'size': [190, 750]}, 'Image_DL': {'size': [100, 110], 'picture': 'touming.png', 'visible': False}})
page('biandui.csb', {
    'btn_YY': side_tab(38, zoom=False), 'Image_YYY': side_tab(38, True),
    'Text_YY': {'at': [58, 39], 'style': 'label', 'px': 23, 'text': 'Team 1'},
    'Text_JS': {'at': [69, 39], 'size': [78, 60], 'style': 'label', 'px': 19, 'color': [169, 180, 208], 'text': 'Opens at Lv. 12'},
    'Image_JS': {'at': [16, 41], 'size': [25, 29], 'picture': 'padlock.png'},
}, order=['btn_YY', 'Image_YYY'])

page('junshang.csb', {
    'Panel_5': {'at': [0, -96], 'size': [1334, 96]}, 'Text_TL': amount(720, 48, text='48/60'), 'btn_TL': plus(720, 48, 190), 'btn_FH': back(at=[1284, 46]),
    'btn_FQ': {'at': [950, 48], **button('second', 190, 80, 0.95), 'px': 24, 'text': 'Give up'},
    'btn_SM': {'at': [1130, 46], **round_button('button_help', 80)}, 'btn_SM0': {'at': [1130, 46], **round_button('button_help', 80)},
    'yourTeam': left(137, 48, 'title', text='Your team'),
    'roomRule': left(137, 48, px=22, size=[470, 76], align='left', valign='center', text='Let the garden take 2 enemies\nIt takes one for 12 green gems',
                     visible=False),
}, under={'Panel_5': [top_shade(48), *money('icon_stamina', 720, 48, 190)]})

page('junxia.csb', {'Panel_GD': {'size': [1334, 108]}, **arrows()}, under={'Panel_GD': [strip()]})


def right_panel(file, panel, given, decor, over=None):
    page(file, {panel: {'size': [294, 750]}, **given}, under={panel: [nine('panel', 143, 388, 290, 530)] + decor}, over=over)


right_panel('junyou.csb', 'Panel_5', {
    'btn_KSZD': fight(), 'Text_ZD1': {'at': [95, 184], 'style': 'button text', 'px': 30}, 'Text_ZD2': left(230, 205, 'value', px=32, text='6'),
    'Image_TT': {'at': [143, 512], 'size': [204, 204], 'picture': 'tuteng_1.png'},
    'Text_CSMC': {'at': [143, 374], 'style': 'title', 'text': 'Thornwick'},
}, [picture('divider', 143, 322, 220), glow(95, 205, 300, 240), picture('icon_stamina', 200, 205, 48)])

right_panel('tiantiyou.csb', 'Panel_1', {
    'btn_KSZD': fight(), 'Text_ZD1': {'at': [95, 184], 'style': 'button text', 'px': 30}, 'Text_2': left(230, 205, 'value', px=32, text='4'),
    'ProjectNode_6': {'at': [143, 510]}, 'Node_Down': {'at': [143, 510]}, 'Node_Num': {'at': [143, 510]},
    'Text_LV': {'at': [196, 360], 'style': 'title', 'text': '12'},
}, [picture('divider', 143, 314, 220), text('Grade', 120, 360, 'heading'), glow(95, 205, 300, 240), picture('icon_stamina', 200, 205, 48)])

right_panel('JJCYB.csb', 'Panel_5', {
    'Text_CS': {'at': [143, 517], 'style': 'large value', 'px': 84, 'color': [255, 224, 146], 'text': '3'},
    'Image_SSZG1': {'at': [100, 348], 'size': [76, 76], 'picture': 'heart_lost.png'},
    'Image_SSZG2': {'at': [186, 348], 'size': [76, 76], 'picture': 'heart_lost.png'},
    'btn_KSZD': fight(), 'Text_XHTL': left(210, 60, 'value', px=32, text='4'), 'Text_SL': {'at': [75, 39], 'style': 'button text', 'px': 30},
    'btn_KSZD1': {**fight(), 'at': [143, 205]}, 'Text_SL1': {'at': [75, 39], 'style': 'button text', 'px': 30},
    'btn_LQJL': {'at': [143, 205], **button('primary', 220)}, 'Text_QD': {'at': [110, 45], 'style': 'button text'},
}, [text('Wins', 143, 620, 'heading'), disc(143, 514, 146), picture('medallion', 143, 514, 178), text('Lives', 143, 400, 'caption'),
    picture('heart.png', 100, 348, 76, 76), picture('heart.png', 186, 348, 76, 76),
    picture('divider', 143, 292, 220)], {'btn_KSZD': [picture('icon_stamina', 180, 60, 48)]})

page('tiantizuo.csb', {'Panel_1': {'size': [190, 120]}, 'btn_PHB': {'at': [66, 72], **round_button('hub_ranks', 84)}},
     under={'Panel_1': [text('Ranking', 66, 18, 'label', px=22)]})
page('BTC_jq_0.csb', {'Image_lock': {'at': [356, 112], 'size': [53, 60], 'picture': 'padlock.png'}})

page('junqiXQ.csb', {'Panel_1': {'size': [240, 200]}, 'Image_TT': {'at': [50, 150], 'size': [80, 80], 'picture': 'tuteng_0.png'},
                     'Text_MC': {'at': [162, 150], 'size': [140, 70], 'style': 'name', 'px': 23, 'text': 'The Bellringers'}})
page('junqiXQ1.csb', {'Panel_1': {'size': [240, 100]},
                      'Text_NR': {'at': [120, 50], 'size': [212, 92], 'style': 'sentence', 'px': 20, 'text': 'All cards of the team gain 1 attack.'}})

# The ladder badge: a shield with the stars of a grade above it. The last of the four layouts has a number instead.
for kind, count in enumerate((3, 4, 5, 0)):
    given, stars = {}, []
    for i in range(count):
        spread = (i - (count - 1) / 2) * (52 if count < 5 else 44)
        at = [spread, 84 - abs(spread) ** 2 / 330]
        given[f'Image_XJ{i}'] = {'at': at, 'picture': 'star_dark.png', 'size': [44, 44]}
    if not count:
        given['fnt_SZ'] = {'at': [16, 82], 'scale': 0.9, 'text': '12'}
        stars = [picture('star_lit', -32, 84, 44)]
    page(f'dengji{kind}.csb', given, under={'': [picture('ladder_badge', 0, -12, 170)] + stars})

show()
