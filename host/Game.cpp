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

enum Part { Scheme, Host, Port, Path, parts };  // "ws://", "host", ":9081", "/path"
using Address = std::array<std::string, parts>;

Address partsOf(const std::string& address) {
    const size_t scheme = address.find("://"), host = scheme == std::string::npos ? 0 : scheme + 3;
    const size_t path = std::min(address.find('/', host), address.size());
    size_t port = address.rfind(':', path);
    const bool isPort = port != std::string::npos && port >= host && address.find(']', port) > path;
    if (!isPort) port = path;
    return {address.substr(0, host), address.substr(host, port - host), address.substr(port, path - port),
            address.substr(path)};
}

// What was left out is as usual; an address with a scheme leaves nothing out.
Address completed(const std::string& given, const Address& usual) {
    Address address = partsOf(given);
    if (!address[Scheme].empty()) return address;
    for (Part part : {Scheme, Port, Path}) {
        if (address[part].empty()) address[part] = usual[part];
    }
    return address;
}

std::string joined(const Address& address) {
    return address[Scheme] + address[Host] + address[Port] + address[Path];
}

}  // namespace

std::unique_ptr<engine::Application> Game::make() {
    GameMath::getInstance();  // seeds itself by the clock at its first use: a host's own seed comes after it
    return std::make_unique<GameApplication>();
}

void Game::useServers(const std::string& http, const std::string& sockets) {
    Settings& settings = Settings::current();
    const Address usual = partsOf(settings.gameServer), usualSockets = partsOf(settings.socketServer);
    const Address wanted = completed(http, usual);
    Address beside = usualSockets;
    beside[Host] = wanted[Host];
    if (wanted[Scheme] == "https://") beside[Scheme] = "wss://";
    const bool isPort = !sockets.empty() && sockets.find_first_not_of("0123456789") == std::string::npos;
    if (isPort) beside[Port] = ":" + sockets;
    settings.gameServer = joined(wanted);
    if (!settings.gameServer.ends_with('/')) settings.gameServer += '/';
    settings.socketServer = joined(sockets.empty() || isPort ? beside : completed(sockets, usualSockets));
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
    constexpr auto longest = std::chrono::seconds(2);
    auto* director = engine::Director::getInstance();
    director->startAnimation();
    director->replaceScene(engine::Scene::create());
    const Clock::time_point end = Clock::now() + longest;
    do {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        director->step(0);
    } while (engine::Http::waiting() > 0 && Clock::now() < end);
}

void Game::forgetPlayer() {
    SceneManager::ReleaseSceneManager();  // with the guide that led him
    engine::AutoreleasePool::drain();
    CGameData::forget();
}
