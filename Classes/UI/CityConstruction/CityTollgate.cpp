// The road through a city, whose stages the player conquers one after the other. Some stages have a box,
// which opens here after the victory.
#include "UI/CityConstruction/CityTollgate.h"

#include <algorithm>
#include <string>
#include <utility>

#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "UI/Awards/RewardUI.h"
#include "UI/CityConstruction/CityTalk.h"
#include "UI/CityConstruction/CityTools.h"
#include "UI/CityConstruction/OpeningBox.h"
#include "UI/NoviceGuide/FunctionGuide.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"

namespace {

constexpr const char* openBoxPicture = "icon_baoxiang01.png";
constexpr Vec2 openBoxScale{0.3f, 0.4f};
constexpr Color3B emptyBoxColour{110, 110, 125};  // dark, because its gold is gone
constexpr int arrowZ = 100, effectZ = 101, storyZ = 100000;
constexpr int rewardZ = 10000;  // inside `effects`

// Stages are numbered from 1, their widgets from 0.
std::string widgetOf(int stage, const char* name) {
    return format(name, stage - 1);
}
std::string buttonOf(int stage) {
    return widgetOf(stage, "btn_1_%d");
}
std::string boxOnRoad(int stage) {
    return widgetOf(stage, "Image_1_%d");
}

}  // namespace

CityTollgate* CityTollgate::create() {
    return make<CityTollgate>();
}

bool CityTollgate::init() {
    if (!Layer::init()) return false;
    swallowTouches(this);
    addBackground("junqi.csb");
    city = chosenCityOrLeave(this);
    if (!city) return true;  // the world map opens
    effects = Node::create();
    addChild(effects, effectZ);
    panel = find(addLayout(this, format("zhengfuguanka%s.csb", city->cityId)), "Panel_tujian");
    bindClick(panel, "btn_FH", {this, &CityTollgate::GoBackLayer});
    const int stages = CGameData::getInstance()->getCurrentCityConquerNUm(city->cityId);
    for (int stage = 1; stage <= std::min(stages, mostStages); ++stage) addStage(stage);
    initUI();
    NotificationCenter::getInstance()->addObserver(this, &CityTollgate::boxEmptied, "cmd_loginawareshow");
    return true;
}

void CityTollgate::AcceptGuider(FunctionGuide* guider) {
    if (guider && isGuideUnfinished("conquer")) guider->Init(this);
}

// --- The road

void CityTollgate::addStage(int stage) {
    const bool isOpen = stage == city->curConquer, isWon = stage < city->curConquer;
    keepSize(bindClick(panel, buttonOf(stage), {this, &CityTollgate::menuCallback}, stage));
    setShown(panel, buttonOf(stage), isOpen);
    setShown(panel, widgetOf(stage, "Image_GQT%d"), isWon);
    setShown(panel, widgetOf(stage, "Image_GQW%d"), !isWon && !isOpen);  // a lock
    if (Node* box = findIfAny(panel.get(), boxOnRoad(stage))) addBox(box, stage);
    if (isOpen) addArrow(stage);
}

// A tap on a closed box shows its contents. Boxes of earlier stages are open and empty.
void CityTollgate::addBox(Node* box, int stage) {
    const std::string name = boxOnRoad(stage);
    if (stage >= city->curConquer) {
        bindQuietClick(panel, name, [this, stage](Ref*) { previewBox(stage); });
        return;
    }
    setPicture(panel, name, openBoxPicture);
    box->setScale(openBoxScale.x, openBoxScale.y);
    box->setColor(emptyBoxColour);
}

void CityTollgate::addArrow(int stage) {
    const Node* button = findIfAny(panel.get(), buttonOf(stage));
    if (!button) return;
    Node* arrow = createStageArrow();
    arrow->setPosition(button->getPosition() + Vec2(0, 40));
    addChild(arrow, arrowZ);
}

void CityTollgate::menuCallback(Ref* stageButton) {
    if (story) return;  // a double tap
    continueGuide("conquer");
    chooseStage(*city, static_cast<Node*>(stageButton)->getTag(), FightType::Conquest);
    story = CityTalk::create(CityTalk::beforeFight);
    addChild(story, storyZ);
}

void CityTollgate::GoBackLayer(Ref*) {
    SceneManager::getInctanse()->RunScece(Stage::WorldMap);
}

// --- Boxes

void CityTollgate::previewBox(int stage) {
    LoginAward box = boxOf(city->cityId, stage);
    box.type = "boxAwardshow";     // a preview (see `RewardUI`)
    box.title = textOf("key649");  // "In this chest"
    effects->addChild(RewardUI::create(box), rewardZ);
}

// If the player has just won a box, opens it. The result screen has set `boxStageWon`.
void CityTollgate::initUI() {
    const int stage = CGameData::getInstance()->currentStage;
    const bool isBoxWon = std::exchange(city->boxStageWon, false);
    if (isBoxWon && stage >= 1 && stage <= mostStages) openWonBox(stage);
}

// When the box is open, `UIBaseLayer` shows its contents (see `delaysRewards`).
void CityTollgate::openWonBox(int stage) {
    CGameData::getInstance()->loginAwards.push_back(boxOf(city->cityId, stage));
    const Node* button = findIfAny(panel.get(), buttonOf(stage));
    if (!button) return;  // the contents appear without a box
    openingBox = OpeningBox::create(button->getPosition());
    effects->addChild(openingBox);
}

// Runs when the player has taken the contents of the box.
void CityTollgate::boxEmptied(Ref*) {
    effects->removeAllChildren();
}
