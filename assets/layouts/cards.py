"""Large cards, and the screens that show a card's skills."""
from _build import *


def face(file, w, h, rim=0, **more):
    """Adds the layout of a card of w x h points.

    rim: width of the golden frame that the game adds at the highest level. Everything else is smaller by as much.
    """
    inner = (w - 4 - 2 * rim, h - 4 - 2 * rim)
    x, y = w / 2, h / 2
    ground = {'kapai_0.csb': 'card_ground.png', 'manjikapai.csb': 'card_ground_gold.png'}.get(file)
    given = {
        'bnt_BG': {'size': [w, h], 'picture': ground, 'touch': False, 'zoom': False} if ground else {'at': [x, y], 'size': [w, h], 'picture': 'touming.png'},
        'Image_YH': {'at': [x, y], 'size': [inner[0] - 18, inner[1] - 18], 'picture': 'night.png'},
        'Image_COLORBG0': quality(x, y, *inner, 1.25),
        'lable_NAME': {'at': [x, 140], 'style': 'name', 'px': 26, 'outline': [52, 16, 8, 1.2], 'scale': 1.1, 'text': 'Marshal Corvane'},
        'Text_ZZMC': {'at': [x, 97], 'style': 'caption', 'px': 21, 'color': [232, 218, 184], 'outline': [8, 8, 20, 1.6], 'text': 'Human'},
        'Image_NUMBG': {'at': [w - 56, 97], **stretched('plate', 76, 34, 0.77)}, 'sp_NUM0': value(w - 72, 97, 21, text='x'),
        'sp_NUM': value(w - 48, 97, 22, text='3'),
        'Text_LV1': value(50, h - 40, 22, text='Lv.'), 'Text_LV': value(88, h - 40, 24, text='12'),
        'Image_COLOR': {'at': [68, h - 84], 'picture': 'icon_pinzhi1.png', 'size': [92, 39.1]},
        'Image_YST': {'at': [w - 56, h - 58], 'picture': 'energy_bed.png', 'size': [64, 64], 'scale': 1.18},
        'Text_YST': value(w - 56, h - 58, 40, outline=[20, 13, 10, 3], text='8'),
        'sp_ATK': {'at': [w * 0.135, 48], 'picture': 'icon_gongji_01.png', 'size': [48, 48]},
        'Text_ATK': value(w * 0.135 + 25, 48, 35, anchor=[0, 0.5], text='12'),
        'Text_HJ': value(w * 0.415 + 25, 48, 35, anchor=[0, 0.5], text='5'), 'Text_HP': value(w * 0.695 + 25, 48, 35, anchor=[0, 0.5], text='27'),
        **more,
    }
    foot = 200 if h < 500 else 240
    frames = [frame(0, x, y, *inner, 1.25)]
    page(file, given, order=['bnt_BG', 'Image_YH', 'Image_COLORBG0'], after={
        'Image_YH': [{'type': 'image', 'at': [x, (h - inner[1]) / 2 + 9 + foot / 2], 'size': [inner[0] - 18, foot], 'picture': 'shade.png'}] + frames,
        'Image_COLORBG0': [nine('title_gold' if file == 'manjikapai.csb' else 'title', x, 138, w - 12, 64), plate(68, h - 40, 96)],
        'Image_YST': [picture('energy_socket', w - 56, h - 58, 92)],
        'sp_ATK': [picture('icon_fang.png', w * 0.415, 48, 48, 48), picture('icon_xue.png', w * 0.695, 48, 48, 48)],
    })


face('shengji_L.csb', 320, 540, 6, Image_JL={'at': [160, 138], **stretched('title_gold', 308, 64), 'visible': False})
face('kapai_0.csb', 322, 491, FileNode_1={'at': [262, 362]}, FileNode_2={'at': [161, 200]})
face('manjikapai.csb', 322, 491, 7,
     lable_NAME={'at': [161, 140], 'style': 'name', 'px': 26, 'color': [94, 42, 0], 'outline': [255, 226, 150, 1], 'scale': 1.1, 'text': 'Marshal Corvane'},
     FileNode_1={'at': [262, 362]}, FileNode_2={'at': [161, 200]})

# The game describes skills in white, gold and blue, so these texts have a dark background with a faint lamp.
faded_lamp = picture('lamp_shadow.png', 588, 158, 180, 234)

skills = {}
for i in range(4):
    skills[f'btn_JN{i}'] = {'at': [90 + 112 * i, 382], 'picture': f'skill_{i}.png', 'size': [102, 102]}
    skills[f'Image_JN{i}'] = {'at': [90 + 112 * i, 382], 'picture': 'skill_chosen.png', 'size': [150, 150], **({} if i == 0 else {'visible': False})}
page('xiangqing.csb', {
    'Panel_3': {'size': [700, 530]},
    'Text_GJFS': {'at': [40, 484], 'anchor': [0, 0.5], 'style': 'caption', 'text': 'Attack'},
    'Text_GJFS1': value(114, 484, 25, anchor=[0, 0.5], text='Melee, sword'),
    'Text_FLZ': {'at': [330, 484], 'anchor': [0, 0.5], 'style': 'caption', 'text': 'Magic'}, 'Text_LAN': value(412, 484, 25, text='4'),
    'Text_JJJS': {'at': [458, 484], 'anchor': [0, 0.5], 'style': 'caption', 'text': 'Favour'},
    **{f'Image_H{i}': {'at': [558 + 44 * i, 484], 'picture': 'favour_dark.png', 'size': [38, 38]} for i in range(3)},
    'Text_JN_1': {'at': [40, 446], 'style': 'caption', 'visible': False},
    **skills,
    'Text_JN': {'at': [30, 262], 'anchor': [0, 0.5], 'style': 'heading', 'text': 'Main skill'},
    'Text_JN_0': {'at': [656, 262], 'anchor': [1, 0.5], 'style': 'caption', 'px': 22, 'text': 'Opens after 10 won battles'},
    'lable_JNMS': {'at': [30, 30], 'anchor': [0, 0], 'size': [640, 200], 'style': 'sentence', 'align': 'left', 'valign': 'top', 'text': ''},
    'btn_BS': {'at': [588, 382], **button('second', 176, 80)}, 'Text_BS': {'at': [88, 43], 'style': 'button text', 'px': 23},
}, under={'Panel_3': [nine('panel', 350, 265, 700, 530)] + [picture('favour.png', 558 + 44 * i, 484, 38, 38) for i in range(3)]},
     before={'Text_JN': [nine('plate', 350, 166, 680, 300), faded_lamp]})

page('Layer.csb', {
    'Panel_CARD': {'size': [1334, 750], 'fill': [5, 6, 16, 205]},
    'Image_JQ': {'at': [124, 92], 'size': [110, 110], 'picture': 'tuteng_0.png'},
    'Text_ZY': {'at': [194, 92], 'anchor': [0, 0.5], 'style': 'heading', 'text': ''},
    'btn_skillFH': back(),
    'Image_11': {'at': [1204, 70], 'size': [176, 140], 'picture': 'button_fight_disabled.png'},
    'btn_XZ_0': {'at': [1204, 70], 'size': [176, 140], 'picture': 'button_fight_normal.png', 'pressed': 'button_fight_pressed.png'},
    'Image_TIEL8': {'at': [1092, 70], 'picture': 'touming.png'}, 'Image_TIEL9': {'at': [1316, 70], 'picture': 'touming.png'},
}, over={
    'btn_XZ_0': [text('Cast', 88, 44, 'button text', px=30)],
    'Image_11': [text('Cast', 88, 44, 'button text', px=30, color=[184, 178, 166], outline=[20, 18, 16, 2])],
})

show()
