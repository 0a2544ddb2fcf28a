// The ladder's grades and ranking. 15 is the lowest grade and 1 the highest, and each has a few stars. A
// player's points are the stars of all grades so far.
#include "server/rules/Ladder.h"

#include <gtest/gtest.h>

#include <list>

#include "PatchedTables.h"
#include "RequestCases.h"
#include "StoredPlayer.h"

// Players with equal points share a rank in the database, but "self_rank" must be the player's own position
// in the list.
TEST(LadderRanking, ListsPlayersWithEqualPointsAtDifferentRanks) {
    TestServer server;
    std::list<TestClient> equals;
    for (const char* name : {"Cobb", "Tansy", "Wren"}) {
        TestClient& client = equals.emplace_back(server);
        client.logInAs(grownPlayer);
        changePlayer(client, [&](Player& player) {
            player.name = name;
            player.ladder.points = 20;
        });
    }
    for (TestClient& client : equals) {
        const Json ranking = client.ask("api/pvp/top")["data"];
        const int rank = ranking["self_rank"].integer();
        ASSERT_GT(rank, 0);
        EXPECT_EQ(ranking["tops"][rank - 1]["name"].text(), storedPlayer(client).name);
    }
}

TEST(LadderTable, RemovesExtraStarsIfAGradeNeedsFewerStars) {
    const TestFolder data;
    Store store(data.path);
    Player player;
    player.ladder.grade = 14;
    player.ladder.stars = 3;
    store.create(player, "");
    const PatchedTables oneStarPerGrade(R"({"ladder":{"stars":[1,1,1,1,1,1,1,1,1,1,1,1,1,1,1]}})");
    updateStarsOfAll(Tables(oneStarPerGrade.path), store);
    const Ladder ladder = store.player(player.uid)->ladder;
    EXPECT_EQ(ladder.stars, 1);
    EXPECT_EQ(ladder.points, 2) << "one star in each of the grades 15 and 14";
}
