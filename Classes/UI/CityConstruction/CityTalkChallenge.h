#pragma once

#include "UI/CityConstruction/StoryLines.h"

// The story before or after the fight in the challenge room that was chosen with `chooseRoom`.
// `RoomStories.cpp` shows the lines during the fight.
class CityTalkChallenge : public StoryLines {
public:
    // The parts of a room's dialogue.
    enum List { BeforeFight, InFight, AfterFight };

    static CityTalkChallenge* create(int list, int firstLine = 0);
    using Layer::init;
    bool init(int list, int firstLine);

private:
    void goOn() override;

    int list = BeforeFight;
};
