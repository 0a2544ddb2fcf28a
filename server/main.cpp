#include <getopt.h>

#include <csignal>
#include <filesystem>
#include <iostream>

#include "duels/Duels.h"
#include "store/Log.h"
#include "wire/Chat.h"
#include "wire/Server.h"

namespace {

struct Options {
    Server::Settings server;
    Service::Settings service;
    std::filesystem::path tables, data, files;
};

// By default, all folders are next to the program.
Options defaults() {
    const std::filesystem::path home = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    Options options;
    options.tables = home / "pack" / "tables";
    options.files = home / "pack" / "packages";
    options.data = home / "server-data";
    return options;
}

// Returns who can reach the server, directly or through a proxy.
Service::Audience audienceOf(const Options& options) {
    const std::string& host = options.server.host;
    const bool listensHere = host.starts_with("127.") || host == "::1" || host == "localhost" || host == "lo";
    const bool isBehindProxy = options.server.connectionsEach == 0;  // all players have the proxy's address
    if (!listensHere || isBehindProxy) return Service::Audience::everybody;
    const bool isOwnServerOfGame = options.server.parent > 0 && !options.service.isTest;
    return isOwnServerOfGame ? Service::Audience::oneGame : Service::Audience::thisMachine;
}

int countIn(const char* text) {
    return std::max(0, std::atoi(text));
}

struct Option {
    const char* name;
    int argument;  // `hasValue` or `hasNone`
    void (*apply)(Options& to, const char* text);
};
constexpr int hasValue = required_argument, hasNone = no_argument;

// server/README.md describes the options.
constexpr Option knownOptions[] = {
    {"host", hasValue, [](auto& to, auto text) { to.server.host = text; }},
    {"port", hasValue, [](auto& to, auto text) { to.server.httpPort = std::atoi(text); }},
    {"http", hasValue, [](auto& to, auto text) { to.server.httpPort = std::atoi(text); }},  // the old name
    {"chat-port", hasValue, [](auto& to, auto text) { to.server.socketPort = std::atoi(text); }},
    {"ws", hasValue, [](auto& to, auto text) { to.server.socketPort = std::atoi(text); }},  // the old name
    {"data", hasValue, [](auto& to, auto text) { to.data = text; }},
    {"tables", hasValue, [](auto& to, auto text) { to.tables = text; }},
    {"files", hasValue, [](auto& to, auto text) { to.files = text; }},
    {"connections-each", hasValue, [](auto& to, auto text) { to.server.connectionsEach = countIn(text); }},
    {"guests-each", hasValue, [](auto& to, auto text) { to.server.guestsEach = countIn(text); }},
    {"oldest-app", hasValue, [](auto& to, auto text) { to.service.oldestApp = text; }},
    {"new-app", hasValue, [](auto& to, auto text) { to.service.newAppAt = text; }},
    {"salt", hasValue, [](auto& to, auto text) { to.service.salt = text; }},
    {"no-test-payment", hasNone, [](auto& to, auto) { to.service.acceptsTestPayment = false; }},
    {"with-parent", hasValue, [](auto& to, auto text) { to.server.parent = std::atoi(text); }},
    {"test", hasNone, [](auto& to, auto) { to.service.isTest = true; }},
    {"speed", hasValue,
     [](auto& to, auto text) { to.server.speed = to.service.speed = std::max(1, std::atoi(text)); }},
    {"now", hasValue, [](auto& to, auto text) { to.service.now = std::atoll(text); }},
};

// Returns false if an option is invalid.
bool readOptions(int count, char** words, Options& options) {
    std::vector<option> names;
    for (const Option& known : knownOptions) names.push_back({known.name, known.argument, nullptr, 0});
    names.push_back({});
    int index = 0;  // of the option that was read last
    const auto readNext = [&] { return getopt_long(count, words, "", names.data(), &index); };
    int result = readNext();  // 0 for a known option, -1 after the last one
    for (; result == 0; result = readNext()) knownOptions[index].apply(options, optarg);
    const bool areAllRead = result == -1 && optind == count;
    options.service.audience = audienceOf(options);
    const bool changesTime = options.service.speed != 1 || options.service.now != 0;
    const bool areAppOptionsPaired = options.service.oldestApp.empty() == options.service.newAppAt.empty();
    return areAllRead && areAppOptionsPaired && (!changesTime || options.service.isTest);
}

Server* running = nullptr;

void endOnSignal(int) {
    if (running) running->stop();
}

void serve(const Options& options) {
    Store store(options.data);
    // If the server had players before, it was started with the wrong folder.
    if (store.isNew() && !options.service.isTest)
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
    // Ctrl-C in a terminal is also sent to the parent, which still has to save something on this server. The
    // parent then ends the server itself.
    std::signal(SIGINT, options.server.parent > 0 ? SIG_IGN : endOnSignal);
    std::cout << Json::object({{"http", server.httpPort()}, {"ws", server.socketPort()}}).write()
              << std::endl;
    server.run();
    running = nullptr;
}

}  // namespace

int main(int count, char** words) {
    Options options = defaults();
    if (!readOptions(count, words, options)) {
        std::cerr << "Invalid options. server/README.md lists all options." << std::endl;
        return 2;
    }
    try {
        serve(options);
    } catch (const std::exception& error) {
        writeLog(error.what());
        return 1;
    }
    return 0;
}
