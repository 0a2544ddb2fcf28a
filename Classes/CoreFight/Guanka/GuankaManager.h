#pragma once

#include <functional>
#include <memory>
#include <string>

#include "Forward.h"
#include "Parse/GameRecords.h"
#include "Prelude.h"

// The parts of the battle that a room's script can use.
class GuankaInterface : public Ref {
public:
    virtual void InitBindData(SushiSprite** cells, Master* own, Master* enemy);

    SushiSprite** board = nullptr;  // valid only while the battle calls the script
    WeakPtr<Master> ownSide, enemySide;
};

// The script of a challenge room. The battle calls these functions when something happens; a room overrides
// those that it needs. The script triggers the room's special events and decides whether the bonus condition
// is met.
//
// - `Pass_DeadCheck` runs while the dying card is still in its army. If a script removes cards itself, it is
// called
//   recursively for them.
// - The caster in `Pass_UseSkillEndCheck` is null if the card has left the battle.
// - The battle can be paused while a line of the story is on the screen.
class GuankaBase : public GuankaInterface {
public:
    virtual void Pass_InitCheck() {}
    virtual void Pass_TurnCheck(Ref*) {}  // gets the enemy's `Master`
    virtual void Pass_DeadCheck(Ref*) {}
    virtual void Pass_UseSkillStartCheck(Ref*) {}
    virtual void Pass_UseSkillEndCheck(Ref*) {}
    virtual void Pass_EndCheck() {}  // before the result is sent; called again if it is sent again
    virtual void SpecialEvent_StartTurn() {}
    virtual void Pass_RemoveSuShi(SushiSprite*) {}
    virtual void doNext() {}  // after the player has read a line that the script waits for

    bool isSatisfy = true;  // the bonus condition is met
};

// Owns the script of the current challenge room and passes the events of the battle on to it.
class GuankaManager {
public:
    static GuankaManager* getInstance();

    void createGuanka(const std::string& id);  // "1_1_1" to "5_4_5"; other ids have no script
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

    bool isOpen = false;     // events are passed on to the script
    bool isNewWave = false;  // the second wave of enemies comes next
    std::string levelId;     // "" outside a challenge room
    RefVector<TalkDialogue> talkList;
    std::function<void(bool won)>
        decideFight;  // ends the current battle, even if both sides still have cards
    std::unique_ptr<GuankaBase> script;

private:
    GuankaBase* listener() { return isOpen ? script.get() : nullptr; }
};
