// Tests the limits on connections, and the timeouts that close idle ones.
#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <netinet/in.h>

#include <vector>

#include "IPv6.h"
#include "RawClient.h"
#include "TestServer.h"
#include "WaitFor.h"
#include "server/wire/AddressLimits.h"

namespace {

constexpr unsigned someAddress = 2, otherAddress = 3;  // the last bytes of 127.0.0.2 and 127.0.0.3

// True if the server accepts a connection from this address and replies to a request.
bool isServed(const TestServer& server, unsigned address) {
    RawClient client(server.httpPort(), address);
    client.send(validRequest);
    return client.isAnswered();
}

// The server may need some time to notice that a connection is free.
bool isServedSoon(const TestServer& server, unsigned address) {
    return waitFor([&] { return isServed(server, address); });
}

// A server with a limit of five connections for each address. Requests and the chat share this limit,
// although they use different ports.
class ConnectionLimit : public testing::Test {
protected:
    static constexpr int limit = 5;

    // Opens connections from the same address. Returns how many of them the server has accepted.
    int openConnections(int count) {
        int accepted = 0;
        for (int i = 0; i < count; ++i) {
            const bool isChat = i % 2 == 1;
            clients.emplace_back(isChat ? server.socketPort() : server.httpPort(), someAddress);
            clients.back().send(isChat ? handshakeFor("/chat/") : validRequest);
            if (clients.back().isAnswered()) ++accepted;
        }
        return accepted;
    }

    // An IPv6 socket reports IPv4 addresses in another form, such as "::ffff:127.0.0.2".
    TestServer server{{"--connections-each", std::to_string(limit), "--host", hasIPv6() ? "::" : "0.0.0.0"}};
    std::vector<RawClient> clients;
};

}  // namespace

TEST_F(ConnectionLimit, AppliesToEachAddress) {
    EXPECT_EQ(openConnections(limit + 3), limit);
    EXPECT_TRUE(isServed(server, otherAddress));
}

TEST_F(ConnectionLimit, CountsOnlyOpenConnections) {
    openConnections(limit);
    EXPECT_FALSE(isServed(server, someAddress));
    clients.pop_back();
    EXPECT_TRUE(isServedSoon(server, someAddress));
}

TEST(ConnectionLimitLog, DoesNotRepeatAnAddressWithinAMinute) {
    testing::internal::CaptureStderr();  // the server inherits this stream
    {
        TestServer server({"--connections-each", "1", "--host", "0.0.0.0"});
        RawClient only(server.httpPort(), someAddress);
        only.send(validRequest);
        EXPECT_TRUE(only.isAnswered());
        for (int i = 0; i < 3; ++i) EXPECT_FALSE(isServed(server, someAddress));
    }
    const std::string log = testing::internal::GetCapturedStderr();
    // 127.0.0.2 is `someAddress`.
    const std::string line = "127.0.0.2 has reached the limit of 1 connections (--connections-each).\n";
    EXPECT_NE(log.find(line), log.npos) << log;
    EXPECT_EQ(log.find(line), log.rfind(line)) << log;
}

// An internet provider gives each customer a whole network of IPv6 addresses, so the limits apply to the
// network.
TEST(LimitedAddress, CoversAWholeIPv6Network) {
    const struct {
        const char *client, *limited;
    } cases[] = {{.client = "2001:db8:1:2:3:4:5:6", .limited = "2001:db8:1:2::"},
                 {.client = "2001:db8:1:2::7", .limited = "2001:db8:1:2::"},
                 {.client = "2001:db8:1:3::7", .limited = "2001:db8:1:3::"},
                 {.client = "::ffff:10.0.0.7", .limited = "10.0.0.7"}};  // an IPv4 address
    for (const auto& [client, limited] : cases) {
        in6_addr address{};
        EXPECT_EQ(inet_pton(AF_INET6, client, &address), 1);
        EXPECT_EQ(AddressLimits::nameOf(address), limited);
    }
}

namespace {

class GuestLimit : public testing::Test {
protected:
    // Returns the guest's uid, or "" if the login was refused.
    std::string logIn(unsigned address, const std::string& uid) {
        const std::string form = loginForm(uid), endOfHeader = "\r\n\r\n";
        RawClient client(server.httpPort(), address);
        // With HTTP 1.0, the server closes the connection after its reply.
        client.send("POST /api/login/login HTTP/1.0\r\nHost: x\r\nContent-Length: " +
                    std::to_string(form.size()) + endOfHeader + form);
        const std::string answer = client.readAll();
        const Json reply = Json::parse(answer.substr(answer.find(endOfHeader) + endOfHeader.size()));
        return reply["data"]["user_info"]["uid"].text();
    }

    TestServer server{{"--guests-each", "2"}};
    const std::string newGuest;  // has no uid yet
};

}  // namespace

TEST_F(GuestLimit, CountsNewGuestsPerAddress) {
    const std::string firstGuest = logIn(someAddress, newGuest);
    EXPECT_NE(firstGuest, "");
    EXPECT_NE(logIn(someAddress, newGuest), "");
    EXPECT_EQ(logIn(someAddress, newGuest), "") << "the third new guest";
    EXPECT_EQ(logIn(someAddress, firstGuest), firstGuest) << "known guests are not limited";
    EXPECT_NE(logIn(otherAddress, newGuest), "");
}

// Even hundreds of idle chat connections leave room for requests and duels.
TEST(ChatConnections, CannotUseUpAllConnections) {
    constexpr int attempts = 900;
    // The limit for chats is 800, or lower if the system allows only a few open files.
    constexpr int limit = 800, lowestLimit = 500;
    TestServer server;
    std::vector<RawClient> clients;
    const auto isAccepted = [&](const char* path) {
        clients.emplace_back(server.socketPort());
        clients.back().send(handshakeFor(path));
        return clients.back().isAnsweredWith("HTTP/1.1 101");
    };
    int accepted = 0;
    for (int i = 0; i < attempts; ++i) {
        if (isAccepted("/chat/")) ++accepted;
    }
    EXPECT_GT(accepted, lowestLimit);
    EXPECT_LE(accepted, limit);
    EXPECT_TRUE(isAccepted("/ladder/"));
    EXPECT_FALSE(server.post("notice", "").empty());
}

// The client sends a byte now and then to keep the connection open.
TEST(ConnectionTimeout, EndsARequestThatStaysIncomplete) {
    TestServer server({"--speed", "10"});  // the timeout of 20 seconds takes 2 real seconds
    RawClient client(server.httpPort());
    client.send("POST /notice HTTP/1.1\r\nHost: x\r\nContent-Length: 20000\r\n\r\n");
    const auto isClosed = [&] { return !client.send("x"); };
    EXPECT_TRUE(waitFor(isClosed));
}

// The player puts the phone away in the middle of a download.
TEST(ConnectionTimeout, EndsADownloadThatTheClientDoesNotRead) {
    constexpr std::size_t size = 20'000'000;  // too much for the buffers of the network
    const TestFolder files;
    files.write("update_14.zip", std::string(size, 'x'));
    // The timeout of 120 seconds takes 2 real seconds. The server allows only one connection per address, so
    // it accepts the next one only after it has ended the download.
    TestServer server({"--speed", "60", "--connections-each", "1", "--files", files.path.string()});
    RawClient client(server.httpPort(), someAddress);
    client.send("GET /packages/update_14.zip HTTP/1.1\r\nHost: x\r\n\r\n");
    EXPECT_TRUE(client.isAnswered());
    EXPECT_TRUE(isServedSoon(server, someAddress));
    const std::size_t received = client.readAll().size();
    EXPECT_GT(received, 0u);
    EXPECT_LT(received, size);
}
