// The game server's program: reads the options, creates all parts of the server and runs it until a signal
// arrives.
#include <getopt.h>
#include <unistd.h>

#include <algorithm>
#include <charconv>
#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <iostream>
#include <limits>
#include <optional>
#include <stdexcept>

#include "duels/Duels.h"
#include "store/AddressFile.h"
#include "store/Log.h"
#include "wire/Chat.h"
#include "wire/HowToJoin.h"
#include "wire/Server.h"

namespace {

struct Options {
    Server::Settings server;
    Service::Settings service;
    std::filesystem::path tables, data, files;
};

std::filesystem::path programFolder() {
    return std::filesystem::read_symlink("/proc/self/exe").parent_path();
}

// The folder for the players has no fixed default (see `defaultData`).
Options defaults() {
    Options options;
    options.tables = programFolder() / "pack" / "tables";
    options.files = programFolder() / "pack" / "packages";
    return options;
}

// Returns the folder in which the game's own server stores the user's progress, or "" if the user has no home
// folder.
std::filesystem::path userFolder() {
    const auto variable = [](const char* name) -> std::filesystem::path {
        const char* const value = std::getenv(name);
        return value ? value : "";
    };
    const std::filesystem::path data = variable("XDG_DATA_HOME"), home = variable("HOME");
    if (!data.empty()) return data / "pelmix" / "server";
    std::error_code ignored;
    const bool hasHome = std::filesystem::is_directory(home, ignored);
    return hasHome ? home / ".local" / "share" / "pelmix" / "server" : "";
}

// Earlier versions stored the players next to the program. If there are any, the server continues to use
// them.
std::filesystem::path defaultData(bool isTest) {
    const std::filesystem::path besideProgram = programFolder() / "server-data", user = userFolder();
    const bool hasOldPlayers = access((besideProgram / "players.db").c_str(), W_OK) == 0;
    return isTest || hasOldPlayers || user.empty() ? besideProgram : user;
}

// Behind a proxy, all players have the same address, so the host has to remove the limit per address.
bool isBehindProxy(const Options& options) {
    return options.server.connectionsEach == 0;
}

// Returns who can reach the server, directly or through a proxy.
Service::Audience audienceOf(const Options& options) {
    const bool isReachable = !acceptsOnlyThisMachine(options.server.host) || isBehindProxy(options);
    if (isReachable) return Service::Audience::everybody;
    const bool isOwnServerOfGame = options.server.parent > 0 && !options.service.isTest;
    return isOwnServerOfGame ? Service::Audience::oneGame : Service::Audience::thisMachine;
}

struct InvalidOptions : std::runtime_error {
    using std::runtime_error::runtime_error;
};

std::int64_t numberIn(std::string_view text) {
    std::int64_t number = 0;
    const char* end = text.data() + text.size();
    const auto result = std::from_chars(text.data(), end, number);
    if (result.ec != std::errc() || result.ptr != end)
        throw InvalidOptions("\"" + std::string(text) + "\" is not a number.");
    return number;
}

int countIn(std::string_view text) {
    return static_cast<int>(std::clamp<std::int64_t>(numberIn(text), 0, std::numeric_limits<int>::max()));
}

enum Argument { hasNone = no_argument, hasValue = required_argument };

struct KnownOption {
    const char* name;
    Argument argument;
    void (*apply)(Options& to, const char* text);
};

// server/README.md describes the options.
constexpr KnownOption knownOptions[] = {
    {"host", hasValue, [](auto& to, auto text) { to.server.host = text; }},
    {"port", hasValue, [](auto& to, auto text) { to.server.httpPort = countIn(text); }},
    {"http", hasValue, [](auto& to, auto text) { to.server.httpPort = countIn(text); }},  // the old name
    {"chat-port", hasValue, [](auto& to, auto text) { to.server.socketPort = countIn(text); }},
    {"ws", hasValue, [](auto& to, auto text) { to.server.socketPort = countIn(text); }},  // the old name
    {"data", hasValue, [](auto& to, auto text) { to.data = text; }},
    {"tables", hasValue, [](auto& to, auto text) { to.tables = text; }},
    {"files", hasValue, [](auto& to, auto text) { to.files = text; }},
    {"connections-each", hasValue, [](auto& to, auto text) { to.server.connectionsEach = countIn(text); }},
    {"guests-each", hasValue, [](auto& to, auto text) { to.server.guestsEach = countIn(text); }},
    {"oldest-app", hasValue, [](auto& to, auto text) { to.service.oldestApp = text; }},
    {"new-app", hasValue, [](auto& to, auto text) { to.service.newAppAt = text; }},
    {"salt", hasValue, [](auto& to, auto text) { to.service.salt = text; }},
    {"no-test-payment", hasNone, [](auto& to, auto) { to.service.acceptsTestPayment = false; }},
    {"with-parent", hasValue, [](auto& to, auto text) { to.server.parent = countIn(text); }},
    {"test", hasNone, [](auto& to, auto) { to.service.isTest = true; }},
    {"speed", hasValue,
     [](auto& to, auto text) { to.server.speed = to.service.speed = std::max(1, countIn(text)); }},
    {"now", hasValue, [](auto& to, auto text) { to.service.now = numberIn(text); }},
};

// Throws `InvalidOptions` if an option is unknown or invalid, or if the options contradict each other.
Options readOptions(int count, char** words) {
    Options options = defaults();
    std::vector<option> forGetopt;
    // Each option needs a different value, or `getopt_long` would accept ambiguous abbreviations.
    for (const KnownOption& known : knownOptions)
        forGetopt.push_back({known.name, known.argument, nullptr, static_cast<int>(forGetopt.size())});
    forGetopt.push_back({});
    const auto readNext = [&] { return getopt_long(count, words, "", forGetopt.data(), nullptr); };
    int row = readNext();  // in `knownOptions`; '?' for an invalid option, -1 after the last one
    for (; row != '?' && row != -1; row = readNext()) knownOptions[row].apply(options, optarg);
    const bool areAllRead = row == -1 && optind == count;
    if (!areAllRead) throw InvalidOptions("Invalid options.");
    const bool changesTime = options.service.speed != 1 || options.service.now != 0;
    if (changesTime && !options.service.isTest) throw InvalidOptions("--speed and --now need --test.");
    const bool areAppOptionsPaired = options.service.oldestApp.empty() == options.service.newAppAt.empty();
    if (!areAppOptionsPaired) throw InvalidOptions("--oldest-app and --new-app need each other.");
    options.server.host = addressOf(options.server.host);
    options.service.audience = audienceOf(options);
    if (options.data.empty()) options.data = defaultData(options.service.isTest);
    return options;
}

Server* running = nullptr;  // for the signal handler

void endOnSignal(int) {
    if (running) running->stop();
}

// Locks the folder, so that the game joins this server instead of starting its own. Does nothing if the game
// could not reach this server, or if another program has started it for itself.
std::optional<AddressFile> lockFolder(const Options& options) {
    const std::string& host = options.server.host;
    const bool listensOnLocalhost = host == "127.0.0.1" || host == "0.0.0.0" || host == "::";
    if (!listensOnLocalhost || options.server.parent > 0) return std::nullopt;
    return std::optional<AddressFile>(std::in_place, options.data);
}

void serve(const Options& options) {
    std::optional<AddressFile> addressFile = lockFolder(options);
    Store store(options.data);
    // If the server has had players before, this message means that it was started with the wrong folder.
    if (!store.hasPlayers() && !options.service.isTest)
        writeLog("There are no players in " + options.data.string() + " yet.");
    const Packages packages(options.files, options.data / "packages");
    Service service(options.service, Tables(options.tables), store, packages);
    Chat chat(service);
    Duels duels(service);
    Server server(options.server, service, packages);
    server.addChannel("/chat/", chat);
    server.addChannel(Duels::ladderPath, duels);
    server.addChannel(Duels::arenaPath, duels);
    running = &server;
    std::signal(SIGTERM, endOnSignal);
    // Ignores Ctrl-C if another program, such as the game, has started the server. That program also receives
    // Ctrl-C, and ends the server after saving the player's progress.
    std::signal(SIGINT, options.server.parent > 0 ? SIG_IGN : endOnSignal);
    if (addressFile) {
        addressFile->write("127.0.0.1:" + std::to_string(server.httpPort()) + "," +
                           std::to_string(server.socketPort()));
    }
    // The program that has started the server reads the ports from this line.
    std::cout << Json::object({{"http", server.httpPort()}, {"ws", server.socketPort()}}).write()
              << std::endl;
    const bool isStartedByHost = options.server.parent == 0 && !options.service.isTest;
    if (isStartedByHost && !isBehindProxy(options)) {
        writeLog(
            howToJoin(options.server.host, server.httpPort(), server.socketPort(), OwnAddresses::find()));
    }
    server.run();
    running = nullptr;
    if (addressFile) addressFile->clear();  // no game should join while the database is being closed
}

}  // namespace

int main(int count, char** words) {
    try {
        serve(readOptions(count, words));
    } catch (const InvalidOptions& error) {
        std::cerr << error.what() << " server/README.md lists all options.\n"
                  << "To play with friends: build/pelmix-server --host 0.0.0.0" << std::endl;
        return 2;
    } catch (const std::exception& error) {
        writeLog(error.what());
        return 1;
    }
    return 0;
}
