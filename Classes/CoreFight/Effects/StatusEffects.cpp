#include <array>

#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Effects/CardEffectcyManger.h"
#include "CoreFight/Effects/CardEffects.h"
#include "engine/draw/ClippingNode.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"

// Effects that show a status, with an animation for its start and its end.
//
// The last animation continues after `CardEffectcyManger` has forgotten the effect, and the same status can
// come back in the meantime. So each delayed step only changes the nodes that it has created itself, or first
// asks `isActive`. `callAfter` drops the steps of a card that leaves the field, so they can use the card.
//
// The card's members for animations (`iceSpine` and others) are weak pointers, so they become null when the
// animation is removed.

namespace {

constexpr float endingSeconds = 2;  // enough for the animation at the end of each status

bool isActive(EffectcyType type, const CardSprite* card) {
    return CardEffectcyManger::getInstance()->hasEffect(type, card);
}

// Removes the animation that the card remembers under `key`. Does nothing if another one has replaced it,
// because that has destroyed `spine`.
void removeLater(CardSprite* card, float seconds, const char* key, Spine* spine) {
    card->callAfter(seconds, [=, spine = WeakPtr(spine)] {
        if (spine) card->CardRemoveEffectSpine(key);
    });
}

// Ice that grows, floats and breaks.
struct CardFrozenEffect : BaseMethod {
    void ADDSpecialEfficiency(CardSprite* card, Node*) override {
        removeNode(card->iceSpine);
        Spine* ice = playOn(card->txdNode, "ice", Play::Once, "ice_glow");
        card->iceSpine = ice;
        if (!ice) return;
        constexpr float growingSeconds = 1;
        card->callAfter(growingSeconds, [card, ice = WeakPtr(ice)] {
            if (ice && isActive(EffectKind::Frozen, card)) ice->playForever("ice_xuanhuan");
        });
    }
    void RemoveEfficiency(CardSprite* card) override {
        WeakPtr<Spine> ice = card->iceSpine;
        if (!ice) return;
        ice->playOnce("ice_sui");
        card->callAfter(endingSeconds, [ice] { removeNode(ice); });
    }
};

// Vines that grow, hold the card and wither.
struct CardCirrusEffect : BaseMethod {
    static constexpr const char *growing = "藤蔓生长", *holding = "藤蔓持续", *withering = "藤蔓解除";

    void ADDSpecialEfficiency(CardSprite* card, Node*) override {
        Spine* vines = playWithKey(card, growing, card->txdNode, "tengmanshengzhang");
        if (!vines) return hold(card);  // the animation is missing
        vines->setEndListener([card = WeakPtr(card), vines](int) {
            if (!card) return;
            hold(card);
            removeLater(card, endingSeconds, growing, vines);
        });
    }
    static void hold(CardSprite* card) {
        if (!isActive(EffectKind::Cirrus, card)) return;
        if (Spine* vines = playWithKey(card, holding, card->txdNode, "tengmanchixu", Play::Forever)) {
            vines->setPosition(vines->getPosition() + Vec2(3, -6));
        }
    }
    void RemoveEfficiency(CardSprite* card) override {
        card->CardRemoveEffectSpine(growing);
        card->CardRemoveEffectSpine(holding);
        removeLater(card, endingSeconds, withering,
                    playWithKey(card, withering, card->txdNode, "tengmanweisuo"));
    }
};

// Flames that burn as long as the status lasts.
struct CardFiringEffect : BaseMethod {
    void ADDSpecialEfficiency(CardSprite* card, Node*) override {
        removeNode(card->fireSpine);
        Spine* fire = playOn(card->txdNode, "fire", Play::Forever, "fire_xunhuan");
        if (fire) fire->setPosition(0, 0);
        card->fireSpine = fire;
    }
    void RemoveEfficiency(CardSprite* card) override { removeNode(card->fireSpine); }
};

// A grey stone hides the card's energy cost. A cover slides off the stone, and at the end the stone bursts.
struct CardSilenceEffect : BaseMethod {
    void ADDSpecialEfficiency(CardSprite* card, Node*) override {
        if (!card->costNode) return;
        removeNode(clipOf(card));

        Size holder = card->costNode->getContentSize();
        Sprite* stone = Sprite::create("stone_7.png");
        stone->setPosition(holder.width / 2, holder.height / 2);
        Size size = stone->getContentSize();
        // The stone is visible only where the cover is not.
        Sprite* cover = Sprite::create("transparent.png");
        cover->setAnchorPoint({0, 0});
        cover->setPosition(stone->getPosition() - Vec2(size.width / 2, size.height / 2));
        cover->setScale(size.width / cover->getContentSize().width);
        ClippingNode* clip = ClippingNode::create(cover);
        clip->setInverted(true);
        clip->setAlphaThreshold(0.1f);
        clip->addChild(stone);
        card->costNode->addChild(clip, 100);
        cover->runAction(moveBy(0.4f, {size.width, 0}));
        card->silenceStone = stone;
    }
    void RemoveEfficiency(CardSprite* card) override {
        const char* burst = "CardSilenceEffect";
        removeLater(card, endingSeconds, burst, playWithKey(card, burst, card->costNode, "chengmojiechu"));
        card->callAfter(0.3f, [clip = clipOf(card)] { removeNode(clip); });
    }
    // Returns the node that contains the stone and hides the part under the cover.
    static WeakPtr<Node> clipOf(const CardSprite* card) {
        return card->silenceStone ? card->silenceStone->getParent() : nullptr;
    }
};

// A dome closes, glows in three layers, and bursts.
struct CardDivineShieldEffect : BaseMethod {
    void ADDSpecialEfficiency(CardSprite* card, Node*) override {
        clear(card);
        card->shieldSpine1 = playOn(card->txdNode, "techniquebaohuzhao01_0");
        card->shieldSpine2 = playOn(card->txdNode, "techniquebaohuzhao02_1");
        constexpr float closingSeconds = 1.1f;
        card->callAfter(closingSeconds, [card, dome = card->shieldSpine1] {
            const bool isSameShield = card->shieldSpine1 == dome;  // otherwise another one is still closing
            if (isSameShield && isActive(EffectKind::DivineShield, card)) glow(card);
        });
    }
    static void glow(CardSprite* card) {
        clear(card);
        card->shieldSpine1 = playOn(card->txdNode, "techniquebaohuzhao03_0", Play::Forever);
        card->shieldSpine2 = playOn(card->txdNode, "techniquebaohuzhao04_1", Play::Forever);
        card->shieldSpine3 = playOn(card->txdNode, "techniquebaohuzhao05_1", Play::Forever);
    }
    void RemoveEfficiency(CardSprite* card) override {
        constexpr float secondsUntilHit = 1;  // the shield ends before the hit that breaks it is shown
        card->callAfter(secondsUntilHit, [card] {
            if (!isActive(EffectKind::DivineShield, card)) burst(card);
        });
    }
    static void burst(CardSprite* card) {
        clear(card);
        card->shieldSpine1 = playOn(card->txdNode, "techniquebaohuzhao06_0");
        card->shieldSpine2 = playOn(card->txdNode, "techniquebaohuzhao07_1");
        card->callAfter(endingSeconds, [parts = std::array{card->shieldSpine1, card->shieldSpine2}] {
            for (const auto& part : parts) removeNode(part);
        });
    }
    static void clear(CardSprite* card) {
        for (auto* part : {&card->shieldSpine1, &card->shieldSpine2, &card->shieldSpine3}) {
            removeNode(*part);
            *part = nullptr;
        }
    }
};

// A mark on the card that the other side has to attack. It disappears at once, so a new mark never meets an
// old one.
struct CardSignHeroEffect : BaseMethod {
    void ADDSpecialEfficiency(CardSprite* card, Node*) override {
        card->signSpine1 = playOn(card->txdNode, "techniquebiaoji01_1", Play::Forever);
        card->signSpine2 = playOn(card->txdNode, "techniquebiaoji01_0", Play::Forever);
    }
    void RemoveEfficiency(CardSprite* card) override {
        for (auto* part : {&card->signSpine1, &card->signSpine2}) {
            removeNode(*part);
            *part = nullptr;
        }
    }
};

}  // namespace

Effect makeStatusEffect(EffectcyType type) {
    switch (type) {
        case EffectKind::Frozen: return std::make_unique<CardFrozenEffect>();
        case EffectKind::Cirrus: return std::make_unique<CardCirrusEffect>();
        case EffectKind::Firing: return std::make_unique<CardFiringEffect>();
        case EffectKind::Silence: return std::make_unique<CardSilenceEffect>();
        case EffectKind::DivineShield: return std::make_unique<CardDivineShieldEffect>();
        case EffectKind::SignHero: return std::make_unique<CardSignHeroEffect>();
        default: return nullptr;
    }
}
