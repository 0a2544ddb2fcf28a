// Reads the lists of tasks from replies.
#include "Parse/CGameData.h"
#include "Parse/Json.h"

namespace {

// Tasks only pay currencies.
void readTaskAward(Json json, std::vector<itemMap>& award) {
    for (const char* word : {"diamond", "coin", "heroSoul", "invade_jeton"}) {
        int count;
        if (json.get(word, count)) award.push_back({word, count, ""});
    }
}

}  // namespace

void CGameData::readTasks(Json array, RefVector<TaskInfo>& list) {
    for (Json json : array.items()) {
        if (!json.isObject()) continue;
        const RefPtr<TaskInfo> task = owned(new TaskInfo);
        json.get("icon", task->icon);
        json.get("can_refresh", task->canRefresh);
        json.get("completed", task->completed);
        json.get("show_type", task->showType);
        json.get("task_id", task->taskId);
        json.get("current", task->current);
        json.get("total", task->total);
        json.get("title", task->title);
        json.get("desc", task->desc);
        readTaskAward(json["award"], task->award);
        list.pushBack(task);
    }
}

void CGameData::getAllTasksData(Json array) {
    taskList.clear();
    readTasks(array, taskList);
}

// Reads the list of all daily tasks, or, if `daily` is false, the list of reminders.
//
// Clears both lists first. Reminders only arrive after the player has made progress, so the stored daily
// tasks are out of date, too. The task screen requests them again when it opens.
void CGameData::getAllDailyTasksData(Json array, bool daily) {
    dailyTaskList.clear();
    remindTaskList.clear();
    readTasks(array, daily ? dailyTaskList : remindTaskList);
}
