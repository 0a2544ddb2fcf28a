// The animations of the challenge screen: locks that open and close, and the flames around the box. While
// `isAnimating` is true, the rest of the screen ignores taps. `switchOneCustom` draws the final state.
#include <utility>

#include "Parse/CGameData.h"
#include "UI/CityConstruction/Challenge/ChallengeFloors.h"
#include "UI/CityConstruction/Challenge/CityChallengeModeNew.h"
#include "UI/Draws/GetNewCardLayer.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"

namespace {

constexpr int firstRoom = 0, lastRoom = roomsOnFloor - 1;
constexpr int effectZ = 1000;
constexpr float secondsUntilUnlockSound = 1, secondsAfterEffect = 0.8f, secondsBetweenLocks = 1;
constexpr float scaleAfterPayment = 1, scaleAfterVictory = 0.88f;  // the size of a lock that opens

// A padlock that opens or closes, and the light around it.
constexpr const char *openingLock = "interfacejs01_0", *openingLight = "interfacejs02_1";
constexpr const char *closingLock = "interfacess01_0", *closingLight = "interfacess02_1";

// Adds an animation at the position of `place`. Returns null if there is no such place or animation.
Spine* addEffect(const char* name, Node* place, int z) {
    Spine* effect = place ? CREATE_COMMON_SPINE(name, place->getParent()) : nullptr;
    if (!effect) return nullptr;
    effect->setAnchorPoint({0, 0});
    effect->setLocalZOrder(z);
    effect->setPosition(place->getPosition());
    return effect;
}

}  // namespace

Node* CityChallengeModeNew::floorLock() const {
    return find(floorPanel.get(), ofFloor(floorLockImage, chosenFloor));
}

Node* CityChallengeModeNew::roomLock(int room) const {
    return find(roomPanel.get(), format("Image_%d", room));
}

// Plays an animation once in front of `place` and removes it. Then calls `then`, even if there is no such
// animation. If you remove the animation before it has ended, `then` is not called.
Node* CityChallengeModeNew::playOnce(const char* name, Node* place, float scale, std::function<void()> then) {
    Spine* effect = addEffect(name, place, effectZ);
    auto finishSoon = [this, effect = WeakPtr<Node>(effect), then = std::move(then)] {
        callAfter(secondsAfterEffect, [effect, then] {
            if (effect) effect->removeFromParent();
            if (then) then();
        });
    };
    if (!effect) {
        finishSoon();
        return nullptr;
    }
    effect->setScale(scale);
    effect->setEndListener([finishSoon](int) { finishSoon(); });
    effect->playOnce("animation");
    return effect;
}

// --- Unlocking

void CityChallengeModeNew::playUnlocking(Node* lock, float scale, std::function<void()> then) {
    callAfter(secondsUntilUnlockSound, [] { playSound("challenge_unlock.mp3"); });
    playOnce(openingLock, lock, scale);
    playOnce(openingLight, lock, scale, std::move(then));
}

// The player has paid for the floor. First the floor unlocks, then its first room.
void CityChallengeModeNew::customUnLockCallback(Ref*) {
    if (isAnimating) return;
    isAnimating = true;
    Node* lock = floorLock();
    if (lock) lock->setVisible(false);  // the animation shows a lock of its own
    playUnlocking(lock, scaleAfterPayment, [this] { openFirstRoom(); });
}

void CityChallengeModeNew::openFirstRoom() {
    playSound("challenge_unlock.mp3");
    Node* lock = roomLock(firstRoom);
    if (lock) lock->setVisible(false);
    playOnce(openingLock, lock, scaleAfterPayment, [this] { endAnimation(); });
}

void CityChallengeModeNew::endAnimation() {
    isAnimating = false;
    switchOneCustom();
}

// If the player comes from a victory that has completed the floor or opened another room, shows the animation
// for it. `WinLayer` has set the flags, which are reset here. `switchOneCustom` has already hidden the room's
// lock.
void CityChallengeModeNew::showUnlocked() {
    auto* game = CGameData::getInstance();
    if (game->challengeCustomId != keyOf(chosenFloor)) return;
    const bool isFloorCompleted = game->challengeLastRoomWon;
    const bool isRoomOpened = game->challengeNextRoomOpen && game->challengeNextRoomId == keyOf(chosenRoom);
    if (!isFloorCompleted && !isRoomOpened) return;
    game->challengeLastRoomWon = game->challengeNextRoomOpen = false;
    game->challengeCustomId = "";
    if (isFloorCompleted) {
        playBox(Burns);
    } else {
        playUnlocking(roomLock(chosenRoom), scaleAfterVictory);
    }
}

// --- Opening the box

void CityChallengeModeNew::openChallengeBoxCallback(Ref*) {
    switchOneCustom();
    const std::vector<itemMap> content = std::exchange(CGameData::getInstance()->openedBoxItems, {});
    GetNewCardLayer::showAward(this, content, {this, &CityChallengeModeNew::showBoxUnLock});
}

// The player has emptied the box, so every room but the first is locked again, starting with the last.
void CityChallengeModeNew::showBoxUnLock(Ref*) {
    isAnimating = true;
    playBox(CoolsDown);
    // `switchOneCustom` has already shown all locks. Hide them, so that they can appear one after the other.
    for (int room = firstRoom + 1; room <= lastRoom; ++room) {
        if (Node* lock = roomLock(room)) lock->setVisible(false);
    }
    lockRoomsDownFrom(lastRoom);
}

void CityChallengeModeNew::lockRoomsDownFrom(int room) {
    if (room == firstRoom) return endAnimation();
    playSound("challenge_lock.mp3");
    const WeakPtr<Node> lock = roomLock(room);
    playOnce(closingLight, lock);
    const WeakPtr<Node> animatedLock = playOnce(closingLock, lock);
    callAfter(secondsBetweenLocks, [this, room, lock, animatedLock] {
        if (animatedLock) animatedLock->removeFromParent();
        if (lock) lock->setVisible(true);  // replaces the animated lock
        lockRoomsDownFrom(room - 1);
    });
}

// --- The flames around the box

// Surrounds the box with flames when the player can open it, or lets the flames die down.
void CityChallengeModeNew::playBox(BoxMotion motion) {
    for (const auto& light : boxLights) {
        if (light) light->removeFromParent();
    }
    boxLights[0] = addFlames("interfacetzbxjh2_0", boxZ + 1, motion);  // embers
    boxLights[1] = addFlames("interfacetzbxjh3_1", boxZ + 2, motion);  // rays
}

// Adds an animation at the place of the box. Returns null if there is no animation with this name.
Node* CityChallengeModeNew::addFlames(const char* name, int z, BoxMotion motion) {
    Spine* flames = addEffect(name, find(boxPanel.get(), "Image_BX"), z);
    if (!flames) return nullptr;
    if (motion == Burns) {
        flames->playForever("animation1");
    } else {
        flames->setEndListener([flames](int) { flames->setVisible(false); });
        flames->playOnce("animation2");
    }
    return flames;
}
