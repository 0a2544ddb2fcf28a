// Opens every screen, measures how fast it appears and scrolls, and checks that memory does not grow.
#include <malloc.h>

#include <fstream>
#include <stdexcept>
#include <string>

#include "Bench.h"
#include "Frames.h"
#include "OpenGame.h"
#include "engine/render/Offscreen.h"
#include "host/Places.h"

namespace {

struct Stop {
    const char* name;
    enum_LyaerStage screen;
    float swipeY = 400;       // a swipe at this height scrolls without pressing anything
    double entryLimit = 0.3;  // seconds
};
constexpr float teamFlagsY = 45;
constexpr Stop tour[] = {
    {"hub", Stage::Hub},
    {"handbook", Stage::Handbook},
    {"profile", Stage::Profile},
    {.name = "team", .screen = Stage::TeamFormation, .swipeY = teamFlagsY},
    {"packs", Stage::CardDraw},
    {"world_map", Stage::WorldMap},
    {"stages", Stage::ConquestMap},
    {"city", Stage::CityHub},
    {"challenges", Stage::Challenge},
    {"tasks", Stage::Tasks},
    {"arena", Stage::ArenaEntrance},
    {"ladder_chests", Stage::LadderChests},
    {"shop", Stage::Store},
    {"events", Stage::Activities},
    {"notices", Stage::Notices},
    {.name = "test_battle", .screen = Stage::TestBattle, .entryLimit = 0.5},
};

// The memory that the game uses now, without free memory that the allocator keeps for later.
double usedMegabytes() {
    malloc_trim(0);
    std::ifstream status("/proc/self/status");
    for (std::string line; std::getline(status, line);) {
        if (line.starts_with("VmRSS:")) return std::stod(line.substr(6)) / 1024;
    }
    throw std::runtime_error("The system does not report the used memory.");
}

void visitAll(const OpenGame& game) {
    constexpr int longestOpeningFrames = 60;
    const double frameRate = measureFrameRateGoal();
    for (const Stop& stop : tour) {
        unloadFiles();  // so that each screen is loaded from the disk
        const double entrySeconds = Bench::seconds([&] { game.open(stop.screen); });
        OpenGame::play(longestOpeningFrames);
        const DrawnFrames drawn = measureFrames([&] {
            OpenGame::fling(OpenGame::Direction::Left, stop.swipeY);
            OpenGame::fling(OpenGame::Direction::Right, stop.swipeY);
        });
        const std::string name = stop.name;
        Bench::reportBelow(name + "_entry_seconds", entrySeconds, stop.entryLimit);
        Bench::reportAtLeast(name + "_frames_a_second", drawn.count / drawn.seconds, frameRate);
        Bench::reportBelow(name + "_longest_frame_seconds", drawn.longestSeconds, 0.05);
    }
}

// Opens all screens one after the other, as a player would. Unlike `visitAll`, this does not unload any
// files, so the game itself decides how long to keep them.
void walkThroughAll(const OpenGame& game) {
    constexpr int framesOnScreen = 30;
    const auto visit = [&](enum_LyaerStage screen) {
        game.open(screen);
        OpenGame::play(framesOnScreen);
    };
    for (const Stop& stop : tour) visit(stop.screen);
    visit(Stage::Hub);
}

}  // namespace

BENCH(TourOfAllScreens) {
    auto screen = Offscreen::create(1334, 750);
    if (!screen) return Bench::skip("this computer has no graphics");
    if (Places::server().empty()) return Bench::skip("the server program is missing");
    OpenGame game;
    if (!game.signIn()) return Bench::skip("the login failed");
    visitAll(game);
    for (int i = 0; i < 3; ++i) walkThroughAll(game);  // fills the caches
    const double megabytesBefore = usedMegabytes();
    Bench::reportBelow("tour_megabytes", megabytesBefore, 350);
    walkThroughAll(game);
    Bench::reportBelow("next_tour_megabytes_more", usedMegabytes() - megabytesBefore, 5);
}
