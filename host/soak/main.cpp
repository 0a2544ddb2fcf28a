#include <getopt.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <map>
#include <string>

#include "CoreFight/Cards/CardBase.h"
#include "GameApplication.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/ConfigTables.h"
#include "Parse/Json.h"
#include "engine/base/Log.h"
#include "engine/io/Files.h"
#include "engine/scene/Director.h"
#include "host/Places.h"
#include "host/soak/Battle.h"
#include "host/soak/Duelist.h"
#include "host/soak/Evening.h"
#include "host/soak/Evenings.h"
#include "host/soak/Referee.h"

// pelmix-soak: the computer plays against itself, battle after battle, and says which cards won.

namespace {

struct Options {
    int battles = 200, duels = 0;
    uint64_t seed = 1;
    bool logs = false;
    bool isDuelist = false;  // started by the referee
    Duelist::Options duelist;
    int evenings = 0;
    bool isEvening = false;  // one life of it, started by the evenings
    Evening::Options evening;
    std::string visit;
    bool isCareless = false;
};

bool read(int count, char** words, Options& options) {
    const option known[] = {{"battles", required_argument, nullptr, 'b'},
                            {"seed", required_argument, nullptr, 's'},
                            {"log", no_argument, nullptr, 'l'},
                            {"duels", required_argument, nullptr, 'd'},
                            {"speed", required_argument, nullptr, 'v'},
                            {"duelist", required_argument, nullptr, 'p'},
                            {"server", required_argument, nullptr, 'a'},
                            {"data", required_argument, nullptr, 'f'},
                            {"delay", required_argument, nullptr, 'w'},
                            {"evenings", required_argument, nullptr, 'e'},
                            {"minutes", required_argument, nullptr, 'm'},
                            {"life", required_argument, nullptr, 'i'},
                            {"stage", required_argument, nullptr, 't'},
                            {"careless", no_argument, nullptr, 'c'},
                            {}};
    for (int found; (found = getopt_long(count, words, "", known, nullptr)) != -1;) {
        switch (found) {
            case 'b': options.battles = std::atoi(optarg); break;
            case 's': options.seed = std::strtoull(optarg, nullptr, 10); break;
            case 'l': options.logs = true; break;
            case 'd': options.duels = std::atoi(optarg); break;
            case 'v': options.duelist.speed = options.evening.speed = std::max(1, std::atoi(optarg)); break;
            case 'p':
                options.isDuelist = true;
                options.duelist.place = std::atoi(optarg);
                break;
            case 'a': options.duelist.server = optarg; break;
            case 'f': options.duelist.data = options.evening.data = optarg; break;
            case 'w': options.duelist.delay = std::atoi(optarg); break;
            case 'e': options.evenings = std::atoi(optarg); break;
            case 'm': options.evening.minutes = std::atof(optarg); break;
            case 'i':
                options.isEvening = true;
                options.evening.life = std::atoi(optarg);
                break;
            case 't': options.visit = optarg; break;
            case 'c': options.isCareless = true; break;
            default: return false;
        }
    }
    return optind == count;
}

bool loadTables() {
    for (const NamedTable& one : configTables()) {
        std::ifstream file(Places::pack() + "/tables/" + one.replyName + ".json");
        if (!file) return false;
        *one.table = std::string(std::istreambuf_iterator<char>(file), {});
    }
    CGameData* game = CGameData::getInstance();
    RequestData::getInstance()->parse_aniData(game->aniConfig);
    game->createAllCardData();
    return true;
}

// A file says who comes to which stage or room: {"city": "0", "stage": 1, "user_info": what a login tells of
// him}, or "floor" and "room" in place of the stage. Prints how his battles went.
int tryStage(const Options& options) {
    std::ifstream file(options.visit);
    const JsonDocument visit("visit", std::string(std::istreambuf_iterator<char>(file), {}));
    const Battle::Stage stage{visit["city"].text(), visit["stage"].number(), visit["floor"].text(),
                              visit["room"].text(), options.isCareless};
    if (!visit["user_info"]) {
        std::fprintf(stderr, "%s tells of no visit\n", options.visit.c_str());
        return 2;
    }
    CGameData* game = CGameData::getInstance();
    RequestData* requests = RequestData::getInstance();
    requests->parse_cityData(game->cityConfig);
    requests->parse_commonData(game->commonConfig);
    requests->pare_userinfo(game->myMaster, visit["user_info"], false);
    int won = 0, terms = 0, failed = 0;
    double seconds = 0, asked = 0;
    for (int i = 0; i < options.battles; ++i) {
        const Battle::Outcome outcome = Battle::play(stage, options.seed + static_cast<uint64_t>(i));
        if (!outcome.fault.empty()) std::fprintf(stderr, "%s\n", outcome.fault.c_str());
        failed += outcome.fault.empty() ? 0 : 1;
        won += outcome.fault.empty() && outcome.ownWon ? 1 : 0;
        terms += outcome.hasMetTerm ? 1 : 0;
        seconds += outcome.seconds;
        asked += outcome.asked;
    }
    std::printf("{\"battles\":%d,\"won\":%d,\"terms\":%d,\"seconds\":%.0f,\"watching\":%.2f}\n",
                options.battles, won, terms, seconds / options.battles, 1 - asked / seconds);
    return failed ? 1 : 0;
}

struct Record {
    int battles = 0, wins = 0;
};

class Report {
public:
    void add(const Battle::Outcome& outcome) {
        for (const std::string& id : outcome.ownTeam) add(id, outcome.ownWon);
        for (const std::string& id : outcome.enemyTeam) add(id, !outcome.ownWon);
        ownWins += outcome.ownWon ? 1 : 0;
        rooms += outcome.room.empty() ? 0 : 1;
        givenUp += outcome.isGivenUp ? 1 : 0;
        rounds += outcome.rounds;
        seconds += outcome.seconds;
        moves = moves * 31 + outcome.moves;
        ++battles;
    }

    void print(int failed) const {
        for (int quality = 0; quality <= 6; ++quality) {
            std::multimap<double, std::string> lines;
            for (const CardBase* card : CGameData::getInstance()->allCardBase) {
                auto found = cards.find(card->id);
                if (card->quality != quality || found == cards.end()) continue;
                const double share = 100.0 * found->second.wins / found->second.battles;
                char line[200];
                std::snprintf(line, sizeof line, "  %5.1f %% of %4d  %s (%s)", share, found->second.battles,
                              card->name.c_str(), card->id.c_str());
                lines.emplace(-share, line);
            }
            if (!lines.empty()) std::printf("Quality %d\n", quality);
            for (const auto& [share, line] : lines) std::printf("%s\n", line.c_str());
        }
        const int played = battles ? battles : 1;
        std::printf(
            "%d battles (%d in challenge rooms), %d failed, %d given up after an hour; the side that begins "
            "won %d; %.1f turns and %.0f "
            "s on average; moves "
            "%016llx\n",
            battles + failed, rooms, failed, givenUp, ownWins, double(rounds) / played, seconds / played,
            static_cast<unsigned long long>(moves));
    }

private:
    void add(const std::string& id, bool won) {
        ++cards[id].battles;
        cards[id].wins += won ? 1 : 0;
    }

    std::map<std::string, Record> cards;
    int battles = 0, rooms = 0, givenUp = 0, ownWins = 0;
    long rounds = 0;
    double seconds = 0;
    uint64_t moves = 0;
};

int play(const Options& options) {
    if (!options.logs) engine::setLogSink([](const std::string&) {});
    GameApplication application;
    application.loadResources();
    if (!loadTables()) {
        std::fprintf(stderr, "No tables: tools/pack makes them\n");
        return 2;
    }
    if (!options.visit.empty()) {
        const int result = tryStage(options);
        engine::Director::getInstance()->reset();
        return result;
    }
    Report report;
    int failed = 0;
    for (int i = 0; i < options.battles; ++i) {
        const uint64_t seed = options.seed + static_cast<uint64_t>(i);
        const Battle::Outcome outcome = Battle::play(seed);
        if (outcome.fault.empty()) {
            report.add(outcome);
            continue;
        }
        ++failed;
        std::printf("%s\n  again: pelmix-soak --battles 1 --seed %llu\n", outcome.fault.c_str(),
                    static_cast<unsigned long long>(seed));
    }
    report.print(failed);
    engine::Director::getInstance()->reset();
    return failed ? 1 : 0;
}

int fight(Options& options) {
    if (!options.logs) engine::setLogSink([](const std::string&) {});
    options.duelist.seed = options.seed;
    options.duelist.duels = options.duels;
    return Duelist(options.duelist).play() ? 0 : 1;
}

int live(const Options& options) {
    std::setvbuf(stdout, nullptr, _IOLBF, 0);  // he may be killed at any moment
    if (!options.logs) engine::setLogSink([](const std::string&) {});
    return Evening(options.evening).play() ? 0 : 1;
}

}  // namespace

int main(int count, char** words) {
    Options options;
    if (!read(count, words, options)) {
        std::fprintf(
            stderr,
            "pelmix-soak [--battles N [--stage FILE [--careless]] | --duels N [--speed N] | --evenings N "
            "[--minutes M]] [--seed S] [--log]\n");
        return 2;
    }
    options.evening.seed = options.seed;
    if (options.isDuelist) return fight(options);
    if (options.isEvening) return live(options);
    std::string data = (std::filesystem::temp_directory_path() / "pelmix-soak-XXXXXX").string();
    if (!mkdtemp(data.data())) return 2;
    if (options.duels > 0)
        return Referee(data, options.seed, options.duelist.speed).judge(options.duels) ? 1 : 0;
    if (options.evenings > 0) {
        options.evening.data = data;
        return playEvenings(options.evening, options.evenings) ? 1 : 0;
    }
    engine::Files::setWritablePath(data);
    engine::Files::setResourceRoots({Places::pack() + "/packaged", Places::pack() + "/unpacked"});
    const int result = play(options);
    std::filesystem::remove_all(data);
    return result;
}
