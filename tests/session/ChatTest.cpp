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

bool hasRead(const std::string& name, const std::string& words, bool isOwn) {
    const CGameData* game = CGameData::getInstance();
    return std::any_of(game->chatList.begin(), game->chatList.end(), [&](const ChatContent& line) {
        return line.name == name && line.words == words && (line.uid == game->myMaster->uid) == isOwn;
    });
}

std::string portraitBeside(const std::string& words) {
    Node* row = Player::shown(words);
    while (row && !findIfAny(row, "Image_TX")) row = row->getParent();
    const auto* portrait = row ? find<ImageView>(row, "Image_TX") : nullptr;
    return portrait ? portrait->getPicture() : "";
}

// Lines that are difficult to transfer: first some that people would write, then random bytes.
constexpr int typedLines = 6, randomLines = 100;
std::vector<std::string> difficultLines() {
    std::vector<std::string> lines{"Příliš žluťoučký kůň, déjà vu?",
                                   "你好，世界",
                                   "Привет! Γειά σου! Xin chào!",
                                   "👩‍👩‍👧‍👦 🎉 ❤️ 🇨🇿",
                                   "שלום, مرحبا",
                                   R"(<b>%s %d {"data":[{"words":"\u0000"}]} &amp; \n</b>)"};
    std::mt19937 chance(1);
    for (int i = 0; i < randomLines; ++i) {
        std::string& line = lines.emplace_back();
        for (size_t length = chance() % 80; length > 0; --length) {
            const auto byte = static_cast<char>(0x20 + chance() % 0xE0);
            if (byte != 0x7F) line += byte;
        }
        line += ')';  // the server removes spaces at the end
    }
    return lines;
}

// Logs in a new player with this name, sends all lines to the chat and waits for those of the other player.
// Returns true if all of them arrive.
bool chats(ServerProcess& server, const std::string& name, const std::string& other) {
    Player player(server);
    CGameData::getInstance()->chatList.clear();
    player.logInAs({R"({"name":")" + name + "\"}"});
    SceneManager::getInctanse()->RunScece(Stage::Hub);
    Player::play(0.1f);
    auto* screen = ChatLayer::create();
    SceneManager::getInctanse()->m_curLayer->addChild(screen);
    if (!Player::until(isConnected)) return false;
    const auto sends = [&](const std::string& line) {
        const size_t before = linesOf(name).size();
        player.control("clock", R"({"add":2})");  // one line a second is allowed
        ChatNetWork::getInstance()->send_chatString(line);
        return Player::until([&] { return linesOf(name).size() > before; });
    };
    const auto receives = [&](size_t count) {  // or more, because the other player does not wait
        return Player::until([&] { return linesOf(other).size() >= count; });
    };
    if (!sends("Are you there?") || !receives(1)) return false;
    const auto lines = difficultLines();
    if (!std::ranges::all_of(lines, sends) || !receives(lines.size() + 1)) return false;
    const auto isReadable = [&](const std::string& line) {
        return screen->createCellTalkStr(line).find(')') != std::string::npos &&
               readUtf8(line).find(U'\uFFFD') == std::u32string::npos;
    };
    const auto received = linesOf(other);
    const auto random = received.begin() + 1 + typedLines;
    return received.size() == lines.size() + 1 && std::equal(received.begin() + 1, random, lines.begin()) &&
           std::all_of(random, received.end(), isReadable);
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
    EXPECT_TRUE(chats(server, "Tansy", "Cobb"));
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
    EXPECT_TRUE(chats(server, "Cobb", "Tansy"));
}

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
        EXPECT_TRUE(until([&] { return hasRead("Tansy", words, true); }));
    }
    play(0.2f);
    EXPECT_EQ(game->chatList.size(), 2u);
    chat->close(true);
}

TEST_F(SessionTest, AChatLineArrivesOrStaysInTheInputField) {
    logInAs({R"({"name":"Cobb","picture":1})"});
    ChatNetWork::getInstance()->connect();
    ASSERT_TRUE(until(isConnected));
    for (const char* words : {"He", "fills", "the", "whole", "list", "hello"}) {
        control("clock", R"({"add":2})");
        ChatNetWork::getInstance()->send_chatString(words);
        ASSERT_TRUE(until([&] { return hasRead("Cobb", words, true); }));
    }
    logInAs({R"({"name":"Tansy"})"});
    SceneManager::getInctanse()->RunScece(Stage::Hub);
    play(1.2f);
    auto* chat = ChatLayer::create();
    SceneManager::getInctanse()->m_curLayer->addChild(chat, 10000);
    play(0.5f);
    ASSERT_TRUE(until(isConnected));
    const Vec2 field{276, 52};
    const auto write = [&](const std::string& words) {
        tap(field);
        Input::text(words);
        play(0.2f);
    };
    write("one\n");
    tap("btn_FS");
    tap("btn_FS");  // a double tap
    EXPECT_FALSE(isShown(translated("请输入内容!")));
    EXPECT_TRUE(until([&] { return hasRead("Tansy", "one", true); }));
    play(1.2f);
    ASSERT_TRUE(isShown("hello") && isShown("one")) << "the newest lines are in view";
    const Vec2 othersLine = middleOf(shown("hello")), ownLine = middleOf(shown("one"));
    EXPECT_LT(othersLine.x, ownLine.x) << "The player's own lines are on the right.";
    EXPECT_GT(othersLine.y, ownLine.y) << "The newest line is at the bottom.";
    EXPECT_EQ(portraitBeside("hello"), "icon_touxiang02.png");
    EXPECT_EQ(portraitBeside("one"), "icon_touxiang01.png");

    ChatNetWork::getInstance()->terminalProcess();  // the connection is lost
    write("two\n");
    tap("btn_FS");
    EXPECT_TRUE(isShown("two"));
    ASSERT_TRUE(until(isConnected));
    play(2);
    control("clock", R"({"add":2})");
    tap("btn_FS");
    EXPECT_TRUE(until([&] { return hasRead("Tansy", "two", true); }));

    // The connection breaks before the line reaches the server.
    play(1.2f);
    write("three");
    killServer([&] {
        chat->snedBntCallback(nullptr);
        EXPECT_FALSE(isShown("three"));
    });
    game->chatUrl =
        format("ws://127.0.0.1:%d/chat/", ownServer.socketPort());  // the restarted server uses another port
    play(10);
    EXPECT_TRUE(until([] { return isShown("three"); }));
    EXPECT_FALSE(hasRead("Tansy", "three", false)) << "The line is in the input field, not in the chat.";
}
