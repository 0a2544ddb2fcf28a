#include <gtest/gtest.h>

#include "Tools/ShakeAction.h"
#include "Tools/SkyMoveBy.h"
#include "Tools/SkyRotateBy.h"
#include "engine/scene/Node.h"

using namespace engine;

namespace {

TEST(SkyMoveBy, BendsWhileItIsYoungAndKeepsWhatOthersMove) {
    RefPtr<Node> node = Node::create();
    RefPtr<Action> made = SkyMoveBy::create(1, Vec2(60, 120), 0.4f, 360), copy = made->clone();
    for (const auto& action : {made, copy}) {
        node->setPosition(10, 20);
        auto* move = static_cast<SkyMoveBy*>(action.get());
        move->startWithTarget(node);
        // 1/60 + ... + 6/60 is 0.35: up to there the way bends.
        for (int i = 1; i <= 60; ++i) {
            float t = static_cast<float>(i) / 60, bend = i <= 6 ? 360 * t * t : 0, other = i >= 30 ? 5 : 0;
            if (i == 30) node->setPositionX(node->getPositionX() + 5);
            move->update(t);
            ASSERT_NEAR(node->getPositionX(), 10 + 60 * t + bend + other, 0.01f) << i;
            ASSERT_NEAR(node->getPositionY(), 20 + 120 * t + bend, 0.01f) << i;
        }
    }
    RefPtr<SkyMoveBy> straight = SkyMoveBy::create(1, Vec2(60, 0), 0, 3600);
    node->setPosition(10, 20);
    straight->startWithTarget(node);
    straight->update(0.1f);
    EXPECT_EQ(node->getPosition(), Vec2(16, 20)) << "without a limit";
}

TEST(SkyRotateBy, EndsPastItsAngle) {
    RefPtr<Node> node = Node::create();
    node->setRotation(7);
    RefPtr<Action> made = SkyRotateBy::create(0.6f, 18, -5);
    for (auto [action, half, end] :
         {std::tuple{made, 7 + 9 - 1.25f, 20.f}, std::tuple{RefPtr(made->clone()), 20 + 9 - 1.25f, 33.f},
          std::tuple{RefPtr(made->reverse()), 33 - 9 - 4.5f, -3.f}}) {
        auto* turn = static_cast<SkyRotateBy*>(action.get());
        turn->startWithTarget(node);
        turn->update(0.5f);
        EXPECT_NEAR(node->getRotation(), half, 0.001f);
        turn->update(1);
        EXPECT_NEAR(node->getRotation(), end, 0.001f);
    }
}

TEST(ShakeAction, StaysNearItsPlaceAndHoldsNobodyUp) {
    RefPtr<Node> node = Node::create();
    node->setPosition(100, 200);
    RefPtr<ShakeAction> shake = ShakeAction::create(1, 4, 0);
    shake->startWithTarget(node);
    float farthest = 0;
    for (int i = 0; i <= 95; ++i) {
        shake->update(static_cast<float>(i) / 100);
        farthest = std::max(farthest, std::abs(node->getPositionX() - 100));
        EXPECT_EQ(node->getPositionY(), 200);
    }
    EXPECT_LE(farthest, 4);
    EXPECT_GT(farthest, 2);
    shake->update(0.96f);
    EXPECT_EQ(node->getPosition(), Vec2(100, 200));
    node->setPosition(130, 240);  // a card walks off, struck
    shake->update(1);
    EXPECT_EQ(node->getPosition(), Vec2(130, 240));
}

}  // namespace
