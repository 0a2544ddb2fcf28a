// A button with up to three pictures and a title. It grows while it is pressed.
#include "engine/ui/Button.h"

namespace engine {
namespace {

constexpr float pressedScale = 1.1f;

// The shift cancels the movement that scaling from the origin gives `fixedPoint`. With the point
// (100, 50) and the scale 1.1, the shift is (-10, -5), and 100 * 1.1 - 10 is 100 again.
Affine scalingAround(Vec2 fixedPoint, float scale) {
    const Vec2 shift = fixedPoint * (1 - scale);
    return {scale, 0, 0, scale, shift.x, shift.y};
}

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

// Passes on the current `margins`, so pictures loaded after `setMargins` get them too. Only the
// normal picture sets the natural size.
void Button::load(Look look, const std::string& picture) {
    const bool isLoaded = loadFace(faces[look], picture, margins);
    if (isLoaded && look == Normal) setNaturalSize(faces[look]->getFrame()->getSize());
}

void Button::setMargins(std::optional<Margins> value) {
    margins = value;
    constexpr Margins stretchWholePicture{};
    for (NineSlice* face : faces) {
        if (face) face->setMargins(margins.value_or(stretchWholePicture));
    }
}

// `title` is weak, so it becomes null when the label is destroyed. The next call then creates a
// new, empty label with the default font.
Label* Button::getTitle() {
    if (!title) {
        constexpr float fontSize = 24;
        title = Label::create("", Label::defaultFont, fontSize, {}, TextAlign::Center, TextVAlign::Center);
        addChild(title);
    }
    return title;
}

void Button::setTitleText(const std::string& text) {
    // Empty text clears an existing title, but does not create a label.
    if (title || !text.empty()) getTitle()->setString(text);
}

std::string Button::getTitleText() const {
    return title ? title->getString() : "";
}

void Button::setTitleColor(Color3B color) {
    getTitle()->setTextColor(Color4B(color));
}

void Button::visit(Renderer& renderer, const DrawState& parentState) {
    const Vec2 centre(getContentSize().width / 2, getContentSize().height / 2);
    if (title) title->setPosition(centre);
    DrawState state = parentState;
    // `toParent()` brings the centre into the coordinates of the parent, because the scaling is
    // applied between the parent's transform and the button's own.
    if (isPressed && growsWhenPressed) {
        // The button grows from its centre, not from its anchor.
        state.transform = parentState.transform * scalingAround(toParent() * centre, pressedScale);
    }
    Widget::visit(renderer, state);
}

void Button::draw(Renderer& renderer, const DrawState& own) {
    // Without a disabled picture, a disabled button is drawn by the last line, which leaves the
    // greying to the default of `drawFace`.
    const bool usesDisabledPicture = looksDisabled() && faces[Disabled];
    if (usesDisabledPicture) return drawFace(faces[Disabled], renderer, own, Greying::Off);
    drawFace(isPressed && faces[Pressed] ? faces[Pressed] : faces[Normal], renderer, own);
}

}  // namespace engine
