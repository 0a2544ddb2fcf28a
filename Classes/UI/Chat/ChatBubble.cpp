// The speech bubble around a message in the chat. Its size depends on the text.

#include "UI/Chat/ChatBubble.h"

#include <algorithm>
#include <cmath>

#include "UI/Chat/ChatText.h"
#include "engine/draw/Label.h"
#include "engine/draw/NineSlice.h"

namespace {

constexpr Vec2 padding{20, 10};      // on each side of the text
constexpr float widestBubble = 600;  // wider bubbles are drawn smaller, so that they fit into the list
constexpr float normalHeight = 80;

}  // namespace

ChatBubble::ChatBubble(const std::string& message) : lines(ChatText::wrapped(message)) {
    if (lines.ends_with('\n')) lines.pop_back();  // would add an empty line
    const Size text = Label::measure(lines, ChatText::font, ChatText::fontSize);
    size = {std::floor(text.width + 2 * padding.x), std::floor(text.height + 2 * padding.y)};
}

float ChatBubble::extraHeight() const {
    return std::max(size.height - normalHeight, 0.f);
}

Node* ChatBubble::draw(bool isOnRight) const {
    auto* bubble = NineSlice::create(isOnRight ? "panel_liaotian04.png" : "panel_liaotian03.png");
    bubble->setPreferredSize(size);
    bubble->setScale(std::min(widestBubble / size.width, 1.f));
    bubble->setAnchorPoint({isOnRight ? 1.f : 0.f, 1});
    const bool hasOneLine = size.height < normalHeight;
    bubble->setPosition(isOnRight ? -11 : 8, hasOneLine ? -6 : 0);
    auto* text = Label::create(lines, ChatText::font, ChatText::fontSize);
    text->setAnchorPoint({0, 0});
    text->setPosition(padding);
    bubble->addChild(text);
    return bubble;
}
