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

constexpr int slots = 17;  // that the map has
constexpr Vec2 middle{0.5f, 0.5f}, screenCentre{667, 375}, aboveItsLock{0, 110};
constexpr int holderZ = 100, nightZ = 100, popupZ = 1000;
constexpr Color4B nightColour{8, 12, 40, 175};
constexpr float tapWay = 10, halfCity = 110, toItsName = 145;
constexpr float longestTouch = 1.2f;
constexpr Rect inSight{250, 200, 834, 350};
constexpr float glide = 0.6f, closeUp = 1.35f, widestBanner = 560;

Vec2 centreOf(Node* node) {
    return {node->getContentSize().width / 2, node->getContentSize().height / 2};
}

// The player may open it, and the story has come so far.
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
    if (std::exchange(game->cityMapBack, false)) animeScaleFirst();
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
    mustSettle = guider;
}

void CityAssemble::addTopBar() {
    Node* bar = addLayout(this, "1234.csb", 1);
    bindQuietClick(bar, "btn_FH", [this](Ref* sender) { backBtnCallBack(sender); });
    setMoneyText(find<Text>(bar, "Text_M"));
    bindQuietClick(bar, "btn_QIAN", [this](Ref* sender) { addBntCallback(sender); })->setTag(0);
}

// Only the first time that the map is seen.
void CityAssemble::animeScaleFirst() {
    if (!std::exchange(CGameData::getInstance()->cityMapScaleFirst, false)) return;
    isReady = false;
    const Vec2 home = mapPanel->getPosition();
    mapPanel->setScale(0.72f);
    motion.drag({});  // so small it may not reach every edge from there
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
    const int count = std::clamp(CGameData::getInstance()->cityNum, 0, slots);
    for (int city = 0; city < slots; ++city) {
        auto* button = find<Widget>(mapPanel.get(), format("btn_WK%d", city));
        if (button) button->setTouchEnabled(false);  // the map itself finds taps
        if (city >= count) continue;
        cities.push_back({button, nullptr});
        if (!button) continue;
        button->setTag(city);
        Node* holder = Node::create();
        holder->setPosition(centreOf(button));
        button->addChild(holder, holderZ);
        cities.back().holder = holder;
        showCity(city);
    }

    if (!greetNewlyFree() && mayMove()) bringIntoSight();
    const CurentCityData* first = CGameData::getInstance()->getTargetIndexCurentCityData(0);
    if (!first || first->status > CityStatus::BeingConquered) return;
    if (Spine* hint =
            CREATE_COMMON_SPINE("interface_clickguid", find(mapPanel.get(), "FileNode_TX"), true, middle))
        hint->setAnimation(0, "animation", true);
}

// What waits for the player: his capital's chest, the city that he is conquering or may open next.
void CityAssemble::bringIntoSight() {
    auto* game = CGameData::getInstance();
    auto show = [this](const City& city) {
        const Vec2 place = mapPanel->convertToWorldSpace(city.button->getPosition());
        motion.drag({std::clamp(place.x, inSight.getMinX(), inSight.getMaxX()) - place.x,
                     std::clamp(place.y, inSight.getMinY(), inSight.getMaxY()) - place.y});
    };
    for (const City& city : cities) {
        if (city.button && city.button == (awardNode ? awardNode->getParent() : nullptr)) show(city);
    }
    for (size_t number = 0; number < cities.size(); ++number) {
        const CurentCityData* data = game->getTargetIndexCurentCityData(static_cast<int>(number));
        if (!cities[number].button || !data) continue;
        if (data->status == CityStatus::BeingConquered || isNextToOpen(static_cast<int>(number)))
            show(cities[number]);
    }
}

// --- A city that has become free

// Since the player saw the map last: he may have closed the game in between. Where he never saw it, on
// another phone, since his login.
bool CityAssemble::greetNewlyFree() {
    auto* game = CGameData::getInstance();
    auto* store = KeyValueStore::getInstance();
    const std::string ofAllServers = "free cities of " + GuestKey::alias(game->myMaster->uid);
    const std::string key = ofAllServers + " at " + Settings::current().world();
    const std::string before = store->getString(key, store->getString(ofAllServers));  // of an older version
    std::string now;
    for (size_t number = 0; number < cities.size(); ++number) {
        const std::string id = std::to_string(number);
        const bool isFree = game->IsCityConquered(id);
        const bool wasFree = number < before.size() ? before[number] == '1'
                                                    : std::ranges::count(game->freeCitiesAtLogin, id) > 0;
        now += isFree ? '1' : '0';
        if (isFree && !wasFree) newlyFree = static_cast<int>(number);
    }
    if (now != store->getString(key)) store->setString(key, now);
    if (newlyFree < 0 || !cities[static_cast<size_t>(newlyFree)].button) return false;
    mustSettle = isCelebrating = true;
    const Node* button = cities[static_cast<size_t>(newlyFree)].button;
    motion.drag(screenCentre - mapPanel->convertToWorldSpace(button->getPosition()));
    const Size map = mapPanel->getContentSize();
    auto* dark = ColorLayer::create(nightColour, map.width, map.height);
    mapPanel->addChild(dark, nightZ);
    night = dark;
    return true;
}

// It lights up in the dark, among fireworks, and then the chest behind its last stage flies out of it: nobody
// sees the road to it any more.
void CityAssemble::celebrate(int number) {
    auto* game = CGameData::getInstance();
    const City& city = cities[static_cast<size_t>(number)];
    const Vec2 place = mapPanel->convertToWorldSpace(city.button->getPosition());
    motion.hold(place);
    mapPanel->runAction(easeIn(scaleTo(0.9f, closeUp), 0.5f));
    const std::string id = std::to_string(number);
    const int last = game->getCurrentCityConquerNUm(id);
    const bool hasBox = std::ranges::count(game->getCurrentConquerBoxAward(id), last) > 0;
    if (hasBox) game->loginAwards.push_back(boxOf(id, last));
    runAction(sequence(wait(0.7f), call([this, holder = city.holder, number] {
                           OpenCityActionShow(holder);
                           lightUp(number);
                       }),
                       wait(2.1f), call([this, place, hasBox] {
                           if (!hasBox) return;
                           OpeningBox* opening = OpeningBox::create(place);
                           addChild(opening, popupZ);
                           box = opening;
                       }),
                       wait(hasBox ? 1.6f : 0), call([this] { isCelebrating = false; })));
}

void CityAssemble::lightUp(int number) {
    int z = nightZ;
    for (const char* part : {"btn_WK%d", "Image_%d", "Text_%d"}) {
        if (Node* node = find(mapPanel.get(), format(part, number))) node->setLocalZOrder(++z);
    }
    Node* banner = find(this, "free");
    if (!banner) return;
    const CurentCityData* data = CGameData::getInstance()->getTargetIndexCurentCityData(number);
    fitText(setText(banner, "freeWords", format(translated("%s is free!"), data->name)), widestBanner);
    banner->setVisible(true);
    banner->setScale(0.1f);
    banner->runAction(sequence(scaleTo(0.15f, 1.2f), scaleTo(0.1f, 1.f)));
    if (Spine* light = CREATE_COMMON_SPINE("interface_fireworks", this, true, middle)) {
        light->setPosition(screenCentre);
        light->setAnimation(0, "animation", false);
    }
}

// Once all that he has won was seen, the map goes where its guide knows it, or where the player goes on.
void CityAssemble::settle() {
    mustSettle = false;
    if (box) box->removeFromParent();
    if (night) night->runAction(sequence(fadeOut(glide), removeSelf()));
    setShown(this, "free", false);
    const Vec2 from = mapPanel->getPosition();
    const float scale = mapPanel->getScale();
    mapPanel->setScale(1);
    if (guide) {
        const Rect map = mapPanel->getBoundingBox();
        motion.drag(CGameData::getInstance()->mapPosition - Vec2(map.size.width, map.size.height) / 2 -
                    map.origin);
    } else {
        bringIntoSight();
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
        sequence(together(easeIn(moveTo(glide, to), 0.5f), easeIn(scaleTo(glide, 1), 0.5f)), call(begin)));
}

// --- What a city shows

void CityAssemble::showCity(int city) {
    auto* game = CGameData::getInstance();
    CurentCityData* data = game->getTargetIndexCurentCityData(city);
    if (!data) return;
    const auto& [button, holder] = cities[static_cast<size_t>(city)];
    setText(mapPanel, format("Text_%d", city), data->name);
    if (data->status < CityStatus::Conquered) {
        holder->addChild(Sprite::create(data->status == CityStatus::BeingConquered ? "icon_zhengfu.png"
                                                                                   : "icon_suocheng.png"));
        button->setOpacity(data->status == CityStatus::BeingConquered ? 150 : 0);
        if (isNextToOpen(city)) pointAt(holder);
    } else {
        button->setOpacity(255);
    }
    if (data->cityId == game->capitalCity) showCapital(city, *data);
}

// A lock alone looks the same whether the city can be opened or not.
void CityAssemble::pointAt(Node* holder) {
    Node* arrow = createStageArrow();
    arrow->setPosition(aboveItsLock);
    holder->addChild(arrow);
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

void CityAssemble::showAward(Ref*) {
    if (!capital || awardNode || !CGameData::getInstance()->capitalAwardPending) return;
    awardNode = addLayout(capital, "JingGongA.csb");
    awardNode->setPosition(centreOf(capital));
    bindClick(awardNode, "btn_ZF", [](Ref*) { RequestData::getInstance()->send_getMainCityAward(); });
}

void CityAssemble::OpenCityActionShow(Node* holder) {
    struct Light {
        const char* name;
        float start;
        bool isAdditive;
        float scale;
        Vec2 place;
    };
    constexpr Light lights[] = {{"interface_conquer01", 0, false, 1, {}},
                                {"interface_conquer02", 0.15f, true, 1, {}},
                                {"interface_conquer03", 0.3f, false, 1, {}},
                                {"interface_fireworks", 0.266f, true, 0.4f, {0, 70}}};
    AudioManager::getInstance()->PlaySound("common_city_conquest.mp3", false);
    int z = holderZ;
    for (const Light& light : lights) {
        Spine* spine = CREATE_COMMON_SPINE(light.name, holder, light.isAdditive, middle);
        if (!spine) continue;
        spine->setLocalZOrder(z++);
        spine->setScale(light.scale);
        spine->setPosition(light.place);
        spine->runAction(
            sequence(wait(light.start), call([spine] { spine->setAnimation(0, "animation", false); })));
    }
}

// --- Fingers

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
    if (mayMove()) mapPanel->stopAllActions();  // else a guide moves it, and points where it will stand
    isSingle = fingers.size() == 1;
    touchStart = fingers.front().place;
    touchSeconds = 0;
}

// A finger that rests while the other one moves is no part of the event, but of the pinch.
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

// The guides point at places of the map: it keeps still for them.
bool CityAssemble::mayMove() const {
    constexpr const char* guides[] = {"conquer", "city", "opencity"};
    return std::ranges::none_of(guides, isGuideRunning);
}

void CityAssemble::fingersUp(const std::vector<Touch*>& touches, bool isCancelled) {
    for (const Touch* touch : touches) {
        std::erase_if(fingers, [&](const Finger& finger) { return finger.id == touch->getID(); });
    }
    const bool wasSingle = std::exchange(isSingle, false);
    if (!isReady || mustSettle || isCancelled || !wasSingle) return;
    const Vec2 place = touches.front()->getLocation();
    if (!checkClickCity(place) && mayMove()) motion.stroke(touchStart, place, touchSeconds);
}

void CityAssemble::update(float seconds) {
    touchSeconds = std::min(touchSeconds + seconds, longestTouch);
    if (fingers.empty()) motion.glide();
    if (!isReady || !mustSettle) return;
    if (newlyFree >= 0) return celebrate(std::exchange(newlyFree, -1));
    if (!isShowingGain() && CGameData::getInstance()->loginAwards.empty()) settle();
}

// Each city has a field around itself and its name, which grows and shrinks with the map. Where two overlap,
// the nearer city is meant.
bool CityAssemble::checkClickCity(Vec2 place) {
    if (place.distance(touchStart) > tapWay) return false;
    const float scale = mapPanel->getScale(), half = halfCity * scale;
    Widget* nearest = nullptr;
    float shortest = 2 * half;  // more than to a corner
    for (const City& city : cities) {
        if (!city.button) continue;
        const Vec2 way = mapPanel->convertToWorldSpace(city.button->getPosition()) - place;
        const bool isInside = std::abs(way.x) <= half && way.y >= -half && way.y <= toItsName * scale;
        if (!isInside || way.length() >= shortest) continue;
        nearest = city.button;
        shortest = way.length();
    }
    if (nearest) menuClickback(nearest);
    return nearest;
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
    std::string words = translated("请先解锁"), separator = " ";
    for (const std::string& id : city.allies) {
        if (std::atoi(id.c_str()) >= std::atoi(city.cityId.c_str())) continue;
        const CurentCityData* ally = CGameData::getInstance()->getTargetIndexCurentCityData(id);
        if (!ally || ally->status > CityStatus::Closed) continue;
        words += std::exchange(separator, translated("、")) + ally->name;
    }
    CreateTIPLayer(words);
}

// --- What it is told

void CityAssemble::mainCityAwardShow(Ref*) {
    if (!awardNode) return;
    CGameData::getInstance()->capitalAwardPending = false;
    awardNode->removeFromParent();
}

void CityAssemble::mapMoveTotwoCity(Ref*) {
    mapPanel->runAction(moveBy(0.5f, {-580, 440}));
}
