"""The shop, the shops of the cities and of the war."""
from _build import *

page('Mall.csb', under={'': [picture('bg_table.jpg', 667, 375, 1334, 750)]}, length=60)
tabs = (('btn_ZXRW_0', 'Image_YYY', 'Text_ZXRW_0'), ('btn_MRRW_0', 'Image_KZHY', 'Text_ZXRW_1'), ('btn_ZXRW', 'Image_QBY', 'Text_ZXRW'), ('btn_MRRW', 'Image_QBY_0', 'Text_MRRW'))
given = {'Panel_1': {'size': [150, 654]}, 'Image_DL': {'size': [100, 110], 'picture': 'touming.png', 'visible': False}}
for i, (name, mark, words_) in enumerate(tabs):
    y = 560 - 86 * i
    given[name], given[mark] = side_tab(y, zoom=False), side_tab(y, True)
    given[words_] = {'at': [60, y + 1], 'size': [112, 64], 'style': 'label', 'px': 20, **({'text': 'Coming soon'} if words_ == 'Text_MRRW' else {})}
page('Mall_Left.csb', given, order=[t[0] for t in tabs] + [t[1] for t in tabs] + [t[2] for t in tabs])


def bar(file, given, decor, title, x=137):
    page(file, {'Panel_5': {'size': [1334, 96]}, 'bnt_FH': back(at=[1284, 46]), **given}, under={'Panel_5': [top_shade(48), text(title, x, 48, 'screen title', anchor=[0, 0.5]), *decor]})


bar('Mall_Up.csb', {'Text_DB': amount(1080, 48, text='1260'), 'btn_DB': plus(1080, 48, 170)}, money('icon_diamond', 1080, 48, 170), 'Shop')
bar('City_N_UP.csb', {'Text_JB': amount(1070, 48, text='128450'), 'btn_QJ': plus(1070, 48, 190)}, money('icon_gold', 1070, 48, 190), '')
bar('City_Store_Up.csb', {'sp_DB': {'at': [1010, 48], 'picture': 'icon_chengshidaibi1_big.png', 'scale': 0.5}, 'Text_DB': amount(1080, 48, text='12')}, [plate(1080, 48, 170)], 'City shop', 40)
bar('Store_Up.csb', {'Text_DB': amount(1080, 48, text='12')}, [plate(1080, 48, 170), picture('icon_war_token', 1006, 48, 52)], 'War shop', 40)
for file in ('City_Store_Down.csb', 'Store_Down.csb'):
    page(file, {'Panel_1': {'size': [1334, 108]}, 'Text_1': {'at': [700, 54], 'size': [1100, 60], 'style': 'sentence', 'px': 24}}, under={'Panel_1': [strip(54, 108)]})
for file, hero in (('City_store.csb', '9_card_cha.png'), ('shangdian.csb', '30_card_cha.png')):
    page(file, {'Panel_tujian': {'size': [1334, 750]}}, order=['Panel_tujian'], length=60,
         under={'Panel_tujian': [table(), glow(260, 380, 620, 700), picture(hero, 255, 352, 393, 564), nine('panel', 900, 376, 800, 560), ribbon(858, 660, 420, 76), text('Goods', 858, 663, 'title')]})


def goods(file, price):
    """One slot; everything is centred on the root."""
    page(file, {'Panel_1': {'at': [0, 0], 'size': [192, 210]}, 'Image_TZGQ': {'at': [0, 0], 'size': [192, 210], 'picture': 'goods.png'}, 'Image_DJ': {'at': [0, 22], 'size': [96, 96], 'picture': 'gachacoin_item.png'},
                'Text_1': {'at': [0, 82], 'size': [176, 30], 'style': 'label', 'px': 20, 'text': 'Gold pack'}, 'Text_DB': {'at': [16, -76], 'style': 'value', 'px': 25, 'text': '25'}, **price}, order=['Image_TZGQ'])


goods('City_Store_Middle3.csb', {'Image_DB': {'at': [-32, -76], 'size': [40, 40], 'picture': 'icon_chengshidaibi1_big.png'}, 'Text_1_0': {'at': [0, -40], 'size': [180, 30], 'style': 'label', 'px': 20, 'text': '', 'visible': False}})
page('Store_Middle.csb', {'Panel_1': {'at': [0, 0], 'size': [192, 210]}, 'Image_TZGQ': {'at': [0, 0], 'size': [192, 210], 'picture': 'goods.png'}, 'Image_DJ': {'at': [0, 22], 'size': [96, 96], 'picture': 'gachacoin_item.png'},
                          'Text_1': {'at': [0, 82], 'size': [176, 30], 'style': 'label', 'px': 20, 'text': 'Gold pack'}, 'Text_DB': {'at': [16, -76], 'style': 'value', 'px': 25, 'text': '25'}},
     order=['Image_TZGQ'], after={'Image_TZGQ': [picture('icon_chengzhandaibi_big.png', -32, -76, 40, 40)]})

# ---------------------------------------------------------------- large packs of the shop: 350 x 650, centred on the root

GROUND = [nine('panel', 175, 325, 336, 640), glow(175, 400, 340, 340)]
PRICE = {'btn_GM': {'at': [175, 62], **button('primary', 270, 92), 'text': ''}, 'Text_DB': {'at': [188, 66], 'style': 'value', 'px': 32, 'text': '100'}}
page('Mall_Middle.csb', {
    'Panel_1': {'at': [-175, -325], 'size': [350, 650]}, **PRICE, 'Text_SL_3': {'at': [175, 590], 'style': 'heading'}, 'Image_ZS_0': {'at': [175, 410], 'size': [200, 200], 'picture': 'icon_zuanshi_big.png'},
    'Image_CZ': {'at': [175, 190], **stretched('title', 320, 64)}, 'Text_SL_1': {'at': [160, 34], 'style': 'label', 'px': 20, 'text': 'First purchase: +60'},
    'Text_SL': {'style': 'large value', 'text': '300'}, 'Image_ZS': {'at': [150, 260], 'size': [52, 52], 'picture': 'icon_zuanshi_big.png'},
}, order=['btn_GM'], under={'Panel_1': GROUND}, length=60)
OFFER = {
    'Panel_1': {'at': [-175, -325], 'size': [350, 650]}, **PRICE, 'Text_SL_1': {'at': [175, 594], 'style': 'heading', 'px': 27, 'text': 'Diamond pack'}, 'Text_YJ': left(70, 128, 'caption', px=20),
    'Image_DGT': {'at': [190, 128], 'size': [120, 30], 'picture': 'struck.png'}, 'Text_6': {'at': [60, 15], 'style': 'value', 'px': 23, 'color': [169, 180, 208], 'text': '250'},
    'Image_XS': {'at': [104, 214], **stretched('plate', 156, 70)}, 'Text_XS': {'at': [78, 50], 'style': 'label', 'px': 20, 'color': [255, 224, 146]}, 'Text_XS_0': {'at': [40, 22], 'style': 'label', 'px': 20, 'text': '3'}, 'Text_XS_0_0': {'at': [94, 22], 'style': 'label', 'px': 20},
    'Image_XG': {'at': [262, 214], **stretched('plate', 132, 70)}, 'Text_XG': {'at': [66, 50], 'style': 'label', 'px': 20, 'color': [255, 224, 146]}, 'Text_XG_0': {'at': [66, 22], 'style': 'label', 'px': 20, 'text': '0/3'},
}
page('Mall_Middle1.csb', {**OFFER, 'Image_ZS': {'at': [175, 420], 'size': [210, 256], 'picture': 'lotteryshop_diamond_item.png'}, 'Text_SL': {'at': [268, 296], 'style': 'large value', 'text': 'x1'}}, order=['btn_GM'],
     under={'Panel_1': GROUND}, over={'btn_GM': [picture('icon_diamond', 76, 50, 46)]}, length=60)
page('Mall_Middle2.csb', {**OFFER, 'Image_LB': {'at': [175, 448], 'size': [190, 190], 'picture': 'icon_tiantibaoxiang05.png'}, 'Text_SL': {'at': [175, 304], 'size': [290, 96], 'style': 'sentence', 'px': 22, 'text': 'Gold pack 2, souls 200, gold 1000'}}, order=['btn_GM'],
     under={'Panel_1': GROUND}, over={'btn_GM': [picture('icon_diamond', 76, 50, 46)]}, length=60)

show()
