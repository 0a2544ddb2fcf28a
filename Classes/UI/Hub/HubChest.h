#pragma once

#include "Forward.h"
#include "Prelude.h"
#include "engine/scene/Node.h"

struct ChestData;

// The button of the ladder chests in the hub. It shows a chest that is ready to be opened, or else the chest
// that will be ready next, with its countdown.
class HubChest {
public:
    void collect(Node* hubPanel);  // finds the button in the hub's layout, and adds a clock to it
    void update();                 // call this once a second

private:
    Button* showChest(const ChestData& chest);
    void showReadyChest(const ChestData& chest);
    void showRunningChest(const ChestData& chest);
    void showClock(bool isShown);

    WeakPtr<Node> panel;
    WeakPtr<Spine> clock;
    bool isShining = false;  // stays true until the hub closes
};
