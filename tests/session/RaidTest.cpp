// Raids in the city war: searching for a victim and taking gold.
#include "WarFixture.h"

namespace {

// `findCobb` leaves the game logged in as Tansy with Cobb as her opponent, and keeps his uid in
// `cobb`. A test can therefore raid as Tansy and afterwards look at the result through the
// victim's eyes.
class RaidTest : public WarFixture {
protected:
    static constexpr int goldAfterRaid = 9800;  // A raid takes 2% of the victim's 10000 gold.

    // Creates the victim Cobb and logs in as Tansy, who searches until she finds him.
    void findCobb() {
        // The uid must be kept here, because the next `startAs` replaces Cobb as the current
        // player. `continueAs` and `changePlayer` need it later.
        cobb = startAs(
            R"({"name":"Cobb","coin":10000,"war":{"cup":100,"watch":{"cards":["1_card","","",""]}}})");
        startAs(R"({"name":"Tansy"})");
        openWar();
        constexpr int mostSearches = 10;  // The server may offer other opponents first.
        const auto isFound = [this] { return game->cityWarInfo->opponent.name == "Cobb"; };
        // The opponent is checked before each search, so Cobb is not searched away once he has
        // been found. If ten searches do not find him, the loop ends and the assertion below
        // fails.
        for (int i = 0; i < mostSearches && !isFound(); ++i) searchVictim();
        ASSERT_TRUE(isFound());
    }

    // Returns an absolute time on the game's own clock. Negative seconds give a moment in the
    // past: `timeIn(-3600)` is one hour ago.
    int timeIn(int seconds) const { return static_cast<int>(game->getTimeStampStr()) + seconds; }

    std::string cobb;  // his uid
};

TEST_F(RaidTest, ARaidTakesGoldAndAppearsInTheVictimsLog) {
    findCobb();
    tap(raidButton);
    fight(Outcome::Victory);

    // From here on, `game->myMaster` is the victim, so the next line checks his gold and not that
    // of the raider.
    continueAs(cobb);
    EXPECT_EQ(game->myMaster->coin, goldAfterRaid);
    openWar();
    EXPECT_TRUE(isShown(unreadRaidsSign));
    tap(raidLogButton);
    awaitShown("Tansy");
    EXPECT_TRUE(isShown("Just now"));
    tapAndWait(barBackButton);
    EXPECT_FALSE(isShown(unreadRaidsSign));
}

TEST_F(RaidTest, TheSearchShowsTheGainsAndLossesOfARaid) {
    findCobb();
    constexpr const char *cupsForVictory = "Text_JBIC", *cupsForDefeat = "Text_JBIC1",
                         *reputation = "Text_DB_0";
    const Opponent& victim = game->cityWarInfo->opponent;
    EXPECT_EQ(textIn(cupsForVictory), std::to_string(victim.winCup));
    // The text has the opposite sign of the field: a `loseCup` of -7 must appear as "7".
    EXPECT_EQ(textIn(cupsForDefeat), std::to_string(-victim.loseCup));
    EXPECT_EQ(textIn(tokensText), std::to_string(victim.winJeton));
    EXPECT_EQ(textIn(reputation), std::to_string(victim.winReputation));
}

TEST_F(RaidTest, AnOpponentDisappearsWhenTheTimeForARaidIsOver) {
    startAs();
    openWar();
    searchVictim();
    // Ends the time for the raid at once, so that the test need not wait for the real deadline.
    game->cityWarInfo->opponent.expireTime = timeIn(0);
    awaitHidden(raidButton);
    searchVictim();  // fails if the player cannot find another opponent
}

// The opponent is protected because another player has won against them in the meantime.
TEST_F(RaidTest, ReplacingAProtectedOpponentIsFree) {
    constexpr const char* protectedForYears = R"({"war":{"shield":9999999999}})";
    constexpr const char* refusalOfRaid = "This city is protected. Search for another.";
    findCobb();
    // The shield comes after the search, so Tansy's screen still offers the raid. The refusal
    // appears only when she presses start.
    changePlayer(cobb, protectedForYears);
    tap(raidButton);
    awaitStage(Stage::TeamFormation);
    pressStart();
    closeMessage(refusalOfRaid);
    tap(backButton);
    awaitWar();
    EXPECT_FALSE(isShown(raidButton));
    // The gold is read after the refusal, so the comparison covers nothing but the search for a
    // replacement. Such a search otherwise costs `refreshCoin`.
    const int gold = game->myMaster->coin;
    searchVictim();
    EXPECT_EQ(game->myMaster->coin, gold);
}

TEST_F(RaidTest, TheShieldIsShownUntilItEnds) {
    constexpr int hour = 60 * 60;
    startAs();
    openWar();
    EXPECT_FALSE(isShown(shieldSign));
    game->cityWarInfo->shieldTime = timeIn(hour);
    awaitShown(shieldSign);
    // Zero lies in the past, so it ends the shield that would have lasted another hour.
    game->cityWarInfo->shieldTime = 0;
    awaitHidden(shieldSign);
}

TEST_F(RaidTest, TheCountdownToTheWeeklyRewardDisappearsAfterTheReward) {
    constexpr const char* countdown = "Next war reward in";
    constexpr int hour = 60 * 60;
    startAs();
    openWar();
    EXPECT_TRUE(isShown(countdown));
    game->cityWarInfo->awardTime = timeIn(-hour);  // until then, the screen shows "0h"
    awaitHidden(countdown);
}

// --- Failed requests

struct WarRequest {
    // The button sends the request to `path`, and `shownAfterwards` is what appears on the screen
    // once the reply has been applied.
    const char *button, *path, *shownAfterwards;
};
constexpr WarRequest warRequests[] = {
    {.button = searchVictimButton, .path = "api/invade/find_opponent", .shownAfterwards = raidButton},
    {.button = raidLogButton, .path = "api/invade/history", .shownAfterwards = "Log_Up.csb"}};

class FailedWarRequestTest : public RaidTest {
protected:
    // Logs in a new player and sends a request that fails.
    void openWarAndTap(const WarRequest& request, const char* fault) {
        startAs();
        openWar();
        // The fault is set before the tap, because it must already be waiting when the button
        // sends the request.
        spoil(request.path, fault);
        tapWithoutWaiting(request.button);
    }
};

TEST_F(FailedWarRequestTest, ARefusedRequestCanBeRepeated) {
    for (const WarRequest& request : warRequests) {
        SCOPED_TRACE(request.path);
        openWarAndTap(request, refusal);
        // After a refusal, the player closes the message and taps the button again. After a lost
        // reply, the message itself offers to send the request again.
        closeRefusal();
        tap(request.button);
        awaitShown(request.shownAfterwards);
    }
}

TEST_F(FailedWarRequestTest, ARequestWithALostReplyIsSentAgain) {
    for (const WarRequest& request : warRequests) {
        SCOPED_TRACE(request.path);
        openWarAndTap(request, loseReply);
        awaitShown(connectionLost);
        sendAgain();
        awaitShown(request.shownAfterwards);
    }
}

TEST_F(FailedWarRequestTest, ALateReplyIsApplied) {
    for (const WarRequest& request : warRequests) {
        SCOPED_TRACE(request.path);
        constexpr float longerThanAnyAnimation = 3;
        openWarAndTap(request, late);
        // Lets all animations end while the reply is still missing, so that it arrives at a screen
        // that has come to rest.
        playWithoutReplies(longerThanAnyAnimation);
        awaitShown(request.shownAfterwards);
    }
}

TEST_F(FailedWarRequestTest, ASearchWithLostRepliesIsChargedOnce) {
    startAs();
    spoil("api/invade/info", loseReply);
    spoil("api/invade/find_opponent", loseReply);
    requests->send_CityWarInfo();
    awaitShown(connectionLost);
    sendAgain();
    awaitWar();
    const int gold = game->myMaster->coin;
    const int price = game->cityWarInfo->refreshCoin;  // the price of the next search is different
    tapAndWait(searchVictimButton);
    sendAgain();
    awaitShown(raidButton);
    // The server has handled the first search although its reply was lost. With 1000 gold and a
    // price of 100, the player must have 900 left, and not 800.
    EXPECT_EQ(game->myMaster->coin, gold - price);
    expectServerAgrees();
}

TEST_F(FailedWarRequestTest, ARaidWithLostRepliesCountsOnce) {
    findCobb();
    const int cups = game->cityWarInfo->cup;
    // A copy, so that the promised gains stay available for the comparisons after the raid.
    const Opponent victim = game->cityWarInfo->opponent;
    spoil("api/invade/start_invade", loseReply);
    spoil("api/invade/end_invade", loseReply);
    tap(raidButton);
    awaitStage(Stage::TeamFormation);
    pressStart();
    awaitShown(connectionLost);
    sendAgain();
    awaitBattle();
    reportFight(Outcome::Victory);
    awaitShown(connectionLost);
    sendAgain();
    EXPECT_EQ(game->fightRewardItems.back().count, victim.winJeton) << "the tokens on the result screen";
    openWar();
    EXPECT_EQ(game->cityWarInfo->cup, cups + victim.winCup);
    // Unlike the cups, the tokens and the reputation are compared without an earlier amount,
    // because Tansy is a new player and starts with none.
    EXPECT_EQ(game->cityWarInfo->invadeJeton, victim.winJeton);
    EXPECT_EQ(game->getTargetIndexCurentCityData("0")->reputation, victim.winReputation);
    expectServerAgrees();
    continueAs(cobb);
    // A raid that counted twice would have taken gold twice and left Cobb with less than 9800.
    EXPECT_EQ(game->myMaster->coin, goldAfterRaid);
}

}  // namespace
