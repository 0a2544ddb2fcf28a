"""The hub: the ring with the four kinds of battles, the player at the upper left, and their money at the upper right."""
from _build import *

# Round buttons: widget, drawing, caption, x, y, size.
ROUND = [('btn_ZJ', 'hub_hero', 'Hero', 395, 80, 92), ('btn_TJ', 'hub_cards', 'Cards', 531, 80, 92), ('btn_CK', 'hub_packs', 'Packs', 667, 80, 92),
         ('btn_RW', 'hub_tasks', 'Tasks', 803, 80, 92), ('btn_SC', 'hub_shop', 'Shop', 939, 80, 92),
         ('btn_YXAJ', 'hub_mail', 'Mail', 70, 548, 80), ('btn_HYL', 'hub_friends', 'Friends', 70, 432, 80), ('btn_LT', 'hub_chat', 'Chat', 70, 316, 80),
         ('btn_HD', 'hub_events', 'Events', 1264, 548, 80), ('btn_SZ', 'hub_settings', 'Settings', 1264, 432, 80)]
CLOSED = ('btn_ZJ', 'btn_RW')          # buttons that are dark until the player has unlocked them
DOTS = {'Image_R0': 'btn_ZJ', 'Image_R1': 'btn_RW', 'Image_R2': 'btn_CK', 'Image_R3': 'btn_TJ', 'Image_R5': 'btn_HD', 'Image_R6': 'btn_HD',
        'Image_R7': 'btn_YXAJ'}
MEANS = (('icon_stamina', 784, 172, 'Text_TI', 'btn_TI', '48/60'), ('icon_gold', 992, 180, 'Text_M', 'btn_QIAN', '128450'),
         ('icon_diamond', 1210, 176, 'Text_H', 'btn_ZUAN', '1260'))

given, grounds, captions = {'Panel_tujian': {'size': [1334, 750]}}, [], []
places = {}
for name, drawing, caption, x, y, size in ROUND:
    given[name] = {'at': [x, y], **round_button(drawing, size), **({'disabled': f'{drawing}_dark.png'} if name in CLOSED else {})}
    captions.append(text(caption, x, y - size / 2 - 14, 'label'))
    places[name] = (x + size * 0.36, y + size * 0.36)
given['btn_HYL'].update(picture='hub_friends_dark.png', pressed='hub_friends_dark.png')  # dark, because the game has no friends list yet
for dot, home in DOTS.items():
    given[dot] = {'at': list(places[home]), 'picture': 'red_dot.png', 'size': [30, 30]}
given['Image_R4'] = {'at': [376, 360], 'picture': 'red_dot.png', 'size': [30, 30], 'scale': 1.7}  # inside a picture that is 450 points wide
for icon, x, w, number, more, sample in MEANS:
    given[number], given[more] = amount(x, 706, text=sample), plus(x, 706, w)
    grounds += money(icon, x, 706, w)
for i, kind in enumerate(('maoxian', 'tianti', 'jingjichang', 'chengzhan'), 1):
    given[f'Image_{i}'] = {'size': [450, 450], 'picture': f'btn_normal_{kind}.png'}
    given[f'Image_{i}_0'] = {'at': [225, 225], 'size': [450, 450], 'picture': f'btn_mohu_{kind}.png', 'opacity': 0}
    given[f'Image_{i}_S'] = {'at': [225, 188], 'size': [92, 105], 'picture': 'padlock.png'}

given.update({
    'btn_ZJBK': {'at': [70, 686], 'size': [110, 110], 'picture': 'touming.png'},
    'Image_ZJ': {'at': [70, 686], 'size': [92, 92], 'picture': 'icon_touxiang01.png'},
    'touxiangkuang': {'at': [70, 686]}, 'Node_1': {'at': [0, 0], 'scale': 0.91},        # the game draws the experience ring in Node_1
    'Text_ZJMC': left(132, 706, 'name', px=24, text='Rowena'), 'Text_LV1': left(132, 676, 'value', px=21, text='Lv.'),
    'Text_LV': left(166, 676, 'value', px=21, text='11'),
    'Text_VIP': hidden(), 'Text_VIPN': hidden(), 'LoadingBar_1': hidden(picture='bar_fill-120x16.png'),
    'Image_ZX': {'at': [667, 60], 'size': [20, 20], 'picture': 'touming.png'},
    'btn_TTBX': {'at': [1172, 56], 'anchor': [0, 0], 'size': [136, 119], 'picture': 'chest.png'},
    'Image_TTGbg': {'at': [1240, 116], 'size': [260, 230], 'picture': 'glow_ember.png'},
    'Image_SJBG': {'at': [1240, 36], **stretched('plate', 140, 38, 0.86), 'visible': False},
    'Text_SJWB': {'at': [1250, 36], 'style': 'value', 'px': 21, 'text': '3h 12m', 'visible': False},
    'Image_SJZ': {'at': [1184, 36], 'size': [20, 20], 'picture': 'touming.png', 'visible': False},
    'btn_tag4': {'at': [1004, 395], 'size': [80, 80], 'picture': 'touming.png', 'touch': False},
    'btn_tag12': {'at': [667, 600], 'size': [80, 80], 'picture': 'touming.png', 'touch': False},
})
# When the hub opens, day breaks, the valley grows and the captions rise. Then the light behind the ring pulses. Buttons do not
# move, so that players can tap them.
page('123.csb', given,
     order=['Node_4', 'Image_3', 'Image_2', 'Image_4', 'Image_1', 'Panel_10', 'Panel_11', 'Panel_12', 'Panel_13', 'Image_TTGbg', 'btn_TTBX', 'Image_SJBG',
            'btn_ZJBK', 'Image_ZJ', 'touxiangkuang'],
     under={'Panel_tujian': [{**picture('bg_city0.jpg', 667, 375, 1334, 750), 'name': 'valley'},
                             {'type': 'image', 'name': 'night', 'at': [667, 375], 'size': [1334, 750], 'picture': 'night.png'}],
            'touxiangkuang': [picture('energy_socket', 0, 0, 118)]},
     before={'Image_3': [{**glow(667, 420, 1000, 800), 'name': 'light'}], 'btn_ZJBK': [nine('plate', 208, 690, 264, 74)]},
     after={'touxiangkuang': grounds + [group(0, 0, *captions, name='captions')]}, length=441,
     tracks={'valley': {'scale': [[0, 1.06], [55, 1, 'out']]}, 'night': {'opacity': [[0, 200], [45, 0, 'out']]},
             'captions': {'at': [[0, [0, -46]], [14, [0, -46]], [38, [0, 4], 'out'], [48, [0, 0], 'both']], 'opacity': [[0, 0], [16, 0], [40, 255]]},
             'light': {'opacity': [[0, 0], [55, 80, 'out'], [148, 130, 'both'], [240, 80, 'both']]},
             'btn_TTBX': {'turn': [[0, 0], [240, 0], [262, -4, 'both'], [274, 4, 'both'], [286, -3, 'both'], [298, 3, 'both'], [310, 0, 'both'], [440, 0]]},
             'Image_TTGbg': {'opacity': [[0, 0], [240, 0], [241, 90], [340, 255, 'both'], [440, 90, 'both']]}})

show()
