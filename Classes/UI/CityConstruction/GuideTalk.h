#pragma once

#include "UI/CityConstruction/StoryLines.h"

// The story between the tutorial's battles. After the last line the next battle starts.
class GuideTalk : public StoryLines {
public:
    enum List { BeforeBattle, AfterBattle };

    static GuideTalk* create(int list, int firstLine);
    using Layer::init;
    bool init(int list, int firstLine);

private:
    void goOn() override;

    int list = BeforeBattle;
};
