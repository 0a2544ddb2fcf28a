"""The shop, the markets of the cities and the war shop."""
from _build import *

page('Mall.csb', {'Text_1': {'at': [740, 215], **NOTHING}, 'edges': {'at': [0, 0]}}, length=60,
     over={'Text_1': nothing_here('lamp_burning.png'), 'edges': [picture('crease.png', x, 327, 36, 654) for x in (150, 1320)]},
     under={'': [table()]})
# The last tab has no content yet.
column('Mall_Left.csb', (('btn_ZXRW_0', 'Image_YYY', 'Text_ZXRW_0'), ('btn_MRRW_0', 'Image_KZHY', 'Text_ZXRW_1'), ('btn_ZXRW', 'Image_QBY', 'Text_ZXRW'),
                         ('btn_MRRW', 'Image_QBY_0', 'Text_MRRW')), btn_MRRW={'color': [120, 130, 165]}, Text_MRRW={'text': 'Coming soon'})


def bar(file, given, decor, title, x=137):
    page(file, {'Panel_5': {'size': [1334, 96]}, 'bnt_FH': back(at=[1284, 46]), **given},
         under={'Panel_5': [top_shade(48), text(title, x, 48, 'title', anchor=[0, 0.5]), *decor]})


bar('Mall_Up.csb', {'Text_DB': amount(1080, 48, text='1260'), 'btn_DB': plus(1080, 48, 170)}, money('icon_diamond', 1080, 48, 170), 'Shop')
bar('City_N_UP.csb', {'Text_JB': amount(1080, 48, text='1260'), 'btn_QJ': plus(1080, 48, 170)}, money('icon_diamond', 1080, 48, 170), 'City hall')
bar('City_Store_Up.csb', {'sp_DB': {'at': [1010, 48], 'picture': 'icon_chengshidaibi1_big.png', 'scale': 0.65}, 'Text_DB': amount(1080, 48, text='12')},
    [plate(1080, 48, 170)], 'Market', 40)
bar('Store_Up.csb', {'Text_DB': amount(1080, 48, text='12')}, [plate(1080, 48, 170), picture('icon_war_token', 1006, 48, 52)], 'War shop', 40)
for file in ('City_Store_Down.csb', 'Store_Down.csb'):
    page(file, {'Panel_1': {'size': [1334, 108]}, 'Text_1': {'at': [895, 66], 'size': [830, 60], 'style': 'sentence', 'px': 23}},
         under={'Panel_1': [{'type': 'image', 'at': [667, 60], 'size': [1334, 120], 'picture': 'shade.png'}]})
for file, hero in (('City_store.csb', '9_card_cha.png'), ('shangdian.csb', '30_card_cha.png')):
    # The arrow opens the next page.
    page(file, {'Panel_tujian': {'size': [1334, 750]}}, order=['Panel_tujian'], length=60,
         under={'Panel_tujian': [table(), glow(258, 330, 760, 820), picture(hero, 258, 330, 489, 620),
                                 {'type': 'button', 'name': 'turn', 'at': [1252, 386], 'size': [80, 92], 'picture': 'arrow_touch_right.png'}]})

# One article. The root is in its middle.
SLOT = {'Panel_1': {'at': [0, 0], 'size': [210, 214]}, 'Image_TZGQ': {'at': [0, 0], 'size': [210, 214], 'picture': 'goods.png'},
        'Image_DJ': {'at': [0, 2], 'size': [94, 94], 'picture': 'gachacoin_item.png'},
        'Text_1': {'at': [0, 72], 'size': [176, 52], 'style': 'label', 'px': 19, 'text': 'Gold pack'},
        'Text_DB': {'at': [20, -74], 'style': 'value', 'px': 26, 'text': '25'},
        'count': right(84, -30, 'value', px=22, text='x1000')}
page('City_Store_Middle3.csb',
     {**SLOT, 'Image_DB': {'at': [-42, -74], 'size': [42, 42], 'picture': 'icon_chengshidaibi1_big.png'}, 'Text_1_0': hidden(style='label', text='')},
     order=['Image_TZGQ'])
page('Store_Middle.csb', SLOT, order=['Image_TZGQ'], after={'Image_TZGQ': [picture('icon_chengzhandaibi_big.png', -42, -74, 42, 42)]})

# ---------------------------------------------------------------- large offers of the shop: 350 x 650 points, with the root in the middle

GROUND = [nine('panel', 175, 325, 336, 640)]
PRICE = {'btn_GM': {'at': [175, 64], **button('primary', 270, 88), 'text': ''}}
page('Mall_Middle.csb', {
    'Panel_1': {'at': [-175, -325], 'size': [350, 650]}, **PRICE, 'Text_DB': {'at': [175, 67], 'style': 'value', 'px': 34, 'text': '100'},
    'Text_SL_3': {'at': [175, 196], 'style': 'caption', 'px': 24}, 'Image_ZS_0': {'at': [175, 430], 'size': [250, 250], 'picture': 'offer_diamonds_2.png'},
    'Image_CZ': {'at': [175, 594], **stretched('title', 326, 62)}, 'Text_SL_1': {'at': [163, 33], 'style': 'label', 'px': 21, 'text': 'First purchase: +60'},
    'Text_SL': {'style': 'large value', 'px': 56, 'text': '300'}, 'Image_ZS': {'at': [150, 258], 'size': [52, 52], 'picture': 'icon_zuanshi_big.png'},
}, order=['btn_GM'], under={'Panel_1': GROUND}, length=60)

# An offer can be limited in time, in number, both or not at all, so each limit has a line of its own.
LIMIT = {'style': 'value', 'px': 22}
OFFER = {
    'Panel_1': {'at': [-175, -325], 'size': [350, 650]}, **PRICE, 'Text_DB': {'at': [206, 67], 'style': 'value', 'px': 34, 'text': '100'},
    'Text_SL_1': {'at': [175, 596], 'style': 'heading', 'px': 28, 'text': 'Diamond pack'},
    'Text_YJ': right(168, 132, 'caption', px=22), 'Text_6': {'at': [60, 15], 'style': 'value', 'px': 23, 'color': [169, 180, 208], 'text': '250'},
    'Image_DGT': {'at': [214, 132], 'size': [120, 30], 'picture': 'touming.png'},
    'Image_XS': {'at': [175, 240], **stretched('plate', 270, 44)}, 'Text_XS': left(20, 23, 'label', px=21, color=[255, 224, 146]),
    'Text_XS_0': right(176, 23, **LIMIT, text='3'), 'Text_XS_0_0': left(182, 23, 'label', px=20),
    'Image_XG': {'at': [175, 186], **stretched('plate', 216, 44)}, 'Text_XG': left(20, 23, 'caption', px=21), 'Text_XG_0': right(196, 23, **LIMIT, text='0/3'),
}
ON_IT = {'btn_GM': [picture('icon_diamond', 100, 46, 46)], 'Image_DGT': [picture('struck.png', 60, 15, 84, 24)]}
page('Mall_Middle1.csb', {**OFFER, 'Image_ZS': {'at': [175, 428], 'size': [280, 280], 'picture': 'offer_diamond_pack.png'},
                          'Text_SL': {'at': [175, 285], 'style': 'value', 'px': 34, 'text': '1'}}, order=['btn_GM'],
     under={'Panel_1': GROUND}, before={'Text_SL': [plate(175, 284, 112, 48)]}, over=ON_IT, length=60)
page('Mall_Middle2.csb', {**OFFER, 'Image_LB': {'at': [175, 464], 'size': [230, 230], 'picture': 'offer_kit.png'},
                          'Text_SL': {'at': [175, 308], 'size': [286, 90], 'style': 'sentence', 'px': 23,
                                      'text': 'Wick, oil and company for the first steps.'}}, order=['btn_GM'],
     under={'Panel_1': GROUND}, over=ON_IT, length=60)

show()
