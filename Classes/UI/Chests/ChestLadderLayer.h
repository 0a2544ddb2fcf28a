#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "Parse/GameRecords.h"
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
    static constexpr size_t slotCount = 4;
    struct Slot {
        WeakPtr<Node> layout;
        WeakPtr<Node> clockHands;
        WeakPtr<Spine> glow;
        bool isDancing = false;
    };

    void addSlot(size_t index, Vec2 position);
    void updateSelf(float = 0);
    void updateItem(size_t index, const ChestData& chest);
    void showTexts(Node* layout, const ChestData& chest);
    static void setDancing(Slot& slot, bool isDancing);
    static void showClock(const Slot& slot, bool isCounting);

    void itemClickBack(int index);
    static std::optional<int> dialogFormFor(int index, const ChestData& chest);
    void openChest(const std::vector<itemMap>& content);

    // --- The server's replies
    void openTimeCallback(Ref*);    // the touched chest is open, either after its countdown or for diamonds
    void unlockTimeCallback(Ref*);  // the last slot has been unlocked
    void refresh(Ref*);             // a countdown has started

    std::array<Slot, slotCount> slots;
    int touchedIndex = -1;
    std::string openPicture;  // of the touched chest, with its lid open
    bool isOpening = false;   // while this is true, `updateSelf` leaves the touched slot alone
    WeakPtr<ChestDeblockLayer> dialog;
};
