// A run in the arena: battles with the drafted team, the reward, and the sale of the team's heroes.
#include "ArenaFixture.h"
#include "CoreFight/Cards/CardSprite.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/ui/Text.h"

namespace {

constexpr const char* heroSale = "tuijian.csb";
constexpr int goldForOneWin = 150, goldForTenWins = 1500;

class ArenaRunTest : public ArenaFixture {
protected:
    // Opens a run whose draft is complete.
    void continueRun(int wins, const char* patch = "{}") {
        enterAs(patch);
        changeAndLogIn(
            format(R"({"pve":{"step":5,"picks":["1_card","2_card","3_card","6_card"],"win":%d}})", wins));
        openArenaInFront();
        ASSERT_EQ(stage(), Stage::TeamFormation);
    }
    static void draft() {
        for (const char* turn : {"1/4", "2/4", "3/4", "4/4"}) {
            awaitShown(turn);
            tap("Choose");
        }
        awaitStage(Stage::TeamFormation);
    }
    void fight(Outcome outcome) {
        startFight();
        play(2);
        endBattle(outcome);
        returnToTeam();
    }
    // Claims the reward of a finished run, and returns how much gold it contains.
    int claimReward() {
        const int gold = game->myMaster->coin;
        tap(claimRunButton);
        play(2);
        return game->myMaster->coin - gold;
    }
    // After the reward of a run, the heroes of its team are for sale. The player already owns the first
    // three.
    void openHeroSale() {
        enterAs(R"({"diamond":900,"cards":{"2_card":{"num":1,"lv":7}},
            "pve":{"step":6,"picks":["1_card","2_card","3_card","106_card"],"win":1}})");
        openArenaInFront();
        claimReward();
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
    fight(Outcome::Defeat);
    EXPECT_EQ(game->arenaLose, 2);
    EXPECT_EQ(claimReward(), goldForOneWin);
}

TEST_F(ArenaRunTest, ARunEndsWithTheTenthWin) {
    continueRun(9);
    fight(Outcome::Victory);
    EXPECT_EQ(claimReward(), goldForTenWins);
}

TEST_F(ArenaRunTest, APlayerWhoGivesUpKeepsTheReward) {
    continueRun(1);
    tapAndWait(giveUpRunButton);
    tapAndWait(okButton);
    EXPECT_EQ(claimReward(), goldForOneWin);
}

TEST_F(ArenaRunTest, TheRewardOfAFinishedRunCanBeClaimedLater) {
    enterAs(R"({"pve":{"step":6,"picks":["1_card","2_card","3_card","6_card"],"win":10}})");
    openArenaInFront();
    awaitShown(claimRunButton);
    letMessageFade();
    tapAndWait(backButton);
    ASSERT_EQ(stage(), Stage::ArenaEntrance);
    openArenaInFront();
    awaitShown(claimRunButton);
    EXPECT_EQ(claimReward(), goldForTenWins);
}

TEST_F(ArenaRunTest, AFinishedTaskIsAnnouncedAfterTheResultScreen) {
    constexpr const char* fourOfFiveBattlesFought = R"({"dailyTasks":[{"task":7,"current":4}]})";
    continueRun(0, fourOfFiveBattlesFought);
    startFight();
    play(2);
    endBattle(Outcome::Victory);
    awaitShown("Victory!");
    EXPECT_EQ(game->arenaWin, 1);
    play(1);
    EXPECT_FALSE(isShown("Daily task complete!"));
    tapAndWait(besideButtons);  // skips the result's animations
    EXPECT_TRUE(isShown("Daily task complete!"));
    tapAndWait(closeNoticeButton);
    EXPECT_TRUE(isShown("Victory!"));
}

TEST_F(ArenaRunTest, AHeroBoughtAfterARunIsNotOfferedAgain) {
    constexpr const char *firstHero = "ProjectNode_1", *lastHero = "ProjectNode_4";
    const auto isMarkedAsOwned = [](const char* hero) {
        return findIfAny(shown(hero), "JLKP.csb") != nullptr;
    };
    openHeroSale();
    EXPECT_TRUE(isMarkedAsOwned(firstHero));
    EXPECT_FALSE(isMarkedAsOwned(lastHero));
    const int diamonds = game->myMaster->diamond;
    tapAndWait(buyButton);
    tap(okButton);
    play(4);
    EXPECT_TRUE(isMarkedAsOwned(lastHero));
    EXPECT_LT(game->myMaster->diamond, diamonds);
    EXPECT_TRUE(isShown(std::to_string(game->myMaster->diamond)));
    tapAndWait(buyButton);
    EXPECT_FALSE(isShown(okButton)) << "There is nothing left to buy.";
    tapAndWait(barBackButton);
    EXPECT_FALSE(isShown(heroSale));
}

TEST_F(ArenaRunTest, TheSaleShowsTheLevelsOfOwnedHeroes) {
    openHeroSale();
    for (const auto& [hero, level] : {std::pair("ProjectNode_1", "1"), {"ProjectNode_2", "7"}})
        EXPECT_EQ(find<Text>(shown(hero), levelText)->getString(), level);
}

TEST_F(ArenaRunTest, TheNextPlayerDoesNotSeeThePreviousPlayersHeroSale) {
    openHeroSale();
    open(Stage::Login);
    logInAs({});
    open(Stage::Hub);
    EXPECT_FALSE(isShown(heroSale));
}

}  // namespace
