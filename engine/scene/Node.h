#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "engine/Forward.h"
#include "engine/base/Faults.h"
#include "engine/base/Geometry.h"
#include "engine/base/Method.h"
#include "engine/base/Ref.h"

namespace engine {

class AllTouchesListener;
class Renderer;
struct NodeTasks;

// The transform and tint that a node is drawn with. Each node derives the state of its children from its own.
struct DrawState {
    Affine transform;
    Color4B tint;
};

// The base class of everything on the screen. A node has a position, children, timers, actions and listeners.
//
// Positions are relative to the lower left corner of the parent's content box. Angles are in degrees,
// clockwise. Timers, actions and listeners work only while the node is in the running scene and not paused.
// Removing a node ends them for good, unless you pass false for `cleanup`: then they continue when the node
// is added again.
class Node : public Ref {
public:
    static Node* create();
    Node();
    ~Node() override;
    virtual bool init() { return true; }

    // --- The tree. Children are drawn in ascending order of z. Children with the same z are drawn in the
    // order in which they were added, and children with a negative z behind the parent's own picture.

    // Does nothing if `child` is this node or one of its ancestors.
    virtual void addChild(Node* child, int z = 0, int tag = -1);
    virtual void removeChild(Node* child, bool cleanup = true);
    virtual void removeAllChildren(bool cleanup = true);
    void removeChildByTag(int tag, bool cleanup = true);
    void removeFromParent(bool cleanup = true);
    Node* getParent() const { return parent; }
    const RefVector<Node>& getChildren() const { return children; }  // in drawing order
    Node* getChildByTag(int tag) const;
    Node* getChildByName(std::string_view name) const;
    int getLocalZOrder() const { return z; }
    void setLocalZOrder(int z);

    int getTag() const { return tag; }
    void setTag(int value) { tag = value; }
    const std::string& getName() const { return name; }
    void setName(std::string value) { name = std::move(value); }
    Ref* getUserObject() const { return userObject; }
    void setUserObject(Ref* object) { userObject = object; }

    // --- Position, size, scale and rotation
    Vec2 getPosition() const { return position; }
    virtual void setPosition(Vec2 position);
    void setPosition(float x, float y) { setPosition(Vec2(x, y)); }
    float getPositionX() const { return position.x; }
    float getPositionY() const { return position.y; }
    void setPositionX(float x) { setPosition(Vec2(x, position.y)); }
    void setPositionY(float y) { setPosition(Vec2(position.x, y)); }
    Vec3 getPosition3D() const { return {position.x, position.y, depth}; }
    void setPosition3D(Vec3 position);
    float getScale() const { return scaleX; }
    float getScaleX() const { return scaleX; }
    float getScaleY() const { return scaleY; }
    virtual void setScale(float x, float y);
    void setScale(float both) { setScale(both, both); }
    void setScaleX(float x) { setScale(x, scaleY); }
    void setScaleY(float y) { setScale(scaleX, y); }
    float getRotation() const { return skewX; }
    void setRotation(float degrees) { setRotationSkew(degrees, degrees); }
    float getRotationSkewX() const { return skewX; }
    float getRotationSkewY() const { return skewY; }
    void setRotationSkew(float x, float y);
    Vec2 getAnchorPoint() const { return anchor; }
    virtual void setAnchorPoint(Vec2 partOfSize);
    virtual Size getContentSize() const { return contentSize; }
    virtual void setContentSize(Size size);
    // If true, the lower left corner is at the node's position, whatever the anchor is. The node is still
    // rotated and scaled about its anchor. Layers and scroll views use this.
    void ignoreAnchor(bool ignored);
    // Multiplies the drawn width by this factor, from 0 to 1, without changing the scale. `orbit` uses this
    // to make the node look as if it turned about its vertical axis.
    void setWidthFactor(float factor);

    virtual Rect getBoundingBox() const;  // in the parent's coordinates, including scale and rotation
    Vec2 convertToNodeSpace(Vec2 screenPoint) const;
    Vec2 convertToWorldSpace(Vec2 ownPoint) const;
    const Affine& toParent() const;
    Affine toWorld() const;

    // --- Appearance
    bool isVisible() const { return visible; }
    virtual void setVisible(bool shown) { visible = shown; }
    bool isShown() const;  // false if this node or one of its ancestors is invisible
    int getOpacity() const { return tint.a; }
    virtual void setOpacity(int opacity);
    Color3B getColor() const { return {tint.r, tint.g, tint.b}; }
    virtual void setColor(Color3B color);
    // Whether the opacity and colour of this node also apply to its children. By default, they do not.
    bool tintsChildren() const { return tintingChildren; }
    void setTintsChildren(bool down) { tintingChildren = down; }
    ShaderProgram* getShader() const { return shader; }
    void setShader(ShaderProgram* program);

    // --- Scene events. An override must call the base version first, which also calls the children's
    // versions.
    virtual void onEnter();
    virtual void onEnterTransitionDidFinish();
    virtual void onExit();
    virtual void cleanup();  // ends all actions, timers and listeners of this node and its descendants
    bool isRunning() const { return running; }  // whether the node is in the running scene
    // Pauses the timers, actions and listeners of this node, but not of its children. A single `resume` is
    // enough, however often `pause` was called.
    void pause();
    void resume();
    bool isPaused() const { return paused; }

    // --- Timers. Intervals are in seconds; 0 means every frame. The first call comes after a whole interval.
    // Scheduling the same function again only changes its interval.
    virtual void update(float) {}
    void scheduleUpdate();
    void unscheduleUpdate();
    template <class T>
    void schedule(void (T::*function)(float), float interval = 0) {
        scheduleTimer(function, interval);
    }
    template <class T>
    void unschedule(void (T::*function)(float)) {
        unscheduleTimer(function);
    }
    void unscheduleAllCallbacks();

    // --- Actions (see Actions.h)

    // Starts the action, or a clone if it is already in use, and returns the started action. The first step
    // never takes place inside this call.
    Action* runAction(Action* action);
    // Calls the function after a delay, unless the node's actions have been stopped by then.
    void callAfter(float seconds, std::function<void()> function);
    void stopAllActions();
    void stopActionByTag(int tag);
    int runningActions() const;
    bool isBusy() const { return runningActions() > 0; }

    // --- Input (see Touch.h). The node keeps its listeners alive.
    void addListener(TouchListener*);
    void addListener(AllTouchesListener*);
    void addListener(KeyListener*);
    void removeListener(Ref* listener);  // does nothing if the node does not have this listener
    const RefVector<Ref>& getListeners() const { return listeners; }

    void setPhysicsBody(PhysicsBody* body);  // null removes the body

    // --- Drawing

    // Draws this node and its descendants.
    virtual void visit(Renderer&, const DrawState& parentState);
    // Draws only this node's own picture.
    virtual void draw(Renderer&, const DrawState&) {}

protected:
    // Called in every frame, after the actions, while the node is animated. After `setAnimated(true)`, the
    // first call follows in the next frame, even if the node was already animated.
    virtual void animate(float /*seconds*/) {}
    void setAnimated(bool on);
    bool isAnimated() const { return animatedIndex >= 0; }
    bool hasTransitionFinished() const { return transitionFinished; }
    DrawState stateInside(const DrawState& parentState) const;  // for drawing this node's own picture
    DrawState stateForChildren(const DrawState& ownState) const;

private:
    friend class Scheduler;
    friend class Input;
    using TimerFunction = Method<float>;
    void scheduleTimer(TimerFunction, float interval);
    void unscheduleTimer(TimerFunction);
    void insertChild(Node* child);
    void attach(Ref* listener);
    bool detachChild(Node* child, bool cleanup);

    Node* parent = nullptr;
    Vec2 position, anchor;
    float scaleX = 1, scaleY = 1, skewX = 0, skewY = 0, widthFactor = 1, depth = 0;
    Size contentSize;
    Color4B tint;
    bool visible = true, tintingChildren = false, anchorIgnored = false;
    bool running = false, transitionFinished = false, paused = false;
    mutable bool isTransformStale = true;
    mutable Affine transform;  // to the parent's coordinates

    // --- Data of the scheduler. It is kept in the node so that the scheduler does not have to search for it.
    uint32_t entryPhase = 0, animationPhase = 0;
    int animatedIndex = -1;  // in the scheduler's list of animated nodes; -1 if the node is not animated
    std::unique_ptr<NodeTasks> tasks;  // null until the first action or timer starts

    RefVector<Node> children;
    RefPtr<ShaderProgram> shader;
    int z = 0, tag = -1;
    std::string name;
    RefPtr<Ref> userObject;
    RefPtr<PhysicsBody> body;
    RefVector<Ref> listeners;
};

// Returns the first descendant of `root` with this name and type, depth first, or null if there is none.
template <class T = Node>
T* findIfAny(Node* root, std::string_view name) {
    if (!root) return nullptr;
    for (Node* child : root->getChildren()) {
        if (child->getName() == name) {
            if (T* found = dynamic_cast<T*>(child)) return found;
        }
        if (T* found = findIfAny<T>(child, name)) return found;
    }
    return nullptr;
}

// Like `findIfAny`, but for nodes that must exist: if there is no such node, reports this to `Faults`.
template <class T = Node>
T* find(Node* root, std::string_view name) {
    T* found = findIfAny<T>(root, name);
    if (!found) Faults::report("widget", std::string(name), root ? root->getName() : "nothing");
    return found;
}

}  // namespace engine
