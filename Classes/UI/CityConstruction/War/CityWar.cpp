// The main screen of the city war. It shows the player's trophies and, if the server has found one, an
// opponent. Most buttons first slide the panels out (`slideOutThen`) and then open a pop-up or another
// screen.
#include "UI/CityConstruction/War/CityWar.h"

#include <utility>

#include "CoreFight/Cards/Army.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "Tools/ParseEncryption.h"
#include "UI/CityConstruction/War/CityDefeneLog.h"
#include "UI/CityConstruction/War/CitySearch.h"
#include "UI/CityConstruction/War/CityTeam.h"
#include "UI/CityConstruction/War/CityWarShop.h"
#include "UI/CityConstruction/War/WarTime.h"
#include "UI/HelpUILayer/ExplainLayer.h"
#include "UI/NoviceGuide/FunctionGuide.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/io/KeyValueStore.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Text.h"

namespace {

constexpr int popupZ = 1000;
constexpr float nameWidth = 380;
constexpr float slideDistance = 900;
constexpr const char* rulesReadKey = "citywarSM";  // in the device's store
constexpr int warRules = 3;                        // a page of `ExplainLayer`

const CityWarAttribute& war() {
    return *CGameData::getInstance()->cityWarInfo;
}

bool hasOpponent() {
    return secondsUntil(war().opponent.expireTime) > 0;
}

// The hand of the guide points at a button that is about to disappear.
void hideGuidesHand() {
    if (isCurrentGuide("invade")) MaskLayer::getInstance()->DetachClickHand();
}

// Starts the next step of the guide. Call this when the player has done what the guide asked for.
void continueGuide() {
    if (isCurrentGuide("invade")) MaskLayer::getInstance()->MaskCallbackTarget();
}

}  // namespace

CityWar* CityWar::create() {
    return make<CityWar>();
}

bool CityWar::init() {
    if (!Layer::init() || !CGameData::getInstance()->cityWarInfo) return false;
    constexpr bool isPvr = true;  // the format of the pictures
    ParseEncryption::getInstance()->ParseIMG("chengzhan1", isPvr);
    swallowTouches(this);
    content = Node::create();
    addChild(content);
    initWarUI();
    schedule(&CityWar::showTimes, 1);
    auto* center = NotificationCenter::getInstance();
    center->addObserver(this, &CityWar::DefendLogUI, "cityWardefendhistorylog");
    center->addObserver(this, &CityWar::refused, "cmd_connecterrornotback");
    return true;
}

void CityWar::AcceptGuider(FunctionGuide* guider) {
    if (guider) guider->Init(this);
}

// --- The panels

// Creates all panels again. Pointers to the old panels become null when `removeAllChildren` deletes them.
void CityWar::initWarUI() {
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
    makeDefenceArmy();
    showTimes();
}

void CityWar::addOwnCity(Node* place) {
    Node* left = addLayout(place, "ChengShi_Left.csb");
    leftShow(left, {-500, left->getPositionY()}, left->getPosition());
    setText(left, "Text_QD", textOf("key102"));  // "Search again"
    setText(left, "Text_MC", textOf("key825"));  // "My city"
    fillOwnPanel(left);
}

void CityWar::addSearchPanel(Node* place) {
    setLeftNode(nullptr);  // `exitLayer` must not move the deleted panels of the previous opponent
    setRightNode(nullptr);
    middlePanel = addLayout(place, "ChengShi_Middle.csb");
    const Vec2 home = middlePanel->getPosition();
    middlePanel->setPosition(home + Vec2(slideDistance, 0));
    middlePanel->runAction(sequence(easeIn(moveTo(0.15f, home - Vec2(20, 0)), 3), moveTo(0.1f, home)));
    setText(middlePanel, "Text_QD", textOf("key101"));  // "Search"
    fillOwnPanel(middlePanel);
}

void CityWar::addTopBar(Node* place) {
    Node* bar = addLayout(place, "ChengShi_Up.csb");
    dropTopBar(bar, {0, 0});
    setMoneyText(find<Text>(bar, "Text_JB"));
    setText(bar, "Text_DB", std::to_string(war().invadeJeton));
    keepSize(bindClick(bar, "bnt_FH", [this](Ref*) { slideOutThen(&CityWar::LeaveLayer); }));
    bindClick(bar, "btn_QJ", [](Ref*) { openShop(ShopTab::Gold); });
    Widget* rules = bindClick(bar, "btn_SM", [this](Ref* button) { openRules(static_cast<Node*>(button)); });
    if (!KeyValueStore::getInstance()->getBool(rulesReadKey, false))
        playSpine("interface_shuomingtubiao_0", rules, {.loops = true});
}

void CityWar::openRules(Node* button) {
    KeyValueStore::getInstance()->setBool(rulesReadKey, true);
    button->removeAllChildren();  // the animation that points at the button
    addChild(ExplainLayer::create(warRules), popupZ);
}

void CityWar::addDownBar(Node* place) {
    Node* bar = addLayout(place, "ChengShi_Down.csb");
    downBar = bar;
    downShow(bar, {0, -108}, {0, 0}, true);
    setText(bar, "Text_JLSJ", textOf("key537"));   // "Next war reward in"
    setText(bar, "Text_JLSJ2", textOf("key538"));  // "For everyone who fights. More trophies, ..."
    setShown(bar, "Image_HDT", war().hasNewHistory);
    bindClick(bar, "btn_FSZR", [this](Ref*) { slideOutThen(&CityWar::GoToTeamLayer); });
    bindClick(bar, "btn_FSRZ", [this](Ref*) { slideOutThen(&CityWar::GoToLogLayer); });
    bindClick(bar, "btn_CZSD", [this](Ref*) { slideOutThen(&CityWar::GoToShopLayer); });
}

// Shows the player's trophies and the button that starts a search.
void CityWar::fillOwnPanel(Node* panel) {
    ownPanel = panel;
    setText(panel, "Text_XH", std::to_string(war().refreshCoin));
    setText(panel, "Text_JBEI", std::to_string(war().cup));
    bindClick(panel, "btn_SS", [this](Ref*) { search(); });
}

void CityWar::addOpponent(Node* place) {
    Node* panel = addLayout(place, "ChengShi_Right.csb");
    opponent = panel;
    rightShow(panel, panel->getPosition() + Vec2(1334, 0), panel->getPosition());
    constexpr std::pair<const char*, const char*> captions[] = {{"sp_LVM", "key706"},      // "Lv."
                                                                {"Text_MBXX", "key103"},   // "Target city"
                                                                {"Text_MBXX2", "key105"},  // "If you win"
                                                                {"Text_MBXX1", "key106"},  // "If you lose"
                                                                {"Text_DSDS", "key104"},   // "Leaves in"
                                                                {"Text_QD", "key107"}};    // "Attack!"
    for (const auto& [widget, key] : captions) setText(panel, widget, textOf(key));
    const Opponent& found = war().opponent;
    setText(panel, "fnt_LV", std::to_string(found.level));
    fitText(setText(panel, "Text_ZJMC", found.name), nameWidth);
    setText(panel, "Text_ZCMC", CGameData::getInstance()->getTargetNameCurentCityData(found.capitalCity));
    setPicture(panel, "Image_TT", format("tuteng_%s.png", found.capitalCity));
    setText(panel, "Text_JBIC", std::to_string(found.winCup));  // trophies
    setText(panel, "Text_JBIC1", std::to_string(-found.loseCup));
    setText(panel, "Text_DB", std::to_string(found.winJeton));  // tokens
    setText(panel, "Text_DB_0", std::to_string(found.winReputation));
    bindClick(panel, "btn_ZDZB", [this](Ref*) { slideOutThen(&CityWar::GoToFight); });
}

// Creates the army with which the collection and the card pop-up find out which cards defend the city.
void CityWar::makeDefenceArmy() {
    Master* player = CGameData::getInstance()->myMaster;
    player->cityWarArmy = owned(new Army);
    player->createArmy(war().watchTeam, player->cityWarArmy);
}

// Updates the countdowns every second.
void CityWar::showTimes(float) {
    const long untilAward = war().awardTime - CGameData::getInstance()->getTimeStampStr();
    const std::string words = roughTime(untilAward, "key99", "key100");  // "%d days", "%dh"
    setText(downBar, "Text_JLSJ1", words);
    setShown(downBar, "Text_JLSJ", !words.empty());  // empty until the next reply contains a new time
    const long shield = secondsUntil(war().shieldTime);
    setShown(ownPanel, "Image_BH", shield > 0);
    setText(ownPanel, "Text_BHTime", shield > 0 ? clockWords(shield) : "");
    if (!opponent) return;
    if (hasOpponent()) {
        setText(opponent, "Text_Time", clockWords(secondsUntil(war().opponent.expireTime)));
    } else {
        leaveExpiredOpponent();
    }
}

// Replaces an opponent that is no longer available with the search panel.
void CityWar::leaveExpiredOpponent() {
    const bool arePanelsVisible = !popup && !isWaitingForServer && !m_isExiting;
    if (arePanelsVisible) exitLayer({this, &CityWar::INITUILayer});
}

void CityWar::INITUILayer(Ref*) {
    initWarUI();
}

// --- Leaving

// Slides all panels out and then calls `next`. `exitLayer` does not know the middle panel.
void CityWar::slideOutThen(void (CityWar::*next)(Ref*)) {
    if (m_isExiting) return;
    if (middlePanel) {
        const Vec2 home = middlePanel->getPosition();
        middlePanel->runAction(
            sequence(easeIn(moveBy(0.15f, {40, 0}), 3), moveTo(0.1f, home - Vec2(slideDistance, 0))));
    }
    exitLayer({this, next});
}

void CityWar::LeaveLayer(Ref*) {
    if (isCurrentGuide("invade")) SceneManager::getInctanse()->endThisNewBieGuide();
    SceneManager::getInctanse()->RunScece(Stage::Hub);
}

void CityWar::openPopup(Node* opened) {
    hideGuidesHand();
    popup = opened;
    addChild(opened, popupZ);
}

void CityWar::GoToTeamLayer(Ref*) {
    openPopup(CityTeam::create());
}

void CityWar::GoToShopLayer(Ref*) {
    openPopup(CityWarShop::create());
}

void CityWar::GoToLogLayer(Ref*) {
    hideGuidesHand();
    isWaitingForServer = true;
    RequestData::getInstance()->send_DefendLogInfo();
}

void CityWar::DefendLogUI(Ref*) {
    isWaitingForServer = false;
    if (!popup) openPopup(CityDefeneLog::create());
}

void CityWar::GoToFight(Ref*) {
    unschedule(&CityWar::showTimes);  // an expired opponent would bring the panels back
    hideGuidesHand();
    continueGuide();
    auto* game = CGameData::getInstance();
    game->fightType = FightType::CityWar;
    game->cityWarInfo->warMode = WarMode::Attack;
    SceneManager::getInctanse()->m_armyMode = ArmyMode::Normal;
    SceneManager::getInctanse()->RunScece(Stage::TeamFormation);
}

// --- Searching

void CityWar::search() {
    if (m_isExiting) return;
    auto* game = CGameData::getInstance();
    if (game->myMaster->coin < war().refreshCoin) {
        // The guide's mask must not keep the player here, because they have to earn gold first.
        if (isCurrentGuide("invade")) MaskLayer::getInstance()->DetachMaskLayer();
        return CreateTIPLayer(format(textOf("key72"), game->myMaster->coin));  // "You have %d gold. This ..."
    }
    // Despite its name, this is true during a search. The reply then notifies `CitySearch`, instead of
    // opening this screen.
    game->cityWarSearchDone = true;
    hideGuidesHand();
    const bool isFirstSearch = !opponent;  // the guide asks for "Search", not for "Search again"
    if (isFirstSearch) continueGuide();
    slideOutThen(&CityWar::SerachOppentUI);
}

void CityWar::SerachOppentUI(Ref*) {
    isWaitingForServer = true;
    openPopup(CitySearch::create());
}

// If the server has refused to send an opponent or the log, closes the pop-up and shows the panels again.
void CityWar::refused(Ref*) {
    if (!isWaitingForServer) return;
    isWaitingForServer = false;
    if (popup) popup->removeFromParent();
    CGameData::getInstance()->cityWarSearchDone = false;
    initWarUI();
}
