// On a card's screen, the player can trade copies for hero souls ("release" them): one copy, all spare copies
// of this card, or all spare copies of every card. The last copy of a card is not a spare one.
#include <cstdlib>

#include "CardScreenFixture.h"
#include "Tools/MultiLanguageTools.h"

namespace {

class CardReleaseTest : public CardScreenFixture {
protected:
    void openReleases(int number) {
        openCard(number);
        tap(releaseTab);
    }
};

// The first tap only asks for confirmation, so the count stays at 1 until the OK button is tapped.
// With no copy left, the card's screen has nothing to show and gives way to the list.
TEST_F(CardReleaseTest, ReleasingTheLastCopyClosesTheScreen) {
    openReleases(singleCard);
    EXPECT_TRUE(isShown(translated("Your last copy of this card")));
    tapAndWait(releaseOneButton);
    EXPECT_EQ(card(singleCard).num, 1) << "The player has not confirmed it yet.";
    tapAndWait(okButton);
    EXPECT_EQ(card(singleCard).num, 0);
    EXPECT_FALSE(isShown(cardBackButton));
    letMessageFade();
    EXPECT_FALSE(isShown(releaseTab));
    EXPECT_TRUE(isShown(barBackButton)) << "The list of all cards is visible again.";
}

TEST_F(CardReleaseTest, TheWarningAboutTheLastCopyMentionsItsTeam) {
    // Summoning prices are stored by card quality, so the quality serves as the index.
    const int price = game->summonCoe[static_cast<size_t>(card(singleCard).quality)];
    const std::string warning =
        format("You will lose your last copy of %s! Summoning this hero again costs %d gold.",
               card(singleCard).name, price) +
        " This hero is in one of your teams.";
    // In the usual record, card 6 is in no team. Each of these records puts it into a different
    // kind of team, and both must add the same last sentence to the warning.
    const struct {
        const char *team, *player;
    } cases[] = {
        {.team = "the team that defends the city",
         .player = R"({"war":{"watch":{"cards":["6_card","","",""]}}})"},
        {.team = "the second team",
         .player = R"({"teams":[{"cards":["1_card","","",""]},{"cards":["6_card","","",""]}]})"},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.team);
        startAs(one.player);
        openReleases(singleCard);
        tapAndWait(releaseOneButton);
        EXPECT_TRUE(isShown(warning));
        // Cancelling keeps the copy.
        tap(cancelButton);
    }
}

// The player has two copies of this card, and both are in the team. Releasing one copy or the
// single spare one would therefore take a copy from the team either way. Cancelling must keep both
// copies and leave the screen open for the second button.
TEST_F(CardReleaseTest, ReleasingACopyThatIsInATeamNeedsConfirmation) {
    openReleases(cardInTeam);
    for (const char* button : {releaseOneButton, releaseSparesButton}) {
        tapAndWait(button);
        EXPECT_TRUE(isShown("Some of these copies are in one of your teams. Release them anyway?"));
        tapAndWait(cancelButton);
        EXPECT_EQ(card(cardInTeam).num, 2);
    }
}

TEST_F(CardReleaseTest, ReleasingTheSpareCopiesOfACardGivesThePromisedSouls) {
    openReleases(cardWithSpares);
    const int souls = game->myMaster->heroSoul;
    // The promise is read from the screen, so the test compares what the player sees with what is
    // paid. Text that does not start with a number gives 0, which the next check rejects.
    const int promised = std::atoi(textIn(spareSoulsText).c_str());
    ASSERT_GT(promised, 0);
    tapAndWait(releaseSparesButton);
    EXPECT_EQ(game->myMaster->heroSoul, souls + promised);
    // Four of the five copies are released.
    EXPECT_EQ(card(cardWithSpares).num, 1);
    EXPECT_FALSE(isShown(releaseSparesButton)) << "No spare copies are left.";
}

TEST_F(CardReleaseTest, ReleasingTheSpareCopiesOfAllCardsNeedsConfirmation) {
    // The usual record has no card 9. With four copies it has three spare ones, which shows that
    // the button on the screen of card 3 also reaches other cards.
    constexpr int otherCard = 9;
    startAs(R"({"cards":{"9_card":{"num":4}}})");
    openReleases(cardWithSpares);
    const int souls = game->myMaster->heroSoul;
    const int promised = std::atoi(textIn(allSpareSoulsText).c_str());
    ASSERT_GT(promised, 0);
    tapAndWait(releaseSparesOfAllCardsButton);
    tapAndWait(cancelButton);
    // The first attempt is cancelled, and the other card must still have its four copies. Only the
    // second attempt is confirmed.
    EXPECT_EQ(card(otherCard).num, 4);
    tapAndWait(releaseSparesOfAllCardsButton);
    tapAndWait(okButton);
    EXPECT_EQ(game->myMaster->heroSoul, souls + promised);
    EXPECT_EQ(card(cardWithSpares).num, 1);
    EXPECT_EQ(card(otherCard).num, 1);
    EXPECT_FALSE(isShown(releaseSparesOfAllCardsButton)) << "No spare copies are left.";
}

}  // namespace
