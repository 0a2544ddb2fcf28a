// The screen after a victory. `ResultLayer` calls `initWinLayer` (through `build`) when the screen opens, and
// again without animation if the player skips it. `WinLadder.cpp` fills the ladder's panel.
#include "UI/Team/WinLayer.h"

#include "CoreFight/Guanka/GuankaManager.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "UI/CityConstruction/Challenge/ChallengeFight.h"
#include "UI/Draws/GetNewCardLayer.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Actions.h"

namespace {

constexpr size_t maxRows = 4;  // the layout has no room for more rewards
constexpr float screenWidth = 1334;
constexpr float fadeSeconds = 0.4f, secondsBetweenAwards = 0.2f, flightSeconds = 0.3f;

// Explains why there is no bonus if the player has won a challenge room without meeting its condition.
void showMissedBonus(Node* panel) {
    const auto* game = CGameData::getInstance();
    const bool isMissed = game->fightType == FightType::ChallengeRoom && !game->roomConditions.empty() &&
                          !GuankaManager::getInstance()->getISSatisfy();
    setShown(panel, "missedBonus", isMissed);
    if (isMissed) {
        setText(panel, "missedBonus", format(translated("Bonus missed: %s"), game->roomConditions.front()));
    }
}

}  // namespace

WinLayer* WinLayer::create() {
    return make<WinLayer>();
}

bool WinLayer::init() {
    if (!Layer::init()) return false;
    announceNextRoom();  // for the challenge screen, which opens after this one
    constexpr Look look{.sound = "common_win.mp3",
                        .playerPanel = "jiangli1.csb",
                        .titleKey = "key709",  // "Victory!"
                        .ladderPanel = "PVPjiesuan.csb",
                        .playerPanelFrames = 149,
                        .secondsUntilLadderStars = 2.7f,
                        .isVictory = true};
    open(look);
    NotificationCenter::getInstance()->addObserver(this, &WinLayer::showLevelUp, "cmd_showuserlevelup");
    return true;
}

void WinLayer::initWinLayer(bool animate) {
    addBackdrop();
    switch (CGameData::getInstance()->fightType) {
        // Calls `fillLadderPanel` and, when the badge shows the new standing, `onNewStandingShown`.
        case FightType::Ladder: addLadderPanel(animate); break;
        case FightType::Arena: addArenaPanel(animate); break;
        default: addAwards(animate); break;
    }
    addPlayerPanel(animate);
}

void WinLayer::addArenaPanel(bool animate) {
    Node* panel = addResultPanel("JJCjiesuan.csb", animate);
    setText(panel, "Text_2", textOf("key96"));  // "Wins in this run"
    setText(panel, "Text_CS", std::to_string(CGameData::getInstance()->arenaWin));
}

// --- Rewards
//
// The rewards fly in, then a pop-up shows the new cards. Until the player has closed it, `areAwardsPending`
// keeps this screen open. A tap during the flight builds the screen again, which cancels all waiting actions,
// so the pop-up opens only once.

void WinLayer::addAwards(bool animate) {
    areAwardsPending = true;
    Node* ground = addMovingLayout(this, "jiangli3.csb");
    playSpine("interface_settlement02", ground,
              {.place = Vec2(142, 43), .isLight = true, .loops = true, .anchor = {0, 0}});
    placeAt("jiangli3", ground);
    showMissedBonus(ground);
    if (!animate) return rewardShow(/*animate=*/false);
    fadeInLater(ground, secondsUntilPanel);
    callAfter(secondsUntilPanel + fadeSeconds, [this] { rewardShow(/*animate=*/true); });
}

void WinLayer::rewardShow(bool animate) {
    std::vector<itemMap> cards, others;
    for (const itemMap& item : CGameData::getInstance()->fightRewardItems) {
        (isCard(item.name) ? cards : others).push_back(item);
    }
    if (others.size() > maxRows) others.resize(maxRows);
    float lastDelay = 0;
    for (size_t row = 0; row < others.size(); ++row) {
        Node* award = addAward(others[row], placeOf(format("jiangli0%d", row).c_str()));
        if (!animate) continue;
        lastDelay = secondsBetweenAwards * static_cast<float>(row);
        flyIn(award, lastDelay);
    }
    callAfter(lastDelay + flightSeconds, [this, cards] { showNewCards(cards); });
}

void WinLayer::showNewCards(const std::vector<itemMap>& cards) {
    areAwardsPending = !cards.empty();
    if (areAwardsPending) addChild(GetNewCardLayer::create(cards, GetNewCardLayer::Award));
}

// Called when the player closes the pop-up with the new cards. `ResultLayer` then shows the new level, if
// there is one.
void WinLayer::showLevelUp(Ref*) {
    areAwardsPending = false;
}

Node* WinLayer::addAward(const itemMap& item, Node* place) {
    if (!place) return nullptr;
    auto* game = CGameData::getInstance();
    Node* row = addLayout(this, "jiangli0.csb");
    row->setPosition(place->getPosition());
    const std::string glow = game->getItemEffectNameFromName(item).name;
    if (!glow.empty()) playSpine(glow, row, {.place = Vec2(41, 44), .isLight = true, .loops = true});
    setPicture(row, "Image_JL0", game->getImageFromName(item).name);
    setText(row, "Text_JLX0", game->getNameFromItemMap(item));
    setText(row, "Text_JL0", std::to_string(item.count));
    return row;
}

// Moves a reward from the right edge of the screen to its place.
void WinLayer::flyIn(Node* award, float delaySeconds) {
    if (!award) return;
    const Vec2 home = award->getPosition();
    award->setPosition(Vec2(screenWidth, home.y));
    award->runAction(sequence(wait(delaySeconds), moveTo(flightSeconds, home), callWithNode([](Node* node) {
                                  playSpine("interface_settlement07", node,
                                            {.place = Vec2(345, 52), .isLight = true});
                              })));
}
