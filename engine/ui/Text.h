#pragma once

#include <string>

#include "engine/draw/BitmapLabel.h"
#include "engine/draw/Label.h"
#include "engine/ui/Widget.h"

namespace engine {

// A widget that shows text in a TrueType font. If you set its content size, the text is wrapped at that
// width. With a height of 0, the widget is as tall as the text.
class Text : public Widget {
public:
    static Text* create(const std::string& text = "", const std::string& font = Label::defaultFont,
                        float size = 24);
    Text();

    void setString(const std::string& text);
    const std::string& getString() const { return label->getString(); }
    void setFontSize(float points);
    float getFontSize() const { return label->getFontSize(); }
    void setFontName(const std::string& font);
    void setTextColor(Color4B color) { label->setTextColor(color); }
    void setTextColor(Color3B color) { label->setTextColor(Color4B(color)); }
    Color4B getTextColor() const { return label->getTextColor(); }
    void enableOutline(Color4B color, float width);
    void enableShadow(Color4B color, Vec2 offset);
    void setTextAreaSize(Size box);  // {0, 0}: the text is not wrapped
    void setTextHorizontalAlignment(TextAlign align);
    void setTextVerticalAlignment(TextVAlign align);
    Label* getLabel() const { return label; }

    void setContentSize(Size size) override { setTextAreaSize(size); }
    void draw(Renderer&, const DrawState&) override;

private:
    void updateSize();
    RefPtr<Label> label;
    TextAlign align = TextAlign::Center;
    TextVAlign valign = TextVAlign::Center;
};

// A widget that shows text in a bitmap font (see `BitmapLabel`).
class BitmapText : public Widget {
public:
    static BitmapText* create(const std::string& text, const std::string& font);
    BitmapText();

    void setString(const std::string& text);
    const std::string& getString() const { return label->getString(); }
    void setFntFile(const std::string& font);
    void draw(Renderer&, const DrawState&) override;

private:
    void updateSize();
    RefPtr<BitmapLabel> label;
};

}  // namespace engine
