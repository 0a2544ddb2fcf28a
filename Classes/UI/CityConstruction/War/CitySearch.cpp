// The pop-up that searches for an opponent in the city war. If the server finds none, `CityWar` closes the
// pop-up.
#include "UI/CityConstruction/War/CitySearch.h"

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "UI/ScreenTools.h"
#include "engine/base/NotificationCenter.h"

namespace {

constexpr int minimumSeconds = 2;
constexpr float secondsUntilRequest = 0.2f;
constexpr float outsideLeft = -900, outsideRight = 2234;
constexpr Vec2 lensShift{-50, -40};  // moves the magnifying glass from its place in the layout

}  // namespace

CitySearch* CitySearch::create() {
    return make<CitySearch>();
}

bool CitySearch::init() {
    if (!Layer::init()) return false;
    swallowTouches(this);
    addPictures();
    // Despite its name, this is true during a search. The reply then notifies this pop-up, instead of opening
    // the city war.
    CGameData::getInstance()->cityWarSearchDone = true;
    callAfter(secondsUntilRequest, [] { RequestData::getInstance()->send_SearchOppentInfo(); });
    schedule(&CitySearch::updateSeach, 1);
    NotificationCenter::getInstance()->addObserver(this, &CitySearch::menuCallback, "citywarserachoppent");
    return true;
}

void CitySearch::addPictures() {
    Node* root = addLayout(this, "search.csb");
    const Vec2 leftPlace = markedPosition(root, "Search_Left");
    const Vec2 rightPlace = markedPosition(root, "Search_Right");
    leftShow(addLayout(root, "Search_Left.csb"), {outsideLeft, leftPlace.y}, leftPlace);
    rightShow(addLayout(root, "Search_Right.csb"), {outsideRight, rightPlace.y}, rightPlace);
    Node* middle = find(root, "Search");
    if (!middle) return;
    middle->setLocalZOrder(1);
    middle->setPosition(middle->getPosition() + lensShift);
    addMovingLayout(middle, "FangDaJing.csb");
    midShow(middle);
}

void CitySearch::onExit() {
    UIBaseLayer::onExit();
    CGameData::getInstance()->cityWarSearchDone = false;
}

// Runs when the server has found an opponent.
void CitySearch::menuCallback(Ref*) {
    isFound = true;
}

// Shows the opponent in the city war once the server has found one and the pop-up has been visible for long
// enough.
void CitySearch::updateSeach(float) {
    ++secondsShown;
    if (!isFound || secondsShown < minimumSeconds) return;
    unschedule(&CitySearch::updateSeach);
    exitLayer({this, &CitySearch::GoToLayer});
}

void CitySearch::GoToLayer(Ref*) {
    SceneManager::getInctanse()->RunScece(Stage::CityWar);  // a new screen, which shows the opponent
}
