#include "rules/Tasks.h"

#include <algorithm>

#include "rules/Cards.h"
#include "rules/Purse.h"

namespace {

// Players are saved with indices of this table, so its rows must keep their places.
const Json& dailyTable(const Tables& tables) {
    return tables.server("daily_tasks")["tasks"];
}
const Json& chains(const Tables& tables) {
    return tables.server("main_tasks")["chains"];
}

// Returns the player's current step in a chain of tasks, or null if the chain is finished.
const Json& stepOf(const Player& player, const Json& chain) {
    return chain["steps"][countOf(player.tasksTaken, chain["task_id"].text())];
}

// What a task counts is either a deed, which `countDeed` counts, or one of these: "level", "cards", or
// "city_" and the id of a city, whose conquered stages count.

// Returns the city of a task "city_<id>", or null if the task counts something else or the city is unknown.
const City* cityIn(const Player& player, const std::string& counted) {
    constexpr std::string_view prefix = "city_";
    if (!counted.starts_with(prefix)) return nullptr;
    const auto city = player.cities.find(counted.substr(prefix.size()));
    return city == player.cities.end() ? nullptr : &city->second;
}

// True if the player can make progress in a task. False if the feature is still locked or if there is nothing
// left to do.
bool isWithinReach(const Player& player, const Tables& tables, const std::string& counted) {
    const auto isOpen = [&](const char* levelKey) { return player.lv >= tables.common(levelKey); };
    if (counted.starts_with("arena_")) return isOpen("open_arena_lv");
    if (counted.starts_with("duel_")) return isOpen("open_pvp_lv");
    if (counted.starts_with("war_")) return isOpen("open_invade_lv") && !player.capital_city.empty();
    if (counted.starts_with("city_")) {
        const City* city = cityIn(player, counted);
        return city && city->status != City::closed;
    }
    if (counted == "room_won") {
        return std::ranges::any_of(player.cities,
                                   [](const auto& city) { return city.second.status == City::conquered; });
    }
    if (counted == "card_raised") {
        return std::ranges::any_of(player.cards, [&](const auto& card) {
            return hasCopiesForUpgrade(tables, card.first, card.second);
        });
    }
    return true;
}

// Returns how much of what a task counts the player has done.
int progress(const Player& player, const std::string& counted) {
    if (counted == "level") return player.lv;
    if (counted == "cards") {
        return static_cast<int>(
            std::ranges::count_if(player.cards, [](const auto& card) { return card.second.num > 0; }));
    }
    // `cur_conquer` is the next stage, counted from 1, or 0 if the city is still closed.
    if (const City* city = cityIn(player, counted)) return std::max(0, city->cur_conquer - 1);
    return countOf(player.counts, counted);
}

bool isFinished(const Player& player, const Json& chain) {
    const Json& step = stepOf(player, chain);
    return step.isObject() && progress(player, chain["counts"].text()) >= step["total"].integer();
}

// Describes a task in the client's format.
Json describe(const Json& task, int current, int total, bool isCompleted, const Json& award) {
    return Json::object({{"icon", task["icon"]},
                         {"completed", isCompleted},
                         {"show_type", task["show_type"]},
                         {"task_id", task["task_id"]},
                         {"current", std::min(current, total)},
                         {"total", total},
                         {"title", task["title"]},
                         {"desc", task["desc"]},
                         {"award", award}});
}

// Returns the current step of each chain of main tasks: finished steps first, and only as many as fit on the
// screen.
Json mainTasks(const Player& player, const Tables& tables) {
    Json::List finished, running;
    for (const Json& chain : chains(tables).items()) {
        const Json& step = stepOf(player, chain);
        if (!step.isObject() || !isWithinReach(player, tables, chain["counts"].text())) continue;
        const int current = progress(player, chain["counts"].text());
        const bool isDone = isFinished(player, chain);
        Json::List& list = isDone ? finished : running;
        list.push_back(describe(chain, current, step["total"].integer(), isDone, step["award"]));
    }
    finished.insert(finished.end(), running.begin(), running.end());
    const auto shown = static_cast<std::size_t>(tables.server("main_tasks")["shown"].integer());
    if (finished.size() > shown) finished.resize(shown);
    return finished;
}

Json describe(const DailyTask& daily, const Tables& tables) {
    const Json& task = dailyTable(tables)[daily.task];
    Json shown = describe(task, daily.current, task["total"].integer(), daily.isDone,
                          tables.server("daily_tasks")["award"]);
    return shown.set("can_refresh", daily.canRefresh && !daily.isDone);
}

Json dailyTasks(const Turn& turn) {
    Json list = Json::list();
    for (const DailyTask& daily : turn.player.dailyTasks) list.add(describe(daily, turn.tables));
    return list;
}

// Returns the index of a task that the player can do and does not already have today. There always is one,
// because the table contains enough tasks that need no unlocked feature.
int drawTask(Turn& turn) {
    std::vector<int> free;
    for (int task = 0; task < static_cast<int>(dailyTable(turn.tables).size()); ++task) {
        const std::string& counted = dailyTable(turn.tables)[task]["counts"].text();
        const bool isNew = std::ranges::count(turn.player.dailyTasks, task, &DailyTask::task) == 0;
        if (isNew && isWithinReach(turn.player, turn.tables, counted)) free.push_back(task);
    }
    return turn.dice.pick(free);
}

// Adds a step to a daily task. Finished tasks are paid. If only one step is missing, the client shows a
// reminder.
void addStep(Turn& turn, DailyTask& daily) {
    ++daily.current;
    const int missing = dailyTable(turn.tables)[daily.task]["total"].integer() - daily.current;
    if (missing > 1) return;
    // The client ignores `daily_task_award` if the reply does not contain this list, which may be empty.
    Json& reminders = turn.update.member("info_daily_tasks");
    if (!reminders.isList()) reminders = Json::list();
    if (missing == 1) return reminders.add(describe(daily, turn.tables));
    daily.isDone = true;
    const Json& award = turn.tables.server("daily_tasks")["award"];
    give(turn, award);
    addAward(turn.update.member("daily_task_award"), award);
}

}  // namespace

void countDeed(Turn& turn, const char* deed) {
    ++turn.player.counts[deed];
    if (turn.player.lv < turn.tables.common("open_task_lv")) return;
    for (DailyTask& daily : turn.player.dailyTasks) {
        if (!daily.isDone && dailyTable(turn.tables)[daily.task]["counts"].text() == deed)
            addStep(turn, daily);
    }
}

void drawDailyTasks(Turn& turn) {
    turn.player.dailyTasks.clear();
    for (int i = 0; i < turn.tables.server("daily_tasks")["shown"].integer(); ++i) {
        const int task = drawTask(turn);
        turn.player.dailyTasks.push_back({.task = task});
    }
}

bool hasFinishedTask(const Player& player, const Tables& tables) {
    return std::ranges::any_of(chains(tables).items(),
                               [&](const Json& chain) { return isFinished(player, chain); });
}

void showTasks(Turn& turn) {
    turn.data.set("tasks", mainTasks(turn.player, turn.tables)).set("daily_tasks", dailyTasks(turn));
}

void getTaskAward(Turn& turn) {
    const auto& all = chains(turn.tables).items();
    const auto chain = std::ranges::find_if(
        all, [&](const Json& entry) { return entry["task_id"] == turn.request["task_id"]; });
    require(chain != all.end(), "There is no such task.");
    require(isFinished(turn.player, *chain), "This task is not finished yet.");
    const Json& step = stepOf(turn.player, *chain);
    ++turn.player.tasksTaken[(*chain)["task_id"].text()];
    give(turn, step["award"]);
    turn.data.set("tasks", mainTasks(turn.player, turn.tables));
}

void refreshDailyTask(Turn& turn) {
    // The player wanted to replace a task of yesterday, which is gone anyway.
    if (turn.isNewDay) return showTasks(turn);
    auto& daily = turn.player.dailyTasks;
    const int index = turn.integer("daily_task_index");
    require(index >= 0 && index < static_cast<int>(daily.size()), "There is no such task.");
    DailyTask& old = daily[static_cast<std::size_t>(index)];
    require(old.canRefresh && !old.isDone, "This task stays for today.");
    old = {.task = drawTask(turn), .canRefresh = false};
    showTasks(turn);
}
