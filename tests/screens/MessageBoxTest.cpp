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

// Boxes opened here report to the `listener` of the fixture: OK and its variants count as
// `yesses`, Cancel as `noes`.
class MessageBoxTest : public ScreenTest {
protected:
    MessageBoxTest() { data->buyStaminaCostDiamond = {50}; }  // the price of the only purchase of a day

    TIPLayer* open(int type, const std::string& message = "Message") {
        screen->CreateTIPLayer(message, {&listener, &Listener::yes}, type, {&listener, &Listener::no});
        // `CreateTIPLayer` is not asked for the box, so it is taken from the screen as the newest
        // child. Nothing may be added to the screen between the two lines, and the cast does not
        // check the type.
        return static_cast<TIPLayer*>(screen->getChildren().back());
    }
};

// Returns the titles of all visible buttons.
std::vector<std::string> buttonsOf(Node* node) {
    std::vector<std::string> titles;
    // A hidden node ends the search for its whole subtree, so a visible button inside a hidden
    // panel is not listed.
    if (!node->isVisible()) return titles;
    if (auto* button = dynamic_cast<Button*>(node)) titles.push_back(button->getTitleText());
    // Parents come before children and children keep their order, so the expected lists must name
    // the buttons in that order, such as "Cancel" before "OK".
    for (Node* child : node->getChildren()) {
        for (auto& title : buttonsOf(child)) titles.push_back(title);
    }
    return titles;
}

// The boxes are compared right after opening, without waiting, because the type alone decides
// which buttons are visible.
TEST_F(MessageBoxTest, EachTypeHasItsOwnButtons) {
    const struct {
        int type;
        std::vector<std::string> buttons;
    } cases[] = {
        {.type = TIPLayer::CancelAndOk, .buttons = {"Cancel", "OK"}},
        {.type = TIPLayer::Ok, .buttons = {"OK"}},
        {.type = TIPLayer::OkThatStays, .buttons = {"OK"}},
        {.type = TIPLayer::BuyStamina, .buttons = {"Cancel", "Buy"}},
        {.type = TIPLayer::NoDiamonds, .buttons = {"Cancel", "To the shop"}},
        {.type = TIPLayer::Update, .buttons = {"OK"}},
    };
    for (const auto& [type, buttons] : cases) {
        TIPLayer* box = open(type);
        EXPECT_EQ(buttonsOf(box), buttons);
        box->removeFromParent();
    }
}

// The callback does not run at the tap but when the box has closed. The second tap falls into this
// gap, where the button is still there and could start a second callback.
TEST_F(MessageBoxTest, ADoubleTapOnAButtonCallsBackOnlyOnce) {
    const struct {
        int type;
        const char* button;
        // A case names only the callback that it expects. The other one stays 0 and is checked as
        // well, so a call to the wrong callback fails.
        int yesses = 0, noes = 0;  // how often each callback should run
    } cases[] = {
        {.type = TIPLayer::CancelAndOk, .button = "Cancel", .noes = 1},
        {.type = TIPLayer::CancelAndOk, .button = "OK", .yesses = 1},
        {.type = TIPLayer::Ok, .button = "OK", .yesses = 1},
        {.type = TIPLayer::OkThatStays, .button = "OK", .yesses = 1},
        {.type = TIPLayer::BuyStamina, .button = "Cancel", .noes = 1},
        {.type = TIPLayer::BuyStamina, .button = "Buy", .yesses = 1},
        {.type = TIPLayer::NoDiamonds, .button = "Cancel", .noes = 1},
        {.type = TIPLayer::NoDiamonds, .button = "To the shop", .yesses = 1},
        {.type = TIPLayer::Update, .button = "OK", .yesses = 1},
    };
    constexpr double stillClosing = 0.2, closed = 0.3;  // seconds after the tap
    for (const auto& [type, button, yesses, noes] : cases) {
        SCOPED_TRACE(testing::Message() << "type " << type << ", " << button);
        // All cases share one listener, so the counts must start again from 0.
        listener.yesses = listener.noes = 0;
        // A weak pointer does not keep the box alive and becomes empty when it is deleted. That is
        // how the test sees below whether the box has closed.
        const WeakPtr<TIPLayer> box = open(type);
        letScreenChange();
        tapWithoutWaiting(button);
        tapWithoutWaiting(button);  // must not call back again
        // After 0.2 seconds neither callback may have run. The remaining 0.1 seconds bring the
        // total to 0.3, and by then exactly one must have run.
        play(stillClosing);
        EXPECT_EQ(listener.yesses + listener.noes, 0);
        play(closed - stillClosing);
        EXPECT_EQ(listener.yesses, yesses);
        EXPECT_EQ(listener.noes, noes);
        const bool staysOpen = type == TIPLayer::OkThatStays;
        EXPECT_EQ(static_cast<bool>(box), staysOpen);
        // Only `OkThatStays` gets here. Its box would otherwise remain on the screen, with an "OK"
        // button of its own, during the following cases.
        if (box) box->removeFromParent();
    }
}

// Without an OK callback, nobody waits for an answer.
TEST_F(MessageBoxTest, CancelDoesNotCallBackIfOkHasNoCallback) {
    // Built by hand because `open` sets both callbacks. Here only the one for Cancel is set, and
    // it must stay silent.
    auto* box = TIPLayer::create("Message", TIPLayer::CancelAndOk);
    box->ADDUIQuitTarget({&listener, &Listener::no});
    screen->addChild(box);
    letScreenChange();
    tap("Cancel");
    awaitHidden("Message");
    EXPECT_EQ(listener.noes, 0);
}

// A screen with a button that covers everything.
class CoveredButtonTest : public MessageBoxTest {
protected:
    // The button is 1334 by 750 and centred at half of that, so it fills the screen. It is added
    // before the boxes and lies below them: `clicks` counts the touches that they let through.
    CoveredButtonTest() {
        auto* button = Button::create();
        button->setContentSize({1334, 750});
        button->setPosition(667, 375);
        button->onClick([this](Ref*) { ++clicks; });
        screen->addChild(button);
    }

    // Near a corner, away from the box, so that a tap here meets the button unless something
    // blocks it.
    static constexpr Vec2 besideTheBox{20, 20};
    int clicks = 0;
};

// The taps come shortly before and after the limit of 1.3 seconds: at 1.25 the touch is blocked,
// at 1.35 it arrives.
TEST_F(CoveredButtonTest, ATipBlocksTouchesUntilItDisappears) {
    constexpr double tipSeconds = 1.3, moment = 0.05;
    screen->CreateTIPLayer("A tip");
    play(tipSeconds - moment);
    tapWithoutWaiting(besideTheBox);
    EXPECT_EQ(clicks, 0);
    play(2 * moment);
    tapWithoutWaiting(besideTheBox);
    EXPECT_EQ(clicks, 1);
}

TEST_F(CoveredButtonTest, ALongTipStopsBlockingTouchesBeforeItDisappears) {
    constexpr double blockingSeconds = 1.3, moment = 0.05;
    // One of the longest texts, so that the tip is still on the screen when the blocking ends.
    TIPLayer* tip = open(TIPLayer::Tip, textOf("key616"));
    swallowTouches(tip);  // as the token shop does
    play(blockingSeconds + moment);
    // Proves that the tap below gets through although the tip is still there, not because it has
    // gone.
    EXPECT_TRUE(tip->isRunning());
    tapWithoutWaiting(besideTheBox);
    EXPECT_EQ(clicks, 1);
}

TEST_F(CoveredButtonTest, ABoxThatStaysOpenAfterOkStillBlocksTouches) {
    open(TIPLayer::OkThatStays);
    letScreenChange();
    tapAndWait("OK");
    // Makes sure that OK has been handled before the test looks at the blocking.
    EXPECT_EQ(listener.yesses, 1);
    tap(besideTheBox);
    EXPECT_EQ(clicks, 0);
}

// The shortest and the longest text are the extremes: the background must follow the text in both
// cases, with 150 on either side, and the label may be at most 1334 - 2 * 16 = 1302 wide.
TEST_F(MessageBoxTest, TheBackgroundOfATipFitsItsText) {
    constexpr float screenWidth = 1334, screenMargin = 16, backgroundMargin = 150, fontSize = 50;
    const char *shortestText = "key531", *longestText = "key616";
    for (const char* key : {shortestText, longestText}) {
        const std::string message = textOf(key);
        TIPLayer* tip = open(TIPLayer::Tip, message);
        letScreenChange();
        // Measured with the font and size of the tip. If the tip gets another font size,
        // `fontSize` has to change too.
        const float textWidth = Label::measure(message, Label::defaultFont, fontSize).width;
        const auto* background = dynamic_cast<NineSlice*>(find(tip, "Node_1")->getChildren().back());
        EXPECT_NEAR(background->getContentSize().width, textWidth + 2 * backgroundMargin, 1);
        const Size text = find<Text>(tip, "Text_1")->getLabel()->getContentSize();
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
    // The size is rounded to two decimals. As a float, 12.345 is slightly larger than 12.345, so
    // it becomes 12.35.
    EXPECT_EQ(size->getString(), "12.35 MB");
}

// --- Stamina for diamonds

TEST_F(MessageBoxTest, TheStaminaBoxShowsThePriceAndTheRemainingPurchases) {
    const Color4B red(255, 1, 1, 255);
    // Stands for a price that is not visible. The check below turns a hidden label into this
    // value, whatever text the label still holds.
    const std::string noPrice;
    const struct {
        // `bought` selects the price: with the prices 20 and 40, one purchase leaves 2 - 1 = 1 and
        // the next costs 40, too much for 20 diamonds. From 2 on there is no price, and with 5 the
        // count stays at 0 instead of becoming -3.
        int bought, diamonds;
        std::string purchasesLeft, price;
        bool isTooExpensive = false;
    } cases[] = {
        {.bought = 0, .diamonds = 20, .purchasesLeft = "2", .price = "20"},
        {.bought = 0, .diamonds = 15, .purchasesLeft = "2", .price = "20", .isTooExpensive = true},
        {.bought = 1, .diamonds = 20, .purchasesLeft = "1", .price = "40", .isTooExpensive = true},
        {.bought = 2, .diamonds = 100, .purchasesLeft = "0", .price = noPrice},
        {.bought = 5, .diamonds = 100, .purchasesLeft = "0", .price = noPrice},  // more than are for sale
    };
    // Replaces the single price from the constructor of the fixture.
    data->buyStaminaCostDiamond = {20, 40};
    for (const auto& test : cases) {
        SCOPED_TRACE(testing::Message() << test.bought << " bought, " << test.diamonds << " diamonds");
        // Both values must be set before the box opens, because its texts are checked at once.
        data->myMaster->buyStaminaCnt = test.bought;
        data->myMaster->diamond = test.diamonds;
        TIPLayer* box = open(TIPLayer::BuyStamina);
        const auto* price = find<Text>(box, "Text_DB");
        EXPECT_EQ(find<Text>(box, "Text_XYCS")->getString(), test.purchasesLeft);
        EXPECT_EQ(price->isVisible() ? price->getString() : noPrice, test.price);
        EXPECT_EQ(price->getTextColor() == red, test.isTooExpensive);
        box->removeFromParent();
    }
}

}  // namespace
