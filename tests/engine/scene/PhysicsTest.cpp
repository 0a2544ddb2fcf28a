// Bodies that move and fall by the rules of physics. The physics library calculates their positions.
#include "engine/scene/Physics.h"

#include "SceneFixture.h"

namespace engine {
namespace {

// A ball is thrown to the right inside a box of 400 x 200 points.
class PhysicsTest : public SceneTest {
protected:
    static constexpr float radius = 10;
    static constexpr Vec2 start{100, 150};
    static constexpr int tenthOfASecond = 6, second = 60;  // frames

    // Shows this scene and throws the ball at 60 points per second.
    static Node* throwBall(Scene* where) {
        showScene(where);
        Node* walls = Node::create();
        walls->setPhysicsBody(PhysicsBody::createEdgeBox({400, 200}));
        walls->setPosition(200, 100);
        walls->setVisible(false);
        where->addChild(walls);
        Node* ball = Node::create();
        PhysicsBody* body = PhysicsBody::createCircle(radius, {.density = 0.1f, .friction = 0.5f});
        body->setMass(50);
        body->setVelocity({60, 0});
        ball->setPhysicsBody(body);
        ball->setPosition(start);
        where->addChild(ball);
        return ball;
    }
    static Scene* sceneWithGravity() { return Scene::createWithPhysics({0, -2000}); }
};

TEST_F(PhysicsTest, BodiesMoveAndFallUntilTheyRestOnTheGround) {
    Node* ball = throwBall(sceneWithGravity());
    frames(tenthOfASecond);
    EXPECT_NEAR(ball->getPositionX(), start.x + 6, 0.5);
    EXPECT_LT(ball->getPositionY(), start.y);
    frames(second);
    EXPECT_NEAR(ball->getPositionY(), radius, 2) << "the ball lies on the ground";
}

TEST_F(PhysicsTest, BodiesDoNotMoveInASceneWithoutPhysics) {
    Node* ball = throwBall(Scene::create());
    frames(second);
    EXPECT_EQ(ball->getPosition(), start);
}

TEST_F(PhysicsTest, ABodyContinuesFromItsNewPosition) {
    Node* ball = throwBall(sceneWithGravity());
    frames(second);
    ball->setPosition(300, 100);
    frames(1);
    EXPECT_NEAR(ball->getPositionX(), 300, 2);
}

TEST_F(PhysicsTest, ANodeStopsWhenItsBodyIsRemoved) {
    Node* ball = throwBall(sceneWithGravity());
    frames(tenthOfASecond);
    ball->setPhysicsBody(nullptr);
    const Vec2 position = ball->getPosition();
    frames(tenthOfASecond);
    EXPECT_EQ(ball->getPosition(), position);
}

}  // namespace
}  // namespace engine
