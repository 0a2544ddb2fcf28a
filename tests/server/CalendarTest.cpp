// Tests the end of a day and of a week: daily rewards and limits, stamina, and the weekly seasons of the
// ladder and the city war. The clock starts on a Wednesday at 11:00 UTC (`testNoon`).
#include <gtest/gtest.h>

#include "JsonContains.h"
#include "RequestCases.h"
#include "StoredPlayer.h"
#include "TestClock.h"

namespace {

class Calendar : public testing::Test {
protected:
    Calendar() { client.logInAs(grownPlayer); }

    void setClock(Seconds time) { server.control("clock", Json::object({{"set", time}})); }

    TestServer server;
    TestClient client{server};
};

// A player who claims the daily rewards. If the server's clock is wrong for a while, players must neither get
// these rewards twice nor wait for months.
class WrongClock : public Calendar {
protected:
    static constexpr int all = 3, none = 0;  // results of `claimRewards`

    // Tries to claim the daily rewards. Returns how many the server has given.
    int claimRewards() {
        client.logIn();
        int given = 0;
        for (const char* path :
             {"api/activity/get_sign_award", "api/activity/get_launchgift", "api/city/get_city_award"}) {
            if (!client.ask(path).has("error_msg")) ++given;
        }
        return given;
    }
};

}  // namespace

TEST_F(WrongClock, DoesNotDelayRewardsIfItWasAheadByAYear) {
    constexpr Seconds aYearAhead = testNoon + 400 * day, corrected = testNoon + minute;
    EXPECT_EQ(claimRewards(), all);

    setClock(aYearAhead);
    EXPECT_EQ(claimRewards(), all);
    // The player must now wait for the next point of stamina and for a chest to open.
    client.ask("api/charactor/buy_stamina");
    client.ask("api/activity/open_timing_box", R"({"box_index":0})");
    client.change(R"({"stamina":10})");

    setClock(corrected);
    EXPECT_EQ(claimRewards(), none) << "today's rewards were claimed before";
    const Json player = client.logIn()["data"];
    constexpr int longestWaitForStamina = 10 * minute, longestWaitForChest = 12 * hour;
    EXPECT_LE(player["user_info"]["next_recover_stamina_time"].int64(), corrected + longestWaitForStamina);
    EXPECT_LE(player["activity"]["timingboxes"][0]["can_get_time"].int64(), corrected + longestWaitForChest);
    setClock(testNoon + day);
    EXPECT_EQ(claimRewards(), all);
}

TEST_F(WrongClock, GivesRewardsOnceIfItPassesMidnightTwice) {
    constexpr Seconds midnight = testNoon - testNoon % day + day;
    EXPECT_EQ(claimRewards(), all);
    setClock(midnight + minute);
    EXPECT_EQ(claimRewards(), all);
    setClock(midnight - minute);
    EXPECT_EQ(claimRewards(), none);
    setClock(midnight + 2 * minute);
    EXPECT_EQ(claimRewards(), none);
    setClock(midnight + day);
    EXPECT_EQ(claimRewards(), all);
}

// Days and weeks start at midnight in the server's time zone, but the client expects all times in UTC.
TEST(CalendarFunctions, WriteUtcTimesAndCountLocalDays) {
    setenv("TZ", "Honolulu10", 1);  // ten hours behind UTC
    tzset();
    EXPECT_EQ(utcText(testNoon), "2023-11-15 11:00:00");
    EXPECT_EQ(dayOf(testNoon + 22 * hour), 20231115) << "in UTC, this is already the 16th";
    EXPECT_EQ(utcText(nextMonday(testNoon)), "2023-11-20 10:00:00") << "midnight in Honolulu";
    setenv("TZ", "UTC", 1);
    tzset();
}

TEST_F(Calendar, GivesPlayersAPointOfStaminaEveryFiveMinutes) {
    constexpr int interval = 5 * minute, morePoints = 11, tooEarlyForAnother = interval / 3;
    constexpr Seconds firstPoint = testNoon + interval;
    changePlayer(client, [](Player& player) {
        player.stamina = 10;
        player.next_recover_stamina_time = firstPoint;
    });
    setClock(firstPoint + morePoints * interval + tooEarlyForAnother);
    const Json player = client.logIn()["data"]["user_info"];
    EXPECT_EQ(player["stamina"].integer(), 10 + 1 + morePoints);
    EXPECT_EQ(player["next_recover_stamina_time"].int64(), firstPoint + (morePoints + 1) * interval);
}

TEST_F(Calendar, ContinuesWithTheSameRewardAfterAMissedDay) {
    const auto activityOnDay = [&](int days) {
        setClock(testNoon + days * day);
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

TEST_F(Calendar, ResetsDailyLimits) {
    changePlayer(client, [](Player& player) {
        player.buy_stamina_cnt = 5;
        player.boughtToday = {{"item7", 5}};
        player.war.attackedToday = {"another player"};
    });
    advanceClock(server, day);
    client.logIn();
    const Player player = storedPlayer(client);
    EXPECT_EQ(player.buy_stamina_cnt, 0);
    EXPECT_TRUE(player.boughtToday.empty());
    EXPECT_TRUE(player.war.attackedToday.empty());
}

namespace {

// Two players at the end of a week. One has fought on the ladder and in the city war, the other has not. On
// the ladder, 15 is the lowest grade and 1 the highest.
class EndOfTheWeek : public Calendar {
protected:
    EndOfTheWeek() {
        idler.logInAs("{}");
        changePlayer(fighter, [](Player& player) {
            player.ladder.grade = 9;
            player.ladder.stars = 2;
            player.ladder.duels = 3;
            player.war.cup = 200;
            player.war.fights = 1;
        });
        changePlayer(idler, [](Player& player) {
            player.ladder.grade = 5;
            player.ladder.stars = 1;
            player.war.cup = 300;
        });
        advanceClock(server, week);
    }

    TestClient& fighter = client;
    TestClient idler{server};
};

}  // namespace

TEST_F(EndOfTheWeek, DemotesEachPlayerByTwoGrades) {
    const Ladder ladder = storedPlayer(fighter).ladder;
    EXPECT_EQ(ladder.grade, 9 + 2);
    EXPECT_EQ(ladder.stars, 2);
    EXPECT_EQ(ladder.duels, 0) << "the duels of each week are counted separately";
    EXPECT_EQ(storedPlayer(idler).ladder.grade, 5 + 2);
}

TEST_F(EndOfTheWeek, HalvesTheCupsAbove100) {
    EXPECT_EQ(storedPlayer(fighter).war.cup, 150);
    EXPECT_EQ(storedPlayer(idler).war.cup, 200);
}

// Without a duel in the new week, players are ranked by the points that they have kept.
TEST_F(EndOfTheWeek, KeepsTheRanking) {
    EXPECT_EQ(fighter.ask("api/pvp/top")["data"]["self_rank"], 2);
}

TEST_F(EndOfTheWeek, RewardsOnlyPlayersWhoHaveFought) {
    EXPECT_TRUE(storedPlayer(idler).mails.empty());
    const Json mails = fighter.ask("api/mail/info")["data"]["mails"];
    EXPECT_TRUE(contains(mails, Json::parse(R"([{"type":"war","award":{"diamond":100,"invade_jeton":200}},
                                                {"type":"ladder","award":{"diamond":70}}])")))
        << mails.write();
    const int diamonds = storedPlayer(fighter).diamond;
    const auto diamondsAfterClaiming = [&](int mail) {
        const Json request = Json::object({{"mail_index", mail}});
        return fighter.ask("api/mail/get_mail_award", request)["update_userInfo"]["diamond"].integer();
    };
    constexpr int warMail = 0, ladderMail = 1;
    EXPECT_EQ(diamondsAfterClaiming(ladderMail), diamonds + 70);
    EXPECT_EQ(diamondsAfterClaiming(warMail), diamonds + 70 + 100);
}

TEST(Restart, EndsAWeekThatRanOutWhileTheServerWasOff) {
    TestServer server;
    TestClient client(server);
    client.logInAs(R"({"war":{"cup":300}})");
    server.terminate();
    TestServer threeWeeksLater(
        {"--data", server.data.path.string(), "--now", std::to_string(testNoon + 3 * week)});
    threeWeeksLater.killAndRestart();  // must not end the same week again
    TestClient sameClient(threeWeeksLater);
    sameClient.uid = client.uid;
    EXPECT_EQ(storedPlayer(sameClient).war.cup, 200) << "half of the cups above 100, taken once";
}
