#include "engine/scene/Node.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/render/Renderer.h"
#include "engine/render/ShaderProgram.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Physics.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Scheduler.h"
#include "engine/scene/Touch.h"

namespace engine {
namespace {

// The world of the scene that the node is in; null when there is none.
PhysicsWorld* worldOf(Node* node) {
    while (node->getParent()) node = node->getParent();
    auto* scene = dynamic_cast<Scene*>(node);
    return scene ? scene->getPhysicsWorld() : nullptr;
}

}  // namespace

Node* Node::create() {
    return make<Node>();
}

Node::Node() = default;

Node::~Node() {
    Scheduler& scheduler = Scheduler::get();
    scheduler.stopActions(*this);
    scheduler.unscheduleAll(*this);
    if (animatedSlot >= 0) scheduler.animate(*this, false);
    if (body) body->leaveWorld();
    for (Node* child : children) child->parent = nullptr;
}

// --- The tree

void Node::insertChild(Node* child) {
    size_t at = children.size();
    while (at > 0 && children[at - 1]->z > child->z) --at;
    children.insert(at, child);
}

void Node::addChild(Node* child, int order, int childTag) {
    if (!child || child == this) return;
    RefPtr<Node> self(this), keep(child);  // the hooks of either may let go of both
    child->removeFromParent(false);
    child->z = order;
    if (childTag != -1) child->tag = childTag;
    child->parent = this;
    insertChild(child);
    if (!running) return;
    child->onEnter();
    if (transitionFinished && child->parent == this) child->onEnterTransitionDidFinish();
}

void Node::letGo(Node* child, bool cleanup) {
    if (child->running) child->onExit();
    if (child->running) return;  // its own hook has put it somewhere again
    if (cleanup) child->cleanup();
    if (child->parent == this) child->parent = nullptr;
}

void Node::removeChild(Node* child, bool cleanup) {
    if (!child || child->parent != this) return;
    RefPtr<Node> self(this), keep(child);
    letGo(child, cleanup);
    if (!child->parent) children.eraseObject(child);
}

void Node::removeAllChildren(bool cleanup) {
    RefPtr<Node> self(this);
    RefVector<Node> gone = std::move(children);
    for (Node* child : gone) {
        if (child->parent == this) letGo(child, cleanup);
    }
}

void Node::removeChildByTag(int childTag, bool cleanup) {
    removeChild(getChildByTag(childTag), cleanup);
}

void Node::removeFromParent(bool cleanup) {
    if (parent) parent->removeChild(this, cleanup);
}

Node* Node::getChildByTag(int wanted) const {
    auto found = std::ranges::find_if(children, [&](Node* child) { return child->tag == wanted; });
    return found == children.end() ? nullptr : *found;
}

Node* Node::getChildByName(std::string_view wanted) const {
    auto found = std::ranges::find_if(children, [&](Node* child) { return child->name == wanted; });
    return found == children.end() ? nullptr : *found;
}

void Node::setLocalZOrder(int order) {
    if (z == order) return;
    z = order;
    if (!parent) return;
    RefPtr<Node> keep(this);
    if (parent->children.eraseObject(this)) parent->insertChild(this);  // else it is on its way out
}

// --- The place

void Node::setPosition(Vec2 value) {
    position = value;
    placeStale = true;
}

void Node::setPosition3D(Vec3 value) {
    depth = value.z;
    setPosition(Vec2(value.x, value.y));
}

void Node::setScale(float x, float y) {
    scaleX = x;
    scaleY = y;
    placeStale = true;
}

void Node::setRotationSkew(float x, float y) {
    skewX = x;
    skewY = y;
    placeStale = true;
}

void Node::setAnchorPoint(Vec2 part) {
    anchor = part;
    placeStale = true;
}

void Node::setContentSize(Size size) {
    contentSize = size;
    placeStale = true;
}

void Node::ignoreAnchor(bool ignored) {
    anchorIgnored = ignored;
    placeStale = true;
}

void Node::setDrawnWidth(float part) {
    drawnWidth = part;
    placeStale = true;
}

const Affine& Node::toParent() const {
    if (!placeStale) return place;
    placeStale = false;
    float width = scaleX * drawnWidth;
    place = {width, 0, 0, scaleY, position.x, position.y};
    if (skewX != 0 || skewY != 0) {
        constexpr float radians = std::numbers::pi_v<float> / 180;
        float sineY = std::sin(skewY * radians), cosineY = std::cos(skewY * radians);
        float sineX = sineY, cosineX = cosineY;
        if (skewX != skewY) {
            sineX = std::sin(skewX * radians);
            cosineX = std::cos(skewX * radians);
        }
        place.a = cosineY * width;
        place.b = -sineY * width;
        place.c = sineX * scaleY;
        place.d = cosineX * scaleY;
    }
    float x = anchor.x * contentSize.width, y = anchor.y * contentSize.height;
    place.tx -= place.a * x + place.c * y;
    place.ty -= place.b * x + place.d * y;
    if (anchorIgnored) {
        place.tx += x;
        place.ty += y;
    }
    return place;
}

Affine Node::toWorld() const {
    Affine world = toParent();
    for (const Node* above = parent; above; above = above->parent) world = above->toParent() * world;
    return world;
}

Rect Node::getBoundingBox() const {
    return boxAround(toParent(), getContentSize());
}

Vec2 Node::convertToNodeSpace(Vec2 screenPoint) const {
    return toWorld().inverse() * screenPoint;
}

Vec2 Node::convertToWorldSpace(Vec2 ownPoint) const {
    return toWorld() * ownPoint;
}

// --- The look

bool Node::isShown() const {
    const Node* node = this;
    while (node && node->visible) node = node->parent;
    return !node;
}

void Node::setOpacity(int opacity) {
    tint.a = static_cast<uint8_t>(std::clamp(opacity, 0, 255));
}

void Node::setColor(Color3B color) {
    tint = Color4B(color, tint.a);
}

void Node::setShader(ShaderProgram* program) {
    shader = program;
}

// --- Life in the scene

void Node::onEnter() {
    if (running) return;
    running = true;
    Scheduler::get().entered(*this);
    if (body) {
        if (PhysicsWorld* world = worldOf(this)) world->add(body, this);
    }
    if (children.empty()) return;
    RefVector<Node> present = children;
    for (Node* child : present) {
        if (child->parent == this) child->onEnter();
    }
}

void Node::onEnterTransitionDidFinish() {
    if (!running || transitionFinished) return;
    transitionFinished = true;
    if (children.empty()) return;
    RefVector<Node> present = children;
    for (Node* child : present) {
        if (child->parent == this) child->onEnterTransitionDidFinish();
    }
}

void Node::onExit() {
    if (!running) return;
    running = transitionFinished = false;
    if (body) body->leaveWorld();
    if (children.empty()) return;
    RefVector<Node> present = children;
    for (Node* child : present) {
        if (child->parent == this) child->onExit();
    }
}

void Node::cleanup() {
    stopAllActions();
    unscheduleAllCallbacks();
    if (!listeners.empty()) {
        RefVector<Ref> present = std::move(listeners);
        for (Ref* listener : present) {
            auto* touches = dynamic_cast<TouchListener*>(listener);
            if (touches && touches->isLasting()) listeners.pushBack(listener);
        }
    }
    if (children.empty()) return;
    RefVector<Node> present = children;
    for (Node* child : present) child->cleanup();
}

void Node::pause() {
    paused = true;
}

void Node::resume() {
    paused = false;
}

// --- Timers and actions

void Node::scheduleUpdate() {
    Scheduler::get().schedule(*this, nullptr, 0);
}

void Node::unscheduleUpdate() {
    Scheduler::get().unschedule(*this, nullptr);
}

void Node::scheduleTimer(Timer function, float interval) {
    Scheduler::get().schedule(*this, function, interval);
}

void Node::unscheduleTimer(Timer function) {
    Scheduler::get().unschedule(*this, function);
}

void Node::unscheduleAllCallbacks() {
    Scheduler::get().unscheduleAll(*this);
}

void Node::setAnimated(bool on) {
    Scheduler::get().animate(*this, on);
}

Action* Node::runAction(Action* action) {
    if (!action) return nullptr;
    Action* own = action->claim();
    Scheduler::get().run(*this, own);
    return own;
}

void Node::stopAllActions() {
    Scheduler::get().stopActions(*this);
}

void Node::stopActionByTag(int wanted) {
    for (Action* own = firstAction; own; own = Scheduler::nextAction(*own)) {
        if (own->getTag() == wanted) return Scheduler::get().stop(own);
    }
}

int Node::runningActions() const {
    int count = 0;
    for (Action* own = firstAction; own; own = Scheduler::nextAction(*own)) ++count;
    return count;
}

// --- Input and body

void Node::attach(Ref* listener) {
    if (listener && !listeners.contains(listener)) listeners.pushBack(listener);
}

void Node::addListener(TouchListener* listener) {
    attach(listener);
}

void Node::addListener(AllTouchesListener* listener) {
    attach(listener);
}

void Node::addListener(KeyListener* listener) {
    attach(listener);
}

void Node::removeListener(Ref* listener) {
    listeners.eraseObject(listener);
}

void Node::setPhysicsBody(PhysicsBody* value) {
    if (body == value) return;
    if (body) body->leaveWorld();
    body = value;
    if (!body || !running) return;
    if (PhysicsWorld* world = worldOf(this)) world->add(body, this);
}

// --- Drawing

DrawState Node::stateBelow(const DrawState& above) const {
    return {above.place * toParent(), above.tint * tint};
}

DrawState Node::stateForChildren(const DrawState& own) const {
    return {own.place, tintHandedDown ? own.tint : Color4B()};
}

void Node::visit(Renderer& renderer, const DrawState& above) {
    if (!visible) return;
    DrawState own = stateBelow(above);
    if (children.empty()) {
        draw(renderer, own);
        return;
    }
    DrawState below = stateForChildren(own);
    size_t i = 0;
    for (; i < children.size() && children[i]->z < 0; ++i) children[i]->visit(renderer, below);
    draw(renderer, own);
    for (; i < children.size(); ++i) children[i]->visit(renderer, below);
}

}  // namespace engine
