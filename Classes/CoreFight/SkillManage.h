#pragma once

#include <array>
#include <list>
#include <vector>

#include "CoreFight/SkillBase.h"
#include "Prelude.h"
#include "engine/scene/Node.h"

// A skill that an event has set off and that waits for the running one.
struct EventSkill_Data {
    WeakPtr<CardSprite> cardSprite;
    int skillID = 0;
};

// Casts skills: puts their rows into six slots, sorts them into the fixed order, runs them one after the
// other and says when the turn passes. A row that needs a pick stops the queue until the player has made it.
//
// In a duel every random number of a skill goes through here, so that both devices play the same battle.
class SkillManage : public Node, public SkillBase {
public:
    static SkillManage* getInstance();

    void createSkill(SkillData* skill);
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
    std::vector<WeakPtr<CardSprite>> targetCSArray;
    std::array<int, 64> removeTable{};
    std::list<EventSkill_Data*> eventSkillList;  // owned

private:
    SkillManage();
    ~SkillManage() override;
};
