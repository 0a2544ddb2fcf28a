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
    enum_LyaerStage stage;
    float strokeHeight = 400;  // scrolls what can be scrolled, and opens nothing
};
constexpr float teamFlags = 45;
constexpr Stop tour[] = {
    {"hub", Stage::Hub},
    {"handbook", Stage::Handbook},
    {"profile", Stage::Profile},
    {"team", Stage::TeamFormation, teamFlags},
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

// What the game holds now, without the freed memory that the allocator keeps for later.
double megabytes() {
    malloc_trim(0);
    std::ifstream status("/proc/self/status");
    for (std::string line; std::getline(status, line);) {
        if (line.starts_with("VmRSS:")) return std::stod(line.substr(6)) / 1024;
    }
    return 0;
}

void useScreen(float strokeHeight) {
    takeDrawnFrames();
    for (int round : {0, 4}) OpenGame::fling(round, strokeHeight);
}

void visitAll(const OpenGame& game) {
    const double enough = std::min(60.0, plainFrames() / 2);
    for (const auto& [name, stage, strokeHeight] : tour) {
        forgetFiles();
        const double entry = Bench::fastest(1, [&] { game.open(stage); });
        OpenGame::play(60);  // until it has come in
        useScreen(strokeHeight);
        const DrawnFrames use = takeDrawnFrames();
        Bench::report(format("%s_entry_seconds", name), entry, stage == Stage::TestBattle ? 0.5 : 0.3);
        Bench::reportAtLeast(format("%s_frames_a_second", name), use.count / use.seconds, enough);
        Bench::report(format("%s_longest_frame_seconds", name), use.longest, 0.05);
    }
}

// As a player walks: pictures stay as long as the game keeps them.
void walk(const OpenGame& game) {
    for (const Stop& stop : tour) {
        game.open(stop.stage);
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
    for (int i = 0; i < 3; ++i) walk(game);  // until the caches are full
    const double before = megabytes();
    Bench::report("tour_megabytes", before, 350);
    walk(game);
    Bench::report("next_tour_megabytes_more", megabytes() - before, 5);
}
