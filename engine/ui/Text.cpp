#include "engine/ui/Text.h"

namespace engine {

Text* Text::create(const std::string& text, const std::string& font, float size) {
    Text* widget = make<Text>();
    widget->label->setFontName(font);
    widget->label->setFontSize(size);
    widget->label->setString(text);
    widget->updateSize();
    return widget;
}

Text::Text() : label(Label::create()) {
    label->setAlignment(align, valign);
}

void Text::updateSize() {
    setNaturalSize(label->getContentSize());
}

void Text::setString(const std::string& text) {
    if (text == label->getString()) return;
    label->setString(text);
    updateSize();
}

void Text::setFontSize(float points) {
    label->setFontSize(points);
    updateSize();
}

void Text::setFontName(const std::string& font) {
    label->setFontName(font);
    updateSize();
}

void Text::enableOutline(Color4B color, float width) {
    label->enableOutline(color, width);
    updateSize();
}

void Text::enableShadow(Color4B color, Vec2 offset) {
    label->enableShadow(color, offset);
    updateSize();
}

void Text::setTextAreaSize(Size box) {
    label->setDimensions(box);
    updateSize();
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
    updateSize();
}

void BitmapText::setFntFile(const std::string& font) {
    label->setFont(font);
    updateSize();
}

void BitmapText::updateSize() {
    setNaturalSize(label->getContentSize());
}

void BitmapText::draw(Renderer& renderer, const DrawState& own) {
    // Unlike a `Label`, a bitmap label has no box in which it could align itself.
    const Size box = getContentSize(), text = label->getContentSize();
    const Affine toCentre{1, 0, 0, 1, (box.width - text.width) / 2, (box.height - text.height) / 2};
    label->draw(renderer, {.transform = own.transform * toCentre, .tint = own.tint});
}

}  // namespace engine
