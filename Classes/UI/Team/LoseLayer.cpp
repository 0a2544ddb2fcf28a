// The screen after a defeat. `ResultLayer` calls `initLoseLayer` through `build` when the screen opens, and
// again without animation if the player skips it.
#include "UI/Team/LoseLayer.h"

#include "Numbers.h"
#include "Parse/CGameData.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/ui/Widget.h"

LoseLayer* LoseLayer::create() {
    return make<LoseLayer>();
}

bool LoseLayer::init() {
    if (!Layer::init()) return false;
    constexpr Look look{.sound = "common_lose.mp3",
                        .playerPanel = "jiangli1_0.csb",
                        .titleKey = "key710",  // "Defeat"
                        .ladderPanel = "PVPjiesuan1.csb",
                        .playerPanelFrames = 240,
                        .secondsUntilLadderStars = 3,
                        .isVictory = false};
    open(look);
    return true;
}

void LoseLayer::initLoseLayer(bool animate) {
    addBackdrop();
    switch (CGameData::getInstance()->fightType) {
        case FightType::Ladder: addLadderPanel(animate); break;  // calls `fillLadderPanel`
        case FightType::Arena: addArenaPanel(animate); break;
        default: addHelpPanel(animate); break;
    }
    addPlayerPanel(animate);
}

void LoseLayer::fillLadderPanel(Node* panel, bool animate) {
    auto* game = CGameData::getInstance();
    setText(panel, "Text_MS", textOf("key511"));  // "You lost this duel. Strengthen your team ..."
    const CurentCityData* city = game->getTargetIndexCurentCityData(game->capitalCity);
    showCityTokens(panel, format(textOf("key509"), city ? city->name : ""));  // "%s tokens"
    bindHelp(panel, animate);
}

void LoseLayer::addArenaPanel(bool animate) {
    Node* panel = addResultPanel("JJCSBjiesuan.csb", animate);
    setText(panel, "Text_MS", textOf("key512"));  // "A hard fight! Two defeats end a run, and ..."
    const int defeats = CGameData::getInstance()->arenaLose;
    setShown(panel, "Image_SSZG1", defeats >= 1);  // a mark for each defeat
    setShown(panel, "Image_SSZG2", defeats >= 2);
}

void LoseLayer::addHelpPanel(bool animate) {
    Node* panel = addResultPanel("SBjiesuan.csb", animate);
    setText(panel, "Text_MS", textOf("key508"));  // "Nobody wins them all. Come back with ..."
    bindHelp(panel, animate);
}

// --- The buttons that lead to better cards

// Sets up the buttons. During the opening animation, they ignore taps until they are visible.
void LoseLayer::bindHelp(Node* panel, bool animate) {
    constexpr std::pair<const char*, int> buttons[] = {{"btn_PD", Stage::CardDraw},
                                                       {"btn_QH", Stage::Handbook}};
    for (const auto& [name, stage] : buttons) {
        Widget* button = bindClick(panel, name, {this, &LoseLayer::menuCallback}, stage);
        if (!button || !animate) continue;
        button->setTouchEnabled(false);
        button->callAfter(secondsUntilPanel, [button] { button->setTouchEnabled(true); });
    }
}

// The player can still choose the other button, or tap beside the buttons, until the next screen opens. The
// last choice counts.
void LoseLayer::menuCallback(Ref* sender) {
    auto* button = static_cast<Node*>(sender);
    if (button == chosenButton.get()) return;  // a double tap must not open the screen twice
    if (!mayLeave()) {
        skipAnimation();
        return;
    }
    chosenButton = button;
    const int stage = button->getTag();
    if (stage == Stage::CardDraw) enableGuide("gacha");
    leaveTo(stage);
}
