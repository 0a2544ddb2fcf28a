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
#include <string_view>
#include <vector>

#include "Bench.h"
#include "engine/base/Format.h"
#include "host/Places.h"
#include "host/TemporaryFolder.h"

using engine::format;

namespace {

double secondsNow() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

// A server process with an empty temporary folder for its data. Players can also download the files in this
// folder.
class TestServer {
public:
    TestServer() {
        const std::string parent = std::to_string(getpid());
        std::vector<std::string> words = {Places::server(), "--test", "--port",  "0",
                                          "--chat-port",    "0",      "--data",  data,
                                          "--with-parent",  parent,   "--files", data};
        std::vector<char*> arguments;
        for (std::string& word : words) arguments.push_back(word.data());
        arguments.push_back(nullptr);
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
        // The first line of its output contains its ports.
        FILE* line = fdopen(output[0], "r");
        if (std::fscanf(line, "{\"http\":%d", &port) != 1) port = 0;
        std::fclose(line);
    }
    ~TestServer() {
        if (process <= 0) return;
        kill(process, SIGTERM);
        waitpid(process, nullptr, 0);
    }
    TestServer(const TestServer&) = delete;
    TestServer& operator=(const TestServer&) = delete;

    bool isRunning() const { return port > 0; }
    void publishFile(const std::string& name, size_t size) const {
        std::ofstream(data + "/" + name, std::ios::binary) << std::string(size, 'x');
    }

    // The processor time that the server has used so far. Other programs do not influence it.
    double processorSeconds() const {
        double nanoseconds = 0;
        std::ifstream("/proc/" + std::to_string(process) + "/schedstat") >> nanoseconds;
        return nanoseconds / 1e9;
    }

    // Opens a connection that can be used for many requests. Returns its socket.
    int openConnection() const {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_port = htons(static_cast<uint16_t>(port));
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        const int connection = socket(AF_INET, SOCK_STREAM, 0);
        const bool isOpen = connect(connection, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0;
        return isOpen ? connection : -1;
    }

private:
    const TemporaryFolder folder;
    const std::string data = folder.path;
    pid_t process = 0;
    int port = 0;
};

void sendBytes(int connection, std::string_view bytes) {
    if (send(connection, bytes.data(), bytes.size(), MSG_NOSIGNAL) < 0) std::perror("bench");
}

void post(int connection, const std::string& path, const std::string& body) {
    sendBytes(connection, format("POST /%s HTTP/1.1\r\nHost: bench\r\nContent-Length: %d\r\n\r\n", path,
                                 static_cast<int>(body.size())) +
                              body);
}

// The body of a request from the game: the text and its signature, which is the first ten digits of a salted
// MD5 hash.
std::string signedBody(const std::string& text) {
    const std::string salted = text + "lantern-salt";
    unsigned char digest[EVP_MAX_MD_SIZE];
    EVP_Digest(salted.data(), salted.size(), digest, nullptr, EVP_md5(), nullptr);
    std::string signature;
    for (int i = 0; i < 5; ++i) {
        for (const int digit : {digest[i] >> 4, digest[i] & 15}) signature += "0123456789abcdef"[digit];
    }
    return "data=" + text + "&captcha=" + signature;
}

// Adds the bytes that have arrived to `reply`. Returns true if the reply is complete or the connection has
// ended.
bool receive(int connection, std::string& reply) {
    char bytes[65536];
    const ssize_t count = recv(connection, bytes, sizeof bytes, 0);
    if (count <= 0) return true;
    reply.append(bytes, static_cast<size_t>(count));
    constexpr std::string_view endOfHeaders = "\r\n\r\n", lengthHeader = "content-length: ";
    const size_t headerEnd = reply.find(endOfHeaders), length = reply.find(lengthHeader);
    if (headerEnd == reply.npos || length == reply.npos) return false;
    const size_t bodySize = std::stoul(reply.substr(length + lengthHeader.size()));
    return reply.size() >= headerEnd + endOfHeaders.size() + bodySize;
}

// A request of a player, with further members that begin with a comma.
std::string requestOf(const std::string& uid, int timestamp, const char* more = "") {
    return signedBody(format(R"({"uid":"%s","timestamp":%d%s})", uid, timestamp, more));
}

// Sends a request and waits for the reply.
std::string request(int connection, const std::string& path, const std::string& body) {
    std::string reply;
    post(connection, path, body);
    while (!receive(connection, reply)) {
    }
    return reply;
}

// Creates players on the server and returns the ids of the first ones. They are 16 characters long and
// quoted.
std::vector<std::string> createPlayers(int connection, int count, size_t idCount) {
    constexpr size_t idLength = 16;
    const std::string reply = request(connection, "test/crowd", format("{\"count\":%d}", count));
    std::vector<std::string> ids;
    size_t quote = reply.find('"', reply.find('['));
    while (ids.size() < idCount && quote != reply.npos) {
        ids.push_back(reply.substr(quote + 1, idLength));
        quote = reply.find('"', quote + 1 + idLength + 1);
    }
    return ids;
}

// Measures how long it takes to save a few bytes safely. The server has to wait for that, too, so this figure
// shows whether the disk is the reason for slow replies.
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

}  // namespace

// Measures the slowest reply to a player while many phones download a large update over slow connections.
BENCH(ServerBesideSlowDownloads) {
    constexpr int phones = 60, requests = 300;
    constexpr size_t updateBytes = 20 << 20;
    TestServer server;
    if (!server.isRunning()) return;
    server.publishFile("update_99.zip", updateBytes);
    const int player = server.openConnection();
    const std::string uid = createPlayers(player, 1, 1).at(0);
    std::vector<int> downloads;
    for (int i = 0; i < phones; ++i) {
        downloads.push_back(server.openConnection());
        sendBytes(downloads.back(), "GET /packages/update_99.zip HTTP/1.1\r\nHost: bench\r\n\r\n");
    }
    double slowestReply = 0;
    for (int i = 0; i < requests; ++i) {
        char bytes[16384];  // each phone receives at most this much per request of the player
        for (const int download : downloads) recv(download, bytes, sizeof bytes, MSG_DONTWAIT);
        const double start = secondsNow();
        request(player, "api/task/info", requestOf(uid, i));
        slowestReply = std::max(slowestReply, secondsNow() - start);
    }
    Bench::report("server_answer_beside_downloads_milliseconds", slowestReply * 1000, 50);
    for (const int download : downloads) close(download);
    close(player);
}

// The server stores ten thousand players. Again and again, a hundred of them send a request at the same
// moment. Finally, a week passes, which changes the records of all players.
BENCH(ServerWithTenThousandPlayers) {
    constexpr int storedPlayers = 10000, rounds = 20;
    constexpr size_t activePlayers = 100;
    TestServer server;
    if (!server.isRunning()) return;
    std::vector<int> connections;
    for (size_t i = 0; i < activePlayers; ++i) connections.push_back(server.openConnection());
    const std::vector<std::string> uids = createPlayers(connections[0], storedPlayers, activePlayers);

    std::vector<double> replySeconds;
    const double processorSecondsBefore = server.processorSeconds();
    for (int round = 0; round < rounds; ++round) {
        std::vector<pollfd> waiting;  // connections whose reply is not complete
        std::vector<std::string> replies(activePlayers);
        const double start = secondsNow();
        for (size_t i = 0; i < activePlayers; ++i) {
            const bool isBuying = (i + static_cast<size_t>(round)) % 2 == 0;
            post(connections[i], isBuying ? "api/gacha/buy_gacha_item" : "api/task/info",
                 requestOf(uids[i], round, isBuying ? R"(,"gacha_type":"coin")" : ""));
            waiting.push_back({connections[i], POLLIN, 0});
        }
        for (size_t missing = activePlayers; missing > 0;) {
            poll(waiting.data(), waiting.size(), -1);
            for (size_t i = 0; i < activePlayers; ++i) {
                const bool hasBytes = waiting[i].fd >= 0 && waiting[i].revents;
                if (!hasBytes || !receive(waiting[i].fd, replies[i])) continue;
                waiting[i].fd = -1;  // `poll` ignores it from now on
                replySeconds.push_back(secondsNow() - start);
                --missing;
            }
        }
    }
    const double processorSeconds = server.processorSeconds() - processorSecondsBefore;
    Bench::report("server_reckons_milliseconds", processorSeconds * 1000 / (rounds * activePlayers), 0.4);
    std::sort(replySeconds.begin(), replySeconds.end());
    const double median = replySeconds[replySeconds.size() / 2];
    Bench::report("server_answer_milliseconds", median * 1000, 20);

    const double start = secondsNow();
    request(connections[0], "test/clock", R"({"add":604800})");
    Bench::report("server_week_seconds", secondsNow() - start, 1);
    Bench::report("disk_milliseconds", secondsToSave() * 1000, 20);
    for (const int connection : connections) close(connection);
}
