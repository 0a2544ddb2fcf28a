#include "BenchServer.h"

#include <openssl/evp.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <stdexcept>

#include "Parse/Json.h"
#include "engine/base/Format.h"
#include "host/Places.h"

using engine::format;

// The server process

// If the server does not start, `port` stays 0, and `isRunning` returns false.
BenchServer::BenchServer() {
    const std::string anyFreePort = "0";
    std::vector<std::string> words = {Places::server(), "--test"};
    words.insert(words.end(), {"--port", anyFreePort});
    words.insert(words.end(), {"--chat-port", anyFreePort});
    words.insert(words.end(), {"--data", data});
    words.insert(words.end(), {"--files", data});
    words.insert(words.end(), {"--with-parent", std::to_string(getpid())});
    std::vector<char*> arguments;
    for (std::string& word : words) arguments.push_back(word.data());
    arguments.push_back(nullptr);  // marks the end of the list

    int output[2];  // the ends of a pipe for reading and for writing
    if (pipe(output) != 0) return;
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, output[1], STDOUT_FILENO);
    posix_spawn_file_actions_addclose(&actions, output[0]);
    const int error = posix_spawn(&process, words[0].c_str(), &actions, nullptr, arguments.data(), environ);
    if (error != 0) process = 0;
    posix_spawn_file_actions_destroy(&actions);
    close(output[1]);

    // When the server is ready, it prints its ports, and nothing else after that.
    FILE* line = fdopen(output[0], "r");
    if (std::fscanf(line, "{\"http\":%d", &port) != 1) port = 0;
    std::fclose(line);
}

BenchServer::~BenchServer() {
    if (process <= 0) return;
    kill(process, SIGTERM);
    waitpid(process, nullptr, 0);
}

void BenchServer::publishFile(const std::string& name, size_t size) const {
    std::ofstream(data + "/" + name, std::ios::binary) << std::string(size, 'x');
}

double BenchServer::processorSeconds() const {
    double total = 0;
    for (const auto& thread :
         std::filesystem::directory_iterator("/proc/" + std::to_string(process) + "/task")) {
        double nanoseconds = 0;
        std::ifstream(thread.path() / "schedstat") >> nanoseconds;
        total += nanoseconds;
    }
    return total / 1e9;
}

// The game's requests

std::string requestOf(const std::string& uid, int timestamp, const char* moreMembers) {
    const std::string text = format(R"({"uid":"%s","timestamp":%d%s})", uid, timestamp, moreMembers);
    // The signature is the first ten digits of a salted MD5 hash.
    const std::string salted = text + "lantern-salt";
    unsigned char digest[EVP_MAX_MD_SIZE];
    EVP_Digest(salted.data(), salted.size(), digest, nullptr, EVP_md5(), nullptr);
    std::string signature;
    for (int i = 0; i < 5; ++i) {
        for (const int digit : {digest[i] >> 4, digest[i] & 15}) signature += "0123456789abcdef"[digit];
    }
    return "data=" + text + "&captcha=" + signature;
}

std::vector<std::string> createPlayers(const HttpConnection& connection, int count) {
    const JsonDocument reply("crowd", connection.request("test/crowd", format("{\"count\":%d}", count)));
    std::vector<std::string> ids;
    for (const Json uid : reply.root().items()) ids.push_back(uid.text());
    constexpr int mostIdsInReply = 100;  // the server creates more players, but does not list them
    if (ids.size() != static_cast<size_t>(std::min(count, mostIdsInReply))) {
        throw std::runtime_error("The server has not created all players.");
    }
    return ids;
}
