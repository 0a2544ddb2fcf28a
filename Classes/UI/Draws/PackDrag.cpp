// Dragging a card pack into the circle, and opening it there.
#include <utility>

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "UI/Draws/GachaCard.h"
#include "UI/Draws/showCardslayer.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/NoviceGuide/ScreenGuides.h"
#include "UI/ScreenTools.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Touch.h"
#include "engine/skeleton/Spine.h"

namespace {

constexpr Vec2 fromFingerToPack{-120, -140}, openingPackPlace{445, 365};
constexpr float dropTolerance = 20;
constexpr int draggedZ = 1000, revealZ = 101;

ActionInterval* wobble() {
    auto* once = sequence(turnTo(0.06f, 10), turnTo(0.06f, -10), turnTo(0.06f, 0));
    return forever(sequence(repeat(once, 2), wait(1)));
}

}  // namespace

Spine* GachaCard::effectShow(Effect kind) {
    struct Look {
        const char* spine;
        Vec2 place;
        bool loops;
    };
    constexpr Look looks[] = {
        {"interface_effectdragyun1", {445, 365}, true},        // Mist
        {"interface_effectdragyun2", {450, 365}, true},        // MoreMist
        {"interface_effectdroveguangquan", {215, 415}, true},  // Circle
        {"interface_cardpackethighlight", {450, 335}, false},  // Opens
        {"interface_effectdrove", {215, 415}, true},           // Works
    };
    if (effects[kind]) effects[kind]->removeFromParent();
    Node* parent = kind == Circle ? find(rightPanel.get(), "Node_yuan") : rightPanel.get();
    effects[kind] =
        playSpine(looks[kind].spine, parent, {.place = looks[kind].place, .loops = looks[kind].loops});
    return effects[kind];
}

void GachaCard::clearCircle() {
    for (const Effect kind : {Mist, MoreMist, Opens, Works}) {
        if (effects[kind]) effects[kind]->removeFromParent();
    }
    if (openingPack) openingPack->removeFromParent();
}

Size GachaCard::sizeOfPack(Kind kind) const {
    Node* picture = find(packs[kind].upper.get(), "Image_KB");
    return picture ? picture->getContentSize() : Size();
}

// --- Dragging

void GachaCard::setlisten() {
    auto* touches = swallowTouches(this);
    touches->onTouchBegan = [this](Touch* touch, Event*) { return touchBegan(touch); };
    touches->onTouchMoved = [this](Touch* touch, Event*) {
        if (touch == dragTouch.get() && dragged != None)
            packs[dragged].upper->setPosition(touch->getLocation() + fromFingerToPack);
    };
    touches->onTouchEnded = [this](Touch* touch, Event*) {
        if (touch == dragTouch.get()) touchEnded(touch->getLocation());
    };
    touches->onTouchCancelled = [this](Touch* touch, Event*) {
        if (touch == dragTouch.get()) flyBack();
    };
}

// Returns the kind of the pack that the player can drag from here, or `None`.
GachaCard::Kind GachaCard::packAt(Vec2 place) const {
    for (const Kind kind : {Diamond, Coin}) {
        const Node* pack = packs[kind].upper;
        const Rect area(pack->getPosition(), sizeOfPack(kind));
        if (pack->isVisible() && owned(kind) > 0 && area.contains(place)) return kind;
    }
    return None;
}

bool GachaCard::touchBegan(Touch* touch) {
    if (!isTouchable || dragged != None) return true;
    dragged = packAt(touch->getLocation());
    if (dragged == None) return true;
    dragTouch = touch;
    // The player may drag the pack while the guide is still explaining it.
    if (MaskLayer::getInstance()->guideStep == NewBieGachaCard::dragsThePack) continueGuide("gacha");
    playSound("common_card_draw.mp3");
    for (const auto& [mist, delay] : {std::pair{Mist, 0.f}, {MoreMist, 0.6f}}) {
        Spine* spine = effectShow(mist);
        if (!spine) continue;
        spine->setOpacity(0);
        spine->runAction(sequence(wait(delay), fadeIn(0.3f)));
    }
    Node* pack = packs[dragged].upper;
    pack->setLocalZOrder(draggedZ);
    pack->setRotation(-15);
    pack->setScale(1.25f);
    return true;
}

void GachaCard::touchEnded(Vec2 place) {
    const Size size = sizeOfPack(dragged);
    const Rect dropArea(circlePlace - Vec2(dropTolerance, dropTolerance),
                        {size.width + 2 * dropTolerance, size.height + 2 * dropTolerance});
    if (dropArea.contains(place)) {
        dropIntoCircle();
    } else {
        flyBack();
    }
}

void GachaCard::flyBack() {
    dragTouch = nullptr;
    isTouchable = false;
    runAction(sequence(wait(0.2f), call([this] { putBack(); }), wait(0.1f), call([this] {
                           clearCircle();
                           isTouchable = true;
                       })));
    packs[dragged].upper->runAction(moveTo(0.2f, packs[dragged].home));
}

void GachaCard::putBack() {
    const Pack& pack = packs[dragged];
    dragged = None;
    pack.upper->stopAllActions();  // the pack may still be flying back
    pack.upper->setLocalZOrder(0);
    pack.upper->setRotation(0);
    pack.upper->setScale(1);
    pack.upper->setPosition(pack.home);
}

// --- Opening

void GachaCard::dropIntoCircle() {
    dragTouch = nullptr;
    isTouchable = false;
    isLocked = true;
    playSound("common_card_place.mp3");
    packs[dragged].upper->setPosition(circlePlace - Vec2(0, 10));
    runAction(sequence(wait(0.2f), call([this] {
                           const Kind kind = dragged;
                           putBack();
                           open(kind);
                       })));
}

void GachaCard::open(Kind kind) {
    continueGuide("gacha");
    effectShow(Works);
    Sprite* pack =
        Sprite::create(kind == Coin ? "lotteryshop_coin_item.png" : "lotteryshop_diamond_item.png");
    pack->setPosition(openingPackPlace);
    pack->runAction(wobble());
    rightPanel->addChild(pack);
    openingPack = pack;
    RequestData::getInstance()->send_DrawCards(kind == Coin ? "coin" : "diamond");
}

// The server has drawn the cards. The pack opens, and `showCardslayer` shows them.
void GachaCard::Getcards(Ref*) {
    playSound("common_card_appear.mp3");
    showPacks();
    auto openPack = [this] {
        effectShow(Opens);
        if (!openingPack) return;
        openingPack->stopAllActions();
        openingPack->setRotation(0);
    };
    auto reveal = [this] {
        if (openingPack) openingPack->removeFromParent();
        for (const Effect finished : {MoreMist, Works}) {
            if (effects[finished]) effects[finished]->removeFromParent();
        }
        auto* cards = showCardslayer::create();
        cards->ADDUITarget({this, &GachaCard::revealClosed});
        addChild(cards, revealZ);
    };
    runAction(sequence(wait(1), call(openPack), wait(0.1f), call(reveal)));
}

// `showCardslayer` sends this message when the player has taken the cards, and calls `revealClosed` when it
// has closed a second later.
void GachaCard::removeEffectBack(Ref*) {
    runAction(sequence(wait(0.3f), call([this] { clearCircle(); })));
}

void GachaCard::revealClosed(Ref*) {
    isLocked = false;
    isTouchable = true;
}

// Unlocks the screen if the server has refused to draw cards, so that the player can try again or leave.
void GachaCard::refused(Ref*) {
    if (!isLocked) return;
    clearCircle();
    revealClosed(nullptr);
    if (!isGuideUnfinished("gacha")) return;
    MaskLayer::getInstance()->guideStep = NewBieGachaCard::dragsThePack;  // shows this step again
    continueGuide("gacha");
}
