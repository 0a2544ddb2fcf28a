// A new player's first steps: the login, the name, the three lessons, and the guides to the first city and
// the first card pack.
#include <gtest/gtest.h>

#include "ConquestBattle.h"
#include "JsonContains.h"
#include "RequestCases.h"

namespace {

// The members are built in the order of their declaration: the server, the client, then `login`,
// which already needs both. Each test therefore has a fresh server and a guest who has logged in
// once.
class NewPlayer : public testing::Test {
protected:
    NewPlayer() : login(client.logIn()["data"]) {}

    TestServer server;
    TestClient client{server};
    const Json login;
};

// In `part`, null stands for a member that the reply must not contain.
void expectPart(const Json& reply, const char* part) {
    EXPECT_TRUE(contains(reply, Json::parse(part))) << reply.write() << "\nwanted " << part;
}

// Reads the current stage of city "0" from the changes that a reply reports.
Json nextStageIn(const Json& reply) {
    return reply["update_userInfo"]["cities"]["0"]["cur_conquer"];
}

}  // namespace

TEST_F(NewPlayer, GetsAllTablesAndSomeGold) {
    // The client starts with `tablesFrom` 0, so it has no tables yet.
    EXPECT_EQ(login["update_configs"].size(), 18u);
    expectPart(login["user_info"], R"({"name":"","newbie_step":0,"lv":1,"coin":500,"stamina":60})");
}

TEST_F(NewPlayer, ChoosesANameAndGetsAMail) {
    EXPECT_EQ(client.ask("api/charactor/get_names")["data"]["names"].size(), 10u) << "suggestions";
    expectPart(client.ask("api/charactor/init_charactor", R"({"name":"Tansy","picture":1})"),
               R"({"update_userInfo":{"name":"Tansy","picture":1}})");
    expectPart(client.ask("api/mail/info"), R"({"data":{"mails":[{"award":{"coin":300,"diamond":50}}]}})");

    // The client kept its uid and the date of its tables, so this is the same player, and the name
    // must come from what the server stored.
    const Json secondLogin = client.logIn()["data"];
    EXPECT_EQ(secondLogin["user_info"]["name"], "Tansy");
    EXPECT_FALSE(secondLogin.has("update_configs")) << "the client already has the tables";
}

TEST_F(NewPlayer, IsRewardedOnlyOncePerLesson) {
    expectPart(
        startLesson(client, firstLesson),
        R"({"data":{"battle":1,"enemy_team":["53_card"],"enemy_lv":[1],"enemy_favor":0,"enemy_nature":0}})");
    const Json victory = reportVictory(client);
    // The 500 gold of a new player and the reward of 100 make 600.
    expectPart(victory, R"({"data":{"exp":8,"coin":100},"update_userInfo":{"coin":600}})");
    EXPECT_EQ(nextStageIn(victory), 1);

    expectPart(startLesson(client, firstLesson), R"({"data":{"battle":2,"enemy_team":["53_card"]}})");
    // The total stays at 600, and null demands that the reply names no gold as a reward.
    expectPart(reportVictory(client), R"({"data":{"coin":null},"update_userInfo":{"coin":600}})");
}

TEST_F(NewPlayer, PlaysTheLessonsInOrder) {
    winLesson(client, firstLesson);
    // Only the first lesson is won here, so skipping one must be refused. The same request
    // succeeds below, once the second is won.
    EXPECT_EQ(startLesson(client, thirdLesson)["error_code"].integer(), RequestCase::staysOnScreen)
        << "the second lesson comes first";
    EXPECT_EQ(nextStageIn(startLesson(client, secondLesson)), secondLesson);
    winLesson(client, secondLesson);
    EXPECT_FALSE(startLesson(client, thirdLesson).has("error_msg"));
}

TEST_F(NewPlayer, IsRewardedWithACardAndAPackAfterTheLastLesson) {
    winLesson(client, firstLesson);
    winLesson(client, secondLesson);
    expectPart(startLesson(client, thirdLesson),
               R"({"data":{"enemy_team":["53_card","53_card","53_card","53_card"]}})");
    // The null for "newbie_step" checks that this update leaves the step out; the next test reads
    // it from a new login instead.
    expectPart(reportVictory(client),
               R"({"data":{"card":[["4_card",1]],"item":[["gachacoin_item",1]]},
            "update_userInfo":{"newbie_step":null,"cards":{"4_card":{"num":1}},"guide_flags":{"conquer":1}}})");
}

TEST_F(NewPlayer, IsGuidedToTheFirstCityAfterTheTutorial) {
    // The same step that TestClient::logInAs() sets to skip the guided battles.
    constexpr int tutorialDone = 8;
    finishTutorial(client);
    // Logging in again shows the stored player, not just the changes that the last reply reported.
    const Json player = client.logIn()["data"]["user_info"];
    EXPECT_EQ(player["newbie_step"], tutorialDone);
    EXPECT_TRUE(player["guide_flags"].has("conquer"));
    // The client reports the end of the guide.
    expectPart(client.ask("api/charactor/turn_guide_flags", R"({"flag":"conquer"})"),
               R"({"update_userInfo":{"guide_flags":null}})");
}

TEST_F(NewPlayer, IsGuidedToTheCardPacksAfterTheFirstStage) {
    finishTutorial(client);
    // Ends the guide to the city first, as the client would, so that the guide to the card packs
    // is the next one.
    client.ask("api/charactor/turn_guide_flags", R"({"flag":"conquer"})");
    expectPart(startNextStage(client, "0"), R"({"data":{"enemy_team":["53_card","53_card"]}})");
    const Json victory = reportVictory(client, "0");
    expectPart(victory, R"({"update_userInfo":{"guide_flags":{"gacha":1}}})");
    EXPECT_EQ(nextStageIn(victory), 2);
}

// The list must match card by card and in order, so a random draw would fail here. Each card is
// new to the player, hence "num" 1.
TEST_F(NewPlayer, GetsTheSameFirstPackAsEverybodyElse) {
    finishTutorial(client);
    expectPart(client.ask("api/gacha/gacha", R"({"gacha_type":"coin"})"),
               R"({"data":{"get_cards":["5_card","29_card","9_card"]},
                   "update_userInfo":{"cards":{"5_card":{"num":1},"29_card":{"num":1},"9_card":{"num":1}}}})");
}
