#include "engine/ui/Text.h"

namespace engine {

Text* Text::create(const std::string& text, const std::string& font, float size) {
    Text* widget = make<Text>();
    widget->label->setFontName(font);
    widget->label->setFontSize(size);
    widget->setString(text);
    return widget;
}

Text::Text() : label(Label::create()) {
    label->setAlignment(align, valign);
}

void Text::setString(const std::string& text) {
    if (text == label->getString()) return;
    label->setString(text);
    refit();
}

void Text::setFontSize(float points) {
    label->setFontSize(points);
    refit();
}

void Text::setFontName(const std::string& font) {
    label->setFontName(font);
    refit();
}

void Text::enableOutline(Color4B color, float width) {
    label->enableOutline(color, width);
    refit();
}

void Text::enableShadow(Color4B color, Vec2 offset) {
    label->enableShadow(color, offset);
    refit();
}

void Text::setTextAreaSize(Size box) {
    label->setDimensions(box);
    refit();
}

void Text::setTextHorizontalAlignment(TextAlign value) {
    align = value;
    label->setAlignment(align, valign);
}

void Text::setTextVerticalAlignment(TextVAlign value) {
    valign = value;
    label->setAlignment(align, valign);
}

void Text::draw(Renderer& renderer, const DrawState& own) {
    label->draw(renderer, own);
}

BitmapText* BitmapText::create(const std::string& text, const std::string& font) {
    BitmapText* widget = make<BitmapText>();
    widget->setFntFile(font);
    widget->setString(text);
    return widget;
}

BitmapText::BitmapText() : label(make<BitmapLabel>()) {}

void BitmapText::setString(const std::string& text) {
    label->setString(text);
    refit();
}

void BitmapText::setFntFile(const std::string& font) {
    label->setFont(font);
    refit();
}

void BitmapText::refit() {
    if (!isSizeFixed()) takeContentSize(label->getContentSize());
}

// In the middle of a fixed box.
void BitmapText::draw(Renderer& renderer, const DrawState& own) {
    Size box = getContentSize(), text = label->getContentSize();
    DrawState state = own;
    state.place =
        own.place * Affine{1, 0, 0, 1, (box.width - text.width) / 2, (box.height - text.height) / 2};
    label->draw(renderer, state);
}

}  // namespace engine
