// Opens the screen on which a task can be done. The first letter of a task's id stands for the feature that
// the task belongs to.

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

// Sets the page that the hub shows when the player returns to it.
void setHubPage(int page) {
    CGameData::getInstance()->hubPageIndex = page;
}

void goToArena() {
    CGameData::getInstance()->arenaSubMode = ArenaOpponent::Computer;
    enableGuide("arena_pve");
    RequestData::getInstance()->send_checkArena("pve");
}

void goToLadder() {
    CGameData::getInstance()->arenaSubMode = 0;  // the ladder has no `ArenaOpponent`
    RequestData::getInstance()->send_checkPvp();
}

void goToCityWar() {
    RequestData::getInstance()->send_CityWarInfo();
}

}  // namespace

void TasksLayer::gotoWhere(int index) {
    const std::string& id = shownTasks()[static_cast<size_t>(index)]->taskId;
    switch (id.empty() ? '\0' : id[0]) {
        case 'F': return goToCity(id);
        case 'G':
        case 'H': setHubPage(HubRing::Arena); return goToArena();
        case 'I':
        case 'J': setHubPage(HubRing::Ladder); return goToLadder();
        case 'K':
        case 'L':
        case 'M': setHubPage(HubRing::CityWar); return goToCityWar();

        // These tasks leave the hub's page as it is.
        case 'b': return goToCityWar();
        case 'c': return goToLadder();

        default: return;  // the tasks of other features have no "Go" button
    }
}

// The id of a task in city 5 starts with "F05".
void TasksLayer::goToCity(const std::string& taskId) {
    auto* game = CGameData::getInstance();
    endGuide();
    const CurentCityData* city = game->getTargetIndexCurentCityData(std::atoi(taskId.substr(1, 2).c_str()));
    if (!city) return;
    const bool isOpen = city->status > CityStatus::Closed;
    const bool canBeOpened = city->needUserLevel <= game->myMaster->lv;
    if (!isOpen && !canBeOpened) {
        CreateTIPLayer(format(textOf("key635"), city->needUserLevel));  // "Reach level %d to open ..."
        return;
    }
    setHubPage(HubRing::Conquest);
    game->currentCityId = city->cityId;
    if (isOpen) {
        SceneManager::getInctanse()->RunScece(Stage::ConquestMap);
    } else {
        Director::getInstance()->getRunningScene()->addChild(CityConquer::create(), popupZ);
    }
}
