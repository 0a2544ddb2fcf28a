// Draws boxes, sprites and shapes, and checks the colours of single pixels.
#include "engine/draw/DrawNode.h"
#include "engine/draw/NineSlice.h"
#include "engine/draw/RadialProgress.h"
#include "engine/draw/Shatter.h"
#include "engine/draw/Sprite.h"
#include "engine/render/DrawingFixture.h"
#include "engine/render/ShaderProgram.h"

using namespace engine;

namespace {

// A shorter name for the painter that gives all pixels of a picture the same colour.
constexpr auto plain = Resources::plain;

// Colours

TEST_F(DrawingTest, ChildrenCanInheritTheOpacity) {
    addBox(root, blue, 0, 0, 100, 100);
    ColorLayer* half = addBox(root, {255, 0, 0, 128}, 0, 0, 50, 100);
    // Without this, the inner box would keep its own opacity of one half and leave only about 63
    // of the blue.
    half->setTintsChildren(true);
    addBox(half, {255, 0, 0, 128}, 0, 0, 50, 50);
    // The outer box halves the opacity of the inner one to a quarter, so three quarters of the blue remain.
    const uint8_t remainingBlue = 127 * 3 / 4;
    const Color4B both(255 - remainingBlue, 0, remainingBlue, 255);
    expectPixels({{75, 50, blue}, {25, 75, {128, 0, 127, 255}}, {25, 25, both}});
}

TEST_F(DrawingTest, BlendFunctionsCombineColours) {
    struct Case {
        BlendFunc function;
        Color4B expected;
    };
    // This is 39, so the red channel becomes 89 where the picture is multiplied by itself and
    // added to the background.
    const uint8_t squared = 100 * 100 / 255;  // the picture multiplied by itself
    const Case cases[] = {
        {{}, {100, 100, 100, 255}},
        {BlendFunc::additive(), {50 + 100, 100, 100, 255}},
        {{GL_SRC_COLOR, GL_ONE}, {50 + squared, squared, squared, 255}},
        {{GL_SRC_COLOR, GL_DST_ALPHA}, {50 + squared, squared, squared, 255}},  // the background is opaque
    };
    files.png("grey.png", 10, 10, plain({100, 100, 100, 255}));
    for (const Case& c : cases) {
        root->removeAllChildren();
        // The background is red only. The green and blue channels thus show what the picture adds,
        // and the red one shows whether the background remains.
        addBox(root, {50, 0, 0, 255}, 0, 0, 100, 100);
        Sprite* sprite = Sprite::create("grey.png");
        sprite->setPosition(50, 50);
        sprite->setBlendFunc(c.function);
        root->addChild(sprite);
        expectPixels({{50, 50, c.expected}});
    }
}

// The red sprite covers the canvas from 30 to 70 in both directions, so the pixel in the middle
// shows what the shader does.
struct ShaderTest : DrawingTest {
    ShaderTest() {
        files.png("red.png", 40, 40, plain(red));
        sprite = Sprite::create("red.png");
        sprite->setPosition(50, 50);
        root->addChild(sprite);
    }
    Sprite* sprite;
};

TEST_F(ShaderTest, AShaderChangesTheColours) {
    const char* redToGreen = R"(void main() {
        vec4 c = colour * texture2D(picture, coordinate);
        gl_FragColor = vec4(c.b, c.r, c.g, c.a);
    })";
    // The shader moves each channel on by one, so the old red becomes the new green. The reference
    // keeps the program alive for the comparison at the end.
    const RefPtr<ShaderProgram> program = ShaderProgram::create(redToGreen);
    sprite->setShader(program);
    expectPixels({{50, 50, green}});
    EXPECT_EQ(ShaderProgram::create(redToGreen), program) << "the same source is compiled only once";
}

TEST_F(ShaderTest, AnInvalidShaderIsReportedAndIgnored) {
    // The sprite is drawn in its normal colours, as if no shader had been set.
    sprite->setShader(ShaderProgram::create("nonsense"));
    expectPixels({{50, 50, red}});
    EXPECT_TRUE(files.reported("shader", ""));
    // The failed compilation must not leave an OpenGL error behind that a later check would find.
    EXPECT_EQ(glError(), 0);
}

// Shapes

TEST_F(DrawingTest, ANineSliceKeepsItsCorners) {
    // A red picture of 12 x 12 points, in which each corner has 4 x 4 blue points. A point has two pixels.
    files.png("frame.png", 24, 24,
              [](int x, int y) { return (x < 8 || x >= 16) && (y < 8 || y >= 16) ? blue : red; });
    files.makeDense("frame.png");
    NineSlice* frame = NineSlice::create("frame.png");
    EXPECT_EQ(frame->getContentSize(), Size(12, 12));
    // The frame now covers 0 to 100 and 0 to 60. Its corners still have 4 x 4 points, so (2, 2) is
    // blue, while (10, 2) and (2, 10) are already red.
    frame->setPreferredSize({100, 60});
    frame->setPosition(50, 30);
    root->addChild(frame);
    expectPixels({{2, 2, blue}, {97, 2, blue}, {2, 57, blue}, {97, 57, blue}});
    expectPixels({{10, 2, red}, {2, 10, red}, {50, 30, red}, {50, 70, black}});
    // The picture is now enlarged 100 / 12 times across and 5 times upwards. A corner grows to
    // about 33 x 20 points and reaches the pixel at (20, 10).
    frame->setMargins(Margins{});  // without margins, the whole picture is stretched
    expectPixels({{20, 10, blue}, {50, 10, red}});
}

TEST_F(DrawingTest, RadialProgressGrowsClockwiseFromTheTop) {
    files.png("ring.png", 40, 40, plain(red));
    RadialProgress* ring = RadialProgress::create(Sprite::create("ring.png"));
    ring->setPosition(50, 50);
    root->addChild(ring);
    ring->setPercentage(50);
    // Half of the ring is the right side, and the left side stays empty.
    expectPixels({{65, 65, red}, {65, 35, red}, {35, 35, black}, {35, 65, black}});
    ring->setPercentage(250);
    EXPECT_EQ(ring->getPercentage(), 100);
    expectPixels({{35, 60, red}});
    // NAN is neither smaller nor larger than any limit, so an ordinary clamp would let it through.
    ring->setPercentage(NAN);
    EXPECT_EQ(ring->getPercentage(), 0);
}

TEST_F(DrawingTest, DrawNodesDrawPolygonsAndCurves) {
    DrawNode* pen = DrawNode::create();
    root->addChild(pen);
    pen->drawPolygon({{10, 10}, {50, 10}, {50, 30}, {10, 30}}, red, 4, green);
    // The border lies around the edge at x = 50, so the pixel at 49 is green and not red.
    expectPixels({{30, 20, red}, {30, 10, green}, {49, 20, green}, {60, 20, black}});
    pen->drawCubicBezier({10, 60}, {10, 100}, {90, 100}, {90, 60}, blue, 100, 4);
    // In its middle, the curve is at y = (60 + 3 * 100 + 3 * 100 + 60) / 8 = 90. The black pixel
    // shows that its two ends are not joined.
    expectPixels({{10, 62, blue}, {50, 90, blue}, {90, 62, blue}, {50, 60, black}});
    pen->clear();
    expectPixels({{30, 20, black}, {50, 90, black}});
}

TEST_F(DrawingTest, AShatteredPictureIsOpaqueUntilItDisappears) {
    files.jpeg("hero.jpg", 64, 64, plain(red));
    ShatterSprite* hero = ShatterSprite::create("hero.jpg");
    hero->setPosition(50, 50);
    // The opacity of the node has no effect here: the pixels below are fully red.
    hero->setOpacity(0);
    root->addChild(hero);
    expectPixels({{50, 50, red}, {22, 22, red}});
    ShatterAction* action = ShatterAction::create(1);
    action->startWithTarget(hero);
    // The test calls the action directly with its final progress, so no frames have to pass.
    action->update(1);  // the end of the action
    expectPixels({{50, 50, black}, {22, 22, black}});
}

}  // namespace
