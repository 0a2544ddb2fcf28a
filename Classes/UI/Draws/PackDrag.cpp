// A pack under the finger: picked up, dropped into the circle, opened.
#include <utility>

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Tools/AudioManager.h"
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

constexpr Vec2 middle{0.5f, 0.5f}, underFinger{-120, -140}, inCircle{445, 365};
constexpr float tolerance = 20;
constexpr int heldZ = 1000, revealZ = 101;

void playSound(const char* file) {
    AudioManager::getInstance()->PlaySound(file, false);
}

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
    constexpr Look looks[] = {{"interface_effectdragyun1", {445, 365}, true},
                              {"interface_effectdragyun2", {450, 365}, true},
                              {"interface_effectdroveguangquan", {215, 415}, true},
                              {"interface_cardpackethighlight", {450, 335}, false},
                              {"interface_effectdrove", {215, 415}, true}};
    if (effects[kind] && kind != Circle) effects[kind]->removeFromParent();
    Spine* spine = CREATE_COMMON_SPINE(looks[kind].spine, rightPanel, false, middle);
    effects[kind] = spine;
    if (!spine) return nullptr;
    spine->setPosition(looks[kind].place);
    spine->setAnimation(0, "animation", looks[kind].loops);
    return spine;
}

void GachaCard::clearCircle() {
    for (const Effect kind : {Mist, MoreMist, Opens, Works}) {
        if (effects[kind]) effects[kind]->removeFromParent();
    }
    if (opening) opening->removeFromParent();
}

Size GachaCard::sizeOfPack(Kind kind) const {
    Node* picture = find(packs[kind].held.get(), "Image_KB");
    return picture ? picture->getContentSize() : Size();
}

// --- The finger

void GachaCard::setlisten() {
    auto* touches = swallowTouches(this);
    touches->onTouchBegan = [this](Touch* touch, Event*) { return touchBegan(touch); };
    touches->onTouchMoved = [this](Touch* touch, Event*) {
        if (touch == finger.get() && dragged != None)
            packs[dragged].held->setPosition(touch->getLocation() + underFinger);
    };
    touches->onTouchEnded = [this](Touch* touch, Event*) {
        if (touch == finger.get()) touchEnded(touch->getLocation());
    };
    touches->onTouchCancelled = [this](Touch* touch, Event*) {
        if (touch == finger.get()) letGo();
    };
}

bool GachaCard::touchBegan(Touch* touch) {
    if (!isTouchable || dragged != None) return true;
    for (const Kind kind : {Diamond, Coin}) {
        const Node* pack = packs[kind].held;
        const Rect area(pack->getPosition(), sizeOfPack(kind));
        if (!pack->isVisible() || owned(kind) <= 0 || !area.contains(touch->getLocation())) continue;
        dragged = kind;
        break;
    }
    if (dragged == None) return true;
    finger = touch;
    if (MaskLayer::getInstance()->guideStep == NewBieGachaCard::dragsThePack) tellGuide("gacha");
    playSound("common_card_draw.mp3");
    float delay = 0;
    for (const Effect mist : {Mist, MoreMist}) {
        Spine* spine = effectShow(mist);
        if (!spine) continue;
        spine->setOpacity(0);
        spine->runAction(sequence(wait(std::exchange(delay, 0.6f)), fadeIn(0.3f)));
    }
    Node* pack = packs[dragged].held;
    pack->setLocalZOrder(heldZ);
    pack->setRotation(-15);
    pack->setScale(1.25f);
    return true;
}

void GachaCard::touchEnded(Vec2 place) {
    const Size size = sizeOfPack(dragged);
    const Rect circle(target - Vec2(tolerance, tolerance),
                      {size.width + 2 * tolerance, size.height + 2 * tolerance});
    circle.contains(place) ? drop() : letGo();
}

// Beside the circle it goes back where it lay.
void GachaCard::letGo() {
    finger = nullptr;
    isTouchable = false;
    runAction(sequence(wait(0.2f), call([this] { putBack(); }), wait(0.1f), call([this] {
                           clearCircle();
                           isTouchable = true;
                       })));
    packs[dragged].held->runAction(moveTo(0.2f, packs[dragged].home));
}

void GachaCard::putBack() {
    const Pack& pack = packs[std::exchange(dragged, None)];
    pack.held->stopAllActions();  // it may still be on its way
    pack.held->setLocalZOrder(0);
    pack.held->setRotation(0);
    pack.held->setScale(1);
    pack.held->setPosition(pack.home);
}

// --- Opening

void GachaCard::drop() {
    finger = nullptr;
    isTouchable = false;
    isLocked = true;
    playSound("common_card_place.mp3");
    packs[dragged].held->setPosition(target - Vec2(0, 10));
    runAction(sequence(wait(0.2f), call([this] {
                           const Kind kind = dragged;
                           putBack();
                           open(kind);
                       })));
}

void GachaCard::open(Kind kind) {
    tellGuide("gacha");  // whichever pack he has taken
    effectShow(Works);
    Sprite* pack =
        Sprite::create(kind == Coin ? "lotteryshop_coin_item.png" : "lotteryshop_diamond_item.png");
    pack->setPosition(inCircle);
    pack->runAction(wobble());
    rightPanel->addChild(pack);
    opening = pack;
    RequestData::getInstance()->send_DrawCards(kind == Coin ? "coin" : "diamond");
}

void GachaCard::Getcards(Ref*) {
    playSound("common_card_appear.mp3");
    updataMoneyAndItem(nullptr);
    auto light = [this] {
        effectShow(Opens);
        if (!opening) return;
        opening->stopAllActions();
        opening->setRotation(0);
    };
    auto reveal = [this] {
        if (opening) opening->removeFromParent();
        for (const Effect over : {MoreMist, Works}) {
            if (effects[over]) effects[over]->removeFromParent();
        }
        auto* cards = showCardslayer::create();
        cards->ADDUITarget({this, &GachaCard::revealClosed});
        addChild(cards, revealZ);
    };
    runAction(sequence(wait(1), call(light), wait(0.1f), call(reveal)));
}

void GachaCard::removeEffectBack(Ref*) {
    runAction(sequence(wait(0.3f), call([this] { clearCircle(); })));
}

void GachaCard::revealClosed(Ref*) {
    isLocked = false;
    isTouchable = true;
}

// The server gave no cards: he may go, or try again.
void GachaCard::refused(Ref*) {
    if (!isLocked) return;
    clearCircle();
    revealClosed(nullptr);
    if (isGuideWaiting("gacha")) MaskLayer::getInstance()->guideStep = NewBieGachaCard::dragsThePack;
    tellGuide("gacha");
}
