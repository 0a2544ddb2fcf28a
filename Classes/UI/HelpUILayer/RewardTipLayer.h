#pragma once

#include <vector>

#include "Parse/GameRecords.h"
#include "UI/HelpUILayer/BoxLayer.h"

// Awards side by side, each with its picture, name and number: celebrated when the player has received them,
// plainly when he only looks what there would be.
class RewardTipLayer : public BoxLayer {
public:
    // Null without items. The light bursts at this place of the screen.
    static RewardTipLayer* create(const std::vector<itemMap>& items, bool celebrate, Vec2 burst = {667, 375});
    using Layer::init;
    bool init(const std::vector<itemMap>& items, bool celebrate, Vec2 burst);

    void SetTitle(const std::string& title);

private:
    void layOut(const std::vector<itemMap>& items);
    void celebrateThem(Vec2 burst);
    Spine* play(const char* spine, bool loop);
};
