// The hub unlocks more and more screens as the player's level rises. It announces new screens, and red dots
// mark those with news.
#include <functional>

#include "HubFixture.h"
#include "UI/Hub/HubRing.h"
#include "engine/base/Format.h"

namespace {

using Features = std::vector<std::string>;

// Each test sets a level or lists of locked features, opens the hub anew, and checks which
// screens, announcements or dots result.
class HubUnlockTest : public HubFixture {
protected:
    // The button must open its screen at this level, but not one level earlier.
    void expectUnlock(const std::function<Vec2()>& placeOfButton, int level, int newStage) {
        // The place is a function because it must be looked up after each log-in: the hub is new,
        // and the ring may start with another type in front. The patch replaces the level 20 that
        // `startAs` sets.
        startAs(format(R"({"lv":%d})", level - 1));
        tapAndWait(placeOfButton());
        EXPECT_EQ(stage(), Stage::Hub);
        startAs(format(R"({"lv":%d})", level));
        tapAndWait(placeOfButton());
        EXPECT_EQ(stage(), newStage);
    }

    // A feature that is in `atLogin` but no longer in `now` has been unlocked since the log-in,
    // which is what the hub announces.
    struct LockedFeatures {
        Features atLogin, now;
    };
    // Call `openHub` afterwards, as the tests do, so that the hub starts with these lists. A new
    // log-in with `startAs` would come too late for them.
    void setLocked(const LockedFeatures& features) const {
        game->closedFlagsAtLogin = features.atLogin;
        game->myMaster->closeFlags = features.now;
    }
};

TEST_F(HubUnlockTest, TheProfileAndTasksUnlockAtTheirLevels) {
    const struct {
        const char* button;
        // The levels come from the game's own settings, so the test still fits when these change.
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
        const int turnsFromFront = type - game->hubPageIndex;
        // Adding the count keeps the index from becoming negative. With type 1 in front, type 0
        // gives (-1 + 4) % 4 = 3, the place on the right.
        return places[(turnsFromFront + HubRing::count) % HubRing::count];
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
    constexpr float announcementSeconds = 5;
    const auto expectAnnouncement = [this](const char* feature, const Features& stillToAnnounce) {
        SCOPED_TRACE(feature);
        // The hub removes a feature from the list when it announces it, so the shrinking list
        // shows whose turn it is. The task comes first although "pvp" is ahead of it in the list.
        EXPECT_TRUE(playUntil([&] { return game->closedFlagsAtLogin == stillToAnnounce; }));
        // The ladder is already unlocked here, so without the announcement this tap would open the
        // team screen.
        tap(ring::front);
        EXPECT_EQ(stage(), Stage::Hub) << "The announcement must block other touches.";
    };
    setLocked({.atLogin = {"pvp", "task", "gacha"}, .now = {}});
    openHub();
    expectAnnouncement("task", {"pvp", "gacha"});
    expectAnnouncement("pvp", {"gacha"});  // packs are never announced
    // Lets the last announcement end. After that, the same tap must work, even though "gacha" is
    // still in the list.
    play(announcementSeconds);
    tapAndWait(ring::front);
    EXPECT_EQ(stage(), Stage::TeamFormation);
}

// --- Red dots

class RedDotTest : public HubUnlockTest {
protected:
    // Returns the features whose dots are visible, in the order of the dots (`redDots` in `HubSigns.cpp`).
    static Features dots() {
        // The position in this array is the number in the picture's name: "mail" is `Image_R7`.
        // The gifts appear twice because two dots stand for them.
        constexpr const char* features[] = {"charactor", "task",       "gacha",      "cards",
                                            "invade",    "launchgift", "launchgift", "mail"};
        Features visible;
        for (size_t i = 0; i < std::size(features); ++i) {
            if (isShown(format("Image_R%d", i))) visible.emplace_back(features[i]);
        }
        return visible;
    }
};

TEST_F(RedDotTest, DotsMarkScreensWithNews) {
    // The features must be listed in the order of the dots, because the comparison includes the
    // order. The empty list checks that no dot is visible without news.
    for (const Features& news : {Features{}, {"mail"}, {"gacha"}, {"charactor", "task", "cards", "invade"}}) {
        game->myMaster->flags = news;
        openHub();
        EXPECT_EQ(dots(), news);
    }
}

TEST_F(RedDotTest, BothButtonsThatLeadToTheGiftsHaveADot) {
    game->myMaster->flags = {"launchgift"};
    openHub();
    EXPECT_EQ(dots(), (Features{"launchgift", "launchgift"}));
}

TEST_F(RedDotTest, LockedScreensHaveNoDot) {
    const Features withNews{"task", "gacha"};
    game->myMaster->flags = withNews;
    // Both features have news and were locked at the log-in, but only the task is still locked
    // now, so only its dot must be missing.
    setLocked({.atLogin = withNews, .now = {"task"}});
    openHub();
    EXPECT_EQ(dots(), (Features{"gacha"})) << "Packs are never locked.";
}

}  // namespace
