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
#include "engine/scene/Layer.h"
#include "host/Finger.h"
#include "host/players/DuelMode.h"
#include "host/players/Monkey.h"

namespace {

// The screens between the hub and a fight against another player.
constexpr int searchScreens[] = {Stage::Hub,     Stage::TeamFormation, Stage::ArenaDraft,
                                 Stage::CityWar, Stage::ArenaTicket,   Stage::ArenaEntrance};
const std::vector<const char*> closeButtons{"OK", "btn_ZF", "btn_QD"};  // of messages and rewards
// The buttons that lead to a fight, starting with the last step. The first visible button in this list is
// tapped.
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
constexpr long secondsPerFight = 120;  // the rivals then switch to the next kind of fight
// Seconds until the ladder offers a computer opponent. The default is so short that rivals would never meet.
constexpr int secondsUntilComputer = 50;

int currentScreen() {
    return SceneManager::getInctanse()->m_curStage;
}

}  // namespace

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

// Returns false if something without a known close button covers the screen. The monkey then has to close it.
bool Rival::takeNextStep() {
    if (tapFirstVisible(closeButtons)) return true;
    const bool isCovered = !isUncovered(SceneManager::getInctanse()->m_curLayer.get());
    if (isCovered) return false;
    const bool hasTapped = tapFirstVisible(nextButtons);
    if (!hasTapped && currentScreen() == Stage::Hub) startSearch();
    return true;
}

void Rival::startSearch() {
    enum Fight { CityWar, Ladder, EliteArena };
    constexpr int fightCount = EliteArena + 1;
    // All rivals use the server's clock, so they choose the same kind of fight.
    const long serverTime = CGameData::getInstance()->getTimeStampStr();
    switch (static_cast<Fight>(serverTime / secondsPerFight % fightCount)) {
        case CityWar: return RequestData::getInstance()->send_CityWarInfo();
        case Ladder: return askForDuelScreen(DuelMode::Ladder, secondsUntilComputer);
        case EliteArena: return askForDuelScreen(DuelMode::EliteArena, secondsUntilComputer);
    }
}
