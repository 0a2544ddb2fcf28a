#include "rules/Tasks.h"

#include <algorithm>

#include "rules/Cards.h"
#include "rules/Purse.h"

namespace {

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

// True if the player can do what a task counts. False if the feature is still locked or if there is nothing
// left to do.
bool isWithinReach(const Player& player, const Tables& tables, const std::string& counts) {
    constexpr std::pair<std::string_view, const char*> levels[] = {
        {"arena_", "open_arena_lv"}, {"duel_", "open_pvp_lv"}, {"war_", "open_invade_lv"}};
    for (const auto& [deeds, level] : levels) {
        if (!counts.starts_with(deeds)) continue;
        return player.lv >= tables.common(level) && (deeds != "war_" || !player.capital_city.empty());
    }
    if (counts == "room_won") {
        return std::ranges::any_of(player.cities,
                                   [](const auto& city) { return city.second.status == City::conquered; });
    }
    if (counts == "card_raised") {
        return std::ranges::any_of(
            player.cards, [&](const auto& card) { return canUpgrade(tables, card.first, card.second); });
    }
    if (!counts.starts_with("city_")) return true;
    const auto city = player.cities.find(counts.substr(5));
    return city != player.cities.end() && city->second.status != City::closed;
}

// Returns how often the player has done what a task counts, or how far the player has come.
int progress(const Player& player, const std::string& counts) {
    if (counts == "level") return player.lv;
    if (counts == "cards") {
        return static_cast<int>(
            std::ranges::count_if(player.cards, [](const auto& card) { return card.second.num > 0; }));
    }
    if (counts.starts_with("city_")) {
        const auto city = player.cities.find(counts.substr(5));
        return city == player.cities.end() ? 0 : std::max(0, city->second.cur_conquer - 1);
    }
    return countOf(player.counts, counts);
}

bool isFinished(const Player& player, const Json& chain) {
    const Json& step = stepOf(player, chain);
    return step.isObject() && progress(player, chain["counts"].text()) >= step["total"].integer();
}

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
        const int total = step["total"].integer();
        const bool isFinished = current >= total;
        Json::List& list = isFinished ? finished : running;
        list.push_back(describe(chain, current, total, isFinished, step["award"]));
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

// Returns a task that the player can do and does not already have today.
int drawTask(Turn& turn) {
    std::vector<int> free;
    for (int task = 0; task < static_cast<int>(dailyTable(turn.tables).size()); ++task) {
        const std::string& counts = dailyTable(turn.tables)[task]["counts"].text();
        if (std::ranges::count(turn.player.dailyTasks, task, &DailyTask::task) == 0 &&
            isWithinReach(turn.player, turn.tables, counts)) {
            free.push_back(task);
        }
    }
    return turn.dice.pick(free);
}

// Adds a step to a daily task. Finished tasks are paid. If only one step is missing, the client shows a
// reminder.
void addStep(Turn& turn, DailyTask& daily) {
    ++daily.current;
    const int missing = dailyTable(turn.tables)[daily.task]["total"].integer() - daily.current;
    if (missing > 1) return;
    // Even if nothing is added to this list, the client needs it to show the reward.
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
    const int place = turn.integer("daily_task_index");
    require(place >= 0 && place < static_cast<int>(daily.size()), "There is no such task.");
    DailyTask& old = daily[static_cast<std::size_t>(place)];
    require(old.canRefresh && !old.isDone, "This task stays for today.");
    old = {.task = drawTask(turn), .canRefresh = false};
    showTasks(turn);
}
