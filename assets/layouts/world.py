"""The world map, the screens of the cities and the maps with their conquest stages."""
import math

from _build import *

# ---------------------------------------------------------------- world map

places = {widget['name']: widget['at'] for widget in find('daditu.csb')['widgets']}
given = {'Panel_tujian': {'size': [2268, 2528]}}
for i in range(17):
    drawn = i < len(names.CAMPS)
    given[f'btn_WK{i}'] = {'size': [182, 182], 'picture': f'tuteng_{i}.png' if drawn else 'touming.png', 'touch': False,
                           **({} if drawn else {'visible': False})}
    x, y = places[f'btn_WK{i}']
    given[f'Text_{i}'] = {'at': [x, y - 115], 'style': 'name', 'px': 28, 'text': names.CAMPS[i][1] if drawn else '', **({} if drawn else {'visible': False})}
    given[f'Image_{i}'] = {'at': [x, y - 117], **stretched('title', 260, 64), **({} if drawn else {'visible': False})}
page('daditu.csb', given, order=[f'Image_{i}' for i in range(17)] + [f'btn_WK{i}' for i in range(17)],
     under={'Panel_tujian': [picture(f'world_{column}{row}.jpg', 567 + 1134 * column, 2528 - 632 - 1264 * row, 1134, 1264) for column in (0, 1)
                             for row in (0, 1)]},
     before={'btn_WK0': [picture('totem_asleep', *places[f'btn_WK{i}'], 182) for i in names.CITIES]})

page('1234.csb', {
    'Panel_tujian': {'size': [1334, 750]}, 'btn_FH': back(), 'Text_M': amount(1090, 702, text='128450'), 'btn_QIAN': plus(1090, 702, 190),
}, under={'Panel_tujian': [top_shade(), text('Lantern Coast', 40, 702, 'title', anchor=[0, 0.5]), *money('icon_gold', 1090, 702, 190)]},
     over={'Panel_tujian': [{'type': 'node', 'name': 'free', 'at': [667, 610], 'visible': False, 'nodes': [
         ribbon(0, 0, 680, 96), {**text('Larkhaven is free!', 0, 4, 'title', px=46), 'name': 'freeWords'}]}]})

page('SeZhiZC.csb', {'Image_TT': {'at': [0, 0], 'size': [182, 182], 'picture': 'tuteng_0.png'}}, under={'': [glow(0, 0, 320, 320)]},
     over={'': [picture('icon_trophy', 87, 38, 64)]})
page('JingGongA.csb', {'Panel_5': {'at': [0, 0], 'size': [0, 0]}, 'btn_ZF': {'at': [0, 96], 'size': [112, 98], 'picture': 'chest.png'}},
     under={'Panel_5': [glow(0, 100, 220, 200)]})

page('kaicheng.csb', {
    'Panel_tujian': {'size': [1334, 750]}, 'sp_TT': {'at': [667, 486], 'picture': 'tuteng_1.png'},
    'Text_CSMC': {'at': [667, 630], 'style': 'title', 'text': 'Thornwick'},
    'Image_YS': {'at': [667, 354], 'size': [64, 64], 'picture': 'energy_bed.png'},
    'Text_QD0': {'at': [667, 286], 'size': [560, 36], 'style': 'sentence', 'text': 'Conquest: stage 3 of 9'},
    'Text_JB': left(652, 240, 'value', px=32, text='1500'),
    'btn_ZF': {'at': [667, 150], **button('primary', 240), 'text': 'Conquer'}, 'btn_JS': {'at': [667, 150], **button('primary', 240), 'text': 'Open'},
    'btn_FH': {'at': [996, 622], **round_button('button_close')},
}, order=['btn_ZF'], under={'Panel_tujian': [dim(), nine('popup', 667, 344, 680, 592), ribbon(667, 628, 420, 76), glow(667, 486, 380, 320)]},
     after={'Image_YS': [picture('energy_socket', 667, 354, 78)]}, over={'Text_JB': [picture('icon_gold', -30, 18, 46)]})

# ---------------------------------------------------------------- screen of a city

# The areas of a city: picture, x, y, width, height, height of the ribbon's middle above the lower edge, width and height of the
# ribbon, font size.
AREAS = {'DT': ('hall', 574, 484, 578, 409, 50, 340, 76, 34), 'XH': ('guild', 1098, 556, 416, 195, 33, 260, 62, 28),
         'JS': ('market', 1098, 350, 416, 195, 33, 260, 62, 28), 'HYXW': ('memories', 450, 148, 826, 212, 33, 260, 62, 28)}
for city, (sign, name) in enumerate(names.CAMPS):
    given = {'Panel_tujian': {'size': [1334, 750]}, 'Image_BG': {'at': [667, 375], 'size': [1334, 750], 'picture': f'city_{city}.jpg'},
             'ProjectNode_1': {'at': [0, 654]}, 'btn_TZ': {'picture': f'challenge_{city}.png', 'pressed': f'challenge_{city}_pressed.png', 'text': ''}}
    ribbons = []
    for area, (view, x, y, w, h, foot, rw, rh, px) in AREAS.items():
        for pressed in (0, 1):
            given[f'Image_{area}{pressed}'] = {'at': [x, y], 'size': [w, h], 'picture': f'{view}_{city}{"_pressed" if pressed else ""}.png',
                                               **({'visible': False} if pressed else {}),
                                               **({'color': [96, 106, 140]} if area == 'XH' else {})}     # grey, because the game has no guilds yet
        # The game makes the area around a text's middle tappable, so the text is as tall as the picture and aligned to its bottom.
        given[f'Text_{area}'] = {'at': [x, y], 'size': [300, h - (64 if area == 'DT' else 34)], 'style': 'title', 'px': px, 'valign': 'bottom'}
        ribbons.append(ribbon(x, y - h / 2 + foot, rw, rh))
    page(f'chengshinei{city}.csb', given, before={'Text_DT': ribbons},
         after={'Image_BG': [picture(f'flag_{city}_{sign}', 152, 462, 196)],
                'btn_TZ': [ribbon(1098, 73, 260, 62), text('Challenge', 1098, 75, 'title', px=28)]},
         over={f'Image_XH{pressed}': [picture('padlock', 208, 122, 74)] for pressed in (0, 1)})

page('shang0.csb', {'Panel_1': {'size': [1334, 96]}, 'bnt_FH': back(at=[1284, 46]), 'Text_ZY': left(40, 48, 'title', text='Larkhaven')},
     under={'Panel_1': [top_shade(48)]})

# ---------------------------------------------------------------- conquest stages

# The positions of the stages on each city's map. The tutorial points at the first stage of the first city, so it cannot move.
STAGES = (
    [(247, 178), (312, 344), (424, 455), (598, 371), (679, 198), (865, 177), (922, 343), (1090, 429)],
    [(200, 414), (376, 462), (352, 224), (502, 147), (691, 198), (703, 388), (881, 454), (986, 311), (1130, 180)],
    [(1130, 429), (954, 420), (1003, 262), (933, 143), (748, 181), (701, 363), (542, 457), (447, 333), (364, 174), (190, 214)],
    [(190, 154), (390, 208), (330, 330), (250, 470), (458, 464), (560, 310), (668, 153), (842, 235), (838, 424), (1034, 431), (1120, 248)],
    [(180, 180), (392, 167), (375, 327), (203, 422), (402, 489), (554, 342), (658, 162), (820, 258), (826, 417), (1008, 358), (1047, 180), (1170, 300)])


def curve(stages):
    """Yields close points on a smooth road through all stages."""
    ends = [stages[0], *stages, stages[-1]]
    for a, b, c, d in zip(ends, ends[1:], ends[2:], ends[3:]):
        for t in (i / 40 for i in range(40)):
            yield tuple(0.5 * (2 * q + (r - p) * t + (2 * p - 5 * q + 4 * r - s) * t * t + (3 * q - p - 3 * r + s) * t ** 3) for p, q, r, s in zip(a, b, c, d))


def beside(stage, stages):
    """Returns the position of a stage's chest: to its left or right, where the road is farthest away. The arrow needs the space above."""
    way = list(curve(stages))
    places = [(stage[0] + side * x, stage[1] + y) for side in (1, -1) for x, y in ((80, 0), (70, 44), (70, -44))]
    return max((place for place in places if 130 < place[0] < 1204), key=lambda place: min(math.dist(place, point) for point in way))


def road(stages, chests=(), replay=False):
    """Returns the dots of the road. They avoid stages and chests, and on the map for repeating stages also their arrows and numbers."""
    round_ones = [(x, y, 50) for x, y in stages] + [(x, y, 48) for x, y in chests]
    signs = [sign for x, y in stages if replay for sign in ((x, y + 61, 20, 23), (x, y - 56, 36, 26))]
    dots, last, gone = [], stages[0], 25
    for x, y in curve(stages):
        gone += math.dist((x, y), last)
        last = (x, y)
        if (gone >= 25 and all(math.dist((x, y), (a, b)) >= room for a, b, room in round_ones)
                and not any(abs(x - a) < w and abs(y - b) < h for a, b, w, h in signs)):
            gone = 0
            dots.append(picture('road_dot.png', round(x), round(y), 13, 13))
    return dots


for city, (sign, name) in enumerate(names.CAMPS):
    stages = STAGES[city]
    if len(stages) != names.STAGES[city]:
        raise Fault(f'the map of {name} shows {len(stages)} stages, "STAGES" in tools/packing/names.py says {names.STAGES[city]}')
    ground = [table(), picture(f'chart_{city}.jpg', 667, 334, 1166, 600), nine('card_frame_max', 667, 334, 1190, 624)]
    head = [top_shade(), ribbon(667, 650, 420, 76), text(name, 667, 653, 'title'), picture(f'totem_{city}_{sign}', 118, 618, 132)]
    given = {'Panel_tujian': {'size': [1334, 750]}, 'btn_FH': back()}
    for i, (x, y) in enumerate(stages):
        given[f'btn_1_{i}'] = {'at': [x, y], 'size': [90, 90], 'picture': 'stage_next.png'}
        given[f'Image_GQT{i}'] = {'at': [x, y], 'size': [76, 76], 'picture': 'stage_won.png'}
        given[f'Image_GQW{i}'] = {'at': [x, y], 'size': [76, 76], 'picture': 'stage_closed.png'}
        given[f'Node_{i}'] = {'at': [x, y + 62]}
    chests = {i: beside(stages[i], stages) for i in sorted({2, 5, min(8, len(stages) - 1), len(stages) - 1})}
    boxes = [{'type': 'image', 'name': f'Image_1_{i}', 'at': list(place), 'picture': 'icon_baoxiang02.png', 'scale': [0.34, 0.34], 'touch': True}
             for i, place in chests.items()]
    page(f'zhengfuguanka{city}.csb', given, under={'Panel_tujian': ground + road(stages, chests.values()) + head}, over={'Panel_tujian': boxes})
    numbers = [node for i, (x, y) in enumerate(stages, 1) for node in (nine('plate', x, y - 56, 54, 36, 0.82), text(str(i), x, y - 55, 'value', px=24))]
    replay = {name: members for name, members in given.items() if 'GQ' not in name}
    for i, (x, y) in enumerate(stages):         # each stage has an arrow, so these are small enough to leave the numbers visible
        replay[f'Node_{i}'] = {'at': [x, y + 54], 'scale': [0.55, 0.55]}
    page(f'zhengfuguanka{city}_0.csb', replay, under={'Panel_tujian': ground + road(stages, replay=True) + head}, over={'Panel_tujian': numbers})

show()
