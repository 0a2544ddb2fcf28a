// The fingers on the world map. One finger drags the map, two fingers scale it, and a tap on a city opens it.
#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <limits>

#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "UI/CityConstruction/CityAssemble.h"
#include "UI/CityConstruction/CityConquer.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/scene/Touch.h"
#include "engine/ui/Widget.h"

namespace {

constexpr int popupZ = 1000;
constexpr float longestTapDistance = 10;  // if the finger moves further, the touch is a swipe
// How far from a city's centre a tap still counts. The limit is larger below the centre, to include the
// city's name.
constexpr float tapAreaHalf = 110, tapAreaBelow = 145;

}  // namespace

// True while a guide moves the map or points at a place on it. The player cannot move the map then.
bool CityAssemble::isGuideOnMap() {
    constexpr const char* guides[] = {"conquer", "city", "opencity"};
    return std::ranges::any_of(guides, isGuideEnabled);
}

void CityAssemble::listenToFingers() {
    auto* listener = AllTouchesListener::create();
    listener->onTouchesBegan = [this](const auto& touches, Event*) { fingersDown(touches); };
    listener->onTouchesMoved = [this](const auto& touches, Event*) { fingersMoved(touches); };
    listener->onTouchesEnded = [this](const auto& touches, Event*) { fingersUp(touches); };
    listener->onTouchesCancelled = [this](const auto& touches, Event*) { forgetFingers(touches); };
    addListener(listener);
}

void CityAssemble::fingersDown(const std::vector<Touch*>& touches) {
    for (const Touch* touch : touches) fingers.push_back({touch->getID(), touch->getLocation()});
    if (!acceptsTouches()) return;
    motion.stop();
    if (!isGuideOnMap()) mapPanel->stopAllActions();  // a guide that is over may still be moving the map
    oneFingerTouch.reset();
    if (fingers.size() == 1) oneFingerTouch = OneFingerTouch{.start = fingers[0].place};
}

// `touches` contains only the fingers that have moved, but a pinch also needs the position of a finger that
// stays still. `fingers` therefore contains all of them.
void CityAssemble::fingersMoved(const std::vector<Touch*>& touches) {
    const std::vector<Finger> before = fingers;
    for (const Touch* touch : touches) {
        auto finger = std::ranges::find(fingers, touch->getID(), &Finger::id);
        if (finger != fingers.end()) finger->place = touch->getLocation();
    }
    if (!acceptsTouches() || isGuideOnMap() || fingers.empty()) return;
    if (fingers.size() == 1) {
        motion.drag(fingers[0].place - before[0].place);
    } else {
        motion.pinch(fingers[0].place, fingers[1].place, before[0].place, before[1].place);
    }
}

void CityAssemble::forgetFingers(const std::vector<Touch*>& touches) {
    for (const Touch* touch : touches) {
        std::erase_if(fingers, [&](const Finger& finger) { return finger.id == touch->getID(); });
    }
    oneFingerTouch.reset();
}

void CityAssemble::fingersUp(const std::vector<Touch*>& touches) {
    const std::optional<OneFingerTouch> touch = oneFingerTouch;
    forgetFingers(touches);
    if (!acceptsTouches() || !touch) return;
    const Vec2 place = touches.front()->getLocation();
    const bool isTap = place.distance(touch->start) <= longestTapDistance;
    if (isTap && checkClickCity(place)) return;
    if (!isGuideOnMap()) motion.swipe(touch->start, place, touch->seconds);
}

// --- Taps on a city

bool CityAssemble::checkClickCity(Vec2 place) {
    Widget* city = cityAt(place);
    if (!city) return false;
    menuClickback(city);
    return true;
}

// Returns the city to which a tap at this place belongs, or null. The area of a city includes its name and
// grows with the map's scale. If two areas overlap, the closer city gets the tap.
Widget* CityAssemble::cityAt(Vec2 place) const {
    const float scale = mapPanel->getScale(), half = tapAreaHalf * scale, below = tapAreaBelow * scale;
    Widget* closest = nullptr;
    float shortestDistance = std::numeric_limits<float>::max();
    for (const City& city : cities) {
        if (!city.button) continue;
        const Vec2 fromCity = place - mapPanel->convertToWorldSpace(city.button->getPosition());
        const bool isInside = std::abs(fromCity.x) <= half && fromCity.y <= half && fromCity.y >= -below;
        if (!isInside || fromCity.length() >= shortestDistance) continue;
        closest = city.button;
        shortestDistance = fromCity.length();
    }
    return closest;
}

void CityAssemble::menuClickback(Ref* cityButton) {
    playClick();
    auto* game = CGameData::getInstance();
    const CurentCityData* city = game->getTargetIndexCurentCityData(static_cast<Node*>(cityButton)->getTag());
    if (!city) return;
    // The server sends no status for a city until the player has opened the one before it.
    if (city->status < CityStatus::Closed) return tellWhatUnlocks(*city);
    if (city->status == CityStatus::Closed) return openClosedCity(*city);
    game->currentCityId = city->cityId;
    if (city->status >= CityStatus::Conquered) {
        continueGuide("city");
        SceneManager::getInctanse()->RunScece(Stage::CityHub);
    } else {
        continueGuide("conquer");
        SceneManager::getInctanse()->RunScece(Stage::ConquestMap);
    }
}

// Shows the price of a city that the player has tapped on. During the tutorial, this tap only continues the
// guide.
void CityAssemble::openClosedCity(const CurentCityData& city) {
    if (SceneManager::getInctanse()->m_isNewBie) return MaskLayer::getInstance()->MaskCallbackTarget();
    auto* game = CGameData::getInstance();
    if (city.needUserLevel > game->myMaster->lv)
        return CreateTIPLayer(format(translated("%d级开放"), city.needUserLevel));  // "Opens at level %d"
    continueGuide("opencity");
    game->currentCityId = city.cityId;
    getParent()->addChild(CityConquer::create(), popupZ);
}

// Lists the neighbours that the player has to open before this city. Cities open in the order of their ids.
void CityAssemble::tellWhatUnlocks(const CurentCityData& city) {
    std::string names;
    for (const std::string& id : city.allies) {
        if (std::atoi(id.c_str()) >= std::atoi(city.cityId.c_str())) continue;
        const CurentCityData* ally = CGameData::getInstance()->getTargetIndexCurentCityData(id);
        if (!ally || ally->status > CityStatus::Closed) continue;
        names += (names.empty() ? " " : translated("、")) + ally->name;
    }
    CreateTIPLayer(translated("请先解锁") + names);  // "Open first:"
}
