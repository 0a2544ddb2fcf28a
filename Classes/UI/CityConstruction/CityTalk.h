#pragma once

#include "UI/CityConstruction/StoryLines.h"

// The story of the stage that was chosen with `chooseStage`. Before the fight it is a pop-up in front of the
// screen that has opened it, and after a victory it is a screen of its own.
class CityTalk : public StoryLines {
public:
    static constexpr bool beforeFight = true, afterVictory = false;

    static CityTalk* create(bool isBeforeFight, int firstLine = 0);
    using Layer::init;
    bool init(bool isBeforeFight, int firstLine);

private:
    void goOn() override;
    void skip() override;
    void celebrateCity();

    bool isBeforeFight = false;
    WeakPtr<CurentCityData> city;
};
