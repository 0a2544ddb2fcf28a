// Widgets that show a picture: how large they are, and which part of the picture they show.
#include "engine/UiFixture.h"
#include "engine/ui/Button.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/LoadingBar.h"

using namespace engine;

namespace {

// The pictures differ in width and height, so a size shows which picture it came from.
struct ImageViewTest : UiTest {
    ImageViewTest() {
        writePicture("small.png", 20, 10);
        writePicture("large.png", 60, 30);
    }
};

TEST_F(ImageViewTest, AWidgetTakesTheSizeOfItsPicture) {
    // Nobody has set a size here, so the widget follows each new picture. Once setContentSize has
    // been called, the size stays, as the next test shows.
    ImageView* image = ImageView::create("small.png");
    EXPECT_EQ(image->getContentSize(), Size(20, 10));
    EXPECT_TRUE(image->setPicture("large.png"));
    EXPECT_EQ(image->getContentSize(), Size(60, 30));
    EXPECT_EQ(Button::create("small.png")->getContentSize(), Size(20, 10));
}

TEST_F(ImageViewTest, AWidgetKeepsItsOwnSizeWhenItsPictureChanges) {
    ImageView* image = ImageView::create("large.png");
    image->setContentSize({7, 8});
    image->setPicture("small.png");
    EXPECT_EQ(image->getContentSize(), Size(7, 8));
}

TEST_F(ImageViewTest, AWidgetKeepsItsPictureIfTheNextOneIsMissing) {
    ImageView* image = ImageView::create("large.png");
    // Both calls return false and leave the old picture in place, but only the name of an absent
    // file is recorded as a fault.
    EXPECT_FALSE(image->setPicture(""));
    EXPECT_EQ(faults().size(), 0u) << "an empty name is not a fault";
    EXPECT_FALSE(image->setPicture("absent.png"));
    EXPECT_EQ(faults().size(), 1u);
    EXPECT_EQ(image->getPicture(), "large.png");
}

struct LoadingBarTest : UiTest {
    LoadingBarTest() {
        // The picture is 100 points wide, so one percent is one point. With the anchor point at
        // zero, the bar begins at x = 0 and the drawn edges can be compared with the percentages
        // directly.
        writePicture("bar.png", 100, 10);
        bar = LoadingBar::create("bar.png", 25);
        bar->setAnchorPoint({});
        scene->addChild(bar);
    }
    // Returns the left and right edges of the drawn part.
    std::pair<float, float> drawnPart() {
        // Recording has to start before the frame is drawn. The bar is the only thing drawn, so
        // there must be exactly four corners.
        Recorder& recorder = record();
        step();
        EXPECT_EQ(recorder.corners.size(), 4u);
        // The expectation above does not end the function, so this check prevents reading corners
        // that do not exist.
        if (recorder.corners.size() != 4) return {};
        return {recorder.corners[0].position.x, recorder.corners[1].position.x};  // the lower corners
    }
    LoadingBar* bar;
};

TEST_F(LoadingBarTest, ABarShowsItsPercentageOfThePicture) {
    EXPECT_EQ(drawnPart(), std::pair(0.f, 25.f));
    bar->setFromRight(true);
    // From the right, the empty part comes first: 100 - 25 = 75.
    EXPECT_EQ(drawnPart(), std::pair(75.f, 100.f));
}

TEST_F(LoadingBarTest, ThePercentageStaysBetween0And100) {
    bar->setPercent(150);
    EXPECT_EQ(bar->getPercent(), 100);
    // NAN is false in every ordered comparison, so a limit made of simple comparisons could let it
    // through. It has to count as 0 here.
    for (const float tooLittle : {-3.0f, NAN}) {
        bar->setPercent(tooLittle);
        EXPECT_EQ(bar->getPercent(), 0);
    }
}

}  // namespace
