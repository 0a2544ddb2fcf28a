#include "UI/CityConstruction/Challenge/CityChallengeModeNew.h"

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <utility>

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "UI/CityConstruction/Challenge/ChallengeFloors.h"
#include "UI/CityConstruction/CityTalkChallenge.h"
#include "UI/CityConstruction/CityTools.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/NoviceGuide/ScreenGuides.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"

namespace {

constexpr int perfectScore = 2;
constexpr Vec2 boxPlace{220, 120};
constexpr Size boxSize{450, 230};
constexpr int storyZ = 100000;
constexpr CountdownKeys claimIn{nullptr, "key68", "key67", "key69"};

// Returns the name of a room's widget. Most widgets are numbered backwards: the last room has the number 0.
// Locks, stamps and the marks of open rooms are numbered forwards and do not use this function.
std::string ofRoom(const char* name, int index) {
    return format(name, roomsOnFloor - 1 - index);
}

void endGuideThatLedHere() {
    if (CGameData::getInstance()->guideFlagName != "challenge") return;
    MaskLayer::getInstance()->guideStep = NewBieChallenge::inTheRooms;
    tellGuide("challenge");
}

}  // namespace

CityChallengeModeNew* CityChallengeModeNew::create() {
    return make<CityChallengeModeNew>();
}

bool CityChallengeModeNew::init() {
    if (!Layer::init()) return false;
    endGuideThatLedHere();
    city = chosenCity(this);
    if (!city) return true;
    floors = readChallengeFloors(city->cityId);
    root = bgActNodeCreate("tiaozhan.csb", true);
    addChild(root);
    addPanels();
    switchOneCustom();
    schedule(&CityChallengeModeNew::updateSelf, 1);
    updateSelf(0);

    using Screen = CityChallengeModeNew;
    constexpr std::pair<const char*, void (Screen::*)(Ref*)> messages[] = {
        {"cmd_customunlock", &Screen::customUnLockCallback},
        {"cmd_showchallengebox", &Screen::showChallengeBoxCallback},
        {"cmd_challenge_room", &Screen::refreshChallengeRoomCallback},
        {"cmd_open_challenge_box", &Screen::openChallengeBoxCallback}};
    for (const auto& [message, handler] : messages)
        NotificationCenter::getInstance()->addObserver(this, handler, message);
    return true;
}

// --- The panels

Node* CityChallengeModeNew::addPart(const char* file, const char* place, int z) {
    Node* part = addLayout(root, file, z);
    if (Node* spot = find(root.get(), place)) part->setPosition(spot->getPosition());
    return part;
}

void CityChallengeModeNew::addPanels() {
    floorPanel = addPart("tiaozhanguan.csb", "tiaozhanguan", 0);
    roomPanel = addPart("tiaozhanguan_0.csb", "tiaozhanguan_0", 2);
    setPicture(roomPanel, "cellar", format("cellar_%s.png", city->cityId));
    details = addPart("tiaozhanxia1.csb", "FileNode_3", 1);
    prices = addPart("tiaozhanxia3.csb", "FileNode_3", 1);
    boxPanel = addPart("tiaozhanxia4.csb", "tiaozhanxia4", 2);
    addTopBar(addPart("tiaozhanshang.csb", "Up", 100));
    addBoxButton();

    for (int floor = 0; floor < challengeFloors; ++floor) {
        const std::string button = format("btn_TZGQ%d", challengeFloors - 1 - floor);
        keepSize(bindQuietClick(floorPanel, button, [this, floor](Ref*) {
            if (isAnimating || floor > 0) return;  // the game only has the first floor so far
            playClick();
            floorKey = "1";
            switchOneCustom();
        }));
    }
    for (int index = 0; index < roomsOnFloor; ++index) {
        const auto bind = [&](const char* part) {
            return bindQuietClick(roomPanel, ofRoom(part, index),
                                  [this, index](Ref*) { levelCallBack(index); });
        };
        for (const char* button : {"btn_TZGQ%d", "btn_TZGQ_%d"}) keepSize(bind(button));
        bind("Text_MC%d");
        setShown(roomPanel, ofRoom("Image_LG_%d", index), false);
    }

    constexpr std::pair<const char*, const char*> captions[] = {
        {"Text_SX", "key60"},   {"Text_WMTG", "key61"},  {"Text_TGJL", "key56"},
        {"Text_EWJL", "key57"}, {"Text_JLTJ0", "key58"}, {"Text_JLTJ1", "key59"}};
    for (const auto& [text, key] : captions) setText(details, text, textOf(key));
    bindClick(details, "btn_XYB", [this](Ref*) {
        if (!isAnimating) startGame();
    });
    bindClick(details, "btn_SX", [this](Ref*) {
        if (!isAnimating)
            RequestData::getInstance()->send_refreshChallengeRoom(city->cityId, floorKey, roomKey);
    });
    setText(prices, "Text_EWJL", textOf("key63"));
    bindClick(prices, "btn_JB", [this](Ref*) { unlock("coin"); });
    bindClick(prices, "btn_ZUAN", [this](Ref*) { unlock("diamond"); });
    constexpr std::pair<const char*, const char*> ofBox[] = {
        {"Text_1", "key64"}, {"Text_LQCS", "key65"}, {"Text_CZ", "key66"}};
    for (const auto& [text, key] : ofBox) setText(boxPanel, text, textOf(key));
}

void CityChallengeModeNew::addTopBar(Node* bar) {
    setMoneyText(find<Text>(bar, "Text_JB"));
    setHeroSoulText(find<Text>(bar, "Text_DB"));
    bindClick(bar, "bnt_FH", [this](Ref*) { leave(); });
    bindQuietClick(bar, "btn_QJ", [](Ref*) { openShop(ShopTab::Gold); });
    bindQuietClick(bar, "btn_DB", [](Ref*) { openShop(ShopTab::Souls); });
}

void CityChallengeModeNew::addBoxButton() {
    auto* button = Button::create("icon_jinbi_big.png");
    button->setContentSize(boxSize);
    button->setOpacity(0);
    button->setPosition(boxPanel->getPosition() + boxPlace);
    button->onClick([this](Ref*) { BoxClick(); });
    root->addChild(button, 10);

    Node* box = find(boxPanel.get(), "Image_BX");
    if (Node* clock = find(boxPanel.get(), "Image_SJZ")) {
        if (Spine* hands = CREATE_COMMON_SPINE("interface_clockswalk_0", clock, false, {0, 0})) {
            hands->setScale(0.5f);
            hands->setAnimation(0, "animation", true);
        }
    }
    if (!box) return;
    box->setLocalZOrder(1);
    Spine* glow = CREATE_COMMON_SPINE("interfacetzbxjh_1", box->getParent(), false, {0, 0});
    boxGlow = glow;
    if (!glow) return;
    glow->setLocalZOrder(0);
    glow->setPosition(box->getPosition());
    glow->setAnimation(0, "animation1", true);
}

void CityChallengeModeNew::leave() {
    auto* scenes = SceneManager::getInctanse();
    if (isGuideWaiting("challenge")) scenes->endThisNewBieGuide();
    scenes->RunScece(Stage::CityHub);
}

// --- The player's progress

const ChallengeUserData& CityChallengeModeNew::floorState() const {
    static const ChallengeUserData unknown;
    const auto found = city->challenges.find(floorKey);
    return found == city->challenges.end() ? unknown : found->second;
}

ChallengeRoom CityChallengeModeNew::roomState(int index) const {
    const auto& rooms = floorState().rooms;
    const auto found = rooms.find(std::to_string(index + 1));
    const bool isKnown =
        found != rooms.end() && found->second.status >= ChallengeStatus::Locked && room(index);
    return isKnown ? found->second : ChallengeRoom{ChallengeStatus::Locked, 0};
}

const ChallengeAttribute* CityChallengeModeNew::room(int index) const {
    const auto floor = floors.find(floorKey);
    if (floor == floors.end()) return nullptr;
    const auto found = floor->second.rooms.find(std::to_string(index + 1));
    return found == floor->second.rooms.end() ? nullptr : &found->second;
}

Node* CityChallengeModeNew::roomLock(int index) const {
    return find(roomPanel.get(), format("Image_%d", index));
}

// --- The floor

void CityChallengeModeNew::switchOneCustom() {
    showClaims();
    showFloors();
    const bool isPassed = floorState().status == ChallengeStatus::Passed;
    int chosenRoom = isPassed ? 0 : -1;
    for (int index = 0; index < roomsOnFloor; ++index) {
        showRoom(index);
        if (roomState(index).status == ChallengeStatus::Open) chosenRoom = index;
    }
    if (chosenRoom >= 0) {
        chooseOneLevel(chosenRoom);
    } else {
        showPrices();
    }
    if (boxGlow) boxGlow->setVisible(isPassed);
    showUnlocked();
}

void CityChallengeModeNew::showFloors() {
    for (int floor = 0; floor < challengeFloors; ++floor) {
        const int number = challengeFloors - 1 - floor;  // in the names of widgets
        const std::string key = std::to_string(floor + 1);
        const auto known = floors.find(key);
        const auto reached = city->challenges.find(key);
        const bool isOpen = floor == 0 && reached != city->challenges.end() &&
                            reached->second.status > ChallengeStatus::Locked;
        setShown(floorPanel, format("Image_%d", number), !isOpen);
        setShown(floorPanel, format("Image_DQLG%d", number), key == floorKey);
        if (known == floors.end()) continue;
        setText(floorPanel, format("Text_MC%d", number), known->second.name);
        if (auto* button = find<Button>(floorPanel.get(), format("btn_TZGQ%d", number)))
            button->loadTextures(known->second.picture, known->second.picture, "");
    }
}

void CityChallengeModeNew::showRoom(int index) {
    const ChallengeRoom state = roomState(index);
    if (const ChallengeAttribute* known = room(index))
        setText(roomPanel, ofRoom("Text_MC%d", index), known->roomName);
    const bool isReached = state.status == ChallengeStatus::Open || state.status == ChallengeStatus::Passed;
    setShown(roomPanel, format("Image_%d", index), !isReached);
    setShown(roomPanel, format("Image_JT%d", index), isReached);
    setShown(roomPanel, ofRoom("btn_TZGQ_0_%d", index), false);
    setShown(roomPanel, ofRoom("btn_TZGQ_%d", index),
             state.status == ChallengeStatus::Passed && state.score >= perfectScore);

    const std::string stamp = format("Image_%d_%d", index, index);
    const bool hasStamp = isReached && state.score >= 0;
    setShown(roomPanel, stamp, hasStamp);
    if (hasStamp)
        setPicture(roomPanel, stamp, format("pic_zhang0%d.png", 3 - std::min(state.score, perfectScore)));
}

// Shows what it costs to unlock the floor, in place of a room's details.
void CityChallengeModeNew::showPrices() {
    const auto* game = CGameData::getInstance();
    details->setVisible(false);
    prices->setVisible(true);
    setText(prices, "Text_JB", std::to_string(game->unlockChallengeFloorCoin));
    setText(prices, "Text_ZUAN", std::to_string(game->unlockChallengeFloorDiamond));
}

void CityChallengeModeNew::levelCallBack(int index) {
    if (isAnimating) return;
    playClick();
    if (roomState(index).status == ChallengeStatus::Locked) return CreateTIPLayer(translated("未解锁"));
    chooseOneLevel(index);
}

void CityChallengeModeNew::unlock(const char* currency) {
    if (isAnimating) return;
    const auto* game = CGameData::getInstance();
    const bool byCoin = std::string(currency) == "coin";
    const bool canPay = byCoin ? game->myMaster->coin >= game->unlockChallengeFloorCoin
                               : game->myMaster->diamond >= game->unlockChallengeFloorDiamond;
    if (!canPay) return CreateTIPLayer(format(textOf(byCoin ? "key528" : "key529"), game->myMaster->coin));
    RequestData::getInstance()->send_unlockCustom(city->cityId, floorKey, currency);
}

// --- One room

void CityChallengeModeNew::chooseOneLevel(int index) {
    const ChallengeAttribute* chosen = room(index);
    if (!chosen) return;
    roomKey = std::to_string(index + 1);
    for (int i = 0; i < roomsOnFloor; ++i) setShown(roomPanel, ofRoom("btn_TZGQ_0_%d", i), i == index);
    details->setVisible(true);
    prices->setVisible(false);
    showAward("Image_JB0", "Text_JB1", "Text_JB0", chosen->award);
    showAward("Image_ZUAN", "Text_ZUAN1", "Text_ZUAN0", chosen->extAward);
    const ChallengeAward& extra = chosen->extAward;
    const bool hasExtra = extra.coin > 0 || extra.diamond > 0 || extra.heroSoul > 0;
    for (const char* part : {"Image_ZUAN", "Text_ZUAN1", "Text_ZUAN0"}) setShown(details, part, hasExtra);
    showTerms(*chosen);

    const ChallengeRoom state = roomState(index);
    const bool isPerfect = state.status == ChallengeStatus::Passed && state.score >= perfectScore;
    setShown(details, "Text_WMTG", isPerfect);
    showButton(state.status == ChallengeStatus::Open                   ? Fight
               : state.status == ChallengeStatus::Passed && !isPerfect ? Refresh
                                                                       : None);
}

void CityChallengeModeNew::showAward(const char* icon, const char* name, const char* amount,
                                     const ChallengeAward& award) {
    struct Currency {
        int count;
        const char *picture, *words;
    };
    const Currency currencies[] = {{award.coin, "icon_jinbi_big.png", "金币"},
                                   {award.diamond, "icon_zuanshi_big.png", "钻石"},
                                   {award.heroSoul, "icon_yinghun_big.png", "英魂"}};
    const auto* first = std::ranges::find_if(currencies, [](const Currency& one) { return one.count > 0; });
    const bool hasAny = first != std::end(currencies);
    setText(details, amount, std::to_string(hasAny ? first->count : 0));
    if (!hasAny) return;
    setPicture(details, icon, first->picture);
    setText(details, name, translated(first->words));
}

void CityChallengeModeNew::showTerms(const ChallengeAttribute& chosen) {
    for (size_t i = 0; i < 2; ++i) {
        const bool exists = i < chosen.extTermDesc.size();
        setShown(details, format("Text_JLTJNR%d", i), exists);
        setShown(details, format("Image_LAN%d", i), exists);
        if (exists) setText(details, format("Text_JLTJNR%d", i), chosen.extTermDesc[i]);
    }
}

void CityChallengeModeNew::showButton(RoomButton button) {
    for (const char* part : {"btn_XYB", "Text_XYB"}) setShown(details, part, button == Fight);
    for (const char* part : {"btn_SX", "Text_SX", "Text_ZUANX", "Image_ZUANX"})
        setShown(details, part, button == Refresh);
    setText(details, "Text_ZUANX", std::to_string(CGameData::getInstance()->refreshChallengeRoomDiamond));
}

// --- How often the player can still open the box. They get another chance every few hours.

void CityChallengeModeNew::showClaims() {
    const ChallengeUserData& floor = floorState();
    const int maximum = CGameData::getInstance()->challengeAwardCnt;
    setText(boxPanel, "Text_LQCS1", format("%d/%d", std::max(floor.remainAwardCnt, 0), maximum));
    const bool isCountingDown = floor.freshAwardCntTime >= 0 && floor.remainAwardCnt < maximum;
    for (const char* part : {"Text_CZ", "Text_SJWB", "Image_SJZ"}) setShown(boxPanel, part, isCountingDown);
}

void CityChallengeModeNew::updateSelf(float) {
    const auto found = city->challenges.find(floorKey);
    if (found == city->challenges.end() || found->second.freshAwardCntTime < 0) return;
    const auto* game = CGameData::getInstance();
    ChallengeUserData& floor = found->second;
    constexpr int hoursPerYear = 24 * 365;
    const int interval = std::clamp(game->refreshChallengeAwardCntHour, 1, hoursPerYear) * 3600;
    const int latestTime = std::numeric_limits<int>::max() - interval;  // prevents an overflow
    while (floor.remainAwardCnt < game->challengeAwardCnt && floor.freshAwardCntTime <= latestTime &&
           secondsUntil(floor.freshAwardCntTime) == 0) {
        ++floor.remainAwardCnt;
        floor.freshAwardCntTime += interval;
    }
    setText(boxPanel, "Text_SJWB", countdownWords(secondsUntil(floor.freshAwardCntTime), claimIn));
    showClaims();
}

// --- Starting the fight

void CityChallengeModeNew::startGame() {
    const int index = std::atoi(roomKey.c_str()) - 1;
    const ChallengeAttribute* chosen = room(index);
    if (!chosen || story) return;
    chooseRoom(*city, *chosen, roomKey);
    SceneManager::getInctanse()->m_armyMode = ArmyMode::Normal;
    story = CityTalkChallenge::create(CityTalkChallenge::BeforeFight, 0);
    addChild(story, storyZ);
}
