"""Effects on cards in battle: statuses, shields, attacks, skills, healing and entrances.

A battle card is 268 x 150 points. The hero's face is in its upper half, and effects that last do not cover it.
"""
from _stage import (BLOOD, EMBER, GEM_NAMES, GEMS, GOLD, HEAL, ICE, POISON, SILENCE, WHITE, effect, fit, polar, shift)

WIDE, TALL = 268, 150
RIM = (WIDE - 8, TALL - 8)
SHIELD = '#8cb4ff'


def turning_points(length, count, place):
    """Returns the keys for one round along a closed path. `place` maps a share of the path to a value."""
    return [(length * i / count, place(i / count)) for i in range(count + 1)]


def round_the_rim(share):
    """Returns the point at a share of the way around the card's edge, clockwise from the upper left corner."""
    width, height = RIM
    way = (share % 1) * 2 * (width + height)
    for x, y, dx, dy, side in ((-1, 1, 1, 0, width), (1, 1, 0, -1, height), (1, -1, -1, 0, width), (-1, -1, 0, 1, height)):
        if way <= side:
            return (x * width / 2 + dx * way, y * height / 2 + dy * way)
        way -= side
    return (-width / 2, height / 2)


def rim_keys(length, offset):
    """Returns the keys for one round along the card's edge, with a key at each corner so that the path does not cut it."""
    width, height = RIM
    corners = [0, width / (2 * (width + height)), 0.5, 0.5 + width / (2 * (width + height))]
    shares = sorted({0.0, 1.0} | {(corner - offset) % 1 for corner in corners})
    return [(length * share, round_the_rim(offset + share)) for share in shares]


# ---------------------------------------------------------------- energy and values

@effect('battle_cardactivation')
def card_is_charged(fx):
    """A pulsing golden rim with two lights that run around it."""
    fx.breath('fx_edge', '#ffc848', 310, 2.0, 0.5, 0.95, swell=1.01)
    for offset in (0, 0.5):
        fx.part('fx_glow', color=GOLD).move(at=rim_keys(2.0, offset), opacity=[(0, 0.9)], size=[(0, 62)])
        fx.part('fx_glow').move(at=rim_keys(2.0, offset), opacity=[(0, 0.9)], size=[(0, 24)])
    fx.drift('fx_spark', 6, (GOLD, EMBER), 2.0, (-120, -70, 120, -40), (0, 80), size=16, peak=0.6)


@effect('xishou')
def energy_flows_in(fx):
    fx.animation('xishou', 0.6)
    for i in range(6):
        begin, t = polar(60 * i + 20, 62), 0.04 * i
        fx.part('fx_streak', begin, color=GEMS[4][1], turn=60 * i + 110).move(
            at=[(t, begin), (t + 0.3, (0, 0), 'in')], opacity=[(t, 0), (t + 0.08, 0.9), (t + 0.24, 0.9), (t + 0.3, 0)],
            size=[(t, 44), (t + 0.3, 16)])
    fx.flash(GOLD, 90, 0.28, 0.32)


@effect('interfaceflzgd_0')
def full_magic(fx):
    """Rays behind the card's magic value. The effect has a size, so that the game can centre the value on it."""
    fx.content = [90, 90]
    fx.wheel('#ffb040', 110, 16, 0.4)
    fx.breath('fx_glow', EMBER, 104, 1.6, 0.5, 0.8)
    fx.breath('fx_ring', GOLD, 82, 1.6, 0.3, 0.7, phase=0.5)
    fx.lasts(16)


def value_rises(fx, colour, sign='fx_chevron'):
    """Signs that rise from a value, one after another, with light behind them."""
    for i in range(3):
        t, x = 0.5 * i, (0, -9, 9)[i] if sign == 'fx_plus' else 0
        fx.part(sign, (x, -14), color=colour, light=False).move(
            at=[(t, (x, -14)), (t + 0.5, (x, 46), 'out')], opacity=[(t, 0), (t + 0.08, 1), (t + 0.4, 1), (t + 0.5, 0)],
            size=[(t, 30), (t + 0.16, 50, 'out'), (t + 0.5, 42)])
    fx.breath('fx_glow', colour, 104, 0.5, 0.35, 0.75)
    fx.rise('fx_spark', 4, colour, 56, 60, 0, 1.5, 20, at=(0, -26))
    fx.lasts(1.5)


def value_falls(fx, colour):
    """Red arrows that push a value down. It darkens and loses splinters in its colour."""
    fx.part('fx_smoke', color='#28060a', light=False).move(
        opacity=[(0, 0.35), (0.75, 0.7, 'both'), (1.5, 0.35, 'both')], size=[(0, 92)], turn=[(0, 0), (1.5, 20)])
    for i in range(3):
        t = 0.5 * i
        fx.part('fx_chevron', (0, 46), color='#ff5a44', light=False, turn=180).move(
            at=[(t, (0, 46)), (t + 0.5, (0, -10), 'in')], opacity=[(t, 0), (t + 0.08, 1), (t + 0.4, 1), (t + 0.5, 0)],
            size=[(t, 50), (t + 0.5, 38)])
    fx.rise('fx_shard', 6, colour, 70, -52, 0, 1.5, 20, light=False, at=(0, 10))
    fx.lasts(1.5)


ATTACK, ARMOUR, MAGIC = '#ffb040', '#b0d4ff', '#dca0ff'


@effect('Attackvalue_strengthen', 'protectivevalue_strengthen', 'hp_strengthen', 'guide_redzhuzi')
def value_up(fx, kind):
    value_rises(fx, (ATTACK, ARMOUR, '#8dff6a', MAGIC)[kind], 'fx_plus' if kind == 2 else 'fx_chevron')


@effect('Attackvalue_Weaken', 'protectivevalue_weaken', 'hp_Weaken', 'mana_weaken')
def value_down(fx, kind):
    value_falls(fx, (ATTACK, ARMOUR, '#ff3a50', MAGIC)[kind])


# ---------------------------------------------------------------- statuses

def flicker(fx, place, size, colour, cycles, length, peak=0.9, lean=0):
    """Adds a flame with a fixed foot. It flares up `cycles` times per loop."""
    step = length / cycles
    keys, tilt = [], []
    for i in range(cycles):
        t, high = i * step, fx.between(1.15, 1.4)
        keys += [(t, (size, size * 0.86)), (t + step * 0.45, (size * 0.86, size * high), 'both')]
        tilt += [(t, lean), (t + step * 0.5, lean + fx.between(5, 12) * (1 if i % 2 else -1), 'both')]
    fx.part('fx_flame', place, color=colour, anchor=(0.5, 0.05)).move(
        size=keys + [(length, (size, size * 0.86), 'both')], turn=tilt + [(length, lean, 'both')], opacity=[(0, peak)])


@effect('fire')
def card_burns(fx):
    """Flames along the lower edge, tall at the corners and low in front of the values.

    There is no glowing rim, because together with that of poison it would look like the golden rim of a charged card.
    """
    fx.animation('fire_xunhuan', 1.8)
    floor = -TALL / 2 - 8
    fx.breath('fx_glow', '#ff4a08', (350, 130), 0.9, 0.5, 0.8, at=(0, floor + 12))
    for x, size, cycles, peak in ((-128, 52, 3, 0.95), (-90, 32, 5, 0.6), (-44, 28, 4, 0.55), (6, 32, 5, 0.55), (54, 28, 4, 0.55), (96, 32, 5, 0.6),
                                  (130, 54, 3, 0.95)):
        flicker(fx, (x, floor), size, '#ff6a18', cycles, 1.8, peak)
        flicker(fx, (x + 2, floor), size * 0.55, '#ffd860', cycles, 1.8, peak)
    fx.drift('fx_spark', 5, ('#ffb040', '#ff7020'), 1.8, (-120, floor + 20, 120, floor + 50), (0, 90), size=12, peak=0.9, sway=14)


CORNERS = ((-1, -1, 45), (-1, 1, 135), (1, 1, 225), (1, -1, 315))


@effect('ice')
def card_freezes(fx):
    """Frost that spreads from the edge, with ice crystals on the corners. In the last animation, everything shatters."""
    frost, flash = fx.part('fx_frost', light=False), fx.part('fx_glow', color=ICE)
    crystals = [(fx.part('fx_ice', (x * 138, y * 80), light=False, turn=turn + lean, anchor=(0.5, 0.06)), turn + lean, size, delay)
                for x, y, turn in CORNERS for lean, size, delay in ((-34, 26, 0.12), (22, 34, 0))]
    shards = [fx.part('fx_shard', light=False, color=('#ffffff', '#a8dcff', '#60b0f0')[i % 3]) for i in range(8)]
    gleam = fx.part('fx_spark')

    fx.animation('ice_glow', 1.0)
    flash.move(opacity=[(0, 0), (0.15, 0.8, 'out'), (0.6, 0, 'in')], size=[(0, (120, 80)), (0.5, (420, 240), 'out')])
    frost.move(opacity=[(0, 0), (0.5, 1, 'out')], size=[(0, 310), (0.5, 276, 'out')])
    for part, _, size, delay in crystals:
        part.move(opacity=[(delay, 0), (delay + 0.06, 1)],
                  size=[(delay, size * 0.1), (delay + 0.3, size * 1.3, 'out'), (delay + 0.45, size, 'both')])

    fx.animation('ice_xuanhuan', 2.4)
    frost.move(opacity=[(0, 1), (1.2, 0.85, 'both'), (2.4, 1, 'both')], size=[(0, 276)])
    for part, _, size, _ in crystals:
        part.move(opacity=[(0, 1)], size=[(0, size)])
    gleam.move(at=[(0, (-122, 66)), (1.2, (-122, 66)), (1.21, (124, -62))], size=[(0, 36)], turn=[(0, 0), (2.4, 90)],
               opacity=[(0.2, 0), (0.45, 1, 'out'), (0.8, 0, 'in'), (1.4, 0), (1.65, 1, 'out'), (2, 0, 'in')])

    fx.animation('ice_sui', 0.9)
    flash.move(opacity=[(0, 0), (0.08, 0.9, 'out'), (0.4, 0, 'in')], size=[(0, (200, 130)), (0.4, (420, 250), 'out')])
    frost.move(opacity=[(0, 1), (0.08, 1), (0.4, 0, 'in')], size=[(0, 276), (0.4, 300, 'out')])
    for i, (part, turn, size, _) in enumerate(crystals):
        x, y, _ = CORNERS[i // 2]
        part.move(opacity=[(0, 1), (0.1, 1), (0.4, 0, 'in')], size=[(0, size), (0.4, size * 0.7)],
                  at=[(0.06, (x * 138, y * 80)), (0.4, (x * 176, y * 104), 'out')], turn=[(0, turn), (0.4, turn + 40 * x)])
    for i, part in enumerate(shards):
        near, far = polar(45 * i + 20, 70, 0.6), polar(45 * i + 20, 190, 0.55)
        part.move(at=[(0, near), (0.5, far, 'out'), (0.85, (far[0] * 1.05, far[1] - 30), 'in')], size=[(0, 32), (0.85, 14)],
                  opacity=[(0, 1), (0.5, 1), (0.85, 0, 'in')], turn=[(0, 0), (0.85, 300 * (1 if i % 2 else -1))])


# Vines around the card's edge, which do not cover its face and values: x and y of the root, angle, width, whether it is mirrored.
VINES = ((-140, -82, 86, 46, False), (140, -82, -86, 46, True), (-136, -86, 2, 42, True), (136, -86, -2, 42, False),
         (-140, 12, 6, 27, False), (140, 12, -6, 27, True), (-142, 78, 92, 38, True))


def vines(fx):
    return [(fx.part('fx_vine', (x, y), light=False, anchor=(0.5, 0.02), flip=mirrored), size * (-1 if mirrored else 1), size, turn)
            for x, y, turn, size, mirrored in VINES]


@effect('tengmanshengzhang')
def vines_grow(fx):
    fx.puff(3, '#5c4428', 110, 0, 0.6, size=90, at=(0, -TALL / 2), peak=0.5, squash=0.1)
    for i, (part, wide, tall, turn) in enumerate(vines(fx)):
        t = 0.05 * i
        part.move(opacity=[(t, 0), (t + 0.03, 1)], turn=[(t, turn - 24), (t + 0.4, turn + 5, 'out'), (t + 0.55, turn, 'both')],
                  size=[(t, (wide * 0.5, tall * 0.05)), (t + 0.35, (wide, tall * 1.1), 'out'), (t + 0.5, (wide, tall), 'both')])
    fx.burst('fx_leaf', 5, ('#8ad050', '#4a9a30'), 140, 0.2, 0.6, size=22, light=False, squash=0.5, fall=20)
    fx.lasts(0.9)


@effect('tengmanchixu')
def vines_hold(fx):
    for i, (part, wide, tall, turn) in enumerate(vines(fx)):
        part.cycle(2.4, 0.21 * i, opacity=[(0, 1)], turn=[(0, turn - 1.5), (1.2, turn + 1.5, 'both'), (2.4, turn - 1.5, 'both')],
                   size=[(0, (wide, tall)), (1.2, (wide * 0.92, tall * 1.02), 'both'), (2.4, (wide, tall), 'both')])
    fx.lasts(2.4)


@effect('tengmanweisuo')
def vines_wither(fx):
    for i, (part, wide, tall, turn) in enumerate(vines(fx)):
        t = 0.06 * i
        part.move(color=[(0, WHITE), (t + 0.4, '#b08850')], turn=[(t, turn), (t + 0.9, turn + 30 * (1 if i % 2 else -1), 'in')],
                  opacity=[(0, 1), (t + 0.5, 1), (t + 0.95, 0, 'in')], size=[(t, (wide, tall)), (t + 0.95, (wide * 0.6, tall * 0.4), 'in')])
    fx.rise('fx_leaf', 6, ('#b08840', '#8a6028'), 260, -60, 0.1, 1.2, 22, light=False, at=(0, -20), sway=24, spin=160)
    fx.lasts(1.4)


# The game puts poison effects on the card's heart. This is the way from there to the middle of the card, divided by the heart's
# scale of 0.91.
FROM_HEART = (-57, 52)


@effect('duwu')
def poison_hurts(fx):
    x, y = FROM_HEART
    fx.puff(6, '#7aa010', 110, 0, 1.9, size=140, peak=0.6, squash=0.5, up=20, at=FROM_HEART)
    fx.breath('fx_glow', POISON, (340, 210), 2.0, 0.0, 0.4, at=FROM_HEART)
    fx.rise('fx_bubble', 9, (POISON, '#e0ff80'), 240, 110, 0.1, 1.8, 30, at=(x, y - 66), light=False)
    fx.lasts(2)


@effect('zhondgupaopao')
def poisoned(fx):
    """A pulsing green rim and rising bubbles."""
    x, foot = FROM_HEART[0], FROM_HEART[1] - 84
    fx.breath('fx_edge', '#9ad010', 338, 1.6, 0.6, 0.95, at=FROM_HEART, swell=1.0)
    for side in (-1, 1):
        fx.breath('fx_smoke', '#86b010', (210, 60), 1.6, 0.35, 0.6, at=(x + 76 * side, foot + 8), light=False, phase=0.25 * side)
    fx.drift('fx_bubble', 10, (POISON, '#e4ff90'), 1.6, (x - 136, foot, x + 136, foot + 16), (0, 62), size=22, peak=1, light=False)


@effect('zhongdujiechu')
def poison_cured(fx):
    """The bubbles burst, the rim turns light green and fades out, and green crosses rise."""
    fx.part('fx_edge', color='#9ad010').move(color=[(0, '#9ad010'), (0.5, '#a0ffb0')], size=[(0, 308)],
                                             opacity=[(0, 0), (0.1, 0.8, 'out'), (0.6, 1), (1.2, 0, 'in')])
    for i in range(7):
        x, y, t = (i - 3) * 38, ((i * 5) % 7 - 3) * 8 - 34, 0.07 * ((i * 3) % 7)
        fx.part('fx_bubble', (x, y), color=POISON, light=False).move(
            opacity=[(0, 0), (0.06, 1), (t + 0.2, 1), (t + 0.27, 0)], size=[(0, 16), (t + 0.2, 30, 'out'), (t + 0.27, 46)])
    fx.rise('fx_plus', 6, ('#d0ffd0', HEAL), 210, 96, 0.45, 0.95, 32, at=(0, -56))
    fx.lasts(1.5)


@effect('chengmojiechu')
def silence_breaks(fx):
    fx.part('sealed_stone', light=False).move(
        opacity=[(0, 1), (0.3, 1), (0.36, 0)], size=[(0, 100), (0.28, 108, 'out'), (0.36, 120)],
        turn=[(0, 0), (0.06, 9), (0.12, -9), (0.18, 9), (0.24, -9), (0.3, 0)])
    fx.flash('#d8c8ff', 130, 0.28, 0.36)
    fx.burst('fx_shard', 8, ('#e8dcff', SILENCE, '#6c6964'), 84, 0.3, 0.65, size=24, light=False, fall=22)
    for i in range(3):
        fx.ring('#c8b4ff', 80 + 24 * i, 0.34 + 0.12 * i, 0.4, 0.7, start=0.5)
    fx.lasts(1.0)


@effect('yunxuan')
def card_is_stunned(fx):
    """Stars that circle around the head. They are smaller behind it than in front of it."""
    head = (0, 26)
    fx.part('fx_ring', head, color='#ffe080').move(opacity=[(0, 0.4)], size=[(0, (150, 50))])
    for i in range(4):
        def place(share, i=i):
            return shift(head, polar(360 * (share + i / 4), 66, 0.3))
        fx.part('fx_star', light=False).move(
            at=turning_points(1.8, 12, place), opacity=[(0, 1)], turn=[(0, 0), (1.8, 360)],
            size=turning_points(1.8, 12, lambda share, p=place: 27 - (p(share)[1] - head[1]) * 0.4))
    fx.lasts(1.8)


AIM = (0, 16)       # the middle of the face


@effect('techniquebiaoji01_0')
def taunt(fx):
    """Crosshairs on the face that slowly shrink and grow."""
    fx.part('fx_mark', AIM, light=False).move(
        opacity=[(0, 0.95)], size=[(0, 108), (0.25, 92, 'out'), (0.8, 102, 'both'), (1.6, 108, 'both')],
        turn=[(0, 0), (0.4, 10, 'both'), (0.9, 0, 'both'), (1.6, 0)])


@effect('techniquebiaoji01_1')
def taunt_glow(fx):
    fx.ring('#ff5030', 136, 0, 0.9, 0.9, start=0.7, at=AIM)
    fx.breath('fx_glow', BLOOD, 150, 1.6, 0.2, 0.45, at=AIM)
    fx.lasts(1.6)


# ---------------------------------------------------------------- shields

DOME = (300, 264)       # stretches the drawing, which is 300 x 200, to a height of 176

@effect('techniquebaohuzhao01_0')
def shield_appears(fx):
    fx.part('fx_dome', color=SHIELD).move(opacity=[(0, 0), (0.2, 1, 'out'), (1.1, 0.5, 'both')],
                                          size=[(0, (120, 80)), (0.3, (320, 286), 'out'), (0.45, DOME, 'both')])
    fx.lasts(1.1)


@effect('techniquebaohuzhao02_1')
def shield_flares(fx):
    fx.flash(SHIELD, 330, 0, 0.5, 0.6)
    fx.ring(WHITE, 340, 0.12, 0.6, squash=0.66)
    fx.twinkle(6, '#d8e6ff', 290, 190, 1.1, 34, 0.9, rim=True)
    fx.lasts(1.1)


@effect('techniquebaohuzhao03_0')
def shield_stands(fx):
    fx.breath('fx_dome', SHIELD, DOME, 2.0, 0.45, 0.7, swell=1.0)


@effect('techniquebaohuzhao04_1')
def shield_breathes(fx):
    fx.part('fx_ring', color='#c8dcff').move(opacity=[(0, 0), (0.25, 0.3, 'out'), (1.0, 0, 'in'), (2, 0)],
                                             size=[(0, (220, 126)), (1.0, (310, 178), 'out')])


@effect('techniquebaohuzhao05_1')
def shield_gleams(fx):
    fx.part('fx_sweep', color='#d8e8ff').move(opacity=[(0, 0), (0.3, 0.32, 'both'), (0.8, 0, 'both'), (2, 0)],
                                              at=[(0, (-110, 0)), (0.8, (110, 0), 'both')], size=[(0, fit('fx_sweep', 70, 150))])


@effect('techniquebaohuzhao06_0')
def shield_bursts(fx):
    fx.part('fx_dome', color=SHIELD).move(opacity=[(0, 0.8), (0.12, 1), (0.3, 0, 'in')], size=[(0, DOME), (0.3, (340, 310), 'out')])
    fx.part('fx_crack', color=WHITE).move(opacity=[(0, 1), (0.14, 1), (0.32, 0, 'in')], size=[(0, 200), (0.1, 290, 'out')])
    fx.burst('fx_shard', 10, ('#e8f0ff', SHIELD, '#4a70c0'), 190, 0.1, 0.9, size=34, light=False, squash=0.62, fall=50, start=60)
    fx.lasts(1.1)


@effect('techniquebaohuzhao07_1')
def shield_burst_light(fx):
    fx.flash('#b0ccff', 360, 0.08, 0.4)
    fx.ring(SHIELD, 380, 0.1, 0.5, squash=0.66, start=0.7)
    fx.burst('fx_spark', 7, '#dce8ff', 170, 0.12, 0.7, size=30, squash=0.6)
    fx.lasts(1.1)


# ---------------------------------------------------------------- blows

@effect('daoguang')
def blade(fx):
    fx.animation('daoguang', 0.6)
    fx.slash('#c8dcff', 330, 0, 0.32, turn=8)
    fx.burst('fx_spark', 6, ('#ffffff', '#ffd080'), 120, 0.08, 0.45, size=26, squash=0.6)


@effect('zhua', 'zhua01')
def claws(fx, layer):
    for i in range(3):
        fx.slash((BLOOD, '#ff9060')[layer], (220, 150)[layer], 0.04 * i + 0.05 * layer, 0.42, turn=62, at=((i - 1) * 48, (i - 1) * 8), core=layer == 0)
    if layer == 0:
        fx.burst('fx_shard', 5, ('#d83020', '#801010'), 110, 0.1, 0.6, size=16, light=False, squash=0.6, fall=30)
    fx.lasts(0.7)


@effect('wuligongji')
def ram(fx):
    """A heavy impact with dust and stones. The game plays it at half speed, so it takes twice as long."""
    fx.puff(5, '#8a7458', 130, 0.1, 0.8, size=100, at=(0, -50), peak=0.6, squash=0.25)
    fx.part('fx_crack', color='#ffe8c0').move(opacity=[(0.08, 0), (0.1, 1), (0.5, 0.6), (0.8, 0, 'in')], size=[(0.08, 120), (0.16, 280, 'out')])
    fx.flash('#ffd8a0', 300, 0.06, 0.3)
    fx.ring('#ffe0b0', 320, 0.08, 0.4, squash=0.6)
    fx.burst('fx_shard', 6, ('#c8b090', '#806850'), 150, 0.1, 0.7, size=24, light=False, squash=0.5, fall=40)
    fx.lasts(1.0)


@effect('battle_magic_dd', 'battle_magic_mofa', 'battle_magic_yadi')
def magic_strike(fx, layer):
    if layer == 0:
        fx.part('fx_rune', color='#a878ff').move(opacity=[(0, 0), (0.2, 0.9, 'out'), (0.7, 0.8), (1, 0, 'in')],
                                                 size=[(0, (120, 60)), (0.3, (290, 150), 'out')], turn=[(0, 0)])
    elif layer == 1:
        for i in range(4):
            x = (i - 1.5) * 60
            fx.part('fx_streak', (x, 160), color='#d0b0ff', turn=90).move(
                at=[(0.1 + 0.07 * i, (x + 20, 190)), (0.32 + 0.07 * i, (x, -20), 'in')],
                opacity=[(0.1 + 0.07 * i, 0), (0.16 + 0.07 * i, 1), (0.34 + 0.07 * i, 0)], size=[(0, 130)])
    else:
        fx.flash('#b080ff', 320, 0.36, 0.5)
        fx.ring('#e0d0ff', 330, 0.38, 0.5, squash=0.6)
    fx.lasts(1)


# ---------------------------------------------------------------- casts, bolts and hits

@effect(*(f'card_cast_{name}_1' for name in GEM_NAMES))
def cast(fx, gem):
    """A magic circle that lights up under the caster, with rising sparks in the gem's colour."""
    light, body, _ = GEMS[gem]
    fx.part('fx_rune', (0, -14), color=body).move(
        opacity=[(0, 0), (0.15, 1, 'out'), (0.55, 0.8), (0.9, 0, 'in')],
        size=[(0, (140, 78)), (0.25, (256, 144), 'out'), (0.9, (268, 150))])
    fx.part('fx_swirl', (0, -10), color=light).move(
        opacity=[(0.05, 0), (0.25, 0.7, 'out'), (0.8, 0, 'in')], size=[(0.05, 230), (0.8, 90, 'in')], turn=[(0.05, 0), (0.8, 260)])
    fx.breath('fx_edge', body, 308, 0.9, 0.0, 0.9, swell=1.03)
    fx.rise('fx_streak' if gem == 1 else 'fx_spark', 7, (light, body), 240, 120, 0.1, 0.8, 26, at=(0, -70))
    fx.lasts(0.9)


@effect(*(f'card_bolt_{name}_1' for name in GEM_NAMES))
def bolt(fx, gem):
    """A bolt that points to the right. It repeats while the game moves it to the target."""
    light, body, _ = GEMS[gem]
    beat = [(0, 1), (0.1, 0.8, 'both'), (0.2, 1, 'both')]
    fx.part('fx_streak', (-30, 0), color=body).move(opacity=beat, size=[(0, fit('fx_streak', 230, 62))])
    fx.part('fx_streak', (-4, 0), color=light).move(opacity=[(0, 1)], size=[(0, fit('fx_streak', 160, 26))])
    fx.part('fx_glow', (66, 0), color=body).move(opacity=beat, size=[(0, 120), (0.1, 104, 'both'), (0.2, 120, 'both')])
    fx.part('fx_spark', (70, 0)).move(opacity=[(0, 1)], size=[(0, 58), (0.1, 72), (0.2, 58)], turn=[(0, 0), (0.2, 90)])
    for i in range(4):
        fx.part('fx_spark', color=light).cycle(0.2, i / 4, at=[(0, (50, 0)), (0.2, (-90, fx.between(-26, 26)))],
                                               opacity=[(0, 0), (0.03, 0.9), (0.2, 0)], size=[(0, 26), (0.2, 8)])
    fx.lasts(0.2)


@effect('card_arrow')
def arrow(fx):
    """An arrow that points to the right, like the bolts."""
    fx.part('fx_streak', (-60, 0), color='#e8f0ff').move(opacity=[(0, 0.55), (0.1, 0.4), (0.2, 0.55)], size=[(0, fit('fx_streak', 190, 26))])
    fx.part('fx_arrow', light=False, size=130).move(opacity=[(0, 1)], turn=[(0, -1.5), (0.1, 1.5, 'both'), (0.2, -1.5, 'both')])


def impact(fx, colour, size, sparks=5):
    fx.flash(colour, size, 0.04, 0.3, 0.55)
    fx.ring(colour, size, 0.05, 0.34, 0.8, squash=0.7)
    fx.burst('fx_spark', sparks, ('#ffffff', colour), size * 0.5, 0.05, 0.42, size=28, squash=0.7)


@effect('card_blow_sword_1')
def sword_hits(fx):
    fx.slash('#ffd0a0', 290, 0.0, 0.32, turn=14)
    impact(fx, '#ffa860', 190)


@effect('card_blow_spear_1')
def spear_hits(fx):
    for y, t in ((0, 0), (26, 0.05), (-24, 0.08)):
        fx.part('fx_streak', (-150, y), color='#d8e6ff').move(at=[(t, (-170, y)), (t + 0.14, (20, y * 0.3), 'in')],
                                                              opacity=[(t, 0), (t + 0.04, 1), (t + 0.14, 1), (t + 0.26, 0)],
                                                              size=[(t, fit('fx_streak', 200, 34))])
    impact(fx, '#b8ccff', 170)


@effect('card_blow_claw_1')
def claw_hits(fx):
    for i in range(3):
        fx.slash('#ff7050', 210, 0.035 * i, 0.36, turn=62, at=((i - 1) * 46, (i - 1) * 8))
    impact(fx, '#ff5030', 170, 4)


@effect('card_blow_arrow_1', 'card_blow_staff_1')
def shot_hits(fx, magic):
    impact(fx, ('#f0e0c0', '#c8d0ff')[magic], (140, 210)[magic], (4, 8)[magic])
    if magic:
        fx.part('fx_swirl', color='#a0b0ff').move(opacity=[(0.02, 0), (0.08, 0.7, 'out'), (0.4, 0, 'in')], size=[(0.02, 60), (0.4, 190, 'out')],
                                                  turn=[(0, 0), (0.4, 160)])


# ---------------------------------------------------------------- damage by magic, with one element for each gem colour

@effect('card_strike_blue_1')
def water_strikes(fx):
    """A wave that breaks over the card."""
    for i in range(3):
        fx.ring(('#a0e0ff', '#50a8ff', '#e0f8ff')[i], 290, 0.07 * i, 0.45, 0.8, squash=0.6)
    fx.burst('fx_bubble', 9, ('#c0ecff', '#70c0ff'), 150, 0.04, 0.62, size=34, squash=0.7, fall=46, spin=0)
    for i in range(5):
        x = (i - 2) * 50
        fx.part('fx_streak', (x, -60), color='#90d0ff', turn=-90 + 9 * (i - 2)).move(
            at=[(0.03 * i, (x * 0.7, -80)), (0.3 + 0.03 * i, (x * 1.2, 46), 'out')], opacity=[(0.03 * i, 0), (0.05 + 0.03 * i, 1), (0.34 + 0.03 * i, 0)],
            size=[(0, 110)])
    fx.flash('#60b0ff', 260, 0.02, 0.4, 0.45)
    fx.lasts(0.75)


@effect('card_strike_red_1')
def flames_strike(fx):
    for i, x in enumerate((-92, -46, 0, 46, 92)):
        t = 0.03 * abs(i - 2)
        for colour, share in (('#ff5a18', 1), ('#ffd060', 0.55)):
            fx.part('fx_flame', (x, -74), color=colour, anchor=(0.5, 0.05)).move(
                opacity=[(t, 0), (t + 0.06, 0.9, 'out'), (t + 0.34, 0.8), (t + 0.6, 0, 'in')],
                size=[(t, (50 * share, 12)), (t + 0.2, (78 * share, 92 * share), 'out'), (t + 0.6, (40 * share, 70 * share))])
    fx.flash('#ff7028', 270, 0.03, 0.42, 0.5, at=(0, -20))
    fx.burst('fx_spark', 6, ('#ffe080', '#ff8030'), 150, 0.06, 0.6, size=28, squash=0.7, fall=-24)
    fx.lasts(0.75)


@effect('card_strike_green_1')
def thorns_strike(fx):
    """Whirling leaves, and thorns that shoot up from the ground."""
    for i in range(5):
        x, t = (i - 2) * 54, 0.04 * ((i * 2) % 5)
        fx.part('fx_vine', (x, -82), light=False, anchor=(0.5, 0.02), turn=-8 * (i - 2)).move(
            opacity=[(t, 0), (t + 0.02, 1), (t + 0.34, 1), (t + 0.5, 0)], size=[(t, (24, 3)), (t + 0.12, (34, 50), 'out'), (t + 0.5, (26, 20), 'in')])
    fx.burst('fx_leaf', 8, ('#a0e860', '#58b040', '#e0ff90'), 150, 0.06, 0.62, size=28, light=False, squash=0.65, spin=500)
    fx.flash('#70e050', 250, 0.05, 0.4, 0.45)
    fx.lasts(0.75)


@effect('card_strike_brown_1')
def stone_strikes(fx):
    fx.part('fx_crack', color='#ffdca8').move(opacity=[(0.08, 0), (0.1, 1), (0.42, 0.5), (0.65, 0, 'in')], size=[(0.08, 110), (0.16, 268, 'out')])
    fx.burst('fx_shard', 9, ('#d8a070', '#9a6a40', '#5a3a20'), 160, 0.08, 0.62, size=36, light=False, squash=0.6, fall=60)
    fx.puff(4, '#a08060', 110, 0.08, 0.65, size=100, peak=0.5, squash=0.4, at=(0, -40))
    fx.flash('#ffc080', 240, 0.07, 0.32, 0.5)
    fx.lasts(0.75)


@effect('card_strike_yellow_1')
def light_strikes(fx):
    """A beam from above."""
    for colour, wide in (('#ffd040', 300), ('#ffffff', 120)):
        fx.part('fx_streak', (0, 100), color=colour, turn=90).move(
            at=[(0, (0, 170)), (0.1, (0, 70), 'in')], opacity=[(0, 0), (0.05, 0.9), (0.25, 0.7), (0.5, 0, 'in')],
            size=[(0, (320, wide * 0.4)), (0.12, (320, wide * 1.6), 'out'), (0.5, (320, wide * 0.3))])
    fx.rays('#ffe890', 280, 0.08, 0.55, 0.8, turn=40)
    fx.ring('#fff4c0', 280, 0.1, 0.42, squash=0.5, at=(0, -30))
    fx.burst('fx_spark', 6, ('#ffffff', GOLD), 140, 0.1, 0.55, size=32, squash=0.7)
    fx.lasts(0.75)


@effect('card_strike_purple_1')
def shadow_strikes(fx):
    """A purple whirl that shrinks and is then slashed twice."""
    fx.part('fx_swirl', color='#9050ff').move(opacity=[(0, 0), (0.1, 0.9, 'out'), (0.34, 0.6), (0.5, 0)], size=[(0, (330, 220)), (0.34, (90, 60), 'in')],
                                              turn=[(0, 0), (0.34, -200, 'in')])
    fx.slash('#c080ff', 270, 0.28, 0.32, turn=-30, flip=True)
    fx.slash('#8040e0', 250, 0.32, 0.34, turn=34)
    fx.burst('fx_shard', 6, ('#c090ff', '#6a28c8', '#2c1050'), 150, 0.3, 0.5, size=26, squash=0.65)
    fx.flash('#a060ff', 230, 0.28, 0.36, 0.5)
    fx.lasts(0.85)


@effect('card_curse_1')
def curse(fx):
    """Shrinking rings and sinking sparks."""
    for i in range(3):
        fx.ring(('#b080ff', '#8050d0', '#d0a0ff')[i], 190, 0.1 * i, 0.45, 0.9, start=1.9 - 0.2 * i, squash=0.66)
    fx.part('fx_swirl', color='#9060e0').move(opacity=[(0, 0), (0.2, 0.8, 'out'), (0.9, 0, 'in')], size=[(0, (320, 220)), (0.9, (60, 44), 'in')],
                                              turn=[(0, 0), (0.9, -300)])
    fx.flash('#7038c0', 220, 0.42, 0.5, 0.8)
    fx.rise('fx_spark', 6, ('#c090ff', '#80ffb0'), 220, -80, 0.15, 0.8, 24, at=(0, 60))
    fx.lasts(1.0)


@effect('card_mend_1')
def mend(fx):
    """Green light from below, and rising crosses."""
    fx.part('fx_glow', (0, -50), color='#50e070').move(opacity=[(0, 0), (0.2, 0.7, 'out'), (1.0, 0, 'in')],
                                                       size=[(0, (160, 60)), (0.3, (340, 170), 'out')])
    fx.breath('fx_edge', HEAL, 308, 1.0, 0.0, 0.8, swell=1.02)
    fx.rise('fx_plus', 7, ('#d0ffd0', HEAL), 220, 120, 0, 1.0, 32, at=(0, -62))
    fx.rise('fx_spark', 5, '#f0ffd0', 240, 110, 0.1, 0.9, 22, at=(0, -60))
    fx.lasts(1.1)


@effect('card_sparks_1')
def board_changes(fx):
    """A growing whirl in the middle of the board, which throws sparks over the gems."""
    fx.part('fx_swirl', color='#ffd880').move(opacity=[(0, 0), (0.2, 0.8, 'out'), (0.9, 0, 'in')], size=[(0, 80), (0.9, 560, 'out')],
                                              turn=[(0, 0), (0.9, 200, 'out')])
    fx.ring('#fff0c0', 600, 0.15, 0.7, 0.6)
    fx.flash('#ffe0a0', 260, 0, 0.5, 0.8)
    fx.burst('fx_spark', 12, [body for _, body, _ in GEMS[:6]], 290, 0.1, 0.85, size=58, start=30)
    fx.lasts(1.0)


# ---------------------------------------------------------------- entrances and the tutorial

@effect('guide_lyswcx_1')
def hero_answers(fx):
    """A pillar of light, in which a card appears."""
    fx.part('fx_streak', (0, 120), color='#ffe8a0', turn=90).move(opacity=[(0, 0), (0.1, 1, 'out'), (0.5, 0, 'in')],
                                                                  size=[(0, (700, 260)), (0.5, (700, 900), 'out')])
    fx.rays(GOLD, 420, 0.15, 0.85)
    fx.flash('#ffe0a0', 380, 0.14, 0.6)
    fx.ring('#fff0c0', 360, 0.2, 0.6, squash=0.66)
    fx.rise('fx_spark', 8, ('#fff8d0', GOLD), 260, 130, 0.2, 0.8, 30, at=(0, -70))
    fx.lasts(1.0)


@effect('guide_cjbcx_1')
def card_enters(fx):
    fx.part('fx_edge', color=GOLD).move(opacity=[(0, 0), (0.1, 1, 'out'), (0.7, 0, 'in')], size=[(0, 380), (0.25, 306, 'out'), (0.7, 312)])
    fx.flash('#ffd890', 300, 0.05, 0.4, 0.8)
    fx.part('fx_sweep').move(opacity=[(0.2, 0), (0.32, 0.9, 'out'), (0.6, 0, 'in')], at=[(0.2, (-130, 0)), (0.6, (130, 0))],
                             size=[(0, fit('fx_sweep', 80, 150))])
    fx.lasts(0.8)


@effect('guide_lzxjtcx01_0')
def enemy_enters(fx):
    fx.puff(6, '#241420', 130, 0, 0.9, size=130, peak=0.8, squash=0.5)
    fx.burst('fx_shard', 5, ('#54303c', '#301a24'), 140, 0.05, 0.6, size=22, light=False, squash=0.5, fall=20)
    fx.lasts(0.9)


@effect('guide_lzxjtcx02_1')
def enemy_enters_light(fx):
    fx.part('fx_edge', color='#ff4030').move(opacity=[(0.05, 0), (0.16, 1, 'out'), (0.8, 0, 'in')], size=[(0.05, 380), (0.3, 306, 'out')])
    fx.slash('#ff6040', 300, 0.08, 0.3, turn=20)
    fx.flash(BLOOD, 300, 0.08, 0.5, 0.8)
    fx.lasts(0.9)


@effect('techniqueryjr04_1')
def fire_strikes(fx):
    floor = -70
    for i, x in enumerate((-100, -50, 0, 50, 100)):
        t = 0.05 * abs(i - 2)
        fx.part('fx_flame', (x, floor), color=('#ff7018', '#ffa030')[i % 2], anchor=(0.5, 0.05)).move(
            opacity=[(t, 0), (t + 0.08, 1, 'out'), (t + 0.5, 0.9), (t + 0.85, 0, 'in')],
            size=[(t, (50, 10)), (t + 0.25, (84, 104), 'out'), (t + 0.45, (64, 70), 'both'), (t + 0.85, (50, 84))])
    fx.flash('#ff7020', 300, 0.05, 0.5, 0.8, at=(0, -30))
    fx.rise('fx_spark', 7, ('#ffd060', '#ff8020'), 230, 140, 0.1, 1.0, 20, at=(0, floor))
    fx.lasts(1.1)


@effect('techniqueygsj01_0')
def roots_seize(fx):
    for i, (part, wide, tall, turn) in enumerate(vines(fx)):
        t = 0.04 * i
        part.move(opacity=[(t, 0), (t + 0.04, 1), (0.9, 1), (1.2, 0, 'in')], turn=[(t, turn - 40), (t + 0.35, turn, 'out'), (0.9, turn), (1.2, turn + 8)],
                  size=[(t, (wide * 0.6, tall * 0.1)), (t + 0.3, (wide, tall * 1.15), 'out'), (0.9, (wide, tall)), (1.2, (wide, tall * 0.5), 'in')])
    fx.puff(4, '#5c4428', 130, 0, 0.8, size=90, at=(0, -75), peak=0.6, squash=0.15)
    fx.lasts(1.25)
