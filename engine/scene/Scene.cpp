/*
 * Creates scenes as large as the director's visible area, optionally with a physics world.
 */
#include "engine/scene/Scene.h"

#include "engine/scene/Director.h"
#include "engine/scene/Physics.h"

namespace engine {

Scene* Scene::create() {
    return make<Scene>();
}

Scene* Scene::createWithPhysics(Vec2 gravity) {
    Scene* scene = create();
    scene->world = std::make_unique<PhysicsWorld>(gravity);
    return scene;
}

Scene::Scene() {
    ignoreAnchor(true);
    Node::setAnchorPoint({0.5f, 0.5f});
    Node::setContentSize(Director::getInstance()->getVisibleSize());
}

// Defined here because deleting `world` needs the complete `PhysicsWorld`, which the header only
// declares.
Scene::~Scene() = default;

}  // namespace engine
