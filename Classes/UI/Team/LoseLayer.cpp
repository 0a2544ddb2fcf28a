#include "UI/Team/LoseLayer.h"

#include "Numbers.h"
#include "Parse/CGameData.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/scene/Actions.h"
#include "engine/ui/Widget.h"

namespace {

enum HelpButton { DrawCards, UpgradeCards };

}  // namespace

LoseLayer* LoseLayer::create() {
    return make<LoseLayer>();
}

bool LoseLayer::init() {
    if (!Layer::init()) return false;
    static constexpr Look look{.sound = "common_lose.mp3",
                               .playerPanel = "jiangli1_0.csb",
                               .titleKey = "key710",  // "Defeat"
                               .ladderPanel = "PVPjiesuan1.csb",
                               .lastFrame = 240,        // of the player's panel
                               .secondsUntilStars = 3,  // of the ladder
                               .isVictory = false};
    open(look);
    return true;
}

// The base class calls this through `build` when the screen opens. If the player skips the animation, it
// removes everything and calls this again without it.
void LoseLayer::initLoseLayer(bool animate) {
    addBackdrop();
    switch (CGameData::getInstance()->fightType) {
        case FightType::Ladder: addLadderPanel(animate); break;
        case FightType::Arena: {
            Node* panel = addPanel("JJCSBjiesuan.csb", animate);
            setText(panel, "Text_MS", textOf("key512"));  // "A hard fight! Two defeats end a run, and ..."
            for (int i : {1, 2}) {                        // a mark for each defeat
                setShown(panel, format("Image_SSZG%d", i), i <= CGameData::getInstance()->arenaLose);
            }
            break;
        }
        default: {
            Node* panel = addPanel("SBjiesuan.csb", animate);
            setText(panel, "Text_MS", textOf("key508"));  // "Nobody wins them all. Come back with ..."
            bindHelp(panel, animate);
            break;
        }
    }
    addPlayerPanel(animate);
}

// `addLadderPanel` calls this.
void LoseLayer::fillLadderPanel(Node* panel, bool animate) {
    auto* game = CGameData::getInstance();
    setText(panel, "Text_MS", textOf("key511"));  // "You lost this duel. Strengthen your team ..."
    const CurentCityData* city = game->getTargetIndexCurentCityData(game->capitalCity);
    showCityTokens(panel, format(textOf("key509"), city ? city->name : ""));  // "%s tokens"
    bindHelp(panel, animate);
}

// Sets up the buttons. During the opening animation, they can only be clicked when they are visible.
void LoseLayer::bindHelp(Node* panel, bool animate) {
    for (const auto& [name, tag] : {std::pair{"btn_PD", DrawCards}, {"btn_QH", UpgradeCards}}) {
        Widget* button = bindClick(panel, name, {this, &LoseLayer::menuCallback}, tag);
        if (!button || !animate) continue;
        button->setTouchEnabled(false);
        button->runAction(sequence(wait(secondsUntilPanel), callWithNode([](Node* node) {
                                       static_cast<Widget*>(node)->setTouchEnabled(true);
                                   })));
    }
}

void LoseLayer::menuCallback(Ref* sender) {
    auto* button = static_cast<Node*>(sender);
    if (button == chosenButton.get()) return;  // a double tap must not open the screen twice
    if (!mayLeave()) return skipOrLeave();     // skips the animation, like a tap elsewhere
    chosenButton = button;
    if (button->getTag() == UpgradeCards) return leaveTo(Stage::Handbook);
    bringGuide("gacha");
    leaveTo(Stage::CardDraw);
}
