#pragma once

#include "Forward.h"

// A status of a card, such as poison or the divine shield: what it does each turn and when it ends. The card
// owns its statuses.
class Debuff {
public:
    explicit Debuff(int type);

    void initDeBuffStage(CardSprite* card);     // blocks or marks the card, but does not show the status
    void removeDefbuffStage(CardSprite* card);  // frees the card and ends the animation of the status
    bool ISRelieve();                           // decides by chance whether the status ends this turn
    bool ISTrigger();                           // decides by chance whether the status takes effect this turn
    void addRelieve();
    void debuffLogic(CardSprite* card);  // the effect of one turn
    void show(CardSprite* card) const;

    int type;           // a `Status`
    int triggerChance;  // in percent
    int relieveChance = 0;
    int savedAttack = 0;  // the attack value before the status `Cirrus` (vines); restored when it ends
    int noRelieve = -1;   // 1 if the status never ends by itself
    int canClean = -1;    // 0 if skills cannot remove it
};

// A change of one status in a turn, as one device of a duel reports it to the other one.
struct buffsimple {
    int ArrayID = 0, BuffID = 0;
    bool ISRelieve = false, ISTrigger = false;
};
