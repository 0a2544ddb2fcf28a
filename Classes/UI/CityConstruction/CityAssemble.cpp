#include "UI/CityConstruction/CityAssemble.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "Tools/AudioManager.h"
#include "UI/CityConstruction/CityConquer.h"
#include "UI/CityConstruction/CityTools.h"
#include "UI/NoviceGuide/FunctionGuide.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Touch.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"

namespace {

constexpr int slots = 17;  // that the map has
constexpr int closed = 0, conquering = 1, conquered = 2;
constexpr Vec2 middle{0.5f, 0.5f}, screenCentre{667, 375}, aboveItsLock{0, 110};
constexpr int holderZ = 100, popupZ = 1000;
constexpr float tapWay = 10, halfCity = 110, toItsName = 145;
constexpr float longestTouch = 1.2f;
constexpr Rect inSight{250, 200, 834, 350};

Vec2 centreOf(Node* node) {
    return {node->getContentSize().width / 2, node->getContentSize().height / 2};
}

// The player may open it, and the story has come so far.
bool isNextToOpen(int city) {
    auto* game = CGameData::getInstance();
    for (int earlier = 0; earlier < city; ++earlier) {
        const CurentCityData* data = game->getTargetIndexCurentCityData(earlier);
        if (!data || data->status < conquered) return false;
    }
    const CurentCityData* data = game->getTargetIndexCurentCityData(city);
    return data && data->status == closed && data->needUserLevel <= game->myMaster->lv;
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
    if (guider) guider->Init(this);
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

    bringIntoSight();
    const CurentCityData* first = CGameData::getInstance()->getTargetIndexCurentCityData(0);
    if (!first || first->status > conquering) return;
    if (Spine* hint =
            CREATE_COMMON_SPINE("interface_clickguid", find(mapPanel.get(), "FileNode_TX"), true, middle))
        hint->setAnimation(0, "animation", true);
}

// Whoever comes to go on conquering sees where.
void CityAssemble::bringIntoSight() {
    if (isCelebrating || !mayMove()) return;
    for (const City& city : cities) {
        const int number = city.button ? city.button->getTag() : -1;
        const CurentCityData* data = CGameData::getInstance()->getTargetIndexCurentCityData(number);
        if (!data || data->status != conquering) continue;
        const Vec2 place = mapPanel->convertToWorldSpace(city.button->getPosition());
        motion.drag({std::clamp(place.x, inSight.getMinX(), inSight.getMaxX()) - place.x,
                     std::clamp(place.y, inSight.getMinY(), inSight.getMaxY()) - place.y});
    }
}

void CityAssemble::showCity(int city) {
    auto* game = CGameData::getInstance();
    CurentCityData* data = game->getTargetIndexCurentCityData(city);
    if (!data) return;
    const auto& [button, holder] = cities[static_cast<size_t>(city)];
    setText(mapPanel, format("Text_%d", city), data->name);
    if (data->status < conquered) {
        holder->addChild(
            Sprite::create(data->status == conquering ? "icon_zhengfu.png" : "icon_suocheng.png"));
        button->setOpacity(data->status == conquering ? 150 : 0);
        if (isNextToOpen(city)) pointAt(holder);
    } else {
        button->setOpacity(255);
    }
    if (data->status == conquered && std::exchange(data->justConquered, false)) {
        if (mayMove()) motion.drag(screenCentre - mapPanel->convertToWorldSpace(button->getPosition()));
        runAction(sequence(wait(0.7f), call([this, holder = holder] { OpenCityActionShow(holder); })));
        isCelebrating = true;
        runAction(sequence(wait(3), call([this] { isCelebrating = false; })));
    }
    // The box behind the last stage: nobody sees the road to it any more.
    if (data->status >= conquered && std::exchange(data->boxStageWon, false)) {
        game->loginAwards.push_back(boxOf(data->cityId, game->getCurrentCityConquerNUm(data->cityId)));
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
    if (!CGameData::getInstance()->capitalAwardPending) return;
    awardNode = addLayout(button, "JingGongA.csb");
    awardNode->setPosition(centreOf(button));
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
    if (!isReady) return;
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
    if (!isReady || !mayMove() || fingers.empty()) return;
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
    if (!isReady || isCancelled || !wasSingle) return;
    const Vec2 place = touches.front()->getLocation();
    if (!checkClickCity(place) && mayMove()) motion.stroke(touchStart, place, touchSeconds);
}

void CityAssemble::update(float seconds) {
    touchSeconds = std::min(touchSeconds + seconds, longestTouch);
    if (fingers.empty()) motion.glide();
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
    if (city->status < closed) return tellWhatUnlocks(*city);
    if (city->status == closed) return openClosedCity(*city);
    game->currentCityId = city->cityId;
    const bool isOpen = city->status >= conquered;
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
        if (!ally || ally->status > closed) continue;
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
