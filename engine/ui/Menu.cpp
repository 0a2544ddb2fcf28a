// Menus and their items. An item shows a text or a picture, and can have another picture for the pressed
// state.
#include "engine/ui/Menu.h"

#include "engine/draw/Label.h"

namespace engine {

MenuItem::MenuItem() {
    setTouchEnabled(true);
}

// Adds a text or a picture in the lower left corner of the item.
void MenuItem::addLook(Node* look) {
    const Size size = look->getContentSize();
    look->setPosition({size.width / 2, size.height / 2});  // the anchor is in the middle
    addChild(look);
}

MenuItem* MenuItem::createText(const std::string& text, float points, const Callback& handler) {
    MenuItem* item = make<MenuItem>();
    item->normal = Label::create(text, Label::defaultFont, points);
    item->setContentSize(item->normal->getContentSize());
    item->addLook(item->normal);
    item->onClick(handler);
    return item;
}

MenuItem* MenuItem::createSprites(Sprite* normal, Sprite* selected, const Callback& handler) {
    MenuItem* item = make<MenuItem>();
    if (normal) {
        item->normal = normal;
        item->setContentSize(normal->getContentSize());
        item->addLook(normal);
    }
    if (selected) {
        item->selected = selected;
        item->addLook(selected);
        selected->setVisible(false);
    }
    item->onClick(handler);
    return item;
}

void MenuItem::showPressed(bool on) {
    constexpr float pressedScale = 1.1f;
    if (selected) {
        selected->setVisible(on);
        if (normal) normal->setVisible(!on);
    } else if (normal) {
        normal->setScale(on ? pressedScale : 1);
    }
}

void Menu::add(MenuItem* item, Vec2 place, int tag) {
    item->setPosition(place);
    addChild(item, 0, tag);
}

}  // namespace engine
