// Which daily tasks the server draws. A player gets three of them each day and may replace each once.
#include <gtest/gtest.h>

#include <set>

#include "TestClock.h"

namespace {

class DailyTasks : public testing::Test {
protected:
    // Asks the server to replace the second task, and returns the tasks in its reply.
    Json replaceSecondTask() {
        return client.ask("api/task/refresh_daily_task", R"({"daily_task_index":1})")["data"]["daily_tasks"];
    }
    Json today() { return client.ask("api/task/info")["data"]["daily_tasks"]; }

    static std::set<std::string> idsOf(const Json& tasks) {
        std::set<std::string> ids;
        for (const Json& task : tasks.items()) ids.insert(task["task_id"].text());
        return ids;
    }

    TestServer server;
    TestClient client{server};
};

constexpr int draws = 30;  // enough to draw each possible task almost certainly

}  // namespace

TEST_F(DailyTasks, AreThreeDifferentTasks) {
    for (int i = 0; i < draws; ++i) {
        client.logInAs(R"({"lv":4})");
        EXPECT_EQ(idsOf(today()).size(), 3u);
        EXPECT_EQ(idsOf(replaceSecondTask()).size(), 3u);
    }
}

TEST_F(DailyTasks, NeverRequireALockedFeature) {
    std::set<std::string> drawn;
    for (int i = 0; i < draws; ++i) {
        client.logInAs(R"({"lv":4})");
        drawn.merge(idsOf(today()));
        drawn.merge(idsOf(replaceSecondTask()));
    }
    EXPECT_GT(drawn.size(), 3u);
    for (const auto& [task, feature] :
         {std::pair("Aday2", "challenge rooms"), {"Iday3", "the ladder"}, {"Gday4", "the arena"}})
        EXPECT_FALSE(drawn.contains(task)) << "needs " << feature;
}

// Three cards have reached the highest level, 15. The fourth lacks copies for the next level.
TEST_F(DailyTasks, DoNotRequireALevelUpIfNoCardCanReachTheNextLevel) {
    client.logInAs(
        R"({"lv":40,"cards":{"1_card":{"lv":15},"2_card":{"lv":15},"3_card":{"lv":15},"6_card":{"lv":14}}})");
    for (int i = 0; i < draws; ++i) {
        advanceClock(server, day);
        const std::set<std::string> tasks = idsOf(today());
        EXPECT_EQ(tasks.size(), 3u);
        EXPECT_FALSE(tasks.contains("Aday6")) << "the task to level up a card";
    }
}

// After midnight, the client still shows yesterday's tasks. If the player tries to replace one, the server
// replaces nothing and sends the new tasks. After that, replacing works as usual.
TEST_F(DailyTasks, AreNotReplacedBeforeThePlayerHasSeenThem) {
    client.logInAs(R"({"lv":4})");
    advanceClock(server, day);
    const Json newTasks = replaceSecondTask();
    EXPECT_TRUE(newTasks[1]["can_refresh"].flag());
    EXPECT_EQ(client.askAgain()["data"]["daily_tasks"], newTasks) << "the same reply to a repeated request";

    const Json afterReplacing = replaceSecondTask();
    EXPECT_FALSE(afterReplacing[1]["can_refresh"].flag());
    EXPECT_EQ(client.askAgain()["data"]["daily_tasks"], afterReplacing);
}
