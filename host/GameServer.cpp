// Starts the server program on free ports, reads these ports from its output, and stops it at the end.
#include "host/GameServer.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/file.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <thread>
#include <vector>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "host/Places.h"

namespace {

struct Child {
    pid_t process = -1;  // -1 if the program could not be started
    int output = -1;     // a file descriptor from which the program's standard output can be read
};

Child spawn(std::vector<std::string> words) {
    int ends[2];  // the pipe's ends for reading and for writing
    if (pipe(ends) != 0) return {};
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, ends[1], STDOUT_FILENO);
    posix_spawn_file_actions_addclose(&actions, ends[0]);
    std::vector<char*> arguments;
    arguments.reserve(words.size() + 1);
    for (std::string& word : words) arguments.push_back(word.data());
    arguments.push_back(nullptr);
    pid_t process = -1;
    const bool hasStarted =
        posix_spawn(&process, arguments[0], &actions, nullptr, arguments.data(), environ) == 0;
    posix_spawn_file_actions_destroy(&actions);
    close(ends[1]);
    if (!hasStarted) {
        close(ends[0]);
        return {};
    }
    return {.process = process, .output = ends[0]};
}

std::vector<std::string> commandLine(const std::string& program, const GameServer::Options& options) {
    std::vector<std::string> words{program, "--port", "0", "--chat-port", "0", "--data", options.data};
    const auto add = [&words](const std::string& name, const std::string& value) {
        words.insert(words.end(), {name, value});
    };
    add("--with-parent", std::to_string(getpid()));  // the server ends when this process does
    if (options.isTest) {
        words.emplace_back("--test");
        add("--speed", std::to_string(options.speed));
    }
    const std::string pack = Places::pack();
    const auto addFolder = [&](const std::string& name, const std::string& chosen,
                               const std::string& folderInPack) {
        if (!chosen.empty()) {
            add(name, chosen);
        } else if (!pack.empty()) {
            add(name, pack + folderInPack);
        }
    };
    addFolder("--files", options.updates, "/packages");
    addFolder("--tables", options.tables, "/tables");
    return words;
}

}  // namespace

std::unique_ptr<GameServer> GameServer::start(const Options& options) {
    const std::string program = Places::server();
    if (program.empty()) {
        engine::log("The server program is missing, so the game starts without a server.");
        return nullptr;
    }
    std::error_code ignored;  // the server reports a missing folder
    std::filesystem::create_directories(options.data, ignored);
    const Child child = spawn(commandLine(program, options));
    if (child.process > 0) {
        std::unique_ptr<GameServer> server(new GameServer);  // from now on, the destructor stops the process
        server->process = child.process;
        if (server->readPorts(child.output)) return server;
    }
    engine::log("The game server has not started.");
    return nullptr;
}

// While a server runs, it locks the file "address". The file is empty until the server is ready.
std::string GameServer::findRunning(const std::string& folder) {
    constexpr auto longestStart = std::chrono::seconds(10);
    const auto deadline = std::chrono::steady_clock::now() + longestStart;
    const std::string path = folder + "/address";
    const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    std::string address;
    const auto isRunning = [file] { return flock(file, LOCK_SH | LOCK_NB) != 0 && errno == EWOULDBLOCK; };
    while (address.empty() && isRunning() && std::chrono::steady_clock::now() < deadline) {
        std::ifstream(path) >> address;
        if (address.empty()) std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }
    if (file >= 0) close(file);  // also releases the lock
    return address;
}

// Waits for the only line that the server prints to its standard output, which contains its ports. If the
// server cannot start, it exits, which also ends the waiting.
bool GameServer::readPorts(int output) {
    FILE* text = fdopen(output, "r");
    const bool isListening = std::fscanf(text, "{\"http\":%d,\"ws\":%d}", &httpPort, &socketPort) == 2;
    std::fclose(text);
    return isListening;
}

std::string GameServer::getAddresses() const {
    return engine::format("127.0.0.1:%d,127.0.0.1:%d", httpPort, socketPort);
}

GameServer::~GameServer() {
    if (process <= 0) return;  // with 0 or -1, `kill` would end other processes
    kill(process, SIGTERM);
    waitpid(process, nullptr, 0);
}
