#include "engine/scene/Physics.h"

#include <chipmunk/chipmunk.h>

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/scene/Node.h"

namespace engine {
namespace {

constexpr double stepLength = 1.0 / 60, tolerance = 0.0005;
// Shapes of one group pass through each other.
constexpr cpGroup moving = 1, resting = 2;

cpVect toPhysics(Vec2 v) {
    return cpv(v.x, v.y);
}

Vec2 fromPhysics(cpVect v) {
    return {static_cast<float>(v.x), static_cast<float>(v.y)};
}

}  // namespace

// A moment of inertia without end keeps the body upright, like the picture that it carries.
PhysicsBody::PhysicsBody() : body(cpBodyNew(1, INFINITY)) {}

PhysicsBody::~PhysicsBody() {
    leaveWorld();
    for (cpShape* shape : shapes) cpShapeFree(shape);
    cpBodyFree(body);
}

void PhysicsBody::addShape(cpShape* shape, const PhysicsMaterial& material) {
    cpShapeSetElasticity(shape, material.restitution);
    cpShapeSetFriction(shape, material.friction);
    cpShapeSetFilter(shape, cpShapeFilterNew(moving, CP_ALL_CATEGORIES, CP_ALL_CATEGORIES));
    shapes.push_back(shape);
}

PhysicsBody* PhysicsBody::createCircle(float radius, PhysicsMaterial material) {
    auto* made = handOut(new PhysicsBody);
    made->addShape(cpCircleShapeNew(made->body, radius, cpvzero), material);
    if (material.density > 0) made->setMass(material.density * 3.14159265f * radius * radius);
    return made;
}

PhysicsBody* PhysicsBody::createBox(Size size, PhysicsMaterial material, Vec2 offset) {
    auto* made = handOut(new PhysicsBody);
    cpBB box = cpBBNewForExtents(toPhysics(offset), size.width / 2, size.height / 2);
    made->addShape(cpBoxShapeNew2(made->body, box, 0), material);
    if (material.density > 0) made->setMass(material.density * size.width * size.height);
    return made;
}

PhysicsBody* PhysicsBody::createEdgeBox(Size size, PhysicsMaterial material, float border) {
    auto* made = handOut(new PhysicsBody);
    double x = size.width / 2, y = size.height / 2;
    std::array corners{cpv(-x, -y), cpv(x, -y), cpv(x, y), cpv(-x, y)};
    for (size_t i = 0; i < corners.size(); ++i) {
        made->addShape(cpSegmentShapeNew(made->body, corners[i], corners[(i + 1) % 4], border), material);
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
    velocity = value;
    if (dynamic) cpBodySetVelocity(body, toPhysics(value));
}

void PhysicsBody::setDynamic(bool on) {
    if (dynamic == on) return;
    dynamic = on;
    cpBodySetType(body, on ? CP_BODY_TYPE_DYNAMIC : CP_BODY_TYPE_STATIC);
    if (on) {
        cpBodySetMass(body, mass);
        cpBodySetMoment(body, INFINITY);
        cpBodySetVelocity(body, toPhysics(velocity));
    }
    for (cpShape* shape : shapes) {
        cpShapeSetFilter(shape,
                         cpShapeFilterNew(on ? moving : resting, CP_ALL_CATEGORIES, CP_ALL_CATEGORIES));
    }
}

void PhysicsBody::leaveWorld() {
    if (world) world->remove(this);
}

void PhysicsBody::moveToNode() {
    if (carried->getPosition() == known) return;
    known = carried->getPosition();
    Node* parent = carried->getParent();
    cpBodySetPosition(body, toPhysics(parent ? parent->convertToWorldSpace(known) : known));
    if (!dynamic) cpSpaceReindexShapesForBody(cpBodyGetSpace(body), body);
}

void PhysicsBody::moveNode() {
    if (!dynamic) return;
    Vec2 place = fromPhysics(cpBodyGetPosition(body));
    Node* parent = carried->getParent();
    carried->setPosition(parent ? parent->convertToNodeSpace(place) : place);
    known = carried->getPosition();
}

PhysicsWorld::PhysicsWorld(Vec2 gravity) : space(cpSpaceNew()) {
    cpSpaceSetGravity(space, toPhysics(gravity));
}

PhysicsWorld::~PhysicsWorld() {
    while (!bodies.empty()) remove(bodies.back());
    cpSpaceFree(space);
}

void PhysicsWorld::add(PhysicsBody* added, Node* carried) {
    added->leaveWorld();
    added->world = this;
    added->carried = carried;
    added->known = carried->getPosition() + Vec2(1, 1);  // anywhere else: it has to be fetched
    bodies.push_back(added);
    cpSpaceAddBody(space, added->body);
    for (cpShape* shape : added->shapes) cpSpaceAddShape(space, shape);
    added->moveToNode();
}

void PhysicsWorld::remove(PhysicsBody* gone) {
    auto found = std::ranges::find(bodies, gone);
    if (found == bodies.end()) return;
    bodies.erase(found);
    for (cpShape* shape : gone->shapes) cpSpaceRemoveShape(space, shape);
    cpSpaceRemoveBody(space, gone->body);
    gone->world = nullptr;
    gone->carried = nullptr;
}

void PhysicsWorld::step(float seconds) {
    waited += seconds;
    if (bodies.empty()) waited = std::min(waited, tolerance);
    for (PhysicsBody* body : bodies) body->moveToNode();
    for (; waited + tolerance >= stepLength; waited -= stepLength) cpSpaceStep(space, stepLength);
    for (PhysicsBody* body : bodies) body->moveNode();
}

}  // namespace engine
