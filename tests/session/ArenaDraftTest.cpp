// The draft at the start of an arena run: in each of four turns, the player chooses one of several cards.
#include "ArenaFixture.h"
#include "UI/ScreenTools.h"
#include "engine/ui/Text.h"

namespace {

constexpr const char* lastCardsButton = "Choose";  // the search finds the last button with this name
// Given as a position, because a search by name would only find the last button.
constexpr Vec2 firstCardsButton{481, 92};
constexpr Vec2 firstCardOfTeam{100, 540};

class ArenaDraftTest : public ArenaFixture {
protected:
    // Each test begins in the first turn, with nothing chosen yet.
    ArenaDraftTest() {
        enterAs();
        openArenaInFront();
        EXPECT_EQ(stage(), Stage::ArenaDraft);
        EXPECT_TRUE(isShown(firstTurn));
    }
    static void finishFirstTurn() {
        tap(lastCardsButton);
        // The chosen card first moves to the team, so the next turn does not show at once.
        awaitShown(secondTurn);
    }
    // The last card of the first group on offer, which is the one that `lastCardsButton` chooses.
    // Tests read it before they tap.
    std::string lastOfferedCard() const { return game->arenaCardPool.front().back(); }
    std::vector<std::string> team() const { return game->arenaSelectedCards; }
    static std::string lifeOfFirstCard() {
        constexpr const char* teamPanel = "JJCSKYB.csb";
        return find<Text>(shown(teamPanel), lifeText)->getString();
    }

    static constexpr const char *firstTurn = "1/4", *secondTurn = "2/4";
};

TEST_F(ArenaDraftTest, TheChosenCardJoinsTheTeam) {
    const std::string chosen = lastOfferedCard();
    finishFirstTurn();
    // The team has four places from the start; those not yet filled are empty strings.
    EXPECT_EQ(team(), (std::vector<std::string>{chosen, "", "", ""}));
}

TEST_F(ArenaDraftTest, ARefusedChoiceCanBeRepeated) {
    // The refusal must leave the draft in its first turn, and the same button must work
    // afterwards.
    spoil("api/arena/select_card", refusal);
    tap(lastCardsButton);
    closeRefusal();
    EXPECT_TRUE(isShown(firstTurn));
    finishFirstTurn();
}

TEST_F(ArenaDraftTest, OtherButtonsDoNothingWhileTheChosenCardMovesToTheTeam) {
    const std::string chosen = lastOfferedCard();
    tap(lastCardsButton);
    // Would choose a different card, and the back button would leave the draft. Reaching the
    // second turn with only `chosen` in the team shows that both taps were ignored.
    tap(firstCardsButton);
    tap(backButton);
    awaitShown(secondTurn);
    EXPECT_EQ(team(), (std::vector<std::string>{chosen, "", "", ""}));
}

TEST_F(ArenaDraftTest, NoCardCanBeChosenBeforeAllAreVisible) {
    constexpr float secondsUntilSomeAreVisible = 0.15f, secondsForAnotherChoice = 2;
    tap(lastCardsButton);
    // Stops as soon as the second turn is announced, so the 0.15 seconds below count from the
    // moment when its cards begin to appear.
    ASSERT_TRUE(playUntil([] { return isShown(secondTurn); }));
    const auto before = team();
    play(secondsUntilSomeAreVisible);
    tapWithoutWaiting(lastCardsButton);
    // Gives a choice that was wrongly accepted time to show; checked at once, the turn and the
    // team could still look unchanged.
    play(secondsForAnotherChoice);
    EXPECT_TRUE(isShown(secondTurn));
    EXPECT_EQ(team(), before);
}

TEST_F(ArenaDraftTest, ADraftCanBeContinuedLater) {
    finishFirstTurn();
    const auto before = team();
    // The life is compared too, because the names in `team()` alone would not show whether the
    // panel displays the card's values again.
    const std::string life = lifeOfFirstCard();
    tapAndWait(backButton);
    ASSERT_EQ(stage(), Stage::ArenaEntrance);
    openArenaInFront();
    EXPECT_TRUE(isShown(secondTurn));
    EXPECT_EQ(team(), before);
    EXPECT_EQ(lifeOfFirstCard(), life);
}

TEST_F(ArenaDraftTest, AChosenCardShowsItsDetails) {
    finishFirstTurn();
    tapAndWait(firstCardOfTeam);
    ASSERT_TRUE(isShown(cardBackButton));
    tapAndWait(cardBackButton);
    EXPECT_FALSE(isShown(cardBackButton));
    // Looking at a card must not count as a choice, so the turn is still the same.
    EXPECT_TRUE(isShown(secondTurn));
}

}  // namespace
