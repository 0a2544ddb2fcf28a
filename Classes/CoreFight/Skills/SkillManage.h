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

// A skill that an event has triggered. It waits until the current skill has ended.
struct EventSkill_Data {
    WeakPtr<CardSprite> cardSprite;
    int skillID = 0;
    RefPtr<CardSprite> borrowed;  // the card whose animation is played; null: the caster's own
};

// The state of the skill that is running. Each skill starts with a new one.
struct RunningSkill {
    unsigned currentIndex = 0;                       // the slot that runs or waits for a pick
    WeakPtr<CardSprite> caster;                      // null: no cast or event skill is running
    bool isTwoclickDone = false;                     // the pick has been made; it applies to all rows
    bool isBufNum = false;                           // one row counts for another one
    Skill* bufSkill = nullptr;                       // the slot of the row that counts
    bool hasShareTarget = false;                     // several rows share their targets
    std::vector<WeakPtr<CardSprite>> targetCSArray;  // the shared targets
    std::array<int, 64> removeTable{};               // by cell: 1 if a row has marked the gem for removal
};

// Runs skills. The manager loads the rows of a skill into six slots, sorts them into a fixed order and runs
// them one after the other. If a row needs a pick, it waits for the player.
//
// There are four kinds of skills.
//
// A cast is the action of a turn. It is shown, sent to the opponent's device in a duel, and ends the turn. An
// event skill is triggered by something in the battle. It is only shown, and waits if another skill is
// running. Bonuses and triggers belong to a card. They run while an army is built, and show nothing.
//
// The manager also generates all random numbers of skills (SkillManageChance.cpp), because both devices of a
// duel must play the same battle.
class SkillManage : public Node, public SkillBase, public RunningSkill {
public:
    static SkillManage* getInstance();
    void setArmy(Army* mine, Army* enemy) override;  // for a new battle
    void reset();                                    // forgets the running skill
    void skillAllClear();                            // forgets waiting event skills and random numbers, too

    // --- Casts, in the order of the calls
    void createSkill(SkillData* skill);                      // loads the rows into the slots
    void beginQueue(CardSprite* caster, Pick made);          // `made` is empty if the player picks later
    void skillArrayWork(Ref*);                               // runs the current slot, or ends the skill
    void twoclickSkill(CardSprite* card, SushiSprite* gem);  // continues with the player's pick
    void cancelCast();                                       // gives the energy back
    bool hasActed() const;                                   // a row of the cast has already run

    // --- Event skills, bonuses and triggers
    // Casts an event skill, now or after the current skill. It plays the animation of `borrowed`, if given.
    void useEventSkill(CardSprite* card, int skillId, CardSprite* borrowed = nullptr);
    void setCaster(CardSprite* card);        // call it before the next two functions
    void runSkill(SkillData* skill);         // grants the bonuses of a skill
    void runTriggerSkill(SkillData* skill);  // installs its triggers

    // --- What can be cast and picked
    bool isReady(CardSprite* card);  // the card can cast now, and its skill has a target
    // Returns true if the player can pick this card for the caster's skill. If `picked` is null, returns
    // false only if the skill needs a pick and there is nothing to pick.
    bool mayAim(CardSprite* caster, CardSprite* picked);
    bool ISOpenTwoclick_CardSprite();   // the current row waits for a card
    bool ISOpenTwoclick_SushiSprite();  // the current row waits for a gem
    bool ISTableLock();                 // the gems cannot be touched, because the row waits for a card
    void resetLockStage();              // unlocks all cards and gems

    // --- For the slots
    void skillOver();      // a row has finished: runs the next one
    bool mayPick() const;  // the player can be asked for a pick, because it is their cast
    void skillSort();      // sorts the slots, and chooses the targets that they share
    void createBufNum();   // counts for another row, if the skill has a row that does that
    void SynSkillArray(bool withTable = true);  // copies armies, caster, pick and board to the slots
    Skill* getTargetSkill(int logicId);         // the first slot with this logic, or null
    void targetSkillWork(int logicId);          // runs all slots with this logic
    void resetAllSPHurtMember();                // ends the effect of `ModifyAmounts` rows
    // Runs the second part of a skill after a delay. The turn waits for it. In a duel, the step also waits
    // until the board has settled, so that it meets the same board on both devices.
    void runLater(float seconds, std::function<void()> step);

    // --- For the battle
    void runDueSteps();  // runs the second parts whose delay is over
    bool hasPendingSteps() const { return pendingSteps > 0; }
    void showWaitingHurts();  // shows damage that no animation has shown, and the deaths that it caused

    // --- Random numbers
    using Node::draw;
    static int draw(int low, int high);  // a random number for a skill, both ends included
    bool canDraw() const;                // false if the other device has sent no more numbers
    int getPVPRanNum(int drawn);         // `drawn`, or the number that the other device has sent
    // The same for an event that happens by chance: `happens` is 1 or 0. If `isReportedLater` is true, this
    // number is not sent, because a later report tells the other device what has happened.
    int getPVPRanPercentNum(int happens, bool isReportedLater);

    std::vector<Skill*> skillArray;             // the slots, owned, in the order in which they run
    bool isIdle = true;                         // no cast or event skill is running
    bool isChangeRight = true;                  // the cast will pass the turn
    std::list<EventSkill_Data> eventSkillList;  // event skills that wait
    bool isOwnFirst = true;                     // the player had the first turn of the battle

    // --- What the battle must know when it clears gems
    // Set when a skill that clears gems has ended, until the next tick: the gems that are cleared now were
    // chosen by the skill. So a surge does not double them, and attack gems deal 1 damage each.
    bool isSkillEnd = false;
    // Set by rows that burn gems, until these have been cleared: they give no energy.
    bool isNoGainRemove = false;
    // An event skill of `useSkillCard` is running. The battle resets this as soon as it has counted the
    // attack gems that the skill has cleared.
    bool isUseSkill = false;
    WeakPtr<CardSprite> useSkillCard;

    // --- What is being shown
    bool isSkillEffectOver = true;                 // set by the battle: no skill or attack is being shown
    bool isBeingShown = false;                     // from the end of a skill until "cmd_skilleffectover"
    std::vector<RefPtr<CardSprite>> shownCasters;  // since the last "cmd_skilleffectover"

    // --- For apps that use the game as a library
    bool ISHaveSkill() { return !skillArray.empty(); }
    bool ISHaveTargetSkill(int logicId) { return getTargetSkill(logicId) != nullptr; }
    bool isEventSkill = false;    // an event skill is running
    bool isTriggerSkill = false;  // the triggers of a card are being installed

private:
    enum class Kind { Cast, Event, Bonus, Trigger };

    SkillManage();
    ~SkillManage() override;
    void initObserver();
    void createSkillArray();
    void addSkill(Skill* slot);
    void destroySkill();

    Kind setKind(Kind newKind);  // returns the previous kind
    bool isForArmy() const { return kind == Kind::Bonus || kind == Kind::Trigger; }
    void runForArmy(SkillData* skill, Kind newKind);
    bool runsInTurn(const Skill* slot) const;
    void shareTargets();
    void shareTargetsAgain();
    void getTargetCSArray(Skill* slot);
    void notePick();
    void SynChangeTableLogic(Skill* slot);

    void endQueue();
    void initTable();
    void endCast();
    void endEvent(bool hasClearedGems);
    bool ISPassive();
    void present(CardSprite* caster);
    void endPresentationAfter(CardSprite* caster, float seconds);

    void runWaitingSkills();
    void UseSkill(CardSprite* card, int skillId);
    void seedForEvent(CardSprite* card);
    int drawForEvent(int low, int high);

    Kind kind = Kind::Cast;  // of the skill that is running
    int energyPaid = 0;      // for the current cast; can be more than its cost
    // The current cast as the other device of a duel needs it. Noted before the skill runs, because a skill
    // can move cards.
    int casterPlace = -1, pickedPlace = -1, pickedCell = -1;

    bool isRunningWaiting = false;  // `runWaitingSkills` is running
    float nextShowIn = 0;           // in seconds: event skills are shown one after the other
    bool isExtraTurnDue = false;    // announced when everything has been shown

    int pendingSteps = 0;  // those in `dueSteps`, and those whose delay is not over
    std::list<std::function<void()>> dueSteps;
    int battleNumber = 0;  // so that steps of the last battle do not run in this one

    // The range of random numbers that chose the shared targets, among those for the other device.
    size_t sharingDrawsBegin = 0, sharingDrawsEnd = 0;
    uint64_t eventNumber = 0;  // the last random number of an event skill
};
