// One of two automatic players who fight duels against each other over the server: chooses the mode and the
// disturbance of each duel, fights it, and checks how the server has counted it.
//
// The standard output is the record of the duels, which `Referee` reads. `DuelRecord.h` describes its format.
#include "host/soak/Duelist.h"

#include <algorithm>
#include <chrono>
#include <thread>

#include "CoreFight/AI.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardBase.h"
#include "CoreFight/PlayLayer.h"
#include "NetWork/HelperPVP.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "UI/Arena/pvpWaitLayer.h"
#include "engine/base/Format.h"
#include "engine/base/Random.h"
#include "engine/net/Http.h"
#include "engine/scene/Director.h"
#include "host/Belongings.h"
#include "host/Headless.h"
#include "host/NewPlayer.h"
#include "host/soak/DuelRecord.h"
#include "host/soak/DuelRecorder.h"
#include "host/soak/Modes.h"

namespace {

// Game time in seconds.
constexpr double longestSearch = 120, longestDuel = 3600;
constexpr int secondsUntilComputer = 90;  // after that, the ladder offers a computer opponent

constexpr int mostSearches = 10;
constexpr int mostCountChecks = 120, framesPerCountCheck = 60;
constexpr int resultZOrder = 20000;                 // only the battle's result has this drawing order
constexpr double shortFreeze = 5, longFreeze = 35;  // a turn takes at most 30 seconds

int currentScreen() {
    return SceneManager::getInctanse()->m_curStage;
}

std::string joinWithCommas(const std::vector<std::string>& parts) {
    std::string text;
    for (const std::string& part : parts) text += (text.empty() ? "" : ",") + part;
    return text;
}

// Returns a patch for `logInNewPlayer`. The player has a team of random cards for the ladder. An arena run
// with the same cards has reached step 5, in which the player may fight.
std::string randomPlayer() {
    constexpr int highestLevel = 15;
    const auto& allCards = CGameData::getInstance()->allCardBase;
    std::vector<const CardBase*> remaining(allCards.begin(), allCards.end());
    std::vector<std::string> ownedCards, ids;
    for (int slot = 0; slot < Army::slots; ++slot) {
        const auto card = remaining.begin() + static_cast<long>(Random::arc4random() % remaining.size());
        const auto level = 1 + Random::arc4random() % highestLevel;
        ownedCards.push_back(format(R"("%s":{"num":1,"lv":%d})", (*card)->id, level));
        ids.push_back(format(R"("%s")", (*card)->id));
        remaining.erase(card);
    }
    return format(R"({
        "lv":20,"stamina":200,"nature":[50,50,50,50,50,50],
        "cards":{%s},"teams":[{"cards":[%s],"flag":"0"}],"cur_team_index":0,
        "counts":{"arenaRuns":1},"pvp":{"step":5,"picks":[%s],"order":[%s]}})",
                  joinWithCommas(ownedCards), joinWithCommas(ids), joinWithCommas(ids), joinWithCommas(ids));
}

void disturbNextCommand(const char* fault) {
    tellServer("fault", format(R"({"on":"inf_fight_command","do":"%s"})", fault));
}

// If the server finds no opponent, it closes the connection.
bool isSearchRefused() {
    const auto* duel = HelperPVP::getInstance();
    const bool isDisconnected = duel->m_state > 0 && !duel->m_socket->isOpen();
    const bool isOpponentFound = CGameData::getInstance()->pvpEndReceived;  // the battle is loading
    return isDisconnected && !isOpponentFound;
}

}  // namespace

void Duelist::runFrame() {
    pace.runFrame();
    seconds += Pace::frameSeconds;
}

// Runs the game until the condition is true. Returns false if that takes too long.
bool Duelist::waitUntil(bool (*isDone)(), double longestSeconds) {
    for (const double end = seconds + longestSeconds; seconds < end; runFrame()) {
        if (isDone()) return true;
    }
    return false;
}

// --- From the login to the result

bool Duelist::play() {
    Headless session({.data = options.data, .server = options.server, .isTest = true, .seed = options.seed});
    if (!session.reachLogin([this] { runFrame(); })) return false;
    const std::string problem = logInNewPlayer({});  // loads the table of cards, which `randomPlayer` needs
    if (!problem.empty()) {
        std::fprintf(stderr, "%s\n", problem.c_str());
        return false;
    }
    game = CGameData::getInstance();
    // Only one player has to ask for delays, because the server then delays the messages of both.
    if (options.delay > 0 && options.player == 0) delayMessages();
    for (int i = 0; i < options.duels; ++i) {
        if (!fight(i)) return false;
    }
    return true;
}

// Both players must choose the same mode, so it depends only on the number of the duel. The players have
// trouble in turns. Without delays, each player has each kind of trouble once in twelve duels, and once in
// sixty duels in the Elite Arena.
Duelist::Plan Duelist::planOf(int duel) const {
    const bool isEliteDuel = duel % 5 == 4;
    Plan plan;
    plan.mode = isEliteDuel ? Mode::EliteArena : Mode::Ladder;
    constexpr double earliestTrouble = 20, secondsBetweenTimes = 10;
    // Each kind of trouble recurs after twelve duels. With seven times, it then happens at another one.
    constexpr int troubleTimes = 7;
    plan.troubleTime = earliestTrouble + secondsBetweenTimes * (duel % troubleTimes);
    const int playerWithTrouble = duel % 2;
    if (options.player != playerWithTrouble) return plan;

    // A message that the server delays cannot also be lost or duplicated.
    const Trouble last = options.delay > 0 ? Trouble::Disconnect : Trouble::DoubledMessage;
    const int kinds = static_cast<int>(last) + 1;
    plan.trouble = static_cast<Trouble>(duel / 2 % kinds);
    return plan;
}

bool Duelist::fight(int number) {
    seconds = 0;
    std::printf("%s%d\n", duelrecord::duel, number);
    const Plan plan = planOf(number);
    const std::string problem = enter(plan.mode);
    if (!problem.empty()) {
        std::printf("%s\n", problem.c_str());
        return false;
    }
    battle = dynamic_cast<PlayLayer*>(SceneManager::getInctanse()->m_curLayer.get());
    DuelRecorder recorder(battle.get());
    playBattle(plan, recorder);
    recorder.stop();
    if (ending() == Ending::None) {
        std::printf("the duel does not end\n");
        return false;
    }
    recordResult(plan.mode, recorder);
    std::fflush(stdout);
    SceneManager::getInctanse()->RunScece(Stage::Hub);
    runFrame();
    return true;
}

// Creates a new player and searches until the battle begins. Returns "", or the reason if it does not.
//
// The player does not touch the buttons that lead to a duel. Instead, this function sets what they would set.
std::string Duelist::enter(Mode mode) {
    const std::string problem = logInNewPlayer({randomPlayer()});
    if (!problem.empty()) return problem;
    const bool isElite = mode == Mode::EliteArena;
    game->pvpBotWaitSeconds = secondsUntilComputer;
    game->arenaSubMode = isElite ? ArenaOpponent::Player : 0;
    if (isElite) {
        RequestData::getInstance()->send_checkArena("pvp");
    } else {
        RequestData::getInstance()->send_checkPvp();
    }
    if (!waitUntil([] { return currentScreen() == Stage::TeamFormation; }, longestSearch))
        return "the team screen has not opened";
    game->arenaFightReady = isElite;  // normally set by the button that also saves the team
    for (int i = 0; i < mostSearches && currentScreen() != Stage::Battle; ++i) searchOpponent(mode);
    return currentScreen() == Stage::Battle ? "" : "no opponent was found";
}

// If a player reacts too late when an opponent has been found, the server disconnects both, and they have to
// search again. This happens on busy machines.
void Duelist::searchOpponent(Mode mode) {
    HelperPVP::getInstance()->setUrlPath(mode == Mode::Ladder);
    const RefPtr<pvpWaitLayer> searchScreen = pvpWaitLayer::create();
    SceneManager::getInctanse()->m_curLayer->addChild(searchScreen.get(), 1);
    waitUntil([] { return currentScreen() == Stage::Battle || isSearchRefused(); }, longestSearch);
    if (currentScreen() != Stage::Battle) searchScreen->removeFromParent();
}

// Fights until the duel ends.
void Duelist::playBattle(const Plan& plan, DuelRecorder& recorder) {
    AI::getInstance()->aiType = AiType::LovesAttackGems;  // otherwise, no card would die before the last turn
    moves.prefersSkills = true;
    bool hasHadTrouble = false;
    for (; ending() == Ending::None && seconds <= longestDuel; runFrame()) {
        recorder.recordChanges();
        if (battle->isFightActive) MoveChooser::perform(*battle, moves.choose(*battle));
        if (!hasHadTrouble && seconds > plan.troubleTime) {
            makeTrouble(plan.trouble);
            hasHadTrouble = true;
        }
    }
}

Duelist::Ending Duelist::ending() const {
    const bool isScreenClosed = !battle;
    if (isScreenClosed) return Ending::LeftBattle;
    if (battle->isBackToLogin) return Ending::LostConnection;
    const bool isResultShown = std::ranges::any_of(
        battle->getChildren(), [](const Node* child) { return child->getLocalZOrder() == resultZOrder; });
    return isResultShown ? Ending::Result : Ending::None;
}

// --- Disturbances

void Duelist::delayMessages() const {
    for (const char* message :
         {"inf_readying_pvp", "inf_opponent_information", "inf_start_fight", "inf_random_sequence",
          "inf_fight_command", "inf_heart_beat", "inf_fight_result"}) {
        tellServer("fault", format(R"({"on":"%s","do":"late","seconds":%.3f,"times":1000000000})", message,
                                   options.delay / 1000.0));
    }
}

void Duelist::makeTrouble(Trouble trouble) const {
    const auto freeze = [this](double gameSeconds) {
        std::this_thread::sleep_for(std::chrono::duration<double>(gameSeconds / options.speed));
    };
    auto* duel = HelperPVP::getInstance();
    const bool affectsConnection = trouble >= Trouble::Disconnect;
    if (affectsConnection) {
        if (!duel->m_socket) return;
        std::printf("%s\n", duelrecord::badConnection);
    }
    switch (trouble) {
        case Trouble::None: return;
        case Trouble::ShortFreeze: return freeze(shortFreeze);
        case Trouble::LongFreeze: return freeze(longFreeze);
        case Trouble::Disconnect: return duel->m_socket->close();
        case Trouble::LostMessage: return disturbNextCommand("lose");
        case Trouble::DoubledMessage: return disturbNextCommand("twice");
    }
}

// --- The result

// Prints the winner according to this game, and then the winner according to the server. If the server has
// not counted the duel exactly once, or if the player has the wrong rewards, the second line is missing.
void Duelist::recordResult(Mode mode, const DuelRecorder& recorder) {
    const bool hasLostConnection = ending() == Ending::LostConnection;
    // Despite its name, `ladderFightWon` is also set in the Elite Arena.
    const bool hasWon = game->ladderFightWon && ending() == Ending::Result;
    if (hasLostConnection) std::printf("%s\n", duelrecord::lostConnection);
    std::printf("%s\n", format(duelrecord::reports, recorder.corrections, recorder.contradictions).c_str());
    std::printf("%s%s\n", duelrecord::winner, recorder.nameOf(hasWon));

    const Count count = waitForCount(mode);
    if (count.duels != 1) {
        std::printf("the server has counted the duel %d times\n", count.duels);
        return;
    }
    if (hasLostConnection) {
        logInAgain();
    } else if (!refreshPlayer(mode)) {
        return;
    }
    if (ownedInGame() != ownedOnServer()) {
        std::printf("the game and the server disagree about what the player owns\n");
        return;
    }
    std::printf("%s%s\n", duelrecord::countedWinner, recorder.nameOf(count.wins > 0));
}

// If a player's connection is lost, the server waits before it decides who has won.
Duelist::Count Duelist::waitForCount(Mode mode) {
    Count count = countOnServer(mode);
    for (int check = 0; check < mostCountChecks && count.duels == 0; ++check) {
        for (int frame = 0; frame < framesPerCountCheck; ++frame) runFrame();
        count = countOnServer(mode);
    }
    return count;
}

Duelist::Count Duelist::countOnServer(Mode mode) const {
    const std::string uid = game->myMaster->uid;
    const JsonDocument player("player", tellServer("player", R"({"uid":")" + uid + R"("})"));
    const Json arenaRun = player["pvp"], ladder = player["ladder"];
    if (mode == Mode::Ladder) return {ladder["points"].number(), ladder["duels"].number()};
    const int wins = arenaRun["win"].number();
    return {wins, wins + arenaRun["lose"].number()};
}

// Brings the game's copy of the player up to date. On the ladder, the reply with the result has already done
// that. Returns false if the server does not reply.
bool Duelist::refreshPlayer(Mode mode) {
    if (mode == Mode::Ladder) return true;
    RequestData::getInstance()->send_checkArena("pvp");
    return waitUntil([] { return currentScreen() == Stage::TeamFormation; }, longestSearch);
}

int fightDuels(const Options& options) {
    Duelist player({.server = options.text("server"),
                    .data = options.text("data"),
                    .player = options.number("duelist", 0),
                    .seed = options.number<uint64_t>("seed", 1),
                    .speed = options.number("speed", 1),
                    .duels = options.number("duels", 1),
                    .delay = options.number("delay", 0)});
    return player.play() ? 0 : 1;
}
