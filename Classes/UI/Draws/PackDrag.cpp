// How the player opens a card pack: they drag it into the circle on the card-pack screen, the server draws
// the cards, the pack opens, and `showCardslayer` shows the cards. When the player has taken them, the screen
// is as before.

#include <ranges>
#include <utility>

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "UI/Draws/GachaCard.h"
#include "UI/Draws/showCardslayer.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/NoviceGuide/ScreenGuides.h"
#include "UI/ScreenTools.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Touch.h"

Size GachaCard::sizeOf(const Pack& pack) {
    Node* picture = find(pack.upper.get(), "Image_KB");
    return picture ? picture->getContentSize() : Size();
}

// --- Dragging

void GachaCard::setlisten() {
    auto* touches = swallowTouches(this);
    touches->onTouchBegan = [this](Touch* touch, Event*) {
        touchBegan(touch);
        return true;  // the screens below must not receive any touch
    };
    touches->onTouchMoved = [this](Touch* touch, Event*) {
        constexpr Vec2 fromFingerToPack{-120, -140};
        if (touch == drag.touch) drag.pack->upper->setPosition(touch->getLocation() + fromFingerToPack);
    };
    touches->onTouchEnded = [this](Touch* touch, Event*) {
        if (touch == drag.touch) touchEnded(touch->getLocation());
    };
    touches->onTouchCancelled = [this](Touch* touch, Event*) {
        if (touch == drag.touch) flyBack(endDrag());
    };
}

// Returns the pack that the player can drag from here, or null.
GachaCard::Pack* GachaCard::packAt(Vec2 place) {
    for (Pack& pack : packs | std::views::reverse) {  // the last pack is in front
        const Rect area(pack.upper->getPosition(), sizeOf(pack));
        if (pack.upper->isVisible() && owned(pack.kind) > 0 && area.contains(place)) return &pack;
    }
    return nullptr;
}

void GachaCard::touchBegan(Touch* touch) {
    constexpr int draggedZ = 1000;
    if (phase != Phase::Idle) return;
    Pack* pack = packAt(touch->getLocation());
    if (!pack) return;
    phase = Phase::Dragging;
    drag = {.touch = touch, .pack = pack};
    // The player may drag the pack while the guide is still explaining it.
    if (MaskLayer::getInstance()->guideStep == NewBieGachaCard::dragsThePack) continueGuide("gacha");
    playSound("common_card_draw.mp3");
    showMist();
    pack->upper->setLocalZOrder(draggedZ);
    pack->upper->setRotation(-15);
    pack->upper->setScale(1.25f);
}

const GachaCard::Pack& GachaCard::endDrag() {
    return *std::exchange(drag, {}).pack;
}

void GachaCard::touchEnded(Vec2 place) {
    constexpr float tolerance = 20;
    const Pack& pack = endDrag();
    const Size size = sizeOf(pack);
    const Rect dropArea(
        circlePlace - Vec2(tolerance, tolerance),  // the lower left corner of a pack in the circle
        {size.width + 2 * tolerance, size.height + 2 * tolerance});
    if (dropArea.contains(place)) {
        dropIntoCircle(pack);
    } else {
        flyBack(pack);
    }
}

void GachaCard::flyBack(const Pack& pack) {
    phase = Phase::FlyingBack;
    constexpr float flightSeconds = 0.2f, mistSeconds = 0.1f;  // the mist stays a little longer
    auto land = [&pack] { putBack(pack); };
    auto finish = [this] {
        clearCircle();
        phase = Phase::Idle;
    };
    pack.upper->runAction(
        sequence(moveTo(flightSeconds, pack.home), call(land), wait(mistSeconds), call(finish)));
}

// Puts the upper picture of a pack back onto the lower one.
void GachaCard::putBack(const Pack& pack) {
    pack.upper->setLocalZOrder(0);
    pack.upper->setRotation(0);
    pack.upper->setScale(1);
    pack.upper->setPosition(pack.home);
}

// --- Opening

void GachaCard::dropIntoCircle(const Pack& pack) {
    phase = Phase::Opening;
    playSound("common_card_place.mp3");
    pack.upper->setPosition(circlePlace - Vec2(0, 10));
    callAfter(0.2f, [this, &pack] {
        putBack(pack);
        open(pack.kind);
    });
}

void GachaCard::open(Kind kind) {
    continueGuide("gacha");  // the player has done what the guide asked for
    showPack(kind == Coin ? "lotteryshop_coin_item.png" : "lotteryshop_diamond_item.png");
    RequestData::getInstance()->send_DrawCards(kind == Coin ? "coin" : "diamond");
}

// The server has drawn the cards. The pack opens, and `showCardslayer` shows them.
void GachaCard::Getcards(Ref*) {
    playSound("common_card_appear.mp3");
    showPacks();
    auto reveal = [this] {
        removePack();
        auto* cards = showCardslayer::create();
        cards->ADDUITarget({this, &GachaCard::revealClosed});
        constexpr int revealZ = 101;
        addChild(cards, revealZ);
    };
    runAction(sequence(wait(1), call([this] { openPack(); }), wait(0.1f), call(reveal)));
}

// Runs when the player has taken the cards. `showCardslayer` closes a second later and then calls
// `revealClosed`.
void GachaCard::removeEffectBack(Ref*) {
    callAfter(0.3f, [this] { clearCircle(); });
}

void GachaCard::revealClosed(Ref*) {
    phase = Phase::Idle;
}

// Unlocks the screen if the server has refused to draw cards, so that the player can try again or leave.
void GachaCard::refused(Ref*) {
    if (!isLocked()) return;
    clearCircle();
    phase = Phase::Idle;
    if (!isGuideUnfinished("gacha")) return;
    MaskLayer::getInstance()->guideStep = NewBieGachaCard::dragsThePack;  // shows this step again
    continueGuide("gacha");
}
