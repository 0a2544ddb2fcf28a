#pragma once

#include "Prelude.h"
#include "engine/draw/Label.h"

// A text in the game's font, with a dark outline. The node is as large as its text. Colours, scales and
// actions apply to the label inside.
class TextNode : public Node {
public:
    enum enTextNodeType { Plain = 0, Shadowed = 1, PlainToo = 2 };

    static TextNode* textWithString(const std::string& text, Size box, TextAlign align, float fontSize,
                                    TextVAlign verticalAlign, enTextNodeType kind);
    static TextNode* textWithString(const std::string& text, float fontSize, enTextNodeType kind);

    using Node::setScale;
    void setAnchorPoint(Vec2 part) override { label->setAnchorPoint(part); }
    void setColor(Color3B color) override { label->setTextColor(Color4B(color)); }
    void setOpacity(int opacity) override { label->setOpacity(opacity); }
    void setScale(float x, float y) override;
    Action* runAction(Action* action) { return label->runAction(action); }
    void stopAllActions() { label->stopAllActions(); }

    void setString(const std::string& text);
    const std::string& getString() const { return label->getString(); }
    void setHorizontalAlignment(TextAlign align) { label->setAlignment(align); }
    void setAdditionalKerning(float points) { label->setAdditionalKerning(points); }
    void setLineHeight(float points) { label->setLineHeight(points); }
    void setMaxLineWidth(float width) { label->setMaxLineWidth(width); }
    void setShadow(Color3B color, Vec2 offset) { label->enableShadow(Color4B(color), offset); }
    void setScribble(Color3B color, float width,
                     bool enable);  // sets an outline, or a shadow if `enable` is false

private:
    static TextNode* hold(Label* label, enTextNodeType kind);
    RefPtr<Label> label;
};
