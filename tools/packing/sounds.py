"""Makes the sounds: runs ffmpeg as their recipes say, sets the loudness and rejects sounds that players would not hear well."""
import array
import collections
import math
import os
import re
import subprocess
import wave

from . import sources
from .sources import ART, ROOT, Fault

FOLDER = os.path.join(ROOT, 'assets', 'sounds')
PEAK = 0.5                      # the loudest sample, -6 dB: in a busy turn up to eleven sounds play within a second
PHONE_HZ = 500                  # small phone speakers play nothing below
MAX_PHONE_LOSS = 5              # dB
MAX_SILENT_SECONDS = 0.05       # before a sound is heard
MAX_END_LEVEL = -20             # dB relative to the peak: a sound that ends louder has been cut off

# Loudness is in LUFS, the peak in dB. `phone_loss` is how many dB quieter the sound is on a phone, `silent_seconds` is the
# time before it is heard, and `end_level` is the level of its last 10 ms in dB relative to the peak.
Measured = collections.namedtuple('Measured', 'seconds loudness peak phone_loss silent_seconds end_level')


def written(work):
    """Returns the recipes by file name: {"loudness": LUFS, "reads": ffmpeg's input arguments, "music": true, "after": seconds of silence}.

    Recipes may write temporary files to the folder `work`.
    """
    found = {}
    os.makedirs(work, exist_ok=True)
    os.environ['WORK'] = work
    places = {'{sounds}': os.path.join(ART, 'sounds'), '{music}': os.path.join(ART, 'music'), '{here}': FOLDER, '{work}': work}
    for source, _, recipes in sources.folder('sounds'):
        for name, sound in recipes.items():
            if name in found:
                raise Fault(f'{source}: a second recipe for "{name}"')
            if not isinstance(sound, dict) or not isinstance(sound.get('loudness'), (int, float)) or 'reads' not in sound:
                raise Fault(f'{source}: "{name}" needs "loudness" and "reads"')
            reads = sound['reads']
            for mark, place in places.items():
                reads = [argument.replace(mark, place) for argument in reads]
            found[name] = {**sound, 'reads': reads}
    return found


def ffmpeg(name, *arguments):
    done = subprocess.run(['ffmpeg', '-v', 'error', '-nostdin', '-y', *arguments], capture_output=True, text=True)
    if done.returncode:
        raise Fault(f'assets/sounds: {name}: {(done.stderr.strip().splitlines() or ["ffmpeg failed"])[-1]}')
    return done.stdout


def loudness_of(path, music=False, through='anull'):
    """Returns the loudness in LUFS on two speakers: the average of a piece of music, or the loudest 0.4 seconds of a sound.

    `through` names ffmpeg filters to apply first.
    """
    value = 'I' if music else 'M'
    padding = '' if music else 'adelay=400:all=1,apad=pad_dur=0.5,'
    found = ffmpeg(os.path.basename(path), '-i', path, '-af', f'{through},{padding}ebur128=dualmono=1:metadata=1,'
                   f'ametadata=print:key=lavfi.r128.{value}:file=-', '-f', 'null', '-')
    values = [float(v) for v in re.findall(rf'{value}=(-?[\d.]+)', found)] or [-70.0]
    return values[-1] if music else max(values)


def mp3(target, sound, name, stamps):
    """Writes one sound with the loudness of its recipe. `stamps` is unused: a changed source changes it, so that the job runs again."""
    raw, music = target + '.wav', sound.get('music', False)
    try:
        ffmpeg(name, *sound['reads'], '-ar', '44100', raw)
        loudness = loudness_of(raw, music)
        if loudness <= -70:
            raise Fault(f'assets/sounds: {name}: is silent')
        gain = sound['loudness'] - loudness
        for _ in range(1 if music else 4):      # the limiter makes sharp sounds quieter, so raise the gain until they are loud enough
            gain += sound['loudness'] - loudness_of(raw, music, amplified(gain))
        ffmpeg(name, '-i', raw, '-af', amplified(gain), '-ar', '44100', '-map_metadata', '-1', *(('-b:a', '96k') if music else ('-q:a', '4')),
               '-f', 'mp3', target)
    finally:
        if os.path.exists(raw):
            os.remove(raw)
    if not music:
        found = measured(target)
        if found.phone_loss > MAX_PHONE_LOSS:
            raise Fault(f'assets/sounds: {name}: is {found.phone_loss:.1f} dB quieter on a phone, because it has too little above {PHONE_HZ} Hz')
        if found.silent_seconds > sound.get('after', 0) + MAX_SILENT_SECONDS:
            raise Fault(f'assets/sounds: {name}: starts with {found.silent_seconds:.2f} s of silence')
        if found.end_level > MAX_END_LEVEL:
            raise Fault(f'assets/sounds: {name}: is cut off {-found.end_level:.0f} dB below its peak; let it fade out longer')


def amplified(gain):
    """Returns the ffmpeg filters that change the volume by `gain` dB and limit the peaks."""
    return f'volume={gain:.2f}dB,alimiter=limit={PEAK}:level=0:attack=1:release=20'


def measured(path):
    samples = path + '.wav'
    try:
        ffmpeg(path, '-i', path, '-ac', '1', '-ar', '44100', '-c:a', 'pcm_s16le', samples)
        with wave.open(samples) as file:
            values = array.array('h', file.readframes(file.getnframes()))
    finally:
        if os.path.exists(samples):
            os.remove(samples)
    peak, end = (max(1, max(part), -min(part)) for part in (values, values[-441:]))
    first_heard = next(i for i, value in enumerate(values) if abs(value) * 8 >= peak)
    loudness = loudness_of(path)
    phone_loss = loudness - loudness_of(path, through=f'highpass=f={PHONE_HZ},highpass=f={PHONE_HZ}')
    return Measured(len(values) / 44100, loudness, 20 * math.log10(peak / 32768), phone_loss, first_heard / 44100, 20 * math.log10(end / peak))


def stamps(sound):
    """Returns when the files that a sound reads were last changed."""
    return [os.stat(a).st_mtime_ns for a in sound['reads'] if a.startswith('/') and os.path.isfile(a)]
