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

// An event skill (a skill that was triggered by an event) that waits for the current skill to end.
struct EventSkill_Data {
    WeakPtr<CardSprite> cardSprite;
    int skillID = 0;
    RefPtr<CardSprite> borrowed;  // the card whose animation is played; null: the caster's own
};

// Casts skills. The manager loads the rows of a skill into six slots, sorts them into a fixed order and runs
// them one after the other (the queue). If a row needs a pick, the queue waits for the player. At the end,
// the turn passes.
//
// There are three kinds of queue:
// - A cast is the action of a turn. It is sent to the opponent's device in a duel, shown, and passes the
// turn.
// - An event skill is only shown. If another queue is running, it waits.
// - A bonus, which cards grant while an army is built, shows nothing.
//
// All random numbers of skills are drawn here, because both devices of a duel must play the same battle. The
// device whose player casts draws the numbers and sends them with the cast; the other device uses them in the
// same order. Numbers of event skills are not sent. Each device derives them from data that both have.
class SkillManage : public Node, public SkillBase {
public:
    static SkillManage* getInstance();

    void setCaster(CardSprite* card);                // for the slots, too
    void createSkill(SkillData* skill);              // loads the rows into the slots
    void beginQueue(CardSprite* caster, Pick made);  // starts a cast or an event skill after `createSkill`
    void UseSkill(CardSprite* card, int skillId, bool defer);
    void runSkill(SkillData* skill);  // runs a bonus or installs triggers, while armies are built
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

    // Casts an event skill, now or after the current queue. The skill plays the animation of `borrowed`, if
    // given.
    void useEventSkill(CardSprite* card, int skillId, CardSprite* borrowed = nullptr);
    // Runs the second part of a skill after a delay. The turn waits for it. In a duel, the step also waits
    // until the board has settled, so that it meets the same board on both devices.
    void owe(float seconds, std::function<void()> step);
    void payAtRest();  // runs the delayed steps whose time has come
    bool owesSteps() const { return stepsOwed > 0; }
    bool isReady(CardSprite* card);  // the card can cast now, and its skill has a target
    // True if the caster's skill can be aimed at this card. For null: true if there is anything that it can
    // pick.
    bool mayAim(CardSprite* caster, CardSprite* picked);
    bool mayPick() const;     // the player can be asked for a pick, because it is their cast
    bool hasActed() const;    // a row of the cast has already run
    void cancelCast();        // gives the energy back if there was nothing to pick
    void showWaitingHurts();  // shows damage that no animation has shown, and the deaths that it caused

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
    int getPVPRanNum(int drawn);  // `drawn`, or the number that the other device has sent
    int getPVPRanPercentNum(int percent, bool noSend);
    using Node::draw;
    static int draw(int low, int high);  // a random number for a skill, both ends included
    bool canDraw() const;                // false if the other device has sent no more numbers

    void createSkillArray();
    void addSkill(Skill* slot);
    void initObserver();
    void destroySkill();

    std::vector<Skill*> skillArray;  // the slots, owned, in the order in which they run
    unsigned currentIndex = 0;       // the slot that runs or waits for a pick
    Skill* bufSkill = nullptr;       // the slot that counts for others
    bool isIdle = true;              // no queue is running
    bool isTwoclickDone = false;     // the player has made the pick of this queue
    // Set when a cast has ended, until the next tick: the gems that are cleared now were chosen by the skill.
    // So a surge does not double them, and attack gems deal 1 damage each.
    bool isSkillEnd = false;
    // Set by rows that burn gems, until these have been cleared: they give no energy.
    bool isNoGainRemove = false;
    // The current skill is an event skill of `useSkillCard`.
    bool isUseSkill = false;
    WeakPtr<CardSprite> useSkillCard;
    bool isEventSkill = false, isTriggerSkill = false, isBufNum = false, hasShareTarget = false;
    bool isChangeRight = true;                       // the end of the queue passes the turn
    bool isSkillEffectOver = true;                   // no skill is being shown
    bool isOwnFirst = true;                          // the player had the first turn of the battle
    std::vector<WeakPtr<CardSprite>> targetCSArray;  // targets that several rows share
    std::array<int, 64> removeTable{};               // 1 for each gem that the skill has removed
    std::list<EventSkill_Data*> eventSkillList;      // the waiting event skills, owned
    std::vector<RefPtr<CardSprite>> shownCasters;    // the casters since the last "cmd_skilleffectover"
    bool isBeingShown = false;                       // the last skill's effects, until "cmd_skilleffectover"

private:
    SkillManage();
    ~SkillManage() override;

    enum class Queue { Cast, Event, Bonus };
    void sortSlots();
    void sortWithPick();
    void endQueue();
    void endCast();
    void endEvent();
    bool present(CardSprite* caster);  // false if there is nothing to show
    void endPresentationAfter(CardSprite* caster, float seconds);
    void runWaitingSkills();
    void runEvent(const EventSkill_Data& event);
    int drawForEvent(int low, int high);

    Queue queue = Queue::Cast;
    WeakPtr<CardSprite> queueCaster;
    // The caster and the pick of the current cast, for the other device of a duel. Recorded before the skill
    // runs, because it can move cards.
    int casterPlace = -1, pickedPlace = -1, pickedCell = -1;
    int energyPaid = 0;  // for the current cast; can be more than its cost
    bool isRunningWaiting = false;
    int stepsOwed = 0, battles = 0;
    std::list<std::function<void()>> stepsDue;
    float nextShowIn = 0;         // in seconds: event skills are shown one after the other
    bool isExtraTurnDue = false;  // announced when everything has been shown
    // The part of the sent random numbers that chose the shared targets.
    size_t sortDrawsBegin = 0, sortDrawsCount = 0;
    uint64_t eventChance = 0;  // the state of the random numbers for event skills
};
