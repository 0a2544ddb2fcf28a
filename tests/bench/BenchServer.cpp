// Starts the server program and sends it requests over plain sockets, which cost less time than an HTTP
// library.
#include "BenchServer.h"

#include <netinet/in.h>
#include <openssl/evp.h>
#include <signal.h>
#include <spawn.h>
#include <sys/socket.h>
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

constexpr std::string_view endOfHeaders = "\r\n\r\n";

// --- The server process

// If the server does not start, `port` stays 0, and `isRunning` returns false.
BenchServer::BenchServer() {
    const std::string anyFreePort = "0";
    std::vector<std::string> words = {
        Places::server(), "--test", "--port",  anyFreePort, "--chat-port",   anyFreePort,
        "--data",         data,     "--files", data,        "--with-parent", std::to_string(getpid())};
    std::vector<char*> arguments;
    for (std::string& word : words) arguments.push_back(word.data());
    arguments.push_back(nullptr);  // marks the end of the list

    int output[2];  // the ends of a pipe for reading and for writing
    if (pipe(output) != 0) return;
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, output[1], STDOUT_FILENO);
    posix_spawn_file_actions_addclose(&actions, output[0]);
    if (posix_spawn(&process, words[0].c_str(), &actions, nullptr, arguments.data(), environ) != 0)
        process = 0;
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

int BenchServer::openConnection() const {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(static_cast<uint16_t>(port));
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    const int connection = socket(AF_INET, SOCK_STREAM, 0);
    if (connect(connection, reinterpret_cast<sockaddr*>(&address), sizeof address) != 0) {
        throw std::runtime_error("The server does not accept a connection.");
    }
    return connection;
}

// --- HTTP

void sendBytes(int connection, std::string_view bytes) {
    if (send(connection, bytes.data(), bytes.size(), MSG_NOSIGNAL) < 0) {
        throw std::runtime_error("The server has closed a connection.");
    }
}

void post(int connection, const std::string& path, const std::string& body) {
    sendBytes(connection, format("POST /%s HTTP/1.1\r\nHost: bench\r\nContent-Length: %d\r\n\r\n", path,
                                 static_cast<int>(body.size())) +
                              body);
}

// Returns false if a part of the headers or of the body is still missing.
static bool isComplete(const std::string& reply) {
    constexpr std::string_view lengthHeader = "content-length: ";  // in lower case, as the server writes it
    const size_t headersEnd = reply.find(endOfHeaders), lengthAt = reply.find(lengthHeader);
    if (headersEnd == reply.npos || lengthAt == reply.npos) return false;
    if (!reply.starts_with("HTTP/1.1 200")) throw std::runtime_error("The server has replied: " + reply);
    const size_t bodySize = std::stoul(reply.substr(lengthAt + lengthHeader.size()));
    return reply.size() >= headersEnd + endOfHeaders.size() + bodySize;
}

bool receivePart(int connection, std::string& reply) {
    char bytes[65536];
    const ssize_t count = recv(connection, bytes, sizeof bytes, 0);
    if (count <= 0) throw std::runtime_error("The server has closed a connection.");
    reply.append(bytes, static_cast<size_t>(count));
    return isComplete(reply);
}

std::string request(int connection, const std::string& path, const std::string& body) {
    std::string reply;
    post(connection, path, body);
    bool hasWholeReply = false;
    while (!hasWholeReply) hasWholeReply = receivePart(connection, reply);
    return reply.substr(reply.find(endOfHeaders) + endOfHeaders.size());
}

// --- The game's requests

// `moreMembers` follows other members, so it starts with a comma: `,"gacha_type":"coin"`.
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

std::vector<std::string> createPlayers(int connection, int count) {
    const JsonDocument reply("crowd", request(connection, "test/crowd", format("{\"count\":%d}", count)));
    std::vector<std::string> ids;
    for (const Json uid : reply.root().items()) ids.push_back(uid.text());
    constexpr int mostIdsInReply = 100;  // the server creates more players, but does not list them
    if (ids.size() != static_cast<size_t>(std::min(count, mostIdsInReply))) {
        throw std::runtime_error("The server has not created all players.");
    }
    return ids;
}
