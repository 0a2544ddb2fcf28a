// Requests for the main tasks and the daily tasks.
#include "NetWork/RequestData.h"
#include "NetWork/RequestText.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "SceneManager.h"
#include "engine/base/NotificationCenter.h"

namespace {

void readBothLists(Json json) {
    CGameData* game = CGameData::getInstance();
    game->getAllTasksData(json["tasks"]);
    game->getAllDailyTasksData(json["daily_tasks"], true);
}

}  // namespace

void RequestData::send_taskInfo(bool opensScreen) {
    opensTasks = opensScreen;
    send(RequestKind::TaskList, fromPlayer());
}

void RequestData::pare_taskInfoBack(Json json) {
    readBothLists(json);
    if (!opensTasks) return post("cmd_newtasks");  // the player may have left the task screen
    SceneManager::getInctanse()->RunScece(Stage::Tasks);
}

void RequestData::send_getTaskReward(const std::string& taskId) {
    send(RequestKind::TaskAward, fromPlayer().add("task_id", taskId));
}

void RequestData::pare_getTaskRewardBack(Json json) {
    if (!json["tasks"].isArray()) return;
    CGameData::getInstance()->getAllTasksData(json["tasks"]);
    post("cmd_taskgetrewardback");
}

void RequestData::send_taskRefush(int row) {
    send(RequestKind::TaskRefresh, fromPlayer().add("daily_task_index", row));
}

void RequestData::pare_taskRefushBack(Json json) {
    readBothLists(json);
    post("cmd_taskrefushback");
}
