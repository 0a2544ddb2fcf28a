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
        tap(tokenShopButton);
        play(1.5f);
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
    startAs();
    openWar();
    ASSERT_GT(game->invadeShopGoods.size(), 6u);
    game->invadeShopGoods.resize(6);
    openShop();
    const Vec2 place = placeOf(nameOfFirstGoods());
    drag({900, 350}, {200, 350});
    play(1);
    EXPECT_EQ(placeOf(nameOfFirstGoods()), place) << "There is no second page.";
}

// The message covers the goods, so taps on it must not reach them.
TEST_F(TokenShopTest, TappingTheMessageAboutAPurchaseBuysNothing) {
    enterShop(900);
    tapWithoutWaiting(nameOfFirstGoods());
    play(0.9f);
    const int left = tokens();
    EXPECT_LT(left, 900);
    const Vec2 message = placeOf("It is yours!");
    tapWithoutWaiting(message);
    play(0.5f);
    tapWithoutWaiting(message);
    play(2);  // the message fades
    EXPECT_EQ(tokens(), left);
    tapWithoutWaiting(nameOfFirstGoods());
    play(1);
    EXPECT_LT(tokens(), left) << "The goods can be bought again.";
}

}  // namespace
