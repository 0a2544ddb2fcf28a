#pragma once

#include "UI/CityConstruction/StoryLines.h"

// The story before or after the fight in a challenge room. `RoomStories.cpp` shows the lines during the
// fight.
class CityTalkChallenge : public StoryLines {
public:
    // The lists of lines that a room has.
    enum List { BeforeFight, InFight, AfterFight };

    static CityTalkChallenge* create(int list, int firstLine);
    using Layer::init;
    bool init(int list, int firstLine);

private:
    void goOn() override;

    int list = BeforeFight;
};
