#include "UI/Team/LoseLayer.h"

#include "Numbers.h"
#include "Parse/CGameData.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/scene/Actions.h"
#include "engine/ui/Widget.h"

namespace {

constexpr float secondsUntilButtons = 2.7f;

}  // namespace

LoseLayer* LoseLayer::create() {
    return make<LoseLayer>();
}

bool LoseLayer::init() {
    if (!Layer::init()) return false;
    static constexpr Look look{.sound = "common_lose.mp3",
                               .playerPanel = "jiangli1_0.csb",
                               .titleKey = "key710",
                               .ladderPanel = "PVPjiesuan1.csb",
                               .lastFrame = 240,
                               .secondsUntilStars = 3,
                               .isVictory = false};
    open(look);
    return true;
}

void LoseLayer::initLoseLayer(bool animate) {
    addBackdrop();
    switch (CGameData::getInstance()->fightType) {
        case FightType::Ladder: addLadderPanel(animate); break;
        case FightType::Arena: {
            Node* panel = addPanel("JJCSBjiesuan.csb", animate);
            setText(panel, "Text_MS", textOf("key512"));
            for (int i : {1, 2}) {
                setShown(panel, format("Image_SSZG%d", i), i <= CGameData::getInstance()->arenaLose);
            }
            break;
        }
        default: {
            Node* panel = addPanel("SBjiesuan.csb", animate);
            setText(panel, "Text_MS", textOf("key508"));
            bindHelp(panel, animate);
            break;
        }
    }
    addPlayerPanel(animate);
}

void LoseLayer::fillLadderPanel(Node* panel) {
    auto* game = CGameData::getInstance();
    setText(panel, "Text_MS", textOf("key511"));
    const bool hasTokens = !game->capitalCity.empty() && game->ladderCityJeton > 0;
    for (const char* part : {"Image_DB", "Text_DB", "Text_DB1"}) setShown(panel, part, hasTokens);
    if (hasTokens) {
        const CurentCityData* city = game->getTargetIndexCurentCityData(game->capitalCity);
        setPicture(panel, "Image_DB", "icon_chengshidaibi1_big.png");
        setText(panel, "Text_DB", format(textOf("key509"), city ? city->name : ""));
        setText(panel, "Text_DB1", format(textOf("key510"), game->ladderCityJeton));
    }
    bindHelp(panel, !isEntryOver);
}

// Sets up the buttons. During the opening animation, they can only be clicked when they are visible.
void LoseLayer::bindHelp(Node* panel, bool animate) {
    for (const char* name : {"btn_PD", "btn_QH"}) {
        Widget* button = bindClick(panel, name, {this, &LoseLayer::menuCallback});
        if (!button || !animate) continue;
        button->setTouchEnabled(false);
        button->runAction(sequence(wait(secondsUntilButtons), callWithNode([](Node* node) {
                                       static_cast<Widget*>(node)->setTouchEnabled(true);
                                   })));
    }
}

void LoseLayer::menuCallback(Ref* sender) {
    auto* button = static_cast<Node*>(sender);
    if (button == lastButton.get()) return;
    if (!mayLeave()) return skipOrLeave();
    lastButton = button;
    if (button->getName() != "btn_PD") return leaveTo(Stage::Handbook);
    bringGuide("gacha");
    leaveTo(Stage::CardDraw);
}
