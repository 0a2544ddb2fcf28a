// Starts the game without a window, for tests and tools, and brings it to the login screen.
#include "host/Headless.h"

#include <chrono>
#include <fstream>
#include <thread>
#include <utility>

#include "Numbers.h"
#include "SceneManager.h"
#include "Updater/FileTools.h"
#include "Updater/InstalledResources.h"
#include "engine/base/Errand.h"
#include "engine/io/Files.h"
#include "engine/net/Http.h"
#include "engine/scene/Director.h"
#include "engine/scene/View.h"
#include "host/Places.h"

namespace {

constexpr auto longestStart = std::chrono::minutes(4);  // long enough for very busy machines

// Fills in missing options. Creates a temporary folder if no data folder is given.
Session::Options withDefaults(Session::Options options, std::optional<TemporaryFolder>& folder) {
    if (options.data.empty()) options.data = folder.emplace().path;
    if (options.roots.empty()) options.roots = {Places::pack() + "/packaged", Places::pack() + "/unpacked"};
    return options;
}

// Makes the game believe that it has already unpacked its resources.
void skipUnpacking() {
    InstalledResources::skipUnpacking(FileTools::shareInstance()->m_edition);
    // The game looks for this file only in the folder that it can write to.
    const std::string name = "languages.xml", unpackedFile = engine::Files::getWritablePath() + name;
    if (engine::Files::exists(unpackedFile)) return;
    std::ofstream(unpackedFile) << engine::Files::read(name);
    engine::Files::refresh();  // otherwise, the game would not find the new file
}

}  // namespace

Headless::Headless(Session::Options options, std::unique_ptr<engine::Renderer> renderer)
    : session(withDefaults(std::move(options), folder)) {  // `folder` is declared first, so it already exists
    engine::View::create("Pelmix");
    engine::View::setFrameSize(engine::Director::getInstance()->getVisibleSize());
    engine::Director::getInstance()->setRenderer(renderer ? std::move(renderer)
                                                          : engine::makeBlankRenderer());
}

Headless::~Headless() {
    session.end();
    engine::Director::getInstance()->setRenderer(nullptr);
}

bool Headless::reachLogin(const std::function<void()>& runFrame) {
    if (!launch()) return false;
    skipUnpacking();  // the game has opened its first screen, but starts to unpack only in the next frame
    const auto end = std::chrono::steady_clock::now() + longestStart;
    while (SceneManager::getInctanse()->m_curStage != Stage::Login) {
        if (std::chrono::steady_clock::now() > end) return false;
        runFrame();
    }
    return true;
}

// This always ends, because requests have a timeout.
void Headless::settle() {
    while (engine::Http::waiting() > 0 || engine::Errand::underWay() > 0) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        engine::Director::getInstance()->step(0);  // delivers replies without moving the clock
    }
}
