// Widgets that show a text and take its size, unless the game sets their size.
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

// The label aligns the text itself, in the box that `setTextAreaSize` has set.
void Text::draw(Renderer& renderer, const DrawState& own) {
    label->draw(renderer, own);
}

// --- Texts in a font that consists of pictures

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

// Draws the text in the middle of the widget, because a `BitmapLabel` cannot align itself.
void BitmapText::draw(Renderer& renderer, const DrawState& own) {
    const Size box = getContentSize(), text = label->getContentSize();
    const Affine toCentre{1, 0, 0, 1, (box.width - text.width) / 2, (box.height - text.height) / 2};
    DrawState centred = own;
    centred.transform = own.transform * toCentre;
    label->draw(renderer, centred);
}

}  // namespace engine
