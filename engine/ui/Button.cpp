#include "engine/ui/Button.h"

namespace engine {
namespace {

constexpr float pressedZoom = 1.1f;

}  // namespace

Button* Button::create(const std::string& normal, const std::string& pressed, const std::string& disabled) {
    Button* button = make<Button>();
    button->loadTextures(normal, pressed, disabled);
    return button;
}

Button::Button() {
    setTouchEnabled(true);
}

void Button::loadTextures(const std::string& normal, const std::string& pressed,
                          const std::string& disabled) {
    load(Normal, normal);
    load(Pressed, pressed);
    load(Disabled, disabled);
}

void Button::load(Look look, const std::string& picture) {
    if (loadFace(faces[look], picture, margins) && look == Normal && !isSizeFixed()) {
        takeContentSize(faces[look]->getFrame()->getSize());
    }
}

void Button::setMargins(std::optional<Margins> value) {
    margins = value;
    for (NineSlice* face : faces) {
        if (face) face->setMargins(margins.value_or(Margins{}));
    }
}

Label* Button::getTitle() {
    if (!title) {
        title = Label::create("", Label::defaultFont, 24, {}, TextAlign::Center, TextVAlign::Center);
        addChild(title);
    }
    return title;
}

void Button::setTitleText(const std::string& text) {
    if (title || !text.empty()) getTitle()->setString(text);
}

std::string Button::getTitleText() const {
    return title ? title->getString() : "";
}

void Button::setTitleColor(Color3B color) {
    getTitle()->setTextColor(Color4B(color));
}

// Grows about the middle of its box, whatever its anchor is; its own scale stays untouched.
void Button::visit(Renderer& renderer, const DrawState& above) {
    if (title) title->setPosition({getContentSize().width / 2, getContentSize().height / 2});
    DrawState state = above;
    if (down && zooms) {
        Vec2 middle = toParent() * Vec2(getContentSize().width / 2, getContentSize().height / 2);
        Vec2 shift = middle * (1 - pressedZoom);
        state.place = above.place * Affine{pressedZoom, 0, 0, pressedZoom, shift.x, shift.y};
    }
    Widget::visit(renderer, state);
}

void Button::draw(Renderer& renderer, const DrawState& own) {
    bool ownDisabledFace = looksDisabled() && faces[Disabled];
    NineSlice* face = ownDisabledFace          ? faces[Disabled]
                      : down && faces[Pressed] ? faces[Pressed]
                                               : faces[Normal];
    drawFace(face, renderer, own, !ownDisabledFace);
}

}  // namespace engine
