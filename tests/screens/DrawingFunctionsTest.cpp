#include <vector>

#include "ScreenFixture.h"
#include "engine/draw/Label.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Scene.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/RichText.h"

namespace {

struct Piece {
    std::string text;  // "" for a picture
    Color3B color;
    float size;
    bool operator==(const Piece&) const = default;
};

void PrintTo(const Piece& piece, std::ostream* out) {
    *out << '"' << piece.text << "\" " << int{piece.color.r} << ',' << int{piece.color.g} << ','
         << int{piece.color.b} << ' ' << piece.size;
}

TEST_F(ScreenTest, RichTextIsSplitAtHashes) {
    const Color3B grey(9, 9, 9), white(255, 255, 255);
    struct Case {
        const char* text;
        bool isPlain;
        std::vector<Piece> pieces;
    };
    const Case cases[] = {
        {"One", false, {{"One", grey, 25}}},
        {"A#255,0,0,30#icon_tili.png#B", false, {{"A", {255, 0, 0}, 30}, {"", white, 0}, {"B", grey, 25}}},
        {"A#255,0,0,30#B", true, {{"A", grey, 25}, {"B", grey, 25}}},
        {"A#1,2,3#B", false, {{"A", grey, 25}, {"1,2,3", grey, 25}, {"B", grey, 25}}},
        {".png", false, {{".png", grey, 25}}},
    };
    for (const Case& one : cases) {
        RichText* text = screen->createRichText(one.text, {900, 200}, one.isPlain, 25, grey);
        screen->addChild(text);
        seconds(0.02);
        std::vector<Piece> pieces;
        for (Node* node : text->getChildren()) {
            auto* label = dynamic_cast<Label*>(node);
            Color4B ink = label ? label->getTextColor() : Color4B(white);
            pieces.push_back(
                {label ? label->getString() : "", {ink.r, ink.g, ink.b}, label ? label->getFontSize() : 0});
        }
        EXPECT_EQ(pieces, one.pieces) << one.text;
        text->removeFromParent();
    }
}

TEST_F(ScreenTest, TurningANodeGreyChangesOnlyThePicturesInIt) {
    auto* card = Sprite::create("icon_tili.png");
    auto* plain = Node::create();
    auto* deep = ImageView::create("icon_tili.png");
    screen->addChild(card);
    card->addChild(plain);
    plain->addChild(deep);
    screen->nodeColorToGrey(card);
    EXPECT_FALSE(card->getShader());
    EXPECT_FALSE(plain->getShader());
    EXPECT_TRUE(deep->getShader());
}

TEST_F(ScreenTest, ACardAndItsDescendantsFadeTogether) {
    auto* card = Node::create();
    auto* inner = Node::create();
    auto* deep = Node::create();
    screen->addChild(card);
    card->addChild(inner);
    inner->addChild(deep);
    screen->fadeOutAction(card, 1.5f);
    seconds(0.75);
    for (const Node* one : {card, inner, deep}) EXPECT_NEAR(one->getOpacity(), 128, 5);
}

TEST_F(ScreenTest, AClosingTipShrinksAndPlaysTwoEffects) {
    auto spines = [this] {
        int count = 0;
        for (Node* child : scene->getChildren()) count += dynamic_cast<Spine*>(child) ? 1 : 0;
        return count;
    };
    auto* tip = Node::create();
    screen->addChild(tip);
    WeakPtr<Node> alive = tip;
    tip->runAction(screen->effectTipClose(removeSelf()));
    seconds(0.3);
    EXPECT_NEAR(tip->getScaleY(), 0.001, 1e-3);
    EXPECT_EQ(spines(), 0);
    seconds(0.15);
    EXPECT_EQ(spines(), 1);
    seconds(0.1);
    EXPECT_EQ(spines(), 2);
    EXPECT_TRUE(alive);
    seconds(0.3);
    EXPECT_FALSE(alive);
}

}  // namespace
