// Bitmap fonts and particle effects, whose files refer to a picture.
#include "engine/draw/BitmapLabel.h"
#include "engine/draw/Particle.h"
#include "engine/render/Pictures.h"
#include "engine/scene/Scene.h"

using namespace engine;

namespace {

// The two glyphs have different widths, 44 and 30, so a wrong glyph or a missing one changes the
// width that the tests compare.
struct BitmapFontTest : PictureTest {
    BitmapFontTest() {
        files.png("digits.png", 100, 64);
        files.write("digits.fnt", R"({"picture": "digits.png", "height": 64, "gap": -4,
                                      "glyphs": {"0": [0, 0, 44, 64], "1": [46, 0, 30, 64]}})");
    }
};

TEST_F(BitmapFontTest, ATextIsAsWideAsItsCharactersAndGaps) {
    // The negative gap moves neighbours together and is counted between characters only, not after
    // the last one: 96 points in all.
    EXPECT_EQ(BitmapLabel::create("digits.fnt", "101")->getContentSize(), Size(30 - 4 + 44 - 4 + 30, 64));
    EXPECT_TRUE(Faults::list().empty());
}

TEST_F(BitmapFontTest, MissingCharactersAreSkippedAndReported) {
    // The unknown "x" adds neither a width nor a second gap, which leaves 70 points.
    EXPECT_EQ(BitmapLabel::create("digits.fnt", "1x0")->getContentSize(), Size(30 - 4 + 44, 64));
    EXPECT_TRUE(files.reported("character", "digits.fnt"));
}

TEST_F(BitmapFontTest, ATextIsEmptyIfItsFontFileIsMissing) {
    EXPECT_EQ(BitmapLabel::create("missing.fnt", "1")->getContentSize(), Size());
}

struct ParticlesTest : PictureTest {
    ParticlesTest() { Director::getInstance()->runScene(scene); }
    // This initializer runs before the body of the constructor, so the director already gets a
    // finished scene.
    Scene* scene = Scene::create();
};

// All times in the file are in frames.
TEST_F(ParticlesTest, AnEffectHasALimitedNumberOfParticlesAndEndsByItself) {
    files.png("spark.png", 8, 8);
    files.write("fire.plist", R"({"picture": "spark.png", "blend": "add", "rate": 600, "most": 20,
        "duration": 30, "life": [30, 60], "area": [620, 10], "speed": [[-20, 60], [20, 140]], "size": [14, 4],
        "spin": [-90, 90], "pull": [0, 25], "color": [[255, 190, 80, 255], [255, 60, 20, 0]]})");
    // The reference keeps the effect alive after it has removed itself from the scene, so that it
    // can still be asked for its parent at the end.
    const RefPtr<Particle> fire = Particle::create("fire.plist");
    EXPECT_TRUE(Faults::list().empty());
    fire->setAutoRemoveOnFinish(true);
    scene->addChild(fire);
    frames(20);
    // Each particle lives for at least 30 frames, so none has disappeared after 20. The number
    // stands at the limit given by "most".
    EXPECT_EQ(fire->alive(), 20);
    frames(30 + 60);  // the effect has ended, and its last particle has disappeared
    EXPECT_EQ(fire->alive(), 0);
    EXPECT_FALSE(fire->getParent());
}

TEST_F(ParticlesTest, AMissingEffectIsReportedAndDrawsNothing) {
    scene->addChild(Particle::create("missing.plist"));
    EXPECT_TRUE(files.reported("particles", "missing.plist"));
    // These frames run with the empty effect in the scene, which has to survive its updates.
    frames(2);
}

}  // namespace
