#pragma once

#include "UI/CityConstruction/OpeningBox.h"
#include "UI/UIBaseLayer.h"

// The road through a city that the player is conquering. It shows which stages are won, open or closed, and
// the boxes that some of them contain. If the player has just won a box, it opens here.
class CityTollgate : public UIBaseLayer {
public:
    static constexpr int mostStages = 13;

    static CityTollgate* create();
    bool init() override;
    void AcceptGuider(FunctionGuide* guider) override;

    void menuCallback(Ref* stageButton);
    void GoBackLayer(Ref*);

private:
    bool delaysRewards() const override {
        return (openingBox && !openingBox->isOpen()) || UIBaseLayer::delaysRewards();
    }
    // Stages are numbered from 1.
    void addStage(int stage);
    void addBox(Node* box, int stage);
    void addArrow(int stage);
    void previewBox(int stage);

    void initUI();
    void openWonBox(int stage);
    void boxEmptied(Ref*);

    WeakPtr<Node> panel, effects, story;
    RefPtr<CurentCityData> city;
    WeakPtr<OpeningBox> openingBox;
};
