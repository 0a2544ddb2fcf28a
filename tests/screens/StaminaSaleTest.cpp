// On every screen that shows the player's stamina, a button sells more of it.
#include "NetWork/RequestData.h"
#include "Parse/Master.h"
#include "ScreenFixture.h"

namespace {

class StaminaSaleTest : public ScreenTest {
protected:
    StaminaSaleTest() {
        data->buyStaminaCostDiamond = {20, 40};  // the prices of the first and the second purchase of a day
        plus->setTag(UIBaseLayer::BuyStamina);
        screen->addChild(plus);
    }

    // Presses the button "+" beside the player's stamina.
    void pressPlus() {
        screen->addBntCallback(plus);
        letScreenChange();
    }
    // Tries to buy stamina. Returns false if the game has not sent the purchase to the server.
    bool buy() {
        requests->setcurrentIF(RequestKind::None);
        screen->BuyStatima(nullptr);
        return requests->getcurrentIF() == RequestKind::BuyStamina;
    }
    void closeMessage() { screen->getChildren().back()->removeFromParent(); }

    RequestData* requests = RequestData::getInstance();
    const RefPtr<Node> plus = Node::create();
};

constexpr const char* soldOut = "No more stamina for sale today. More tomorrow!";

TEST_F(StaminaSaleTest, ThePlusButtonOffersStaminaUntilItIsSoldOut) {
    const char* offer = "Stamina per purchase:";
    const struct {
        int bought;
        const char* message;
    } cases[] = {{.bought = 0, .message = offer},
                 {.bought = 1, .message = offer},
                 {.bought = 2, .message = soldOut},
                 {.bought = 7, .message = soldOut}};
    for (const auto& [bought, message] : cases) {
        data->myMaster->buyStaminaCnt = bought;
        pressPlus();
        EXPECT_TRUE(isShown(message)) << bought;
        closeMessage();
    }
}

TEST_F(StaminaSaleTest, APurchaseFailsWithoutEnoughDiamondsOrWhenSoldOut) {
    data->myMaster->diamond = 20;
    EXPECT_TRUE(buy());

    data->myMaster->buyStaminaCnt = 1;
    EXPECT_FALSE(buy());
    EXPECT_TRUE(isShown("This costs more diamonds than you have."));
    closeMessage();

    data->myMaster->diamond = 100;
    data->myMaster->buyStaminaCnt = 2;
    EXPECT_FALSE(buy());
    EXPECT_TRUE(isShown(soldOut));
}

TEST_F(StaminaSaleTest, TooFewDiamondsLeadToTheShop) {
    data->storeTab = ShopTab::Gold;
    buy();
    letScreenChange();
    tapAndWait("To the shop");
    EXPECT_EQ(data->storeTab, ShopTab::Diamonds);
    EXPECT_EQ(requests->getcurrentIF(), RequestKind::ShowShop);
}

}  // namespace
