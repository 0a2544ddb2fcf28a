#pragma once

#include <vector>

#include "Parse/GameRecords.h"
#include "UI/HelpUILayer/BoxLayer.h"

// A row of rewards, each with its picture, name and quantity. Rewards that the player has just received are
// celebrated with lights and a sound. Rewards that they could get are shown without the celebration.
class RewardTipLayer : public BoxLayer {
public:
    enum Style { OnlyShows, Celebrates };
    // Returns null if `items` is empty. The lights of the celebration burst at `burstPlace`, in screen
    // coordinates.
    static RewardTipLayer* create(const std::vector<itemMap>& items, Style style,
                                  Vec2 burstPlace = {667, 375});
    // For apps that use the game as a library.
    static RewardTipLayer* create(const std::vector<itemMap>& items, bool celebrates);
    using Layer::init;
    bool init(const std::vector<itemMap>& items, Style style, Vec2 burstPlace);

    void SetTitle(const std::string& title);

private:
    void layOut(const std::vector<itemMap>& items);
    void celebrate(Vec2 burstPlace);
};
