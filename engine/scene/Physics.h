#pragma once

#include <memory>

#include "engine/base/Geometry.h"
#include "engine/base/Ref.h"

namespace engine {

class Node;

struct PhysicsMaterial {
    float density = 0, restitution = 0, friction = 0;
};

// A body that carries its node. In a scene without a world it does nothing.
class PhysicsBody : public Ref {
public:
    static PhysicsBody* createCircle(float radius, PhysicsMaterial = {});
    static PhysicsBody* createBox(Size size, PhysicsMaterial = {}, Vec2 offset = {});
    static PhysicsBody* createEdgeBox(Size size, PhysicsMaterial = {}, float border = 1);  // hollow, resting
    ~PhysicsBody() override;

    void setMass(float);
    void setVelocity(Vec2);
    Vec2 getVelocity() const;
    void setDynamic(bool);

private:
    friend class PhysicsWorld;
    friend class Node;
    PhysicsBody();
    struct Shape;
    std::unique_ptr<Shape> shape;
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
    struct Space;
    std::unique_ptr<Space> space;
};

}  // namespace engine
