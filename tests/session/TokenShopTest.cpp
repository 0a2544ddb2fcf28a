// The shop of the city war, in which players pay with war tokens. One tap is enough to buy something.
#include "WarFixture.h"

namespace {

class TokenShopTest : public WarFixture {
protected:
    void enterShop(int tokens) {
        startAs(format(R"({"invade_jeton":%d})", tokens));
        openWar();
        openShop();
    }
    static void openShop() {
        constexpr float secondsUntilGoodsRest = 1.5f;
        tap(tokenShopButton);
        play(secondsUntilGoodsRest);
    }
    const InvadeShopConfig& firstGoods() const { return game->invadeShopGoods.front(); }
    std::string nameOfFirstGoods() const { return game->getNameFromItemMap(firstGoods().award.front()); }
    int tokens() const { return game->cityWarInfo->invadeJeton; }
};

TEST_F(TokenShopTest, GoodsAreSoldForExactlyTheirPrice) {
    startAs();  // loads the table of goods
    const int price = firstGoods().costInvadeJeton;
    enterShop(price - 1);
    tapAndWait(nameOfFirstGoods());
    EXPECT_TRUE(isShown("You need more war tokens."));
    enterShop(price);
    tapAndWait(nameOfFirstGoods());
    EXPECT_TRUE(isShown("It is yours!"));
    EXPECT_EQ(tokens(), 0);
    expectServerAgrees();
}

TEST_F(TokenShopTest, SixItemsFitOnOnePage) {
    constexpr size_t mostOnPage = 6;
    constexpr float secondsToTurnPage = 1;
    startAs();
    openWar();
    ASSERT_GT(game->invadeShopGoods.size(), mostOnPage);
    game->invadeShopGoods.resize(mostOnPage);
    openShop();
    const Vec2 place = placeOf(nameOfFirstGoods());
    drag({900, 350}, {200, 350});
    play(secondsToTurnPage);
    EXPECT_EQ(placeOf(nameOfFirstGoods()), place) << "There is no second page.";
}

// The first tap hits the message. The second tap comes right after the message has gone, and must not buy
// anything either.
TEST_F(TokenShopTest, ADoubleTapOnThePurchaseMessageBuysNothing) {
    constexpr const char* message = "It is yours!";
    constexpr int tokensAtStart = 900;
    constexpr float untilFirstTap = 0.9f, betweenTaps = 0.5f;  // the message lasts 1.3 seconds
    enterShop(tokensAtStart);
    tapWithoutWaiting(nameOfFirstGoods());
    play(untilFirstTap);
    const int left = tokens();
    EXPECT_LT(left, tokensAtStart);
    const Vec2 place = placeOf(message);
    tapWithoutWaiting(place);
    play(betweenTaps);
    EXPECT_FALSE(isShown(message));
    tapWithoutWaiting(place);
    letMessageFade();
    EXPECT_EQ(tokens(), left);
    tapAndWait(nameOfFirstGoods());
    EXPECT_LT(tokens(), left) << "The goods can be bought again.";
}

}  // namespace
