#include "Pending/PlainScreen.h"

#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "engine/draw/ColorLayer.h"
#include "engine/ui/Text.h"

PlainScreen* PlainScreen::create(int stage, const std::string& name) {
    return make<PlainScreen>(stage, name);
}

bool PlainScreen::init(int stage, const std::string& name) {
    if (!Layer::init()) return false;
    addChild(ColorLayer::create({27, 38, 68, 255}));
    const bool isHub = stage == Stage::Hub;
    // The hub comes after the test battle: it tells how that went and leads into the next one.
    const bool isAfterBattle = isHub && SceneManager::getInctanse()->m_lastStage == Stage::TestBattle;
    const bool isWon = CGameData::getInstance()->isFightWin;
    addText(
        isAfterBattle ? (isWon ? "You have won!" : "You have lost.") : std::to_string(stage) + "  " + name,
        48, 420);
    auto* way = addText(
        isHub ? "Touch here for a battle" : "This screen is not built yet. Touch here to go to the hub.", 28,
        330);
    way->setName("Text_goon");
    way->setTouchEnabled(true);
    way->onClick([next = isHub ? Stage::TestBattle : Stage::Hub](Ref*) {
        SceneManager::getInctanse()->RunScece(next);
    });
    return true;
}

Text* PlainScreen::addText(const std::string& words, float size, float y) {
    auto* text = Text::create(words, Label::defaultFont, size);
    text->setPosition(667, y);
    addChild(text);
    return text;
}
