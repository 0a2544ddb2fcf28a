/*
 * Creates a menu item from two sprites and lays the caption over them as a child. The setters only
 * store values, so they must run before `build`.
 */
#include "Tools/CMenuItemHelper.h"

#include "Tools/TextNode.h"
#include "engine/draw/Sprite.h"
#include "engine/ui/Menu.h"

void CMenuItemHelper::setImage(const std::string& normal, const std::string& selected) {
    normalPicture = normal;
    selectedPicture = selected;
}

MenuItem* CMenuItemHelper::build() const {
    auto* item =
        MenuItem::createSprites(Sprite::create(normalPicture), Sprite::create(selectedPicture), target);
    if (caption.empty()) return item;
    auto* text = TextNode::textWithString(caption, static_cast<float>(fontSize), TextNode::Plain);
    Size size = item->getContentSize();
    // The caption sits 2 units above the middle: on an item of 100 x 40, its centre is at (50,
    // 22).
    text->setPosition(size.width / 2, size.height / 2 + 2);
    text->setAnchorPoint({0.5f, 0.5f});
    text->setColor(captionColor);
    text->setScribble(outlineColor, static_cast<float>(outlineWidth), true);
    if (shade) text->setShadow({0, 0, 0}, {2, -2});
    item->addChild(text);
    return item;
}
