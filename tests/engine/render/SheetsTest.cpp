// A sprite sheet divides one picture into named frames, from which sprites are made.
#include "engine/draw/Sprite.h"
#include "engine/render/Pictures.h"

using namespace engine;

namespace {

// Both sheets have a frame "gem", but in different sizes.
struct SheetsTest : PictureTest {
    // The sizes of "gem" tell the tests which sheet a frame came from. A frame is given as left,
    // top, width and height.
    SheetsTest() {
        files.png("one.png", 100, 100);
        files.png("two.png", 100, 100);
        files.write("one.plist",
                    R"({"picture": "one.png", "frames": {"gem": [0, 0, 10, 10], "a": [80, 80, 20, 20]}})");
        files.write("two.plist", R"({"picture": "two.png", "frames": {"gem": [0, 0, 20, 20]}})");
    }
    // The order matters: the second sheet is the more recent one and hides the "gem" of the first.
    static void addBoth() {
        FrameCache::getInstance()->addSheet("one.plist");
        FrameCache::getInstance()->addSheet("two.plist");
    }
    const Size gemOfSheetOne{10, 10}, gemOfSheetTwo{20, 20};
    FrameCache* cache = FrameCache::getInstance();
};

TEST_F(SheetsTest, TheMostRecentlyLoadedSheetWins) {
    addBoth();
    EXPECT_EQ(findPicture("gem")->getSize(), gemOfSheetTwo);
}

TEST_F(SheetsTest, RemovingASheetRevealsTheOlderOne) {
    addBoth();
    // The sprite is made while the second sheet is still loaded, so it has the larger frame.
    Sprite* shown = Sprite::create("gem");
    cache->removeSheet("two.plist");
    EXPECT_EQ(findPicture("gem")->getSize(), gemOfSheetOne);
    EXPECT_EQ(shown->getFrame()->getSize(), gemOfSheetTwo) << "a sprite keeps its picture";
}

TEST_F(SheetsTest, ARemovedSheetCanBeAddedAgainWithoutItsFile) {
    addBoth();
    cache->removeSheet("two.plist");
    // With the file gone, the sheet can only come back from what the cache kept when it was
    // removed.
    std::filesystem::remove(files.folder + "two.plist");
    cache->addSheet("two.plist");
    EXPECT_EQ(findPicture("gem")->getSize(), gemOfSheetTwo);
}

TEST_F(SheetsTest, SheetsInUseAreNotReleased) {
    addBoth();
    // Holding one frame keeps its whole sheet. That is why the "gem" of the first sheet also
    // survives, although nothing refers to it. The second sheet has no frame in use.
    const RefPtr<SpriteFrame> used = findPicture("a");
    cache->removeUnused();
    EXPECT_TRUE(cache->frame("a"));
    // The next line uses the frame, so the test has to stop here if there is none.
    ASSERT_TRUE(cache->frame("gem"));
    EXPECT_EQ(cache->frame("gem")->getSize(), gemOfSheetOne) << "the second sheet has been released";
}

TEST_F(SheetsTest, ClearingTheCacheReleasesAllSheets) {
    addBoth();
    const RefPtr<SpriteFrame> used = findPicture("a");
    // Unlike removing unused sheets, clearing pays no attention to frames that are still held.
    cache->clear();
    EXPECT_FALSE(cache->frame("a"));
    EXPECT_FALSE(cache->frame("gem"));
}

TEST_F(SheetsTest, AFrameThatExtendsBeyondItsPictureIsCutOff) {
    // The frame would reach from 80 to 120 and from 90 to 130, but the picture ends at 100. This
    // leaves 20 x 10 points.
    files.write("three.plist", R"({"picture": "one.png", "frames": {"edge": [80, 90, 40, 40]}})");
    cache->addSheet("three.plist");
    EXPECT_EQ(findPicture("edge")->getSize(), Size(20, 10));
    EXPECT_TRUE(files.reported("frame beyond its picture", "edge"));
}

TEST_F(SheetsTest, FramesKeepTheirSizesIfThePictureIsMissing) {
    files.write("gone.plist", R"({"picture": "gone.png", "frames": {"star": [0, 0, 10, 12]}})");
    cache->addSheet("gone.plist");
    // The size comes from the sheet, so a layout does not collapse when only the picture is
    // missing.
    EXPECT_EQ(Sprite::create("star")->getContentSize(), Size(10, 12));
    EXPECT_TRUE(files.reported("picture", "gone.png"));
}

TEST_F(SheetsTest, InvalidSheetsAreReported) {
    files.write("none.plist", R"({"frames": {"other": [0, 0, 10, 12]}})");
    cache->addSheet("none.plist");
    EXPECT_FALSE(findPicture("other"));
    // The reported name consists of the file and the member that is missing in it.
    EXPECT_TRUE(files.reported("wrong member", "none.plist: picture"));
    cache->addSheet("missing.plist");
    EXPECT_TRUE(files.reported("sheet", "missing.plist"));
}

// Some image editors remove the resolution from the file's header.
TEST_F(SheetsTest, AStatedSizeOverridesTheResolutionOfThePicture) {
    files.png("dense.png", 80, 40);  // two pixels per point, but the header does not say so
    // Frames are measured in points of the stated size. The right half begins at 20 of 40 points,
    // which is 0.5 of the width, and reaches to the end. If the 80 x 40 pixels counted as points,
    // the same frame would begin at a quarter of the width and cover only half of the height.
    files.write("dense.plist",
                R"({"picture": "dense.png", "size": [40, 20], "frames": {"right half": [20, 0, 20, 20]}})");
    cache->addSheet("dense.plist");
    SpriteFrame* half = findPicture("right half");
    EXPECT_EQ(half->getSize(), Size(20, 20));
    EXPECT_EQ(half->getArea().upperLeft, Vec2(0.5f, 0));
    EXPECT_EQ(half->getArea().lowerRight, Vec2(1, 1));
}

}  // namespace
