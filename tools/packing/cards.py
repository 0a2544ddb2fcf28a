"""The paintings of the cards, and the faces of the player's hero and of the guide."""
from PIL import Image, ImageEnhance

from .draw import *
from . import draw

LIGHT = ['#8fb8ff', '#ff9c7a', '#b4f09a', '#f0c08a', '#ffe48a', '#d0a0ff']      # what each gem colour throws on its cards
SCENES = [('story/landscape-coast.jpg', (0.9, 0.3)), ('story/swamp-02.jpg', (0.1, 0.3)),
          ('story/landscape-mountains-05.jpg', (0.6, 0.3)), ('story/landscape-mountains-03.jpg', (0.5, 0.35)),
          ('story/landscape-mountains-01.jpg', (0.4, 0.4))]                       # the five cities

PALE = ('5_card', '24_card')        # nearly white in the light of their city
# Who has a staff or the point of a spear behind him: how much wider than its picture the figure is, and where his head is in it.
ARMED_BEHIND = {'15_card': (1.12, 0.5), '17_card': (1.25, 0.28), '23_card': (1.35, 0.5), '53_card': (1.35, 0.5), '59_card': (1, 0.5)}
PLAYERS = {0: ('humans/footpad+female', (.50, .15, .28)), 1: ('humans/footpad', (.50, .15, .28))}


def portrait(card):
    """What the painters need of a row of the card table."""
    return dict(picture=card['_portrait'], head=card['_head'], gem=int(card['type'][0]), camp=card['camp'], quality=max(0, min(4, int(card['quality']))),
                shine=0.88 if card['id'] in PALE else 1, behind=ARMED_BEHIND.get(card['id']))


def art(card, w, h, flip=False):
    """A card's painting: its city's landscape in the light of its gem, the hero large before it.

    The head decides: a bit more than half of a landscape picture is head, a quarter of an upright one."""
    light, (scene, focus) = LIGHT[card['gem']], SCENES[card['camp']]
    out = grade(blurred(cover(scene, w, h, focus), h / 110), light, 0.75)
    out = ImageEnhance.Brightness(out).enhance(0.72)
    head_x, head_y, head_size = card['head']
    share, level = (0.56, 0.42) if w > h else (0.27, 0.28)
    tall = max(share / head_size, (1 - level) / (1 - head_y))            # never let the lower edge of the portrait show
    figure = _with_soft_cuts(drained(hero(card['picture'], h * tall, flip), 1, card['shine']))
    x = round(out.width * 0.5 - figure.width * (1 - head_x if flip else head_x))
    y = round(out.height * level - figure.height * head_y)
    add_light(out, w * 0.5, h * (1 - level), w * 0.9, h * 1.25, light, 0.6)
    _lay(out, figure, x, y, 0.75)
    return out


def _lay(ground, figure, x, y, depth):
    shadow, layer = Image.new('RGBA', ground.size), Image.new('RGBA', ground.size)
    shadow.paste((6, 6, 16, 255), (x + px(3), y + px(3)), figure.getchannel('A'))
    layer.paste(figure, (x, y))
    ground.alpha_composite(faded(blurred(shadow, 5), depth))
    ground.alpha_composite(layer)


def _cut(figure, column, solid=100):
    """How much of a portrait's outermost column is figure."""
    return sum(figure.getchannel('A').crop((column, 0, column + 1, figure.height)).histogram()[solid:]) / figure.height


def _with_soft_cuts(figure, share=0.14):
    """Where a portrait ends in the middle of a wing or a cloak, that side dissolves into the landscape; where only a glow ends,
    no more than its edge does."""
    def soft(column):
        is_solid, is_glow = _cut(figure, column) > 0.05, _cut(figure, column, 4) > 0.05
        return figure.width / draw.K * (share if is_solid else 0.05 if is_glow else 0)

    return fading_out(figure, left=soft(0), right=soft(figure.width - 1))


def cut_out(picture, w, h, flip=False, foot=70, head=0.5, behind=None):
    """A figure alone, standing on the lower edge, into which it fades. One that is little wider than the picture is made smaller.
    Of a wider one all is seen that it holds out in front, and its back reaches over the picture's edge, which lies at the screen's.
    What it holds `behind`, too, is seen as ARMED_BEHIND says."""
    out = canvas(w, h)
    figure = hero(picture, h * 0.97, True)              # every portrait looks right: its front is on the left now
    wide, to_head = figure.width / out.width, 1 - head
    widest, place = behind or (min(1.35, 0.76 / to_head), 1)
    if wide < 1.16:
        widest = 1
    if wide > widest:
        figure = hero(picture, h * 0.97 * widest / wide, True)
    spare = out.width - figure.width
    if spare > 0:
        x = spare if _cut(figure, figure.width - 1) > 0.05 else spare / 2
    else:
        x = max(spare, min(0, out.width * place - figure.width * to_head))
    out.paste(_with_soft_glow(figure), (round(x), out.height - figure.height))
    return fading_out(out if flip else out.transpose(Image.FLIP_LEFT_RIGHT), foot=foot)


def _with_soft_glow(figure):
    """Where a portrait cuts through a glow, that side dissolves."""
    def soft(column):
        return figure.width / draw.K * 0.05 if _cut(figure, column) <= 0.05 < _cut(figure, column, 4) else 0

    return fading_out(figure, left=soft(0), right=soft(figure.width - 1))


def head(picture, place, size, ground='#26406c', round_=False, share=0.62):
    """Only the face, square or round."""
    out = canvas(size, size, ground)
    add_light(out, size * 0.35, size * 0.7, size * 1.5, size * 1.5, '#ffc070', 0.45)
    x, y, tall = place
    figure = hero(picture, size * share / tall)
    _lay(out, figure, round(out.width / 2 - figure.width * x), round(out.height * 0.5 - figure.height * y), 0.7)
    if round_:
        out.putalpha(round_mask(size))
    return out


def full_screen(card, w=1334, h=750):
    """The loading picture: the hero large at the right third, the city's landscape behind, a dark foot for the text. A wing
    that is cut off at the left reaches out of the screen there."""
    light, (scene, focus) = LIGHT[card['gem']], SCENES[card['camp']]
    out = ImageEnhance.Brightness(grade(blurred(cover(scene, w, h, focus), 1.5), light, 0.5)).enhance(0.85)
    add_light(out, w * 0.6, h * 0.62, w * 0.8, h * 1.3, light, 0.55)
    head_x, head_y, _ = card['head']
    figure = hero(card['picture'], h * 1.08)
    if _cut(figure, 0) > 0.25:
        figure, x = hero(card['picture'], h * max(1.08, min(0.7 / (0.9 - head_y), 1.4))), 0  # the head stays on the screen
    else:
        figure, x = _with_soft_cuts(figure), round(out.width * 0.56 - figure.width * head_x)
    _lay(out, figure, x, round(out.height - figure.height * (1 - 0.1)), 0.8)
    out.alpha_composite(shade_below(w, 220, 235), (0, px(h - 220)))
    return vignette(out, 0.55)
