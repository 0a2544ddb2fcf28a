#pragma once

#include <optional>
#include <vector>

#include "Parse/GameRecords.h"
#include "UI/Chests/ChestSlot.h"
#include "UI/UIBaseLayer.h"

class ChestDeblockLayer;

// The screen with the four slots for ladder chests. The first chest refills by itself, the others are won in
// ladder duels. A chest opens when its countdown has ended, or at once for diamonds.
//
// The chests themselves are in `CGameData::chestList`. Once a second this screen draws all slots again.
class ChestLadderLayer : public UIBaseLayer {
public:
    static ChestLadderLayer* create();
    bool init() override;

private:
    void addSlots(const Node* firstPlace);
    void updateSelf(float = 0);
    void updateItem(ChestSlot& slot, const ChestData& chest);

    void itemClickBack(int index);
    static std::optional<int> dialogFormFor(size_t index);
    void openChest(ChestSlot& slot, const std::vector<itemMap>& content);

    // --- The server's replies
    void openTimeCallback(Ref*);    // the touched chest is open, either after its countdown or for diamonds
    void unlockTimeCallback(Ref*);  // the last slot has been unlocked
    void refresh(Ref*);             // a countdown has started

    std::vector<ChestSlot> slots;  // does not change after `init`, so the pointers below stay valid
    ChestSlot* touchedSlot = nullptr;
    ChestSlot* openingSlot = nullptr;  // its chest is opening, so `updateSelf` skips it
    WeakPtr<ChestDeblockLayer> dialog;
};
