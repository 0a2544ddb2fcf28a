#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "UI/CityConstruction/MapMotion.h"
#include "UI/CityConstruction/OpeningBox.h"
#include "UI/UIBaseLayer.h"
#include "engine/scene/Actions.h"

// The world map with all cities. Closed cities show a lock, and cities that are being conquered show crossed
// swords. A tap on a city opens its screen, or explains what the player has to do first.
//
// If the player has conquered a city since they last saw the map, the map opens with a celebration. After the
// celebration, or before a guide explains the map, the map glides to the place that matters next. Until then
// it ignores touches.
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
    bool delaysRewards() const override { return isCelebrating() || UIBaseLayer::delaysRewards(); }
    void addTopBar();

    // --- CitiesOnMap.cpp
    static bool isNextToOpen(int city);
    void addCities();
    void showCity(int city);  // only for cities that have a button
    void showCapital(int city, const CurentCityData& data);
    void addCapitalChest(Ref*);
    void addTapHint();

    // --- The phases and movements of the map
    void settle();
    void animeScaleFirst();
    void moveByItself(ActionInterval* movement, const std::function<void()>& then = {});
    Vec2 placeForGuide() const;
    Vec2 placeForNextGoal() const;
    Vec2 anchorOfMap() const;

    // --- CityCelebration.cpp
    void prepareCelebration(int city);
    void celebrate();
    void lightUp(int city);
    void OpenCityActionShow(Node* signHolder);  // the fireworks
    void openBox(Vec2 place);
    void removeCelebration(float fadeSeconds);

    // --- CityMapTouches.cpp
    static bool isGuideOnMap();
    void listenToFingers();
    void fingersDown(const std::vector<Touch*>& touches);
    void fingersMoved(const std::vector<Touch*>& touches);
    void fingersUp(const std::vector<Touch*>& touches);
    void forgetFingers(const std::vector<Touch*>& touches);
    bool acceptsTouches() const { return phase == Phase::Free && !isMovingByItself; }

    Widget* cityAt(Vec2 place) const;
    void openClosedCity(const CurentCityData& city);
    void tellWhatUnlocks(const CurentCityData& city);

    // --- Messages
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
    struct OneFingerTouch {  // ends as a tap or a swipe
        Vec2 start;
        float seconds = 0;
    };

    WeakPtr<Node> mapPanel;
    std::vector<City> cities;    // the index, as text, is the city's id
    WeakPtr<Node> capital;       // the button of the player's capital
    WeakPtr<Node> capitalChest;  // the daily chest, until the player opens it
    WeakPtr<FunctionGuide> guide;

    // The map goes through these phases in this order. Without a celebration, it starts with `Rewards` if a
    // guide is waiting, otherwise with `Free`.
    enum class Phase {
        BeforeCelebration,  // the map zooms in; then `update` calls `celebrate`
        Celebration,
        Rewards,  // the player takes all waiting rewards; then `update` calls `settle`
        Free,     // the player can use the map
    };
    bool isCelebrating() const { return phase < Phase::Rewards; }

    Phase phase = Phase::Free;
    int celebratedCity = 0;
    WeakPtr<Node> night;  // darkens the map during the celebration
    WeakPtr<OpeningBox> box;

    MapMotion motion;
    bool isMovingByItself = false;                 // while it zooms in or glides
    std::vector<Finger> fingers;                   // that touch the screen now
    std::optional<OneFingerTouch> oneFingerTouch;  // none after a second finger has touched the screen
};
