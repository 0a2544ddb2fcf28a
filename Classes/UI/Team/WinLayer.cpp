// The screen after a victory. `ResultLayer` calls `initWinLayer` through `build` when the screen opens, and
// again without animation if the player skips it.
#include "UI/Team/WinLayer.h"

#include "CoreFight/Guanka/GuankaManager.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "UI/Chests/ChestBoxShow.h"
#include "UI/Chests/ChestRules.h"
#include "UI/CityConstruction/Challenge/ChallengeFight.h"
#include "UI/Draws/GetNewCardLayer.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Actions.h"

namespace {

constexpr const char* plainestChest = "a";  // its quality
constexpr size_t maxRows = 4;  // the layout has places for this many rewards; further ones are not shown
constexpr int chestZ = 1002;
constexpr float screenWidth = 1334;
constexpr float fadeSeconds = 0.4f, secondsBetweenAwards = 0.2f, flightSeconds = 0.3f;

// If the player has won a challenge room without meeting its condition, explains why there is no bonus.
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
    runAction(
        sequence(wait(secondsUntilPanel + fadeSeconds), call([this] { rewardShow(/*animate=*/true); })));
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
    runAction(sequence(wait(lastDelay + flightSeconds), call([this, cards] { showNewCards(cards); })));
}

void WinLayer::showNewCards(const std::vector<itemMap>& cards) {
    areAwardsPending = !cards.empty();
    if (areAwardsPending) addChild(GetNewCardLayer::create(cards, GetNewCardLayer::Award));
}

// The player has closed the pop-up with the new cards. If they have reached a new level, `ResultLayer` shows
// it now.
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

// --- The ladder: tokens of the player's city, and a chest

void WinLayer::fillLadderPanel(Node* panel, bool /*animate*/) {
    // This text has no room for the name of the city, so its placeholder stays empty.
    if (showCityTokens(panel, format(textOf("key5090"), ""))) makeRoomForTokens(panel);  // "City tokens"
    const std::string& chestName = CGameData::getInstance()->ladderAwardName;  // empty: no place for a chest
    setText(panel, "Text_LB", chestName);
    setPicture(panel, "Image_LB", "icon_tiantibaoxiang00.png");  // an outline until the chest lands there
    setShown(panel, "noRoom", chestName.empty());
}

// Centres the tokens and the chest, as a group, on the place where the layout has only the chest.
void WinLayer::makeRoomForTokens(Node* panel) {
    Node *token = find(panel, "Image_DB"), *box = find(panel, "Image_LB");
    if (!token || !box) return;
    const float distance = (token->getPositionX() - box->getPositionX()) / 2;
    for (const char* part : {"Image_DB", "Text_DB", "Text_DB1", "Image_LB", "Text_LB"}) {
        if (Node* node = find(panel, part)) node->setPositionX(node->getPositionX() - distance);
    }
}

// Called by `ResultLayer` when the badge shows the player's new standing on the ladder. The chest that they
// have won then flies to its place on the panel. If the player skips the animations during the flight, the
// flight starts again.
void WinLayer::onNewStandingShown() {
    const auto* game = CGameData::getInstance();
    if (game->ladderAwardName.empty()) return;
    if (hasChestLanded) return showChestPicture();  // the player has skipped the other animations since
    const Node* place = find(this, "Image_LB");
    if (!place) return;
    const Size size = place->getContentSize();
    const Vec2 middle = place->convertToWorldSpace({size.width / 2, size.height / 2});
    auto* show = ChestBoxShow::create(game->ladderAwardQuality, middle);
    show->ADDUITarget({this, &WinLayer::chestLanded});
    addChild(show, chestZ);
    chest = show;  // while it exists, the screen stays open: see `isBusy`
}

void WinLayer::chestLanded(Ref*) {
    hasChestLanded = true;
    showChestPicture();
}

// Replaces the outline on the panel with the chest.
void WinLayer::showChestPicture() {
    const std::string picture = chestPicture(CGameData::getInstance()->ladderAwardQuality);
    setPicture(this, "Image_LB", picture.empty() ? chestPicture(plainestChest) : picture);
}
