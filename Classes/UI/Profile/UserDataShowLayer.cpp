// The player's profile: name, portrait, level and experience on the left, the six elements on the right.

#include "UI/Profile/UserDataShowLayer.h"

#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "UI/HelpUILayer/ExplainLayer.h"
#include "UI/LevelExp.h"
#include "UI/NoviceGuide/FunctionGuide.h"
#include "UI/Profile/ElementPanel.h"
#include "UI/ScreenTools.h"
#include "engine/io/KeyValueStore.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/LoadingBar.h"

namespace {

// The storage key for whether the player has read the help.
constexpr const char* helpReadKey = "userSM";

}  // namespace

UserDataShowLayer* UserDataShowLayer::create() {
    return make<UserDataShowLayer>();
}

// Loads the background first, because the back bar, the player's page and the element panel all
// take their parent or their place from nodes in its layout. Returns false before anything is
// added if the base layer fails to start.
bool UserDataShowLayer::init() {
    if (!Layer::init()) return false;
    swallowTouches(this);
    Node* ground = addBackground("zhujue.csb");
    addBackBar(find(ground, "ProjectNode_2"));
    addPlayer(ground, markedPosition(ground, "ProjectNode_1"));
    addElements(ground, markedPosition(ground, "ProjectNode_6"));
    return true;
}

// Passes this screen to its guide. Without a guide (null), nothing happens.
void UserDataShowLayer::AcceptGuider(FunctionGuide* guider) {
    if (guider) guider->Init(this);
}

void UserDataShowLayer::addBackBar(Node* parent) {
    Node* bar = addLayout(parent, "fanhui.csb", 10);
    dropTopBar(bar, {0, 0});
    keepSize(bindClick(bar, "bnt_FH", [this](Ref*) { exitLayer({this, &UserDataShowLayer::GoBackLayer}); }));
    Widget* help = keepSize(bindClick(bar, "btn_SM", [this](Ref*) { showHelp(); }));
    // A key that was never stored counts as false, so the animation plays on each visit until
    // `showHelp` stores true.
    if (!KeyValueStore::getInstance()->getBool(helpReadKey, false))
        helpHint = playSpine("interface_shuomingtubiao_0", help, {.loops = true});
}

void UserDataShowLayer::addPlayer(Node* ground, Vec2 place) {
    Node* page = addLayout(ground, "Left.csb");
    // The page starts 700 to the left of its place and slides in from there.
    const Vec2 outside = place - Vec2(700, 0);
    leftShow(page, outside, place);
    auto* game = CGameData::getInstance();
    Master* player = game->myMaster;
    player->topfullExp = game->getCurrentUserMaxExp(player->lv);  // only read by apps that embed the game
    constexpr float nameWidth = 330;
    fitText(setText(page, "Text_ZJMC", player->name), nameWidth);
    setPicture(page, "Image_XX", portraitOfPlayer("zhujue_0%d_1.png", player->picture));
    for (const char* unused : {"sp_VIP", "fnt_VIP"}) hide(page, unused);
    setText(page, "sp_LVM", textOf("key705"));  // "Lv."
    setText(page, "fnt_LV", std::to_string(player->lv));

    // The text and the bar both come from this one value, so they agree with each other.
    const auto experience = expOfLevel();
    setText(page, "Text_ZJJY", experience.words());
    if (auto* bar = find<LoadingBar>(page, "LoadingBar_JY")) bar->setPercent(experience.percent());
}

void UserDataShowLayer::addElements(Node* ground, Vec2 place) {
    ElementPanel* panel = ElementPanel::create();
    ground->addChild(panel);
    // The panel starts one panel width to the right of its place: with a place at x = 600 and a
    // width of 500, it starts at x = 1100. Its size must therefore be known once `create` returns.
    const Vec2 outside = place + Vec2(panel->getContentSize().width, 0);
    rightShow(panel, outside, place);
}

void UserDataShowLayer::showHelp() {
    KeyValueStore::getInstance()->setBool(helpReadKey, true);
    // Empty if the help was already read when the screen opened, or if an earlier tap has removed
    // the animation.
    if (helpHint) helpHint->removeFromParent();
    addChild(ExplainLayer::create(ExplainLayer::Profile));
}

// Leaves the screen, which also ends its guide.
void UserDataShowLayer::GoBackLayer(Ref*) {
    // Has to come before the change of scene. A player who has already finished this guide skips
    // it.
    if (isGuideUnfinished("charactor")) SceneManager::getInctanse()->endThisNewBieGuide();
    SceneManager::getInctanse()->RunScece(Stage::Hub);
}
