"""The battle: the board, the cards of both sides, the clocks and the numbers."""
from _build import *


def stone(name, x, y, size, px, maximum):
    """Returns the widgets and the socket of an energy stone. The game scales the stone to 0.7, and to 0.9 while it pulses."""
    holder, count = ('sp_MCOST', 'Text_MCOST') if maximum else ('sp_COST', 'Text_COST')
    return {
        name: {'at': [x, y], 'scale': size / 72 * 1.25},
        holder: {'at': [0, 0], 'scale': 0.7, 'picture': 'energy_bed.png'},
        count: value(0, 0, px * 72 / size / 1.25, outline=[20, 13, 10, 2.6], text='6'),
    }, {holder: [picture('energy_socket', 0, 0, 72 / 1.25)]}


def battle_card(file, enemy):
    x, other = (38, 197) if enemy else (234, 56)  # enemies have their energy on the left, where the settings button never covers it
    given, after = {
        'Panel_CARD': {'size': [272, 172]},
        'Image_YH': {'at': [136, 86], 'size': [252, 138], 'picture': 'night.png', **({'flip': True} if enemy else {})},
        'sp_BK': {'at': [136, 86], 'picture': 'card_frame_0-268x150-85.png'},
        'sp_BK/Image_COLORBG0': quality(134, 75, 268, 150, 0.85),
        'sp_MJBK': {'at': [136, 86], 'picture': 'card_frame_max-268x150-85.png', 'visible': False},
        'sp_MJBK/Image_COLORBG0': quality(134, 75, 254, 136, 0.85),
        'sp_FS': {'at': [x, 126], 'visible': False}, 'Text_FS': value(0, 0, 33, outline=[20, 13, 10, 2.6], text='9'),
        'sp_ATK': {'at': [36, 39], 'picture': 'icon_gongji_01.png', 'scale': 0.91}, 'Text_ATK': value(57, 39, 30, anchor=[0, 0.5], text='12'),
        'sp_HJ': {'at': [113, 39], 'picture': 'icon_fang.png', 'scale': 0.91}, 'Text_HJ': value(134, 39, 30, anchor=[0, 0.5], text='5'),
        'sp_HP': {'at': [188, 39], 'picture': 'icon_xue.png', 'scale': 0.91}, 'Text_HP': value(209, 39, 30, anchor=[0, 0.5], text='27'),
        'Node_TXD': {'at': [136, 86]},
        'sp_COLOR': {'at': [other, 135], 'picture': 'icon_pinzhi1.png', 'size': [72, 30.6]},
    }, {'Image_YH': [{'type': 'image', 'at': [136, 56], 'size': [252, 74], 'picture': 'shade.png'}]}
    sockets = {}
    for name, maximum in (('sp_YSBK', False), ('sp_MJYSBK', True)):
        widgets, ring = stone(name, x, 126, 72, 32, maximum)
        given.update(widgets)
        sockets.update(ring)
    given['sp_MJYSBK']['visible'] = False
    page(file, given, after=after, before=sockets, under={'sp_FS': [picture('energy_full', 0, 0, 84)]})


battle_card('BTC.csb', False)
battle_card('BTC2.csb', True)

# The back of a card. The root is in its middle, because the game turns the card around it.
page('BTC_0.csb', under={'': [picture('night.png', 0, 0, 256, 146), picture('medallion', 0, 0, 96), picture('energy_8_all', 0, 0, 62),
                              picture('card_frame_0-268x150-85.png', 0, 0, 268, 150)]})

page('BTC_jq.csb', {
    'Panel_CARD': {'size': [412, 254]},
    'Image_YH': {'at': [206, 127], 'size': [380, 222], 'picture': 'night.png'},
    'sp_BK': {'at': [206, 127], 'picture': 'card_frame_0-402x244-115.png'},
    'sp_BK/Image_COLORBG0': quality(201, 122, 402, 244, 1.15),
    'sp_MJBK': {'at': [206, 127], 'picture': 'card_frame_max-402x244-115.png', 'visible': False},
    'sp_MJBK/Image_COLORBG0': quality(201, 122, 384, 226, 1.15),
    **stone('sp_YSBK', 354, 198, 88, 38, False)[0], **stone('sp_MJYSBK', 354, 198, 88, 38, True)[0],
    'sp_ATK': {'at': [46, 42], 'picture': 'icon_gongji_01.png', 'scale': 1.09}, 'Text_ATK': value(71, 42, 36, anchor=[0, 0.5], text='12'),
    'Text_HJ': value(189, 42, 36, anchor=[0, 0.5], text='5'),
    'sp_HP': {'at': [282, 42], 'picture': 'icon_xue.png', 'scale': 1.09}, 'Text_HP': value(307, 42, 36, anchor=[0, 0.5], text='27'),
    'sp_COLOR': {'at': [80, 170], 'picture': 'icon_pinzhi1.png', 'size': [84, 35.7]},
    'lable_NAME': {'at': [28, 84], 'anchor': [0, 0.5], 'style': 'name', 'text': 'Marshal Corvane'},
    'Image_DJH': {'at': [84, 206], **stretched('plate', 100, 40, 0.91)}, 'Text_HJ_0_0': value(32, 20, 21), 'Text_WMJDJ': value(68, 20, 24, text='12'),
    'Image_DJM': {'at': [84, 206], **stretched('plate', 100, 40, 0.91), 'visible': False}, 'Text_HJ_0_0_0': value(32, 20, 21, color=[255, 224, 146]),
    'Text_MJDJS': value(68, 20, 24, text='15', color=[255, 224, 146]),
}, after={
    'Image_YH': [{'type': 'image', 'at': [206, 72], 'size': [380, 130], 'picture': 'shade.png'}],
    'Text_ATK': [sprite('icon_fang.png', 164, 42, 1.09)],
    **stone('sp_YSBK', 354, 198, 88, 38, False)[1], **stone('sp_MJYSBK', 354, 198, 88, 38, True)[1],
})

page('zhupan.csb', {
    'Panel_zhupan': {'size': [1334, 750]},
    'Image_ZPBG': {'at': [667, 375], 'size': [1334, 750], 'picture': 'night.png'},
    'Image_ZPBG_0': {'at': [663, 365], 'size': [700, 700], 'picture': 'night.png'},
    'Image_ZP': {'at': [663, 365], 'size': [700, 700], 'picture': 'touming.png'},      # no picture, because the background already contains the frame
    'sp_ZP': {'picture': 'touming.png'},
    'our': {'at': [505, 711]}, 'enemy': {'at': [825, 711]}, 'pvp_set': {'at': [1300, 718]}, 'HuiH': {'at': [663, 722]},
})

page('HuiH.csb', {'fnt_HHS': {'at': [44, 1], 'scale': 0.56, 'text': '1'}}, under={'': [ribbon(0, 0, 210, 58), text('Turn', -24, 1, 'name')]})
page('Time.csb', {'Text_WF': {'at': [0, -4], 'style': 'value', 'px': 30, 'text': '30'}}, under={'': [picture('clock', 0, 0, 66)]})
page('Set.csb', {'btn_SZ': {'at': [0, 0], 'picture': 'settings_touch.png', 'size': [80, 80]}})
page('upMp.csb', {'fnt_FS': {'at': [0, 0], 'text': '9'}})

page('hurt.csb', {'Text_QD': {'at': [0, 0], 'style': 'damage', 'text': '-7'}},
     under={'': [{**glow(0, 0, 230, 150), 'name': 'light'}]}, length=30,
     tracks={'Text_QD': {'scale': [[0, 0.4], [5, 1.2, 'out'], [9, 1, 'both']], 'at': [[0, [0, 0]], [9, [0, 6]], [30, [0, 30], 'out']],
                         'opacity': [[20, 255], [30, 0, 'in']]},
             'light': {'scale': [[0, 0.3], [6, 1, 'out']], 'opacity': [[0, 200], [6, 200], [22, 0, 'in']]}})

page('XSTS.csb', under={'': [
    {'type': 'node', 'name': 'hint', 'nodes': [picture('pic_tips.png', 0, 0, 860, 84, slice=[110, 8, 110, 8]),
                                               text('The first turn of a duel never earns an extra turn.', 0, 0, 'sentence')]}]},
     length=60, tracks={'hint': {'opacity': [[0, 0], [20, 255, 'out']], 'at': [[0, [0, -16]], [20, [0, 0], 'out']]}})


def skill_editor():
    """Adds the skill editor for developers. The game replaces each text field with an edit box of 180 x 50 points."""
    rows = {
        'Selection': [f'XZ{i}' for i in range(1, 6)], '': [f'XZ{i}' for i in range(6, 11)],
        'Skill': ['ID', 'Type', 'Dothing', 'LogicStage'],
        'Logic': [f'Parameter{i}' for i in range(1, 5)], 'Numbers': ['Num1', 'Num2'],
    }
    given = {'Panel_100': {'size': [1334, 750], 'fill': [5, 6, 16, 235], 'touch': True}, 'Text_Error': left(240, 160, text='A box is empty.'),
             'Button_2': {'at': [1120, 160], **button('second', 200), 'text': 'Save'}}
    captions = [text('Slot', 60, 260, 'caption', anchor=[0, 0.5]), text('Shares its targets', 990, 260, 'caption', anchor=[0, 0.5])]
    for row, (caption, fields) in enumerate(rows.items()):
        y = 620 - 70 * row
        captions.append(text(caption, 60, y + 25, 'caption', anchor=[0, 0.5]))
        given.update({f'TextField_{name}': {'at': [240 + 200 * i, y]} for i, name in enumerate(fields)})
    tick = {'picture': 'tick_off.png', 'mark': 'tick_on.png'}
    for slot in range(1, 7):
        given[f'CheckBox_Skill{slot}'] = {'at': [160 + 100 * slot, 260], **tick}
        captions.append(text(str(slot), 200 + 100 * slot, 260, 'value', px=26))
    given['CheckBox_Skill7'] = {'at': [950, 260], **tick}
    page('SkillLayer.csb', given, under={'Panel_100': captions})


skill_editor()

show()
