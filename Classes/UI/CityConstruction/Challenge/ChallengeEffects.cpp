// The animations for everything that opens or closes on a challenge floor: the floor itself, its rooms and
// the box behind the last one.
#include <cstdlib>
#include <utility>

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Tools/AudioManager.h"
#include "UI/CityConstruction/Challenge/ChallengeFloors.h"
#include "UI/CityConstruction/Challenge/CityChallengeModeNew.h"
#include "UI/Draws/GetNewCardLayer.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"

namespace {

constexpr int secondRoom = 1, lastRoom = roomsOnFloor - 1;  // indices
constexpr int lightZ = 1000;
constexpr float secondsAfterBurst = 0.8f, secondsBetweenLocks = 1;
constexpr float roomBurstScale = 0.88f;

void playSound(const char* file) {
    AudioManager::getInstance()->PlaySound(file, false);
}

}  // namespace

// Plays a light once above `place`, then calls `then`. If the light cannot be created, returns null and still
// calls `then`.
Node* CityChallengeModeNew::burst(const char* name, Node* place, float scale, std::function<void()> then) {
    Spine* light = place ? CREATE_COMMON_SPINE(name, place->getParent(), false, {0, 0}) : nullptr;
    auto finish = [this, light = WeakPtr<Node>(light), then = std::move(then)] {
        runAction(sequence(wait(secondsAfterBurst), call([light, then] {
                               if (light) light->removeFromParent();
                               if (then) then();
                           })));
    };
    if (!light) {
        finish();
        return nullptr;
    }
    light->setLocalZOrder(lightZ);
    light->setScale(scale);
    light->setPosition(place->getPosition());
    light->setEndListener([finish](int) { finish(); });
    light->setAnimation(0, "animation", false);
    return light;
}

// --- Floors and rooms

void CityChallengeModeNew::customUnLockCallback(Ref*) {
    if (isAnimating) return;
    isAnimating = true;
    runAction(sequence(wait(1), call([] { playSound("challenge_unlock.mp3"); })));
    Node* lock = find(floorPanel.get(), format("Image_%d", challengeFloors - std::atoi(floorKey.c_str())));
    if (lock) lock->setVisible(false);
    burst("interfacejs01_0", lock, 1, nullptr);
    burst("interfacejs02_1", lock, 1, [this] {
        openRoom(0, [this] {
            isAnimating = false;
            switchOneCustom();
        });
    });
}

void CityChallengeModeNew::openRoom(int index, std::function<void()> then) {
    playSound("challenge_unlock.mp3");
    Node* lock = roomLock(index);
    if (lock) lock->setVisible(false);
    burst("interfacejs01_0", lock, 1, std::move(then));
}

void CityChallengeModeNew::refreshChallengeRoomCallback(Ref*) {
    const int refreshedRoom = std::atoi(roomKey.c_str()) - 1;
    switchOneCustom();  // may choose another room
    chooseOneLevel(refreshedRoom);
}

// If the player comes from a victory that has completed the floor or opened another room, shows the animation
// for it. `WinLayer` has set the flags.
void CityChallengeModeNew::showUnlocked() {
    auto* game = CGameData::getInstance();
    if (game->challengeCustomId != floorKey) return;
    if (game->challengeLastRoomWon) {
        game->challengeLastRoomWon = false;
        game->challengeCustomId = game->challengeRoomId = "";
        playBox(Burns);
    } else if (game->challengeNextRoomOpen && game->challengeNextRoomId == roomKey) {
        game->challengeNextRoomOpen = false;
        game->challengeCustomId = game->challengeNextRoomId = "";
        runAction(sequence(wait(1), call([] { playSound("challenge_unlock.mp3"); })));
        Node* lock = roomLock(std::atoi(roomKey.c_str()) - 1);
        burst("interfacejs01_0", lock, roomBurstScale, nullptr);
        burst("interfacejs02_1", lock, roomBurstScale, nullptr);
    }
}

// --- The box

void CityChallengeModeNew::BoxClick() {
    playClick();
    const ChallengeUserData& floor = floorState();
    if (floor.status == ChallengeStatus::Open)
        return RequestData::getInstance()->send_showChallengeAward(city->cityId, floorKey);
    if (floor.status != ChallengeStatus::Passed || isAnimating) return;
    if (floor.remainAwardCnt < 1) return CreateTIPLayer(translated("没有剩余宝箱领取次数!"));
    RequestData::getInstance()->send_openChallengeBox(city->cityId, floorKey);
}

void CityChallengeModeNew::showChallengeBoxCallback(Ref*) {
    auto* game = CGameData::getInstance();
    std::vector<itemMap> content = std::exchange(game->challengeBoxAward, {});
    for (itemMap& item : std::exchange(game->challengeBoxExtAward, {})) content.push_back(std::move(item));
    CreateTIPLayer(content, translated("宝箱奖励内容"), nullptr);
}

void CityChallengeModeNew::openChallengeBoxCallback(Ref*) {
    switchOneCustom();
    const std::vector<itemMap> content = std::exchange(CGameData::getInstance()->openedBoxItems, {});
    GetNewCardLayer::showAward(this, content, {this, &CityChallengeModeNew::showBoxUnLock});
}

// Once the player has taken the box, all rooms except the first lock again, starting with the last.
void CityChallengeModeNew::showBoxUnLock(Ref*) {
    isAnimating = true;
    playBox(CoolsDown);
    for (int index = secondRoom; index <= lastRoom; ++index) {
        if (Node* lock = roomLock(index)) lock->setVisible(false);
    }
    closeRoom(lastRoom);
}

void CityChallengeModeNew::closeRoom(int index) {
    if (index < secondRoom) {
        isAnimating = false;
        return switchOneCustom();
    }
    playSound("challenge_lock.mp3");
    Node* lock = roomLock(index);
    burst("interfacess02_1", lock, 1, nullptr);
    const WeakPtr<Node> closing = burst("interfacess01_0", lock, 1, nullptr);
    runAction(sequence(wait(secondsBetweenLocks), call([this, index, lock, closing] {
                           if (closing) closing->removeFromParent();
                           if (lock) lock->setVisible(true);
                           closeRoom(index - 1);
                       })));
}

// The box burns while the player can open it, and cools down afterwards.
void CityChallengeModeNew::playBox(BoxMotion motion) {
    Node* box = find(boxPanel.get(), "Image_BX");
    if (!box) return;
    const bool loops = motion == Burns;
    constexpr const char* names[] = {"interfacetzbxjh2_0", "interfacetzbxjh3_1"};
    int z = 2;
    for (size_t i = 0; i < std::size(names); ++i) {
        if (boxLights[i]) boxLights[i]->removeFromParent();
        Spine* light = CREATE_COMMON_SPINE(names[i], box->getParent(), false, {0, 0});
        boxLights[i] = light;
        if (!light) continue;
        light->setLocalZOrder(z++);
        light->setPosition(box->getPosition());
        if (!loops) light->setEndListener([light](int) { light->setVisible(false); });
        light->setAnimation(0, motion == Burns ? "animation1" : "animation2", loops);
    }
}
