// The offer after an arena run: the player can buy the cards that they borrowed for the run.

#include "UI/Awards/RecommendCard.h"

#include <algorithm>

#include "CoreFight/Cards/CardData.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "Tools/ParseEncryption.h"
#include "UI/CardFace.h"
#include "UI/HelpUILayer/TIPLayer.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/ui/Button.h"
#include "engine/ui/Widget.h"

namespace {

// Returns a reference to the list in the game state, not a copy, so each call sees the current
// cards.
const std::vector<std::string>& borrowedCards() {
    return CGameData::getInstance()->arenaSelectedCards;
}

// Runs after a purchase and also when the player closes the offer without buying.
void endOffer() {
    constexpr int noOffer = 0;
    CGameData::getInstance()->recommendCardPrice = noOffer;
}

}  // namespace

RecommendCard* RecommendCard::create() {
    return make<RecommendCard>();
}

bool RecommendCard::init() {
    if (!Layer::init()) return false;
    swallowTouches(this);
    // Has to come before `addKapai`, which shows the card faces.
    ParseEncryption::getInstance()->ParseIMG("fightRES1");  // loads the pictures of the cards
    const auto* game = CGameData::getInstance();
    layout = addLayout(this, "tuijian.csb");
    setText(layout, "Text_DGT", textOf("key826"));  // "Special offer"
    setText(layout, "Text_JS", textOf("key518"));   // "Keep for ever"
    setText(layout, "Text_YS", std::to_string(game->recommendCardPrice));
    buyButton = bindClick(layout, "btn_GM", [this](Ref*) { askToBuy(); });
    bindClick(layout, "bnt_FH", [this](Ref*) { leave(); });
    bindClick(layout, "btn_HJ", {static_cast<UIBaseLayer*>(this), &UIBaseLayer::GoToStore});
    addKapai();
    showOwned();
    NotificationCenter::getInstance()->addObserver(this, &RecommendCard::hasOKBuy, "oftergetdiscount");
    return true;
}

// Limits the loops to indexes that exist in both lists: three borrowed cards give 3, six would
// give 4, the number of badge slots.
size_t RecommendCard::cardCount() const {
    return std::min(badges.size(), borrowedCards().size());
}

// The layout counts its places from 1, so card 0 belongs in "ProjectNode_1" and card 3 in
// "ProjectNode_4".
Node* RecommendCard::cardPlace(size_t card) const {
    return find(layout.get(), format("ProjectNode_%d", card + 1));
}

void RecommendCard::addKapai() {
    for (size_t i = 0; i < cardCount(); ++i) {
        Node* face = addLayout(cardPlace(i), "kapai_0.csb");
        CardFace::of(borrowedCards()[i]).show(find(face, "Panel_1"));
        CardFace::hideCopies(face);
    }
}

// Runs when the screen opens and again after the purchase. It only adds badges, and skips a slot
// that already has one, so the second run does not stack another on top.
void RecommendCard::showOwned() {
    Master* player = CGameData::getInstance()->myMaster;
    setText(layout, "Text_Z", std::to_string(player->diamond));
    for (size_t i = 0; i < cardCount(); ++i) {
        const CardData* own = player->getMyTargetIndexCardBase(borrowedCards()[i]);
        // A card can have a record with a count of 0, so finding the record is not enough.
        const bool isOwned = own && own->num > 0;
        if (isOwned && !badges[i]) badges[i] = createOwnedBadge(cardPlace(i));
    }
}

Node* RecommendCard::createOwnedBadge(Node* place) {
    Node* badge = addLayout(place, "JLKP.csb");
    badge->setPosition(5, 10);
    setText(badge, "Text_SM", textOf("key781"));   // "This hero"
    setText(badge, "Text_SM1", textOf("key782"));  // "fights for you"
    setText(badge, "Text_YYY", textOf("key783"));  // "Owned"
    return badge;
}

void RecommendCard::askToBuy() {
    const auto* game = CGameData::getInstance();
    // A player with exactly the price can buy: 300 diamonds pass for a price of 300.
    if (game->myMaster->diamond < game->recommendCardPrice)
        return CreateTIPLayer(translated("钻石不足!"));     // "You need more diamonds."
    const std::string question = translated("确定购买？");  // in English: "Keep for ever?"
    CreateTIPLayer(question, {this, &RecommendCard::backTip}, TIPLayer::CancelAndOk, nullptr);
}

// Runs when the player has confirmed the purchase.
void RecommendCard::backTip(Ref*) {
    // Only sends the request. Price, badges and button stay as they are until "oftergetdiscount"
    // arrives and runs `hasOKBuy`.
    RequestData::getInstance()->send_ArenaGetDiscountCards();
}

void RecommendCard::hasOKBuy(Ref*) {
    endOffer();
    // Reads diamonds and cards afresh, so the game state must already contain the result of the
    // purchase.
    showOwned();
    if (buyButton) {
        // The price is 0 by now, so `askToBuy` would let another tap through to the question.
        buyButton->setTouchEnabled(false);
        buyButton->setBright(false);
    }
    setText(layout, "bnt_FH", textOf("key503"));  // the button that closes the offer now says "OK"
    CreateTIPLayer(translated("购买成功!"));      // "They are yours!"
}

void RecommendCard::leave() {
    endOffer();
    auto* scenes = SceneManager::getInctanse();
    // `m_lastStage` is the screen that is open now.
    const bool isAboveHub = scenes->m_lastStage == Stage::Hub;
    // Above the hub, removing this layer is enough. It may destroy the object, so no member may be
    // used afterwards.
    if (isAboveHub) return removeFromParent();
    scenes->RunScece(Stage::Hub);
}
