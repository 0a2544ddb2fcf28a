#include "Tools/TextNode.h"

namespace {

constexpr const char* gszTtfFilename = "黑体";
constexpr Color3B black{0, 0, 0};
constexpr float outlineWidth = 2;
constexpr Vec2 shadowOffset{2, -2};

}  // namespace

TextNode* TextNode::textWithString(const std::string& text, Size box, TextAlign align, float fontSize,
                                   TextVAlign verticalAlign, enTextNodeType kind) {
    return hold(Label::create(text, gszTtfFilename, fontSize, box, align, verticalAlign), kind);
}

TextNode* TextNode::textWithString(const std::string& text, float fontSize, enTextNodeType kind) {
    return hold(Label::create(text, gszTtfFilename, fontSize), kind);
}

TextNode* TextNode::hold(Label* label, enTextNodeType kind) {
    auto* node = make<TextNode>();
    node->label = label;
    node->addChild(label);
    node->setContentSize(label->getContentSize());
    label->enableOutline(Color4B(black), outlineWidth);
    if (kind == Shadowed) node->setShadow(black, shadowOffset);
    return node;
}

void TextNode::setScale(float x, float y) {
    label->setScale(x, y);
    Node::setScale(x, y);
}

void TextNode::setString(const std::string& text) {
    label->setString(text);
    setContentSize(label->getContentSize());
}

void TextNode::setScribble(Color3B color, float width, bool enable) {
    if (enable) {
        label->enableOutline(Color4B(color), width);
    } else {
        setShadow(black, shadowOffset);
    }
}
