#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/draw/Label.h"
#include "engine/ui/Widget.h"

namespace engine {

// A paragraph that can mix text in different styles with pictures. Lines are as wide as the widget, and the
// first one is at its top.
class RichText : public Widget {
public:
    using enum Label::Style;

    static RichText* create(Size size = {});

    void addText(int tag, Color3B color, int opacity, const std::string& text, const std::string& font,
                 float points, int style = 0);
    void addPicture(int tag, Color3B color, int opacity, const std::string& file);
    void clear();
    Size getTextSize();  // the size of the laid-out texts and pictures

    void setContentSize(Size size) override;
    void onEnter() override;
    void visit(Renderer&, const DrawState&) override;

private:
    struct Element {
        int tag;
        Color3B color;
        int opacity;
        std::string textOrFile;  // the text, or the name of the picture's file
        // --- Only for texts
        std::string font{};
        float points = 0;
        int style = 0;
        bool isPicture = false;
    };
    // Either a label with one line of text, or a picture.
    struct Piece {
        Node* node;
        float x;
        size_t line;
    };
    struct Lines;
    void layOutIfChanged();
    static float measure(const Element&, std::string_view text);
    static size_t findFittingLength(const Element&, std::string_view text, const Lines&);
    static size_t splitLongWord(const Element&, std::string_view text, const Lines&);
    static Label* createLabel(const Element&, std::string_view text);
    static void layOutParagraph(Lines&, const Element&, std::string_view text);
    static void layOutText(Lines&, const Element&);
    static void layOutPicture(Lines&, const Element&);
    void placePieces(const Lines&);

    std::vector<Element> elements;
    Size textSize;
    bool hasChanged = false;
};

}  // namespace engine
