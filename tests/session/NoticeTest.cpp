// The notices that the server sends before the login.
#include "SessionTest.h"
#include "SystemManager.h"
#include "engine/io/KeyValueStore.h"
#include "engine/ui/RichText.h"
#include "engine/ui/ScrollView.h"

namespace {

class NoticeTest : public SessionTest {};

TEST_F(NoticeTest, TheRequestForNoticesContainsTheGamesVersion) {
    // Removes the requests of the set-up, so that lastRequest() cannot return one of them.
    forgetRequests();
    requests->send_GetNotice();
    settle();
    EXPECT_EQ(
        lastRequest(),
        R"({"platform":"android","version":"1.0.11","channel":"","resource_version":"13","arena":"iOS_Asia"})");
}

TEST_F(NoticeTest, TheNoticeScreenShowsTheServersText) {
    EXPECT_EQ(SystemManager::getInstance()->notices.size(), 2u);
    open(Stage::Notices);
    for (const char* words : {"Welcome", "Today on the coast", "somebody has to light the lamps.", okButton})
        EXPECT_TRUE(isShown(words)) << words;
}

// The first notice is open at once, so it counts as read.
TEST_F(NoticeTest, ANoticeLosesItsMarkWhenItHasBeenRead) {
    // The first notice is read by opening the screen, so the second one alone keeps the sign
    // visible.
    constexpr const char* titleOfSecondNotice = "What is in the packs";
    open(Stage::Notices);
    EXPECT_TRUE(isShown(unreadNoticeSign));
    tap(titleOfSecondNotice);
    open(Stage::Notices);
    EXPECT_FALSE(isShown(unreadNoticeSign));
}

// The title of a notice is the key under which the game remembers that the player has read it.
TEST_F(NoticeTest, ANoticeCannotOverwriteASetting) {
    constexpr const char* keyOfCards = "cardJson";
    auto* settings = KeyValueStore::getInstance();
    settings->setString(keyOfCards, "the table of cards");
    // The last notice is used because it is still unread, so the tap below is what records it as
    // read. If the bare title were the key, that record would replace the table.
    SystemManager::getInstance()->notices.back().title = keyOfCards;
    open(Stage::Notices);
    tap(keyOfCards);
    EXPECT_EQ(settings->getString(keyOfCards), "the table of cards");
}

class NoticeScrollTest : public SessionTest {
protected:
    // Builds a JSON array of `lines` equal records and puts it into the first notice, the one that
    // is open at once. It has to run before the other helpers, because they use `view` and `text`,
    // which are found here.
    void openNotice(int lines) {
        constexpr const char* line = R"({"content":"The lamps are lit.#"})";  // "#" is a line break
        std::string notice = line;
        for (int i = 1; i < lines; ++i) notice += std::string(",") + line;
        // The content is replaced before the screen opens, because the screen builds its text from
        // it.
        SystemManager::getInstance()->notices.front().content = R"({"data":[)" + notice + "]}";
        open(Stage::Notices);
        view = dynamic_cast<ScrollView*>(shown("ScrollView_1"));
        ASSERT_TRUE(view);
        text = dynamic_cast<RichText*>(view->getContainer()->getChildren().back());
        ASSERT_TRUE(text);
    }
    static void scrollToEnd() {
        constexpr int drags = 8;           // more than enough for 40 lines
        constexpr float glideSeconds = 1;  // after each drag
        for (int i = 0; i < drags; ++i) {
            // Each drag moves the finger up by 700 - 250 = 450, so eight drags cover 3600 even
            // without the glide.
            drag({800, 250}, {800, 700});
            play(glideSeconds);
        }
    }
    // Adds the scroll offset to the text's place in the container, which gives its height above
    // the lower edge of the view: 0 is that edge, and the view's height is the upper one.
    float topOfText() const { return text->getPositionY() + view->getContentOffset().y; }
    // The text hangs down from its position. With its top at 900 and a height of 900, it ends at
    // 0.
    float bottomOfText() const { return topOfText() - text->getTextSize().height; }

    ScrollView* view = nullptr;
    RichText* text = nullptr;
};

TEST_F(NoticeScrollTest, AShortNoticeStaysAtTheTop) {
    openNotice(1);
    scrollToEnd();
    // One line is shorter than the view, so after all the drags it must be back at the upper edge.
    EXPECT_NEAR(topOfText(), view->getViewSize().height, 1);
}

TEST_F(NoticeScrollTest, ALongNoticeScrollsToTheEndOfItsText) {
    openNotice(40);
    scrollToEnd();
    // The last line rests on the lower edge: it is neither cut off nor followed by empty space.
    EXPECT_NEAR(bottomOfText(), 0, 1);
}

}  // namespace
