// Players must not avoid a defeat by closing the game. After the next login, an unfinished battle in the
// arena, on the ladder or in the city war counts as lost as soon as the player opens its screen or starts
// another battle.
#include <gtest/gtest.h>

#include "ConquestBattle.h"
#include "RequestCases.h"
#include "StoredPlayer.h"

namespace {

constexpr int defeatsBefore = 1, starsBefore = 2, cupsBefore = 100, cupsForDefeat = 7;

// Changes a player so that they can start each of the battles below.
void prepareForBattles(Player& player) {
    constexpr Seconds farFuture = 1'800'000'000;
    player.pve.step = ArenaRun::fighting;
    player.pve.picks = {"1_card", "2_card", "3_card", "6_card"};
    player.pve.lose = defeatsBefore;
    player.ladder.grade = 9;
    player.ladder.stars = starsBefore;
    player.war.cup = cupsBefore;
    player.war.opponent = Json::object({{"cup", 100}, {"expire_time", farFuture}});
    player.war.log.emplace_back().attacker = player.uid;  // an attack that the player can avenge
}

void expectDefeatInArena(const Player& player) {
    EXPECT_EQ(player.pve.lose, defeatsBefore + 1);
    EXPECT_EQ(player.pve.step, ArenaRun::over) << "the second defeat ends a run";
}
void expectDefeatOnLadder(const Player& player) {
    EXPECT_EQ(player.ladder.grade, 9);
    EXPECT_EQ(player.ladder.stars, starsBefore - 1);
}
void expectDefeatInWar(const Player& player) {
    EXPECT_EQ(player.war.cup, cupsBefore - cupsForDefeat);
}

struct BattleKind {
    std::string name;
    const char *start, *startMembers;  // the request that starts the battle
    const char* openScreen;  // the request that the client sends when it opens the screen of these battles
    void (*expectDefeat)(const Player&);
};

const BattleKind battleKinds[] = {
    {.name = "Arena",
     .start = "api/arena/start_fight",
     .startMembers = R"({"new_team":["1_card","2_card","3_card","6_card"],"team_index":"0"})",
     .openScreen = "api/arena/check_arena",
     .expectDefeat = expectDefeatInArena},
    {.name = "Ladder",
     .start = "api/pvp/start_botladder",
     .startMembers = "{}",
     .openScreen = "api/pvp/info",
     .expectDefeat = expectDefeatOnLadder},
    {.name = "CityWar",
     .start = "api/invade/start_invade",
     .startMembers = R"({"team_index":0,"buff_city":"0","new_team":["1_card","2_card","",""]})",
     .openScreen = "api/invade/info",
     .expectDefeat = expectDefeatInWar},
    {.name = "Revenge",
     .start = "api/invade/start_defense",
     .startMembers =
         R"({"team_index":0,"buff_city":"0","new_team":["1_card","2_card","",""],"history_index":0})",
     .openScreen = "api/invade/info",
     .expectDefeat = expectDefeatInWar},
};

class AbandonedBattle : public testing::TestWithParam<BattleKind> {
protected:
    AbandonedBattle() {
        client.logInAs(grownPlayer);
        changePlayer(client, prepareForBattles);
        EXPECT_FALSE(client.ask(GetParam().start, GetParam().startMembers).has("error_msg"));
        client.logIn();  // the player has closed the game during the battle
    }

    void expectDefeat() { GetParam().expectDefeat(storedPlayer(client)); }

    TestServer server;
    TestClient client{server};
};

}  // namespace

TEST_P(AbandonedBattle, CountsAsADefeatWhenThePlayerReturnsToItsScreen) {
    client.ask(GetParam().openScreen, R"({"kind":"pve"})");  // only the arena's request needs the kind
    expectDefeat();
}

TEST_P(AbandonedBattle, CountsAsADefeatWhenThePlayerStartsAnotherBattle) {
    startNextStage(client, "1");  // of a conquest
    expectDefeat();
}

INSTANTIATE_TEST_SUITE_P(, AbandonedBattle, testing::ValuesIn(battleKinds),
                         [](const auto& test) { return test.param.name; });
