#pragma once

#include <vector>

#include "UI/CityConstruction/MapMotion.h"
#include "UI/CityConstruction/OpeningBox.h"
#include "UI/UIBaseLayer.h"

// The world map with all cities. Closed cities show a lock, and cities that are being conquered show crossed
// swords. A tap on a city opens its screen, or explains what the player has to do first.
//
// If the player has conquered a city since they last saw the map, the map opens with a celebration. After the
// celebration, and before a guide explains the map, the map moves into position (`settle`). Until then it
// ignores touches.
class CityAssemble : public UIBaseLayer {
public:
    static CityAssemble* create();
    bool init() override;
    void onEnterTransitionDidFinish() override;
    void update(float seconds) override;
    void AcceptGuider(FunctionGuide* guider) override;

    bool checkClickCity(Vec2 place);  // opens the city at this place; false if there is none
    void menuClickback(Ref* cityButton);

private:
    bool isShowingGain() const override { return isCelebrating || UIBaseLayer::isShowingGain(); }
    void addTopBar();
    void addCities();
    void showCity(int city);
    void addArrow(Node* signHolder);
    void showCapital(int city, const CurentCityData& data);
    void showAward(Ref*);
    void animeScaleFirst();
    void scrollToNextGoal();

    // --- The celebration of a conquered city
    bool prepareCelebration();
    void celebrate(int city);
    void lightUp(int city);
    void OpenCityActionShow(Node* signHolder);
    void settle();

    // --- Touches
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
        WeakPtr<Node> signHolder;  // contains the lock or the swords
    };
    struct Finger {
        int id;
        Vec2 place;
    };

    WeakPtr<Node> mapPanel;
    std::vector<City> cities;  // the index is the city's id
    WeakPtr<Node> capital;     // the button of the player's capital
    WeakPtr<Node> awardNode;   // the daily chest in the capital
    WeakPtr<FunctionGuide> guide;

    int cityToCelebrate = -1;
    bool isCelebrating = false;
    WeakPtr<Node> night;  // darkens the map during the celebration
    WeakPtr<OpeningBox> box;
    bool mustSettle = false;

    MapMotion motion;
    bool isReady = true;  // false while the map moves by itself
    std::vector<Finger> fingers;
    bool isOneFingerTouch = false;  // no second finger since the touch began
    Vec2 touchStart;
    float touchSeconds = 0;
};
