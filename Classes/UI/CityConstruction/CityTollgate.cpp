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
constexpr Color3B emptyBoxColour{110, 110, 125};  // dark, because its gold is gone
constexpr int arrowZ = 100, effectZ = 101, storyZ = 100000;
constexpr int rewardZ = 10000;  // inside `effects`

// Returns the name of a stage's widget. Stages are numbered from 1, their widgets from 0.
std::string ofStage(const char* name, int stage) {
    return format(name, stage - 1);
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
    addArrow(city->curConquer);
    initUI();  // opens the box that the player has just won
    NotificationCenter::getInstance()->addObserver(this, &CityTollgate::boxEmptied, "cmd_loginawareshow");
    return true;
}

void CityTollgate::AcceptGuider(FunctionGuide* guider) {
    if (guider && isGuideUnfinished("conquer")) guider->Init(this);
}

// --- The road

void CityTollgate::addStage(int stage) {
    const bool isOpen = stage == city->curConquer, isWon = stage < city->curConquer;
    Widget* button =
        keepSize(bindClick(panel, ofStage("btn_1_%d", stage), {this, &CityTollgate::menuCallback}, stage));
    if (button) button->setVisible(isOpen);
    setShown(panel, ofStage("Image_GQT%d", stage), isWon);
    setShown(panel, ofStage("Image_GQW%d", stage), !isWon && !isOpen);  // a lock
    if (Node* box = findIfAny(panel.get(), ofStage("Image_1_%d", stage))) addBox(box, stage);
}

// A tap on a closed box shows its contents. Boxes of earlier stages are open and empty.
void CityTollgate::addBox(Node* box, int stage) {
    const std::string name = ofStage("Image_1_%d", stage);
    if (stage >= city->curConquer) {
        bindQuietClick(panel, name, [this, stage](Ref*) { previewBox(stage); });
        return;
    }
    setPicture(panel, name, openBoxPicture);
    box->setScale(0.3f, 0.4f);
    box->setColor(emptyBoxColour);
}

void CityTollgate::addArrow(int stage) {
    const Node* button = findIfAny(panel.get(), ofStage("btn_1_%d", stage));
    if (!button) return;  // the player has won all stages
    Node* arrow = createStageArrow();
    arrow->setPosition(button->getPosition() + Vec2(0, 40));
    addChild(arrow, arrowZ);
}

void CityTollgate::menuCallback(Ref* stageButton) {
    if (story) return;
    continueGuide("conquer");
    auto* game = CGameData::getInstance();
    game->currentCityId = city->cityId;
    game->currentStage = static_cast<Node*>(stageButton)->getTag();
    game->fightType = FightType::Conquest;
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

// Opens the box that the player has just won, which the result screen has marked with `boxStageWon`.
// `UIBaseLayer` shows the contents from `loginAwards` when `delaysRewards` returns false, which is when the
// box is open.
void CityTollgate::initUI() {
    auto* game = CGameData::getInstance();
    const int wonStage = game->currentStage;
    const bool isBoxWon = std::exchange(city->boxStageWon, false);
    if (!isBoxWon || wonStage < 1 || wonStage > mostStages) return;
    game->loginAwards.push_back(boxOf(city->cityId, wonStage));
    const Node* button = findIfAny(panel.get(), ofStage("btn_1_%d", wonStage));
    if (!button) return;
    OpeningBox* opening = OpeningBox::create(button->getPosition());
    effects->addChild(opening);
    openingBox = opening;
}

// `RewardUI` sends this message when the player has taken the contents.
void CityTollgate::boxEmptied(Ref*) {
    effects->removeAllChildren();
}
