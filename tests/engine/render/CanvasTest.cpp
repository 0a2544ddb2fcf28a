// A program without a window, such as these tests, draws into memory.
#include <csignal>

#include "engine/draw/Sprite.h"
#include "engine/render/DrawingFixture.h"

using namespace engine;

namespace {

struct CanvasTest : DrawingTest {};

TEST_F(CanvasTest, ASavedFrameIncludesItsBlackBorders) {
    View::setFrameSize({100, 50});  // twice as wide as the design
    // The box reaches beyond the design on both sides. The design is scaled by 50 / 100 = 0.5 and
    // centred, so it covers x from 25 to 75. The pixel at x = 10 must stay black although the box
    // extends that far.
    addBox(root, red, -50, 0, 200, 100);
    canvas.draw(root);
    EXPECT_FLOAT_EQ(canvas.renderer->pixelsPerPoint(), 0.5f);
    ASSERT_TRUE(canvas.renderer->savePicture(files.folder + "shot.png"));
    EXPECT_EQ(Sprite::create("shot.png")->getContentSize(), Size(100, 50));
    expectNear(canvas.at(50, 25), red);
    expectNear(canvas.at(10, 25), black);
}

TEST_F(CanvasTest, CtrlCEndsAProgramWithoutAWindow) {
    for (const int signal : {SIGINT, SIGTERM}) {
        struct sigaction handler{};
        // Without a new handler, the call only reads the current one. The fixture has already
        // created the canvas.
        sigaction(signal, nullptr, &handler);
        const bool isUnchanged = handler.sa_handler == SIG_DFL || handler.sa_handler == SIG_IGN;
        EXPECT_TRUE(isUnchanged) << "creating the canvas has changed the effect of a signal";
    }
}

}  // namespace
