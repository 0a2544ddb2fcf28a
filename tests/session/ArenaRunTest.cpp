// A run in the arena: battles with the drafted team, the reward, and the sale of the team's heroes.
#include "ArenaFixture.h"
#include "CoreFight/Cards/CardSprite.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/ui/Text.h"

namespace {

constexpr const char* heroSale = "tuijian.csb";
// These amounts belong to the number of wins in the record, so they hold for runs with exactly one
// and exactly ten wins.
constexpr int goldForOneWin = 150, goldForTenWins = 1500;

class ArenaRunTest : public ArenaFixture {
protected:
    enum Step { Fighting = 5, Over = 6 };  // The first four steps are the turns of the draft.
    // Changes a player's record.
    static std::string withRun(Step step, int wins, const char* lastPick = "6_card") {
        // Only the fourth pick varies. withRun(Over, 1, "106_card") gives step 6, one win and the
        // picks 1_card, 2_card, 3_card and 106_card.
        return format(R"({"pve":{"step":%d,"win":%d,"picks":["1_card","2_card","3_card","%s"]}})",
                      static_cast<int>(step), wins, lastPick);
    }
    void continueRun(int wins, const char* patch = "{}") {
        enterAs(patch);
        changeAndLogIn(withRun(Fighting, wins));
        openArenaInFront();
        // A run at step 5 has its draft behind it, so the arena opens the team screen directly.
        ASSERT_EQ(stage(), Stage::TeamFormation);
    }
    static void draft() {
        for (const char* turn : {"1/4", "2/4", "3/4", "4/4"}) {
            // The button has the same name in each turn. Waiting for the turn's number keeps a tap
            // from coming before that turn is on the screen.
            awaitShown(turn);
            tap("Choose");
        }
        awaitStage(Stage::TeamFormation);
    }
    void fight(Outcome outcome) {
        startFight();
        endBattle(outcome);
        returnToTeam();
    }
    // Claims the reward of a run, after which the heroes of its team are for sale. The player already owns
    // the first three.
    void openHeroSale() {
        // The 900 diamonds pay for a hero, and level 7 gives 2_card a level that differs from that
        // of 1_card.
        enterAs(R"({"diamond":900,"cards":{"2_card":{"num":1,"lv":7}}})");
        // The fourth pick is not among the cards the player owns, so it is the one that can be
        // bought.
        changeAndLogIn(withRun(Over, 1, "106_card"));
        openArenaInFront();
        claimRunReward();
        tap(closeNoticeButton);
        awaitShown(heroSale);
    }
};

TEST_F(ArenaRunTest, ARunEndsWithTheSecondDefeat) {
    enterAs();
    openArenaInFront();
    draft();
    fight(Outcome::Victory);
    EXPECT_EQ(game->arenaWin, 1);
    fight(Outcome::Defeat);
    // This battle can only start if the first defeat has left the run open.
    fight(Outcome::Defeat);
    EXPECT_EQ(game->arenaLose, 2);
    EXPECT_EQ(claimRunReward(), goldForOneWin);
}

TEST_F(ArenaRunTest, ARunEndsWithTheTenthWin) {
    // Nine wins in the record and one victory make ten, without a single defeat.
    continueRun(9);
    fight(Outcome::Victory);
    EXPECT_EQ(claimRunReward(), goldForTenWins);
}

TEST_F(ArenaRunTest, APlayerWhoGivesUpKeepsTheReward) {
    continueRun(1);
    tapAndWait(giveUpRunButton);
    tapAndWait(okButton);
    EXPECT_EQ(claimRunReward(), goldForOneWin);
}

TEST_F(ArenaRunTest, TheRewardOfAFinishedRunCanBeClaimedLater) {
    enterAs(withRun(Over, 10));
    openArenaInFront();
    awaitShown(claimRunButton);
    letMessageFade();
    tapAndWait(backButton);
    ASSERT_EQ(stage(), Stage::ArenaEntrance);
    // The first visit claimed nothing, so the second must offer the full reward again.
    openArenaInFront();
    awaitShown(claimRunButton);
    EXPECT_EQ(claimRunReward(), goldForTenWins);
}

TEST_F(ArenaRunTest, AFinishedTaskIsAnnouncedAfterTheResultScreen) {
    // This run's only battle raises the count from four to five, which completes the task.
    constexpr const char* fourOfFiveBattlesFought = R"({"dailyTasks":[{"task":7,"current":4}]})";
    continueRun(0, fourOfFiveBattlesFought);
    startFight();
    endBattle(Outcome::Victory);
    awaitShown("Victory!");
    EXPECT_EQ(game->arenaWin, 1);
    expectStaysHidden("Daily task complete!");
    tapAndWait(besideButtons);  // skips the result's animations
    EXPECT_TRUE(isShown("Daily task complete!"));
    tapAndWait(closeNoticeButton);
    EXPECT_TRUE(isShown("Victory!"));
}

TEST_F(ArenaRunTest, AHeroBoughtAfterARunIsNotOfferedAgain) {
    constexpr const char *firstHero = "ProjectNode_1", *lastHero = "ProjectNode_4";
    const auto isMarkedAsOwned = [](const char* hero) {
        // The search stays inside this hero's place, so a mark on another hero does not count.
        return findIfAny(shown(hero), "JLKP.csb") != nullptr;
    };
    openHeroSale();
    EXPECT_TRUE(isMarkedAsOwned(firstHero));
    EXPECT_FALSE(isMarkedAsOwned(lastHero));
    const int diamonds = game->myMaster->diamond;
    tapAndWait(buyButton);
    tap(okButton);
    ASSERT_TRUE(playUntil([&] { return isMarkedAsOwned(lastHero); }));
    // The price is not fixed here, so the test only requires that the diamonds became fewer.
    EXPECT_LT(game->myMaster->diamond, diamonds);
    awaitShown(std::to_string(game->myMaster->diamond));
    tapAndWait(buyButton);
    EXPECT_FALSE(isShown(okButton)) << "There is nothing left to buy.";
    tapAndWait(barBackButton);
    EXPECT_FALSE(isShown(heroSale));
}

TEST_F(ArenaRunTest, TheSaleShowsTheLevelsOfOwnedHeroes) {
    openHeroSale();
    const auto levelOf = [](const char* hero) { return find<Text>(shown(hero), levelText)->getString(); };
    EXPECT_EQ(levelOf("ProjectNode_1"), "1");
    EXPECT_EQ(levelOf("ProjectNode_2"), "7");
}

TEST_F(ArenaRunTest, HeroesForSaleAreNotShownToTheNextPlayer) {
    openHeroSale();
    // The sale is still open at this point, so whatever it leaves behind would appear on the next
    // player's hub.
    open(Stage::Login);
    logInAs({});
    open(Stage::Hub);
    EXPECT_FALSE(isShown(heroSale));
}

}  // namespace
