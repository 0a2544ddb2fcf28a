#include "OpenGame.h"

#include <chrono>
#include <thread>

#include "Frames.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Tools/SaveLoadData.h"
#include "engine/base/Log.h"
#include "engine/io/Files.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Touch.h"
#include "host/Beat.h"
#include "host/Finger.h"
#include "host/NewPlayer.h"

namespace {

// In real time, as a window draws it.
void drawInTime(Beat& beat) {
    if (const int sixtieths = beat.take()) {
        drawFrame(static_cast<float>(sixtieths) / 60);
    } else {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}

}  // namespace

OpenGame::OpenGame()
    : writable(Files::getWritablePath()),
      roots(Files::getResourceRoots()),
      paths(Files::getSearchPaths()),
      game(std::make_unique<Headless>(Session::Options{.isTest = true, .seed = 1}, makeGlesRenderer())) {
    setLogSink([](const std::string&) {});
    game->reachLogin([beat = Beat()]() mutable { drawInTime(beat); });
}

OpenGame::~OpenGame() {
    game = nullptr;
    setLogSink(nullptr);
    Files::setWritablePath(writable);
    Files::setResourceRoots(roots);
    Files::setSearchPaths(paths);
}

bool OpenGame::signIn() {
    const bool isIn =
        logInNewPlayer(
            {guidesSeen(), R"({"name":"Tansy","lv":20,"capital_city":"0","cities":{"0":{"status":2}}})"})
            .empty();
    SaveLoadData::getInstance()->saveUIDData(CGameData::getInstance()->myMaster->uid);
    return isIn;
}

void OpenGame::open(enum_LyaerStage stage) const {
    scenes->RunScece(stage);
    drawFrame();
}

void OpenGame::until(int stage) const {
    Beat beat;
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(30);
    while (scenes->m_curStage != stage && std::chrono::steady_clock::now() < end) drawInTime(beat);
}

void OpenGame::play(int frames) {
    for (int frame = 0; frame < frames; ++frame) drawFrame();
}

void OpenGame::tap(const char* name) {
    Node* node = find(Director::getInstance()->getRunningScene(), name);
    if (!node) return;
    const Vec2 place = middleOf(node);
    Input::touch(0, TouchPhase::Began, place);
    drawFrame();
    Input::touch(0, TouchPhase::Ended, place);
}

void OpenGame::fling(int round, float height) {
    const float way = round % 8 < 4 ? -500.f : 500.f;
    Input::touch(0, TouchPhase::Began, {667 - way / 2, height});
    for (int i = 1; i <= 4; ++i) {
        Input::touch(0, TouchPhase::Moved, {667 - way / 2 + way * static_cast<float>(i) / 4, height});
        drawFrame();
    }
    Input::touch(0, TouchPhase::Ended, {667 + way / 2, height});
    play(55);
}
