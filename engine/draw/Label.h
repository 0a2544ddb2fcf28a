#pragma once

#include <memory>
#include <string>

#include "engine/render/Renderer.h"
#include "engine/scene/Node.h"

namespace engine {

enum class TextAlign { Left, Center, Right };
enum class TextVAlign { Top, Center, Bottom };

struct TextOutline {
    Color4B color;
    float width = 0;
};

struct TextShadow {
    Color4B color;
    Vec2 offset;
};

// A line or a paragraph of text in a TrueType font.
//
// The content size is always up to date, even before the label is drawn. It does not include outlines and
// shadows. If the font is missing, the default font is used. Characters that the font does not contain come
// from other fonts.
//
// While a label stands still, its letters are drawn for the exact pixels of the screen, so that they are
// sharp. While it is moved or scaled, the existing pictures of the letters are reused, so that the animation
// is smooth.
class Label : public Node {
public:
    static constexpr const char* defaultFont = "msyh.ttf";
    enum Style { Italics = 1, Bold = 2, Underline = 4, StrikeThrough = 8 };  // can be combined

    static Label* create();
    static Label* create(const std::string& text, const std::string& font, float size, Size box = {},
                         TextAlign = TextAlign::Left, TextVAlign = TextVAlign::Top);
    Label();
    ~Label() override;

    const std::string& getString() const;
    void setString(const std::string& text);
    void setFontName(const std::string& font);
    float getFontSize() const;
    void setFontSize(float points);
    // Wraps the text at the width of the box. If the height is 0, the label is as tall as the text. {0, 0}
    // removes the box.
    void setDimensions(Size box);
    Size getDimensions() const;
    void setMaxLineWidth(float width);
    void setAlignment(TextAlign, TextVAlign = TextVAlign::Top);
    void setTextColor(Color4B color);  // multiplied by the node's own colour
    Color4B getTextColor() const;
    void enableOutline(Color4B color, float width);
    void enableShadow(Color4B color, Vec2 offset);
    void setAdditionalKerning(float points);
    void setLineHeight(float points);  // 0: the default height of the font
    void setStyle(int styles);
    int countLines() const;

    void draw(Renderer&, const DrawState&) override;

    // Returns the size that a text has if its lines are never wrapped.
    static Size measure(const std::string& text, const std::string& font, float size);

private:
    void updateLayout();

    struct Content;
    std::unique_ptr<Content> content;
};

}  // namespace engine
