"""Fonts: the font files that labels use, and bitmap fonts made from lettering."""
import os
import shutil
import subprocess

from .draw import *
from .sheets import compose, write_json

FONTS = '/usr/share/fonts/truetype/'
# Characters that the game's own two fonts lack come from the first fallback font that has them. The fallback fonts are, in this
# order: the last four in this list (Latin, Greek and Cyrillic; Chinese, Japanese and Korean; Hebrew, Arabic and symbols; emoji)
# and "pictures.ttf", which contains the emoji that are too new for "emoji.ttf".
FACES = {
    'msyh.ttf': TEXT,
    'title.ttf': TITLE,
    'letters.ttf': FONTS + 'dejavu/DejaVuSerif.ttf',
    'fallback.ttf': FONTS + 'wqy/wqy-microhei.ttc',
    'signs.ttf': FONTS + 'dejavu/DejaVuSans.ttf',
    'emoji.ttf': FONTS + 'ancient-scripts/Symbola_hint.ttf',
}

NEW_EMOJI = ('1F6D5-1F6DF,1F6F9-1F6FF,1F7E0-1F7F0,1F90C-1F90F,1F93F,1F94D-1F94F,1F96C-1F97F,1F998-1F9BF,1F9C1-1F9CF,'
             '1F9E7-1F9FF,1FA70-1FAFF')

# File name -> characters, height in points, colours at the top and bottom, colour of the outline.
BITMAP = {
    'pic_combo_0.fnt': ('0123456789', 60, ('#fff6cf', '#f0b850'), '#3a1408'),
    'pic_combo_1.fnt': ('0123456789', 66, ('#fff0c0', '#ff9a30'), '#4a1004'),
    'pic_combo_2.fnt': ('0123456789', 72, ('#ffffe0', '#ff6a20'), '#5a0404'),
    'digits_gold.fnt': ('0123456789-+/%', 48, ('#fff6cf', '#f0b850'), '#2a1408'),
}


def copied(target, source):
    shutil.copyfile(source, target)


def part(target, source, characters):
    """Copies a font, keeping only the given characters."""
    subprocess.run(['hb-subset', '--unicodes=' + characters, '--drop-tables=GSUB', '--output-file=' + target, source], check=True)


def bitmap(target, letters, height, fill, edge_colour):
    """Writes a bitmap font. All characters are as high as the line, so that they share a baseline, and their outlines overlap a little."""
    edge = height / 16
    size = height * 1.18
    pen = face(TITLE, round(size * K))
    _, top, _, bottom = pen.getbbox('0', stroke_width=round(edge * K))
    images = {}
    for letter in letters:
        image = label(letter, size, fill=fill, edge=edge, edge_colour=edge_colour)
        middle = 8 * K + (top + bottom) / 2
        above = round(middle - height * K / 2)
        left, _, right, _ = image.getchannel('A').point(lambda a: 255 if a > 60 else 0).getbbox()
        images[letter] = image.crop((left, above, right, above + px(height)))
    picture = os.path.basename(target)[:-4] + '_font.png'
    image, glyphs = compose(images, 2048)
    image.save(os.path.join(os.path.dirname(target), picture), 'PNG', dpi=(72 * K, 72 * K))
    write_json(target, {'picture': picture, 'height': height, 'gap': round(-edge * 0.9), 'glyphs': glyphs})
