// The list of the best players on the ladder.
#include "SessionTest.h"
#include "engine/base/Format.h"

namespace {

class LeaderboardTest : public SessionTest {};

TEST_F(LeaderboardTest, TheLeaderboardShowsThePlayersRank) {
    // Each login adds another player to the server, and these three stay there as rivals for the
    // cases below.
    for (int points : {40, 30, 20})
        logInAs({format(R"({"name":"Rival %d","lv":20,"ladder":{"points":%d,"duels":1}})", points, points)});
    // The order matters, because the player of each case stays on the list too. The second one
    // finds 50, 40, 30 and 20 points ahead of their 10 and is fifth.
    const struct {
        const char* ladder;
        int rank;  // 0 before the first duel
    } cases[] = {
        {.ladder = R"({"points":50,"duels":1})", .rank = 1},
        {.ladder = R"({"points":10,"duels":1})", .rank = 5},  // after the rivals and the previous player
        {.ladder = R"({"points":0,"duels":0})", .rank = 0}};
    for (const auto& one : cases) {
        SCOPED_TRACE(one.ladder);
        logInAs({format(R"({"lv":20,"ladder":%s})", one.ladder)});
        requests->send_checkPvp();
        awaitShown(rankingButton);
        tapAndWait(rankingButton);
        EXPECT_EQ(game->selfRank, one.rank);
        // The number is hidden both for ranks 1 to 3 and for rank 0, which has the text "Unranked"
        // instead.
        EXPECT_EQ(isShown(rankText), one.rank > 3) << "The first three have medals instead.";
        EXPECT_EQ(isShown("Unranked"), one.rank == 0);
        EXPECT_TRUE(isShown("Rival 20"));
        tapAndWait(backButton);
        EXPECT_FALSE(isShown("Rival 20"));
    }
}

}  // namespace
