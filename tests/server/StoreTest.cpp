// How the server copes with old, incomplete and corrupt records in its database, and which players it
// deletes.
#include <gtest/gtest.h>

#include <fstream>

#include "ConquestBattle.h"
#include "JsonContains.h"
#include "ProjectFile.h"
#include "RequestCases.h"
#include "StoredPlayer.h"
#include "TestClock.h"
#include "TestDatabase.h"
#include "WaitFor.h"

namespace {

// Replaces a text in the database file, as a faulty disk might do. The server must not be running.
void corrupt(const TestServer& server, const std::string& text, const std::string& replacement) {
    ASSERT_EQ(text.size(), replacement.size()) << "SQLite could not read the file.";
    TestDatabase(server).run("PRAGMA wal_checkpoint(TRUNCATE)");  // moves all changes into the main file
    std::string bytes = contentOf(TestDatabase::fileOf(server));
    int found = 0;
    for (std::size_t at = 0; (at = bytes.find(text, at)) != bytes.npos; ++found)
        bytes.replace(at, text.size(), replacement);
    EXPECT_GT(found, 0) << text;
    std::ofstream(TestDatabase::fileOf(server), std::ios::binary) << bytes;
}

// A single wrong bit has renamed the member "cards" of Tansy's record. Without a checksum, the server would
// not notice, and she would lose her cards.
class CorruptRecord : public testing::Test {
protected:
    CorruptRecord() {
        tansy.logInAs(grownPlayer);
        changePlayer(tansy, [](Player& player) {
            player.name = "Tansy";
            player.war.cup = 101;
            player.war.watch.cards = {"1_card"};  // with defenders, other players can attack her
        });
        before = tansy.stored();
        server.killAndRestart([this] { corrupt(server, R"(,"cards":)", R"(,"bards":)"); });
    }

    void expectLoginFails() {
        EXPECT_EQ(tansy.logIn()["error_msg"], "The server is in trouble. Please try again.");
        tansy.uid = before["uid"].text();  // the failed login has cleared it
    }

    TestServer server;
    TestClient tansy{server};
    Json before;
};

}  // namespace

TEST_F(CorruptRecord, IsNotUsed) {
    expectLoginFails();
    EXPECT_TRUE(tansy.ask("api/gacha/gacha", R"({"gacha_type":"coin"})").has("error_msg"));
}

TEST_F(CorruptRecord, AffectsNeitherOtherPlayersNorTheWeeklyReset) {
    TestClient cobb(server);
    cobb.logInAs(grownPlayer);
    EXPECT_TRUE(cobb.ask("api/invade/find_opponent")["data"].has("opponent"));
    advanceClock(server, week);
    EXPECT_FALSE(cobb.logIn().has("error_msg"));
}

TEST_F(CorruptRecord, IsUsedAgainAfterARepair) {
    expectLoginFails();
    server.killAndRestart([this] { corrupt(server, R"(,"bards":)", R"(,"cards":)"); });
    EXPECT_EQ(tansy.stored()["cards"], before["cards"]);
    EXPECT_FALSE(tansy.logIn().has("error_msg"));
}

namespace {

// Converts the database to the first format and replaces the player's record.
void downgrade(const TestServer& server, const std::string& uid, const std::string& record) {
    TestDatabase database(server);
    database.run(
        "DROP TRIGGER repaired; DROP INDEX war; DROP INDEX movers; DROP INDEX strays;"
        "ALTER TABLE players DROP COLUMN sum; ALTER TABLE players DROP COLUMN moves;"
        "ALTER TABLE players DROP COLUMN stray;");
    database.run("UPDATE players SET uid = '" + uid + "', state = '" + record + "'");
}

}  // namespace

// The first format had no columns for the checksum, the weekly reset or inactive guests. Do not rename
// members of the record: every player would lose the value stored under the old name.
TEST(Store, UpgradesTheFirstDatabaseFormat) {
    const std::string record = contentOf(projectFile("tests/server/first-format-player.json"));
    const Json expected = Json::parse(record);
    const std::string uid = expected["uid"].text();
    TestServer server;
    TestClient client(server);
    client.logIn();
    server.killAndRestart([&] { downgrade(server, uid, record); });
    client.uid = uid;
    const Json upgraded = client.stored();
    for (const auto& [member, value] : expected.members())
        EXPECT_TRUE(contains(upgraded[member], value)) << member << ": " << upgraded[member].write();

    // At the end of the week, players lose half of their cups above 100.
    EXPECT_EQ(storedPlayer(client).war.cup, 300);
    advanceClock(server, week);
    EXPECT_EQ(storedPlayer(client).war.cup, 200);
}

// Such a record may come from an older server or from a repair by hand.
TEST(Store, ReadsRecordsWithAMissingMember) {
    TestServer server;
    TestClient client(server);
    client.logInAs(grownPlayer);
    const Json complete = client.stored();
    for (const auto& [member, value] : complete.members()) {
        if (member == "uid") continue;
        SCOPED_TRACE(member);
        const Json missing;  // null removes a member
        client.change(complete.write());
        client.change(Json::object({{member, missing}}).write());
        constexpr int chestSlots = 4;
        EXPECT_EQ(client.logIn()["data"]["activity"]["timingboxes"].size(), chestSlots);
        for (const RequestCase& request : requestCases) {
            client.ask(request.path, request.members);
            ASSERT_FALSE(client.isBroken) << "the server has crashed: " << request.path;
        }
    }
}

TEST(Store, ReadsArenaRunsWithoutDrawnCards) {
    TestServer server;
    TestClient client(server);
    client.logInAs(grownPlayer);
    changePlayer(client, [](Player& player) { player.pve.step = ArenaRun::firstPick + 1; });
    client.ask("api/arena/select_card", R"({"kind":"pve","step":2,"card_id":"1_card"})");
    EXPECT_FALSE(client.isBroken);
}

TEST(Store, ReadsAttackersWithoutATeam) {
    TestServer server;
    TestClient client(server), raider(server);
    raider.logInAs(R"({"teams":null})");
    client.logInAs(grownPlayer);
    changePlayer(client, [&](Player& player) { player.war.log.emplace_back().attacker = raider.uid; });
    client.ask("api/invade/start_defense",
               R"({"team_index":0,"buff_city":"0","new_team":["1_card","","",""],"history_index":0})");
    EXPECT_FALSE(client.isBroken);
}

// Guests without a name and without a battle are deleted after 30 days.
TEST(Store, DeletesGuestsWhoNeverPlayed) {
    TestServer server;
    TestClient idler(server), named(server), fighter(server);
    for (TestClient* client : {&idler, &named, &fighter}) client->logIn();
    named.ask("api/charactor/init_charactor", R"({"name":"Tansy","picture":1})");
    startLesson(fighter, firstLesson);
    const auto isStored = [&](const TestClient& client) {
        const std::string request = Json::object({{"uid", client.uid}}).write();
        return !Json::parse(server.post("test/player", request)).has("error");
    };
    constexpr int lifetime = 30 * day;
    advanceClock(server, lifetime - day);
    EXPECT_TRUE(isStored(idler));
    advanceClock(server, 3 * day);  // the server only compares whole days
    EXPECT_FALSE(isStored(idler));
    EXPECT_TRUE(isStored(named));
    EXPECT_TRUE(isStored(fighter));
}

// SQLite first writes changes to the write-ahead log. If the server never moved them into the database file,
// the log would grow without limit.
TEST(Store, MovesTheWriteAheadLogIntoTheDatabaseInTheBackground) {
    constexpr int players = 3000, bytesPerPlayer = 1000;  // a record is at least this long
    TestServer server;
    const std::filesystem::path file = TestDatabase::fileOf(server);
    const auto sizeBefore = std::filesystem::file_size(file);
    server.control("crowd", Json::object({{"count", players}}));  // creates players
    const auto isMoved = [&] {
        return std::filesystem::file_size(file) > sizeBefore + players * bytesPerPlayer;
    };
    EXPECT_TRUE(waitFor(isMoved));
}
