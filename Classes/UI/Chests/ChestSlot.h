#pragma once

#include <functional>

#include "Forward.h"
#include "Parse/GameRecords.h"
#include "Prelude.h"
#include "engine/scene/Node.h"

// One of the four slots on the screen with the ladder chests. It shows its chest, how long the chest has to
// count down, and what a tap does. Without a chest, it is empty or locked.
class ChestSlot {
public:
    enum Kind { ForFreeChest, ForWonChests };

    ChestSlot(Node* screen, Vec2 position, Kind kind, std::function<void(Ref*)> touched);
    void show(const ChestData& chest);
    void showOpenChest();  // the chest that was shown last, with its lid open
    void removeOpenChest();
    Vec2 placeOfChest() const;  // the middle of the chest on the screen

private:
    void showParts(const ChestData& chest);
    void showTexts(const ChestData& chest);
    void animate(int oldStatus, int status);

    Kind kind;
    WeakPtr<Node> layout;
    WeakPtr<Spine> clockHands, glow;
    ChestData lastChest;  // a copy, because the game forgets a chest before this slot shows it open
};
