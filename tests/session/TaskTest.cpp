// The page with the player's tasks: claiming awards, and the way to the screen on which a task can be done.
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
    constexpr int eliteArena = ArenaOpponent::Player;  // as after an earlier visit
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

TEST_F(TaskTest, EachTypeOfTaskPaysThePromisedAward) {
    constexpr Vec2 claims[] = {{1120, 570}, {1120, 400}};  // the buttons of the first two tasks
    constexpr const char* taskForWar = "Kwin";  // pays tokens, which `ownedInGame` does not contain
    change(R"({"capital_city":"0","counts":{"arena_won":1,"duel_won":1,"war_won":1},
               "cities":{"0":{"status":2,"cur_conquer":9}},
               "cards":{"1_card":{"num":1},"2_card":{"num":1},"3_card":{"num":1},"5_card":{"num":1},
                        "6_card":{"num":1},"9_card":{"num":1}}})");
    openTasks();
    std::set<std::string> claimed;
    for (int i = 0; i < 20 && game->taskList.front()->completed; ++i) {
        // Claims the second task, if possible, to test both buttons.
        const size_t index = game->taskList.size() > 1 && game->taskList[1]->completed ? 1 : 0;
        const std::string task = game->taskList[index]->taskId;
        SCOPED_TRACE(task);
        claimed.insert(task);
        const Belongings before = ownedInGame();
        const std::string promised = promisedBeside(game->taskList[index]->title);
        tap(claims[index]);
        play(0.5f);
        EXPECT_EQ(textIn(awardText), promised);
        EXPECT_TRUE(task == taskForWar || ownedInGame() != before);
        if (!task.ends_with("win")) expectShownAward(before);
        closeAward();
    }
    EXPECT_EQ(claimed, (std::set<std::string>{"Acard", "Alv", "F00s", "Gwin", "Iwin", taskForWar}));
}

TEST_F(TaskTest, EachDailyTaskCanBeReplacedOnce) {
    change(R"({"dailyTasks":[{"task":1,"canRefresh":true},{"task":0,"canRefresh":true}]})");
    openTasks();
    tapAndWait(dailyTab);
    for (int lowest : {1, 0}) {  // the lowest task that can still be replaced
        const std::string before = game->dailyTaskList[lowest]->taskId;
        tapAndWait(replaceTaskButton);
        EXPECT_NE(game->dailyTaskList[lowest]->taskId, before);
    }
    EXPECT_FALSE(isShown(replaceTaskButton));
}

}  // namespace
