#include "Pending/PlainScreen.h"

#include "SceneManager.h"
#include "engine/draw/ColorLayer.h"
#include "engine/ui/Text.h"

PlainScreen* PlainScreen::create(int stage, const std::string& name) {
    return make<PlainScreen>(stage, name);
}

bool PlainScreen::init(int stage, const std::string& name) {
    if (!Layer::init()) return false;
    addChild(ColorLayer::create({27, 38, 68, 255}));
    auto* title = Text::create(std::to_string(stage) + "  " + name, Label::defaultFont, 48);
    title->setPosition(667, 420);
    addChild(title);
    auto* way = Text::create("This screen is not built yet. Touch to go to the hub.", Label::defaultFont, 26);
    way->setPosition(667, 330);
    way->setTouchEnabled(true);
    way->onClick([](Ref*) { SceneManager::getInctanse()->RunScece(Stage::Hub); });
    addChild(way);
    return true;
}
