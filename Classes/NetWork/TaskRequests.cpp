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
    game->getAllTasksData(json["tasks"]);  // reads the list, despite its name
    game->getAllDailyTasksData(json["daily_tasks"], /*daily=*/true);
}

}  // namespace

// If `opensScreen` is false, only updates the lists: the player may leave the task screen before the reply
// arrives.
void RequestData::send_taskInfo(bool opensScreen) {
    opensTasks = opensScreen;
    send(RequestKind::TaskList, fromPlayer());
}

void RequestData::pare_taskInfoBack(Json json) {
    readBothLists(json);
    if (opensTasks) {
        SceneManager::getInctanse()->RunScece(Stage::Tasks);
    } else {
        post("cmd_newtasks");
    }
}

void RequestData::send_getTaskReward(const std::string& taskId) {
    send(RequestKind::TaskAward, fromPlayer().add("task_id", taskId));
}

void RequestData::pare_getTaskRewardBack(Json json) {
    if (!json["tasks"].isArray()) return;
    CGameData::getInstance()->getAllTasksData(json["tasks"]);
    post("cmd_taskgetrewardback");
}

// Replaces a daily task with another one.
void RequestData::send_taskRefush(int row) {
    send(RequestKind::TaskRefresh, fromPlayer().add("daily_task_index", row));
}

void RequestData::pare_taskRefushBack(Json json) {
    readBothLists(json);
    post("cmd_taskrefushback");
}
