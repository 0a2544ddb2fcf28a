"""Sounds: what assets/sounds says, as loud as it says."""
import array
import math
import os
import re
import subprocess
import wave

from . import sources
from .sources import ART, ROOT, Fault

FOLDER = os.path.join(ROOT, 'assets', 'sounds')
PEAK = 0.5                  # -6 dB: a busy turn plays up to eleven sounds in a second
PHONE = 500                 # below this a phone plays nothing
LOST, LATE = 5, 0.05        # how many dB a phone may lose, and after how many seconds a sound is heard at the latest
FADED = -20                 # dB under its peak: what ends louder is cut off


def written(work):
    """File name -> {"loudness": LUFS, "reads": what ffmpeg reads, "music": true, "after": seconds until it is heard}."""
    found = {}
    os.makedirs(work, exist_ok=True)
    os.environ['WORK'] = work
    places = {'{sounds}': os.path.join(ART, 'sounds'), '{music}': os.path.join(ART, 'music'), '{here}': FOLDER, '{work}': work}
    for source, _, said in sources.folder('sounds'):
        for name, sound in said.items():
            if name in found:
                raise Fault(f'{source}: "{name}" is made twice')
            if not isinstance(sound, dict) or not isinstance(sound.get('loudness'), (int, float)) or 'reads' not in sound:
                raise Fault(f'{source}: "{name}" needs its "loudness" and what it "reads"')
            reads = sound['reads']
            for mark, place in places.items():
                reads = [a.replace(mark, place) for a in reads]
            found[name] = {**sound, 'reads': reads}
    return found


def ffmpeg(name, *arguments):
    done = subprocess.run(['ffmpeg', '-v', 'error', '-nostdin', '-y', *arguments], capture_output=True, text=True)
    if done.returncode:
        raise Fault(f'assets/sounds: {name}: {(done.stderr.strip().splitlines() or ["ffmpeg failed"])[-1]}')
    return done.stdout


def heard(path, music=False, through='anull'):
    """Loudness in LUFS as two speakers give it: of music as a whole, of a sound its loudest 0.4 seconds."""
    value = 'I' if music else 'M'
    room = '' if music else 'adelay=400:all=1,apad=pad_dur=0.5,'
    found = ffmpeg(os.path.basename(path), '-i', path, '-af', f'{through},{room}ebur128=dualmono=1:metadata=1,'
                   f'ametadata=print:key=lavfi.r128.{value}:file=-', '-f', 'null', '-')
    values = [float(v) for v in re.findall(rf'{value}=(-?[\d.]+)', found)] or [-70.0]
    return values[-1] if music else max(values)


def mp3(target, sound, name, stamps):
    """Writes one sound, as loud as its recipe says. The stamps of its sources only make it new when one of them changes."""
    raw, music = target + '.wav', sound.get('music', False)
    try:
        ffmpeg(name, *sound['reads'], '-ar', '44100', raw)
        loudness = heard(raw, music)
        if loudness <= -70:
            raise Fault(f'assets/sounds: {name}: nothing is heard')
        gain = sound['loudness'] - loudness
        for _ in range(1 if music else 4):      # what the limiter takes from a sharp sound is given back
            gain += sound['loudness'] - heard(raw, music, leveled(gain))
        ffmpeg(name, '-i', raw, '-af', leveled(gain), '-ar', '44100', '-map_metadata', '-1', *(('-b:a', '96k') if music else ('-q:a', '4')),
               '-f', 'mp3', target)
    finally:
        if os.path.exists(raw):
            os.remove(raw)
    if not music:
        found = judged(target)
        if found['phone'] > LOST:
            raise Fault(f"assets/sounds: {name}: a phone loses {found['phone']:.1f} dB: it needs more above {PHONE} Hz")
        if found['first'] > sound.get('after', 0) + LATE:
            raise Fault(f"assets/sounds: {name}: is heard only after {found['first']:.2f} s")
        if found['end'] > FADED:
            raise Fault(f"assets/sounds: {name}: is cut off, {-found['end']:.0f} dB under its peak: it needs a longer fade")


def leveled(gain):
    return f'volume={gain:.2f}dB,alimiter=limit={PEAK}:level=0:attack=1:release=20'


def judged(path):
    """What a finished sound is like: seconds, loudness, peak in dB, what a phone loses in dB, when it is heard, its last 10 ms in dB under the peak."""
    samples = path + '.wav'
    try:
        ffmpeg(path, '-i', path, '-ac', '1', '-ar', '44100', '-c:a', 'pcm_s16le', samples)
        with wave.open(samples) as file:
            values = array.array('h', file.readframes(file.getnframes()))
    finally:
        if os.path.exists(samples):
            os.remove(samples)
    peak, end = (max(1, max(part), -min(part)) for part in (values, values[-441:]))
    first = next(i for i, value in enumerate(values) if abs(value) * 8 >= peak)
    loudness = heard(path)
    phone = loudness - heard(path, through=f'highpass=f={PHONE},highpass=f={PHONE}')
    return {'lasts': len(values) / 44100, 'loudness': loudness, 'peak': 20 * math.log10(peak / 32768), 'phone': phone, 'first': first / 44100,
            'end': 20 * math.log10(end / peak)}


def stamps(sound):
    """When the files that a sound reads were written."""
    return [os.stat(a).st_mtime_ns for a in sound['reads'] if a.startswith('/') and os.path.isfile(a)]
