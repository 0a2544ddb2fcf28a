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

constexpr double secondsPerStep = 0.1;

// In each step, gold rises by 25 % or falls by 15 % of the whole difference.
TEST_F(CounterTest, CountersRollToANewAmount) {
    const struct {
        int from, to;
        std::vector<std::string> shown;
    } cases[] = {
        {.from = 1000, .to = 2000, .shown = {"1000", "1250", "1500", "1750", "2000", "2000"}},
        {.from = 2000, .to = 1000, .shown = {"2000", "1850", "1700", "1550", "1400", "1250", "1100", "1000"}},
        {.from = 0,
         .to = 2000000000,
         .shown = {"0", "500000000", "1000000000", "1500000000", "2000000000", "2000000000"}},
    };
    auto* gold = Text::create();
    screen->addChild(gold);
    for (const auto& test : cases) {
        data->myMaster->coin = test.from;
        screen->setMoneyText(gold);
        data->myMaster->coin = test.to;
        std::vector<std::string> shown;
        waitOneFrame();  // so that the loop reads the text one frame after each change
        for (size_t i = 0; i < test.shown.size(); ++i) {
            wait(secondsPerStep);
            shown.push_back(gold->getString());
        }
        EXPECT_EQ(shown, test.shown);
        wait(3 * secondsPerStep);  // until the counting has stopped
    }
}

TEST_F(CounterTest, ANewCounterShowsTheAmountAtOnce) {
    auto* diamonds = Text::create();
    screen->addChild(diamonds);
    data->myMaster->diamond = 700;
    wait(2 * secondsPerStep);  // the numbers have already started to roll
    screen->setDiamondText(diamonds);
    EXPECT_EQ(diamonds->getString(), "700");
}

// --- The back key

class BackKeyTest : public ScreenTest {
protected:
    static void press(int key) {
        Input::key(key);
        waitForAnimation();
    }
    // Returns how many message boxes ask whether to leave the game.
    static int questions() {
        int boxes = 0;
        for (Node* child : Director::getInstance()->getRunningScene()->getChildren())
            if (dynamic_cast<TIPLayer*>(child)) ++boxes;
        return boxes;
    }
};

TEST_F(BackKeyTest, OnlyOneBoxAsksWhetherToLeaveTheGame) {
    for (int i = 0; i < 2; ++i) Input::key(KeyListener::backKey);
    waitForAnimation();
    EXPECT_EQ(questions(), 1);
    EXPECT_TRUE(shown("Do you want to leave the game?"));
    tapAndWait("Cancel");
    EXPECT_EQ(questions(), 0);
    press(KeyListener::backKey);
    EXPECT_EQ(questions(), 1);
}

TEST_F(BackKeyTest, TheEscapeKeyOpensAndClosesTheExitPrompt) {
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
    waitOneFrame();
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
        waitForAnimation();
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
        EXPECT_TRUE(shown(message)) << bought;
        closeMessage();
    }
}

TEST_F(StaminaSaleTest, APurchaseFailsWithoutEnoughDiamondsOrWhenSoldOut) {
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
    data->storeTab = ShopTab::Gold;
    buy();
    waitForAnimation();
    tapAndWait("To the shop");
    EXPECT_EQ(data->storeTab, ShopTab::Diamonds);
    EXPECT_EQ(requests->getcurrentIF(), RequestKind::ShowShop);
}

}  // namespace
