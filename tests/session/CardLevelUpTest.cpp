// Level-ups on the screen of a single card. Each one costs hero souls and, from some level on, copies of the
// card.
#include "CardScreenFixture.h"
#include "Sounds.h"
#include "UI/ScreenTools.h"
#include "engine/ui/Widget.h"
#include "host/NodeTree.h"

namespace {

constexpr const char* questionAboutTeam = "This uses copies that are in one of your teams. Level up anyway?";
// Level 5 costs a copy, and both copies are in a team.
constexpr const char* playerWithoutSpares = R"({"cards":{"1_card":{"num":2,"lv":4}}})";

class CardLevelUpTest : public CardScreenFixture {
protected:
    Cardmoreinfolayer* openLevelUps(int number) {
        Cardmoreinfolayer* screen = openCard(number);
        tap(levelUpTab);
        return screen;
    }
    // The level-up button has the same name as its tab, so only the page is searched.
    static bool isButtonLit() { return find<Widget>(shown("shengjihou.csb"), levelUpTab)->isBright(); }
};

TEST_F(CardLevelUpTest, ALevelCostsHeroSouls) {
    constexpr const char* nextLevelText = "fnt_SJH";
    openLevelUps(cardWithSpares);
    EXPECT_EQ(textIn(nextLevelText), "4");
    const int souls = game->myMaster->heroSoul;
    tap(buyLevelButton);
    EXPECT_TRUE(heard("common_card_lvup.mp3"));
    EXPECT_EQ(card(cardWithSpares).lv, 4);
    EXPECT_LT(game->myMaster->heroSoul, souls);
    EXPECT_EQ(cardChanges.heard, 1);
}

TEST_F(CardLevelUpTest, TapsBuyNothingUntilTheNewPriceIsVisible) {
    openLevelUps(cardWithSpares);
    for (int level : {4, 5, 6}) {
        EXPECT_TRUE(isButtonLit());
        tap(buyLevelButton);
        EXPECT_EQ(card(cardWithSpares).lv, level);
        EXPECT_FALSE(isButtonLit());
        ASSERT_TRUE(playUntil([] {
            if (!isButtonLit()) tapWithoutWaiting(buyLevelButton);
            return isButtonLit();
        }));
        EXPECT_EQ(card(cardWithSpares).lv, level);
    }
}

TEST_F(CardLevelUpTest, ALevelUpFailsWithoutEnoughSoulsOrCopies) {
    const struct {
        const char *player, *message;
        int level;
    } cases[] = {
        {.player = R"({"heroSoul":0})", .message = "You need more hero souls.", .level = 3},
        {.player = R"({"cards":{"3_card":{"num":1,"lv":9}}})",
         .message = "You need more spare copies. Packs, some chests and markets have them.",
         .level = 9},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.message);
        startAs(one.player);
        openLevelUps(cardWithSpares);
        tapAndWait(buyLevelButton);
        EXPECT_TRUE(isShown(one.message));
        EXPECT_EQ(card(cardWithSpares).lv, one.level);
    }
}

TEST_F(CardLevelUpTest, ACardAtTheHighestLevelCannotBeLevelledUp) {
    startAs(format(R"({"cards":{"3_card":{"num":90,"lv":%d}},"heroSoul":90000})", game->maxCardLv - 1));
    openLevelUps(cardWithSpares);
    EXPECT_EQ(textIn(copiesText), "/89") << "One of the 90 copies cannot be spent.";
    tap(buyLevelButton);
    awaitShown("This card has reached its full strength.");
    EXPECT_EQ(card(cardWithSpares).lv, game->maxCardLv);
    tap(levelUpTab);  // reaches the button of the same name if it is still visible
    EXPECT_EQ(card(cardWithSpares).lv, game->maxCardLv);
}

// After a level-up, the page waits a second before it shows the new values. By then, the player may have
// opened another tab.
TEST_F(CardLevelUpTest, TheOtherTabsShowTheNewLevel) {
    Node* screen = openLevelUps(cardWithSpares);
    tap(buyLevelButton);
    tap(detailsTab);
    EXPECT_EQ(textOf(find(screen, levelText)), "4");
    EXPECT_EQ(textOf(find(screen, "sp_NUM")), std::to_string(card(cardWithSpares).num));
}

TEST_F(CardLevelUpTest, SpendingACopyFromATeamNeedsConfirmation) {
    startAs(playerWithoutSpares);
    openLevelUps(cardInTeam);
    tapAndWait(buyLevelButton);
    EXPECT_TRUE(isShown(questionAboutTeam));
    tapAndWait(cancelButton);
    EXPECT_EQ(card(cardInTeam).num, 2);
    EXPECT_EQ(card(cardInTeam).lv, 4);
}

// The player spends the souls on another device while the question is open.
TEST_F(CardLevelUpTest, ALevelUpThatFailedForLackOfSoulsCanBeTriedAgain) {
    startAs(playerWithoutSpares);
    openLevelUps(cardInTeam);
    tapAndWait(buyLevelButton);
    ASSERT_TRUE(isShown(questionAboutTeam));
    const int souls = std::exchange(game->myMaster->heroSoul, 0);
    tapAndWait(okButton);
    EXPECT_EQ(card(cardInTeam).lv, 4);
    game->myMaster->heroSoul = souls;
    letMessageFade();
    tapAndWait(buyLevelButton);
    EXPECT_TRUE(isShown(questionAboutTeam)) << "The button still works.";
}

}  // namespace
