// The buildings of a conquered city: in the city hall, the player chooses the capital, and the market sells
// goods for the city's tokens.
#include <cstdlib>

#include "CityFixture.h"
#include "CoreFight/Cards/CardBase.h"
#include "Tools/MultiLanguageTools.h"
#include "engine/base/NotificationCenter.h"

namespace {

constexpr int day = 24 * 60 * 60;

// --- City hall

class CityHallTest : public CityFixture {
protected:
    void openCityHall(const char* city) {
        openCity(city, Stage::CityHub);
        tapAndWait("City hall");
    }
    static void claimCapitalAward() {
        tapAndWait(capitalAwardButton);
        tapAndWait("OK");
    }
};

TEST_F(CityHallTest, TheReputationPageHighlightsTheCurrentLevel) {
    constexpr int reachedLevel = 3;  // as in `conqueror`
    const auto markOf = [](int level) { return format("Image_SW%d", level); };
    openCityHall("0");
    tapAndWait(reputationTab);
    EXPECT_TRUE(isShown(markOf(reachedLevel)));
    // The next level's mark is checked too, because marks on all levels would also pass the check
    // above.
    EXPECT_FALSE(isShown(markOf(reachedLevel + 1)));
    tapAndWait(cityDetailsTab);
    EXPECT_TRUE(isShown(makeCapitalButton));
}

// The first award comes with the next login.
TEST_F(CityHallTest, TheCapitalPaysOnceADay) {
    openCityHall("0");
    tapAndWait(makeCapitalButton);
    EXPECT_EQ(game->capitalCity, "0");
    logInAgain();
    open(Stage::WorldMap);
    const int gold = game->myMaster->coin;
    claimCapitalAward();
    EXPECT_GT(game->myMaster->coin, gold);
    EXPECT_FALSE(isShown(capitalAwardButton));
    // This login is on the same day as the payment, so it must not bring a second award.
    logInAgain();
    open(Stage::WorldMap);
    EXPECT_FALSE(isShown(capitalAwardButton));

    letTimePass(day);  // while the map is open
    claimCapitalAward();
    EXPECT_FALSE(isShown(capitalAwardButton));
    expectServerAgrees();
}

class SecondCapitalTest : public CityHallTest {
protected:
    // The first city is already the capital and the second is conquered, so a change is possible
    // and has a price. 150 diamonds pay for one change but not for two.
    SecondCapitalTest() {
        logInAs({guidesSeen(), conqueror, R"({"capital_city":"0","diamond":150})",
                 withCity("1", CityStatus::Conquered)});
    }
    // Returns the price on the screen.
    int makeCapital(const char* city) {
        openCityHall(city);
        // The price is read before the tap, while the page still shows it. `atoi` gives 0 for text
        // that does not begin with a number, so a caller that expects a positive price notices a
        // missing one.
        const int price = std::atoi(textIn(capitalPriceText).c_str());
        tapAndWait(makeCapitalButton);
        tapAndWait(okButton);
        return price;
    }
};

TEST_F(SecondCapitalTest, ChangingTheCapitalCostsTheDisplayedPrice) {
    const int price = makeCapital("1");
    EXPECT_GT(price, 0);
    EXPECT_EQ(game->capitalCity, "1");
    EXPECT_EQ(game->myMaster->diamond, 150 - price);
    expectServerAgrees();
}

TEST_F(SecondCapitalTest, APlayerWhoCannotPayKeepsTheOldCapital) {
    const int price = makeCapital("1");
    const int diamonds = game->myMaster->diamond;
    // If a change cost 75 diamonds or less, the remaining diamonds would pay for the second one
    // and the test would prove nothing.
    ASSERT_LT(diamonds, price);
    makeCapital("0");
    EXPECT_EQ(game->capitalCity, "1");
    EXPECT_EQ(game->myMaster->diamond, diamonds);
    expectServerAgrees();
}

// When the server has recorded the end of the guide about cities, the game offers to make this city the
// capital. By then, the player may have opened another tab.
TEST_F(SecondCapitalTest, TheGuidesOfferHasTheDisplayedPriceOnAnotherTab) {
    const auto nameOf = [&](const char* city) { return game->getTargetNameCurentCityData(city); };
    openCityHall("1");
    // The price is read before the tab changes, because its label belongs to the page with the
    // city's details. The offer must name the same price later.
    const int price = std::atoi(textIn(capitalPriceText).c_str());
    tapAndWait(reputationTab);
    post("newbiesetmaincity");  // the server's reply has arrived
    letScreenChange();
    // The text names the new capital, the price and the old capital, in this order.
    EXPECT_TRUE(isShown(format(textOf("key837"), nameOf("1"), price, nameOf("0"))));
}

// --- Market

class MarketTest : public CityFixture {
protected:
    static constexpr int tokensAtStart = 500;  // as in `conqueror`

    MarketTest() {
        openCity("0", Stage::CityHub);
        tapAndWait("Market");
        goods = game->GetReputationShopItemMap("0");
    }
    // Goods are found on the screen by the name of their first award. The number counts from 0
    // across both pages, so the right page has to be open before this call.
    void tapGoods(size_t number) { tapAndWait(game->getNameFromItemMap(goods.at(number).award.front())); }
    int tokens() const { return game->getTargetIndexCurentCityData("0")->jeton; }
    static void swipeToSecondPage() {
        constexpr float y = 350;
        finger(TouchPhase::Began, {900, y});
        // Ten moves of 70 units, from 900 down to 270, make a gradual drag before the finger is
        // lifted at 200.
        for (float x = 900; x > 200; x -= 70) finger(TouchPhase::Moved, {x, y});
        finger(TouchPhase::Ended, {200, y});
        constexpr float secondsUntilPageHasTurned = 2;
        play(secondsUntilPageHasTurned);
    }

    std::vector<ReputationShopConfig> goods;
};

TEST_F(MarketTest, BothPagesSellWhatTheyShow) {
    constexpr size_t lastOfFirstPage = 5, firstOfSecondPage = 6;
    const int gold = game->myMaster->coin;
    swipeToSecondPage();
    tapGoods(firstOfSecondPage);
    EXPECT_TRUE(isShown("It is yours!"));
    // These goods are gold, so the purchase raises the gold while it lowers the tokens.
    EXPECT_EQ(game->myMaster->coin, gold + goods[firstOfSecondPage].award.front().count);
    letMessageFade();
    tapAndWait("turn");  // back to the first page
    tapGoods(lastOfFirstPage);
    EXPECT_EQ(tokens(), tokensAtStart - goods[firstOfSecondPage].price - goods[lastOfFirstPage].price);
    expectServerAgrees();
}

TEST_F(MarketTest, AHeroIsShownBeforeThePurchase) {
    constexpr size_t heroGoods = 0;
    const std::string hero = goods[heroGoods].award.front().name;
    tapGoods(heroGoods);
    EXPECT_EQ(ownedOnServer()[hero], 0) << "The first tap only shows the hero.";
    tap(buyCardButton);
    awaitShown(closeGiftButton);
    EXPECT_EQ(textIn(heroName), game->getTargetIndexCardBase(hero)->name);
    tapAndWait(closeGiftButton);
    // The player did not own this hero before, so the count goes from 0 to 1 and shows that the
    // hero was bought exactly once.
    EXPECT_EQ(ownedOnServer()[hero], 1);
    EXPECT_EQ(tokens(), tokensAtStart - goods[heroGoods].price);
    expectServerAgrees();
}

}  // namespace
