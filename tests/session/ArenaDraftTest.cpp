// The draft at the start of an arena run: in each of four turns, the player chooses one of several cards.
#include "ArenaFixture.h"
#include "UI/ScreenTools.h"
#include "engine/ui/Text.h"

namespace {

// Each offered card has a button "Choose". `tap("Choose")` taps that of the last card.
constexpr Vec2 firstCardsButton{481, 92};
constexpr Vec2 firstCardOfTeam{100, 540};

class ArenaDraftTest : public ArenaFixture {
protected:
    ArenaDraftTest() {
        enterAs();
        openArenaInFront();
        EXPECT_EQ(stage(), Stage::ArenaDraft);
        EXPECT_TRUE(isShown("1/4"));
    }
    static void chooseFirstCard() {
        tap("Choose");
        awaitShown("2/4");
    }
    std::vector<std::string> team() const { return game->arenaSelectedCards; }
    static std::string lifeOfFirstCard() {
        constexpr const char* teamPanel = "JJCSKYB.csb";
        return find<Text>(shown(teamPanel), lifeText)->getString();
    }
};

TEST_F(ArenaDraftTest, TheChosenCardJoinsTheTeam) {
    const std::string lastOffer = game->arenaCardPool.front().back();
    chooseFirstCard();
    EXPECT_EQ(team(), (std::vector<std::string>{lastOffer, "", "", ""}));
}

TEST_F(ArenaDraftTest, ARefusedChoiceCanBeRepeated) {
    spoil("api/arena/select_card", refusal);
    tap("Choose");
    closeRefusal();
    EXPECT_TRUE(isShown("1/4"));
    chooseFirstCard();
}

TEST_F(ArenaDraftTest, OtherButtonsDoNothingWhileTheChosenCardMovesToTheTeam) {
    const std::string lastOffer = game->arenaCardPool.front().back();
    tap("Choose");
    tap(firstCardsButton);
    tap(backButton);
    awaitShown("2/4");
    EXPECT_EQ(team(), (std::vector<std::string>{lastOffer, "", "", ""}));
}

TEST_F(ArenaDraftTest, NoCardCanBeChosenBeforeAllAreVisible) {
    tap("Choose");
    ASSERT_TRUE(playUntil([] { return isShown("2/4"); }));
    const auto before = team();
    play(0.15f);  // the next cards are still sliding in
    tapWithoutWaiting("Choose");
    play(2);  // long enough for another choice
    EXPECT_TRUE(isShown("2/4"));
    EXPECT_EQ(team(), before);
}

TEST_F(ArenaDraftTest, ADraftCanBeContinuedLater) {
    chooseFirstCard();
    const auto before = team();
    const std::string life = lifeOfFirstCard();
    tapAndWait(backButton);
    ASSERT_EQ(stage(), Stage::ArenaEntrance);
    openArenaInFront();
    EXPECT_TRUE(isShown("2/4"));
    EXPECT_EQ(team(), before);
    EXPECT_EQ(lifeOfFirstCard(), life);
}

TEST_F(ArenaDraftTest, AChosenCardShowsItsDetails) {
    chooseFirstCard();
    tapAndWait(firstCardOfTeam);
    ASSERT_TRUE(isShown(cardBackButton));
    tapAndWait(cardBackButton);
    EXPECT_FALSE(isShown(cardBackButton));
    EXPECT_TRUE(isShown("2/4"));
}

}  // namespace
