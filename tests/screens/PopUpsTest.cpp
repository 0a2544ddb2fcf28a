// Small pop-ups: the settings, the pages with rules, and the notice about a new version.
#include "LayoutNames.h"
#include "ScreenFixture.h"
#include "SystemManager.h"
#include "UI/HelpUILayer/ExplainLayer.h"
#include "UI/HelpUILayer/NovatioNecessariaLayer.h"

namespace {

// Returning to the login calls `clearSelf`, even if the settings are closed.
using SettingsTest = ScreenTest;

TEST_F(SettingsTest, ClearSelfDoesNothingWithoutSettings) {
    SystemManager::getInstance()->clearSelf();
    EXPECT_FALSE(SystemManager::getInstance()->settingsLayer);
}

TEST_F(SettingsTest, ClearSelfClosesTheSettings) {
    auto* manager = SystemManager::getInstance();
    auto* settings = Node::create();
    screen->addChild(settings);
    manager->settingsLayer = settings;
    manager->clearSelf();
    EXPECT_FALSE(manager->settingsLayer);
    EXPECT_FALSE(settings->getParent());
}

class RulesTest : public ScreenTest {
protected:
    WeakPtr<ExplainLayer> open(int number) {
        WeakPtr<ExplainLayer> page = ExplainLayer::create(number);
        screen->addChild(page);
        letScreenChange();
        return page;
    }

    static constexpr int pages = 5;
};

TEST_F(RulesTest, EveryPageClosesAfterATapOutside) {
    constexpr Vec2 onThePage{667, 375}, outside{30, 375};
    for (int number = 0; number < pages; ++number) {
        SCOPED_TRACE(number);
        const WeakPtr<ExplainLayer> page = open(number);
        tap(onThePage);
        EXPECT_TRUE(page);
        tap(outside);
        EXPECT_FALSE(page);
    }
}

TEST_F(RulesTest, EveryPageClosesAfterATapOnTheBackButton) {
    for (int number = 0; number < pages; ++number) {
        const WeakPtr<ExplainLayer> page = open(number);
        tap(closeBoxButton);
        EXPECT_FALSE(page) << number;
    }
}

// The button of this notice opens the download of the new version. The notice must stay open, because the old
// version no longer works.
class VersionNoticeTest : public ScreenTest {
protected:
    void openNotice(const Callback& callback) {
        screen->addChild(NovatioNecessariaLayer::create(callback));
        letScreenChange();
    }

    static constexpr const char* downloadButton = "btn_GM";
};

TEST_F(VersionNoticeTest, EveryTapOnTheButtonCallsBackAndLeavesTheNoticeOpen) {
    openNotice({&listener, &Listener::yes});
    for (int taps = 1; taps <= 2; ++taps) {
        tapAndWait(downloadButton);
        EXPECT_EQ(listener.yesses, taps);
        EXPECT_TRUE(isShown(downloadButton));
    }
}

TEST_F(VersionNoticeTest, ANoticeWithoutACallbackStaysOpenWhenTapped) {
    openNotice(nullptr);
    tapAndWait(downloadButton);
    EXPECT_TRUE(isShown(downloadButton));
}

}  // namespace
