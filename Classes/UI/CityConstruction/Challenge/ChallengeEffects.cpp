// The animations of the challenge screen, in which locks open and close. `switchOneCustom` draws the final
// state.
#include <utility>

#include "Parse/CGameData.h"
#include "UI/CityConstruction/Challenge/ChallengeFight.h"
#include "UI/CityConstruction/Challenge/CityChallengeModeNew.h"
#include "UI/CityConstruction/CityTools.h"
#include "UI/Draws/GetNewCardLayer.h"
#include "UI/ScreenTools.h"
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

// Plays an animation once in front of `place` and removes it. Then calls `then`, even if there is no such
// animation. If you remove the animation before it has ended, `then` is not called.
Node* playEffect(Node* screen, const char* name, Node* place, float scale = 1,
                 const std::function<void()>& then = {}) {
    Spine* effect = addSpineAt(place, name, effectZ);
    if (!effect) {
        screen->callAfter(secondsAfterEffect, then);
        return nullptr;
    }
    effect->setScale(scale);
    effect->setEndListener([effect, screen, then](int) {
        effect->runAction(sequence(wait(secondsAfterEffect), removeSelf()));
        screen->callAfter(secondsAfterEffect, then);
    });
    effect->playOnce("animation");
    return effect;
}

void playUnlocking(Node* screen, Node* lock, float scale, const std::function<void()>& then = {}) {
    screen->callAfter(secondsUntilUnlockSound, [] { playSound("challenge_unlock.mp3"); });
    playEffect(screen, openingLock, lock, scale);
    playEffect(screen, openingLight, lock, scale, then);
}

}  // namespace

// --- Unlocking

// The player has paid for the floor. First the floor unlocks, then its first room.
void CityChallengeModeNew::customUnLockCallback(Ref*) {
    if (isAnimating) return;
    isAnimating = true;
    Node* lock = floorLock(chosenFloor);
    if (lock) lock->setVisible(false);  // the animation shows a lock of its own
    playUnlocking(this, lock, scaleAfterPayment, [this] { openFirstRoom(); });
}

void CityChallengeModeNew::openFirstRoom() {
    playSound("challenge_unlock.mp3");
    Node* lock = roomLock(firstRoom);
    if (lock) lock->setVisible(false);
    playEffect(this, openingLock, lock, scaleAfterPayment, [this] { endAnimation(); });
}

void CityChallengeModeNew::endAnimation() {
    isAnimating = false;
    switchOneCustom();
}

// Shows what the player's last victory has unlocked: the floor's reward box or another room.
void CityChallengeModeNew::showOpened() {
    switch (takeOpened(challengeKey(chosenFloor), challengeKey(chosenRoom))) {
        case Opened::Nothing: break;
        case Opened::Box: box.playFlames(ChallengeBox::Burn); break;
        case Opened::Room: playUnlocking(this, roomLock(chosenRoom), scaleAfterVictory); break;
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
    box.playFlames(ChallengeBox::DieDown);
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
    playEffect(this, closingLight, lock);
    const WeakPtr<Node> animatedLock = playEffect(this, closingLock, lock);
    callAfter(secondsBetweenLocks, [this, room, lock, animatedLock] {
        if (animatedLock) animatedLock->removeFromParent();
        if (lock) lock->setVisible(true);  // replaces the animated lock
        lockRoomsDownFrom(room - 1);
    });
}
