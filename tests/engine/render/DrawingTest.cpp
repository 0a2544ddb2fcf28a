/*
 * Draws small scenes into memory and compares single pixels, sizes and counts with values that can
 * mostly be worked out by hand. The tests hang nodes under `root`, and see() draws the whole tree
 * and reads pixels back, so a change to a node is visible only after the next drawing. Coordinates
 * start at the lower left corner of a canvas of 100 x 100 pixels, unless a test changes the frame
 * size. Pictures are first written through `files` and then loaded by their names.
 */
#include <csignal>

#include "engine/Canvas.h"
#include "engine/draw/ClippingNode.h"
#include "engine/draw/ColorLayer.h"
#include "engine/draw/DrawNode.h"
#include "engine/draw/FontFace.h"
#include "engine/draw/Label.h"
#include "engine/draw/NineSlice.h"
#include "engine/draw/RadialProgress.h"
#include "engine/draw/Shatter.h"
#include "engine/render/Pictures.h"
#include "engine/render/ShaderProgram.h"

using namespace engine;

namespace {

constexpr Color4B red(255, 0, 0, 255), green(0, 255, 0, 255), blue(0, 0, 255, 255), black(0, 0, 0, 255);

void expectNear(Color4B seen, Color4B wanted, const char* what = "") {
    int away =
        std::max({std::abs(seen.r - wanted.r), std::abs(seen.g - wanted.g), std::abs(seen.b - wanted.b)});
    // Blending and scaling may round differently on each graphics driver, so a colour may be off
    // by 2. The opacity must match exactly.
    EXPECT_LE(away, 2) << what << ": " << int(seen.r) << " " << int(seen.g) << " " << int(seen.b);
    EXPECT_EQ(seen.a, 255) << what;
}

struct DrawingTest : testing::Test {
    DrawingTest() : root(Node::create()) {}

    ColorLayer* box(Node* parent, Color4B color, float x, float y, float width, float height) {
        ColorLayer* layer = ColorLayer::create(color, width, height);
        layer->setPosition(x, y);
        // Stencils are made without a parent, because they belong to their clipping node and are
        // not drawn as part of the tree.
        if (parent) parent->addChild(layer);
        return layer;
    }
    void see(std::initializer_list<std::tuple<int, int, Color4B>> pixels) {
        canvas.draw(root);
        for (auto [x, y, color] : pixels) {
            expectNear(canvas.at(x, y), color, (std::to_string(x) + ", " + std::to_string(y)).c_str());
        }
    }

    Resources files;
    Canvas canvas;
    // Declared last, so the nodes are released while the canvas still exists.
    RefPtr<Node> root;
};

TEST_F(DrawingTest, CtrlCEndsAProgramWithoutAWindow) {
    for (int signal : {SIGINT, SIGTERM}) {
        struct sigaction answer{};
        // Passing no new handler makes this a mere query, so the test itself leaves the signals
        // alone.
        sigaction(signal, nullptr, &answer);
        EXPECT_TRUE(answer.sa_handler == SIG_DFL || answer.sa_handler == SIG_IGN)
            << "the signals keep their default effect";
    }
}

TEST_F(DrawingTest, ChildrenCanInheritTheOpacity) {
    box(root, {0, 0, 255, 255}, 0, 0, 100, 100);
    ColorLayer* half = box(root, {255, 0, 0, 128}, 0, 0, 50, 100);
    half->setTintsChildren(true);
    box(half, {255, 0, 0, 128}, 0, 0, 50, 50);
    // At the top, half of the red covers the blue: 128 red and 127 blue. The inner box has 128 *
    // 128 / 255 = 64 as its opacity, a quarter, which raises red to 128 + 127 / 4 = 160 and lowers
    // blue to 95. Without inheritance, red would be about 192.
    see({{75, 50, blue}, {25, 75, {128, 0, 127, 255}}, {25, 25, {160, 0, 95, 255}}});
}

TEST_F(DrawingTest, BlendFunctionsCombineColours) {
    files.png("grey.png", 10, 10, plain({100, 100, 100, 255}));
    box(root, {50, 0, 0, 255}, 0, 0, 100, 100);
    const BlendFunc kinds[] = {{}, BlendFunc::additive(), {0x300, 1}, {0x300, 0x304}};
    for (int i = 0; i < 4; ++i) {
        Sprite* sprite = Sprite::create("grey.png");
        sprite->setPosition(10 + 20.0f * float(i), 10);
        sprite->setBlendFunc(kinds[i]);
        root->addChild(sprite);
    }
    // The background is 50, 0, 0. Additive blending gives 50 + 100 = 150 for red. The last two
    // kinds multiply the grey by itself, 100 * 100 / 255 = 39, and add the background, which gives
    // 89 for red.
    see({{10, 10, {100, 100, 100, 255}},
         {30, 10, {150, 100, 100, 255}},
         {50, 10, {89, 39, 39, 255}},
         {70, 10, {89, 39, 39, 255}}});
}

TEST_F(DrawingTest, AClipUsesTheShapeOrTheOpaquePixelsOfItsStencil) {
    // The left half is opaque, the right half almost transparent.
    files.png("stencil.png", 40, 40, [](int x, int) { return Color4B(255, 255, 255, x < 20 ? 255 : 20); });
    struct Case {
        bool inverted;
        float threshold;
        int opacity;
        Color4B left, right, outside;
    };
    // A threshold of 0 takes the whole shape, even if the stencil is invisible. With 0.2, a pixel
    // needs an opacity above 0.2 * 255 = 51, so the right half with its 20 does not count. The
    // stencil covers 30 to 70 in both directions, so x = 40 and x = 60 lie in its halves and x =
    // 10 lies outside.
    for (const Case& c : {Case{false, 0, 255, red, red, black}, Case{false, 0, 0, red, red, black},
                          Case{false, 0.2f, 255, red, black, black}, Case{true, 0.2f, 255, black, red, red},
                          Case{true, 0, 255, black, black, red}}) {
        root->removeAllChildren();
        Sprite* stencil = Sprite::create("stencil.png");
        stencil->setPosition(50, 50);
        stencil->setOpacity(c.opacity);
        ClippingNode* clip = ClippingNode::create(stencil);
        clip->setInverted(c.inverted);
        clip->setAlphaThreshold(c.threshold);
        box(clip, red, 0, 0, 100, 100);
        root->addChild(clip);
        // Drawn after the clip and outside its stencil. It would be missing if the clip still had
        // an effect on later nodes.
        box(root, green, 0, 0, 100, 10);
        see({{40, 50, c.left}, {60, 50, c.right}, {10, 50, c.outside}, {40, 5, green}});
    }
}

TEST_F(DrawingTest, ClipsCanBeNestedAndTheirStencilsEmpty) {
    // The outer stencil covers x from 0 to 60 and the inner one from 40 to 100, so blue can appear
    // only between 40 and 60. The inverted stencil removes the heights from 40 to 60 there.
    ClippingNode* outer = ClippingNode::create(box(nullptr, red, 0, 0, 60, 100));
    ClippingNode* inner = ClippingNode::create(box(nullptr, red, 40, 0, 60, 100));
    ClippingNode* hole = ClippingNode::create(box(nullptr, red, 0, 40, 100, 20));
    hole->setInverted(true);
    box(hole, blue, 0, 0, 100, 100);
    inner->addChild(hole);
    outer->addChild(inner);
    // A child of the outermost clip only, so it is visible at x = 20, where the inner clip hides
    // everything, but not at x = 80.
    box(outer, green, 0, 90, 100, 10);
    root->addChild(outer);
    see({{20, 20, black},
         {50, 20, blue},
         {50, 50, black},
         {50, 70, blue},
         {80, 20, black},
         {20, 95, green},
         {80, 95, black}});

    // An empty stencil has no inside: nothing is shown, or everything if it is inverted.
    for (bool inverted : {false, true}) {
        root->removeAllChildren();
        ClippingNode* clip = ClippingNode::create(Node::create());
        clip->setInverted(inverted);
        box(clip, red, 0, 0, 100, 100);
        root->addChild(clip);
        see({{50, 50, inverted ? red : black}});
    }
}

TEST_F(DrawingTest, ANineSliceKeepsItsCorners) {
    // A red picture with blue corners of 4 x 4 points and two pixels per point
    files.png("frame.png", 24, 24,
              [](int x, int y) { return (x < 8 || x >= 16) && (y < 8 || y >= 16) ? blue : red; });
    files.makeDense("frame.png");
    NineSlice* frame = NineSlice::create("frame.png");
    // 24 pixels at two pixels per point are 12 points.
    EXPECT_EQ(frame->getContentSize(), Size(12, 12));
    frame->setPreferredSize({100, 60});
    frame->setPosition(50, 30);
    root->addChild(frame);
    see({{2, 2, blue},
         {97, 2, blue},
         {2, 57, blue},
         {97, 57, blue},
         {10, 2, red},
         {2, 10, red},
         {50, 30, red},
         {50, 70, black}});
    // Without margins the picture is stretched as a whole. A corner then grows from 4 points to 4
    // * 100 / 12 = 33 in width and 4 * 60 / 12 = 20 in height, so the point 20, 10 is now inside
    // it.
    frame->setMargins(Margins{});
    see({{20, 10, blue}, {50, 10, red}});
}

TEST_F(DrawingTest, RadialProgressGrowsClockwiseFromTheTop) {
    files.png("ring.png", 40, 40, plain(red));
    RadialProgress* ring = RadialProgress::create(Sprite::create("ring.png"));
    ring->setPosition(50, 50);
    root->addChild(ring);
    // NaN needs a case of its own, because every comparison with it is false and a plain check of
    // the limits lets it through.
    ring->setPercentage(NAN);
    EXPECT_EQ(ring->getPercentage(), 0);
    ring->setPercentage(250);
    EXPECT_EQ(ring->getPercentage(), 100);
    // This point is in the upper left quarter, which is filled last.
    see({{35, 60, red}});
    ring->setPercentage(50);
    see({{65, 65, red}, {65, 35, red}, {35, 35, black}, {35, 65, black}});
}

TEST_F(DrawingTest, DrawNodesDrawPolygonsAndCurves) {
    DrawNode* pen = DrawNode::create();
    root->addChild(pen);
    // The border is 4 wide and centred on the edge, so at the right edge it covers x from 48 to
    // 52. This is why x = 49 is already green.
    pen->drawPolygon({{10, 10}, {50, 10}, {50, 30}, {10, 30}}, red, 4, green);
    // The middle of the curve is at the height (60 + 3 * 100 + 3 * 100 + 60) / 8 = 90. It does not
    // reach its control points at 100, and the area below it stays empty.
    pen->drawCubicBezier({10, 60}, {10, 100}, {90, 100}, {90, 60}, blue, 100, 4);
    see({{30, 20, red}, {30, 10, green}, {49, 20, green}, {60, 20, black}});
    see({{10, 62, blue}, {50, 90, blue}, {90, 62, blue}, {50, 60, black}});
    pen->clear();
    see({{30, 20, black}, {50, 90, black}});
}

TEST_F(DrawingTest, AShatteredPictureIgnoresItsOpacity) {
    files.jpeg("hero.jpg", 64, 64, plain(red));
    ShatterSprite* hero = ShatterSprite::create("hero.jpg");
    hero->setPosition(50, 50);
    hero->setOpacity(0);
    root->addChild(hero);
    // JPEG does not keep colours exactly, hence 254. The picture covers 18 to 82, so the second
    // point lies near its corner.
    see({{50, 50, {254, 0, 0, 255}}, {22, 22, {254, 0, 0, 255}}});
    ShatterAction* action = ShatterAction::create(1);
    action->startWithTarget(hero);
    // Jumps straight to the end of the action, when no piece may be left on the picture's area.
    action->update(1);
    see({{50, 50, black}, {22, 22, black}});
}

TEST_F(DrawingTest, CustomShadersChangeTheColours) {
    // Moves each channel one place on: red arrives in green, so the red picture turns green.
    const char* source = R"(void main() {
        vec4 c = colour * texture2D(picture, coordinate);
        gl_FragColor = vec4(c.b, c.r, c.g, c.a);
    })";
    RefPtr<ShaderProgram> program = ShaderProgram::create(source);
    // The same source must give the same object, so that it is not compiled again.
    EXPECT_EQ(ShaderProgram::create(source), program);
    files.png("red.png", 40, 40, plain(red));
    Sprite* sprite = Sprite::create("red.png");
    sprite->setPosition(50, 50);
    sprite->setShader(program);
    root->addChild(sprite);
    see({{50, 50, green}});

    // This source cannot be compiled. The sprite must fall back to its normal colours, and the
    // fault must be reported without leaving an OpenGL error behind.
    sprite->setShader(ShaderProgram::create("nonsense"));
    see({{50, 50, red}});
    EXPECT_TRUE(files.reported("shader", ""));
    EXPECT_EQ(glError(), 0);
}

TEST_F(DrawingTest, DifferentPicturesShareADrawCall) {
    files.png("a.png", 10, 10, plain(red));
    files.png("b.png", 10, 10, plain(green));
    files.png("long.png", 700, 4, plain(blue));  // too large for a shared texture
    for (int i = 0; i < 60; ++i) {
        Sprite* sprite = Sprite::create(i % 3 == 0 ? "a.png" : i % 3 == 1 ? "b.png" : "long.png");
        sprite->setPosition(float(i), i % 3 == 2 ? 20 : 50);
        sprite->setScaleX(i % 3 == 2 ? 0.01f : 1);
        root->addChild(sprite);
    }
    // Sharing a draw call must not change the order. The pictures at height 50 are 10 wide, so x =
    // 52 is covered last by number 57, which is red, and x = 62 by number 58, which is green.
    see({{2, 50, green}, {62, 50, green}, {52, 50, red}, {56, 20, blue}});
    EXPECT_EQ(canvas.renderer->drawCalls(), 1);
}

TEST_F(DrawingTest, PicturesOnASharedTextureDoNotMix) {
    // Small pictures share a texture. Some of them are removed in the meantime, and others take their place.
    for (int i = 0; i < 60; ++i) {
        // The colour differs in every round, so a remnant of an earlier picture would be noticed.
        Color4B color(i * 4, 255 - i * 4, i % 2 * 200, 255);
        int width = 20 + i % 3 * 300;
        files.png("p.png", width, 20, plain(color));
        Sprite* sprite = Sprite::create("p.png");
        // Stretches every picture over the whole canvas. The pixels at its edges are checked
        // because a neighbour on the shared texture would show there first.
        sprite->setScale(100.0f / float(width), 5);
        sprite->setPosition(50, 50);
        root->addChild(sprite);
        see({{0, 0, color}, {99, 99, color}, {99, 50, color}, {50, 0, color}});
        // After rounds 0, 4, 8 and so on the sprite stays for one more round, so its picture is
        // still in use while the next one looks for a place.
        if (i % 4) root->removeAllChildren();
        // Every round uses the same file name. Without this, the cache could return the previous
        // picture instead of reading the new file.
        TextureCache::getInstance()->removeAll();
        AutoreleasePool::drain();
    }
}

TEST_F(DrawingTest, ASavedFrameIncludesItsBlackBorders) {
    View::setFrameSize({100, 50});
    box(root, red, -50, 0, 200, 100);
    canvas.draw(root);
    // The design is 100 points high and the frame 50 pixels, hence 0.5. That leaves a border of 25
    // pixels on each side.
    EXPECT_FLOAT_EQ(canvas.renderer->pixelsPerPoint(), 0.5f);
    ASSERT_TRUE(canvas.renderer->savePicture(files.folder + "shot.png"));
    EXPECT_EQ(Sprite::create("shot.png")->getContentSize(), Size(100, 50));
    expectNear(canvas.at(50, 25), red);
    expectNear(canvas.at(10, 25), black);
}

TEST_F(DrawingTest, LabelsHaveTheSizeOfTheirText) {
    files.linkFonts();
    Size word = Label::measure("Lamplighter", "msyh.ttf", 26), digits = Label::measure("0", "msyh.ttf", 26);
    EXPECT_GT(word.width, 100);
    EXPECT_LT(word.width, 160);
    EXPECT_EQ(Label::measure("Lamplighter", "黑体", 26), word);
    EXPECT_FLOAT_EQ(Label::measure("Lamplighter", "msyh.ttf", 52).width, 2 * word.width);
    // Each Chinese character is as wide as the font size: 2 * 26 = 52.
    EXPECT_NEAR(Label::measure("灯火", "msyh.ttf", 26).width, 52, 0.5);
    EXPECT_EQ(Label::measure("", "msyh.ttf", 26), Size());
    // These bytes are not valid UTF-8. They must still take up room instead of vanishing.
    EXPECT_GT(Label::measure("\xff\xc0", "msyh.ttf", 26).width, 0);

    Label* label = Label::create("Lamplighter", "msyh.ttf", 26);
    label->enableOutline(black, 3);
    EXPECT_EQ(label->getContentSize(), word);
    label->setString("one two\nthree 小镇的灯火");
    EXPECT_EQ(label->countLines(), 2);
    // Too narrow for the longer line, which is broken in two. The height of 0 leaves the height to
    // the text, so three lines of 40 give 120 below.
    label->setDimensions({word.width * 0.7f, 0});
    EXPECT_EQ(label->getContentSize().width, word.width * 0.7f);
    EXPECT_EQ(label->countLines(), 3);
    label->setLineHeight(40);
    EXPECT_EQ(label->getContentSize().height, 120);
    label->setAdditionalKerning(2);
    label->setDimensions({});
    label->setString("0");
    // The extra space is added after every character, even after the last one.
    EXPECT_FLOAT_EQ(label->getContentSize().width, digits.width + 2);

    Label* town = Label::create("国", "msyh.ttf", 80);
    town->setTextColor(green);
    town->setPosition(50, 50);
    root->addChild(town);
    canvas.draw(root);
    int lit = 0;
    // Only pixels of the exact colour count, so the smoothed edges are left out.
    for (int i = 0; i < 100 * 100; ++i) lit += canvas.at(i % 100, i / 100) == green;
    EXPECT_GT(lit, 1000);
    EXPECT_TRUE(Faults::list().empty());
}

TEST_F(DrawingTest, NamesInAllAlphabetsCanBeDisplayed) {
    files.linkFonts();
    FontFace* face = FontFace::find("msyh.ttf");
    for (const char32_t* name : {U"Ağaoğlu", U"Nguyễn", U"Иван", U"Αλέξης", U"한글", U"灯火", U"דוד", U"محمد",
                                 U"♥★♫", U"😀🔥", U"🏳️‍🌈", U"🥰🫶🟠", U"Ann", U"e\u0301"}) {
        for (const ShapedGlyph& glyph : face->shape(name)) {
            // Glyph 0 means that the font lacks the character. This is accepted only if it takes
            // no room, as with the invisible characters that join the parts of an emoji.
            EXPECT_TRUE(glyph.glyph != 0 || glyph.advance == 0) << static_cast<unsigned>(glyph.character);
        }
    }
    Label* newer = Label::create("🥺", "msyh.ttf", 60);
    newer->setTextColor(green);
    newer->setPosition(50, 50);
    root->addChild(newer);
    canvas.draw(root);
    const auto isLit = [&](int x, int y) { return canvas.at(x, y).g > 99; };
    int lit = 0;
    for (int i = 0; i < 100 * 100; ++i) lit += isLit(i % 100, i / 100);
    EXPECT_GT(lit, 300) << "the outlines are visible";
    EXPECT_LT(lit, 2000) << "the shapes are not filled";

    // The space has index 3, so 4 and 5 are the first two letters of the second word. Both must
    // come from one font, even if only the second letter is missing from the main one.
    const auto turkish = face->shape(U"Ann Ağa");
    EXPECT_EQ(turkish[0].face, face);
    EXPECT_EQ(turkish[4].face, turkish[5].face) << "a word does not mix fonts";

    // Each word starts with a wide letter. If it is read from left to right, most bright pixels must be on
    // the left.
    for (const auto& [word, isFromLeft] : {std::pair("W.", true), {"ש.י", false}, {"WW .י", true}}) {
        root->removeAllChildren();
        Label* label = Label::create(word, "msyh.ttf", 30);
        label->setPosition(50, 50);
        root->addChild(label);
        canvas.draw(root);
        // Bright pixels in the left half add 1 and those in the right half subtract 1. The label
        // is centred at 50, so the sign tells on which side the wide letter is.
        int light = 0;
        for (int i = 0; i < 100 * 100; ++i)
            light += (canvas.at(i % 100, i / 100).r > 99) * (i % 100 < 50 ? 1 : -1);
        EXPECT_EQ(light > 0, isFromLeft) << word;
    }
}

}  // namespace
