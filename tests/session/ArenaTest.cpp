/*
 * Plays the arena through its screens, from the entrance and the ticket to the draft, the battles,
 * the reward and the sale of the drafted heroes. A test logs in with a base record and a patch, so
 * it can start at a later step of a run by writing the `pve` record instead of playing up to it.
 * The helpers tap and then let game time pass, and the checks that follow depend on those waits. A
 * battle must be started from the team screen, and a reward can be claimed only when the run is
 * over.
 */
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/PlayLayer.h"
#include "SceneManager.h"
#include "SessionTest.h"
#include "UI/ScreenTools.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Touch.h"
#include "engine/ui/Text.h"

namespace {

// One finished run unlocks the Elite Arena. The test of the locked arena sets this count back to
// 0.
constexpr const char* player = R"({"lv":20,"coin":5000,"stamina":90,"counts":{"arenaRuns":1}})";
// A tap on one of the first two places brings that arena forward, while a tap on the third opens
// the arena that is already there.
constexpr Vec2 normalPlace{100, 300}, elitePlace{1100, 300}, front{660, 400};

// The arena's screens, operated by touches and connected to a real server.
class ArenaTest : public SessionTest {
protected:
    void enter(const char* patch = "{}") {
        // The patch comes second and replaces values of the base record. With {"coin":799}, for
        // example, the player has 799 gold instead of 5000.
        logInAs({player, patch});
        // This must be set before the entrance opens, so that the normal arena starts in front.
        game->arenaEntranceTab = ArenaOpponent::Computer;
        run(Stage::ArenaEntrance);
    }
    static void run(enum_LyaerStage stage) {
        SceneManager::getInctanse()->RunScece(stage);
        play(1);
    }
    // The finger moves by `by` and then returns by `back` before it is lifted. For swipe(-101,
    // -90), it goes from x = 700 to 599 and is released at 689.
    static void swipe(float by, float back = 0) {
        const Vec2 start{700, 20};  // below all buttons
        Input::touch(0, TouchPhase::Began, start);
        play(0.05f);
        Input::touch(0, TouchPhase::Moved, start + Vec2(by, 0));
        play(0.05f);
        Input::touch(0, TouchPhase::Ended, start + Vec2(by - back, 0));
        play(0.05f);
    }
    void openFrontArena() {
        tap(front);
        play(1);
    }
    // Chooses a card in each of the four turns.
    void draft() {
        for (int turn = 1; turn <= 4; ++turn) {
            // The button's name is the same in each turn, so the number is what proves that the
            // previous choice was accepted.
            ASSERT_TRUE(isShown(std::to_string(turn) + "/4"));
            tap("Choose");
            play(2.6f);
        }
        play(1.5f);
        ASSERT_EQ(stage(), Stage::TeamFormation);
    }
    // Starts the next battle and ends it at once by removing the loser's cards.
    void finishBattle(Outcome outcome) {
        tap(startButton);
        awaitBattle();
        play(3);
        // The outcome is the player's own, so a victory removes the enemy's cards and any other
        // outcome removes the player's.
        defeat(outcome == Outcome::Victory ? game->enemyMaster->army : battle()->ownArmy);
    }
    // The same, and returns to the team screen.
    void fight(Outcome outcome) {
        // An assertion that fails in a helper ends only that helper. This check passes the failure
        // on, so the test does not try to leave a battle that never ended.
        ASSERT_NO_FATAL_FAILURE(finishBattle(outcome));
        returnToTeam();
    }
    // Claims the reward of a run with one win. Then the heroes of this run are offered for sale.
    void finishRun() {
        // Step 6 is a run that is over. Its fourth pick, 106_card, is not among the owned cards
        // and is therefore the one for sale, and 2_card gets level 7 so that the level shown can
        // be told from the usual 1.
        enter(R"({"diamond":900,"cards":{"2_card":{"num":1,"lv":7}},
                  "pve":{"step":6,"picks":["1_card","2_card","3_card","106_card"],"win":1}})");
        openFrontArena();
        claim();
        tap(closeNoticeButton);
        play(2);
        ASSERT_TRUE(isShown("tuijian.csb"));
    }
    int claim() {
        // The gold is compared with its amount just before the claim, so the result does not
        // depend on what the player had.
        const int gold = game->myMaster->coin;
        tap(claimRunButton);
        play(2);
        return game->myMaster->coin - gold;
    }
};

TEST_F(ArenaTest, ASwipeOrATapBringsTheOtherArenaToTheFront) {
    struct Case {
        const char* what;
        std::function<void()> touch;
        int inFront;
    };
    // The order matters, because each touch starts from the arena that the previous one left in
    // front. A swipe of 100 changes nothing and one of 101 is enough, even if the finger returns
    // almost to its start before it is lifted.
    const Case cases[] = {
        {"a swipe that is too short", [] { swipe(-100); }, ArenaOpponent::Computer},
        {"a swipe in the wrong direction", [] { swipe(300); }, ArenaOpponent::Computer},
        {"a swipe to the left, and nearly back", [] { swipe(-101, -90); }, ArenaOpponent::Player},
        {"another swipe to the left", [] { swipe(-300); }, ArenaOpponent::Player},
        {"a swipe to the right", [] { swipe(300); }, ArenaOpponent::Computer},
        {"a tap on the Elite Arena", [] { tap(elitePlace); }, ArenaOpponent::Player},
        {"a tap on the normal arena", [] { tap(normalPlace); }, ArenaOpponent::Computer},
    };
    enter();
    for (const Case& one : cases) {
        one.touch();
        tap(front);  // while the arena in front is still growing
        play(0.7f);
        // The tap has opened an arena, so the entrance must be shown again for the next case.
        if (stage() != Stage::ArenaEntrance) run(Stage::ArenaEntrance);
        EXPECT_EQ(game->arenaSubMode, one.inFront) << one.what;
    }
}

TEST_F(ArenaTest, ALockedEliteArenaCannotComeToTheFront) {
    enter(R"({"counts":{"arenaRuns":0}})");
    // The entrance is opened again with the locked arena as the saved choice. It must explain the
    // lock and fall back to the normal arena.
    game->arenaEntranceTab = ArenaOpponent::Player;
    run(Stage::ArenaEntrance);
    EXPECT_TRUE(isShown("Finish a run in the Arena first."));
    swipe(-300);
    tap(elitePlace);
    play(0.6f);
    EXPECT_EQ(game->arenaSubMode, ArenaOpponent::Computer);
}

TEST_F(ArenaTest, ATicketOrGoldOpensAnEliteRun) {
    const auto openEliteArena = [&](const char* money) {
        enter(money);
        tap(elitePlace);
        play(0.6f);
        openFrontArena();
        ASSERT_EQ(stage(), Stage::ArenaTicket);
    };
    openEliteArena(R"({"coin":800})");
    tap(buyButton);
    play(1);
    EXPECT_TRUE(isShown("You meet only other players here, and nobody else has come this far yet."));
    tap("OK");
    play(1);
    EXPECT_EQ(stage(), Stage::ArenaTicket);
    // The attempt failed for lack of opponents, so it must not have cost anything.
    EXPECT_EQ(game->myMaster->coin, 800);
    // Either payment is enough alone: one ticket without gold, or 800 gold without a ticket. Both
    // leave the player with neither.
    for (const char* money : {R"({"coin":0,"items":{"arenaticket_item":1}})", R"({"coin":800})"}) {
        openEliteArena(money);
        // The first attempt is refused by the server. It must not take the 800 gold, or the second
        // attempt could not be paid.
        spoil("api/arena/new_arena", refusal);
        tap(buyButton);
        play(0.5f);
        tap("OK");
        play(1);
        tap(buyButton);
        play(1);
        ASSERT_EQ(stage(), Stage::ArenaDraft);
        EXPECT_EQ(game->allItems.arenaTicketItem, 0);
        EXPECT_EQ(game->myMaster->coin, 0);
    }
    // This is one less than the price of 800.
    enter(R"({"coin":799})");
    run(Stage::ArenaTicket);
    tap(buyButton);
    EXPECT_TRUE(isShown("You have 799 gold. This costs more."));
    play(3);
    tap(backButton);
    play(1);
    EXPECT_EQ(stage(), Stage::ArenaEntrance);
}

TEST_F(ArenaTest, ADraftCanBeContinuedLater) {
    enter();
    openFrontArena();
    ASSERT_EQ(stage(), Stage::ArenaDraft);
    // After a refused choice, the draft must stay at its first turn and accept another choice.
    spoil("api/arena/select_card", refusal);
    tap("Choose");
    tap("OK");
    play(1);
    EXPECT_TRUE(isShown("1/4"));
    tap("Choose");
    tap(Vec2(481, 92));  // one card at a time
    // The choice is still under way, so this tap must not leave the draft. The second turn is
    // expected right after it.
    tap(backButton);
    // Waits at most 50 * 0.05 = 2.5 seconds, but stops as soon as the turn appears. A longer wait
    // would miss the moment when the next cards are still flying in.
    for (int i = 0; i < 50 && !isShown("2/4"); ++i) play(0.05f);
    EXPECT_TRUE(isShown("2/4"));
    const std::string first = game->arenaSelectedCards[0];
    const auto life = [] { return find<Text>(shown("JJCSKYB.csb"), lifeText)->getString(); };
    const std::string lifeInDraft = life();
    play(0.15f);
    click("Choose");  // while the next cards are still flying in
    // Going back already works at this moment, but the choice just before it must not count: the
    // reopened draft is still at 2/4 with one card.
    click(backButton);
    play(1);
    ASSERT_EQ(stage(), Stage::ArenaEntrance);
    openFrontArena();
    EXPECT_TRUE(isShown("2/4"));
    // The list has a place for each of the four turns, and places without a choice are empty
    // strings.
    EXPECT_EQ(game->arenaSelectedCards, std::vector<std::string>({first, "", "", ""}));
    EXPECT_EQ(life(), lifeInDraft);
    tap(Vec2(100, 540));  // the chosen card
    play(0.5f);
    tap(cardBackButton);
    play(0.5f);
    EXPECT_TRUE(isShown("2/4"));
}

TEST_F(ArenaTest, ARunEndsWithItsLastWinOrItsSecondDefeat) {
    enter();
    openFrontArena();
    ASSERT_NO_FATAL_FAILURE(draft());
    ASSERT_NO_FATAL_FAILURE(fight(Outcome::Victory));
    EXPECT_EQ(game->arenaWin, 1);
    ASSERT_NO_FATAL_FAILURE(fight(Outcome::Defeat));
    ASSERT_NO_FATAL_FAILURE(fight(Outcome::Defeat));
    EXPECT_EQ(game->arenaLose, 2);
    EXPECT_EQ(claim(), 150);

    // The second run needs only one more victory to reach ten wins, so it ends without a defeat.
    enter(R"({"pve":{"step":5,"picks":["1_card","2_card","3_card","6_card"],"win":9}})");
    openFrontArena();
    ASSERT_NO_FATAL_FAILURE(fight(Outcome::Victory));
    EXPECT_EQ(claim(), 1500);

    enter(R"({"pve":{"step":5,"picks":["1_card","2_card","3_card","6_card"],"win":1}})");
    openFrontArena();
    tap(giveUpRunButton);
    play(0.5f);
    tap(okButton);
    play(1);
    EXPECT_EQ(claim(), 150) << "The player has given up the run.";
}

TEST_F(ArenaTest, AFinishedRunCanBeLeftAndClaimedLater) {
    enter(R"({"pve":{"step":6,"picks":["1_card","2_card","3_card","6_card"],"win":10}})");
    tap(front);
    play(5);
    tap(backButton);
    play(1.5f);
    ASSERT_EQ(stage(), Stage::ArenaEntrance);
    tap(front);
    play(5);
    // The first visit left without claiming, so the whole reward must still be there.
    EXPECT_EQ(claim(), 1500);
}

TEST_F(ArenaTest, AFinishedTaskIsAnnouncedAfterTheResultScreen) {
    // The record has no wins, so the victory makes the count 1. The same battle is the fifth for
    // the task and completes it.
    enter(R"({"pve":{"step":5,"picks":["1_card","2_card","3_card","6_card"]},
              "dailyTasks":[{"task":7,"current":4}]})");  // fight five battles
    openFrontArena();
    ASSERT_NO_FATAL_FAILURE(finishBattle(Outcome::Victory));
    for (int i = 0; i < 20 && !isShown("Victory!"); ++i) play(0.5f);
    ASSERT_TRUE(isShown("Victory!"));
    EXPECT_EQ(game->arenaWin, 1);
    // The result has been on the screen for a while by now, and the announcement must still wait
    // for its animations.
    play(1.5f);
    EXPECT_FALSE(isShown("Daily task complete!"));
    tap(Vec2(30, 30));  // skips the result's animations
    play(0.5f);
    EXPECT_TRUE(isShown("Daily task complete!"));
    tap(closeNoticeButton);
    play(0.5f);
    EXPECT_TRUE(isShown("Victory!"));
}

TEST_F(ArenaTest, AHeroBoughtAfterARunIsNotOfferedAgain) {
    ASSERT_NO_FATAL_FAILURE(finishRun());
    const auto isOwned = [](const char* place) { return findIfAny(shown(place), "JLKP.csb") != nullptr; };
    EXPECT_TRUE(isOwned("ProjectNode_1"));
    // The record gives no level for 1_card, which is shown with level 1, and gives 7 for 2_card.
    for (const auto& [place, level] : {std::pair("ProjectNode_1", "1"), {"ProjectNode_2", "7"}})
        EXPECT_EQ(find<Text>(shown(place), levelText)->getString(), level);
    EXPECT_FALSE(isOwned("ProjectNode_4"));
    tap(buyButton);
    play(0.5f);
    tap(okButton);
    play(4);
    EXPECT_TRUE(isOwned("ProjectNode_4"));
    EXPECT_LT(game->myMaster->diamond, 900);
    EXPECT_TRUE(isShown(std::to_string(game->myMaster->diamond)));
    tap(buyButton);
    play(0.5f);
    // The only hero that was not owned has been bought, so the button must not ask for another
    // purchase.
    EXPECT_FALSE(isShown(okButton));
    tap(barBackButton);
    play(1);
    EXPECT_FALSE(isShown("tuijian.csb"));
}

TEST_F(ArenaTest, TheNextPlayerDoesNotSeeThePreviousDraft) {
    ASSERT_NO_FATAL_FAILURE(finishRun());
    // The sale is still open when the players change, which is the case that could leave it on the
    // next hub.
    run(Stage::Login);
    logInAs({"{}"});
    run(Stage::Hub);
    EXPECT_FALSE(isShown("tuijian.csb"));
}

}  // namespace
