"""Effects in menus, dialogues and the tutorial: lamps, pointing hands, buttons, locks, chests, victories and new features."""
from _stage import EMBER, GOLD, ICE, STEEL, effect, fit, word

# ---------------------------------------------------------------- on many screens


def hanging_light(fx, colour, size, above, low, high):
    """Adds the light of a lamp that seems to hang above the upper edge of the screen, with a few rising specks of dust."""
    fx.breath('fx_glow', colour, size, 4.8, low, high, at=(0, above), swell=1.03)
    fx.breath('fx_glow', '#ffe6b8', (size[0] / 2, size[1] / 2), 4.8, low * 0.3, high * 0.4, at=(0, above), swell=1.05)
    fx.drift('fx_glow', 6, ('#ffc878', '#ffe6b8'), 4.8, (-size[0] * 0.3, -70, size[0] * 0.3, -30), (0, 60), size=17, peak=0.8, sway=14)


@effect('interface_bgeyes')
def lamp_above_the_table(fx):
    hanging_light(fx, '#ff9a40', (980, 300), 58, 0.34, 0.5)


@effect('interface_navigationeyes02')
def sun_behind_clouds(fx):
    hanging_light(fx, '#c88838', (900, 330), 10, 0.34, 0.5)


@effect('interface_arrow')
def go_on(fx):
    fx.part('arrow', light=False, turn=-90).move(opacity=[(0, 1)], size=[(0, 34)], at=[(0, (0, 5)), (0.4, (0, -7), 'both'), (0.8, (0, 5), 'both')])


@effect('interface_close1')
def tip_closes(fx):
    bar = fit('fx_glow', 860, 280)
    fx.part('fx_glow', color='#ffe0a0').move(opacity=[(0, 0), (0.06, 0.5, 'out'), (0.3, 0, 'in')], size=[(0, bar), (0.3, (bar[0] * 1.1, 4), 'out')])
    fx.lasts(0.35)


@effect('interface_close2')
def tip_leaves_sparks(fx):
    fx.burst('fx_spark', 9, (GOLD, '#ffffff'), 330, 0.05, 0.5, size=34, squash=0.25, start=120)
    fx.lasts(0.6)


@effect('interface_shuomingtubiao_0')
def rules_hint(fx):
    for phase in (0, 0.5):
        fx.part('fx_ring', color=GOLD).cycle(1.8, phase, opacity=[(0, 0), (0.2, 0.8, 'out'), (1.4, 0, 'in'), (1.8, 0)],
                                             size=[(0, 54), (1.4, 96, 'out'), (1.8, 96)])
    fx.lasts(1.8)


@effect('interface_clockswalk_0')
def clock(fx):
    fx.part('clock', light=False, size=66, opacity=1)
    hour = fx.part('fx_needle', (0, -2), light=False, anchor=(0.5, 0.16), size=7, opacity=1)
    minute = fx.part('fx_needle', (0, -2), light=False, anchor=(0.5, 0.16), size=9, opacity=1)
    minute.move(turn=[(0, 0), (2, 360)])
    hour.move(turn=[(0, 30), (24, 390)])
    fx.loops[minute.name] = 2
    fx.lasts(24)


@effect('interface_new')
def new_mark(fx):
    fx.breath('fx_glow', '#ff5030', (120, 70), 1.2, 0.3, 0.7)
    fx.part('word_new', light=False).move(opacity=[(0, 1)], size=[(0, 100), (0.15, 114, 'out'), (0.4, 100, 'both'), (1.2, 100)],
                                          turn=[(0, -6), (0.6, -2, 'both'), (1.2, -6, 'both')])
    fx.twinkle(3, '#fff0b0', 80, 40, 1.2, 20, 0.9)


word('word_new', 'New!', 30, '#fffbe0', '#ffb030', '#8a1408')

# ---------------------------------------------------------------- the lamp in the corner

ROPE = (0, 65)      # upper end of the lamp


def hanging_lamp(fx):
    return fx.part('lamp', ROPE, light=False, anchor=(0.5, 1), opacity=1)


@effect('interface_lamp01')
def lamp_comes_down(fx):
    """A dark lamp that drops from above and lights up. It keeps burning in the last frame."""
    glow = fx.part('fx_glow', (0, -8), color=EMBER)
    hanging_lamp(fx).move(at=[(0, (0, 215)), (0.5, (0, 58), 'in'), (0.66, (0, 72), 'out'), (0.8, ROPE, 'in')],
                          turn=[(0.5, 0), (0.7, 9, 'out'), (0.95, -6, 'both'), (1.15, 3, 'both'), (1.3, 0, 'both')],
                          color=[(0, '#50505c'), (0.85, '#50505c'), (0.95, '#ffffff', 'out')])
    glow.move(opacity=[(0.85, 0), (0.95, 1, 'out'), (1.3, 0.35)], size=[(0.85, 40), (1.0, 200, 'out'), (1.3, 150)])
    fx.burst('fx_spark', 5, (GOLD, EMBER), 58, 0.88, 0.42, size=18)
    fx.lasts(1.3)


@effect('interface_lamp02')
def lamp_burns(fx):
    fx.breath('fx_glow', '#ff9a38', 190, 2.0, 0.28, 0.42, at=(0, -8))
    fx.breath('fx_glow', '#ffe0a0', 70, 1.0, 0.2, 0.4, at=(0, -10))
    fx.drift('fx_glow', 4, EMBER, 2.0, (-18, 0, 18, 14), (0, 60), size=10, peak=0.8, sway=10)


@effect('interface_lamp03')
def lamp_is_tapped(fx):
    glow = fx.part('fx_glow', (0, -8), color='#ffb050')
    hanging_lamp(fx).move(turn=[(0, 0), (0.12, 16, 'out'), (0.32, -12, 'both'), (0.5, 7, 'both'), (0.66, -3, 'both'), (0.8, 0, 'both')])
    glow.move(opacity=[(0, 0.35), (0.1, 1, 'out'), (0.8, 0.35)], size=[(0, 150), (0.12, 250, 'out'), (0.8, 150)])
    fx.burst('fx_spark', 7, (GOLD, EMBER), 74, 0.08, 0.6, size=20, fall=20)
    fx.lasts(0.8)


# ---------------------------------------------------------------- hands in the tutorial

TIP = (22 / 110, 1 - 8 / 124)       # position of the fingertip in the drawing


@effect('guide_click')
def hand_taps(fx):
    fx.part('fx_hand', light=False, anchor=TIP, opacity=1).move(
        at=[(0, (14, -18)), (0.26, (0, 0), 'in'), (0.36, (0, 0)), (0.6, (14, -18), 'out')],
        size=[(0, 88), (0.26, 78, 'in'), (0.36, 78), (0.6, 88, 'out')], turn=[(0, 6), (0.26, 0), (0.36, 0), (0.6, 6)])


@effect('guide_wave')
def hand_leaves_rings(fx):
    fx.ring(GOLD, 120, 0, 0.5, 1.0, start=0.15)
    fx.ring('#ffffff', 84, 0.08, 0.5, 0.9, start=0.15)
    fx.lasts(0.6)


@effect('guide_clickmove')
def hand_drags(fx):
    ring = fx.part('fx_ring', color=GOLD)
    hand = fx.part('fx_hand', light=False, anchor=TIP, opacity=1)
    fx.animation('animation1', 0.5)
    hand.move(at=[(0, (22, -30)), (0.35, (0, 0), 'in')], size=[(0, 94), (0.35, 78, 'in')], opacity=[(0, 0), (0.15, 1)])
    ring.move(opacity=[(0.33, 0), (0.37, 1), (0.5, 0.7)], size=[(0.33, 20), (0.5, 66, 'out')])
    fx.animation('animation2', 0.8)
    hand.move(size=[(0, 78)])
    ring.move(opacity=[(0, 0.7), (0.4, 0.4, 'both'), (0.8, 0.7, 'both')], size=[(0, 66), (0.4, 74, 'both'), (0.8, 66, 'both')])
    fx.animation('animation3', 0.3)
    hand.move(at=[(0, (0, 0)), (0.3, (18, -24), 'out')], size=[(0, 78), (0.3, 92, 'out')], opacity=[(0, 1), (0.15, 1), (0.3, 0)])
    ring.move(opacity=[(0, 0.7), (0.3, 0)], size=[(0, 66), (0.3, 110, 'out')])


@effect('interface_clickguid')
def tap_here(fx):
    for phase in (0, 0.33, 0.67):
        fx.part('fx_ring', color='#ffe090').cycle(1.8, phase, opacity=[(0, 0), (0.2, 0.9, 'out'), (1.8, 0, 'in')], size=[(0, 70), (1.8, 210, 'out')])
    fx.breath('fx_glow', GOLD, 170, 1.8, 0.2, 0.5)


# ---------------------------------------------------------------- buttons

@effect('guide_battleactivationglow_01')
def cast_is_ready(fx):
    fx.breath('fx_glow', EMBER, (330, 260), 1.6, 0.35, 0.7)
    fx.wheel(GOLD, 300, 12, 0.22)
    for phase in (0, 0.5):
        fx.part('fx_ring', color=GOLD).cycle(1.6, phase, opacity=[(0, 0), (0.2, 0.8, 'out'), (1.6, 0, 'in')],
                                             size=[(0, (130, 110)), (1.6, (250, 208), 'out')])
    fx.lasts(48)


@effect('guide_battleglow_01')
def cast_gleams(fx):
    fx.part('fx_sweep', color='#fff0c0').cycle(2.0, at=[(0, (-60, 0)), (0.5, (60, 0), 'both'), (2.0, (60, 0))],
                                               opacity=[(0, 0), (0.2, 0.7, 'out'), (0.5, 0, 'in'), (2.0, 0)], size=[(0, fit('fx_sweep', 46, 104))])
    fx.twinkle(5, '#ffe8b0', 130, 90, 2.0, 24, 0.8)


@effect('interface_zdan_1')
def start_button(fx):
    fx.breath('fx_glow', EMBER, (280, 210), 2.0, 0.25, 0.5)
    fx.drift('fx_spark', 6, (GOLD, EMBER), 2.0, (-60, -50, 60, -20), (0, 90), size=18, peak=0.8, sway=16)


@effect('interface_shopdiamond')
def shop_sign(fx):
    fx.twinkle(7, ('#ffffff', ICE, GOLD), 180, 80, 3.0, 34, 0.9)
    fx.breath('fx_glow', '#80c0ff', (220, 110), 3.0, 0.08, 0.2)


# ---------------------------------------------------------------- loading and the first screens

@effect('interface_loading')
def runner(fx):
    """A flame at the end of the loading bar."""
    fx.part('fx_streak', (-46, 0), color=EMBER).move(opacity=[(0, 0.9)],
                                                     size=[(0, fit('fx_streak', 110, 26)), (0.3, fit('fx_streak', 120, 30), 'both'),
                                                           (0.6, fit('fx_streak', 110, 26), 'both')])
    fx.part('fx_flame', (0, -12), color='#ff9030', anchor=(0.5, 0.05)).move(opacity=[(0, 1)], turn=[(0, -14), (0.3, -26, 'both'), (0.6, -14, 'both')],
                                                                            size=[(0, (38, 34)), (0.3, (34, 42), 'both'), (0.6, (38, 34), 'both')])
    fx.part('fx_flame', (0, -10), color='#fff0b0', anchor=(0.5, 0.05)).move(opacity=[(0, 1)], turn=[(0, -10), (0.3, -20, 'both'), (0.6, -10, 'both')],
                                                                            size=[(0, 20), (0.3, 17, 'both'), (0.6, 20, 'both')])
    fx.drift('fx_spark', 5, (GOLD, EMBER), 0.6, (-12, -8, 0, 12), (-80, 12), size=16, peak=1)


@effect('interface_login_main02')
def name_button(fx):
    fx.twinkle(4, GOLD, 70, 60, 3.0, 30, 0.8)


@effect('interface_login_main03')
def portrait_changes(fx):
    fx.part('fx_streak', (0, 300), color=GOLD, turn=90).move(opacity=[(0, 0), (0.1, 0.8, 'out'), (0.5, 0, 'in')],
                                                             size=[(0, (800, 300)), (0.5, (800, 1500), 'out')])
    fx.ring(GOLD, 640, 0.05, 0.6, squash=0.25, at=(0, 40))
    fx.rise('fx_spark', 10, ('#fff4d0', GOLD), 480, 480, 0, 0.8, 40, at=(0, 20))
    fx.lasts(0.8)


@effect('interface_login_main04')
def portrait_stands(fx):
    fx.breath('fx_glow', EMBER, (760, 240), 3.0, 0.2, 0.34, at=(0, 30))
    fx.drift('fx_spark', 8, (GOLD, '#fff0c0'), 3.0, (-260, 10, 260, 60), (0, 420), size=22, peak=0.7, sway=40)


@effect('interface_login_main05', 'interface_login_main06')
def role_floor(fx, layer):
    if layer == 0:
        fx.drift('fx_glow', 14, (EMBER, GOLD), 7.0, (-640, -40, 640, 60), (20, 520), size=20, peak=0.6, sway=70)
    else:
        fx.drift('fx_smoke', 6, '#905020', 12.0, (-700, -40, 460, 40), (240, 30), size=520, peak=0.14, flat=0.4)


@effect('interface_login_nan01', 'interface_login_nan02', 'interface_login_nv01', 'interface_login_nv02')
def portrait_glints(fx, place):
    size = (120, 90, 130, 90)[place]
    fx.twinkle(3, ('#ffffff', GOLD), size, size * 0.7, 3.6, 36, 0.7)
    fx.breath('fx_glow', ('#ffb050', '#ffd080', '#90c0ff', '#c0a0ff')[place], size * 1.5, 3.6, 0.06, 0.18)


@effect('interface_login_nan03')
def portrait_light(fx):
    """A pulsing glow. It is small, because the game scales it by five."""
    fx.breath('fx_glow', '#ff9a40', 90, 3.6, 0.1, 0.24)


# ---------------------------------------------------------------- a new feature

FEATURES = (('word_hero', 'Hero', 'hub_hero', '#80a0ff'), ('word_tasks', 'Tasks', 'hub_tasks', '#80c0ff'),
            ('word_war', 'City war', 'flag_4_flame', '#ff7040'), ('word_arena', 'Arena', 'badge_attack_0_sword', '#ffd060'),
            ('word_ladder', 'Ladder', 'fx_star', '#80e080'))
for name, text, _, _ in FEATURES:
    word(name, text, 84)
word('word_opens', 'Now open', 36, '#ffffff', '#a8c8ff', '#0c1430')


@effect('interfacekaiqi01_1')
def new_feature_rays(fx):
    fx.wheel(GOLD, 1100, 24, 0.16, at=(0, 60))
    fx.wheel('#80a0ff', 900, 24, 0.1, at=(0, 60), back=True)


@effect('interfacekaiqi02_1')
def new_feature_sparks(fx):
    fx.drift('fx_spark', 14, (GOLD, '#ffffff'), 4.0, (-560, -300, 560, -60), (0, 380), size=30, peak=0.7, sway=50)


@effect('interfacekaiqi03_0')
def new_feature(fx):
    """The name and emblem of a new feature. The pop-up closes when the animation ends, so there must be time to read the words."""
    band = fx.part('fx_bar', (0, -130), color='#0e1530', light=False)
    rims = [fx.part('fx_bar', (0, y), color=GOLD, light=False) for y in (-38, -222)]
    opens = fx.part('word_opens', (0, -168), light=False)
    emblems = [fx.part(picture, (0, 70), light=False) for _, _, picture, _ in FEATURES]
    words = [fx.part(name, (0, -92), light=False) for name, _, _, _ in FEATURES]
    for i, (emblem, text) in enumerate(zip(emblems, words)):
        fx.animation(f'animation{i + 1}', 2.0)
        for part, tall in ((band, 184), *((rim, 4) for rim in rims)):
            wide = fit('fx_bar', 900, tall)
            part.move(opacity=[(0.1, 0), (0.3, 0.95, 'out'), (1.75, 0.95), (2, 0)], size=[(0.1, (wide[0] * 0.2, wide[1])), (0.4, wide, 'out')])
        emblem.move(opacity=[(0, 0), (0.1, 1), (1.75, 1), (2, 0)], size=[(0, 30), (0.25, 200, 'out'), (0.4, 172, 'both'), (1.75, 176), (2, 210, 'in')],
                    turn=[(0, -40), (0.3, 0, 'out')])
        text.move(opacity=[(0.25, 0), (0.4, 1), (1.75, 1), (2, 0)], size=[(0.25, 160), (0.45, 97, 'out'), (0.55, 100, 'both')])
        opens.move(opacity=[(0.5, 0), (0.7, 1), (1.75, 1), (2, 0)], at=[(0.5, (0, -190)), (0.7, (0, -174), 'out')])


@effect('interfacekaiqi09_1')
def new_feature_light(fx):
    glow = fx.part('fx_glow', (0, 70))
    ring = fx.part('fx_ring', (0, 70))
    gleam = fx.part('fx_sweep', (0, -92))
    for i, (_, _, _, colour) in enumerate(FEATURES):
        fx.animation(f'animation{i + 1}', 2.0)
        glow.move(color=[(0, colour)], opacity=[(0.1, 0), (0.25, 0.35, 'out'), (1.7, 0.2), (2, 0)], size=[(0.1, 100), (0.3, 480, 'out'), (2, 400)])
        ring.move(color=[(0, colour)], opacity=[(0.2, 0), (0.24, 1), (0.9, 0, 'in')], size=[(0.2, 150), (0.9, 520, 'out')])
        gleam.move(opacity=[(0.7, 0), (0.85, 0.8, 'out'), (1.3, 0, 'in')], at=[(0.7, (-230, -92)), (1.3, (230, -92), 'both')],
                   size=[(0, fit('fx_sweep', 70, 110))])


@effect(*(f'interfacekaiqi0{i}_1' for i in range(4, 9)))
def new_feature_emblem(fx, i):
    colour = FEATURES[i][3]
    fx.rays(colour, 420, 0.1, 1.8, 0.3, at=(0, 70), turn=60)
    fx.burst('fx_spark', 9, (colour, '#ffffff'), 190, 0.2, 0.9, size=40, at=(0, 70), start=70)
    fx.lasts(2.0)


# ---------------------------------------------------------------- victory, awards, a new level

@effect('interface_settlement01_01', 'interface_settlement01_02')
def victory_panel(fx, layer):
    """A burst of light behind the hero. Sparks keep rising on both sides until the next panels appear."""
    if layer == 0:
        fx.flash(GOLD, 620, 0, 0.7)
        fx.burst('fx_spark', 12, (GOLD, '#ffffff', EMBER), 300, 0.1, 1.3, size=44, fall=60, start=60)
    else:
        fx.rays('#ffe0a0', 760, 0, 1.5, 0.6, turn=40)
        fx.ring(GOLD, 600, 0.1, 0.8)
        for x in (-235, 235):
            fx.rise('fx_spark', 10, (GOLD, EMBER, '#fff0c0'), 150, 330, 0.65, 2.05, 40, at=(x, -170), sway=20, spin=90, spread=0.55)
    fx.lasts(2.7)


@effect('interface_settlement01_03')
def victor_glows(fx):
    """A faint glow, with sparks only at its edge, so that the hero's face stays visible."""
    fx.breath('fx_glow', EMBER, (480, 560), 2.4, 0.06, 0.13)
    fx.twinkle(8, (GOLD, '#ffffff'), 480, 500, 2.4, 34, 0.8, rim=True)


@effect('interface_settlement02')
def award_ground(fx):
    fx.breath('fx_glow', '#ffb860', (700, 620), 3.0, 0.1, 0.24)
    fx.twinkle(9, (GOLD, '#ffffff'), 560, 520, 3.0, 30, 0.5)


@effect('interface_settlement04', 'interface_settlement05')
def level_gained(fx, layer):
    if layer == 0:
        fx.rise('fx_chevron', 3, '#ffe080', 150, 90, 0, 1.1, 46, light=False, at=(0, -50), sway=0)
        fx.rise('fx_spark', 7, (GOLD, '#ffffff'), 420, 110, 0, 1.2, 30, at=(0, -50))
    else:
        bar = fit('fx_glow', 640, 120)
        fx.part('fx_glow', color=GOLD).move(opacity=[(0, 0), (0.12, 1, 'out'), (0.8, 0, 'in')],
                                            size=[(0, (bar[0] * 0.3, bar[1])), (0.3, bar, 'out'), (0.8, (bar[0], bar[1] * 0.1))])
        fx.flash('#fff0c0', 300, 0.05, 0.5)
    fx.lasts(1.2)


@effect('interface_settlement07')
def award_lands(fx):
    bar = fit('fx_bar', 488, 80)
    fx.part('fx_bar', (-95, -8), color='#ffc060').move(opacity=[(0, 0), (0.06, 0.45, 'out'), (0.45, 0, 'in')],
                                                       size=[(0, (bar[0] * 0.6, bar[1])), (0.45, bar, 'out')])
    fx.burst('fx_spark', 6, (GOLD, '#ffffff'), 210, 0.05, 0.6, size=26, squash=0.25, start=100)
    fx.lasts(0.8)


@effect('interface_settlement03')
def gold_sparkles(fx):
    fx.breath('fx_glow', '#ffc040', 120, 1.8, 0.2, 0.45)
    fx.twinkle(5, ('#fff0a0', GOLD), 76, 66, 1.8, 36, 1)


@effect('interface_settlement06')
def souls_rise(fx):
    """Pale flames, so that souls look different from gold and diamonds."""
    fx.breath('fx_glow', '#50d0c0', 120, 2.0, 0.2, 0.4)
    fx.drift('fx_flame', 5, ('#80ffe0', '#a0e0ff'), 2.0, (-30, -34, 30, -16), (0, 56), size=20, peak=0.9, sway=14)


@effect('interface_settlement08')
def diamond_flashes(fx):
    fx.breath('fx_glow', '#70b0ff', 116, 2.0, 0.15, 0.4)
    for t, x, y in ((0.1, -20, 18), (0.9, 22, -8), (1.4, 2, 26)):
        fx.part('fx_spark', (x, y)).move(opacity=[(t, 0), (t + 0.12, 1, 'out'), (t + 0.45, 0, 'in')], size=[(t, 10), (t + 0.12, 66, 'out'), (t + 0.45, 20)])
    fx.part('fx_sweep').move(opacity=[(0.5, 0), (0.65, 0.7, 'out'), (0.95, 0, 'in')], at=[(0.5, (-36, 0)), (0.95, (36, 0))],
                             size=[(0, fit('fx_sweep', 30, 80))])
    fx.lasts(2)


@effect('interface_themainupgrade01', 'interface_themainupgrade02', 'interface_themainupgrade03')
def player_level_up(fx, layer):
    if layer == 0:
        fx.part('fx_streak', (0, 120), color='#ffe8a0', turn=90).move(opacity=[(0, 0), (0.15, 1, 'out'), (0.9, 0, 'in')],
                                                                      size=[(0, (900, 300)), (0.9, (900, 1500), 'out')])
        fx.flash(GOLD, 700, 0.1, 0.8)
    elif layer == 1:
        for i in range(3):
            fx.ring((GOLD, '#ffffff', EMBER)[i], 680, 0.15 + 0.2 * i, 0.9, squash=0.3)
    else:
        fx.burst('fx_spark', 12, (GOLD, '#ffffff', '#a0c8ff'), 330, 0.15, 1.5, size=46, squash=0.75, fall=50)
    fx.lasts(1.7)


@effect('interface_themainupgrade04', 'interface_themainupgrade05')
def level_number(fx, layer):
    size = (300, 240)[layer]
    fx.flash((GOLD, '#a0c8ff')[layer], size, 0, 0.5, 0.3)  # weak, so that the number stays readable
    fx.ring('#ffffff', size, 0.05, 0.6, 0.5)
    fx.burst('fx_spark', 6, (GOLD, '#ffffff'), size * 0.5, 0.05, 0.8, size=28, squash=0.5, start=size / 3)
    fx.lasts(1.0)


@effect(*(f'interface_themainupgrade{i:02d}' for i in range(6, 11)))
def level_up_glows(fx, place):
    colour = (GOLD, '#8dff6a', '#80c8ff', '#d090ff', GOLD)[place]
    wide, tall = ((330, 240), (260, 120), (260, 120), (260, 120), (400, 160))[place]
    fx.breath('fx_glow', colour, (wide * 1.1, tall * 1.1), 2.4, 0.15, 0.32)
    fx.twinkle(4, (colour, '#ffffff'), wide * 0.8, tall * 0.7, 2.4, 28, 0.7)


# ---------------------------------------------------------------- the ladder

@effect('interface_ladderbadge_01')
def badge_glows(fx):
    fx.wheel('#ffe0a0', 300, 20, 0.2)
    fx.breath('fx_glow', GOLD, 250, 2.0, 0.2, 0.4)


@effect('interface_ladderbadge_02')
def badge_gleams(fx):
    fx.part('fx_sweep').cycle(4, at=[(0, (-70, 0)), (0.7, (70, 0), 'both'), (4, (70, 0))], opacity=[(0, 0), (0.3, 0.6, 'out'), (0.7, 0, 'in'), (4, 0)],
                              size=[(0, fit('fx_sweep', 60, 170))])
    fx.twinkle(4, '#fff0c0', 160, 160, 4, 30, 0.8)


@effect('interfacetthuodexx01_0')
def star_won(fx):
    fx.part('fx_star', light=False).move(opacity=[(0, 0), (0.05, 1), (0.5, 1)], size=[(0, 110), (0.25, 38, 'in'), (0.35, 50, 'out'), (0.5, 44, 'both')],
                                         turn=[(0, -120), (0.25, 0, 'in')])


@effect('interfacetthuodexx02_1')
def star_won_light(fx):
    fx.flash(GOLD, 110, 0.22, 0.28)
    fx.ring('#fff0c0', 92, 0.22, 0.28)
    fx.lasts(0.5)


@effect('interfacettshiquxx01_1')
def star_lost(fx):
    """A star that flares up, breaks and goes out."""
    fx.part('fx_star').move(opacity=[(0, 1), (0.2, 0.6), (0.32, 0)], size=[(0, 44), (0.32, 36)], color=[(0, '#ffffff'), (0.32, '#804040')])
    fx.burst('fx_shard', 5, ('#a08060', '#806050'), 34, 0.12, 0.38, size=14, fall=26)
    fx.lasts(0.5)


@effect('interfacettjsxxc01_0', 'interfacettjsxxc02_1', 'interfacedwyscbh_1')
def grade_changes(fx, layer):
    if layer == 0:
        fx.burst('fx_shard', 8, (GOLD, '#c08030', '#fff0c0'), 105, 0.1, 0.85, size=24, light=False, fall=34, start=40)
    elif layer == 1:
        fx.rays(GOLD, 330, 0, 1.0, 0.6)
        fx.flash('#ffe0a0', 260, 0, 0.5, 0.4)
        fx.ring(GOLD, 240, 0.06, 0.6, 0.5)
    else:
        fx.flash('#ffffff', 110, 0, 0.4)
        fx.burst('fx_spark', 6, GOLD, 70, 0.05, 0.7, size=24)
    fx.lasts(1.0)


@effect(*(f'interface_paihangbang0{i}_1' for i in (1, 2, 3)))
def top_three(fx, rank):
    colour = ('#ffc840', '#c0d4f0', '#e09050')[rank]
    fx.part('fx_sweep', color=colour).cycle(3.6, rank / 3, at=[(0, (-330, 0)), (1.4, (330, 0), 'both'), (3.6, (330, 0))],
                                            opacity=[(0, 0), (0.4, 0.5, 'out'), (1.4, 0, 'in'), (3.6, 0)], size=[(0, fit('fx_sweep', 110, 108))])
    fx.part('fx_bar', color=colour).cycle(3.6, opacity=[(0, 0.08), (1.8, 0.2, 'both'), (3.6, 0.08, 'both')], size=[(0, fit('fx_bar', 720, 100))])
    fx.twinkle((7, 5, 3)[rank], (colour, '#ffffff'), 660, 80, 3.6, 28, 0.8)


# ---------------------------------------------------------------- the world map


@effect('guide_ksznhx_1')
def versus(fx):
    """Blue and red light that pulses to the left and right of the line between the opponents. Sparks avoid the swords in the middle."""
    for i, (colour, side) in enumerate((('#5090ff', -1), ('#ff5030', 1))):
        fx.breath('fx_glow', colour, fit('fx_glow', 1100, 130), 1.2, 0.15, 0.5, at=(side * 16, 0), phase=0.5 * i, turn=-78)
        fx.drift('fx_spark', 6, colour, 1.2, (-60, -320, 60, 320), (side * 260, 40), size=36, peak=0.9, keep=(-140, -140, 140, 140))


@effect('interface_conquer01', 'interface_conquer02', 'interface_conquer03')
def city_conquered(fx, layer):
    if layer == 0:
        fx.puff(5, '#fff0d0', 190, 0, 1.0, size=190, peak=0.5)
        fx.ring(GOLD, 460, 0.05, 0.7, 0.6)
    elif layer == 1:
        fx.flash('#ffe0a0', 460, 0, 0.6, 0.4)
        fx.rays(GOLD, 560, 0.05, 1.1, 0.6)
    else:
        fx.burst('fx_spark', 12, (GOLD, '#ffffff', EMBER), 235, 0, 1.1, size=44, fall=40)
    fx.lasts(1.2)


@effect('interface_fireworks')
def fireworks(fx):
    shells = ((-380, 130, '#ffd050', 0.0, 300), (330, 190, '#ff6a60', 0.28, 340), (-60, 70, '#80d0ff', 0.55, 280), (470, 10, '#90f080', 0.8, 240),
              (-500, -40, '#d090ff', 0.95, 240))
    for x, y, colour, t, size in shells:
        fx.part('fx_streak', (x, -370), color='#ffe0a0', turn=-90).move(
            at=[(t, (x * 0.85, -370)), (t + 0.3, (x, y), 'out')], opacity=[(t, 0), (t + 0.05, 0.9), (t + 0.3, 0)], size=[(t, 110), (t + 0.3, 50)])
        fx.part('fx_bloom', (x, y), color=colour).move(opacity=[(t + 0.28, 0), (t + 0.32, 1), (t + 0.7, 0.8), (t + 1.0, 0, 'in')],
                                                       size=[(t + 0.28, size * 0.15), (t + 0.6, size, 'out'), (t + 1.0, size * 1.12)],
                                                       at=[(t + 0.5, (x, y)), (t + 1.0, (x, y - 24), 'in')])
        fx.part('fx_glow', (x, y), color=colour).move(opacity=[(t + 0.28, 0), (t + 0.33, 1), (t + 0.65, 0, 'in')],
                                                      size=[(t + 0.28, size * 0.5), (t + 0.65, size)])
    fx.lasts(2.0)


@effect('interface_bgspark')
def war_sparks(fx):
    fx.drift('fx_spark', 16, ('#ffb040', '#ff6a28', '#ff4020'), 6.0, (-650, -370, 650, -100), (60, 560), size=22, peak=0.7, sway=70)


# ---------------------------------------------------------------- locks and chests of the challenge rooms

def lock(fx):
    """Adds a padlock. Its shackle turns around its right end."""
    bow = fx.part('lock_bow', (24, 12), light=False, anchor=(0.8, 0.1), opacity=1, size=74)
    return bow, fx.part('lock_body', (0, -18), light=False, opacity=1, size=92)


@effect('interfacejs01_0')
def lock_opens(fx):
    bow, body = lock(fx)
    shake = [(0, 0)] + [(0.06 * i, 7 * (-1) ** i) for i in range(1, 9)] + [(0.54, 0)]
    body.move(turn=shake, at=[(0.8, (0, -18)), (1.3, (-10, -90), 'in')], opacity=[(0.9, 1), (1.3, 0)])
    bow.move(turn=shake + [(0.6, 0), (0.75, 46, 'out'), (1.3, 90, 'in')],
             at=[(0.54, (24, 12)), (0.64, (24, 26), 'out'), (0.8, (24, 26)), (1.3, (60, -50), 'in')],
             opacity=[(0.9, 1), (1.3, 0)])
    fx.burst('fx_shard', 6, (GOLD, '#b57c31', '#6a4017'), 72, 0.56, 0.7, size=18, light=False, fall=50)
    fx.lasts(1.4)


@effect('interfacejs02_1')
def lock_opens_light(fx):
    fx.flash(GOLD, 170, 0, 0.54, 0.5)
    fx.flash('#ffe0a0', 240, 0.54, 0.5)
    fx.rays(GOLD, 250, 0.54, 1.2, 0.8)
    fx.burst('fx_spark', 7, ('#ffffff', GOLD), 100, 0.56, 0.8, size=30)
    fx.lasts(1.8)


@effect('interfacess01_0')
def lock_closes(fx):
    """A lock that closes. After the last frame, the game shows its own picture of a closed lock in the same place.

    Several locks close one after another, and each snaps shut when the sound of the next one starts.
    """
    bow, body = lock(fx)
    body.move(opacity=[(0, 0), (0.12, 1)], size=[(0, 150), (0.25, 92, 'in')])
    bow.move(opacity=[(0.1, 0), (0.2, 1)], turn=[(0, 46), (0.7, 46), (0.84, 0, 'in')],
             at=[(0, (24, 30)), (0.84, (24, 30)), (0.95, (24, 10), 'in'), (1, (24, 12), 'out')])
    fx.lasts(1.0)


@effect('interfacess02_1')
def lock_closes_light(fx):
    fx.flash(STEEL, 150, 0.72, 0.28)
    fx.ring('#d0e0ff', 150, 0.74, 0.26)
    fx.lasts(1.0)


@effect('interfacetzbxjh_1')
def box_can_be_opened(fx):
    fx.animation('animation1', 1.8)
    fx.breath('fx_rays', GOLD, (250, 250), 1.8, 0.2, 0.6)
    fx.breath('fx_glow', GOLD, (300, 260), 1.8, 0.4, 0.8)
    fx.twinkle(6, ('#ffffff', GOLD), 190, 150, 1.8, 34, 0.9)


@effect('interfacetzbxjh2_0', 'interfacetzbxjh3_1')
def box_lights(fx, layer):
    glow = fx.part('fx_glow', (0, 10), color=(EMBER, '#ffe8b0')[layer])
    ring = fx.part('fx_rays' if layer else 'fx_ring', (0, 10), color=GOLD)
    sparks = [fx.part('fx_spark', color=GOLD) for _ in range(5)]
    fx.animation('animation1', 2.0)
    glow.move(opacity=[(0, 0.35), (1, 0.7, 'both'), (2, 0.35, 'both')], size=[(0, (300, 260))])
    if layer:
        ring.move(opacity=[(0, 0.35)], size=[(0, 290)], turn=[(0, 0), (2, 45)])
    else:
        ring.move(opacity=[(0, 0), (0.2, 0.8, 'out'), (1.4, 0, 'in'), (2, 0)], size=[(0, 110), (1.4, 260, 'out')])
    for i, part in enumerate(sparks):
        x, t = (i - 2) * 40, 0.28 * ((i * 2) % 5)
        part.move(at=[(t, (x, -20)), (t + 0.8, (x * 1.2, 100), 'out')], opacity=[(t, 0), (t + 0.15, 1), (t + 0.8, 0, 'in')], size=[(t, 30), (t + 0.8, 12)])
    fx.animation('animation2', 0.8)
    glow.move(opacity=[(0, 0.6), (0.8, 0, 'out')], size=[(0, (300, 260)), (0.8, (130, 110), 'in')], color=[(0, GOLD), (0.8, '#6070a0')])
    ring.move(opacity=[(0, 0.5), (0.5, 0)], size=[(0, 280), (0.5, 90, 'in')])


# ---------------------------------------------------------------- reward chests of conquest stages

@effect('interface_zhengfubaoxiang01')
def box_bursts(fx):
    fx.flash(GOLD, 640, 0, 0.6)
    fx.burst('fx_spark', 12, ('#ffffff', GOLD, EMBER), 330, 0.04, 0.95, size=52, fall=40)
    fx.lasts(1.0)


@effect('interface_zhengfubaoxiang03')
def box_flash(fx):
    fx.rays('#ffe8b0', 680, 0, 1.0, 0.9)
    fx.ring('#ffffff', 640, 0.05, 0.7)
    fx.lasts(1.0)


@effect('interface_zhengfubaoxiang02', 'interface_zhengfubaoxiang06')
def box_rays(fx, layer):
    fx.wheel((GOLD, '#ffb060')[layer], (680, 560)[layer], 30, 0.28, back=layer == 1)
    fx.breath('fx_glow', (GOLD, EMBER)[layer], 420, 2.0, 0.12, 0.28)


@effect('interface_zhengfubaoxiang04')
def box_sparks(fx):
    fx.drift('fx_spark', 12, ('#ffffff', GOLD), 2.4, (-180, -180, 180, -40), (0, 340), size=32, peak=0.9, sway=60)


@effect('interface_zhengfubaoxiang05')
def closed_box_glows(fx):
    fx.breath('fx_glow', GOLD, (330, 380), 1.8, 0.2, 0.45)
    fx.twinkle(5, '#fff0c0', 200, 230, 1.8, 38, 0.9)
