// The hub: its buttons, the screens that unlock at a level, red dots, and the awards that are waiting after a
// login.
#include <functional>

#include "HubFixture.h"
#include "Tools/AudioManager.h"
#include "UI/Hub/HubRing.h"
#include "engine/base/Format.h"
#include "engine/scene/Layer.h"

namespace {

class HubScreenTest : public HubFixture {
protected:
    // The button must be locked one level earlier.
    void expectUnlock(const std::function<Vec2()>& placeOfButton, int level, int newStage) {
        startAs(format(R"({"lv":%d})", level - 1));
        tapAndWait(placeOfButton());
        EXPECT_EQ(stage(), Stage::Hub);
        startAs(format(R"({"lv":%d})", level));
        tapAndWait(placeOfButton());
        EXPECT_EQ(stage(), newStage);
    }

    struct LockedFeatures {
        std::vector<std::string> atLogin, now;
    };
    void setLocked(const LockedFeatures& features) const {
        game->closedFlagsAtLogin = features.atLogin;
        game->myMaster->closeFlags = features.now;
    }
};

TEST_F(HubScreenTest, TheHubPlaysItsMusic) {
    EXPECT_TRUE(AudioManager::getInstance()->getAudioCurrentPath().ends_with("bgm_main.mp3"));
}

// --- Buttons

TEST_F(HubScreenTest, EachButtonOpensItsScreen) {
    const struct {
        const char* button;
        int screen;
    } cases[] = {{heroButton, Stage::Profile},       {cardsButton, Stage::Handbook},
                 {tasksButton, Stage::Tasks},        {packsButton, Stage::CardDraw},
                 {eventsButton, Stage::Activities},  {shopButton, Stage::Store},
                 {chestsButton, Stage::LadderChests}};
    for (const auto& one : cases) {
        SCOPED_TRACE(one.button);
        tap(one.button);
        awaitStage(one.screen);
        openHub();
    }
}

TEST_F(HubScreenTest, EachCurrencyOpensItsShopTab) {
    tap(goldButton);
    awaitStage(Stage::Store);
    EXPECT_EQ(game->storeTab, ShopTab::Gold);
    openHub();
    tap(diamondsButton);
    awaitStage(Stage::Store);
    EXPECT_EQ(game->storeTab, ShopTab::Diamonds);
}

TEST_F(HubScreenTest, ADoubleTapOpensABoxOnce) {
    const auto boxes = [] { return SceneManager::getInctanse()->m_curLayer->getChildren().size(); };
    for (const char* button :
         {chatButton, settingsButton, lettersButton, playerButton, staminaButton, friendsButton}) {
        SCOPED_TRACE(button);
        const auto before = boxes();
        tap(button);
        tap(button);  // the new box covers the button
        EXPECT_EQ(boxes(), before + 1);
        EXPECT_EQ(stage(), Stage::Hub);
        openHub();
    }
}

// When the shop opens, its goods slide under the finger that has just tapped the hub's button. If this finger
// moves, the player must not buy anything by accident.
TEST_F(HubScreenTest, DraggingTheShopsGoodsMovesThemAndBuysNothing) {
    constexpr float distance = 200, secondsUntilGoodsRest = 1;
    const int diamonds = game->myMaster->diamond;
    const Vec2 button = placeOf(shopButton), target = button - Vec2(distance, 0);
    tapAndWait(button);
    ASSERT_EQ(stage(), Stage::Store);
    const float before = placeOf(buyButton).x;
    openHub();
    tap(button);
    drag(button, target, TouchPhase::Cancelled);  // After a cancelled touch, the goods do not glide further.
    play(secondsUntilGoodsRest);
    EXPECT_NEAR(placeOf(buyButton).x, before - distance, 1);
    drag(button, target);
    play(secondsUntilGoodsRest);
    EXPECT_EQ(game->myMaster->diamond, diamonds) << "The player has bought something.";
}

// --- What is unlocked

TEST_F(HubScreenTest, TheProfileAndTasksUnlockAtTheirLevels) {
    const struct {
        const char* button;
        int level, stage;
    } screens[] = {{.button = heroButton, .level = game->openCharactorLv, .stage = Stage::Profile},
                   {.button = tasksButton, .level = game->openTaskLv, .stage = Stage::Tasks}};
    for (const auto& one : screens) {
        SCOPED_TRACE(one.button);
        expectUnlock([&] { return placeOf(one.button); }, one.level, one.stage);
    }
}

TEST_F(HubScreenTest, EachTypeOfFightUnlocksAtItsLevel) {
    // While the ladder is locked, the ring begins with another type of fight in front.
    const auto placeOnRing = [this](int type) {
        constexpr Vec2 places[] = {ring::front, ring::left, ring::behind, ring::right};
        const int turns = type - game->hubPageIndex;  // from the front
        return places[(turns + HubRing::count) % HubRing::count];
    };
    const struct {
        const char* what;
        int type, level, stage;
    } fights[] = {{.what = "the ladder",
                   .type = HubRing::Ladder,
                   .level = game->openPvpLv,
                   .stage = Stage::TeamFormation},
                  {.what = "the city war",
                   .type = HubRing::CityWar,
                   .level = game->openInvadeLv,
                   .stage = Stage::CityWar},
                  {.what = "the arena",
                   .type = HubRing::Arena,
                   .level = game->openArenaLv,
                   .stage = Stage::ArenaEntrance}};
    for (const auto& one : fights) {
        SCOPED_TRACE(one.what);
        expectUnlock([&] { return placeOnRing(one.type); }, one.level, one.stage);
    }
}

TEST_F(HubScreenTest, NewlyUnlockedScreensAreAnnouncedOneByOne) {
    using Features = std::vector<std::string>;
    constexpr float announcementSeconds = 5;
    const auto expectAnnouncement = [this](const char* feature, const Features& notAnnounced) {
        SCOPED_TRACE(feature);
        EXPECT_TRUE(playUntil([&] { return game->closedFlagsAtLogin == notAnnounced; }));
        tap(ring::front);
        EXPECT_EQ(stage(), Stage::Hub) << "The announcement must block other touches.";
    };
    setLocked({.atLogin = {"pvp", "task", "gacha"}, .now = {}});
    openHub();
    expectAnnouncement("task", {"pvp", "gacha"});
    expectAnnouncement("pvp", {"gacha"});  // packs are never announced
    play(announcementSeconds);
    tapAndWait(ring::front);
    EXPECT_EQ(stage(), Stage::TeamFormation);
}

// --- Red dots

class RedDotTest : public HubScreenTest {
protected:
    // Returns the features whose dots are visible, in the order of the dots (`redDots` in `HubSigns.cpp`).
    static std::vector<std::string> dots() {
        constexpr const char* features[] = {"charactor", "task",       "gacha",      "cards",
                                            "invade",    "launchgift", "launchgift", "mail"};
        std::vector<std::string> visible;
        for (size_t i = 0; i < std::size(features); ++i) {
            if (isShown(format("Image_R%d", i))) visible.emplace_back(features[i]);
        }
        return visible;
    }
};

TEST_F(RedDotTest, DotsMarkScreensWithNews) {
    using Features = std::vector<std::string>;
    for (const Features& news : {Features{}, {"mail"}, {"gacha"}, {"charactor", "task", "cards", "invade"}}) {
        game->myMaster->flags = news;
        openHub();
        EXPECT_EQ(dots(), news);
    }
}

TEST_F(RedDotTest, GiftsForNewPlayersHaveTwoButtonsAndTwoDots) {
    game->myMaster->flags = {"launchgift"};
    openHub();
    EXPECT_EQ(dots(), (std::vector<std::string>{"launchgift", "launchgift"}));
}

TEST_F(RedDotTest, LockedScreensHaveNoDot) {
    const std::vector<std::string> withNews{"task", "gacha"};
    game->myMaster->flags = withNews;
    setLocked({.atLogin = withNews, .now = {"task"}});
    openHub();
    EXPECT_EQ(dots(), (std::vector<std::string>{"gacha"})) << "Packs are never locked.";
}

// --- The player

TEST_F(HubScreenTest, StaminaRefillsOnScreen) {
    constexpr int tenMinutes = 600;
    const int full = game->myMaster->maxStamina;
    game->myMaster->stamina = full - 1;
    game->nextRecoverStaminaTime = game->getTimeStamp() + tenMinutes;
    tapAndWait(playerButton);
    EXPECT_EQ(textIn(staminaText), format("%d/%d", full - 1, full));
    EXPECT_FALSE(isShown("Full"));
    letTimePass(tenMinutes);
    EXPECT_EQ(textIn(staminaText), format("%d/%d", full, full));
    EXPECT_TRUE(isShown("Full"));
}

// Players may share screenshots of their profile, and a guest's uid is their password.
TEST_F(HubScreenTest, TheProfileDoesNotShowTheUid) {
    tap(playerButton);
    EXPECT_NE(textIn(idText), "");
    EXPECT_EQ(textIn(idText).find(game->myMaster->uid), std::string::npos);
}

TEST_F(HubScreenTest, TheHighestLevelShowsNoExperience) {
    const auto openPlayerOfLevel = [this](int level) {
        startAs(format(R"({"lv":%d,"exp":99999})", level));
        tapAndWait(playerButton);
        EXPECT_EQ(textIn(playerLevelText), std::to_string(level));
    };
    openPlayerOfLevel(39);
    EXPECT_NE(textIn(experienceText), "");
    openPlayerOfLevel(40);
    EXPECT_EQ(textIn(experienceText), "");
}

// --- Awards after a login

class LoginAwardTest : public HubScreenTest {
protected:
    void addAward(const char* title) const {
        LoginAward& award = game->loginAwards.emplace_back();
        award.title = title;
        award.award = {{"coin", 5, ""}};
    }
};

TEST_F(LoginAwardTest, AwardsAreShownOneByOne) {
    for (const char* title : {"First", "Second", "Third"}) addAward(title);
    openHub();
    for (const char* title : {"First", "Second", "Third"}) {
        EXPECT_TRUE(isShown(title));
        tapAndWait(closeNoticeButton);
        EXPECT_FALSE(isShown(title));
    }
    tapAndWait(ring::front);
    EXPECT_EQ(stage(), Stage::TeamFormation);
}

TEST_F(LoginAwardTest, TheHeroSaleOfTheArenaComesAfterTheAwards) {
    constexpr int price = 40;
    const std::string shownPrice = std::to_string(price);
    addAward("First");
    game->recommendCardPrice = price;
    game->arenaSelectedCards = {"1_card", "9_card", "3_card", "6_card"};
    openHub();
    EXPECT_FALSE(isShown(shownPrice));
    tapAndWait(closeNoticeButton);
    EXPECT_TRUE(isShown(shownPrice));
    tapAndWait(barBackButton);
    EXPECT_FALSE(isShown(shownPrice));
}

}  // namespace
