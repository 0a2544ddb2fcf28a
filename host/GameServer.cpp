#include "host/GameServer.h"

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdio>
#include <filesystem>
#include <vector>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "host/Places.h"

namespace {

// Starts a program and returns its process id, or -1 if it cannot be started. `output` becomes a file
// descriptor from which the program's standard output can be read.
pid_t spawn(std::vector<std::string> words, int& output) {
    int ends[2];  // the pipe's ends for reading and for writing
    if (pipe(ends) != 0) return -1;
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, ends[1], STDOUT_FILENO);
    posix_spawn_file_actions_addclose(&actions, ends[0]);
    std::vector<char*> arguments;
    arguments.reserve(words.size() + 1);
    for (std::string& word : words) arguments.push_back(word.data());
    arguments.push_back(nullptr);
    pid_t process = -1;
    if (posix_spawn(&process, arguments[0], &actions, nullptr, arguments.data(), environ) != 0) process = -1;
    posix_spawn_file_actions_destroy(&actions);
    close(ends[1]);
    output = ends[0];
    return process;
}

}  // namespace

std::unique_ptr<GameServer> GameServer::start(const Options& options) {
    const std::string program = Places::server(), pack = Places::pack();
    if (program.empty()) {
        engine::log("The server program is missing, so the game starts without a server.");
        return nullptr;
    }
    std::error_code problem;
    std::filesystem::create_directories(options.data, problem);
    const std::string ownProcess = std::to_string(getpid());
    std::vector<std::string> words{program,         "--port",   "0",      "--chat-port", "0",
                                   "--with-parent", ownProcess, "--data", options.data};
    if (options.isTest) words.insert(words.end(), {"--test", "--speed", std::to_string(options.speed)});
    if (!pack.empty()) {
        const std::string tables = options.tables.empty() ? pack + "/tables" : options.tables;
        words.insert(words.end(), {"--tables", tables, "--files", pack + "/packages"});
    }
    std::unique_ptr<GameServer> server(new GameServer);
    int output = -1;
    server->process = spawn(words, output);
    // The first line of its output contains its ports.
    if (server->process > 0) {
        FILE* lines = fdopen(output, "r");
        const bool isListening =
            std::fscanf(lines, "{\"http\":%d,\"ws\":%d}", &server->httpPort, &server->socketPort) == 2;
        std::fclose(lines);
        if (isListening) return server;
    }
    engine::log("The game server has not started.");
    return nullptr;
}

std::string GameServer::getAddresses() const {
    return engine::format("127.0.0.1:%d,127.0.0.1:%d", httpPort, socketPort);
}

GameServer::~GameServer() {
    if (process <= 0) return;
    kill(process, SIGTERM);
    waitpid(process, nullptr, 0);
}
