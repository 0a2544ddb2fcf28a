#include <netinet/in.h>
#include <openssl/evp.h>
#include <poll.h>
#include <signal.h>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <fstream>
#include <string>
#include <vector>

#include "Bench.h"
#include "engine/base/Format.h"
#include "host/OwnFolder.h"
#include "host/Places.h"

using engine::format;

namespace {

constexpr int crowd = 10000, playing = 100, rounds = 20;

double now() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

// The server program with its own data, gone afterwards.
class GameServer {
public:
    GameServer() {
        const std::string parent = std::to_string(getpid());
        std::vector<std::string> words = {Places::server(), "--test", "--port",  "0",
                                          "--chat-port",    "0",      "--data",  data,
                                          "--with-parent",  parent,   "--files", data};
        std::vector<char*> arguments;
        for (std::string& word : words) arguments.push_back(word.data());
        arguments.push_back(nullptr);
        int output[2];
        if (pipe(output) != 0) return;
        posix_spawn_file_actions_t actions;
        posix_spawn_file_actions_init(&actions);
        posix_spawn_file_actions_adddup2(&actions, output[1], STDOUT_FILENO);
        posix_spawn_file_actions_addclose(&actions, output[0]);
        if (posix_spawn(&process, words[0].c_str(), &actions, nullptr, arguments.data(), environ) != 0)
            process = 0;
        posix_spawn_file_actions_destroy(&actions);
        close(output[1]);
        FILE* line = fdopen(output[0], "r");
        if (std::fscanf(line, "{\"http\":%d", &port) != 1) port = 0;
        std::fclose(line);
    }
    ~GameServer() {
        if (process > 0) kill(process, SIGTERM);
        if (process > 0) waitpid(process, nullptr, 0);
    }
    GameServer(const GameServer&) = delete;
    GameServer& operator=(const GameServer&) = delete;

    bool isRunning() const { return port > 0; }
    void publish(const std::string& name, size_t size) const {
        std::ofstream(data + "/" + name, std::ios::binary) << std::string(size, 'x');
    }

    // What it has reckoned so far, whatever else the machine does.
    double processorSeconds() const {
        double nanoseconds = 0;
        std::ifstream("/proc/" + std::to_string(process) + "/schedstat") >> nanoseconds;
        return nanoseconds / 1e9;
    }

    // A connection that stays open for many requests.
    int connectTo() const {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_port = htons(static_cast<uint16_t>(port));
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        const int line = socket(AF_INET, SOCK_STREAM, 0);
        return connect(line, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0 ? line : -1;
    }

private:
    const OwnFolder folder;
    const std::string data = folder.path;
    pid_t process = 0;
    int port = 0;
};

void post(int line, const std::string& path, const std::string& body) {
    const std::string request = format("POST /%s HTTP/1.1\r\nHost: bench\r\nContent-Length: %d\r\n\r\n", path,
                                       static_cast<int>(body.size())) +
                                body;
    if (send(line, request.data(), request.size(), MSG_NOSIGNAL) < 0) std::perror("bench");
}

std::string sign(const std::string& text) {
    const std::string salted = text + "lantern-salt";
    unsigned char digest[EVP_MAX_MD_SIZE];
    EVP_Digest(salted.data(), salted.size(), digest, nullptr, EVP_md5(), nullptr);
    std::string signature;
    for (int i = 0; i < 5; ++i) {
        for (const int half : {digest[i] >> 4, digest[i] & 15}) signature += "0123456789abcdef"[half];
    }
    return "data=" + text + "&captcha=" + signature;
}

// True once the whole answer is there.
bool read(int line, std::string& answer) {
    char bytes[65536];
    const ssize_t count = recv(line, bytes, sizeof bytes, 0);
    if (count <= 0) return true;
    answer.append(bytes, static_cast<size_t>(count));
    const size_t body = answer.find("\r\n\r\n"), length = answer.find("ontent-length: ");
    return body != answer.npos && length != answer.npos &&
           answer.size() >= body + 4 + std::stoul(answer.substr(length + 15));
}

// Until a few bytes are safely on the disk: the measure for whatever waits for it.
double secondsToDisk() {
    char name[] = "/tmp/pelmix-bench-XXXXXX";
    const int file = mkstemp(name);
    const double once = Bench::fastest(5, [file] {
        if (write(file, "bytes", 5) != 5 || fsync(file) != 0) std::perror("bench");
    });
    close(file);
    unlink(name);
    return once;
}

std::string ask(int line, const std::string& path, const std::string& body) {
    std::string answer;
    post(line, path, body);
    while (!read(line, answer)) {
    }
    return answer;
}

}  // namespace

// The slowest answer to somebody who plays while many load a long update over a slow line.
BENCH(ServerBesideSlowDownloads) {
    constexpr int phones = 60, requests = 300;
    constexpr size_t updateSize = 20 << 20;
    GameServer server;
    if (!server.isRunning()) return;
    server.publish("update_99.zip", updateSize);
    const int player = server.connectTo();
    const std::string players = ask(player, "test/crowd", R"({"count":1})");
    const std::string uid = players.substr(players.find('"') + 1, 16);
    std::vector<int> lines;
    for (int i = 0; i < phones; ++i) {
        lines.push_back(server.connectTo());
        constexpr std::string_view wish = "GET /packages/update_99.zip HTTP/1.1\r\nHost: bench\r\n\r\n";
        if (send(lines.back(), wish.data(), wish.size(), MSG_NOSIGNAL) < 0) std::perror("bench");
    }
    double slowest = 0;
    for (int i = 0; i < requests; ++i) {
        char bytes[16384];
        for (const int line : lines) recv(line, bytes, sizeof bytes, MSG_DONTWAIT);
        const double start = now();
        ask(player, "api/task/info", sign(R"({"uid":")" + uid + format(R"(","timestamp":%d})", i)));
        slowest = std::max(slowest, now() - start);
    }
    Bench::report("server_answer_beside_downloads_milliseconds", slowest * 1000, 50);
    for (const int line : lines) close(line);
    close(player);
}

// Ten thousand players are stored; a hundred of them ask at the same moment, again and again.
BENCH(ServerWithTenThousandPlayers) {
    GameServer server;
    if (!server.isRunning()) return;
    std::vector<int> lines;
    for (int i = 0; i < playing; ++i) lines.push_back(server.connectTo());
    const std::string players = ask(lines[0], "test/crowd", format("{\"count\":%d}", crowd));
    std::vector<std::string> uids;
    for (size_t at = players.find('['); uids.size() < playing && (at = players.find('"', at)) != players.npos;
         at += 18) {
        uids.push_back(players.substr(at + 1, 16));
    }

    std::vector<double> waits;
    const double reckoned = server.processorSeconds();
    for (int round = 0; round < rounds; ++round) {
        std::vector<pollfd> open;
        std::vector<std::string> answers(playing);
        const double start = now();
        for (size_t i = 0; i < playing; ++i) {
            const bool isBuying = (i + static_cast<size_t>(round)) % 2 == 0;
            const std::string who = R"({"uid":")" + uids[i] + format(R"(","timestamp":%d)", round);
            post(lines[i], isBuying ? "api/gacha/buy_gacha_item" : "api/task/info",
                 sign(who + (isBuying ? R"(,"gacha_type":"coin"})" : "}")));
            open.push_back({lines[i], POLLIN, 0});
        }
        for (size_t left = playing; left > 0;) {
            poll(open.data(), open.size(), -1);
            for (size_t i = 0; i < playing; ++i) {
                if (open[i].fd < 0 || !open[i].revents || !read(open[i].fd, answers[i])) continue;
                open[i].fd = -1;
                waits.push_back(now() - start);
                --left;
            }
        }
    }
    Bench::report("server_reckons_milliseconds",
                  (server.processorSeconds() - reckoned) * 1000 / (rounds * playing), 0.4);
    std::sort(waits.begin(), waits.end());
    Bench::report("server_answer_milliseconds", waits[waits.size() / 2] * 1000, 20);

    const double before = now();
    ask(lines[0], "test/clock", R"({"add":604800})");
    Bench::report("server_week_seconds", now() - before, 1);
    Bench::report("disk_milliseconds", secondsToDisk() * 1000, 20);
    for (int line : lines) close(line);
}
