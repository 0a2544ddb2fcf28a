// Scrolls content with a finger, with the mouse wheel, or because the game asks for it. The offset is the
// position of the content in the view. It is 0 or negative if the content is larger than the view.
#include "engine/ui/ScrollView.h"

#include <algorithm>
#include <cmath>

namespace engine {
namespace {

constexpr float dragStart = 10;  // points that a finger has to move before it scrolls
// If a finger moves further than this, the touch is not a tap, even if there is nothing to scroll in that
// direction.
constexpr float maxTapMovement = 40;  // points

// Scales and rotates a distance, but does not translate it.
Vec2 transformDistance(const Affine& transform, Vec2 distance) {
    return transform * distance - transform * Vec2();
}

bool includes(ScrollDirection direction, ScrollDirection axis) {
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
    container->setTintsChildren(true);
    Node::addChild(container);
    // This listener receives each touch before the content, but does not swallow it.
    auto* fingers = TouchListener::create();
    fingers->setBeforeChildren(true);
    fingers->setSurvivesCleanup(true);
    fingers->onTouchBegan = [this](Touch* touch, Event*) { return fingerDown(touch); };
    fingers->isTappedAt = [this](Vec2 position) { return hit(position); };
    fingers->onTouchMoved = [this](Touch* touch, Event*) { fingerMoved(touch); };
    fingers->onTouchEnded = [this](Touch* touch, Event*) { fingerUp(touch); };
    fingers->onTouchCancelled = [this](Touch* touch, Event*) { fingerCancelled(touch); };
    fingers->onWheel = [this](Vec2 position, float points) { return turnWheel(position, points); };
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
    keepInside();
}

// The next two functions change the size of the view or of the content. In a vertical view, the content at
// the top edge stays in place.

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
    keepInside();
}

// --- The offset

Vec2 ScrollView::getContentOffset() const {
    return container->getPosition();
}

// The content can only scroll along an axis if it is larger than the view.
bool ScrollView::canScrollHorizontally() const {
    return includes(direction, ScrollDirection::Horizontal) && lowestOffset().x < 0;
}

bool ScrollView::canScrollVertically() const {
    return includes(direction, ScrollDirection::Vertical) && lowestOffset().y < 0;
}

// The offset at which the upper right corner of the content is visible. It is above 0 if the content is
// smaller than the view.
Vec2 ScrollView::lowestOffset() const {
    const Size view = getContentSize(), inner = container->getContentSize();
    return {view.width - inner.width * container->getScaleX(),
            view.height - inner.height * container->getScaleY()};
}

Vec2 ScrollView::clampToContent(Vec2 offset) const {
    const Vec2 lowest = lowestOffset();
    const bool isHorizontal = includes(direction, ScrollDirection::Horizontal);
    const bool isVertical = includes(direction, ScrollDirection::Vertical);
    // Content that is smaller than the view stays at the left, where x is 0, and at the top, where y is
    // `lowest.y`.
    const Vec2 low(std::min(lowest.x, 0.0f), lowest.y), high(0, std::max(lowest.y, 0.0f));
    return {isHorizontal ? std::clamp(offset.x, low.x, high.x) : 0,
            isVertical ? std::clamp(offset.y, low.y, high.y) : 0};
}

void ScrollView::moveTo(Vec2 offset) {
    offset = clampToContent(offset);
    if (offset == getContentOffset()) return;
    RefPtr<ScrollView> alive(this);  // the delegate may remove the view while `offsetChanged` is running
    container->setPosition(offset);
    offsetChanged();
}

// Moves the content back into the allowed range, for example after it has become smaller.
void ScrollView::keepInside() {
    moveTo(getContentOffset());
}

// Like `moveTo`, but also shifts the end of a movement that the game has started, so that it continues.
void ScrollView::shiftTo(Vec2 offset) {
    const Vec2 distance = offset - getContentOffset();
    if (const auto end = motion.getEnd()) motion.shift(distance, clampToContent(*end + distance));
    moveTo(offset);
}

void ScrollView::offsetChanged() {
    if (delegate) delegate->scrollViewDidScroll(this);
}

void ScrollView::setContentOffset(Vec2 offset, bool animated) {
    motion.stop();
    if (animated) {
        motion.startMovement(getContentOffset(), clampToContent(offset));
    } else {
        moveTo(offset);
    }
}

void ScrollView::scrollToTop() {
    setContentOffset({getContentOffset().x, lowestOffset().y});
}

// --- The finger
//
// The content follows the finger. Meanwhile, `animate` measures the speed in each frame. When the finger is
// lifted, `animate` lets the content glide on with this speed.

bool ScrollView::canBeScrolledAt(Vec2 position) const {
    return isScrollEnabled && isTouchEnabled() && isEnabled() && hit(position);
}

// Only the first finger scrolls. When it is lifted, the next one takes over.
bool ScrollView::fingerDown(Touch* touch) {
    if (!canBeScrolledAt(touch->getLocation())) {
        if (!finger) mayBeTap = true;  // a view that cannot be scrolled can still be clicked
        return false;
    }
    if (finger) {
        waitingFingers.pushBack(touch);
        return true;
    }
    mayBeTap = !motion.isMoving();  // otherwise, the touch only stops the scrolling
    startFollowing(touch);
    return true;
}

void ScrollView::startFollowing(Touch* touch) {
    finger = touch;
    startLocation = touch->getLocation();
    motion.startDragging();
    isDragging = false;
}

void ScrollView::fingerMoved(Touch* touch) {
    if (finger != touch) return;
    Vec2 moved = touch->getDelta();
    if (!isDragging) {
        moved = touch->getLocation() - startLocation;  // so that the content catches up with the finger
        const bool scrolls = (canScrollHorizontally() && std::abs(moved.x) >= dragStart) ||
                             (canScrollVertically() && std::abs(moved.y) >= dragStart);
        if (!scrolls) return;
        isDragging = true;
        mayBeTap = false;
        Input::takeOver(touch, this);
    }
    const Vec2 movedInView = transformDistance(toWorld().inverse(), moved);  // the view may be scaled
    const Vec2 offset = clampToContent(getContentOffset() + movedInView);
    motion.drag(offset - getContentOffset());
    moveTo(offset);
}

void ScrollView::fingerUp(Touch* touch) {
    if (finger != touch) {
        waitingFingers.eraseObject(touch);
        return;
    }
    finger = nullptr;
    isDragging = false;
    if (waitingFingers.empty()) return;
    startFollowing(waitingFingers[0]);
    waitingFingers.erase(0);
}

void ScrollView::fingerCancelled(Touch* touch) {
    if (finger == touch) motion.stopGliding();
    fingerUp(touch);
}

bool ScrollView::turnWheel(Vec2 position, float points) {
    if (!canBeScrolledAt(position)) return false;
    const bool isVertical = canScrollVertically();
    if (!isVertical && !canScrollHorizontally()) return false;
    if (points == 0) return true;  // the caller only asks whether the view could scroll
    // Adds this turn of the wheel to the last one if the view is still scrolling.
    const Vec2 start = motion.getEnd().value_or(getContentOffset());
    const Vec2 upOrLeft = isVertical ? Vec2(0, -points) : Vec2(points, 0);
    setContentOffset(start + upOrLeft, /*animated*/ true);
    return true;
}

void ScrollView::onExit() {
    Widget::onExit();
    finger = nullptr;
    waitingFingers.clear();
    isDragging = false;
    motion.stopGliding();  // a movement started by the game continues when the view is shown again
}

// Called only for touches that no widget in the content has swallowed.
void ScrollView::clicked(Touch* touch) {
    if (!mayBeTap || touch->getLongestDistance() > maxTapMovement) return;
    RefPtr<ScrollView> alive(this);
    tapped(touch);
    if (isRunning()) Widget::clicked(touch);
}

void ScrollView::animate(float seconds) {
    if (seconds <= 0) return;
    if (finger) return motion.measureSpeed(seconds);
    if (!motion.isMoving()) return;
    brakeBeforeEnd();
    if (const auto offset = motion.advance(getContentOffset(), seconds)) moveTo(*offset);
}

// Lets gliding content stop softly at its end.
void ScrollView::brakeBeforeEnd() {
    const Vec2 offset = getContentOffset(), stop = offset + motion.getBrakingDistance();
    const Vec2 end = clampToContent(stop);
    if (end != stop) motion.brake(offset, end);
}

void ScrollView::visit(Renderer& renderer, const DrawState& parentState) {
    visitClipped(renderer, parentState);
}

}  // namespace engine
