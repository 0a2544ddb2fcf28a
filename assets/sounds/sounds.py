"""Prints the recipes of all sounds and music: {"<file>.mp3": {"loudness": LUFS, "reads": [ffmpeg's input arguments]}, ...}.

A sound is a mix of layers. Some are parts of recordings from the installed art package, others are computed bells, wooden bars,
drums and noise. README.md explains how the game should sound.
"""
import json
import re
import sys

MENU = '{sounds}/../../../sounds/'
HORN = 0.987                # the pitch that puts the recorded horns in tune, because they are slightly sharp
STEPS = {'C': -9, 'D': -7, 'E': -5, 'F': -4, 'G': -2, 'A': 0, 'B': 2}       # semitones from A


def notes(words):
    """Converts notes such as 'D5 F#5' to Hz. A4 is 440 Hz."""
    found = re.findall(r'([A-G])(#?)(\d)', words)
    return [440 * 2 ** ((STEPS[name] + bool(sharp)) / 12 + int(octave) - 4) for name, sharp, octave in found]


def cut(file, start=0.0, lasts=None, pitch=1.0, volume=1.0, at=0.0, fade=0.08, low=None, high=None, bright=0):
    """Returns a part of a recording as a layer.

    pitch: 2 is an octave higher and half as long.
    low, high: frequencies in Hz; those below `low` and above `high` are removed.
    bright: raises the frequencies that a phone can play by this many dB.
    """
    steps = [f'atrim={start}' + (f':{start + lasts}' if lasts else ''), 'asetpts=PTS-STARTPTS', 'aresample=44100']
    if pitch != 1:
        steps += [f'asetrate={round(44100 * pitch)}', 'aresample=44100']
    if bright:
        steps += ['highpass=f=110', f'treble=f=1100:g={bright}']
    if low:
        steps.append(f'highpass=f={low}')
    if high:
        steps.append(f'lowpass=f={high}')
    if lasts and fade:
        steps.append(f'afade=t=out:st={max(0, lasts / pitch - fade):.3f}:d={fade}')
    return (['-i', file if file.startswith('{') else '{sounds}/' + file], steps, volume, at)


def horn(number, lasts, pitch=1.0, **more):
    """Returns a recorded horn signal."""
    return cut(f'horn-signals/horn-{number}.ogg', 0, lasts, pitch, **more)


def computed(wave, lasts, volume, at, end=0.05):
    """Returns a layer from a formula for its wave. `end` is the length of its fade-out."""
    return (['-f', 'lavfi', '-i', f"aevalsrc='{wave}':s=44100:d={lasts}"],
            ['afade=t=in:d=0.002', f'afade=t=out:st={max(0, lasts - end):.3f}:d={end}'], volume, at)


def rung(words, gap, overtones):
    """Returns the formula for notes that start `gap` seconds after each other.

    overtones: (frequency relative to the note, volume, decay) for each overtone.
    """
    voices = []
    for i, pitch in enumerate(notes(words)):
        since = f'(t-{i * gap:.3f})'
        voices += [f'gte(t,{i * gap:.3f})*{loud}*exp(-{fast:.1f}*{since})*sin(2*PI*{pitch * share:.1f}*{since})'
                   for share, loud, fast in overtones if pitch * share < 18000]
    return '+'.join(voices)


def bells(words, gap=0.07, lasts=0.9, decay=7.0, volume=0.3, at=0.0, dark=False):
    """Returns the sound of small bells."""
    overtones = [(1, 1, decay), (2, 0.35, decay * 1.4), (2.76, 0.05 if dark else 0.25, decay * 2.2)]
    return computed(rung(words, gap, overtones + ([] if dark else [(5.4, 0.12, decay * 3.5)])), lasts, volume, at, 0.06)


def wood(words, gap=0.045, lasts=None, volume=0.4, at=0.0):
    """Returns the sound of small wooden bars."""
    lasts = lasts or 0.1 + gap * len(notes(words))
    return computed(rung(words, gap, [(1, 1, 38), (3.9, 0.4, 60), (9.2, 0.15, 110)]), lasts, volume, at, 0.02)


def drum(pitch=92, lasts=0.3, volume=0.8, at=0.0):
    """Returns a drum: a low falling note, and a higher knock that phones can play."""
    wave = (f'exp(-9*t)*sin(2*PI*{pitch}*(t-0.06*exp(-24*t)))+0.5*exp(-32*t)*sin(2*PI*{pitch * 6}*t)'
            f'+0.35*exp(-45*t)*sin(2*PI*{pitch * 10}*t)+0.12*exp(-60*t)*(2*random(0)-1)')
    return computed(wave, lasts, volume, at)


def air(lasts=0.3, pitch=1100, volume=0.3, at=0.0, grain=7):
    """Returns noise that grows and fades, like rushing air.

    `grain` is the random seed. Sounds that start together need different ones, or they add up to a single loud sound.
    """
    return (['-f', 'lavfi', '-i', f'anoisesrc=c=pink:r=44100:d={lasts}:seed={grain}'],
            [f'bandpass=f={pitch}:width_type=o:w=1.6', f'afade=t=in:d={lasts * 0.35:.3f}:curve=qsin',
             f'afade=t=out:st={lasts * 0.35:.3f}:d={lasts * 0.65:.3f}'], volume * 3, at)


def sound(loudness, *layers, lasts=None, echo=False, after=0):
    """Returns the recipe of a sound that mixes layers. `after` is how many seconds of silence it may start with."""
    arguments, chains = [], []
    for i, (source, steps, loud, at) in enumerate(layers):
        arguments += source
        delay = [f'adelay={round(at * 1000)}:all=1'] if at else []
        chains.append(f"[{i}:a]{','.join(['aformat=sample_fmts=fltp:channel_layouts=mono', *steps, f'volume={loud}', *delay])}[l{i}]")
    end = [f'amix=inputs={len(layers)}:normalize=0:duration=longest'] if len(layers) > 1 else ['anull']
    end += ['apad=pad_dur=0.35', 'aecho=0.95:0.95:60|130:0.22|0.12'] if echo else []
    end += [f'atrim=0:{lasts}', f'afade=t=out:st={max(0, lasts - 0.1):.2f}:d=0.1'] if lasts else []
    mixed = ''.join(f'[l{i}]' for i in range(len(layers)))
    return {'loudness': loudness, 'after': after,
            'reads': [*arguments, '-filter_complex', f"{';'.join(chains)};{mixed}{','.join(end)}[out]", '-map', '[out]', '-ac', '1']}


def music(loudness, file, start=0.0, lasts=None, pitch=1.0, silence=-30):
    """Returns the recipe of a piece of music that loops.

    Removes the silence at both ends, so that there is no gap between the end and the start, and makes quiet parts louder.
    """
    steps = [f'atrim={start}' + (f':{start + lasts}' if lasts else ''), 'asetpts=PTS-STARTPTS']
    if pitch != 1:
        steps += ['aresample=44100', f'asetrate={round(44100 * pitch)}', 'aresample=44100']
    steps.append('acompressor=threshold=-38dB:ratio=2.5:attack=400:release=2500:knee=6')
    quiet = f'silenceremove=start_periods=1:start_threshold={silence}dB'
    steps += [quiet, 'areverse', quiet, 'afade=t=in:d=0.8', 'areverse', 'afade=t=in:d=0.2']
    return {'loudness': loudness, 'music': True, 'reads': ['-i', '{music}/' + file, '-af', ','.join(steps)]}


SOUNDS = {
    # ------------------------------------------------------------ music
    'bgm_login.mp3': music(-23, 'main_menu.ogg', 0, 40.5),
    'bgm_main.mp3': music(-23, 'traveling_minstrels.ogg', 0, 183),
    'bgm_find_opponent.mp3': music(-24, 'suspense.ogg', 0, 90),
    'bgm_conquest_challenge.mp3': music(-26, 'heroes_rite.ogg', 7.4, pitch=0.944),         # B minor
    'bgm_city_fight.mp3': music(-26, 'the_city_falls.ogg'),                                # A minor
    'bgm_ladder_tournament.mp3': music(-26, 'loyalists.ogg', 12.5),                        # E minor
    'bgm_arena.mp3': music(-26, 'legends_of_the_north.ogg', pitch=0.944),                  # F# minor

    # ------------------------------------------------------------ menus
    'common_click.mp3': sound(-23, wood('D6', lasts=0.07)),
    'common_win.mp3': sound(-12, cut('{music}/victory.ogg', volume=0.6, bright=5), bells('D5 F#5 A5 D6 F#6', gap=0.08, lasts=2.0, decay=3, volume=0.2)),
    'common_lose.mp3': sound(-15, drum(73.4, 0.5, 0.6), bells('D5 B4 F#4 B3', gap=0.2, lasts=2.2, decay=3, volume=0.22, dark=True),
                             cut('{music}/defeat.ogg', 0, 7, 1.06, 0.8, 0.25, 1.5, high=2600)),
    'common_levelup.mp3': sound(-13, cut('fanfare-short.wav', pitch=0.84, volume=0.6), bells('A4 D5 A5 D6', gap=0.1, lasts=1.8, decay=3, volume=0.2),
                                echo=True),
    'common_find_opponent_end.mp3': sound(-14, horn(4, 1.8, 0.83, volume=0.5, fade=0.7), drum(73.4, 0.4, 0.5), echo=True),
    'common_card_play.mp3': sound(-18, cut('throw-1.wav', pitch=0.8, volume=0.4), drum(110, 0.2, 0.3, 0.1), wood('D5', volume=0.4, at=0.1), lasts=0.4),
    'common_card_lvup.mp3': sound(-16, cut('heal.wav', pitch=1.129, volume=0.35), bells('A4 D5 F#5 A5', gap=0.08, lasts=1.3, decay=4, volume=0.24), echo=True),
    'common_card_decomposition.mp3': sound(-18, cut('petrified.ogg', pitch=1.2, volume=0.5, bright=6),
                                           cut('magic-faeriefire-miss.ogg', 0, 1.4, 1.1, 0.3, 0.1, 0.6),
                                           bells('A5 F#5 D5 A4', gap=0.09, lasts=1.2, decay=5, volume=0.2, at=0.02)),
    'common_card_creat.mp3': sound(-15, cut('magic-holy-2.ogg', pitch=1.043, volume=0.6, fade=0.5),
                                   bells('A4 E5 A5', gap=0.12, lasts=1.5, decay=3.5, volume=0.25), echo=True),
    'common_card_draw.mp3': sound(-22, air(0.28, 1500, 0.3), cut('throw-2.wav', pitch=0.9, volume=0.25), lasts=0.3),
    'common_card_place.mp3': sound(-18, wood('D5', volume=0.3), drum(110, 0.25, 0.25), cut('open-chest.wav', 0, 0.45, volume=0.8, fade=0.2, bright=4),
                                   bells('A4', lasts=0.6, decay=8, volume=0.1), lasts=0.6),
    'common_card_appear.mp3': sound(-20, air(0.5, 1800, 0.3), bells('D5 F#5 A5 D6 F#6', gap=0.05, lasts=0.8, decay=7, volume=0.14)),
    'common_card_dissipate.mp3': sound(-20, cut('torch-miss.ogg', volume=0.35, high=3000, bright=3),
                                       bells('E6 D6 A5 F#5', gap=0.07, lasts=0.8, decay=7, volume=0.14)),
    'common_get_reward.mp3': sound(-17, cut('gold.ogg', 0, 1.2, volume=0.5, fade=0.4), bells('A4 D5 A5', gap=0.09, lasts=1.0, decay=4, volume=0.22), echo=True),
    'common_element_lvup.mp3': sound(-22, bells('E5 E6', gap=0.03, lasts=0.3, decay=15, volume=0.25)),
    'common_element_mastery.mp3': sound(-16, cut('magic-holy-4.ogg', 0, 1.2, 1.047, volume=0.35, fade=0.5),
                                        bells('A4 D5 F#5 A5 D6', gap=0.07, lasts=1.6, decay=3, volume=0.18), echo=True),
    'ladder_star.mp3': sound(-18, bells('A5 D6 F#6', gap=0.07, lasts=0.9, decay=6, volume=0.2)),
    'ladder_chest.mp3': sound(-17, drum(110, 0.25, 0.3), cut('open-chest.wav', 0, 0.45, volume=0.8, fade=0.2, bright=4),
                              bells('A4 D5 F#5 A5', gap=0.07, lasts=1.1, decay=5, volume=0.2, at=0.03), lasts=1.1),
    'common_city_open.mp3': sound(-14, horn(3, 2.2, 1.108, volume=0.45, fade=0.9), cut(MENU + 'bell.wav', volume=0.4, at=0.5), echo=True),
    'common_city_conquest.mp3': sound(-12, cut('{music}/victory2.ogg', 1.3, 5.6, volume=0.6, fade=1.5, bright=5),
                                      bells('A4 D5 F#5 A5', gap=0.09, lasts=1.8, decay=3, volume=0.22),
                                      cut(MENU + 'bell.wav', volume=0.35, at=0.4), lasts=5.6),
    'challenge_unlock.mp3': sound(-18, cut('skeleton-big-hit-1.ogg', volume=0.9, bright=4), cut('mace.ogg', 0, 0.4, 1.2, 0.35, 0.4),
                                  bells('A4 E5 A5', gap=0.08, lasts=0.8, decay=6, volume=0.16, at=0.4), lasts=1.1),
    'challenge_lock.mp3': sound(-18, cut('mace.ogg', 0, 0.5, 1.3, 0.4, fade=0.2), wood('D5 A4', volume=0.3, at=0.02), lasts=0.4),

    # ------------------------------------------------------------ new cards by quality, from soft to overwhelming
    'common_card_normal.mp3': sound(-22, bells('D5 A5', gap=0.05, lasts=0.6, decay=8, volume=0.16, dark=True)),
    'common_card_excellent.mp3': sound(-20, bells('D5 F#5 A5', gap=0.06, lasts=0.9, decay=6, volume=0.2)),
    'common_card_rare.mp3': sound(-18, bells('A4 D5 F#5 A5', gap=0.06, lasts=1.3, decay=4, volume=0.22), air(0.5, 2200, 0.15), echo=True),
    'common_card_epic.mp3': sound(-15.5, bells('A3 A4 D5 F#5 A5 D6', gap=0.06, lasts=1.9, decay=3, volume=0.22),
                                  cut('magic-holy-1.ogg', 0, 1.4, 0.933, 0.35, fade=0.6), drum(73.4, 0.4, 0.4), echo=True),
    'common_card_legendary.mp3': sound(-13, drum(73.4, 0.6, 0.6), cut('lightning.ogg', 0, 1.6, 0.9, 0.28, 0, 0.9, bright=4),
                                       cut('magic-holy-3.ogg', pitch=0.878, volume=0.4, at=0.15),
                                       bells('A3 A4 D5 F#5 A5 D6 F#6', gap=0.07, lasts=2.6, decay=2.2, volume=0.22, at=0.1), echo=True),
    'voice_card_excellent.mp3': sound(-20, horn(2, 1.0, 1.244, volume=0.35, fade=0.4, bright=14), echo=True),
    'voice_card_rare.mp3': sound(-18, horn(1, 1.6, 1.66, volume=0.4, fade=0.5, bright=10), echo=True),
    'voice_card_epic.mp3': sound(-15.5, horn(4, 1.3, 0.83, volume=0.42, fade=0.6), drum(73.4, 0.4, 0.4), echo=True),
    'voice_card_legendary.mp3': sound(-13, cut('gryphon-shriek-2.ogg', pitch=0.8, volume=0.35), horn(6, 2.6, HORN, volume=0.42, at=0.25, fade=1.2),
                                      drum(73.4, 0.5, 0.5, 0.25), echo=True),

    # ------------------------------------------------------------ the board
    'battle_gem_clear.mp3': sound(-20, bells('D5 F#5 B5', gap=0.035, lasts=0.45, decay=13, volume=0.22), cut('skeleton-hit-2.ogg', 0, 0.16, 2.2, 0.3),
                                  lasts=0.45),
    'battle_skeleton_clear.mp3': sound(-17, cut('skeleton-hit-1.ogg', volume=0.9), cut('sword-1.ogg', 0, 0.35, 1.1, 0.35, 0.03), drum(92, 0.2, 0.35),
                                       lasts=0.4),
    'battle_gem_drop.mp3': sound(-25, wood('F#5 E5 D5 B4 A4', gap=0.045, lasts=0.3)),
    'battle_gem_convert.mp3': sound(-20, cut('magic-faeriefire.ogg', 0.1, 0.6, 1.3, 0.3, 0, 0.3),
                                    bells('D5 F#5 D6', gap=0.04, lasts=0.5, decay=11, volume=0.14), lasts=0.5),
    'battle_gem_bomb.mp3': sound(-16, cut('explosion.ogg', 0, 1.1, 1.15, 0.55, 0, 0.5, bright=8), drum(73.4, 0.3, 0.4)),
    'battle_gem_refresh.mp3': sound(-20, air(0.5, 1200, 0.35), bells('A4 B4 D5 E5 F#5 A5', gap=0.05, lasts=0.6, decay=10, volume=0.14), lasts=0.6),
    'battle_mana_absorb.mp3': sound(-24, bells('D6', lasts=0.16, decay=30, volume=0.13)),
    'battle_mana_full.mp3': sound(-19, bells('A4 D5 A5 D6', gap=0.05, lasts=0.9, decay=6, volume=0.2)),
    'battle_mana_surge.mp3': sound(-18, air(0.35, 900, 0.4), drum(73.4, 0.3, 0.3, 0.06),
                                   bells('A3 A4 E5 A5', gap=0.03, lasts=0.9, decay=5, volume=0.2, at=0.06), lasts=1.0),
    'battle_critical_hit.mp3': sound(-14, cut('axe.ogg', volume=0.6, bright=4), cut('mace.ogg', volume=0.6, at=0.03, bright=4), drum(73.4, 0.4, 0.6, 0.03),
                                     cut('explosion.ogg', 0, 0.8, 0.9, 0.25, 0.05, 0.5, bright=4)),
    'battle_extra_turn.mp3': sound(-18, bells('E5 A5 E6', gap=0.08, lasts=0.9, decay=6, volume=0.24), air(0.3, 2000, 0.2)),
    'battle_second_skill.mp3': sound(-18, bells('D5 A5', gap=0.05, lasts=0.4, decay=12, volume=0.2), cut('magicmissile.wav', volume=0.25)),

    # ------------------------------------------------------------ turns
    'battle_start_fight.mp3': sound(-14, cut('sword-1.ogg', volume=0.6, at=0.14), cut('mace.ogg', 0, 0.4, 1.3, 0.3, 0.2), drum(73.4, 0.5, 0.6, 0.18),
                                    horn(7, 1.2, HORN, volume=0.35, at=0.25, fade=0.6), lasts=1.5, after=0.14),
    'battle_coin.mp3': sound(-18, bells('E6', lasts=0.5, decay=9, volume=0.25),
                             *(bells('A6', lasts=0.1, decay=45, volume=0.1, at=0.12 + 0.13 * i) for i in range(8)),
                             cut('gold.ogg', 0, 0.5, volume=0.6, at=1.15, fade=0.3), lasts=1.75),
    'battle_round_convert.mp3': sound(-21, air(0.25, 1100, 0.25), drum(73.4, 0.3, 0.2, 0.04),
                                      bells('D5 A5', gap=0, lasts=0.6, decay=7, volume=0.2, at=0.08, dark=True), lasts=0.7),
    'battle_count_down.mp3': sound(-20, wood('D5', volume=0.4), bells('D5', lasts=0.3, decay=18, volume=0.25, dark=True)),
    'battle_timeout.mp3': sound(-15, cut(MENU + 'bell.wav', pitch=0.75, volume=0.7, bright=4), drum(73.4, 0.3, 0.3), lasts=1.2),

    # ------------------------------------------------------------ cards in battle
    'battle_card_float.mp3': sound(-28, air(0.25, 1100, grain=8)),
    'battle_card_convert.mp3': sound(-20, air(0.3, 1100, 0.35), wood('A4', volume=0.4, at=0.22), lasts=0.4),
    'battle_card_fly.mp3': sound(-20, cut('dagger-swish.wav', pitch=0.8, volume=0.5), air(0.3, 900, 0.25), lasts=0.35),
    'card_strike_blue.mp3': sound(-16, cut('water-blast.wav', 0.1, 1.0, 1.05, 0.5, 0, 0.5, bright=7),
                                  bells('D6 F#6', gap=0.05, lasts=0.5, decay=11, volume=0.08, at=0.05)),
    'card_strike_red.mp3': sound(-16, cut('flame-big.ogg', 0, 0.8, 1.0, 0.4, 0, 0.4, bright=12), drum(73.4, 0.3, 0.3, 0.05)),
    'card_strike_green.mp3': sound(-16, cut('entangle.wav', 0, 0.7, 1.1, 1.2, 0, 0.3), cut('magic-thorns-1.ogg', volume=0.5, at=0.05),
                                   cut('magic-thorns-2.ogg', volume=0.5, at=0.19), drum(110, 0.2, 0.25)),
    'card_strike_brown.mp3': sound(-16, cut('mud-fist.ogg', 0.07, 0.6, 0.9, 0.4, bright=6), cut('cave-in.ogg', 0.3, 0.9, 1.1, 0.6, 0.05, 0.5, bright=8),
                                   drum(73.4, 0.3, 0.4, 0.03)),
    'card_strike_yellow.mp3': sound(-16, cut('magic-holy-1.ogg', 0, 1.2, 0.933, 0.45, fade=0.5),
                                    bells('A5 E6', gap=0.04, lasts=0.8, decay=7, volume=0.12, at=0.05)),
    'card_strike_purple.mp3': sound(-16, cut('magic-dark-big.ogg', 0, 0.85, volume=0.45, fade=0.3), drum(110, 0.25, 0.35)),
    'card_blow_sword.mp3': sound(-17, cut('sword-1.ogg', volume=0.6), drum(92, 0.2, 0.25), lasts=0.45),
    'card_blow_spear.mp3': sound(-17, cut('spear.ogg', volume=0.6), drum(110, 0.2, 0.2), lasts=0.45),
    'card_blow_claw.mp3': sound(-17, cut('claws.ogg', volume=0.55), drum(92, 0.2, 0.2), lasts=0.45),
    'card_blow_arrow.mp3': sound(-16, cut('bow.ogg', 0.19, volume=0.65)),
    'card_blow_staff.mp3': sound(-17, cut('magic-missile-1.ogg', volume=0.4)),
    'card_curse.mp3': sound(-17, cut('magic-dark.ogg', 0, 1.0, volume=0.5, fade=0.4), bells('A3 E4', gap=0.1, lasts=0.9, decay=5, volume=0.16, dark=True)),
    'card_mend.mp3': sound(-17, cut('heal.wav', pitch=1.129, volume=0.35), bells('D5 F#5 A5 D6', gap=0.09, lasts=1.2, decay=4.5, volume=0.18), echo=True),
    'card_board.mp3': sound(-17, air(0.6, 1500, 0.3), bells('A4 D5 E5 A5 D6 E6', gap=0.05, lasts=1.0, decay=7, volume=0.15, at=0.02)),

    # ------------------------------------------------------------ voices: heroes greet when they join and cry out when they die
    'join_man.mp3': sound(-17, cut('sword-1.ogg', volume=0.4), horn(1, 0.9, 1.108, volume=0.4, at=0.08, fade=0.4, bright=13)),
    'join_woman.mp3': sound(-17, cut('sword-1.ogg', pitch=1.3, volume=0.3), bells('A4 D5 A5', gap=0.06, lasts=0.9, decay=6, volume=0.2, at=0.04)),
    'join_beast.mp3': sound(-17, cut('ugg.wav', 0, 0.5, volume=0.6, fade=0.25, bright=16), drum(92, 0.25, 0.15)),
    'join_stone.mp3': sound(-17, cut('dwarf-laugh.wav', 0, 1.4, volume=0.7, fade=0.4), drum(92, 0.25, 0.25)),
    'join_spirit.mp3': sound(-17, cut('magic-faeriefire.ogg', 0, 1.1, 0.9, 0.35, 0, 0.5), bells('D6 B5 F#5', gap=0.08, lasts=0.9, decay=6, volume=0.18)),
    'join_dragon.mp3': sound(-17, cut('drake-hit-1.ogg', 0, 1.0, 0.7, 0.6, fade=0.4, bright=13), drum(92, 0.3, 0.15)),
    'dead_man.mp3': sound(-16, cut('human-die-2.ogg', volume=0.7)),
    'dead_woman.mp3': sound(-16, cut('human-female-die-2.ogg', volume=0.7)),
    'dead_beast.mp3': sound(-16, cut('orc-die-2.ogg', volume=0.7)),
    'dead_stone.mp3': sound(-16, cut('dwarf-die-1.ogg', volume=0.7, bright=5), drum(92, 0.3, 0.15, 0.5)),
    'dead_spirit.mp3': sound(-16, cut('wail.wav', 0, 1.1, volume=1.6, fade=0.4), cut('magic-dark-miss.ogg', volume=0.25), lasts=1.1),
    'dead_dragon.mp3': sound(-16, cut('drake-die.ogg', 0, 1.5, 0.95, 0.6, fade=0.5, bright=10), lasts=1.5),
}

if __name__ == '__main__':
    json.dump(SOUNDS, sys.stdout, indent=0)
