"""Dialogues, the tutorial and missions; the opponents before a duel; and the screens until the player reaches the hub."""
from _build import *

page('juqing1.csb', {
    'Panel_tujian': {'size': [1334, 750]},
    'Image_ZJ': {'at': [260, 330], 'size': [520, 660], 'picture': 'zhujue_01_1.png'},
    'Image_NPC': {'at': [1074, 330], 'size': [520, 660], 'picture': 'zhujue_01_1.png', 'visible': False},
    'Image_DHBG': {'at': [667, 90], **stretched('panel', 1334, 200)},
    'Text_NR': {'at': [667, 80], 'size': [1040, 120], 'style': 'sentence', 'px': 28, 'valign': 'center', 'align': 'left',
                'text': 'They look ready. But where is the enemy?'},
    'Image_MZBG': {'at': [236, 190], **stretched('title', 400, 64)}, 'Image_MZBG_0': {'at': [1098, 190], **stretched('title', 400, 64)},
    'Text_MZ': {'at': [236, 192], 'style': 'name', 'px': 28, 'text': 'Rowena'},
    'Text_MZ_0': {'at': [1098, 192], 'style': 'name', 'px': 28, 'text': 'Marshal Corvane'},
})

page('juqing.csb', {
    'Panel_tujian': {'size': [1334, 750], 'z': 1},       # in front of the embers
    'Image_ZJ': {'at': [0, 0], 'anchor': [0, 0], 'size': [520, 660], 'picture': 'zhujue_01_1.png'},
    'Image_NPC': {'at': [1074, 330], 'size': [520, 660], 'picture': 'touming.png'},
    'Text_NR': {'at': [667, 78], 'size': [1160, 120], 'style': 'sentence', 'px': 31, 'valign': 'center', 'align': 'left',
                'text': 'Four this time, and they are singing.'},
    'Image_MZBG': {'at': [236, 190], **stretched('title', 400, 64)}, 'Image_MZBG_0': {'at': [1098, 190], **stretched('title', 400, 64)},
    'Text_MZ': {'at': [236, 192], 'style': 'name', 'px': 28, 'text': 'Rowena'},
    'Text_MZ_0': {'at': [1098, 192], 'style': 'name', 'px': 28, 'text': 'Marshal Corvane'},
    'Text_GQM': {'at': [667, 692], 'style': 'title', 'text': 'The First Alarm'}, 'btn_TG': {'at': [1224, 690], **button('second', 170, 80, 0.95), 'px': 25},
}, order=['Image_ZJ', 'Image_NPC', 'Image_MZBG', 'Image_MZBG_0'], under={'': [{**picture('story.jpg', 667, 375, 1334, 750), 'name': 'ground'}]},
     after={'Image_NPC': [nine('panel', 667, 40, 1440, 300)]}, before={'Text_GQM': [ribbon(667, 690, 560, 76)]})

for file, x, words_, w in (('XinShouYinDao1.csb', 150, 800, 980), ('XinShouYinDao4.csb', 1184, 550, 900)):
    page(file, {
        'Panel_1': {'size': [1334, 750]}, 'Image_TX': {'at': [x, 170], 'size': [260, 300], 'picture': 'pic_xinshoutouxiang01.png'},
        'Text_NR': {'at': [words_, 104], 'size': [w, 130], 'style': 'sentence', 'px': 30, 'align': 'left',
                    'text': 'These are your cards. They fight for you and hold your line.'},
    }, under={'Panel_1': [nine('panel', 667, 102, 1300, 184)]})

for file, tail in (('XinShouYinDao2.csb', 350), ('XinShouYinDao5.csb', 70)):
    page(file, {
        'Panel_1': {'size': [1334, 750]}, 'Panel_4': {'at': [667, 375], 'anchor': [0.5, 0.5], 'size': [420, 150]},
        'Text_NR': {'at': [210, 78], 'size': [364, 112], 'style': 'ink', 'px': 23, 'text': 'Swap two neighbouring gems.'},
    }, under={'Panel_4': [picture('speech_tail.png', tail, 2, 40, 34, **({'flip': True} if tail < 200 else {})),
                          nine('panel_parchment', 210, 78, 420, 150, 0.75)]})

page('XinShouYinDao3.csb', {
    'Panel_CARD': {'size': [700, 460]}, 'Text_1': {'at': [350, 432], 'style': 'title'},
    'Text_DJ': {'at': [350, 262], 'size': [560, 190], 'style': 'sentence', 'text': 'Defeat every enemy card.'},
    'btn_GM': {'at': [350, 108], **button('primary', 250)},
}, under={'Panel_CARD': [nine('popup', 350, 220, 690, 420), ribbon(350, 430, 440, 76)]})
page('XinShouYinDao6.csb', {
    'Panel_CARD': {'size': [700, 420]}, 'Text_1': {'at': [350, 392], 'style': 'title'},
    'Text_DJ': {'at': [350, 200], 'size': [560, 220], 'style': 'sentence', 'text': 'Every victory makes your cards fonder of you.'},
}, under={'Panel_CARD': [night(350, 210, 200), nine('popup', 350, 200, 690, 390), ribbon(350, 390, 440, 76)]})

page('KaiShiZhanDou2.csb', {
    'Panel_1': {'size': [1334, 750]}, 'Image_L': {'at': [320, 352], 'size': [552, 700], 'picture': 'zhujue_01_1.png'},
    'Image_R': {'at': [1058, 352], 'size': [552, 700], 'picture': 'zhujue_01_1.png'},
}, under={'Panel_1': [picture('duel.jpg', 667, 375, 1334, 750)]},
     over={'Panel_1': [{'type': 'image', 'at': [667, 90], 'size': [1334, 180], 'picture': 'shade.png'}, disc(667, 375, 230),
                       picture('crossed_swords', 667, 375, 170)]})

# ---------------------------------------------------------------- login and choice of the hero

page('denglu.csb', {
    'Panel_4': {'size': [1334, 750], 'visible': False}, 'Text_5': right(180, 716, 'caption'), 'Text_4': left(190, 716, 'value', px=22, text='100001'),
    'Text_5_0': {'at': [110, 666], 'style': 'caption'}, 'Button_6': {'at': [110, 640], **button('second', 170, 80, 0.95), 'px': 22, 'text': 'Log out'},
}, under={'': [picture('login.jpg', 667, 375, 1334, 750), picture('logo.png', 667, 540, 760, 420)]})

page('SJCS_en.csb', {
    'Panel_1': {'size': [1334, 750]}, 'btn_DL': {'at': [667, 200], **button('primary', 320, 104), 'text': ''},
    'Text_1': {'at': [160, 57], 'style': 'button text', 'px': 36},
    'btn_GG': {'at': [1264, 680], **round_button('hub_events')}, 'LoadingBar_1': hidden(picture='bar_fill-120x16.png'),
    'Image_JD': hidden(picture='touming.png'),
}, order=['btn_DL'])
page('SJCS0.csb', {
    'Panel_1': {'size': [740, 200]}, 'btn_FC': {'at': [200, 90], **button('second', 320, 96)}, 'Text_1': {'at': [200, 94], 'style': 'button text', 'px': 25},
    'btn_FC_0': hidden(picture='touming.png'), 'btn_DL': {'at': [560, 90], **button('primary', 300, 96), 'text': 'Play as guest'},
}, order=['btn_FC'])

page('xuanzejuese.csb', {
    'Panel_tujian': {'size': [1334, 750]}, 'Image_JSRWH': {'at': [667, 366], 'size': [488, 600], 'picture': 'zhujue_01.png'},
    'btn_WOMAN': {'at': [226, 400], 'size': [210, 210], 'picture': 'choice_0.png'},
    'btn_MAN': {'at': [1108, 400], 'size': [210, 210], 'picture': 'choice_1.png'},
    'Image_YX1': {'at': [226, 400], 'size': [270, 270], 'picture': 'choice_ring.png'},
    'Image_YX2': {'at': [1108, 400], 'size': [270, 270], 'picture': 'choice_ring.png'},
    'Image_namebg': {'size': [285, 60], 'picture': 'plate.png', 'slice': slices('plate')}, 'btn_SJ': {'at': [806, 67], **round_button('button_dice', 80)},
    'btn_KSLC': {'at': [1136, 67], **button('primary', 330, 92), 'text': ''}, 'Text_KSLC': {'at': [1136, 71], 'style': 'button text'}, 'btn_FH': back(),
}, order=['Node_1', 'Image_JSRWH', 'btn_WOMAN', 'btn_MAN', 'Image_YX1', 'Image_YX2', 'btn_KSLC'],
     under={'Panel_tujian': [picture('login.jpg', 667, 375, 1334, 750), {'type': 'panel', 'at': [0, 0], 'size': [1334, 750], 'fill': [20, 26, 52, 90]},
                             glow(667, 430, 900, 820), picture('rays_soft.png', 667, 430, 860, 860)]},
     after={'Image_JSRWH': [{'type': 'image', 'at': [667, 70], 'size': [1334, 140], 'picture': 'shade.png'}, ribbon(667, 703, 520, 76),
                            text('Who lights the lamps?', 667, 706, 'title')]})

show()
