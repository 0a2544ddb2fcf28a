// The ring of game modes in the hub: a finger turns it, and a tap on a mode opens it.
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "UI/Hub/mainlayer.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/ScreenTools.h"
#include "engine/scene/Actions.h"

namespace {

constexpr int challengeGuideStarts = 6;  // the server sends lower values before it starts this guide
constexpr float settleSeconds = 0.2f;    // until the ring has stopped after a turn

}  // namespace

void mainlayer::listenToRing() {
    auto* listener = swallowTouches(this);  // buttons are in front, so their touches do not arrive here
    listener->onTouchBegan = [this](Touch* touch, Event*) {
        if (!isRingReady || isRingHeld || flippingButton) return false;
        isRingHeld = true;
        ring.begin(touch->getLocation());
        return true;
    };
    listener->onTouchMoved = [this](Touch* touch, Event*) {
        if (!isGuidePointing) ring.drag(touch->getLocation());
    };
    listener->onTouchEnded = [this](Touch* touch, Event*) {
        if (!ring.isDragged()) {
            isRingHeld = false;
            return judgeWhatFunc(ring.modeAt(touch->getLocation()));
        }
        ring.release(touch->getLocation());
        CGameData::getInstance()->hubPageIndex = ring.front();
        runAction(sequence(wait(settleSeconds), call([this] { isRingHeld = false; })));
    };
    listener->onTouchCancelled = [this](Touch*, Event*) {
        ring.cancel();
        CGameData::getInstance()->hubPageIndex = ring.front();
        isRingHeld = false;
    };
}

// Opens the screen of this mode, or sends a request whose reply opens it. `enableGuide` lets the guides of
// the screen start when it opens.
void mainlayer::judgeWhatFunc(int mode) {
    if (mode < 0) return;  // the tap was next to the ring
    playClick();
    auto* game = CGameData::getInstance();
    auto* scenes = SceneManager::getInctanse();
    switch (mode) {
        case HubRing::Ladder:
            if (tellIfTooLow(game->openPvpLv)) break;
            enableGuide("pvp");
            game->arenaSubMode = 0;  // the ladder has no `ArenaOpponent`
            RequestData::getInstance()->send_checkPvp();
            break;
        case HubRing::Conquest:
            for (const char* flag : {"conquer", "opencity", "city"}) enableGuide(flag);
            if (game->valueOfNewBieType("challenge") >= challengeGuideStarts) game->isFunctionGuide = true;
            scenes->RunScece(Stage::WorldMap);
            break;
        case HubRing::CityWar:
            if (tellIfTooLow(game->openInvadeLv)) break;
            if (game->capitalCity.empty()) {
                CreateTIPLayer(textOf("key616"));  // "Conquer a city and make it your capital before ..."
                break;
            }
            enableGuide("invade");
            RequestData::getInstance()->send_CityWarInfo();
            break;
        case HubRing::Arena:
            MaskLayer::getInstance()->DetachDialogue();
            MaskLayer::getInstance()->DetachMaskLayer();
            if (tellIfTooLow(game->openArenaLv)) break;
            for (const char* flag : {"arena_pve", "arena_pvp"}) enableGuide(flag);
            scenes->RunScece(Stage::ArenaEntrance);
            break;
        default: break;
    }
}
