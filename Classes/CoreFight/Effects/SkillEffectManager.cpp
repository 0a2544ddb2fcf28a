#include "CoreFight/Effects/SkillEffectManager.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Parse/CGameData.h"
#include "Tools/AudioManager.h"
#include "UI/UIBaseLayer.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/skeleton/Spine.h"

// An attack or a skill is shown in steps, which come from the animation table: an animation, a sound, a
// flight, a hit or a shake, each with its own time. `createEffect` prepares all steps at once. They find
// their targets by "group_index", because each row of a skill that chooses cards starts a new group.

namespace {

constexpr Vec2 screenCentre{667, 375}, topOfScreen{667, 670}, belowCentre{0, -30};

// Codes of the animation table: the type of a step, and where it starts and ends.
enum StepType { Animation, Sound, Flight, Hit, Shake };
enum Place { AtAttacker = 1, AtTarget = 2, AtCentre = 3 };
constexpr float staysInPlace = -1;  // instead of the seconds that an animation flies
constexpr int aboveCards = 1;       // the layer of an animation; all others are below the cards

void playSound(const std::string& name) {
    AudioManager::getInstance()->PlaySound(name);
}

// Returns nothing if the step needs a target and there is none.
std::optional<Vec2> positionOf(int place, const CardSprite* attacker, const CardSprite* target) {
    switch (place) {
        case AtAttacker: return attacker->getPosition();
        case AtTarget: return target ? std::optional(target->getPosition()) : std::nullopt;
        case AtCentre: return screenCentre;
        default: return Vec2();  // the step does not use this place
    }
}

// The following functions return a function that starts the step.

// Plays the animation once without moving it.
std::function<void()> prepareInPlace(Spine* spine, Vec2 place, bool isMirrored) {
    spine->setPosition(place);
    if (isMirrored) spine->setScaleX(-1);
    return [spine = WeakPtr(spine)] {
        if (!spine) return;
        spine->setEndListener([spine](int) {
            if (spine) spine->runAction(sequence(wait(0.1f), hide(), removeSelf()));
        });
        spine->setVisible(true);
        spine->playOnce("animation");
    };
}

// Moves the animation from the attacker to the target. It starts a little in front of the attacker.
std::function<void()> prepareFlying(Spine* spine, Vec2 from, Vec2 to, float seconds, bool isMirrored) {
    constexpr float distanceInFront = 160, degreesPerRadian = 57.29578f;
    const Vec2 way = to - from;
    const Vec2 direction = way.length() > 0 ? way / way.length() : Vec2();
    spine->setRotation(std::atan2(direction.x, direction.y) * degreesPerRadian - 90);
    if (isMirrored) spine->setScaleY(-1);
    spine->setPosition(from + direction * distanceInFront);
    return [spine = WeakPtr(spine), to, seconds] {
        if (!spine) return;
        spine->setVisible(true);
        spine->playForever("animation");
        spine->runAction(sequence(moveTo(seconds, to), wait(0.05f), removeSelf()));
    };
}

std::function<void()> prepareHit(CardSprite* target) {
    ++target->hitsDue;
    return [target = WeakPtr(target)] {
        if (!target) return;
        target->hitsDue = std::max(target->hitsDue - 1, 0);  // a card that leaves the field sets it to 0
        post("cmd_dishurt", target);
    };
}

}  // namespace

SkillEffectManager::SkillEffectManager() = default;
SkillEffectManager::~SkillEffectManager() = default;

SkillEffectManager* SkillEffectManager::getInstance() {
    static auto* manager = new SkillEffectManager;
    return manager;
}

void SkillEffectManager::setEffectFatherNode(Node* top, Node* bottom) {
    topFatherNode = top;
    bottomFatherNode = bottom;
}

// --- The targets of the running skill

void SkillEffectManager::resetCalculatedData() {
    targetCardMap.clear();
    targetArrayReset();
}

void SkillEffectManager::addTargetCardSprite(CardSprite* card) {
    const std::string key = format("%d_%d", targetGroup, targetIndex);
    log("添加ID——————————————————————%s", key.c_str());
    targetCardMap.emplace(key, card);
    ++targetIndex;
}

void SkillEffectManager::targetArrayChange() {
    ++targetGroup;
    targetIndex = 0;
}

void SkillEffectManager::targetArrayReset() {
    targetGroup = targetIndex = 0;
}

CardSprite* SkillEffectManager::getTargetCS(const std::string& key) {
    auto found = targetCardMap.find(key);
    return found == targetCardMap.end() ? nullptr : found->second.get();
}

// --- Animations

void sendOut(CardSprite* card, ActionInterval* movement) {
    constexpr int movementTag = 30101;
    card->stopActionByTag(movementTag);
    movement->setTag(movementTag);
    card->runAction(movement);
}

void shake(float tenthsOfASecond, float strength) {
    Vec2 amplitude(tenthsOfASecond, strength);  // observers read it during the call
    post("cmd_shakealllayer", reinterpret_cast<Ref*>(&amplitude));
}

void SkillEffectManager::createEffect(CardSprite* attacker, CardSprite* target, bool isSkill, Army* ownArmy) {
    if (!attacker) return;
    effectCardSprite = attacker;
    // A card can cast the skill of another card. The skill then has the animation of that card.
    const RefPtr<CardSprite> lender = std::exchange(attacker->borrowSkillCard, nullptr);
    const CardSprite* actor = isSkill && lender ? lender.get() : attacker;
    const auto& steps = isSkill ? actor->skillEffectArray : actor->attackEffectArray;
    const auto& times = isSkill ? actor->skillEffectTimes : actor->attackEffectTimes;
    const float startSeconds = isSkill ? std::exchange(skillStartsIn, 0.f) : 0;
    const bool isMirrored = ownArmy && !ownArmy->ISAmryCard(attacker);

    Actions actions;
    for (size_t i = 0; i < steps.size(); ++i) {
        if (!steps[i]) continue;
        CardSprite* hitCard = target ? target : getTargetCS(steps[i]->targetID);
        const float seconds = startSeconds + (i < times.size() ? times[i] : 0);
        auto begin = prepare(*steps[i], attacker, hitCard, isMirrored);
        if (begin) actions.push_back(sequence(wait(seconds), call(std::move(begin))));
    }
    if (!actions.empty()) runAction(together(actions));
}

std::function<void()> SkillEffectManager::prepare(const SkillEffectData& step, CardSprite* attacker,
                                                  CardSprite* target, bool isMirrored) {
    if (step.type == Hit) return target ? prepareHit(target) : nullptr;
    if (step.type == Shake) {
        // A shake has no places. The columns contain its duration and its strength.
        return [&step] { shake(static_cast<float>(step.startP), static_cast<float>(step.endP)); };
    }
    const auto from = positionOf(step.startP, attacker, target);
    auto to = positionOf(step.endP, attacker, target);
    if (!from || !to) return nullptr;  // even a sound needs its target
    if (step.endP == AtTarget) to = *to + belowCentre;
    switch (step.type) {
        case Sound: return [&step] { playSound(step.name); };
        case Flight:
            // Starts at once, whatever its time is, because the battle must not continue before it.
            moveTargetSprite(attacker, *to, step.time);
            return nullptr;
        case Animation: break;
        default: return nullptr;
    }
    Node* layer = step.fatherNode == aboveCards ? topFatherNode : bottomFatherNode;
    Spine* spine = CREATE_CARD_SPINE(step.name, layer);
    if (!spine) return nullptr;
    spine->setVisible(false);
    return step.time == staysInPlace ? prepareInPlace(spine, *from, isMirrored)
                                     : prepareFlying(spine, *from, *to, step.time, isMirrored);
}

// Moves a card to its target and back on the same arc.
void SkillEffectManager::moveTargetSprite(CardSprite* card, Vec2 destination, float seconds) {
    isMoveOver = false;
    SkillManage::getInstance()->isSkillEffectOver = false;
    const Vec2 place = card->getPosition(), top = topOfScreen - place;
    const auto arc = [=] { return easeIn(bezierBy(seconds, top, top, destination - place), 6); };
    const auto sound = [] { return call([] { playSound("battle_card_fly.mp3"); }); };
    auto* grow = scaleBy(seconds / 2, 1.5f);
    auto* comeToFront = callWithNode([](Node* node) { post("cmd_updatetargetzorder", node); });
    auto* land = callWithNode([this](Node* node) { landCard(static_cast<CardSprite*>(node)); });
    auto* flight = sequence(comeToFront, together(arc(), sequence(grow, grow->reverse()), sound()),
                            together(arc()->reverse(), sound()), land);
    flyingCard = card;
    card->runAction(flight);
}

void SkillEffectManager::landCard(CardSprite* card) {
    // While a skill is shown, the card stays in front of the dark layer.
    if (!SkillManage::getInstance()->isBeingShown) card->setLocalZOrder(card->arrayID);
    // `effectPosition` changes if a turn starts or ends during the flight.
    sendOut(card, moveTo(0.2f, card->effectPosition));
    flightEnds(card);
}

void SkillEffectManager::flightEnds(const CardSprite* card) {
    if (flyingCard != card) return;
    flyingCard = nullptr;
    isMoveOver = true;
    SkillManage::getInstance()->isSkillEffectOver = true;
}

// Two cards meet in the middle of the screen, and the loser turns dark for a moment.
void SkillEffectManager::createEffectForVs(Skill* slot, CardSprite* caster, CardSprite* target, bool won, int,
                                           CardSprite*) {
    if (!slot || !caster || !target) return;
    const bool isCasterLeft = caster->isOnOwnSide();
    const WeakPtr<CardSprite> left = isCasterLeft ? caster : target, right = isCasterLeft ? target : caster;
    const WeakPtr<CardSprite> loser = won ? target : caster, winner = won ? caster : target;
    const auto meet = [](CardSprite* card, float nearX, float meetingX) {
        if (!card) return;
        sendOut(card, sequence(moveTo(0.4f, {nearX, 320}), easeIn(moveTo(0.1f, {meetingX, 320}), 3)));
    };
    const auto goBack = [](CardSprite* card) {
        if (card) sendOut(card, sequence(wait(0.8f), moveTo(0.5f, card->effectPosition)));
    };
    const auto darken = [](CardSprite* card, bool isDark) {
        if (!card) return;
        card->isLock = isDark;
        card->updateCardDataColor();
    };
    auto* approach = call([=] {
        meet(right, 910, 920);
        meet(left, 445, 435);
    });
    auto* announce = call([] {
        Spine* spine = CREATE_CARD_SPINE("kaishizhandou", Director::getInstance()->getRunningScene());
        if (!spine) return;
        spine->setPosition(650, 320);
        spine->setLocalZOrder(100000);
        spine->playOnce("kaishizhandou");
        spine->runAction(sequence(wait(0.8f), removeSelf()));
    });
    auto* part = call([=] {
        darken(loser, true);
        darken(winner, false);  // a card that duels with itself does not stay dark
        goBack(left);
        goBack(right);
    });
    auto* recover = call([=] {
        darken(loser, false);
        darken(winner, false);
    });
    SkillManage::getInstance()->runAction(
        sequence(approach, wait(0.2f), announce, wait(0.8f), part, wait(1.3f), recover));
}

void SkillEffectManager::createSimpleEffect(const std::string& name, Node* parent, Vec2 place) {
    Spine* spine = CREATE_CARD_SPINE(name, parent);
    if (!spine) return;
    spine->setPosition(place);
    spine->setLocalZOrder(10000);
    spine->setCompleteListener([spine = WeakPtr(spine)](int track) {
        if (!spine || track != 0) return;
        spine->setCompleteListener(nullptr);
        spine->runAction(sequence(wait(0.1f), removeSelf()));
    });
    spine->playForever("animation");
}

void SkillEffectManager::clearEffect() {
    for (Node* parent : {topFatherNode.get(), bottomFatherNode.get()}) {
        if (parent) parent->removeAllChildren();
    }
}
