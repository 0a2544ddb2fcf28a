#pragma once

#include "Forward.h"

// A status of a card, from poison to the shield: what it does each turn, and when it leaves again. Types are
// those of `Status`. A card owns its statuses.
class Debuff {
public:
    explicit Debuff(int type);

    void initDeBuffStage(CardSprite* card);     // sets the card's flags; its redraw shows the picture
    void removeDefbuffStage(CardSprite* card);  // and back
    bool ISRelieve();
    bool ISTrigger();
    void addRelieve();
    void debuffLogic(CardSprite* card);  // what it does each turn
    void show(CardSprite* card) const;

    int type;
    int triggerChance;  // in percent
    int relieveChance = 0;
    int savedAttack = 0;  // of a bound card
    int noRelieve = -1;   // 1: never leaves by itself
    int canClean = -1;    // 0: no skill takes it away
};

// How a status of one card went this turn, as a duel tells it to the other device.
struct buffsimple {
    int ArrayID = 0, BuffID = 0;
    bool ISRelieve = false, ISTrigger = false;
};
