// A clipping node shows its children only inside its stencil, or only outside if it is inverted.
#include "engine/draw/ClippingNode.h"
#include "engine/draw/Sprite.h"
#include "engine/render/DrawingFixture.h"

using namespace engine;

namespace {

struct ClippingTest : DrawingTest {
    // Adds a clipping node that is filled with a colour.
    ClippingNode* addClip(Node* parent, Node* stencil, Color4B color) {
        ClippingNode* clip = ClippingNode::create(stencil);
        addBox(clip, color, 0, 0, 100, 100);
        parent->addChild(clip);
        return clip;
    }
};

// With a threshold of 0, the whole shape of the stencil counts. Otherwise, only the pixels that are more
// opaque than the threshold do.
TEST_F(ClippingTest, AStencilClipsToItsShapeOrToItsOpaquePixels) {
    // The left half is opaque, the right half almost transparent.
    files.png("stencil.png", 40, 40, [](int x, int) { return Color4B(255, 255, 255, x < 20 ? 255 : 20); });
    struct Case {
        const char* what;
        bool isInverted = false;
        float alphaThreshold = 0;
        int opacity = 255;  // of the stencil
        Color4B left = black, right = black, outside = black;
    };
    const Case cases[] = {
        {.what = "the whole shape", .left = red, .right = red},
        {.what = "the shape of a transparent stencil", .opacity = 0, .left = red, .right = red},
        {.what = "opaque pixels", .alphaThreshold = 0.2f, .left = red},
        {.what = "everything except opaque pixels",
         .isInverted = true,
         .alphaThreshold = 0.2f,
         .right = red,
         .outside = red},
        {.what = "everything except the shape", .isInverted = true, .outside = red},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        root->removeAllChildren();
        Sprite* stencil = Sprite::create("stencil.png");
        stencil->setPosition(50, 50);
        stencil->setOpacity(c.opacity);
        ClippingNode* clip = addClip(root, stencil, red);
        clip->setInverted(c.isInverted);
        clip->setAlphaThreshold(c.alphaThreshold);
        addBox(root, green, 0, 0, 100, 10);  // drawn after the clip, which must not affect it
        expectPixels({{40, 50, c.left}, {60, 50, c.right}, {10, 50, c.outside}, {40, 5, green}});
    }
}

// The outermost clip shows the left side, the next one the right side, and the innermost one has a hole in
// the middle.
TEST_F(ClippingTest, ClipsCanBeNested) {
    ClippingNode* left = ClippingNode::create(makeBox(red, 0, 0, 60, 100));
    ClippingNode* right = ClippingNode::create(makeBox(red, 40, 0, 60, 100));
    root->addChild(left);
    left->addChild(right);
    ClippingNode* withHole = addClip(right, makeBox(red, 0, 40, 100, 20), blue);
    withHole->setInverted(true);
    addBox(left, green, 0, 90, 100, 10);  // clipped only by the outermost clip
    expectPixels({{20, 20, black},
                  {50, 20, blue},
                  {50, 50, black},
                  {50, 70, blue},
                  {80, 20, black},
                  {20, 95, green},
                  {80, 95, black}});
}

TEST_F(ClippingTest, AnEmptyStencilHidesEverythingUnlessItIsInverted) {
    ClippingNode* clip = addClip(root, Node::create(), red);
    expectPixels({{50, 50, black}});
    clip->setInverted(true);
    expectPixels({{50, 50, red}});
}

}  // namespace
