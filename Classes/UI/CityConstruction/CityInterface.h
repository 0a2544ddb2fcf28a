#pragma once

#include <functional>

#include "UI/UIBaseLayer.h"

// The inside of a conquered city. The player taps on its buildings to open the hall, the market, past battles
// and the challenge rooms. The guild is not open yet.
class CityInterface : public UIBaseLayer {
public:
    static CityInterface* create();
    bool init() override;
    void AcceptGuider(FunctionGuide* guider) override;

    void GoBackLayer(Ref*);

private:
    enum Access { NotInGuide, AlsoInGuide };  // whether a building can be opened during the city's guide
    void addBuildings();
    void addArea(const char* name, const char* textKey, Access access, std::function<void()> open);
    void openHall();
    void openMarket();
    void openPopup(Node* popup, int z);
    void createCityEffect();

    WeakPtr<Node> layout, panel, popup;
    RefPtr<CurentCityData> city;
};
