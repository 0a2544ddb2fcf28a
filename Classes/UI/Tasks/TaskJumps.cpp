// Opens the screen on which a task can be done. The first letter of the task's id says which feature it
// belongs to.

#include <cstdlib>
#include <string_view>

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
    auto isOneOf = [feature](std::string_view letters) { return letters.find(feature) != letters.npos; };

    // When the player returns, the hub shows the page of the feature. The tasks "b" and "c" do not
    // change the page.
    if (isOneOf("GH")) game->hubPageIndex = HubRing::Arena;
    if (isOneOf("IJ")) game->hubPageIndex = HubRing::Ladder;
    if (isOneOf("KLM")) game->hubPageIndex = HubRing::CityWar;

    if (isOneOf("F")) {
        goToCity(id);
    } else if (isOneOf("GH")) {
        game->arenaSubMode = ArenaOpponent::Computer;
        enableGuide("arena_pve");
        requests->send_checkArena("pve");
    } else if (isOneOf("IJc")) {
        game->arenaSubMode = 0;  // the ladder is not one of the two arenas
        requests->send_checkPvp();
    } else if (isOneOf("KLMb")) {
        requests->send_CityWarInfo();
    }  // the tasks of other features have no "Go" button
}

// The id of a task in city 5 starts with "F05".
void TasksLayer::goToCity(const std::string& taskId) {
    auto* game = CGameData::getInstance();
    if (isGuideUnfinished("task")) SceneManager::getInctanse()->endThisNewBieGuide();
    const CurentCityData* city = game->getTargetIndexCurentCityData(std::atoi(taskId.substr(1, 2).c_str()));
    if (!city) return;
    const bool isOpen = city->status > CityStatus::Closed;
    if (!isOpen && city->needUserLevel > game->myMaster->lv)
        return CreateTIPLayer(format(textOf("key635"), city->needUserLevel));  // "Reach level %d to open ..."
    game->hubPageIndex = HubRing::Conquest;
    game->currentCityId = city->cityId;
    if (isOpen) {
        SceneManager::getInctanse()->RunScece(Stage::ConquestMap);
    } else {
        Director::getInstance()->getRunningScene()->addChild(CityConquer::create(), popupZ);
    }
}
