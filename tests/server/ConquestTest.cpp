// The conquest: the stages, rooms and chests of the cities, and the stamina that battles cost.
#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "ConquestBattle.h"
#include "RequestCases.h"
#include "StoredPlayer.h"

namespace {

class Conquest : public testing::Test {
protected:
    Conquest() { client.logInAs(grownPlayer); }

    TestServer server;
    TestClient client{server};
};

}  // namespace

// --- Stages and cities

// No player can win a battle within seconds by hand, so such a victory is rejected as cheating. Tutorial
// battles may be short.
TEST(ConquestWithoutTestMode, RejectsVictoriesThatComeTooSoon) {
    const std::vector<std::string> defaultOptions;
    constexpr bool isTestMode = false;  // in test mode, the server believes every victory
    TestServer server(defaultOptions, isTestMode);
    TestClient client(server);
    client.logIn();
    finishTutorial(client);
    startNextStage(client, "0");
    EXPECT_FALSE(reportVictory(client, "0")["update_userInfo"].has("cities"));

    startNextStage(client, "0");
    constexpr auto shortestBattle = std::chrono::seconds(5);
    std::this_thread::sleep_for(shortestBattle + std::chrono::seconds(1));
    EXPECT_EQ(reportVictory(client, "0")["update_userInfo"]["cities"]["0"]["cur_conquer"], 2);
}

namespace {

// The player has only conquered the first city, "0".
class LaterCities : public testing::Test {
protected:
    LaterCities() {
        client.logInAs(R"({"lv":40,"coin":50000})");
        changePlayer(client, [](Player& player) { player.cities["0"].status = City::conquered; });
    }

    bool open(const char* city) {
        return !client.ask("api/city/open_city", Json::object({{"city_id", city}})).has("error_msg");
    }

    TestServer server;
    TestClient client{server};
};

}  // namespace

TEST_F(LaterCities, OpenInOrder) {
    std::string opened;
    for (const char* city : {"4", "2", "1", "3", "2", "4", "3", "4"}) {  // some attempts come too early
        if (open(city)) opened += city;
    }
    EXPECT_EQ(opened, "1234");
}

namespace {

// A player who has just won the last stage of the first city. The card in the team was one victory away from
// the next level of favour.
class LastStage : public testing::Test {
protected:
    LastStage() {
        client.logInAs("{}");
        changePlayer(client, [](Player& player) {
            player.cities["0"].cur_conquer = 8;
            player.cards["1_card"].exp = 9;
            player.guidesDone = {"gacha", "cards"};
        });
        startNextStage(client, "0");
        update = reportVictory(client, "0")["update_userInfo"];
    }

    TestServer server;
    TestClient client{server};
    Json update;  // the changes to the player
};

}  // namespace

TEST_F(LastStage, OpensTheFirstChallengeRoom) {
    const Json& city = update["cities"]["0"];
    EXPECT_EQ(city["status"], int{City::conquered});
    EXPECT_EQ(city["cur_conquer"], 9);
    const Json& floors = city["challenge"];
    EXPECT_EQ(floors["1"]["status"], int{Floor::open});
    EXPECT_EQ(floors["1"]["remian_award_cnt"], 3) << "the chest of the floor can be opened three times";
    EXPECT_EQ(floors["1"]["rooms"]["1"]["status"], int{Room::open});
    EXPECT_EQ(floors["1"]["rooms"]["2"]["status"], int{Room::locked});
    for (const char* floor : {"2", "4"}) EXPECT_EQ(floors[floor]["status"], int{Floor::locked});
}

TEST_F(LastStage, BringsAPackAndTheCardsOfTheCity) {
    EXPECT_EQ(update["items"]["gachacoin_item"], 1);
    EXPECT_EQ(update["cards"]["29_card"]["num"], 0) << "the player can now summon this card";
    EXPECT_FALSE(update["cards"].has("9_card"));
}

TEST_F(LastStage, RaisesTheFavourOfTheTeam) {
    EXPECT_EQ(update["cards"]["1_card"]["exp"], 10);
    EXPECT_EQ(update["cards"]["1_card"]["favor"], 1);
}

TEST_F(LastStage, StartsTheGuideToTheCityAndSendsAMail) {
    EXPECT_EQ(update["guide_flags"]["city"], 1);
    EXPECT_EQ(client.ask("api/mail/info")["data"]["mails"][0]["sender"], "The Bellringers");
}

// --- Stamina

// A player who closes the game or gives up gets back the battle's stamina, minus one point.
TEST_F(Conquest, ReturnsMostOfTheStaminaIfThePlayerClosesTheGame) {
    const auto stamina = [&] { return storedPlayer(client).stamina; };
    const int beforeBattle = stamina();
    startNextStage(client, "1");
    const int price = beforeBattle - stamina();
    EXPECT_GT(price, 1);
    client.logIn();  // the game starts again
    const int afterReturn = stamina();
    EXPECT_EQ(afterReturn, beforeBattle - 1);
    startNextStage(client, "1");
    EXPECT_EQ(stamina(), afterReturn - price) << "the next battle costs the full price again";
}

// If the client has only lost the connection, it logs in again and then reports the victory.
TEST_F(Conquest, ReturnsNoStaminaIfTheVictoryIsReportedAfterASecondLogin) {
    startNextStage(client, "1");
    const int afterStart = storedPlayer(client).stamina;
    client.logIn();
    reportVictory(client, "1");
    EXPECT_EQ(storedPlayer(client).stamina, afterStart);
}

// --- Chests

namespace {

// The player has completed a floor of challenge rooms and not opened its chest yet.
class FloorChest : public Conquest {
protected:
    FloorChest() {
        changePlayer(client, [](Player& player) { floorOf(player).status = Floor::completed; });
    }

    static Floor& floorOf(Player& player) { return player.cities["0"].floors["1"]; }
    Json openFloorChest() {
        return client.ask("api/dungeon/get_challenge_floor_award", R"({"city_id":"0","floor":"1"})");
    }
};

}  // namespace

// If the battle still counted, winning it would complete the floor again and earn the next chest.
TEST_F(FloorChest, CancelsTheUnfinishedBattleOnTheSameFloor) {
    changePlayer(client, [](Player& player) {
        floorOf(player).rooms["5"].status = Room::open;
        player.battle.type = Battle::challenge;
        player.battle.city = "0";
        player.battle.floor = "1";
        player.battle.room = "5";
        player.battle.team = {"1_card"};
    });
    EXPECT_TRUE(openFloorChest().has("update_userInfo"));
    const Json end =
        client.ask("api/dungeon/end", R"({"dungeon_type":"challenge","win":true,"city_id":"0"})");
    EXPECT_EQ(end["error_code"].integer(), RequestCase::sendsToLogin);
    Player player = storedPlayer(client);
    EXPECT_EQ(floorOf(player).status, Floor::open) << "the floor is not completed";
}

TEST_F(FloorChest, CountsForTheSameDailyTaskAsTheCapitalsChest) {
    constexpr int openTwoChests = 6;
    changePlayer(client, [](Player& player) { player.dailyTasks = {{.task = openTwoChests}}; });
    const auto chestsOpened = [&] { return storedPlayer(client).dailyTasks[0].current; };
    openFloorChest();
    EXPECT_EQ(chestsOpened(), 1);
    openFloorChest();
    EXPECT_EQ(chestsOpened(), 1) << "the chest was already empty";
    const Json reply = client.ask("api/city/get_city_award");
    EXPECT_EQ(reply["update_userInfo"]["daily_task_award"]["diamond"], 10);
}
