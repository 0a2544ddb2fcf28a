// The fixture for tests of single screens: an empty screen without a server, and functions to wait, find and
// tap.
#include "ScreenFixture.h"

#include <cmath>

#include "NetWork/NetworkManager.h"
#include "Pack.h"
#include "SceneManager.h"
#include "Tools/LocalMultiLanguage.h"
#include "Tools/MultiLanguageTools.h"
#include "Tools/Settings.h"
#include "engine/base/Faults.h"
#include "engine/base/Log.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Layouts.h"
#include "host/Finger.h"
#include "host/Headless.h"
#include "host/NodeTree.h"

namespace {

constexpr int framesPerSecond = 60;

}  // namespace

ScreenTest::ScreenTest() {
    setLogSink([](const std::string&) {});  // no log
    loadGame();
    openEmptyScreen();
}

void ScreenTest::loadGame() {
    openPack();
    Faults::clear();
    MultiLanguageTools::getInstance()->readFromFile();
    LocalMultiLanguage::getInstance()->readFromFile();
    Settings::current().gameServer = "http://127.0.0.1:1/";  // no server listens on this port
    Director::getInstance()->setRenderer(makeBlankRenderer());
}

void ScreenTest::openEmptyScreen() {
    SceneManager::getInctanse();  // runs a scene of its own when it is created
    scene = Scene::create();
    Director::getInstance()->replaceScene(scene);
    waitOneFrame();  // the scene is replaced in the next frame
    auto* layer = make<UIBaseLayer>();
    layer->addKeyboard();
    scene->addChild(layer);
    screen = layer;
    SceneManager::getInctanse()->m_curLayer = layer;
}

// Deleting the screen can cause faults, too, so they are reported afterwards.
ScreenTest::~ScreenTest() {
    NetworkManager::getInstance()->forgetRequests();
    Headless::settle();
    scene = nullptr;
    Director::getInstance()->reset();
    Director::getInstance()->setRenderer(nullptr);
    for (const auto& fault : Faults::list())
        ADD_FAILURE() << fault.kind << " " << fault.name << ", " << fault.where;
    Layouts::forget();
    Spine::forget();
    Faults::clear();
    setLogSink(nullptr);
}

void ScreenTest::wait(double seconds) {
    constexpr double roundingError = 0.01;
    const double frames = std::ceil(seconds * framesPerSecond - roundingError);
    for (int frame = 0; frame < frames; ++frame) waitOneFrame();
}

void ScreenTest::waitOneFrame() {
    Director::getInstance()->step(1.f / framesPerSecond);
}

void ScreenTest::waitUntil(const std::function<bool()>& condition) {
    constexpr int mostFrames = 10 * framesPerSecond;
    for (int frame = 0; frame < mostFrames && !condition(); ++frame) waitOneFrame();
    ASSERT_TRUE(condition()) << "This is still false after ten seconds.";
}

void ScreenTest::awaitShown(const std::string& nameOrText) {
    SCOPED_TRACE(nameOrText);
    waitUntil([&] { return shown(nameOrText); });
}

void ScreenTest::awaitHidden(const std::string& nameOrText) {
    SCOPED_TRACE(nameOrText);
    waitUntil([&] { return !shown(nameOrText); });
}

void ScreenTest::waitForAnimation() {
    // The longest animation takes 0.4 seconds. For 0.6 seconds, the game may ignore a second tap at the same
    // place.
    constexpr double seconds = 0.7;
    wait(seconds);
}

Node* ScreenTest::shown(const std::string& nameOrText) const {
    return findShown(Director::getInstance()->getRunningScene(), nameOrText);
}

void ScreenTest::tap(const std::string& nameOrText) {
    Node* node = shown(nameOrText);
    ASSERT_TRUE(node) << nameOrText;
    tap(middleOf(node));
}

void ScreenTest::tap(Vec2 place) {
    Finger::flick({place, place});  // a tap, because the finger does not move
    waitOneFrame();
}

void ScreenTest::tapAndWait(const std::string& nameOrText) {
    tap(nameOrText);
    waitForAnimation();
}
