#pragma once

#include <vector>

#include "UI/CityConstruction/MapMotion.h"
#include "UI/CityConstruction/OpeningBox.h"
#include "UI/UIBaseLayer.h"

// The world map with all cities: what is closed bears a lock, what is being conquered crossed swords. A tap
// leads into a city, or says what it waits for.
class CityAssemble : public UIBaseLayer {
public:
    static CityAssemble* create();
    bool init() override;
    void onEnterTransitionDidFinish() override;
    void update(float seconds) override;
    void AcceptGuider(FunctionGuide* guider) override;

    bool checkClickCity(Vec2 place);
    void menuClickback(Ref* cityButton);

private:
    bool isShowingGain() const override { return isCelebrating || UIBaseLayer::isShowingGain(); }
    void addTopBar();
    void addCities();
    void showCity(int city);
    void pointAt(Node* holder);
    void bringIntoSight();
    bool greetNewlyFree();
    void celebrate(int number);
    void lightUp(int number);
    void settle();
    void showCapital(int city, const CurentCityData& data);
    void showAward(Ref*);  // the capital's chest, once there is one
    void OpenCityActionShow(Node* holder);
    void animeScaleFirst();
    void listenToFingers();
    void fingersDown(const std::vector<Touch*>& touches);
    void fingersMoved(const std::vector<Touch*>& touches);
    void fingersUp(const std::vector<Touch*>& touches, bool isCancelled);
    bool mayMove() const;

    void openClosedCity(const CurentCityData& city);
    void tellWhatUnlocks(const CurentCityData& city);
    void mainCityAwardShow(Ref*);
    void mapMoveTotwoCity(Ref*);
    void backBtnCallBack(Ref*);

    struct City {
        WeakPtr<Widget> button;
        WeakPtr<Node> holder;  // of the sign above it
    };
    struct Finger {
        int id;
        Vec2 place;
    };

    WeakPtr<Node> mapPanel, awardNode, capital;
    std::vector<City> cities;  // by number
    MapMotion motion;
    std::vector<Finger> fingers;
    bool isReady = true;  // the opening zoom is over
    WeakPtr<FunctionGuide> guide;
    WeakPtr<Node> night;
    WeakPtr<OpeningBox> box;
    int newlyFree = -1;          // a city that is still to be greeted
    bool isCelebrating = false;  // it has just begun to be free
    bool mustSettle = false;     // until then the map takes no touch
    bool isSingle = false;       // one finger alone, from its start
    Vec2 touchStart;
    float touchSeconds = 0;
};
