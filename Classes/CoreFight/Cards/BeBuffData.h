#pragma once

#include <memory>
#include <vector>

#include "Forward.h"
#include "Prelude.h"

// A bonus that a skill or an army flag grants to one or more cards, which share this record. Cards receive
// their bonuses when the battle starts and keep them even if the card that granted them falls.
struct BeBuffData {
    // The property that decides which cards of the side get the bonus: it must equal `matchValue`.
    enum MatchKind { NoCard = -1, Colour = 2, Camp = 3, Race = 4, Myth = 5 };

    virtual ~BeBuffData() = default;
    virtual void resetData();            // sets what is left of the bonus to 0
    virtual void updateMaxBeBuffData();  // makes what is left of the bonus its full amount
    bool isFor(CardData* card) const;

    int addAttack = 0, addArror = 0, addHp = 0, addMagic = 0;      // what is left of the bonus
    int fullAttack = 0, fullArror = 0, fullHp = 0, fullMagic = 0;  // the bonus before any loss
    bool isBuffActive = false;
    int matchKind = NoCard;
    int matchValue = -1;
    WeakPtr<CardSprite> ownerCard;  // the card that granted the bonus
};

// The sum of all bonuses of one card.
struct Message_BeBuffData : BeBuffData {
    Message_BeBuffData() { isBuffActive = true; }
    void synBeBuffData();

    std::vector<std::shared_ptr<BeBuffData>> beBuffArray;
};

// The last true damage and the last damage to armour only (PoJia) that a card took. Only apps that use the
// game as a library read it.
struct Message_Data {
    void resetData() { *this = {}; }

    int trueHurtNum = 0, pojiaHurtNum = 0;
};

// Bonuses for several cards of a side. They are collected here until the battle starts and the matching cards
// receive them.
struct ShareBBD {
    static ShareBBD* getInstance();
    void resetShareBBD();
    void forgetCard(const CardSprite* card);  // removes the bonuses that this card has granted

    std::vector<std::shared_ptr<BeBuffData>> myBeBuffArray, enemyBeBuffArray;
};
