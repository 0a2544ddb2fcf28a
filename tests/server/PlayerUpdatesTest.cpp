// Each reply contains the changes to the player since the previous reply, under "update_userInfo". The client
// applies them to its own copy of the player.
#include <gtest/gtest.h>

#include <random>

#include "JsonContains.h"
#include "RequestCases.h"
#include "TestServer.h"

namespace {

// Returns the whole player in the format of the updates, so that a test can compare the player with the sum
// of all updates.
Json playerAtLogin(TestClient& client) {
    Json player = client.logIn()["data"]["user_info"];
    // At login, cards and teams are lists. In updates, they are objects.
    Json cards = Json::object(), teams = Json::object();
    for (Json card : player["cards"].items()) {
        const std::string id = card["id"].text();
        card.erase("id");
        cards.set(id, card);
    }
    for (const Json& team : player["teams"].items()) teams.set(std::to_string(teams.size()), team);
    // Updates do not contain these members.
    for (const char* other : {"guide_flags", "newbie_step", "city_award", "watch_team"}) player.erase(other);
    return player.set("cards", cards).set("teams", teams);
}

void applyUpdate(Json& player, const Json& update) {
    for (const auto& [name, value] : update.members()) {
        if (player.has(name)) player.member(name).merge(value);
    }
}

void expectNothingBelowZero(const Json& player) {
    for (const char* purse : {"coin", "diamond", "heroSoul", "invade_jeton", "stamina", "nature_remain"}) {
        EXPECT_GE(player[purse].integer(), 0) << purse;
    }
    for (const auto& [id, card] : player["cards"].members()) EXPECT_GE(card["num"].integer(), 0) << id;
}

}  // namespace

// Plays 1000 random requests. A client that applies all updates must end up with the same player data as the
// server.
TEST(PlayerUpdates, ContainAllChangesToThePlayer) {
    constexpr int checks = 50, requestsPerCheck = 20;
    constexpr int fewestGranted = 300;  // refused requests change nothing
    TestServer server;
    TestClient client(server);
    client.logInAs(grownPlayer);
    server.control("random", Json::parse(R"({"seed":7})"));
    std::mt19937 random(7);
    Json known = playerAtLogin(client);
    int granted = 0;
    for (int check = 0; check < checks; ++check) {
        for (int i = 0; i < requestsPerCheck; ++i) {
            const RequestCase& test = requestCases[random() % requestCases.size()];
            const Json reply = client.ask(test.path, test.members);
            if (!reply.has("error_msg")) ++granted;
            applyUpdate(known, reply["update_userInfo"]);
        }

        const Json stamina = client.stored()["stamina"];
        const Json current = playerAtLogin(client);
        Json expected = current;
        expected.set("stamina", stamina);  // the login refunds the stamina of an unfinished battle
        for (const auto& [name, value] : expected.members()) {
            // Unlike `==`, this treats null as a missing member.
            const bool isSame = contains(known[name], value) && contains(value, known[name]);
            ASSERT_TRUE(isSame) << name << " after check " << check << ":\n"
                                << known[name].write() << "\n"
                                << value.write();
        }
        known = current;
    }
    EXPECT_GT(granted, fewestGranted);
    expectNothingBelowZero(client.stored());
}
