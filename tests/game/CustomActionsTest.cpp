/*
 * Runs the move, turn and shake actions on bare nodes and compares where the nodes stand, step by
 * step or after the end. The nodes come from node(), which puts them at (100, 100), so expected
 * positions count from there. Time passes only through seconds(), which makes the number of steps
 * part of the expected values.
 */
#include <cmath>

#include "BattleFixture.h"
#include "Tools/ShakeAction.h"
#include "Tools/SkyMoveBy.h"
#include "Tools/SkyRotateBy.h"
#include "engine/scene/Actions.h"

namespace {

class CustomActionsTest : public BattleTest {
protected:
    Node* node() {
        auto* made = Node::create();
        made->setPosition(100, 100);
        field->addChild(made);
        return made;
    }
};

// The sum of all progress so far is 1, 3, 6, 10, 15, 21, 28 sixtieths: it passes 0.4 with the seventh step.
TEST_F(CustomActionsTest, AMoveBendsWhileItIsYoung) {
    auto* action = SkyMoveBy::create(1, Vec2(60, 0), 0.4f, 3600);
    Node *bent = node(), *copy = node(), *straight = node();
    bent->runAction(action);
    copy->runAction(action->clone());
    straight->runAction(SkyMoveBy::create(1, Vec2(60, 0), 0, 3600));
    for (int step = 1; step <= 60; ++step) {
        seconds(1.0 / 60);
        // The bend is 3600 times the squared progress, and 3600 * (step / 60)^2 is step * step.
        // Step 6 expects x = 100 + 6 + 36 = 142, but step 7 only 107, because the bend is dropped
        // at once and leaves no trace.
        float bend = step <= 6 ? static_cast<float>(step * step) : 0;
        EXPECT_NEAR(bent->getPositionX(), 100 + step + bend, 0.01) << step;
        EXPECT_NEAR(bent->getPositionY(), 100 + bend, 0.01) << step;
        EXPECT_EQ(copy->getPosition(), bent->getPosition());
        EXPECT_NEAR(straight->getPositionX(), 100 + step, 0.01);
    }
}

TEST_F(CustomActionsTest, OtherMovesOfTheSameNodeCountToo) {
    Node* one = node();
    one->runAction(SkyMoveBy::create(0.5f, Vec2(60, 0), 0.4f, 10));
    one->runAction(moveBy(0.5f, {0, 40}));
    seconds(0.6);
    EXPECT_NEAR(one->getPositionX(), 160, 0.01);
    EXPECT_NEAR(one->getPositionY(), 140, 0.01);
}

TEST_F(CustomActionsTest, ATurnEndsPastItsAngle) {
    Node *one = node(), *back = node();
    auto* turn = SkyRotateBy::create(0.6f, 18, -5);
    one->setRotation(10);
    one->runAction(turn);
    back->runAction(turn->reverse());
    seconds(0.7);
    // The last argument is added to the angle: 10 + 18 - 5 = 23.
    EXPECT_NEAR(one->getRotation(), 10 + 13, 0.01);
    EXPECT_NEAR(back->getRotation(), -18 - 18, 0.01);
}

TEST_F(CustomActionsTest, AShakeStaysNearAndComesBack) {
    Node* one = node();
    one->runAction(ShakeAction::create(1, 4, 0));
    float farthest = 0;
    // These 57 frames are 0.95 of the shake's one second. The 58th must already put the node back
    // exactly.
    for (int frame = 0; frame < 57; ++frame) {
        seconds(1.0 / 60);
        farthest = std::max(farthest, std::fabs(one->getPositionX() - 100));
        EXPECT_EQ(one->getPositionY(), 100);
    }
    EXPECT_GT(farthest, 2);
    EXPECT_LE(farthest, 4);
    seconds(1.0 / 60);
    EXPECT_EQ(one->getPosition(), Vec2(100, 100)) << "still before it ends";
}

}  // namespace
