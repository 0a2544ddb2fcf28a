// Functions that all screens use to draw: rich text, grey pictures, fading, and the animation of a closing
// pop-up.
#include <algorithm>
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

// A part of a rich text.
struct Piece {
    std::string text;
    Color3B color;
    float size = 0;
    bool operator==(const Piece&) const = default;
};

void PrintTo(const Piece& piece, std::ostream* out) {
    *out << '"' << piece.text << "\" " << int{piece.color.r} << ',' << int{piece.color.g} << ','
         << int{piece.color.b} << ' ' << piece.size;
}

const Piece anyPicture;

Piece pieceOf(Node* node) {
    auto* label = dynamic_cast<Label*>(node);
    if (!label) return anyPicture;
    const Color4B ink = label->getTextColor();
    return {label->getString(), {ink.r, ink.g, ink.b}, label->getFontSize()};
}

using DrawingFunctionsTest = ScreenTest;

// A segment between two "#" is a text, the file name of a picture, or the style of the text before it:
// "red,green,blue,size". A plain text ignores the styles.
TEST_F(DrawingFunctionsTest, RichTextIsSplitAtHashSigns) {
    const Color3B grey(9, 9, 9);
    constexpr float size = 25;
    const auto unstyled = [&](const char* text) { return Piece{text, grey, size}; };
    struct Case {
        const char* text;
        bool isPlain = false;
        std::vector<Piece> pieces;
    };
    const Case cases[] = {
        {.text = "One", .pieces = {unstyled("One")}},
        {.text = "A#255,0,0,30#icon_tili.png#B",
         .pieces = {{"A", {255, 0, 0}, 30}, anyPicture, unstyled("B")}},
        {.text = "A#255,0,0,30#B", .isPlain = true, .pieces = {unstyled("A"), unstyled("B")}},
        // Incomplete styles and file names are shown as text.
        {.text = "A#1,2,3#B", .pieces = {unstyled("A"), unstyled("1,2,3"), unstyled("B")}},
        {.text = ".png", .pieces = {unstyled(".png")}},
    };
    for (const Case& test : cases) {
        RichText* text = screen->createRichText(test.text, {900, 200}, test.isPlain, size, grey);
        screen->addChild(text);
        playFrame();  // the text creates its parts in the next frame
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
    constexpr float fadeSeconds = 1.5f;
    constexpr int halfOpacity = 128, tolerance = 5;
    screen->fadeOutAction(card, fadeSeconds);
    play(fadeSeconds / 2);
    for (const Node* node : {card, inner, deep}) EXPECT_NEAR(node->getOpacity(), halfOpacity, tolerance);
}

TEST_F(DrawingFunctionsTest, AClosingTipShrinksAndPlaysTwoEffects) {
    // The times of the events, in seconds after the start of the animation.
    constexpr double shrunk = 0.3, firstEffect = 0.4, secondEffect = 0.5, end = 0.8, moment = 0.05;
    const auto countEffects = [this] {
        return std::ranges::count_if(scene->getChildren(),
                                     [](Node* child) { return dynamic_cast<Spine*>(child) != nullptr; });
    };
    const WeakPtr<Node> tip = Node::create();
    screen->addChild(tip);
    tip->runAction(screen->effectTipClose(removeSelf()));
    play(shrunk);
    EXPECT_NEAR(tip->getScaleY(), 0, 0.002);
    EXPECT_EQ(countEffects(), 0);
    play(firstEffect - shrunk + moment);
    EXPECT_EQ(countEffects(), 1);
    play(secondEffect - firstEffect);
    EXPECT_EQ(countEffects(), 2);
    EXPECT_TRUE(tip);
    play(end - secondEffect);
    EXPECT_FALSE(tip);
}

}  // namespace
