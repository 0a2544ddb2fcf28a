// The whole game for benchmarks: it draws every frame, and the benchmark taps and scrolls like a player.
#include "OpenGame.h"

#include <chrono>
#include <stdexcept>
#include <thread>

#include "Frames.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Tools/SaveLoadData.h"
#include "engine/base/Log.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Touch.h"
#include "host/Beat.h"
#include "host/Finger.h"
#include "host/NewPlayer.h"

namespace {

// Draws the next frame if it is due. Called again and again, this runs the game in real time.
void drawDueFrame(Beat& beat) {
    const int sixtieths = beat.take();  // of a second since the last frame; 0 if the next one is not due
    if (sixtieths > 0) {
        drawFrame(static_cast<float>(sixtieths) / 60);
    } else {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}

}  // namespace

OpenGame::OpenGame()
    : game(std::make_unique<Headless>(Session::Options{.isTest = true, .seed = 1}, makeGlesRenderer())) {
    setLogSink([](const std::string&) {});  // the output must contain nothing but results
    game->reachLogin([beat = Beat()]() mutable { drawDueFrame(beat); });
}

OpenGame::~OpenGame() {
    game = nullptr;
    setLogSink(nullptr);
}

bool OpenGame::signIn() {
    // A player with this level and a capital can open every screen.
    constexpr const char* experienced =
        R"({"name":"Tansy","lv":20,"capital_city":"0","cities":{"0":{"status":2}}})";
    const std::string problem = logInNewPlayer({guidesSeen(), experienced});
    // The login button logs in with this id.
    SaveLoadData::getInstance()->saveUIDData(CGameData::getInstance()->myMaster->uid);
    return problem.empty();
}

void OpenGame::open(enum_LyaerStage screen) const {
    scenes->RunScece(screen);
    drawFrame();
}

void OpenGame::waitFor(enum_LyaerStage screen) const {
    Beat beat;
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(30);
    while (scenes->m_curStage != screen) {
        if (std::chrono::steady_clock::now() > end) {
            throw std::runtime_error("Screen " + std::to_string(screen) + " does not open.");
        }
        drawDueFrame(beat);
    }
}

void OpenGame::play(int frames) {
    for (int frame = 0; frame < frames; ++frame) drawFrame();
}

void OpenGame::tap(const char* name) {
    Node* node = find(Director::getInstance()->getRunningScene(), name);
    if (!node) throw std::runtime_error(std::string("There is no button ") + name);
    const Vec2 position = middleOf(node);
    Input::touch(0, TouchPhase::Began, position);
    drawFrame();
    Input::touch(0, TouchPhase::Ended, position);  // the caller draws the frame that shows the effect
}

void OpenGame::fling(Direction direction, float y) {
    constexpr float centre = 667, length = 500;
    const float distance = direction == Direction::Left ? -length : length;
    const float start = centre - distance / 2;
    Input::touch(0, TouchPhase::Began, {start, y});
    for (int i = 1; i <= swipeFrames; ++i) {
        Input::touch(0, TouchPhase::Moved, {start + distance * static_cast<float>(i) / swipeFrames, y});
        drawFrame();
    }
    Input::touch(0, TouchPhase::Ended, {start + distance, y});
    play(scrollingFrames);
}
