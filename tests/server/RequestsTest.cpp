// Sends every kind of request to a server and checks the reply and the stored player. `RequestCases.h`
// explains the table of cases.
#include <gtest/gtest.h>

#include <random>
#include <set>

#include "JsonContains.h"
#include "LogInFor.h"
#include "server/rules/Requests.h"

namespace {

class Requests : public testing::Test {
protected:
    TestServer server;
    TestClient client{server};
};

constexpr int backToLogin = 1;  // the error code after which the client shows the login screen

}  // namespace

TEST_F(Requests, ChangeThePlayerAndReturnTheResult) {
    for (const RequestCase& test : requestCases) {
        if (!testsReply(test)) continue;
        SCOPED_TRACE(std::string(test.path) + ": " + test.rule);
        logInFor(test, client);
        const Json reply = client.ask(test.path, test.members);
        EXPECT_TRUE(reply["timestamp"].isInt() && reply["update_userInfo"].isObject() &&
                    reply["data"].isObject());
        EXPECT_TRUE(contains(reply, Json::parse(test.reply))) << reply.write() << "\nwanted " << test.reply;
    }
}

TEST_F(Requests, ChangeNothingIfTheyAreRefused) {
    for (const RequestCase& test : requestCases) {
        if (!testsRefusal(test)) continue;
        SCOPED_TRACE(std::string(test.path) + ": " + test.rule);
        logInFor(test, client);
        client.change(test.refusedWhen);  // a change after which the request is no longer allowed
        const Json before = client.stored();
        const Json reply = client.ask(test.path, test.members);
        EXPECT_EQ(reply["error_code"].integer(), test.errorCode) << reply.write();
        EXPECT_FALSE(reply["error_msg"].text().empty());
        EXPECT_EQ(client.stored(), before);
    }
}

TEST(RequestCases, CoverEveryKindOfRequest) {
    std::set<std::string> tested = {"api/login/login"};  // all tests begin with a login
    for (const RequestCase& test : requestCases) tested.insert(test.path);
    for (const RequestKind& kind : allRequests()) EXPECT_TRUE(tested.contains(kind.path)) << kind.path;
}

// Rewards and chests can be claimed only once, and a battle counts only once.
TEST_F(Requests, ClaimRewardsOnlyOnce) {
    const std::set<std::string> claims = {"api/card/summon",
                                          "api/dungeon/end",
                                          "api/dungeon/refresh_challenge_room",
                                          "api/dungeon/unlock_challenge_floor",
                                          "api/dungeon/get_challenge_floor_award",
                                          "api/city/open_city",
                                          "api/city/get_city_award",
                                          "api/arena/end_fight",
                                          "api/arena/get_award",
                                          "api/arena/buy_discount_cards",
                                          "api/pvp/end_ladder",
                                          "api/invade/start_invade",
                                          "api/invade/start_defense",
                                          "api/invade/end_invade",
                                          "api/invade/end_defense",
                                          "api/task/get_award",
                                          "api/activity/get_sign_award",
                                          "api/activity/get_launchgift",
                                          "api/activity/get_gachaward",
                                          "api/activity/open_timing_box",
                                          "api/activity/unlock_ladder_box",
                                          "api/mail/get_mail_award"};
    std::set<std::string> untested = claims;
    for (const RequestCase& test : requestCases) {
        if (!claims.contains(test.path) || !testsReply(test)) continue;
        SCOPED_TRACE(std::string(test.path) + ": " + test.rule);
        untested.erase(test.path);
        logInFor(test, client);
        // The tested task has a reward for each step, and the player has finished five steps.
        const int rewards = std::string(test.path) == "api/task/get_award" ? 5 : 1;
        for (int i = 0; i < rewards; ++i) {
            EXPECT_FALSE(client.ask(test.path, test.members).has("error_msg"));
        }
        EXPECT_TRUE(client.ask(test.path, test.members).has("error_msg")) << "claimed once too often";
    }
    EXPECT_TRUE(untested.empty()) << *untested.begin() << " has no case with a reward";
}

namespace {

// Requests that only a modified client sends.
class InvalidRequests : public Requests {
protected:
    InvalidRequests() {
        client.logInAs(grownPlayer);
        before = client.stored();
    }
    void TearDown() override { EXPECT_EQ(client.stored(), before); }

    Json before;
};

}  // namespace

TEST_F(InvalidRequests, LeadBackToTheLoginIfAMemberIsMissingOrWrong) {
    const struct {
        const char *path, *members;
    } cases[] = {
        {"api/card/summon", "{}"},
        {"api/card/summon", R"({"card_id":5})"},
        {"api/card/set_team", R"({"new_team":["1_card"],"team_index":0,"buff_city":"0"})"},
        {"api/card/set_team", R"({"new_team":{"0":"","1":"","2":"","3":""},"team_index":0,"buff_city":"0"})"},
        {"api/card/eat", R"({"card_id":"5_card"})"},
        {"api/charactor/reallot_nature", R"({"natures":{"0":1}})"},
        {"api/charactor/turn_guide_flags", R"({"flag":"dance"})"},
        {"api/gacha/gacha", R"({"gacha_type":"stamina"})"}};
    for (const auto& [path, members] : cases) {
        EXPECT_EQ(client.ask(path, members)["error_code"].integer(), backToLogin) << path << members;
    }
}

TEST_F(InvalidRequests, LeadBackToTheLoginIfTheyAreNotFormEncoded) {
    const Json reply = Json::parse(server.post("api/card/summon", std::string(100'000, 'x')));
    EXPECT_EQ(reply["error_code"].integer(), backToLogin);
}

// The signature was computed by hand from the text and the server's salt.
TEST_F(InvalidRequests, AreNotReadWithoutAValidSignature) {
    const std::string form =
        "data=%7B%22uid%22%3A%22a%22%2C%22timestamp%22%3A1700000000%2C%22name%22%3A%22Zo%C3%AB+%26+Co%22"
        "%2C%22picture%22%3A1%7D&captcha=";
    const std::string validSignature = "83992b09d1", wrongSignature = "83992b09d2";
    const auto errorWith = [&](const std::string& signature) {
        return Json::parse(server.post("api/charactor/init_charactor", form + signature))["error_msg"];
    };
    EXPECT_EQ(errorWith(validSignature), "Please log in again.") << "there is no player with the uid \"a\"";
    EXPECT_EQ(errorWith(wrongSignature), "This request cannot be read.");
}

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
TEST_F(Requests, AreAnsweredWithAllChangesToThePlayer) {
    constexpr int requests = 1000, requestsPerCheck = 20;
    client.logInAs(grownPlayer);
    server.control("random", Json::parse(R"({"seed":7})"));
    std::mt19937 random(7);
    Json known = playerAtLogin(client);
    int granted = 0;
    for (int i = 0; i < requests; ++i) {
        const RequestCase& test = requestCases[random() % requestCases.size()];
        const Json reply = client.ask(test.path, test.members);
        if (!reply.has("error_msg")) ++granted;
        applyUpdate(known, reply["update_userInfo"]);
        if ((i + 1) % requestsPerCheck != 0) continue;

        const Json stamina = client.stored()["stamina"];  // a login refunds the stamina of an open battle
        const Json current = playerAtLogin(client);
        for (const auto& [name, now] : current.members()) {
            const Json& value = name == "stamina" ? stamina : now;
            // Unlike `==`, this treats null as a missing member.
            const bool isSame = contains(known[name], value) && contains(value, known[name]);
            ASSERT_TRUE(isSame) << i << " " << name << known[name].write() << "\n" << value.write();
        }
        known = current;
    }
    EXPECT_GT(granted, 300) << "too few requests have changed the player";
    expectNothingBelowZero(client.stored());
}
