#pragma once

#include "engine/scene/Touch.h"
#include "engine/ui/Delegate.h"
#include "engine/ui/ScrollMotion.h"
#include "engine/ui/Widget.h"

namespace engine {

class ScrollView;

class ScrollViewDelegate {
public:
    virtual ~ScrollViewDelegate() = default;
    virtual void scrollViewDidScroll(ScrollView*) {}
};

enum class ScrollDirection { Horizontal, Vertical, Both };

// Shows a part of a larger content, which the player can scroll with a finger or the mouse wheel.
//
// A finger that lands on a button clicks it. If the finger moves by 10 points, it scrolls instead, and the
// button receives "cancelled". When the finger is lifted while it moves, the content glides on, slows down
// and stops softly, at the latest at its end.
//
// The content is a node of its own, the container. Its position is the content offset, which is between 0 and
// the view size minus the content size (a negative number). Content that is smaller than the view stays at
// the top or left.
class ScrollView : public Widget {
public:
    static ScrollView* create(Size view, Node* container = nullptr);
    ScrollView();

    // Both change the children of the container. To find or remove a single child, call the container's own
    // functions.
    void addChild(Node* child, int z = 0, int tag = -1) override;
    void removeAllChildren(bool cleanup = true) override;
    Node* getContainer() const { return container; }
    void setContainer(Node*);

    Size getViewSize() const { return getContentSize(); }
    void setViewSize(Size size) { setContentSize(size); }
    void setContentSize(Size size) override;  // the same as `setViewSize`
    // Sets the size of the container. A vertical view keeps the content at its top edge in place.
    void setInnerSize(Size size);
    ScrollDirection getDirection() const { return direction; }
    virtual void setDirection(ScrollDirection value);

    Vec2 getContentOffset() const;
    // Offsets outside the content are corrected. If `animated` is true, the content moves there in 0.25 s.
    virtual void setContentOffset(Vec2 offset, bool animated = false);
    void scrollToTop();

    void setScrollEnabled(bool on) { isScrollEnabled = on; }  // if false, taps still work
    void setDelegate(ScrollViewDelegate* listener) { delegate = listener; }

    void onExit() override;
    void visit(Renderer&, const DrawState&) override;

protected:
    bool clipsTouches() const override { return true; }
    virtual void offsetChanged();
    // Adapts the offset after the content has changed its size. Unlike `setContentOffset`, this does not end
    // a movement: it continues from the new offset.
    void shiftTo(Vec2 offset);
    virtual void tapped(Touch*) {}  // called after a touch that has not scrolled
    void clicked(Touch*) override;
    void animate(float seconds) override;

private:
    bool fingerDown(Touch*);
    void fingerMoved(Touch*);
    void fingerUp(Touch*);
    void fingerCancelled(Touch*);
    bool turnWheel(Vec2 position, float points);
    void startFollowing(Touch*);
    bool canBeScrolledAt(Vec2 position) const;
    bool canScrollHorizontally() const;
    bool canScrollVertically() const;
    Vec2 lowestOffset() const;
    Vec2 clampToContent(Vec2 offset) const;
    void moveTo(Vec2 offset);
    void brakeBeforeEnd();
    void keepInside();

    RefPtr<Node> container;
    Delegate<ScrollViewDelegate> delegate;
    ScrollDirection direction = ScrollDirection::Both;
    bool isScrollEnabled = true;

    // --- The finger that scrolls
    RefPtr<Touch> finger;
    RefVector<Touch> waitingFingers;  // when the first finger is lifted, the next one takes over
    Vec2 startLocation;               // where the finger started to control this view
    bool isDragging = false;          // the finger has moved far enough to scroll
    bool mayBeTap = true;  // false if the touch has scrolled the view, or has stopped it while it was moving

    ScrollMotion motion;  // moves the content while no finger drags it
};

}  // namespace engine
