// The button at the bottom of a card's pop-up. It summons or buys the card, or adds it to a team or removes
// it.
#include "CoreFight/Cards/CardSprite.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "UI/Collection/Cardmoreinfolayer.h"
#include "UI/Draws/GetNewCardLayer.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"

namespace {

constexpr const char* cityWarToken = "chengzhandaibi";  // in the name of its picture
constexpr Color3B tooExpensive{255, 53, 53};
constexpr Vec2 boxPlace{668, 375};

}  // namespace

void Cardmoreinfolayer::addBottom(Node* root) {
    const char* file = mode == ToSummon                    ? "zhaohuan.csb"
                       : mode == OfPicker                  ? "shangzhen.csb"
                       : mode == OfTeam                    ? "xiazhen.csb"
                       : mode == OfShop || mode == OfEvent ? "CZduihuan.csb"
                                                           : nullptr;
    if (!file) return;
    Node* bottom = addLayout(root, file);
    if (Node* place = find(root, "FileNode_shangzhen")) bottom->setPosition(place->getPosition());
    switch (mode) {
        case ToSummon:
            bindClick(bottom, "btn_XZ", {this, &Cardmoreinfolayer::cancallOk});
            setShown(bottom, "btn_XZ", priceOf(card, CGameData::getInstance()->summonCoe) >= 0);
            break;
        case OfPicker: bindClick(bottom, "btn_SZ", {this, &Cardmoreinfolayer::UpOrDownArmflagteam}); break;
        case OfTeam: bindClick(bottom, "btn_XZ", {this, &Cardmoreinfolayer::UpOrDownArmflagteam}); break;
        case OfShop:
            bindClick(bottom, "btn_XZ", {this, &Cardmoreinfolayer::exchange});
            showPrice(bottom);
            break;
        case OfEvent:  // the layout is that of the shop, but there is nothing to buy
            for (const char* part : {"btn_XZ", "Image_CDTB", "Text_CDTB"}) setShown(bottom, part, false);
            break;
        default: break;
    }
}

int Cardmoreinfolayer::priceOf(const CardSprite* card, const std::vector<int>& byQuality) {
    if (!card) return -1;
    constexpr int highestQuality = 4;  // cards without a quality cost the same
    const auto quality = static_cast<size_t>(card->quality == -1 ? highestQuality : card->quality);
    return quality < byQuality.size() ? byQuality[quality] : -1;
}

// --- Summoning

void Cardmoreinfolayer::cancallOk(Ref*) {
    if (summonBox) return;
    const int price = priceOf(card, CGameData::getInstance()->summonCoe);
    Node* box = addLayout(this, "zhaohuanshi.csb");
    box->setPosition(boxPlace);
    summonBox = box;
    setText(box, "Text_NR", format(textOf("key554"), card->name));
    for (auto [text, key] : {std::pair("Text_XH", "key555"), std::pair("Text_JB", "key556"),
                             std::pair("Text_QX", "key557"), std::pair("Text_QD", "key558")}) {
        setText(box, text, textOf(key));
    }
    Node* cost = setText(box, "Text_JBS", std::to_string(price));
    if (cost && CGameData::getInstance()->myMaster->coin < price) cost->setColor(tooExpensive);
    bindClick(box, "btn_QX", [this](Ref*) {
        if (summonBox) summonBox->removeFromParent();
    });
    bindClick(box, "btn_QD", {this, &Cardmoreinfolayer::confirmSummon});
    swallowTouches(box);
}

void Cardmoreinfolayer::confirmSummon(Ref*) {
    auto* game = CGameData::getInstance();
    const int coins = game->myMaster->coin;
    if (coins < priceOf(card, game->summonCoe)) return CreateTIPLayer(format(textOf("key545"), coins));
    RequestData::getInstance()->send_callCard(card->id);
}

// Shows the card that the player has summoned. After that, `GetNewCardLayer` closes this pop-up by posting
// "removecardmore".
void Cardmoreinfolayer::callCardBack(Ref*) {
    const RefPtr<Cardmoreinfolayer> held = this;
    playSound("common_card_creat.mp3");
    addChild(GetNewCardLayer::create({{cardIdOf(cardNumber), 1, "card"}}, GetNewCardLayer::Summoned));
    callback(nullptr);
}

// --- Buying a card for tokens

void Cardmoreinfolayer::showPrice(Node* bottom) {
    auto* game = CGameData::getInstance();
    const itemMap& goods = game->buyingItem;
    setPicture(bottom, "Image_CDTB", goods.name);
    Node* price = setText(bottom, "Text_CDTB", std::to_string(goods.count));
    int owned = goods.count;  // enough, unless the number of tokens is known
    if (goods.name.find(cityWarToken) != goods.name.npos) {
        if (game->cityWarInfo) owned = game->cityWarInfo->invadeJeton;
    } else if (const CurentCityData* city = game->getTargetIndexCurentCityData(game->currentCityId)) {
        owned = city->jeton;
    }
    if (price && owned < goods.count) price->setColor(tooExpensive);
}

void Cardmoreinfolayer::exchange(Ref*) {
    const RefPtr<Cardmoreinfolayer> held = this;
    removeFromParent();
    post("CityReputationShopBuyCard");
}

// --- Teams

// Calls back the screen that opened this pop-up, which adds the card to its team or removes it.
void Cardmoreinfolayer::UpOrDownArmflagteam(Ref*) {
    const RefPtr<Cardmoreinfolayer> held = this;  // the callback removes this pop-up
    if (mode == OfPicker) {
        if (isGuideRunning("conquer")) tellGuide("conquer");
        lastActionTag = joining;
    } else {
        UICallbackTarget();  // slides the panels of the team screen in again
    }
    callback(this);
}
