#pragma once

#include <array>
#include <string>

#include "UI/UIBaseLayer.h"

// Who guards the player's city while he is away: four cards in their slots, and the flag that they carry.
// Nothing counts before it is saved.
//
// The list of ids is the truth; the cards on the screen are made from it after every change.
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

    void addSlots(Node* place);
    void addSide(Node* place);
    void addFlags(Node* place);
    void UpdateTeamUI();
    void copiesSpent(Ref*);
    void strengthen(CardSprite* card);
    void save();

    int slotAt(Vec2 place) const;  // -1: none
    bool touchBegan(Vec2 place);
    void touchMoved(Vec2 place);
    void touchEnded(Vec2 place);
    void openSlot();

    Ids ids;
    std::string flagCityId;
    std::array<WeakPtr<Node>, slotCount> frames, places;
    std::array<WeakPtr<CardSprite>, slotCount> cards;
    WeakPtr<FlagStrip> flags;

    // --- The touch under way
    int picked = -1;  // slot; also afterwards: what was opened for it calls back
    bool isTracking = false, isDragging = false;
    Vec2 touchStart;
};
