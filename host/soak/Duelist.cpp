// One of two automatic players who fight duels against each other over the server. After each duel, the
// player checks how the server has counted it.
//
// The standard output is the record of the duels, which `Referee` reads. `DuelRecord.h` describes its format.
#include "host/soak/Duelist.h"

#include <algorithm>
#include <cstdio>
#include <vector>

#include "CoreFight/AI.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardBase.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/SkillManage.h"
#include "NetWork/HelperPVP.h"
#include "NetWork/RequestData.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "UI/Arena/pvpWaitLayer.h"
#include "UI/Team/ResultLayer.h"
#include "engine/base/Format.h"
#include "engine/base/Random.h"
#include "engine/net/Http.h"
#include "engine/scene/Director.h"
#include "host/Belongings.h"
#include "host/Finger.h"
#include "host/Headless.h"
#include "host/NewPlayer.h"
#include "host/players/MoveChooser.h"
#include "host/soak/DuelRecord.h"
#include "host/soak/DuelRecorder.h"
#include "host/soak/Modes.h"

namespace {

// Game time in seconds.
constexpr double longestSearch = 120, longestBattle = 3600;
constexpr int secondsUntilComputer = 90;  // more than a minute, so the computer never steps in

constexpr double secondsUntilSwap = 2.5;  // after an early swipe; longer than the start of a turn

constexpr int mostSearches = 10;
constexpr int mostCountChecks = 120, framesPerCountCheck = 60;

// Both players must choose the same mode, so it depends only on the number of the duel.
DuelMode modeOf(int duelNumber) {
    return duelNumber % 5 == 4 ? DuelMode::EliteArena : DuelMode::Ladder;
}

int currentScreen() {
    return SceneManager::getInctanse()->m_curStage;
}

std::string joinWithCommas(const std::vector<std::string>& parts) {
    std::string text;
    for (const std::string& part : parts) text += (text.empty() ? "" : ",") + part;
    return text;
}

// Returns a patch for `logInNewPlayer`: a team of random cards for the ladder, and an arena run with the same
// cards that has reached the fights (step 5).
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
    const std::string team = joinWithCommas(ids);
    return format(R"({
        "lv":20,"stamina":200,"nature":[50,50,50,50,50,50],
        "cards":{%s},"teams":[{"cards":[%s],"flag":"0"}],"cur_team_index":0,
        "counts":{"arenaRuns":1},"pvp":{"step":5,"picks":[%s],"order":[%s]}})",
                  joinWithCommas(ownedCards), team, team, team);
}

// True if the server has closed the connection without a duel.
bool isSearchRefused() {
    const auto* connection = HelperPVP::getInstance();
    const bool hasConnected = connection->m_state != HelperPVP::Idle;
    const bool isOpen = connection->m_socket && connection->m_socket->isOpen();
    const bool isOpponentFound = CGameData::getInstance()->pvpEndReceived;  // the battle is loading
    return hasConnected && !isOpen && !isOpponentFound;
}

}  // namespace

// Runs the game until the condition is true. Returns false if that takes too long.
bool Duelist::waitUntil(bool (*isDone)(), double longestSeconds) {
    for (double seconds = 0; seconds < longestSeconds; seconds += Pace::frameSeconds) {
        if (isDone()) return true;
        pace.runFrame();
    }
    return false;
}

// --- From the login to the result

bool Duelist::play() {
    Headless session({.data = options.data, .server = options.server, .isTest = true, .seed = options.seed});
    if (!session.reachLogin([this] { pace.runFrame(); })) return false;
    const std::string problem = logInNewPlayer({});  // loads the table of cards, which `randomPlayer` needs
    if (!problem.empty()) {
        std::fprintf(stderr, "%s\n", problem.c_str());
        return false;
    }
    // Only one player has to ask for delays, because the server then delays the messages of both.
    if (options.delay > 0 && options.player == 0) delayDuelMessages(options.delay);
    for (int i = 0; i < options.duelCount; ++i) {
        if (!fight(options.firstDuel + i)) return false;
    }
    return true;
}

bool Duelist::fight(int duelNumber) {
    std::printf("%s%d\n", duelrecord::heading, duelNumber);
    const DuelMode mode = modeOf(duelNumber);
    const std::string problem = enter(mode);
    if (!problem.empty()) {
        std::printf("%s\n", problem.c_str());
        return false;
    }
    const WeakPtr<PlayLayer> battle = dynamic_cast<PlayLayer*>(SceneManager::getInctanse()->m_curLayer.get());
    DuelRecorder recorder(battle.get());
    const Trouble trouble = Trouble::planFor(duelNumber, options.player, options.delay > 0);
    const Ending ending = playBattle(battle, trouble, recorder);
    if (ending == Ending::None) {
        std::printf("the duel does not end\n");
        return false;
    }
    recordResult(mode, ending, recorder);
    std::fflush(stdout);
    SceneManager::getInctanse()->RunScece(Stage::Hub);
    pace.runFrame();
    return true;
}

// Creates a new player and searches until the battle begins. Returns "" on success, otherwise the reason.
//
// The player does not touch the buttons that lead to a duel. Instead, this function does what they would do.
std::string Duelist::enter(DuelMode mode) {
    std::string problem = logInNewPlayer({randomPlayer()});
    if (problem.empty()) problem = openTeamScreen(mode);
    if (!problem.empty()) return problem;
    // Normally set by the button that also saves the team.
    CGameData::getInstance()->arenaFightReady = mode == DuelMode::EliteArena;
    for (int i = 0; i < mostSearches && currentScreen() != Stage::Battle; ++i) searchOpponent(mode);
    return currentScreen() == Stage::Battle ? "" : "no opponent was found";
}

// Returns "", or the reason if the screen has not opened.
std::string Duelist::openTeamScreen(DuelMode mode) {
    askForDuelScreen(mode, secondsUntilComputer);
    const bool hasOpened = waitUntil([] { return currentScreen() == Stage::TeamFormation; }, longestSearch);
    return hasOpened ? "" : "the team screen has not opened";
}

// Searches once. This can fail on a busy machine, because the server disconnects a player who confirms the
// opponent too late.
void Duelist::searchOpponent(DuelMode mode) {
    HelperPVP::getInstance()->setUrlPath(mode == DuelMode::Ladder);
    const RefPtr<pvpWaitLayer> searchScreen = pvpWaitLayer::create();
    SceneManager::getInctanse()->m_curLayer->addChild(searchScreen.get(), 1);
    waitUntil([] { return currentScreen() == Stage::Battle || isSearchRefused(); }, longestSearch);
    if (currentScreen() != Stage::Battle) searchScreen->removeFromParent();
}

// Fights until the duel ends. Returns `None` if that takes too long.
Duelist::Ending Duelist::playBattle(const WeakPtr<PlayLayer>& battle, const Trouble& trouble,
                                    DuelRecorder& recorder) {
    AI::getInstance()->aiType = AiType::LovesAttackGems;  // otherwise, no card would die before the last turn
    bool hasHadTrouble = false;
    double nextMoveTime = 0;
    Ending ending = endingOf(battle);
    for (double seconds = 0; ending == Ending::None && seconds <= longestBattle;
         seconds += Pace::frameSeconds) {
        recorder.recordChanges();
        if (battle->isFightActive && seconds >= nextMoveTime) {
            if (swipeEarly(*battle)) {
                nextMoveTime = seconds + secondsUntilSwap;
            } else {
                constexpr auto casting = MoveChooser::Casting::WheneverPossible;
                MoveChooser::perform(*battle, MoveChooser::choose(*battle, casting));
            }
        }
        if (!hasHadTrouble && seconds >= trouble.time) {
            trouble.cause(options.speed);
            hasHadTrouble = true;
        }
        pace.runFrame();
        ending = endingOf(battle);
    }
    return ending;
}

// Swipes while "Your turn" is still shown. The game makes this swap as soon as the player can act. False if
// it is too late, or if a card can cast, because this player prefers that.
bool Duelist::swipeEarly(PlayLayer& battle) {
    const bool isTurnStarting =
        battle.gameStage == BattleStage::OwnStart && CGameData::getInstance()->isMyTurn;
    const auto isReady = [](CardSprite* card) { return SkillManage::getInstance()->isReady(card); };
    if (!isTurnStarting || !PlayLayer::m_isTouchEnable) return false;
    if (std::ranges::any_of(battle.ownArmy->cards, isReady)) return false;
    AI* ai = AI::getInstance();
    ai->createTwoConnectArray(battle.sushiMatrix);
    const SelectWay* swap = ai->createSelectWayOnce(battle.ownArmy, battle.enemyMaster->army);
    if (!swap) return false;
    Finger::flick({middleOf(swap->fromSushi), middleOf(swap->toSushi)});
    return true;
}

Duelist::Ending Duelist::endingOf(const WeakPtr<PlayLayer>& battle) {
    const bool isScreenClosed = !battle;
    if (isScreenClosed) return Ending::LeftBattle;
    if (battle->isBackToLogin) return Ending::LostConnection;
    const bool isResultShown = std::ranges::any_of(
        battle->getChildren(), [](const Node* child) { return dynamic_cast<const ResultLayer*>(child); });
    return isResultShown ? Ending::Result : Ending::None;
}

// --- The result

// Prints the winner according to this game, and then the winner according to the server. If the server has
// not counted the duel exactly once, or if the player has the wrong rewards, prints that instead of the
// second line.
void Duelist::recordResult(DuelMode mode, Ending ending, DuelRecorder& recorder) {
    // Despite its name, `ladderFightWon` is also set in the Elite Arena.
    const bool hasWon = ending == Ending::Result && CGameData::getInstance()->ladderFightWon;
    if (ending == Ending::LostConnection) std::printf("%s\n", duelrecord::lostConnection);
    recorder.finish();
    std::printf("%s%s\n", duelrecord::winner, recorder.nameOf(hasWon));

    const Count count = waitForCount(mode);
    if (count.duels != 1) {
        std::printf("the server has counted the duel %d times\n", count.duels);
        return;
    }
    const std::string problem = refreshPlayer(mode, ending);
    if (!problem.empty()) {
        std::printf("%s\n", problem.c_str());
        return;
    }
    if (ownedInGame() != ownedOnServer()) {
        std::printf("the game and the server disagree about what the player owns\n");
        return;
    }
    std::printf("%s%s\n", duelrecord::countedWinner, recorder.nameOf(count.hasWon));
}

// If a player's connection is lost, the server waits before it decides who has won.
Duelist::Count Duelist::waitForCount(DuelMode mode) {
    Count count = countOnServer(mode);
    for (int check = 0; check < mostCountChecks && count.duels == 0; ++check) {
        for (int frame = 0; frame < framesPerCountCheck; ++frame) pace.runFrame();
        count = countOnServer(mode);
    }
    return count;
}

Duelist::Count Duelist::countOnServer(DuelMode mode) {
    const JsonDocument player = recordOnServer();
    if (mode == DuelMode::Ladder) {
        const Json ladder = player["ladder"];
        return {.duels = ladder["duels"].number(), .hasWon = ladder["points"].number() > 0};
    }
    const Json arenaRun = player["pvp"];
    const int wins = arenaRun["win"].number(), defeats = arenaRun["lose"].number();
    return {.duels = wins + defeats, .hasWon = wins > 0};
}

// Brings the game's copy of the player up to date. Returns "", or the reason if that has failed.
std::string Duelist::refreshPlayer(DuelMode mode, Ending ending) {
    if (ending == Ending::LostConnection) return logInAgain() ? "" : "the server has refused the new login";
    if (mode == DuelMode::Ladder) return "";  // the reply with the result has already done it
    return openTeamScreen(mode);
}

// --- The process of one player

std::string Duelist::Options::commandLine() const {
    return format(
        "--duelist %d --server %s --data '%s' --seed %lu --speed %d --first %d --duels %d --delay %d", player,
        server, data, seed, speed, firstDuel, duelCount, delay);
}

// Reads what `commandLine` has written.
int fightDuels(const Options& arguments) {
    const Duelist::Options defaults;
    Duelist player({.server = arguments.text("server"),
                    .data = arguments.text("data"),
                    .player = arguments.number("duelist", defaults.player),
                    .seed = arguments.number("seed", defaults.seed),
                    .speed = arguments.number("speed", defaults.speed),
                    .firstDuel = arguments.number("first", defaults.firstDuel),
                    .duelCount = arguments.number("duels", defaults.duelCount),
                    .delay = arguments.number("delay", defaults.delay)});
    return player.play() ? 0 : 1;
}
