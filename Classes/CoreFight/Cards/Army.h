#pragma once

#include <string>
#include <vector>

#include "Forward.h"
#include "Prelude.h"

// The cards of one side, ordered by slot.
//
// An army owns one reference to each of its cards. `setCards` takes care of that. Other code that adds a card
// to `cards` has to retain it. When an army is emptied or destroyed, its cards move to
// `CGameData::releaseCardList` and are freed later, because an effect or a skill may still be using them.
class Army : public Ref {
public:
    static constexpr int slots = 4;

    Army() = default;
    Army(const Army&) = delete;
    Army& operator=(const Army&) = delete;
    ~Army() override;

    // The strength of a card is its armour plus its hit points, with bonuses. If two cards are equally
    // strong, the first one is returned. Null if there are no cards.
    CardSprite* getStrongest() { return getStrongest(cards); }
    CardSprite* getStrongest(const std::vector<CardSprite*>& among);
    CardSprite* getWeakest() { return getWeakest(cards); }
    CardSprite* getWeakest(const std::vector<CardSprite*>& among);
    // The card in this slot, or null.
    CardSprite* getTargetArrayID(int slot) { return getTargetArrayID(slot, cards); }
    CardSprite* getTargetArrayID(int slot, const std::vector<CardSprite*>& among);
    bool ISAmryCard(const CardSprite* card);

    // Sums over all cards
    int getAttack();
    int getArror();
    int getHp();
    int getMp();

    void updateALLCardUI();
    void updateALLCardColor();  // the same as `updateALLCardUI`
    void initm_Mbbd() {}
    // Does not release the card. False if it is not in this army.
    bool removeTargetCard(CardSprite* card);
    void setCards(
        const std::vector<CardSprite*>& newCards);  // may contain cards that are already in the army
    void releaseCardspriteArray();
    void setLock(bool on);  // the cards cannot be picked; does not redraw them
    bool getLock() { return lock; }

    std::vector<CardSprite*> cards;
    std::string name;  // of the army flag: the id of its city, or "0" for no flag
    bool lock = false;
    bool ownedByPlayer = false;  // the favour of a card limits the skills that it knows
};

// Weak references to the cards of an army, for loops in which cards can leave it. Empty if `army` is null.
std::vector<WeakPtr<CardSprite>> cardsOf(const Army* army);
