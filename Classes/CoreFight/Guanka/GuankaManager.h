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

// The script of a challenge room. It triggers the room's special events and decides whether the bonus
// condition is met. The battle calls the functions below, and a room overrides those that it needs. A line of
// the story can pause the battle in between.
class GuankaBase : public GuankaInterface {
public:
    virtual void Pass_InitCheck() {}          // all cards are on the field
    virtual void Pass_TurnCheck(Ref*) {}      // either side's turn has started; gets the enemy's `Master`
    virtual void SpecialEvent_StartTurn() {}  // the player can make a move
    virtual void Pass_RemoveSuShi(SushiSprite*) {}  // a gem is being cleared
    virtual void Pass_UseSkillStartCheck(Ref*) {}   // gets the caster, whose animation starts now
    virtual void Pass_UseSkillEndCheck(Ref*) {}     // gets the caster, or null if it has left the battle
    // Gets the dying card, which is still in its army. If the script removes other cards, this is called
    // recursively for them.
    virtual void Pass_DeadCheck(Ref*) {}
    virtual void Pass_EndCheck() {}  // the result is about to be sent, maybe for the second time
    virtual void doNext() {}         // the player has read a line that the script waits for

    // The player has met the bonus condition so far. After a victory, the report to the server and the result
    // screen ask for it. Rooms in which the player has to achieve something first set it to false.
    bool isSatisfy = true;
};

// Owns the script of the current challenge room and passes the events of the battle on to it.
//
// When the player chooses a room, the list of rooms sets `levelId` and `talkList` and creates the script.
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

    bool isOpen = false;  // set by battles in a challenge room; in other battles, the script gets no events
    // Set by a script when the last enemy of the first wave dies. Then the battle does not end, but brings in
    // the second wave and resets this.
    bool isNewWave = false;
    std::string levelId;               // "" outside a challenge room
    RefVector<TalkDialogue> talkList;  // the lines that the script can show
    // Ends the current battle, even if both sides still have cards. Empty outside a battle.
    std::function<void(bool won)> decideFight;
    std::unique_ptr<GuankaBase> script;

private:
    GuankaBase* listener() { return isOpen ? script.get() : nullptr; }
};
