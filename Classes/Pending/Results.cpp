#include "Pending/Results.h"

#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "UI/ScreenTools.h"
#include "engine/draw/ColorLayer.h"
#include "engine/ui/Text.h"

bool PlainResult::init(bool won) {
    if (!Layer::init()) return false;
    addChild(ColorLayer::create({5, 6, 16, 200}));
    auto* outcome = Text::create(won ? "Victory" : "Defeat", Label::defaultFont, 72);
    outcome->setPosition(667, 440);
    addChild(outcome);
    auto* way = Text::create("Touch to go on", Label::defaultFont, 28);
    way->setName("Text_goon");
    way->setPosition(667, 320);
    addChild(way);
    swallowTouches(this);
    bindClick(this, "Text_goon", {this, &PlainResult::goOn});
    return true;
}

void PlainResult::goOn(Ref*) {
    SceneManager::getInctanse()->RunScece(Stage::Hub);
}

WinLayer* WinLayer::create() {
    return make<WinLayer>(true);
}
LoseLayer* LoseLayer::create() {
    return make<LoseLayer>(false);
}
