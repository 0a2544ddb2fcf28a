// The window of the chat: where it shows lines, and what happens to a line if the connection breaks.
#include <algorithm>

#include "ChatLines.h"
#include "SceneManager.h"
#include "SessionTest.h"
#include "Tools/MultiLanguageTools.h"
#include "UI/Chat/ChatLayer.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/ui/ImageView.h"

namespace {

// Enough words to fill the visible part of the chat.
constexpr const char* cobbsLastLine = "hello";
const std::vector<std::string> cobbsLines{"He", "fills", "the", "whole", "list", cobbsLastLine};

// Tansy has opened the chat, in which Cobb has already written some lines.
class ChatTest : public SessionTest {
protected:
    ChatTest() {
        logInAs({R"({"name":"Cobb","picture":1})"});
        ChatNetWork::getInstance()->connect();
        EXPECT_TRUE(playInRealTimeUntil(isConnected));
        for (const std::string& words : cobbsLines) {
            waitUntilNextLineIsAllowed();
            ChatNetWork::getInstance()->send_chatString(words);
            awaitOwnLine(words);
        }
        logInAs({R"({"name":"Tansy"})"});
        open(Stage::Hub);
        constexpr int inFrontOfHub = 10000;
        window = ChatLayer::create();
        SceneManager::getInctanse()->m_curLayer->addChild(window, inFrontOfHub);
        letPanelsSlideIn();
        EXPECT_TRUE(playInRealTimeUntil(isConnected));
    }
    // Advances both clocks, because the window and the server each accept one line a second.
    void waitUntilNextLineIsAllowed() {
        constexpr float secondsBetweenLines = 1;
        constexpr const char* twoSecondsLater = R"({"add":2})";
        play(secondsBetweenLines);
        control("clock", twoSecondsLater);
    }

    static void type(const std::string& words) {
        constexpr Vec2 inputField{276, 52};
        tap(inputField);
        Input::text(words);
        playFrame();
    }
    // Enter closes the keyboard. It does not send the line.
    static void typeAndPressEnter(const std::string& words) { type(words + "\n"); }
    void sendLine(const std::string& words) {
        type(words);
        tap(sendButton);
        awaitOwnLine(words);
        constexpr float secondsUntilListHasScrolled = 1;
        play(secondsUntilListHasScrolled);
    }
    // True if the chat contains this line and the game recognises it as the player's own.
    static bool hasOwnLine(const std::string& words) {
        return std::ranges::any_of(game->chatList, [&](const ChatContent& line) {
            return line.words == words && line.uid == game->myMaster->uid;
        });
    }
    static void awaitOwnLine(const std::string& words) {
        EXPECT_TRUE(playInRealTimeUntil([&] { return hasOwnLine(words); })) << words;
    }
    static std::string portraitBeside(const std::string& words) {
        constexpr const char* portrait = "Image_TX";
        Node* row = shown(words);
        while (row && !findIfAny(row, portrait)) row = row->getParent();
        return row ? find<ImageView>(row, portrait)->getPicture() : "";
    }

    ChatLayer* window;
};

TEST_F(ChatTest, ADoubleTapSendsALineOnce) {
    const std::string emptyLineWarning = translated("请输入内容!");
    typeAndPressEnter("one");
    tap(sendButton);
    tap(sendButton);
    EXPECT_FALSE(isShown(emptyLineWarning));
    awaitOwnLine("one");
    waitUntilNextLineIsAllowed();
    sendLine("two");  // a copy of the first line would arrive before this line
    EXPECT_EQ(linesOf("Tansy"), (std::vector<std::string>{"one", "two"}));
}

TEST_F(ChatTest, OwnLinesAreOnTheRightAndNewLinesAtTheBottom) {
    sendLine("one");
    const Vec2 othersLine = placeOf(cobbsLastLine), ownLine = placeOf("one");
    EXPECT_LT(othersLine.x, ownLine.x);
    EXPECT_GT(othersLine.y, ownLine.y);
}

TEST_F(ChatTest, EachLineShowsThePortraitOfItsSender) {
    sendLine("one");
    EXPECT_EQ(portraitBeside(cobbsLastLine), "icon_touxiang02.png");
    EXPECT_EQ(portraitBeside("one"), "icon_touxiang01.png");
}

TEST_F(ChatTest, AChatThatIsOpenedTwiceShowsEachLineOnce) {
    ChatNetWork::getInstance()->connect();
    ASSERT_TRUE(playInRealTimeUntil(isConnected));
    sendLine("one");  // After the first line on a new connection, the server sends all lines again.
    waitUntilNextLineIsAllowed();
    sendLine("two");
    EXPECT_EQ(linesOf("Tansy"), (std::vector<std::string>{"one", "two"}));
    EXPECT_EQ(linesOf("Cobb"), cobbsLines);
}

TEST_F(ChatTest, WithoutAConnectionALineStaysInTheInputField) {
    ChatNetWork::getInstance()->terminalProcess();  // breaks the connection
    typeAndPressEnter("one");
    tap(sendButton);
    EXPECT_TRUE(isShown("one"));
    ASSERT_TRUE(playInRealTimeUntil(isConnected));
    letMessageFade();
    tap(sendButton);
    awaitOwnLine("one");
}

TEST_F(ChatTest, ALineReturnsToTheInputFieldIfTheServerDoesNotGetIt) {
    type("one");
    killAndRestartServer([&] {
        // A tap would run more frames, so the game would notice the lost connection before it sends the line.
        window->snedBntCallback(nullptr);
        EXPECT_FALSE(isShown("one"));
    });
    game->chatUrl = format("ws://127.0.0.1:%d/chat/", server.socketPort());  // the server's new port
    constexpr float secondsUntilGameConnectsAgain = 10;
    play(secondsUntilGameConnectsAgain);
    EXPECT_TRUE(playInRealTimeUntil([] { return isShown("one"); }));
    EXPECT_FALSE(hasOwnLine("one")) << "The line is in the input field, not in the chat.";
}

}  // namespace
