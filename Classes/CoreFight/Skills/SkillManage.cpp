#include "CoreFight/Skills/SkillManage.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/CommandData.h"
#include "CoreFight/Effects/SkillEffectManager.h"
#include "CoreFight/Skills/Skill.h"
#include "CoreFight/Skills/SkillData.h"
#include "CoreFight/Skills/SkillLogics.h"
#include "Parse/CGameData.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"

// How a skill runs: `skillArrayWork` runs the row in the current slot. When the row has finished, it calls
// `skillOver`, which posts "cmd_skillover". The manager observes this message itself and runs the next slot.
// After the last one, `endQueue` (SkillManageEnd.cpp) shows the skill and passes the turn.
//
// If a row needs a pick, it does not call `skillOver`. The skill stops there until `twoclickSkill` brings the
// player's pick.

namespace {

constexpr int slots = 6;

// Damage comes late, so that earlier rows can increase it.
enum class Phase { Preparation, Damage, Transformation, LastRaise };

Phase phaseOf(const Skill* slot) {
    const bool wantsToRunLast = slot->logicValue(1) == 1;
    switch (slot->logicStage) {
        case Logic::Damage: return Phase::Damage;
        case Logic::Transform: return Phase::Transformation;
        case Logic::Raise: return wantsToRunLast ? Phase::LastRaise : Phase::Preparation;
        default: return Phase::Preparation;
    }
}

// Rows run by phase, then by the number of their logic. Of equal rows, those with a pick run first.
bool runsBefore(const Skill* a, const Skill* b) {
    auto key = [](const Skill* slot) {
        const bool isUnused = !slot->isActive;
        if (isUnused) return std::make_tuple(isUnused, Phase::Preparation, 0, 0);
        return std::make_tuple(isUnused, phaseOf(slot), slot->logicStage, -slot->dothing);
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
}

SkillManage* SkillManage::getInstance() {
    static auto* manager = new SkillManage;
    return manager;
}

void SkillManage::initObserver() {
    NotificationCenter::getInstance()->addObserver(this, &SkillManage::skillArrayWork, "cmd_skillover");
}

void SkillManage::setArmy(Army* mine, Army* enemy) {
    SkillBase::setArmy(mine, enemy);
    isOwnFirst = CGameData::getInstance()->isMyTurn;
    isChangeRight = true;
    isBeingShown = isExtraTurnDue = false;
    shownCasters.clear();
    ++battleNumber;
    pendingSteps = 0;
    dueSteps.clear();
}

void SkillManage::reset() {
    static_cast<RunningSkill&>(*this) = {};
    haveCardSprite = nullptr;
    twoclickCardSprite = nullptr;
    twoclickSushiSprite = nullptr;
    useSkillCard = nullptr;
    isNoGainRemove = false;
    isSkillEnd = false;
    isIdle = true;
}

void SkillManage::skillAllClear() {
    for (Skill* slot : skillArray) slot->skillClear();
    targetCSArray.clear();
    CommandData::getInstance()->skillRanQueue = {};
    CommandData::getInstance()->percentRanQueue = {};
    eventSkillList.clear();
    log("%s", "SkillManage__skillAllClear清空");
}

// --- The start of a skill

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

void SkillManage::beginQueue(CardSprite* card, Pick made) {
    static_cast<RunningSkill&>(*this) = {};
    isIdle = false;
    caster = card;
    haveCardSprite = card;
    isTwoclickDone = made.card || made.gem;
    twoclickCardSprite = made.card;
    twoclickSushiSprite = made.gem;
    if (kind == Kind::Cast) {
        energyPaid = card->mp;
        card->mp = 0;
        CGameData::getInstance()->skillUseOpen = CGameData::getInstance()->isMyTurn;
        casterPlace = gethaveCardSpriteIndex();
        notePick();
    }
    SkillEffectManager::getInstance()->resetCalculatedData();
    skillSort();
    createBufNum();
}

void SkillManage::notePick() {
    pickedPlace = gettwoclickCardSpriteIndex();
    pickedCell = gettwoclickShushiIndex();
}

void SkillManage::skillSort() {
    const auto& numbersToSend = CommandData::getInstance()->skillRanQueue;
    sharingDrawsBegin = numbersToSend.size();
    shareTargets();
    sharingDrawsEnd = numbersToSend.size();
    std::stable_sort(skillArray.begin(), skillArray.end(), runsBefore);
}

// Chooses the targets that several rows share, if the skill has such rows.
void SkillManage::shareTargets() {
    SynSkillArray();
    const auto sharing = std::ranges::find_if(
        skillArray, [](const Skill* slot) { return slot->isActive && slot->isShareTarget; });
    hasShareTarget = false;  // otherwise the row would get the shared targets instead of choosing its own
    if (sharing == skillArray.end()) return;
    getTargetCSArray(*sharing);
    hasShareTarget = true;
}

void SkillManage::getTargetCSArray(Skill* slot) {
    slot->createSelectCSArray(true);
    targetCSArray = slot->tempcsArray;
}

void SkillManage::createBufNum() {
    Skill* counting = getTargetSkill(Logic::CountForOthers);
    if (!counting) return;
    counting->createBuffData();
    buffData->setBuffData(counting->buffData.get());
    bufSkill = counting;
    isBufNum = true;
}

// --- From row to row

// Counting and modifying rows have no turn of their own. They run together with the row that they change.
bool SkillManage::runsInTurn(const Skill* slot) const {
    const int logic = slot->logicStage;
    if (!slot->isActive) return false;
    if (kind == Kind::Trigger) return logic == Logic::InstallTrigger;
    return logic != Logic::InstallTrigger && logic != Logic::CountForOthers && logic != Logic::ModifyAmounts;
}

void SkillManage::skillArrayWork(Ref*) {
    if (currentIndex >= skillArray.size()) return endQueue();
    Skill* slot = skillArray[currentIndex];
    if (!runsInTurn(slot)) return skillOver();
    if (isBufNum && slot->logicStage == buffData->targetLogicStage) {
        createBufNum();  // again, because earlier rows have changed cards and gems
        slot->buffData = buffData;
    }
    slot->skillWork(haveCardSprite, true);
}

void SkillManage::skillOver() {
    if (currentIndex >= skillArray.size()) return;
    Skill* slot = skillArray[currentIndex];
    if (slot->isActive) {
        if (slot->wantsPick()) isTwoclickDone = true;
        if (slot->logicStage != Logic::GrantBonus) resetLockStage();
        const bool changesGems = slot->logicStage >= Logic::Recolour && slot->logicStage <= Logic::BurnGems;
        if (changesGems) SynChangeTableLogic(slot);
    }
    const bool wasActive = slot->isActive;
    ++currentIndex;
    post("cmd_skillover", haveCardSprite);  // runs all other slots, and ends the skill
    // The board clears the marked gems. It may not exist yet when an army is built.
    if (!wasActive && !isForArmy()) post("cmd_refreshAndremove");
}

void SkillManage::twoclickSkill(CardSprite* card, SushiSprite* gem) {
    if (currentIndex >= skillArray.size()) return;
    twoclickCardSprite = card;
    twoclickSushiSprite = gem;
    notePick();
    shareTargetsAgain();
    skillArray[currentIndex]->twoclickSkill(card, gem);
}

void SkillManage::SynChangeTableLogic(Skill* slot) {
    for (int cell = 0; slot->table && cell < board::cells; ++cell) {
        SushiSprite* gem = slot->table[cell];
        removeTable[static_cast<size_t>(cell)] = gem && gem->getIsNeedRemove() ? 1 : 0;
    }
}

// --- Bonuses and triggers

void SkillManage::setCaster(CardSprite* card) {
    haveCardSprite = card;
    SynSkillArray();
}

void SkillManage::runSkill(SkillData* skill) {
    runForArmy(skill, Kind::Bonus);
}

void SkillManage::runTriggerSkill(SkillData* skill) {
    runForArmy(skill, Kind::Trigger);
}

SkillManage::Kind SkillManage::setKind(Kind newKind) {
    isEventSkill = newKind == Kind::Event;
    isTriggerSkill = newKind == Kind::Trigger;
    return std::exchange(kind, newKind);
}

// If a new card joins the battle during a cast, its bonuses interrupt that cast. So they run in slots of
// their own, and the cast continues afterwards.
void SkillManage::runForArmy(SkillData* skill, Kind newKind) {
    const Kind interruptedKind = setKind(newKind);
    const RunningSkill interrupted = std::exchange(static_cast<RunningSkill&>(*this), {});
    const std::vector<Skill*> interruptedSlots = std::exchange(skillArray, {});

    createSkillArray();
    SynSkillArray();
    createSkill(skill);
    skillArrayWork(nullptr);
    destroySkill();

    setKind(interruptedKind);
    static_cast<RunningSkill&>(*this) = interrupted;
    skillArray = interruptedSlots;
    if (caster) setCaster(caster);
}

// --- What can be cast and picked

bool SkillManage::isReady(CardSprite* card) {
    return card && card->isLive && card->isCanSkill && card->ISCanUseSkill() && mayAim(card, nullptr);
}

bool SkillManage::mayAim(CardSprite* card, CardSprite* picked) {
    Skill row;
    synData(&row, true);
    row.haveCardSprite = card;
    bool needsMatch = picked;  // a skill that asks for no pick cannot be aimed at a card
    for (SkillData* skill : card->skillDataArray) {
        if (!skill->ISMainSkill()) continue;
        for (SkillCoreData* one : skill->rows) {
            const SkillLogic& logic = skillLogic(one->logicStage);
            if (!one->wantsPick() || !logic.offers) continue;
            row.initSkillData(one);
            const Choice choice = logic.offers(row);
            const bool isOffered = std::ranges::count(row.cardsToPick(choice), picked) > 0;
            if (picked ? isOffered : row.canPick(choice)) return true;
            needsMatch = true;
        }
    }
    return !needsMatch;
}

bool SkillManage::mayPick() const {
    return kind == Kind::Cast && CGameData::getInstance()->skillUseOpen;
}

bool SkillManage::hasActed() const {
    return std::any_of(skillArray.begin(), skillArray.begin() + currentIndex,
                       [](const Skill* slot) { return slot->isActive; });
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

void SkillManage::resetLockStage() {
    if (currentIndex < skillArray.size()) skillArray[currentIndex]->resetLockStage();
}

// --- The slots

void SkillManage::createSkillArray() {
    for (int i = 0; i < slots; ++i) addSkill(new Skill);
    skillArray.front()->isActive = true;  // so that the skill editor starts with a row
}

void SkillManage::addSkill(Skill* slot) {
    skillArray.push_back(slot);
}

void SkillManage::destroySkill() {
    bufSkill = nullptr;
    for (Skill* slot : skillArray) delete slot;
    skillArray.clear();
}

void SkillManage::SynSkillArray(bool withTable) {
    for (Skill* slot : skillArray) synData(slot, withTable);
}

Skill* SkillManage::getTargetSkill(int logicId) {
    const auto found = std::ranges::find_if(
        skillArray, [logicId](const Skill* slot) { return slot->isActive && slot->logicStage == logicId; });
    return found == skillArray.end() ? nullptr : *found;
}

void SkillManage::targetSkillWork(int logicId) {
    for (Skill* slot : skillArray) {
        if (slot->isActive && slot->logicStage == logicId) slot->skillWork(haveCardSprite, false);
    }
}

void SkillManage::resetAllSPHurtMember() {
    for (Army* army : {myArmy, enemyArmy}) {
        if (!army) continue;
        for (CardSprite* card : army->cards) card->ResetHurtMember();
    }
}
