#include "host/Game.h"

#include "CoreFight/Cards/GameMath.h"
#include "GameApplication.h"
#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "Tools/Settings.h"
#include "engine/scene/Touch.h"

std::unique_ptr<engine::Application> Game::make() {
    GameMath::getInstance();  // seeds itself by the clock at its first use: a host's own seed comes after it
    return std::make_unique<GameApplication>();
}

void Game::useServers(const std::string& http, const std::string& sockets) {
    Settings::current().gameServer = http;
    if (!sockets.empty()) Settings::current().socketServer = sockets;
}

void Game::sleep() {
    engine::Input::cancelTouches();
    engine::Application::getInstance()->applicationDidEnterBackground();
}

void Game::wake() {
    engine::Application::getInstance()->applicationWillEnterForeground();
}

void Game::forgetPlayer() {
    SceneManager::ReleaseSceneManager();  // with the guide that led him
    engine::AutoreleasePool::drain();
    CGameData::forget();
}
