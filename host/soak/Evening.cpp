// Plays one run of a simulated evening. An evening is a series of runs with the same player. All runs except
// the last one end as if the phone had killed the game, to test whether the next run can continue.
//
// The player is alone on a server, or has rivals: other simulated players on the same server, who look for
// fights.
#include "host/soak/Evening.h"

#include <sys/wait.h>

#include <csignal>
#include <cstdio>
#include <iterator>
#include <stdexcept>
#include <vector>

#include "NetWork/NetworkManager.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "engine/base/Faults.h"
#include "engine/base/Format.h"
#include "engine/base/Random.h"
#include "engine/net/Http.h"
#include "engine/scene/Scene.h"
#include "host/Belongings.h"
#include "host/Finger.h"
#include "host/Headless.h"
#include "host/NewPlayer.h"
#include "host/NodeTree.h"
#include "host/soak/Modes.h"

namespace {

// Game time in seconds.
constexpr double longestOnScreen = 480, longestBattle = 1800;
constexpr double checkInterval = 5;

// The number of disagreements in a row that count as a failure. Fewer are normal, because the game learns of
// some changes only with its next request.
constexpr int disagreementsUntilFailure = 12;

// Patches for the player's record (see `logInNewPlayer`).
constexpr const char* beginner = R"({"coin":3000})";
constexpr const char* advancedPlayer = R"({
    "lv":20,"coin":90000,"diamond":5000,"heroSoul":9000,"stamina":98,"invade_jeton":500,"nature_remain":5,
    "items":{"gachacoin_item":9,"gachadiamond_item":9,"arenaticket_item":5,"elementrefresh_item":1},
    "cards":{"1_card":{"num":4,"lv":3}},
    "capital_city":"0",
    "cities":{
        "0":{"status":2,"cur_conquer":9,"jeton":400,"reputation":60,"reputation_lv":1,
             "floors":{"1":{"status":1,"claims":3,"rooms":{"1":{"status":1},"2":{}}},"2":{}}},
        "1":{"status":1}}})";
constexpr const char* readyForRivals = R"({"stamina":300,"counts":{"arenaRuns":1},
    "war":{"watch":{"cards":["1_card","","",""]}}})";

// Without any patch, the player starts with the tutorial.
std::vector<std::string> patchesFor(uint64_t seed, bool hasRivals) {
    if (hasRivals) return {advancedPlayer, guidesSeen(), readyForRivals};
    switch (seed % 4) {
        case 0: return {};
        case 1: return {beginner};
        case 2: return {advancedPlayer};
        default: return {advancedPlayer, guidesSeen()};
    }
}

// Faults that the server injects into the next request.
constexpr const char* disturbances[] = {
    R"({"on":"*","do":"late","seconds":0.2})",
    R"({"on":"*","do":"refuse"})",
    R"({"on":"*","do":"lose"})",
    R"({"on":"*","do":"cut","bytes":40})",
    R"({"on":"*","do":"twice"})",
    R"({"on":"*","do":"error","code":7,"msg":"The server is in trouble. Please try again."})",
};

struct Failure : std::runtime_error {
    using std::runtime_error::runtime_error;
};

int currentScreen() {
    return SceneManager::getInctanse()->m_curStage;
}

}  // namespace

bool Evening::play() {
    bool hasFailed = false;
    try {
        playGame();
    } catch (const Failure& failure) {
        std::printf("%s\n", failure.what());
        hasFailed = true;
    }
    for (const auto& fault : Faults::list())
        std::printf("fault: %s %s %s\n", fault.kind.c_str(), fault.name.c_str(), fault.where.c_str());
    return !hasFailed && Faults::list().empty();
}

void Evening::playGame() {
    Headless game({.data = options.data,
                   .server = options.server,
                   .isTest = true,
                   .speed = options.speed,
                   .payment = "success",
                   .seed = options.seed * runCount + static_cast<uint64_t>(options.run)});
    const auto runFrameWithRetries = [this] {
        if (Monkey::isErrorShown())
            tapFirstVisible({"OK"});  // a fault from the previous run may hit the login
        runFrame();
    };
    if (!game.reachLogin(runFrameWithRetries)) throw Failure("the login screen does not open");
    preparePlayer();
    playUntilEnd();
    const bool mustReportFaults = !Faults::list().empty();
    // Kills the process without any clean-up. `hasSucceeded` expects SIGKILL.
    if (!isLastRun(options.run) && !mustReportFaults) std::raise(SIGKILL);
}

void Evening::preparePlayer() const {
    const std::vector<std::string> patches = patchesFor(options.seed, hasRivals());
    const bool existsAlready = options.run > 0;
    const bool startsWithTutorial = patches.empty();
    if (existsAlready || startsWithTutorial) return;  // the monkey taps the login button
    const std::string problem = logInNewPlayer(patches);
    if (!problem.empty()) throw Failure(problem);
    SceneManager::getInctanse()->RunScece(Stage::Hub);
}

double Evening::chooseRunSeconds() const {
    const double share = 60 * options.minutes / runCount;
    if (isLastRun(options.run)) return share;
    const double randomFactor = 0.5 + static_cast<double>(Random::arc4random() % 100) / 100;
    return share * randomFactor;
}

void Evening::playUntilEnd() {
    const double end = chooseRunSeconds();
    double nextCheck = 0;
    while (seconds < end) {
        runFrame();
        act();
        recordAction();
        if (seconds < nextCheck) continue;
        nextCheck = seconds + checkInterval;
        checkScreen();
        checkBelongings();
        if (Random::arc4random() % 8 == 0) disturbNextRequest();
    }
}

void Evening::act() {
    constexpr auto frameSeconds = static_cast<float>(Pace::frameSeconds);
    const bool hasRivalActed = hasRivals() && rival.act(frameSeconds);
    if (!hasRivalActed) monkey.act(frameSeconds);
}

void Evening::recordAction() {
    if (monkey.getLastAction() == lastAction) return;
    lastAction = monkey.getLastAction();
    std::printf("%.1f on %d: %s\n", seconds, currentScreen(), lastAction.c_str());
}

void Evening::runFrame() {
    pace.runFrame();
    seconds += Pace::frameSeconds;
}

void Evening::disturbNextRequest() {
    tellServer("fault", disturbances[Random::arc4random() % std::size(disturbances)]);
}

void Evening::checkScreen() {
    if (currentScreen() != screen.number) screen = {.number = currentScreen(), .openedAt = seconds};
    const double longest = screen.number == Stage::Battle ? longestBattle : longestOnScreen;
    if (seconds - screen.openedAt < longest) return;
    throw Failure("no touch leads away from this screen:\n" +
                  describeTree(Director::getInstance()->getRunningScene()));
}

// Compares what the player owns according to the game and to the server. Does nothing outside the hub or
// while a request is waiting for its reply. Ignores cards that only the game knows.
void Evening::checkBelongings() {
    const bool isQuiet =
        Http::waiting() == 0 && NetworkManager::getInstance()->waiting() == 0 && !Monkey::isErrorShown();
    if (currentScreen() != Stage::Hub || !isQuiet) return;
    std::string differences;
    const Belongings here = ownedInGame();
    for (const auto& [name, amountThere] : ownedOnServer()) {
        const auto found = here.find(name);
        constexpr int unknown = -1;  // the game has no entry for it, not even 0
        const int amountHere = found == here.end() ? unknown : found->second;
        if (amountHere == amountThere) continue;
        differences += format(" %s: %d on the server, %d in the game;", name, amountThere, amountHere);
    }
    disagreements = differences.empty() ? 0 : disagreements + 1;
    if (disagreements < disagreementsUntilFailure) return;
    throw Failure("the game and the server disagree about what the player owns:" + differences);
}

// --- The process of one run

std::string Evening::Options::commandLine() const {
    const std::string sharedServer = server.empty() ? "" : "--server " + server;
    return format("--run %d --data '%s' %s --seed %lu --speed %d --minutes %.2f", run, data, sharedServer,
                  seed, speed, minutes);
}

bool Evening::hasSucceeded(int run, int status) {
    if (isLastRun(run)) return status == 0;
    return WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL;  // see the end of `playGame`
}

// Reads what `commandLine` has written.
int playEvening(const Options& arguments) {
    std::setvbuf(stdout, nullptr, _IOLBF, 0);  // the process may be killed, so write each line at once
    const Evening::Options defaults;
    Evening evening({.data = arguments.text("data"),
                     .server = arguments.text("server"),
                     .seed = arguments.number("seed", defaults.seed),
                     .speed = arguments.number("speed", defaults.speed),
                     .minutes = arguments.number("minutes", defaults.minutes),
                     .run = arguments.number("run", defaults.run)});
    return evening.play() ? 0 : 1;
}
