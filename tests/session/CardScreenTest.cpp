// The screen of a single card: what it shows in each mode, summoning a hero, and the hero's skills.
// Level-ups and the release of copies have their own tests.
#include "CardScreenFixture.h"
#include "UI/ScreenTools.h"
#include "engine/ui/ImageView.h"
#include "host/Finger.h"
#include "host/NodeTree.h"

namespace {

constexpr const char* newBadge = "xin.csb";

class CardScreenTest : public CardScreenFixture {
protected:
    // The player's record also lists the missing card, with 0 copies, so its quality is known
    // before it is summoned.
    int priceOfMissingCard() const { return game->summonCoe[static_cast<size_t>(card(missingCard).quality)]; }
    // Logs in a new player, so a price passed as the amount is read from the previous player's
    // game before that login. Returns after the request has been confirmed and answered.
    void summonWithGold(int gold) {
        startAs(format(R"({"coin":%d})", gold));
        openCard(missingCard, Cardmoreinfolayer::ToSummon);
        tapAndWait(summonButton);
        tapAndWait(okButton);
    }
};

TEST_F(CardScreenTest, ViewingANewHeroClearsItsBadge) {
    startAs(R"({"cards":{"1_card":{"is_new":true}}})");
    // Makes sure that the badge was there at first. Otherwise the last check would pass even if
    // nothing had ever been shown.
    ASSERT_TRUE(isShown(newBadge));
    tapAndWait(card(1).name);
    tapAndWait(cardBackButton);
    EXPECT_FALSE(isShown(newBadge));
}

// --- Summoning

TEST_F(CardScreenTest, AHeroCannotBeSummonedWithOneCoinTooFew) {
    const int gold = priceOfMissingCard() - 1;
    summonWithGold(gold);
    EXPECT_TRUE(isShown(format("You have %d gold. This card costs more.", gold)));
    EXPECT_EQ(card(missingCard).num, 0);
    // The list behind the card must not be told of a change, because nothing was bought.
    EXPECT_EQ(cardChanges.heard, 0);
}

// The player has exactly the price, so this is the smallest amount that is enough, and the gold
// must drop to 0.
TEST_F(CardScreenTest, SummoningAHeroCostsThePriceAndIntroducesTheHero) {
    summonWithGold(priceOfMissingCard());
    EXPECT_EQ(card(missingCard).num, 1);
    EXPECT_EQ(game->myMaster->coin, 0);
    EXPECT_EQ(cardChanges.heard, 1) << "The list below must show the new hero.";
    awaitShown(closeGiftButton);
    EXPECT_EQ(textIn(heroName), card(missingCard).name);
    // The cast to a reference throws if the node is not an image, so a wrong node fails the test
    // instead of being compared.
    EXPECT_EQ(dynamic_cast<ImageView&>(*shown("Image_YH")).getPicture(),
              card(missingCard).picture + "_card_big.jpg");
    tapAndWait(closeGiftButton);
    EXPECT_FALSE(isShown(summonButton)) << "The card's screen must close.";
}

TEST_F(CardScreenTest, AHeroWithoutAPriceCannotBeSummoned) {
    // Empties the price list after the login, so no quality has a price any more. The screen must
    // then offer no summoning instead of reading past the end of the list.
    game->summonCoe.clear();
    openCard(missingCard, Cardmoreinfolayer::ToSummon);
    EXPECT_FALSE(isShown(summonButton));
}

// --- Modes

TEST_F(CardScreenTest, TheTabsAndButtonsDependOnWhereTheScreenWasOpened) {
    // A row lists only what differs from a screen with no tabs, no button and no gold. The buttons
    // are compared by their text, so a row with the button for buying or removing matches the
    // summon button in the loop below, and an empty text matches neither button.
    const struct {
        const char* what;
        int mode;
        int card = cardWithSpares;
        int tabs = 0;
        const char* button = "";
        bool showsGold = false;
    } cases[] = {
        {.what = "the list of all cards",
         .mode = Cardmoreinfolayer::OfHandbook,
         .tabs = 4,
         .showsGold = true},
        {.what = "summoning",
         .mode = Cardmoreinfolayer::ToSummon,
         .card = missingCard,
         .button = summonButton,
         .showsGold = true},
        {.what = "choosing a card for a team",
         .mode = Cardmoreinfolayer::OfPicker,
         .tabs = 4,
         .button = addToTeamButton,
         .showsGold = true},
        {.what = "a card of a team",
         .mode = Cardmoreinfolayer::OfTeam,
         .tabs = 2,
         .button = removeFromTeamButton,
         .showsGold = true},
        {.what = "an arena run", .mode = Cardmoreinfolayer::OfArena},
        {.what = "a shop", .mode = Cardmoreinfolayer::OfShop, .button = buyCardButton},
        {.what = "an event", .mode = Cardmoreinfolayer::OfEvent},
        {.what = "the card's other form", .mode = Cardmoreinfolayer::OtherForm, .showsGold = true},
    };
    game->buyingItem.name = "icon_chengshidaibi1_big.png";  // the shop's currency
    for (const auto& one : cases) {
        SCOPED_TRACE(one.what);
        // The weak pointer does not keep the screen alive. It becomes empty when the screen is
        // destroyed, which is how the test sees that the back button has really closed it.
        const WeakPtr<Cardmoreinfolayer> screen = openCard(one.card, one.mode);
        int tabs = 0;
        // Each visible tab adds 1, so this compares how many tabs there are, not which ones.
        for (const char* tab : {detailsTab, levelUpTab, releaseTab, advanceTab}) tabs += isShown(tab);
        EXPECT_EQ(tabs, one.tabs);
        // The buttons for summoning, buying and removing have the same name.
        for (const std::string button : {summonButton, addToTeamButton})
            EXPECT_EQ(isShown(button), button == one.button) << button;
        EXPECT_EQ(isShown(buyGoldButton), one.showsGold);
        tapAndWait(backCorner);
        EXPECT_FALSE(screen);
    }
}

// The card list behind this screen has its back button in the same place. The second tap must not close the
// list as well.
TEST_F(CardScreenTest, ADoubleTapOnTheBackButtonClosesOnlyTheCard) {
    constexpr float secondsBetweenTaps = 0.1f;
    const WeakPtr<Cardmoreinfolayer> screen = openCard(cardWithSpares);
    // Does not wait, so that the second tap follows after 0.1 seconds and not after the screen has
    // come to rest.
    tapWithoutWaiting(backCorner);
    play(secondsBetweenTaps);
    tapAndWait(backCorner);
    EXPECT_FALSE(screen);
    EXPECT_EQ(stage(), Stage::Handbook);
}

TEST_F(CardScreenTest, TheScreenOfAnUnknownCardCanBeClosed) {
    // The player's record has no card with this number. Every mode must cope with that, on each
    // tab it offers, and still close.
    constexpr int unknownCard = 4711;
    for (int mode : {Cardmoreinfolayer::OfHandbook, Cardmoreinfolayer::ToSummon, Cardmoreinfolayer::OfPicker,
                     Cardmoreinfolayer::OfTeam, Cardmoreinfolayer::OfArena, Cardmoreinfolayer::OfShop,
                     Cardmoreinfolayer::OtherForm}) {
        const WeakPtr<Cardmoreinfolayer> screen = openCard(unknownCard, mode);
        for (const char* tab : {levelUpTab, releaseTab, advanceTab, detailsTab}) {
            // The modes show different tabs, so those that are missing are skipped.
            if (isShown(tab)) tap(tab);
        }
        tapAndWait(cardBackButton);
        EXPECT_FALSE(screen) << mode;
    }
}

TEST_F(CardScreenTest, TheMarketShowsTheLevelThatTheBoughtCardWillHave) {
    constexpr int newCard = 8;
    // Reads the level from within the new screen only, so a level shown elsewhere cannot be picked
    // up. The text is copied before the screen is removed, and the removal keeps the second screen
    // from lying on top of the first.
    const auto levelInMarket = [this](int number) {
        Node* screen = openCard(number, Cardmoreinfolayer::OfShop);
        const std::string level = textOf(find(screen, levelText));
        screen->removeFromParent();
        return level;
    };
    // A further copy of an owned card joins the others on level 3. Card 8 is not in the player's
    // record and so starts on level 1.
    EXPECT_EQ(levelInMarket(cardWithSpares), "3");
    EXPECT_EQ(levelInMarket(newCard), "1");
}

TEST_F(CardScreenTest, ThePlusButtonsOpenTheRightShopTab) {
    constexpr float screenWidth = 1334;
    const struct {
        const char *plusButton, *goods;
    } cases[] = {{.plusButton = buySoulsButton, .goods = "Jar of souls"},
                 {.plusButton = buyGoldButton, .goods = "Purse"}};
    for (const auto& one : cases) {
        openCard(cardWithSpares);
        tapAndWait(one.plusButton);
        EXPECT_LT(placeOf(one.goods).x, screenWidth) << "The goods must be visible without scrolling.";
        // The plus button has left for the shop, so the next round needs the card list again.
        open(Stage::Handbook);
    }
}

// --- Skills

// Victories raise a card's favour. Favour skill 2 opens at favour 2, and skill 3 at favour 3.
TEST_F(CardScreenTest, TheLastTwoSkillsUnlockAfterEnoughVictories) {
    constexpr const char* skillDescription = "lable_JNMS";
    // With favour 1, skills 2 and 3 are both still locked. Skill 0 comes last on purpose: the
    // condition of skill 3 is on the screen by then and must be cleared.
    const struct {
        int skill;
        const char* condition;
    } cases[] = {{.skill = 1, .condition = ""},
                 {.skill = 2, .condition = "Opens after 40 won battles"},
                 {.skill = 3, .condition = "Opens after 120 won battles"},
                 {.skill = 0, .condition = ""}};
    startAs(R"({"cards":{"3_card":{"num":5,"lv":3,"favor":1}}})");
    openCard(cardWithSpares);
    for (const auto& [skill, condition] : cases) {
        SCOPED_TRACE(skill);
        tap(skillButtons[skill]);
        EXPECT_FALSE(shown(skillDescription)->getChildren().empty());
        EXPECT_EQ(textIn(skillConditionText), condition);
    }
}

TEST_F(CardScreenTest, TheOtherFormOfAHeroShowsNoUnlockConditions) {
    // This player's record sets no favour for the card, so its normal form would show the
    // condition for skill 3.
    openCard(cardWithSpares);
    tap(otherFormButton);
    tap(skillButtons[3]);
    EXPECT_FALSE(isShown("Opens after 120 won battles"));
}

TEST_F(CardScreenTest, ABorrowedHeroShowsItsOwnLevelAndSkills) {
    constexpr bool isOwnSide = true;
    // The screen gets only a plain pointer, so this reference keeps the lent card alive until the
    // test ends. It is the same hero that the player owns on level 3; level 9 and favour 3 tell
    // the two apart.
    const RefPtr<CardSprite> lent = CardSprite::create("3_card", isOwnSide);
    lent->lv = 9;
    lent->favor = 3;
    Cardmoreinfolayer* screen = openCard(cardWithSpares, Cardmoreinfolayer::OfEvent);
    screen->showLent(lent.get());
    tap(skillButtons[3]);
    EXPECT_FALSE(isShown(skillConditionText)) << "The lent hero's favour unlocks this skill.";
    // Switching to the other form and back must not fall back to the player's own card, which
    // would show level 3.
    tap(otherFormButton);
    tap(otherFormButton);  // and back
    EXPECT_EQ(textOf(find(screen, levelText)), "9");
}

}  // namespace
