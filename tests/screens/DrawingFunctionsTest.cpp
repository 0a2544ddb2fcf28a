// Functions that all screens use to draw: rich text, grey pictures, fading, and the animation of a closing
// pop-up.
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

// Returns a part of a rich text, which is a `Label` or a picture.
Piece pieceOf(Node* node) {
    auto* label = dynamic_cast<Label*>(node);
    if (!label) return {"", {255, 255, 255}, 0};
    const Color4B ink = label->getTextColor();
    return {label->getString(), {ink.r, ink.g, ink.b}, label->getFontSize()};
}

using DrawingFunctionsTest = ScreenTest;

// A segment between two "#" is a text, the file name of a picture, or the style of the text before it:
// "red,green,blue,size". A plain text ignores the styles.
TEST_F(DrawingFunctionsTest, RichTextIsSplitAtHashSigns) {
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
        // Incomplete styles and file names are texts.
        {"A#1,2,3#B", false, {{"A", grey, 25}, {"1,2,3", grey, 25}, {"B", grey, 25}}},
        {".png", false, {{".png", grey, 25}}},
    };
    for (const Case& test : cases) {
        RichText* text = screen->createRichText(test.text, {900, 200}, test.isPlain, 25, grey);
        screen->addChild(text);
        wait(0.02);  // the text creates its parts in the next frame
        std::vector<Piece> pieces;
        for (Node* node : text->getChildren()) pieces.push_back(pieceOf(node));
        EXPECT_EQ(pieces, test.pieces) << test.text;
        text->removeFromParent();
    }
}

TEST_F(DrawingFunctionsTest, TurningANodeGreyTurnsItsChildrenGrey) {
    auto* root = ImageView::create("icon_tili.png");
    auto* group = Node::create();
    auto* picture = ImageView::create("icon_tili.png");
    screen->addChild(root);
    root->addChild(group);
    group->addChild(picture);
    screen->nodeColorToGrey(root);
    EXPECT_FALSE(root->getShader()) << "The node itself keeps its colours.";
    EXPECT_FALSE(group->getShader());
    EXPECT_TRUE(picture->getShader());
}

TEST_F(DrawingFunctionsTest, ACardAndItsDescendantsFadeTogether) {
    auto* card = Node::create();
    auto* inner = Node::create();
    auto* deep = Node::create();
    screen->addChild(card);
    card->addChild(inner);
    inner->addChild(deep);
    screen->fadeOutAction(card, 1.5f);
    wait(0.75);
    for (const Node* node : {card, inner, deep}) EXPECT_NEAR(node->getOpacity(), 128, 5);
}

// The tip shrinks for 0.3 seconds. The effects start after 0.4 and 0.5 seconds, and the tip disappears after
// 0.8.
TEST_F(DrawingFunctionsTest, AClosingTipShrinksAndPlaysTwoEffects) {
    auto countEffects = [this] {
        int count = 0;
        for (Node* child : scene->getChildren()) count += dynamic_cast<Spine*>(child) ? 1 : 0;
        return count;
    };
    auto* tip = Node::create();
    screen->addChild(tip);
    WeakPtr<Node> alive = tip;
    tip->runAction(screen->effectTipClose(removeSelf()));
    wait(0.3);
    EXPECT_NEAR(tip->getScaleY(), 0.001, 1e-3);
    EXPECT_EQ(countEffects(), 0);
    wait(0.15);  // until 0.45
    EXPECT_EQ(countEffects(), 1);
    wait(0.1);  // until 0.55
    EXPECT_EQ(countEffects(), 2);
    EXPECT_TRUE(alive);
    wait(0.3);  // until 0.85
    EXPECT_FALSE(alive);
}

}  // namespace
