#include <algorithm>
#include <fstream>
#include <string>

#include "Bench.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/PlayLayer.h"
#include "Frames.h"
#include "GameApplication.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"
#include "engine/base/Random.h"
#include "engine/io/Files.h"
#include "engine/render/Offscreen.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "host/Places.h"

namespace {

constexpr int unreported = 6;  // a kind of battle whose end nobody is told

// The battle screen as players see it, with eight cards. The computer moves for both sides.
class Arena {
public:
    Arena() : roots(Files::getResourceRoots()), paths(Files::getSearchPaths()) {
        setLogSink([](const std::string&) {});
        Files::setResourceRoots({Places::pack() + "/packaged", Places::pack() + "/unpacked"});
        application.loadResources();
    }
    ~Arena() {
        Director::getInstance()->reset();
        Director::getInstance()->setRenderer(nullptr);
        CGameData::forget();
        Files::setSearchPaths(paths);
        Files::setResourceRoots(roots);
        setLogSink(nullptr);
    }

    // Until its first frame is drawn.
    void enter() {
        Random::seed(1);
        auto* game = CGameData::getInstance();
        game->isTestFight = true;
        game->initTestData();
        game->fightType = FightType::Conquest;
        battle = PlayLayer::create();
        game->isTestFight = false;
        game->fightType = unreported;
        Scene* scene = Scene::createWithPhysics({0, -2000});
        scene->addChild(battle);
        show(scene);
    }
    void leave() { show(Scene::create()); }

    // Until the player can make his first move, and everything has come to rest.
    void awaitPlayer() {
        while (battle->gameStage != BattleStage::OwnAction || !battle->isBoardSettled) step();
        for (int frame = 0; frame < 90; ++frame) step();
    }
    // Every card can cast.
    void charge() {
        for (Army* army : {battle->ownArmy, battle->enemyMaster->army}) {
            for (CardSprite* card : army->cards) card->mp = card->f_maxmp;
            army->updateALLCardUI();
        }
    }
    // Gives the frames that were played: fewer when the battle is over.
    int play(int frames) {
        for (int frame = 0; frame < frames; ++frame) {
            if (!battle || !battle->isFightActive) return frame;
            if (battle->maySwap()) post("cmd_ailogic");
            step();
        }
        return frames;
    }

    void show(Scene* scene) {
        Director::getInstance()->replaceScene(scene);
        step();
    }
    void step() { drawFrame(); }

private:
    std::vector<std::string> roots, paths;
    GameApplication application;
    WeakPtr<PlayLayer> battle;
};

// The most that this program has taken so far.
double megabytes() {
    std::ifstream status("/proc/self/status");
    for (std::string line; std::getline(status, line);) {
        if (line.starts_with("VmHWM:")) return std::stod(line.substr(6)) / 1024;
    }
    return 0;
}

}  // namespace

BENCH(BattleIsDrawn) {
    auto screen = Offscreen::create(1334, 750);
    if (!screen) return;
    Arena arena;
    Director::getInstance()->setRenderer(makeGlesRenderer());
    const double entry = Bench::fastest(5, [&] {
        forgetFiles();
        arena.enter();
    });
    Bench::report("battle_entry_seconds", entry, 0.5);
    arena.awaitPlayer();
    Bench::report("battle_draw_calls_at_rest", Director::getInstance()->getRenderer()->drawCalls(), 40);

    constexpr int frames = 480;
    const double seconds = Bench::fastest(3, [&] {
        arena.leave();
        arena.enter();
        arena.charge();
        arena.play(frames);
    });
    Bench::reportAtLeast("battle_frames_a_second", frames / seconds, std::min(60.0, plainFrames() / 2));
    Bench::report("battle_megabytes", megabytes(), 300);
}

BENCH(BattleWithoutWindow) {
    Arena arena;
    Director::getInstance()->setRenderer(makeBlankRenderer());
    int frames = 0;
    const double seconds = Bench::fastest(3, [&] {
        arena.leave();
        arena.enter();
        frames = arena.play(60 * 3600);
    });
    Bench::reportAtLeast("battle_per_real_time", frames / 60.0 / seconds, 300);
}
