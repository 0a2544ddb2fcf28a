// The challenge of a city: a floor with five rooms in which the player can fight. This file shows the floors
// and the state of their rooms, and opens the floor's box. The other parts of the class are the details of
// one room (ChallengeDetails.cpp) and the animations of the locks (ChallengeEffects.cpp).
#include "UI/CityConstruction/Challenge/CityChallengeModeNew.h"

#include <algorithm>
#include <utility>

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "UI/CityConstruction/CityTools.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/NoviceGuide/ScreenGuides.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"

namespace {

constexpr int existingFloors = 1;  // the layout has buttons for four floors, but only the first one can open

// In `floorPanel`
constexpr const char* floorButton = "btn_TZGQ%d";
constexpr const char* floorFrame = "Image_DQLG%d";
constexpr const char* floorLockImage = "Image_%d";

// In `roomPanel`
constexpr const char* roomButton = "btn_TZGQ%d";
constexpr const char* perfectRoomButton = "btn_TZGQ_%d";  // covers `roomButton` after a perfect victory
constexpr const char* roomFrame = "btn_TZGQ_0_%d";
constexpr const char* roomLockImage = "Image_%d";  // numbered forwards, unlike `floorLockImage`

// Most widgets of floors and rooms are numbered backwards: the last floor or room has the number 0.
std::string ofFloor(const char* widget, int floor) {
    return format(widget, challengeFloors - 1 - floor);
}
std::string ofRoom(const char* widget, int room) {
    return format(widget, roomsOnFloor - 1 - room);
}

// Ends the guide "challenge" if it has led the player from the city to this screen. If the player has come
// here without the guide, `leave` ends it.
void endGuideThatLedHere() {
    if (CGameData::getInstance()->guideFlagName != "challenge") return;
    MaskLayer::getInstance()->guideStep = NewBieChallenge::inTheRooms;
    continueGuide("challenge");
}

}  // namespace

CityChallengeModeNew* CityChallengeModeNew::create() {
    return make<CityChallengeModeNew>();
}

bool CityChallengeModeNew::init() {
    if (!Layer::init()) return false;
    endGuideThatLedHere();
    city = chosenCityOrLeave(this);
    if (!city) return true;
    floors = ChallengeFloors(city);
    root = addBackground("tiaozhan.csb");
    addPanels();
    switchOneCustom();
    schedule(&CityChallengeModeNew::updateSelf, 1);
    updateSelf();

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
    Node* boxPanel = addPart("tiaozhanxia4.csb", "tiaozhanxia4", 2);
    addTopBar(addPart("tiaozhanshang.csb", "Up", 100));
    bindFloors();
    bindRooms();
    fillDetails();
    fillPrices();
    box.start(boxPanel);
    constexpr Rect boxArea{-5, 5, 450, 230};  // in the panel
    constexpr int boxButtonZ = 10;
    addInvisibleButton(
        root, {boxPanel->getPosition() + boxArea.origin, boxArea.size}, [this](Ref*) { BoxClick(); },
        boxButtonZ);
}

// Adds a layout at the position of the marker `place`.
Node* CityChallengeModeNew::addPart(const char* file, const char* place, int z) {
    Node* part = addLayout(root, file, z);
    moveToMarker(part, root, place);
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
        const auto choose = unlessAnimating([this, floor] {
            if (floor >= existingFloors) return;
            playClick();
            chosenFloor = floor;
            switchOneCustom();
        });
        keepSize(bindQuietClick(floorPanel, ofFloor(floorButton, floor), choose));
    }
}

void CityChallengeModeNew::bindRooms() {
    setPicture(roomPanel, "cellar", format("cellar_%s.png", city->cityId));
    for (int room = 0; room < roomsOnFloor; ++room) {
        const auto bind = [&](const char* part) {
            return bindQuietClick(roomPanel, ofRoom(part, room),
                                  unlessAnimating([this, room] { levelCallBack(room); }));
        };
        keepSize(bind(roomButton));
        keepSize(bind(perfectRoomButton));
        bind("Text_MC%d");
        hide(roomPanel, ofRoom("Image_LG_%d", room));  // unused
    }
}

std::function<void(Ref*)> CityChallengeModeNew::unlessAnimating(std::function<void()> action) {
    return [this, action = std::move(action)](Ref*) {
        if (!isAnimating) action();
    };
}

void CityChallengeModeNew::leave() {
    auto* scenes = SceneManager::getInctanse();
    if (isGuideUnfinished("challenge")) scenes->endThisNewBieGuide();
    scenes->RunScece(Stage::CityHub);
}

// --- The floor

// Draws the floor and the details of one room. After a victory, also shows what the victory has opened, but
// only once.
void CityChallengeModeNew::switchOneCustom() {
    showFloor();
    if (const std::optional<int> room = floors.roomToShow(chosenFloor)) {
        chooseOneLevel(*room);
    } else {
        showPrices();
    }
    showOpened();
}

void CityChallengeModeNew::showFloor() {
    box.show(floors.progress(chosenFloor));
    showFloorButtons();
    for (int room = 0; room < roomsOnFloor; ++room) showRoom(room);
    frameRoom({});  // `chooseOneLevel` frames the chosen room
}

void CityChallengeModeNew::showFloorButtons() {
    for (int floor = 0; floor < challengeFloors; ++floor) {
        const bool isOpen = floor < existingFloors && floors.progress(floor).status > ChallengeStatus::Locked;
        if (Node* lock = floorLock(floor)) lock->setVisible(!isOpen);
        setShown(floorPanel, ofFloor(floorFrame, floor), floor == chosenFloor);

        const ChallengeCustom* known = floors.describe(floor);
        if (!known) continue;
        setText(floorPanel, ofFloor("Text_MC%d", floor), known->name);
        const std::string& picture = known->picture;
        if (auto* button = find<Button>(floorPanel.get(), ofFloor(floorButton, floor)))
            button->loadTextures(picture, picture, "");
    }
}

void CityChallengeModeNew::showRoom(int room) {
    const auto [status, score] = floors.progress(chosenFloor, room);
    const bool isPassed = status == ChallengeStatus::Passed;
    const bool isReached = isPassed || status == ChallengeStatus::Open;
    if (const ChallengeAttribute* known = floors.describe(chosenFloor, room))
        setText(roomPanel, ofRoom("Text_MC%d", room), known->roomName);
    setShown(roomPanel, ofRoom(perfectRoomButton, room), isPassed && score >= perfectScore);

    // The lock, the lamp and the stamp are numbered forwards.
    if (Node* lock = roomLock(room)) lock->setVisible(!isReached);
    setShown(roomPanel, format("Image_JT%d", room), isReached);  // the burning lamp
    const std::string stamp = format("Image_%d_%d", room, room);
    const bool hasStamp = isReached && score >= 0;  // the score is -1 until the player has won here
    setShown(roomPanel, stamp, hasStamp);
    if (!hasStamp) return;
    const int missingPoints = perfectScore - std::min(score, perfectScore);
    setPicture(roomPanel, stamp, format("pic_zhang0%d.png", missingPoints + 1));  // 1 is the best stamp
}

void CityChallengeModeNew::frameRoom(std::optional<int> chosen) {
    for (int room = 0; room < roomsOnFloor; ++room)
        setShown(roomPanel, ofRoom(roomFrame, room), room == chosen);
}

Node* CityChallengeModeNew::floorLock(int floor) const {
    return find(floorPanel.get(), ofFloor(floorLockImage, floor));
}

Node* CityChallengeModeNew::roomLock(int room) const {
    return find(roomPanel.get(), format(roomLockImage, room));
}

// --- The box of the floor

// Updates the claims once a second.
void CityChallengeModeNew::updateSelf(float) {
    for (auto& [key, floor] : city->challenges) addNewClaims(floor);
    box.show(floors.progress(chosenFloor));
}

void CityChallengeModeNew::BoxClick() {
    playClick();
    const ChallengeUserData& floor = floors.progress(chosenFloor);
    const bool areRoomsLeft = floor.status == ChallengeStatus::Open;
    if (areRoomsLeft)  // only show what is in the box
        return RequestData::getInstance()->send_showChallengeAward(city->cityId, challengeKey(chosenFloor));
    const bool areRoomsPassed = floor.status == ChallengeStatus::Passed;
    if (!areRoomsPassed || isAnimating) return;
    if (floor.remainAwardCnt < 1)
        return CreateTIPLayer(translated("没有剩余宝箱领取次数!"));  // "No claims left."
    RequestData::getInstance()->send_openChallengeBox(city->cityId, challengeKey(chosenFloor));
}

// Shows the contents of a box that the player still has to earn.
void CityChallengeModeNew::showChallengeBoxCallback(Ref*) {
    auto* game = CGameData::getInstance();
    std::vector<itemMap> content = std::exchange(game->challengeBoxAward, {});
    for (itemMap& item : std::exchange(game->challengeBoxExtAward, {})) content.push_back(std::move(item));
    CreateTIPLayer(content, translated("宝箱奖励内容"), nullptr);  // "For all five rooms"
}
