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

// Plays the steps of an attack or skill animation: `createEffect` prepares all steps at once and starts each
// one at its time. Steps find their targets by "group_index": each row of a skill that chooses cards starts a
// new group.

namespace {

constexpr Vec2 middle{0.5f, 0.5f}, screenCentre{667, 375}, topOfScreen{667, 670};
constexpr int flightTag = 30200;

// Numbers in the animation table: the type of a step, and where it starts and ends.
enum Step { Animation, Sound, Flight, HitStep, Shake };
enum Place { AtAttacker = 1, AtTarget = 2, AtCentre = 3 };

void playSound(const std::string& name) {
    AudioManager::getInstance()->PlaySound(name, false);
}

// Returns nothing if the step needs a target and there is none.
std::optional<Vec2> positionOf(int place, const CardSprite* attacker, const CardSprite* target) {
    switch (place) {
        case AtAttacker: return attacker->getPosition();
        case AtTarget: return target ? std::optional(target->getPosition()) : std::nullopt;
        case AtCentre: return screenCentre;
        default: return Vec2();
    }
}

void removeSoon(const WeakPtr<Spine>& spine) {
    if (spine) spine->runAction(sequence(wait(0.1f), hide(), removeSelf()));
}

// Plays the animation once without moving it.
std::function<void()> playInPlace(Spine* spine, Vec2 place, bool mirrored) {
    spine->setPosition(place);
    if (mirrored) spine->setScaleX(-1);
    return [spine = WeakPtr(spine)] {
        if (!spine) return;
        spine->setEndListener([spine](int) { removeSoon(spine); });
        spine->setVisible(true);
        spine->setAnimation(0, "animation", false);
    };
}

// Moves the animation from the attacker to the target. It starts a little in front of the attacker.
std::function<void()> fly(Spine* spine, Vec2 from, Vec2 to, float seconds, bool mirrored) {
    constexpr float distanceInFront = 160, degreesPerRadian = 57.29578f;
    const Vec2 way = to - from;
    const Vec2 direction = way.length() > 0 ? way / way.length() : Vec2();
    spine->setRotation(std::atan2(direction.x, direction.y) * degreesPerRadian - 90);
    if (mirrored) spine->setScaleY(-1);
    spine->setPosition(from + direction * distanceInFront);
    return [spine = WeakPtr(spine), to, seconds] {
        if (!spine) return;
        spine->setVisible(true);
        spine->setAnimation(0, "animation", true);
        spine->runAction(sequence(moveTo(seconds, to), wait(0.05f), removeSelf()));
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

void SkillEffectManager::createEffect(CardSprite* attacker, CardSprite* target, bool isSkill, Army* army) {
    if (!attacker) return;
    CardSprite* actor = attacker;
    const RefPtr<CardSprite> borrowed = std::exchange(attacker->borrowSkillCard, nullptr);
    if (isSkill && borrowed) {
        if (const CardBase* definition = CGameData::getInstance()->getTargetIndexCardBase(borrowed->cardID))
            borrowed->setCardBase(definition);
        actor = borrowed;
    }
    const auto& steps = isSkill ? actor->skillEffectArray : actor->attackEffectArray;
    const auto& times = isSkill ? actor->skillEffectTimes : actor->attackEffectTimes;
    effectCardSprite = attacker;
    const bool mirrored = army && !army->ISAmryCard(attacker);

    const float startSeconds = isSkill ? skillStartsIn : 0;
    if (isSkill) skillStartsIn = 0;
    Actions actions;
    for (size_t i = 0; i < steps.size(); ++i) {
        if (!steps[i]) continue;
        CardSprite* hit = target ? target : getTargetCS(steps[i]->targetID);
        const float seconds = startSeconds + (i < times.size() ? times[i] : 0);
        auto begin = prepare(*steps[i], attacker, hit, mirrored);
        if (begin) actions.push_back(sequence(wait(seconds), call(std::move(begin))));
    }
    if (!actions.empty()) runAction(together(actions));
}

std::function<void()> SkillEffectManager::prepare(const SkillEffectData& step, CardSprite* attacker,
                                                  CardSprite* target, bool mirrored) {
    if (step.type == HitStep) {
        if (!target) return nullptr;
        ++target->hitsDue;
        return [target = WeakPtr(target)] {
            if (!target) return;
            target->hitsDue = std::max(target->hitsDue - 1, 0);  // a card that leaves the field sets it to 0
            post("cmd_dishurt", target);
        };
    }
    if (step.type == Shake) {
        return [x = static_cast<float>(step.startP), y = static_cast<float>(step.endP)] {
            Vec2 amplitude(x, y);  // observers read it during the call
            post("cmd_shakealllayer", reinterpret_cast<Ref*>(&amplitude));
        };
    }
    const auto from = positionOf(step.startP, attacker, target);
    auto to = positionOf(step.endP, attacker, target);
    if (!from || !to) return nullptr;
    if (step.endP == AtTarget) to = *to - Vec2(0, 30);
    if (step.type == Sound) return [name = step.name] { playSound(name); };
    if (step.type == Flight)
        moveTargetSprite(attacker, *to, step.time);  // starts now, without the step's delay
    if (step.type != Animation) return nullptr;

    Spine* spine =
        CREATE_CARD_SPINE(step.name, step.fatherNode == 1 ? topFatherNode : bottomFatherNode, middle);
    if (!spine) return nullptr;
    spine->setVisible(false);
    return step.time == -1 ? playInPlace(spine, *from, mirrored)
                           : fly(spine, *from, *to, step.time, mirrored);
}

void SkillEffectManager::moveTargetSprite(CardSprite* card, Vec2 destination, float seconds) {
    isMoveOver = false;
    SkillManage::getInstance()->isSkillEffectOver = false;
    const Vec2 place = card->getPosition(), top = topOfScreen - place;
    auto arc = [=] { return easeIn(bezierBy(seconds, top, top, destination - place), 6); };
    auto flightSound = [] { return call([] { playSound("battle_card_fly.mp3"); }); };
    auto* grow = scaleBy(seconds / 2, 1.5f);
    auto* flight = sequence(callWithNode([](Node* node) { post("cmd_updatetargetzorder", node); }),
                            together(arc(), sequence(grow, grow->reverse()), flightSound()),
                            together(arc()->reverse(), flightSound()), callWithNode([this](Node* node) {
                                auto* back = static_cast<CardSprite*>(node);
                                // A card is drawn above the others only while it flies.
                                if (!SkillManage::getInstance()->isBeingShown)
                                    back->setLocalZOrder(back->arrayID);
                                // Its turn may have started or ended, which changes `effectPosition`.
                                sendOut(back, moveTo(0.2f, back->effectPosition));
                                flightEnds(back);
                            }));
    flight->setTag(flightTag);
    flyingCard = card;
    card->runAction(flight);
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
    const bool isCasterLeft = caster->getPositionX() < 375;
    const WeakPtr<CardSprite> left = isCasterLeft ? caster : target, right = isCasterLeft ? target : caster;
    const WeakPtr<CardSprite> loser = won ? target : caster, winner = won ? caster : target;
    auto meet = [](const WeakPtr<CardSprite>& card, float nearX, float meetingX) {
        if (card)
            sendOut(card, sequence(moveTo(0.4f, {nearX, 320}), easeIn(moveTo(0.1f, {meetingX, 320}), 3)));
    };
    auto goBack = [](const WeakPtr<CardSprite>& card) {
        if (card) sendOut(card, sequence(wait(0.8f), moveTo(0.5f, card->effectPosition)));
    };
    auto setDark = [](const WeakPtr<CardSprite>& card, bool isDark) {
        if (!card) return;
        card->isLock = isDark;
        card->updateCardDataColor();
    };
    auto darken = [=](const WeakPtr<CardSprite>& card) { setDark(card, true); };
    auto lighten = [=](const WeakPtr<CardSprite>& card) { setDark(card, false); };
    SkillManage::getInstance()->runAction(sequence(
        call([=] {
            meet(right, 910, 920);
            meet(left, 445, 435);
        }),
        wait(0.2f), call([] {
            Spine* spine =
                CREATE_CARD_SPINE("kaishizhandou", Director::getInstance()->getRunningScene(), middle);
            if (!spine) return;
            spine->setPosition(650, 320);
            spine->setLocalZOrder(100000);
            spine->setAnimation(0, "kaishizhandou", false);
            spine->runAction(sequence(wait(0.8f), removeSelf()));
        }),
        wait(0.8f), call([=] {
            darken(loser);
            lighten(winner);
            goBack(left);
            goBack(right);
        }),
        wait(1.3f), call([=] {
            lighten(loser);
            lighten(winner);
        })));
}

void SkillEffectManager::createSimpleEffect(const std::string& name, Node* parent, Vec2 place) {
    Spine* spine = CREATE_CARD_SPINE(name, parent, middle);
    if (!spine) return;
    spine->setPosition(place);
    spine->setLocalZOrder(10000);
    spine->setCompleteListener([spine = WeakPtr(spine)](int track) {
        if (!spine || track != 0) return;
        spine->setCompleteListener(nullptr);
        spine->runAction(sequence(wait(0.1f), removeSelf()));
    });
    spine->setAnimation(0, "animation", true);
}

void SkillEffectManager::clearEffect() {
    for (Node* parent : {topFatherNode.get(), bottomFatherNode.get()}) {
        if (parent) parent->removeAllChildren();
    }
}
