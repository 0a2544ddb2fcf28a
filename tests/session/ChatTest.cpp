#include <sys/wait.h>

#include <algorithm>
#include <functional>
#include <thread>

#include "NetWork/ChatNetWork.h"
#include "SessionTest.h"
#include "engine/scene/Director.h"

namespace {

bool waitFor(const std::function<bool()>& isThere) {
    for (int i = 0; i < 1000 && !isThere(); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        Director::getInstance()->step(1.f / 60);
    }
    return isThere();
}

bool isConnected() {
    return !ChatNetWork::getInstance()->isSocketClosed;
}

bool hasRead(const std::string& name, const std::string& words, bool isOwn) {
    const CGameData* game = CGameData::getInstance();
    return std::any_of(game->chatList.begin(), game->chatList.end(), [&](const ChatContent& line) {
        return line.name == name && line.words == words && (line.uid == game->myMaster->uid) == isOwn;
    });
}

// Comes to the chat, greets and waits for the other's greeting.
bool greets(ServerProcess& server, const std::string& name, const std::string& other) {
    Player player(server);
    player.logInAs({R"({"name":")" + name + "\"}"});
    auto* chat = ChatNetWork::getInstance();
    chat->connect();
    if (!waitFor(isConnected)) return false;
    chat->send_chatString("It is " + name);
    bool isDone = waitFor(
        [&] { return hasRead(name, "It is " + name, true) && hasRead(other, "It is " + other, false); });
    chat->close(true);
    return isDone;
}

}  // namespace

TEST(Chat, JoinsTwoPlayersAtTwoGames) {
    ServerProcess server;
    const pid_t friendly = fork();
    if (friendly == 0) _exit(greets(server, "Cobb", "Tansy") ? 0 : 1);
    EXPECT_TRUE(greets(server, "Tansy", "Cobb"));
    int status = -1;
    waitpid(friendly, &status, 0);
    EXPECT_EQ(status, 0);
}

TEST_F(SessionTest, AChatThatIsOpenedTwiceBringsEachLineOnce) {
    logInAs({R"({"name":"Tansy"})"});
    auto* chat = ChatNetWork::getInstance();
    for (int i = 0; i < 2; ++i) {
        chat->connect();
        ASSERT_TRUE(waitFor(isConnected));
    }
    for (const char* words : {"one", "two"}) {  // the first is answered with the whole history
        control("clock", R"({"add":2})");
        chat->send_chatString(words);
        EXPECT_TRUE(waitFor([&] { return hasRead("Tansy", words, true); }));
    }
    play(0.2f);
    EXPECT_EQ(game->chatList.size(), 2u);
    chat->close(true);
}
