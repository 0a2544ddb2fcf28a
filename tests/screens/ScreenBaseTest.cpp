// Tests the features that all screens share, apart from their panels: counters, the back key, and the sale of
// stamina.
#include <vector>

#include "NetWork/RequestData.h"
#include "Parse/Master.h"
#include "ScreenFixture.h"
#include "UI/HelpUILayer/TIPLayer.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Touch.h"
#include "engine/ui/Text.h"

namespace {

// --- Counters

using CounterTest = ScreenTest;

// Every 0.1 seconds, gold rises by 25 % or falls by 15 % of the whole difference.
TEST_F(CounterTest, CountersRollToANewAmount) {
    const struct {
        int from, to;
        std::vector<std::string> shown;
    } cases[] = {
        {1000, 2000, {"1000", "1250", "1500", "1750", "2000", "2000"}},
        {2000, 1000, {"2000", "1850", "1700", "1550", "1400", "1250", "1100", "1000"}},
        {0, 2000000000, {"0", "500000000", "1000000000", "1500000000", "2000000000", "2000000000"}},
    };
    auto* gold = Text::create();
    screen->addChild(gold);
    for (const auto& test : cases) {
        data->myMaster->coin = test.from;
        screen->setMoneyText(gold);
        data->myMaster->coin = test.to;
        std::vector<std::string> shown;
        wait(1.0 / 60);  // so that the loop reads the text one frame after each change
        for (size_t i = 0; i < test.shown.size(); ++i) {
            wait(0.1);
            shown.push_back(gold->getString());
        }
        EXPECT_EQ(shown, test.shown);
        wait(0.3);
    }
}

TEST_F(CounterTest, ANewCounterShowsTheAmountAtOnce) {
    auto* diamonds = Text::create();
    screen->addChild(diamonds);
    data->myMaster->diamond = 700;
    wait(0.2);
    screen->setDiamondText(diamonds);
    EXPECT_EQ(diamonds->getString(), "700");
}

// --- The back key

class BackKeyTest : public ScreenTest {
protected:
    static void press(int key) {
        Input::key(key);
        wait(0.4);
    }
    // Returns how many message boxes ask whether to leave the game.
    static int questions() {
        int boxes = 0;
        for (Node* child : Director::getInstance()->getRunningScene()->getChildren())
            boxes += dynamic_cast<TIPLayer*>(child) ? 1 : 0;
        return boxes;
    }
};

TEST_F(BackKeyTest, OnlyOneBoxAsksWhetherToLeaveTheGame) {
    Input::key(KeyListener::backKey);
    press(KeyListener::backKey);
    EXPECT_EQ(questions(), 1) << "The key was pressed twice.";
    EXPECT_TRUE(shown("Do you want to leave the game?"));
    tap("Cancel");
    wait(0.4);
    EXPECT_EQ(questions(), 0);
    press(KeyListener::backKey);
    EXPECT_EQ(questions(), 1);
}

TEST_F(BackKeyTest, TheEscapeKeyOpensAndClosesTheQuestion) {
    press(KeyListener::escapeKey);
    EXPECT_EQ(questions(), 1);
    press(KeyListener::escapeKey);
    EXPECT_EQ(questions(), 0);
    press(KeyListener::escapeKey);
    EXPECT_EQ(questions(), 1);
}

TEST_F(BackKeyTest, TheQuitPromptCanOpenAgainOnTheNextScreen) {
    press(KeyListener::backKey);
    EXPECT_EQ(questions(), 1);
    // The screen changes while the question is open.
    auto* next = make<UIBaseLayer>();
    next->addKeyboard();
    auto* other = Scene::create();
    other->addChild(next);
    Director::getInstance()->replaceScene(other);
    wait(0.1);
    screen = next;  // now the open screen
    EXPECT_EQ(questions(), 0);
    press(KeyListener::backKey);
    EXPECT_EQ(questions(), 1);
}

// --- Stamina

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
        wait(0.4);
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
    for (const auto& [bought, message] : {std::pair(0, offer), {1, offer}, {2, soldOut}, {7, soldOut}}) {
        data->myMaster->buyStaminaCnt = bought;
        pressPlus();
        EXPECT_TRUE(shown(message)) << bought;
        closeMessage();
    }
}

TEST_F(StaminaSaleTest, APurchaseFailsIfDiamondsAreShortOrStaminaIsSoldOut) {
    data->myMaster->diamond = 20;
    EXPECT_TRUE(buy());

    data->myMaster->buyStaminaCnt = 1;
    EXPECT_FALSE(buy());
    EXPECT_TRUE(shown("This costs more diamonds than you have."));
    closeMessage();

    data->myMaster->diamond = 100;
    data->myMaster->buyStaminaCnt = 2;
    EXPECT_FALSE(buy());
    EXPECT_TRUE(shown(soldOut));
}

TEST_F(StaminaSaleTest, TooFewDiamondsLeadToTheShop) {
    constexpr int otherTab = 3, diamondTab = 1;
    data->storeTab = otherTab;
    buy();
    wait(0.4);
    tap("To the shop");
    wait(0.4);
    EXPECT_EQ(data->storeTab, diamondTab);
    EXPECT_EQ(requests->getcurrentIF(), RequestKind::ShowShop);
}

}  // namespace
