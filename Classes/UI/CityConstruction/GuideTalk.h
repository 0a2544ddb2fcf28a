#pragma once

#include "UI/CityConstruction/StoryLines.h"

// The story between a new player's first battles. It leads into the next one.
class GuideTalk : public StoryLines {
public:
    static GuideTalk* create(int list, int firstLine);  // list 0: before the battle
    using Layer::init;
    bool init(int list, int firstLine);

private:
    void goOn() override;

    int list = 0;
};
