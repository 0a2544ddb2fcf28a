#pragma once

#include <cstdint>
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
struct TimerRun;

// What a parent hands down while it draws: where, and how tinted.
struct DrawState {
    Affine place;
    Color4B tint;
};

// One thing on the screen, with a place, children, timers and actions.
//
// Positions count from the lower left corner of the parent's content box; angles are degrees, clockwise.
// A node acts (timers, actions, touches) only while it is in the running scene and not paused; taken out
// with clean-up it forgets what was under way, without clean-up it goes on when it comes back.
class Node : public Ref {
public:
    static Node* create();
    Node();
    ~Node() override;
    virtual bool init() { return true; }

    // --- The tree. Equal z: in order of adding. Negative z: behind the parent's own picture.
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

    // --- The place
    Vec2 getPosition() const { return position; }
    virtual void setPosition(Vec2 place);
    void setPosition(float x, float y) { setPosition(Vec2(x, y)); }
    float getPositionX() const { return position.x; }
    float getPositionY() const { return position.y; }
    void setPositionX(float x) { setPosition(Vec2(x, position.y)); }
    void setPositionY(float y) { setPosition(Vec2(position.x, y)); }
    Vec3 getPosition3D() const { return {position.x, position.y, depth}; }
    void setPosition3D(Vec3 place);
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
    virtual void setAnchorPoint(Vec2 part);
    virtual Size getContentSize() const { return contentSize; }
    virtual void setContentSize(Size size);
    // True: the lower left corner stands at the position whatever the anchor is; turning and scaling still
    // go about the anchor. So are layers, scroll and table views.
    void ignoreAnchor(bool ignored);
    // Draws only this part of the width: how a turn about the upright axis looks. The scale stays.
    void setDrawnWidth(float part);

    virtual Rect getBoundingBox() const;  // in the parent's space, after scale
    Vec2 convertToNodeSpace(Vec2 screenPoint) const;
    Vec2 convertToWorldSpace(Vec2 ownPoint) const;
    const Affine& toParent() const;
    Affine toWorld() const;

    // --- The look
    bool isVisible() const { return visible; }
    virtual void setVisible(bool shown) { visible = shown; }
    bool isShown() const;  // itself and all above it
    int getOpacity() const { return tint.a; }
    virtual void setOpacity(int opacity);
    Color3B getColor() const { return {tint.r, tint.g, tint.b}; }
    virtual void setColor(Color3B color);
    // Whether opacity and colour also tint the children.
    bool handsDownTint() const { return tintHandedDown; }
    void handDownTint(bool down) { tintHandedDown = down; }
    ShaderProgram* getShader() const { return shader; }
    void setShader(ShaderProgram* program);

    // --- Life in the scene. An override calls the base first; the base call runs those of the children.
    virtual void onEnter();
    virtual void onEnterTransitionDidFinish();
    virtual void onExit();
    virtual void cleanup();  // ends all actions, timers and listeners, here and below
    bool isRunning() const { return running; }
    void pause();  // this node's timers, actions and listeners only; not counted
    void resume();
    bool isPaused() const { return paused; }

    // --- Timers. The first call comes after one whole interval; 0 is every frame.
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

    // --- Actions (Actions.h). Nothing runs inside `runAction`.
    Action* runAction(Action* action);
    void stopAllActions();
    void stopActionByTag(int tag);
    int runningActions() const;
    bool isBusy() const { return runningActions() > 0; }

    // --- Input (Touch.h). A listener lives with its node.
    void addListener(TouchListener*);
    void addListener(AllTouchesListener*);
    void addListener(KeyListener*);
    void removeListener(Ref* listener);  // harmless when it is gone already
    const RefVector<Ref>& getListeners() const { return listeners; }

    void setPhysicsBody(PhysicsBody* body);  // null takes it off

    // --- Drawing. `visit` draws the subtree, `draw` the node's own picture in its own coordinates.
    virtual void visit(Renderer&, const DrawState& above);
    virtual void draw(Renderer&, const DrawState&) {}

protected:
    // For what moves by itself: `animate` runs once a frame, after the actions, while the node acts.
    // Switching it on, also when it is on already, starts anew: it first moves in the next frame.
    virtual void animate(float) {}
    void setAnimated(bool on);
    DrawState stateBelow(const DrawState& above) const;  // place and full tint of this node's own picture
    DrawState stateForChildren(const DrawState& own) const;

private:
    friend class Scheduler;
    friend class Input;
    using Timer = Method<float>;
    void scheduleTimer(Timer, float interval);
    void unscheduleTimer(Timer);
    void insertChild(Node* child);
    void attach(Ref* listener);
    void letGo(Node* child, bool cleanup);

    Node* parent = nullptr;
    Vec2 position, anchor;
    float scaleX = 1, scaleY = 1, skewX = 0, skewY = 0, drawnWidth = 1, depth = 0;
    Size contentSize;
    Color4B tint;
    bool visible = true, tintHandedDown = false, anchorIgnored = false;
    bool running = false, transitionFinished = false, paused = false;
    mutable bool placeStale = true;
    mutable Affine place;
    RefVector<Node> children;
    RefPtr<ShaderProgram> shader;

    // What the scheduler keeps here, so that it finds a node's own without searching.
    uint32_t entered = 0, animatedSince = 0;
    int animatedSlot = -1;
    Action* firstAction = nullptr;
    TimerRun* firstTimer = nullptr;

    int z = 0, tag = -1;
    std::string name;
    RefPtr<Ref> userObject;
    RefPtr<PhysicsBody> body;
    RefVector<Ref> listeners;
};

// The first node of this name and type anywhere below `root`, depth first; null when there is none.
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

// The same for a widget that must be there: its absence is reported.
template <class T = Node>
T* find(Node* root, std::string_view name) {
    T* found = findIfAny<T>(root, name);
    if (!found) Faults::report("widget", std::string(name), root ? root->getName() : "nothing");
    return found;
}

}  // namespace engine
