#pragma once

#include <vector>

#include "Forward.h"
#include "Prelude.h"
#include "engine/scene/Node.h"

// What can happen to a card; a trigger waits for one of these. They stand in the skill table.
struct BattleEvent {
    enum Value : int {
        Any = 0,
        ItDied = 1,
        KilledBySkill = 2,  // by a skill of this card
        Killed = 3,
        AnyDied = 4,
        FourthCombo = 5,
        EnergyFull = 6,
        EnergyGained = 7,
        EnemyDied = 9,
        AllyDied = 10,
        BlueSurge = 11,  // the first one of a turn, as those of the other colours
        Hit = 12,        // this card has hurt another
        ItDiedToo = 14,
        ElfAllyDied = 15,
        RedSurge = 19,
        GreenSurge = 20,
        BrownSurge = 21,
        YellowSurge = 22,
        PurpleSurge = 23,
    };
};

// The steps of a turn, for which a trigger can wait as well. They stand in the skill table, too.
struct TurnMoment {
    enum Value : int {
        Any = 0,
        TurnStarts = 1,  // of either side, like the next ones
        TurnBegins = 2,  // statuses have their turn
        SideActs = 3,    // before the first turn: the player's cards stand
        TurnEnds = 4,
        OtherSideActs = 5,  // ... and the enemy's
        OwnTurnStarts = 6,  // the player's
        EnemyTurnStarts = 7,
        OwnTurnEnds = 8,
        EnemyTurnEnds = 9,
        BattleStarts = 10,
    };
};

// Watches what happens to the card that has it and uses a skill for that card when both filters match.
class Trigger : public Node {
public:
    static Trigger* create();
    static void trigger_TargetDead(CardSprite* card);
    static void trigger_Attack(CardSprite* card);

    bool ISCanTrigger(CardSprite* card);
    void delayPost(CardSprite* card, int event);
    void triggerLogic(CardSprite* card);

    int turnStage = TurnMoment::Any;
    int triggerStage = BattleEvent::Any;
    int isClose = 0;
    int skillID = 0;
    std::vector<WeakPtr<CardSprite>> triggeredArray;
};
