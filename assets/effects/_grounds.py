"""Effects in the backgrounds of the cities, the battles, the hub and the world map: mist, leaves, embers and lights.

They repeat forever and are faint. In battle, they stay away from the board.
"""
from _stage import GOLD, effect, fit

BOARD = (-345, -350, 340, 330)          # left, bottom, right and top edge, from the middle of the screen


def mist(fx, count, colour, box, way, size=420, peak=0.16, length=16.0, keep=None, light=False):
    fx.drift('fx_smoke', count, colour, length, box, way, size=size, peak=peak, light=light, keep=keep, flat=0.42, sway=20)
    fx.lasts(length)


def lamp_glow(fx, place, colour, size, length=3.2, low=0.14, high=0.3):
    fx.breath('fx_glow', colour, size, length, low, high, at=place)


def shaft(fx, x, colour, lean, width, length, phase):
    """Adds a beam of light from above."""
    fx.part('fx_sweep', (x, 120), color=colour, turn=lean).cycle(
        length, phase, opacity=[(0, 0), (length / 2, 0.16, 'both'), (length, 0, 'both')], size=[(0, fit('fx_sweep', width, 900))],
        at=[(0, (x - 20, 120)), (length, (x + 20, 120))])


# ---------------------------------------------------------------- battles

@effect('interface_yjc_01_1')
def harbour_water(fx):
    """Larkhaven: lights on dark water to the left and right of the table."""
    for side in (-1, 1):
        fx.twinkle(9, ('#ffe8b0', '#b8d8ff'), 280, 150, 6.0, 38, 0.5, at=(side * 510, -290))
    fx.lasts(6)


@effect('interface_yjc_02_1')
def harbour_lamps(fx):
    for x, y, size in ((-600, 250, 300), (-430, 300, 180), (430, 290, 200), (610, 230, 320)):
        lamp_glow(fx, (x, y), '#ffb050', size, 4.0)
    fx.drift('fx_glow', 10, ('#ffd080', '#ff9a40'), 8.0, (-650, -250, 650, 150), (30, 130), size=32, peak=0.6, keep=BOARD, sway=30)
    fx.lasts(8)


@effect('interface_yjc_03_0')
def harbour_mist(fx):
    mist(fx, 7, '#a8b8d0', (-700, -370, 500, -280), (200, 10), 380, 0.2, keep=BOARD)


@effect('interface_src_01_0')
def forest_leaves(fx):
    fx.drift('fx_leaf', 14, ('#8ac050', '#d0b040', '#5a9a3c'), 9.0, (-680, 60, 640, 360), (90, -420), size=30, peak=0.9,
             light=False, spin=300, keep=BOARD, sway=50)


@effect('interface_src_02_1')
def forest_fireflies(fx):
    fx.drift('fx_glow', 14, ('#d8ff80', '#a0f070'), 7.0, (-650, -320, 650, 250), (40, 70), size=46, peak=0.8, keep=BOARD, sway=70)


@effect('interface_src_03_0')
def forest_mist(fx):
    mist(fx, 7, '#8ab090', (-700, -370, 500, -260), (180, 20), 400, 0.2, keep=BOARD)


@effect('interface_foresttablecloth')
def mountain_dust(fx):
    """Anvil Deep: dust in the air and sparks from the forges."""
    fx.drift('fx_smoke', 6, '#b09878', 12.0, (-680, -350, 600, 200), (120, 60), size=260, peak=0.14, light=False, keep=BOARD, spin=30)
    fx.drift('fx_spark', 12, ('#ffb050', '#ff7a28'), 6.0, (-650, -370, 650, -200), (30, 420), size=24, peak=0.9, keep=BOARD, sway=60, shares=2)
    fx.lasts(12)


@effect('interface_fldgb_01_1')
def sea_shafts(fx):
    """Saltspire: beams of light in water."""
    for i, x in enumerate((-620, -500, -390, 400, 520, 630)):
        shaft(fx, x, '#90d0ff', 6, 130 + 30 * (i % 3), 8.0, i / 6)


@effect('interface_fldgb_02_1')
def sea_bubbles(fx):
    fx.drift('fx_bubble', 16, ('#c0e8ff', '#80c0f0'), 8.0, (-650, -370, 650, -250), (20, 560), size=28, peak=0.5, keep=BOARD, sway=30)


@effect('interface_fldgb_03_1')
def sea_glitter(fx):
    for side in (-1, 1):
        fx.twinkle(8, ('#e0f4ff', '#80d0ff'), 270, 620, 6.0, 40, 0.5, at=(side * 505, 0))
    fx.lasts(6)


@effect('interface_fldgb_04_1')
def sea_spray(fx):
    mist(fx, 6, '#6090c0', (-700, -380, 520, -300), (170, 30), 360, 0.13, keep=BOARD, light=True)


@effect('interface_slmd_01_0')
def ash(fx):
    """Cinderhold: falling ash."""
    fx.drift('fx_leaf', 16, ('#8a8488', '#5c565c', '#b0a8a8'), 10.0, (-680, 0, 640, 370), (-60, -420), size=15, peak=0.8,
             light=False, spin=200, keep=BOARD, sway=40)


@effect('interface_slmd_02_1', 'interface_slmd_03_1')
def crater_glow(fx, side):
    x = (-560, 560)[side]
    lamp_glow(fx, (x, -330), '#ff5a18', 620, 4.8, 0.2, 0.4)
    lamp_glow(fx, (x * 0.96, -350), '#ffb040', 300, 2.4, 0.14, 0.32)
    fx.lasts(4.8)


@effect('interface_slmd_04_1', 'interface_slmd_05_1', 'interface_slmd_06_1')
def embers(fx, layer):
    near = (1.0, 0.7, 1.4)[layer]
    fx.drift('fx_spark' if layer != 1 else 'fx_glow', (10, 10, 6)[layer], ('#ffc060', '#ff7a28', '#ff5020'), 7.0 / near,
             (-655, -370, 655, -160), ((60, -50, 20)[layer], 500), size=26 * near, peak=0.8, keep=BOARD, sway=60)


@effect('interface_slmd_07_1')
def crater_smoke(fx):
    mist(fx, 6, '#803018', (-690, -370, 560, -200), (90, 240), 330, 0.18, 12.0, keep=BOARD, light=True)


@effect('interface_slmd_08_1')
def far_lightning(fx):
    """Lightning behind the mountains, twice per loop."""
    for x, t in ((-480, 1.2), (500, 6.4)):
        fx.part('fx_glow', (x, 330), color='#ffb080').move(
            opacity=[(t, 0), (t + 0.06, 0.35), (t + 0.14, 0.1), (t + 0.2, 0.3), (t + 0.7, 0, 'in')], size=[(0, (620, 260))])
    fx.lasts(10)


# ---------------------------------------------------------------- screens of the cities

CITIES = (('#ffe0a0', '#a8c0e0'), ('#c8ff90', '#90b890'), ('#ffb060', '#b09878'), ('#b0e4ff', '#90b4d8'), ('#ff8040', '#806868'))


@effect(*(f'scene_{city}_1_0' for city in range(5)))
def city_air(fx, city):
    """Mist in a city's colour, with leaves in Thornwick and ash in Cinderhold."""
    colour = CITIES[city][1]
    if city == 1:
        fx.drift('fx_leaf', 14, ('#8ac050', '#d0b040', '#5a9a3c'), 12.0, (-680, 100, 500, 380), (200, -480), size=22, peak=0.8, light=False, spin=300, sway=60)
    elif city == 4:
        fx.drift('fx_leaf', 16, ('#8a8488', '#5c565c'), 12.0, (-600, 100, 680, 380), (-120, -460), size=11, peak=0.8, light=False, spin=200, sway=40)
    fx.drift('fx_smoke', 7, colour, 18.0 if city not in (1, 4) else 12.0, (-700, -340, 420, -150), (260, 16), size=560, peak=0.1, light=False, flat=0.4,
             sway=30)


@effect(*(f'scene_{city}_2_1' for city in range(5)))
def city_lights(fx, city):
    """A glowing lamp above the roofs, with rising sparks or bubbles."""
    colour = CITIES[city][0]
    lamp_glow(fx, (0, 250), colour, 620, 4.0, 0.12, 0.26)
    fx.wheel(colour, 760, 24, 0.07, at=(0, 250))
    if city == 3:
        fx.drift('fx_bubble', 12, colour, 8.0, (-640, -360, 640, -200), (20, 480), size=20, peak=0.4, sway=30)
    else:
        fx.drift('fx_spark' if city in (2, 4) else 'fx_glow', 14, (colour, '#fff0c0'), 8.0, (-640, -340, 640, 100),
                 (40, 220 if city in (2, 4) else 80), size=18, peak=0.6, sway=60)
    fx.lasts(24)


# ---------------------------------------------------------------- hub and world map

@effect('scene_000_1_1')
def hub_sun(fx):
    """The sun in the upper left corner of the hub."""
    lamp_glow(fx, (-560, 330), '#ffc070', 900, 6.0, 0.2, 0.34)
    fx.wheel('#ffe0a0', 1300, 60, 0.09, at=(-600, 360))
    fx.lasts(60)


@effect('scene_000_2_1')
def hub_motes(fx):
    fx.drift('fx_glow', 18, ('#ffe8b0', '#ffd080'), 12.0, (-660, -320, 620, 260), (80, 60), size=30, peak=0.55, sway=80)


@effect('scene_000_3_1')
def hub_haze(fx):
    mist(fx, 6, '#8098c0', (-760, -180, 460, 60), (300, 10), 520, 0.09, 24.0, light=True)


@effect('scene_00_1_0')
def map_clouds(fx):
    """Clouds and their shadows over the whole map. The origin is the map's lower left corner."""
    fx.drift('fx_smoke', 9, '#1c1408', 40.0, (-100, 100, 1800, 2400), (500, 60), size=560, peak=0.17, light=False)
    fx.drift('fx_smoke', 6, '#ffffff', 40.0, (-100, 100, 1800, 2400), (620, 80), size=420, peak=0.2, light=False)


@effect('scene_00_2_1')
def map_glints(fx):
    fx.twinkle(16, ('#fff0c0', '#ffffff'), 2100, 2350, 9.0, 34, 0.6, at=(1134, 1264))
    fx.drift('fx_glow', 8, GOLD, 9.0, (200, 200, 2000, 2200), (60, 120), size=26, peak=0.4, sway=80)
