#include "UI/CityConstruction/Challenge/CityChallengeModeNew.h"

#include <algorithm>
#include <limits>
#include <optional>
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

constexpr int perfectScore = 2;           // the highest score in a room
constexpr Rect boxArea{-5, 5, 450, 230};  // in the panel of the box
constexpr int storyZ = 100000;
// "%dh %dm", "%dm %ds" and "%ds"
constexpr CountdownKeys claimIn{.days = nullptr, .hours = "key68", .minutes = "key67", .seconds = "key69"};

// Floors and rooms have numbers in replies, requests and tables: the first one is "1".
std::string keyOf(int floorOrRoom) {
    return std::to_string(floorOrRoom + 1);
}

// Return the name of a widget that belongs to a floor or a room. Most widgets are numbered backwards: the
// last floor or room has the number 0. Locks, stamps and lamps of rooms are numbered forwards and do not use
// this function.
std::string ofFloor(const char* name, int floor) {
    return format(name, challengeFloors - 1 - floor);
}
std::string ofRoom(const char* name, int room) {
    return format(name, roomsOnFloor - 1 - room);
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
    endGuideThatLedHere();  // its task was to find this screen
    city = chosenCity(this);
    if (!city) return true;
    floors = readChallengeFloors(city->cityId);
    root = addBackground("tiaozhan.csb");
    addPanels();
    switchOneCustom();
    schedule(&CityChallengeModeNew::updateSelf, 1);
    updateSelf(0);

    auto* center = NotificationCenter::getInstance();
    center->addObserver(this, &CityChallengeModeNew::customUnLockCallback, "cmd_customunlock");
    center->addObserver(this, &CityChallengeModeNew::refreshChallengeRoomCallback, "cmd_challenge_room");
    center->addObserver(this, &CityChallengeModeNew::showChallengeBoxCallback, "cmd_showchallengebox");
    center->addObserver(this, &CityChallengeModeNew::openChallengeBoxCallback, "cmd_open_challenge_box");
    return true;
}

// --- The panels

void CityChallengeModeNew::addPanels() {
    floorPanel = addPart("tiaozhanguan.csb", "tiaozhanguan", 0);
    roomPanel = addPart("tiaozhanguan_0.csb", "tiaozhanguan_0", 2);
    details = addPart("tiaozhanxia1.csb", "FileNode_3", 1);
    prices = addPart("tiaozhanxia3.csb", "FileNode_3", 1);
    boxPanel = addPart("tiaozhanxia4.csb", "tiaozhanxia4", 2);
    addTopBar(addPart("tiaozhanshang.csb", "Up", 100));
    bindFloors();
    bindRooms();
    fillDetails();
    fillPrices();
    fillBoxPanel();
}

Node* CityChallengeModeNew::addPart(const char* file, const char* place, int z) {
    Node* part = addLayout(root, file, z);
    if (Node* spot = find(root.get(), place)) part->setPosition(spot->getPosition());
    return part;
}

void CityChallengeModeNew::addTopBar(Node* bar) {
    setMoneyText(find<Text>(bar, "Text_JB"));
    setHeroSoulText(find<Text>(bar, "Text_DB"));
    bindClick(bar, "bnt_FH", [this](Ref*) { leave(); });
    bindQuietClick(bar, "btn_QJ", [](Ref*) { openShop(ShopTab::Gold); });
    bindQuietClick(bar, "btn_DB", [](Ref*) { openShop(ShopTab::Souls); });
}

void CityChallengeModeNew::bindFloors() {
    for (int floor = 0; floor < challengeFloors; ++floor) {
        keepSize(bindQuietClick(floorPanel, ofFloor("btn_TZGQ%d", floor), [this, floor](Ref*) {
            if (isAnimating || floor > 0) return;  // the game only has the first floor so far
            playClick();
            chosenFloor = floor;
            switchOneCustom();
        }));
    }
}

void CityChallengeModeNew::bindRooms() {
    setPicture(roomPanel, "cellar", format("cellar_%s.png", city->cityId));
    for (int room = 0; room < roomsOnFloor; ++room) {
        const auto bind = [&](const char* part) {
            return bindQuietClick(roomPanel, ofRoom(part, room), [this, room](Ref*) { levelCallBack(room); });
        };
        keepSize(bind("btn_TZGQ%d"));
        keepSize(bind("btn_TZGQ_%d"));  // covers the other one if the victory was perfect
        bind("Text_MC%d");
        setShown(roomPanel, ofRoom("Image_LG_%d", room), false);  // unused
    }
}

void CityChallengeModeNew::fillDetails() {
    constexpr std::pair<const char*, const char*> captions[] = {
        {"Text_SX", "key60"},      // "Fight again"
        {"Text_WMTG", "key61"},    // "Perfect victory!"
        {"Text_TGJL", "key56"},    // "Victory reward"
        {"Text_EWJL", "key57"},    // "Bonus reward"
        {"Text_JLTJ0", "key58"},   // "First condition"
        {"Text_JLTJ1", "key59"}};  // "Second condition"
    for (const auto& [text, key] : captions) setText(details, text, textOf(key));
    bindClick(details, "btn_XYB", [this](Ref*) {
        if (!isAnimating) startGame();
    });
    bindClick(details, "btn_SX", [this](Ref*) {
        if (isAnimating) return;
        RequestData::getInstance()->send_refreshChallengeRoom(city->cityId, keyOf(chosenFloor),
                                                              keyOf(chosenRoom));
    });
}

void CityChallengeModeNew::fillPrices() {
    setText(prices, "Text_EWJL", textOf("key63"));  // "Unlock this floor to face its five rooms."
    bindClick(prices, "btn_JB", [this](Ref*) { unlockFloor("coin"); });
    bindClick(prices, "btn_ZUAN", [this](Ref*) { unlockFloor("diamond"); });
}

void CityChallengeModeNew::fillBoxPanel() {
    constexpr std::pair<const char*, const char*> captions[] = {{"Text_1", "key64"},     // "Floor chest"
                                                                {"Text_LQCS", "key65"},  // "Claims left"
                                                                {"Text_CZ", "key66"}};   // "One more in"
    for (const auto& [text, key] : captions) setText(boxPanel, text, textOf(key));
    const Rect area{boxPanel->getPosition() + boxArea.origin, boxArea.size};
    addInvisibleButton(root, area, [this](Ref*) { BoxClick(); }, 10);

    // The hands of the clock next to the countdown
    playSpine("interface_clockswalk_0", find(boxPanel.get(), "Image_SJZ"),
              {.scale = 0.5f, .loops = true, .anchor = {0, 0}});

    Node* box = find(boxPanel.get(), "Image_BX");
    if (!box) return;
    box->setLocalZOrder(1);
    Spine* glow = CREATE_COMMON_SPINE("interfacetzbxjh_1", box->getParent(), false, {0, 0});
    boxGlow = glow;  // behind the box
    if (!glow) return;
    glow->setLocalZOrder(0);
    glow->setPosition(box->getPosition());
    glow->setAnimation(0, "animation1", true);
}

void CityChallengeModeNew::leave() {
    auto* scenes = SceneManager::getInctanse();
    if (isGuideWaiting("challenge")) scenes->endThisNewBieGuide();  // the player has found the rooms
    scenes->RunScece(Stage::CityHub);
}

// --- The player's progress

const ChallengeUserData& CityChallengeModeNew::floorState() const {
    static const ChallengeUserData unknown;
    const auto found = city->challenges.find(keyOf(chosenFloor));
    return found == city->challenges.end() ? unknown : found->second;
}

ChallengeRoom CityChallengeModeNew::roomState(int room) const {
    const auto& rooms = floorState().rooms;
    const auto found = rooms.find(keyOf(room));
    const bool isKnown =
        found != rooms.end() && found->second.status >= ChallengeStatus::Locked && definition(room);
    return isKnown ? found->second : ChallengeRoom{ChallengeStatus::Locked, 0};
}

const ChallengeAttribute* CityChallengeModeNew::definition(int room) const {
    const auto floor = floors.find(keyOf(chosenFloor));
    if (floor == floors.end()) return nullptr;
    const auto found = floor->second.rooms.find(keyOf(room));
    return found == floor->second.rooms.end() ? nullptr : &found->second;
}

// --- The floor

// Shows the details of the last open room. If all rooms have been passed, shows the first one, and if none is
// open, the price of the floor. Then plays the animation for what the last victory has opened.
void CityChallengeModeNew::switchOneCustom() {
    showClaims();
    showFloors();
    const bool isPassed = floorState().status == ChallengeStatus::Passed;
    std::optional<int> shownRoom;
    if (isPassed) shownRoom = 0;
    for (int room = 0; room < roomsOnFloor; ++room) {
        showRoom(room);
        if (roomState(room).status == ChallengeStatus::Open) shownRoom = room;
    }
    if (shownRoom) {
        chooseOneLevel(*shownRoom);
    } else {
        showPrices();
    }
    if (boxGlow) boxGlow->setVisible(isPassed);
    showUnlocked();
}

void CityChallengeModeNew::showFloors() {
    for (int floor = 0; floor < challengeFloors; ++floor) {
        const auto reached = city->challenges.find(keyOf(floor));
        const bool isOpen = floor == 0 && reached != city->challenges.end() &&
                            reached->second.status > ChallengeStatus::Locked;
        setShown(floorPanel, ofFloor("Image_%d", floor), !isOpen);                   // the lock
        setShown(floorPanel, ofFloor("Image_DQLG%d", floor), floor == chosenFloor);  // the frame

        const auto known = floors.find(keyOf(floor));
        if (known == floors.end()) continue;
        const auto& [id, name, picture, rooms] = known->second;
        setText(floorPanel, ofFloor("Text_MC%d", floor), name);
        if (auto* button = find<Button>(floorPanel.get(), ofFloor("btn_TZGQ%d", floor)))
            button->loadTextures(picture, picture, "");
    }
}

void CityChallengeModeNew::showRoom(int room) {
    const auto [status, score] = roomState(room);
    const bool isPassed = status == ChallengeStatus::Passed;
    const bool isReached = isPassed || status == ChallengeStatus::Open;
    if (const ChallengeAttribute* known = definition(room))
        setText(roomPanel, ofRoom("Text_MC%d", room), known->roomName);
    setShown(roomPanel, format("Image_%d", room), !isReached);   // the lock
    setShown(roomPanel, format("Image_JT%d", room), isReached);  // the burning lamp
    setShown(roomPanel, ofRoom("btn_TZGQ_0_%d", room), false);   // the frame of the chosen room
    setShown(roomPanel, ofRoom("btn_TZGQ_%d", room), isPassed && score >= perfectScore);

    const std::string stamp = format("Image_%d_%d", room, room);  // its pictures: 1 for a perfect score, to 3
    const bool hasStamp = isReached && score >= 0;
    setShown(roomPanel, stamp, hasStamp);
    if (hasStamp) setPicture(roomPanel, stamp, format("pic_zhang0%d.png", 3 - std::min(score, perfectScore)));
}

// Shows the price of the floor in place of a room's details.
void CityChallengeModeNew::showPrices() {
    const auto* game = CGameData::getInstance();
    details->setVisible(false);
    prices->setVisible(true);
    setText(prices, "Text_JB", std::to_string(game->unlockChallengeFloorCoin));
    setText(prices, "Text_ZUAN", std::to_string(game->unlockChallengeFloorDiamond));
}

void CityChallengeModeNew::unlockFloor(const char* currency) {
    if (isAnimating) return;
    const auto* game = CGameData::getInstance();
    const bool byCoin = std::string(currency) == "coin";
    const bool canPay = byCoin ? game->myMaster->coin >= game->unlockChallengeFloorCoin
                               : game->myMaster->diamond >= game->unlockChallengeFloorDiamond;
    // "You have %d gold. This floor costs more." or "You need more diamonds to unlock this floor."
    if (!canPay) return CreateTIPLayer(format(textOf(byCoin ? "key528" : "key529"), game->myMaster->coin));
    RequestData::getInstance()->send_unlockCustom(city->cityId, keyOf(chosenFloor), currency);
}

// --- One room

void CityChallengeModeNew::levelCallBack(int room) {
    if (isAnimating) return;
    playClick();
    if (roomState(room).status == ChallengeStatus::Locked)
        return CreateTIPLayer(translated("未解锁"));  // "This room is still locked."
    chooseOneLevel(room);
}

void CityChallengeModeNew::chooseOneLevel(int room) {
    const ChallengeAttribute* chosen = definition(room);
    if (!chosen) return;
    chosenRoom = room;
    for (int i = 0; i < roomsOnFloor; ++i) setShown(roomPanel, ofRoom("btn_TZGQ_0_%d", i), i == room);
    details->setVisible(true);
    prices->setVisible(false);
    showAward("Image_JB0", "Text_JB1", "Text_JB0", chosen->award);
    showAward("Image_ZUAN", "Text_ZUAN1", "Text_ZUAN0", chosen->extAward);
    const ChallengeAward& extra = chosen->extAward;
    const bool hasExtra = extra.coin > 0 || extra.diamond > 0 || extra.heroSoul > 0;
    for (const char* part : {"Image_ZUAN", "Text_ZUAN1", "Text_ZUAN0"}) setShown(details, part, hasExtra);
    showConditions(*chosen);

    const auto [status, score] = roomState(room);
    const bool isPassed = status == ChallengeStatus::Passed, isPerfect = isPassed && score >= perfectScore;
    setShown(details, "Text_WMTG", isPerfect);
    const bool canBeImproved = isPassed && !isPerfect;
    showButton(status == ChallengeStatus::Open ? Fight : canBeImproved ? Reopen : None);
}

// The server has reopened the chosen room.
void CityChallengeModeNew::refreshChallengeRoomCallback(Ref*) {
    const int reopenedRoom = chosenRoom;
    switchOneCustom();  // may choose another room
    chooseOneLevel(reopenedRoom);
}

// If an award contains several currencies, only the first one is shown.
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

void CityChallengeModeNew::showConditions(const ChallengeAttribute& room) {
    for (size_t i = 0; i < 2; ++i) {
        const bool exists = i < room.extTermDesc.size();
        setShown(details, format("Text_JLTJNR%d", i), exists);
        setShown(details, format("Image_LAN%d", i), exists);
        if (exists) setText(details, format("Text_JLTJNR%d", i), room.extTermDesc[i]);
    }
}

void CityChallengeModeNew::showButton(RoomButton button) {
    for (const char* part : {"btn_XYB", "Text_XYB"}) setShown(details, part, button == Fight);
    for (const char* part : {"btn_SX", "Text_SX", "Text_ZUANX", "Image_ZUANX"})
        setShown(details, part, button == Reopen);
    setText(details, "Text_ZUANX", std::to_string(CGameData::getInstance()->refreshChallengeRoomDiamond));
}

// --- The box. The player can open it a few times, and gets another claim every few hours.

void CityChallengeModeNew::showClaims() {
    const ChallengeUserData& floor = floorState();
    const int maximum = CGameData::getInstance()->challengeAwardCnt;
    setText(boxPanel, "Text_LQCS1", format("%d/%d", std::max(floor.remainAwardCnt, 0), maximum));
    const bool isCountingDown = floor.freshAwardCntTime >= 0 && floor.remainAwardCnt < maximum;
    for (const char* part : {"Text_CZ", "Text_SJWB", "Image_SJZ"}) setShown(boxPanel, part, isCountingDown);
}

// Adds the claims that have become available, because the server sends no message about them.
void CityChallengeModeNew::updateSelf(float) {
    const auto found = city->challenges.find(keyOf(chosenFloor));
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

void CityChallengeModeNew::BoxClick() {
    playClick();
    const ChallengeUserData& floor = floorState();
    if (floor.status == ChallengeStatus::Open)
        return RequestData::getInstance()->send_showChallengeAward(city->cityId, keyOf(chosenFloor));
    if (floor.status != ChallengeStatus::Passed || isAnimating) return;
    if (floor.remainAwardCnt < 1)
        return CreateTIPLayer(translated("没有剩余宝箱领取次数!"));  // "No claims left."
    RequestData::getInstance()->send_openChallengeBox(city->cityId, keyOf(chosenFloor));
}

// Shows the contents of a box that the player still has to earn.
void CityChallengeModeNew::showChallengeBoxCallback(Ref*) {
    auto* game = CGameData::getInstance();
    std::vector<itemMap> content = std::exchange(game->challengeBoxAward, {});
    for (itemMap& item : std::exchange(game->challengeBoxExtAward, {})) content.push_back(std::move(item));
    CreateTIPLayer(content, translated("宝箱奖励内容"), nullptr);  // "For all five rooms"
}

// --- Starting the fight

void CityChallengeModeNew::startGame() {
    const ChallengeAttribute* room = definition(chosenRoom);
    if (!room || story) return;
    chooseRoom(*city, *room, keyOf(chosenRoom));
    SceneManager::getInctanse()->m_armyMode = ArmyMode::Normal;
    story = CityTalkChallenge::create(CityTalkChallenge::BeforeFight, 0);
    addChild(story, storyZ);
}
