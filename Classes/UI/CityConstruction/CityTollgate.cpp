#include "UI/CityConstruction/CityTollgate.h"

#include <algorithm>
#include <string>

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
#include "engine/ui/Button.h"

namespace {

constexpr const char* openBoxPicture = "icon_baoxiang01.png";
constexpr Color3B emptyBoxColour{110, 110, 125};  // dark, because its gold is gone
constexpr int arrowZ = 100, effectZ = 101, rewardZ = 10000, storyZ = 100000;

}  // namespace

CityTollgate* CityTollgate::create() {
    return make<CityTollgate>();
}

bool CityTollgate::init() {
    if (!Layer::init()) return false;
    swallowTouches(this);
    addChild(bgActNodeCreate("junqi.csb", true));
    city = chosenCity(this);
    if (!city) return true;
    effects = Node::create();
    addChild(effects, effectZ);
    panel = find(addLayout(this, format("zhengfuguanka%s.csb", city->cityId)), "Panel_tujian");
    bindClick(panel, "btn_FH", {this, &CityTollgate::GoBackLayer});
    const int stages = CGameData::getInstance()->getCurrentCityConquerNUm(city->cityId);
    for (int stage = 0; stage < std::min(stages, mostStages); ++stage) addStage(stage);
    initUI();
    NotificationCenter::getInstance()->addObserver(this, &CityTollgate::boxEmptied, "cmd_loginawareshow");
    return true;
}

void CityTollgate::AcceptGuider(FunctionGuide* guider) {
    if (guider && isGuideWaiting("conquer")) guider->Init(this);
}

// --- The road

void CityTollgate::addStage(int stage) {
    const int openStage = city->curConquer - 1;  // here stages count from 0, in the records from 1
    auto* button = static_cast<Button*>(
        bindClick(panel, format("btn_1_%d", stage), {this, &CityTollgate::menuCallback}, stage));
    if (button) {
        button->setPressedActionEnabled(false);
        button->setVisible(stage == openStage);
    }
    setShown(panel, format("Image_GQT%d", stage), stage < openStage);
    setShown(panel, format("Image_GQW%d", stage), stage > openStage);

    const std::string boxName = format("Image_1_%d", stage);
    Node* box = findIfAny(panel.get(), boxName);
    if (box && stage < openStage) {
        setPicture(panel, boxName, openBoxPicture);
        box->setScale(0.3f, 0.4f);
        box->setColor(emptyBoxColour);
    } else if (box) {
        bindQuietClick(panel, boxName, [this, stage](Ref*) { previewBox(stage); });
    }
    if (stage == openStage) addArrow(stage);
}

void CityTollgate::addArrow(int stage) {
    Node* button = find(panel.get(), format("btn_1_%d", stage));
    Node* arrow = createStageArrow();
    if (button) arrow->setPosition(button->getPosition() + Vec2(0, 40));
    addChild(arrow, arrowZ);
}

void CityTollgate::menuCallback(Ref* stageButton) {
    if (story) return;
    tellGuide("conquer");
    auto* game = CGameData::getInstance();
    game->currentCityId = city->cityId;
    game->currentStage = static_cast<Node*>(stageButton)->getTag() + 1;
    game->fightType = FightType::Conquest;
    story = CityTalk::create(CityTalk::beforeFight, 0);
    addChild(story, storyZ);
}

void CityTollgate::GoBackLayer(Ref*) {
    SceneManager::getInctanse()->RunScece(Stage::WorldMap);
}

// --- Boxes

void CityTollgate::previewBox(int stage) {
    LoginAward box = boxOf(city->cityId, stage + 1);
    box.type = "boxAwardshow";
    box.title = textOf("key649");
    effects->addChild(RewardUI::create(box), rewardZ);
}

void CityTollgate::initUI() {
    auto* game = CGameData::getInstance();
    const int stage = game->currentStage;
    const bool isBoxWon = city->boxStageWon;
    city->boxStageWon = false;
    if (!isBoxWon || stage < 1 || stage > mostStages) return;
    game->loginAwards.push_back(boxOf(city->cityId, stage));
    Node* button = findIfAny(panel.get(), format("btn_1_%d", stage - 1));
    if (!button) return;
    OpeningBox* opening = OpeningBox::create(button->getPosition());
    effects->addChild(opening);
    openingBox = opening;
}

void CityTollgate::boxEmptied(Ref*) {
    effects->removeAllChildren();
}
