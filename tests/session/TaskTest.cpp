// The page with the player's tasks: claiming awards, and the way to the screen on which a task can be done.
#include <optional>
#include <set>

#include "AwardFixture.h"

namespace {

class TaskTest : public AwardFixture {
protected:
    void openTasks() {
        constexpr float secondsUntilTasksRest = 1;
        requests->send_taskInfo();
        awaitStage(Stage::Tasks);
        play(secondsUntilTasksRest);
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
    // The values of `arenaSubMode`. Tasks must lead to the right type of fight even after a visit to the
    // Elite Arena.
    constexpr int ladder = 0, normalArena = ArenaOpponent::Computer, eliteArena = ArenaOpponent::Player;
    constexpr int firstStage = 1;
    constexpr float secondsUntilNextScreen = 2;
    const struct {
        const char *feature, *taskId;  // the first letter of the id stands for the feature
        int screen;
        int arena = eliteArena;
    } cases[] = {
        {.feature = "the first city", .taskId = "F00", .screen = Stage::ConquestMap},
        {.feature = "an unknown city", .taskId = "F99", .screen = Stage::Tasks},
        {.feature = "the arena", .taskId = "G", .screen = Stage::ArenaDraft, .arena = normalArena},
        {.feature = "the arena", .taskId = "H", .screen = Stage::ArenaDraft, .arena = normalArena},
        {.feature = "the ladder", .taskId = "I", .screen = Stage::TeamFormation, .arena = ladder},
        {.feature = "the ladder", .taskId = "c", .screen = Stage::TeamFormation, .arena = ladder},
        {.feature = "the city war", .taskId = "K", .screen = Stage::CityWar},
        {.feature = "the city war", .taskId = "b", .screen = Stage::CityWar},
        {.feature = "anything else", .taskId = "A", .screen = Stage::Tasks},
        {.feature = "no feature", .taskId = "", .screen = Stage::Tasks},
    };
    change(R"({"capital_city":"0"})");
    changeAndLogIn(withCity("0", CityStatus::BeingConquered, firstStage));
    for (const auto& one : cases) {
        SCOPED_TRACE(std::string(one.feature) + " " + one.taskId);
        game->arenaSubMode = eliteArena;
        openTasksWith(one.taskId);
        tap(goButton);
        play(secondsUntilNextScreen);
        EXPECT_EQ(stage(), one.screen);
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
        // `ownedInGame` does not contain the tokens of the city war.
        const bool paysOnlyTokens = task->taskId == "Kwin";
        const bool paysTokens = paysOnlyTokens || task->taskId == "Gwin";
        const Belongings before = ownedInGame();
        const std::string promised = promisedBeside(task->title);
        tap(claimButtons[index]);
        awaitShown(closeGiftButton);
        EXPECT_EQ(textIn(awardText), promised);
        EXPECT_TRUE(paysOnlyTokens || ownedInGame() != before);
        if (!paysTokens) expectShownAward(before);
        closeAward();
    }
};

TEST_F(ClaimedTaskTest, EachTypeOfTaskPaysThePromisedAward) {
    constexpr int mostClaims = 20;  // Some tasks can be claimed several times, once for each of their steps.
    constexpr int afterLastStage = 9;
    const struct {
        const char* id;
        std::string completedBy;  // a change to the player's record
    } tasks[] = {
        {.id = "Acard", .completedBy = R"({"cards":{"1_card":{"num":1},"2_card":{"num":1},"3_card":{"num":1},
                                     "5_card":{"num":1},"6_card":{"num":1},"9_card":{"num":1}}})"},
        {.id = "Alv", .completedBy = R"({"lv":20})"},
        {.id = "F00s", .completedBy = withCity("0", CityStatus::Conquered, afterLastStage)},
        {.id = "Gwin", .completedBy = R"({"counts":{"arena_won":1}})"},
        {.id = "Iwin", .completedBy = R"({"counts":{"duel_won":1}})"},
        {.id = "Kwin", .completedBy = R"({"counts":{"war_won":1}})"},
    };
    std::set<std::string> expected, claimed;
    for (const auto& task : tasks) {
        expected.insert(task.id);
        change(task.completedBy);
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
