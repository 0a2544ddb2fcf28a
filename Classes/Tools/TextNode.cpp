// A text label with an outline and an optional shadow, inside a node of the same size.
#include "Tools/TextNode.h"

namespace {

constexpr const char* fontName = "黑体";
constexpr Color3B black{0, 0, 0};
constexpr float outlineWidth = 2;
constexpr Vec2 shadowOffset{2, -2};

}  // namespace

// Breaks the text into lines that fit into the box.
TextNode* TextNode::textWithString(const std::string& text, Size box, TextAlign align, float fontSize,
                                   TextVAlign verticalAlign, enTextNodeType kind) {
    return wrap(Label::create(text, fontName, fontSize, box, align, verticalAlign), kind);
}

TextNode* TextNode::textWithString(const std::string& text, float fontSize, enTextNodeType kind) {
    return wrap(Label::create(text, fontName, fontSize), kind);
}

TextNode* TextNode::wrap(Label* label, enTextNodeType kind) {
    auto* node = make<TextNode>();
    node->label = label;
    node->addChild(label);
    node->setContentSize(label->getContentSize());
    label->enableOutline(Color4B(black), outlineWidth);
    if (kind == Shadowed) node->setShadow(black, shadowOffset);
    return node;
}

// Scales both the label and this node, so the text is scaled twice. Apps that use the game as a library
// expect this.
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
