// Measures how fast the game opens, draws and simulates a battle.
#include <fstream>
#include <stdexcept>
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
#include "SavedFiles.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"
#include "engine/base/Random.h"
#include "engine/render/Offscreen.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "host/Places.h"

namespace {

// With an unknown type, the game does not report the result of a battle to the server.
constexpr int unknownFightType = -1;

// The test battle, with four cards on each side. The computer plays for both.
class TestBattle {
public:
    explicit TestBattle(std::unique_ptr<Renderer> renderer) {
        setLogSink([](const std::string&) {});  // the output must contain nothing but results
        Files::setResourceRoots({Places::pack() + "/packaged", Places::pack() + "/unpacked"});
        application.loadResources();
        Director::getInstance()->setRenderer(std::move(renderer));
    }
    ~TestBattle() {
        Director::getInstance()->reset();
        Director::getInstance()->setRenderer(nullptr);
        CGameData::forget();
        setLogSink(nullptr);
    }

    // Opens the battle and draws its first frame.
    void enter() {
        Random::seed(1);  // so that all runs are equally long
        auto* game = CGameData::getInstance();
        // `create` builds a test battle with the rules of a conquest. Afterwards, the battle must end like a
        // real one, but without a report to the server.
        game->isTestFight = true;
        game->initTestData();
        game->fightType = FightType::Conquest;
        battle = PlayLayer::create();
        game->isTestFight = false;
        game->fightType = unknownFightType;
        Scene* scene = Scene::createWithPhysics({0, -2000});
        scene->addChild(battle);
        show(scene);
    }
    void leave() { show(Scene::create()); }

    // Runs the battle until the player can make the first move and all animations have ended.
    void waitForFirstMove() {
        constexpr int longestAnimation = 90, longestIntroduction = 3600;  // frames
        const auto canMove = [&] {
            return battle->gameStage == BattleStage::OwnAction && battle->isBoardSettled;
        };
        for (int frame = 0; !canMove(); ++frame) {
            if (frame > longestIntroduction) throw std::runtime_error("The battle does not start.");
            drawFrame();
        }
        for (int frame = 0; frame < longestAnimation; ++frame) drawFrame();
    }
    // Gives all cards enough energy to cast their skills.
    void chargeCards() {
        for (Army* army : {battle->ownArmy, battle->enemyMaster->army}) {
            for (CardSprite* card : army->cards) card->mp = card->f_maxmp;
            army->updateALLCardUI();
        }
    }
    // Returns the number of frames. It is lower than `frames` if the battle has ended.
    int play(int frames) {
        for (int frame = 0; frame < frames; ++frame) {
            if (!battle || !battle->isFightActive) return frame;
            if (battle->maySwap()) post("cmd_ailogic");  // lets the computer move for the player
            drawFrame();
        }
        return frames;
    }

private:
    static void show(Scene* scene) {
        Director::getInstance()->replaceScene(scene);
        drawFrame();
    }

    const SavedFiles savedFiles;
    GameApplication application;
    WeakPtr<PlayLayer> battle;
};

// The most memory that this program has used so far.
double peakMegabytes() {
    std::ifstream status("/proc/self/status");
    for (std::string line; std::getline(status, line);) {
        if (line.starts_with("VmHWM:")) return std::stod(line.substr(6)) / 1024;
    }
    throw std::runtime_error("The system does not report the used memory.");
}

}  // namespace

BENCH(BattleIsDrawn) {
    auto screen = Offscreen::create(1334, 750);  // the renderer draws on it
    if (!screen) return Bench::skip("this computer has no graphics");
    TestBattle battle(makeGlesRenderer());
    const double entry = Bench::fastest(5, unloadFiles, [&] { battle.enter(); });
    Bench::reportBelow("battle_entry_seconds", entry, 0.5);
    battle.waitForFirstMove();
    Bench::reportBelow("battle_draw_calls_at_rest", Director::getInstance()->getRenderer()->drawCalls(), 40);

    int frames = 0;
    const auto restart = [&] {
        battle.leave();
        battle.enter();
        battle.waitForFirstMove();  // without this, almost half of the measured frames show the introduction
        battle.chargeCards();
    };
    const auto playEightSeconds = [&] { frames = battle.play(8 * 60); };
    const double seconds = Bench::fastest(3, restart, playEightSeconds);
    Bench::reportAtLeast("battle_frames_a_second", frames / seconds, measureFrameRateGoal());
    Bench::reportBelow("battle_megabytes", peakMegabytes(), 300);  // includes earlier benchmarks
}

BENCH(BattleWithoutWindow) {
    constexpr int longestBattle = 60 * 60 * 60;  // the frames of an hour
    TestBattle battle(makeBlankRenderer());
    int frames = 0;
    const double seconds = Bench::fastest(3, [&] {
        battle.leave();
        battle.enter();
        frames = battle.play(longestBattle);
    });
    const double gameSeconds = frames / 60.0;
    Bench::reportAtLeast("battle_speed_times_real_time", gameSeconds / seconds, 300);
}
