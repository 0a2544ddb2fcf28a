#include "engine/ui/Widget.h"

#include "engine/render/ShaderProgram.h"

namespace engine {
namespace {

constexpr const char* greyLook = R"(
void main() {
    vec4 c = colour * texture2D(picture, coordinate);
    gl_FragColor = vec4(vec3(dot(c.rgb, vec3(0.299, 0.587, 0.114)) * 0.8), c.a);
}
)";
}  // namespace

Widget::Widget() {
    Node::setAnchorPoint({0.5f, 0.5f});
    handDownTint(true);
}

Widget::~Widget() = default;

void Widget::setContentSize(Size size) {
    sizeFixed = true;
    takeContentSize(size);
}

void Widget::takeContentSize(Size size) {
    Node::setContentSize(size);
}

// --- Touches

void Widget::setTouchEnabled(bool on) {
    touchEnabled = on;
    listen();
}

void Widget::setEnabled(bool on) {
    enabled = on;
    listen();
    updateLook();
}

void Widget::setSwallowTouches(bool on) {
    swallows = on;
    if (listener) listener->setSwallowTouches(on);
}

// The listener hangs on the widget only while it takes touches: all others fall to what lies below.
void Widget::listen() {
    bool wanted = touchEnabled && enabled;
    if (wanted && !listener) {
        listener = TouchListener::create();
        listener->setSwallowTouches(swallows);
        listener->setLasting(true);
        listener->onTouchBegan = [this](Touch* touch, Event*) { return began(touch); };
        listener->isTappedAt = [this](Vec2 place) { return hit(place); };
        listener->onTouchMoved = [this](Touch* touch, Event*) { moved(touch); };
        listener->onTouchEnded = [this](Touch* touch, Event*) { ended(touch, TouchPhase::Ended); };
        listener->onTouchCancelled = [this](Touch* touch, Event*) { ended(touch, TouchPhase::Cancelled); };
    }
    bool listening = listener && getListeners().contains(listener);
    if (wanted == listening) return;
    if (wanted) {
        addListener(listener);
    } else {
        removeListener(listener);
        letGo();
    }
}

void Widget::letGo() {
    if (!finger) return;
    finger = nullptr;
    pressed(false);
}

void Widget::onExit() {
    Node::onExit();
    letGo();
}

bool Widget::boxContains(Vec2 screenPoint) const {
    Affine place = toWorld();
    if (place.a * place.d == place.b * place.c) return false;  // turned on edge
    return Rect({}, getContentSize()).contains(place.inverse() * screenPoint);
}

bool Widget::hit(Vec2 screenPoint) const {
    if (!boxContains(screenPoint)) return false;
    for (Node* above = getParent(); above; above = above->getParent()) {
        auto* widget = dynamic_cast<Widget*>(above);
        if (widget && widget->clipsTouches() && !widget->boxContains(screenPoint)) return false;
    }
    return true;
}

bool Widget::isOnBoxAtStart(Touch* touch) const {
    return Rect({}, boxAtStart).contains(toBoxAtStart * touch->getLocation());
}

bool Widget::began(Touch* touch) {
    if (!hit(touch->getLocation())) return false;
    if (finger) return true;
    RefPtr<Widget> alive(this);
    finger = touch;
    boxAtStart = getContentSize();
    toBoxAtStart = toWorld().inverse();
    pressed(true);
    tell(TouchPhase::Began);
    return true;
}

void Widget::moved(Touch* touch) {
    if (finger != touch) return;
    RefPtr<Widget> alive(this);
    pressed(isOnBoxAtStart(touch));
    tell(TouchPhase::Moved);
}

void Widget::ended(Touch* touch, TouchPhase phase) {
    if (finger != touch) return;
    RefPtr<Widget> alive(this);
    letGo();
    bool isClick = phase == TouchPhase::Ended && isOnBoxAtStart(touch) && isShown();
    tell(isClick ? TouchPhase::Ended : TouchPhase::Cancelled);
    if (isClick && isRunning()) clicked(touch);
}

// Handlers are called through a copy, as they may replace themselves.
void Widget::tell(TouchPhase phase) {
    if (TouchHandler handler = touched) handler(this, phase);
}

void Widget::clicked(Touch*) {
    if (Click handler = click) handler(this);
}

// --- The look

void Widget::setBright(bool on) {
    bright = on;
    updateLook();
}

void Widget::updateLook() {
    grey = enabled && bright ? nullptr : ShaderProgram::create(greyLook);
}

bool Widget::loadFace(RefPtr<NineSlice>& face, const std::string& picture, std::optional<Margins> margins) {
    if (picture.empty()) {
        face = nullptr;
        return false;
    }
    RefPtr<NineSlice> fresh = face ? face : RefPtr<NineSlice>(NineSlice::create());
    if (!fresh->setPicture(picture)) return false;
    fresh->setMargins(margins.value_or(Margins{}));
    face = fresh;
    return true;
}

void Widget::drawFace(NineSlice* face, Renderer& renderer, const DrawState& own, bool greyed) const {
    if (!face) return;
    if (face->getContentSize() != getContentSize()) face->setContentSize(getContentSize());
    ShaderProgram* program = greyed && grey ? grey.get() : getShader();
    if (face->getShader() != program) face->setShader(program);
    face->draw(renderer, own);
}

void Widget::visitClipped(Renderer& renderer, const DrawState& above) {
    if (!isVisible()) return;
    renderer.pushBox(boxAround(above.place * toParent(), getContentSize()));
    Node::visit(renderer, above);
    renderer.popBox();
}

}  // namespace engine
