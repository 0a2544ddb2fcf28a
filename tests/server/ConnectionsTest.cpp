// How the server handles HTTP connections: several requests on one connection, broken requests, the wrong
// port or address, and compressed replies.
#include <curl/curl.h>
#include <gtest/gtest.h>
#include <netdb.h>
#include <sys/socket.h>
#include <unistd.h>

#include "IPv6.h"
#include "RawClient.h"
#include "TestServer.h"

namespace {

// True if the server still replies to other clients.
bool isAlive(TestServer& server) {
    return !server.post("notice", "").empty();
}

}  // namespace

// The client sends the next request before it has the reply to the first.
TEST(Connections, DoNotBlockTheServerIfTwoRequestsArriveAtOnce) {
    constexpr int attempts = 20;  // the bug only occurs with some timings
    TestServer server;
    for (int i = 0; i < attempts; ++i) {
        RawClient client(server.httpPort());
        EXPECT_TRUE(client.send(validRequest + validRequest));
        ASSERT_TRUE(isAlive(server));
    }
}

// The next request arrives in the same packet. libwebsockets would read it from freed memory, so the server
// closes the connection instead.
TEST(Connections, AreClosedAfterAPostRequestWithoutABody) {
    TestServer server;
    const std::string next =
        "POST /notice HTTP/1.1\r\nHost: x\r\nContent-Length: 20000\r\n\r\n" + std::string(20000, 'x');
    for (const char* first : {"GET /none HTTP/1.1\r\nHost: x\r\n\r\n",
                              "POST /notice HTTP/1.1\r\nHost: x\r\nContent-Length: 0\r\n\r\n"}) {
        RawClient client(server.httpPort());
        EXPECT_TRUE(client.send(first + next));
        client.readAll();  // the reply to the first request
        EXPECT_TRUE(client.closes()) << first;
        ASSERT_TRUE(isAlive(server)) << first;
    }
}

TEST(Connections, CloseIfTheClientUsesTheWrongPort) {
    TestServer server;
    RawClient chatOnHttpPort(server.httpPort());
    chatOnHttpPort.send(handshakeFor("/chat/"));
    EXPECT_TRUE(chatOnHttpPort.closes());

    RawClient requestOnSocketPort(server.socketPort());
    requestOnSocketPort.send(validRequest + " and more than its announced length");
    EXPECT_TRUE(requestOnSocketPort.closes());
}

TEST(Connections, AreOnlyAcceptedOnTheGivenIPv6Address) {
    if (!hasIPv6()) GTEST_SKIP() << "this machine has no IPv6";
    TestServer server({"--host", "::1"});
    const auto connectTo = [&](const char* address) {
        addrinfo* found = nullptr;
        EXPECT_EQ(getaddrinfo(address, std::to_string(server.httpPort()).c_str(), nullptr, &found), 0);
        const int client = socket(found->ai_family, SOCK_STREAM, 0);
        const bool isConnected = connect(client, found->ai_addr, found->ai_addrlen) == 0;
        close(client);
        freeaddrinfo(found);
        return isConnected;
    };
    EXPECT_TRUE(connectTo("::1"));
    EXPECT_FALSE(connectTo("127.0.0.1"));
}

namespace {

// Logs in a new guest again and again, always on the same connection.
class RepeatedLogin {
public:
    explicit RepeatedLogin(const TestServer& server)
        : address("http://127.0.0.1:" + std::to_string(server.httpPort()) + "/api/login/login") {
        curl_easy_setopt(client, CURLOPT_URL, address.c_str());
        curl_easy_setopt(client, CURLOPT_PROXY, "");
        curl_easy_setopt(client, CURLOPT_POSTFIELDS, form.c_str());
        curl_easy_setopt(
            client, CURLOPT_WRITEFUNCTION, +[](char* bytes, std::size_t, std::size_t count, void* target) {
                static_cast<std::string*>(target)->append(bytes, count);
                return count;
            });
    }
    ~RepeatedLogin() { curl_easy_cleanup(client); }
    RepeatedLogin(const RepeatedLogin&) = delete;
    RepeatedLogin& operator=(const RepeatedLogin&) = delete;

    struct Transfer {
        std::string reply;
        curl_off_t bytes = 0;     // as received, before decompression
        long newConnections = 0;  // 0 if an open connection was reused
    };
    // `encoding` is "gzip", or null for no compression.
    Transfer send(const char* encoding) {
        Transfer transfer;
        curl_easy_setopt(client, CURLOPT_WRITEDATA, &transfer.reply);
        curl_easy_setopt(client, CURLOPT_ACCEPT_ENCODING, encoding);
        EXPECT_EQ(curl_easy_perform(client), CURLE_OK);
        curl_easy_getinfo(client, CURLINFO_SIZE_DOWNLOAD_T, &transfer.bytes);
        curl_easy_getinfo(client, CURLINFO_NUM_CONNECTS, &transfer.newConnections);
        return transfer;
    }

private:
    CURL* client = curl_easy_init();
    const std::string address, form = loginForm("");
};

}  // namespace

TEST(Connections, AreReusedAndCompressLongReplies) {
    TestServer server;
    RepeatedLogin login(server);
    const auto plain = login.send(nullptr);
    const auto compressed = login.send("gzip");
    for (const auto* transfer : {&plain, &compressed})
        EXPECT_TRUE(Json::parse(transfer->reply)["data"]["update_configs"]["card_config"].isText());
    EXPECT_EQ(plain.newConnections, 1);
    EXPECT_EQ(compressed.newConnections, 0);
    EXPECT_LT(compressed.bytes * 3, plain.bytes);
}
