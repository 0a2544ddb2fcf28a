#include "engine/ui/ScrollView.h"

#include <algorithm>
#include <cmath>

namespace engine {
namespace {

constexpr float dragStart = 10;    // points that a finger moves before it scrolls
constexpr float longestSlip = 40;  // of a tap: who moves further wanted to scroll, if only the other way
constexpr float moveTime = 0.25f;  // seconds of a movement set by code
constexpr float slowest = 20;      // points a second at which a glide ends
constexpr float friction = 3.5f;   // a glide keeps e^-friction of its speed in a second

bool along(ScrollDirection direction, ScrollDirection axis) {
    return direction == axis || direction == ScrollDirection::Both;
}

}  // namespace

ScrollView* ScrollView::create(Size view, Node* container) {
    ScrollView* scroll = make<ScrollView>();
    scroll->setContentSize(view);
    if (container) scroll->setContainer(container);
    return scroll;
}

ScrollView::ScrollView() : container(Node::create()) {
    ignoreAnchor(true);
    container->handDownTint(true);
    Node::addChild(container);
    // Sees each touch before the content does, and lets it through.
    auto* fingers = TouchListener::create();
    fingers->setAskedFirst(true);
    fingers->setLasting(true);
    fingers->onTouchBegan = [this](Touch* touch, Event*) { return fingerDown(touch); };
    fingers->isTappedAt = [this](Vec2 place) { return hit(place); };
    fingers->onTouchMoved = [this](Touch* touch, Event*) { fingerMoved(touch); };
    fingers->onTouchEnded = [this](Touch* touch, Event*) { fingerUp(touch, false); };
    fingers->onTouchCancelled = [this](Touch* touch, Event*) { fingerUp(touch, true); };
    fingers->onWheel = [this](Vec2 place, float points) { return turn(place, points); };
    addListener(fingers);
    setTouchEnabled(true);
    setAnimated(true);
}

// --- The content

void ScrollView::addChild(Node* child, int z, int tag) {
    container->addChild(child, z, tag);
}

void ScrollView::removeAllChildren(bool cleanup) {
    container->removeAllChildren(cleanup);
}

void ScrollView::setContainer(Node* node) {
    if (!node || node == container) return;
    Node::removeChild(container);
    container = node;
    Node::addChild(container);
    moveTo(getContentOffset());
}

void ScrollView::setContentSize(Size size) {
    Vec2 offset = getContentOffset();
    if (direction == ScrollDirection::Vertical) offset.y += size.height - getContentSize().height;
    Widget::setContentSize(size);
    shiftTo(offset);
}

void ScrollView::setInnerSize(Size size) {
    Vec2 offset = getContentOffset();
    if (direction == ScrollDirection::Vertical) offset.y += container->getContentSize().height - size.height;
    container->setContentSize(size);
    shiftTo(offset);
}

void ScrollView::setDirection(ScrollDirection value) {
    direction = value;
    moveTo(getContentOffset());
}

// --- The offset

Vec2 ScrollView::getContentOffset() const {
    return container->getPosition();
}

// Where the content's far end is in view; above 0 when all of it is.
Vec2 ScrollView::leastOffset() const {
    Size view = getContentSize(), inner = container->getContentSize();
    return {view.width - inner.width * container->getScaleX(),
            view.height - inner.height * container->getScaleY()};
}

Vec2 ScrollView::bounded(Vec2 offset) const {
    Vec2 low = leastOffset();
    bool across = along(direction, ScrollDirection::Horizontal),
         up = along(direction, ScrollDirection::Vertical);
    return {across ? std::clamp(offset.x, std::min(low.x, 0.0f), 0.0f) : 0,
            up ? std::clamp(offset.y, low.y, std::max(low.y, 0.0f)) : 0};
}

// Whether the content did move. Its listeners hear of it before this returns.
bool ScrollView::moveTo(Vec2 offset) {
    offset = bounded(offset);
    if (offset == getContentOffset()) return false;
    RefPtr<ScrollView> alive(this);
    container->setPosition(offset);
    offsetChanged();
    return true;
}

void ScrollView::shiftTo(Vec2 offset) {
    const Vec2 shift = offset - getContentOffset();
    from += shift;
    target = bounded(target + shift);
    moveTo(offset);
}

void ScrollView::offsetChanged() {
    if (delegate) delegate->scrollViewDidScroll(this);
}

void ScrollView::setContentOffset(Vec2 offset, bool animated) {
    speed = {};
    way = 1;
    if (!animated) {
        moveTo(offset);
        return;
    }
    from = getContentOffset();
    target = bounded(offset);
    way = 0;
}

void ScrollView::scrollToTop() {
    setContentOffset({getContentOffset().x, leastOffset().y});
}

// --- The finger

bool ScrollView::fingerDown(Touch* touch) {
    if (!finger) notTap = false;
    if (!scrolls || !isTouchEnabled() || !isEnabled() || !hit(touch->getLocation())) return false;
    if (finger) {
        laterOnes.pushBack(touch);
        return true;
    }
    notTap = speed.length() > 0 || way < 1;
    follow(touch);
    return true;
}

void ScrollView::follow(Touch* touch) {
    finger = touch;
    grip = touch->getLocation();
    speed = dragged = {};
    way = 1;
    dragging = false;
}

void ScrollView::fingerMoved(Touch* touch) {
    if (finger != touch) return;
    Vec2 low = leastOffset(), moved = touch->getDelta();
    if (!dragging) {
        moved = touch->getLocation() - grip;
        bool across =
            along(direction, ScrollDirection::Horizontal) && low.x < 0 && std::abs(moved.x) >= dragStart;
        bool up = along(direction, ScrollDirection::Vertical) && low.y < 0 && std::abs(moved.y) >= dragStart;
        if (!across && !up) return;
        dragging = notTap = true;
        Input::takeOver(touch, this);
    }
    Affine inward = toWorld().inverse();  // the view may be drawn smaller or larger
    moved = inward * moved - inward * Vec2();
    dragged += moved;
    moveTo(getContentOffset() + moved);
}

void ScrollView::fingerUp(Touch* touch, bool cancelled) {
    if (finger != touch) {
        laterOnes.eraseObject(touch);
        return;
    }
    finger = nullptr;
    dragging = false;
    if (cancelled) speed = {};
    if (laterOnes.empty()) return;
    follow(laterOnes[0]);
    laterOnes.erase(0);
}

// Several notches of the wheel add up.
bool ScrollView::turn(Vec2 place, float points) {
    if (!scrolls || !isTouchEnabled() || !isEnabled() || !hit(place)) return false;
    const Vec2 low = leastOffset();
    const bool up = along(direction, ScrollDirection::Vertical) && low.y < 0;
    const bool across = along(direction, ScrollDirection::Horizontal) && low.x < 0;
    if (!up && !across) return false;
    const Vec2 start = way < 1 ? target : getContentOffset();
    if (points != 0) setContentOffset(start + (up ? Vec2(0, -points) : Vec2(points, 0)), true);
    return true;
}

void ScrollView::onExit() {
    Widget::onExit();
    finger = nullptr;
    laterOnes.clear();
    dragging = false;
    speed = {};
}

// Only what nobody in the content has taken comes here.
void ScrollView::clicked(Touch* touch) {
    if (notTap || touch->getReach() > longestSlip) return;
    RefPtr<ScrollView> alive(this);
    tapped(touch);
    if (isRunning()) Widget::clicked(touch);
}

void ScrollView::animate(float seconds) {
    if (seconds <= 0) return;
    if (finger) {
        // The speed of the last few frames: a finger that rests before it leaves throws nothing.
        speed = speed * 0.4f + dragged / seconds * 0.6f;
        dragged = {};
    } else if (way < 1) {
        way = std::min(1.0f, way + seconds / moveTime);
        float eased = 1 - (1 - way) * (1 - way);
        moveTo(way < 1 ? from + (target - from) * eased : target);
    } else if (speed.length() > 0) {
        glide(seconds);
    }
}

void ScrollView::glide(float seconds) {
    speed = speed * std::exp(-friction * seconds);
    if (speed.length() < slowest || !moveTo(getContentOffset() + speed * seconds)) speed = {};
}

void ScrollView::visit(Renderer& renderer, const DrawState& above) {
    visitClipped(renderer, above);
}

}  // namespace engine
