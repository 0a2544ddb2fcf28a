"""The world map, the cities on it and what lies inside them."""
from _build import *

# ---------------------------------------------------------------- the map

given = {'Panel_tujian': {'size': [2268, 2528]}}
for i in range(17):
    drawn = i < len(CAMPS)
    given[f'btn_WK{i}'] = {'size': [182, 182], 'picture': f'tuteng_{i}.png' if drawn else 'touming.png', 'touch': False, **({} if drawn else {'visible': False})}
    x, y = next(w['at'] for w in find('daditu.csb')['widgets'] if w['name'] == f'btn_WK{i}')
    given[f'Text_{i}'] = {'at': [x, y - 115], 'style': 'name', 'px': 28, 'text': CAMPS[i][1] if drawn else '', **({} if drawn else {'visible': False})}
    given[f'Image_{i}'] = {'at': [x, y - 117], **stretched('title', 260, 64), **({} if drawn else {'visible': False})}
page('daditu.csb', given, order=[f'Image_{i}' for i in range(17)] + [f'btn_WK{i}' for i in range(17)],
     under={'Panel_tujian': [picture(f'world_{column}{row}.jpg', 567 + 1134 * column, 2528 - 632 - 1264 * row, 1134, 1264) for column in (0, 1) for row in (0, 1)]})

page('1234.csb', {
    'Panel_tujian': {'size': [1334, 750]}, 'btn_FH': back(), 'Text_M': amount(1090, 702, text='128450'), 'btn_QIAN': plus(1090, 702, 190),
}, under={'Panel_tujian': [top_shade(), text('Lantern Coast', 40, 702, 'screen title', anchor=[0, 0.5]), *money('icon_gold', 1090, 702, 190)]})

page('SeZhiZC.csb', {'Image_TT': {'at': [0, 0], 'size': [182, 182], 'picture': 'tuteng_0.png'}}, under={'': [glow(0, 0, 320, 320)]},
     over={'': [picture('icon_trophy', 62, 60, 64)]})
page('JingGongA.csb', {'Panel_5': {'at': [0, 0], 'size': [0, 0]}, 'btn_ZF': {'at': [0, 96], 'size': [112, 98], 'picture': 'chest.png'}},
     under={'Panel_5': [glow(0, 100, 220, 200)]})

page('kaicheng.csb', {
    'Panel_tujian': {'size': [1334, 750]}, 'sp_TT': {'at': [667, 478], 'picture': 'tuteng_1.png'}, 'Text_CSMC': {'at': [667, 630], 'style': 'title', 'text': 'Thornwick'},
    'Image_YS': {'at': [667, 344], 'size': [64, 64], 'picture': 'energy_bed.png'}, 'Text_QD0': {'at': [667, 272], 'size': [560, 36], 'style': 'sentence', 'text': 'Conquest: stage 3 of 9'},
    'Text_JB': left(652, 224, 'value', px=32, text='1500'),
    'btn_ZF': {'at': [667, 134], **button('primary', 240), 'text': 'Conquer'}, 'btn_JS': {'at': [667, 134], **button('primary', 240), 'text': 'Open'},
    'btn_FH': {'at': [996, 622], **round_button('button_close')},
}, order=['btn_ZF'], under={'Panel_tujian': [dim(), nine('popup', 667, 360, 680, 560), ribbon(667, 628, 420, 76), glow(667, 478, 380, 320)]},
     after={'Image_YS': [picture('energy_socket', 667, 344, 78)]}, over={'Text_JB': [picture('icon_gold', -30, 18, 46)]})

# ---------------------------------------------------------------- inside a city

AREAS = {'DT': ('hall', 574, 484), 'XH': ('guild', 1076, 556), 'JS': ('market', 1076, 350), 'HYXW': ('memories', 574, 160)}
for city, (sign, name) in enumerate(CAMPS):
    given = {'Panel_tujian': {'size': [1334, 750]}, 'Image_BG': {'at': [667, 375], 'size': [1334, 750], 'picture': f'city_{city}.jpg'},
             'ProjectNode_1': {'at': [0, 654]}, 'btn_TZ': {'at': [1290, 50], 'size': [100, 80], 'picture': 'to_challenge.png'}}
    ribbons = []
    for area, (view, x, y) in AREAS.items():
        for pressed in (0, 1):
            given[f'Image_{area}{pressed}'] = {'at': [x, y], 'picture': f'view_{view}{"_pressed" if pressed else ""}.png', **({'visible': False} if pressed else {})}
            if area == 'DT':
                given[f'Image_{area}{pressed}']['size'] = [578, 409]
        given[f'Text_{area}'] = {'at': [x, y], 'style': 'title', 'px': 32}
        ribbons.append(ribbon(x, y - 2, 330, 70))
    page(f'chengshinei{city}.csb', given, before={'Text_DT': ribbons},
         after={'Image_BG': [picture(f'flag_{city}_{sign}', 142, 500, 190)],
                'btn_TZ': [text('Challenge', 1180, 50, 'label', px=24)]})

page('shang0.csb', {'Panel_1': {'size': [1334, 96]}, 'bnt_FH': back(at=[1284, 46]), 'Text_ZY': left(40, 48, 'screen title', text='Larkhaven')}, under={'Panel_1': [top_shade(48)]})

# ---------------------------------------------------------------- stages of a city

# A winding road over the map, turned over for each city; the guide's finger knows the first stage of the first one.
ROAD = [(247, 178), (372, 262), (300, 398), (436, 500), (584, 432), (560, 290), (690, 190), (834, 258), (800, 404), (906, 520), (1046, 452), (1010, 306), (1130, 214)]
COUNT = (8, 9, 10, 11, 12)
BOXES = ((2, 5, 7), (2, 5, 8), (2, 5, 8, 9), (2, 5, 8, 10), (2, 5, 8, 11))
TURNED = ((False, False), (False, True), (True, False), (True, True), (False, False))       # left to right, top to bottom

# What grows, rises or breaks beside the road: the kinds of country of each city, in turn on the free places.
PLACES = [(160, 330), (520, 170), (700, 540), (980, 180), (250, 560), (1150, 560), (700, 320), (1180, 330), (462, 395), (165, 465), (850, 125)]
COUNTRY = ('forest wave forest wave wave wave mountain wave', 'forest', 'mountain mountain forest', 'wave mountain wave wave', 'mountain mountain mountain forest')
SIZES = {'mountain': 135, 'forest': 118, 'wave': 96}


def turned(city, x, y):
    across, over = TURNED[city]
    return 1334 - x if across else x, 698 - y if over else y


def country(city):
    kinds = COUNTRY[city].split()
    signs = []
    for i, place in enumerate(PLACES):
        kind = kinds[i % len(kinds)]
        signs.append(picture(f'map_{kind}', *turned(city, *place), SIZES[kind] + i % 3 * 10))
    return signs


def road(stages):
    """Dots from one stage to the next."""
    dots = []
    for (x0, y0), (x1, y1) in zip(stages, stages[1:]):
        steps = int(((x1 - x0) ** 2 + (y1 - y0) ** 2) ** 0.5 / 22)
        dots += [picture('road_dot.png', x0 + (x1 - x0) * i / steps, y0 + (y1 - y0) * i / steps, 9, 9) for i in range(2, steps - 1)]
    return dots


for city, (sign, name) in enumerate(CAMPS):
    stages = [turned(city, *place) for place in ROAD[:COUNT[city]]]
    ground = [nine('panel_parchment', 667, 350, 1190, 620)] + country(city) + road(stages)
    head = [top_shade(), ribbon(667, 672, 420, 76), text(name, 667, 675, 'title'), picture(f'totem_{city}_{sign}', 150, 632, 120)]
    given, boxes = {'Panel_tujian': {'size': [1334, 750]}, 'btn_FH': back()}, []
    for i, (x, y) in enumerate(stages):
        given[f'btn_1_{i}'] = {'at': [x, y], 'size': [90, 90], 'picture': 'stage_next.png'}
        given[f'Image_GQT{i}'] = {'at': [x, y], 'size': [72, 72], 'picture': 'stage_won.png'}
        given[f'Image_GQW{i}'] = {'at': [x, y], 'size': [72, 72], 'picture': 'stage_closed.png'}
        given[f'Node_{i}'] = {'at': [x, y + 60]}
        if i in BOXES[city]:
            boxes.append({'type': 'image', 'name': f'Image_1_{i}', 'at': [x + 62, y + 14], 'picture': 'icon_baoxiang02.png', 'scale': [0.34, 0.34], 'touch': True})
    page(f'zhengfuguanka{city}.csb', given, under={'Panel_tujian': ground + head}, over={'Panel_tujian': boxes})
    page(f'zhengfuguanka{city}_0.csb', {n: m for n, m in given.items() if 'GQ' not in n}, under={'Panel_tujian': ground + head})

show()
