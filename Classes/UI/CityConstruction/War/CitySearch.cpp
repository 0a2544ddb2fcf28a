#include "UI/CityConstruction/War/CitySearch.h"

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "UI/ScreenTools.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Actions.h"

namespace {

constexpr int minimumSeconds = 2;

}  // namespace

CitySearch* CitySearch::create() {
    return make<CitySearch>();
}

bool CitySearch::init() {
    if (!Layer::init()) return false;
    swallowTouches(this);
    Node* root = addLayout(this, "search.csb");
    auto placeOf = [root](const char* name) {
        Node* place = find(root, name);
        return place ? place->getPosition() : Vec2();
    };
    Node* left = addLayout(root, "Search_Left.csb");
    leftShow(left, {-900, placeOf("Search_Left").y}, placeOf("Search_Left"));
    Node* right = addLayout(root, "Search_Right.csb");
    rightShow(right, {2234, placeOf("Search_Right").y}, placeOf("Search_Right"));
    if (Node* middle = find(root, "Search")) {
        middle->setLocalZOrder(1);
        middle->setPosition(middle->getPosition() - Vec2(50, 40));
        playLayout(addLayout(middle, "FangDaJing.csb"), "FangDaJing.csb");
        midShow(middle);
    }
    runAction(sequence(wait(0.2f), call([] { RequestData::getInstance()->send_SearchOppentInfo(); })));
    schedule(&CitySearch::updateSeach, 1);
    NotificationCenter::getInstance()->addObserver(this, &CitySearch::menuCallback, "citywarserachoppent");
    return true;
}

void CitySearch::onExit() {
    UIBaseLayer::onExit();
    CGameData::getInstance()->cityWarSearchDone = false;
}

// The server has found an opponent. `updateSeach` closes the pop-up when it has been visible for long enough.
void CitySearch::menuCallback(Ref*) {
    isFound = true;
}

void CitySearch::updateSeach(float) {
    ++secondsShown;
    if (isFound && secondsShown >= minimumSeconds) exitLayer({this, &CitySearch::GoToLayer});
}

void CitySearch::GoToLayer(Ref*) {
    CGameData::getInstance()->cityWarSearchDone = false;
    SceneManager::getInctanse()->RunScece(Stage::CityWar);
}
