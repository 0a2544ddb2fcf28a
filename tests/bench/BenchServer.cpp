/*
 * Gives benchmarks a server process to load, signed requests to send to it and players to send
 * them for. The processor time is read from the system, not from the server, so reading it costs
 * the server no request.
 */
#include "BenchServer.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <stdexcept>

#include "Parse/Json.h"
#include "Tools/Md5.h"
#include "Tools/Settings.h"
#include "engine/base/Format.h"

using engine::format;

// The server process

void BenchServer::publishFile(const std::string& name, size_t size) const {
    std::ofstream(folder.path / name, std::ios::binary) << std::string(size, 'x');
}

double BenchServer::processorSeconds() const {
    double total = 0;
    // The first number in a thread's `schedstat` is its time on a processor in nanoseconds.
    // Threads that have ended are no longer listed and drop out of the sum.
    for (const auto& thread :
         std::filesystem::directory_iterator("/proc/" + std::to_string(server->getProcess()) + "/task")) {
        double nanoseconds = 0;
        std::ifstream(thread.path() / "schedstat") >> nanoseconds;
        total += nanoseconds;
    }
    return total / 1e9;
}

// The game's requests

std::string requestOf(const std::string& uid, int timestamp, const char* moreMembers) {
    const std::string text = format(R"({"uid":"%s","timestamp":%d%s})", uid, timestamp, moreMembers);
    constexpr size_t signatureLength = 10;
    // The signature is the start of the MD5 of the exact text plus the salt, so the text must not
    // change after this line.
    const std::string signature = md5(text + Settings::current().signatureSalt).substr(0, signatureLength);
    return "data=" + text + "&captcha=" + signature;
}

std::vector<std::string> createPlayers(const HttpConnection& connection, int count) {
    const JsonDocument reply("crowd", connection.request("test/crowd", format("{\"count\":%d}", count)));
    std::vector<std::string> ids;
    for (const Json uid : reply.root().items()) ids.push_back(uid.text());
    constexpr int mostIdsInReply = 100;  // the server creates more players, but does not list them
    // For 30 players this expects 30 ids, for 250 it expects 100.
    if (ids.size() != static_cast<size_t>(std::min(count, mostIdsInReply))) {
        throw std::runtime_error("The server has not created all players.");
    }
    return ids;
}
