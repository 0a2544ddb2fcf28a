#pragma once

#include "engine/scene/Touch.h"
#include "engine/ui/Delegate.h"
#include "engine/ui/Widget.h"

namespace engine {

class ScrollView;

class ScrollViewDelegate {
public:
    virtual ~ScrollViewDelegate() = default;
    virtual void scrollViewDidScroll(ScrollView*) {}
};

enum class ScrollDirection { Horizontal, Vertical, Both };

// A window onto something larger. A finger that starts on a button clicks it, or moves 10 points, scrolls
// and cancels it; a fling glides on and stops at the ends.
//
// The content is a node of its own, and its position is the offset: from 0 down to view minus content.
// Content shorter than the view stays at the top or left.
class ScrollView : public Widget {
public:
    static ScrollView* create(Size view, Node* container = nullptr);
    ScrollView();

    void addChild(Node* child, int z = 0, int tag = -1) override;  // into the container
    void removeAllChildren(bool cleanup = true) override;
    Node* getContainer() const { return container; }
    void setContainer(Node*);

    Size getViewSize() const { return getContentSize(); }
    void setViewSize(Size size) { setContentSize(size); }
    void setContentSize(Size size) override;  // of the view
    void setInnerSize(Size size);             // of what scrolls; keeps the distance from the top
    ScrollDirection getDirection() const { return direction; }
    virtual void setDirection(ScrollDirection value);

    Vec2 getContentOffset() const;
    // Kept within the content, at once or moving there.
    virtual void setContentOffset(Vec2 offset, bool animated = false);
    void scrollToTop();

    void setScrollEnabled(bool on) { scrolls = on; }  // taps go on
    void setDelegate(ScrollViewDelegate* listener) { delegate = listener; }

    void onExit() override;
    void visit(Renderer&, const DrawState&) override;

protected:
    bool clipsTouches() const override { return true; }
    virtual void offsetChanged();
    void shiftTo(Vec2 offset);      // the content has changed its size: what moves goes on from there
    virtual void tapped(Touch*) {}  // a touch that did not scroll
    void clicked(Touch*) override;
    void animate(float seconds) override;

private:
    bool fingerDown(Touch*);
    void fingerMoved(Touch*);
    void fingerUp(Touch*, bool cancelled);
    bool turn(Vec2 place, float points);  // by the wheel
    void follow(Touch*);
    Vec2 leastOffset() const;
    Vec2 bounded(Vec2 offset) const;
    bool moveTo(Vec2 offset);
    void glide(float seconds);

    RefPtr<Node> container;
    RefPtr<Touch> finger;        // the one that scrolls
    RefVector<Touch> laterOnes;  // the next one takes over when it lifts
    Vec2 grip;                   // where it took hold
    Delegate<ScrollViewDelegate> delegate;
    ScrollDirection direction = ScrollDirection::Both;
    Vec2 dragged, speed;  // since the last frame; points a second
    Vec2 from, target;    // of a movement set by code
    float way = 1;        // how much of it is done
    bool scrolls = true, dragging = false;
    bool notTap = false;  // the present touch has scrolled or stopped a glide
};

}  // namespace engine
