#pragma once

#include <string>

#include "engine/draw/Sprite.h"
#include "engine/ui/Widget.h"

namespace engine {

// A line of text or a picture that can be clicked, for menus that only developers see.
class MenuItem : public Widget {
public:
    static MenuItem* createText(const std::string& text, float points, const Callback& handler);
    static MenuItem* createSprites(Sprite* normal, Sprite* selected, const Callback& handler);
    MenuItem();

protected:
    void showPressed(bool on) override;

private:
    void addLook(Node* look);
    WeakPtr<Node> normal, selected;
};

class Menu : public Node {
public:
    static Menu* create() { return make<Menu>(); }
    void add(MenuItem* item, Vec2 place, int tag = -1);
};

}  // namespace engine
