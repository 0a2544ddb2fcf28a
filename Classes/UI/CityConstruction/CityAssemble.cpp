// The world map, and how it scrolls to the player's next goal. `Phase` lists what happens before the player
// can use the map.
#include "UI/CityConstruction/CityAssemble.h"

#include <algorithm>

#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "UI/CityConstruction/CityTools.h"
#include "UI/CityConstruction/SeenCities.h"
#include "UI/NoviceGuide/FunctionGuide.h"
#include "UI/ScreenTools.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Actions.h"
#include "engine/ui/Text.h"

namespace {

constexpr Vec2 middle{0.5f, 0.5f};
constexpr Rect centralArea{250, 200, 834, 350};
constexpr float firstScale = 0.72f, firstZoomSeconds = 1.2f;
constexpr float settleSeconds = 0.6f;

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
    const auto hasButton = [this](int city) { return bool(cities[static_cast<size_t>(city)].button); };
    if (const auto conquered = takeNewlyConqueredCity(static_cast<int>(cities.size()), hasButton)) {
        prepareCelebration(*conquered);  // `update` starts the celebration when the map has zoomed in
    } else if (!isGuideOnMap()) {
        mapPanel->setPosition(placeForNextGoal());
    }
    animeScaleFirst();

    auto* center = NotificationCenter::getInstance();
    center->addObserver(this, &CityAssemble::mainCityAwardShow, "cmd_miancityaward");
    center->addObserver(this, &CityAssemble::mapMoveTotwoCity, "cmd_maptotwocity");
    center->addObserver(this, &CityAssemble::addCapitalChest, "cmd_newday");
    listenToFingers();
    for (const char* scenery : {"scene_00_2_1", "scene_00_1_0"})
        playSpine(scenery, mapPanel, {.loops = true, .anchor = {0, 0}});
    return true;
}

void CityAssemble::onEnterTransitionDidFinish() {
    UIBaseLayer::onEnterTransitionDidFinish();
    scheduleUpdate();
}

void CityAssemble::addTopBar() {
    Node* bar = addLayout(this, "1234.csb", 1);
    bindQuietClick(bar, "btn_FH", [this](Ref* sender) { backBtnCallBack(sender); });
    setMoneyText(find<Text>(bar, "Text_M"));
    bindQuietClick(bar, "btn_QIAN", [](Ref*) { openShop(ShopTab::Gold); });
}

void CityAssemble::backBtnCallBack(Ref*) {
    playClick();
    CGameData::getInstance()->cityMapBack = true;
    SceneManager::getInctanse()->RunScece(Stage::Hub);
}

// --- The phases of the map

// The guide must not start before the player has taken all rewards. In the phase `Rewards`, `update` waits
// for that and then calls `settle`, which starts the guide.
void CityAssemble::AcceptGuider(FunctionGuide* guider) {
    guide = guider;
    if (phase == Phase::Free) phase = Phase::Rewards;
}

void CityAssemble::update(float seconds) {
    if (oneFingerTouch) oneFingerTouch->seconds += seconds;
    if (fingers.empty()) motion.glide();
    if (isMovingByItself) return;
    if (phase == Phase::BeforeCelebration) celebrate();
    if (phase != Phase::Rewards) return;
    const bool areRewardsTaken = CGameData::getInstance()->loginAwards.empty() && !delaysRewards();
    if (areRewardsTaken) settle();
}

// Lets the map glide to its resting place. Then the waiting guide starts, and the player can use the map.
void CityAssemble::settle() {
    phase = Phase::Free;
    removeCelebration(settleSeconds);
    const Vec2 place = guide ? placeForGuide() : placeForNextGoal();
    auto startGuide = [this] {
        if (guide) guide->Init(this);
    };
    const bool isThere = mapPanel->getScale() == 1 && mapPanel->getPosition().distance(place) < 1;
    if (isThere) return startGuide();
    moveByItself(
        together(easeIn(moveTo(settleSeconds, place), 0.5f), easeIn(scaleTo(settleSeconds, 1), 0.5f)),
        startGuide);
}

// --- Movements of the map

// Zooms in when the player opens the map from the hub for the first time since the login.
void CityAssemble::animeScaleFirst() {
    auto* game = CGameData::getInstance();
    const bool isFromHub = game->cityMapBack;  // true after the login and after `backBtnCallBack`
    game->cityMapBack = false;
    if (!isFromHub || !game->cityMapScaleFirst) return;
    game->cityMapScaleFirst = false;
    const Vec2 home = mapPanel->getPosition();
    mapPanel->setScale(firstScale);
    motion.coverScreen();
    if (mapPanel->getPosition() != home) mapPanel->runAction(moveTo(firstZoomSeconds, home));
    moveByItself(scaleTo(firstZoomSeconds, 1));
}

// Runs an action of the map, and then `then`. Until it has ended, the map ignores touches and stays in its
// phase, so nothing may stop the map's actions.
void CityAssemble::moveByItself(ActionInterval* movement, const std::function<void()>& then) {
    isMovingByItself = true;
    mapPanel->runAction(sequence(movement, call([this, then] {
                                     isMovingByItself = false;
                                     if (then) then();
                                 })));
}

// Returns the position, at normal scale, that puts the centre of the map at `mapPosition`, where the waiting
// guide expects it.
Vec2 CityAssemble::placeForGuide() const {
    const Size map = mapPanel->getContentSize();
    const Vec2 fromCentre = anchorOfMap() - Vec2(map.width, map.height) / 2;
    return motion.covering(CGameData::getInstance()->mapPosition + fromCentre, 1);
}

// Returns the position at which the map shows both the chest in the player's capital and the player's next
// city. If the two are too far apart, only the city is visible.
Vec2 CityAssemble::placeForNextGoal() const {
    Vec2 mapPlace = mapPanel->getPosition();
    auto scrollTo = [&](const Node* button) {
        const Vec2 place = mapPlace + button->getPosition() - anchorOfMap();
        const Vec2 visiblePlace{std::clamp(place.x, centralArea.getMinX(), centralArea.getMaxX()),
                                std::clamp(place.y, centralArea.getMinY(), centralArea.getMaxY())};
        mapPlace = motion.covering(mapPlace + visiblePlace - place, 1);
    };
    if (capitalChest && capital) scrollTo(capital);
    for (int city = 0; city < static_cast<int>(cities.size()); ++city) {
        const Node* button = cities[static_cast<size_t>(city)].button;
        const CurentCityData* data = CGameData::getInstance()->getTargetIndexCurentCityData(city);
        if (!button || !data) continue;
        if (data->status == CityStatus::BeingConquered || isNextToOpen(city)) scrollTo(button);
    }
    return mapPlace;
}

// Returns the anchor of the map in its own coordinates. Scaling the map moves the anchor.
Vec2 CityAssemble::anchorOfMap() const {
    const Vec2 anchor = mapPanel->getAnchorPoint();
    const Size size = mapPanel->getContentSize();
    return {anchor.x * size.width, anchor.y * size.height};
}

// The guide to the second city moves the map there.
void CityAssemble::mapMoveTotwoCity(Ref*) {
    constexpr Vec2 toSecondCity{-580, 440};
    mapPanel->runAction(moveBy(0.5f, toSecondCity));
}
