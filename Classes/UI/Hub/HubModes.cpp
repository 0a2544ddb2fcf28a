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

}  // namespace

void mainlayer::listenToRing() {
    auto* listener = swallowTouches(this);  // its touches are those that no button has taken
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
        runAction(sequence(wait(0.2f), call([this] { isRingHeld = false; })));
    };
    listener->onTouchCancelled = [this](Touch*, Event*) {
        ring.cancel();
        CGameData::getInstance()->hubPageIndex = ring.front();
        isRingHeld = false;
    };
}

// Opens the screen of this mode, or sends a request whose reply opens it. `enableGuide` makes the guides of
// this screen start there.
void mainlayer::judgeWhatFunc(int mode) {
    if (mode < 0) return;  // the tap was next to the ring
    playClick();
    auto* game = CGameData::getInstance();
    auto* scenes = SceneManager::getInctanse();
    switch (mode) {
        case HubRing::Ladder:
            if (isTooLow(game->openPvpLv)) break;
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
            if (isTooLow(game->openInvadeLv)) break;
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
            if (isTooLow(game->openArenaLv)) break;
            for (const char* flag : {"arena_pve", "arena_pvp"}) enableGuide(flag);
            scenes->RunScece(Stage::ArenaEntrance);
            break;
        default: break;
    }
}
