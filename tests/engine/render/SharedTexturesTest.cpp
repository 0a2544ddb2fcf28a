// Small pictures are copied to a large texture, so that many sprites can be drawn at once. A draw call can
// use several textures.
#include "engine/draw/Sprite.h"
#include "engine/render/DrawingFixture.h"

using namespace engine;

namespace {

constexpr auto plain = Resources::plain;

struct SharedTexturesTest : DrawingTest {};

TEST_F(SharedTexturesTest, DifferentPicturesShareADrawCall) {
    files.png("small.png", 10, 10, plain(red));
    files.png("other.png", 10, 10, plain(green));
    files.png("long.png", 700, 4, plain(blue));  // too large for a shared texture
    constexpr int rows = 20;
    const auto add = [this](const char* name, float x, int row) {
        constexpr float width = 20, height = 5;
        Sprite* sprite = Sprite::create(name);
        const Size size = sprite->getContentSize();
        sprite->setScale(width / size.width, height / size.height);
        sprite->setPosition(x, height * (float(row) + 0.5f));
        root->addChild(sprite);
    };
    for (int row = 0; row < rows; ++row) {
        add("small.png", 20, row);
        add("other.png", 50, row);
        add("long.png", 80, row);
    }
    expectPixels({{20, 52, red}, {50, 52, green}, {80, 52, blue}});
    EXPECT_EQ(canvas.renderer->drawCalls(), 1);
}

// Draws new pictures and removes some of the older ones, whose place on the texture is then reused. All files
// have the same name, so the test clears the cache after each picture.
TEST_F(SharedTexturesTest, PicturesOnASharedTextureDoNotBleedIntoEachOther) {
    constexpr int widths[] = {20, 320, 620};
    for (int i = 0; i < 60; ++i) {
        const Color4B color(i * 4, 255 - i * 4, i % 2 * 200, 255);  // different for each picture
        const int width = widths[i % 3];
        const bool remainsInUse = i % 4 == 0;
        files.png("p.png", width, 20, plain(color));
        Sprite* sprite = Sprite::create("p.png");
        sprite->setScale(100.0f / float(width), 5);
        sprite->setPosition(50, 50);
        root->addChild(sprite);
        expectPixels({{0, 0, color}, {99, 99, color}, {99, 50, color}, {50, 0, color}});
        if (!remainsInUse) root->removeAllChildren();
        TextureCache::getInstance()->removeAll();
        AutoreleasePool::drain();
    }
}

}  // namespace
