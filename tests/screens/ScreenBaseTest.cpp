#include <utility>
#include <vector>

#include "NetWork/RequestData.h"
#include "Parse/Master.h"
#include "ScreenFixture.h"
#include "UI/HelpUILayer/TIPLayer.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Touch.h"
#include "engine/ui/Layout.h"
#include "engine/ui/TableView.h"
#include "engine/ui/Text.h"

namespace {

class ScreenBaseTest : public ScreenTest, protected TableViewDataSource {
protected:
    Node* panel() {
        auto* made = make<Layout>();
        auto* content = make<Layout>();
        made->addChild(content);
        screen->addChild(made);
        return made;
    }
    void leave() { screen->exitLayer({&listener, &Listener::yes}); }

    int rows = 9;
    int numberOfCellsInTableView(TableView*) override { return rows; }
    Size cellSizeForTable(TableView*) override { return {200, 100}; }
    TableViewCell* tableCellAtIndex(TableView* table, int) override {
        TableViewCell* cell = table->dequeueCell();
        if (!cell) {
            cell = TableViewCell::create();
            auto* content = Node::create();
            content->setPosition(30, 40);
            cell->addChild(content);
        }
        screen->tableViewCellShow(table, cell, 100, false, true);
        return cell;
    }
};

// --- Panels

TEST_F(ScreenBaseTest, PanelsSlideInAndOut) {
    Node *top = panel(), *left = panel(), *right = panel(), *mid = panel();
    screen->topShow(top, {0, 750}, {0, 654}, true);
    screen->leftShow(left, {-300, 0}, {0, 0});
    screen->rightShow(right, {1334, 0}, {1034, 0});
    screen->midShow(mid);
    EXPECT_EQ(top->getPosition(), Vec2(0, 750));
    EXPECT_EQ(mid->getChildren()[0]->getOpacity(), 0);
    seconds(0.15);
    EXPECT_EQ(top->getPosition(), Vec2(0, 654));
    EXPECT_EQ(left->getPosition(), Vec2(20, 0)) << "It overshoots its place.";
    EXPECT_EQ(right->getPosition(), Vec2(1014, 0));
    seconds(0.1);
    EXPECT_EQ(left->getPosition(), Vec2(0, 0));
    EXPECT_EQ(right->getPosition(), Vec2(1034, 0));
    EXPECT_EQ(mid->getChildren()[0]->getOpacity(), 255);

    leave();
    seconds(0.2);
    EXPECT_EQ(top->getPosition(), Vec2(0, 750));
    EXPECT_EQ(left->getPosition(), Vec2(-300, 0));
    EXPECT_EQ(right->getPosition(), Vec2(1334, 0));
    for (Node* gone : {top, left, right, mid}) EXPECT_EQ(gone->getOpacity(), 0);
}

TEST_F(ScreenBaseTest, ExitLayerCallsBackAfterThePanelsHaveLeft) {
    const std::pair<std::function<void()>, double> cases[] = {
        {[] {}, 0.05},
        {[this] { screen->downShow(panel(), {0, -96}, {0, 0}, false); }, 0.25},
        {[this] { screen->addChild(TableView::create(this, {200, 350})); }, 0.45},
    };
    Listener second;
    for (const auto& [show, length] : cases) {
        SCOPED_TRACE(length);
        listener.yesses = 0;
        show();
        seconds(1);
        leave();
        screen->exitLayer({&second, &Listener::yes});
        seconds(length - 0.02);
        EXPECT_EQ(listener.yesses, 0);
        seconds(0.04);
        EXPECT_EQ(listener.yesses, 1);
        EXPECT_EQ(listener.last, screen.get());
    }
    EXPECT_EQ(second.yesses, 0) << "The screen was already closing.";

    leave();
    screen->removeFromParent();
    seconds(1);
    EXPECT_EQ(listener.yesses, 1) << "A removed screen does not call back.";
}

TEST_F(ScreenBaseTest, ARefusedRequestBringsThePanelsBack) {
    Node *top = panel(), *left = panel(), *mid = panel();
    screen->topShow(top, {0, 750}, {0, 654}, true);
    screen->leftShow(left, {-300, 0}, {0, 0});
    screen->midShow(mid);
    seconds(0.5);
    auto refuse = [] { NotificationCenter::getInstance()->postNotification("cmd_connecterrornotback"); };
    auto expectPanelsInPlace = [&] {
        for (Node* one : {top, left, mid}) {
            EXPECT_EQ(one->getOpacity(), 255);
            EXPECT_EQ(one->getChildren()[0]->getOpacity(), 255);
        }
        EXPECT_EQ(top->getPosition(), Vec2(0, 654));
        EXPECT_EQ(left->getPosition(), Vec2(0, 0));
    };
    refuse();
    expectPanelsInPlace();

    leave();
    seconds(0.5);
    refuse();
    seconds(0.5);
    expectPanelsInPlace();

    leave();
    seconds(0.5);
    EXPECT_EQ(listener.yesses, 2) << "The screen can be closed again.";
}

TEST_F(ScreenBaseTest, TheFirstRowsOfATableSlideInOneByOne) {
    auto* table = TableView::create(this, {200, 350});
    table->setTopDown(true);
    screen->addChild(table);
    table->reloadData();
    auto x = [&](int row) { return table->cellAtIndex(row)->getChildren()[0]->getPositionX(); };
    EXPECT_EQ(x(0), 1334);
    EXPECT_EQ(x(3), 1334) << "Only the edge of this row is visible.";
    seconds(0.15);
    EXPECT_EQ(x(0), 30);
    EXPECT_NEAR(x(1), 10, 1) << "It overshoots its place.";
    seconds(0.3);
    EXPECT_EQ(x(3), 30);
    table->setContentOffset({0, 0});
    EXPECT_EQ(x(8), 30) << "Rows do not slide in while scrolling.";
}

TEST_F(ScreenBaseTest, RowsReachTheirPlaceIfTheTableIsReloaded) {
    rows = 2;
    auto* table = TableView::create(this, {200, 350});
    screen->addChild(table);
    for (double pause : {0.05, 0.13, 1.0}) {
        table->reloadData();
        seconds(pause);
    }
    for (int row : {0, 1}) EXPECT_EQ(table->cellAtIndex(row)->getChildren()[0]->getPositionX(), 30);
}

// --- Counters

TEST_F(ScreenBaseTest, CountersRollToANewAmount) {
    struct Case {
        int from, to;
        std::vector<std::string> shown;
    };
    const Case cases[] = {
        {1000, 2000, {"1000", "1250", "1500", "1750", "2000", "2000"}},
        {2000, 1000, {"2000", "1850", "1700", "1550", "1400", "1250", "1100", "1000"}},
        {0, 2000000000, {"0", "500000000", "1000000000", "1500000000", "2000000000", "2000000000"}},
    };
    auto* gold = Text::create();
    screen->addChild(gold);
    for (const Case& one : cases) {
        data->myMaster->coin = one.from;
        screen->setMoneyText(gold);
        data->myMaster->coin = one.to;
        std::vector<std::string> shown;
        seconds(1.0 / 60);
        for (size_t i = 0; i < one.shown.size(); ++i) {
            seconds(0.1);
            shown.push_back(gold->getString());
        }
        EXPECT_EQ(shown, one.shown);
        seconds(0.3);
    }

    auto* diamonds = Text::create();
    screen->addChild(diamonds);
    data->myMaster->diamond = 700;
    seconds(0.2);
    screen->setDiamondText(diamonds);
    EXPECT_EQ(diamonds->getString(), "700") << "A new counter shows the amount at once.";
}

// --- The back key

TEST_F(ScreenBaseTest, TheBackKeyAsksOnlyOneQuestionAtATime) {
    const std::string question = "Do you want to leave the game?";
    auto questionsAfterBackKey = [&] {
        Input::key(KeyListener::backKey);
        Input::key(KeyListener::backKey);
        seconds(0.4);
        int boxes = 0;
        for (Node* child : Director::getInstance()->getRunningScene()->getChildren())
            boxes += dynamic_cast<TIPLayer*>(child) ? 1 : 0;
        return boxes;
    };
    EXPECT_EQ(questionsAfterBackKey(), 1);
    EXPECT_TRUE(shown(question));
    tap("Cancel");
    seconds(0.4);
    EXPECT_FALSE(shown(question));
    EXPECT_EQ(questionsAfterBackKey(), 1);
    for (bool isShown : {false, true, false}) {  // the Escape key also closes the question
        Input::key(KeyListener::escapeKey);
        seconds(0.4);
        EXPECT_EQ(shown(question) != nullptr, isShown);
    }
    EXPECT_EQ(questionsAfterBackKey(), 1);

    // The next screen can ask again, even if the screen changes while the question is open.
    auto* next = make<UIBaseLayer>();
    next->addKeyboard();
    auto* other = Scene::create();
    other->addChild(next);
    Director::getInstance()->replaceScene(other);
    seconds(0.1);
    screen = next;
    EXPECT_EQ(questionsAfterBackKey(), 1);
}

// --- Stamina

TEST_F(ScreenBaseTest, StaminaCanBeBoughtUntilTheDailyLimit) {
    struct Case {
        int bought, diamonds;
        std::string offer, refusal;  // the text after pressing "+", and the one after buying
    };
    const std::string soldOut = "No more stamina for sale today. More tomorrow!",
                      offer = "Stamina per purchase:",
                      tooExpensive = "This costs more diamonds than you have.";
    const Case cases[] = {
        {0, 20, offer, ""},
        {1, 20, offer, tooExpensive},
        {2, 100, soldOut, soldOut},
        {7, 100, soldOut, soldOut},
    };
    data->buyStaminaCostDiamond = {20, 40};
    auto* plus = Node::create();
    plus->setTag(2);
    screen->addChild(plus);
    for (const Case& one : cases) {
        SCOPED_TRACE(testing::Message() << one.bought << " bought, " << one.diamonds << " diamonds");
        data->myMaster->buyStaminaCnt = one.bought;
        data->myMaster->diamond = one.diamonds;
        screen->addBntCallback(plus);
        seconds(0.4);
        EXPECT_TRUE(shown(one.offer));
        screen->getChildren().back()->removeFromParent();

        auto* requests = RequestData::getInstance();
        requests->setcurrentIF(RequestKind::None);
        screen->BuyStatima(nullptr);
        EXPECT_EQ(requests->getcurrentIF(),
                  one.refusal.empty() ? RequestKind::BuyStamina : RequestKind::None);
        if (one.refusal.empty()) continue;
        EXPECT_TRUE(shown(one.refusal));
        screen->getChildren().back()->removeFromParent();
    }
}

TEST_F(ScreenBaseTest, TooFewDiamondsLeadToTheShop) {
    data->buyStaminaCostDiamond = {20};
    data->storeTab = 3;
    screen->BuyStatima(nullptr);
    seconds(0.4);
    tap("To the shop");
    seconds(0.4);
    EXPECT_EQ(data->storeTab, 1);
    EXPECT_EQ(RequestData::getInstance()->getcurrentIF(), RequestKind::ShowShop);
}

}  // namespace
