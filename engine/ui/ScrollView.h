#pragma once

#include "engine/scene/Touch.h"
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
class ScrollView : public Widget {
public:
    static ScrollView* create(Size view, Node* container = nullptr);
    ScrollView();
    ~ScrollView() override;

    void addChild(Node* child, int z = 0, int tag = -1) override;  // into the container
    void removeAllChildren(bool cleanup = true) override;
    Node* getContainer() const { return container; }
    void setContainer(Node*);

    Size getViewSize() const { return getContentSize(); }
    virtual void setViewSize(Size size) { setContentSize(size); }
    Size getInnerSize() const;  // of what scrolls
    virtual void setInnerSize(Size size);
    ScrollDirection getDirection() const { return direction; }
    virtual void setDirection(ScrollDirection value) { direction = value; }

    Vec2 getContentOffset() const;
    // Kept within the content, at once or moving there.
    void setContentOffset(Vec2 offset, bool animated = false);
    Vec2 minContainerOffset() const;
    Vec2 maxContainerOffset() const;
    void scrollToTop();
    void scrollToBottom();

    void setScrollEnabled(bool on) { scrolls = on; }
    void setDelegate(ScrollViewDelegate* listener) { delegate = listener; }
    bool isScrolling() const { return dragging; }

    void onExit() override;
    void visit(Renderer&, const DrawState&) override;

protected:
    virtual void offsetChanged();
    virtual void tapped(Touch*) {}  // a touch that did not scroll
    void animate(float seconds) override;

private:
    bool fingerDown(Touch*);
    void fingerMoved(Touch*);
    void fingerUp(Touch*, bool cancelled);
    Vec2 bounded(Vec2 offset) const;

    RefPtr<Node> container;
    RefPtr<TouchListener> fingers;
    ScrollViewDelegate* delegate = nullptr;
    ScrollDirection direction = ScrollDirection::Both;
    Vec2 speed, target;
    float glideTime = 0;
    bool scrolls = true, dragging = false, moving = false;
};

}  // namespace engine
