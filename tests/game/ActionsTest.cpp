#include <gtest/gtest.h>

#include "Tools/ShakeAction.h"
#include "Tools/SkyMoveBy.h"
#include "Tools/SkyRotateBy.h"
#include "engine/scene/Node.h"

using namespace engine;

namespace {

// At first, the node is ahead on both axes, by the factor times the squared progress. This ends when the sum
// of all progress values so far exceeds the limit. At 60 frames per second, this sum is 0.35 after the sixth
// frame, so with a limit of 0.4 the path is straight from the seventh frame on.
TEST(SkyMoveBy, BendsAtTheStartOfThePath) {
    constexpr float curveLimit = 0.4f, curveFactor = 360;
    constexpr int lastBentFrame = 6;
    constexpr int pushedFrame = 30;  // something else moves the node, too
    const RefPtr<Node> node = Node::create();
    const RefPtr<Action> original = SkyMoveBy::create(1, Vec2(60, 120), curveLimit, curveFactor);
    const RefPtr<Action> copy = original->clone();
    for (const auto& action : {original, copy}) {
        node->setPosition(10, 20);
        auto* move = static_cast<SkyMoveBy*>(action.get());
        move->startWithTarget(node);
        for (int frame = 1; frame <= 60; ++frame) {
            const float progress = static_cast<float>(frame) / 60;
            const float bend = frame <= lastBentFrame ? curveFactor * progress * progress : 0;
            const float push = frame >= pushedFrame ? 5 : 0;
            if (frame == pushedFrame) node->setPositionX(node->getPositionX() + 5);
            move->update(progress);
            ASSERT_NEAR(node->getPositionX(), 10 + 60 * progress + bend + push, 0.01f) << frame;
            ASSERT_NEAR(node->getPositionY(), 20 + 120 * progress + bend, 0.01f) << frame;
        }
    }
}

TEST(SkyMoveBy, MovesStraightWithoutALimit) {
    const RefPtr<Node> node = Node::create();
    const RefPtr<SkyMoveBy> move = SkyMoveBy::create(1, Vec2(60, 0), 0, 3600);
    node->setPosition(10, 20);
    move->startWithTarget(node);
    move->update(0.1f);
    EXPECT_EQ(node->getPosition(), Vec2(16, 20));
}

// The spin factor (-5 here) is added at the end, and a quarter of it in the middle.
TEST(SkyRotateBy, AddsTheSpinFactorToItsAngle) {
    const RefPtr<Node> node = Node::create();
    node->setRotation(7);
    const RefPtr<Action> turn = SkyRotateBy::create(0.6f, 18, -5);
    const struct {
        RefPtr<Action> action;
        float middle, end;
    } cases[] = {
        {turn, 14.75f, 20},                     // from 7 by 18 degrees, minus 5
        {RefPtr(turn->clone()), 27.75f, 33},    // from 20 by 18 degrees, minus 5
        {RefPtr(turn->reverse()), 25.25f, 20},  // from 33 by -18 degrees, plus 5
    };
    for (const auto& c : cases) {
        auto* rotation = static_cast<SkyRotateBy*>(c.action.get());
        rotation->startWithTarget(node);
        rotation->update(0.5f);
        EXPECT_NEAR(node->getRotation(), c.middle, 0.001f);
        rotation->update(1);
        EXPECT_NEAR(node->getRotation(), c.end, 0.001f);
    }
}

TEST(ShakeAction, ShakesANodeAroundItsPosition) {
    const RefPtr<Node> node = Node::create();
    node->setPosition(100, 200);
    constexpr float seconds = 1, width = 4, height = 0;
    const RefPtr<ShakeAction> shake = ShakeAction::create(seconds, width, height);
    shake->startWithTarget(node);
    float largestDistance = 0;
    for (int percent = 0; percent <= 95; ++percent) {
        shake->update(static_cast<float>(percent) / 100);
        largestDistance = std::max(largestDistance, std::abs(node->getPositionX() - 100));
        EXPECT_EQ(node->getPositionY(), 200);
    }
    EXPECT_LE(largestDistance, width);
    EXPECT_GT(largestDistance, width / 2);
    shake->update(0.96f);
    EXPECT_EQ(node->getPosition(), Vec2(100, 200)) << "The shaking ends a little before the action.";

    node->setPosition(130, 240);
    shake->update(1);
    EXPECT_EQ(node->getPosition(), Vec2(130, 240)) << "A node that moves in the meantime does not jump back.";
}

}  // namespace
