#include <algorithm>
#include <memory>
#include <utility>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Effects/SkillEffectManager.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/Skill.h"
#include "CoreFight/Skills/SkillLogics.h"
#include "CoreFight/Skills/SkillManage.h"
#include "NetWork/HelperPVP.h"
#include "Parse/CGameData.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Actions.h"

// The end of a queue: its effects are shown, event skills that it has triggered follow, and the turn passes.

namespace {

constexpr int presentationTag = 30100, dawnTag = 30102;
constexpr float fadeSeconds = 0.5f;  // the end of a skill's animation, which the next one can overlap

}  // namespace

void SkillManage::endQueue() {
    const bool isBonus = skillArray.front()->isActive && skillArray.front()->logicStage == Logic::GrantBonus;
    const bool isCast = queue == Queue::Cast && !isBonus;
    isIdle = !isCast;  // event skills that are triggered below wait for the end of the cast
    isTwoclickDone = false;
    targetCSArray.clear();
    hasShareTarget = false;
    isBufNum = false;
    currentIndex = 0;
    log("SkillOver");
    if (isTriggerSkill) return;
    // Event skills run from here on. They must not use what this skill has counted and modified.
    if (queue != Queue::Bonus) resetAllSPHurtMember();
    for (Skill* slot : skillArray) slot->resetData();
    resetData();
    if (isCast) endCast();
    if (queue == Queue::Event) endEvent();
    removeTable.fill(0);
}

void SkillManage::endCast() {
    auto* game = CGameData::getInstance();
    isSkillEnd = true;
    if (game->skillUseOpen) {
        HelperPVP::getInstance()->fight_command_fightSkill(casterPlace, pickedPlace, pickedCell);
    }
    const WeakPtr<CardSprite> caster = haveCardSprite;
    const bool passesTurn = isChangeRight;
    isChangeRight = true;
    initTable();
    if (!present(caster)) endPresentationAfter(caster, caster ? caster->skillAniTime : 0);
    post("cmd_refreshAndremove");  // before event skills mark gems
    isIdle = true;
    runWaitingSkills();
    haveCardSprite = caster;
    SynSkillArray(false);

    if (passesTurn) {
        post("cmd_changeright");
    } else {
        isExtraTurnDue = true;
        PlayLayer::ISLockSkill = false;
        if (!game->isRealPvp && !game->isMyTurn) post("cmd_ailogic");
    }
    post("cmd_skillbulleteffect", caster);
}

// Event skills never pass the turn.
void SkillManage::endEvent() {
    const bool clearsGems =
        std::any_of(removeTable.begin(), removeTable.end(), [](int mark) { return mark != 0; });
    isSkillEnd = isSkillEnd || clearsGems;
    initTable();
    present(haveCardSprite);
}

// Lets the battle show what the skill did. The caster's animation determines how long that takes.
bool SkillManage::present(CardSprite* caster) {
    if (ISPassive() || !caster) {
        if (!isBeingShown) showWaitingHurts();  // otherwise the current animation shows them
        return false;
    }
    const CardSprite* actor = caster->borrowSkillCard ? caster->borrowSkillCard.get() : caster;
    const float over = nextShowIn + actor->skillAniTime;
    SkillEffectManager::getInstance()->skillStartsIn = nextShowIn;
    post("cmd_skilleffectstart");
    nextShowIn = std::max(over - fadeSeconds, nextShowIn);
    endPresentationAfter(caster, over);
    return true;
}

void SkillManage::endPresentationAfter(CardSprite* caster, float seconds) {
    if (caster) shownCasters.emplace_back(caster);
    stopActionByTag(presentationTag);
    stopActionByTag(dawnTag);
    isBeingShown = true;
    auto* end = sequence(wait(seconds), call([this] {
                             isBeingShown = false;
                             post("cmd_skilleffectover");
                             const bool hasExtraTurn = isExtraTurnDue;
                             isExtraTurnDue = false;
                             if (hasExtraTurn) post("cmd_displayExtrahuihe");
                         }));
    end->setTag(presentationTag);
    runAction(end);
    auto* dawn = sequence(wait(std::max(seconds - PlayLayer::dawnSeconds, 0.f)),
                          call([] { post("cmd_skilleffectfades"); }));
    dawn->setTag(dawnTag);
    runAction(dawn);
}

void SkillManage::showWaitingHurts() {
    for (Army* army : {myArmy, enemyArmy}) {
        for (CardSprite* card : cardsOf(army)) {
            if (!card || card->hitsDue > 0) continue;
            if (!card->hurtNumArray.empty()) {
                post("cmd_dishurt", card);
            } else if (card->currentHp <= 0 && !card->isBeingHit()) {
                post("cmd_fightremovedeadcard", card);
            }
        }
    }
}

void SkillManage::cancelCast() {
    CardSprite* card = haveCardSprite;
    resetLockStage();
    reset();
    isChangeRight = true;
    PlayLayer::ISLockSkill = false;
    if (card) card->mp = std::max(energyPaid, card->f_maxmp);
    post("cmd_refresh");
    post("cmd_refreshAndremove");
}

// --- Event skills

void SkillManage::useEventSkill(CardSprite* card, int skillId, CardSprite* borrowed) {
    eventSkillList.push_back(new EventSkill_Data{card, skillId, borrowed});
    if (isIdle) runWaitingSkills();
}

void SkillManage::runWaitingSkills() {
    if (isRunningWaiting) return;
    isRunningWaiting = true;
    while (!eventSkillList.empty()) {
        const std::unique_ptr<EventSkill_Data> event(eventSkillList.front());
        eventSkillList.pop_front();
        if (event->cardSprite) runEvent(*event);
    }
    isRunningWaiting = false;
    nextShowIn = 0;
}

void SkillManage::owe(float seconds, std::function<void()> step) {
    ++stepsOwed;
    runAction(sequence(wait(seconds), call([this, step = std::move(step), battle = battles] {
                           if (battle != battles) return;
                           stepsDue.push_back(step);
                           if (!CGameData::getInstance()->isRealPvp) payAtRest();
                       })));
}

void SkillManage::payAtRest() {
    const std::list<std::function<void()>> steps = std::move(stepsDue);
    stepsDue.clear();
    for (const auto& step : steps) {
        --stepsOwed;
        step();
    }
}

void SkillManage::runEvent(const EventSkill_Data& event) {
    CardSprite* card = event.cardSprite;
    const WeakPtr<CardSprite> alive = card;
    card->turnStage = card->triggerStage = -1;  // the event has been handled
    if (event.borrowed) card->borrowSkillCard = event.borrowed;
    const bool passesTurn = isChangeRight;

    // Both devices of a duel know these values, so they draw the same random numbers.
    eventChance = static_cast<uint64_t>(card->eventSkillsUsed);
    ++card->eventSkillsUsed;
    for (int colour : CGameData::getInstance()->pvpInitBoard)
        eventChance = eventChance * 31 + uint64_t(colour);
    eventChance = eventChance * 31 + uint64_t(card->arrayID);
    eventChance = eventChance * 31 + (card->isOnOwnSide() == isOwnFirst ? 1 : 0);

    isEventSkill = true;
    UseSkill(card, event.skillID, false);
    isChangeRight = passesTurn;
    if (alive) card->turnStage = card->triggerStage = -1;
}
