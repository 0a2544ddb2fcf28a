// Small pop-ups: the settings, the pages with rules, and the notice about a new version.
#include "ScreenFixture.h"
#include "SystemManager.h"
#include "UI/HelpUILayer/ExplainLayer.h"
#include "UI/HelpUILayer/NovatioNecessariaLayer.h"

namespace {

using PopUpsTest = ScreenTest;

// The game then calls `clearSelf`.
TEST_F(PopUpsTest, TheSettingsCloseBeforeTheGameReturnsToTheLogin) {
    auto* manager = SystemManager::getInstance();
    manager->clearSelf();  // without settings, this does nothing
    auto* settings = Node::create();
    screen->addChild(settings);
    manager->settingsLayer = settings;
    manager->clearSelf();
    EXPECT_FALSE(manager->settingsLayer);
    EXPECT_FALSE(settings->getParent());
}

TEST_F(PopUpsTest, TheRulesCloseAfterATapOutsideOrOnTheBackButton) {
    const Vec2 onThePage(667, 375), outside(30, 375);
    constexpr int pages = 5;
    for (int number = 0; number < pages; ++number) {
        SCOPED_TRACE(number);
        const auto open = [&] {
            WeakPtr<ExplainLayer> page = ExplainLayer::create(number);
            screen->addChild(page);
            wait(0.1);
            return page;
        };
        const WeakPtr<ExplainLayer> page = open();
        tap(onThePage);
        EXPECT_TRUE(page);
        tap(outside);
        EXPECT_FALSE(page);

        const WeakPtr<ExplainLayer> openedAgain = open();
        tap("Button_FH");  // the back button
        EXPECT_FALSE(openedAgain);
    }
}

// The button opens the download of the new version. The notice must stay, because the old version no longer
// works.
TEST_F(PopUpsTest, TheVersionNoticeStaysOpenAfterATap) {
    constexpr const char* button = "btn_GM";
    for (const Callback& callback : {Callback(&listener, &Listener::yes), Callback()}) {
        const bool hasCallback = static_cast<bool>(callback);
        listener.yesses = 0;
        auto* notice = NovatioNecessariaLayer::create(callback);
        screen->addChild(notice);
        for (int taps = 1; taps <= 2; ++taps) {
            wait(0.1);
            tap(button);
            wait(0.1);
            EXPECT_TRUE(shown(button));
            EXPECT_EQ(listener.yesses, hasCallback ? taps : 0);
        }
        notice->removeFromParent();
    }
}

}  // namespace
