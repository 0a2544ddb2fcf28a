#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/ui/Widget.h"

namespace engine {

// Texts and pictures in one flow, wrapped at the widget's width, from its top down.
class RichText : public Widget {
public:
    enum Style { Italics = 1, Bold = 2, Underline = 4, StrikeThrough = 8 };

    static RichText* create(Size size = {});

    void addText(int tag, Color3B color, int opacity, const std::string& text, const std::string& font,
                 float points, int style = 0);
    void addPicture(int tag, Color3B color, int opacity, const std::string& file);
    void clear();
    Size getTextSize();  // what the content takes, known at once

    void setContentSize(Size size) override;
    void onEnter() override;
    void visit(Renderer&, const DrawState&) override;

private:
    struct Element {
        int tag;
        Color3B color;
        int opacity;
        std::string text;  // or the picture's name
        std::string font;
        float points;
        int style;
        bool isPicture;
    };
    // What stands on one line: a run of text of one element, or a picture.
    struct Piece {
        Node* node;
        float x;
        size_t line;
    };
    struct Flow;
    void arrange();
    static size_t fitting(const Element&, std::string_view text, float room, bool lineIsEmpty);
    static void flowLine(Flow&, const Element&, std::string_view text);
    static void flowText(Flow&, const Element&);
    static void flowPicture(Flow&, const Element&);

    std::vector<Element> elements;
    Size textSize;
    bool stale = false;
};

}  // namespace engine
