#include <gtest/gtest.h>

#include <list>

#include "SocketClient.h"
#include "TestServer.h"

namespace {

std::string line(const std::string& uid, const std::string& words) {
    return Json::object({{"data", Json::object({{"uid", uid},
                                                {"lv", 99},
                                                {"name", "Me"},
                                                {"picture", 0},
                                                {"words", words},
                                                {"time", 1}})}})
        .write();
}

// Returns the "data" of all lines in a history frame.
Json history(const std::string& frame) {
    Json lines = Json::list();
    for (const std::string& text : Json::parse(frame).texts()) lines.add(Json::parse(text)["data"]);
    return lines;
}

}  // namespace

TEST(Chat, SendsLinesToAllPlayersAndHidesTheWritersUid) {
    TestServer server;
    TestClient tansy(server), cobb(server);
    tansy.logInAs(R"({"name":"Tansy","lv":3})");
    cobb.logInAs(R"({"name":"Cobb"})");
    SocketClient first(server.socketPort(), "/chat/"), second(server.socketPort(), "/chat/");
    EXPECT_EQ(first.next(), "[]");
    EXPECT_EQ(second.next(), "[]");

    first.send(line(tansy.uid, "  good evening  "));
    // The first line reveals who wrote it. That player is then sent the history again, this time with their
    // uid in it.
    EXPECT_TRUE(contains(history(first.next()),
                         Json::list({Json::object({{"uid", tansy.uid}, {"words", "good evening"}})})));
    const std::string seen = second.next();
    EXPECT_TRUE(
        contains(Json::parse(seen)["data"], Json::parse(R"({"name":"Tansy","lv":3,"words":"good evening"})")))
        << seen;
    EXPECT_EQ(seen.find(tansy.uid), std::string::npos);

    second.send(line(cobb.uid, "hello"));
    const std::string both = second.next();
    EXPECT_EQ(history(both).size(), 2u);
    EXPECT_EQ(both.find(tansy.uid), std::string::npos) << "other players' uids stay secret";
    EXPECT_EQ(Json::parse(first.next())["data"]["name"], "Cobb");

    server.control("clock", Json::parse(R"({"add":2})"));
    first.send(line(tansy.uid, "again"));
    EXPECT_EQ(Json::parse(first.next())["data"]["uid"], tansy.uid);
    EXPECT_EQ(Json::parse(second.next())["data"]["words"], "again");
}

// A slow connection may deliver two lines at once. Any more are dropped, no matter how many sockets they come
// from.
TEST(Chat, LimitsPlayersToOneLinePerSecond) {
    TestServer server;
    TestClient tansy(server), cobb(server);
    tansy.logInAs(R"({"name":"Tansy"})");
    cobb.logInAs(R"({"name":"Cobb"})");
    SocketClient reader(server.socketPort(), "/chat/");
    EXPECT_EQ(reader.next(), "[]");
    server.control("clock", Json::parse(R"({"stop":true})"));
    std::list<SocketClient> writers;
    for (int i = 1; i <= 8; ++i) {
        writers.emplace_back(server.socketPort(), "/chat/").next();
        writers.back().send(line(tansy.uid, std::to_string(i)));
    }
    // When a new client has received the history, the server has handled all earlier lines.
    writers.emplace_back(server.socketPort(), "/chat/").next();
    const auto heard = [&] { return Json::parse(reader.next())["data"]["words"].text(); };
    const auto waitASecond = [&] { server.control("clock", Json::parse(R"({"add":1})")); };
    EXPECT_EQ(heard(), "1");
    waitASecond();
    EXPECT_EQ(heard(), "2");
    // None of Tansy's other lines are sent before or between Cobb's.
    for (const char* words : {"good", "evening"}) {
        waitASecond();
        writers.back().send(line(cobb.uid, words));
        EXPECT_EQ(heard(), words);
    }
}

TEST(Chat, KeepsItsHistoryWhenTheServerIsKilled) {
    TestServer server;
    TestClient tansy(server);
    tansy.logInAs(R"({"name":"Tansy"})");
    {
        SocketClient client(server.socketPort(), "/chat/");
        client.next();
        for (int i = 1; i <= 51; ++i) {
            client.send(line(tansy.uid, std::to_string(i)));
            client.next();
            server.control("clock", Json::parse(R"({"add":1})"));
        }
    }
    server.killAndRestart();
    SocketClient client(server.socketPort(), "/chat/");
    const std::string frame = client.next();
    const Json lines = history(frame);
    ASSERT_EQ(lines.size(), 50u);
    EXPECT_EQ(lines[0]["words"], "2");
    EXPECT_EQ(lines[49]["words"], "51");
    EXPECT_EQ(frame.find(tansy.uid), std::string::npos);
}

TEST(Chat, RejectsInvalidLinesAndUnknownPlayers) {
    TestServer server;
    TestClient tansy(server);
    tansy.logInAs(R"({"name":"Tansy"})");
    SocketClient client(server.socketPort(), "/chat/");
    client.next();
    for (const std::string& words : {std::string("   "), std::string("two\nlines"), std::string(121, 'a')}) {
        client.send(line(tansy.uid, words));
    }
    EXPECT_EQ(client.next(0.2), "");
    client.send(line("nobody", "hello"));
    EXPECT_TRUE(client.closes());
    EXPECT_TRUE(SocketClient(server.socketPort(), "/cellar/").closes());
}

TEST(Chat, TestsCanCauseErrorsInFrames) {
    TestServer server;
    const struct {
        const char* fault;
        std::string frame, after;
    } cases[] = {{R"({"do":"twice"})", "[]", "[]"},
                 {R"({"do":"lose"})", "", ""},
                 {R"({"do":"cut","bytes":1})", "[", ""},
                 {R"({"do":"text","text":"not json"})", "not json", ""}};
    for (const auto& test : cases) {
        server.control("fault", Json::parse(test.fault).set("on", "/chat/"));
        SocketClient client(server.socketPort(), "/chat/");
        for (const std::string& frame : {test.frame, test.after})
            EXPECT_EQ(client.next(frame.empty() ? 0.2 : SocketClient::patience), frame) << test.fault;
    }
    server.control("fault", Json::parse(R"({"on":"/chat/","do":"refuse"})"));
    EXPECT_TRUE(SocketClient(server.socketPort(), "/chat/").closes());
}
