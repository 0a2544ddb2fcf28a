#pragma once

#include <vector>

#include "Forward.h"
#include "Prelude.h"
#include "engine/scene/Node.h"

// The events for which a trigger can wait, as numbered in the skill table. Each is seen from the card that
// has the trigger.
struct BattleEvent {
    enum Value : int {
        Any = 0,
        ItDied = 1,
        KilledBySkill = 2,  // this card killed another one with a skill
        Killed = 3,         // this card killed another one
        AnyDied = 4,
        FourthCombo = 5,
        EnergyFull = 6,
        EnergyGained = 7,
        EnemyDied = 9,
        AllyDied = 10,
        BlueSurge = 11,  // the first one of a turn, as for the other colours
        Hit = 12,        // this card has damaged another one
        ItDiedToo = 14,  // like `ItDied`, because a card can have only one trigger for each number
        ElfAllyDied = 15,
        RedSurge = 19,
        GreenSurge = 20,
        BrownSurge = 21,
        YellowSurge = 22,
        PurpleSurge = 23,
    };
};

// The moments of a turn for which a trigger can wait, as numbered in the skill table.
struct TurnMoment {
    enum Value : int {
        Any = 0,
        TurnStarts = 1,  // 1 to 4: in the turns of either side
        TurnBegins = 2,  // statuses take effect
        SideActs = 3,    // also once when the player's cards have taken their places
        TurnEnds = 4,
        OtherSideActs = 5,  // once, when the enemy's cards have taken their places
        OwnTurnStarts = 6,
        EnemyTurnStarts = 7,
        OwnTurnEnds = 8,
        EnemyTurnEnds = 9,
        BattleStarts = 10,
    };
};

// Casts a skill for its card when something happens. A trigger has two filters, one for the moment of the
// turn and one for the event. 0 accepts everything, and both filters must match.
class Trigger : public Node {
public:
    static Trigger* create();
    // Report a death or a hit to all triggers that wait for it.
    static void trigger_TargetDead(CardSprite* dead);
    static void trigger_Attack(CardSprite* hit);

    bool ISCanTrigger(CardSprite* victim);  // once for each victim in a battle
    void delayPost(CardSprite* card, int event);
    void triggerLogic(CardSprite* card);  // casts the skill if both filters match

    int turnStage = TurnMoment::Any;
    int triggerStage = BattleEvent::Any;
    int isClose = 0;  // "closed": not 0 if the trigger is switched off
    int skillID = 0;
    std::vector<WeakPtr<CardSprite>> triggeredArray;  // the victims that have already set it off
};
