/*
 * Shows a card's picture with its name and text in a layer that takes the touches itself until the
 * button removes it. The picture needs only the card number, so it is set even when no card data
 * is found.
 */
#include "UI/Collection/watchmoreleyer.h"

#include "CoreFight/Cards/CardBase.h"
#include "Parse/CGameData.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/ui/Text.h"

namespace {

constexpr float nameWidth = 250, nameFontSize = 36, smallNameFontSize = 25;

}  // namespace

watchmoreleyer* watchmoreleyer::create(int cardNumber) {
    return make<watchmoreleyer>(cardNumber);
}

bool watchmoreleyer::init(int cardNumber) {
    if (!Layer::init()) return false;
    Node* layout = addLayout(this, "datu.csb");
    setPicture(layout, "Image_YHBG", format("%d_card_img.jpg", cardNumber));
    if (const CardBase* card = CGameData::getInstance()->getTargetIndexCardBase(cardIdOf(cardNumber))) {
        const std::string indent = "       ";
        setText(layout, "Text_JJ", card->name);
        setText(layout, "Text_NR", indent + card->description);
        auto* name = find<Text>(layout, "Text_JJ");
        // The name is measured at size 36, and one wider than 250 is set at size 25 instead.
        if (name && Label::measure(card->name, Label::defaultFont, nameFontSize).width > nameWidth) {
            name->setFontSize(smallNameFontSize);
        }
    }
    bindClick(layout, "btn_FH", {this, &watchmoreleyer::menuCallBack});
    swallowTouches(this);
    return true;
}

void watchmoreleyer::menuCallBack(Ref*) {
    removeFromParent();
}
