#include <malloc.h>

#include <algorithm>
#include <fstream>
#include <string>

#include "Bench.h"
#include "Frames.h"
#include "OpenGame.h"
#include "engine/base/Format.h"
#include "engine/render/Offscreen.h"
#include "host/Places.h"

namespace {

struct Stop {
    const char* name;
    enum_LyaerStage screen;
    float swipeHeight = 400;  // height at which a swipe scrolls without pressing anything
};
constexpr float heightOfTeamFlags = 45;
constexpr Stop tour[] = {
    {"hub", Stage::Hub},
    {"handbook", Stage::Handbook},
    {"profile", Stage::Profile},
    {"team", Stage::TeamFormation, heightOfTeamFlags},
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
    {"test_battle", Stage::TestBattle},
};

// The memory that the game uses now, without free memory that the allocator keeps for later.
double usedMegabytes() {
    malloc_trim(0);
    std::ifstream status("/proc/self/status");
    for (std::string line; std::getline(status, line);) {
        if (line.starts_with("VmRSS:")) return std::stod(line.substr(6)) / 1024;
    }
    return 0;
}

void scrollThereAndBack(float height) {
    constexpr int there = 0, back = 4;  // `fling` uses opposite directions in these rounds
    for (int round : {there, back}) OpenGame::fling(round, height);
}

void visitAll(const OpenGame& game) {
    const double goal = std::min(60.0, plainFramesPerSecond() / 2);
    for (const auto& [name, screen, swipeHeight] : tour) {
        unloadFiles();
        const double entrySeconds = Bench::fastest(1, [&] { game.open(screen); });
        OpenGame::play(60);  // waits for the end of the opening animation
        takeDrawnFrames();   // ignores the frames so far
        scrollThereAndBack(swipeHeight);
        const DrawnFrames drawn = takeDrawnFrames();
        Bench::report(format("%s_entry_seconds", name), entrySeconds,
                      screen == Stage::TestBattle ? 0.5 : 0.3);
        Bench::reportAtLeast(format("%s_frames_a_second", name), drawn.count / drawn.seconds, goal);
        Bench::report(format("%s_longest_frame_seconds", name), drawn.longestSeconds, 0.05);
    }
}

// Opens all screens one after the other, as a player would. Unlike `visitAll`, this does not unload any
// files, so the game itself decides how long to keep them.
void walkThroughAll(const OpenGame& game) {
    for (const Stop& stop : tour) {
        game.open(stop.screen);
        OpenGame::play(30);
    }
    game.open(Stage::Hub);
    OpenGame::play(30);
}

}  // namespace

BENCH(TourOfAllScreens) {
    auto screen = Offscreen::create(1334, 750);
    if (!screen || Places::server().empty()) return;
    OpenGame game;
    if (!game.signIn()) return;
    visitAll(game);
    for (int i = 0; i < 3; ++i) walkThroughAll(game);  // fills the caches
    const double megabytesBefore = usedMegabytes();
    Bench::report("tour_megabytes", megabytesBefore, 350);
    walkThroughAll(game);
    Bench::report("next_tour_megabytes_more", usedMegabytes() - megabytesBefore, 5);
}
