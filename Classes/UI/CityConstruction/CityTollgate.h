#pragma once

#include "UI/CityConstruction/OpeningBox.h"
#include "UI/UIBaseLayer.h"

// The road through a city that is being conquered: stages won, the one to fight, those still closed, and the
// boxes on the way. A box just won opens before the player's eyes.
class CityTollgate : public UIBaseLayer {
public:
    static constexpr int mostStages = 13;

    static CityTollgate* create();
    bool init() override;
    void AcceptGuider(FunctionGuide* guider) override;

    void menuCallback(Ref* stageButton);
    void GoBackLayer(Ref*);

private:
    bool isShowingGain() const override {
        return (openingBox && !openingBox->isOpen()) || UIBaseLayer::isShowingGain();
    }
    void addStage(int stage);
    void pointAt(int stage);
    void previewBox(int stage);

    void initUI();  // opens the box that was just won
    void boxEmptied(Ref*);

    WeakPtr<Node> panel, effects, story;
    RefPtr<CurentCityData> city;
    WeakPtr<OpeningBox> openingBox;
};
