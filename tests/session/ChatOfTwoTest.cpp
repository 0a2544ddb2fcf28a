// Two players chat with each other. Each of them has their own game, so the test needs two processes.
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <random>

#include "ChatLines.h"
#include "SceneManager.h"
#include "SessionTest.h"
#include "UI/Chat/ChatLayer.h"
#include "engine/base/Format.h"
#include "engine/base/Utf8.h"

namespace {

constexpr const char* portsOfServer = "PELMIX_TEST_PORTS";  // an environment variable for the second process

// Lines that the other player must receive unchanged.
const std::vector<std::string> typedLines{"Are you there?",
                                          "Příliš žluťoučký kůň, déjà vu?",
                                          "你好，世界",
                                          "Привет! Γειά σου! Xin chào!",
                                          "👩‍👩‍👧‍👦 🎉 ❤️ 🇨🇿",
                                          "שלום, مرحبا",
                                          R"(<b>%s %d {"data":[{"words":"\u0000"}]} &amp; \n</b>)"};

// Lines of random bytes, most of which are not valid text. Only the last character is a ")".
std::vector<std::string> randomLines() {
    constexpr int count = 100;
    constexpr char deleteCharacter = 0x7F;
    std::vector<std::string> lines;
    std::mt19937 chance(1);
    for (int i = 0; i < count; ++i) {
        std::string& line = lines.emplace_back();
        for (size_t length = chance() % 80; length > 0; --length) {
            const auto byte = static_cast<char>(0x20 + chance() % 0xE0);
            if (byte != deleteCharacter && byte != ')') line += byte;
        }
        line += ')';
    }
    return lines;
}

// A player who has opened the chat.
class Chatter : public Player {
public:
    Chatter(ServerProcess& server, const std::string& name) : Player(server), name(name) {
        game->chatList.clear();
        logInAs({format(R"({"name":"%s"})", name)});
        open(Stage::Hub);
        window = ChatLayer::create();
        SceneManager::getInctanse()->m_curLayer->addChild(window);
        EXPECT_TRUE(playInRealTimeUntil(isConnected));
    }
    void send(const std::string& line) {
        const size_t before = linesOf(name).size();
        control("clock", R"({"add":2})");  // the server accepts only one line a second
        ChatNetWork::getInstance()->send_chatString(line);
        ASSERT_TRUE(playInRealTimeUntil([&] { return linesOf(name).size() > before; }))
            << "is not returned: " << line;
    }
    // True if the window shows the whole line as valid text.
    bool canRead(const std::string& line) const {
        const bool isComplete = window->createCellTalkStr(line).find(')') != std::string::npos;
        return isComplete && readUtf8(line).find(U'\uFFFD') == std::u32string::npos;
    }

private:
    const std::string name;
    ChatLayer* window;
};

void chat(ServerProcess& server, const std::string& name, const std::string& other) {
    Chatter player(server, name);
    const auto receive = [&](size_t count) {  // or more, because the other player does not wait
        return Player::playInRealTimeUntil([&] { return linesOf(other).size() >= count; });
    };
    player.send(typedLines.front());
    ASSERT_TRUE(receive(1)) << "The other player does not answer.";
    for (size_t i = 1; i < typedLines.size(); ++i) player.send(typedLines[i]);
    for (const std::string& line : randomLines()) player.send(line);

    const size_t allLines = typedLines.size() + randomLines().size();
    ASSERT_TRUE(receive(allLines)) << "Lines of the other player are missing.";
    const auto received = linesOf(other);
    ASSERT_EQ(received.size(), allLines) << "Lines of the other player have arrived twice.";
    const auto firstRandom = received.begin() + std::ssize(typedLines);
    EXPECT_EQ(std::vector(received.begin(), firstRandom), typedLines);
    EXPECT_TRUE(std::all_of(firstRandom, received.end(), [&](auto& line) { return player.canRead(line); }));
}

}  // namespace

// The second process runs the disabled test below. A mere fork would lack the threads of this process.
TEST(Chat, TwoPlayersReadEachOthersLines) {
    ServerProcess server;
    setenv(portsOfServer, format("%d %d", server.httpPort(), server.socketPort()).c_str(), 1);
    const pid_t otherGame = fork();
    if (otherGame == 0) {
        execl("/proc/self/exe", "session-tests", "--gtest_also_run_disabled_tests",
              "--gtest_filter=Chat.DISABLED_ProcessOfTheSecondPlayer", nullptr);
        _exit(1);
    }
    chat(server, "Tansy", "Cobb");
    int status = -1;
    waitpid(otherGame, &status, 0);
    EXPECT_EQ(status, 0) << "The second player's process has failed.";
}

TEST(Chat, DISABLED_ProcessOfTheSecondPlayer) {
    int http = 0, sockets = 0;
    const char* ports = getenv(portsOfServer);
    ASSERT_TRUE(ports && std::sscanf(ports, "%d %d", &http, &sockets) == 2);
    ServerProcess server(http, sockets);
    chat(server, "Cobb", "Tansy");
}
