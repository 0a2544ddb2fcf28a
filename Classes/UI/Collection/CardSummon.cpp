// The button at the bottom of a card's pop-up. Depending on the mode, it summons the card, buys it for
// tokens, or moves it into a team or out of it.

#include <optional>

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

constexpr Color3B tooExpensive{255, 53, 53};
constexpr Vec2 boxPlace{668, 375};

// Returns how many tokens of the kind in the price the player has, if this is known. The picture identifies
// the tokens of the city war; all others belong to the current city.
std::optional<int> ownedTokens(const itemMap& price) {
    auto* game = CGameData::getInstance();
    const bool areOfCityWar = price.name.find("chengzhandaibi") != price.name.npos;
    if (areOfCityWar) {
        if (game->cityWarInfo) return game->cityWarInfo->invadeJeton;
    } else if (const CurentCityData* city = game->getTargetIndexCurentCityData(game->currentCityId)) {
        return city->jeton;
    }
    return {};
}

// Shows the price that `TokenShop` has stored in `buyingItem`: how many tokens, and their picture. The price
// is red if the player has too few.
void showPrice(Node* bottom) {
    const itemMap& price = CGameData::getInstance()->buyingItem;
    setPicture(bottom, "Image_CDTB", price.name);
    Node* priceText = setText(bottom, "Text_CDTB", std::to_string(price.count));
    const std::optional<int> owned = ownedTokens(price);
    if (priceText && owned && *owned < price.count) priceText->setColor(tooExpensive);
}

}  // namespace

void Cardmoreinfolayer::addBottom(Node* root) {
    auto addPart = [root](const char* file) {
        Node* part = addLayout(root, file);
        moveToMarker(part, root, "FileNode_shangzhen");
        return part;
    };
    switch (mode) {
        case ToSummon: {
            Node* bottom = addPart("zhaohuan.csb");
            bindClick(bottom, "btn_XZ", {this, &Cardmoreinfolayer::cancallOk});
            const bool hasPrice = priceOf(card, CGameData::getInstance()->summonCoe).has_value();
            setShown(bottom, "btn_XZ", hasPrice);
            break;
        }
        case OfPicker:
            bindClick(addPart("shangzhen.csb"), "btn_SZ", {this, &Cardmoreinfolayer::UpOrDownArmflagteam});
            break;
        case OfTeam:
            bindClick(addPart("xiazhen.csb"), "btn_XZ", {this, &Cardmoreinfolayer::UpOrDownArmflagteam});
            break;
        case OfShop: {
            Node* bottom = addPart("CZduihuan.csb");
            bindClick(bottom, "btn_XZ", {this, &Cardmoreinfolayer::exchange});
            showPrice(bottom);
            break;
        }
        case OfEvent: {  // the layout of the shop, without the parts for buying
            Node* bottom = addPart("CZduihuan.csb");
            for (const char* part : {"btn_XZ", "Image_CDTB", "Text_CDTB"}) hide(bottom, part);
            break;
        }
        default: break;  // the player can only look at the card
    }
}

std::optional<int> Cardmoreinfolayer::priceOf(const CardSprite* card, const std::vector<int>& byQuality) {
    if (!card) return {};
    constexpr int noQuality = -1, highestQuality = 4;
    // Cards without a quality cost as much as cards of the highest quality.
    const int quality = card->quality == noQuality ? highestQuality : card->quality;
    if (quality < 0 || quality >= std::ssize(byQuality)) return {};
    const int price = byQuality[quality];
    return price < 0 ? std::nullopt : std::optional(price);
}

// --- Summoning

// Asks the player whether to summon the card.
void Cardmoreinfolayer::cancallOk(Ref*) {
    const auto price = priceOf(card, CGameData::getInstance()->summonCoe);
    if (summonBox || !price) return;
    Node* box = addLayout(this, "zhaohuanshi.csb");
    box->setPosition(boxPlace);
    summonBox = box;
    setText(box, "Text_NR", format(textOf("key554"), card->name));  // "Summon %s?"
    setText(box, "Text_XH", textOf("key555"));                      // "Cost:"
    setText(box, "Text_JB", textOf("key556"));                      // "Gold"
    setText(box, "Text_QX", textOf("key557"));                      // "Cancel"
    setText(box, "Text_QD", textOf("key558"));                      // "Summon"
    Node* cost = setText(box, "Text_JBS", std::to_string(*price));
    if (cost && CGameData::getInstance()->myMaster->coin < *price) cost->setColor(tooExpensive);
    bindClick(box, "btn_QX", [this](Ref*) {
        if (summonBox) summonBox->removeFromParent();
    });
    bindClick(box, "btn_QD", {this, &Cardmoreinfolayer::confirmSummon});
    swallowTouches(box);
}

void Cardmoreinfolayer::confirmSummon(Ref*) {
    auto* game = CGameData::getInstance();
    const int coins = game->myMaster->coin;
    if (coins < priceOf(card, game->summonCoe).value_or(0))
        return CreateTIPLayer(format(textOf("key545"), coins));  // "You have %d gold. This card costs more."
    RequestData::getInstance()->send_callCard(card->id);
}

// The server has summoned the card. `GetNewCardLayer` shows it and then closes this pop-up by posting
// "removecardmore".
void Cardmoreinfolayer::callCardBack(Ref*) {
    playSound("common_card_creat.mp3");
    addChild(GetNewCardLayer::create({{cardIdOf(cardNumber), 1, "card"}}, GetNewCardLayer::Summoned));
    callback(nullptr);  // makes the handbook redraw its cards
}

// --- Buying a card for tokens

// Closes the pop-up and asks `TokenShop` to buy the card.
void Cardmoreinfolayer::exchange(Ref*) {
    removeFromParent();
    post("CityReputationShopBuyCard");
}

// --- Teams

// Passes this pop-up to the callback of the screen that opened it. The screen then adds the card to its team
// or removes it.
void Cardmoreinfolayer::UpOrDownArmflagteam(Ref*) {
    const RefPtr<Cardmoreinfolayer> held = this;  // the callback removes this pop-up
    if (mode == OfPicker && isGuideEnabled("conquer")) continueGuide("conquer");
    if (mode == OfPicker) lastActionTag = JoinTeam;
    if (mode == OfTeam) UICallbackTarget();  // slides the panels of the team screen in again
    callback(this);
}
