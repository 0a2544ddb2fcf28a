#include "engine/ui/RichText.h"

#include <algorithm>
#include <string_view>

#include "engine/base/Utf8.h"
#include "engine/draw/Label.h"
#include "engine/draw/Sprite.h"

namespace engine {
namespace {

// The next part of a text that stays together: a word with the blanks behind it, or one character of a
// script that breaks anywhere.
std::string_view nextUnit(std::string_view text) {
    auto lengthAt = [&](size_t i) { return characterLength(text.substr(i)); };
    auto breaksAnywhere = [&](size_t i) { return lengthAt(i) >= 3; };
    if (breaksAnywhere(0)) return text.substr(0, lengthAt(0));
    size_t end = 0;
    while (end < text.size() && text[end] != ' ' && !breaksAnywhere(end)) end += lengthAt(end);
    while (end < text.size() && text[end] == ' ') ++end;
    return text.substr(0, end);
}

}  // namespace

// The lines while they fill.
struct RichText::Flow {
    float width;  // where lines break; 0: never
    std::vector<Piece> pieces;
    std::vector<float> heights = {0};
    float x = 0, widest = 0;

    bool fits(float more) const { return width <= 0 || x == 0 || x + more <= width; }
    void add(Node* node) {
        Size size = node->getContentSize();
        pieces.push_back({node, x, heights.size() - 1});
        x += size.width;
        widest = std::max(widest, x);
        heights.back() = std::max(heights.back(), size.height);
    }
    void newLine(float height) {
        if (heights.back() == 0) heights.back() = height;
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
                       float points, int style, const std::string&) {
    elements.push_back({tag, color, opacity, text, font, points, style, false});
    stale = true;
}

void RichText::addPicture(int tag, Color3B color, int opacity, const std::string& file) {
    elements.push_back({tag, color, opacity, file, "", 0, 0, true});
    stale = true;
}

void RichText::clear() {
    elements.clear();
    stale = true;
}

Size RichText::getTextSize() {
    arrange();
    return textSize;
}

void RichText::setContentSize(Size size) {
    Widget::setContentSize(size);
    stale = true;
}

void RichText::onEnter() {
    arrange();
    Widget::onEnter();
}

void RichText::visit(Renderer& renderer, const DrawState& above) {
    arrange();
    Widget::visit(renderer, above);
}

void RichText::flowText(Flow& flow, const Element& element) const {
    auto put = [&](std::string_view run, bool lineEnds) {
        if (lineEnds) run = run.substr(0, run.find_last_not_of(' ') + 1);
        if (run.empty()) return;
        Label* label = Label::create(std::string(run), element.font, element.points);
        label->setStyle(element.style);
        label->setTextColor(Color4B(element.color));
        label->setOpacity(element.opacity);
        label->setTag(element.tag);
        flow.add(label);
    };
    auto widthOf = [&](std::string_view run) {
        return Label::measure(std::string(run), element.font, element.points).width;
    };
    // How much of a word goes into what is left of a line: a character at least.
    auto fitting = [&](std::string_view word, float room) {
        constexpr size_t usual = 40;
        if (word.size() < usual && widthOf(word) <= room) return word.size();
        size_t end = characterLength(word);
        while (end < word.size()) {
            size_t next = end + characterLength(word.substr(end));
            if (widthOf(word.substr(0, next)) > room) break;
            end = next;
        }
        return end;
    };
    std::string_view rest = element.text;
    while (true) {
        size_t lineEnd = rest.find('\n');
        std::string_view line = rest.substr(0, lineEnd);
        size_t taken = 0;  // what of the line goes into the present run
        while (flow.width > 0 && taken < line.size()) {
            std::string_view unit = nextUnit(line.substr(taken));
            bool tooLong = fitting(unit, flow.width) < unit.size();
            if (tooLong && taken == 0) {
                unit = unit.substr(0, fitting(unit, flow.width - flow.x));
                tooLong = false;
            }
            std::string_view run = line.substr(0, taken + unit.size());
            std::string_view bare = run.substr(0, run.find_last_not_of(' ') + 1);
            if (!tooLong && flow.fits(widthOf(bare)) && (taken == 0 || widthOf(bare) <= flow.width)) {
                taken += unit.size();
                continue;
            }
            put(line.substr(0, taken), true);
            flow.newLine(element.points);
            line.remove_prefix(taken);
            taken = 0;
        }
        put(line, lineEnd != std::string_view::npos);
        if (lineEnd == std::string_view::npos) return;
        flow.newLine(element.points * 1.2f);
        rest.remove_prefix(lineEnd + 1);
    }
}

void RichText::flowPicture(Flow& flow, const Element& element) const {
    Sprite* picture = Sprite::create(element.text);
    picture->setColor(element.color);
    picture->setOpacity(element.opacity);
    picture->setTag(element.tag);
    if (!flow.fits(picture->getContentSize().width)) flow.newLine(0);
    flow.add(picture);
}

void RichText::arrange() {
    if (!stale) return;
    stale = false;
    removeAllChildren();
    Flow flow{getContentSize().width, {}};
    for (const Element& element : elements) {
        if (element.isPicture) {
            flowPicture(flow, element);
        } else {
            flowText(flow, element);
        }
    }
    std::vector<float> bottoms;
    float y = getContentSize().height;
    for (float height : flow.heights) bottoms.push_back(y -= height);
    for (const Piece& piece : flow.pieces) {
        piece.node->setAnchorPoint({});
        piece.node->setPosition({piece.x, bottoms[piece.line]});
        addChild(piece.node);
    }
    textSize = {flow.widest, getContentSize().height - y};
}

}  // namespace engine
