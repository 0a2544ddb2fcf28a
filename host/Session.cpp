#include "host/Session.h"

#include <SDL.h>

#include <filesystem>

#include "NetWork/WaittingLayer.h"
#include "UI/Arena/pvpWaitLayer.h"
#include "engine/audio/Audio.h"
#include "engine/base/Random.h"
#include "engine/io/Files.h"
#include "engine/io/KeyValueStore.h"
#include "engine/scene/Application.h"
#include "engine/scene/Director.h"
#include "host/Game.h"
#include "host/GameServer.h"
#include "host/Payment.h"
#include "host/Places.h"

namespace {

// The sockets' port or address may follow after a comma.
void useServer(const std::string& address) {
    const size_t comma = address.find(',');
    Game::useServers(address.substr(0, comma), comma == std::string::npos ? "" : address.substr(comma + 1));
}

// Without a folder of its own the game writes nowhere.
bool openFolder(const std::string& path) {
    std::error_code problem;
    std::filesystem::create_directories(path, problem);
    const bool isThere = std::filesystem::is_directory(path, problem);
    engine::KeyValueStore::getInstance()->close();  // it may have been opened where nothing could be written
    engine::Files::setWritablePath(isThere ? std::filesystem::canonical(path, problem).string() : "");
    return isThere;
}

}  // namespace

Session::Session(const Options& options) {
    engine::Files::setResourceRoots(options.roots);
    if (!options.server.empty()) {
        openFolder(options.data);
        useServer(options.server);
    } else if (!startServer(options) && !Places::server().empty()) {
        useServer("127.0.0.1:0");  // at the usual port somebody else may have his world
        WaittingLayer::startServer = [this, options] { return startServer(options) && launch(); };
    }
    usePayment(options.payment);
    if (!engine::Application::getInstance()) game = Game::make();
    if (options.seed) engine::Random::seed(*options.seed);
    engine::Application::getInstance()->initGLContextAttrs();
}

bool Session::startServer(const Options& options) {
    // A full disk may have had no room for the player's folder either.
    if (openFolder(options.data.empty() ? ownFolder() : options.data)) {
        server =
            GameServer::start(engine::Files::getWritablePath() + "server", options.isTest, options.speed);
    }
    if (!server) return false;
    pvpWaitLayer::isAlone = true;
    useServer("127.0.0.1:" + std::to_string(server->httpPort) +
              ",127.0.0.1:" + std::to_string(server->socketPort));
    return true;
}

bool Session::launch() {
    return engine::Application::getInstance()->applicationDidFinishLaunching();
}

std::string Session::ownFolder() {
    std::unique_ptr<char, decltype(&SDL_free)> path(SDL_GetPrefPath("", "pelmix"), SDL_free);
    return path ? path.get() : "";
}

Session::~Session() {
    end();
}

void Session::end() {
    WaittingLayer::startServer = nullptr;
    pvpWaitLayer::isAlone = false;
    engine::Director::getInstance()->reset();
    Game::forgetPlayer();
    game = nullptr;
    engine::Audio::useSilence();
    engine::KeyValueStore::getInstance()->close();
}
