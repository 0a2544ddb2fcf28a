#include "engine/ui/RichText.h"

#include <algorithm>
#include <string_view>

#include "engine/base/Utf8.h"
#include "engine/draw/Label.h"
#include "engine/draw/LineBreaks.h"
#include "engine/draw/Sprite.h"

namespace engine {
namespace {

std::string_view withoutBlanksBehind(std::string_view text) {
    return text.substr(0, text.find_last_not_of(' ') + 1);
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
                       float points, int style) {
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

// How much of a line's text goes into the room that is left: whole words, or, of a word that is longer than
// an empty line, as many characters as fit, one at least.
size_t RichText::fitting(const Element& element, std::string_view text, float room, bool lineIsEmpty) {
    auto fits = [&](size_t end) {
        const std::string seen(withoutBlanksBehind(text.substr(0, end)));
        return Label::measure(seen, element.font, element.points).width <= room;
    };
    size_t end = 0;
    for (size_t next = unbrokenLength(text); fits(next);) {
        end = next;
        if (end == text.size()) return end;
        next += unbrokenLength(text.substr(end));
    }
    if (end > 0 || !lineIsEmpty) return end;
    do {
        end += characterLength(text.substr(end));
    } while (end < text.size() && fits(end + characterLength(text.substr(end))));
    return end;
}

void RichText::flowLine(Flow& flow, const Element& element, std::string_view text) {
    while (!text.empty()) {
        const size_t end =
            flow.width > 0 ? fitting(element, text, flow.width - flow.x, flow.x == 0) : text.size();
        const std::string_view run = end < text.size() ? withoutBlanksBehind(text.substr(0, end)) : text;
        if (!run.empty()) {
            Label* label = Label::create(std::string(run), element.font, element.points);
            label->setStyle(element.style);
            label->setTextColor(Color4B(element.color));
            label->setOpacity(element.opacity);
            label->setTag(element.tag);
            flow.add(label);
        }
        text.remove_prefix(end);
        if (!text.empty()) flow.newLine(element.points);
    }
}

void RichText::flowText(Flow& flow, const Element& element) {
    std::string_view rest = element.text;
    for (size_t end = rest.find('\n'); end != std::string_view::npos; end = rest.find('\n')) {
        flowLine(flow, element, withoutBlanksBehind(rest.substr(0, end)));
        flow.newLine(element.points * 1.2f);
        rest.remove_prefix(end + 1);
    }
    flowLine(flow, element, rest);
}

void RichText::flowPicture(Flow& flow, const Element& element) {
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
