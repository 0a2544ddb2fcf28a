// The panels that the result screens share: the backdrop, the panels for the result and for the ladder, and
// the player's panel with the experience bar.
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "UI/ScreenTools.h"
#include "UI/Team/ResultLayer.h"
#include "engine/base/Format.h"
#include "engine/scene/Actions.h"
#include "engine/ui/Timeline.h"

namespace {

constexpr float secondsUntilSlide = 2.5f;  // until the player's panel moves to the left
constexpr Vec2 panelSlide{-264, 0};
constexpr const char *risingSparks = "interface_settlement01_02", *panelFlash = "interface_settlement01_01",
                     *victoryGlow = "interface_settlement01_03";

}  // namespace

Node* ResultLayer::addBackdrop() {
    backdrop = addLayout(this, "PVEshengli.csb");
    return backdrop;
}

Node* ResultLayer::placeOf(const char* name) const {
    return find(backdrop.get(), name);
}

void ResultLayer::placeAt(const char* place, Node* part) const {
    if (const Node* marker = placeOf(place)) part->setPosition(marker->getPosition());
}

void ResultLayer::fadeInLater(Node* node, float delaySeconds) {
    node->setOpacity(0);
    node->runAction(sequence(wait(delaySeconds), fadeIn(0.2f)));
}

Node* ResultLayer::addResultPanel(const std::string& file, bool animate) {
    Node* panel = addLayout(this, file);
    placeAt("FileNode_4", panel);
    if (animate) fadeInLater(panel, secondsUntilPanel);
    return panel;
}

// Adds the panel with the player's standing on the ladder. Skips the animation if more than a single duel has
// changed the standing, for example a new week.
void ResultLayer::addLadderPanel(bool animate) {
    Node* panel = addResultPanel(look.ladderPanel, animate);
    fillLadderPanel(panel, animate);
    const auto* game = CGameData::getInstance();
    const Standing before{game->ladderGrade, game->ladderLightStar, game->ladderShadeStar};
    const Standing after{game->ladderNewGrade, game->ladderNewLightStar, game->ladderNewShadeStar};
    standingChange = StandingChange::addTo(panel, look.isVictory);
    if (animate && before != after && isOneDuelAway(before, after)) {
        standingChange->play(before, after, look.secondsUntilLadderStars, [this] { onNewStandingShown(); });
    } else {
        standingChange->show(after);
        onNewStandingShown();
    }
}

bool ResultLayer::showCityTokens(Node* panel, const std::string& words) {
    const auto* game = CGameData::getInstance();
    const bool hasTokens = !game->capitalCity.empty() && game->ladderCityJeton > 0;
    for (const char* part : {"Image_DB", "Text_DB", "Text_DB1"}) setShown(panel, part, hasTokens);
    setPicture(panel, "Image_DB", "icon_chengshidaibi1_big.png");
    setText(panel, "Text_DB", words);
    setText(panel, "Text_DB1", format(textOf("key510"), game->ladderCityJeton));  // "x%d"
    return hasTokens;
}

// --- The player's panel

// Adds the panel with the player's portrait and experience. It appears in the middle of the screen and then
// makes room for the panel with the result.
void ResultLayer::addPlayerPanel(bool animate) {
    Node* ground = addLayout(this, "jiangli2.csb");
    placeAt("jiangli2", ground);
    Node* panel = addLayout(this, look.playerPanel);
    placeAt("jiangli1", panel);
    const float firstFrame = animate ? 0 : look.playerPanelFrames;
    playLayout(panel, look.playerPanel, firstFrame, /*loops=*/false);
    const Master* player = CGameData::getInstance()->myMaster;
    setText(panel, "Text_SL", textOf(look.titleKey));
    setPicture(panel, "Image_ZJ", portraitOfPlayer("zhujue_0%d_1_1.png", player->picture));
    panel->addChild(experienceBar);  // `open` has created it
    experienceBar->show();
    if (animate) {
        slidePlayerPanel(panel, ground);
    } else {
        panel->setPosition(panel->getPosition() + panelSlide);
        glowBehindPlayer(panel);
        experienceBar->rise();
    }
}

void ResultLayer::slidePlayerPanel(Node* panel, Node* ground) {
    fadeInLater(ground, secondsUntilSlide);
    panel->runAction(sequence(wait(secondsUntilSlide), moveTo(0.2f, panel->getPosition() + panelSlide),
                              call([this, panel] { glowBehindPlayer(panel); })));
    experienceBar->callAfter(secondsUntilSlide, [this] { experienceBar->rise(); });  // during the slide
    if (!look.isVictory) return;
    playSpine(risingSparks, find(panel, "Node_effIp"), {.isLight = true});
    playSpine(panelFlash, find(panel, "Node_effDown"), {.isLight = true});
}

void ResultLayer::glowBehindPlayer(Node* panel) const {
    if (!look.isVictory) return;
    playSpine(victoryGlow, panel, {.place = Vec2(375, 515), .isLight = true, .loops = true});
}
