#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <list>
#include <vector>

#include "CoreFight/Skills/SkillBase.h"
#include "CoreFight/Skills/SkillLogics.h"
#include "Prelude.h"
#include "engine/scene/Node.h"

// A skill that an event has set off and that waits for the running one.
struct EventSkill_Data {
    WeakPtr<CardSprite> cardSprite;
    int skillID = 0;
    RefPtr<CardSprite> borrowed;  // whose animation it plays; null: that of its own card
};

// Casts skills: puts their rows into six slots, sorts them into the fixed order, runs them one after the
// other and says when the turn passes. A row that needs a pick stops the queue until the player has made it.
//
// There are three kinds of queue. A cast ends an action: it is sent to the other player of a duel, shown, and
// passes the turn. A skill that an event has set off is only shown; it waits while a queue runs. A bonus,
// which cards grant while an army is built, shows nothing.
//
// In a duel every random number of a skill goes through here, so that both devices play the same battle: the
// acting one draws and tells, the other one takes what it is told. Nobody tells the numbers of event skills.
// Each device works them out from what both know.
class SkillManage : public Node, public SkillBase {
public:
    static SkillManage* getInstance();

    void createSkill(SkillData* skill);
    void beginQueue(CardSprite* caster,
                    Pick made);  // a cast or what an event has set off, once its rows stand
    void UseSkill(CardSprite* card, int skillId, bool defer);
    void runSkill(SkillData* skill);  // at once, while armies are built
    void runTriggerSkill(SkillData* skill);
    void skillSort();
    void createBufNum();
    void skillArrayWork(Ref*);
    void skillOver();
    void twoclickSkill(CardSprite* card, SushiSprite* gem);
    void reset();
    void skillAllClear();
    void resetLockStage();
    void SynSkillArray(bool withTable);
    void resetAllSPHurtMember();
    void setArmy(Army* mine, Army* enemy) override;

    // Uses a skill that an event has set off: at once, or after the running ones.
    void useEventSkill(CardSprite* card, int skillId, CardSprite* borrowed = nullptr);
    // Does later what a skill has begun; the turn waits for it. In a duel it comes when the board is at rest,
    // and finds the same one on both devices.
    void owe(float seconds, std::function<void()> step);
    void payAtRest();  // what is due then
    bool owesSteps() const { return stepsOwed > 0; }
    bool isReady(CardSprite* card);  // to cast: charged, free, and with somebody to pick if it asks for him
    // Whether his skill may be aimed at this card; for null, whether there is anything that it asks for.
    bool mayAim(CardSprite* caster, CardSprite* picked);
    bool mayPick() const;     // the player can be asked: a cast of his is under way
    bool hasActed() const;    // the cast has done something before it asked for a pick
    void cancelCast();        // nothing was picked; the energy comes back
    void showWaitingHurts();  // damage that no animation has shown, and the deaths that came of it

    bool ISOpenTwoclick_CardSprite();
    bool ISOpenTwoclick_SushiSprite();
    bool ISTableLock();
    bool ISHaveSkill();
    bool ISPassive();
    bool ISHaveTargetSkill(int logicId);
    Skill* getTargetSkill(int logicId);
    void targetSkillWork(int logicId);
    void getTargetCSArray(Skill* slot);
    void SynChangeTableLogic(Skill* slot);
    void initTable();
    int getPVPRanNum(int drawn);  // the number itself, or the one that the other device drew
    int getPVPRanPercentNum(int percent, bool noSend);
    using Node::draw;
    static int draw(int low, int high);  // both ends included: the way to any random number of a skill
    bool canDraw() const;                // false: the other device has told no more numbers

    void createSkillArray();
    void addSkill(Skill* slot);
    void initObserver();
    void destroySkill();

    std::vector<Skill*> skillArray;  // owned; in the order in which they run
    unsigned currentIndex = 0;
    Skill* bufSkill = nullptr;
    bool isIdle = true;           // no queue runs
    bool isTwoclickDone = false;  // the pick of this queue is made
    bool isSkillEnd = false;      // a queue has ended; the board's tally reads and clears it
    bool isNoGainRemove = false;  // removed gems give nothing
    bool isUseSkill = false;
    WeakPtr<CardSprite> useSkillCard;
    bool isEventSkill = false, isTriggerSkill = false, isBufNum = false, hasShareTarget = false;
    bool isChangeRight = true;      // the end of the queue passes the turn
    bool isSkillEffectOver = true;  // no skill is being shown
    bool isOwnFirst = true;         // who made the first move of the battle
    std::vector<WeakPtr<CardSprite>> targetCSArray;
    std::array<int, 64> removeTable{};
    std::list<EventSkill_Data*> eventSkillList;    // owned
    std::vector<RefPtr<CardSprite>> shownCasters;  // since a presentation has ended last
    bool isBeingShown = false;                     // what a skill did, until "cmd_skilleffectover"

private:
    SkillManage();
    ~SkillManage() override;

    enum class Queue { Cast, Event, Bonus };
    void sortSlots();
    void sortWithPick();
    void endQueue();
    void endCast();
    void endEvent();
    bool present(CardSprite* caster);  // false: there was nothing to show
    void endPresentationAfter(CardSprite* caster, float seconds);
    void runWaitingSkills();
    void runEvent(const EventSkill_Data& event);
    int drawForEvent(int low, int high);

    Queue queue = Queue::Cast;
    WeakPtr<CardSprite> queueCaster;
    // Of the running cast, as the other device of a duel will find them: before cards trade places.
    int casterPlace = -1, pickedPlace = -1, pickedCell = -1;
    int energyPaid = 0;  // for it: a skill may have given more than it costs
    bool isRunningWaiting = false;
    int stepsOwed = 0, battles = 0;
    std::list<std::function<void()>> stepsDue;
    float nextShowIn = 0;         // skills that follow from one another are shown one after the other
    bool isExtraTurnDue = false;  // to be announced then
    // Of the numbers told to the other device: where those for the choice of shared targets stand.
    size_t sortDrawsBegin = 0, sortDrawsCount = 0;
    uint64_t eventChance = 0;
};
