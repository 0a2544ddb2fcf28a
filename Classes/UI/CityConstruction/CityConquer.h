#pragma once

#include "UI/UIBaseLayer.h"

// Over the world map: a city that waits to be opened for coins, or whose next stage waits to be fought.
class CityConquer : public UIBaseLayer {
public:
    static CityConquer* create();
    bool init() override;
    void AcceptGuider(FunctionGuide* guider) override;

private:
    void initConquerUI();
    void open();
    void conquer();
    void close();

    WeakPtr<Node> panel;
    RefPtr<CurentCityData> city;
    bool isLeaving = false;
};
