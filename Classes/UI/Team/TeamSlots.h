#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "CoreFight/Cards/Army.h"
#include "Prelude.h"
#include "engine/scene/Node.h"

// The four slots in the middle of the team screen, and the cards in them.
//
// This class shows the cards and moves them, but does not know the team. `armyflaglayer` decides which cards
// the player may move, and stores the content of the slots in the team after every change.
class TeamSlots {
public:
    static constexpr size_t count = Army::slots;
    static constexpr int cardZ = 0, draggedCardZ = 100, lockZ = 101;

    void addTo(Node* screen);
    void removeHints();  // removes the texts and plus signs from empty slots for good
    Node* getPanel() const { return panel; }
    Vec2 placeOf(size_t slot) const { return slots[slot].place; }  // relative to the panel
    std::optional<size_t> slotAt(Vec2 finger) const;

    CardSprite* cardIn(size_t slot) const { return slots[slot].card; }  // null if the slot is empty
    std::vector<CardSprite*> cards() const;                             // ordered by slot
    std::vector<std::string> ids() const;                               // one per slot; "" for empty slots

    // --- Changing the content. The `arrayID` of each card is always the index of its slot.
    void put(CardSprite* card, size_t slot);
    // Reserves a slot for a card that is missing in the tables. The card is not shown, but `ids` includes it.
    void putUnknown(const std::string& id, size_t slot);
    void remove(size_t slot);
    void swap(size_t first, size_t second);
    void clear();
    void moveHome(CardSprite* card);  // returns a dragged card to its slot

private:
    struct Slot {
        Vec2 place;
        WeakPtr<Node> frame;                 // the area that reacts to touches
        std::array<WeakPtr<Node>, 2> hints;  // a text and a plus sign, visible while the slot is empty
        WeakPtr<CardSprite> card;
        std::string unknownCard;
    };
    void updateHints();

    WeakPtr<Node> panel;
    std::array<Slot, count> slots;
};
