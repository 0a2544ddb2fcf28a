#include "UI/CityConstruction/CityAssemble.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <utility>

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "Tools/AudioManager.h"
#include "Tools/GuestKey.h"
#include "Tools/Settings.h"
#include "UI/CityConstruction/CityConquer.h"
#include "UI/CityConstruction/CityTools.h"
#include "UI/NoviceGuide/FunctionGuide.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/draw/ColorLayer.h"
#include "engine/draw/Sprite.h"
#include "engine/io/KeyValueStore.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Touch.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"

namespace {

constexpr int cityPlaces = 17;  // on the map
constexpr Vec2 middle{0.5f, 0.5f}, screenCentre{667, 375}, arrowAboveLock{0, 110};
constexpr int signZ = 100, popupZ = 1000;
constexpr int nightZ = 100;  // above all cities; `lightUp` lifts the conquered one above it
constexpr Color4B nightColour{8, 12, 40, 175};
constexpr float longestTapDistance = 10;                // more is a swipe
constexpr float tapAreaHalf = 110, tapAreaBelow = 145;  // around a city's centre; its name is below it
constexpr Rect centralArea{250, 200, 834, 350};
constexpr float settleSeconds = 0.6f, bannerWidth = 560;

// The celebration: the map zooms in, then the fireworks start, and then the box opens.
constexpr float celebrationScale = 1.35f, zoomSeconds = 0.9f;
constexpr float secondsUntilFireworks = 0.7f, fireworksSeconds = 2.1f, boxSeconds = 1.6f;

Vec2 centreOf(Node* node) {
    return {node->getContentSize().width / 2, node->getContentSize().height / 2};
}

// True if all cities before this one are conquered and the player's level is high enough to open it.
bool isNextToOpen(int city) {
    auto* game = CGameData::getInstance();
    for (int earlier = 0; earlier < city; ++earlier) {
        const CurentCityData* data = game->getTargetIndexCurentCityData(earlier);
        if (!data || data->status < CityStatus::Conquered) return false;
    }
    const CurentCityData* data = game->getTargetIndexCurentCityData(city);
    return data && data->status == CityStatus::Closed && data->needUserLevel <= game->myMaster->lv;
}

// True while a guide moves the map or points at a place on it. The player cannot move the map then.
bool isGuideOnMap() {
    constexpr const char* guides[] = {"conquer", "city", "opencity"};
    return std::ranges::any_of(guides, isGuideRunning);
}

}  // namespace

CityAssemble* CityAssemble::create() {
    return make<CityAssemble>();
}

bool CityAssemble::init() {
    if (!Layer::init()) return false;
    auto* game = CGameData::getInstance();
    Node* map = addLayout(this, "daditu.csb");
    mapPanel = find(map, "Panel_tujian");
    if (!mapPanel) return false;
    mapPanel->setAnchorPoint(middle);
    mapPanel->setPosition(game->mapPosition);
    motion.start(mapPanel);
    addTopBar();
    addCities();
    if (const auto conquered = takeNewlyConqueredCity()) {
        prepareCelebration(*conquered);
    } else if (!isGuideOnMap()) {
        scrollToNextGoal();
    }

    auto* center = NotificationCenter::getInstance();
    center->addObserver(this, &CityAssemble::mainCityAwardShow, "cmd_miancityaward");
    center->addObserver(this, &CityAssemble::mapMoveTotwoCity, "cmd_maptotwocity");
    center->addObserver(this, &CityAssemble::showAward, "cmd_newday");
    listenToFingers();
    animeScaleFirst();
    for (const char* scenery : {"scene_00_2_1", "scene_00_1_0"})
        playSpine(scenery, mapPanel, {.loops = true, .anchor = {0, 0}});
    return true;
}

void CityAssemble::onEnterTransitionDidFinish() {
    UIBaseLayer::onEnterTransitionDidFinish();
    scheduleUpdate();
}

// `settle` starts the guide.
void CityAssemble::AcceptGuider(FunctionGuide* guider) {
    guide = guider;
    if (phase == Phase::Free) phase = Phase::Rewards;
}

void CityAssemble::addTopBar() {
    Node* bar = addLayout(this, "1234.csb", 1);
    bindQuietClick(bar, "btn_FH", [this](Ref* sender) { backBtnCallBack(sender); });
    setMoneyText(find<Text>(bar, "Text_M"));
    bindQuietClick(bar, "btn_QIAN", [](Ref*) { openShop(ShopTab::Gold); });
}

// Zooms in when the player comes from the hub for the first time since the login.
void CityAssemble::animeScaleFirst() {
    auto* game = CGameData::getInstance();
    const bool isFromHub = std::exchange(game->cityMapBack, false);
    if (!isFromHub || !game->cityMapScaleFirst) return;
    game->cityMapScaleFirst = false;
    isMovingByItself = true;
    const Vec2 home = mapPanel->getPosition();
    mapPanel->setScale(0.72f);
    motion.drag({});  // moves the smaller map so that it still covers the whole screen
    if (mapPanel->getPosition() != home) mapPanel->runAction(moveTo(1.2f, home));
    mapPanel->runAction(sequence(scaleTo(1.2f, 1), call([this] { isMovingByItself = false; })));
}

void CityAssemble::backBtnCallBack(Ref*) {
    playClick();
    CGameData::getInstance()->cityMapBack = true;
    SceneManager::getInctanse()->RunScece(Stage::Hub);
}

// --- The cities

void CityAssemble::addCities() {
    const int count = std::clamp(CGameData::getInstance()->cityNum, 0, cityPlaces);
    for (int city = 0; city < cityPlaces; ++city) {
        auto* button = find<Widget>(mapPanel.get(), format("btn_WK%d", city));
        if (button) button->setTouchEnabled(false);  // `checkClickCity` handles taps
        if (city >= count) continue;
        cities.push_back({button, nullptr});
        if (!button) continue;
        button->setTag(city);
        Node* holder = Node::create();
        holder->setPosition(centreOf(button));
        button->addChild(holder, signZ);
        cities.back().signHolder = holder;
        showCity(city);
    }
    addTapHint();
}

void CityAssemble::showCity(int city) {
    auto* game = CGameData::getInstance();
    CurentCityData* data = game->getTargetIndexCurentCityData(city);
    if (!data) return;
    const auto& [button, signHolder] = cities[static_cast<size_t>(city)];
    setText(mapPanel, format("Text_%d", city), data->name);
    if (data->status < CityStatus::Conquered) {
        signHolder->addChild(Sprite::create(
            data->status == CityStatus::BeingConquered ? "icon_zhengfu.png" : "icon_suocheng.png"));
        button->setOpacity(data->status == CityStatus::BeingConquered ? 150 : 0);
        if (isNextToOpen(city)) {  // its lock looks like all others
            Node* arrow = createStageArrow();
            arrow->setPosition(arrowAboveLock);
            signHolder->addChild(arrow);
        }
    } else {
        button->setOpacity(255);
    }
    if (data->cityId == game->capitalCity) showCapital(city, *data);
}

void CityAssemble::showCapital(int city, const CurentCityData& data) {
    auto* button = static_cast<Button*>(cities[static_cast<size_t>(city)].button.get());
    Node* emblem = addLayout(button, "SeZhiZC.csb");
    emblem->setPosition(centreOf(button));
    setPicture(emblem, "Image_TT", format("tuteng_%s.png", data.cityId));
    for (const char* sign : {"Text_%d", "Image_%d"}) {
        if (Node* part = find(mapPanel.get(), format(sign, city)))
            part->setPosition(part->getPosition() - Vec2(0, 10));
    }
    capital = button;
    showAward(nullptr);
}

// Adds the capital's daily chest if the player has not opened it yet.
void CityAssemble::showAward(Ref*) {
    if (!capital || awardNode || !CGameData::getInstance()->capitalAwardPending) return;
    awardNode = addLayout(capital, "JingGongA.csb");
    awardNode->setPosition(centreOf(capital));
    bindClick(awardNode, "btn_ZF", [](Ref*) { RequestData::getInstance()->send_getMainCityAward(); });
}

// Until the first city is free, an animation invites the player to tap on it.
void CityAssemble::addTapHint() {
    const CurentCityData* first = CGameData::getInstance()->getTargetIndexCurentCityData(0);
    if (!first || first->status > CityStatus::BeingConquered) return;
    playSpine("interface_clickguid", find(mapPanel.get(), "FileNode_TX"), {.isLight = true, .loops = true});
}

// Scrolls so that the player can see the chest in their capital, and the city that they are conquering or can
// open next. If the two are too far apart, only the city is visible.
void CityAssemble::scrollToNextGoal() {
    auto* game = CGameData::getInstance();
    auto scrollTo = [this](const Node* button) {
        const Vec2 place = mapPanel->convertToWorldSpace(button->getPosition());
        motion.drag({std::clamp(place.x, centralArea.getMinX(), centralArea.getMaxX()) - place.x,
                     std::clamp(place.y, centralArea.getMinY(), centralArea.getMaxY()) - place.y});
    };
    if (awardNode && capital) scrollTo(capital);
    for (size_t city = 0; city < cities.size(); ++city) {
        const CurentCityData* data = game->getTargetIndexCurentCityData(static_cast<int>(city));
        if (!cities[city].button || !data) continue;
        if (data->status == CityStatus::BeingConquered || isNextToOpen(static_cast<int>(city)))
            scrollTo(cities[city].button);
    }
}

// --- The celebration of a conquered city

// Returns the city that the player has conquered since they last saw the map on this phone or, if they never
// did, since their login. Stores that they have seen it now.
std::optional<int> CityAssemble::takeNewlyConqueredCity() {
    auto* game = CGameData::getInstance();
    auto* store = KeyValueStore::getInstance();
    // The stored text has a '1' for each conquered city and a '0' for each other one. An older version stored
    // one text for all servers.
    const std::string oldKey = "free cities of " + GuestKey::alias(game->myMaster->uid);
    const std::string key = oldKey + " at " + Settings::current().world();
    const std::string before = store->getString(key, store->getString(oldKey));
    std::string now;
    std::optional<int> newlyConquered;
    for (size_t city = 0; city < cities.size(); ++city) {
        const std::string id = std::to_string(city);
        const bool isConquered = game->IsCityConquered(id);
        const bool wasConquered =
            city < before.size() ? before[city] == '1' : std::ranges::count(game->freeCitiesAtLogin, id) > 0;
        now += isConquered ? '1' : '0';
        if (isConquered && !wasConquered && cities[city].button) newlyConquered = static_cast<int>(city);
    }
    if (now != store->getString(key)) store->setString(key, now);
    return newlyConquered;
}

// Centres the map on the city and darkens it. The celebration starts as soon as the map has zoomed in.
void CityAssemble::prepareCelebration(int city) {
    phase = Phase::BeforeCelebration;
    celebratedCity = city;
    const Node* button = cities[static_cast<size_t>(city)].button;
    motion.drag(screenCentre - mapPanel->convertToWorldSpace(button->getPosition()));
    const Size map = mapPanel->getContentSize();
    auto* dark = ColorLayer::create(nightColour, map.width, map.height);
    mapPanel->addChild(dark, nightZ);
    night = dark;
}

// Lights up the city in the dark, with fireworks. Then the box of its last stage opens here, because the
// player does not return to the city's road, where the other boxes open.
void CityAssemble::celebrate() {
    phase = Phase::Celebration;
    auto* game = CGameData::getInstance();
    const auto& [button, signHolder] = cities[static_cast<size_t>(celebratedCity)];
    const Vec2 place = mapPanel->convertToWorldSpace(button->getPosition());
    motion.setFixedPoint(place);
    mapPanel->runAction(easeIn(scaleTo(zoomSeconds, celebrationScale), 0.5f));

    const std::string id = std::to_string(celebratedCity);
    const int lastStage = game->getCurrentCityConquerNUm(id);
    const bool hasBox = std::ranges::count(game->getCurrentConquerBoxAward(id), lastStage) > 0;
    if (hasBox) game->loginAwards.push_back(boxOf(id, lastStage));  // appears when the celebration is over

    auto startFireworks = [this, holder = signHolder] {
        OpenCityActionShow(holder);
        lightUp(celebratedCity);
    };
    auto endFireworks = [this, place, hasBox] {
        if (hasBox) openBox(place);
    };
    runAction(sequence(wait(secondsUntilFireworks), call(startFireworks), wait(fireworksSeconds),
                       call(endFireworks), wait(hasBox ? boxSeconds : 0),
                       call([this] { phase = Phase::Rewards; })));
}

void CityAssemble::OpenCityActionShow(Node* signHolder) {
    AudioManager::getInstance()->PlaySound("common_city_conquest.mp3", false);
    const auto play = [signHolder](float delaySeconds, const char* name, const SpineLook& look) {
        playSpineLater(delaySeconds, name, signHolder, look);
    };
    constexpr Vec2 onTheLock, aboveIt{0, 70};
    play(0, "interface_conquer01", {.place = onTheLock, .z = signZ});  // smoke
    play(0.15f, "interface_conquer02", {.place = onTheLock, .z = signZ + 1, .isLight = true});
    play(0.3f, "interface_conquer03", {.place = onTheLock, .z = signZ + 2});  // sparks
    play(0.266f, "interface_fireworks", {.place = aboveIt, .z = signZ + 3, .scale = 0.4f, .isLight = true});
}

// Lifts the city above the darkness and shows a banner with its name.
void CityAssemble::lightUp(int city) {
    int z = nightZ;
    for (const char* part : {"btn_WK%d", "Image_%d", "Text_%d"}) {
        if (Node* node = find(mapPanel.get(), format(part, city))) node->setLocalZOrder(++z);
    }
    Node* banner = find(this, "free");
    if (!banner) return;
    const CurentCityData* data = CGameData::getInstance()->getTargetIndexCurentCityData(city);
    fitText(setText(banner, "freeWords", format(translated("%s is free!"), data->name)), bannerWidth);
    banner->setVisible(true);
    banner->setScale(0.1f);
    banner->runAction(sequence(scaleTo(0.15f, 1.2f), scaleTo(0.1f, 1.f)));
    playSpine("interface_fireworks", this, {.place = screenCentre, .isLight = true});
}

void CityAssemble::openBox(Vec2 place) {
    OpeningBox* opening = OpeningBox::create(place);
    addChild(opening, popupZ);
    box = opening;
}

// Removes what the celebration has added, and lets the map glide to its resting place. Then the waiting guide
// starts.
void CityAssemble::settle() {
    phase = Phase::Free;
    if (box) box->removeFromParent();
    if (night) night->runAction(sequence(fadeOut(settleSeconds), removeSelf()));
    setShown(this, "free", false);

    const Vec2 place = findRestingPlace();
    auto begin = [this] {
        isMovingByItself = false;
        if (guide) guide->Init(this);
    };
    if (mapPanel->getScale() == 1 && mapPanel->getPosition().distance(place) < 1) return begin();
    isMovingByItself = true;
    mapPanel->runAction(sequence(
        together(easeIn(moveTo(settleSeconds, place), 0.5f), easeIn(scaleTo(settleSeconds, 1), 0.5f)),
        call(begin)));
}

// Returns the position that the waiting guide expects, or the one that shows the player's next goal. To find
// it, moves the map there at its normal scale, and back again.
Vec2 CityAssemble::findRestingPlace() {
    const Vec2 from = mapPanel->getPosition();
    const float scale = mapPanel->getScale();
    mapPanel->setScale(1);
    if (guide) {
        const Rect map = mapPanel->getBoundingBox();
        const Vec2 centre = map.origin + Vec2(map.size.width, map.size.height) / 2;
        motion.drag(CGameData::getInstance()->mapPosition - centre);
    } else {
        scrollToNextGoal();
    }
    const Vec2 place = mapPanel->getPosition();
    mapPanel->setPosition(from);
    mapPanel->setScale(scale);
    return place;
}

// --- Touches

void CityAssemble::listenToFingers() {
    auto* listener = AllTouchesListener::create();
    listener->onTouchesBegan = [this](const auto& touches, Event*) { fingersDown(touches); };
    listener->onTouchesMoved = [this](const auto& touches, Event*) { fingersMoved(touches); };
    listener->onTouchesEnded = [this](const auto& touches, Event*) { fingersUp(touches, false); };
    listener->onTouchesCancelled = [this](const auto& touches, Event*) { fingersUp(touches, true); };
    addListener(listener);
}

void CityAssemble::fingersDown(const std::vector<Touch*>& touches) {
    for (const Touch* touch : touches) fingers.push_back({touch->getID(), touch->getLocation()});
    if (!acceptsTouches()) return;
    motion.stop();
    if (!isGuideOnMap()) mapPanel->stopAllActions();
    isOneFingerTouch = fingers.size() == 1;
    touchStart = fingers.front().place;
    touchSeconds = 0;
}

// `touches` contains only the fingers that have moved, but a pinch also needs the place of a resting finger.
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

void CityAssemble::fingersUp(const std::vector<Touch*>& touches, bool isCancelled) {
    for (const Touch* touch : touches) {
        std::erase_if(fingers, [&](const Finger& finger) { return finger.id == touch->getID(); });
    }
    const bool wasOneFingerTouch = isOneFingerTouch;
    isOneFingerTouch = false;
    if (!acceptsTouches() || isCancelled || !wasOneFingerTouch) return;
    const Vec2 place = touches.front()->getLocation();
    const bool wasTap = checkClickCity(place);
    if (!wasTap && !isGuideOnMap()) motion.swipe(touchStart, place, touchSeconds);
}

void CityAssemble::update(float seconds) {
    touchSeconds += seconds;
    if (fingers.empty()) motion.glide();
    if (isMovingByItself) return;
    if (phase == Phase::BeforeCelebration) celebrate();
    if (phase == Phase::Rewards && CGameData::getInstance()->loginAwards.empty() && !isShowingGain())
        settle();
}

// The area of a city includes its name and grows with the map's scale. If two areas overlap, the closer city
// gets the tap.
bool CityAssemble::checkClickCity(Vec2 place) {
    if (place.distance(touchStart) > longestTapDistance) return false;
    const float scale = mapPanel->getScale(), half = tapAreaHalf * scale;
    Widget* closest = nullptr;
    float shortestDistance = 2 * half;  // longer than from the centre to any corner
    for (const City& city : cities) {
        if (!city.button) continue;
        const Vec2 toCity = mapPanel->convertToWorldSpace(city.button->getPosition()) - place;
        const bool isInside =
            std::abs(toCity.x) <= half && toCity.y >= -half && toCity.y <= tapAreaBelow * scale;
        if (!isInside || toCity.length() >= shortestDistance) continue;
        closest = city.button;
        shortestDistance = toCity.length();
    }
    if (!closest) return false;
    menuClickback(closest);
    return true;
}

void CityAssemble::menuClickback(Ref* cityButton) {
    playClick();
    auto* game = CGameData::getInstance();
    const CurentCityData* city = game->getTargetIndexCurentCityData(static_cast<Node*>(cityButton)->getTag());
    if (!city) return;
    if (city->status < CityStatus::Closed) return tellWhatUnlocks(*city);
    if (city->status == CityStatus::Closed) return openClosedCity(*city);
    game->currentCityId = city->cityId;
    const bool isOpen = city->status >= CityStatus::Conquered;
    tellGuide(isOpen ? "city" : "conquer");
    SceneManager::getInctanse()->RunScece(isOpen ? Stage::CityHub : Stage::ConquestMap);
}

// Shows the price of the city. During the tutorial, the tap only continues the guide.
void CityAssemble::openClosedCity(const CurentCityData& city) {
    if (SceneManager::getInctanse()->m_isNewBie) return MaskLayer::getInstance()->MaskCallbackTarget();
    auto* game = CGameData::getInstance();
    if (city.needUserLevel > game->myMaster->lv)
        return CreateTIPLayer(format(translated("%d级开放"), city.needUserLevel));
    tellGuide("opencity");
    game->currentCityId = city.cityId;
    getParent()->addChild(CityConquer::create(), popupZ);
}

// Lists the neighbours that the player has to open before this city.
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

// --- Messages

// The player has received the capital's daily award.
void CityAssemble::mainCityAwardShow(Ref*) {
    if (!awardNode) return;
    CGameData::getInstance()->capitalAwardPending = false;
    awardNode->removeFromParent();
}

// The guide to the second city moves the map there.
void CityAssemble::mapMoveTotwoCity(Ref*) {
    mapPanel->runAction(moveBy(0.5f, {-580, 440}));
}
