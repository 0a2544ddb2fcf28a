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

constexpr size_t cardPlaces = 4;
constexpr const char* badgeFile = "JLKP.csb";
constexpr Vec2 badgePlace{5, 10};

}  // namespace

RecommendCard* RecommendCard::create() {
    return make<RecommendCard>();
}

bool RecommendCard::init() {
    if (!Layer::init()) return false;
    swallowTouches(this);
    ParseEncryption::getInstance()->ParseIMG("fightRES1", false, false);
    const auto* game = CGameData::getInstance();
    layout = addLayout(this, "tuijian.csb");
    setText(layout, "Text_DGT", textOf("key826"));
    setText(layout, "Text_JS", textOf("key518"));
    setText(layout, "Text_YS", std::to_string(game->recommendCardPrice));
    buyButton = bindClick(layout, "btn_GM", [this](Ref*) { ask(); });
    bindClick(layout, "bnt_FH", [this](Ref*) { leave(); });
    bindClick(layout, "btn_HJ", {static_cast<UIBaseLayer*>(this), &UIBaseLayer::GoToStore});
    addKapai();
    showOwned();
    NotificationCenter::getInstance()->addObserver(this, &RecommendCard::hasOKBuy, "oftergetdiscount");
    return true;
}

void RecommendCard::addKapai() {
    const auto& ids = CGameData::getInstance()->arenaSelectedCards;
    for (size_t i = 0; i < std::min(cardPlaces, ids.size()); ++i) {
        Node* place = find(layout.get(), format("ProjectNode_%d", i + 1));
        Node* face = addLayout(place, "kapai_0.csb");
        CardFace::of(ids[i]).show(find(face, "Panel_1"));
        for (const char* count : {"sp_NUM", "sp_NUM0", "Image_NUMBG"}) setShown(face, count, false);
    }
}

void RecommendCard::showOwned() {
    const auto* game = CGameData::getInstance();
    setText(layout, "Text_Z", std::to_string(game->myMaster->diamond));
    const auto& ids = game->arenaSelectedCards;
    for (size_t i = 0; i < std::min(cardPlaces, ids.size()); ++i) {
        Node* place = find(layout.get(), format("ProjectNode_%d", i + 1));
        const CardData* own = game->myMaster->getMyTargetIndexCardBase(ids[i]);
        if (own && own->num > 0 && !findIfAny(place, badgeFile)) addOwnedBadge(place);
    }
}

void RecommendCard::addOwnedBadge(Node* place) {
    Node* badge = addLayout(place, badgeFile);
    badge->setPosition(badgePlace);
    for (const auto& [text, key] :
         {std::pair("Text_SM", "key781"), std::pair("Text_SM1", "key782"), std::pair("Text_YYY", "key783")}) {
        setText(badge, text, textOf(key));
    }
}

void RecommendCard::ask() {
    const auto* game = CGameData::getInstance();
    if (game->myMaster->diamond < game->recommendCardPrice) return CreateTIPLayer(translated("钻石不足!"));
    CreateTIPLayer(translated("确定购买？"), {this, &RecommendCard::backTip}, TIPLayer::CancelAndOk, nullptr);
}

void RecommendCard::backTip(Ref*) {
    RequestData::getInstance()->send_ArenaGetDiscountCards();
}

void RecommendCard::hasOKBuy(Ref*) {
    CGameData::getInstance()->recommendCardPrice = 0;
    showOwned();
    if (buyButton) {
        buyButton->setTouchEnabled(false);
        buyButton->setBright(false);
    }
    if (Button* closeButton = find<Button>(layout.get(), "bnt_FH"))
        closeButton->setTitleText(textOf("key503"));
    CreateTIPLayer(translated("购买成功!"));
}

void RecommendCard::leave() {
    CGameData::getInstance()->recommendCardPrice = 0;
    if (!SceneManager::getInctanse()->RunScece(Stage::Hub)) removeFromParent();
}
