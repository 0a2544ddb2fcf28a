#pragma once

#include "UI/CityConstruction/StoryLines.h"

// The story of a challenge room. List: 0 before the fight, 1 in it, else after it.
class CityTalkChallenge : public StoryLines {
public:
    static CityTalkChallenge* create(int list, int firstLine);
    using Layer::init;
    bool init(int list, int firstLine);

private:
    void goOn() override;

    int list = 0;
};
