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
// the battle continues the cast in the callback. The callback gets `parent`, which is the target of the cast,
// or the caster if there is no target.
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

// The cost stone grows and shrinks three times.
struct CardEffect_Enhance_powerty : BaseMethod {
    static constexpr float normalScale = 0.7f, largeScale = 0.9f;

    void ADDSpecialEfficiency(CardSprite* card, Node*) override {
        if (card->costNode)
            card->costNode->runAction(
                repeat(sequence(scaleTo(0.2f, largeScale), scaleTo(0.2f, normalScale)), 3));
    }
    void RemoveEfficiency(CardSprite* card) override {
        if (card->costNode) {
            card->costNode->stopAllActions();
            card->costNode->setScale(normalScale);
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

// How the four types of skill effects differ.
struct ChainRules {
    float secondsToEnd;          // from the end of the first animation to the end of the effect
    float secondsToRelease = 0;  // from that end to the message "cmd_skillreleaseover"; 0: no message
    bool isOnCard = false;       // otherwise on the field
    bool callsBack = false;
    bool flies = false;  // from `startPoint` to `endPoint`
};

ChainRules chainRulesOf(EffectcyType type) {
    switch (type) {
        case EffectKind::MonomerSkill:
            return {.secondsToEnd = 0.5f, .secondsToRelease = 1, .isOnCard = true, .callsBack = true};
        case EffectKind::AOESkill: return {.secondsToEnd = 1, .secondsToRelease = 0.5f};
        case EffectKind::FlightStateSkill: return {.secondsToEnd = 1, .flies = true};
        default: return {.secondsToEnd = 0.5f};  // `FullScreenSkill`
    }
}

// Plays the animations that the caller has set, each as a child of the one before. The effect ends shortly
// after the first of them. The game's own skills use `SkillEffectManager` instead.
class ChainEffect : public BaseMethod {
public:
    explicit ChainEffect(EffectcyType type) : type(type), rules(chainRulesOf(type)) {}

    void ADDSpecialEfficiency(CardSprite* card, Node* parent) override {
        Node* holder = rules.isOnCard ? card : parent;
        for (const std::string& name : resourseArray) {
            Spine* spine = playOn(holder, name);
            spineArray.push_back(spine);
            if (spine) holder = spine;
        }
        Spine* first = spineArray.empty() ? nullptr : spineArray.front();
        if (!first) return endSoon(type, card);
        first->setEndListener([type = type, card = WeakPtr(card)](int) {
            if (card) endSoon(type, card);
        });
        if (rules.flies) fly(first);
    }

    void RemoveEfficiency(CardSprite* card) override {
        for (auto spine = spineArray.rbegin(); spine != spineArray.rend(); ++spine) removeNode(*spine);
        if (rules.callsBack && effectCard) {
            effectCard->useEffectTargetArray2 = useSecondTargetArray;
            MethodCallbackTarget(effectCard);
        }
        if (rules.secondsToRelease > 0)
            card->callAfter(rules.secondsToRelease, [] { post("cmd_skillreleaseover"); });
    }

private:
    static void endSoon(EffectcyType type, CardSprite* card) {
        endLater(card, chainRulesOf(type).secondsToEnd, type);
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
    ChainRules rules;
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
