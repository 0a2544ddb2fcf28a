// The hub unlocks more and more screens as the player's level rises. It announces new screens, and red dots
// mark those with news.
#include <functional>

#include "HubFixture.h"
#include "UI/Hub/HubRing.h"
#include "engine/base/Format.h"

namespace {

class HubUnlockTest : public HubFixture {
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

TEST_F(HubUnlockTest, TheProfileAndTasksUnlockAtTheirLevels) {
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

TEST_F(HubUnlockTest, EachTypeOfFightUnlocksAtItsLevel) {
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

TEST_F(HubUnlockTest, NewlyUnlockedScreensAreAnnouncedOneByOne) {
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

class RedDotTest : public HubUnlockTest {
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

}  // namespace
