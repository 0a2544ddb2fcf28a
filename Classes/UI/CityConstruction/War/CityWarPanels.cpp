// The panels of the city war's main screen: the player's trophies, the opponent, and the countdowns.
#include <utility>

#include "Parse/CGameData.h"
#include "UI/CityConstruction/War/CityWar.h"
#include "UI/CityConstruction/War/WarTime.h"
#include "UI/HelpUILayer/ExplainLayer.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/io/KeyValueStore.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Text.h"

namespace {

// Builds the panels from the latest war data and keeps their countdowns current. `initWarUI`
// discards the old panels, then creates both bars and either two city panels or one search panel,
// depending on whether the opponent has time left. Buttons that leave this view hand their next
// step to `exitLayer`, so the panels slide out first. `showTimes` refreshes the countdowns and,
// once the opponent has expired, leads back through `exitLayer` to `initWarUI`.
constexpr int rulesZ = 1000;
constexpr float nameWidth = 380;
constexpr float slideDistance = 900;               // of the middle panel
constexpr const char* rulesReadKey = "citywarSM";  // in the device's store

}  // namespace

void CityWar::initWarUI() {
    state = State::ShowsPanels;
    // `showTimes`, `search` and `slidePanelsOut` test `opponentPanel` or `middlePanel` to learn
    // which view is shown, so no panel of the previous view may survive here.
    content->removeAllChildren();
    Node* root = addLayout(content, "chengzhan.csb");
    playLayout(root, "chengzhan.csb");
    Node* ground = find(root, "Panel_tujian");
    playSpine("interface_bgeyes", ground, {.place = Vec2(663, 703), .isLight = true, .loops = true});
    playSpine("interface_bgspark", ground, {.place = Vec2(676, 373), .isLight = true, .loops = true});
    addTopBar(find(root, "ProjectNode_2"));
    addDownBar(find(root, "ProjectNode_1"));
    if (hasOpponent()) {
        addOwnCity(find(root, "ProjectNode_5"));
        addOpponent(find(root, "ProjectNode_4"));
    } else {
        addSearchPanel(find(root, "ProjectNode_3"));
    }
    // Must come last, because it writes into `downBar` and the own panel. Without it, the
    // countdowns would stay unset until the next tick of the timer.
    showTimes();
}

void CityWar::addTopBar(Node* place) {
    Node* bar = addLayout(place, "ChengShi_Up.csb");
    dropTopBar(bar, {0, 0});
    setMoneyText(find<Text>(bar, "Text_JB"));
    setText(bar, "Text_DB", std::to_string(war().invadeJeton));
    keepSize(bindClick(bar, "bnt_FH", [this](Ref*) { exitLayer({this, &CityWar::LeaveLayer}); }));
    bindClick(bar, "btn_QJ", [](Ref*) { openShop(ShopTab::Gold); });
    Widget* rules = bindClick(bar, "btn_SM", [this](Ref* button) { openRules(static_cast<Node*>(button)); });
    // The hint plays until the rules have been opened once on this device. It is a child of the
    // button, which is how `openRules` can remove it.
    if (!KeyValueStore::getInstance()->getBool(rulesReadKey, false))
        playSpine("interface_shuomingtubiao_0", rules, {.loops = true});
}

// Opens the rules on the screen itself, not in `content`, and without sliding the panels out.
// `state` therefore remains `ShowsPanels`, and an expiring opponent can still be replaced
// underneath the rules.
void CityWar::openRules(Node* button) {
    KeyValueStore::getInstance()->setBool(rulesReadKey, true);
    button->removeAllChildren();  // the animation that points at the button
    addChild(ExplainLayer::create(ExplainLayer::CityWar), rulesZ);
}

void CityWar::addDownBar(Node* place) {
    Node* bar = addLayout(place, "ChengShi_Down.csb");
    // `showTimes` writes the countdown to the reward into this bar.
    downBar = bar;
    downShow(bar, {0, -108}, {0, 0}, true);
    setText(bar, "Text_JLSJ", textOf("key537"));   // "Next war reward in"
    setText(bar, "Text_JLSJ2", textOf("key538"));  // "For all who fight. More trophies, ..."
    setShown(bar, "Image_HDT", war().hasNewHistory);
    bindClick(bar, "btn_FSZR", [this](Ref*) { exitLayer({this, &CityWar::GoToTeamLayer}); });
    bindClick(bar, "btn_FSRZ", [this](Ref*) { exitLayer({this, &CityWar::GoToLogLayer}); });
    bindClick(bar, "btn_CZSD", [this](Ref*) { exitLayer({this, &CityWar::GoToShopLayer}); });
}

void CityWar::addOwnCity(Node* place) {
    Node* left = addLayout(place, "ChengShi_Left.csb");
    leftShow(left, {-500, left->getPositionY()}, left->getPosition());
    setText(left, "Text_QD", textOf("key102"));  // "Search again"
    setText(left, "Text_MC", textOf("key825"));  // "My city"
    fillOwnPanel(left);
}

void CityWar::addSearchPanel(Node* place) {
    middlePanel = addLayout(place, "ChengShi_Middle.csb");
    const Vec2 home = middlePanel->getPosition();
    // The panel starts 900 to the right of its place, overshoots it by 20 to the left within 0.15
    // seconds and settles in another 0.1. `home` has to be read before this line moves the panel.
    middlePanel->setPosition(home + Vec2(slideDistance, 0));
    middlePanel->runAction(sequence(easeIn(moveTo(0.15f, home - Vec2(20, 0)), 3), moveTo(0.1f, home)));
    setText(middlePanel, "Text_QD", textOf("key101"));  // "Search"
    fillOwnPanel(middlePanel);
}

// Serves the left and the middle panel alike, since both layouts use the same widget names.
// Setting `ownPanel` lets `showTimes` update the protection without knowing which of the two is
// shown.
void CityWar::fillOwnPanel(Node* panel) {
    ownPanel = panel;
    setText(panel, "Text_XH", std::to_string(war().refreshCoin));
    setText(panel, "Text_JBEI", std::to_string(war().cup));
    bindClick(panel, "btn_SS", [this](Ref*) { search(); });
}

void CityWar::addOpponent(Node* place) {
    Node* panel = addLayout(place, "ChengShi_Right.csb");
    opponentPanel = panel;
    rightShow(panel, panel->getPosition() + Vec2(1334, 0), panel->getPosition());
    constexpr std::pair<const char*, const char*> captions[] = {{"sp_LVM", "key706"},      // "Lv."
                                                                {"Text_MBXX", "key103"},   // "Target city"
                                                                {"Text_MBXX2", "key105"},  // "If you win"
                                                                {"Text_MBXX1", "key106"},  // "If you lose"
                                                                {"Text_DSDS", "key104"},   // "Leaves in"
                                                                {"Text_QD", "key107"}};    // "Attack!"
    for (const auto& [widget, key] : captions) setText(panel, widget, textOf(key));
    const Opponent& opponent = war().opponent;
    setText(panel, "fnt_LV", std::to_string(opponent.level));
    fitText(setText(panel, "Text_ZJMC", opponent.name), nameWidth);
    setText(panel, "Text_ZCMC", CGameData::getInstance()->getTargetNameCurentCityData(opponent.capitalCity));
    setPicture(panel, "Image_TT", format("tuteng_%s.png", opponent.capitalCity));
    setText(panel, "Text_JBIC", std::to_string(opponent.winCup));  // trophies
    // The sign is flipped for display: a `loseCup` of 12 appears as -12.
    setText(panel, "Text_JBIC1", std::to_string(-opponent.loseCup));
    setText(panel, "Text_DB", std::to_string(opponent.winJeton));  // tokens
    setText(panel, "Text_DB_0", std::to_string(opponent.winReputation));
    bindClick(panel, "btn_ZDZB", [this](Ref*) { exitLayer({this, &CityWar::GoToFight}); });
}

// The base class slides out all other panels, but only fades out a middle panel.
float CityWar::slidePanelsOut() {
    // The panel first swings 40 to the right, then leaves to the left. The second move is
    // absolute, so it ends 900 left of `home` despite the swing. These 0.25 seconds do not affect
    // the returned value, which comes from the base class alone.
    if (middlePanel) {
        const Vec2 home = middlePanel->getPosition();
        middlePanel->runAction(
            sequence(easeIn(moveBy(0.15f, {40, 0}), 3), moveTo(0.1f, home - Vec2(slideDistance, 0))));
    }
    return UIBaseLayer::slidePanelsOut();
}

// --- Countdowns

void CityWar::showTimes(float) {
    // After the award, this is negative until the next reply contains a new time.
    const long untilAward = war().awardTime - CGameData::getInstance()->getTimeStampStr();
    // Days are rounded up: 90000 seconds give 2 days. Half an hour after the award, -1800 still
    // gives 0 hours; from -3600 on the text is empty, and the caption disappears with it.
    const std::string words = roughTime(untilAward, "key99", "key100");  // "%d days", "%dh"
    setText(downBar, "Text_JLSJ1", words);
    setShown(downBar, "Text_JLSJ", !words.empty());
    const long shield = secondsUntil(war().shieldTime);
    setShown(ownPanel, "Image_BH", shield > 0);
    setText(ownPanel, "Text_BHTime", shield > 0 ? clockWords(shield) : "");
    // With the search panel there is no opponent whose time could run out.
    if (!opponentPanel) return;
    if (hasOpponent()) {
        setText(opponentPanel, "Text_Time", clockWords(secondsUntil(war().opponent.expireTime)));
    } else {
        leaveExpiredOpponent();
    }
}

// Replaces an opponent that is no longer available with the search panel.
void CityWar::leaveExpiredOpponent() {
    // The timer keeps running while a pop-up is open or the panels are sliding. Without these
    // checks, each tick could start another exit or bring the panels back behind a pop-up.
    if (state == State::ShowsPanels && !m_isExiting) exitLayer({this, &CityWar::INITUILayer});
}

// Runs after the slide. As the opponent has expired, `initWarUI` now chooses the search panel.
void CityWar::INITUILayer(Ref*) {
    initWarUI();
}
