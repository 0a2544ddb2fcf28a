"""Particle systems: rising embers, and the glow of a charged card in six colours."""
from .sheets import write_json

EMBERS = {
    'picture': 'ember.png', 'blend': 'add', 'rate': 14, 'most': 60, 'duration': -1, 'area': [660, 8], 'life': [140, 260],
    'speed': [[-22, 50], [26, 130]], 'pull': [4, 14], 'size': [16, 3], 'spin': [-60, 60], 'color': [[255, 190, 90, 220], [255, 60, 20, 0]],
}
CHARGED = {'red_gzx': (255, 220, 150), 'red_xxx': (255, 90, 60), 'blue_gzx': (90, 170, 255), 'green_gzx': (110, 230, 100),
           'yellow_gzx': (255, 215, 80), 'zi_gzx': (190, 110, 255)}


def files():
    found = {'fire_lizi.plist': EMBERS}
    for name, colour in CHARGED.items():
        found[f'Particle/mpfull_{name}.plist'] = {
            'picture': 'ember.png', 'blend': 'add', 'rate': 24, 'most': 30, 'duration': -1, 'area': [30, 30], 'life': [30, 60],
            'speed': [[-20, 20], [20, 70]], 'size': [14, 2], 'color': [[*colour, 255], [*colour, 0]]}
    return found


def write(target, system):
    write_json(target, system)
