#pragma once

#include <array>
#include <optional>
#include <string>

#include "UI/UIBaseLayer.h"

// The screen for the team that defends the player's city while they are offline. It has four slots for cards
// and a flag. Changes take effect when the player saves them.
//
// `ids` and `flagCityId` contain the team. After every change, `UpdateTeamUI` rebuilds the cards on the
// screen from them.
class CityTeam : public UIBaseLayer {
public:
    static CityTeam* create();
    bool init() override;
    void onExit() override;

    void AddTeamMember(Ref* picker);
    void ReduceTeamMember(Ref* details);
    void SaveTeamCallback(Ref*);
    void leaveUI(Ref*);

private:
    static constexpr size_t slotCount = 4;
    using Ids = std::array<std::string, slotCount>;

    // The widgets of a slot.
    struct Slot {
        WeakPtr<Node> frame;       // the area that can be touched
        WeakPtr<Node> cardHolder;  // the parent of the card
        WeakPtr<CardSprite> card;  // null if the slot is empty
    };
    // A touch that began on a slot. It becomes either a tap or a drag to another slot.
    struct SlotTouch {
        size_t slot;
        Vec2 start;
        bool isDragging = false;
    };

    void addSlots(Node* place);
    void addSide(Node* place);
    void addFlags(Node* place);
    void UpdateTeamUI();
    void showCard(CardSprite* card);
    void dropCardsWithoutCopy();
    void copiesSpent(Ref*);  // the player has used up copies of a card in its pop-up
    void save();

    void listenToTouches();
    std::optional<size_t> slotAt(Vec2 finger) const;
    bool touchBegan(Vec2 finger);
    void touchMoved(Vec2 finger);
    void touchEnded(Vec2 finger);
    std::optional<SlotTouch> endTouch();
    void openSlot(size_t slot);

    Ids ids;
    std::string flagCityId;
    std::array<Slot, slotCount> slots;
    WeakPtr<FlagStrip> flags;
    std::optional<SlotTouch> slotTouch;
    size_t openedSlot = 0;  // the pop-up changes this slot
};
