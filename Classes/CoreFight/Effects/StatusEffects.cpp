#include <array>

#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Effects/CardEffectcyManger.h"
#include "CoreFight/Effects/CardEffects.h"
#include "engine/draw/ClippingNode.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"

// A status ends with a picture of its own, which plays on after the effect has left the registry. When the
// same status comes back meanwhile, the new picture takes the place of what is left of the old one: a
// delayed step therefore knows its own nodes and touches no others.

namespace {

bool lasts(EffectcyType type, const CardSprite* card) {
    return CardEffectcyManger::getInstance()->hasEffect(type, card);
}

// Takes an animation off that is kept under a name, unless another has taken its place.
void removeLater(CardSprite* card, float seconds, const char* filedAs, Spine* spine) {
    later(card, seconds, [=, spine = WeakPtr(spine)] {
        if (spine) card->CardRemoveEffectSpine(filedAs);
    });
}

// Ice grows, floats, and breaks.
struct CardFrozenEffect : BaseMethod {
    void ADDSpecialEfficiency(CardSprite* card, Node*) override {
        takeOff(card->iceSpine);
        Spine* ice = playOn(card->txdNode, "ice", "ice_glow");
        card->iceSpine = ice;
        if (!ice) return;
        later(card, ice->getTimeScale(), [card, ice = WeakPtr(ice)] {
            if (ice && lasts(EffectKind::Frozen, card)) ice->setAnimation(0, "ice_xuanhuan", true);
        });
    }
    void RemoveEfficiency(CardSprite* card) override {
        WeakPtr<Spine> ice = card->iceSpine;
        if (!ice) return;
        ice->setAnimation(0, "ice_sui", false);
        later(card, 2, [ice] { takeOff(ice); });
    }
};

// Vines grow, hold, and wither.
struct CardCirrusEffect : BaseMethod {
    static constexpr const char *growing = "藤蔓生长", *holding = "藤蔓持续", *withering = "藤蔓解除";

    void ADDSpecialEfficiency(CardSprite* card, Node*) override {
        Spine* vines = playFiled(card, growing, card->txdNode, "tengmanshengzhang");
        if (!vines) return hold(card);
        vines->setEndListener([card = WeakPtr(card), vines](int) {
            if (!card) return;
            hold(card);
            removeLater(card, 2, growing, vines);
        });
    }
    static void hold(CardSprite* card) {
        if (!lasts(EffectKind::Cirrus, card)) return;
        if (Spine* vines = playFiled(card, holding, card->txdNode, "tengmanchixu", "animation", true)) {
            vines->setPosition(vines->getPosition() + Vec2(3, -6));
        }
    }
    void RemoveEfficiency(CardSprite* card) override {
        card->CardRemoveEffectSpine(growing);
        card->CardRemoveEffectSpine(holding);
        removeLater(card, 2, withering, playFiled(card, withering, card->txdNode, "tengmanweisuo"));
    }
};

struct CardFiringEffect : BaseMethod {
    void ADDSpecialEfficiency(CardSprite* card, Node*) override {
        takeOff(card->fireSpine);
        Spine* fire = playOn(card->txdNode, "fire", "fire_xunhuan", true);
        if (fire) fire->setPosition(0, 0);
        card->fireSpine = fire;
    }
    void RemoveEfficiency(CardSprite* card) override {
        takeOff(card->fireSpine);
        card->fireSpine = nullptr;
    }
};

// A dead stone covers the cost: a cover slides off it, and it bursts at the end.
struct CardSilenceEffect : BaseMethod {
    void ADDSpecialEfficiency(CardSprite* card, Node*) override {
        if (!card->costNode) return;
        if (card->silenceStone) takeOff(WeakPtr(card->silenceStone->getParent()));

        Size holder = card->costNode->getContentSize();
        Sprite* stone = Sprite::create("stone_7.png");
        stone->setPosition(holder.width / 2, holder.height / 2);
        Size size = stone->getContentSize();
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
        removeLater(card, 2, burst, playFiled(card, burst, card->costNode, "chengmojiechu"));
        WeakPtr<Node> clip = card->silenceStone ? card->silenceStone->getParent() : nullptr;
        later(card, 0.3f, [clip] { takeOff(clip); });
    }
};

// A dome closes, glows in three layers, and bursts.
struct CardDivineShieldEffect : BaseMethod {
    void ADDSpecialEfficiency(CardSprite* card, Node*) override {
        clear(card);
        card->shieldSpine1 = playOn(card->txdNode, "techniquebaohuzhao01_0");
        card->shieldSpine2 = playOn(card->txdNode, "techniquebaohuzhao02_1");
        float closing = card->shieldSpine2 ? card->shieldSpine2->getTimeScale() : 0;
        later(card, closing + 0.1f, [card] {
            if (!lasts(EffectKind::DivineShield, card)) return;
            clear(card);
            card->shieldSpine1 = playOn(card->txdNode, "techniquebaohuzhao03_0", "animation", true);
            card->shieldSpine2 = playOn(card->txdNode, "techniquebaohuzhao04_1", "animation", true);
            card->shieldSpine3 = playOn(card->txdNode, "techniquebaohuzhao05_1", "animation", true);
        });
    }
    void RemoveEfficiency(CardSprite* card) override {
        later(card, 1, [card] {
            if (lasts(EffectKind::DivineShield, card)) return;
            clear(card);
            card->shieldSpine1 = playOn(card->txdNode, "techniquebaohuzhao06_0");
            card->shieldSpine2 = playOn(card->txdNode, "techniquebaohuzhao07_1");
            later(card, 2, [parts = std::array{card->shieldSpine1, card->shieldSpine2}] {
                for (const auto& part : parts) takeOff(part);
            });
        });
    }
    static void clear(CardSprite* card) {
        for (auto* part : {&card->shieldSpine1, &card->shieldSpine2, &card->shieldSpine3}) {
            takeOff(*part);
            *part = nullptr;
        }
    }
};

struct CardSignHeroEffect : BaseMethod {
    void ADDSpecialEfficiency(CardSprite* card, Node*) override {
        card->signSpine1 = playOn(card->txdNode, "techniquebiaoji01_1", "animation", true);
        card->signSpine2 = playOn(card->txdNode, "techniquebiaoji01_0", "animation", true);
    }
    void RemoveEfficiency(CardSprite* card) override {
        for (auto* part : {&card->signSpine1, &card->signSpine2}) {
            takeOff(*part);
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
