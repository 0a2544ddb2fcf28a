// Players must not avoid a defeat by closing the game. After the next login, an open battle in the arena, on
// the ladder or in the city war counts as lost as soon as they open its screen or start another battle.
#include <gtest/gtest.h>

#include "ConquestBattle.h"
#include "JsonContains.h"
#include "RequestCases.h"

namespace {

// A player who can fight in all these places: with four cards in the arena, stars on the ladder, and 100
// cups, an opponent and an unanswered attack in the war.
constexpr const char* fighter =
    R"({"pve":{"step":5,"picks":["1_card","2_card","3_card","6_card"],"lose":1},
        "ladder":{"grade":9,"stars":2},
        "war":{"cup":100,"opponent":{"cup":100,"expire_time":1800000000},"log":[{"status":0,"attacker":"@me"}]}})";

struct BattleKind {
    std::string name;
    const char *start, *startMembers;  // the request that starts the battle
    const char* openScreen;   // the request that the client sends when it opens the screen of these battles
    const char* afterDefeat;  // the values of `fighter` that a defeat has changed
};

const BattleKind battleKinds[] = {
    {"Arena", "api/arena/start_fight",
     R"({"new_team":["1_card","2_card","3_card","6_card"],"team_index":"0"})", "api/arena/check_arena",
     R"({"pve":{"step":6,"lose":2}})"},
    {"Ladder", "api/pvp/start_botladder", "{}", "api/pvp/info", R"({"ladder":{"grade":9,"stars":1}})"},
    {"CityWar", "api/invade/start_invade",
     R"({"team_index":0,"buff_city":"0","new_team":["1_card","2_card","",""]})", "api/invade/info",
     R"({"war":{"cup":93}})"},
    {"Revenge", "api/invade/start_defense",
     R"({"team_index":0,"buff_city":"0","new_team":["1_card","2_card","",""],"history_index":0})",
     "api/invade/info", R"({"war":{"cup":93}})"}};

class AbandonedBattle : public testing::TestWithParam<BattleKind> {
protected:
    AbandonedBattle() {
        client.logInAs(grownPlayer);
        client.change(fighter);
        EXPECT_FALSE(client.ask(GetParam().start, GetParam().startMembers).has("error_msg"));
        client.logIn();  // the player has closed the game during the battle
    }

    void expectDefeat() {
        const Json player = client.stored();
        EXPECT_TRUE(contains(player, Json::parse(GetParam().afterDefeat))) << player.write();
    }

    TestServer server;
    TestClient client{server};
};

}  // namespace

TEST_P(AbandonedBattle, IsLostWhenThePlayerOpensItsScreenAgain) {
    client.ask(GetParam().openScreen, R"({"kind":"pve"})");  // only the arena needs to know the kind
    expectDefeat();
}

TEST_P(AbandonedBattle, IsLostWhenThePlayerStartsAnotherBattle) {
    startNextStage(client, "1");  // of a conquest
    expectDefeat();
}

INSTANTIATE_TEST_SUITE_P(, AbandonedBattle, testing::ValuesIn(battleKinds),
                         [](const auto& test) { return test.param.name; });
