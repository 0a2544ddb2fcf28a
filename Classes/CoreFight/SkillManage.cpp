/*
 * Runs the rows of a skill as a queue over six reusable slots. A cast, an event or a bonus loads
 * the slots; `skillArrayWork` starts the slot at `currentIndex`, and `skillOver` moves the index
 * and posts `cmd_skillover`, which leads back to `skillArrayWork`. Past the last slot `endQueue`
 * finishes according to `queue`, the kind of run, and clears the shared state. Skills set off by
 * events wait in a list while `isIdle` is false. In a duel one device records the numbers it draws
 * and the other replays them in the same order, so the order of draws must not differ.
 */
#include "CoreFight/SkillManage.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "CoreFight/Army.h"
#include "CoreFight/BoardRules.h"
#include "CoreFight/CardSprite.h"
#include "CoreFight/CommandData.h"
#include "CoreFight/GameMath.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skill.h"
#include "CoreFight/SkillData.h"
#include "CoreFight/SkillEffectManager.h"
#include "CoreFight/SushiSprite.h"
#include "NetWork/HelperPVP.h"
#include "Parse/CGameData.h"
#include "Tools/ParseData.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Actions.h"

namespace {

constexpr int slots = 6;
// Marks the one pending action that ends a presentation, so that a newer one can stop it.
constexpr int presentationTag = 30100;
// The values of `logicStage` that the manager treats specially. An ordinary queue passes over
// Count, Modify and Install; a trigger queue runs Install alone.
enum Logic {
    Damage = 0,
    LastOfBoard = 6,
    Raise = 9,
    Count = 12,
    Modify = 19,
    Install = 21,
    Bonus = 22,
    Transform = 28
};

void post(const char* name, Ref* object = nullptr) {
    NotificationCenter::getInstance()->postNotification(name, object);
}

// Damage comes late, so that the rows before it can add to it; what a card becomes comes after that.
int orderClass(const Skill* slot) {
    // Damage has the lowest number, 0, and would run first if only the numbers were compared.
    if (slot->logicStage == Damage) return 1;
    if (slot->logicStage == Transform) return 2;
    if (slot->logicStage == Raise && slot->logicValue(1) == 1) return 3;
    return 0;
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
    // This flag comes before there is a row; `createSkill` clears it when it loads a skill.
    skillArray.front()->isActive = true;
}

void SkillManage::addSkill(Skill* slot) {
    skillArray.push_back(slot);
}

void SkillManage::initObserver() {
    NotificationCenter::getInstance()->addObserver(this, &SkillManage::skillArrayWork, "cmd_skillover");
}

void SkillManage::destroySkill() {
    // `bufSkill` points into `skillArray` and would dangle after the loop.
    bufSkill = nullptr;
    for (Skill* slot : skillArray) delete slot;
    skillArray.clear();
}

void SkillManage::setArmy(Army* mine, Army* enemy) {
    SkillBase::setArmy(mine, enemy);
    // Kept for the whole battle, because `isMyTurn` changes; `runEvent` needs it to give a card's
    // side the same value on both devices.
    isOwnFirst = CGameData::getInstance()->isMyTurn;
    isChangeRight = true;  // another battle begins
    isExtraTurnDue = false;
}

// --- Loading and starting

void SkillManage::createSkill(SkillData* skill) {
    // Slots are reused, so all are switched off first. A skill of 2 rows then leaves slots 2 to 5
    // off, and a null skill leaves all six off.
    for (Skill* slot : skillArray) slot->isActive = false;
    if (!skill) return;
    if (skill->rows.size() > skillArray.size())
        log("a skill has %zu rows, %zu of them run", skill->rows.size(), skillArray.size());
    for (size_t i = 0; i < std::min(skill->rows.size(), skillArray.size()); ++i) {
        skillArray[i]->initSkillData(skill->rows[i]);
        skillArray[i]->isActive = true;
    }
}

void SkillManage::UseSkill(CardSprite* card, int skillId, bool defer) {
    SkillData* skill = ParseData::getInstance()->getSkillData(format("%d_skill", skillId));
    // `isEventSkill` counts for one call: it is read and cleared here, even if the skill turns out
    // not to exist. The former `queue` comes back at the end, so a skill started from within
    // `endCast` leaves the cast's own kind intact.
    const Queue before =
        std::exchange(queue, std::exchange(isEventSkill, false) ? Queue::Event : Queue::Cast);
    if (skill) {
        createSkill(skill);
        skill->release();
        isUseSkill = true;
        useSkillCard = card;
        // From here on `useEventSkill` only appends to its list, so no event can reload the slots
        // under the running queue.
        isIdle = false;
        currentIndex = 0;
        isTwoclickDone = false;
        twoclickCardSprite = nullptr;
        twoclickSushiSprite = nullptr;
        SkillEffectManager::getInstance()->resetCalculatedData();
        if (queue == Queue::Cast) CGameData::getInstance()->skillUseOpen = true;
        haveCardSprite = card;
        skillSort();
        createBufNum();
        // With `defer` the slots are loaded, sorted and counted, but the first step is left to the
        // caller.
        if (!defer) skillArrayWork(card);
        isIdle = true;
        isUseSkill = false;
    } else {
        log("no skill %d to use", skillId);
    }
    queue = before;
}

// An army can be built while a cast is under way: a card is called in. The cast keeps its own slots.
void SkillManage::runSkill(SkillData* skill) {
    const Queue before = std::exchange(queue, Queue::Bonus);
    const bool interrupts = !isIdle;
    // The inner queue ends through `endQueue`, which clears the index, the shared targets and the
    // marks, and `destroySkill` clears `bufSkill`. The cast needs all of them afterwards, so
    // copies are kept.
    auto cast = std::make_tuple(currentIndex, isTwoclickDone, isBufNum, hasShareTarget, targetCSArray,
                                removeTable, bufSkill, buffData);
    std::vector<Skill*> slotsOfCast;
    if (interrupts) {
        slotsOfCast.swap(skillArray);
        createSkillArray();
        SynSkillArray(true);
        currentIndex = 0;
    }
    // These rows are not sorted; they run in the order of the skill's data.
    createSkill(skill);
    skillArrayWork(nullptr);
    if (interrupts) {
        // Must come before the swap, or it would delete the slots of the cast instead of the
        // temporary ones.
        destroySkill();
        skillArray.swap(slotsOfCast);
        std::tie(currentIndex, isTwoclickDone, isBufNum, hasShareTarget, targetCSArray, removeTable, bufSkill,
                 buffData) = cast;
        // The inner `endQueue` has set this to true. Left so, a new event would start in the
        // middle of the cast.
        isIdle = false;
    }
    queue = before;
}

void SkillManage::runTriggerSkill(SkillData* skill) {
    // Turns the choice of rows around for this run and makes `endQueue` return early.
    isTriggerSkill = true;
    runSkill(skill);
    isTriggerSkill = false;
}

void SkillManage::skillSort() {
    queueCaster = haveCardSprite;
    auto& told = CommandData::getInstance()->skillRanQueue;
    sortDrawsBegin = told.size();
    sortSlots();
    // Sorting may draw numbers, and `twoclickSkill` must find them again. With 3 numbers before
    // and 5 after, 2 were drawn from position 3 on. A device that replays takes numbers out
    // instead: with 3 before and 1 after, the minimum is 1 and the count 0, where a plain
    // subtraction would wrap around.
    sortDrawsCount = told.size() - std::min(sortDrawsBegin, told.size());
}

void SkillManage::sortSlots() {
    SynSkillArray(true);
    hasShareTarget = false;
    auto sharing = std::find_if(skillArray.begin(), skillArray.end(),
                                [](const Skill* slot) { return slot->isActive && slot->isShareTarget; });
    // The first active sharing row, in the order before the sort, picks the targets for the
    // others.
    if (sharing != skillArray.end()) {
        getTargetCSArray(*sharing);
        hasShareTarget = true;
    }
    // The key puts unused slots last, then the late classes, then orders by rising `logicStage`
    // and falling `dothing`. Logics 0, 28, 6 and 4 run as 4, 6, 0, 28. Late rows have zeros in the
    // last two places, so rows of one late class keep their order.
    std::stable_sort(skillArray.begin(), skillArray.end(), [](const Skill* a, const Skill* b) {
        auto key = [](const Skill* slot) {
            if (!slot->isActive) return std::make_tuple(true, 0, 0, 0);
            const int late = orderClass(slot);
            return std::make_tuple(false, late, late ? 0 : slot->logicStage, late ? 0 : -slot->dothing);
        };
        return key(a) < key(b);
    });
}

// Lets the Count row work out its numbers and passes them to the manager's `buffData`. Without an
// active Count row nothing changes. It may be called again when earlier steps have changed what is
// counted.
void SkillManage::createBufNum() {
    Skill* counting = getTargetSkill(Count);
    if (!counting) return;
    counting->createBuffData();
    buffData->setBuffData(counting->buffData.get());
    bufSkill = counting;
    isBufNum = true;
}

// --- Stepping

void SkillManage::skillArrayWork(Ref*) {
    if (currentIndex >= skillArray.size()) return endQueue();
    // Bonus queues are left out because `skillSort`, which sets `queueCaster`, does not run for
    // them; the value may belong to the cast they interrupt.
    if (queue != Queue::Bonus && queueCaster && queueCaster != haveCardSprite) {
        haveCardSprite = queueCaster;  // a card that was called in has taken its place
        SynSkillArray(false);
    }
    Skill* slot = skillArray[currentIndex];
    const int logic = slot->logicStage;
    const bool runs =
        isTriggerSkill ? logic == Install : logic != Count && logic != Modify && logic != Install;
    // A row that is passed over still goes through `skillOver`, since only that moves the index.
    if (!slot->isActive || !runs) return skillOver();
    // The count was first made before any row ran. It is made again just before the row that uses
    // it, so that it includes what the earlier rows did.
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
        // The index must move before the post: the observer steps on from it and would meet the
        // same slot again.
        ++currentIndex;
        post("cmd_skillover", haveCardSprite);
        // Bonuses change no board, and there may be none yet.
        if (queue != Queue::Bonus) post("cmd_refreshAndremove");
        return;
    }
    if (slot->dothing == 1) isTwoclickDone = true;
    // This and the copy of the marks belong to the finished row, so both come before the index
    // moves.
    if (slot->logicStage != Bonus) resetLockStage();
    if (slot->logicStage >= 1 && slot->logicStage <= LastOfBoard) SynChangeTableLogic(slot);
    ++currentIndex;
    post("cmd_skillover", haveCardSprite);
}

void SkillManage::twoclickSkill(CardSprite* card, SushiSprite* gem) {
    if (currentIndex >= skillArray.size()) return;
    twoclickCardSprite = card;
    twoclickSushiSprite = gem;

    // The other device sorts once, with the pick: the numbers drawn now stand for those drawn before it.
    auto& told = CommandData::getInstance()->skillRanQueue;
    std::queue<int> before;
    const auto* game = CGameData::getInstance();
    const bool tells = game->isRealPvp && game->isMyTurn;
    if (tells) before.swap(told);
    // The pick can change the shared targets, so they are chosen again. If the keys of the rows
    // are unchanged, the stable sort keeps their order and `currentIndex` still means the waiting
    // row.
    sortSlots();
    if (tells) {
        std::queue<int> drawnNow;
        drawnNow.swap(told);
        // Rebuilds the record with the new draws in place of the old ones. With 7, 3, 5, 9
        // recorded, a start of 1, a count of 2 and 4, 8 drawn now, the result is 7, 4, 8, 9.
        for (size_t i = 0; !before.empty(); ++i, before.pop()) {
            if (i == sortDrawsBegin) {
                for (; !drawnNow.empty(); drawnNow.pop()) told.push(drawnNow.front());
            }
            if (i < sortDrawsBegin || i >= sortDrawsBegin + sortDrawsCount) told.push(before.front());
        }
        // The loop inserts nothing if the old record ends at or before `sortDrawsBegin`; the new
        // draws then go to the end.
        for (; !drawnNow.empty(); drawnNow.pop()) told.push(drawnNow.front());
    }
    skillArray[currentIndex]->twoclickSkill(card, gem);
}

// --- The end of a queue

void SkillManage::endQueue() {
    // Read before anything is finished, because `endCast` may run waiting skills that reload the
    // slots. A cast whose first row is a Bonus skips `endCast`, so it neither tells the other
    // device nor passes the turn.
    const bool isBonus = skillArray.front()->isActive && skillArray.front()->logicStage == Bonus;
    const bool isCast = queue == Queue::Cast && !isBonus;
    isIdle = !isCast;  // what the end of a cast sets off waits for it
    isTwoclickDone = false;
    targetCSArray.clear();
    hasShareTarget = false;
    isBufNum = false;
    currentIndex = 0;
    log("SkillOver");
    if (isTriggerSkill) return;
    if (isCast) endCast();
    if (queue == Queue::Event) endEvent();
    // Only now, because `endCast` and `endEvent` still write these marks to the gems.
    removeTable.fill(0);
    // A bonus can run inside a cast, whose cards still need their hurt values.
    if (queue != Queue::Bonus) resetAllSPHurtMember();
    for (Skill* slot : skillArray) slot->resetData();
    resetData();
}

void SkillManage::endCast() {
    auto* game = CGameData::getInstance();
    isSkillEnd = true;
    // Sent before the waiting skills run, since each of them replaces the caster and clears the
    // pick that the command names.
    if (game->skillUseOpen) {
        HelperPVP::getInstance()->fight_command_fightSkill(
            gethaveCardSpriteIndex(), gettwoclickCardSpriteIndex(), gettwoclickShushiIndex());
    }
    // A weak pointer, because the card may be gone once the waiting skills have run;
    // `haveCardSprite` is set back from it.
    const WeakPtr<CardSprite> caster = haveCardSprite;
    // A row that cleared the flag keeps the turn once; the next cast passes it again unless told
    // otherwise.
    const bool passesTurn = std::exchange(isChangeRight, true);
    initTable();
    // Without a presentation the closing notification is still due, so it is scheduled here.
    if (!present(caster)) endPresentationLater(caster);
    post("cmd_refreshAndremove");  // before others mark gems
    isIdle = true;
    runWaitingSkills();
    haveCardSprite = caster;
    SynSkillArray(false);

    if (passesTurn) {
        post("cmd_changeright");
    } else {
        // The action scheduled above reads this when it runs and then announces the extra turn.
        isExtraTurnDue = true;
        PlayLayer::ISLockSkill = false;
        if (!game->isRealPvp && caster && caster->tagID > 3) post("cmd_ailogic");
    }
    post("cmd_skillbulleteffect", caster);
}

// It leaves the turn as it was.
void SkillManage::endEvent() {
    const bool clearsGems =
        std::any_of(removeTable.begin(), removeTable.end(), [](int mark) { return mark != 0; });
    // An event that marks no gem must not make the tally believe that a queue has ended, but a
    // flag that is already set stays.
    isSkillEnd = isSkillEnd || clearsGems;
    initTable();
    present(haveCardSprite);
}

// The battle shows what the skill did; how long that takes, the caster's animation says.
bool SkillManage::present(CardSprite* caster) {
    // Passive skills and casts without a card have no animation to wait for, so their hurts appear
    // at once.
    if (ISPassive() || !caster) {
        showWaitingHurts();
        return false;
    }
    post("cmd_skilleffectstart");
    endPresentationLater(caster);
    return true;
}

void SkillManage::endPresentationLater(CardSprite* caster) {
    // A later presentation replaces the pending end, so `cmd_skilleffectover` waits for the newer
    // caster's animation. An extra turn still due is not lost, as the flag outlives the stopped
    // action.
    stopActionByTag(presentationTag);
    auto* end = sequence(wait(caster ? caster->skillAniTime : 0), call([this] {
                             post("cmd_skilleffectover");
                             if (std::exchange(isExtraTurnDue, false)) post("cmd_displayExtrahuihe");
                         }));
    end->setTag(presentationTag);
    runAction(end);
}

void SkillManage::showWaitingHurts() {
    for (Army* army : {myArmy, enemyArmy}) {
        if (!army) continue;
        // A copy with weak pointers, because the posts below may take cards out of the army or
        // destroy them during the loop.
        const std::vector<WeakPtr<CardSprite>> cards(army->cards.begin(), army->cards.end());
        for (CardSprite* card : cards) {
            if (!card) continue;
            if (!card->hurtNumArray.empty()) {
                post("cmd_dishurt", card);
            } else if (card->currentHp <= 0 && !(card->hurtNumLayer && card->hurtNumLayer->isBusy())) {
                post("cmd_fightremovedeadcard", card);
            }
        }
    }
}

void SkillManage::cancelCast() {
    // The card and the lock come before `reset`, which clears the caster and sets the index to 0;
    // the lock belongs to the slot at the old index.
    CardSprite* card = haveCardSprite;
    resetLockStage();
    reset();
    PlayLayer::ISLockSkill = false;
    // The card gets its full `mp` back, so the skill can be cast again.
    if (card) card->mp = card->f_maxmp;
    post("cmd_refresh");
    post("cmd_refreshAndremove");
}

// --- Skills that events have set off

void SkillManage::useEventSkill(CardSprite* card, int skillId, CardSprite* borrowed) {
    // The list owns the entry until `runWaitingSkills` takes it out or `skillAllClear` deletes it.
    eventSkillList.push_back(new EventSkill_Data{card, skillId, borrowed});
    if (isIdle) runWaitingSkills();
}

void SkillManage::runWaitingSkills() {
    // An event's skill may set off another one. The inner call returns here, and the outer loop
    // finds the new entry, so events run one after the other and not nested.
    if (isRunningWaiting) return;
    isRunningWaiting = true;
    while (!eventSkillList.empty()) {
        // Taken off the list before it runs, so changes to the list meanwhile cannot touch it. An
        // entry whose card is gone is dropped.
        const std::unique_ptr<EventSkill_Data> event(eventSkillList.front());
        eventSkillList.pop_front();
        if (event->cardSprite) runEvent(*event);
    }
    isRunningWaiting = false;
}

void SkillManage::runEvent(const EventSkill_Data& event) {
    CardSprite* card = event.cardSprite;
    const WeakPtr<CardSprite> alive = card;
    card->turnStage = card->triggerStage = -1;  // it has had its effect
    if (event.borrowed) card->borrowSkillCard = event.borrowed;
    // Rows of an event may change this flag, but the turn belongs to the cast, so the old value
    // returns after the run.
    const bool passesTurn = isChangeRight;

    // Starts the event's own number sequence from values of the battle instead of sent numbers.
    // The counter makes a card's next event differ. With counter 2 and colours 1 and 4, the first
    // steps give 2 * 31 + 1 = 63 and 63 * 31 + 4 = 1957.
    eventChance = card->eventSkillsUsed++;
    for (int colour : CGameData::getInstance()->pvpInitBoard)
        eventChance = eventChance * 31 + uint64_t(colour);
    eventChance = eventChance * 31 + uint64_t(card->arrayID);
    // Side and first turn are compared, not used alone, because each device sees them from its own
    // end. A card with `tagID` 2 where `isOwnFirst` is true and 5 where it is false adds 1 on
    // both.
    eventChance = eventChance * 31 + ((card->tagID <= 3) == isOwnFirst ? 1 : 0);

    isEventSkill = true;
    UseSkill(card, event.skillID, false);
    isChangeRight = passesTurn;
    // Set again because the skill itself may have changed the stages, and only if the card has
    // survived it.
    if (alive) card->turnStage = card->triggerStage = -1;
}

// --- State and queries

void SkillManage::reset() {
    // Forgets the caster, the pick and the position, but leaves the slots, the shared targets and
    // the waiting events as they are.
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
    // Numbers left over here would be taken for the first draws of the next skill.
    CommandData::getInstance()->skillRanQueue = {};
    CommandData::getInstance()->percentRanQueue = {};
    for (EventSkill_Data* event : std::exchange(eventSkillList, {})) delete event;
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
    // Like the next two queries, it asks only the slot at the current index and answers false past
    // the last one.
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
    // One active row of type 1 is enough to make the whole skill passive.
    return std::any_of(skillArray.begin(), skillArray.end(),
                       [](const Skill* slot) { return slot->isActive && slot->type == 1; });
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
    // Runs the rows directly, outside the steps of the queue: the index stays, and logics that the
    // queue passes over can run too.
    for (Skill* slot : skillArray) {
        if (slot->isActive && slot->logicStage == logicId) slot->skillWork(haveCardSprite, false);
    }
}

void SkillManage::getTargetCSArray(Skill* slot) {
    slot->createSelectCSArray(true);
    targetCSArray = slot->tempcsArray;
}

bool SkillManage::mayPick() const {
    // Events and bonuses never ask for a pick; a cast does so only while `skillUseOpen` is set.
    return queue == Queue::Cast && CGameData::getInstance()->skillUseOpen;
}

void SkillManage::SynChangeTableLogic(Skill* slot) {
    for (int cell = 0; slot->table && cell < board::cells; ++cell) {
        SushiSprite* gem = slot->table[cell];
        // Each cell is written anew, so a mark from an earlier row lasts only if its gem is still
        // flagged.
        removeTable[static_cast<size_t>(cell)] = gem && gem->getIsNeedRemove() ? 1 : 0;
    }
}

void SkillManage::initTable() {
    for (int cell = 0; table && cell < board::cells; ++cell) {
        SushiSprite* gem = table[cell];
        // Also takes the flag from gems without a mark, except those already being cleared.
        if (gem) gem->setIsNeedRemove(gem->isClearing || removeTable[static_cast<size_t>(cell)] != 0);
    }
}

// --- The random numbers of a duel

int SkillManage::getPVPRanNum(int drawn) {
    const auto* game = CGameData::getInstance();
    if (!game->isRealPvp) return drawn;
    auto& told = CommandData::getInstance()->skillRanQueue;
    if (game->isMyTurn) {
        told.push(drawn);
        return drawn;
    }
    // The device that replays gets 0 when nothing is left; `draw` brings that into its range.
    if (told.empty()) return 0;
    const int number = told.front();
    told.pop();
    return number;
}

int SkillManage::getPVPRanPercentNum(int percent, bool noSend) {
    const auto* game = CGameData::getInstance();
    if (!game->isRealPvp) return percent;
    if (game->isMyTurn) {
        if (!noSend) HelperPVP::getInstance()->fight_command_sendRanNum(percent);
        return percent;
    }
    // Nothing was sent for such a number, so the queue of percentages must stay untouched.
    if (noSend) return 1;
    auto& told = CommandData::getInstance()->percentRanQueue;
    if (told.empty()) {
        log("%s", "出现随机数不够——————————————————ranNUM_MagicArray");
        return 0;
    }
    const int number = told.front();
    told.pop();
    log("ranNUM_MagicArray使用随机数——————————————————%d", number);
    return number;
}

int SkillManage::draw(int low, int high) {
    auto* manager = getInstance();
    if (CGameData::getInstance()->isRealPvp && manager->queue == Queue::Event)
        return manager->drawForEvent(low, high);
    // The number is always passed on, even for an empty range, so that both devices record and
    // take equally many. A missing number, 0, becomes 2 in the range 2 to 5. An empty range
    // returns `low`, because `std::clamp` needs ordered bounds.
    const int number = manager->getPVPRanNum(GameMath::getInstance()->getRand(low, high));
    return low > high ? low : std::clamp(number, low, high);
}

bool SkillManage::canDraw() const {
    const auto* game = CGameData::getInstance();
    // Says no only on the device that replays, outside events, when no recorded number is left.
    return !game->isRealPvp || game->isMyTurn || queue == Queue::Event ||
           !CommandData::getInstance()->skillRanQueue.empty();
}

int SkillManage::drawForEvent(int low, int high) {
    // A linear congruential step that wraps at 64 bits. Its low bits repeat quickly, so the shift
    // keeps the upper 31. If these give 17, the range 2 to 5 yields 2 + 17 % 4 = 3. The state
    // moves on even when the range has a single value.
    eventChance = eventChance * 6364136223846793005u + 1442695040888963407u;
    return high <= low ? low
                       : low + static_cast<int>((eventChance >> 33) % static_cast<uint64_t>(high - low + 1));
}
