"""Effects on and around the board: breaking gems, flying energy, new turns, the start of a battle and the coin toss."""
from _stage import (BLOOD, EMBER, GEM_NAMES, GEMS, GOLD, NIGHT, STEEL, effect, fit, tone, word)


# ---------------------------------------------------------------- gems

# Each gem colour releases something else when it breaks, so that colour-blind players can tell them apart: drawing, count, size,
# whether it is light.
INSIDES = (('fx_bubble', 3, 22, True), ('fx_flame', 3, 24, True), ('fx_leaf', 3, 24, False),
           ('fx_smoke', 3, 50, False), ('fx_spark', 4, 34, True), ('fx_ring', 2, 34, True))


@effect('lanse', 'hongse', 'lvse', 'skeleton', 'huangse', 'zise')
def gem_breaks(fx, gem):
    light, body, deep = GEMS[gem]
    middle = tone(body, light, 0.45)
    fx.flash(body, 130, lasts=0.24)
    fx.ring(body, 112, 0.03, 0.36)
    fx.burst('fx_shard', 5, (body, middle, deep), 54, 0.02, 0.56, size=23, light=False, fall=16)
    picture, count, size, shines = INSIDES[gem]
    fx.burst(picture, count, middle if shines else body, 46, 0.04, 0.5, size=size, light=shines, spin=120, fall=-8)
    fx.burst('fx_spark', 3, light, 48, 0.05, 0.42, size=26)
    fx.lasts(0.6)


@effect('kuloutou3')
def skull_breaks(fx):
    fx.flash(EMBER, 130, lasts=0.26)
    fx.part('gem_6_attack', light=False).move(
        opacity=[(0, 1), (0.14, 1), (0.34, 0, 'in')], size=[(0, 80), (0.1, 100, 'out'), (0.34, 116)],
        turn=[(0, 0), (0.34, -10)])
    fx.burst('fx_shard', 6, ('#f0e6d0', '#c0b090', '#80705c'), 62, 0.1, 0.6, size=22, light=False, fall=18)
    fx.lasts(0.7)


@effect('kuloutou2')
def skull_is_struck(fx):
    fx.slash(EMBER, 150, 0.02, 0.3, turn=-20)
    fx.slash(BLOOD, 140, 0.09, 0.3, turn=60)
    fx.lasts(0.7)


@effect('kuloutou1')
def skull_smoulders(fx):
    fx.puff(3, '#3a1410', 34, 0.04, 0.62, size=84, peak=0.55)
    fx.burst('fx_spark', 5, ('#ffd080', EMBER), 60, 0.06, 0.6, size=20, fall=-14)
    fx.lasts(0.7)


@effect('baozhu')
def gem_explodes(fx):
    fx.animation('baozhu', 0.9)
    fx.puff(4, '#2c1c18', 46, 0.08, 0.8, size=96, peak=0.7, up=22)
    fx.flash('#ff9a30', 190, lasts=0.36)
    fx.burst('fx_flame', 6, ('#ff8a20', '#ffc040'), 56, 0.02, 0.42, size=42, along=False, spin=40)
    fx.ring('#ffe0a0', 150, 0.03, 0.34)
    fx.burst('fx_spark', 5, '#ffe080', 70, 0.04, 0.6, size=24, fall=20)


@effect(*(f'battle_{name}' for name in GEM_NAMES))
def energy_ball(fx, gem):
    """A ball of energy that points to the right. It never fades out, because its flights take different times."""
    light, body, _ = GEMS[gem]
    flicker = [(0, 0.95), (0.1, 0.75), (0.2, 1), (0.32, 0.8), (0.45, 1), (0.58, 0.8), (0.7, 0.95)]
    fx.part('fx_streak', (-34, 0), color=body).move(opacity=flicker, size=[(0, fit('fx_streak', 70, 34)), (0.12, fit('fx_streak', 190, 44), 'out')])
    fx.part('fx_streak', (-6, 0), color=light).move(opacity=[(0, 0.9)], size=[(0, fit('fx_streak', 50, 16)), (0.12, fit('fx_streak', 130, 20), 'out')])
    fx.part('fx_glow', (44, 0), color=body).move(opacity=[(0, 0.9)], size=[(t, 88 + 14 * v) for t, v in flicker])
    fx.part('fx_glow', (46, 0)).move(opacity=[(0, 1)], size=[(0, 42)])
    fx.lasts(0.7)


@effect('attack_xunengxishouzhuzi_0')
def energy_arrives(fx):
    light, body, deep = GEMS[2]
    fx.animation('animation1', 0.5)
    fx.flash(body, 104, lasts=0.3, peak=0.8)
    fx.ring(light, 56, 0.0, 0.22, start=1.9, peak=0.7)
    fx.ring(body, 106, 0.1, 0.36, peak=0.8)
    fx.burst('fx_spark', 5, light, 48, 0.06, 0.42, size=20)
    fx.recoloured({f'animation{i}': dict(zip((light, body, deep), GEMS[gem]))
                   for i, gem in ((2, 3), (3, 1), (4, 0), (5, 5), (6, 4))})


@effect('zhuzidoudong')
def touched_gem(fx):
    """A trembling, glowing gem, with one animation for each kind of gem."""
    glow, ring = fx.part('fx_glow'), fx.part('fx_ring')
    gems = [fx.part(f'gem_{i}_{name}', light=False) for i, name in enumerate((*GEM_NAMES, 'attack'))]
    for i, gem in enumerate(gems):
        fx.animation(f'animation{i}', 0.8)
        glow.move(color=[(0, GEMS[i][1])], opacity=[(0, 0.45), (0.4, 0.8, 'both'), (0.8, 0.45, 'both')], size=[(0, 118)])
        ring.move(color=[(0, GEMS[i][0])], opacity=[(0, 0.55), (0.4, 0.25, 'both'), (0.8, 0.55, 'both')],
                  size=[(0, 88), (0.4, 97, 'both'), (0.8, 88, 'both')])
        gem.move(opacity=[(0, 1)], size=[(0, 84), (0.4, 88, 'both'), (0.8, 84, 'both')],
                 turn=[(0, 0), (0.1, 6, 'out'), (0.3, -6, 'both'), (0.5, 6, 'both'), (0.7, -6, 'both'), (0.8, 0, 'in')])


@effect('interface_Circle')
def enemy_swaps(fx):
    for t in (0, 0.16):
        fx.part('fx_ring', color='#ff7050').move(opacity=[(t, 0), (t + 0.08, 1, 'out'), (0.5, 0.9), (0.7, 0, 'in')],
                                                 size=[(t, 150), (t + 0.16, 88, 'out'), (0.5, 92), (0.7, 108)])
    fx.breath('fx_glow', '#ff6040', 110, 0.7, 0.0, 0.45)
    fx.lasts(0.7)


@effect('interface_countdown')
def time_runs_out(fx):
    for colour, size in ((BLOOD, (150, 96)), ('#ff9060', (112, 62))):
        fx.part('fx_glow', color=colour).move(
            opacity=[(0, 0.15), (0.12, 0.5, 'out'), (0.5, 0.25), (1, 0.15, 'in')],
            size=[(0, size), (0.12, (size[0] * 1.1, size[1] * 1.1), 'out'), (1, size)])
    fx.part('fx_ring', color='#ff5030').move(opacity=[(0, 0), (0.08, 0.9, 'out'), (0.6, 0, 'in'), (1, 0)],
                                             size=[(0, (90, 50)), (0.6, (134, 82), 'out')])


# ---------------------------------------------------------------- turns

word('word_your_turn', 'Your turn', 88)
word('word_their_turn', 'Their turn', 80, '#ffe4dc', '#e8786a', '#240606')
word('word_fight', 'Fight!', 158, '#fffbe0', '#ffb030', '#5a1004')


MIDDLE = (-4, -10)                      # of the board, between two rows of gems
SHRINK_START, SHRINK_END = 0.54, 0.68   # seconds. The banner is large until it starts to shrink; then all gems are visible


def edge_lights_up(fx, side, tones):
    """Lights up one side of the board's frame, from its middle to both ends. It stays lit."""
    at = (MIDDLE[0] + side * 336.5, MIDDLE[1])
    for colour, (wide, tall) in zip(tones, ((70, 570), (34, 540), (14, 510))):
        whole = fit('fx_rod', wide, tall)
        fx.part('fx_rod', at, color=colour).move(opacity=[(SHRINK_START, 0), (SHRINK_END, 1, 'out')],
                                                 size=[(SHRINK_START, (whole[0], whole[1] * 0.1)), (SHRINK_START + 0.42, whole, 'out')])


def banner(fx, name, width, ground, rim, emblem, side, lasts):
    """Adds a band across the board with a word between two emblems.

    When there was time to read it, it shrinks to a thin line between two rows of gems. Then it disappears into the side of the board
    that has the turn (-1 left, 1 right).
    """
    x, y = MIDDLE
    slim, leaves = 0.44, lasts - 0.16

    def band(colour, tall, above, light, peak):
        wide, line = fit('fx_bar', 800, tall), fit('fx_bar', 660, max(tall * slim, 3))
        fx.part('fx_bar', color=colour, light=light).move(
            opacity=[(0, 0), (0.12, peak, 'out'), (leaves, peak), (lasts, 0, 'in')],
            at=[(SHRINK_START, (x, y + above)), (SHRINK_END, (x, y + above * slim), 'both'), (leaves, (x, y + above * slim)),
                (lasts, (x + side * 300, y), 'in')],
            size=[(0, (wide[0] * 0.3, wide[1])), (0.2, wide, 'out'), (SHRINK_START, wide), (SHRINK_END, line, 'both'), (leaves, line),
                  (lasts, (line[0] * 0.2, line[1] * 0.2), 'in')])
    band(ground, 132, 0, False, 0.86)
    band(rim, 5, 64, True, 0.95)
    band(rim, 5, -64, True, 0.95)
    fx.part('fx_glow', (x, y), color=rim).move(opacity=[(0.06, 0), (0.2, 0.5, 'out'), (SHRINK_START, 0.25), (SHRINK_END, 0, 'in')],
                                               size=[(0.06, (300, 100)), (0.26, (720, 210), 'out')])
    words = fx.joint().move(scale=[(SHRINK_START, 1), (SHRINK_END, slim, 'both')], at=[(leaves, (x, y)), (lasts, (x + side * 200, y), 'in')])
    sign = fit(emblem, 62, 62 * (1.3 if emblem == 'lamp' else 1))
    for picture, place, size in ((emblem, -width / 2 - 62, sign), (name, 0, 100), (emblem, width / 2 + 62, sign)):
        fx.part(picture, light=False, inside=words).move(
            opacity=[(0.04, 0), (0.16, 1, 'out'), (leaves, 1), (lasts - 0.04, 0, 'in')],
            at=[(0.04, (place + side * 240, 0)), (0.22, (place, 0), 'out')], size=[(0, size)])


@effect('battle_yourturn')
def your_turn(fx):
    banner(fx, 'word_your_turn', 390, '#1c2a58', GOLD, 'lamp', -1, 1.2)
    edge_lights_up(fx, -1, ('#402004', '#e07800', '#fff0b0'))


@effect('battle_difturn')
def their_turn(fx):
    """The opponent's turn. The banner is shorter than yours, because it must be gone when the computer selects a gem."""
    banner(fx, 'word_their_turn', 420, '#3a0c10', '#ff5a40', 'gem_6_attack', 1, 0.84)
    edge_lights_up(fx, 1, ('#480406', '#cc0c06', '#f08060'))


@effect('battle_yourturnpoint')
def banner_sparkles(fx):
    """Sparks around the banner while it is large."""
    for i in range(8):
        at = (MIDDLE[0] + (i - 3.5) * 100, MIDDLE[1] + (52 if i % 2 else -50))
        t = 0.1 + 0.025 * ((i * 5) % 8)
        fx.part('fx_spark', at, color=GOLD).move(opacity=[(t, 0), (t + 0.08, 0.6, 'out'), (t + 0.26, 0, 'in')],
                                                 size=[(t, 10), (t + 0.08, 32, 'out'), (t + 0.26, 8)], turn=[(t, 0), (t + 0.26, 50)])
    fx.lasts(6)


@effect('battle_yourturnsweeplight')
def banner_gleam(fx):
    left, right = ((MIDDLE[0] + way * 230, MIDDLE[1]) for way in (-1, 1))
    fx.part('fx_sweep').move(opacity=[(0.16, 0), (0.24, 0.4, 'out'), (0.44, 0.3), (0.52, 0, 'in')],
                             at=[(0.16, left), (0.52, right, 'both')], size=[(0, fit('fx_sweep', 80, 110))])
    fx.lasts(6)


@effect('kaishizhandou')
def fight(fx):
    """Two swords that cross, and the word "Fight!". It ends before the first turn is announced in the same place."""
    fx.animation('kaishizhandou', 1.05)
    fx.puff(3, NIGHT, 150, 0.2, 0.6, size=330, peak=0.5, squash=0.4, up=0)
    for sign in (-1, 1):
        far, near = (sign * 620, 150), (sign * 34, 26)
        fx.part('fx_sword', far, light=False, flip=sign > 0).move(
            opacity=[(0, 0), (0.06, 1), (0.9, 1), (1.05, 0, 'in')],
            at=[(0, far), (0.2, near, 'in'), (0.3, (sign * 48, 30), 'out')],
            turn=[(0, sign * -14), (0.2, sign * 30, 'in'), (0.32, sign * 26, 'both')],
            scale=[(0, (-sign * 1.9, 1.9))])
    fx.flash('#ffc060', 620, 0.18, 0.42)
    fx.ring('#ffe0a0', 560, 0.19, 0.4, squash=0.62)
    fx.burst('fx_spark', 7, ('#ffffff', '#ffd060'), 330, 0.19, 0.5, size=54, squash=0.55)
    fx.lettering('word_fight', 0.26, 0.79, at=(0, -6))


# ---------------------------------------------------------------- the coin of a duel

def toss(fx, faces, name, length, turns, ends):
    """Tosses the coin and returns the time at which it lands.

    The coin makes `turns` half turns and lands on the face `ends`. The face changes whenever the coin is seen from its edge.
    """
    fx.animation(name, length)
    landing = length - 0.33
    width, seen = [(0, (150, 150))], {0: [], 1: []}
    first = (ends + turns) % 2
    for i in range(turns):
        begin, end = landing * i / turns, landing * (i + 1) / turns
        middle = (begin + end) / 2
        width += [(middle, (150, 5), 'in'), (end, (150, 150), 'out')]
        for face in (0, 1):
            seen[face] += [(begin, float((first + i) % 2 == face), 'hold'), (middle, float((first + i + 1) % 2 == face), 'hold')]
    up = [(0, (0, -30)), (landing * 0.5, (0, 90), 'out'), (landing, (0, -10), 'in'), (landing + 0.1, (0, 12), 'out'), (landing + 0.2, (0, 0), 'in')]
    for face, part in enumerate(faces):
        part.move(size=width, opacity=seen[face], at=up)
    return landing


@effect('paoyingbi')
def coin(fx):
    glow, ring = fx.part('fx_glow', color=GOLD), fx.part('fx_ring', color=GOLD)
    faces = fx.part('coin_lamp'), fx.part('coin_skull')
    fx.animation('animation1', 3.4)  # the fading glow below the result
    ring.move(opacity=[(0, 0.8), (1.5, 0.6), (1.8, 0, 'in')], size=[(0, 190), (1.8, 200)])
    glow.move(opacity=[(0, 0.4), (1.5, 0.3), (1.8, 0, 'in')], size=[(0, 300)])
    for name, length, turns, ends, colour in (('animation2', 1.43, 6, 0, GOLD), ('animation3', 1.83, 9, 1, STEEL)):
        landing = toss(fx, faces, name, length, turns, ends)
        glow.move(color=[(0, colour)], opacity=[(0, 0.1), (landing, 0.1), (landing + 0.08, 0.7, 'out'), (length, 0.25)],
                  size=[(0, 200), (landing, 200), (length, 270, 'out')])
        ring.move(color=[(0, colour)], opacity=[(landing, 0), (landing + 0.04, 0.9, 'out'), (length, 0, 'in')],
                  size=[(landing, 130), (length, 260, 'out')])
