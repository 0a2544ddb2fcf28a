// Tests the choice of daily tasks. Players get three tasks a day and may replace each of them once.
#include <gtest/gtest.h>

#include <set>

#include "StoredPlayer.h"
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

constexpr const char* beginner = R"({"lv":4})";
constexpr int draws = 30;  // enough to almost certainly include every possible task

}  // namespace

TEST_F(DailyTasks, AreThreeDifferentTasks) {
    for (int i = 0; i < draws; ++i) {
        client.logInAs(beginner);
        EXPECT_EQ(idsOf(today()).size(), 3u);
        EXPECT_EQ(idsOf(replaceSecondTask()).size(), 3u);
    }
}

TEST_F(DailyTasks, NeverRequireALockedFeature) {
    std::set<std::string> drawn;
    for (int i = 0; i < draws; ++i) {
        client.logInAs(beginner);
        drawn.merge(idsOf(today()));
        drawn.merge(idsOf(replaceSecondTask()));
    }
    EXPECT_GT(drawn.size(), 3u);
    const char *needsChallengeRooms = "Aday2", *needsLadder = "Iday3", *needsArena = "Gday4";
    for (const char* task : {needsChallengeRooms, needsLadder, needsArena})
        EXPECT_FALSE(drawn.contains(task)) << task;
}

TEST_F(DailyTasks, DoNotRequireALevelUpIfNoCardCanReachTheNextLevel) {
    constexpr const char* levelUpACard = "Aday6";
    constexpr int highestLevel = 15;
    client.logInAs(R"({"lv":40})");
    changePlayer(client, [](Player& player) {
        for (const char* card : {"1_card", "2_card", "3_card"}) player.cards[card].lv = highestLevel;
        player.cards["6_card"].lv = highestLevel - 1;  // lacks copies for the next level
    });
    for (int i = 0; i < draws; ++i) {
        advanceClock(server, day);
        const std::set<std::string> tasks = idsOf(today());
        EXPECT_EQ(tasks.size(), 3u);
        EXPECT_FALSE(tasks.contains(levelUpACard));
    }
}

// After midnight, the client still shows yesterday's tasks. If the player tries to replace one, the server
// replaces nothing and sends the new tasks. After that, replacing works as usual.
TEST_F(DailyTasks, AreNotReplacedBeforeThePlayerHasSeenThem) {
    client.logInAs(beginner);
    advanceClock(server, day);
    const Json newTasks = replaceSecondTask();
    EXPECT_TRUE(newTasks[1]["can_refresh"].flag());
    EXPECT_EQ(client.askAgain()["data"]["daily_tasks"], newTasks) << "the same reply to a repeated request";

    const Json afterReplacing = replaceSecondTask();
    EXPECT_FALSE(afterReplacing[1]["can_refresh"].flag());
    EXPECT_EQ(client.askAgain()["data"]["daily_tasks"], afterReplacing);
}
