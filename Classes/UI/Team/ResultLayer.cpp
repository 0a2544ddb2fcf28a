// The order of events on a result screen. The other parts of the class are in these files:
// - ResultPanels.cpp: the panels
// - ResultLeaving.cpp: the way to the next screen
#include "UI/Team/ResultLayer.h"

#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Tools/AudioManager.h"
#include "UI/ScreenTools.h"
#include "UI/Team/LevelUpLayer.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Touch.h"

namespace {

constexpr float entrySeconds = 3;
constexpr int levelUpZ = 1001;
constexpr const char* menuMusic = "bgm_main.mp3";

}  // namespace

void ResultLayer::open(const Look& kind) {
    look = kind;
    playMusic();
    auto* game = CGameData::getInstance();
    game->isRealPvp = false;               // the duel is over
    const int newTotal = game->expGained;  // despite its name
    experienceBar = RisingExp::create({game->lvBefore, game->expBefore, newTotal});
    isLevelUpPending = game->lvBefore < game->myMaster->lv;
    callAfter(entrySeconds, [this] { isEntryOver = true; });
    build(/*animate=*/true);
    schedule(&ResultLayer::showNewLevelWhenReady, 0);
    listenToTouches();
    NotificationCenter::getInstance()->addObserver(this, &ResultLayer::refused, "cmd_connecterrornotback");
}

// Plays the sound of the victory or defeat. The music of the fight goes on until the screen closes.
void ResultLayer::playMusic() {
    auto* audio = AudioManager::getInstance();
    musicOfFight = audio->getAudioCurrentPath();
    audio->StopOneAudio(menuMusic);  // paused so far; the next screen starts it from the beginning
    audio->PlaySound(look.sound, /*unlessPlaying=*/true);  // the battle may have started it already
}

void ResultLayer::listenToTouches() {
    TouchListener* touches = swallowTouches(this);
    touches->onTouchBegan = [this](Touch*, Event*) {
        wasIdleAtTouch = !isAnimating();
        return true;
    };
    touches->onTouchEnded = [this](Touch*, Event*) {
        const bool hasSkipped = skipAnimation();
        // A tap that began during an animation does nothing if the animation has just ended by itself.
        if (!hasSkipped && wasIdleAtTouch) leave();
    };
}

void ResultLayer::onExit() {
    UIBaseLayer::onExit();
    auto* audio = AudioManager::getInstance();
    const bool hasNextScreenOwnMusic = audio->getAudioCurrentPath() != musicOfFight;
    if (!hasNextScreenOwnMusic) audio->PlayBackgroundMusic(menuMusic);
}

// Builds the screen again, with all panels and stars in their final places. Only the experience still rises.
bool ResultLayer::skipAnimation() {
    if (isEntryOver && !areStarsMoving()) return false;
    isEntryOver = true;
    stopAllActions();
    removeAllChildren();
    build(/*animate=*/false);
    return true;
}

void ResultLayer::showNewLevelWhenReady(float) {
    if (!isLevelUpPending || !isEntryOver || !isStandingSeen() || hasMoreToShow()) return;
    isLevelUpPending = false;
    playSound("common_levelup.mp3");
    levelUp = LevelUpLayer::create();
    addChild(levelUp.get(), levelUpZ);
}

// --- What the screen is doing

bool ResultLayer::areStarsMoving() const {
    return standingChange && standingChange->areStarsMoving();
}

bool ResultLayer::isStandingSeen() const {
    return !standingChange || standingChange->isOver();
}

bool ResultLayer::isSettled() const {
    return !areStarsMoving() && !isLevelUpPending && !hasMoreToShow();
}

bool ResultLayer::isAnimating() const {
    return !isEntryOver || !isSettled() || levelUp;
}

// True while rewards must not open in front of this screen.
bool ResultLayer::delaysRewards() const {
    return isAnimating() || !isStandingSeen() || UIBaseLayer::delaysRewards();
}

// Returns true if a button may open the next screen. This is already possible while the panels appear.
bool ResultLayer::mayLeave() const {
    return !isLeaving && isSettled();
}
