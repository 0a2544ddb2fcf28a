// The chat: a WebSocket on which clients receive all lines and may send one line per second.
#include <gtest/gtest.h>

#include <list>
#include <memory>

#include "JsonContains.h"
#include "SocketClient.h"
#include "TestClock.h"

namespace {

// A line as the client sends it. The server must ignore the level and the name that the client claims.
std::string line(const std::string& uid, const std::string& words) {
    return Json::object({{"data", Json::object({{"uid", uid},
                                                {"lv", 99},
                                                {"name", "Me"},
                                                {"picture", 0},
                                                {"words", words},
                                                {"time", 1}})}})
        .write();
}

// Returns the content of a frame that contains one line.
Json lineIn(const std::string& frame) {
    return Json::parse(frame)["data"];
}

// Returns the lines in the chat's history, which a client receives in a single frame.
Json historyIn(const std::string& frame) {
    Json lines = Json::list();
    for (const std::string& text : Json::parse(frame).texts()) lines.add(lineIn(text));
    return lines;
}

// A connection to the chat that has received the history.
class ChatClient : public SocketClient {
public:
    explicit ChatClient(TestServer& server) : SocketClient(server.socketPort(), "/chat/"), history(next()) {}

    std::string nextWords() { return lineIn(next())["words"].text(); }

    const std::string history;
};

constexpr std::size_t storedLines = 50;
constexpr int secondsBetweenLines = 1;  // a player may not write more often

class Chat : public testing::Test {
protected:
    Chat() {
        tansy.logInAs(R"({"name":"Tansy","lv":3})");
        cobb.logInAs(R"({"name":"Cobb"})");
    }

    TestServer server;
    TestClient tansy{server}, cobb{server};
};

}  // namespace

TEST_F(Chat, SendsLinesToAllPlayers) {
    ChatClient writer(server), reader(server);
    EXPECT_EQ(reader.history, "[]");
    writer.send(line(tansy.uid, "  good evening  "));
    const std::string frame = reader.next();
    EXPECT_TRUE(contains(lineIn(frame), Json::parse(R"({"name":"Tansy","lv":3,"words":"good evening"})")))
        << frame;
}

// A uid is all that a guest needs to log in, so it must stay secret. A client still needs its own uid, to
// recognise the player's lines.
TEST_F(Chat, ShowsPlayersOnlyTheirOwnUid) {
    ChatClient tansysPhone(server), cobbsPhone(server);
    // The first line tells the server who the player is. It then resends the history, now with the player's
    // uid.
    tansysPhone.send(line(tansy.uid, "good evening"));
    EXPECT_EQ(historyIn(tansysPhone.next())[0]["uid"], tansy.uid);
    const std::string sameLine = cobbsPhone.next();  // sent to all clients
    EXPECT_EQ(lineIn(sameLine)["words"], "good evening");
    EXPECT_EQ(sameLine.find(tansy.uid), std::string::npos);

    cobbsPhone.send(line(cobb.uid, "hello"));
    const std::string history = cobbsPhone.next();
    EXPECT_EQ(historyIn(history).size(), 2u);
    EXPECT_EQ(history.find(tansy.uid), std::string::npos);
    EXPECT_EQ(lineIn(tansysPhone.next())["name"], "Cobb");

    advanceClock(server, 2 * secondsBetweenLines);
    tansysPhone.send(line(tansy.uid, "again"));
    EXPECT_EQ(lineIn(tansysPhone.next())["uid"], tansy.uid)
        << "known clients get their new lines with the uid";
    EXPECT_EQ(cobbsPhone.nextWords(), "again");
}

// A slow connection may deliver two lines at once, so the server delays the second line by a second. It drops
// all further lines, no matter how many sockets they come from.
TEST_F(Chat, LimitsPlayersToOneLinePerSecond) {
    ChatClient reader(server);
    server.control("clock", Json::parse(R"({"stop":true})"));
    std::list<ChatClient> writers;
    for (int i = 1; i <= 8; ++i) writers.emplace_back(server).send(line(tansy.uid, std::to_string(i)));
    // Waits for the history, which the server sends after handling these lines.
    ChatClient cobbsPhone(server);
    EXPECT_EQ(reader.nextWords(), "1");
    advanceClock(server, secondsBetweenLines);
    EXPECT_EQ(reader.nextWords(), "2");
    // None of Tansy's other lines are sent before or between Cobb's.
    for (const char* words : {"good", "evening"}) {
        advanceClock(server, secondsBetweenLines);
        cobbsPhone.send(line(cobb.uid, words));
        EXPECT_EQ(reader.nextWords(), words);
    }
}

TEST_F(Chat, KeepsTheLast50LinesWhenTheServerIsKilled) {
    {
        ChatClient writer(server);
        for (std::size_t i = 1; i <= storedLines + 1; ++i) {
            writer.send(line(tansy.uid, std::to_string(i)));
            writer.next();
            advanceClock(server, secondsBetweenLines);
        }
    }
    server.killAndRestart();
    const ChatClient reader(server);
    const Json lines = historyIn(reader.history);
    ASSERT_EQ(lines.size(), storedLines);
    EXPECT_EQ(lines[0]["words"], "2");
    EXPECT_EQ(lines[storedLines - 1]["words"], "51");
    EXPECT_EQ(reader.history.find(tansy.uid), std::string::npos);
}

TEST_F(Chat, DropsInvalidLines) {
    ChatClient client(server);
    const std::string empty = "   ", twoLines = "two\nlines", tooLong(121, 'a');
    for (const std::string& words : {empty, twoLines, tooLong}) client.send(line(tansy.uid, words));
    client.send(line(tansy.uid, "a valid line"));
    EXPECT_EQ(historyIn(client.next())[0]["words"], "a valid line");
}

TEST_F(Chat, DisconnectsUnknownPlayers) {
    ChatClient client(server);
    client.send(line("nobody", "hello"));
    EXPECT_TRUE(client.closes());
}

TEST(WebSockets, AreOnlyOpenedForKnownPaths) {
    TestServer server;
    EXPECT_TRUE(SocketClient(server.socketPort(), "/cellar/").closes());
}

namespace {

// In test mode, the server can damage a frame, so that tests see how the game reacts. Here, it damages the
// first frame, which contains the empty history.
class InjectedChatFault : public testing::Test {
protected:
    static constexpr double secondsOfSilence = 0.2;  // long enough for the next frame to arrive

    std::unique_ptr<SocketClient> connectWith(const char* fault) {
        server.control("fault", Json::parse(fault).set("on", "/chat/"));
        return std::make_unique<SocketClient>(server.socketPort(), "/chat/");
    }

    TestServer server;
};

}  // namespace

TEST_F(InjectedChatFault, CanRepeatAMessage) {
    const auto client = connectWith(R"({"do":"twice"})");
    EXPECT_EQ(client->next(), "[]");
    EXPECT_EQ(client->next(), "[]");
}

TEST_F(InjectedChatFault, CanLoseAFrame) {
    EXPECT_EQ(connectWith(R"({"do":"lose"})")->next(secondsOfSilence), "");
}

TEST_F(InjectedChatFault, CanReplaceAFrame) {
    const struct {
        const char *fault, *frame;
    } cases[] = {{.fault = R"({"do":"cut","bytes":1})", .frame = "["},
                 {.fault = R"({"do":"text","text":"not json"})", .frame = "not json"}};
    for (const auto& [fault, frame] : cases) {
        const auto client = connectWith(fault);
        EXPECT_EQ(client->next(), frame);
        EXPECT_EQ(client->next(secondsOfSilence), "") << "only one frame is sent";
    }
}

TEST_F(InjectedChatFault, CanRefuseAConnection) {
    EXPECT_TRUE(connectWith(R"({"do":"refuse"})")->closes());
}
