// The nodes of a scene: the tree, the position and appearance of each node, and the events of the scene.
#include "engine/scene/Node.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "engine/render/Renderer.h"
#include "engine/render/ShaderProgram.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Physics.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Scheduler.h"
#include "engine/scene/Touch.h"

namespace engine {
namespace {

// Returns the physics world of the node's scene, or null if there is none.
PhysicsWorld* worldOf(Node* node) {
    while (node->getParent()) node = node->getParent();
    auto* scene = dynamic_cast<Scene*>(node);
    return scene ? scene->getPhysicsWorld() : nullptr;
}

// Returns the transform of a node that is scaled, rotated and skewed around its lower left corner.
Affine transformOf(Vec2 position, Vec2 scale, Vec2 degrees) {
    const bool isTurned = degrees.x != 0 || degrees.y != 0;
    if (!isTurned) return {scale.x, 0, 0, scale.y, position.x, position.y};
    constexpr float degree = std::numbers::pi_v<float> / 180;
    const float sineY = std::sin(degrees.y * degree), cosineY = std::cos(degrees.y * degree);
    const bool isSkewed = degrees.x != degrees.y;  // if not, one sine and one cosine are enough
    const float sineX = isSkewed ? std::sin(degrees.x * degree) : sineY;
    const float cosineX = isSkewed ? std::cos(degrees.x * degree) : cosineY;
    return {cosineY * scale.x, -sineY * scale.x, sineX * scale.y, cosineX * scale.y, position.x, position.y};
}

// Sends a scene event to all children. The event may change the list of children, so this uses a copy.
void tellChildren(const Node& parent, void (Node::*event)()) {
    if (parent.getChildren().empty()) return;
    const RefVector<Node> copy = parent.getChildren();
    for (Node* child : copy) {
        if (child->getParent() == &parent) (child->*event)();
    }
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
    if (isAnimated()) scheduler.setAnimated(*this, false);
    if (body) body->leaveWorld();
    for (Node* child : children) child->parent = nullptr;  // other references may keep the child alive
}

// --- The tree

void Node::insertChild(Node* child) {
    size_t at = children.size();
    while (at > 0 && children[at - 1]->z > child->z) --at;
    children.insert(at, child);
}

void Node::addChild(Node* child, int order, int childTag) {
    if (!child) return;
    for (const Node* ancestor = this; ancestor; ancestor = ancestor->parent) {
        if (ancestor == child) return;  // the tree must not contain loops
    }
    const RefPtr<Node> self(this), keep(child);  // scene events may remove both nodes
    child->removeFromParent(false);
    child->z = order;
    constexpr int keepTag = -1;  // the default argument
    if (childTag != keepTag) child->tag = childTag;
    child->parent = this;
    insertChild(child);
    if (!running) return;
    child->onEnter();
    if (transitionFinished && child->parent == this) child->onEnterTransitionDidFinish();
}

// Sends the child its exit event and, if `cleanup` is true, ends its actions. Returns true if the caller must
// remove the child from its list, or false if the game has added the child to a node again during these
// calls.
bool Node::detachChild(Node* child, bool cleanup) {
    const auto hasOtherParent = [&] { return child->parent && child->parent != this; };
    if (child->running) child->onExit();
    const bool wasAddedAgain = child->running || hasOtherParent();
    if (wasAddedAgain) return false;
    if (cleanup) child->cleanup();
    if (hasOtherParent()) return false;  // `cleanup` may add the child to another node, but not to this one
    child->parent = nullptr;
    return true;
}

void Node::removeChild(Node* child, bool cleanup) {
    if (!child || child->parent != this) return;
    const RefPtr<Node> self(this), keep(child);
    if (detachChild(child, cleanup)) children.eraseObject(child);
}

void Node::removeAllChildren(bool cleanup) {
    const RefPtr<Node> self(this);
    const RefVector<Node> removed = std::move(children);
    for (Node* child : removed) {
        if (child->parent != this) continue;
        const bool isDetached = detachChild(child, cleanup);
        if (isDetached) children.eraseObject(child);  // an event may have added it again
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
    const bool isInList = parent->children.eraseObject(this);  // false while the node is being removed
    if (isInList) parent->insertChild(this);
}

// --- Position, size, scale and rotation

void Node::setPosition(Vec2 value) {
    position = value;
    isTransformStale = true;
}

void Node::setPosition3D(Vec3 value) {
    depth = value.z;
    setPosition(Vec2(value.x, value.y));
}

void Node::setScale(float x, float y) {
    scaleX = x;
    scaleY = y;
    isTransformStale = true;
}

// Equal values rotate the node. Different values also skew it.
void Node::setRotationSkew(float x, float y) {
    skewX = x;
    skewY = y;
    isTransformStale = true;
}

void Node::setAnchorPoint(Vec2 partOfSize) {
    anchor = partOfSize;
    isTransformStale = true;
}

void Node::setContentSize(Size size) {
    contentSize = size;
    isTransformStale = true;
}

void Node::ignoreAnchor(bool ignored) {
    anchorIgnored = ignored;
    isTransformStale = true;
}

void Node::setWidthFactor(float factor) {
    widthFactor = factor;
    isTransformStale = true;
}

const Affine& Node::toParent() const {
    if (!isTransformStale) return transform;
    isTransformStale = false;
    transform = transformOf(position, {scaleX * widthFactor, scaleY}, {skewX, skewY});
    // So far, the lower left corner is at `position`. Shift the node so that its anchor is there.
    const Vec2 anchorPoint(anchor.x * contentSize.width, anchor.y * contentSize.height);
    transform.tx -= transform.a * anchorPoint.x + transform.c * anchorPoint.y;
    transform.ty -= transform.b * anchorPoint.x + transform.d * anchorPoint.y;
    // An ignored anchor is still the centre of scaling and rotation. A node that is neither scaled nor
    // rotated has its lower left corner at `position`.
    if (anchorIgnored) {
        transform.tx += anchorPoint.x;
        transform.ty += anchorPoint.y;
    }
    return transform;
}

Affine Node::toWorld() const {
    Affine world = toParent();
    for (const Node* ancestor = parent; ancestor; ancestor = ancestor->parent) {
        world = ancestor->toParent() * world;
    }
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

// --- Appearance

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

// --- Scene events

void Node::onEnter() {
    if (running) return;
    running = true;
    Scheduler::get().enter(*this);
    if (body) {
        if (PhysicsWorld* world = worldOf(this)) world->add(body, this);
    }
    tellChildren(*this, &Node::onEnter);
}

void Node::onEnterTransitionDidFinish() {
    if (!running || transitionFinished) return;
    transitionFinished = true;
    tellChildren(*this, &Node::onEnterTransitionDidFinish);
}

void Node::onExit() {
    if (!running) return;
    running = transitionFinished = false;
    if (body) body->leaveWorld();
    tellChildren(*this, &Node::onExit);
}

void Node::cleanup() {
    stopAllActions();
    unscheduleAllCallbacks();
    if (!listeners.empty()) {
        const RefVector<Ref> all = std::move(listeners);
        for (Ref* listener : all) {
            auto* touches = dynamic_cast<TouchListener*>(listener);
            if (touches && touches->survivesCleanup()) listeners.pushBack(listener);
        }
    }
    if (children.empty()) return;
    const RefVector<Node> copy = children;
    for (Node* child : copy) child->cleanup();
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

void Node::scheduleTimer(TimerFunction function, float interval) {
    Scheduler::get().schedule(*this, function, interval);
}

void Node::unscheduleTimer(TimerFunction function) {
    Scheduler::get().unschedule(*this, function);
}

void Node::unscheduleAllCallbacks() {
    Scheduler::get().unscheduleAll(*this);
}

void Node::setAnimated(bool on) {
    Scheduler::get().setAnimated(*this, on);
}

Action* Node::runAction(Action* action) {
    if (!action) return nullptr;
    Action* claimed = action->claim();
    Scheduler::get().run(*this, claimed);
    return claimed;
}

void Node::callAfter(float seconds, std::function<void()> function) {
    runAction(sequence(wait(seconds), call(std::move(function))));
}

void Node::stopAllActions() {
    Scheduler::get().stopActions(*this);
}

void Node::stopActionByTag(int wanted) {
    if (!tasks) return;
    const auto found = std::ranges::find(tasks->actions, wanted, &Action::getTag);
    if (found != tasks->actions.end()) Scheduler::get().stop(*found);
}

int Node::runningActions() const {
    return tasks ? static_cast<int>(tasks->actions.size()) : 0;
}

// --- Input and physics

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

DrawState Node::stateInside(const DrawState& parentState) const {
    return {.transform = parentState.transform * toParent(), .tint = parentState.tint * tint};
}

DrawState Node::stateForChildren(const DrawState& ownState) const {
    return {.transform = ownState.transform, .tint = tintingChildren ? ownState.tint : Color4B()};
}

void Node::visit(Renderer& renderer, const DrawState& parentState) {
    if (!visible) return;
    const DrawState ownState = stateInside(parentState);
    if (children.empty()) {
        draw(renderer, ownState);
        return;
    }
    const DrawState childrenState = stateForChildren(ownState);
    size_t i = 0;
    for (; i < children.size() && children[i]->z < 0; ++i) children[i]->visit(renderer, childrenState);
    draw(renderer, ownState);
    for (; i < children.size(); ++i) children[i]->visit(renderer, childrenState);
}

}  // namespace engine
