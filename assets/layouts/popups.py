"""Pop-ups: message boxes, settings, help pages and rewards; and the loading screen."""
from _build import *


MESSAGE = {'style': 'sentence', 'px': 28, 'valign': 'center'}

page('tanchuang.csb', {
    'Panel_CARD': {'size': [700, 400]}, 'Text_1': {'at': [350, 258], 'size': [572, 176], **MESSAGE, 'text': 'Leave the game?'},
    'btn_QX': {'at': [212, 118], **button('second', 220)}, 'btn_QD': {'at': [488, 118], **button('primary', 220)},
}, under={'Panel_CARD': [night(350, 200), nine('popup', 350, 200, 680, 364)]})

page('weikaifang0.csb', {
    'Panel_CARD': {'size': [700, 400]}, 'Text_1': {'at': [350, 258], 'size': [572, 176], **MESSAGE, 'text': 'Choose a hero for your team first.'},
    'btn_QX': {'at': [350, 118], **button('primary', 240), 'text': 'OK'},
}, under={'Panel_CARD': [night(350, 200), nine('popup', 350, 200, 680, 364)]})

# The game makes the background as wide as the text would be in font size 50. The text itself is smaller, so that even the longest
# tips fit on the screen.
page('weikaifang.csb', {
    'Panel_CARD': {'size': [1000, 120]},
    'Text_1': {'at': [500, 60], 'size': [1240, 108], 'valign': 'center', 'style': 'value', 'px': 40, 'text': 'Coming soon!'},
    'Image_BG': {'at': [500, 60], 'size': [1000, 120], 'picture': 'touming.png'}, 'Node_1': {'at': [500, 60]},
}, order=['Image_BG', 'Node_1'])

page('tanchuang1.csb', {
    'Panel_CARD': {'size': [700, 440]}, 'Text_1': {'at': [350, 300], 'size': [440, 84], **MESSAGE},
    'Text_DJ_0': right(372, 214, 'caption', px=26), 'Text_DJ': left(386, 214, 'value', px=30, text='12.40 MB'),
    'btn_QX': {'at': [212, 114], **button('second', 220), 'visible': False}, 'btn_QD': {'at': [350, 114], **button('primary', 240)},
}, under={'Panel_CARD': [night(350, 220), nine('popup', 350, 212, 680, 376), ribbon(350, 400, 380, 70), text('Update', 350, 402, 'title')]})

page('zuanshibuzu.csb', {
    'Panel_CARD': {'size': [700, 440]}, 'Text_DJ': {'at': [350, 402], 'style': 'title', 'px': 32},
    'Text_1': {'at': [432, 306], 'size': [424, 76], **MESSAGE, 'align': 'left'},
    'Text_17': {'at': [432, 224], 'size': [424, 64], 'style': 'sentence', 'px': 24, 'valign': 'center', 'color': [169, 180, 208], 'align': 'left'},
    'btn_FH': {'at': [212, 114], **button('second', 220)}, 'btn_GM': {'at': [488, 114], **button('primary', 240)},
}, under={'Panel_CARD': [night(350, 220), nine('popup', 350, 212, 680, 376), ribbon(350, 400, 520, 70),
                         picture('icon_diamond', 136, 270, 120)]})

# The diamond is inside the price, because the game hides both when the player cannot buy any more today.
page('goumaitili.csb', {
    'Panel_CARD': {'size': [700, 440]},
    'Text_1': left(232, 322), 'Text_DJ': right(616, 322, 'value', px=32, color=[141, 255, 106], text='30'),
    'Text_17': left(232, 270), 'Text_XYCS': right(616, 270, 'value', px=32, text='2'),
    'Text_DB': left(582, 216, 'value', px=32, text='50'),
    'btn_FH': {'at': [212, 114], **button('second', 220)}, 'btn_GM': {'at': [488, 114], **button('primary', 220)},
}, under={'Panel_CARD': [night(350, 220), nine('popup', 350, 212, 680, 376), ribbon(350, 400, 380, 70), text('Stamina', 350, 402, 'title'),
                         picture('icon_stamina', 144, 272, 116)],
          'Text_DB': [text('Cost:', -350, 20, 'sentence', anchor=[0, 0.5]), picture('icon_diamond', -30, 20, 46)]})

page('gengxintishi.csb', {
    'Panel_CARD': {'size': [1334, 750]}, 'Text_1': {'at': [667, 552], 'style': 'title', 'px': 32},
    'Text_DJ': {'at': [667, 456], 'size': [600, 76], **MESSAGE},
    'Text_17': {'at': [667, 386], 'size': [600, 68], 'style': 'sentence', 'valign': 'center', 'color': [169, 180, 208]},
    'btn_GM': {'at': [667, 272], **button('primary', 240)},
}, under={'Panel_CARD': [dim(), nine('popup', 667, 370, 740, 364), ribbon(667, 550, 560, 72)]})

# ---------------------------------------------------------------- settings


def settings(file, buttons, **captions):
    """Adds a settings window with four switches and a row of buttons.

    captions: the text of each button, or its members, by widget name.
    """
    rows = (('Text_YY', 'CheckBox_YY'), ('Text_YX', 'CheckBox_YX'), ('Text_ZD', 'CheckBox_ZD'), ('Text_YY_0', 'CheckBox_LZ'))
    given = {'Panel_tujian': {'size': [1334, 750]}, 'Text_MC': {'at': [667, 639], 'style': 'title'},
             'btn_FH': {'at': [1016, 628], **round_button('button_close')}}
    for i, (name, box) in enumerate(rows):
        y = 544 - 80 * i
        given[name] = left(420, y, px=28)
        given[box] = {'at': [880, y], 'picture': 'tab_off.png', 'mark': 'tab_on.png', 'selected': True}
    for i, name in enumerate(buttons):
        given[name] = {'at': [667 + (i - (len(buttons) - 1) / 2) * (202 if len(buttons) > 2 else 270), 196],
                       **button('second', 190 if len(buttons) > 2 else 250), 'px': 25}
        said = captions.get(name, {})
        given[name].update(said if isinstance(said, dict) else {'text': said})
    page(file, given, under={'Panel_tujian': [dim(), nine('popup', 667, 375, 720, 540), ribbon(667, 636, 520, 76)]})


settings('zhandouxitong.csb', ['btn_BZ', 'btn_LBDH'], btn_BZ={'at': [482, 196], 'size': [220, 84]}, btn_LBDH={'at': [852, 196], **leaving(220)})
settings('xitong.csb', ['btn_GGL', 'btn_LBDH', 'btn_FHDL'], btn_GGL='Notices',
         btn_LBDH={'text': 'Gift code', 'picture': 'button_second_disabled.png', 'pressed': 'button_second_disabled.png'}, btn_FHDL='Log out')

# ---------------------------------------------------------------- help

LAST_TURN = sources.read('tables/common_config.json')['pvp_max_round']


def safe_grades():
    """Returns the grades that players cannot lose, the lowest first, such as "grades 15 to 10 from you, nor grade 5"."""
    ladder, rows = sources.read('tables/server.json')['ladder'], []
    for grade in sorted({ladder['grades'], *ladder['safe_grades']}, reverse=True):
        if rows and grade == rows[-1][-1] - 1:
            rows[-1].append(grade)
        else:
            rows.append([grade])
    first, *others = (f'grades {row[0]} to {row[-1]}' if row[1:] else f'grade {row[0]}' for row in rows)
    return ', nor '.join([first + ' from you', *others])


HELP = {
    'bangzhuSM.csb': ('How to play', [
        ('Swap', 'Swap two neighbouring gems. Three or more of a kind in a row are cleared.'),
        ('Charge', 'Gems charge the first card of their colour; what it has no room for goes to the next. '
                   'Four in a row, or two rows that cross, earn another turn.'),
        ('Strike', 'Skulls make your first card strike the first enemy. Armour goes first, then life.'),
        ('Cast', 'A card with full energy glows. Tap it, and cast its skill in place of a move.'),
        ('Surge', 'With some luck the gems of a colour count double. Five in a row always do.')]),
    'chengzhanSM.csb': ('City war', [
        ('Search', 'Pay some gold to find another Lamplighter, then attack or search on.'),
        ('Trophies', 'A won attack brings trophies, more against the strong. A lost or abandoned one costs a few. Each week they go halfway back to 100.'),
        ('Rewards', 'Winners bring home war tokens for the war shop. A beaten defender loses a little gold.'),
        ('Defence', 'Choose four cards to guard your city while you are away, or your first team does it.'),
        ('Shield', 'After a lost defence nobody can attack you for eight hours.')]),
    'jingjiSM.csb': ('Arena', [
        ('Draft', 'Choose one of three cards, four times. These four are your team.'),
        ('Even ground', f'All drafted cards fight at the same level, yours and theirs. A duel in the Elite Arena ends with turn {LAST_TURN}.'),
        ('The run', 'It ends with ten wins or two losses. To leave a battle is to lose it.'),
        ('Rewards', 'Every win makes the reward larger. Five wins add a gold pack, eight a diamond pack.'),
        ('Keep them', 'At the end you may buy those cards of your draft that you do not own yet.')]),
    'tiantiSM.csb': ('Ladder', [
        ('Stars', f'A won duel lights a star, a lost one puts it out. Win by turn {LAST_TURN}, the last. To leave a duel is to lose it.'),
        ('Grades', 'With all stars lit the next win takes you up a grade. Grade 1 is the best.'),
        ('Safe steps', f'No lost duel takes {safe_grades()}.'),
        ('Chests', 'Winners find chests while a place is free. They open with time, or at once for diamonds.'),
        ('Season', 'A week long. It ends with diamonds for all who fought; then all start one grade lower.')]),
    'zhujueSM.csb': ('Your elements', [
        ('Six colours', 'Every new level gives you one point for the element of your choice.'),
        ('Luck', 'Points make the gems of that colour surge more often: then they count double.'),
        ('Titles', 'Enough points in one element earn a title.'),
        ('Start over', 'Element powder returns all your points.')]),
}
for file, (title, parts) in HELP.items():
    lines, step, px = [], 448 / len(parts), 23 if len(parts) > 4 else 26
    for i, (head, body) in enumerate(parts):
        y = 560 - step * (i + 0.5) + 18
        lines += [text(head, 296, y, 'ink heading', px=26, anchor=[0, 0.5]), text(body, 480, y, 'ink', px=px, anchor=[0, 0.5], w=600, h=96, align='left')]
    page(file, {
        'Panel_1': {'size': [1334, 750]}, 'Image_BG': {'at': [667, 375], **stretched('panel_parchment', 900, 600)},
        'Button_FH': {'at': [1100, 658], **round_button('button_close')},
    }, after={'Image_BG': [ribbon(667, 650, 420, 76), text(title, 667, 653, 'title')] + lines})

# ---------------------------------------------------------------- rewards


def stage(power=150):
    """Returns the background of rewards: a dark screen with light in its middle."""
    return [night(667, 375, 190), glow(667, 400, 1100, 560, opacity=power), nine('panel', 667, 375, 1400, 330), picture('divider', 667, 540, 900, 20),
            picture('divider', 667, 210, 900, 20)]


page('tanchuanTips.csb', {
    'Panel_CARD': {'size': [1334, 750]}, 'Text_1': {'at': [667, 602], 'style': 'title'},
    'Text_17': {'at': [667, 111], 'style': 'button text'},
    'btn_FH': {'at': [667, 375], 'size': [1334, 750], 'picture': 'touming.png', 'zoom': False},  # invisible: a tap anywhere closes the pop-up
    'btn_GM': {'at': [667, 110], **button('primary', 220), 'text': ''},
}, under={'Panel_CARD': stage() + [ribbon(667, 600, 520, 76)]}, order=['btn_FH', 'btn_GM'])

page('jiangliTC.csb', {
    'Image_JL0': {'at': [0, 64], 'size': [122, 122], 'picture': 'icon_jinbi_big.png'},
    'Text_JL0': {'at': [0, -23], 'style': 'value', 'px': 36, 'text': '500'},
    'Text_MC0': {'at': [0, -95], 'size': [206, 64], 'style': 'label', 'px': 26, 'text': 'Gold'},
}, under={'': [glow(0, 42, 330, 330), nine('plate', 0, 42, 180, 182)]})

page('HuoDeNew.csb', {
    'Panel_tujian': {'size': [1334, 750]}, 'Text_JS': {'at': [667, 694], 'style': 'title'},
    'btn_GM': {'at': [667, 70], **button('primary', 240)}, 'Text_YS': {'at': [120, 45], 'style': 'button text'},
}, under={'Panel_tujian': [dim(252), glow(667, 390, 1000, 900, opacity=170), ribbon(667, 692, 560, 76)]})

page('lingqujiangli.csb', {
    'Panel_tujian': {'size': [1334, 750]}, 'Text_JJCJL': {'at': [667, 660], 'style': 'title'},
    'Text_JLSM': {'at': [667, 592], 'style': 'sentence'}, 'Text_JG': {'at': [667, 602], 'style': 'sentence'},
    'Text_JGT': {'at': [667, 566], 'style': 'sentence', 'color': [169, 180, 208]},
    'Queding': {'at': [527, 11]},
    **{f'ProjectNode_{5 + count}': {'at': [605 - 125 * count, 0]} for count in (1, 2, 3, 4)},  # start of a row with this many rewards; five fit on the screen
}, under={'Panel_tujian': [dim(236), glow(667, 400, 1200, 700, opacity=140), nine('panel', 667, 372, 1400, 320),
                           {**picture('lamp_cold.png', 667, 372, 133, 280), 'name': 'nothingWon', 'visible': False}, ribbon(667, 658, 560, 76)]})

page('tuijian.csb', {
    'Panel_tujian': {'size': [1334, 750]}, 'Text_DGT': {'at': [667, 696], 'style': 'title', 'px': 32},
    'Text_JS': right(694, 66), 'Text_YS': left(758, 66, 'value', px=34, text='360'),
    'Text_Z': {'at': [1150, 700], 'style': 'value', 'px': 25, 'text': '1260'},
    'btn_GM': {'at': [1174, 66], **button('primary', 220), 'text': 'Buy'}, 'bnt_FH': {'at': [160, 66], **button('second', 220), 'text': 'No, thanks'},
    'btn_HJ': plus(1150, 700, 170),
}, under={'Panel_tujian': [dim(235), glow(667, 400, 1300, 900, opacity=130), ribbon(667, 694, 640, 76), plate(1150, 700, 170),
                           picture('icon_diamond', 1072, 700, 52), plate(667, 66, 620, 60), picture('icon_diamond', 726, 66, 50)]})

page('zhaohuanshi.csb', {
    'Panel_3': {'at': [-300, -180], 'size': [600, 360]}, 'Text_NR': {'at': [300, 262], 'size': [460, 80], 'style': 'sentence'},
    'Text_XH': hidden(style='caption'), 'Text_JB': right(258, 184, 'caption', px=24), 'Text_JBS': left(318, 184, 'value', px=30, text='2000'),
    'btn_QX': {'at': [176, 96], **button('second', 200), 'text': ''}, 'Text_QX': {'at': [100, 45], 'style': 'button text'},
    'btn_QD': {'at': [424, 96], **button('primary', 200), 'text': ''}, 'Text_QD': {'at': [100, 45], 'style': 'button text'},
}, order=['btn_QX', 'btn_QD'], under={'Panel_3': [dim(at=[-368, -195]), nine('popup', 300, 180, 600, 370), picture('icon_gold', 290, 184, 44)]})

page('Loading.csb', {
    'Panel_tujian': {'size': [1334, 750]}, 'Image_BG': {'at': [667, 375], 'size': [1334, 750], 'picture': '1_card_load.jpg'},
    'Text_2': {'at': [667, 62], 'size': [1180, 72], 'style': 'sentence', 'text': '', 'outline': [8, 8, 20, 2]},
    'LoadingBar_1': {'at': [667, 8], 'size': [1334, 16], 'picture': 'load_bar.png', 'percent': 0},
}, after={'Image_BG': [picture('load_track.png', 667, 11, 1334, 22)]})

show()
