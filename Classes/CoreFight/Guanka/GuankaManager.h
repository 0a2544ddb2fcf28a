#pragma once

#include <functional>
#include <memory>
#include <string>

#include "Forward.h"
#include "Parse/GameRecords.h"
#include "Prelude.h"

// What a room's script can reach of the battle.
class GuankaInterface : public Ref {
public:
    virtual void InitBindData(SushiSprite** cells, Master* own, Master* enemy);

    SushiSprite** board = nullptr;  // valid inside the calls of a battle only
    WeakPtr<Master> ownSide, enemySide;
};

// The script of a challenge room: told what happens in the battle, it makes the room's events and decides
// whether the extra condition is met. A room overrides what it needs.
//
// A dying card still stands in its army while the script hears of it. A script may take cards out itself, and
// is told of these deaths inside its own call. The battle may be paused by a line that is being said, and a
// skill may end whose caster is gone (null).
class GuankaBase : public GuankaInterface {
public:
    virtual void Pass_InitCheck() {}
    virtual void Pass_TurnCheck(Ref*) {}  // the enemy's side
    virtual void Pass_DeadCheck(Ref*) {}
    virtual void Pass_UseSkillStartCheck(Ref*) {}
    virtual void Pass_UseSkillEndCheck(Ref*) {}
    virtual void Pass_EndCheck() {}  // right before the report, which may go out again
    virtual void SpecialEvent_StartTurn() {}
    virtual void Pass_RemoveSuShi(SushiSprite*) {}
    virtual void doNext() {}  // the player has read a line that the script waits for

    bool isSatisfy = true;
};

// Holds the script of the room that is fought and hands on to it what happens.
class GuankaManager {
public:
    static GuankaManager* getInstance();

    void createGuanka(const std::string& id);  // "1_1_1" to "5_4_5"; any other leaves no script
    void InitBindData(SushiSprite** cells, Master* own, Master* enemy);
    bool getISSatisfy();
    void setISSatisfy(bool on);

    void Pass_InitCheck();
    void Pass_TurnCheck(Ref* enemyMaster);
    void Pass_DeadCheck(Ref* card);
    void Pass_UseSkillStartCheck(Ref* caster);
    void Pass_UseSkillEndCheck(Ref* caster);
    void Pass_EndCheck();
    void SpecialEvent_StartTurn();
    void Pass_RemoveSuShi(SushiSprite* gem);

    bool isOpen = false;     // the script hears what happens
    bool isNewWave = false;  // a second wave of enemies is due
    std::string levelId;     // "" outside a challenge room
    RefVector<TalkDialogue> talkList;
    std::function<void(bool won)> decideFight;  // ends the battle that is fought, whoever still stands
    std::unique_ptr<GuankaBase> script;

private:
    GuankaBase* listener() { return isOpen ? script.get() : nullptr; }
};
