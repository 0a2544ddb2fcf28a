#pragma once

#include <functional>

#include "UI/UIBaseLayer.h"

// Inside a conquered city: its hall, its market, its past battles, its challenges, and a guild that is not
// open yet.
class CityInterface : public UIBaseLayer {
public:
    static CityInterface* create();
    bool init() override;
    void AcceptGuider(FunctionGuide* guider) override;

    void GoBackLayer(Ref*);

private:
    void addArea(const char* name, const char* words, bool isFreeInGuide, std::function<void()> open);
    void createCityEffect();
    void openPopup(Node* popup, int z);

    WeakPtr<Node> layout, panel, popup;
    RefPtr<CurentCityData> city;
};
