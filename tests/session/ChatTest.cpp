#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <random>

#include "NetWork/ChatNetWork.h"
#include "SceneManager.h"
#include "SessionTest.h"
#include "UI/Chat/ChatLayer.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/Utf8.h"
#include "engine/scene/Touch.h"
#include "engine/ui/ImageView.h"
#include "host/Finger.h"

namespace {

constexpr const char* portsOfServer = "PELMIX_TEST_PORTS";

bool isConnected() {
    return !ChatNetWork::getInstance()->isSocketClosed;
}

std::vector<std::string> linesOf(const std::string& name) {
    std::vector<std::string> words;
    for (const ChatContent& line : CGameData::getInstance()->chatList) {
        if (line.name == name) words.push_back(line.words);
    }
    return words;
}

// True if the chat contains this line and the game recognises it as the player's own.
bool hasOwnLine(const std::string& words) {
    const CGameData* game = CGameData::getInstance();
    return std::ranges::any_of(game->chatList, [&](const ChatContent& line) {
        return line.words == words && line.uid == game->myMaster->uid;
    });
}

std::string portraitBeside(const std::string& words) {
    Node* row = Player::shown(words);
    while (row && !findIfAny(row, "Image_TX")) row = row->getParent();
    const auto* portrait = row ? find<ImageView>(row, "Image_TX") : nullptr;
    return portrait ? portrait->getPicture() : "";
}

// Lines that people could write.
const std::vector<std::string> typedLines{"Příliš žluťoučký kůň, déjà vu?",
                                          "你好，世界",
                                          "Привет! Γειά σου! Xin chào!",
                                          "👩‍👩‍👧‍👦 🎉 ❤️ 🇨🇿",
                                          "שלום, مرحبا",
                                          R"(<b>%s %d {"data":[{"words":"\u0000"}]} &amp; \n</b>)"};

// Lines of random bytes. Each one ends with a ")", because the server removes spaces at the end.
std::vector<std::string> randomLines() {
    constexpr int count = 100;
    std::vector<std::string> lines;
    std::mt19937 chance(1);
    for (int i = 0; i < count; ++i) {
        std::string& line = lines.emplace_back();
        for (size_t length = chance() % 80; length > 0; --length) {
            const auto byte = static_cast<char>(0x20 + chance() % 0xE0);
            if (byte != 0x7F) line += byte;
        }
        line += ')';
    }
    return lines;
}

// Logs in a new player with this name, sends all lines to the chat and waits for the same lines of the other
// player. Returns what went wrong, or "".
std::string chat(ServerProcess& server, const std::string& name, const std::string& other) {
    Player player(server);
    CGameData::getInstance()->chatList.clear();
    player.logInAs({R"({"name":")" + name + "\"}"});
    SceneManager::getInctanse()->RunScece(Stage::Hub);
    Player::play(0.1f);
    auto* screen = ChatLayer::create();
    SceneManager::getInctanse()->m_curLayer->addChild(screen);
    if (!Player::until(isConnected)) return "There is no connection.";

    const auto send = [&](const std::string& line) {
        const size_t before = linesOf(name).size();
        player.control("clock", R"({"add":2})");  // one line a second is allowed
        ChatNetWork::getInstance()->send_chatString(line);
        return Player::until([&] { return linesOf(name).size() > before; });
    };
    const auto receive = [&](size_t count) {  // or more, because the other player does not wait
        return Player::until([&] { return linesOf(other).size() >= count; });
    };
    const std::string greeting = "Are you there?";
    if (!send(greeting) || !receive(1)) return "The other player does not answer.";
    for (const auto& lines : {typedLines, randomLines()}) {
        for (const std::string& line : lines) {
            if (!send(line)) return "The server does not return this line: " + line;
        }
    }
    const size_t expected = 1 + typedLines.size() + randomLines().size();
    if (!receive(expected)) return "Lines of the other player are missing.";

    const auto received = linesOf(other);
    if (received.size() > expected) return "Lines of the other player have arrived twice.";
    const auto firstRandom = received.begin() + 1 + std::ssize(typedLines);
    if (!std::equal(received.begin() + 1, firstRandom, typedLines.begin()))
        return "Typed lines have changed.";
    const auto isReadable = [&](const std::string& line) {
        const bool isComplete = screen->createCellTalkStr(line).find(')') != std::string::npos;
        return isComplete && readUtf8(line).find(U'\uFFFD') == std::u32string::npos;
    };
    return std::all_of(firstRandom, received.end(), isReadable) ? "" : "Random lines are not valid text.";
}

}  // namespace

// The second player uses another game, which is a new process of this program. A mere fork would lack the
// threads of this process.
TEST(Chat, ConnectsTwoGames) {
    ServerProcess server;
    setenv(portsOfServer, format("%d %d", server.httpPort(), server.socketPort()).c_str(), 1);
    const pid_t otherGame = fork();
    if (otherGame == 0) {
        execl("/proc/self/exe", "session-tests", "--gtest_also_run_disabled_tests",
              "--gtest_filter=Chat.DISABLED_RunsTheSecondGame", nullptr);
        _exit(1);
    }
    EXPECT_EQ(chat(server, "Tansy", "Cobb"), "");
    int status = -1;
    waitpid(otherGame, &status, 0);
    EXPECT_EQ(status, 0);
}

// Only runs as the second game of the test above.
TEST(Chat, DISABLED_RunsTheSecondGame) {
    int http = 0, sockets = 0;
    const char* ports = getenv(portsOfServer);
    ASSERT_TRUE(ports && std::sscanf(ports, "%d %d", &http, &sockets) == 2);
    ServerProcess server(http, sockets);
    EXPECT_EQ(chat(server, "Cobb", "Tansy"), "");
}

namespace {

TEST_F(SessionTest, AChatThatIsOpenedTwiceShowsEachLineOnce) {
    logInAs({R"({"name":"Tansy"})"});
    auto* chat = ChatNetWork::getInstance();
    for (int i = 0; i < 2; ++i) {
        chat->connect();
        ASSERT_TRUE(until(isConnected));
    }
    for (const char* words : {"one", "two"}) {  // after the first line, the server sends the whole history
        control("clock", R"({"add":2})");
        chat->send_chatString(words);
        EXPECT_TRUE(until([&] { return hasOwnLine(words); }));
    }
    play(0.2f);
    EXPECT_EQ(game->chatList.size(), 2u);
    chat->close(true);
}

// The player Tansy in the chat's window, in which Cobb has already written some lines.
class ChatTest : public SessionTest {
protected:
    ChatTest() {
        logInAs({R"({"name":"Cobb","picture":1})"});
        ChatNetWork::getInstance()->connect();
        EXPECT_TRUE(until(isConnected));
        for (const char* words : {"He", "fills", "the", "whole", "list", "hello"}) {
            letOneSecondPass();
            ChatNetWork::getInstance()->send_chatString(words);
            EXPECT_TRUE(until([&] { return hasOwnLine(words); }));
        }
        logInAs({R"({"name":"Tansy"})"});
        SceneManager::getInctanse()->RunScece(Stage::Hub);
        play(1.2f);
        window = ChatLayer::create();
        SceneManager::getInctanse()->m_curLayer->addChild(window, 10000);
        play(0.5f);
        EXPECT_TRUE(until(isConnected));
    }
    // On the server, which allows one line a second.
    void letOneSecondPass() { control("clock", R"({"add":2})"); }
    static void write(const std::string& words) {
        constexpr Vec2 inputField{276, 52};
        tap(inputField);
        Input::text(words);
        play(0.2f);
    }

    ChatLayer* window;
};

TEST_F(ChatTest, ADoubleTapSendsALineOnce) {
    write("one\n");
    tap(sendButton);
    tap(sendButton);
    EXPECT_FALSE(isShown(translated("请输入内容!")))
        << "The second tap must not complain about an empty line.";
    EXPECT_TRUE(until([] { return hasOwnLine("one"); }));
    play(1.2f);
    ASSERT_TRUE(isShown("hello") && isShown("one")) << "the newest lines are in view";
    const Vec2 othersLine = middleOf(shown("hello")), ownLine = middleOf(shown("one"));
    EXPECT_LT(othersLine.x, ownLine.x) << "The player's own lines are on the right.";
    EXPECT_GT(othersLine.y, ownLine.y) << "The newest line is at the bottom.";
    EXPECT_EQ(portraitBeside("hello"), "icon_touxiang02.png");
    EXPECT_EQ(portraitBeside("one"), "icon_touxiang01.png");
}

TEST_F(ChatTest, ALineStaysInTheInputFieldWithoutAConnection) {
    ChatNetWork::getInstance()->terminalProcess();  // the connection is lost
    write("two\n");
    tap(sendButton);
    EXPECT_TRUE(isShown("two"));
    ASSERT_TRUE(until(isConnected));
    play(2);
    letOneSecondPass();
    tap(sendButton);
    EXPECT_TRUE(until([] { return hasOwnLine("two"); }));
}

TEST_F(ChatTest, ALineReturnsToTheInputFieldIfTheServerDoesNotGetIt) {
    write("three");
    killServer([&] {
        window->snedBntCallback(nullptr);  // a tap would take a frame, in which the game notices the loss
        EXPECT_FALSE(isShown("three"));
    });
    game->chatUrl = format("ws://127.0.0.1:%d/chat/", ownServer.socketPort());  // it has a new port
    play(10);
    EXPECT_TRUE(until([] { return isShown("three"); }));
    EXPECT_FALSE(hasOwnLine("three")) << "The line is in the input field, not in the chat.";
}

}  // namespace
