// The base class of buttons, images and all other widgets: their touches and clicks, and the pictures that
// they draw.
#include "engine/ui/Widget.h"

#include "engine/render/ShaderProgram.h"

namespace engine {
namespace {

constexpr const char* greySource = R"(
void main() {
    vec4 c = colour * texture2D(picture, coordinate);
    gl_FragColor = vec4(vec3(dot(c.rgb, vec3(0.299, 0.587, 0.114)) * 0.8), c.a);
}
)";

}  // namespace

Widget::Widget() {
    Node::setAnchorPoint({0.5f, 0.5f});
    setTintsChildren(true);
}

Widget::~Widget() = default;

void Widget::setContentSize(Size size) {
    sizeFixed = true;
    Node::setContentSize(size);
}

void Widget::setNaturalSize(Size size) {
    if (!sizeFixed) Node::setContentSize(size);
}

// --- Touches

void Widget::setTouchEnabled(bool on) {
    touchEnabled = on;
    updateListener();
}

void Widget::setEnabled(bool on) {
    enabled = on;
    updateListener();
    updateLook();
}

void Widget::setSwallowTouches(bool on) {
    swallows = on;
    if (listener) listener->setSwallowTouches(on);
}

// The widget has a listener only while it can be touched. The rest of the time, touches reach the widgets
// below it.
void Widget::updateListener() {
    const bool isWanted = touchEnabled && enabled;
    if (isWanted && !listener) {
        listener = TouchListener::create();
        listener->setSwallowTouches(swallows);
        listener->setSurvivesCleanup(true);  // a widget can be clicked again when it returns to the scene
        listener->onTouchBegan = [this](Touch* touch, Event*) { return touchBegan(touch); };
        listener->onTouchMoved = [this](Touch* touch, Event*) { touchMoved(touch); };
        listener->onTouchEnded = [this](Touch* touch, Event*) { touchEnded(touch, TouchPhase::Ended); };
        listener->onTouchCancelled = [this](Touch* touch, Event*) {
            touchEnded(touch, TouchPhase::Cancelled);
        };
        // `RecentTaps` calls this to recognise the second tap of an accidental double tap.
        listener->isTappedAt = [this](Vec2 position) { return hit(position); };
    }
    const bool isListening = listener && getListeners().contains(listener);
    if (isWanted == isListening) return;
    if (isWanted) {
        addListener(listener);
    } else {
        removeListener(listener);
        releaseFinger();
    }
}

// Stops tracking the finger. This is also necessary if a widget is disabled or removed during a touch,
// because it then receives no further events.
void Widget::releaseFinger() {
    if (!finger) return;
    finger = nullptr;
    showPressed(false);
}

void Widget::onExit() {
    Node::onExit();
    releaseFinger();
}

bool Widget::boxContains(Vec2 screenPoint) const {
    const Affine world = toWorld();
    const bool hasNoArea = world.a * world.d == world.b * world.c;  // for example, if the scale is 0
    if (hasNoArea) return false;
    return Rect({}, getContentSize()).contains(world.inverse() * screenPoint);
}

bool Widget::hit(Vec2 screenPoint) const {
    if (!boxContains(screenPoint)) return false;
    for (Node* ancestor = getParent(); ancestor; ancestor = ancestor->getParent()) {
        auto* widget = dynamic_cast<Widget*>(ancestor);
        if (widget && widget->clipsTouches() && !widget->boxContains(screenPoint)) return false;
    }
    return true;
}

// The widget may move or grow while it is pressed. Therefore, this checks the box that the widget had when
// the touch began.
bool Widget::isInsideInitialBox(Touch* touch) const {
    return Rect({}, initialSize).contains(toInitialBox * touch->getLocation());
}

bool Widget::touchBegan(Touch* touch) {
    if (!hit(touch->getLocation())) return false;
    if (finger) return true;           // a second finger has no effect, but must not reach the widgets below
    const RefPtr<Widget> alive(this);  // the handler may remove the widget
    finger = touch;
    initialSize = getContentSize();
    toInitialBox = toWorld().inverse();
    showPressed(true);
    callTouchHandler(TouchPhase::Began);
    return true;
}

void Widget::touchMoved(Touch* touch) {
    if (finger != touch) return;
    const RefPtr<Widget> alive(this);
    showPressed(isInsideInitialBox(touch));
    callTouchHandler(TouchPhase::Moved);
}

void Widget::touchEnded(Touch* touch, TouchPhase phase) {
    if (finger != touch) return;
    const RefPtr<Widget> alive(this);
    releaseFinger();
    const bool isClick = phase == TouchPhase::Ended && isInsideInitialBox(touch) && isShown();
    // A finger that is lifted outside the widget cancels the click.
    callTouchHandler(isClick ? TouchPhase::Ended : TouchPhase::Cancelled);
    const bool wasRemoved = !isRunning();  // by the handler
    if (isClick && !wasRemoved) clicked(touch);
}

// Handlers are copied before they are called, because they may replace themselves.
void Widget::callTouchHandler(TouchPhase phase) {
    if (TouchHandler handler = touchHandler) handler(this, phase);
}

void Widget::clicked(Touch*) {
    if (Click handler = clickHandler) handler(this);
}

// --- Appearance

void Widget::setBright(bool on) {
    bright = on;
    updateLook();
}

void Widget::updateLook() {
    const bool isGrey = !enabled || !bright;
    // `create` returns the existing program if another widget already uses this source
    greyShader = isGrey ? ShaderProgram::create(greySource) : nullptr;
}

bool Widget::loadFace(RefPtr<NineSlice>& face, const std::string& picture, std::optional<Margins> margins) {
    if (picture.empty()) {
        face = nullptr;
        return false;
    }
    const RefPtr<NineSlice> loaded = face ? face : RefPtr<NineSlice>(NineSlice::create());
    if (!loaded->setPicture(picture)) return false;
    loaded->setMargins(margins.value_or(Margins{}));
    face = loaded;
    return true;
}

// Faces get the widget's size and shader only when they are drawn.
void Widget::drawFace(NineSlice* face, Renderer& renderer, const DrawState& own, Greying greying) const {
    if (!face) return;
    if (face->getContentSize() != getContentSize()) face->setContentSize(getContentSize());
    const bool isGrey = looksDisabled() && greying == Greying::IfDisabled;
    ShaderProgram* program = isGrey ? greyShader.get() : getShader();
    if (face->getShader() != program) face->setShader(program);
    face->draw(renderer, own);
}

void Widget::visitClipped(Renderer& renderer, const DrawState& parentState) {
    if (!isVisible()) return;
    renderer.pushClipBox(boxAround(parentState.transform * toParent(), getContentSize()));
    Node::visit(renderer, parentState);
    renderer.popClipBox();
}

}  // namespace engine
