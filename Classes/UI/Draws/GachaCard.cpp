// The panels of the card-pack screen: on the left, the packs that the player owns and can buy, and on the
// right, a circle. When the player drags a pack into the circle, `PackDrag.cpp` opens it.

#include "UI/Draws/GachaCard.h"

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Platform/DataAnalysis.h"
#include "SceneManager.h"
#include "UI/NoviceGuide/FunctionGuide.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Text.h"

namespace {

constexpr float screenWidth = 1334;

}  // namespace

void continueDrawGuide() {
    const bool isRunning = CGameData::getInstance()->guideFlagName == "gacha" || isGuideUnfinished("gacha");
    if (isRunning) MaskLayer::getInstance()->MaskCallbackTarget();
}

GachaCard* GachaCard::create() {
    return make<GachaCard>();
}

bool GachaCard::init() {
    if (!Layer::init()) return false;
    Node* root = addLayout(this, "chouka.csb");
    addRight(markedPosition(root, "ProjectNode_2"));
    addLeft(markedPosition(root, "ProjectNode_1"));
    addTop(markedPosition(root, "ProjectNode_3"));
    showPacks();
    setlisten();

    auto* center = NotificationCenter::getInstance();
    center->addObserver(this, &GachaCard::Getcards, "UpdataDrawCards");
    center->addObserver(this, &GachaCard::updataMoneyAndItem, "UpdataDrawCardsitems");
    center->addObserver(this, &GachaCard::removeEffectBack, "removeeffectofgacha");
    center->addObserver(this, &GachaCard::refused, "cmd_connecterrornotback");
    return true;
}

void GachaCard::AcceptGuider(FunctionGuide* guider) {
    if (guider) guider->Init(this);
}

int GachaCard::owned(Kind kind) const {
    const AllItems& items = CGameData::getInstance()->allItems;
    return kind == Coin ? items.gachaCoinItem : items.gachaDiamondItem;
}

// --- The panels

void GachaCard::addRight(Vec2 place) {
    Node* panel = addMovingLayout(this, "ChouKa_Right.csb");
    rightShow(panel, {screenWidth, place.y}, place);
    circlePlace = place + markedPosition(panel, "ProjectNode_1");
    addCircle(panel);
}

void GachaCard::addLeft(Vec2 place) {
    const auto* game = CGameData::getInstance();
    Node* panel = addLayout(this, "ChouKa_Left.csb");
    leftShow(panel, place - Vec2(screenWidth / 2, 0), place);
    setText(panel, "Text_JBC", std::to_string(game->gachaCoin));
    setText(panel, "Text_ZSC", std::to_string(game->gachaDiamond));
    for (const auto& [name, kind] : {std::pair{"btn_JBC", Coin}, {"btn_ZSC", Diamond}}) {
        Widget* button = bindQuietClick(panel, name, [this, kind](Ref*) { buy(kind); });
        const bool mustOpenPackFirst = isGuideUnfinished("gacha");
        if (button && mustOpenPackFirst) button->setTouchEnabled(false);
    }
    const auto at = [&](const char* marker) { return place + markedPosition(panel, marker); };
    addPack(Coin, at("ProjectNode_8"), at("ProjectNode_10"));
    addPack(Diamond, at("ProjectNode_9"), at("ProjectNode_5"));
}

// Adds two pictures of a pack at the same place. The player drags the upper one; the lower one stays.
void GachaCard::addPack(Kind kind, Vec2 home, Vec2 countPlace) {
    constexpr int countZ = 100;
    constexpr float panelsSlideInSeconds = 0.25f;
    Pack& pack = packs[kind];
    pack.kind = kind;
    pack.home = home;
    auto addPicture = [&] {
        Node* picture = addLayout(this, "ChaBao.csb");
        picture->setPosition(home);
        if (kind == Diamond) setPicture(picture, "Image_KB", "lotteryshop_diamond_item.png");
        return picture;
    };
    pack.lower = addPicture();
    pack.upper = addPicture();
    pack.count = addLayout(this, "YongYou.csb", countZ);
    pack.count->setPosition(countPlace);
    setText(pack.count, "Text_YY", textOf("key500"));  // "Owned:"
    for (Node* part : {pack.upper.get(), pack.count.get()}) {
        part->setVisible(false);
        part->runAction(sequence(wait(panelsSlideInSeconds), show()));
    }
}

void GachaCard::addTop(Vec2 place) {
    Node* bar = addLayout(this, "ChouKa_Up.csb");
    dropTopBar(bar, place);
    setMoneyText(find<Text>(bar, "Text_QIAN"));
    setDiamondText(find<Text>(bar, "Text_ZUAN"));
    bindQuietClick(bar, "btn_skillFH", [this](Ref*) { leave(); });
    for (const auto& [name, tab] : {std::pair{"btn_QIAN", ShopTab::Gold}, {"btn_ZUAN", ShopTab::Diamonds}}) {
        bindQuietClick(bar, name, [this, tab](Ref*) {
            if (!isLocked()) openShop(tab);  // leaving now would skip the cards that are being drawn
        });
    }
}

// The server has sold the player a pack.
void GachaCard::updataMoneyAndItem(Ref*) {
    CreateTIPLayer(textOf("key531"));  // "It is yours!"
    showPacks();
}

// Shows how many packs of each kind the player has.
void GachaCard::showPacks() {
    constexpr int opacityWithoutPacks = 90;
    for (Pack& pack : packs) {
        const int count = owned(pack.kind);
        const bool hasAny = count > 0;
        setText(pack.count, "Text_YY_0", std::to_string(count));
        for (Node* layout : {pack.upper.get(), pack.lower.get()}) {
            if (Node* picture = find(layout, "Image_KB"))
                picture->setOpacity(hasAny ? 255 : opacityWithoutPacks);
        }
        enableBuyHint(pack, !hasAny);
    }
}

// Shows or removes the light that invites the player to buy a pack.
void GachaCard::enableBuyHint(Pack& pack, bool isOn) {
    if (isOn && !pack.buyHint) {
        const Vec2 place = pack.home + Vec2(115, 85);
        pack.buyHint = playSpine("interface_zskb_1", this, {.place = place, .scale = 1.15f, .loops = true});
    }
    if (!isOn && pack.buyHint) pack.buyHint->removeFromParent();
}

// --- Buying and leaving

void GachaCard::buy(Kind kind) {
    if (isLocked()) return;
    playClick();
    if (kind == Coin) {
        buyForGold();
    } else {
        buyForDiamonds();
    }
}

void GachaCard::buyForGold() {
    const auto* game = CGameData::getInstance();
    const int gold = game->myMaster->coin;
    if (gold < game->gachaCoin)
        return CreateTIPLayer(format(textOf("key501"), gold));  // "You have %d gold. This costs more."
    RequestData::getInstance()->send_DrawCardsBag("coin");
}

void GachaCard::buyForDiamonds() {
    const auto* game = CGameData::getInstance();
    if (game->myMaster->diamond < game->gachaDiamond)
        return CreateTIPLayer(textOf("key502"));  // "You need more diamonds."
    DataAnalysis::getInstance()->ConsumeItem("diamond", /*count=*/1, game->gachaDiamond);
    RequestData::getInstance()->send_DrawCardsBag("diamond");
}

// The player cannot leave while the screen is locked, nor while a pack is being dragged or flies back.
void GachaCard::leave() {
    if (phase != Phase::Idle) return;
    phase = Phase::Leaving;
    playClick();
    for (const Pack& pack : packs) {
        for (Node* part : {pack.upper.get(), pack.count.get()}) {
            part->stopAllActions();
            part->setVisible(false);
        }
    }
    exitLayer({this, &GachaCard::exitCb});
}

void GachaCard::exitCb(Ref*) {
    continueDrawGuide();
    SceneManager::getInctanse()->RunScece(Stage::Hub);
}
