// Leads a simulated player from the hub into fights against other simulated players. Whenever `act` returns
// false, a `Monkey` plays for the same player.
#include "host/players/Rival.h"

#include <algorithm>
#include <cmath>

#include "NetWork/RequestData.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "UI/ScreenTools.h"
#include "engine/base/Random.h"
#include "engine/net/Http.h"
#include "engine/scene/Director.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Touch.h"
#include "host/Finger.h"
#include "host/NodeTree.h"
#include "host/players/Monkey.h"

namespace {

// The screens between the hub and a fight against another player.
constexpr int searchScreens[] = {Stage::Hub,     Stage::TeamFormation, Stage::ArenaDraft,
                                 Stage::CityWar, Stage::ArenaTicket,   Stage::ArenaEntrance};
const std::vector<const char*> closeButtons{"OK", "btn_ZF", "btn_QD"};  // of messages and rewards
// The buttons on the way to a fight, starting with the last step. If several are visible, the first one in
// this list is the closest to the fight.
const std::vector<const char*> nextButtons{
    "btn_KSZD1",  // start a duel
    "btn_KSZD",   // start another battle
    "btn_LQJL",   // claim the reward of a finished arena run
    "btn_ZDZB",   // attack the opponent in the city war
    "btn_SS",     // search for an opponent in the city war
    "btn_GM",     // buy a ticket for the arena
    "Choose",     // pick a card for the arena
};

constexpr double shortestPause = 2;  // seconds between two taps
// After searching for 50 seconds, a `Monkey` taps at random for 10 seconds.
constexpr double searchSeconds = 50, disturbedSeconds = 10;
constexpr long secondsPerMode = 120;
// Seconds until the ladder offers a computer opponent. The default is so short that rivals would never meet.
constexpr int secondsUntilComputer = 50;

int currentScreen() {
    return SceneManager::getInctanse()->m_curStage;
}

}  // namespace

bool Rival::press(const std::vector<const char*>& buttons) {
    for (const char* name : buttons) {
        const Node* button = findShown(Director::getInstance()->getRunningScene(), name);
        if (!button) continue;
        Input::cancelTouches();  // a card that is being dragged blocks the buttons
        Finger::flick({middleOf(button), middleOf(button)});
        return true;
    }
    return false;
}

bool Rival::act(float seconds) {
    time += seconds;
    const bool isDisturbed = std::fmod(time, searchSeconds + disturbedSeconds) > searchSeconds;
    const bool isBeforeFight = std::ranges::count(searchScreens, currentScreen()) > 0;
    if (isDisturbed || !isBeforeFight || Monkey::isErrorShown()) return false;
    const bool mustWait = CGameData::getInstance()->pvpWaiting || time < nextTap || Http::waiting() > 0;
    if (mustWait) return true;
    if (!takeNextStep()) return false;
    nextTap = time + shortestPause * (1 + Random::arc4random() % 3);
    return true;
}

// Returns false if something without a known button covers the screen. The monkey will find a way to close
// it.
bool Rival::takeNextStep() {
    if (press(closeButtons)) return true;
    const bool isCovered = !isUncovered(SceneManager::getInctanse()->m_curLayer.get());
    if (isCovered) return false;
    if (!press(nextButtons) && currentScreen() == Stage::Hub) startSearch();
    return true;
}

void Rival::startSearch() {
    enum Mode { CityWar, Ladder, EliteArena };
    constexpr int modeCount = EliteArena + 1;
    auto* game = CGameData::getInstance();
    auto* requests = RequestData::getInstance();
    game->pvpBotWaitSeconds = secondsUntilComputer;
    // All rivals use the server's clock, so they choose the same mode.
    const auto mode = static_cast<Mode>(game->getTimeStampStr() / secondsPerMode % modeCount);
    constexpr int notInArena = 0;
    game->arenaSubMode = mode == EliteArena ? ArenaOpponent::Player : notInArena;
    switch (mode) {
        case CityWar: return requests->send_CityWarInfo();
        case Ladder: return requests->send_checkPvp();
        case EliteArena: return requests->send_checkArena("pvp");
    }
}
