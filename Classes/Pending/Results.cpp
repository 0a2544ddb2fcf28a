// The screens after a battle: the outcome in one line, and a way on.
#include "SceneManager.h"
#include "UI/ScreenTools.h"
#include "UI/Team/LoseLayer.h"
#include "UI/Team/WinLayer.h"
#include "engine/draw/ColorLayer.h"
#include "engine/ui/Text.h"

namespace {

// Builds both screens, so a change here affects victory and defeat alike. Only the type of the
// layer and the words differ.
template <class Result>
Result* result(const char* words) {
    auto* layer = make<Result>();
    layer->addChild(ColorLayer::create({5, 6, 16, 200}));
    auto* outcome = Text::create(words, Label::defaultFont, 72);
    outcome->setPosition(667, 440);
    layer->addChild(outcome);
    auto* way = Text::create("Touch to go on", Label::defaultFont, 28);
    // The name must match the one passed to `bindClick` below, which receives the layer and this
    // name instead of the label itself.
    way->setName("Text_goon");
    way->setPosition(667, 320);
    layer->addChild(way);
    swallowTouches(layer);
    bindClick(layer, "Text_goon", [](Ref*) { SceneManager::getInctanse()->RunScece(Stage::Hub); });
    return layer;
}

}  // namespace

WinLayer* WinLayer::create() {
    return result<WinLayer>("Victory");
}

LoseLayer* LoseLayer::create() {
    return result<LoseLayer>("Defeat");
}
