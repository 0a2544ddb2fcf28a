// The shop for diamonds: prices, bargains, and goods that are only sold a few times a day.
#include "AwardFixture.h"
#include "engine/base/Format.h"

namespace {

// Buys goods in the shop and compares the player's diamonds, gold and items before and after. Each
// test logs in a new player with a chosen number of diamonds, often exactly the price, so that a
// wrong price shows up as a remainder or as a refused purchase. Goods are tapped by their place on
// the screen, so these places and prices have to match the shop's layout and its data. Tests of
// awards record the belongings before the tap and compare them with the award shown.
constexpr Vec2 firstGoods{325, 67}, secondGoods{675, 67}, thirdGoods{1025, 67};
constexpr int priceOfGoldPack = 40, priceOfJar = 60;  // on the tab with the souls
constexpr int priceOfKit = 45;                        // a bargain on the tab with the gold

class ShopTest : public AwardFixture {
protected:
    void enterShop(ShopTab::Value tab, int diamonds) {
        logInAs({format(R"({"lv":20,"diamond":%d})", diamonds)});
        openShop(tab);
    }
};

TEST_F(ShopTest, GoodsAreSoldForExactlyTheirPrice) {
    enterShop(ShopTab::Souls, priceOfGoldPack);
    const int packs = game->allItems.gachaCoinItem;
    tapAndWait(firstGoods);
    EXPECT_EQ(game->allItems.gachaCoinItem, packs + 1);
    EXPECT_EQ(game->myMaster->diamond, 0);
}

TEST_F(ShopTest, GoodsCannotBeBoughtWithOneDiamondTooFew) {
    // 39 diamonds for a price of 40: the closest amount that must be refused.
    enterShop(ShopTab::Souls, priceOfGoldPack - 1);
    const int packs = game->allItems.gachaCoinItem;
    tapAndWait(firstGoods);
    EXPECT_TRUE(isShown("You need more diamonds."));
    EXPECT_EQ(game->allItems.gachaCoinItem, packs);
    EXPECT_EQ(game->myMaster->diamond, priceOfGoldPack - 1);
}

TEST_F(ShopTest, TwoFingersBuyOnlyOneThing) {
    constexpr int diamonds = 900;
    enterShop(ShopTab::Souls, diamonds);
    // Both fingers go down in one frame and up in the next. With 900 diamonds the player can
    // afford both goods, so a second purchase would not fail for lack of money. 860 must remain.
    for (TouchPhase phase : {TouchPhase::Began, TouchPhase::Ended}) {
        Input::touch(0, phase, firstGoods);
        Input::touch(1, phase, secondGoods);
        playFrame();
    }
    settle();
    EXPECT_EQ(game->myMaster->diamond, diamonds - priceOfGoldPack);
}

TEST_F(ShopTest, TappingAPictureDescribesTheGoods) {
    const Vec2 pictureOfJar = thirdGoods + Vec2(0, 300);
    // Just enough for one jar, so a purchase by mistake would succeed and leave 0.
    enterShop(ShopTab::Souls, priceOfJar);
    tap(pictureOfJar);
    EXPECT_TRUE(isShown("They hum a little at night."));
    EXPECT_EQ(game->myMaster->diamond, priceOfJar) << "The tap must not buy the jar.";
}

TEST_F(ShopTest, GoldIsSoldForDiamonds) {
    constexpr Vec2 chestOfGold = secondGoods;
    constexpr int priceOfChest = 120, goldInChest = 6000;
    enterShop(ShopTab::Gold, priceOfChest);
    const int gold = game->myMaster->coin;
    tapAndWait(chestOfGold);
    EXPECT_EQ(game->myMaster->coin, gold + goldInChest);
    EXPECT_EQ(game->myMaster->diamond, 0);
}

// --- Bargains

TEST_F(ShopTest, ABargainShowsItsContentsAndItsOldPrice) {
    enterShop(ShopTab::Gold, 100);
    for (const char* text : {"2 gold packs, 200 hero souls and 1000 gold. The wick is free.", "45", "90"})
        EXPECT_TRUE(isShown(text)) << text;
}

TEST_F(ShopTest, ABargainCanBeBoughtOnlyOnce) {
    constexpr Vec2 kit = thirdGoods;
    enterShop(ShopTab::Gold, priceOfKit);
    const Belongings before = ownedInGame();
    tap(kit);
    expectShownAward(before);
    closeAward();
    EXPECT_EQ(game->myMaster->diamond, 0);
    // No diamonds are left now, so this also checks that "sold out" takes precedence over the lack
    // of diamonds.
    tapAndWait(kit);
    EXPECT_TRUE(isShown("This is sold out for you.")) << "The message must not ask for diamonds.";
}

// --- Daily limits

TEST_F(ShopTest, GoodsWithADailyLimitAreSoldAgainAfterMidnight) {
    constexpr Vec2 jarOfSouls = thirdGoods;
    // Pays for exactly the five jars of one day: 5 * 60 = 300.
    enterShop(ShopTab::Souls, 5 * priceOfJar);
    for (const char* left : {"4/5", "3/5", "2/5", "1/5", "0/5"}) {
        // Taken anew for each jar, because each award is compared with what the player owned just
        // before it.
        const Belongings before = ownedInGame();
        tap(jarOfSouls);
        expectShownAward(before);
        closeAward();
        EXPECT_TRUE(isShown(left));
    }
    tapAndWait(jarOfSouls);
    closeMessage("This is sold out for today. Come back tomorrow!");
    letTimePass(day);
    // The shop has stayed open, so the counter must be renewed without another login.
    EXPECT_TRUE(isShown("5/5"));
}

}  // namespace
