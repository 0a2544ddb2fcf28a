#include <gtest/gtest.h>

#include <set>

#include "RequestCases.h"
#include "TestServer.h"
#include "server/store/Clock.h"

namespace {

constexpr int day = 24 * 3600;

}  // namespace

// If the server's clock is wrong for a while, players must neither get daily rewards twice nor wait for
// months.
TEST(Calendar, IgnoresDaysFromAWrongClock) {
    TestServer server;
    TestClient client(server);
    client.logInAs(grownPlayer);
    const auto setClock = [&](std::int64_t time) { server.control("clock", Json::object({{"set", time}})); };
    // Tries to claim the daily rewards. Returns how many the server has given.
    const auto claimRewards = [&] {
        client.logIn();
        int given = 0;
        for (const char* path :
             {"api/activity/get_sign_award", "api/activity/get_launchgift", "api/city/get_city_award"}) {
            if (!client.ask(path).has("error_msg")) ++given;
        }
        return given;
    };
    constexpr int all = 3, none = 0;
    EXPECT_EQ(claimRewards(), all);

    // The clock is ahead by more than a year, and the player does something that has to wait for its end.
    setClock(testNoon + 400 * day);
    EXPECT_EQ(claimRewards(), all);
    client.ask("api/charactor/buy_stamina");
    client.ask("api/activity/open_timing_box", R"({"box_index":0})");
    client.change(R"({"stamina":10})");
    // Then somebody corrects it.
    setClock(testNoon + 60);
    EXPECT_EQ(claimRewards(), none);
    const Json player = client.logIn()["data"];
    EXPECT_LE(player["user_info"]["next_recover_stamina_time"].int64(), testNoon + 60 + 10 * 60);
    EXPECT_LE(player["activity"]["timingboxes"][0]["can_get_time"].int64(), testNoon + 60 + day / 2);
    setClock(testNoon + day);
    EXPECT_EQ(claimRewards(), all);

    // The clock goes back past midnight, so midnight comes twice.
    constexpr std::int64_t midnight = testNoon - testNoon % day + 2 * day;
    setClock(midnight + 60);
    EXPECT_EQ(claimRewards(), all);
    setClock(midnight - 60);
    EXPECT_EQ(claimRewards(), none);
    setClock(midnight + 120);
    EXPECT_EQ(claimRewards(), none);
    setClock(midnight + day);
    EXPECT_EQ(claimRewards(), all);
}

TEST(Calendar, WritesTimesInUtcAndCountsLocalDays) {
    setenv("TZ", "Honolulu10", 1);
    tzset();
    EXPECT_EQ(utcText(testNoon), "2023-11-15 11:00:00");
    EXPECT_EQ(dayOf(testNoon + 22 * 3600), 20231115) << "days are in the server's time zone";
    EXPECT_EQ(utcText(nextMonday(testNoon)), "2023-11-20 10:00:00") << "and so are weeks";
    setenv("TZ", "UTC", 1);
    tzset();
}

TEST(Calendar, RestoresAPointOfStaminaEveryFiveMinutes) {
    TestServer server;
    TestClient client(server);
    client.logInAs(grownPlayer);
    constexpr std::int64_t firstPoint = testNoon + 300;
    client.change(Json::object({{"stamina", 10}, {"next_recover_stamina_time", firstPoint}}).write());
    server.control("clock", Json::object({{"set", firstPoint + 11 * 300 + 100}}));
    const Json player = client.logIn()["data"]["user_info"];
    EXPECT_EQ(player["stamina"].integer(), 10 + 12);
    EXPECT_EQ(player["next_recover_stamina_time"].int64(), firstPoint + 12 * 300);
}

TEST(Calendar, KeepsTheRewardOfAMissedDay) {
    TestServer server;
    TestClient client(server);
    client.logInAs(grownPlayer);
    const auto activityOnDay = [&](int days) {
        server.control("clock", Json::object({{"set", testNoon + days * day}}));
        return client.logIn()["data"]["activity"];
    };
    int nextReward = 1;
    for (int days = 0; days < 8; ++days) {
        const Json activity = activityOnDay(days);
        EXPECT_EQ(activity["sign"]["now_sign_day"].integer(), nextReward);
        EXPECT_EQ(activity["launchgift"]["now_gift_index"].text(), std::to_string(nextReward));
        const bool isMissed = days == 1;
        if (isMissed) continue;
        client.ask("api/activity/get_sign_award");
        client.ask("api/activity/get_launchgift");
        ++nextReward;
    }
    const Json activity = activityOnDay(8);
    EXPECT_EQ(activity["sign"]["now_sign_day"].integer(), 1)
        << "this calendar starts again after seven rewards";
    EXPECT_FALSE(activity.has("launchgift")) << "new players get only seven gifts";
}

TEST(Calendar, ResetsDailyLimits) {
    TestServer server;
    TestClient client(server);
    client.logInAs(grownPlayer);
    client.change(R"({"buy_stamina_cnt":5,"boughtToday":{"item7":5},"war":{"attackedToday":["x"]}})");
    server.control("clock", Json::object({{"add", day}}));
    client.logIn();
    const Json player = client.stored();
    EXPECT_EQ(player["buy_stamina_cnt"].integer(), 0);
    EXPECT_TRUE(player["boughtToday"].empty());
    EXPECT_TRUE(player["war"]["attackedToday"].empty());
}

// At the end of the week, the ladder and the war take back a part of all progress, and reward those who
// fought.
TEST(Calendar, EndsEachWeekOfTheLadderAndTheWar) {
    TestServer server;
    TestClient active(server), resting(server);
    active.logInAs(grownPlayer);
    active.change(R"({"ladder":{"grade":9,"stars":2,"duels":3},"war":{"cup":200,"fights":1}})");
    resting.logInAs(R"({"ladder":{"grade":5,"stars":1},"war":{"cup":300}})");
    server.control("clock", Json::object({{"add", 7 * day}}));
    EXPECT_TRUE(contains(active.stored(),
                         Json::parse(R"({"ladder":{"grade":11,"stars":2,"duels":0},"war":{"cup":150}})")));
    EXPECT_TRUE(contains(resting.stored(), Json::parse(R"({"ladder":{"grade":7},"war":{"cup":200}})")));
    EXPECT_EQ(active.ask("api/pvp/top")["data"]["self_rank"], 2)
        << "earned points count in the new week, too";

    EXPECT_TRUE(resting.stored()["mails"].empty()) << "there is no reward without a fight";
    const Json mails = active.ask("api/mail/info")["data"]["mails"];
    EXPECT_TRUE(contains(mails, Json::parse(R"([{"type":"war","award":{"diamond":100,"invade_jeton":200}},
                                                {"type":"ladder","award":{"diamond":70}}])")))
        << mails.write();
    const int diamonds = active.stored()["diamond"].integer();
    const auto diamondsAfterClaiming = [&](const char* mail) {
        return active.ask("api/mail/get_mail_award", mail)["update_userInfo"]["diamond"].integer();
    };
    EXPECT_EQ(diamondsAfterClaiming(R"({"mail_index":1})"), diamonds + 70);
    EXPECT_EQ(diamondsAfterClaiming(R"({"mail_index":0})"), diamonds + 70 + 100);
}

TEST(Calendar, EndsTheWeekWhenTheServerStartsAgain) {
    TestServer server;
    TestClient client(server);
    client.logInAs(R"({"war":{"cup":300}})");
    server.terminate();
    TestServer later(
        {"--data", server.data.path.string(), "--now", std::to_string(testNoon + 21 * 24 * 3600)});
    later.killAndRestart();
    TestClient back(later);
    back.uid = client.uid;
    EXPECT_EQ(back.stored()["war"]["cup"].integer(), 200) << "the week ended once";
}

TEST(Calendar, DailyTasksOnlyNeedUnlockedFeatures) {
    TestServer server;
    TestClient client(server);
    std::set<std::string> asked;
    for (int i = 0; i < 30; ++i) {
        client.logInAs(R"({"lv":4})");
        const Json drawn = client.ask("api/task/info")["data"]["daily_tasks"];
        const Json other = client.ask("api/task/refresh_daily_task", R"({"daily_task_index":1})")["data"];
        EXPECT_EQ(drawn.size(), 3);
        for (const Json& task : drawn.items()) asked.insert(task["task_id"].text());
        std::set<std::string> today;
        for (const Json& task : other["daily_tasks"].items()) today.insert(task["task_id"].text());
        EXPECT_EQ(today.size(), 3u) << "no task appears twice";
        asked.insert(other["daily_tasks"][1]["task_id"].text());
    }
    EXPECT_GT(asked.size(), 3);
    // Challenge rooms, the ladder and the arena are still locked.
    for (const char* closed : {"Aday2", "Iday3", "Gday4"}) EXPECT_FALSE(asked.contains(closed)) << closed;

    // All cards have reached the highest level or lack copies for the next one.
    client.logInAs(
        R"({"lv":40,"cards":{"1_card":{"lv":15},"2_card":{"lv":15},"3_card":{"lv":15},"6_card":{"lv":14}}})");
    for (int i = 0; i < 30; ++i) {
        server.control("clock", Json::parse(R"({"add":86400})"));
        EXPECT_EQ(client.ask("api/task/info").write().find("Aday6"), std::string::npos) << "raise a card";
    }
}

// The player wanted to replace one of yesterday's tasks.
TEST(Calendar, ReplacingYesterdaysTaskKeepsTheNewTasks) {
    TestServer server;
    TestClient client(server);
    client.logInAs(R"({"lv":4})");
    server.control("clock", Json::parse(R"({"add":86400})"));
    for (const bool isSeen : {false, true}) {
        const Json tasks = client.ask("api/task/refresh_daily_task", R"({"daily_task_index":1})")["data"];
        EXPECT_EQ(tasks["daily_tasks"][1]["can_refresh"].flag(), !isSeen);
        EXPECT_EQ(client.askAgain()["data"], tasks) << "the reply was lost";
    }
}

TEST(Calendar, MailsWithPurchasedRewardsAreKeptLonger) {
    TestServer server;
    TestClient client(server);
    client.logInAs(grownPlayer);
    // The mailbox is full, so mails without a reward are deleted.
    Json::List letters(60, Json::object({{"id", 900}, {"expires", 1800000000}}));
    letters[0].set("award", Json::object({{"coin", 1}}));
    client.change(Json::object({{"mails", letters}}).write());
    client.ask("api/shop/shopping",
               R"({"shop_type":"diamond","index":"1","payway":"test","orderid":"order 1"})");
    server.control("clock", Json::object({{"add", 60 * 24 * 3600}}));
    client.logIn();
    const Json mails = client.ask("api/mail/info")["data"]["mails"];
    EXPECT_EQ(mails[0]["type"], "first_charge") << mails.write();
    EXPECT_EQ(mails.size(), 60);
    EXPECT_EQ(mails.items().back()["award"]["coin"], 1);
    EXPECT_EQ(
        client.ask("api/mail/get_mail_award", R"({"mail_index":59})")["update_userInfo"]["coin"].integer(),
        50001);
    EXPECT_EQ(client.ask("api/mail/get_mail_award", R"({"mail_index":0})")["update_userInfo"]["coin"], 52001);
}

TEST(Calendar, MailsWithRewardsWaitForWeeks) {
    TestServer server;
    TestClient client(server);
    client.logIn();
    // An older server has stored all mails for only 30 days.
    const auto letter = [](const char* type) {
        return Json::object({{"id", 3},
                             {"type", type},
                             {"created", testNoon},
                             {"expires", testNoon + 30 * 24 * 3600},
                             {"award", Json::object({{"coin", 1}})}});
    };
    client.change(Json::object({{"mails", Json::list({letter("war"), letter("city_0")})},
                                {"counts", Json::object({{"mails", 3}})}})
                      .write());
    client.ask("api/charactor/init_charactor", R"({"name":"Tansy","picture":1})");
    server.control("clock", Json::object({{"add", 40 * 24 * 3600}}));
    client.logIn();
    const Json mails = client.ask("api/mail/info")["data"]["mails"];
    ASSERT_EQ(mails.size(), 3) << mails.write();
    EXPECT_EQ(mails[0]["type"], "welcome");
    EXPECT_EQ(mails[0]["award"], Json::parse(R"({"coin":300,"diamond":50})"));
    EXPECT_EQ(mails[1]["type"], "city_0");
    EXPECT_EQ(mails[2]["type"], "war") << "its reward is not in the tables";
    EXPECT_EQ(client.ask("api/mail/get_mail_award", R"({"mail_index":0})")["update_userInfo"]["coin"], 800)
        << "the mail's own reward";
}

TEST(Calendar, AFullMailboxDeletesExpiredMailsFirst) {
    TestServer server;
    TestClient client(server);
    client.logIn();
    const auto mailWithGold = [](int id, int days) {
        return Json::object(
            {{"id", id}, {"expires", testNoon + days * 24 * 3600}, {"award", Json::object({{"coin", 1}})}});
    };
    Json letters = Json::list();
    // An older server has stored this one for only a month.
    letters.add(mailWithGold(1, -1).set("type", "city_0").set("created", testNoon - 31 * 24 * 3600));
    for (int id = 2; id <= 60; ++id) letters.add(mailWithGold(id, id == 30 ? -1 : 5));  // mail 30 has expired
    client.change(Json::object({{"mails", letters}}).write());
    client.ask("api/charactor/init_charactor", R"({"name":"Tansy","picture":1})");
    const Json stored = client.stored()["mails"];
    EXPECT_EQ(stored.size(), 60) << "the new mail has taken the place of mail 30";
    EXPECT_EQ(stored[0]["id"], 1) << "mails with a reward are now kept for a year";
}

// The player comes back after a hundred days, and the client still shows the rewards of the old event.
TEST(Calendar, SendsUnclaimedRewardsOfAnEventByMail) {
    TestServer server;
    TestClient client(server);
    client.logInAs(grownPlayer);
    client.change(R"({"drawnCards":70,"drawAwardsTaken":[1]})");
    client.logIn();
    server.control("clock", Json::parse(R"({"add":8640000})"));
    EXPECT_EQ(client.ask("api/activity/get_gachaward", R"({"step":0})")["error_msg"],
              "This event is over. Your rewards are in your mail.");
    EXPECT_EQ(client.stored()["mails"].items().back()["type"], "draws");
    EXPECT_EQ(client.ask("api/mail/info")["data"]["mails"][0]["award"],
              Json::parse(R"({"coin":300,"diamond":60})"));
    EXPECT_TRUE(client.stored()["drawAwardsTaken"].empty());
}
