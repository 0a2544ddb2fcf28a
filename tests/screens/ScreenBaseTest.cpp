// What all screens have in common besides their panels: counters, the back key, and the sale of stamina.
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

// Every 0.1 seconds, gold rises by a quarter of the difference, or falls by 15 %.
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
        wait(1.0 / 60);  // so that the text is read after each step, not at the same time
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
    // Returns how many message boxes are open.
    static int questions() {
        int boxes = 0;
        for (Node* child : Director::getInstance()->getRunningScene()->getChildren())
            boxes += dynamic_cast<TIPLayer*>(child) ? 1 : 0;
        return boxes;
    }
};

TEST_F(BackKeyTest, AsksOnceWhetherToLeaveTheGame) {
    Input::key(KeyListener::backKey);
    press(KeyListener::backKey);
    EXPECT_EQ(questions(), 1);
    EXPECT_TRUE(shown("Do you want to leave the game?"));
    tap("Cancel");
    wait(0.4);
    EXPECT_EQ(questions(), 0);
    press(KeyListener::backKey);
    EXPECT_EQ(questions(), 1);
}

TEST_F(BackKeyTest, TheEscapeKeyAlsoClosesTheQuestion) {
    press(KeyListener::escapeKey);
    EXPECT_EQ(questions(), 1);
    press(KeyListener::escapeKey);
    EXPECT_EQ(questions(), 0);
    press(KeyListener::escapeKey);
    EXPECT_EQ(questions(), 1);
}

TEST_F(BackKeyTest, TheNextScreenCanAskAgain) {
    press(KeyListener::backKey);
    EXPECT_EQ(questions(), 1);
    // The screen changes while the question is open.
    auto* next = make<UIBaseLayer>();
    next->addKeyboard();
    auto* other = Scene::create();
    other->addChild(next);
    Director::getInstance()->replaceScene(other);
    wait(0.1);
    screen = next;
    EXPECT_EQ(questions(), 0);
    press(KeyListener::backKey);
    EXPECT_EQ(questions(), 1);
}

// --- Stamina

class StaminaSaleTest : public ScreenTest {
protected:
    StaminaSaleTest() { requests->setcurrentIF(RequestKind::None); }

    // Presses the button "+" beside the player's stamina.
    void pressPlus() {
        auto* plus = Node::create();
        plus->setTag(UIBaseLayer::BuyStamina);
        screen->addChild(plus);
        screen->addBntCallback(plus);
        wait(0.4);
    }
    void buy() { screen->BuyStatima(nullptr); }

    RequestData* requests = RequestData::getInstance();
};

TEST_F(StaminaSaleTest, StaminaCanBeBoughtUpToTheDailyLimit) {
    const std::string soldOut = "No more stamina for sale today. More tomorrow!",
                      offer = "Stamina per purchase:",
                      tooExpensive = "This costs more diamonds than you have.", none;
    const struct {
        int bought, diamonds;
        std::string afterPlus, refusal;  // the messages after pressing "+" and after trying to buy
    } cases[] = {
        {0, 20, offer, none},
        {1, 20, offer, tooExpensive},
        {2, 100, soldOut, soldOut},
        {7, 100, soldOut, soldOut},
    };
    data->buyStaminaCostDiamond = {20, 40};  // one price for each purchase of a day
    const auto closeMessage = [this] { screen->getChildren().back()->removeFromParent(); };
    for (const auto& test : cases) {
        SCOPED_TRACE(testing::Message() << test.bought << " bought, " << test.diamonds << " diamonds");
        data->myMaster->buyStaminaCnt = test.bought;
        data->myMaster->diamond = test.diamonds;
        pressPlus();
        EXPECT_TRUE(shown(test.afterPlus));
        closeMessage();

        requests->setcurrentIF(RequestKind::None);
        buy();
        const bool isSold = test.refusal == none;
        EXPECT_EQ(requests->getcurrentIF(), isSold ? RequestKind::BuyStamina : RequestKind::None);
        if (isSold) continue;
        EXPECT_TRUE(shown(test.refusal));
        closeMessage();
    }
}

TEST_F(StaminaSaleTest, TooFewDiamondsLeadToTheShop) {
    constexpr int otherTab = 3, diamondTab = 1;
    data->buyStaminaCostDiamond = {20};
    data->storeTab = otherTab;
    buy();
    wait(0.4);
    tap("To the shop");
    wait(0.4);
    EXPECT_EQ(data->storeTab, diamondTab);
    EXPECT_EQ(requests->getcurrentIF(), RequestKind::ShowShop);
}

}  // namespace
