// Fighting back in the city war: the player raids somebody who has raided them before.
#include "WarFixture.h"

namespace {

// Tansy has raided Cobb once. Moss has raided him three times, but Cobb has already taken revenge on Moss.
// Tansy is neither first nor last in Cobb's log, so the game must find the right row.
class RevengeTest : public WarFixture {
protected:
    RevengeTest() {
        const std::string moss = startAs(R"({"name":"Moss"})");
        tansy = startAs(R"({"name":"Tansy"})");
        const std::string raidByMoss = format(R"({"attacker":"%s","name":"Moss","isAnswered":true})", moss);
        const std::string raidByTansy = format(R"({"attacker":"%s","name":"Tansy"})", tansy);
        startAs(format(R"({"name":"Cobb","war":{"log":[%s,%s,%s,%s]}})", raidByMoss, raidByMoss, raidByTansy,
                       raidByMoss));
        openWar();
    }
    static void tapFightBack() {
        tap(raidLogButton);
        awaitShown("Tansy");
        tap(fightBackButton);
    }

    std::string tansy;  // her uid
};

TEST_F(RevengeTest, ThePlayerCannotFightBackAgainstAProtectedAttacker) {
    constexpr int secondsShownAsTwoHours = 5000;  // Hours are rounded up.
    changePlayer(tansy,
                 format(R"({"war":{"shield":%ld}})", game->getTimeStampStr() + secondsShownAsTwoHours));
    tapFightBack();
    EXPECT_TRUE(isShown("This city is protected for another 2 hours."));
}

TEST_F(RevengeTest, ThePlayerCanFightBackOnceForEachRaid) {
    tapFightBack();
    fight(Outcome::Victory);
    EXPECT_EQ(storedPlayer(tansy)["war"]["log"].size(), 1) << "Cobb has attacked Tansy, not Moss.";
    tap(raidLogButton);
    awaitShown("Tansy");
    EXPECT_FALSE(isShown(fightBackButton));
    EXPECT_FALSE(isShown("Fight back")) << "the button's text";
    expectServerAgrees();
}

TEST_F(RevengeTest, ASuccessfulDefenceBringsTokens) {
    tapFightBack();
    fight(Outcome::Defeat);
    continueAs(tansy);
    openWar();
    EXPECT_GT(game->cityWarInfo->invadeJeton, 0);
    tap(raidLogButton);
    awaitShown("Cobb");
    EXPECT_EQ(textIn(tokensText), std::to_string(game->cityWarInfo->invadeJeton));
}

}  // namespace
