// The conquest: a new player's tutorial battles, and then the stages, rooms and chests of the cities.
//
// In the records of cities, floors and rooms, the "status" is 0 (closed), 1 (open) or 2 (conquered, completed
// or passed). "cur_conquer" is the next stage of a city; the lessons of the tutorial have negative numbers.
#include "ConquestBattle.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "JsonContains.h"
#include "RequestCases.h"

namespace {

void finishLesson(TestClient& client, int number) {
    EXPECT_GT(reportVictory(client)["data"]["exp"].integer(), 0);
    client.ask("api/charactor/set_newbie_step", Json::object({{"step", number}}));
}
void finishTutorial(TestClient& client) {
    int number = 0;
    for (const char* lesson : {firstLesson, secondLesson, thirdLesson}) {
        startLesson(client, lesson);
        finishLesson(client, ++number);
    }
}

class NewPlayer : public testing::Test {
protected:
    NewPlayer() : login(client.logIn()["data"]) {}

    TestServer server;
    TestClient client{server};
    const Json login;
};

class Conquest : public testing::Test {
protected:
    Conquest() { client.logInAs(grownPlayer); }

    TestServer server;
    TestClient client{server};
};

// In `part`, null stands for a member that the reply must not contain.
void expectPart(const Json& reply, const char* part) {
    EXPECT_TRUE(contains(reply, Json::parse(part))) << reply.write() << "\nwanted " << part;
}

}  // namespace

// --- The tutorial

TEST_F(NewPlayer, GetsAllTablesAndSomeGold) {
    EXPECT_EQ(login["update_configs"].size(), 18u);
    expectPart(login["user_info"], R"({"name":"","newbie_step":0,"lv":1,"coin":500,"stamina":60})");
}

TEST_F(NewPlayer, ChoosesANameAndGetsAMail) {
    EXPECT_EQ(client.ask("api/charactor/get_names")["data"]["names"].size(), 10u) << "suggestions";
    expectPart(client.ask("api/charactor/init_charactor", R"({"name":"Tansy","picture":1})"),
               R"({"update_userInfo":{"name":"Tansy","picture":1}})");
    expectPart(client.ask("api/mail/info"), R"({"data":{"mails":[{"award":{"coin":300,"diamond":50}}]}})");

    const Json secondLogin = client.logIn()["data"];
    EXPECT_EQ(secondLogin["user_info"]["name"], "Tansy");
    EXPECT_FALSE(secondLogin.has("update_configs")) << "the client already has the tables";
}

TEST_F(NewPlayer, IsRewardedOnceForALesson) {
    expectPart(
        startLesson(client, firstLesson),
        R"({"data":{"battle":1,"enemy_team":["53_card"],"enemy_lv":[1],"enemy_favor":0,"enemy_nature":0}})");
    expectPart(
        reportVictory(client),
        R"({"data":{"exp":8,"coin":100},"update_userInfo":{"coin":600,"cities":{"0":{"cur_conquer":1}}}})");

    expectPart(startLesson(client, firstLesson), R"({"data":{"battle":2,"enemy_team":["53_card"]}})");
    expectPart(reportVictory(client), R"({"data":{"coin":null},"update_userInfo":{"coin":600}})");
}

TEST_F(NewPlayer, PlaysTheLessonsInOrder) {
    startLesson(client, firstLesson);
    finishLesson(client, 1);
    EXPECT_EQ(startLesson(client, thirdLesson)["error_code"].integer(), RequestCase::staysOnScreen)
        << "the second lesson comes first";
    expectPart(startLesson(client, secondLesson),
               R"({"update_userInfo":{"cities":{"0":{"cur_conquer":-6}}}})");
    finishLesson(client, 2);
    expectPart(startLesson(client, thirdLesson),
               R"({"data":{"enemy_team":["53_card","53_card","53_card","53_card"]}})");
    expectPart(reportVictory(client),
               R"({"data":{"card":[["4_card",1]],"item":[["gachacoin_item",1]]},
            "update_userInfo":{"newbie_step":null,"cards":{"4_card":{"num":1}},"guide_flags":{"conquer":1}}})");
}

TEST_F(NewPlayer, IsGuidedToTheFirstCityAndTheFirstPack) {
    constexpr int tutorialDone = 8;
    finishTutorial(client);
    EXPECT_EQ(client.logIn()["data"]["user_info"]["newbie_step"], tutorialDone);
    // The client reports the end of the guide to the conquest.
    expectPart(client.ask("api/charactor/turn_guide_flags", R"({"flag":"conquer"})"),
               R"({"update_userInfo":{"guide_flags":null}})");

    // The first victory starts the guide to the card packs.
    expectPart(startNextStage(client, "0"), R"({"data":{"enemy_team":["53_card","53_card"]}})");
    expectPart(reportVictory(client, "0"),
               R"({"update_userInfo":{"cities":{"0":{"cur_conquer":2}},"guide_flags":{"gacha":1}}})");
    // The first pack is the same for everybody.
    expectPart(client.ask("api/gacha/gacha", R"({"gacha_type":"coin"})"),
               R"({"data":{"get_cards":["5_card","29_card","9_card"]},
                   "update_userInfo":{"cards":{"5_card":{"num":1},"29_card":{"num":1},"9_card":{"num":1}}}})");
}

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

TEST_F(Conquest, UnlocksCitiesInOrder) {
    // A new player, who has conquered only the first city.
    client.logInAs(R"({"lv":40,"coin":50000,"cities":{"0":{"status":2}}})");
    std::string opened;
    for (const char* city : {"4", "2", "1", "3", "2", "4", "3", "4"}) {  // some attempts come too early
        const Json reply = client.ask("api/city/open_city", Json::object({{"city_id", city}}));
        if (!reply.has("error_msg")) opened += city;
    }
    EXPECT_EQ(opened, "1234");
}

TEST_F(Conquest, UnlocksRoomsAndCardsAfterTheLastStageOfACity) {
    // A new player, who is fighting for the last stage of the first city.
    client.logInAs(
        R"({"cities":{"0":{"cur_conquer":8}},"cards":{"1_card":{"exp":9}},"guidesDone":["gacha","cards"],
        "battle":{"type":"conquer","city":"0","stage":8,"stamina":5,"team":["1_card","","",""]}})");
    const Json update = reportVictory(client, "0")["update_userInfo"];
    expectPart(update["cities"]["0"],
               R"({"status":2,"cur_conquer":9,"challenge":{
                   "1":{"status":1,"remian_award_cnt":3,"rooms":{"1":{"status":1},"2":{"status":0}}},
                   "2":{"status":0},"4":{"status":0}}})");
    expectPart(update, R"({"cards":{"1_card":{"exp":10,"favor":1},"29_card":{"num":0},"9_card":null},
                           "items":{"gachacoin_item":1},"guide_flags":{"city":1}})");
    EXPECT_EQ(client.ask("api/mail/info")["data"]["mails"][0]["sender"], "The Bellringers");
}

// --- Stamina

// A player who closes the game or gives up gets all but one point of the battle's stamina back.
TEST_F(Conquest, ReturnsMostOfTheStaminaAfterTheGameWasClosed) {
    const auto stamina = [&] { return client.stored()["stamina"].integer(); };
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
    const int afterStart = client.stored()["stamina"].integer();
    client.logIn();
    reportVictory(client, "1");
    EXPECT_EQ(client.stored()["stamina"].integer(), afterStart);
}

// --- Chests

namespace {

// The chest of a floor of challenge rooms.
Json openFloorChest(TestClient& client) {
    return client.ask("api/dungeon/get_challenge_floor_award", R"({"city_id":"0","floor":"1"})");
}

}  // namespace

// Otherwise, the player could reopen and win a single room and get the next chest for it.
TEST_F(Conquest, OpeningTheChestOfAFloorCancelsTheBattleThere) {
    client.change(
        R"({"cities":{"0":{"floors":{"1":{"status":2,"rooms":{"5":{"status":1}}}}}},
            "battle":{"type":"challenge","city":"0","floor":"1","room":"5","team":["1_card","","",""]}})");
    EXPECT_TRUE(openFloorChest(client).has("update_userInfo"));
    const Json end =
        client.ask("api/dungeon/end", R"({"dungeon_type":"challenge","win":true,"city_id":"0"})");
    EXPECT_EQ(end["error_code"].integer(), RequestCase::sendsToLogin);
    EXPECT_EQ(client.stored()["cities"]["0"]["floors"]["1"]["status"], 1) << "the floor is not completed";
}

TEST_F(Conquest, CountsFloorChestsAndCapitalChestsTowardsTheDailyTask) {
    client.change(R"({"dailyTasks":[{"task":6}]})");  // the task to open two chests
    client.change(R"({"cities":{"0":{"floors":{"1":{"status":2}}}}})");
    const auto chestsOpened = [&] { return client.stored()["dailyTasks"][0]["current"].integer(); };
    openFloorChest(client);
    EXPECT_EQ(chestsOpened(), 1);
    openFloorChest(client);
    EXPECT_EQ(chestsOpened(), 1) << "the chest was already empty";
    expectPart(client.ask("api/city/get_city_award"),
               R"({"update_userInfo":{"daily_task_award":{"diamond":10}}})");
}
