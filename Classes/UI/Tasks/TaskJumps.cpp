// Opens the screen on which a task can be done. The first letter of the task's id names the feature.
#include <cstdlib>

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "UI/CityConstruction/CityConquer.h"
#include "UI/Hub/HubRing.h"
#include "UI/ScreenTools.h"
#include "UI/Tasks/TasksLayer.h"
#include "engine/base/Format.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"

namespace {

constexpr int popupZ = 1000;

}  // namespace

void TasksLayer::gotoWhere(int index) {
    auto* game = CGameData::getInstance();
    auto* requests = RequestData::getInstance();
    const std::string& id = shownTasks()[static_cast<size_t>(index)]->taskId;
    const char feature = id.empty() ? '\0' : id[0];
    switch (feature) {
        case 'F': goToCity(id); break;
        // The arena
        case 'G':
        case 'H':
            game->hubPageIndex = HubRing::Arena;  // the hub will show this page when the player returns
            game->arenaSubMode = ArenaOpponent::Computer;
            enableGuide("arena_pve");
            requests->send_checkArena("pve");
            break;
        // The ladder
        case 'I':
        case 'J': game->hubPageIndex = HubRing::Ladder; [[fallthrough]];
        case 'c':
            game->arenaSubMode = 0;  // the ladder has no `ArenaOpponent`
            requests->send_checkPvp();
            break;
        // The city war
        case 'K':
        case 'L':
        case 'M': game->hubPageIndex = HubRing::CityWar; [[fallthrough]];
        case 'b': requests->send_CityWarInfo(); break;
        default: break;  // the tasks of other features have no button "Go"
    }
}

// The id of a task in city 5 starts with "F05".
void TasksLayer::goToCity(const std::string& taskId) {
    auto* game = CGameData::getInstance();
    if (isGuideUnfinished("task")) SceneManager::getInctanse()->endThisNewBieGuide();
    const CurentCityData* city = game->getTargetIndexCurentCityData(std::atoi(taskId.substr(1, 2).c_str()));
    if (!city) return;
    if (city->status <= CityStatus::Closed && city->needUserLevel > game->myMaster->lv)
        return CreateTIPLayer(format(textOf("key635"), city->needUserLevel));  // "Reach level %d to open ..."
    game->hubPageIndex = HubRing::Conquest;
    game->currentCityId = city->cityId;
    if (city->status > CityStatus::Closed) {
        SceneManager::getInctanse()->RunScece(Stage::ConquestMap);
    } else {
        Director::getInstance()->getRunningScene()->addChild(CityConquer::create(), popupZ);
    }
}
