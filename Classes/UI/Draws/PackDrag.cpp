// How the player opens a card pack: they drag it into the circle on the card-pack screen, the server draws
// the cards, the pack opens, and `showCardslayer` shows the cards. When the player has taken them, the screen
// is as before.

#include <algorithm>
#include <ranges>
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

constexpr Vec2 circleCentre{215, 415}, packInCircle{445, 365};  // in the right panel

ActionInterval* wobble() {
    auto* once = sequence(turnTo(0.06f, 10), turnTo(0.06f, -10), turnTo(0.06f, 0));
    return forever(sequence(repeat(once, 2), wait(1)));
}

}  // namespace

Spine* GachaCard::effectShow(Effect kind) {
    struct Look {
        Effect effect;
        const char* spine;
        Vec2 place;
        bool loops = true;
    };
    constexpr Look looks[] = {
        {.effect = Mist, .spine = "interface_effectdragyun1", .place = packInCircle},
        {.effect = MoreMist, .spine = "interface_effectdragyun2", .place = {450, 365}},
        {.effect = Circle, .spine = "interface_effectdroveguangquan", .place = circleCentre},
        {.effect = Opens, .spine = "interface_cardpackethighlight", .place = {450, 335}, .loops = false},
        {.effect = Works, .spine = "interface_effectdrove", .place = circleCentre},
    };
    static_assert(std::size(looks) == Works + 1);  // one for each effect
    const Look& look = *std::ranges::find(looks, kind, &Look::effect);
    removeEffects({kind});
    Node* parent = kind == Circle ? find(rightPanel.get(), "Node_yuan") : rightPanel.get();
    effects[kind] = playSpine(look.spine, parent, {.place = look.place, .loops = look.loops});
    return effects[kind];
}

// Removes the pack in the circle and its effects. The glowing circle itself stays.
void GachaCard::clearCircle() {
    removeEffects({Mist, MoreMist, Opens, Works});
    if (openingPack) openingPack->removeFromParent();
}

void GachaCard::removeEffects(std::initializer_list<Effect> kinds) {
    for (const Effect kind : kinds) {
        if (effects[kind]) effects[kind]->removeFromParent();
    }
}

void GachaCard::showMist(Effect mist, float delaySeconds) {
    Spine* spine = effectShow(mist);
    if (!spine) return;
    spine->setOpacity(0);
    spine->runAction(sequence(wait(delaySeconds), fadeIn(0.3f)));
}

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
    showMist(Mist, 0);
    showMist(MoreMist, 0.6f);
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
    effectShow(Works);
    Sprite* pack =
        Sprite::create(kind == Coin ? "lotteryshop_coin_item.png" : "lotteryshop_diamond_item.png");
    pack->setPosition(packInCircle);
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
        removeEffects({MoreMist, Works});  // the others remain until the player has taken the cards
        auto* cards = showCardslayer::create();
        cards->ADDUITarget({this, &GachaCard::revealClosed});
        constexpr int revealZ = 101;
        addChild(cards, revealZ);
    };
    runAction(sequence(wait(1), call(openPack), wait(0.1f), call(reveal)));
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
