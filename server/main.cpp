#include <getopt.h>

#include <csignal>
#include <filesystem>
#include <iostream>

#include "duels/Duels.h"
#include "store/Log.h"
#include "wire/Chat.h"
#include "wire/Server.h"

namespace {

// True if players on other machines can reach the server, directly or through a proxy.
bool isOpenToOthers(const Server::Settings& server) {
    const bool listensHere = server.host.starts_with("127.") || server.host == "::1" ||
                             server.host == "localhost" || server.host == "lo";
    return !listensHere || server.connectionsEach == 0;
}

struct Options {
    Server::Settings server;
    Service::Settings service;
    std::filesystem::path tables, data, files;
};

Server* running = nullptr;

void endOnSignal(int) {
    if (running) running->stop();
}

// By default, all folders are next to the program.
Options defaults() {
    const std::filesystem::path home = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    Options options;
    options.tables = home / "pack" / "tables";
    options.files = home / "pack" / "packages";
    options.data = home / "server-data";
    return options;
}

bool readOptions(int count, char** words, Options& options) {
    enum {
        port = 1,
        chatPort,
        tables,
        data,
        files,
        host,
        each,
        guests,
        oldestApp,
        newApp,
        salt,
        noTestPayment,
        withParent,
        test,
        speed,
        now
    };
    const option known[] = {{"port", required_argument, nullptr, port},
                            {"http", required_argument, nullptr, port},  // the old name
                            {"chat-port", required_argument, nullptr, chatPort},
                            {"ws", required_argument, nullptr, chatPort},  // the old name
                            {"tables", required_argument, nullptr, tables},
                            {"data", required_argument, nullptr, data},
                            {"files", required_argument, nullptr, files},
                            {"host", required_argument, nullptr, host},
                            {"connections-each", required_argument, nullptr, each},
                            {"guests-each", required_argument, nullptr, guests},
                            {"oldest-app", required_argument, nullptr, oldestApp},
                            {"new-app", required_argument, nullptr, newApp},
                            {"salt", required_argument, nullptr, salt},
                            {"no-test-payment", no_argument, nullptr, noTestPayment},
                            {"with-parent", required_argument, nullptr, withParent},
                            {"test", no_argument, nullptr, test},
                            {"speed", required_argument, nullptr, speed},
                            {"now", required_argument, nullptr, now},
                            {}};
    for (int found; (found = getopt_long(count, words, "", known, nullptr)) != -1;) {
        switch (found) {
            case port: options.server.httpPort = std::atoi(optarg); break;
            case chatPort: options.server.socketPort = std::atoi(optarg); break;
            case tables: options.tables = optarg; break;
            case data: options.data = optarg; break;
            case files: options.files = optarg; break;
            case host: options.server.host = optarg; break;
            case each: options.server.connectionsEach = std::max(0, std::atoi(optarg)); break;
            case guests: options.server.guestsEach = std::max(0, std::atoi(optarg)); break;
            case oldestApp: options.service.oldestApp = optarg; break;
            case newApp: options.service.newAppAt = optarg; break;
            case salt: options.service.salt = optarg; break;
            case noTestPayment: options.service.acceptsTestPayment = false; break;
            case withParent: options.server.parent = std::atoi(optarg); break;
            case test: options.service.isTest = true; break;
            case speed: options.server.speed = options.service.speed = std::max(1, std::atoi(optarg)); break;
            case now: options.service.now = std::atoll(optarg); break;
            default: return false;
        }
    }
    options.service.isOpenToOthers = isOpenToOthers(options.server);
    options.service.isPrivate =
        options.server.parent > 0 && !options.service.isOpenToOthers && !options.service.isTest;
    const bool changesTime = options.service.speed != 1 || options.service.now != 0;
    const bool hasBothAppOptions = options.service.oldestApp.empty() == options.service.newAppAt.empty();
    return optind == count && hasBothAppOptions && (!changesTime || options.service.isTest);
}

void serve(const Options& options) {
    Store store(options.data);
    // If the server had players before, it was started with the wrong folder.
    if (store.isFresh() && !options.service.isTest)
        note("There are no players in " + options.data.string() + " yet.");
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
        note(error.what());
        return 1;
    }
    return 0;
}
