// Lays out a paragraph that mixes texts in different styles with pictures. First, all elements are divided
// into pieces that fit on one line. They can only be placed after that, because the height of a line depends
// on all its pieces.
#include "engine/ui/RichText.h"

#include <algorithm>
#include <string_view>

#include "engine/base/Utf8.h"
#include "engine/draw/Label.h"
#include "engine/draw/LineBreaks.h"
#include "engine/draw/Sprite.h"

namespace engine {
namespace {

std::string_view withoutTrailingSpaces(std::string_view text) {
    return text.substr(0, text.find_last_not_of(' ') + 1);
}

}  // namespace

// The lines that have been laid out so far. New pieces are added to the last line.
struct RichText::Lines {
    float maxWidth;  // 0: lines are never wrapped
    std::vector<Piece> pieces = {};
    std::vector<float> heights = {0};  // stays 0 for the last line if a line break ends the paragraph
    float x = 0;                       // the end of the last line
    float longest = 0;

    bool isLastLineEmpty() const { return x == 0; }
    bool hasRoomFor(float width) const { return maxWidth <= 0 || width <= maxWidth - x; }
    void add(Node* node) {
        const Size size = node->getContentSize();
        pieces.push_back({node, x, heights.size() - 1});
        x += size.width;
        longest = std::max(longest, x);
        heights.back() = std::max(heights.back(), size.height);
    }
    void startNewLine(float fontSize) {
        const bool hasNoHeight = heights.back() == 0;
        if (hasNoHeight) heights.back() = fontSize * 1.2f;  // about as tall as a line of text
        heights.push_back(0);
        x = 0;
    }
};

RichText* RichText::create(Size size) {
    RichText* text = make<RichText>();
    text->setContentSize(size);
    return text;
}

void RichText::addText(int tag, Color3B color, int opacity, const std::string& text, const std::string& font,
                       float points, int style) {
    elements.push_back({.tag = tag,
                        .color = color,
                        .opacity = opacity,
                        .textOrFile = text,
                        .font = font,
                        .points = points,
                        .style = style});
    hasChanged = true;
}

void RichText::addPicture(int tag, Color3B color, int opacity, const std::string& file) {
    elements.push_back(
        {.tag = tag, .color = color, .opacity = opacity, .textOrFile = file, .isPicture = true});
    hasChanged = true;
}

void RichText::clear() {
    elements.clear();
    hasChanged = true;
}

Size RichText::getTextSize() {
    layOutIfChanged();
    return textSize;
}

void RichText::setContentSize(Size size) {
    Widget::setContentSize(size);
    hasChanged = true;
}

void RichText::onEnter() {
    layOutIfChanged();  // so that the labels and pictures enter the scene together with this node
    Widget::onEnter();
}

void RichText::visit(Renderer& renderer, const DrawState& parentState) {
    layOutIfChanged();
    Widget::visit(renderer, parentState);
}

// --- Dividing the elements into pieces

void RichText::layOutIfChanged() {
    if (!hasChanged) return;
    hasChanged = false;
    removeAllChildren();
    Lines lines{.maxWidth = getContentSize().width};
    for (const Element& element : elements) {
        if (element.isPicture) {
            layOutPicture(lines, element);
        } else {
            layOutText(lines, element);
        }
    }
    placePieces(lines);
}

void RichText::layOutPicture(Lines& lines, const Element& element) {
    Sprite* picture = Sprite::create(element.textOrFile);
    picture->setColor(element.color);
    picture->setOpacity(element.opacity);
    picture->setTag(element.tag);
    const bool fits = lines.hasRoomFor(picture->getContentSize().width);
    if (!fits && !lines.isLastLineEmpty()) lines.startNewLine(0);  // only empty lines need a font size
    lines.add(picture);
}

void RichText::layOutText(Lines& lines, const Element& element) {
    std::string_view rest = element.textOrFile;
    for (size_t end = rest.find('\n'); end != std::string_view::npos; end = rest.find('\n')) {
        layOutParagraph(lines, element, withoutTrailingSpaces(rest.substr(0, end)));
        lines.startNewLine(element.points);
        rest.remove_prefix(end + 1);
    }
    layOutParagraph(lines, element, rest);
}

// Adds a text that contains no line breaks, and wraps it where necessary.
void RichText::layOutParagraph(Lines& lines, const Element& element, std::string_view text) {
    while (!text.empty()) {
        const size_t length = findFittingLength(element, text, lines);
        const bool isWrapped = length < text.size();
        // At the end of the text, spaces are kept, because the next element may continue on this line.
        const std::string_view visible = isWrapped ? withoutTrailingSpaces(text.substr(0, length)) : text;
        if (!visible.empty()) lines.add(createLabel(element, visible));
        text.remove_prefix(length);
        if (isWrapped) lines.startNewLine(element.points);
    }
}

Label* RichText::createLabel(const Element& element, std::string_view text) {
    Label* label = Label::create(std::string(text), element.font, element.points);
    label->setStyle(element.style);
    label->setTextColor(Color4B(element.color));
    label->setOpacity(element.opacity);
    label->setTag(element.tag);
    return label;
}

// Returns the width of the text without the spaces at its end.
float RichText::measure(const Element& element, std::string_view text) {
    return Label::measure(std::string(withoutTrailingSpaces(text)), element.font, element.points).width;
}

// Returns how many bytes of the text fit on the last line. 0 means that the text has to start on a new line.
// On an empty line, the result is never 0, because `layOutParagraph` would otherwise add lines forever.
size_t RichText::findFittingLength(const Element& element, std::string_view text, const Lines& lines) {
    const bool isNeverWrapped = lines.maxWidth <= 0;
    if (isNeverWrapped) return text.size();          // measuring would take time and change nothing
    size_t length = 0, next = unbrokenLength(text);  // the first word, with the spaces after it
    while (lines.hasRoomFor(measure(element, text.substr(0, next)))) {
        length = next;
        if (length == text.size()) return length;
        next += unbrokenLength(text.substr(length));
    }
    const bool isWordTooLong = length == 0 && lines.isLastLineEmpty();
    return isWordTooLong ? splitLongWord(element, text, lines) : length;
}

// Returns how many bytes of a word fit on an empty line, but at least one character.
size_t RichText::splitLongWord(const Element& element, std::string_view text, const Lines& lines) {
    size_t length = characterLength(text);
    while (length < text.size()) {
        const size_t longer = length + characterLength(text.substr(length));
        if (!lines.hasRoomFor(measure(element, text.substr(0, longer)))) break;
        length = longer;
    }
    return length;
}

// --- Placing the pieces

// Texts and pictures on the same line have the same lower edge, whatever their sizes are.
void RichText::placePieces(const Lines& lines) {
    std::vector<float> bottoms;  // of the lines
    float y = getContentSize().height;
    for (float height : lines.heights) {
        y -= height;
        bottoms.push_back(y);
    }
    for (const Piece& piece : lines.pieces) {
        piece.node->setAnchorPoint({});
        piece.node->setPosition({piece.x, bottoms[piece.line]});
        addChild(piece.node);
    }
    textSize = {lines.longest, getContentSize().height - y};
}

}  // namespace engine
