#include "engine/ui/Menu.h"

#include "engine/draw/Label.h"

namespace engine {

MenuItem::MenuItem() {
    setTouchEnabled(true);
}

void MenuItem::show(Node* look) {
    Size size = look->getContentSize();
    look->setPosition({size.width / 2, size.height / 2});
    addChild(look);
}

MenuItem* MenuItem::createText(const std::string& text, float points, const Callback& handler) {
    MenuItem* item = make<MenuItem>();
    item->normal = Label::create(text, Label::defaultFont, points);
    item->setContentSize(item->normal->getContentSize());
    item->show(item->normal);
    item->onClick(handler);
    return item;
}

MenuItem* MenuItem::createSprites(Sprite* normal, Sprite* selected, const Callback& handler) {
    MenuItem* item = make<MenuItem>();
    if (normal) {
        item->normal = normal;
        item->setContentSize(normal->getContentSize());
        item->show(normal);
    }
    if (selected) {
        item->selected = selected;
        item->show(selected);
        selected->setVisible(false);
    }
    item->onClick(handler);
    return item;
}

void MenuItem::showPressed(bool on) {
    if (!selected) {
        if (normal) normal->setScale(on ? 1.1f : 1);
        return;
    }
    selected->setVisible(on);
    if (normal) normal->setVisible(!on);
}

void Menu::add(MenuItem* item, Vec2 place, int tag) {
    item->setPosition(place);
    addChild(item, 0, tag);
}

}  // namespace engine
