#pragma once

#include <memory>
#include <vector>

#include "Forward.h"
#include "Prelude.h"

// A bonus that a skill or an army flag grants. The cards that stand there when the battle begins keep it to
// the end, also when the one that granted it falls. One record can stand in the lists of several cards, which
// own it together.
struct BeBuffData {
    virtual ~BeBuffData() = default;
    virtual void resetData();            // the amounts that are left become 0
    virtual void updateMaxBeBuffData();  // the amounts that are left become the full ones
    bool isFor(CardData* card) const;    // whether the filter matches

    int addAttack = 0, addArror = 0, addHp = 0, addMagic = 0;      // still granted
    int fullAttack = 0, fullArror = 0, fullHp = 0, fullMagic = 0;  // before anything was lost
    bool isBuffActive = false;
    int matchKind = -1;  // a shared bonus picks its cards by: 2 colour, 3 camp, 4 race, 5 myth
    int matchValue = -1;
    WeakPtr<CardSprite> ownerCard;
};

// What all bonuses of one card come to.
struct Message_BeBuffData : BeBuffData {
    Message_BeBuffData() { isBuffActive = true; }
    void synBeBuffData();

    std::vector<std::shared_ptr<BeBuffData>> beBuffArray;
};

// The last damage of the two kinds that skills ask about.
struct Message_Data {
    void resetData() { *this = {}; }

    int trueHurtNum = 0, pojiaHurtNum = 0;
};

// Bonuses that wait for the start of the battle, when each goes to the cards of its side that match.
struct ShareBBD {
    static ShareBBD* getInstance();
    void resetShareBBD();
    void forgetCard(const CardSprite* card);  // what it has granted counts no more

    std::vector<std::shared_ptr<BeBuffData>> myBeBuffArray, enemyBeBuffArray;
};
