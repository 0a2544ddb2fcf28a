#pragma once

#include <optional>
#include <vector>

#include "engine/base/Geometry.h"
#include "engine/base/Ref.h"

struct cpBody;
struct cpShape;
struct cpSpace;

namespace engine {

class Node;
class PhysicsWorld;

struct PhysicsMaterial {
    float density = 0, restitution = 0, friction = 0;
};

// Moves its node by the laws of physics if the scene has a physics world (see `Scene::createWithPhysics`).
//
// Bodies never rotate. Dynamic bodies collide with static ones, but not with each other.
class PhysicsBody : public Ref {
public:
    static PhysicsBody* createCircle(float radius, PhysicsMaterial = {});
    static PhysicsBody* createBox(Size size, PhysicsMaterial = {}, Vec2 offset = {});
    // Creates a hollow static box that can contain other bodies. Its walls extend by `border` to both sides
    // of the edges.
    static PhysicsBody* createEdgeBox(Size size, PhysicsMaterial = {}, float border = 1);
    ~PhysicsBody() override;

    void setMass(float);
    void setVelocity(Vec2);
    void setDynamic(bool);  // false: the body is static, which means that it never moves by itself
    void leaveWorld();      // called when the node leaves the scene

private:
    friend class PhysicsWorld;
    PhysicsBody();
    void addShape(cpShape*, const PhysicsMaterial&);
    void moveToNode();
    void moveNode();

    cpBody* body;
    std::vector<cpShape*> shapes;
    PhysicsWorld* world = nullptr;
    Node* node = nullptr;                  // null if the body does not belong to a physics world
    std::optional<Vec2> lastNodePosition;  // if the node is elsewhere now, the game has moved it
    Vec2 velocityWhenDynamic;              // the speed of a static body when it becomes dynamic
    float mass = 1;
    bool dynamic = true;
};

// Simulates the bodies of one scene in fixed steps of 1/60 s.
class PhysicsWorld {
public:
    explicit PhysicsWorld(Vec2 gravity);
    ~PhysicsWorld();
    void add(PhysicsBody*, Node*);
    void remove(PhysicsBody*);
    void step(float seconds);

private:
    cpSpace* space;
    std::vector<PhysicsBody*> bodies;
    double secondsWaited = 0;  // not simulated yet
};

}  // namespace engine
