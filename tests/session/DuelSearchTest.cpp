// Searching for a duel on the ladder while another player is there, and leaving the search.
#include "DuelFixture.h"

namespace {

// After each test, the player is back at the team, no duel has counted, and the next battle works.
class DuelSearchTest : public DuelFixture {
protected:
    void TearDown() override {
        returnToTeam();
        EXPECT_FALSE(game->isRealPvp);
        EXPECT_FALSE(game->pvpWaiting);
        EXPECT_EQ(stored()["ladder"]["duels"].number(), 0);
        expectNormalBattle();
    }
};

TEST_F(DuelSearchTest, ThePlayerCanStopTheSearch) {
    reachSearch();
    tap(barBackButton);
}

TEST_F(DuelSearchTest, ThePlayerCanStillLeaveWhenAnOpponentHasBeenFound) {
    reachOpponentFound();
    tap(barBackButton);
}

TEST_F(DuelSearchTest, TheSearchContinuesIfTheFoundOpponentLeaves) {
    reachOpponentFound();
    EXPECT_FALSE(isShown(rulesButton));
    disconnectOpponent();
    EXPECT_TRUE(playWithServer([] { return isShown(rulesButton); }));
    EXPECT_TRUE(isShown("Looking for somebody like you..."));
    tap(barBackButton);
}

TEST_F(DuelSearchTest, TheRulesCanBeRead) {
    reachSearch();
    awaitShown(rulesButton);
    tapAndWait(rulesButton);
    EXPECT_TRUE(isShown("Safe steps"));
    tapAndWait(closeBoxButton);
    tap(barBackButton);
}

}  // namespace
