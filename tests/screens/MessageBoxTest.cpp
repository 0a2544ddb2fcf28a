// Message boxes: their buttons and callbacks, the touches that they block, and the offer of stamina for
// diamonds.
#include <vector>

#include "Parse/Master.h"
#include "ScreenFixture.h"
#include "UI/HelpUILayer/TIPLayer.h"
#include "engine/draw/NineSlice.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"

namespace {

class MessageBoxTest : public ScreenTest {
protected:
    TIPLayer* open(int type, const std::string& message = "Message") {
        screen->CreateTIPLayer(message, {&listener, &Listener::yes}, type, {&listener, &Listener::no});
        return static_cast<TIPLayer*>(screen->getChildren().back());
    }
};

// Returns the titles of all visible buttons.
std::vector<std::string> buttonsOf(Node* node) {
    std::vector<std::string> titles;
    if (!node->isVisible()) return titles;
    if (auto* button = dynamic_cast<Button*>(node)) titles.push_back(button->getTitleText());
    for (Node* child : node->getChildren()) {
        for (auto& title : buttonsOf(child)) titles.push_back(title);
    }
    return titles;
}

TEST_F(MessageBoxTest, EveryButtonCallsBackOnceAfterTheAnimation) {
    struct Case {
        int type;
        std::vector<std::string> buttons;
        std::string tapped;
    };
    const Case cases[] = {
        {TIPLayer::CancelAndOk, {"Cancel", "OK"}, "Cancel"},
        {TIPLayer::CancelAndOk, {"Cancel", "OK"}, "OK"},
        {TIPLayer::Ok, {"OK"}, "OK"},
        {TIPLayer::OkThatStays, {"OK"}, "OK"},
        {TIPLayer::BuyStamina, {"Cancel", "Buy"}, "Cancel"},
        {TIPLayer::BuyStamina, {"Cancel", "Buy"}, "Buy"},
        {TIPLayer::NoDiamonds, {"Cancel", "To the shop"}, "Cancel"},
        {TIPLayer::NoDiamonds, {"Cancel", "To the shop"}, "To the shop"},
        {TIPLayer::Update, {"OK"}, "OK"},
    };
    data->buyStaminaCostDiamond = {50};
    for (const Case& test : cases) {
        SCOPED_TRACE(testing::Message() << "type " << test.type << ", " << test.tapped);
        listener.yesses = listener.noes = 0;
        WeakPtr<TIPLayer> box = open(test.type);
        wait(0.4);
        EXPECT_EQ(buttonsOf(box), test.buttons);

        tap(test.tapped);
        tap(test.tapped);  // must not call back again
        wait(0.2);
        EXPECT_EQ(listener.yesses + listener.noes, 0) << "The box is still closing.";
        wait(0.1);
        const bool isCancelled = test.tapped == "Cancel";
        EXPECT_EQ(listener.yesses, isCancelled ? 0 : 1);
        EXPECT_EQ(listener.noes, isCancelled ? 1 : 0);
        EXPECT_EQ(bool(box), test.type == TIPLayer::OkThatStays);
        if (box) box->removeFromParent();
    }
}

TEST_F(MessageBoxTest, CancelDoesNotCallBackIfOkHasNoCallback) {
    auto* box = TIPLayer::create("Message", TIPLayer::CancelAndOk);
    box->ADDUIQuitTarget({&listener, &Listener::no});
    screen->addChild(box);
    wait(0.4);
    tap("Cancel");
    wait(0.4);
    EXPECT_EQ(listener.noes, 0);
    EXPECT_FALSE(shown("Message"));
}

TEST_F(MessageBoxTest, ABoxOrTipBlocksTouchesOnTheScreenBelowUntilItCloses) {
    auto* below = Button::create();
    below->setContentSize({1334, 750});
    below->setPosition(667, 375);
    int clicks = 0;
    below->onClick([&](Ref*) { ++clicks; });
    screen->addChild(below);

    const Vec2 besideTheBox(20, 20);
    constexpr double tipSeconds = 1.3;
    screen->CreateTIPLayer("A tip");
    wait(tipSeconds - 0.05);
    tap(besideTheBox);
    EXPECT_EQ(clicks, 0);
    wait(0.05 + 0.05);
    tap(besideTheBox);
    EXPECT_EQ(clicks, 1) << "The tip has closed by itself.";

    open(TIPLayer::OkThatStays);
    wait(0.4);
    tap("OK");
    wait(1);
    tap(besideTheBox);
    EXPECT_EQ(clicks, 1) << "The box has stayed open.";
}

TEST_F(MessageBoxTest, TheBackgroundOfATipFitsItsText) {
    constexpr float screenWidth = 1334, screenMargin = 16, backgroundMargin = 150;
    for (const char* key : {"key531", "key616"}) {  // the shortest and the longest text
        std::string message = textOf(key);
        TIPLayer* tip = open(TIPLayer::Tip, message);
        wait(0.5);
        float measured = Label::measure(message, Label::defaultFont, 50).width;
        auto* background = dynamic_cast<NineSlice*>(find(tip, "Node_1")->getChildren().back());
        EXPECT_NEAR(background->getContentSize().width, measured + 2 * backgroundMargin, 1);
        Size text = find<Text>(tip, "Text_1")->getLabel()->getContentSize();
        EXPECT_LE(text.width, screenWidth - 2 * screenMargin);
        EXPECT_LE(text.height, background->getContentSize().height);
        tip->removeFromParent();
    }
}

TEST_F(MessageBoxTest, AnUpdateShowsItsSizeOnceItIsKnown) {
    TIPLayer* box = open(TIPLayer::Update);
    auto* size = find<Text>(box, "Text_DJ");
    EXPECT_EQ(size->getString(), "");
    box->setTextInfo(12.345f);
    EXPECT_EQ(size->getString(), "12.35 MB");
}

// --- Stamina for diamonds

struct StaminaCase {
    int bought, diamonds;
    std::string purchasesLeft, price;  // the price "" means that no price is shown
    bool isTooExpensive;
};

TEST_F(MessageBoxTest, TheStaminaBoxShowsThePriceAndTheRemainingPurchases) {
    const Color4B red(255, 1, 1, 255);
    data->buyStaminaCostDiamond = {20, 40};
    const StaminaCase cases[] = {
        {0, 20, "2", "20", false}, {0, 15, "2", "20", true}, {1, 20, "1", "40", true},
        {2, 100, "0", "", false},  {5, 100, "0", "", false},  // more than the table allows
    };
    for (const StaminaCase& one : cases) {
        SCOPED_TRACE(testing::Message() << one.bought << " bought, " << one.diamonds << " diamonds");
        data->myMaster->buyStaminaCnt = one.bought;
        data->myMaster->diamond = one.diamonds;
        TIPLayer* box = open(TIPLayer::BuyStamina);
        auto* price = find<Text>(box, "Text_DB");
        EXPECT_EQ(find<Text>(box, "Text_XYCS")->getString(), one.purchasesLeft);
        EXPECT_EQ(price->isVisible() ? price->getString() : "", one.price);
        EXPECT_EQ(price->getTextColor() == red, one.isTooExpensive);
        box->removeFromParent();
    }
}

}  // namespace
