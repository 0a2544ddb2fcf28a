#pragma once

#include "UI/UIBaseLayer.h"

// The road through a conquered city, where the player can fight every stage again.
class CityHistoryReview : public UIBaseLayer {
public:
    static CityHistoryReview* create();
    bool init() override;

    void CityCallback(Ref* stageButton);
    void GoBackLayer(Ref*);

private:
    RefPtr<CurentCityData> city;
};
