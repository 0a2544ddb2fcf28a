// The past battles of a city. The player can fight each stage again.
#include "UI/CityConstruction/CityHistoryReview.h"

#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "UI/CityConstruction/CityTools.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"

CityHistoryReview* CityHistoryReview::create() {
    return make<CityHistoryReview>();
}

bool CityHistoryReview::init() {
    if (!Layer::init()) return false;
    addBackground("junqi.csb");
    city = chosenCityOrLeave(this);
    if (!city) return true;  // the world map opens
    Node* layout = addLayout(this, format("zhengfuguanka%s_0.csb", city->cityId));
    bindClick(layout, "btn_FH", {this, &CityHistoryReview::GoBackLayer});
    // Stages are numbered from 1, their widgets from 0.
    for (int i = 0; findIfAny(layout, format("btn_1_%d", i)); ++i) {
        bindClick(layout, format("btn_1_%d", i), {this, &CityHistoryReview::CityCallback}, i + 1);
        if (Node* marker = findIfAny(layout, format("Node_%d", i))) marker->addChild(createStageArrow());
    }
    return true;
}

void CityHistoryReview::CityCallback(Ref* stageButton) {
    continueGuide("conquer");
    const int stage = static_cast<Node*>(stageButton)->getTag();
    chooseStage(*city, stage, FightType::Replay);
    auto* game = CGameData::getInstance();
    game->replayPending = true;
    game->challengeFloor = std::to_string(stage);  // the request sends the stage as a floor
    openTeamScreen();
}

void CityHistoryReview::GoBackLayer(Ref*) {
    SceneManager::getInctanse()->RunScece(Stage::CityHub);
}
