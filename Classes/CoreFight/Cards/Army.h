#pragma once

#include <string>
#include <vector>

#include "Forward.h"
#include "Prelude.h"

// The cards of one side, in the order of their slots.
//
// Each card is held by the one reference that its builder took. An army that is emptied or destroyed hands
// its cards to the game state, which lets them go later: a card may be in the middle of something.
class Army : public Ref {
public:
    static constexpr int slots = 4;

    Army() = default;
    Army(const Army&) = delete;
    Army& operator=(const Army&) = delete;
    ~Army() override;

    // By hit points and armour with their bonuses; of equals the first. Null without cards.
    CardSprite* getStrongest() { return getStrongest(cards); }
    CardSprite* getStrongest(const std::vector<CardSprite*>& among);
    CardSprite* getWeakest() { return getWeakest(cards); }
    CardSprite* getWeakest(const std::vector<CardSprite*>& among);
    CardSprite* getTargetArrayID(int id) { return getTargetArrayID(id, cards); }
    CardSprite* getTargetArrayID(int id, const std::vector<CardSprite*>& among);
    bool ISAmryCard(const CardSprite* card);

    int getAttack();
    int getArror();
    int getHp();
    int getMp();

    void updateALLCardUI();
    void updateALLCardColor();
    void initm_Mbbd() {}
    bool removeTargetCard(CardSprite* card);  // does not release it; false when it is not here
    void releaseCardspriteArray();
    void setLock(bool on);  // the cards are redrawn by the caller
    bool getLock() { return lock; }

    std::vector<CardSprite*> cards;
    std::string name;  // number of the army flag, which is that of its city; "0" none
    bool lock = false;
    bool ownedByPlayer = false;  // his favour opens their skills; all others have all of theirs
};

// The cards as they stand now, to walk through while some may leave. None without an army.
std::vector<WeakPtr<CardSprite>> cardsOf(const Army* army);
