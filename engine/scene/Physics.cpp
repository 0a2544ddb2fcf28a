// Connects the bodies of a physics library with nodes. Each step first moves the bodies of all nodes that the
// game has moved, then simulates the world, and finally moves the nodes to their bodies.
#include "engine/scene/Physics.h"

#include <chipmunk/chipmunk.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "engine/scene/Node.h"

namespace engine {
namespace {

constexpr double stepSeconds = 1.0 / 60;
constexpr double toleranceSeconds = 0.0005;  // rounding can make a frame slightly shorter than a step
// Dynamic bodies must only collide with static ones. The library lets shapes in the same group pass through
// each other.
constexpr cpGroup dynamicBodies = 1, staticBodies = 2;

cpVect toPhysics(Vec2 v) {
    return cpv(v.x, v.y);
}

Vec2 fromPhysics(cpVect v) {
    return {static_cast<float>(v.x), static_cast<float>(v.y)};
}

void setGroup(cpShape* shape, cpGroup group) {
    cpShapeSetFilter(shape, cpShapeFilterNew(group, CP_ALL_CATEGORIES, CP_ALL_CATEGORIES));
}

}  // namespace

// With an infinite moment of inertia, the body never rotates.
PhysicsBody::PhysicsBody() : body(cpBodyNew(1, INFINITY)) {}

PhysicsBody::~PhysicsBody() {
    leaveWorld();
    for (cpShape* shape : shapes) cpShapeFree(shape);
    cpBodyFree(body);
}

void PhysicsBody::addShape(cpShape* shape, const PhysicsMaterial& material) {
    cpShapeSetElasticity(shape, material.restitution);
    cpShapeSetFriction(shape, material.friction);
    setGroup(shape, dynamicBodies);
    shapes.push_back(shape);
}

PhysicsBody* PhysicsBody::createCircle(float radius, PhysicsMaterial material) {
    auto* made = autoreleased(new PhysicsBody);
    made->addShape(cpCircleShapeNew(made->body, radius, cpvzero), material);
    if (material.density > 0) made->setMass(material.density * std::numbers::pi_v<float> * radius * radius);
    return made;
}

PhysicsBody* PhysicsBody::createBox(Size size, PhysicsMaterial material, Vec2 offset) {
    auto* made = autoreleased(new PhysicsBody);
    cpBB box = cpBBNewForExtents(toPhysics(offset), size.width / 2, size.height / 2);
    made->addShape(cpBoxShapeNew2(made->body, box, 0), material);
    if (material.density > 0) made->setMass(material.density * size.width * size.height);
    return made;
}

PhysicsBody* PhysicsBody::createEdgeBox(Size size, PhysicsMaterial material, float border) {
    auto* made = autoreleased(new PhysicsBody);
    double x = size.width / 2, y = size.height / 2;
    std::array corners{cpv(-x, -y), cpv(x, -y), cpv(x, y), cpv(-x, y)};
    for (size_t i = 0; i < corners.size(); ++i) {
        made->addShape(cpSegmentShapeNew(made->body, corners[i], corners[(i + 1) % corners.size()], border),
                       material);
    }
    made->setDynamic(false);
    return made;
}

void PhysicsBody::setMass(float value) {
    if (!(value > 0)) return;
    mass = value;
    if (dynamic) cpBodySetMass(body, mass);
}

void PhysicsBody::setVelocity(Vec2 value) {
    velocityWhenDynamic = value;
    if (dynamic) cpBodySetVelocity(body, toPhysics(value));
}

void PhysicsBody::setDynamic(bool on) {
    if (dynamic == on) return;
    dynamic = on;
    cpBodySetType(body, on ? CP_BODY_TYPE_DYNAMIC : CP_BODY_TYPE_STATIC);
    if (on) {  // changing the type has reset all of these
        cpBodySetMass(body, mass);
        cpBodySetMoment(body, INFINITY);
        cpBodySetVelocity(body, toPhysics(velocityWhenDynamic));
    }
    for (cpShape* shape : shapes) setGroup(shape, on ? dynamicBodies : staticBodies);
}

void PhysicsBody::leaveWorld() {
    if (world) world->remove(this);
}

// If only an ancestor of the node has moved, the body stays where it is. `moveNode` then moves the node of a
// dynamic body back, but not the node of a static one.
void PhysicsBody::moveToNode() {
    if (node->getPosition() == lastNodePosition) return;
    const Vec2 position = node->getPosition();
    lastNodePosition = position;
    Node* parent = node->getParent();
    cpBodySetPosition(body, toPhysics(parent ? parent->convertToWorldSpace(position) : position));
    if (!dynamic) cpSpaceReindexShapesForBody(cpBodyGetSpace(body), body);
}

void PhysicsBody::moveNode() {
    if (!dynamic) return;
    const Vec2 worldPosition = fromPhysics(cpBodyGetPosition(body));
    const Node* parent = node->getParent();
    node->setPosition(parent ? parent->convertToNodeSpace(worldPosition) : worldPosition);
    lastNodePosition = node->getPosition();
}

// --- The world

PhysicsWorld::PhysicsWorld(Vec2 gravity) : space(cpSpaceNew()) {
    cpSpaceSetGravity(space, toPhysics(gravity));
}

PhysicsWorld::~PhysicsWorld() {
    while (!bodies.empty()) remove(bodies.back());
    cpSpaceFree(space);
}

void PhysicsWorld::add(PhysicsBody* added, Node* node) {
    added->leaveWorld();
    added->world = this;
    added->node = node;
    added->lastNodePosition.reset();  // so that `moveToNode` moves the body
    bodies.push_back(added);
    cpSpaceAddBody(space, added->body);
    for (cpShape* shape : added->shapes) cpSpaceAddShape(space, shape);
    added->moveToNode();
}

void PhysicsWorld::remove(PhysicsBody* removed) {
    auto found = std::ranges::find(bodies, removed);
    if (found == bodies.end()) return;
    bodies.erase(found);
    for (cpShape* shape : removed->shapes) cpSpaceRemoveShape(space, shape);
    cpSpaceRemoveBody(space, removed->body);
    removed->world = nullptr;
    removed->node = nullptr;
}

// The director limits the length of a frame, so there are never more than a few steps.
void PhysicsWorld::step(float seconds) {
    secondsWaited += seconds;
    if (bodies.empty()) secondsWaited = 0;  // otherwise, the first body would start with a jump
    for (PhysicsBody* body : bodies) body->moveToNode();
    for (; secondsWaited + toleranceSeconds >= stepSeconds; secondsWaited -= stepSeconds)
        cpSpaceStep(space, stepSeconds);
    for (PhysicsBody* body : bodies) body->moveNode();
}

}  // namespace engine
