#include <arpa/inet.h>
#include <curl/curl.h>
#include <gtest/gtest.h>
#include <netinet/in.h>
#include <signal.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <thread>

#include "IPv6.h"
#include "TestServer.h"
#include "server/wire/AddressLimits.h"
#include "server/wire/Form.h"

namespace {

// The last headers of a WebSocket handshake.
const std::string upgrade =
    "Upgrade: websocket\r\nConnection: Upgrade\r\n"
    "Sec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\nSec-WebSocket-Version: 13\r\n\r\n";

const std::string validRequest = "POST /notice HTTP/1.1\r\nHost: x\r\nContent-Length: 5\r\n\r\nhello";

// Connects to the server. `from` is the last number of the client's address, 127.0.0.x.
int connectTo(int port, unsigned from = 1) {
    sockaddr_in address{}, own{};
    address.sin_family = own.sin_family = AF_INET;
    address.sin_port = htons(static_cast<std::uint16_t>(port));
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    own.sin_addr.s_addr = htonl(INADDR_LOOPBACK + from - 1);
    const int client = socket(AF_INET, SOCK_STREAM, 0);
    EXPECT_EQ(bind(client, reinterpret_cast<sockaddr*>(&own), sizeof own), 0);
    EXPECT_EQ(connect(client, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
    return client;
}

// Waits for up to a minute. Returns 1 if the server sends something, and 0 if it closes the connection.
ssize_t hear(int client) {
    const timeval patience{60, 0};
    setsockopt(client, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
    char byte = 0;
    const ssize_t count = recv(client, &byte, 1, 0);
    return count < 0 && errno == ECONNRESET ? 0 : count;
}

// False if the server closes the connection instead of replying.
bool isAnswered(int client, const std::string& request) {
    send(client, request.data(), request.size(), MSG_NOSIGNAL);
    return hear(client) == 1;
}

// Tries to connect until the server has a free connection for this address. Returns the socket, or -1 on a
// timeout.
int takeNextPlace(int port, unsigned from) {
    for (int i = 0; i < 3000; ++i) {
        const int client = connectTo(port, from);
        if (isAnswered(client, validRequest)) return client;
        close(client);
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }
    return -1;
}

}  // namespace

// The client sends the next request before it has the reply to the first.
TEST(Connections, AnEarlySecondRequestDoesNotBlockTheServer) {
    TestServer server;
    for (int i = 0; i < 20; ++i) {
        const int client = connectTo(server.httpPort());
        EXPECT_GT(send(client, (validRequest + validRequest).data(), 2 * validRequest.size(), MSG_NOSIGNAL),
                  0);
        ASSERT_FALSE(server.post("notice", "").empty());
        close(client);
    }
}

// The next request arrives in the same packet. The server cannot read it, but it must keep working for
// others.
TEST(Connections, CloseAfterARequestWithoutABody) {
    TestServer server;
    const std::string next =
        "POST /notice HTTP/1.1\r\nHost: x\r\nContent-Length: 20000\r\n\r\n" + std::string(20000, 'x');
    for (const char* first : {"GET /none HTTP/1.1\r\nHost: x\r\n\r\n",
                              "POST /notice HTTP/1.1\r\nHost: x\r\nContent-Length: 0\r\n\r\n"}) {
        const int client = connectTo(server.httpPort());
        const std::string packet = first + next;
        EXPECT_GT(send(client, packet.data(), packet.size(), MSG_NOSIGNAL), 0);
        std::string answer(64, '\0');
        while (recv(client, answer.data(), 64, 0) > 0) {
        }
        close(client);
        ASSERT_FALSE(server.post("notice", "").empty()) << first;
    }
}

// Even hundreds of idle chat connections leave room for requests and duels.
TEST(Connections, TheChatCannotUseAllConnections) {
    TestServer server;
    std::vector<int> sockets;
    const auto isAdmitted = [&](const std::string& path) {
        const std::string handshake = "GET " + path + " HTTP/1.1\r\nHost: x\r\n" + upgrade;
        sockets.push_back(connectTo(server.socketPort()));
        EXPECT_GT(send(sockets.back(), handshake.data(), handshake.size(), MSG_NOSIGNAL), 0);
        char answer[12] = "";
        recv(sockets.back(), answer, sizeof answer, 0);
        return std::string_view(answer, sizeof answer) == "HTTP/1.1 101";
    };
    int admitted = 0;
    for (int i = 0; i < 900; ++i) admitted += isAdmitted("/chat/");
    // The limit is 800, or less if the system allows only a few open files.
    EXPECT_GT(admitted, 500);
    EXPECT_LT(admitted, 900);
    EXPECT_TRUE(isAdmitted("/ladder/"));
    EXPECT_FALSE(server.post("notice", "").empty());
    for (const int socket : sockets) close(socket);
}

// This includes IPv4 addresses on an IPv6 port.
TEST(Connections, AreLimitedForEachAddress) {
    testing::internal::CaptureStderr();  // the server writes to the same stream
    TestServer server({"--connections-each", "5", "--host", hasIPv6() ? "::" : "0.0.0.0"});
    std::vector<int> clients;
    for (int i = 0; i < 8; ++i) {
        const bool isRequest = i % 2 == 0;
        clients.push_back(connectTo(isRequest ? server.httpPort() : server.socketPort(), 2));
        const std::string handshake = "GET /chat/ HTTP/1.1\r\nHost: x\r\n" + upgrade;
        EXPECT_EQ(isAnswered(clients.back(), isRequest ? validRequest : handshake), i < 5) << i;
    }
    clients.push_back(connectTo(server.httpPort(), 3));
    EXPECT_TRUE(isAnswered(clients.back(), validRequest));
    close(clients[0]);
    clients[0] = takeNextPlace(server.httpPort(), 2);
    EXPECT_GE(clients[0], 0) << "a connection is free again";
    for (const int client : clients) close(client);
    const std::string log = testing::internal::GetCapturedStderr();
    const std::string line = "127.0.0.2 has reached the limit of 5 connections (--connections-each).\n";
    EXPECT_NE(log.find(line), log.npos) << log;
    EXPECT_EQ(log.find(line), log.rfind(line)) << "once a minute";
}

// Customers have many IPv6 addresses, but all of them are in one network.
TEST(Connections, AnIPv6NetworkCountsAsOneAddress) {
    for (const auto& [text, name] : {std::pair("2001:db8:1:2:3:4:5:6", "2001:db8:1:2::"),
                                     {"2001:db8:1:2::7", "2001:db8:1:2::"},
                                     {"2001:db8:1:3::7", "2001:db8:1:3::"},
                                     {"::ffff:10.0.0.7", "10.0.0.7"}}) {
        in6_addr address{};
        EXPECT_EQ(inet_pton(AF_INET6, text, &address), 1);
        EXPECT_EQ(AddressLimits::nameOf(address), name);
    }
}

// The server listens on 127.0.0.1, so connections to 127.0.0.2 fail, although both are this machine.
TEST(Connections, TheServerOnlyListensOnTheGivenIPv6Address) {
    if (!hasIPv6()) GTEST_SKIP() << "this machine has no IPv6";
    TestServer server({"--host", "::ffff:127.0.0.1"});
    EXPECT_FALSE(server.post("notice", "").empty());
    sockaddr_in other{};
    other.sin_family = AF_INET;
    other.sin_port = htons(static_cast<std::uint16_t>(server.httpPort()));
    other.sin_addr.s_addr = htonl(INADDR_LOOPBACK + 1);
    const int client = socket(AF_INET, SOCK_STREAM, 0);
    EXPECT_NE(connect(client, reinterpret_cast<sockaddr*>(&other), sizeof other), 0);
    close(client);
}

TEST(Connections, NewGuestsAreLimitedForEachAddress) {
    TestServer server({"--guests-each", "2"});
    const auto logIn = [&](unsigned from, const std::string& uid) {
        const std::string text =
            R"({"uid":")" + uid +
            R"(","timestamp":1,"last_update_time":1,"openid":"","token":"","platform":"","client_version":"","arena":""})";
        const std::string body = "data=" + text + "&captcha=" + signatureOf(text, "lantern-salt");
        const std::string request =
            "POST /api/login/login HTTP/1.0\r\nHost: x\r\nContent-Length: " + std::to_string(body.size()) +
            "\r\n\r\n" + body;
        const int client = connectTo(server.httpPort(), from);
        EXPECT_GT(send(client, request.data(), request.size(), MSG_NOSIGNAL), 0);
        std::string answer;
        char bytes[4096];
        for (ssize_t more; (more = recv(client, bytes, sizeof bytes, 0)) > 0;)
            answer.append(bytes, static_cast<std::size_t>(more));
        close(client);
        const Json reply = Json::parse(answer.substr(answer.find("\r\n\r\n") + 4));
        return reply["data"]["user_info"]["uid"].text();
    };
    const std::string first = logIn(2, "");
    EXPECT_FALSE(first.empty());
    EXPECT_FALSE(logIn(2, "").empty());
    EXPECT_TRUE(logIn(2, "").empty());
    EXPECT_EQ(logIn(2, first), first) << "known guests are not limited";
    EXPECT_FALSE(logIn(3, "").empty());
}

// The client sends a byte now and then to keep the connection open.
TEST(Connections, CloseIfARequestStaysIncomplete) {
    TestServer server({"--speed", "10"});  // the timeout of 20 seconds takes 2
    const int client = connectTo(server.httpPort());
    std::string text = "POST /notice HTTP/1.1\r\nHost: x\r\nContent-Length: 500\r\n\r\n";
    const auto began = std::chrono::steady_clock::now();
    bool isOver = false;
    while (!isOver && std::chrono::steady_clock::now() - began < std::chrono::seconds(40)) {
        isOver = send(client, text.data(), text.size(), MSG_NOSIGNAL) < 0;
        text = "x";
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    }
    EXPECT_TRUE(isOver);
    close(client);
}

// The player puts the phone away in the middle of a download.
TEST(Connections, CloseIfADownloadIsNotRead) {
    const TestFolder files;
    files.write("update_14.zip", std::string(20'000'000, 'x'));
    TestServer server({"--speed", "60", "--connections-each", "1", "--files", files.path.string()});
    const int client = connectTo(server.httpPort(), 2);
    const std::string request = "GET /packages/update_14.zip HTTP/1.1\r\nHost: x\r\n\r\n";
    EXPECT_GT(send(client, request.data(), request.size(), MSG_NOSIGNAL), 0);
    EXPECT_EQ(hear(client), 1);
    const int next = takeNextPlace(server.httpPort(), 2);
    EXPECT_GE(next, 0) << "The server has not given up the download.";
    close(next);
    std::string answer(20'000'000, '\0');
    std::size_t length = 0;
    for (ssize_t more = 1; more > 0 && length < answer.size(); length += static_cast<std::size_t>(more))
        more = std::max<ssize_t>(0, recv(client, answer.data(), answer.size(), 0));
    EXPECT_GT(length, 0);
    EXPECT_LT(length, answer.size());
    close(client);
}

// The first port accepts no WebSockets, and the second one accepts nothing else, even if the body is longer
// than announced.
TEST(Connections, CloseIfTheClientUsesTheWrongPort) {
    TestServer server;
    const std::pair<int, std::string> calls[] = {
        {server.httpPort(), "GET /chat/ HTTP/1.1\r\nHost: x\r\n" + upgrade},
        {server.socketPort(), "POST /notice HTTP/1.1\r\nHost: x\r\nContent-Length: 5\r\n\r\nhello there"}};
    for (const auto& [port, text] : calls) {
        const int client = connectTo(port);
        EXPECT_GT(send(client, text.data(), text.size(), MSG_NOSIGNAL), 0);
        EXPECT_EQ(hear(client), 0) << text;
        close(client);
    }
}

// Several requests share a connection, and long replies are compressed if the client supports it.
TEST(Connections, AreReusedAndCompressLongReplies) {
    TestServer server;
    const std::string text =
        R"({"uid":"","timestamp":1,"last_update_time":0,"openid":"","token":"","platform":"","client_version":"","arena":""})";
    const std::string body = "data=" + text + "&captcha=" + signatureOf(text, "lantern-salt");
    const std::string address = "http://127.0.0.1:" + std::to_string(server.httpPort()) + "/api/login/login";
    CURL* client = curl_easy_init();
    curl_easy_setopt(client, CURLOPT_URL, address.c_str());
    curl_easy_setopt(client, CURLOPT_PROXY, "");
    curl_easy_setopt(client, CURLOPT_POSTFIELDS, body.c_str());
    curl_easy_setopt(
        client, CURLOPT_WRITEFUNCTION, +[](char* bytes, std::size_t, std::size_t count, void* target) {
            static_cast<std::string*>(target)->append(bytes, count);
            return count;
        });
    curl_off_t sizes[2] = {};
    for (const bool isPacked : {false, true}) {
        std::string reply;
        curl_easy_setopt(client, CURLOPT_WRITEDATA, &reply);
        curl_easy_setopt(client, CURLOPT_ACCEPT_ENCODING, isPacked ? "gzip" : nullptr);
        ASSERT_EQ(curl_easy_perform(client), CURLE_OK);
        EXPECT_TRUE(Json::parse(reply)["data"]["update_configs"]["card_config"].isText());
        long connects = 0;
        curl_easy_getinfo(client, CURLINFO_NUM_CONNECTS, &connects);
        EXPECT_EQ(connects, isPacked ? 0 : 1);
        curl_easy_getinfo(client, CURLINFO_SIZE_DOWNLOAD_T, &sizes[isPacked]);
    }
    EXPECT_LT(sizes[1] * 3, sizes[0]);
    curl_easy_cleanup(client);
}
