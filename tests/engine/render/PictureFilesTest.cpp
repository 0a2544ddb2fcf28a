#include <gtest/gtest.h>

#include "engine/draw/BitmapLabel.h"
#include "engine/draw/Particle.h"
#include "engine/draw/Sprite.h"
#include "engine/render/Pictures.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"

using namespace engine;

namespace {

struct PictureFilesTest : testing::Test {
    ~PictureFilesTest() override { AutoreleasePool::drain(); }
    Resources files;
};

TEST_F(PictureFilesTest, SizesComeFromTheContentOfTheFile) {
    files.png("gem.pvr.ccz", 60, 40, plain({255, 0, 0, 255}));
    files.jpeg("card.png", 33, 21, plain({0, 255, 0, 255}));
    files.png("dense.png", 60, 40, plain({255, 0, 0, 255}));
    files.jpeg("dense.jpg", 34, 20, plain({0, 255, 0, 255}));
    files.makeDense("dense.png");
    files.makeDense("dense.jpg");

    auto size = [](const char* name) { return Sprite::create(name)->getContentSize(); };
    EXPECT_EQ(size("gem.pvr.ccz"), Size(60, 40));
    EXPECT_EQ(size("card.png"), Size(33, 21));
    EXPECT_EQ(size("dense.png"), Size(30, 20));
    EXPECT_EQ(size("dense.jpg"), Size(17, 10));
    EXPECT_TRUE(Faults::list().empty());
}

TEST_F(PictureFilesTest, MissingAndCorruptPicturesGiveAnEmptySprite) {
    files.png("whole.png", 60, 40, plain({255, 0, 0, 255}));
    files.jpeg("whole.jpg", 60, 40, plain({255, 0, 0, 255}));
    std::string png = files.read("whole.png"), jpeg = files.read("whole.jpg");
    files.write("cut.png", png.substr(0, png.size() - 5));
    files.write("cut.jpg", jpeg.substr(0, jpeg.size() / 2));
    files.write("empty.png", "");
    files.write("text.png", "not a picture");
    for (const char* name : {"missing.png", "cut.png", "cut.jpg", "empty.png", "text.png", "../whole.png"}) {
        Sprite* sprite = Sprite::create(name);
        EXPECT_EQ(sprite->getContentSize(), Size()) << name;
        EXPECT_TRUE(files.reported("picture", name)) << name;
    }
    Sprite* sprite = Sprite::create("whole.png");
    EXPECT_FALSE(sprite->setPicture("missing.png"));
    EXPECT_EQ(sprite->getContentSize(), Size(60, 40));
}

TEST_F(PictureFilesTest, ASceneChangeReleasesUnusedPicturesIfTheyAreTooLarge) {
    auto* director = Director::getInstance();
    auto* cache = TextureCache::getInstance();
    auto isLoaded = [&](const char* name) { return cache->get(name) != nullptr; };
    auto changeScene = [&] {
        director->replaceScene(Scene::create());
        director->step(0);
    };
    files.png("shown.png", 60, 40, plain({255, 0, 0, 255}));
    files.png("unused.png", 60, 40, plain({255, 0, 0, 255}));
    std::string bytes = files.read("unused.png");
    bytes[18] = bytes[22] = '\x10';  // the header now says more than 4096 x 4096 pixels
    files.write("huge.png", bytes);

    RefPtr<Sprite> shown = Sprite::create("shown.png");
    cache->add("unused.png");
    changeScene();
    changeScene();
    EXPECT_TRUE(isLoaded("unused.png")) << "the player may return to the last screen";
    cache->add("huge.png");
    director->step(0);
    changeScene();
    EXPECT_TRUE(isLoaded("shown.png"));
    EXPECT_FALSE(isLoaded("unused.png"));
    EXPECT_FALSE(isLoaded("huge.png"));
    director->reset();
}

TEST_F(PictureFilesTest, TheLastLoadedSheetWins) {
    files.png("one.png", 100, 100, plain({255, 0, 0, 255}));
    files.png("two.png", 100, 100, plain({255, 0, 0, 255}));
    files.write("one.plist",
                R"({"picture": "one.png", "frames": {"gem": [0, 0, 10, 10], "a": [80, 90, 40, 40]}})");
    files.write("two.plist", R"({"picture": "two.png", "frames": {"gem": [0, 0, 20, 20]}})");
    auto* cache = FrameCache::getInstance();
    cache->addSheet("one.plist");
    cache->addSheet("two.plist");
    EXPECT_EQ(findPicture("gem")->getSize(), Size(20, 20));
    EXPECT_EQ(findPicture("a")->getSize(), Size(20, 10));
    EXPECT_TRUE(files.reported("frame beyond its picture", "a"));

    Sprite* shown = Sprite::create("gem");
    cache->removeSheet("two.plist");
    EXPECT_EQ(findPicture("gem")->getSize(), Size(10, 10));
    EXPECT_EQ(shown->getFrame()->getSize(), Size(20, 20));
    std::filesystem::remove(files.folder + "two.plist");
    cache->addSheet("two.plist");  // does not need the file again
    EXPECT_EQ(findPicture("gem")->getSize(), Size(20, 20));

    shown->setFrame(nullptr);
    RefPtr<SpriteFrame> kept = findPicture("a");
    cache->removeUnused();
    EXPECT_FALSE(cache->frame("gem") && cache->frame("gem")->getSize() == Size(20, 20));
    EXPECT_TRUE(cache->frame("a"));
    cache->clear();
    EXPECT_FALSE(cache->frame("a"));
}

TEST_F(PictureFilesTest, ASheetWithoutItsPictureStillKnowsTheSizes) {
    files.write("one.plist", R"({"picture": "gone.png", "frames": {"gem": [0, 0, 10, 12]}})");
    files.write("none.plist", R"({"frames": {"other": [0, 0, 10, 12]}})");
    for (const char* sheet : {"one.plist", "none.plist", "missing.plist"})
        FrameCache::getInstance()->addSheet(sheet);
    EXPECT_EQ(Sprite::create("gem")->getContentSize(), Size(10, 12));
    EXPECT_FALSE(findPicture("other"));
    EXPECT_TRUE(files.reported("picture", "gone.png"));
    EXPECT_TRUE(files.reported("wrong member", "none.plist: picture"));
    EXPECT_TRUE(files.reported("sheet", "missing.plist"));
}

// Some image editors remove the resolution from the file's header.
TEST_F(PictureFilesTest, ASheetWithASizeDoesNotNeedThePictureResolution) {
    files.png("one.png", 80, 40, plain({255, 0, 0, 255}));
    files.write("one.plist",
                R"({"picture": "one.png", "size": [40, 20], "frames": {"gem": [20, 0, 20, 20]}})");
    FrameCache::getInstance()->addSheet("one.plist");
    SpriteFrame* gem = findPicture("gem");
    EXPECT_EQ(gem->getSize(), Size(20, 20));
    EXPECT_EQ(gem->getArea().upperLeft, Vec2(0.5f, 0));
    EXPECT_EQ(gem->getArea().lowerRight, Vec2(1, 1));
}

TEST_F(PictureFilesTest, ABitmapFontSkipsMissingCharacters) {
    files.png("digits.png", 100, 64, plain({255, 0, 0, 255}));
    files.write("digits.fnt", R"({"picture": "digits.png", "height": 64, "gap": -4,
                                  "glyphs": {"0": [0, 0, 44, 64], "1": [46, 0, 30, 64]}})");
    BitmapLabel* label = BitmapLabel::create("digits.fnt", "101");
    EXPECT_EQ(label->getContentSize(), Size(30 + 44 + 30 - 8, 64));
    EXPECT_TRUE(Faults::list().empty());
    label->setString("1x0");
    EXPECT_EQ(label->getContentSize(), Size(30 + 44 - 4, 64));
    EXPECT_TRUE(files.reported("character", "digits.fnt"));
    EXPECT_EQ(BitmapLabel::create("missing.fnt", "1")->getContentSize(), Size());
}

TEST_F(PictureFilesTest, ParticleEffectsAreLimitedAndEnd) {
    files.png("spark.png", 8, 8, plain({255, 255, 255, 255}));
    files.write("fire.plist",
                R"({"picture": "spark.png", "blend": "add", "rate": 600, "most": 20, "duration": 30,
        "area": [620, 10], "life": [30, 60], "speed": [[-20, 60], [20, 140]], "size": [14, 4], "spin": [-90, 90],
        "pull": [0, 25], "color": [[255, 190, 80, 255], [255, 60, 20, 0]]})");
    auto* director = Director::getInstance();
    Scene* scene = Scene::create();
    RefPtr<Particle> fire = Particle::create("fire.plist");
    EXPECT_TRUE(Faults::list().empty());
    fire->setAutoRemoveOnFinish(true);
    scene->addChild(fire);
    scene->addChild(Particle::create("missing.plist"));
    EXPECT_TRUE(files.reported("particles", "missing.plist"));
    director->runScene(scene);
    for (int i = 0; i < 20; ++i) director->step(1.0f / 60);
    EXPECT_EQ(fire->alive(), 20);
    for (int i = 0; i < 100; ++i) director->step(1.0f / 60);
    EXPECT_EQ(fire->alive(), 0);
    EXPECT_FALSE(fire->getParent());
    director->reset();
}

}  // namespace
