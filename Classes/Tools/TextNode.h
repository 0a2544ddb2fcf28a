#pragma once

#include "Prelude.h"
#include "engine/draw/Label.h"

// A text in the game's font, with a dark outline. The node is as large as its text. The functions below
// colour, scale and animate the label inside.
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
    // Sets the outline. If `enable` is false, adds a shadow instead and does not change the outline.
    void setScribble(Color3B color, float width, bool enable);

private:
    static TextNode* wrap(Label* label, enTextNodeType kind);
    RefPtr<Label> label;
};
