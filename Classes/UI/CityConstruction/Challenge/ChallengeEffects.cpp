// The animations on the challenge screen: the floor and its rooms unlock, the rooms lock again after the box
// has been opened, and the box burns while it can be opened.
#include <utility>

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

constexpr int firstRoom = 0, lastRoom = roomsOnFloor - 1;
constexpr int lightZ = 1000;
constexpr float secondsAfterBurst = 0.8f, secondsBetweenLocks = 1;
constexpr float roomLockScale = 0.88f;

// A padlock that opens or closes, and the light around it.
constexpr const char *openingLock = "interfacejs01_0", *openingLight = "interfacejs02_1";
constexpr const char *closingLock = "interfacess01_0", *closingLight = "interfacess02_1";

void playSound(const char* file) {
    AudioManager::getInstance()->PlaySound(file, false);
}

}  // namespace

Node* CityChallengeModeNew::floorLock() const {
    return find(floorPanel.get(), format("Image_%d", challengeFloors - 1 - chosenFloor));
}

Node* CityChallengeModeNew::roomLock(int room) const {
    return find(roomPanel.get(), format("Image_%d", room));
}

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

// --- Unlocking

void CityChallengeModeNew::playUnlocking(Node* lock, float scale, std::function<void()> then) {
    runAction(sequence(wait(1), call([] { playSound("challenge_unlock.mp3"); })));
    burst(openingLock, lock, scale);
    burst(openingLight, lock, scale, std::move(then));
}

// The player has paid for the floor. First the floor unlocks, then its first room.
void CityChallengeModeNew::customUnLockCallback(Ref*) {
    if (isAnimating) return;
    isAnimating = true;
    auto finish = [this] {
        isAnimating = false;
        switchOneCustom();
    };
    auto openFirstRoom = [this, finish] {
        playSound("challenge_unlock.mp3");
        Node* lock = roomLock(firstRoom);
        if (lock) lock->setVisible(false);
        burst(openingLock, lock, 1, finish);
    };
    Node* lock = floorLock();
    if (lock) lock->setVisible(false);
    playUnlocking(lock, 1, openFirstRoom);
}

// If the player comes from a victory that has completed the floor or opened another room, shows the animation
// for it. `WinLayer` has set the flags, which are reset here.
void CityChallengeModeNew::showUnlocked() {
    auto* game = CGameData::getInstance();
    if (game->challengeCustomId != std::to_string(chosenFloor + 1)) return;
    const bool isFloorCompleted = game->challengeLastRoomWon;
    const bool isRoomOpened =
        game->challengeNextRoomOpen && game->challengeNextRoomId == std::to_string(chosenRoom + 1);
    if (!isFloorCompleted && !isRoomOpened) return;
    game->challengeLastRoomWon = game->challengeNextRoomOpen = false;
    game->challengeCustomId = "";
    if (isFloorCompleted) {
        playBox(Burns);
    } else {
        playUnlocking(roomLock(chosenRoom), roomLockScale);
    }
}

// --- Opening the box

void CityChallengeModeNew::openChallengeBoxCallback(Ref*) {
    switchOneCustom();
    const std::vector<itemMap> content = std::exchange(CGameData::getInstance()->openedBoxItems, {});
    GetNewCardLayer::showAward(this, content, {this, &CityChallengeModeNew::showBoxUnLock});
}

// The player has emptied the box. All rooms except the first lock again, starting with the last.
void CityChallengeModeNew::showBoxUnLock(Ref*) {
    isAnimating = true;
    playBox(CoolsDown);
    for (int room = firstRoom + 1; room <= lastRoom; ++room) {
        if (Node* lock = roomLock(room)) lock->setVisible(false);
    }
    lockRoomsDownFrom(lastRoom);
}

void CityChallengeModeNew::lockRoomsDownFrom(int room) {
    if (room == firstRoom) {
        isAnimating = false;
        return switchOneCustom();
    }
    playSound("challenge_lock.mp3");
    const WeakPtr<Node> lock = roomLock(room);
    burst(closingLight, lock);
    const WeakPtr<Node> animatedLock = burst(closingLock, lock);
    runAction(sequence(wait(secondsBetweenLocks), call([this, room, lock, animatedLock] {
                           if (animatedLock) animatedLock->removeFromParent();  // the real lock replaces it
                           if (lock) lock->setVisible(true);
                           lockRoomsDownFrom(room - 1);
                       })));
}

// The box burns while the player can open it, and cools down afterwards.
void CityChallengeModeNew::playBox(BoxMotion motion) {
    Node* box = find(boxPanel.get(), "Image_BX");
    if (!box) return;
    const bool burns = motion == Burns;
    constexpr const char* names[] = {"interfacetzbxjh2_0", "interfacetzbxjh3_1"};  // embers and rays
    int z = 2;
    for (size_t i = 0; i < std::size(names); ++i) {
        if (boxLights[i]) boxLights[i]->removeFromParent();
        Spine* light = CREATE_COMMON_SPINE(names[i], box->getParent(), false, {0, 0});
        boxLights[i] = light;
        if (!light) continue;
        light->setLocalZOrder(z++);
        light->setPosition(box->getPosition());
        if (!burns) light->setEndListener([light](int) { light->setVisible(false); });
        light->setAnimation(0, burns ? "animation1" : "animation2", burns);
    }
}
