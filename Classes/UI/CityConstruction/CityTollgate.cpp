#include "UI/CityConstruction/CityTollgate.h"

#include <algorithm>
#include <string>
#include <utility>

#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "Tools/AudioManager.h"
#include "UI/Awards/RewardUI.h"
#include "UI/CityConstruction/CityTalk.h"
#include "UI/CityConstruction/CityTools.h"
#include "UI/NoviceGuide/FunctionGuide.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Button.h"

namespace {

constexpr const char *openedBox = "icon_baoxiang01.png", *fullBox = "icon_baoxiang02.png";
constexpr Color3B emptied{110, 110, 125};  // a box that has paid: its gold must not lure
constexpr Vec2 middle{0.5f, 0.5f};
constexpr int arrowZ = 100, effectZ = 101, rewardZ = 10000, storyZ = 100000;
constexpr float frame = 1 / 60.f;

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
    const int next = city->curConquer - 1;
    auto* button = static_cast<Button*>(
        bindClick(panel, format("btn_1_%d", stage), {this, &CityTollgate::menuCallback}, stage));
    if (button) {
        button->setPressedActionEnabled(false);
        button->setVisible(stage == next);
    }
    setShown(panel, format("Image_GQT%d", stage), stage < next);
    setShown(panel, format("Image_GQW%d", stage), stage > next);

    const std::string boxName = format("Image_1_%d", stage);
    Node* box = findIfAny(panel.get(), boxName);
    if (box && stage < next) {
        setPicture(panel, boxName, openedBox);
        box->setScale(0.3f, 0.4f);
        box->setColor(emptied);
    } else if (box) {
        bindQuietClick(panel, boxName, [this, stage](Ref*) { previewBox(stage); });
    }
    if (stage == next) pointAt(stage);
}

void CityTollgate::pointAt(int stage) {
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
    story = CityTalk::create(true, 0);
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
    if (!std::exchange(city->boxStageWon, false) || stage < 1 || stage > mostStages) return;
    game->loginAwards.push_back(boxOf(city->cityId, stage));
    Node* button = findIfAny(panel.get(), format("btn_1_%d", stage - 1));
    if (!button) return;
    AudioManager::getInstance()->PlaySound("battle_card_convert.mp3", false);
    isBoxFlying = true;
    auto* box = static_cast<Sprite*>(addFlyingBox(button->getPosition()));
    addBurst();
    box->runAction(
        sequence(wait(13 * frame), fadeOut(0.01f), fadeIn(4 * frame), wait(34 * frame), call([this, box] {
                     box->setPicture(openedBox);
                     box->setPosition(box->getPosition() + Vec2(37, -12));
                     isBoxFlying = false;
                 })));
}

// It jumps into the middle, swells and trembles.
Node* CityTollgate::addFlyingBox(Vec2 from) {
    Sprite* box = Sprite::create(fullBox);
    box->setAnchorPoint({1, 0});
    box->setScale(0.36f);
    box->setPosition(from);
    effects->addChild(box, 1000);
    const auto [width, height] = box->getContentSize();
    const Vec2 above{width + 677, 550 - height}, centre{width + 677, 375 - height};
    auto* growth = sequence(scaleTo(8 * frame, 2), scaleTo(5 * frame, 2, 1.9f), scaleTo(3 * frame, 2, 2.06f),
                            scaleTo(3 * frame, 2));
    auto* shake = sequence(turnTo(2 * frame, 6.375f), turnTo(2 * frame, -6.375f));
    auto* tremble = sequence(wait(22 * frame), repeat(shake, 4), turnTo(2 * frame, 0));
    box->runAction(sequence(wait(13 * frame),
                            together(splineTo(13 * frame, {from, above, centre}, 0), growth, tremble)));

    if (Spine* glow = CREATE_COMMON_SPINE("interface_zhengfubaoxiang05", box, true, middle)) {
        glow->setLocalZOrder(10);
        glow->setPosition(120, 150);
        glow->setAnimation(0, "animation", true);
    }
    return box;
}

void CityTollgate::addBurst() {
    struct Light {
        int number, z;
        Vec2 place;
        bool isAdditive;
        float start;  // in frames
        bool loops;
    };
    constexpr Light lights[] = {{1, 999, {657, 288}, true, 25, false},
                                {2, 1001, {661, 289}, true, 50, true},
                                {6, 1001, {645, 352}, true, 50, true},
                                {4, 1002, {686, 417}, true, 50, true},
                                {3, 998, {690, 415}, false, 49, false}};
    for (const Light& light : lights) {
        Spine* spine = CREATE_COMMON_SPINE(format("interface_zhengfubaoxiang0%d", light.number), effects,
                                           light.isAdditive, middle);
        if (!spine) continue;
        spine->setLocalZOrder(light.z);
        spine->setPosition(light.place);
        spine->runAction(sequence(wait(light.start * frame), call([spine, loops = light.loops] {
                                      spine->setAnimation(0, "animation", loops);
                                  })));
    }
}

void CityTollgate::boxEmptied(Ref*) {
    effects->removeAllChildren();
}
