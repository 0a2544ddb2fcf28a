// The tasks of a player. Each chain of main tasks has several steps, and the player claims the reward of a
// finished step. There are three daily tasks, whose rewards are given as soon as they are finished.
//
// The member "counts" of a task in the tables names what the task measures:
//     "level"      the player's level
//     "cards"      the number of different cards that the player owns
//     "city_<id>"  the conquered stages of a city
//     others       how often the player has done something, for example "war_won" (see `countDeed`)
//
// All steps of a chain measure the same thing, so each step has only a "total" and an "award". The chain has
// all other members.
#include "rules/Tasks.h"

#include <algorithm>

#include "rules/Cards.h"
#include "rules/Purse.h"

namespace {

const std::string& measureOf(const Json& task) {
    return task["counts"].text();
}

// Returns the city of a task "city_<id>". Returns null if the task measures something else, or if the player
// does not know this city yet.
const City* cityOf(const Player& player, const std::string& measure) {
    constexpr std::string_view prefix = "city_";
    if (!measure.starts_with(prefix)) return nullptr;
    const auto city = player.cities.find(measure.substr(prefix.size()));
    return city == player.cities.end() ? nullptr : &city->second;
}

// Returns the player's progress in a task, in the unit that the task measures.
int progressIn(const Player& player, const Json& task) {
    const std::string& measure = measureOf(task);
    if (measure == "level") return player.lv;
    if (measure == "cards") {
        return static_cast<int>(
            std::ranges::count_if(player.cards, [](const auto& card) { return card.second.num > 0; }));
    }
    // `cur_conquer` is the next stage, counted from 1, or 0 if the city is still closed.
    if (const City* city = cityOf(player, measure)) return std::max(0, city->cur_conquer - 1);
    return countOf(player.counts, measure);
}

// True if the player can make progress in a task. False if the feature is still locked or if there is nothing
// left to do.
bool isWithinReach(const Player& player, const Tables& tables, const Json& task) {
    const std::string& measure = measureOf(task);
    const auto isOpen = [&](const char* levelKey) { return player.lv >= tables.common(levelKey); };
    if (measure.starts_with("arena_")) return isOpen("open_arena_lv");
    if (measure.starts_with("duel_")) return isOpen("open_pvp_lv");
    if (measure.starts_with("war_")) return isOpen("open_invade_lv") && !player.capital_city.empty();
    if (measure.starts_with("city_")) {
        const City* city = cityOf(player, measure);
        return city && city->status != City::closed;
    }
    if (measure == "room_won") {
        return std::ranges::any_of(player.cities,
                                   [](const auto& city) { return city.second.status == City::conquered; });
    }
    if (measure == "card_raised") {
        return std::ranges::any_of(
            player.cards, [&](const auto& card) { return canUpgrade(tables, card.first, card.second); });
    }
    return true;
}

// Returns a task in the client's format.
Json taskForClient(const Json& task, int current, int total, bool isCompleted, const Json& award) {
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

// --- Main tasks

const Json::List& chains(const Tables& tables) {
    return tables.server("main_tasks")["chains"].items();
}

// Returns the player's current step in a chain of tasks, or null if the chain is finished.
const Json& stepOf(const Player& player, const Json& chain) {
    return chain["steps"][countOf(player.tasksTaken, chain["task_id"].text())];
}

// Refuses the request if there is no such chain.
const Json& requestedChain(const Turn& turn) {
    const Json::List& all = chains(turn.tables);
    const auto isRequested = [&](const Json& chain) { return chain["task_id"] == turn.request["task_id"]; };
    const auto chain = std::ranges::find_if(all, isRequested);
    require(chain != all.end(), "There is no such task.");
    return *chain;
}

bool isStepFinished(const Player& player, const Json& chain) {
    const Json& step = stepOf(player, chain);
    return step.isObject() && progressIn(player, chain) >= step["total"].integer();
}

// Returns the current step of each chain: finished steps first, and only as many as fit on the screen.
Json mainTasks(const Player& player, const Tables& tables) {
    Json::List finished, running;
    for (const Json& chain : chains(tables)) {
        const Json& step = stepOf(player, chain);
        const bool isFinished = isStepFinished(player, chain);
        const bool isShown = isFinished || (step.isObject() && isWithinReach(player, tables, chain));
        if (!isShown) continue;
        const int current = progressIn(player, chain), total = step["total"].integer();
        Json::List& list = isFinished ? finished : running;
        list.push_back(taskForClient(chain, current, total, isFinished, step["award"]));
    }
    Json::List tasks = std::move(finished);
    tasks.insert(tasks.end(), running.begin(), running.end());
    const auto shown = static_cast<std::size_t>(tables.server("main_tasks")["shown"].integer());
    if (tasks.size() > shown) tasks.resize(shown);
    return tasks;
}

// --- Daily tasks

// Returns the table of daily tasks. Saved players refer to its rows by index, so never reorder the rows.
const Json& dailyTable(const Tables& tables) {
    return tables.server("daily_tasks")["tasks"];
}

const Json& dailyAward(const Tables& tables) {
    return tables.server("daily_tasks")["award"];
}

Json dailyTaskForClient(const DailyTask& daily, const Tables& tables) {
    const Json& task = dailyTable(tables)[daily.task];
    Json shown =
        taskForClient(task, daily.current, task["total"].integer(), daily.isDone, dailyAward(tables));
    return shown.set("can_refresh", daily.canRefresh && !daily.isDone);
}

Json dailyTasks(const Turn& turn) {
    Json list = Json::list();
    for (const DailyTask& daily : turn.player.dailyTasks) list.add(dailyTaskForClient(daily, turn.tables));
    return list;
}

// Returns the index of a random task that the player can do and does not already have today. There always is
// one, because the table contains enough tasks that need no unlocked feature.
int drawTask(Turn& turn) {
    std::vector<int> candidates;
    const Json& tasks = dailyTable(turn.tables);
    for (int index = 0; index < static_cast<int>(tasks.size()); ++index) {
        const bool isNew = std::ranges::count(turn.player.dailyTasks, index, &DailyTask::task) == 0;
        if (isNew && isWithinReach(turn.player, turn.tables, tasks[index])) candidates.push_back(index);
    }
    return turn.dice.pick(candidates);
}

// Counts one more step towards a daily task. If only one step is left then, the client shows a reminder. If
// the task is finished, the player gets the reward.
void addStep(Turn& turn, DailyTask& daily) {
    ++daily.current;
    const int missingSteps = dailyTable(turn.tables)[daily.task]["total"].integer() - daily.current;
    if (missingSteps > 1) return;
    // The client shows a reward only if the reply also contains the list of reminders, which may be empty.
    Json& reminders = turn.update.member("info_daily_tasks");
    if (!reminders.isList()) reminders = Json::list();
    if (missingSteps == 1) {
        reminders.add(dailyTaskForClient(daily, turn.tables));
    } else {
        daily.isDone = true;
        give(turn, dailyAward(turn.tables));
        addAward(turn.update.member("daily_task_award"), dailyAward(turn.tables));
    }
}

}  // namespace

void countDeed(Turn& turn, const char* deed) {
    ++turn.player.counts[deed];
    if (turn.player.lv < turn.tables.common("open_task_lv")) return;
    for (DailyTask& daily : turn.player.dailyTasks) {
        if (!daily.isDone && measureOf(dailyTable(turn.tables)[daily.task]) == deed) addStep(turn, daily);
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
    return std::ranges::any_of(chains(tables),
                               [&](const Json& chain) { return isStepFinished(player, chain); });
}

// --- Requests

void showTasks(Turn& turn) {
    turn.data.set("tasks", mainTasks(turn.player, turn.tables)).set("daily_tasks", dailyTasks(turn));
}

void getTaskAward(Turn& turn) {
    const Json& chain = requestedChain(turn);
    require(isStepFinished(turn.player, chain), "This task is not finished yet.");
    const Json& step = stepOf(turn.player, chain);
    ++turn.player.tasksTaken[chain["task_id"].text()];
    give(turn, step["award"]);
    turn.data.set("tasks", mainTasks(turn.player, turn.tables));
}

void refreshDailyTask(Turn& turn) {
    // If a new day has begun since the client showed the tasks, the server has already replaced all of them.
    if (turn.isNewDay) return showTasks(turn);
    auto& daily = turn.player.dailyTasks;
    const int index = turn.integer("daily_task_index");
    require(index >= 0 && index < static_cast<int>(daily.size()), "There is no such task.");
    DailyTask& old = daily[static_cast<std::size_t>(index)];
    require(old.canRefresh && !old.isDone, "This task stays for today.");
    old = {.task = drawTask(turn), .canRefresh = false};
    showTasks(turn);
}
