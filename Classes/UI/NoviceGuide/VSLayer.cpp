/*
 * Covers the screen with a half-transparent black layer and a layout, puts the two opponents'
 * portraits into it, and after 1.5 seconds switches to the battle loading scene without any input
 * from the player.
 */
#include "UI/NoviceGuide/VSLayer.h"

#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "UI/ScreenTools.h"
#include "UI/UIBaseLayer.h"
#include "engine/draw/ColorLayer.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"

VSLayer* VSLayer::create() {
    return make<VSLayer>();
}

bool VSLayer::init() {
    if (!Layer::init()) return false;
    addChild(ColorLayer::create({0, 0, 0, 170}));
    Node* layout = addLayout(this, "KaiShiZhanDou2.csb");
    playLayout(layout, "KaiShiZhanDou2.csb");
    auto* game = CGameData::getInstance();
    const CurentCityData* city = game->getTargetIndexCurentCityData(game->currentCityId);
    setPicture(layout, "Image_L", portraitOfPlayer("zhujue_0%d_1.png", game->myMaster->picture));
    // Without data for the current city, the name stays empty and the layout keeps its own picture
    // on the right.
    const std::string enemy = city ? game->getConquerEneryPic(game->currentCityId, city->curConquer) : "";
    if (!enemy.empty()) setPicture(layout, "Image_R", enemy + "_cha.png");
    if (Spine* sparks = CREATE_CARD_SPINE("guide_ksznhx_1", this)) {
        sparks->playForever("animation");
    }
    swallowTouches(this);
    // The flag is set before the scene change, so it already holds when the loading scene is
    // created.
    callAfter(1.5f, [game] {
        game->loadingToBattle = true;
        SceneManager::getInctanse()->RunScece(Stage::BattleLoading);
    });
    return true;
}
