#include <gtest/gtest.h>

#include "RequestCases.h"
#include "TestServer.h"

namespace {

constexpr const char* team = R"({"team_index":0,"buff_city":"0","new_team":["1_card","2_card","",""]})";
constexpr const char* revengeForFirstAttack =
    R"({"team_index":0,"buff_city":"0","new_team":["1_card","2_card","",""],"history_index":0})";

// Three players who may attack each other. Only Cobb has chosen defenders, so the others find him first.
class CityWar : public testing::Test {
protected:
    CityWar() {
        for (const auto& [player, name] :
             {std::pair(&tansy, "Tansy"), {&cobb, "Cobb the Real"}, {&osric, "Osric"}}) {
            player->logInAs(grownPlayer);
            player->change(
                Json::object({{"name", name}, {"nature", Json::list({3, 0, 0, 0, 0, 0})}}).write());
        }
        // The defenders' flag is not the one of the capital.
        cobb.change(R"({"capital_city":"1","cities":{"1":{"status":2}}})");
        cobb.ask("api/invade/set_watch_team", R"({"team_index":"0","new_team":["1_card","","3_card",""]})");
    }

    // Searches for an opponent and returns their name.
    static std::string find(TestClient& player) {
        return player.ask("api/invade/find_opponent")["data"]["opponent"]["name"].text();
    }
    static void attack(TestClient& raider, bool isWon) {
        find(raider);
        raider.ask("api/invade/start_invade", team);
        raider.ask("api/invade/end_invade", Json::object({{"win", isWon}}));
    }
    static Json historyOf(TestClient& player) { return player.ask("api/invade/history")["data"]["history"]; }

    TestServer server;
    TestClient tansy{server}, cobb{server}, osric{server};
};

}  // namespace

// Both raiders find and attack the same player before one of them has won.
TEST_F(CityWar, OnlyTheFirstVictoryCostsTheVictimGoldAndCups) {
    const int startGold = cobb.stored()["coin"].integer();
    constexpr int startCups = 100;
    std::string received;
    for (TestClient* raider : {&tansy, &osric}) {
        EXPECT_EQ(find(*raider), "Cobb the Real");
        const Json start = raider->ask("api/invade/start_invade", team);
        EXPECT_TRUE(contains(start["data"]["enemy"],
                             Json::parse(R"({"team":["1_card","","3_card",""],"card_lv":[3,1,1,1],
                                 "card_favor":[0,0],"nature_0":3,"team_index":"0","team_index_lv":1,"city_lv":1})")))
            << start.write();
        received += start.write();
    }
    for (TestClient* raider : {&tansy, &osric}) {
        received += raider->ask("api/invade/end_invade", R"({"win":true})").write();
        EXPECT_EQ(raider->stored()["war"]["cup"].integer(), startCups + 15);
        EXPECT_EQ(raider->stored()["cards"]["1_card"]["exp"], 1) << "a victory raises the cards' favour";
    }
    EXPECT_EQ(cobb.stored()["coin"].integer(), startGold - 500);
    EXPECT_EQ(cobb.stored()["war"]["cup"].integer(), startCups - 5);
    EXPECT_EQ(cobb.ask("api/invade/info")["data"]["has_new_history"], true);
    const Json history = historyOf(cobb);
    // Status 0 means that Cobb lost. An attack without "answered" still allows revenge.
    EXPECT_TRUE(contains(
        history,
        Json::parse(
            R"([{"status":0,"name":"Tansy","lose_coin":500,"answered":null},{"status":0,"name":"Osric"}])")))
        << history.write();
    EXPECT_EQ(cobb.ask("api/invade/info")["data"]["has_new_history"], false);
    EXPECT_EQ(received.find(cobb.uid), std::string::npos) << "uids are secret";
    EXPECT_EQ(history.write().find(tansy.uid), std::string::npos);
}

TEST_F(CityWar, AVictimCanTakeRevengeOnce) {
    attack(tansy, true);
    const Json start = cobb.ask("api/invade/start_defense", revengeForFirstAttack);
    EXPECT_EQ(start["data"]["enemy"]["team"][0], "1_card");
    EXPECT_EQ(start.write().find(tansy.uid), std::string::npos);
    EXPECT_TRUE(cobb.ask("api/invade/end_defense", R"({"win":true})")["data"]["cup"].isInt());
    EXPECT_EQ(cobb.stored()["cards"]["1_card"]["exp"], 1) << "revenge raises the cards' favour, too";
    EXPECT_EQ(historyOf(cobb)[0]["answered"], true);
    EXPECT_TRUE(cobb.ask("api/invade/start_defense", revengeForFirstAttack).has("error_msg"));

    // The other player cannot answer to revenge.
    EXPECT_TRUE(
        contains(historyOf(tansy), Json::parse(R"([{"name":"Cobb the Real","status":0,"answered":true}])")));
    EXPECT_TRUE(tansy.ask("api/invade/start_defense", revengeForFirstAttack).has("error_msg"));
}

TEST_F(CityWar, ASearchIsFreeIfTheLastOpponentHasBeenDefeated) {
    EXPECT_EQ(find(osric), "Cobb the Real");
    // Somebody else defeats Cobb, who then has a shield for eight hours.
    cobb.change(Json::object({{"war", Json::object({{"shield", testNoon + 8 * 3600}})}}).write());
    EXPECT_EQ(osric.ask("api/invade/start_invade", team)["error_msg"],
              "This city is protected. Search for another.");
    const Json war = osric.ask("api/invade/info")["data"];
    EXPECT_FALSE(war.has("opponent"));
    EXPECT_EQ(war["refresh_coin"], 0);
    const int gold = osric.stored()["coin"].integer();
    EXPECT_NE(find(osric), "Cobb the Real") << "this must be a bot";
    EXPECT_EQ(osric.stored()["coin"].integer(), gold);
}

TEST_F(CityWar, SearchingAgainIsFreeOnlyAfterABot) {
    cobb.change(Json::object({{"war", Json::object({{"shield", testNoon + 8 * 3600}})}}).write());
    EXPECT_NE(find(osric), "Cobb the Real") << "this must be a bot";
    const int gold = osric.stored()["coin"].integer();
    cobb.change(R"({"war":{"shield":0}})");
    EXPECT_EQ(find(osric), "Cobb the Real");
    EXPECT_EQ(osric.stored()["coin"].integer(), gold) << "the search after a bot is free";
    EXPECT_NE(find(osric), "Cobb the Real") << "nobody is found twice in a row";
    EXPECT_LT(osric.stored()["coin"].integer(), gold) << "the search after a player costs gold";
}

TEST_F(CityWar, ADefeatCostsAsManyCupsAsPromised) {
    find(osric);
    const Json promised = osric.ask("api/invade/info")["data"]["opponent"]["lose_award"]["cup"];
    osric.ask("api/invade/start_invade", team);
    osric.change(R"({"war":{"cup":600}})");
    osric.ask("api/invade/end_invade", R"({"win":false})");
    EXPECT_EQ(osric.stored()["war"]["cup"].integer(), 600 - promised.integer());
}

TEST_F(CityWar, ASuccessfulDefenceIsRewarded) {
    const int cups = cobb.stored()["war"]["cup"].integer();
    attack(osric, false);
    EXPECT_EQ(historyOf(cobb)[0]["win_invade_jeton"], 15);
    EXPECT_EQ(cobb.stored()["war"]["cup"].integer(), cups + 10);
    EXPECT_NE(find(osric), "Cobb the Real") << "a player can be attacked once a day";
    EXPECT_EQ(find(cobb), "Osric") << "players who attack can be attacked without choosing defenders";

    // Players who have only defended are rewarded at the end of the week, too. They get a mail, but the war
    // history shows no news.
    server.control("clock", Json::object({{"add", 7 * 24 * 3600}}));
    cobb.logIn();
    EXPECT_EQ(cobb.ask("api/mail/info")["data"]["mails"][0]["type"], "war");
    EXPECT_EQ(cobb.ask("api/invade/info")["data"]["has_new_history"], false);
}

// Guests who left after a minute still have all the cups that players start with.
TEST(WarRanking, LeavesOutInactivePlayers) {
    TestServer server;
    for (int i = 0; i < 5; ++i) TestClient(server).logIn();
    TestClient fighter(server);
    fighter.logInAs(grownPlayer);
    fighter.change(R"({"war":{"cup":95,"fights":1}})");
    EXPECT_EQ(fighter.ask("api/invade/info")["data"]["cup_rank"], 1);

    const Json oneWeek = Json::object({{"add", 7 * 24 * 3600}});
    server.control("clock", oneWeek);
    const Json mails = fighter.ask("api/mail/info")["data"]["mails"];
    EXPECT_EQ(mails.size(), 1);
    EXPECT_EQ(mails[0]["award"]["diamond"], 100);
    server.control("clock", oneWeek);
    EXPECT_EQ(fighter.ask("api/mail/info")["data"]["mails"].size(), 1) << "no mail for a week without fights";
}

// Otherwise, each attack on an inactive player would cost the server more than the last one.
TEST(WarHistory, HasALimit) {
    TestServer server;
    TestClient raider(server), sleeper(server);
    raider.logInAs(grownPlayer);
    sleeper.logInAs(grownPlayer);
    sleeper.change(
        Json::object({{"war", Json::object({{"log", Json::List(500, Json::object({{"lv", 7}}))}})}}).write());
    // A raider reports a defeat, or closes the game and later opens the war screen. Both add an attack to the
    // sleeper's history. The raider's level shows that it is the newest entry.
    int level = 20;
    for (const char* path : {"api/invade/end_invade", "api/invade/info"}) {
        ++level;
        raider.change(Json::object({{"lv", level}}).write());
        raider.change(R"({"battle":{"type":"invade","opponent":{"uid":")" + sleeper.uid + R"("}}})");
        raider.ask(path, R"({"win":false})");
        const Json log = sleeper.stored()["war"]["log"];
        EXPECT_EQ(log.size(), 200) << "the limit for storing attacks";
        EXPECT_EQ(log.items().back()["lv"], level);
    }
    EXPECT_EQ(sleeper.ask("api/invade/history")["data"]["history"].size(), 30)
        << "the limit for showing them";
}

TEST(WarDefenders, UseTheCapitalsFlagByDefault) {
    TestServer server;
    TestClient client(server);
    client.logInAs(grownPlayer);
    client.change(R"({"capital_city":"1","cities":{"1":{"status":2},"2":{"status":2}}})");
    EXPECT_EQ(client.ask("api/invade/info")["data"]["watch_team_index"], "1");
    for (const char* flag : {"0", "2"}) {
        client.ask("api/invade/set_watch_team",
                   Json::object({{"team_index", flag}, {"new_team", Json::list({"1_card", "", "", ""})}}));
        EXPECT_EQ(client.ask("api/invade/info")["data"]["watch_team_index"], flag);
    }
}
