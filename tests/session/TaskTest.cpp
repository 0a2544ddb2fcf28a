// The page with the player's tasks: claiming awards, and the way to the screen on which a task can be done.
#include <optional>
#include <set>

#include "AwardFixture.h"
#include "engine/base/Format.h"

namespace {

class TaskTest : public AwardFixture {
protected:
    void TearDown() override { expectServerAgrees(); }

    void openTasks() {
        requests->send_taskInfo();
        awaitStage(Stage::Tasks);
        play(1);
    }
    // Opens the page with only two tasks: one without a button, and this one.
    void openTasksWith(const char* taskId) {
        auto* task = autoreleased(new TaskInfo);
        task->taskId = taskId;
        game->taskList = {};
        game->taskList.pushBack(autoreleased(new TaskInfo));
        game->taskList.pushBack(task);
        open(Stage::Tasks);
    }
};

TEST_F(TaskTest, TappingAnUnfinishedTaskOpensItsScreen) {
    constexpr int ladder = 0;
    // The player has visited this arena before. The tasks must still lead to the right type of fight.
    constexpr int eliteArena = ArenaOpponent::Player;
    const struct {
        const char *feature, *taskId;  // the first letter of the id stands for the feature
        int stage;
        int arena = eliteArena;
    } cases[] = {
        {"the first city", "F00", Stage::ConquestMap},
        {"an unknown city", "F99", Stage::Tasks},
        {"the arena", "G", Stage::ArenaDraft, ArenaOpponent::Computer},
        {"the arena", "H", Stage::ArenaDraft, ArenaOpponent::Computer},
        {"the ladder", "I", Stage::TeamFormation, ladder},
        {"the ladder", "c", Stage::TeamFormation, ladder},
        {"the city war", "K", Stage::CityWar},
        {"the city war", "b", Stage::CityWar},
        {"anything else", "A", Stage::Tasks},
        {"no feature", "", Stage::Tasks},
    };
    changeAndLogIn(R"({"cities":{"0":{"status":1,"cur_conquer":1}},"capital_city":"0"})");
    for (const auto& one : cases) {
        SCOPED_TRACE(std::string(one.feature) + " " + one.taskId);
        game->arenaSubMode = eliteArena;
        openTasksWith(one.taskId);
        tap(goButton);
        play(2);
        EXPECT_EQ(stage(), one.stage);
        EXPECT_EQ(game->arenaSubMode, one.arena);
    }
}

class ClaimedTaskTest : public TaskTest {
protected:
    // Returns the index of a completed task: the second one, if possible, so that both buttons are tested.
    std::optional<size_t> completedTask() const {
        const auto& tasks = game->taskList;  // the completed tasks come first
        if (tasks.size() > 1 && tasks[1]->completed) return 1;
        if (!tasks.empty() && tasks[0]->completed) return 0;
        return {};
    }
    void claim(size_t index) const {
        constexpr Vec2 claimButtons[] = {{1120, 570}, {1120, 400}};
        const TaskInfo* task = game->taskList[index];
        // Tasks to win fights can pay tokens of the city war, which `ownedInGame` does not contain.
        const bool paysOnlyTokens = task->taskId == "Kwin";
        const bool mayPayTokens = task->taskId.ends_with("win");
        const Belongings before = ownedInGame();
        const std::string promised = promisedBeside(task->title);
        tap(claimButtons[index]);
        play(0.5f);
        EXPECT_EQ(textIn(awardText), promised);
        EXPECT_TRUE(paysOnlyTokens || ownedInGame() != before);
        if (!mayPayTokens) expectShownAward(before);
        closeAward();
    }
};

TEST_F(ClaimedTaskTest, EachTypeOfTaskPaysThePromisedAward) {
    constexpr int mostClaims = 20;  // Some tasks can be claimed several times, once for each of their steps.
    const std::pair<const char*, const char*> tasks[] = {
        {"Acard", R"({"cards":{"1_card":{"num":1},"2_card":{"num":1},"3_card":{"num":1},"5_card":{"num":1},
                               "6_card":{"num":1},"9_card":{"num":1}}})"},
        {"Alv", R"({"lv":20})"},
        {"F00s", R"({"capital_city":"0","cities":{"0":{"status":2,"cur_conquer":9}}})"},
        {"Gwin", R"({"counts":{"arena_won":1}})"},
        {"Iwin", R"({"counts":{"duel_won":1}})"},
        {"Kwin", R"({"counts":{"war_won":1}})"},
    };
    std::set<std::string> expected, claimed;
    for (const auto& [task, recordThatCompletesIt] : tasks) {
        expected.insert(task);
        change(recordThatCompletesIt);
    }
    openTasks();
    for (int i = 0; i < mostClaims; ++i) {
        const std::optional<size_t> index = completedTask();
        if (!index) break;
        const std::string task = game->taskList[*index]->taskId;
        SCOPED_TRACE(task);
        claimed.insert(task);
        claim(*index);
    }
    EXPECT_EQ(claimed, expected);
}

TEST_F(TaskTest, EachDailyTaskCanBeReplacedOnce) {
    change(R"({"dailyTasks":[{"task":1,"canRefresh":true},{"task":0,"canRefresh":true}]})");
    openTasks();
    tapAndWait(dailyTab);
    // The button belongs to the last task that can still be replaced.
    for (int index : {1, 0}) {
        const std::string before = game->dailyTaskList[index]->taskId;
        tapAndWait(replaceTaskButton);
        EXPECT_NE(game->dailyTaskList[index]->taskId, before);
    }
    EXPECT_FALSE(isShown(replaceTaskButton));
}

}  // namespace
