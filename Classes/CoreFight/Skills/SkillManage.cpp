#include "CoreFight/Skills/SkillManage.h"

#include <algorithm>
#include <tuple>

#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Cards/GameMath.h"
#include "CoreFight/CommandData.h"
#include "CoreFight/Effects/SkillEffectManager.h"
#include "CoreFight/Skills/Skill.h"
#include "CoreFight/Skills/SkillData.h"
#include "CoreFight/Skills/SkillLogics.h"
#include "Parse/CGameData.h"
#include "Tools/ParseData.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"

// The queue: `skillArrayWork` runs the row in the current slot. When the row has finished, it calls
// `skillOver`, which moves on to the next slot and posts "cmd_skillover". The manager observes this message
// itself and calls `skillArrayWork` again, until there are no more slots (`endQueue`). If a row needs a pick,
// it does not call `skillOver`, so the queue stops until the player's pick arrives (`twoclickSkill`).

namespace {

constexpr int slots = 6;

// The phases of a skill. Within a phase, the rows run in the order of their logics. Damage comes late, so
// that earlier rows can increase it.
enum class Phase { Preparation, Damage, Transformation, LastRaise };

Phase phaseOf(const Skill* slot) {
    const SkillLogic& logic = skillLogic(slot->logicStage);
    if (logic.is(SkillLogic::RunsLate)) return Phase::Damage;
    if (logic.is(SkillLogic::RunsLater)) return Phase::Transformation;
    const bool wantsToRunLast = slot->logicValue(1) == 1;
    return logic.is(SkillLogic::CanRunLast) && wantsToRunLast ? Phase::LastRaise : Phase::Preparation;
}

// Sorts unused slots to the end, then by phase and logic. Of equal rows, those with a pick run first.
bool runsBefore(const Skill* a, const Skill* b) {
    auto key = [](const Skill* slot) {
        if (!slot->isActive) return std::make_tuple(true, Phase::Preparation, 0, 0);
        const Phase phase = phaseOf(slot);
        return std::make_tuple(false, phase, phase == Phase::Preparation ? slot->logicStage : 0,
                               -slot->dothing);
    };
    return key(a) < key(b);
}

}  // namespace

SkillManage::SkillManage() {
    createSkillArray();
    initObserver();
}

SkillManage::~SkillManage() {
    destroySkill();
    for (EventSkill_Data* event : eventSkillList) delete event;
}

SkillManage* SkillManage::getInstance() {
    static auto* manager = new SkillManage;
    return manager;
}

void SkillManage::createSkillArray() {
    for (int i = 0; i < slots; ++i) addSkill(new Skill);
    skillArray.front()->isActive = true;
}

void SkillManage::addSkill(Skill* slot) {
    skillArray.push_back(slot);
}

void SkillManage::initObserver() {
    NotificationCenter::getInstance()->addObserver(this, &SkillManage::skillArrayWork, "cmd_skillover");
}

void SkillManage::destroySkill() {
    bufSkill = nullptr;
    for (Skill* slot : skillArray) delete slot;
    skillArray.clear();
}

void SkillManage::setArmy(Army* mine, Army* enemy) {
    SkillBase::setArmy(mine, enemy);
    isOwnFirst = CGameData::getInstance()->isMyTurn;
    isChangeRight = true;
    isBeingShown = isExtraTurnDue = false;
    shownCasters.clear();
    ++battles;
    stepsOwed = 0;
    stepsDue.clear();
}

// --- Loading and starting

void SkillManage::setCaster(CardSprite* card) {
    haveCardSprite = card;
    SynSkillArray(true);
}

void SkillManage::createSkill(SkillData* skill) {
    for (Skill* slot : skillArray) slot->isActive = false;
    if (!skill) return;
    if (skill->rows.size() > skillArray.size())
        log("a skill has %zu rows, %zu of them run", skill->rows.size(), skillArray.size());
    for (size_t i = 0; i < std::min(skill->rows.size(), skillArray.size()); ++i) {
        skillArray[i]->initSkillData(skill->rows[i]);
        skillArray[i]->isActive = true;
    }
}

// The player picks later, when a row asks for it. All others bring their pick with them.
void SkillManage::beginQueue(CardSprite* caster, Pick made) {
    isIdle = false;
    isUseSkill = queue == Queue::Event;
    useSkillCard = isUseSkill ? caster : nullptr;
    if (queue == Queue::Cast) {
        energyPaid = caster->mp;
        caster->mp = 0;
        CGameData::getInstance()->skillUseOpen = CGameData::getInstance()->isMyTurn;
    }
    currentIndex = 0;
    isTwoclickDone = made.card || made.gem;
    twoclickCardSprite = made.card;
    twoclickSushiSprite = made.gem;
    haveCardSprite = caster;
    SkillEffectManager::getInstance()->resetCalculatedData();
    skillSort();
    createBufNum();
}

void SkillManage::UseSkill(CardSprite* card, int skillId, bool defer) {
    SkillData* skill = ParseData::getInstance()->getSkillData(format("%d_skill", skillId));
    const Queue before = queue;
    queue = isEventSkill ? Queue::Event : Queue::Cast;
    isEventSkill = false;
    if (skill) {
        createSkill(skill);
        skill->release();
        beginQueue(card, {});
        if (!defer) skillArrayWork(card);
        isIdle = true;
        isUseSkill = false;
    } else {
        log("no skill %d to use", skillId);
    }
    queue = before;
}

// If a new card joins the battle during a cast, its bonuses interrupt that cast. So this saves the state of
// the cast, runs the bonuses in new slots and restores everything.
void SkillManage::runSkill(SkillData* skill) {
    const Queue before = queue;
    queue = Queue::Bonus;
    const bool interruptsCast = !isIdle;
    auto stateOfCast = std::make_tuple(currentIndex, isTwoclickDone, isBufNum, hasShareTarget, targetCSArray,
                                       removeTable, bufSkill, buffData);
    std::vector<Skill*> slotsOfCast;
    if (interruptsCast) {
        slotsOfCast.swap(skillArray);
        createSkillArray();
        SynSkillArray(true);
        currentIndex = 0;
    }
    createSkill(skill);
    skillArrayWork(nullptr);
    if (interruptsCast) {
        destroySkill();
        skillArray.swap(slotsOfCast);
        std::tie(currentIndex, isTwoclickDone, isBufNum, hasShareTarget, targetCSArray, removeTable, bufSkill,
                 buffData) = stateOfCast;
        isIdle = false;
    }
    queue = before;
}

void SkillManage::runTriggerSkill(SkillData* skill) {
    isTriggerSkill = true;
    runSkill(skill);
    isTriggerSkill = false;
}

void SkillManage::skillSort() {
    queueCaster = haveCardSprite;
    if (queue == Queue::Cast) {
        casterPlace = gethaveCardSpriteIndex();
        pickedPlace = gettwoclickCardSpriteIndex();
        pickedCell = gettwoclickShushiIndex();
    }
    auto& sentNumbers = CommandData::getInstance()->skillRanQueue;
    sortDrawsBegin = sentNumbers.size();
    sortSlots();
    sortDrawsCount = sentNumbers.size() - std::min(sortDrawsBegin, sentNumbers.size());
}

void SkillManage::sortSlots() {
    SynSkillArray(true);
    hasShareTarget = false;
    auto sharing = std::find_if(skillArray.begin(), skillArray.end(),
                                [](const Skill* slot) { return slot->isActive && slot->isShareTarget; });
    if (sharing != skillArray.end()) {
        getTargetCSArray(*sharing);
        hasShareTarget = true;
    }
    std::stable_sort(skillArray.begin(), skillArray.end(), runsBefore);
}

// Counts for the other rows if the skill has a row that does that.
void SkillManage::createBufNum() {
    Skill* counting = getTargetSkill(Logic::CountForOthers);
    if (!counting) return;
    counting->createBuffData();
    buffData->setBuffData(counting->buffData.get());
    bufSkill = counting;
    isBufNum = true;
}

// --- The queue

void SkillManage::skillArrayWork(Ref*) {
    if (currentIndex >= skillArray.size()) return endQueue();
    if (queue != Queue::Bonus && queueCaster && queueCaster != haveCardSprite) {
        haveCardSprite = queueCaster;  // the bonuses of a new card have replaced the caster
        SynSkillArray(false);
    }
    Skill* slot = skillArray[currentIndex];
    const int logic = slot->logicStage;
    // Counting and modifying rows run together with the row that they change.
    const bool installsTrigger = logic == Logic::InstallTrigger;
    const bool isForOthers = logic == Logic::CountForOthers || logic == Logic::ModifyAmounts;
    const bool runs = isTriggerSkill ? installsTrigger : !installsTrigger && !isForOthers;
    if (!slot->isActive || !runs) return skillOver();
    if (logic == buffData->targetLogicStage) {
        createBufNum();
        slot->buffData = buffData;
    }
    slot->skillWork(haveCardSprite, true);
}

void SkillManage::skillOver() {
    if (currentIndex >= skillArray.size()) return;
    Skill* slot = skillArray[currentIndex];
    if (!slot->isActive) {
        ++currentIndex;
        post("cmd_skillover", haveCardSprite);  // runs the next slot
        // Bonuses do not change the board, which may not even exist yet.
        if (queue != Queue::Bonus) post("cmd_refreshAndremove");
        return;
    }
    if (slot->wantsPick()) isTwoclickDone = true;
    if (slot->logicStage != Logic::GrantBonus) resetLockStage();
    if (slot->logicStage >= Logic::Recolour && slot->logicStage <= Logic::BurnGems) SynChangeTableLogic(slot);
    ++currentIndex;
    post("cmd_skillover", haveCardSprite);  // runs the next slot
}

void SkillManage::twoclickSkill(CardSprite* card, SushiSprite* gem) {
    if (currentIndex >= skillArray.size()) return;
    twoclickCardSprite = card;
    twoclickSushiSprite = gem;
    pickedPlace = gettwoclickCardSpriteIndex();
    pickedCell = gettwoclickShushiIndex();
    sortWithPick();
    skillArray[currentIndex]->twoclickSkill(card, gem);
}

// --- State and queries

void SkillManage::reset() {
    haveCardSprite = nullptr;
    twoclickCardSprite = nullptr;
    twoclickSushiSprite = nullptr;
    useSkillCard = nullptr;
    currentIndex = 0;
    isNoGainRemove = false;
    isTwoclickDone = false;
    isSkillEnd = false;
    isIdle = true;
}

void SkillManage::skillAllClear() {
    for (Skill* slot : skillArray) slot->skillClear();
    targetCSArray.clear();
    CommandData::getInstance()->skillRanQueue = {};
    CommandData::getInstance()->percentRanQueue = {};
    for (EventSkill_Data* event : eventSkillList) delete event;
    eventSkillList.clear();
    log("%s", "SkillManage__skillAllClear清空");
}

void SkillManage::resetLockStage() {
    if (currentIndex < skillArray.size()) skillArray[currentIndex]->resetLockStage();
}

void SkillManage::SynSkillArray(bool withTable) {
    for (Skill* slot : skillArray) synData(slot, withTable);
}

void SkillManage::resetAllSPHurtMember() {
    for (Army* army : {myArmy, enemyArmy}) {
        if (!army) continue;
        for (CardSprite* card : army->cards) card->ResetHurtMember();
    }
}

bool SkillManage::ISOpenTwoclick_CardSprite() {
    return currentIndex < skillArray.size() && skillArray[currentIndex]->isOpenTwoclickCardSprite;
}
bool SkillManage::ISOpenTwoclick_SushiSprite() {
    return currentIndex < skillArray.size() && skillArray[currentIndex]->isOpenTwoclickSushiSprite;
}
bool SkillManage::ISTableLock() {
    return currentIndex < skillArray.size() && skillArray[currentIndex]->isTableLock;
}
bool SkillManage::ISHaveSkill() {
    return !skillArray.empty();
}
bool SkillManage::ISPassive() {
    return std::any_of(skillArray.begin(), skillArray.end(),
                       [](const Skill* slot) { return slot->isActive && slot->isSilent(); });
}
bool SkillManage::ISHaveTargetSkill(int logicId) {
    return getTargetSkill(logicId) != nullptr;
}

Skill* SkillManage::getTargetSkill(int logicId) {
    auto found = std::find_if(skillArray.begin(), skillArray.end(), [=](const Skill* slot) {
        return slot->isActive && slot->logicStage == logicId;
    });
    return found == skillArray.end() ? nullptr : *found;
}

void SkillManage::targetSkillWork(int logicId) {
    for (Skill* slot : skillArray) {
        if (slot->isActive && slot->logicStage == logicId) slot->skillWork(haveCardSprite, false);
    }
}

void SkillManage::getTargetCSArray(Skill* slot) {
    slot->createSelectCSArray(true);
    targetCSArray = slot->tempcsArray;
}

bool SkillManage::isReady(CardSprite* card) {
    return card && card->isLive && card->isCanSkill && card->ISCanUseSkill() && mayAim(card, nullptr);
}

bool SkillManage::mayAim(CardSprite* caster, CardSprite* picked) {
    Skill row;
    synData(&row, true);
    row.haveCardSprite = caster;
    bool wantsPick = picked;
    for (SkillData* skill : caster->skillDataArray) {
        if (!skill->ISMainSkill()) continue;
        for (SkillCoreData* one : skill->rows) {
            const SkillLogic& logic = skillLogic(one->logicStage);
            if (!one->wantsPick() || !logic.offers) continue;
            row.initSkillData(one);
            const Choice choice = logic.offers(row);
            if (picked ? std::ranges::count(row.cardsToPick(choice), picked) > 0 : row.canPick(choice))
                return true;
            wantsPick = true;
        }
    }
    return !wantsPick;
}

bool SkillManage::hasActed() const {
    return std::any_of(skillArray.begin(), skillArray.begin() + currentIndex,
                       [](const Skill* slot) { return slot->isActive; });
}

bool SkillManage::mayPick() const {
    return queue == Queue::Cast && CGameData::getInstance()->skillUseOpen;
}

void SkillManage::SynChangeTableLogic(Skill* slot) {
    for (int cell = 0; slot->table && cell < board::cells; ++cell) {
        SushiSprite* gem = slot->table[cell];
        removeTable[static_cast<size_t>(cell)] = gem && gem->getIsNeedRemove() ? 1 : 0;
    }
}

void SkillManage::initTable() {
    for (int cell = 0; table && cell < board::cells; ++cell) {
        SushiSprite* gem = table[cell];
        if (gem)
            gem->setIsNeedRemove(gem->isClearing || gem->isHeld ||
                                 removeTable[static_cast<size_t>(cell)] != 0);
    }
}
