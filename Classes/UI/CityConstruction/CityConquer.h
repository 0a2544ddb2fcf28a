#pragma once

#include "UI/UIBaseLayer.h"

// A pop-up above the world map. It shows a city that the player can open for gold, or whose next stage they
// can fight.
class CityConquer : public UIBaseLayer {
public:
    static CityConquer* create();
    bool init() override;
    void AcceptGuider(FunctionGuide* guider) override;

private:
    void initConquerUI();  // shows the progress and the matching button
    void buyCity();
    void refuse(const std::string& reason);
    void startStage();
    void close();

    WeakPtr<Node> panel;
    RefPtr<CurentCityData> city;
    bool isLeaving = false;
};
