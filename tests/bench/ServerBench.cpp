// Measures how fast the real server replies: while phones download an update, and with ten thousand stored
// players.
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <string>
#include <vector>

#include "Bench.h"
#include "BenchServer.h"

namespace {

// Measures how long it takes to write a few bytes to the disk. The server has to wait for its disk writes,
// too, so this shows whether the disk is the reason for slow replies.
double secondsToSave() {
    char name[] = "/tmp/pelmix-bench-XXXXXX";
    const int file = mkstemp(name);
    const double seconds = Bench::fastest(5, [file] {
        if (write(file, "bytes", 5) != 5 || fsync(file) != 0) std::perror("bench");
    });
    close(file);
    unlink(name);
    return seconds;
}

// Sends one request for each player at the same moment. Half of the players buy something, and the others
// read their tasks. The halves swap roles in each round. Returns the seconds until each reply was complete.
std::vector<double> secondsToReplyToAll(const std::vector<HttpConnection>& connections,
                                        const std::vector<std::string>& uids, int round) {
    const auto start = std::chrono::steady_clock::now();
    std::vector<pollfd> waiting;
    for (size_t i = 0; i < connections.size(); ++i) {
        const bool isBuying = (i + static_cast<size_t>(round)) % 2 == 0;
        if (isBuying) {
            const std::string purchase = requestOf(uids[i], round, R"(,"gacha_type":"coin")");
            connections[i].post("api/gacha/buy_gacha_item", purchase);
        } else {
            connections[i].post("api/task/info", requestOf(uids[i], round));
        }
        waiting.push_back({connections[i].getSocket(), POLLIN, 0});
    }
    std::vector<std::string> replies(connections.size());
    std::vector<double> replySeconds;
    while (replySeconds.size() < connections.size()) {
        poll(waiting.data(), waiting.size(), -1);
        for (size_t i = 0; i < waiting.size(); ++i) {
            const bool hasBytes = waiting[i].fd >= 0 && waiting[i].revents;
            if (!hasBytes) continue;
            const bool isComplete = connections[i].receivePart(replies[i]);
            if (!isComplete) continue;
            waiting[i].fd = -1;  // `poll` ignores it from now on
            const std::chrono::duration<double> passed = std::chrono::steady_clock::now() - start;
            replySeconds.push_back(passed.count());
        }
    }
    return replySeconds;
}

void measureReplies(const BenchServer& server, const std::vector<HttpConnection>& connections,
                    const std::vector<std::string>& uids) {
    constexpr int rounds = 20;
    std::vector<double> replySeconds;
    const double processorSecondsBefore = server.processorSeconds();
    for (int round = 0; round < rounds; ++round) {
        const std::vector<double> more = secondsToReplyToAll(connections, uids, round);
        replySeconds.insert(replySeconds.end(), more.begin(), more.end());
    }
    const double processorSeconds = server.processorSeconds() - processorSecondsBefore;
    Bench::reportBelow("server_processor_milliseconds_per_request",
                       processorSeconds * 1000 / static_cast<double>(replySeconds.size()), 0.4);
    std::sort(replySeconds.begin(), replySeconds.end());
    const double median = replySeconds[replySeconds.size() / 2];
    Bench::reportBelow("server_reply_milliseconds", median * 1000, 20);
}

}  // namespace

// Measures the slowest reply to a player while many phones download a large update over slow connections.
BENCH(ServerBesideSlowDownloads) {
    constexpr int phones = 60, requests = 300;
    constexpr size_t updateBytes = 20 << 20;
    constexpr size_t bytesPerRequest = 16384;  // each phone receives this much during one request
    static_assert(requests * bytesPerRequest < updateBytes, "no download may end before the last request");
    const BenchServer server;
    if (!server.isRunning()) return Bench::skip("the server does not start");
    server.publishFile("update_99.zip", updateBytes);
    const HttpConnection player = server.connect();
    const std::string uid = createPlayers(player, 1).at(0);
    std::vector<HttpConnection> downloads;
    for (int i = 0; i < phones; ++i) {
        downloads.push_back(server.connect());
        downloads.back().sendBytes("GET /packages/update_99.zip HTTP/1.1\r\nHost: bench\r\n\r\n");
    }
    double slowestReply = 0;
    for (int i = 0; i < requests; ++i) {
        char bytes[bytesPerRequest];
        for (const HttpConnection& download : downloads) {
            recv(download.getSocket(), bytes, sizeof bytes, MSG_DONTWAIT);
        }
        const double seconds = Bench::seconds([&] { player.request("api/task/info", requestOf(uid, i)); });
        slowestReply = std::max(slowestReply, seconds);
    }
    Bench::reportBelow("server_reply_beside_downloads_milliseconds", slowestReply * 1000, 50);
}

// The server stores ten thousand players, and a hundred of them are playing. At the end of the week, the
// server changes the records of all players.
BENCH(ServerWithTenThousandPlayers) {
    constexpr int storedPlayers = 10000;
    constexpr size_t activePlayers = 100;
    const BenchServer server;
    if (!server.isRunning()) return Bench::skip("the server does not start");
    std::vector<HttpConnection> connections;
    connections.push_back(server.connect());
    const std::vector<std::string> uids = createPlayers(connections[0], storedPlayers);
    // Opened only now, because the server closes idle connections.
    while (connections.size() < activePlayers) connections.push_back(server.connect());
    measureReplies(server, connections, uids);

    const auto letAWeekPass = [&] { connections[0].request("test/clock", R"({"add":604800})"); };
    Bench::reportBelow("server_week_seconds", Bench::seconds(letAWeekPass), 1);
    Bench::reportBelow("disk_milliseconds", secondsToSave() * 1000, 20);
}
