"""Tasks, events, mail, notices and chat."""
from _build import *


def hanging(file, given, decor, title):
    """Adds the bar at the top of a screen. The game puts its root at the upper edge, so the bar is below it."""
    page(file, {'Panel_1': {'at': [0, -96], 'size': [1334, 96]}, **given},
         under={'Panel_1': [top_shade(48), text(title, 137, 48, 'title', anchor=[0, 0.5]), *decor]})


def award(x, y, icon, count):
    """Returns the icon and the amount of one reward."""
    return {icon: {'at': [x, y], 'size': [44, 44], 'picture': 'icon_jinbi_big.png'}, count: left(x + 28, y, 'value', px=23, text='500')}


# ---------------------------------------------------------------- tasks

page('renwu.csb', {
    'Panel_tujian': {'size': [1334, 750]}, 'Text_MRRWTS0': {'at': [740, 92], 'style': 'sentence', 'px': 24},
    'Text_MRRWTS1': {'at': [740, 54], 'style': 'caption'},
    'Text_MRRWTS2': {'at': [740, 310], **NOTHING}, 'Text_MRRWTS3': {'at': [740, 310], **NOTHING},
}, order=['Panel_tujian'], length=60, under={'Panel_tujian': [table()]},
     over={'Text_MRRWTS2': nothing_here('lamp_burning.png'), 'Text_MRRWTS3': nothing_here('lamp_burning.png')})
column('RenWu_Down.csb', (('btn_ZXRW', 'Image_YYY', 'Text_ZXRW'), ('btn_MRRW', 'Image_MRRW', 'Text_MRRW')))
hanging('RenWu_Up.csb', {'bnt_FH': back(at=[1284, 46]), 'Text_TI': amount(640, 48, text='48/60'), 'btn_TI': plus(640, 48, 170),
                         'Text_M': amount(860, 48, text='128450'), 'btn_QIAN': plus(860, 48, 186),
                         'Text_H': amount(1080, 48, text='1260'), 'btn_ZUAN': plus(1080, 48, 170)},
        [*money('icon_stamina', 640, 48, 170), *money('icon_gold', 860, 48, 186), *money('icon_diamond', 1080, 48, 170)], 'Tasks')

CELL = [nine('panel', 555, 85, 1106, 162)]
TASK = {'Panel_CARD': {'size': [1110, 170]}, 'Image_RWIC': {'at': [90, 86], 'size': [100, 100], 'picture': 'icon_jinbi_big.png'},
        'Text_FBMC': left(164, 118, 'name', text='Light in Larkhaven'),
        'Text_XX': left(164, 82, px=22, text='Win 3 battles there'), 'Text_JL': left(164, 44, 'caption'), **award(282, 44, 'Image_JL0', 'Text_JL0'),
        **award(420, 44, 'Image_JL1', 'Text_JL1'), **award(558, 44, 'Image_JL2', 'Text_JL2')}
page('renwuneirong.csb', {
    **TASK, 'Text_QW': {'at': [770, 85], 'style': 'value', 'px': 26, 'text': '1/3'},
    'btn_QW': {'at': [960, 85], **button('second', 200, 80, 0.95), 'text': 'Go', 'px': 26},
    'btn_LQ': {'at': [960, 85], **button('primary', 200, 80, 0.95), 'text': ''},
    'Text_LQ': {'at': [100, 43], 'style': 'button text', 'px': 26}, 'Image_ZTBG0': {'at': [555, 85], **stretched('panel', 1106, 162)},
    'Image_ZTBG1': {'at': [555, 85], 'size': [1106, 162], 'picture': 'panel_ember.png', 'slice': slices('panel')},
}, order=['Image_ZTBG0', 'Image_ZTBG1', 'btn_QW', 'btn_LQ'], after={'Image_ZTBG1': [disc(90, 86, 122)]})
page('renwuneirong1.csb', {
    **TASK, 'Text_QW': {'at': [770, 85], 'style': 'value', 'px': 26, 'text': '1/3'},
    'btn_SXRW': {'at': [960, 85], **button('second', 200, 80, 0.95), 'text': ''}, 'Text_SXRW': {'at': [100, 43], 'style': 'button text', 'px': 25},
    'btn_LQ': {'at': [960, 85], **button('primary', 200, 80, 0.95), 'text': '', 'visible': False},
    'Text_LQ': {'at': [100, 43], 'style': 'button text', 'px': 26}, 'Text_YSXRW': {'at': [960, 85], 'style': 'caption'},
}, order=['btn_SXRW', 'btn_LQ'], under={'Panel_CARD': CELL + [disc(90, 86, 122)]})
page('renwuneirong2.csb', {
    'Panel_CARD': {'size': [900, 145]}, 'Image_RWIC': {'at': [74, 52], 'size': [68, 68], 'picture': 'icon_jinbi_big.png'},
    'Text_FBMC': left(136, 69, 'name', px=24, text='Light in Larkhaven'), 'Text_XX': left(136, 34, px=22, text='Win 3 battles there'),
    'Text_QW': {'at': [800, 52], 'style': 'value', 'px': 30, 'text': '1/3'},
}, under={'Panel_CARD': [nine('panel', 450, 52, 896, 104, 0.75), disc(74, 52, 84)]})

# ---------------------------------------------------------------- events

page('KFLB.csb', under={'': [table()]}, length=60)
hanging('KFLB_UP.csb', {'bnt_FH': back(at=[1284, 46]), 'Text_JB': amount(860, 48, text='128450'), 'btn_JB': plus(860, 48, 186),
                        'Text_ZUAN': amount(1080, 48, text='1260'), 'btn_ZUAN': plus(1080, 48, 170)},
        [*money('icon_gold', 860, 48, 186), *money('icon_diamond', 1080, 48, 170)], 'Events')
given = {'Panel_GD': {'size': [188, 654]}, 'Image_DL': {'size': [100, 110], 'picture': 'touming.png', 'visible': False}}
entries = (('Panel_0', 'btn_KZH', 'Image_KZHY', 'Text_KZH'), ('Panel_1', 'btn_YY', 'Image_YYY', 'Text_YY'), ('Panel_2', 'btn_SC', 'Image_SCY', 'Text_SC'),
           ('Panel_3', 'btn_JL', 'Image_JLY', 'Text_JL'))
for panel, name, mark, words_ in entries:
    given[panel], given[name] = {'size': [188, 76]}, side_tab(38, zoom=False)
    given[mark] = {'at': [0, 38], 'anchor': [0.263, 0.5], 'size': [190, 80], 'picture': 'tab_side_chosen.png'}
    given[words_] = {'at': [60, 39], 'size': [116, 64], 'style': 'label', 'px': 20}
page('KFLB_L.csb', given, order=[e[1] for e in entries] + [e[2] for e in entries] + [e[3] for e in entries],
     over={e[0]: [{**picture('red_dot', 128, 66, 30), 'name': 'waiting'}] for e in entries})

page('KFLB_R1.csb', under={'': [nine('panel', 194, 336, 326, 632), glow(194, 360, 400, 520), picture('zhujue_01_1_1.png', 194, 306, 330, 392),
                                {'type': 'image', 'at': [194, 112], 'size': [296, 190], 'picture': 'shade.png'},
                                ribbon(194, 606, 322, 72), text('Launch gift', 194, 609, 'title', px=30),
                                text('Come back every day of the first week!', 194, 80, 'sentence', px=24, w=280, h=90)]})
page('KFLB_R.csb', {
    'Panel_CARD': {'size': [800, 145]}, 'Text_TS': {'at': [76, 74], 'size': [92, 76], 'style': 'name', 'px': 28, 'text': 'Day one'},
    'Text_SJ': {'at': [702, 74], 'size': [140, 70], 'style': 'caption', 'px': 22, 'text': 'In 3 days'},
    'btn_LQ': {'at': [702, 74], **button('primary', 154, 84, 0.9), 'text': ''}, 'Text_LQ': {'at': [702, 77], 'style': 'button text', 'px': 26},
    'Image_YJLQ': {'at': [702, 74], 'size': [88, 88], 'picture': 'stage_won.png'},
    'Image_ZTBG1': {'at': [400, 72], **stretched('panel', 796, 138)},
    **{f'Image_ZYBG{i}': {'at': [224 + 136 * i, 88], **stretched('plate', 78, 70)} for i in range(4)},
    **{f'Image_JL{i}': {'at': [224 + 136 * i, 88], 'size': [62, 62], 'picture': 'icon_jinbi_big.png'} for i in range(4)},
    **{f'Text_JL{i}': {'at': [224 + 136 * i, 66], 'style': 'value', 'px': 22, 'text': '500'} for i in range(4)},
    **{f'Text_MC{i}': {'at': [224 + 136 * i, 36], 'style': 'label', 'px': 20, 'scale': 1.33, 'text': 'Gold'} for i in range(4)},
}, order=['Image_ZTBG1', 'btn_LQ'],
     under={'Panel_CARD': [{'type': 'image', 'at': [400, 72], 'size': [796, 138], 'picture': 'panel_cold.png', 'slice': slices('panel')}]})

# The seven days of the sign-in: four in the upper row and three in the lower one, where the last day is larger. The game darkens past
# days with a rectangle as large as the frame's `size`. The frame is therefore smaller than the panel and scaled up, so that the panel's
# shadow stays free.
week, grounds = {'Panel_1': {'size': [1334, 654]}}, []
for i in range(7):
    w = 250 if i < 6 else 524
    x, y = (330 + 272 * i, 494) if i < 4 else (330 + 272 * (i - 4) + (137 if i == 6 else 0), 242)
    grounds += [nine('panel', x, y, w, 236), *([glow(x, y + 12, 500, 210), picture('rays_soft.png', x, y + 14, 210, 210)] if i == 6 else [])]
    week.update({
        f'Text_SJ{i}': {'at': [x, y + 90], 'style': 'name', 'px': 24, 'text': f'Day {i + 1}'},
        f'Image_BGL{i}': {'at': [x, y], 'anchor': [0.5, 0.5], 'size': [w - 12, 224], 'scale': [w / (w - 12), 236 / 224],
                          'picture': 'card_frame_max.png', 'slice': [56] * 4},
        f'Image_LGZ{i}': {'at': [x, y + 10], 'size': [230, 210], 'picture': 'glow_ember.png'},
        f'Image_{i}': {'at': [x + w / 2 - 33, y - 81], 'size': [54, 54], 'picture': 'stage_won.png'},
        f'Image_JB{i}': {'at': [x, y + 22], 'size': [104, 104], 'picture': 'icon_jinbi_big.png'},
        f'Text_JBS{i}': {'at': [x, y - 49], 'style': 'value', 'px': 32, 'text': '500'},
        f'Text_JB{i}': {'at': [x, y - 85], 'style': 'label', 'px': 32, 'scale': 0.88, 'text': 'Gold'}})
week.update({'btn_LQ': {'at': [742, 52], **button('primary', 260, 84), 'text': ''}, 'Text_LQ': {'at': [742, 56], 'style': 'button text', 'text': 'Claim'},
             'Text_CZSJ': {'at': [1130, 52], 'style': 'caption', 'text': '12:34:56'}})
page('KFLB_R2.csb', week, order=[f'Image_LGZ{i}' for i in range(7)] + [f'Image_JB{i}' for i in range(7)] + ['btn_LQ'], length=60, under={'Panel_1': grounds})

page('ShouChong.csb', {'Panel_1': {'size': [1334, 654]}, 'btn_CZ': {'at': [960, 96], **button('primary', 280, 92), 'text': ''},
                       'Text_CZ': {'at': [960, 100], 'style': 'button text', 'px': 30}},
     order=['btn_CZ'], under={'Panel_1': [nine('panel', 756, 320, 1120, 600), glow(480, 330, 760, 760), picture('20_card_cha.png', 470, 330, 441, 560),
                                          ribbon(960, 540, 520, 76), text('First top-up', 960, 543, 'title'),
                                          text('Sorrel Stormwing', 960, 452, 'heading'),
                                          text('joins you with your first purchase,', 960, 408, 'sentence', px=24), picture('icon_gold', 890, 256, 110),
                                          text('2000', 1016, 256, 'large value'),
                                          text('and brings gold for the road:', 960, 368, 'sentence', px=24)]})
page('ChouKaJiangLi1.csb', {
    'Panel_CARD': {'size': [1184, 169]}, 'Text_WZ0': left(216, 122, 'title', px=38), 'Text_WZ3': {'at': [600, 124], 'style': 'label', 'px': 23},
    'Text_WZ1': left(216, 80, px=24), 'Text_WZ2': left(216, 49, px=24),
    'Text_Time': {'at': [946, 112], 'style': 'caption', 'px': 22}, 'Text_Time1': {'at': [966, 63], 'style': 'value', 'px': 28, 'text': '12:34:56'},
}, under={'Panel_CARD': [nine('panel', 573, 86, 1096, 158), picture('packs.png', 122, 88, 160, 130), ribbon(600, 122, 226, 50), plate(946, 62, 250, 54),
                         picture('clock', 840, 62, 60), picture('hands', 840, 62, 60)]})
page('ChouKaJiangLi2.csb', {
    'Text_25': left(146, 104, 'name', px=29, text='Draw 9 cards'), 'Panel_CARD': {'size': [1100, 170]}, 'Text_QWF': left(146, 64, 'value', px=26, text='3/9'),
    'btn_QW': {'at': [954, 85], **button('second', 210, 88), 'text': ''}, 'Text_QW': {'at': [105, 47], 'style': 'button text'},
    'btn_LQ': {'at': [954, 85], **button('primary', 210, 88), 'text': ''}, 'Text_LQ': {'at': [105, 47], 'style': 'button text'},
    'Image_YJLQ': {'at': [954, 85], 'size': [100, 100], 'picture': 'stage_won.png'},
    **{f'Image_ZYBG{i}': {'at': [766 - 114 * i, 85], 'size': [108, 108], 'picture': 'round_plate-108x108.png'} for i in range(3)},
    **{f'Image_JL{i}': {'at': [766 - 114 * i, 96], 'size': [62, 62], 'picture': 'icon_jinbi_big.png'} for i in range(3)},
    **{f'Text_JL{i}': {'at': [766 - 114 * i, 56], 'style': 'value', 'px': 22, 'text': '300'} for i in range(3)},
}, order=['Panel_CARD'], under={'Panel_CARD': [nine('panel', 550, 85, 1096, 160), picture('hub_cards', 84, 85, 92)]})

# ---------------------------------------------------------------- mail, notices, chat

page('YouJian.csb', {'Panel_1': {'size': [1334, 750]}, 'Text_2': {'at': [667, 703], 'style': 'title'},
                     'Button_FH': {'at': [1284, 700], **round_button('button_close')}}, length=60,
     under={'Panel_1': [table(), top_shade(), picture('lamp', 60, 696), ribbon(667, 700, 420, 76),
                        {'type': 'node', 'name': 'noLetters', 'at': [0, 0], 'visible': False, 'nodes': [
                            plate(255, 544, 274, 104), picture('mail_read.png', 163, 544, 64, 64),
                            text('No letters today', 292, 544, 'caption', px=21)]}]})
page('YouJianR.csb', {
    'Panel_1': {'size': [1334, 750]}, 'Text_BT': {'at': [846, 586], 'style': 'ink heading', 'px': 34, 'text': 'Welcome'},
    'Text_NR': {'at': [846, 444], 'size': [778, 200], 'style': 'ink', 'px': 27, 'align': 'left', 'valign': 'top',
                'text': 'Two things. Line up gems. Eat something.'},
    'FileNode_1': {'at': [430, 164]}, 'Text_SJ': right(560, 116, 'caption', px=23, color=[112, 78, 44]),
    'Text_SJ1': left(568, 116, 'ink heading', px=24, text='6 days'),
    'btn_LQ': {'at': [1140, 118], **button('primary', 220), 'text': ''}, 'Text_LQ': {'at': [110, 45], 'style': 'button text'},
}, under={'Panel_1': [nine('panel_parchment', 846, 350, 872, 590), picture('watermark.png', 846, 352, 366, 366),
                      picture('seal_lamp.png', 1222, 590, 100, 100)]})
page('YouJianR1.csb', {'Panel_1': {'size': [150, 160]}, 'Image_JL0': {'at': [75, 110], 'size': [80, 80], 'picture': 'icon_jinbi_big.png'},
                       'Text_JL0': {'at': [75, 82], 'style': 'value', 'px': 23, 'text': '300'},
                       'Text_MC0': {'at': [75, 31], 'size': [154, 54], 'style': 'ink', 'px': 21, 'text': 'Gold'}},
     under={'Panel_1': [plate(75, 110, 96, 96)]})


def entry(file, given, order):
    w = given['Panel_1']['size'][0]
    ground = {'type': 'panel', 'at': [14, 14], 'size': [w - 28, 84], 'fill': [13, 18, 38, 255]}  # hides the text of an empty list, which is below
    page(file, given, order=order, under={'Panel_1': [ground, nine('plate', w / 2, 56, w - 6, 104)]})


entry('YouJianL.csb', {'Panel_1': {'size': [280, 112]}, 'Image_YYY': {'at': [140, 56], **stretched('button_primary_normal', 276, 110)},
                       'Image_YJ0': {'at': [36, 56], 'size': [48, 48], 'picture': 'hub_mail.png'},
                       'Image_YJ1': {'at': [36, 56], 'size': [48, 48], 'picture': 'mail_read.png'},
                       'Text_JS': {'at': [167, 73], 'size': [202, 54], 'style': 'label', 'px': 19, 'align': 'left', 'text': 'Welcome'},
                       'Text_SJ': {'at': [167, 33], 'size': [202, 26], 'style': 'label', 'px': 20, 'align': 'left', 'color': [214, 206, 186],
                                   'text': '2026.12.22'}}, ['Image_YYY'])
entry('GGzuobiankuang.csb', {'Panel_1': {'size': [270, 112]}, 'Image_YYY': {'at': [135, 56], **stretched('button_primary_normal', 266, 110)},
                             'Text_JS': {'at': [135, 56], 'size': [210, 70], 'style': 'label', 'px': 23, 'text': 'The lamps are lit'},
                             'Image_DGT': {'at': [30, 84], 'size': [30, 30], 'picture': 'touming.png'},
                             'Image_HD': {'at': [248, 92], 'size': [30, 30], 'picture': 'red_dot.png'}}, ['Image_YYY'])
page('GG.csb', {'Panel_1': {'size': [1334, 750]}, 'Text_2': {'at': [660, 695], 'style': 'title'},
                'Button_FH': {'at': [1262, 676], **round_button('button_close')}},
     under={'Panel_1': [dim(), nine('popup', 660, 348, 1220, 690), ribbon(660, 692, 420, 76)]})
page('noticeiOS_Asia.csb', {         # raised, so that it starts at the height of the first title
    'Panel_1': {'at': [0, 34], 'size': [830, 650]}, 'btn_QD': {'at': [415, 52], **button('primary', 240, 80, 0.95)},
    'ScrollView_1': {'size': [750, 300], 'inner': [750, 600]},
    'Text_HDJSN': hidden(style='sentence', text=''), 'Text_HDJS': {'style': 'heading', 'visible': False, 'text': ''},
}, under={'Panel_1': [nine('plate', 412, 335, 824, 456), picture('lamp_shadow.png', 690, 216, 180, 234)]})

page('liaotian.csb', {
    'Panel_1': {'size': [930, 750]}, 'Panel_3': {'size': [930, 110]}, 'btn_FS': {'at': [660, 46], **button('primary', 200, 80, 0.95), 'px': 28},
    'btn_FH': {'at': [876, 706], **round_button('button_close', 80)},
    'Text_LT': left(40, 720, 'title'), 'Text_5': {'at': [842, 52], 'size': [130, 60], 'style': 'caption', 'px': 21},
    'Node_1': {'at': [430, 330]},
}, order=['Panel_3'], under={'Panel_1': edge_window(440, 980, 690, 90)},
     over={'Node_1': [glow(0, 200, 420, 420, opacity=90), picture('lamp_burning.png', 0, 206, 190, 400), text('Nobody has said a word yet.', 0, 0, 'heading'),
                      text('Somebody has to begin. Say hello!', 0, -44, 'caption', px=24)]})
for file, side in (('yonghu.csb', 1), ('yonghu1.csb', -1)):
    anchor = [0, 0.5] if side > 0 else [1, 0.5]
    page(file, {
        'Panel_1': {'at': [0, 0], 'size': [0, 0]}, 'Image_TX': {'at': [44 * side, 40], 'size': [72, 72], 'picture': 'icon_touxiang01.png'},
        'Text_MZ': {'at': [96 * side, 64], 'anchor': anchor, 'style': 'label', 'px': 21, 'color': [255, 224, 146], 'text': 'Tallow'},
        'Text_NR': hidden(style='ink', text=''), 'Text_TIME': {'at': [400 * side, 104], 'style': 'caption', 'px': 20, 'text': '12:34'},
        'Image_BG': {'at': [90 * side, 46], 'anchor': [0, 0] if side > 0 else [1, 0], 'size': [4, 4], 'picture': 'touming.png'},
    }, after={'Image_TX': [picture('energy_socket', 44 * side, 40, 90)]})

show()
