"""Effects on upright cards, which are drawn from packs, levelled up and released, and on chests, rewards and elements.

An upright card is 322 x 491 points.
"""
from _stage import EMBER, GOLD, effect, fit, tone

PAGE = 360          # width of the drawing fx_page, which surrounds a card
QUALITY = ('#70e070', '#58a8ff', '#c070ff', '#ffa030')     # excellent, rare, epic, legendary


def page(fx, colour, light, peak=1.0, t=0.0, lasts=0.8, start=1.25):
    """Adds a glowing frame that closes around the card and fades out."""
    fx.part('fx_page', color=colour, light=light).move(
        opacity=[(t, 0), (t + lasts * 0.15, peak, 'out'), (t + lasts, 0, 'in')],
        size=[(t, PAGE * start), (t + lasts * 0.4, PAGE, 'out'), (t + lasts, PAGE * 1.03)])


# ---------------------------------------------------------------- cards come and go

@effect('interface_carddissipate')
def card_dissolves(fx):
    """A line of fire that runs up the card and leaves embers behind."""
    line = fit('fx_bar', 380, 40)
    fx.part('fx_bar', color='#ff8a30').move(at=[(0, (0, -240)), (0.7, (0, 240), 'in')], opacity=[(0, 0), (0.08, 1), (0.6, 1), (0.75, 0)], size=[(0, line)])
    fx.part('fx_glow', color=EMBER).move(at=[(0, (0, -240)), (0.7, (0, 240), 'in')], opacity=[(0, 0), (0.1, 0.7), (0.6, 0.7), (0.8, 0)], size=[(0, (460, 200))])
    for i in range(14):
        x, y = fx.between(-150, 150), -220 + 440 * i / 13
        t = 0.68 * ((y + 240) / 480) ** 0.5 * 0.95
        fx.part('fx_leaf' if i % 3 else 'fx_spark', (x, y), color=(EMBER, '#ffd070', '#ff5a20')[i % 3]).move(
            at=[(t, (x, y)), (1.0, (x + fx.between(-50, 50), y + fx.between(60, 150)), 'out')], turn=[(t, 0), (1.0, fx.between(-260, 260))],
            opacity=[(t, 0), (t + 0.05, 1), (1.0, 0, 'in')], size=[(t, 26), (1.0, 7)])
    fx.lasts(1.0)


@effect('interface_cardgointobattle_01', 'interface_cardgointobattle_02', 'interface_cardgointobattle_03')
def card_goes_to_battle(fx, layer):
    if layer == 0:
        fx.part('fx_swirl', color=GOLD).move(opacity=[(0, 0), (0.15, 0.9, 'out'), (0.6, 0, 'in')], size=[(0, 520), (0.6, 120, 'in')],
                                             turn=[(0, 0), (0.6, 240, 'in')])
    elif layer == 1:
        fx.flash('#ffe0a0', 420, 0, 0.5)
        fx.ring(GOLD, 460, 0.05, 0.6)
    else:
        fx.burst('fx_spark', 10, (GOLD, '#ffffff'), 240, 0, 0.9, size=40, fall=30)
    fx.lasts(1.0)


@effect('interface_backofcard')
def card_back_glows(fx):
    fx.breath('fx_page', GOLD, PAGE, 2.0, 0.3, 0.65, swell=1.02)
    fx.twinkle(5, ('#ffffff', GOLD), 300, 460, 2.0, 34, 0.8, rim=True)


@effect('interface_greenlight', 'interface_bluelight', 'interface_purplelight', 'interface_orangelight')
def quality_light(fx, quality):
    """A glow around the card. Rarer cards have another colour and more moving parts."""
    colour = QUALITY[quality]
    fx.breath('fx_page', colour, PAGE, 2.4, 0.4, 0.8, swell=1.02)
    fx.twinkle(3 + 2 * quality, (colour, '#ffffff'), 310, 470, 2.4, 28 + 5 * quality, 0.8, rim=True)
    if quality >= 1:
        fx.part('fx_sweep', color=tone(colour, '#ffffff', 0.4)).cycle(2.4, at=[(0, (-150, 0)), (0.9, (150, 0), 'both'), (2.4, (150, 0))],
                                                                      opacity=[(0, 0), (0.35, 0.4, 'out'), (0.9, 0, 'in'), (2.4, 0)],
                                                                      size=[(0, fit('fx_sweep', 110, 480))])
    if quality >= 2:
        fx.drift('fx_glow', 5, colour, 2.4, (-150, -230, 150, -150), (0, 380), size=24, peak=0.8, sway=30)
    if quality == 3:
        for x in (-128, -44, 44, 128):
            fx.part('fx_flame', (x, -236), color=colour, anchor=(0.5, 0.05)).cycle(
                0.8, 0.3 * x / 44, opacity=[(0, 0.6)], size=[(0, (74, 66)), (0.4, (62, 92), 'both'), (0.8, (74, 66), 'both')])


@effect('interface_purpleturn_01', 'interface_orangeturn_01', 'guide_expertcard_1')
def reveal_behind(fx, kind):
    colour = (QUALITY[2], QUALITY[3], GOLD)[kind]
    lasts = (1.5, 1.5, 1.2)[kind]
    fx.rays(colour, 1000, 0, lasts, 0.8, turn=50)
    fx.flash(colour, 760, 0, 0.8)
    if kind == 1:
        fx.rays('#fff0b0', 760, 0.1, lasts - 0.1, 0.7, turn=-40)
        fx.part('fx_streak', (0, 200), color='#ffd080', turn=90).move(opacity=[(0, 0), (0.15, 0.9, 'out'), (1.0, 0, 'in')],
                                                                      size=[(0, (900, 400)), (1.0, (900, 2200), 'out')])
    fx.lasts(lasts)


@effect('interface_purpleturn_02', 'interface_orangeturn_02', 'guide_expertcard_2')
def reveal_in_front(fx, kind):
    colour = (QUALITY[2], QUALITY[3], GOLD)[kind]
    page(fx, colour, True, 1.0, 0, 1.0)
    fx.ring('#ffffff', 700, 0.05, 0.7)
    if kind == 1:
        fx.ring(colour, 740, 0.2, 0.8)
    fx.burst('fx_spark', (9, 14, 10)[kind], (colour, '#ffffff'), 350, 0.04, 1.1, size=(46, 58, 46)[kind], fall=40, start=90)
    fx.lasts((1.5, 1.5, 1.2)[kind])


# ---------------------------------------------------------------- packs

@effect('interface_zskb_1')
def pack_hint(fx):
    fx.breath('fx_glow', GOLD, (300, 330), 2.4, 0.12, 0.3)
    fx.twinkle(4, ('#ffffff', GOLD), 180, 220, 2.4, 30, 0.8)


@effect('interface_cardpackethighlight')
def pack_lights_up(fx):
    fx.part('fx_glow', color=GOLD).move(opacity=[(0, 0), (0.5, 0.9, 'in'), (0.8, 0, 'out')],
                                        size=[(0, (180, 200)), (0.5, (360, 410), 'in'), (0.8, (600, 680), 'out')])
    fx.part('fx_rays', color='#fff0c0').move(opacity=[(0.2, 0), (0.5, 0.9, 'in'), (0.8, 0)], size=[(0.2, 120), (0.8, 560, 'out')], turn=[(0.2, 0), (0.8, 40)])
    fx.burst('fx_spark', 8, ('#ffffff', GOLD), 190, 0.42, 0.38, size=36)


@effect('interface_effectdragyun1', 'interface_effectdragyun2')
def target_clouds(fx, layer):
    for i in range(5):
        fx.part('fx_smoke', color=('#4060c0', '#8050b0')[layer], turn=72 * i).cycle(
            6.0, i / 5, opacity=[(0, 0), (2, 0.08, 'both'), (4, 0.08), (6, 0, 'both')], size=[(0, 260), (6, 520)],
            turn=[(0, 72 * i), (6, 72 * i + 90 * (1 if layer else -1))])


@effect('interface_effectdroveguangquan')
def target_ring(fx):
    fx.breath('fx_ring', GOLD, 470, 2.4, 0.3, 0.6, swell=1.03)
    fx.twinkle(10, (GOLD, '#ffffff'), 440, 440, 2.4, 34, 0.8, rim=True)


@effect('interface_effectdrove')
def draw_swirls(fx):
    middle = (230, -50)  # from the effect's position to the middle of the circle
    for size, turn, colour in ((560, 360, '#ffb060'), (380, 720, GOLD)):
        fx.part('fx_swirl', color=colour).cycle(2.4, at=[(0, middle)], opacity=[(0, 0.2)], size=[(0, size)], turn=[(0, 0), (2.4, turn)])
    fx.breath('fx_glow', '#ffe0a0', 300, 1.2, 0.1, 0.25, at=middle)
    fx.lasts(2.4)


@effect('interface_buttonappears', 'interface_buttondisappear')
def button_comes_and_goes(fx, leaves):
    bar = fit('fx_glow', 460, 170)
    fx.part('fx_glow', color=GOLD).move(opacity=[(0, 0), (0.1, 0.9, 'out'), (0.6, 0, 'in')],
                                        size=[(0, bar if leaves else (bar[0] * 0.1, bar[1])), (0.4, (bar[0] * 0.1, bar[1] * 0.3) if leaves else bar, 'out')])
    fx.burst('fx_spark', 8, (GOLD, '#ffffff'), 160, 0.08, (1.0, 0.7)[leaves], size=30, squash=0.4, fall=14, start=30)
    fx.lasts((1.2, 0.8)[leaves])


# ---------------------------------------------------------------- levelling up and releasing

@effect('interface_cardupgrade01_0')
def highest_level(fx):
    fx.rise('fx_leaf', 9, (GOLD, '#fff0c0', '#e0a030'), 420, -420, 0, 1.5, 24, light=False, at=(0, 260), sway=50, spin=240)
    fx.lasts(1.5)


@effect('interface_cardupgrade02_1')
def card_is_raised(fx):
    page(fx, GOLD, True, 1.0, 0, 1.0, 1.35)
    fx.flash('#ffe0a0', 520, 0, 0.6, 0.7)
    fx.lasts(1.2)


@effect('interface_cardupgrade04_1')
def strength_rises(fx):
    for i in range(8):
        x, t = (i - 3.5) * 44, 0.09 * ((i * 3) % 8)
        fx.part('fx_streak', (x, -260), color=(GOLD, '#ffffff')[i % 2], turn=-90).move(
            at=[(t, (x, -280)), (t + 0.6, (x, 250), 'out')], opacity=[(t, 0), (t + 0.12, 0.9), (t + 0.6, 0, 'in')], size=[(t, 130), (t + 0.6, 70)])
    fx.lasts(1.4)


@effect('interface_cardupgrade05_1', 'interface_cardupgrade06_1')
def level_sparks(fx, highest):
    fx.burst('fx_spark', (8, 14)[highest], (GOLD, '#ffffff'), (230, 310)[highest], 0.1, 1.1, size=(34, 46)[highest], fall=40, start=60)
    if highest:
        fx.rays('#ffe0a0', 760, 0, 1.5, 0.7, turn=50)
        fx.ring('#ffffff', 620, 0.1, 0.7)
    fx.lasts((1.2, 1.5)[highest])


@effect('interface_cardupgrade08_1')
def row_rises(fx):
    bar, value = fit('fx_bar', 96, 40), (-155, 0)        # from the effect's position to the value that rises
    fx.part('fx_bar', value, color='#8dff6a').move(opacity=[(0, 0), (0.08, 0.8, 'out'), (0.5, 0, 'in')], size=[(0, (bar[0] * 0.2, bar[1])), (0.3, bar, 'out')])
    fx.rise('fx_spark', 4, ('#8dff6a', '#ffffff'), 70, 30, 0, 0.8, 20, at=(value[0], -10))
    fx.lasts(0.8)


@effect('interfacedecomposition01_1', 'interfacedecomposition02_1', 'interfacedecomposition04_1')
def copies_dissolve(fx, layer):
    """Cards turn into souls: a whirl pulls in light and splinters, and flames rise from it."""
    if layer == 0:
        fx.part('fx_swirl', color='#60e0d0').move(opacity=[(0, 0), (0.3, 0.8, 'out'), (1.1, 0, 'in')], size=[(0, 820), (1.1, 160, 'in')],
                                                  turn=[(0, 0), (1.1, 340, 'in')])
        fx.flash('#80ffe8', 560, 0.7, 0.7)
    elif layer == 1:
        fx.burst('fx_shard', 9, ('#fff0d0', '#a08060', '#60c0b0'), 380, 0, 1.0, size=34, spin=420, start=120, squash=0.7)
    else:
        for i in range(9):
            x, t = (i - 4) * 46, 0.08 * ((i * 4) % 9)
            fx.part('fx_flame', (x * 0.4, -20), color=('#80ffe0', '#b0e8ff')[i % 2]).move(
                at=[(t, (x * 0.4, -30)), (t + 0.8, (x, 230), 'out')], opacity=[(t, 0), (t + 0.2, 1, 'out'), (t + 0.8, 0, 'in')],
                size=[(t, 22), (t + 0.3, 44, 'out'), (t + 0.8, 26)])
    fx.lasts(1.5)


@effect('interface_gembackground_01', 'interface_gembackground_02')
def element_glows(fx, inner):
    fx.breath(('fx_glow', 'fx_ring')[inner], ('#90b0ff', '#d0e0ff')[inner], (190, 130)[inner], 2.4, (0.1, 0.04)[inner], (0.22, 0.12)[inner])
    if inner:
        fx.wheel('#c0d0ff', 170, 20, 0.07)
    fx.lasts((2.4, 60)[inner])


@effect('interface_gemupgrade_01', 'interface_gemupgrade_02')
def element_grows(fx, outer):
    gem = (0, -72)                       # from the effect's position to the gem
    if outer:
        fx.ring('#c0d8ff', 230, 0, 0.6, at=gem)
        fx.burst('fx_spark', 9, ('#ffffff', '#90b8ff', GOLD), 125, 0.05, 0.9, size=34, at=gem)
    else:
        fx.flash('#b0ccff', 200, 0, 0.6, at=gem)
        fx.rays('#e0e8ff', 230, 0, 1.0, 0.9, turn=60, at=gem)
    fx.lasts(1.0)


# ---------------------------------------------------------------- rewards and ladder chests

@effect('interfacetanchuangjiangli01_1', 'interfacetanchuangjiangli02_1')
def reward_goes_on(fx, layer):
    if layer == 0:
        fx.wheel(GOLD, 1200, 24, 0.18)
        fx.wheel(EMBER, 900, 24, 0.12, back=True)
    else:
        fx.drift('fx_spark', 14, ('#ffffff', GOLD), 4.0, (-560, -300, 560, 100), (0, 240), size=32, peak=0.8, sway=50)


@effect('interfacetanchuangjiangli03_1', 'interfacetanchuangjiangli04_1', 'interfacetanchuangjiangli05_1')
def reward_opens(fx, layer):
    if layer == 0:
        fx.flash(GOLD, 520, 0, 0.5, 0.6)
        fx.rays('#ffe8b0', 1100, 0, 1.5, 0.5, turn=40)
    elif layer == 1:
        fx.ring(GOLD, 900, 0.05, 0.7, 0.4)
    else:
        fx.burst('fx_spark', 14, ('#ffffff', GOLD, EMBER), 520, 0.04, 1.4, size=56, squash=0.6, fall=90, start=80)
    fx.lasts(1.5)


@effect('interfacetiantibaoxiang01_1', 'interfacetiantibaoxiang02_1')
def chest_is_won(fx, layer):
    if layer == 0:
        fx.flash(GOLD, 600, 0, 0.6)
        fx.ring('#ffffff', 560, 0.05, 0.6)
        fx.burst('fx_spark', 10, ('#ffffff', GOLD), 300, 0.04, 0.95, size=46, fall=40)
        fx.lasts(1.0)
    else:
        fx.breath('fx_rays', GOLD, 640, 1.5, 0.1, 0.5)
        fx.twinkle(8, ('#ffffff', GOLD), 420, 340, 1.5, 42, 0.9)


@effect('interfacettbxcjsdh_1')
def slot_opens(fx):
    fx.part('fx_page', color=GOLD).move(opacity=[(0, 0), (0.15, 1, 'out'), (1.2, 0, 'in')], size=[(0, 430), (0.4, 340, 'out')])
    fx.part('fx_crack', turn=90, color='#fff0c0').move(opacity=[(0.1, 0), (0.15, 1), (0.6, 0, 'in')], size=[(0.1, 120), (0.25, 420, 'out')])
    fx.burst('fx_spark', 9, ('#ffffff', GOLD), 210, 0.2, 1.1, size=38, fall=60)
    fx.lasts(1.5)


@effect('interfacettbxdjsbxc_1')
def chest_counts_down(fx):
    fx.breath('fx_glow', '#80b0ff', (300, 280), 2.4, 0.14, 0.32)
    fx.drift('fx_spark', 6, ('#c0d8ff', '#ffffff'), 2.4, (-90, -90, 90, -40), (0, 150), size=22, peak=0.7, sway=20)
