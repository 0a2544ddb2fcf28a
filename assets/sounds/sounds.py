"""Prints what ffmpeg reads for every sound and piece of music: {"<file>.mp3": [arguments], ...}.

A sound is a few layers: cuts of the art package's noises, moved in pitch and time, and small bells that are
computed. What comes often is short and soft; what comes once may ring.
"""
import json
import sys

MENU = '{sounds}/../../../sounds/'

# Semitones above the A of 440 Hz; everything rings in one key, so that sounds can overlap.
A, B, D, E, F = 0, 2, 5, 7, 9
HIGH = 12


def cut(file, start=0.0, lasts=None, pitch=1.0, volume=1.0, at=0.0, fade=0.08, low=None, high=None):
    """A piece of a recording. Pitch 2 is an octave up and half as long; low and high are where it is damped."""
    steps = [f'atrim={start}' + (f':{start + lasts}' if lasts else ''), 'asetpts=PTS-STARTPTS', 'aresample=44100']
    if pitch != 1:
        steps += [f'asetrate={round(44100 * pitch)}', 'aresample=44100']
    if low:
        steps.append(f'highpass=f={low}')
    if high:
        steps.append(f'lowpass=f={high}')
    if lasts and fade:
        steps.append(f'afade=t=out:st={max(0, lasts / pitch - fade):.3f}:d={fade}')
    return (['-i', file if file.startswith('{') else '{sounds}/' + file], steps, volume, at)


def bells(*notes, gap=0.07, lasts=0.9, decay=7.0, volume=0.3, at=0.0, dark=False):
    """Small bells one after another, or together with a gap of 0."""
    voices = []
    for i, note in enumerate(notes):
        pitch, since = 440 * 2 ** (note / 12), f'(t-{i * gap:.3f})'
        for share, loud, fast in ((1, 1, 1), (2, 0.35, 1.4), (2.76, 0.25 if not dark else 0.05, 2.2), (5.4, 0.12 if not dark else 0, 3.5)):
            if loud:
                voices.append(f'gte(t,{i * gap:.3f})*{loud}*exp(-{decay * fast:.1f}*{since})*sin(2*PI*{pitch * share:.1f}*{since})')
    return (['-f', 'lavfi', '-i', f"aevalsrc='{'+'.join(voices)}':s=44100:d={lasts}"], ['afade=t=in:d=0.003', f'afade=t=out:st={lasts - 0.06:.3f}:d=0.06'], volume, at)


def whoosh(lasts=0.4, pitch=900, volume=0.3, at=0.0):
    """Air: noise that swells and passes."""
    return (['-f', 'lavfi', '-i', f'anoisesrc=c=pink:r=44100:d={lasts}:seed=7'],
            [f'bandpass=f={pitch}:width_type=o:w=1.6', f'afade=t=in:d={lasts * 0.4:.3f}:curve=qsin', f'afade=t=out:st={lasts * 0.4:.3f}:d={lasts * 0.6:.3f}'], volume * 3, at)


def thump(pitch=70, lasts=0.4, volume=0.8, at=0.0):
    """A drum: a low note that falls while it dies."""
    return (['-f', 'lavfi', '-i', f"aevalsrc='exp(-9*t)*sin(2*PI*{pitch}*(t+0.06*exp(-24*t)*-1))':s=44100:d={lasts}"],
            ['afade=t=in:d=0.002', f'afade=t=out:st={lasts - 0.05:.3f}:d=0.05'], volume, at)


def sound(*layers, volume=1.0, lasts=None, echo=False):
    """The layers mixed; nothing can clip."""
    arguments, chains = [], []
    for i, (source, steps, loud, at) in enumerate(layers):
        arguments += source
        delay = [f'adelay={round(at * 1000)}:all=1'] if at else []
        chains.append(f"[{i}:a]{','.join(['aformat=sample_fmts=fltp:channel_layouts=mono', *steps, f'volume={loud}', *delay])}[l{i}]")
    end = ([f'amix=inputs={len(layers)}:normalize=0:duration=longest'] if len(layers) > 1 else ['anull'])
    end += ['apad=pad_dur=0.35', 'aecho=0.95:0.95:60|130:0.22|0.12'] if echo else []
    end += [f'volume={volume}', 'alimiter=limit=0.92:level=0']
    end += [f'atrim=0:{lasts}', f'afade=t=out:st={lasts - 0.1:.2f}:d=0.1'] if lasts else []
    mixed = ''.join(f'[l{i}]' for i in range(len(layers)))
    return [*arguments, '-filter_complex', f"{';'.join(chains)};{mixed}{','.join(end)}[out]", '-map', '[out]', '-ac', '1', '-q:a', '5']


def music(file, decibels, start=0.0, lasts=None):
    """A whole piece, all of them equally loud, without the silence round it."""
    steps = ['silenceremove=start_periods=1:start_threshold=-50dB', f'volume={decibels}dB', 'afade=t=in:d=0.4']
    if lasts:
        steps = [f'atrim={start}:{start + lasts}', 'asetpts=PTS-STARTPTS', *steps, f'afade=t=out:st={lasts - 4}:d=4']
    return ['-i', '{music}/' + file, '-af', ','.join(steps), '-b:a', '96k']


SOUNDS = {
    # ------------------------------------------------------------ music
    'bgm_login.mp3': music('main_menu.ogg', -3),
    'bgm_main.mp3': music('traveling_minstrels.ogg', -3),
    'bgm_find_opponent.mp3': music('suspense.ogg', -8, 0, 90),
    'bgm_conquest_challenge.mp3': music('heroes_rite.ogg', -5),
    'bgm_city_fight.mp3': music('siege_of_laurelmor.ogg', -7),
    'bgm_ladder_tournament.mp3': music('northerners.ogg', -6),
    'bgm_arena.mp3': music('legends_of_the_north.ogg', -4),

    # ------------------------------------------------------------ menus
    'common_click.mp3': sound(cut(MENU + 'button.wav', 0, 0.12, 1.15, 0.8), bells(A + HIGH, lasts=0.14, decay=40, volume=0.06), lasts=0.16),
    'common_win.mp3': sound(cut('{music}/victory.ogg', volume=0.6)),
    'common_lose.mp3': sound(cut('{music}/defeat.ogg', 0, 7, volume=0.8, fade=1.5)),
    'common_levelup.mp3': sound(cut('fanfare-short.wav', volume=0.6), bells(A, E, A + HIGH, E + HIGH, gap=0.1, lasts=1.8, decay=3, volume=0.2, at=0.3), echo=True),
    'common_find_opponent_end.mp3': sound(cut('horn-signals/horn-4.ogg', 0, 1.8, volume=0.5, fade=0.7), thump(60, 0.6), echo=True),
    'common_card_play.mp3': sound(cut('throw-1.wav', pitch=0.8, volume=0.4), thump(120, 0.2, 0.7, 0.1), cut('club.ogg', 0, 0.12, 1.5, 0.25, 0.1), lasts=0.45),
    'common_card_lvup.mp3': sound(cut('heal.wav', volume=0.35), bells(A, D, F, A + HIGH, gap=0.08, lasts=1.3, decay=4, volume=0.24), echo=True),
    'common_card_decomposition.mp3': sound(cut('petrified.ogg', pitch=1.2, volume=0.5), cut('magic-faeriefire-miss.ogg', 0, 1.4, 1.1, 0.3, 0.1, 0.6),
                                           bells(A + HIGH, F, D, A, gap=0.09, lasts=1.2, decay=5, volume=0.12, at=0.25)),
    'common_card_creat.mp3': sound(cut('magic-holy-2.ogg', volume=0.6, fade=0.5), bells(A, E, A + HIGH, gap=0.12, lasts=1.5, decay=3.5, volume=0.2, at=0.35), echo=True),
    'common_card_draw.mp3': sound(whoosh(0.28, 1500, 0.3), cut('throw-2.wav', pitch=0.9, volume=0.25), lasts=0.35),
    'common_card_place.mp3': sound(thump(90, 0.35, 0.8), cut('open-chest.wav', volume=1.2), bells(A, lasts=0.6, decay=8, volume=0.1), lasts=0.7),
    'common_card_appear.mp3': sound(whoosh(0.7, 1800, 0.35), bells(D, F, A + HIGH, D + HIGH, F + HIGH, gap=0.06, lasts=1.1, decay=6, volume=0.14, at=0.1)),
    'common_card_dissipate.mp3': sound(cut('torch-miss.ogg', volume=0.35, high=3000), bells(E + HIGH, D + HIGH, A + HIGH, F, gap=0.08, lasts=1.1, decay=6, volume=0.12)),
    'common_get_reward.mp3': sound(cut('gold.ogg', 0, 1.2, volume=0.5, fade=0.4), bells(A, D, A + HIGH, gap=0.09, lasts=1.2, decay=4, volume=0.22), echo=True),
    'common_element_lvup.mp3': sound(bells(E, E + HIGH, gap=0.03, lasts=0.35, decay=14, volume=0.25)),
    'common_element_mastery.mp3': sound(cut('magic-holy-4.ogg', 0, 1.2, volume=0.35, fade=0.5), bells(A, D, F, A + HIGH, D + HIGH, gap=0.07, lasts=1.6, decay=3, volume=0.18), echo=True),
    'common_city_open.mp3': sound(cut('horn-signals/horn-3.ogg', 0, 2.2, volume=0.45, fade=0.9), cut(MENU + 'bell.wav', volume=0.4, at=0.5), echo=True),
    'common_city_conquest.mp3': sound(cut('{music}/victory2.ogg', 0, 6.5, volume=0.6, fade=2), cut(MENU + 'bell.wav', pitch=0.8, volume=0.4), cut(MENU + 'bell.wav', volume=0.35, at=0.9)),
    'challenge_unlock.mp3': sound(cut('skeleton-big-hit-1.ogg', volume=0.9), cut('mace.ogg', 0, 0.4, 1.2, 0.35, 0.5), bells(A, E, A + HIGH, gap=0.08, lasts=1.0, decay=5, volume=0.16, at=0.6)),
    'challenge_lock.mp3': sound(cut('open-chest.wav', pitch=0.8, volume=0.8, at=0.3), cut('mace.ogg', 0, 0.3, 1.3, 0.4, 0.62), lasts=0.95),

    # ------------------------------------------------------------ faces of cards, from soft to overwhelming
    'common_card_normal.mp3': sound(bells(D, A, gap=0.05, lasts=0.6, decay=8, volume=0.16, dark=True)),
    'common_card_excellent.mp3': sound(bells(D, F, A + HIGH, gap=0.06, lasts=0.9, decay=6, volume=0.2)),
    'common_card_rare.mp3': sound(bells(A, D, F, A + HIGH, gap=0.06, lasts=1.3, decay=4, volume=0.22), whoosh(0.5, 2200, 0.15), echo=True),
    'common_card_epic.mp3': sound(bells(A - HIGH, A, D, F, A + HIGH, D + HIGH, gap=0.06, lasts=1.9, decay=3, volume=0.22), cut('magic-holy-1.ogg', 0, 1.4, volume=0.35, fade=0.6), thump(65, 0.5, 0.5), echo=True),
    'common_card_legendary.mp3': sound(thump(50, 0.8, 0.9), cut('lightning.ogg', 0, 1.6, 0.9, 0.28, 0, 0.9), cut('magic-holy-3.ogg', volume=0.4, at=0.15),
                                       bells(A - HIGH, A, D, F, A + HIGH, D + HIGH, F + HIGH, gap=0.07, lasts=2.6, decay=2.2, volume=0.22, at=0.2), echo=True),
    'voice_card_excellent.mp3': sound(cut('horn-signals/horn-2.ogg', 0, 0.9, 1.25, 0.35, 0, 0.5), echo=True),
    'voice_card_rare.mp3': sound(cut('horn-signals/horn-1.ogg', 0, 1.3, 1.12, 0.4, 0, 0.6), echo=True),
    'voice_card_epic.mp3': sound(cut('horn-signals/horn-5.ogg', 0, 2.0, volume=0.42, fade=0.9), thump(60, 0.6, 0.5), echo=True),
    'voice_card_legendary.mp3': sound(cut('gryphon-shriek-2.ogg', pitch=0.8, volume=0.35), cut('horn-signals/horn-6.ogg', 0, 2.6, volume=0.42, at=0.4, fade=1.2), thump(48, 0.9, 0.8, 0.4), echo=True),

    # ------------------------------------------------------------ the board
    'battle_gem_clear.mp3': sound(bells(A + HIGH, D + HIGH, F + HIGH, gap=0.035, lasts=0.5, decay=13, volume=0.22), cut('skeleton-hit-2.ogg', 0, 0.16, 2.2, 0.3), lasts=0.5),
    'battle_skeleton_clear.mp3': sound(cut('skeleton-hit-1.ogg', volume=0.9), cut('sword-1.ogg', 0, 0.35, 1.1, 0.35, 0.03), thump(85, 0.25, 0.6), lasts=0.6),
    'battle_gem_drop.mp3': sound(*(thump(260 - 22 * i, 0.09, 0.32 - 0.03 * i, 0.045 * i) for i in range(5)), bells(D, lasts=0.25, decay=22, volume=0.05, at=0.05, dark=True), lasts=0.4),
    'battle_gem_convert.mp3': sound(cut('magic-faeriefire.ogg', 0.1, 0.6, 1.3, 0.3, 0, 0.3), bells(D, F, D + HIGH, gap=0.04, lasts=0.5, decay=11, volume=0.14), lasts=0.6),
    'battle_gem_bomb.mp3': sound(cut('explosion.ogg', 0, 1.1, 1.15, 0.55, 0, 0.5), thump(55, 0.5, 0.7)),
    'battle_gem_refresh.mp3': sound(whoosh(0.8, 1200, 0.4), bells(A, B, D, E, F, A + HIGH, gap=0.06, lasts=1.0, decay=9, volume=0.12)),
    'battle_mana_absorb.mp3': sound(bells(F + HIGH, lasts=0.16, decay=30, volume=0.13)),
    'battle_mana_full.mp3': sound(bells(A, E, A + HIGH, E + HIGH, gap=0.05, lasts=1.0, decay=5, volume=0.2), cut('magic-holy-miss-3.ogg', 0, 0.7, 1.2, 0.2, 0, 0.4)),
    'battle_mana_surge.mp3': sound(whoosh(0.6, 900, 0.5), thump(70, 0.4, 0.5, 0.2), bells(A - HIGH, A, E, A + HIGH, gap=0.03, lasts=1.2, decay=4, volume=0.2, at=0.2), echo=True),
    'battle_critical_hit.mp3': sound(cut('axe.ogg', volume=0.6), cut('mace.ogg', volume=0.6, at=0.05), thump(45, 0.7, 1.0, 0.05), cut('explosion.ogg', 0, 0.8, 0.9, 0.25, 0.06, 0.5)),
    'battle_extra_turn.mp3': sound(bells(E, A + HIGH, E + HIGH, gap=0.09, lasts=1.0, decay=5, volume=0.24), whoosh(0.4, 2000, 0.2)),
    'battle_second_skill.mp3': sound(bells(D, A + HIGH, gap=0.05, lasts=0.4, decay=12, volume=0.2), cut('magicmissile.wav', volume=0.25)),

    # ------------------------------------------------------------ turns
    'battle_start_fight.mp3': sound(cut('sword-1.ogg', volume=0.6, at=0.14), cut('mace.ogg', 0, 0.4, 1.3, 0.3, 0.2), thump(55, 0.8, 0.9, 0.18), cut('horn-signals/horn-7.ogg', 0, 1.5, volume=0.35, at=0.3, fade=0.8), echo=True),
    'battle_coin.mp3': sound(bells(E + HIGH, lasts=0.5, decay=9, volume=0.25), *(bells(A + 2 * HIGH, lasts=0.1, decay=45, volume=0.1, at=0.12 + 0.13 * i) for i in range(8)),
                             cut('gold.ogg', 0, 0.5, volume=0.6, at=1.15, fade=0.3), lasts=1.75),
    'battle_round_convert.mp3': sound(whoosh(0.5, 700, 0.5), thump(65, 0.5, 0.8, 0.16), bells(A - HIGH, E - HIGH, gap=0, lasts=0.9, decay=5, volume=0.2, at=0.16, dark=True)),
    'battle_count_down.mp3': sound(bells(A, lasts=0.3, decay=18, volume=0.3, dark=True), cut(MENU + 'button.wav', 0, 0.1, 0.8, 0.6), lasts=0.4),
    'battle_timeout.mp3': sound(cut(MENU + 'bell.wav', pitch=0.75, volume=0.7), thump(70, 0.4, 0.5), lasts=1.6),

    # ------------------------------------------------------------ cards in battle
    'battle_card_float.mp3': sound(whoosh(0.3, 1100, 0.22), bells(D, lasts=0.25, decay=18, volume=0.05, dark=True)),
    'battle_card_convert.mp3': sound(whoosh(0.4, 800, 0.45), thump(110, 0.2, 0.5, 0.22)),
    'battle_card_fly.mp3': sound(cut('dagger-swish.wav', pitch=0.55, volume=0.55), whoosh(0.3, 600, 0.35), lasts=0.4),
    'card_strike_blue.mp3': sound(cut('water-blast.wav', 0, 1.0, 1.05, 0.5, 0, 0.5), bells(D + HIGH, F + HIGH, gap=0.05, lasts=0.5, decay=11, volume=0.08, at=0.1)),
    'card_strike_red.mp3': sound(cut('flame-big.ogg', 0, 0.8, 1.0, 0.4, 0, 0.4), thump(60, 0.4, 0.5, 0.1)),
    'card_strike_green.mp3': sound(cut('entangle.wav', 0, 0.7, 1.1, 1.2, 0, 0.3), cut('magic-thorns-1.ogg', volume=0.5, at=0.1), cut('magic-thorns-2.ogg', volume=0.5, at=0.24)),
    'card_strike_brown.mp3': sound(cut('mud-fist.ogg', 0, 0.6, 0.8, 0.4, 0.08), cut('cave-in.ogg', 0.3, 0.9, 1.1, 0.6, 0.1, 0.5), thump(46, 0.6, 0.9, 0.08)),
    'card_strike_yellow.mp3': sound(cut('magic-holy-1.ogg', 0, 1.2, volume=0.45, fade=0.5), bells(A + HIGH, E + HIGH, gap=0.04, lasts=0.8, decay=7, volume=0.12, at=0.1)),
    'card_strike_purple.mp3': sound(cut('magic-dark-big.ogg', volume=0.45), cut('sword-1.ogg', 0, 0.3, 0.8, 0.25, 0.3)),
    'card_blow_sword.mp3': sound(cut('sword-1.ogg', volume=0.6), thump(90, 0.2, 0.5), lasts=0.5),
    'card_blow_spear.mp3': sound(cut('spear.ogg', volume=0.6), thump(100, 0.2, 0.4), lasts=0.45),
    'card_blow_claw.mp3': sound(cut('claws.ogg', volume=0.55), thump(80, 0.2, 0.4), lasts=0.45),
    'card_blow_arrow.mp3': sound(cut('bow.ogg', volume=0.65)),
    'card_blow_staff.mp3': sound(cut('magic-missile-1.ogg', volume=0.4)),
    'card_curse.mp3': sound(cut('magic-dark.ogg', volume=0.5), bells(A - HIGH, 1 - HIGH, gap=0.1, lasts=0.9, decay=5, volume=0.16, dark=True)),
    'card_mend.mp3': sound(cut('heal.wav', volume=0.35), bells(D, F, A + HIGH, D + HIGH, gap=0.09, lasts=1.2, decay=4.5, volume=0.18), echo=True),
    'card_board.mp3': sound(whoosh(0.7, 1500, 0.35), bells(A, D, E, A + HIGH, D + HIGH, E + HIGH, gap=0.05, lasts=1.0, decay=7, volume=0.15, at=0.1)),

    # ------------------------------------------------------------ voices
    'join_man.mp3': sound(cut('sword-1.ogg', volume=0.4), cut('human-old-hit-4.ogg', pitch=0.95, volume=0.6, at=0.18)),
    'join_woman.mp3': sound(bells(A + HIGH, E + HIGH, gap=0.05, lasts=0.7, decay=8, volume=0.12), cut('human-female-hit-2.ogg', pitch=0.97, volume=0.5, at=0.12)),
    'join_beast.mp3': sound(cut('wolf-growl-4.ogg', volume=0.55)),
    'join_stone.mp3': sound(cut('dwarf-laugh.wav', 0, 1.4, volume=0.7, fade=0.4), thump(70, 0.3, 0.4)),
    'join_spirit.mp3': sound(cut('magic-faeriefire-miss.ogg', 0, 1.3, 0.9, 0.35, 0, 0.6), cut('wail-sml.wav', pitch=1.3, volume=2.0, at=0.1)),
    'join_dragon.mp3': sound(cut('drake-hit-1.ogg', pitch=0.7, volume=0.6), thump(50, 0.6, 0.5)),
    'dead_man.mp3': sound(cut('human-die-2.ogg', volume=0.7)),
    'dead_woman.mp3': sound(cut('human-female-die-2.ogg', volume=0.7)),
    'dead_beast.mp3': sound(cut('orc-die-2.ogg', volume=0.7)),
    'dead_stone.mp3': sound(cut('dwarf-die-1.ogg', volume=0.7), thump(60, 0.4, 0.5, 0.5)),
    'dead_spirit.mp3': sound(cut('wail.wav', volume=1.6), cut('magic-dark-miss.ogg', volume=0.25)),
    'dead_dragon.mp3': sound(cut('drake-die.ogg', pitch=0.8, volume=0.6, fade=0.5)),
}

if __name__ == '__main__':
    json.dump(SOUNDS, sys.stdout, indent=0)
