#include "host/soak/Evening.h"

#include <csignal>
#include <cstdio>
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
#include "host/Headless.h"
#include "host/NewPlayer.h"
#include "host/NodeTree.h"
#include "host/soak/Programs.h"

namespace {

constexpr double longestScreen = 480, longestBattle = 1800;  // seconds
constexpr double betweenLooks = 5;
constexpr int mostDiffering = 12;  // looks: a minute

constexpr const char* grown = R"({"lv":20,"coin":90000,"diamond":5000,"heroSoul":9000,"stamina":98,
    "invade_jeton":500,"nature_remain":5,"capital_city":"0","items":{"gachacoin_item":9,"gachadiamond_item":9,
    "arenaticket_item":5,"elementrefresh_item":1},"cards":{"1_card":{"num":4,"lv":3}},"cities":
    {"0":{"status":2,"cur_conquer":9,"jeton":400,"reputation":60,"reputation_lv":1,"floors":
    {"1":{"status":1,"claims":3,"rooms":{"1":{"status":1},"2":{}}},"2":{}}},"1":{"status":1}}})";

// Who can fight others, and be attacked.
constexpr const char* armed = R"({"stamina":300,"counts":{"arenaRuns":1},
    "war":{"watch":{"cards":["1_card","","",""]}}})";

// Who plays: one who has never played, one behind the lessons, one on his way, one who has seen every guide.
std::vector<std::string> playerOf(uint64_t seed) {
    switch (seed % 4) {
        case 0: return {};
        case 1: return {R"({"coin":3000})"};
        case 2: return {grown};
        default: return {grown, guidesSeen()};
    }
}

constexpr const char* faults[] = {
    R"({"on":"*","do":"late","seconds":0.2})",
    R"({"on":"*","do":"refuse"})",
    R"({"on":"*","do":"lose"})",
    R"({"on":"*","do":"cut","bytes":40})",
    R"({"on":"*","do":"twice"})",
    R"({"on":"*","do":"error","code":7,"msg":"The server is in trouble. Please try again."})",
};

int stageNow() {
    return SceneManager::getInctanse()->m_curStage;
}

}  // namespace

bool Evening::play() {
    const bool isFine = playGame();
    for (const auto& one : Faults::list())
        std::printf("missing: %s %s %s\n", one.kind.c_str(), one.name.c_str(), one.where.c_str());
    return isFine && Faults::list().empty();
}

bool Evening::playGame() {
    Headless game({.data = options.data,
                   .server = options.server,
                   .isTest = true,
                   .speed = options.speed,
                   .payment = "success",
                   .seed = options.seed * Evening::lives + static_cast<uint64_t>(options.life)});
    const auto start = [this] {
        if (Monkey::isAsked()) Rival::press({"OK"});  // the line may be bad already
        frame();
    };
    if (!game.reachLogin(start)) return std::printf("the login screen does not come\n"), false;
    return begin() && live();
}

bool Evening::begin() {
    std::vector<std::string> player = playerOf(options.seed);
    if (!options.server.empty()) player = {grown, guidesSeen(), armed};
    if (options.life > 0 || player.empty()) return true;  // he finds the way himself
    const std::string problem = logInNewPlayer(player);
    if (!problem.empty()) return std::printf("%s\n", problem.c_str()), false;
    SceneManager::getInctanse()->RunScece(Stage::Hub);
    return true;
}

bool Evening::live() {
    const double share = 60 * options.minutes / lives;
    const bool isLast = options.life + 1 == lives;
    const double end = isLast ? share : share * (0.5 + 0.01 * (Random::arc4random() % 100));
    double nextLook = 0;
    for (std::string deed; seconds < end; frame()) {
        act();
        if (monkey.lastDeed() != deed) {
            deed = monkey.lastDeed();
            std::printf("%.1f on %d: %s\n", seconds, stageNow(), deed.c_str());
        }
        if (seconds < nextLook) continue;
        nextLook = seconds + betweenLooks;
        if (const std::string problem = fault(); !problem.empty())
            return std::printf("%s\n", problem.c_str()), false;
        if (Random::arc4random() % 8 == 0) spoilLine();
    }
    if (!isLast) std::raise(SIGKILL);
    return true;
}

void Evening::act() {
    constexpr auto passed = static_cast<float>(Pace::step);
    if (options.server.empty() || !rival.act(passed)) monkey.act(passed);
}

void Evening::frame() {
    pace.frame();
    seconds += Pace::step;
}

void Evening::spoilLine() const {
    tellServer("fault", faults[Random::arc4random() % std::size(faults)]);
}

std::string Evening::fault() {
    const std::string problem = stuck();
    return problem.empty() ? disagreement() : problem;
}

std::string Evening::stuck() {
    if (stageNow() != stage) {
        stage = stageNow();
        since = seconds;
    }
    const double longest = stage == Stage::Battle ? longestBattle : longestScreen;
    if (seconds - since < longest) return "";
    return format("no touch leads on from here:\n%s",
                  describeTree(Director::getInstance()->getRunningScene()));
}

std::string Evening::disagreement() {
    const bool isQuiet =
        Http::waiting() == 0 && NetworkManager::getInstance()->waiting() == 0 && !Monkey::isAsked();
    if (stageNow() != Stage::Hub || !isQuiet) return "";
    std::string all;
    const Belongings here = ownedHere();
    for (const auto& [what, amount] : ownedThere()) {
        const auto own = here.find(what);
        if (own == here.end() || own->second != amount)
            all += format(" %s: %d there, %d here;", what, amount, own == here.end() ? -1 : own->second);
    }
    differing = all.empty() ? 0 : differing + 1;
    return differing < mostDiffering ? "" : "client and server know different things:" + all;
}

int liveEvening(const Options& options) {
    std::setvbuf(stdout, nullptr, _IOLBF, 0);  // he may be killed at any moment
    Evening evening({.data = options.text("data"),
                     .server = options.text("server"),
                     .seed = options.number<uint64_t>("seed", 1),
                     .speed = options.number("speed", 30),
                     .minutes = options.number("minutes", 30.0),
                     .life = options.number("life", 0)});
    return evening.play() ? 0 : 1;
}
