#include <cmath>
#include <numbers>
#include <vector>

#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Cards/GameMath.h"
#include "CoreFight/Effects/CardEffectcyManger.h"
#include "CoreFight/Effects/CardEffects.h"
#include "CoreFight/Novice.h"
#include "CoreFight/PlayLayer.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Layouts.h"
#include "engine/ui/Text.h"

// Animations of cards that attack or cast a skill.

namespace {

// Starts a cast: cards and gems that could not be picked lose their dark colour. The effect ends at once, and
// the battle continues the cast in the callback.
struct CardSkillAppearanceEffect : BaseMethod {
    void ADDSpecialEfficiency(CardSprite* card, Node* parent) override {
        if (auto* battle = dynamic_cast<PlayLayer*>(methodCallback.getTarget()))
            battle->DarkColorRemove(nullptr);
        senderNode = parent;
        CardEffectcyManger::getInstance()->RemoveSpecialEfficiency(EffectKind::SkillAppearance, card);
    }
    void RemoveEfficiency(CardSprite* card) override {
        MethodCallbackTarget(senderNode ? senderNode.get() : static_cast<Node*>(card));
    }
    WeakPtr<Node> senderNode;
};

// The cost stone pulses.
struct CardEffect_Enhance_powerty : BaseMethod {
    void ADDSpecialEfficiency(CardSprite* card, Node*) override {
        if (card->costNode)
            card->costNode->runAction(repeat(sequence(scaleTo(0.2f, 0.9f), scaleTo(0.2f, 0.7f)), 3));
    }
    void RemoveEfficiency(CardSprite* card) override {
        if (card->costNode) {
            card->costNode->stopAllActions();
            card->costNode->setScale(0.7f);
        }
        MethodCallbackTarget(card);
    }
};

// Shows the card's current magic in large digits.
struct CardEffect_Full_magic_Effect : BaseMethod {
    static constexpr const char* glow = "interfaceflzgd_0";

    void ADDSpecialEfficiency(CardSprite* card, Node*) override {
        if (Spine* spine = playWithKey(card, glow, card->spFS, glow, Play::Forever)) {
            spine->setScale(1.5f);
            Node* figures = Layouts::load("upMp.csb");
            figures->setPosition(spine->getContentSize().width / 2, spine->getContentSize().height / 2 + 7);
            spine->addChild(figures);
            if (auto* text = find<BitmapText>(figures, "fnt_FS")) {
                text->setScale(0.6f);
                text->setString(std::to_string(card->getCurrentMagic(true)));
            }
        }
        if (!isNoviceBattle()) endLater(card, 1.5f, EffectKind::FullMagic);  // lessons end it themselves
    }
    void RemoveEfficiency(CardSprite* card) override {
        card->CardRemoveEffectSpine(glow);
        MethodCallbackTarget(card);
    }
};

// Plays the animations that the caller has set, each as a child of the one before. The effect ends shortly
// after the first of them.
class ChainEffect : public BaseMethod {
public:
    explicit ChainEffect(EffectcyType type) : type(type) {}

    void ADDSpecialEfficiency(CardSprite* card, Node* parent) override {
        Node* around = type == EffectKind::MonomerSkill ? card : parent;
        for (const std::string& name : resourseArray) {
            Spine* spine = playOn(around, name);
            spineArray.push_back(spine);
            if (spine) around = spine;
        }
        Spine* first = spineArray.empty() ? nullptr : spineArray.front();
        if (!first) return endSoon(type, card);
        first->setEndListener([type = type, card = WeakPtr(card)](int) {
            if (card) endSoon(type, card);
        });
        if (type == EffectKind::FlightStateSkill) fly(first);
    }

    void RemoveEfficiency(CardSprite* card) override {
        for (auto spine = spineArray.rbegin(); spine != spineArray.rend(); ++spine) removeNode(*spine);
        const bool isSingle = type == EffectKind::MonomerSkill;
        if (isSingle && effectCard) {
            effectCard->useEffectTargetArray2 = useSecondTargetArray;
            MethodCallbackTarget(effectCard);
        }
        if (isSingle || type == EffectKind::AOESkill)
            later(card, isSingle ? 1 : 0.5f, [] { post("cmd_skillreleaseover"); });
    }

private:
    static void endSoon(EffectcyType type, CardSprite* card) {
        const bool isLong = type == EffectKind::AOESkill || type == EffectKind::FlightStateSkill;
        endLater(card, isLong ? 1 : 0.5f, type);
    }

    void fly(Spine* spine) {
        constexpr float unitsPerSecond = 2000;
        const Vec2 back = GameMath::getInstance()->getNormalize(startPoint - endPoint);
        spine->setAnchorPoint({1, 0});
        spine->setPosition(startPoint);
        spine->setRotation(std::atan2(back.y, -back.x) * 180 / std::numbers::pi_v<float>);
        spine->runAction(moveTo(startPoint.distance(endPoint) / unitsPerSecond, endPoint));
    }

    EffectcyType type;
    std::vector<WeakPtr<Spine>> spineArray;
};

}  // namespace

Effect makeCastEffect(EffectcyType type) {
    switch (type) {
        case EffectKind::SkillAppearance: return std::make_unique<CardSkillAppearanceEffect>();
        case EffectKind::EnhancePower: return std::make_unique<CardEffect_Enhance_powerty>();
        case EffectKind::FullMagic: return std::make_unique<CardEffect_Full_magic_Effect>();
        case EffectKind::FullScreenSkill:
        case EffectKind::MonomerSkill:
        case EffectKind::AOESkill:
        case EffectKind::FlightStateSkill: return std::make_unique<ChainEffect>(type);
        default: return nullptr;
    }
}
