// The interface between the programs in this folder and the game: server addresses, pausing and leaving.
#include "host/Game.h"

#include <algorithm>
#include <array>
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

namespace {

// The parts of a URL such as "ws://host:9081/path". They contain their separators, so that joining them
// yields the URL again: "ws://", "host", ":9081" and "/path". A missing part is empty.
enum Part { Scheme, Host, Port, Path, partCount };
using Address = std::array<std::string, partCount>;

Address split(const std::string& address) {
    const std::string separator = "://";
    const size_t schemeEnd = address.find(separator);
    const size_t hostStart = schemeEnd == std::string::npos ? 0 : schemeEnd + separator.size();
    const size_t pathStart = std::min(address.find('/', hostStart), address.size());
    const size_t lastColon = address.rfind(':', pathStart);
    const bool hasColon = lastColon != std::string::npos && lastColon >= hostStart;
    const bool isInBrackets = hasColon && address.find(']', lastColon) < pathStart;  // of an IPv6 address
    const size_t portStart = hasColon && !isInBrackets ? lastColon : pathStart;
    return {address.substr(0, hostStart), address.substr(hostStart, portStart - hostStart),
            address.substr(portStart, pathStart - portStart), address.substr(pathStart)};
}

// Fills in missing parts with their defaults. An address with a scheme is already complete.
Address completed(const std::string& text, const Address& defaults) {
    Address address = split(text);
    if (!address[Scheme].empty()) return address;
    for (Part part : {Scheme, Port, Path}) {
        if (address[part].empty()) address[part] = defaults[part];
    }
    return address;
}

std::string joined(const Address& address) {
    return address[Scheme] + address[Host] + address[Port] + address[Path];
}

}  // namespace

std::unique_ptr<engine::Application> Game::make() {
    // On its first use, GameMath seeds the random numbers from the clock. This must happen before the caller
    // sets its own seed.
    GameMath::getInstance();
    return std::make_unique<GameApplication>();
}

// `sockets` is an address, a port on the host of the game server, or empty for the default port on that host.
void Game::useServers(const std::string& http, const std::string& sockets) {
    Settings& settings = Settings::current();
    const Address gameServer = completed(http, split(settings.gameServer));
    settings.gameServer = joined(gameServer);
    if (!settings.gameServer.ends_with('/')) settings.gameServer += '/';

    const Address defaultSockets = split(settings.socketServer);
    const bool isPort = !sockets.empty() && sockets.find_first_not_of("0123456789") == std::string::npos;
    if (!sockets.empty() && !isPort) {
        settings.socketServer = joined(completed(sockets, defaultSockets));
        return;
    }
    Address onSameHost = defaultSockets;
    onSameHost[Host] = gameServer[Host];
    if (gameServer[Scheme] == "https://") onSameHost[Scheme] = "wss://";
    if (isPort) onSameHost[Port] = ":" + sockets;
    settings.socketServer = joined(onSameHost);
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

// Waits for the last requests, because a screen may save the player's changes when it closes.
void Game::leaveScreen() {
    using Clock = std::chrono::steady_clock;
    constexpr auto longestWait = std::chrono::seconds(2);
    auto* director = engine::Director::getInstance();
    director->startAnimation();  // the window may have been closed while the game was paused
    director->replaceScene(engine::Scene::create());  // an empty scene
    const Clock::time_point end = Clock::now() + longestWait;
    do {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        director->step(0);
    } while (engine::Http::waiting() > 0 && Clock::now() < end);
}

void Game::forgetPlayer() {
    SceneManager::ReleaseSceneManager();  // together with the current guide
    engine::AutoreleasePool::drain();
    CGameData::forget();
}
