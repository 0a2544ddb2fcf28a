// Starts the game, and pauses it while it is in the background. `SearchPaths.cpp` lists the folders in which
// the game looks for files.
#include "GameApplication.h"

#include "NetWork/NetworkManager.h"
#include "NetWork/RequestData.h"
#include "SceneManager.h"
#include "Tools/AudioManager.h"
#include "Tools/ParseEncryption.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Director.h"
#include "engine/scene/View.h"

GameApplication::~GameApplication() {
    ParseEncryption::getInstance()->Remove_Common_Plist();  // frees all pictures
}

// Sets the number of bits for red, green, blue, alpha, depth and stencil.
void GameApplication::initGLContextAttrs() {
    engine::View::setGLContextAttrs({8, 8, 8, 8, 24, 8});
}

bool GameApplication::applicationDidFinishLaunching() {
    auto* director = engine::Director::getInstance();
    if (!engine::View::exists()) {
        engine::View::create("Pelmix");
        engine::View::setFrameSize({480, 270});
    }
    engine::log("start_________________________1");  // the last number in the log shows where a start hangs
    director->setDisplayStats(false);
    engine::View::setDesignResolutionShowAll({1334, 750});
    director->setFrameInterval(1.f / 60);
    NetworkManager::getInstance()->retain();  // no scene owns it, and it is needed until the process ends
    forgetLastLaunch();
    engine::log("start_________________________2");
    loadResources();
    engine::log("start_________________________3");
    SceneManager::getInctanse()->RunScece(Stage::Start);
    engine::log("start_________________________4");
    return true;
}

// Resets the state that a login does not reset, because a phone may restart the game in the same process.
void GameApplication::forgetLastLaunch() {
    RequestData::getInstance()->isLoaded = false;
    RequestData::getInstance()->isLoginReply = false;
    NetworkManager::getInstance()->beginLaunch();
    AudioManager::getInstance()->beginLaunch();
}

void GameApplication::applicationDidEnterBackground() {
    engine::post("cmd_sleep");  // the team screen saves the team, because the phone may end the game
    engine::Director::getInstance()->stopAnimation();
    AudioManager::getInstance()->PauseAllAudio();
}

void GameApplication::applicationWillEnterForeground() {
    engine::Director::getInstance()->startAnimation();
    AudioManager::getInstance()->ResumeAllAudio();
}
