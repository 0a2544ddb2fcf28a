#include <array>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Effects/CardEffectcyManger.h"
#include "CoreFight/Effects/CardEffects.h"
#include "CoreFight/Effects/SkillEffectManager.h"
#include "Tools/AudioManager.h"
#include "Tools/SkyMoveBy.h"
#include "engine/base/NotificationCenter.h"
#include "engine/base/Random.h"
#include "engine/draw/Shatter.h"
#include "engine/scene/Actions.h"
#include "engine/ui/Layouts.h"

// Animations of cards that enter, leave or die. Each card has its own effect objects.

namespace {

constexpr int floatTag = 10086;

void playSound(const std::string& file) {
    AudioManager::getInstance()->PlaySound(file);
}

// Floating cards are a little larger. Returns how far each one moves upwards and outwards, so that the cards
// of a side do not overlap.
Vec2 floatOffset(const CardSprite* card) {
    static constexpr std::array<float, Army::slots> up{65, 43, 21, -1};
    const bool hasSlot = card->arrayID >= 0 && card->arrayID < Army::slots;
    if (!hasSlot) return {};
    return {card->isOnOwnSide() ? -5.f : 5.f, up[static_cast<size_t>(card->arrayID)]};
}

// The cards float while it is their side's turn.
struct MyTurnEffect : BaseMethod {
    void ADDSpecialEfficiency(CardSprite* card, Node*) override {
        playSound("battle_card_float.mp3");
        const Vec2 drift{Random::forEffects(0, 6), Random::forEffects(0, 6)};
        card->effectPosition = card->originPosition + floatOffset(card);
        // `card` runs this action itself, so it exists when `call` runs. `sendOut` also stops the card's
        // previous movement.
        auto* floating = sequence(fadeOut(0.01f), fadeIn(0.4f), scaleTo(0.2f, 1.1f),
                                  call([card] { sendOut(card, moveTo(0.5f, card->effectPosition)); }),
                                  wait(0.5f), forever(sequence(moveBy(1.5f, drift), moveBy(1.5f, -drift))));
        floating->setTag(floatTag);
        card->runAction(floating);
    }
    void RemoveEfficiency(CardSprite* card) override {
        card->stopActionByTag(floatTag);
        card->setOpacity(255);  // in case it is still fading in
        card->runAction(scaleTo(0.3f, 1));
        card->effectPosition = card->originPosition;
        sendOut(card, moveTo(0.3f, card->originPosition));
    }
};

// The card bursts. The battle continues after 2 seconds, when the pieces have almost faded.
struct CardDeadEffect : BaseMethod {
    void ADDSpecialEfficiency(CardSprite* card, Node* parent) override {
        CardEffectcyManger::getInstance()->RemoveSpecialEfficiency(EffectKind::MyTurn, card);
        if (!card->dead_sound.empty()) playSound(card->dead_sound + ".mp3");
        card->setVisible(false);
        if (parent) {
            ShatterSprite* pieces = ShatterSprite::create(card->picture + "_card_icon.jpg");
            parent->addChild(pieces, 10000);
            pieces->setPosition(card->originPosition);
            pieces->setOpacity(0);
            pieces->setScale(1.5f);
            if (!card->isOnOwnSide()) pieces->setScaleX(-1.5f);
            pieces->runAction(ShatterAction::create(2.5f));
            shatterSprite = pieces;
        }
        endLater(card, 2, EffectKind::Dead);
    }
    void RemoveEfficiency(CardSprite* card) override {
        removeNode(shatterSprite);
        MethodCallbackTarget(card);  // `PlayLayer::removeDeadCard`
        post("cmd_updateturn");      // a turn that has waited for the death can start now
    }
    WeakPtr<ShatterSprite> shatterSprite;
};

// The back of a card slides in and turns over. The cards slide one after the other, but turn together, so the
// last ones turn while they slide. Then they land one after the other.
struct CardFlipEffect : BaseMethod {
    void ADDSpecialEfficiency(CardSprite* card, Node* parent) override {
        playSound("battle_card_convert.mp3");
        const float outwards = card->isOnOwnSide() ? -1 : 1;
        const Vec2 slide(195 * outwards, 0), overshoot(5 * outwards, 0);
        const Vec2 place = card->originPosition + floatOffset(card);
        secondsInLine = static_cast<float>(card->arrayID) * 0.2f;
        card->setScale(1.1f);
        card->setVisible(false);
        card->setPosition(place);

        Node* back = Layouts::load("BTC_0.csb");
        back->setScale(1.1f);
        back->setPosition(place + slide);
        Sprite* blur = Sprite::create("pic_card1_blur.png");
        blur->setPosition(back->getContentSize().width, back->getContentSize().height);
        blur->setVisible(false);
        back->addChild(blur);
        (parent ? parent : card->getParent())->addChild(back, 1000);
        flipFrame = back;

        constexpr float curveLimit = 0.1f, curveFactor = 10;
        back->runAction(sequence(wait(secondsInLine),
                                 SkyMoveBy::create(0.15f, -slide, curveLimit, curveFactor),
                                 SkyMoveBy::create(0.19f, -overshoot, curveLimit, curveFactor)));
        auto* turn = repeat(sequence(scaleTo(0.065f, 0.4f, 1.1f), scaleTo(0.065f, 1.1f, 1.1f)), 3);
        back->runAction(sequence(wait(0.5f), call([blur] { blur->setVisible(true); }), turn, hide(),
                                 call([card = WeakPtr(card)] {
                                     if (!card) return;
                                     card->setVisible(true);
                                     endLater(card, 0.2f, EffectKind::Flip);
                                 })));
    }
    void RemoveEfficiency(CardSprite* card) override {
        removeNode(flipFrame);
        card->setVisible(true);  // in case the effect ends before the back has turned
        const float landsIn = secondsInLine > 0 ? secondsInLine + 0.05f : 0;
        card->runAction(sequence(wait(landsIn), scaleTo(0.15f, 0.8f), scaleTo(0.1f, 1)));
        sendOut(card, sequence(wait(landsIn), moveTo(0.15f, card->originPosition)));
        MethodCallbackTarget(card);
    }
    WeakPtr<Node> flipFrame;
    float secondsInLine = 0;
};

// A card gives up and walks off the field.
struct CardLeaveEffect : BaseMethod {
    void ADDSpecialEfficiency(CardSprite* card, Node*) override {
        playSound("battle_card_convert.mp3");
        card->runAction(moveBy(0.5f, {card->isOnOwnSide() ? -300.f : 300.f, 0}));
        endLater(card, 0.5f, EffectKind::Leave);
    }
    void RemoveEfficiency(CardSprite* card) override {
        card->isLive = false;
        card->isLeave = true;
        post("cmd_fightremovedeadcard", card);  // `isLeave` makes the battle remove it without a death
    }
};

}  // namespace

Effect makeFieldEffect(EffectcyType type) {
    switch (type) {
        case EffectKind::MyTurn: return std::make_unique<MyTurnEffect>();
        case EffectKind::Dead: return std::make_unique<CardDeadEffect>();
        case EffectKind::Flip: return std::make_unique<CardFlipEffect>();
        case EffectKind::Leave: return std::make_unique<CardLeaveEffect>();
        default: return nullptr;
    }
}
