#pragma once

#include <memory>

#include "engine/scene/Node.h"

namespace engine {

class PhysicsWorld;

// The root of the node tree. The director runs one scene at a time.
class Scene : public Node {
public:
    static Scene* create();
    static Scene* createWithPhysics(Vec2 gravity);
    Scene();
    ~Scene() override;

    PhysicsWorld* getPhysicsWorld() const { return world.get(); }

private:
    std::unique_ptr<PhysicsWorld> world;
};

}  // namespace engine
