// Starts the game together with its own server, or with a given one, and cleans up at the end.
#include "host/Session.h"

#include <SDL.h>

#include <filesystem>

#include "NetWork/WaittingLayer.h"
#include "UI/Arena/pvpWaitLayer.h"
#include "engine/audio/Audio.h"
#include "engine/base/Log.h"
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

// `addresses` is "HTTP" or "HTTP,SOCKETS", as described at `Game::useServers`.
void useServer(std::string addresses) {
    // The server prints these addresses in a sentence, so players may copy its full stop, too.
    if (addresses.ends_with('.')) addresses.pop_back();
    const size_t comma = addresses.find(',');
    const std::string http = addresses.substr(0, comma);
    Game::useServers(http, comma == std::string::npos ? "" : addresses.substr(comma + 1));
}

// If the user has started a server with this folder, connects the game to it. Otherwise, returns false.
bool joinServer(const std::string& folder) {
    const std::string addresses = GameServer::findRunning(folder);
    if (addresses.empty()) return false;
    engine::log("Joining the running server at %s", addresses.c_str());
    useServer(addresses);
    return true;
}

// Makes the game write to this folder. If the folder cannot be created, the game does not write any files.
bool useFolder(const std::string& path) {
    std::error_code problem;
    std::filesystem::create_directories(path, problem);
    const bool exists = std::filesystem::is_directory(path, problem);
    engine::KeyValueStore::getInstance()->close();  // its file may be in the previous folder
    engine::Files::setWritablePath(exists ? std::filesystem::canonical(path, problem).string() : "");
    return exists;
}

}  // namespace

Session::Session(const Options& options) {
    engine::Files::setResourceRoots(options.roots);
    chooseServer(options);
    usePayment(options.payment);
    if (!engine::Application::getInstance()) game = Game::make();  // on a phone, `appInitEntry` has made it
    if (options.seed) engine::Random::seed(*options.seed);  // after `make`, which seeds it from the clock
    engine::Application::getInstance()->initGLContextAttrs();
}

void Session::chooseServer(const Options& options) {
    if (!options.server.empty()) {
        useFolder(options.data);
        useServer(options.server);
        return;
    }
    if (startServer(options)) return;
    const bool isServerInstalled = !Places::server().empty();
    if (isServerInstalled) startServerLater(options);  // otherwise, the game uses the server in its settings
}

// Chooses the folder for the game's files and connects the game to a server in it. Starts this server unless
// the user has already done so.
bool Session::startServer(const Options& options) {
    // `data` is empty if the user's folder could not be created when the program started. Try again, because
    // the disk may have free space by now.
    if (useFolder(options.data.empty() ? userFolder() : options.data)) {
        const std::string data = engine::Files::getWritablePath() + "server";
        const bool mayJoin = !options.isTest;  // tests need a server that they control
        if (mayJoin && joinServer(data)) return true;
        server = GameServer::start({.data = data, .isTest = options.isTest, .speed = options.speed});
    }
    if (!server) return false;
    pvpWaitLayer::isAlone = true;  // nobody else plays on this server, so do not wait for an opponent
    useServer(server->getAddresses());
    return true;
}

// Called if the server could not start, for example because the disk is full. The game opens anyway and tries
// to start the server again when the first request fails. Until then, it uses port 0, where all requests
// fail, because the default ports might belong to someone else's server.
void Session::startServerLater(const Options& options) {
    useServer("127.0.0.1:0,0");
    // `launch` opens the first screen again. `end` removes this function, so it never runs after the session
    // has been deleted.
    WaittingLayer::startServer = [this, options] { return startServer(options) && launch(); };
}

bool Session::launch() {
    return engine::Application::getInstance()->applicationDidFinishLaunching();
}

std::string Session::userFolder() {
    std::unique_ptr<char, decltype(&SDL_free)> path(SDL_GetPrefPath("", "pelmix"), SDL_free);
    return path ? path.get() : "";
}

Session::~Session() {
    end();
}

// Can be called twice. The server keeps running until the session is deleted.
void Session::end() {
    WaittingLayer::startServer = nullptr;
    pvpWaitLayer::isAlone = false;
    engine::Director::getInstance()->reset();
    Game::forgetPlayer();
    game = nullptr;
    engine::Audio::useSilence();
    engine::KeyValueStore::getInstance()->close();
}
