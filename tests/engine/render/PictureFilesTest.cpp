// Loading pictures from files, and releasing them when they are no longer needed.
#include "engine/draw/Sprite.h"
#include "engine/render/Pictures.h"
#include "engine/scene/Scene.h"

using namespace engine;

namespace {

struct PictureFilesTest : PictureTest {};

TEST_F(PictureFilesTest, TheFormatComesFromTheContentOfTheFile) {
    files.png("gem.pvr.ccz", 60, 40);
    files.jpeg("card.png", 33, 21);
    EXPECT_EQ(Sprite::create("gem.pvr.ccz")->getContentSize(), Size(60, 40));
    EXPECT_EQ(Sprite::create("card.png")->getContentSize(), Size(33, 21));
    EXPECT_TRUE(Faults::list().empty());
}

TEST_F(PictureFilesTest, ADensePictureHasTwoPixelsPerPoint) {
    files.png("dense.png", 60, 40);
    files.jpeg("dense.jpg", 34, 20);
    files.makeDense("dense.png");
    files.makeDense("dense.jpg");
    EXPECT_EQ(Sprite::create("dense.png")->getContentSize(), Size(30, 20));
    EXPECT_EQ(Sprite::create("dense.jpg")->getContentSize(), Size(17, 10));
    EXPECT_TRUE(Faults::list().empty());
}

TEST_F(PictureFilesTest, MissingAndCorruptPicturesGiveAnEmptySprite) {
    files.png("whole.png", 60, 40);
    files.jpeg("whole.jpg", 60, 40);
    const std::string png = files.read("whole.png"), jpeg = files.read("whole.jpg");
    files.write("cut.png", png.substr(0, png.size() - 5));
    files.write("cut.jpg", jpeg.substr(0, jpeg.size() / 2));
    files.write("empty.png", "");
    files.write("text.png", "not a picture");
    for (const char* name : {"missing.png", "cut.png", "cut.jpg", "empty.png", "text.png", "../whole.png"}) {
        EXPECT_EQ(Sprite::create(name)->getContentSize(), Size()) << name;
        EXPECT_TRUE(files.reported("picture", name)) << name;
    }
}

TEST_F(PictureFilesTest, ASpriteKeepsItsPictureIfTheNextOneIsMissing) {
    files.png("whole.png", 60, 40);
    Sprite* sprite = Sprite::create("whole.png");
    EXPECT_FALSE(sprite->setPicture("missing.png"));
    EXPECT_EQ(sprite->getContentSize(), Size(60, 40));
}

// Unused pictures are kept, because the player may return to the last screen. If they take up too much
// memory, the next change of the scene releases all of them.
TEST_F(PictureFilesTest, UnusedPicturesAreKeptUntilTheyTakeUpTooMuchMemory) {
    const auto isLoaded = [](const char* name) { return TextureCache::getInstance()->get(name) != nullptr; };
    const auto changeScene = [] {
        Director::getInstance()->replaceScene(Scene::create());
        frames(1);
    };
    files.png("shown.png", 60, 40);
    files.png("unused.png", 60, 40);
    const RefPtr<Sprite> shown = Sprite::create("shown.png");
    TextureCache::getInstance()->add("unused.png");
    changeScene();
    changeScene();
    EXPECT_TRUE(isLoaded("unused.png"));

    // Makes a huge picture by changing only the size in the header. The game reads nothing else until it
    // draws the picture.
    std::string bytes = files.read("unused.png");
    bytes[18] = bytes[22] = '\x10';  // a width and a height of more than 4096 pixels
    files.write("huge.png", bytes);
    TextureCache::getInstance()->add("huge.png");
    frames(1);  // afterwards, only the cache refers to the picture
    changeScene();
    EXPECT_TRUE(isLoaded("shown.png"));
    EXPECT_FALSE(isLoaded("unused.png"));
    EXPECT_FALSE(isLoaded("huge.png"));
}

}  // namespace
