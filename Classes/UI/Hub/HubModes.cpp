// The ring of game modes in the hub: a finger turns it, and a tap on a mode opens it.
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "UI/Hub/mainlayer.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/ScreenTools.h"
#include "engine/scene/Touch.h"

namespace {

constexpr int challengeGuideStarts = 6;  // the guide's flag has a lower value until the guide can start

}  // namespace

void mainlayer::listenToRing() {
    auto* listener = swallowTouches(this);  // buttons are in front, so their touches do not arrive here
    listener->onTouchBegan = [this](Touch* touch, Event*) {
        if (ringState != RingState::AtRest || pressedButton.isFlipping()) return false;
        ringState = RingState::Moving;
        ring.begin(touch->getLocation());
        return true;
    };
    listener->onTouchMoved = [this](Touch* touch, Event*) {
        if (!isGuidePointing) ring.drag(touch->getLocation());
    };
    listener->onTouchEnded = [this](Touch* touch, Event*) {
        if (!ring.isDragged()) {
            ringState = RingState::AtRest;
            return judgeWhatFunc(ring.modeAt(touch->getLocation()));
        }
        ring.release(touch->getLocation());
        CGameData::getInstance()->hubPageIndex = ring.front();
        callAfter(HubRing::glideSeconds, [this] { ringState = RingState::AtRest; });
    };
    listener->onTouchCancelled = [this](Touch*, Event*) {
        ring.cancel();
        CGameData::getInstance()->hubPageIndex = ring.front();
        ringState = RingState::AtRest;
    };
}

void mainlayer::judgeWhatFunc(int mode) {
    if (mode < 0) return;  // the tap was outside the ring
    playClick();
    switch (mode) {
        case HubRing::Ladder: return openLadder();
        case HubRing::Conquest: return openConquest();
        case HubRing::CityWar: return openCityWar();
        case HubRing::Arena: return openArena();
        default: return;
    }
}

// --- Opening a mode
//
// Each function opens the screen of its mode, or sends a request whose reply opens it. `enableGuide` lets the
// guides of the screen start when it opens.

void mainlayer::openLadder() {
    auto* game = CGameData::getInstance();
    if (tellIfTooLow(game->openPvpLv)) return;
    enableGuide("pvp");
    game->arenaSubMode = 0;  // the ladder has no `ArenaOpponent`
    RequestData::getInstance()->send_checkPvp();
}

void mainlayer::openConquest() {
    auto* game = CGameData::getInstance();
    for (const char* flag : {"conquer", "opencity", "city"}) enableGuide(flag);
    if (game->valueOfNewBieType("challenge") >= challengeGuideStarts) game->isFunctionGuide = true;
    SceneManager::getInctanse()->RunScece(Stage::WorldMap);
}

void mainlayer::openCityWar() {
    auto* game = CGameData::getInstance();
    if (tellIfTooLow(game->openInvadeLv)) return;
    if (game->capitalCity.empty())
        return CreateTIPLayer(textOf("key616"));  // "Conquer a city and make it your capital before ..."
    enableGuide("invade");
    RequestData::getInstance()->send_CityWarInfo();
}

void mainlayer::openArena() {
    MaskLayer::getInstance()->DetachDialogue();
    MaskLayer::getInstance()->DetachMaskLayer();
    if (tellIfTooLow(CGameData::getInstance()->openArenaLv)) return;
    for (const char* flag : {"arena_pve", "arena_pvp"}) enableGuide(flag);
    SceneManager::getInctanse()->RunScece(Stage::ArenaEntrance);
}
