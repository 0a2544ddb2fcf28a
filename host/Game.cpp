// The interface between the programs in this folder and the game: server addresses, pausing and leaving.
#include "host/Game.h"

#include <chrono>
#include <thread>

#include "CoreFight/Cards/GameMath.h"
#include "GameApplication.h"
#include "NetWork/HelperPVP.h"
#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "Tools/Settings.h"
#include "engine/net/Http.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Touch.h"
#include "host/ServerAddress.h"

namespace {

// Returns the address for chat and duels. `sockets` is an address, a port on the host of the game server, or
// empty. Missing parts are taken from `current`.
ServerAddress socketAddress(const std::string& sockets, const ServerAddress& gameServer,
                            const ServerAddress& current) {
    const bool isAddress = sockets.find_first_not_of("0123456789") != std::string::npos;
    if (isAddress) return ServerAddress::parse(sockets).completedFrom(current);
    return {.scheme = gameServer.scheme == "https://" ? "wss://" : "ws://",
            .host = gameServer.host,
            .port = sockets.empty() ? current.port : ":" + sockets,
            .path = current.path};
}

}  // namespace

std::unique_ptr<engine::Application> Game::make() {
    // On its first use, GameMath seeds the random numbers from the clock. This must happen before the caller
    // sets its own seed.
    GameMath::getInstance();
    return std::make_unique<GameApplication>();
}

void Game::useServers(const std::string& http, const std::string& sockets) {
    Settings& settings = Settings::current();
    const ServerAddress gameServer =
        ServerAddress::parse(http).completedFrom(ServerAddress::parse(settings.gameServer));
    settings.gameServer = gameServer.text();
    if (!settings.gameServer.ends_with('/')) settings.gameServer += '/';  // requests append their path
    const ServerAddress current = ServerAddress::parse(settings.socketServer);
    settings.socketServer = socketAddress(sockets, gameServer, current).text();
}

bool Game::isInDuel() {
    return HelperPVP::getInstance()->m_socket != nullptr;
}

void Game::sleep() {
    engine::Input::cancelTouches();
    engine::Application::getInstance()->applicationDidEnterBackground();
}

void Game::wake() {
    engine::Application::getInstance()->applicationWillEnterForeground();
}

void Game::leaveScreen() {
    using Clock = std::chrono::steady_clock;
    constexpr auto longestWait = std::chrono::seconds(2);
    auto* director = engine::Director::getInstance();
    director->startAnimation();  // the window may have been closed while the game was paused
    director->replaceScene(engine::Scene::create());
    const Clock::time_point end = Clock::now() + longestWait;
    do {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        director->step(0);
    } while (engine::Http::waiting() > 0 && Clock::now() < end);
}

void Game::forgetPlayer() {
    SceneManager::ReleaseSceneManager();  // also deletes the current guide
    engine::AutoreleasePool::drain();
    CGameData::forget();
}
