#include <algorithm>
#include <utility>

#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Effects/SkillEffectManager.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/Skill.h"
#include "CoreFight/Skills/SkillData.h"
#include "CoreFight/Skills/SkillLogics.h"
#include "CoreFight/Skills/SkillManage.h"
#include "NetWork/HelperPVP.h"
#include "Parse/CGameData.h"
#include "Tools/ParseData.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Actions.h"

// The end of a skill: it is shown, the event skills that it has triggered follow, and the turn passes.

namespace {

constexpr int presentationTag = 30100, brighteningTag = 30102;
constexpr float overlapSeconds = 0.5f;  // an animation starts before the previous one has ended

}  // namespace

void SkillManage::endQueue() {
    log("SkillOver");
    if (isForArmy()) return;  // `runForArmy` restores the skill that was interrupted
    const bool hasClearedGems = std::ranges::count(removeTable, 1) > 0;
    initTable();
    // Event skills run from here on. They must not use what this skill has chosen, counted and modified.
    static_cast<RunningSkill&>(*this) = {};
    resetData();
    for (Skill* slot : skillArray) slot->resetData();
    resetAllSPHurtMember();
    if (kind == Kind::Cast) {
        endCast();
    } else {
        endEvent(hasClearedGems);
    }
}

// Marks exactly those gems that the rows have marked for removal, and those whose removal has started.
void SkillManage::initTable() {
    for (int cell = 0; table && cell < board::cells; ++cell) {
        SushiSprite* gem = table[cell];
        const bool isMarked = removeTable[static_cast<size_t>(cell)] != 0;
        if (gem) gem->setIsNeedRemove(isMarked || gem->isClearing || gem->isHeld);
    }
}

void SkillManage::endCast() {
    const WeakPtr<CardSprite> card = haveCardSprite;
    const bool passesTurn = std::exchange(isChangeRight, true);
    const auto* game = CGameData::getInstance();
    if (game->skillUseOpen)
        HelperPVP::getInstance()->fight_command_fightSkill(casterPlace, pickedPlace, pickedCell);
    isSkillEnd = true;
    present(card);
    post("cmd_refreshAndremove");  // before event skills mark gems

    isIdle = true;
    runWaitingSkills();
    setCaster(card);  // event skills have replaced it

    if (passesTurn) {
        post("cmd_changeright");
    } else {
        isExtraTurnDue = true;
        PlayLayer::ISLockSkill = false;
        if (!game->isRealPvp && !game->isMyTurn) post("cmd_ailogic");
    }
    post("cmd_skillbulleteffect", card);
}

void SkillManage::endEvent(bool hasClearedGems) {
    isIdle = true;
    if (hasClearedGems) isSkillEnd = true;
    present(haveCardSprite);
}

// --- The presentation

bool SkillManage::ISPassive() {
    return std::ranges::any_of(skillArray,
                               [](const Skill* slot) { return slot->isActive && slot->isSilent(); });
}

// Lets the battle show what the skill did, for as long as the caster's animation takes.
void SkillManage::present(CardSprite* card) {
    const bool isShown = card && !ISPassive();
    if (isShown) {
        const CardSprite* actor = card->borrowSkillCard ? card->borrowSkillCard.get() : card;
        const float end = nextShowIn + actor->skillAniTime;
        SkillEffectManager::getInstance()->skillStartsIn = nextShowIn;
        post("cmd_skilleffectstart");
        nextShowIn = std::max(end - overlapSeconds, nextShowIn);
        return endPresentationAfter(card, end);
    }
    if (!isBeingShown) showWaitingHurts();  // otherwise the current animation shows them
    // The battle waits for the end of every cast, even if there is nothing to see.
    if (kind == Kind::Cast) endPresentationAfter(card, card ? card->skillAniTime : 0);
}

// The last skill that is shown ends the presentation of all.
void SkillManage::endPresentationAfter(CardSprite* card, float seconds) {
    if (card) shownCasters.emplace_back(card);
    stopActionByTag(presentationTag);
    stopActionByTag(brighteningTag);
    isBeingShown = true;
    auto* end = sequence(wait(seconds), call([this] {
                             isBeingShown = false;
                             post("cmd_skilleffectover");
                             const bool hasExtraTurn = std::exchange(isExtraTurnDue, false);
                             if (hasExtraTurn) post("cmd_displayExtrahuihe");
                         }));
    end->setTag(presentationTag);
    runAction(end);
    // The dark layer behind the skill fades out shortly before.
    auto* brightening = sequence(wait(std::max(seconds - PlayLayer::dimFadeSeconds, 0.f)),
                                 call([] { post("cmd_skilleffectfades"); }));
    brightening->setTag(brighteningTag);
    runAction(brightening);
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
    eventSkillList.push_back({card, skillId, borrowed});
    if (isIdle) runWaitingSkills();
}

// An event skill can trigger others. They join the end of the list.
void SkillManage::runWaitingSkills() {
    if (isRunningWaiting) return;
    isRunningWaiting = true;
    while (!eventSkillList.empty()) {
        const EventSkill_Data event = eventSkillList.front();
        eventSkillList.pop_front();
        const WeakPtr<CardSprite>& card = event.cardSprite;
        if (!card) continue;
        if (event.borrowed) card->borrowSkillCard = event.borrowed;
        // The event has been handled. Otherwise the next moment of the turn would trigger the skill again.
        card->turnStage = card->triggerStage = -1;
        UseSkill(card, event.skillID);
        if (card) card->turnStage = card->triggerStage = -1;
    }
    isRunningWaiting = false;
    nextShowIn = 0;
}

void SkillManage::UseSkill(CardSprite* card, int skillId) {
    seedForEvent(card);
    SkillData* skill = ParseData::getInstance()->getSkillData(format("%d_skill", skillId));
    if (!skill) return log("no skill %d to use", skillId);
    const bool passesTurn = isChangeRight;
    const Kind before = setKind(Kind::Event);
    isUseSkill = true;
    useSkillCard = card;
    createSkill(skill);
    skill->release();
    beginQueue(card, {});
    skillArrayWork(nullptr);
    isUseSkill = false;
    setKind(before);
    isChangeRight = passesTurn;  // an event skill neither passes nor keeps the turn
}

// --- Second parts

void SkillManage::runLater(float seconds, std::function<void()> step) {
    ++pendingSteps;
    callAfter(seconds, [this, step = std::move(step), battle = battleNumber] {
        if (battle != battleNumber) return;
        dueSteps.push_back(step);
        if (!CGameData::getInstance()->isRealPvp) runDueSteps();
    });
}

void SkillManage::runDueSteps() {
    const std::list<std::function<void()>> steps = std::exchange(dueSteps, {});
    for (const auto& step : steps) {
        --pendingSteps;
        step();
    }
}
