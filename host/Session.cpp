#include "host/Session.h"

#include <SDL.h>

#include <filesystem>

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

namespace {

// The sockets' port or address may follow after a comma.
void useServer(const std::string& address) {
    const size_t comma = address.find(',');
    Game::useServers(address.substr(0, comma), comma == std::string::npos ? "" : address.substr(comma + 1));
}

}  // namespace

Session::Session(const Options& options) {
    std::error_code problem;
    std::filesystem::create_directories(options.data, problem);
    // Without a folder of its own the game writes nowhere.
    const bool hasFolder = std::filesystem::is_directory(options.data, problem);
    engine::Files::setWritablePath(hasFolder ? std::filesystem::canonical(options.data, problem).string()
                                             : "");
    engine::Files::setResourceRoots(options.roots);

    if (!options.server.empty()) {
        useServer(options.server);
    } else if (hasFolder && (server = GameServer::start(engine::Files::getWritablePath() + "server",
                                                        options.isTest, options.speed))) {
        useServer("127.0.0.1:" + std::to_string(server->httpPort) +
                  ",127.0.0.1:" + std::to_string(server->socketPort));
    }
    pvpWaitLayer::isAlone = server != nullptr;
    usePayment(options.payment);
    if (!engine::Application::getInstance()) game = Game::make();
    if (options.seed) engine::Random::seed(*options.seed);
    engine::Application::getInstance()->initGLContextAttrs();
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
    engine::Director::getInstance()->reset();
    Game::forgetPlayer();
    game = nullptr;
    engine::Audio::useSilence();
    engine::KeyValueStore::getInstance()->close();
}
