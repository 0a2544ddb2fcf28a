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

// A line or a paragraph in a TrueType face. Its size is right at once, also before it is shown; edges and
// shadows do not count.
//
// An unknown font gives the default face; characters that a face lacks come from the fallback face. At rest
// the letters are drawn for the very pixels of the screen; while a label grows, shrinks or glides, the
// letters that it has are moved.
class Label : public Node {
public:
    static constexpr const char* defaultFont = "msyh.ttf";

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
    // The box wraps the text at its width; height 0: as high as the text needs. {0, 0}: no box.
    void setDimensions(Size box);
    Size getDimensions() const;
    void setMaxLineWidth(float width);
    void setAlignment(TextAlign, TextVAlign = TextVAlign::Top);
    void setTextColor(Color4B color);  // times the node's own colour
    Color4B getTextColor() const;
    void enableOutline(Color4B color, float width);
    void enableShadow(Color4B color, Vec2 offset);
    void setAdditionalKerning(float points);
    void setLineHeight(float points);  // 0: the face's own
    void setStyle(int flags);          // italics 1, bold 2, underline 4, strike-through 8
    int countLines() const;

    void draw(Renderer&, const DrawState&) override;

    // Width and height that a text would take on one line.
    static Size measure(const std::string& text, const std::string& font, float size);

private:
    struct Content;
    std::unique_ptr<Content> content;
};

}  // namespace engine
