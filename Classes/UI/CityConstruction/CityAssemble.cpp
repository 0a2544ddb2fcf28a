#include "UI/CityConstruction/CityAssemble.h"

#include <algorithm>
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
constexpr int signZ = 100, nightZ = 100, popupZ = 1000;
constexpr Color4B nightColour{8, 12, 40, 175};
constexpr float longestTapDistance = 10;                // more is a swipe
constexpr float tapAreaHalf = 110, tapAreaBelow = 145;  // around a city's centre; its name is below it
constexpr Rect centralArea{250, 200, 834, 350};
constexpr float settleSeconds = 0.6f, celebrationScale = 1.35f, bannerWidth = 560;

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

    auto* center = NotificationCenter::getInstance();
    center->addObserver(this, &CityAssemble::mainCityAwardShow, "cmd_miancityaward");
    center->addObserver(this, &CityAssemble::mapMoveTotwoCity, "cmd_maptotwocity");
    center->addObserver(this, &CityAssemble::showAward, "cmd_newday");
    listenToFingers();
    if (game->cityMapBack) animeScaleFirst();
    game->cityMapBack = false;
    for (const char* scenery : {"scene_00_2_1", "scene_00_1_0"}) {
        if (Spine* spine = CREATE_COMMON_SPINE(scenery, mapPanel, false, {0, 0}))
            spine->setAnimation(0, "animation", true);
    }
    return true;
}

void CityAssemble::onEnterTransitionDidFinish() {
    UIBaseLayer::onEnterTransitionDidFinish();
    scheduleUpdate();
}

void CityAssemble::AcceptGuider(FunctionGuide* guider) {
    guide = guider;
    mustSettle = guider != nullptr;
}

void CityAssemble::addTopBar() {
    Node* bar = addLayout(this, "1234.csb", 1);
    bindQuietClick(bar, "btn_FH", [this](Ref* sender) { backBtnCallBack(sender); });
    setMoneyText(find<Text>(bar, "Text_M"));
    bindQuietClick(bar, "btn_QIAN", [this](Ref* sender) { addBntCallback(sender); })->setTag(0);
}

// Zooms in, but only the first time that the player opens the map.
void CityAssemble::animeScaleFirst() {
    auto* game = CGameData::getInstance();
    if (!game->cityMapScaleFirst) return;
    game->cityMapScaleFirst = false;
    isReady = false;
    const Vec2 home = mapPanel->getPosition();
    mapPanel->setScale(0.72f);
    motion.drag({});  // moves the smaller map so that it still covers the whole screen
    if (mapPanel->getPosition() != home) mapPanel->runAction(moveTo(1.2f, home));
    mapPanel->runAction(sequence(scaleTo(1.2f, 1), call([this] { isReady = true; })));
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

    const bool isCelebrationNext = prepareCelebration();
    if (!isCelebrationNext && mayMove()) scrollToNextGoal();
    const CurentCityData* first = CGameData::getInstance()->getTargetIndexCurentCityData(0);
    if (!first || first->status > CityStatus::BeingConquered) return;
    if (Spine* hint =
            CREATE_COMMON_SPINE("interface_clickguid", find(mapPanel.get(), "FileNode_TX"), true, middle))
        hint->setAnimation(0, "animation", true);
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

// Finds out whether the player has conquered a city since they last saw the map on this phone, or if they
// never did, since their login. If so, darkens the map, centres it on the city and returns true.
bool CityAssemble::prepareCelebration() {
    auto* game = CGameData::getInstance();
    auto* store = KeyValueStore::getInstance();
    // The saved text has a '1' for each conquered city and a '0' for each other one. An older version saved
    // one text for all servers.
    const std::string oldKey = "free cities of " + GuestKey::alias(game->myMaster->uid);
    const std::string key = oldKey + " at " + Settings::current().world();
    const std::string before = store->getString(key, store->getString(oldKey));
    std::string now;
    for (size_t city = 0; city < cities.size(); ++city) {
        const std::string id = std::to_string(city);
        const bool isConquered = game->IsCityConquered(id);
        const bool wasConquered =
            city < before.size() ? before[city] == '1' : std::ranges::count(game->freeCitiesAtLogin, id) > 0;
        now += isConquered ? '1' : '0';
        if (isConquered && !wasConquered && cities[city].button) cityToCelebrate = static_cast<int>(city);
    }
    if (now != store->getString(key)) store->setString(key, now);
    if (cityToCelebrate < 0) return false;
    mustSettle = isCelebrating = true;
    const Node* button = cities[static_cast<size_t>(cityToCelebrate)].button;
    motion.drag(screenCentre - mapPanel->convertToWorldSpace(button->getPosition()));
    const Size map = mapPanel->getContentSize();
    auto* dark = ColorLayer::create(nightColour, map.width, map.height);
    mapPanel->addChild(dark, nightZ);
    night = dark;
    return true;
}

// Lights up the city in the dark, with fireworks. Then the box of its last stage opens here, because the
// player does not return to the city's road, where the other boxes open.
void CityAssemble::celebrate(int city) {
    auto* game = CGameData::getInstance();
    const auto& [button, signHolder] = cities[static_cast<size_t>(city)];
    const Vec2 place = mapPanel->convertToWorldSpace(button->getPosition());
    motion.setFixedPoint(place);
    mapPanel->runAction(easeIn(scaleTo(0.9f, celebrationScale), 0.5f));
    const std::string id = std::to_string(city);
    const int lastStage = game->getCurrentCityConquerNUm(id);
    const bool hasBox = std::ranges::count(game->getCurrentConquerBoxAward(id), lastStage) > 0;
    if (hasBox) game->loginAwards.push_back(boxOf(id, lastStage));
    runAction(sequence(wait(0.7f), call([this, holder = signHolder, city] {
                           OpenCityActionShow(holder);
                           lightUp(city);
                       }),
                       wait(2.1f), call([this, place, hasBox] {
                           if (!hasBox) return;
                           OpeningBox* opening = OpeningBox::create(place);
                           addChild(opening, popupZ);
                           box = opening;
                       }),
                       wait(hasBox ? 1.6f : 0), call([this] { isCelebrating = false; })));
}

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
    if (Spine* light = CREATE_COMMON_SPINE("interface_fireworks", this, true, middle)) {
        light->setPosition(screenCentre);
        light->setAnimation(0, "animation", false);
    }
}

// Ends the celebration and moves the map into position: to the place that the waiting guide expects, or to
// the player's next goal.
void CityAssemble::settle() {
    mustSettle = false;
    if (box) box->removeFromParent();
    if (night) night->runAction(sequence(fadeOut(settleSeconds), removeSelf()));
    setShown(this, "free", false);
    // Finds the new position at the normal scale, then returns to the old one and glides from there.
    const Vec2 from = mapPanel->getPosition();
    const float scale = mapPanel->getScale();
    mapPanel->setScale(1);
    if (guide) {
        const Rect map = mapPanel->getBoundingBox();
        motion.drag(CGameData::getInstance()->mapPosition - Vec2(map.size.width, map.size.height) / 2 -
                    map.origin);
    } else {
        scrollToNextGoal();
    }
    const Vec2 to = mapPanel->getPosition();
    auto begin = [this] {
        isReady = true;
        if (guide) guide->Init(this);
    };
    if (scale == 1 && from.distance(to) < 1) return begin();
    isReady = false;
    mapPanel->setPosition(from);
    mapPanel->setScale(scale);
    mapPanel->runAction(
        sequence(together(easeIn(moveTo(settleSeconds, to), 0.5f), easeIn(scaleTo(settleSeconds, 1), 0.5f)),
                 call(begin)));
}

// --- Locks, swords and the capital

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
        if (isNextToOpen(city)) addArrow(signHolder);
    } else {
        button->setOpacity(255);
    }
    if (data->cityId == game->capitalCity) showCapital(city, *data);
}

// The lock looks the same whether or not the player can open the city, so an arrow shows that they can.
void CityAssemble::addArrow(Node* signHolder) {
    Node* arrow = createStageArrow();
    arrow->setPosition(arrowAboveLock);
    signHolder->addChild(arrow);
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

void CityAssemble::OpenCityActionShow(Node* signHolder) {
    struct Light {
        const char* name;
        float delay;
        bool isAdditive;
        float scale;
        Vec2 place;
    };
    constexpr Light lights[] = {{"interface_conquer01", 0, false, 1, {}},
                                {"interface_conquer02", 0.15f, true, 1, {}},
                                {"interface_conquer03", 0.3f, false, 1, {}},
                                {"interface_fireworks", 0.266f, true, 0.4f, {0, 70}}};
    AudioManager::getInstance()->PlaySound("common_city_conquest.mp3", false);
    int z = signZ;
    for (const Light& light : lights) {
        Spine* spine = CREATE_COMMON_SPINE(light.name, signHolder, light.isAdditive, middle);
        if (!spine) continue;
        spine->setLocalZOrder(z++);
        spine->setScale(light.scale);
        spine->setPosition(light.place);
        spine->runAction(
            sequence(wait(light.delay), call([spine] { spine->setAnimation(0, "animation", false); })));
    }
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
    if (!isReady || mustSettle) return;
    motion.stop();
    if (mayMove()) mapPanel->stopAllActions();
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
    if (!isReady || mustSettle || !mayMove() || fingers.empty()) return;
    if (fingers.size() == 1) {
        motion.drag(fingers[0].place - before[0].place);
    } else {
        motion.pinch(fingers[0].place, fingers[1].place, before[0].place, before[1].place);
    }
}

// False while a guide moves the map or points at a place on it.
bool CityAssemble::mayMove() const {
    constexpr const char* guides[] = {"conquer", "city", "opencity"};
    return std::ranges::none_of(guides, isGuideRunning);
}

void CityAssemble::fingersUp(const std::vector<Touch*>& touches, bool isCancelled) {
    for (const Touch* touch : touches) {
        std::erase_if(fingers, [&](const Finger& finger) { return finger.id == touch->getID(); });
    }
    const bool wasOneFingerTouch = isOneFingerTouch;
    isOneFingerTouch = false;
    if (!isReady || mustSettle || isCancelled || !wasOneFingerTouch) return;
    const Vec2 place = touches.front()->getLocation();
    const bool wasTap = checkClickCity(place);
    if (!wasTap && mayMove()) motion.swipe(touchStart, place, touchSeconds);
}

void CityAssemble::update(float seconds) {
    touchSeconds += seconds;
    if (fingers.empty()) motion.glide();
    if (!isReady || !mustSettle) return;
    if (cityToCelebrate >= 0) {
        celebrate(cityToCelebrate);
        cityToCelebrate = -1;
    } else if (!isShowingGain() && CGameData::getInstance()->loginAwards.empty()) {
        settle();
    }
}

// The area of a city includes its name and grows with the map's scale. If two areas overlap, the closer city
// counts.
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
    if (closest) menuClickback(closest);
    return closest;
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

void CityAssemble::openClosedCity(const CurentCityData& city) {
    if (SceneManager::getInctanse()->m_isNewBie) return MaskLayer::getInstance()->MaskCallbackTarget();
    auto* game = CGameData::getInstance();
    if (city.needUserLevel > game->myMaster->lv)
        return CreateTIPLayer(format(translated("%d级开放"), city.needUserLevel));
    tellGuide("opencity");
    game->currentCityId = city.cityId;
    getParent()->addChild(CityConquer::create(), popupZ);
}

void CityAssemble::tellWhatUnlocks(const CurentCityData& city) {
    std::string names;
    for (const std::string& id : city.allies) {
        if (std::atoi(id.c_str()) >= std::atoi(city.cityId.c_str())) continue;
        const CurentCityData* ally = CGameData::getInstance()->getTargetIndexCurentCityData(id);
        if (!ally || ally->status > CityStatus::Closed) continue;
        names += (names.empty() ? " " : translated("、")) + ally->name;
    }
    CreateTIPLayer(translated("请先解锁") + names);
}

// --- Messages

void CityAssemble::mainCityAwardShow(Ref*) {
    if (!awardNode) return;
    CGameData::getInstance()->capitalAwardPending = false;
    awardNode->removeFromParent();
}

void CityAssemble::mapMoveTotwoCity(Ref*) {
    mapPanel->runAction(moveBy(0.5f, {-580, 440}));
}
