#pragma once

#include "UI/CityConstruction/StoryLines.h"

// The story of a city's stage: before the fight over the screen that opened it, after a victory as a screen.
class CityTalk : public StoryLines {
public:
    static CityTalk* create(bool before, int firstLine);
    using Layer::init;
    bool init(bool before, int firstLine);

private:
    void goOn() override;
    void skip() override;
    void toTeam();
    void toConqueredCity();

    bool isBefore = false;
    WeakPtr<CurentCityData> city;
};
