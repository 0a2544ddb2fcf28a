"""The paintings of the cards, and the faces of the player's hero and of the guide."""
from PIL import Image, ImageEnhance

from .draw import *
from . import draw

LIGHT = ['#8fb8ff', '#ff9c7a', '#b4f09a', '#f0c08a', '#ffe48a', '#d0a0ff']      # colour of the light on a card, by its gem colour
SCENES = [('story/landscape-coast.jpg', (0.9, 0.3)), ('story/swamp-02.jpg', (0.1, 0.3)),
          ('story/landscape-mountains-05.jpg', (0.6, 0.3)), ('story/landscape-mountains-03.jpg', (0.5, 0.35)),
          ('story/landscape-mountains-01.jpg', (0.4, 0.4))]                       # landscape of each city, and its part to show

PALE = ('5_card', '24_card')        # portraits that are too bright for the light of their city
# Portraits with a staff or a spear behind the hero: the width of the figure and the position of the head, as shares of the
# picture's width.
ARMED_BEHIND = {'15_card': (1.12, 0.5), '17_card': (1.25, 0.28), '23_card': (1.35, 0.5), '53_card': (1.35, 0.5), '59_card': (1, 0.5)}
PLAYERS = {0: ('humans/footpad+female', (.50, .15, .28)), 1: ('humans/footpad', (.50, .15, .28))}


def portrait(card):
    """Returns the fields of a row of the card table that the functions below need."""
    return dict(picture=card['_portrait'], head=card['_head'], gem=int(card['type'][0]), camp=card['camp'], quality=max(0, min(4, int(card['quality']))),
                shine=0.88 if card['id'] in PALE else 1, behind=ARMED_BEHIND.get(card['id']))


def art(card, w, h, flip=False):
    """Returns a card's painting: the hero in front of the city's landscape, in the light of the card's gem colour.

    The hero's size depends on the head, which fills about half the height of a wide picture and a quarter of an upright one.
    """
    light, (scene, focus) = LIGHT[card['gem']], SCENES[card['camp']]
    out = grade(blurred(cover(scene, w, h, focus), h / 110), light, 0.75)
    out = ImageEnhance.Brightness(out).enhance(0.72)
    head_x, head_y, head_size = card['head']
    share, level = (0.56, 0.42) if w > h else (0.27, 0.28)
    tall = max(share / head_size, (1 - level) / (1 - head_y))            # the lower end of the portrait must not be visible
    figure = soften_cuts(drained(hero(card['picture'], h * tall, flip), 1, card['shine']))
    x = round(out.width * 0.5 - figure.width * (1 - head_x if flip else head_x))
    y = round(out.height * level - figure.height * head_y)
    add_light(out, w * 0.5, h * (1 - level), w * 0.9, h * 1.25, light, 0.6)
    draw_figure(out, figure, x, y, 0.75)
    return out


def draw_figure(ground, figure, x, y, depth):
    """Draws a figure with a shadow. x and y are pixels from the upper left corner, depth is the shadow's opacity."""
    shadow, layer = Image.new('RGBA', ground.size), Image.new('RGBA', ground.size)
    shadow.paste((6, 6, 16, 255), (x + px(3), y + px(3)), figure.getchannel('A'))
    layer.paste(figure, (x, y))
    ground.alpha_composite(faded(blurred(shadow, 5), depth))
    ground.alpha_composite(layer)


def _coverage(figure, column, solid=100):
    """Returns which share of a portrait's column is covered by the figure. In the outermost column, this means that it is cut off."""
    return sum(figure.getchannel('A').crop((column, 0, column + 1, figure.height)).histogram()[solid:]) / figure.height


def soften_cuts(figure, share=0.14):
    """Fades out the sides on which the portrait cuts off the figure: widely for a wing or a cloak, narrowly for a mere glow."""
    def soft(column):
        is_solid, is_glow = _coverage(figure, column) > 0.05, _coverage(figure, column, 4) > 0.05
        return figure.width / draw.K * (share if is_solid else 0.05 if is_glow else 0)

    return fading_out(figure, left=soft(0), right=soft(figure.width - 1))


def cut_out(picture, w, h, flip=False, foot=70, head=0.5, behind=None):
    """Returns a figure without a landscape, which stands on the lower edge and fades out there.

    A figure that is slightly wider than the picture is made smaller. If it is much wider, its back is cut off, because that side
    of the picture is at the edge of the screen. `behind` is the entry of ARMED_BEHIND, which keeps the weapon behind it visible.
    """
    out = canvas(w, h)
    figure = hero(picture, h * 0.97, True)              # portraits look to the right, so the flipped one has its front on the left
    wide, to_head = figure.width / out.width, 1 - head
    widest, place = behind or (min(1.35, 0.76 / to_head), 1)
    if wide < 1.16:
        widest = 1
    if wide > widest:
        figure = hero(picture, h * 0.97 * widest / wide, True)
    spare = out.width - figure.width
    if spare > 0:
        x = spare if _coverage(figure, figure.width - 1) > 0.05 else spare / 2
    else:
        x = max(spare, min(0, out.width * place - figure.width * to_head))
    out.paste(_soften_cut_glow(figure), (round(x), out.height - figure.height))
    return fading_out(out if flip else out.transpose(Image.FLIP_LEFT_RIGHT), foot=foot)


def _soften_cut_glow(figure):
    """Fades out the sides on which the portrait cuts off a glow."""
    def soft(column):
        return figure.width / draw.K * 0.05 if _coverage(figure, column) <= 0.05 < _coverage(figure, column, 4) else 0

    return fading_out(figure, left=soft(0), right=soft(figure.width - 1))


def head(picture, place, size, ground='#26406c', round_=False, share=0.62):
    """Returns a square or round picture of the face."""
    out = canvas(size, size, ground)
    add_light(out, size * 0.35, size * 0.7, size * 1.5, size * 1.5, '#ffc070', 0.45)
    x, y, tall = place
    figure = hero(picture, size * share / tall)
    draw_figure(out, figure, round(out.width / 2 - figure.width * x), round(out.height * 0.5 - figure.height * y), 0.7)
    if round_:
        out.putalpha(round_mask(size))
    return out


def full_screen(card, w=1334, h=750):
    """Returns a loading picture: the hero in front of the city's landscape, and a dark lower end for the text.

    If the portrait cuts off a wing on the left, the hero moves to the left edge, so that the screen seems to cut it off.
    """
    light, (scene, focus) = LIGHT[card['gem']], SCENES[card['camp']]
    out = ImageEnhance.Brightness(grade(blurred(cover(scene, w, h, focus), 1.5), light, 0.5)).enhance(0.85)
    add_light(out, w * 0.6, h * 0.62, w * 0.8, h * 1.3, light, 0.55)
    head_x, head_y, _ = card['head']
    figure = hero(card['picture'], h * 1.08)
    if _coverage(figure, 0) > 0.25:
        figure, x = hero(card['picture'], h * max(1.08, min(0.7 / (0.9 - head_y), 1.4))), 0  # large, but with the whole head visible
    else:
        figure, x = soften_cuts(figure), round(out.width * 0.56 - figure.width * head_x)
    draw_figure(out, figure, x, round(out.height - figure.height * (1 - 0.1)), 0.8)
    out.alpha_composite(shade_below(w, 220, 235), (0, px(h - 220)))
    return vignette(out, 0.55)
