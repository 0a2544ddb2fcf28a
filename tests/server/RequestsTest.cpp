#include <gtest/gtest.h>

#include <fstream>
#include <functional>
#include <map>
#include <random>
#include <set>

#include "ProjectFile.h"
#include "RequestCases.h"
#include "TestServer.h"
#include "server/rules/Requests.h"

namespace {

// A case tests how a request is granted, how it is refused, or both. The text for the other one is empty.
bool testsReply(const RequestCase& test) {
    return *test.reply != '\0';
}
bool testsRefusal(const RequestCase& test) {
    return *test.refusedWhen != '\0';
}

// Logs in a new player in the situation in which the request is granted.
void logInFor(const RequestCase& test, TestClient& client) {
    client.logInAs(grownPlayer);
    client.change(test.situation);
    client.logIn();  // so that the client knows the changes
}

void replaceAll(std::string& text, const std::string& old, const std::string& replacement) {
    for (std::size_t at = text.find(old); at != text.npos; at = text.find(old, at + replacement.size())) {
        text.replace(at, old.size(), replacement);
    }
}

}  // namespace

TEST(Requests, ChangeThePlayerAndReturnTheResult) {
    TestServer server;
    TestClient client(server);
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

TEST(Requests, EachHasATestCase) {
    std::set<std::string> tested = {"api/login/login"};  // all other tests begin with a login
    for (const RequestCase& test : requestCases) tested.insert(test.path);
    for (const RequestKind& kind : allRequests()) EXPECT_TRUE(tested.contains(kind.path)) << kind.path;
}

// Not a test: writes tests/replies/replies.txt when it is run by name. The clock is stopped, and tasks and
// random numbers are fixed, so that a line only changes if its own reply changes. For the same reason, each
// request gets a new server with one other player.
TEST(Requests, DISABLED_RecordReplies) {
    constexpr const char* tasks = R"({"dailyTasks":[{"task":0},{"task":1},{"task":2}]})";
    const auto fixRandomNumbers = [](TestServer& server) {
        server.control("random", Json::object({{"seed", 1}}));
    };
    // Prepares a server and a player, lets `ask` send the request, and returns its reply.
    const auto record = [&](const char* player, const std::function<Json(TestServer&, TestClient&)>& ask) {
        TestServer server;
        TestClient client(server);
        server.control("clock", Json::object({{"set", testNoon}, {"stop", true}}));
        TestClient(server).logInAs(R"({"lv":5})");
        fixRandomNumbers(server);
        client.logInAs(player);
        client.change(tasks);
        std::string reply = ask(server, client).write();
        // The uid and the date of the tables are different each time.
        replaceAll(reply, client.uid, "abcdefgh01234567");
        replaceAll(reply, std::to_string(client.tablesDate), std::to_string(testNoon));
        return reply;
    };
    std::map<std::string, std::string> replies;
    // The client has logged in before, so this reply does not contain the tables.
    replies["api/login/login"] = record("{}", [](TestServer&, TestClient& client) { return client.logIn(); });
    for (const RequestCase& test : requestCases) {
        // The last granted case of each request counts. If there is none, the first refusal does.
        if (!testsReply(test) && replies.contains(test.path)) continue;
        replies[test.path] = record(grownPlayer, [&](TestServer& server, TestClient& client) {
            client.change(test.situation);
            client.logIn();  // so that the client knows the changes
            fixRandomNumbers(server);
            return client.ask(test.path, test.members);
        });
    }
    std::ofstream file(projectFile("tests/replies/replies.txt"));
    for (const auto& [path, reply] : replies) file << path << '\t' << reply << '\n';
}

TEST(Requests, ChangeNothingIfTheyAreRefused) {
    TestServer server;
    TestClient client(server);
    for (const RequestCase& test : requestCases) {
        if (!testsRefusal(test)) continue;
        SCOPED_TRACE(std::string(test.path) + ": " + test.rule);
        logInFor(test, client);
        client.change(test.refusedWhen);
        const Json before = client.stored();
        const Json reply = client.ask(test.path, test.members);
        EXPECT_EQ(reply["error_code"].integer(), test.errorCode) << reply.write();
        EXPECT_FALSE(reply["error_msg"].text().empty());
        EXPECT_EQ(client.stored(), before);
    }
}

// Rewards, chests and battles can be claimed only once.
TEST(Requests, ClaimRewardsOnlyOnce) {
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
    TestServer server;
    TestClient client(server);
    for (const RequestCase& test : requestCases) {
        if (!claims.contains(test.path) || !testsReply(test)) continue;
        SCOPED_TRACE(std::string(test.path) + ": " + test.rule);
        logInFor(test, client);
        // The tested task has a reward for each step, and the player has finished five steps.
        const int rewards = std::string(test.path) == "api/task/get_award" ? 5 : 1;
        for (int i = 0; i < rewards; ++i) {
            EXPECT_FALSE(client.ask(test.path, test.members).has("error_msg"));
        }
        EXPECT_TRUE(client.ask(test.path, test.members).has("error_msg")) << "claimed once too often";
    }
}

TEST(Requests, SendTheClientBackToLoginIfTheyAreInvalid) {
    TestServer server;
    TestClient client(server);
    client.logInAs(grownPlayer);
    const Json before = client.stored();
    // These signatures were computed by hand from the text and the salt.
    const std::string named =
        "data=%7B%22uid%22%3A%22a%22%2C%22timestamp%22%3A1700000000%2C%22name%22%3A%22Zo%C3%AB+%26+Co%22"
        "%2C%22picture%22%3A1%7D&captcha=";
    EXPECT_EQ(Json::parse(server.post("api/charactor/init_charactor", named + "83992b09d1"))["error_msg"],
              "Please log in again.");
    EXPECT_EQ(Json::parse(server.post("api/charactor/init_charactor", named + "83992b09d2"))["error_msg"],
              "This request cannot be read.");
    const struct {
        const char *path, *members;
    } broken[] = {
        {"api/card/summon", "{}"},
        {"api/card/summon", R"({"card_id":5})"},
        {"api/card/set_team", R"({"new_team":["1_card"],"team_index":0,"buff_city":"0"})"},
        {"api/card/set_team", R"({"new_team":{"0":"","1":"","2":"","3":""},"team_index":0,"buff_city":"0"})"},
        {"api/card/eat", R"({"card_id":"5_card"})"},
        {"api/charactor/reallot_nature", R"({"natures":{"0":1}})"},
        {"api/charactor/turn_guide_flags", R"({"flag":"dance"})"},
        {"api/gacha/gacha", R"({"gacha_type":"stamina"})"}};
    for (const auto& [path, members] : broken) {
        EXPECT_EQ(client.ask(path, members)["error_code"].integer(), 1) << path << members;
    }
    EXPECT_EQ(Json::parse(server.post("api/card/summon", std::string(100'000, 'x')))["error_code"].integer(),
              1);
    EXPECT_EQ(client.stored(), before);
}

// Two names must never look the same, so a name must not contain invisible characters.
TEST(Requests, AcceptOnlyUniqueAndReadableNames) {
    TestServer server;
    // Each name is tried by a new player. Returns the stored name, or "" if the name was refused.
    const auto nameAfterTrying = [&](const char* name) {
        TestClient client(server);
        client.logIn();
        client.ask("api/charactor/init_charactor", Json::object({{"name", name}, {"picture", 1}}));
        return client.stored()["name"].text();
    };
    for (const char* name : {"Ann", "Zoë d'Arc", "Ågnes", "中文", "😀👨\u200d👩", "❤\ufe0f\u200d🔥"}) {
        EXPECT_EQ(nameAfterTrying(name), name);
    }
    EXPECT_EQ(nameAfterTrying(" Bo "), "Bo") << "outer spaces are removed";
    const struct {
        const char *name, *reason;
    } refused[] = {{" Ann  ", "taken, apart from the spaces"},
                   {"   ", "empty"},
                   {"abcdefghijklmnop", "longer than 15 characters"},
                   {"a&b", "the client uses this character for placeholders"},
                   {"A\u200bnn", "zero-width space"},
                   {"\u202eAnn", "changes the direction of the text"},
                   {"Ann\u00a0", "non-breaking space"},
                   {"\u3164", "a letter without a shape"},
                   {"Ann\u200d", "emoji joiner after a letter"},
                   {"中\u200d文", "emoji joiner between letters"},
                   {"😀\u200d中", "emoji joiner before a letter"},
                   {"中\ufe0f文", "emoji variation selector after a letter"}};
    for (const auto& [name, reason] : refused) EXPECT_EQ(nameAfterTrying(name), "") << reason;
}

// The notice board promises the same: each diamond pack has a blue card, each tenth a purple one, and each
// fortieth an orange one, unless the player had better luck before.
TEST(Requests, PacksContainTheGuaranteedCards) {
    constexpr int grey = 0, blue = 2, purple = 3, orange = 4;  // the qualities, named after the cards' frames
    const struct {
        const char* type;
        // How many packs the player has opened since the last one with such a card.
        int withoutPurple, withoutOrange;
        int worstBestCard, bestBestCard;  // the range for the best card of the next pack
    } cases[] = {{"coin", 0, 1, grey, purple},
                 {"diamond", 0, 1, blue, orange},
                 {"diamond", 9, 1, purple, orange},
                 {"diamond", 0, 39, orange, orange}};
    const Tables tables(madeTables);
    TestServer server;
    TestClient client(server);
    client.logInAs(grownPlayer);
    for (const auto& test : cases) {
        SCOPED_TRACE(testing::Message()
                     << test.type << " " << test.withoutPurple << " " << test.withoutOrange);
        std::set<std::string> contents;
        for (int i = 0; i < 20; ++i) {
            const Json counts =
                Json::object({{"first_pack_coin", 1},  // the first pack is the same for everybody
                              {"packs_without_3", test.withoutPurple},
                              {"packs_without_4", test.withoutOrange}});
            client.change(Json::object({{"counts", counts}}).write());
            client.change(R"({"items":{"gachacoin_item":1,"gachadiamond_item":1}})");
            const Json pack =
                client.ask("api/gacha/gacha", Json::object({{"gacha_type", test.type}}))["data"];
            int best = grey;
            for (const std::string& card : pack["get_cards"].texts())
                best = std::max(best, tables.card(card)->quality);
            EXPECT_TRUE(best >= test.worstBestCard && best <= test.bestBestCard) << pack.write();
            const Json after = client.stored()["counts"];
            if (best == purple) {
                EXPECT_EQ(after["packs_without_3"], 0) << "the count starts again";
            }
            EXPECT_EQ(after["packs_without_4"] == 0, best == orange)
                << "only an orange card resets this count";
            contents.insert(pack.write());
        }
        EXPECT_GT(contents.size(), 10u) << "the other cards are random";
    }
}

TEST(Requests, FloorChestsContainACardOfTheCity) {
    const Tables tables(madeTables);
    TestServer server;
    TestClient client(server);
    client.logInAs(grownPlayer);
    std::set<std::string> found;
    for (int i = 0; i < 12; ++i) {
        client.change(R"({"cities":{"0":{"floors":{"1":{"status":2,"claims":3}}}}})");
        const char* floor = R"({"city_id":"0","floor":"1"})";
        const Json shown = client.ask("api/dungeon/show_challenge_floor_award", floor)["data"]["award"];
        const Json reply = client.ask("api/dungeon/get_challenge_floor_award", floor);
        const CardInfo* card = tables.card(reply["data"]["award"]["card"][0][0].text());
        ASSERT_TRUE(card) << reply.write();
        EXPECT_EQ(card->id, shown["card"][0][0].text());
        EXPECT_TRUE(reply["update_userInfo"]["cards"].has(card->id)) << reply.write();
        EXPECT_EQ(card->camp, 0);
        EXPECT_TRUE(card->quality >= 1 && card->quality <= 3) << card->id;
        found.insert(card->id);
    }
    EXPECT_GT(found.size(), 1u);
}

// The rarest chest has a chance of one in thirty.
TEST(Requests, LadderVictoriesBringAllKindsOfChests) {
    TestServer server;
    TestClient client(server);
    client.logInAs(grownPlayer);
    std::map<std::string, Json> found;
    for (int i = 0; i < 600 && found.size() < 4; ++i) {
        client.change(R"({"battle":{"type":"ladder"},"chests":[{"status":3},{"status":1},{},{}]})");
        const Json reply =
            client.ask("api/pvp/end_ladder", R"({"get_city_jeton":0,"win":true,"is_bot":true})");
        found[reply["data"]["get_timingbox"]["quality"].text()] = client.stored()["chests"][1]["award"];
    }
    EXPECT_EQ(found.size(), 4u);
    EXPECT_LT(found["a"]["heroSoul"].integer(), found["d"]["heroSoul"].integer());
    EXPECT_TRUE(found["d"].has("card"));
}

// Otherwise, the offer after the run would sell the same card twice.
TEST(Requests, ArenaDraftsNeverContainACardTwice) {
    TestServer server;
    TestClient client(server);
    client.logInAs(grownPlayer);
    for (int run = 0; run < 10; ++run) {
        client.change(R"({"pve":{"step":0}})");
        const Json pools = client.ask("api/arena/check_arena", R"({"kind":"pve"})")["data"]["cards_pool"];
        std::set<std::string> offered;
        for (const Json& pool : pools.items()) {
            for (const std::string& hero : pool.texts()) offered.insert(hero);
        }
        EXPECT_EQ(offered.size(), 12u) << pools.write();
    }
}

// Plays 1000 random requests. A client that applies all updates must know the same player as the server, and
// no purse may fall below zero.
TEST(Requests, SendAllChangesToTheClient) {
    TestServer server;
    TestClient client(server);
    client.logInAs(grownPlayer);
    server.control("random", Json::parse(R"({"seed":7})"));
    const auto viewOf = [&] {
        Json info = client.logIn()["data"]["user_info"];
        Json cards = Json::object(), teams = Json::object();
        for (const Json& card : info["cards"].items())
            cards.set(card["id"].text(), card).member(card["id"].text()).erase("id");
        for (const Json& team : info["teams"].items()) teams.set(std::to_string(teams.size()), team);
        // The client already knows the defenders that it has sent.
        for (const char* other : {"guide_flags", "newbie_step", "city_award", "watch_team"})
            info.erase(other);
        return info.set("cards", cards).set("teams", teams);
    };
    Json view = viewOf();
    std::mt19937 random(7);
    int granted = 0;
    for (int i = 0; i < 1000; ++i) {
        const RequestCase& test = requestCases[random() % requestCases.size()];
        const Json reply = client.ask(test.path, test.members);
        granted += !reply.has("error_msg");
        for (const auto& [name, value] : reply["update_userInfo"].members()) {
            if (view.has(name)) view.member(name).merge(value);
        }
        if (i % 20 != 0) continue;
        const Json stamina = client.stored()["stamina"];  // a login refunds the stamina of an open battle
        const Json stored = viewOf();
        for (const auto& [name, now] : stored.members()) {
            const Json& value = name == "stamina" ? stamina : now;
            const bool isSame = contains(view[name], value) && contains(value, view[name]);
            ASSERT_TRUE(isSame) << i << " " << name << view[name].write() << "\n" << value.write();
        }
        view = stored;
    }
    EXPECT_GT(granted, 300);
    const Json player = client.stored();
    for (const char* purse : {"coin", "diamond", "heroSoul", "invade_jeton", "stamina", "nature_remain"}) {
        EXPECT_GE(player[purse].integer(), 0) << purse;
    }
    for (const auto& [id, card] : player["cards"].members()) EXPECT_GE(card["num"].integer(), 0) << id;
}
