// How players find an opponent for a duel, on the ladder or in the Elite Arena.
#include <gtest/gtest.h>

#include <memory>

#include "Duelist.h"
#include "StoredPlayer.h"
#include "TestClock.h"

namespace {

constexpr int secondsToConfirm = 10;  // after that, the server removes the player from the search

// Searches for a duel on a new connection, as the client does after it has lost the old one.
class SecondConnection : public SocketClient {
public:
    SecondConnection(TestServer& server, const Duelist& player, const char* path)
        : SocketClient(server.socketPort(), path) {
        const Json request = Json::object({{"uid", player.client.uid}});
        send(Json::object({{"msgtype", "req_pvp"}, {"data", request}}).write());
    }
};

}  // namespace

TEST(Matchmaking, SearchingAgainReplacesTheOldConnection) {
    DuelServer server;
    Duelist tansy(server, "Tansy");
    tansy.search();
    SecondConnection connection(server, tansy, "/ladder/");
    EXPECT_EQ(Json::parse(connection.next())["msgtype"], "rsp_pvp");
    EXPECT_TRUE(tansy.socket.closes());
}

TEST(Matchmaking, ContinuesIfTheOpponentDoesNotConfirmTheDuel) {
    DuelServer server;
    Duelist tansy(server, "Tansy"), cobb(server, "Cobb");
    tansy.search();
    cobb.search();
    for (Duelist* player : {&tansy, &cobb}) player->expectNext("inf_readying_pvp");
    cobb.send("ans_readying_pvp");
    cobb.settle();
    advanceClock(server, secondsToConfirm + 1);
    cobb.expectNext("rsp_pvp");  // searches again
    EXPECT_TRUE(tansy.socket.closes());
}

TEST(Matchmaking, ContinuesIfTheOpponentLeaves) {
    DuelServer server;
    Duelist cobb(server, "Cobb");
    auto osric = std::make_unique<Duelist>(server, "Osric");
    cobb.search();
    osric->search();
    cobb.expectNext("inf_readying_pvp");
    osric.reset();
    cobb.expectNext("rsp_pvp");  // searches again
}

// The player changes the team on a second phone while the first one searches.
TEST(Matchmaking, UsesTheTeamFromTheStartOfTheSearch) {
    const Team team{.cards = {"5_card", "1_card", "2_card", "3_card"}, .flag = "1"};
    const Team laterTeam{.cards = {"1_card"}, .flag = "0"};
    for (const char* path : {"/ladder/", "/arena/"}) {
        SCOPED_TRACE(path);
        DuelServer server;
        Duelist tansy(server, "Tansy", path), cobb(server, "Cobb", path);
        const auto useTeam = [&](const Team& team) {
            changePlayer(tansy.client, [&](Player& player) {
                player.teams = {team};  // on the ladder
                player.pvp.order = team.cards;
                player.pvp.flag = team.flag;
            });
        };
        useTeam(team);
        tansy.search();
        useTeam(laterTeam);
        cobb.search();
        for (Duelist* player : {&tansy, &cobb}) {
            player->expectNext("inf_readying_pvp");
            player->send("ans_readying_pvp");
        }
        const Json opponent = cobb.expectNext("inf_opponent_information");
        EXPECT_EQ(opponent["team"].texts(), std::vector(team.cards.begin(), team.cards.end()));
        EXPECT_EQ(opponent["team_index"].text(), team.flag);
    }
}

// Searching during a duel loses the duel, and with it the last life in the arena.
TEST(Matchmaking, RejectsPlayersWhoseArenaRunHasEnded) {
    DuelServer server;
    Duelist tansy(server, "Tansy", "/arena/"), cobb(server, "Cobb", "/arena/");
    changePlayer(tansy.client, [](Player& player) { player.pvp.lose = 1; });  // the second defeat ends a run
    beginDuel(tansy, cobb);
    SecondConnection connection(server, tansy, "/arena/");
    EXPECT_EQ(cobb.expectNext("inf_fight_result")["winner"], cobb.client.uid);
    EXPECT_TRUE(connection.closes());
}

TEST(Matchmaking, RejectsPlayersWhoCannotFight) {
    const struct {
        const char *reason, *patch;
    } cases[] = {{.reason = "the ladder is still locked", .patch = R"({"lv":2})"},
                 {.reason = "too little stamina", .patch = R"({"stamina":1})"},
                 {.reason = "no team", .patch = R"({"teams":[]})"}};
    for (const auto& [reason, patch] : cases) {
        DuelServer server;
        Duelist player(server, "Tansy");
        player.client.change(patch);
        player.send("req_pvp", Json::object({{"uid", player.client.uid}}));
        EXPECT_TRUE(player.socket.closes()) << reason;
    }
}

TEST(Matchmaking, SkipsPlayersWhoWereDeleted) {
    DuelServer server;
    Duelist osric(server, "Osric");
    osric.search();
    server.control("reset");  // deletes all players
    Duelist tansy(server, "Tansy"), cobb(server, "Cobb");
    tansy.search();
    EXPECT_TRUE(osric.socket.closes());
    cobb.search();
    cobb.expectNext("inf_readying_pvp");
}

// A novice has the lowest grade, 15.
TEST(Matchmaking, PairsDifferentGradesAfterAWhile) {
    constexpr double realSecondsForCheck = 0.6;  // long enough for the server to look for pairs
    const struct {
        int grade, secondsUntilPaired;
    } cases[] = {{.grade = 10, .secondsUntilPaired = 10}, {.grade = 1, .secondsUntilPaired = 12}};
    for (const auto& [grade, secondsUntilPaired] : cases) {
        SCOPED_TRACE(grade);
        DuelServer server;
        Duelist novice(server, "Novice"), master(server, "Master");
        changePlayer(master.client, [&](Player& player) { player.ladder.grade = grade; });
        novice.search();
        master.search();
        advanceClock(server, secondsUntilPaired - 1);
        EXPECT_EQ(master.socket.next(realSecondsForCheck), "") << "paired too early";
        advanceClock(server, 1);
        master.expectNext("inf_readying_pvp");
        novice.expectNext("inf_readying_pvp");
    }
}

// The stored stamina is too low for a duel, but enough has recovered since then, so the search starts.
TEST(Matchmaking, CountsTheStaminaThatHasRecovered) {
    DuelServer server;
    Duelist tansy(server, "Tansy");
    changePlayer(tansy.client, [](Player& player) {
        player.stamina = 1;
        player.next_recover_stamina_time = testNoon - day;
    });
    tansy.search();
}

// Chat connections may stay silent, because some players only read.
TEST(Matchmaking, ClosesConnectionsThatNeverAskForADuel) {
    DuelServer server;
    SocketClient silent(server.socketPort(), "/arena/"), reader(server.socketPort(), "/chat/");
    reader.next();  // the history of the chat
    constexpr int secondsToAskForDuel = 10;
    advanceClock(server, secondsToAskForDuel + 1);
    EXPECT_TRUE(silent.closes());
    constexpr double realSecondsForCheck = 0.5;
    EXPECT_FALSE(reader.closes(realSecondsForCheck));
}
