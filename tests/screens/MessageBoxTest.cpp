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
    TIPLayer* open(int type, const std::string& words = "Words") {
        screen->CreateTIPLayer(words, {&listener, &Listener::yes}, type, {&listener, &Listener::no});
        return static_cast<TIPLayer*>(screen->getChildren().back());
    }
};

std::vector<std::string> buttonsOf(Node* node) {
    std::vector<std::string> titles;
    if (!node->isVisible()) return titles;
    if (auto* button = dynamic_cast<Button*>(node)) titles.push_back(button->getTitleText());
    for (Node* child : node->getChildren()) {
        for (auto& title : buttonsOf(child)) titles.push_back(title);
    }
    return titles;
}

TEST_F(MessageBoxTest, EveryButtonAnswersOnceTheBoxHasClosed) {
    struct Case {
        int type;
        std::vector<std::string> buttons;
        size_t tapped;
        int yesses, noes;
        bool stays = false;
    };
    const Case cases[] = {
        {TIPLayer::CancelAndOk, {"Cancel", "OK"}, 0, 0, 1},
        {TIPLayer::CancelAndOk, {"Cancel", "OK"}, 1, 1, 0},
        {TIPLayer::Ok, {"OK"}, 0, 1, 0},
        {TIPLayer::OkThatStays, {"OK"}, 0, 1, 0, true},
        {TIPLayer::BuyStamina, {"Cancel", "Buy"}, 0, 0, 1},
        {TIPLayer::BuyStamina, {"Cancel", "Buy"}, 1, 1, 0},
        {TIPLayer::NoDiamonds, {"Cancel", "To the shop"}, 0, 0, 1},
        {TIPLayer::NoDiamonds, {"Cancel", "To the shop"}, 1, 1, 0},
        {TIPLayer::Update, {"OK"}, 0, 1, 0},
    };
    data->buyStaminaCostDiamond = {50};
    for (const Case& one : cases) {
        SCOPED_TRACE(testing::Message() << "type " << one.type << ", " << one.buttons[one.tapped]);
        listener.yesses = listener.noes = 0;
        WeakPtr<TIPLayer> box = open(one.type);
        seconds(0.4);
        EXPECT_EQ(buttonsOf(box), one.buttons);

        tap(one.buttons[one.tapped]);
        tap(one.buttons[one.tapped]);
        seconds(0.2);
        EXPECT_EQ(listener.yesses + listener.noes, 0);
        seconds(0.1);
        EXPECT_EQ(listener.yesses, one.yesses);
        EXPECT_EQ(listener.noes, one.noes);
        EXPECT_EQ(bool(box), one.stays);
        if (box) box->removeFromParent();
    }
}

TEST_F(MessageBoxTest, NobodyIsCalledWithoutAnOkTarget) {
    auto* box = TIPLayer::create("Words", TIPLayer::CancelAndOk);
    box->ADDUIQuitTarget({&listener, &Listener::no});
    screen->addChild(box);
    seconds(0.4);
    tap("Cancel");
    seconds(0.4);
    EXPECT_EQ(listener.noes, 0);
    EXPECT_FALSE(shown("Words"));
}

// Nothing below is touched, also below a tip and below a box that has answered but stays.
TEST_F(MessageBoxTest, NothingBelowIsTouched) {
    auto* below = Button::create();
    below->setContentSize({1334, 750});
    below->setPosition(667, 375);
    int clicks = 0;
    below->onClick([&](Ref*) { ++clicks; });
    screen->addChild(below);

    screen->CreateTIPLayer("A tip");
    seconds(1.25);
    tap(Vec2(20, 20));
    EXPECT_EQ(clicks, 0);
    seconds(0.1);
    tap(Vec2(20, 20));
    EXPECT_EQ(clicks, 1) << "the tip has gone by itself, and hidden nothing";

    open(TIPLayer::OkThatStays);
    seconds(0.4);
    tap("OK");
    seconds(1);
    tap(Vec2(20, 20));
    EXPECT_EQ(clicks, 1);
}

TEST_F(MessageBoxTest, ATipFitsTheScreenAndItsStripTheTip) {
    for (const char* key : {"key531", "key616"}) {  // the shortest and the longest
        std::string words = textOf(key);
        TIPLayer* tip = open(TIPLayer::Tip, words);
        seconds(0.5);
        float measured = Label::measure(words, Label::defaultFont, 50).width;
        auto* strip = dynamic_cast<NineSlice*>(find(tip, "Node_1")->getChildren().back());
        EXPECT_NEAR(strip->getContentSize().width, measured + 300, 1);
        Size text = find<Text>(tip, "Text_1")->getLabel()->getContentSize();
        EXPECT_LE(text.width, 1334 - 2 * 16);
        EXPECT_LE(text.height, strip->getContentSize().height);
        tip->removeFromParent();
    }
}

TEST_F(MessageBoxTest, AnUpdateTellsItsSizeOnceItIsKnown) {
    TIPLayer* box = open(TIPLayer::Update);
    auto* size = find<Text>(box, "Text_DJ");
    EXPECT_EQ(size->getString(), "");
    box->setTextInfo(12.345f);
    EXPECT_EQ(size->getString(), "12.35 MB");
}

// --- Stamina for diamonds

struct StaminaCase {
    int bought, diamonds;
    std::string left, price;  // "" when no price is shown
    bool isTooDear;
};

TEST_F(MessageBoxTest, StaminaHasItsPrice) {
    data->buyStaminaCostDiamond = {20, 40};
    const StaminaCase cases[] = {
        {0, 20, "2", "20", false}, {0, 15, "2", "20", true}, {1, 20, "1", "40", true},
        {2, 100, "0", "", false},  {5, 100, "0", "", false},  // the list has become shorter
    };
    for (const StaminaCase& one : cases) {
        SCOPED_TRACE(testing::Message() << one.bought << " bought, " << one.diamonds << " diamonds");
        data->myMaster->buyStaminaCnt = one.bought;
        data->myMaster->diamond = one.diamonds;
        TIPLayer* box = open(TIPLayer::BuyStamina);
        auto* price = find<Text>(box, "Text_DB");
        EXPECT_EQ(find<Text>(box, "Text_XYCS")->getString(), one.left);
        EXPECT_EQ(price->isVisible() ? price->getString() : "", one.price);
        EXPECT_EQ(price->getTextColor() == Color4B(255, 1, 1, 255), one.isTooDear);
        box->removeFromParent();
    }
}

}  // namespace
