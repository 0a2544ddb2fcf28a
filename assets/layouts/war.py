"""The city war: the search for an opponent, both cities, the defenders and the defence log."""
from _build import *

page('chengzhan.csb', {'Panel_tujian': {'size': [1334, 750]}}, order=['Panel_tujian'], length=60,
     under={'Panel_tujian': [picture('war.jpg', 667, 375, 1334, 750)]})
page('ChengShi_Up.csb', {
    'Panel_5': {'size': [1334, 96]}, 'bnt_FH': back(at=[1284, 46]), 'Text_JB': amount(780, 48, text='128450'), 'btn_QJ': plus(780, 48, 190),
    'Text_DB': amount(1000, 48, text='12'), 'btn_SM': {'at': [1170, 46], **round_button('button_help', 80)},
}, under={'Panel_5': [top_shade(48), text('City war', 40, 48, 'title', anchor=[0, 0.5]), *money('icon_gold', 780, 48, 190), plate(1000, 48, 150),
                      picture('icon_war_token', 936, 48, 52)]})
page('ChengShi_Down.csb', {
    'Panel_5': {'size': [1334, 108]}, 'Text_JLSJ': left(30, 72, 'caption', px=23), 'Text_JLSJ1': left(256, 72, 'value', px=25, text='3 days'),
    'Text_JLSJ2': left(30, 36, 'caption', px=23),
    'btn_FSZR': {'at': [750, 54], **button('second', 216, 84), 'text': 'Defenders', 'px': 25},
    'btn_FSRZ': {'at': [982, 54], **button('second', 216, 84), 'text': 'Defence log', 'px': 25},
    'btn_CZSD': {'at': [1214, 54], **button('second', 216, 84), 'text': 'War shop', 'px': 25},
    'Image_HDT': {'at': [1080, 90], 'size': [30, 30], 'picture': 'red_dot.png'},
}, under={'Panel_5': [strip(54, 108)]})


def own(x):
    """Returns the widgets for a player's trophies and the time for which their shield lasts."""
    return {'Text_JBEI': {'at': [x, 368], 'style': 'large value', 'px': 46, 'text': '112'},
            'Image_BH': {'at': [x - 64, 312], 'size': [46, 46], 'picture': 'badge_armour.png'}, 'Text_BHTime': left(x - 32, 312, 'value', px=25, text='7h 42m')}


def cup(x):
    """Returns the picture of a trophy with its background."""
    return [glow(x, 486, 460, 400), picture('rays_soft.png', x, 486, 300, 300), disc(x, 486, 178), picture('icon_trophy', x, 488, 124)]


page('ChengShi_Middle.csb', {
    'Panel_5': {'size': [1334, 750]}, **own(667), 'btn_SS': {'size': [150, 120], 'picture': 'search.png'},
    'Text_QD': {'at': [670, 156], 'style': 'button text', 'px': 22}, 'Text_XH': left(812, 172, 'value', px=30, text='160'),
}, order=['btn_SS'], under={'Panel_5': [nine('panel', 667, 370, 560, 520), ribbon(667, 626, 420, 76), text('My city', 667, 629, 'title'), *cup(667),
                                        glow(670, 172, 300, 240), picture('icon_gold', 782, 172, 46),
                                        text('Win trophies from another Lamplighter!', 667, 268, 'sentence', px=24)]})
page('ChengShi_Left.csb', {
    'Panel_5': {'size': [560, 750]}, **own(280), 'Text_MC': {'at': [280, 619], 'style': 'title'},
    'btn_SS': {'at': [280, 185], **button('second', 260, 92), 'text': ''}, 'Text_QD': {'at': [280, 189], 'style': 'button text', 'px': 25},
    'Text_XH': left(278, 262, 'value', px=28, text='160'),
}, order=['btn_SS'], under={'Panel_5': [nine('panel', 280, 372, 460, 520), ribbon(280, 616, 380, 76), *cup(280), picture('icon_gold', 248, 262, 44)]})
page('ChengShi_Right.csb', {
    'Panel_5': {'size': [1334, 750]}, 'Text_MBXX': {'at': [945, 619], 'style': 'title', 'px': 32}, 'Text_ZJMC': left(890, 542, 'heading', px=34, text='Tallow'),
    'sp_LVM': left(890, 496, 'value', px=24), 'fnt_LV': {'at': [930, 496], 'anchor': [0, 0.5], 'scale': 0.55, 'text': '12'},
    'Image_TT': {'at': [760, 480], 'size': [182, 182], 'picture': 'tuteng_2.png'}, 'Text_ZCMC': {'at': [760, 364], 'style': 'name', 'text': 'Anvil Deep'},
    'Text_DSDS': left(890, 446, 'caption', px=23), 'Text_Time': left(1078, 446, 'value', px=25, text='29m 12s'),
    'Text_MBXX2': left(890, 396, 'caption', px=23), 'Text_JBIC': left(1122, 396, 'value', px=28, color=[141, 255, 106], text='+14'),
    'Text_MBXX1': left(890, 346, 'caption', px=23), 'Text_JBIC1': left(1122, 346, 'value', px=28, color=[255, 138, 120], text='-7'),
    'Image_JIB': {'at': [700, 190], 'size': [54, 54], 'picture': 'icon_chengzhandaibi_big.png'}, 'Text_DB': left(738, 190, 'value', px=28, text='22'),
    'Text_DB_0': left(866, 190, 'value', px=28, text='10'),
    'btn_ZDZB': {'size': [150, 120], 'picture': 'button_fight_normal.png', 'pressed': 'button_fight_pressed.png'},
    'Text_QD': {'at': [1005, 164], 'style': 'button text', 'px': 27},
}, order=['btn_ZDZB'], under={'Panel_5': [nine('panel', 945, 372, 720, 520), ribbon(945, 616, 460, 76), picture('divider', 945, 290, 600, 20),
                                          picture('icon_trophy', 1096, 396, 36), picture('icon_trophy', 1096, 346, 36), glow(1005, 185, 300, 240),
                                          text('Reward', 780, 240, 'caption', px=23), picture('icon_reputation', 832, 190, 54)]})

# ---------------------------------------------------------------- search

page('Search_Left.csb', under={'': [picture('war_left.jpg', 333.5, 375, 667, 750)]})
page('Search_Right.csb', under={'': [picture('war_right.jpg', 333.5, 375, 667, 750)]})
page('search.csb')
# The game puts the root 50 points to the left of the middle of the screen and 40 points below it. This moves the magnifier back.
x, y = 50, 40
CIRCLE = [[0, [x, y + 60]], [15, [x + 70, y], 'both'], [30, [x, y - 60], 'both'], [45, [x - 70, y], 'both'], [60, [x, y + 60], 'both']]
page('FangDaJing.csb', under={'': [disc(x, y, 360), text('Searching...', x, y - 214, 'heading'),
                                   {**picture('magnifier', x, y + 60, 150), 'name': 'glass'}]}, length=60, tracks={'glass': {'at': CIRCLE}})

# ---------------------------------------------------------------- defenders and log

page('chengzhanjunqi.csb', under={'': [table()]})
page('BianDui_Up.csb', {'Panel_5': {'size': [1334, 96]}, 'bnt_FH': back(at=[1284, 46])},
     under={'Panel_5': [top_shade(48), text('Who guards your city?', 40, 48, 'title', anchor=[0, 0.5])]})
page('BianDui_Down.csb', {'Panel_GD': {'size': [1334, 108]}, 'btn_JTZ': {'at': [42, 54], 'size': [80, 92], 'picture': 'arrow_touch.png'},
                          'btn_JTY': {'at': [1292, 54], 'size': [80, 92], 'picture': 'arrow_touch_right.png'}}, under={'Panel_GD': [strip(54, 108)]})
# The backgrounds are at the positions of the cards. The areas on which players can drop cards are a little lower.
page('BianDui_Left.csb', {'Panel_1': {'size': [900, 750]}, **{f'Image_ZW{i}': {'size': [412, 244], 'picture': 'touming.png'} for i in range(1, 5)}},
     under={'Panel_1': [part for y in (512, 252) for x in (296, 706) for part in (
         {'type': 'image', 'at': [x, y], 'size': [392, 234], 'picture': 'panel_soft.png', 'slice': slices('panel')},
         picture('button_plus', x, y + 16, 72), text('Tap to add a card', x, y - 52, 'sentence', px=24, color=[169, 180, 208]))]})
page('BianDui_Right.csb', {
    'Panel_5': {'size': [294, 750]}, 'Image_TT': {'at': [143, 512], 'size': [204, 204], 'picture': 'tuteng_0.png'},
    'Text_CSMC': {'at': [143, 374], 'style': 'title', 'text': 'Larkhaven'},
    'btn_KSZD': {'at': [143, 205], **button('primary', 230, 92), 'text': ''}, 'Text_QD': {'at': [143, 209], 'style': 'button text'},
}, order=['btn_KSZD'], under={'Panel_5': [nine('panel', 143, 388, 290, 530), picture('divider', 143, 322, 220)]})

page('fangshourizhi.csb', {'Panel_tujian': {'size': [1334, 750]}, 'Text_1': {'at': [667, 300], **NOTHING}}, order=['Panel_tujian'],
     under={'Panel_tujian': [table()]}, over={'Text_1': nothing_here()})
page('Log_Up.csb', {'Panel_5': {'size': [1334, 96]}, 'bnt_FH': back(at=[1284, 46]), 'Text_MS': left(40, 48, 'title')},
     under={'Panel_5': [top_shade(48)]})
# The shields for a successful and a failed defence are inside their ribbons, so that the game hides them together.
page('Log_Middle.csb', {
    'Panel_1': {'size': [340, 655]}, 'Image_FSSL': {'at': [170, 574], **stretched('title_green', 312, 84)},
    'Image_FSSB': {'at': [170, 574], **stretched('title', 312, 84)},
    'Text_MC': {'at': [170, 579], 'size': [240, 60], 'style': 'label', 'px': 23}, 'Text_MC1': {'at': [170, 579], 'size': [252, 60], 'style': 'label', 'px': 19},
    'Text_MBXX': {'at': [170, 382], 'style': 'caption', 'px': 22}, 'Text_WJMC': {'at': [170, 348], 'style': 'name', 'px': 28, 'text': 'Tallow'},
    'Text_LV': right(174, 308, 'value', px=24), 'Text_LV2': left(180, 308, 'value', px=24, text='12'),
    'Text_JBIC': left(174, 244, 'value', px=34, text='118'), 'Text_SJ': {'at': [170, 196], 'style': 'caption', 'px': 22, 'text': '2 hours ago'},
    'Image_JL': {'at': [170, 92], **stretched('plate', 220, 66)}, 'Image_DB': {'at': [142, 92], 'size': [48, 48], 'picture': 'icon_chengzhandaibi_big.png'},
    'Text_DB': left(182, 92, 'value', px=30, text='5'), 'Image_SS': hidden(picture='touming.png'), 'Image_1': hidden(picture='touming.png'),
    'btn_FS': {'at': [170, 104], **button('primary', 250, 88), 'text': ''}, 'Text_QD': {'at': [170, 108], 'style': 'button text', 'text': 'Fight back'},
}, order=['btn_FS', 'Image_FSSL', 'Image_FSSB', 'Image_JL'],
     under={'Panel_1': [nine('panel', 170, 314, 326, 580), picture('divider', 170, 278, 250, 16), picture('icon_trophy', 136, 244, 60)]},
     over={'Image_FSSL': [glow(156, -68, 220, 220, 'blue'), picture('badge_armour', 156, -68, 122)], 'Image_FSSB': [picture('shield_broken', 156, -68, 120)],
           'Image_JL': [text('You won', 110, 84, 'caption', px=21)]})

show()
