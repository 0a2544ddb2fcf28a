// Two players chat with each other. Each of them has their own game, so the test needs two processes. The
// first test starts this program again, which then runs the second test.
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

constexpr char endOfRandomLine = ')';  // If the window shows it, the line has not been cut off.

// Lines of random bytes, most of which are not valid text. The game removes invalid characters before it
// sends a line.
std::vector<std::string> randomLines() {
    constexpr int count = 100;
    constexpr char deleteCharacter = 0x7F;
    std::vector<std::string> lines;
    std::mt19937 chance(1);
    for (int i = 0; i < count; ++i) {
        std::string& line = lines.emplace_back();
        for (size_t length = chance() % 80; length > 0; --length) {
            const auto byte = static_cast<char>(0x20 + chance() % 0xE0);
            if (byte != deleteCharacter && byte != endOfRandomLine) line += byte;
        }
        line += endOfRandomLine;
    }
    return lines;
}

struct Ports {
    int http = 0, chat = 0;
};

// A player who has opened the chat.
class Chatter : public Player {
public:
    Chatter(const Ports& server, const std::string& name) : Player(server.http, server.chat), name(name) {
        game->chatList.clear();
        logInAs({format(R"({"name":"%s"})", name)});
        open(Stage::Hub);
        window = ChatLayer::create();
        SceneManager::getInctanse()->m_curLayer->addChild(window);
        EXPECT_TRUE(playInRealTimeUntil(isConnected));
    }
    void send(const std::string& line) {
        const size_t before = linesOf(name).size();
        constexpr const char* twoSecondsLater = R"({"add":2})";
        control("clock", twoSecondsLater);  // because the server accepts only one line a second
        ChatNetWork::getInstance()->send_chatString(line);
        ASSERT_TRUE(playInRealTimeUntil([&] { return linesOf(name).size() > before; }))
            << "is not returned: " << line;
    }
    // True if the line is valid text and the window shows all of it.
    bool canReadRandomLine(const std::string& line) const {
        constexpr char32_t invalidCharacter = U'\uFFFD';
        const bool isComplete = window->createCellTalkStr(line).find(endOfRandomLine) != std::string::npos;
        return isComplete && readUtf8(line).find(invalidCharacter) == std::u32string::npos;
    }

private:
    const std::string name;
    ChatLayer* window;
};

// Returns false if fewer lines have arrived after a minute.
bool awaitLinesOf(const std::string& name, size_t count) {
    return Player::playInRealTimeUntil([&] { return linesOf(name).size() >= count; });
}

void expectAllLinesOf(const std::string& other, const Chatter& reader) {
    const size_t allLines = typedLines.size() + randomLines().size();
    ASSERT_TRUE(awaitLinesOf(other, allLines)) << "Lines of the other player are missing.";
    const auto received = linesOf(other);
    ASSERT_EQ(received.size(), allLines) << "Lines of the other player have arrived twice.";
    const auto firstRandom = received.begin() + std::ssize(typedLines);
    EXPECT_EQ(std::vector(received.begin(), firstRandom), typedLines);
    EXPECT_TRUE(std::all_of(firstRandom, received.end(),
                            [&](const std::string& line) { return reader.canReadRandomLine(line); }));
}

void chat(const Ports& server, const std::string& name, const std::string& other) {
    Chatter player(server, name);
    player.send(typedLines.front());
    ASSERT_TRUE(awaitLinesOf(other, 1)) << "The other player's game has not started.";
    for (size_t i = 1; i < typedLines.size(); ++i) player.send(typedLines[i]);
    for (const std::string& line : randomLines()) player.send(line);
    expectAllLinesOf(other, player);
}

}  // namespace

// `fork` copies only one thread, so the child process starts the program again.
TEST(Chat, TwoPlayersReadEachOthersLines) {
    const ServerProcess server;
    const Ports ports{.http = server.httpPort(), .chat = server.socketPort()};
    setenv(portsOfServer, format("%d %d", ports.http, ports.chat).c_str(), 1);
    const pid_t otherGame = fork();
    ASSERT_NE(otherGame, -1) << "The second process cannot be started.";
    if (otherGame == 0) {
        execl("/proc/self/exe", "session-tests", "--gtest_also_run_disabled_tests",
              "--gtest_filter=Chat.DISABLED_RunsTheSecondPlayer", nullptr);
        _exit(1);
    }
    chat(ports, "Tansy", "Cobb");
    int status = -1;
    waitpid(otherGame, &status, 0);
    EXPECT_EQ(status, 0) << "The second player's process has failed.";
}

// Not a test of its own: the test above runs it in the second process.
TEST(Chat, DISABLED_RunsTheSecondPlayer) {
    Ports ports;
    const char* text = getenv(portsOfServer);
    ASSERT_TRUE(text && std::sscanf(text, "%d %d", &ports.http, &ports.chat) == 2);
    chat(ports, "Cobb", "Tansy");
}
