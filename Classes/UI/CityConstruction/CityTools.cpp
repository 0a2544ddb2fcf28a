// Helpers for the screens of a city.
#include "UI/CityConstruction/CityTools.h"

#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "Tools/ParseEncryption.h"
#include "UI/UIBaseLayer.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"

// Hands a city's fight from screen to screen through the shared `CGameData`, and builds the small
// pictures and animations these screens have in common. A screen looks up its city with
// `chosenCityOrLeave`. `chooseStage` has to run before a story or `openTeamScreen`, because
// neither is told the fight as an argument.
CurentCityData* chosenCityOrLeave(Node* screen) {
    auto* game = CGameData::getInstance();
    if (CurentCityData* city = game->getTargetIndexCurentCityData(game->currentCityId)) return city;
    log("there is no city %s", game->currentCityId.c_str());
    // A screen cannot be replaced while it is being created, so an action opens the map later.
    screen->runAction(call(leaveForMap));
    return nullptr;
}

void leaveForMap() {
    auto* scenes = SceneManager::getInctanse();
    const bool isMapOpen = scenes->RunScece(Stage::WorldMap);
    if (!isMapOpen) scenes->RunScece(Stage::Hub);
}

void chooseStage(const CurentCityData& city, int stage, FightType::Value type) {
    auto* game = CGameData::getInstance();
    game->currentCityId = city.cityId;
    game->currentStage = stage;
    game->fightType = type;
}

void openTeamScreen() {
    auto* scenes = SceneManager::getInctanse();
    scenes->m_armyMode = ArmyMode::Normal;
    scenes->RunScece(Stage::TeamFormation);
}

void showCityElements(Node* root, const std::string& picture, const std::vector<int>& elements) {
    Node* image = find(root, picture);
    if (!image || elements.empty()) return;
    ParseEncryption::getInstance()->ParseIMG("fightRES1");  // loads the pictures of the stones
    setPicture(root, picture, format("stonex_%d.png", elements[0]));
    // The elements {2, 5} give stonex_2.png with stone_ban_5.png on top. One element, or more than
    // two, shows just the first stone.
    if (elements.size() != 2) return;
    // The second stone covers one half of the first.
    Sprite* half = Sprite::create(format("stone_ban_%d.png", elements[1]));
    half->setPosition(image->getContentSize().width / 2, image->getContentSize().height / 2);
    image->addChild(half);
}

LoginAward boxOf(const std::string& cityId, int stage) {
    LoginAward box;
    box.type = "boxAward";
    box.title = textOf("key108");  // "A chest!"
    box.award = CGameData::getInstance()->getCurrentConquerBoxAwardList(cityId, stage);
    return box;
}

Spine* addSpineAt(Node* place, const char* name, int z) {
    // The animation becomes a sibling of `place`, so the position can be copied unchanged and `z`
    // competes with the siblings of `place`.
    Spine* spine = place ? CREATE_COMMON_SPINE(name, place->getParent()) : nullptr;
    if (!spine) return nullptr;
    spine->setAnchorPoint({0, 0});
    spine->setLocalZOrder(z);
    spine->setPosition(place->getPosition());
    return spine;
}

void playSpineLater(float delaySeconds, const std::string& name, Node* parent, const SpineLook& look) {
    Spine* spine = CREATE_COMMON_SPINE(name, parent, look.isLight, look.anchor);
    if (!spine) return;
    if (look.place) spine->setPosition(*look.place);
    spine->setLocalZOrder(look.z);
    spine->setScale(look.scale);
    // Position, order and scale are set at once; only the start waits. `OpeningBox` passes frame
    // 25 of 60 per second for its sparks, a delay of about 0.42 seconds.
    spine->callAfter(delaySeconds,
                     [spine, loops = look.loops] { spine->setAnimation(0, "animation", loops); });
}

Node* createStageArrow() {
    Sprite* arrow = Sprite::create("stagepointer.png");
    // Both moves are relative and cancel out, so the arrow swings around whatever position the
    // caller sets and does not drift.
    arrow->runAction(forever(sequence(moveBy(0.3f, {0, 10}), moveBy(0.3f, {0, -10}))));
    return arrow;
}
