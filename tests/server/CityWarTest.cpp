// The war between the players' cities: the search for an opponent, attacks, revenge, the ranking and the
// history.
#include <gtest/gtest.h>

#include "JsonContains.h"
#include "RequestCases.h"
#include "StoredPlayer.h"
#include "TestClock.h"

namespace {

constexpr const char* team = R"({"team_index":0,"buff_city":"0","new_team":["1_card","2_card","",""]})";

constexpr int cupsForVictory = 15, cupsForDefence = 10;
constexpr int warCoinsForDefence = 15;
constexpr int stolenGold = 500, stolenCups = 5;

// Three players who may attack each other. Only Cobb has chosen defenders, so the others find him first.
class CityWar : public testing::Test {
protected:
    CityWar() {
        logIn(tansy, "Tansy");
        logIn(cobb, "Cobb");
        logIn(osric, "Osric");
        cobb.ask("api/invade/set_watch_team", R"({"team_index":"0","new_team":["1_card","","3_card",""]})");
    }

    static void logIn(TestClient& client, const char* name) {
        client.logInAs(grownPlayer);
        changePlayer(client, [&](Player& player) { player.name = name; });
    }
    // Searches for an opponent and returns their name, or "a bot". The names of bots are random.
    static std::string searchOpponent(TestClient& player) {
        const Json reply = player.ask("api/invade/find_opponent");
        const bool isBot = player.stored()["war"]["opponent"]["uid"].text().empty();
        return isBot ? "a bot" : reply["data"]["opponent"]["name"].text();
    }
    // Starts an attack and returns the reply, which describes the defenders.
    static Json attackCobb(TestClient& raider) {
        EXPECT_EQ(searchOpponent(raider), "Cobb");
        return raider.ask("api/invade/start_invade", team);
    }
    static Json winAttack(TestClient& raider) {
        return raider.ask("api/invade/end_invade", R"({"win":true})");
    }
    static void loseAttack(TestClient& raider) { raider.ask("api/invade/end_invade", R"({"win":false})"); }
    // Attacks the player of the oldest entry in the victim's history.
    static Json startRevenge(TestClient& victim) {
        return victim.ask("api/invade/start_defense", Json::parse(team).set("history_index", 0));
    }

    static int gold(TestClient& player) { return storedPlayer(player).coin; }
    static int cups(TestClient& player) { return storedPlayer(player).war.cup; }
    // Each victory with a card raises its favour.
    static int victoriesOfFirstCard(TestClient& player) { return storedPlayer(player).cards["1_card"].exp; }
    static bool hasNews(TestClient& player) {
        return player.ask("api/invade/info")["data"]["has_new_history"].flag();
    }
    // Opens the history, which also marks it as read.
    static Json readHistory(TestClient& player) {
        return player.ask("api/invade/history")["data"]["history"];
    }
    // Protects the player from attacks for eight hours, as a defeat does.
    static void giveShield(TestClient& client) {
        changePlayer(client, [](Player& player) { player.war.shield = testNoon + 8 * hour; });
    }

    TestServer server;
    TestClient tansy{server}, cobb{server}, osric{server};
};

}  // namespace

TEST_F(CityWar, AnAttackerSeesTheChosenDefenders) {
    changePlayer(cobb, [](Player& player) {
        player.nature[0] = 3;
        // The capital's flag would be "1", but Cobb has chosen the flag "0".
        player.capital_city = "1";
        player.cities["1"].status = City::conquered;
    });
    const Json start = attackCobb(tansy);
    const Json defenders = Json::parse(R"({
        "team":["1_card","","3_card",""], "card_lv":[3,1,1,1], "card_favor":[0,0], "nature_0":3,
        "team_index":"0", "team_index_lv":1, "city_lv":1})");
    EXPECT_TRUE(contains(start["data"]["enemy"], defenders)) << start.write();
}

// Both raiders find and attack the same player before one of them has won.
TEST_F(CityWar, OnlyTheFirstVictoryCostsTheVictimGoldAndCups) {
    const int goldBefore = gold(cobb), cupsBefore = cups(cobb);
    for (TestClient* raider : {&tansy, &osric}) attackCobb(*raider);
    for (TestClient* raider : {&tansy, &osric}) {
        const int raidersCups = cups(*raider);
        winAttack(*raider);
        EXPECT_EQ(cups(*raider), raidersCups + cupsForVictory);
        EXPECT_EQ(victoriesOfFirstCard(*raider), 1);
    }
    EXPECT_EQ(gold(cobb), goldBefore - stolenGold);
    EXPECT_EQ(cups(cobb), cupsBefore - stolenCups);
}

TEST_F(CityWar, AVictimSeesTheAttacksInTheHistory) {
    for (TestClient* raider : {&tansy, &osric}) attackCobb(*raider);
    for (TestClient* raider : {&tansy, &osric}) winAttack(*raider);
    EXPECT_TRUE(hasNews(cobb));
    const Json history = readHistory(cobb);
    EXPECT_FALSE(hasNews(cobb));
    ASSERT_EQ(history.size(), 2u);
    EXPECT_EQ(history[0]["name"], "Tansy");
    EXPECT_EQ(history[0]["status"], int{WarLog::lost});
    EXPECT_EQ(history[0]["lose_coin"], stolenGold);
    EXPECT_FALSE(history[0].has("answered")) << "Cobb can still take revenge";
    EXPECT_EQ(history[1]["name"], "Osric");
    EXPECT_EQ(history[1]["status"], int{WarLog::lost});
}

// A uid is all that a guest needs to log in.
TEST_F(CityWar, KeepsTheUidsOfBothPlayersSecret) {
    const std::string received = attackCobb(tansy).write() + winAttack(tansy).write();
    EXPECT_EQ(received.find(cobb.uid), std::string::npos);
    EXPECT_EQ(readHistory(cobb).write().find(tansy.uid), std::string::npos);
    EXPECT_EQ(startRevenge(cobb).write().find(tansy.uid), std::string::npos);
}

TEST_F(CityWar, AVictimCanTakeRevengeOnce) {
    attackCobb(tansy);
    winAttack(tansy);
    EXPECT_EQ(startRevenge(cobb)["data"]["enemy"]["team"][0], "1_card");
    EXPECT_TRUE(cobb.ask("api/invade/end_defense", R"({"win":true})")["data"]["cup"].isInt());
    EXPECT_EQ(victoriesOfFirstCard(cobb), 1) << "revenge raises the cards' favour, too";
    EXPECT_EQ(readHistory(cobb)[0]["answered"], true);
    EXPECT_TRUE(startRevenge(cobb).has("error_msg")) << "only once";

    // An attack made in revenge cannot be avenged in turn.
    const Json history = readHistory(tansy);
    ASSERT_EQ(history.size(), 1u);
    EXPECT_EQ(history[0]["name"], "Cobb");
    EXPECT_EQ(history[0]["status"], int{WarLog::lost});
    EXPECT_EQ(history[0]["answered"], true);
    EXPECT_TRUE(startRevenge(tansy).has("error_msg"));
}

TEST_F(CityWar, SearchingAgainIsFreeIfSomebodyElseHasDefeatedTheOpponent) {
    EXPECT_EQ(searchOpponent(osric), "Cobb");
    giveShield(cobb);
    EXPECT_EQ(osric.ask("api/invade/start_invade", team)["error_msg"],
              "This city is protected. Search for another.");
    const Json war = osric.ask("api/invade/info")["data"];
    EXPECT_FALSE(war.has("opponent"));
    EXPECT_EQ(war["refresh_coin"], 0);
    const int goldBefore = gold(osric);
    EXPECT_EQ(searchOpponent(osric), "a bot");
    EXPECT_EQ(gold(osric), goldBefore);
}

TEST_F(CityWar, SearchingAgainIsFreeIfThePreviousOpponentWasABot) {
    giveShield(cobb);
    EXPECT_EQ(searchOpponent(osric), "a bot");
    const int goldBefore = gold(osric);
    changePlayer(cobb, [](Player& player) { player.war.shield = 0; });
    EXPECT_EQ(searchOpponent(osric), "Cobb");
    EXPECT_EQ(gold(osric), goldBefore);
}

TEST_F(CityWar, SearchingAgainCostsGoldIfThePreviousOpponentWasAPlayer) {
    EXPECT_EQ(searchOpponent(osric), "Cobb");
    const int goldBefore = gold(osric);
    EXPECT_EQ(searchOpponent(osric), "a bot") << "nobody is found twice in a row";
    EXPECT_LT(gold(osric), goldBefore);
}

// The number of cups to lose depends on the player's own cups, which may change during the attack.
TEST_F(CityWar, ADefeatCostsAsManyCupsAsPromised) {
    searchOpponent(osric);
    const Json promised = osric.ask("api/invade/info")["data"]["opponent"]["lose_award"]["cup"];
    osric.ask("api/invade/start_invade", team);
    changePlayer(osric, [](Player& player) { player.war.cup = 600; });
    loseAttack(osric);
    EXPECT_EQ(cups(osric), 600 - promised.integer());
}

TEST_F(CityWar, ASuccessfulDefenceIsRewardedAtOnceAndAtTheEndOfTheWeek) {
    const int cupsBefore = cups(cobb);
    attackCobb(osric);
    loseAttack(osric);
    EXPECT_EQ(readHistory(cobb)[0]["win_invade_jeton"], warCoinsForDefence);
    EXPECT_EQ(cups(cobb), cupsBefore + cupsForDefence);

    advanceClock(server, week);
    cobb.logIn();
    EXPECT_EQ(cobb.ask("api/mail/info")["data"]["mails"][0]["type"], "war");
    EXPECT_FALSE(hasNews(cobb)) << "the weekly reward is not a part of the war's history";
}

TEST_F(CityWar, AVictimCanFindTheAttackerButNotViceVersa) {
    attackCobb(osric);
    loseAttack(osric);
    EXPECT_EQ(searchOpponent(osric), "a bot") << "a player can be attacked once a day";
    EXPECT_EQ(searchOpponent(cobb), "Osric")
        << "players who attack can be attacked without choosing defenders";
}

// Guests who left after a minute still have all the cups that players start with. They must not be ranked
// above a player who has fought and lost some.
TEST(WarRanking, LeavesOutInactivePlayers) {
    TestServer server;
    for (int i = 0; i < 5; ++i) TestClient(server).logIn();
    TestClient fighter(server);
    fighter.logInAs(grownPlayer);
    changePlayer(fighter, [](Player& player) {
        player.war.cup = 95;
        player.war.fights = 1;
    });
    EXPECT_EQ(fighter.ask("api/invade/info")["data"]["cup_rank"], 1);

    const auto mails = [&] { return fighter.ask("api/mail/info")["data"]["mails"]; };
    advanceClock(server, week);
    EXPECT_EQ(mails().size(), 1);
    EXPECT_EQ(mails()[0]["award"]["diamond"], 100);
    advanceClock(server, week);
    EXPECT_EQ(mails().size(), 1) << "no mail for a week without fights";
}

// Without a limit, the history of an inactive player would grow with every attack.
TEST(WarHistory, KeepsOnlyTheLatestAttacks) {
    constexpr std::size_t mostStored = 200, mostShown = 30;
    TestServer server;
    TestClient raider(server), victim(server);
    raider.logInAs(grownPlayer);
    victim.logInAs(grownPlayer);
    const Json::List earlierAttacks(mostStored + 300, Json::object());
    victim.change(Json::object({{"war", Json::object({{"log", earlierAttacks}})}}).write());

    // An attack that the raider loses or abandons is added to the victim's history.
    const struct {
        const char *event, *path;
        int level;  // the raider's level, by which the test recognises the attack
    } defeats[] = {
        {.event = "the raider reports a defeat", .path = "api/invade/end_invade", .level = 21},
        {.event = "the raider closes the game and later opens the war screen",
         .path = "api/invade/info",
         .level = 22},
    };
    for (const auto& defeat : defeats) {
        SCOPED_TRACE(defeat.event);
        changePlayer(raider, [&](Player& player) {
            player.lv = defeat.level;
            player.battle.type = Battle::invasion;
            player.battle.opponent = Json::object({{"uid", victim.uid}});
        });
        raider.ask(defeat.path, R"({"win":false})");
        const std::vector<WarLog> log = storedPlayer(victim).war.log;
        ASSERT_EQ(log.size(), mostStored);
        EXPECT_EQ(log.back().lv, defeat.level);
    }
    EXPECT_EQ(victim.ask("api/invade/history")["data"]["history"].size(), mostShown);
}

TEST(WarDefenders, UseTheCapitalsFlagByDefault) {
    TestServer server;
    TestClient client(server);
    client.logInAs(grownPlayer);
    changePlayer(client, [](Player& player) {
        player.capital_city = "1";
        for (const char* city : {"1", "2"}) player.cities[city].status = City::conquered;
    });
    EXPECT_EQ(client.ask("api/invade/info")["data"]["watch_team_index"], "1");
    for (const char* flag : {"0", "2"}) {
        client.ask("api/invade/set_watch_team",
                   Json::object({{"team_index", flag}, {"new_team", Json::list({"1_card", "", "", ""})}}));
        EXPECT_EQ(client.ask("api/invade/info")["data"]["watch_team_index"], flag);
    }
}
