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

// The message covers the goods, so taps on it must not reach them.
TEST_F(TokenShopTest, TappingTheMessageAboutAPurchaseBuysNothing) {
    constexpr const char* message = "It is yours!";
    constexpr int tokensAtStart = 900;
    enterShop(tokensAtStart);
    tap(nameOfFirstGoods());
    awaitShown(message);
    const int left = tokens();
    EXPECT_LT(left, tokensAtStart);
    for (int taps = 0; taps < 2; ++taps) tap(message);
    letMessageFade();
    EXPECT_EQ(tokens(), left);
    tapAndWait(nameOfFirstGoods());
    EXPECT_LT(tokens(), left) << "The goods can be bought again.";
}

}  // namespace
