#pragma once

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

// A body that carries its node's position; it never turns. In a scene without a world it does nothing.
// What moves hits what rests, not each other.
class PhysicsBody : public Ref {
public:
    static PhysicsBody* createCircle(float radius, PhysicsMaterial = {});
    static PhysicsBody* createBox(Size size, PhysicsMaterial = {}, Vec2 offset = {});
    static PhysicsBody* createEdgeBox(Size size, PhysicsMaterial = {}, float border = 1);  // hollow, resting
    ~PhysicsBody() override;

    void setMass(float);
    void setVelocity(Vec2);
    void setDynamic(bool);
    void leaveWorld();  // its node is gone from the scene

private:
    friend class PhysicsWorld;
    PhysicsBody();
    void addShape(cpShape*, const PhysicsMaterial&);
    void moveToNode();
    void moveNode();

    cpBody* body;
    std::vector<cpShape*> shapes;
    PhysicsWorld* world = nullptr;
    Node* carried = nullptr;
    Vec2 known;  // where the node was put last
    Vec2 velocity;
    float mass = 1;
    bool dynamic = true;
};

// Moves the bodies of one scene in fixed steps of 1/60 s.
class PhysicsWorld {
public:
    explicit PhysicsWorld(Vec2 gravity);
    ~PhysicsWorld();
    void add(PhysicsBody*, Node* carried);
    void remove(PhysicsBody*);
    void step(float seconds);

private:
    cpSpace* space;
    std::vector<PhysicsBody*> bodies;
    double waited = 0;
};

}  // namespace engine
