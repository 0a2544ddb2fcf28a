#include <gtest/gtest.h>

#include <fstream>
#include <map>
#include <random>
#include <set>

#include "ProjectFile.h"
#include "RequestCases.h"
#include "TestServer.h"
#include "server/rules/Requests.h"

namespace {

void becomeGrown(TestClient& client, const RequestCase& test) {
    client.logInAs(grownPlayer);
    client.change(test.situation);
    client.logIn();  // so that the client knows the changes
}

}  // namespace

TEST(Requests, ChangeThePlayerAndReturnTheResult) {
    TestServer server;
    TestClient client(server);
    std::set<std::string> asked = {"api/login/login"};
    for (const RequestCase& test : requestCases) {
        asked.insert(test.path);
        if (!*test.reply) continue;
        SCOPED_TRACE(std::string(test.path) + " " + test.members);
        becomeGrown(client, test);
        const Json reply = client.ask(test.path, test.members);
        EXPECT_TRUE(reply["timestamp"].isInt() && reply["update_userInfo"].isObject() &&
                    reply["data"].isObject());
        EXPECT_TRUE(contains(reply, Json::parse(test.reply))) << reply.write() << "\nwanted " << test.reply;
    }
    for (const Request& kind : allRequests()) EXPECT_TRUE(asked.contains(kind.path)) << kind.path;
}

// Not a test: writes tests/replies/replies.txt when it is run by name. The clock is stopped, and tasks and
// random numbers are fixed, so that a line only changes if its own reply changes. For the same reason, each
// request gets a new server with one other player.
TEST(Requests, DISABLED_WriteTheirReplies) {
    constexpr const char* tasks = R"({"dailyTasks":[{"task":0},{"task":1},{"task":2}]})";
    std::map<std::string, std::string> replies;
    const auto ask = [&](const RequestCase& test) {
        TestServer server;
        TestClient client(server);
        server.control("clock", Json::object({{"set", testNoon}, {"stop", true}}));
        TestClient(server).logInAs(R"({"lv":5})");
        server.control("random", Json::object({{"seed", 1}}));
        client.logInAs(*test.situation ? grownPlayer : "{}");
        client.change(tasks);
        if (*test.situation) client.change(test.situation);
        // the client already has the tables, so they are not part of it
        std::string reply = client.logIn().write();
        if (*test.members) {
            server.control("random", Json::object({{"seed", 1}}));
            reply = client.ask(test.path, test.members).write();
        }
        for (const auto& [own, given] :
             {std::pair(client.uid, std::string("abcdefgh01234567")),
              std::pair(std::to_string(client.tablesFrom), std::to_string(testNoon))}) {
            for (size_t at; (at = reply.find(own)) != reply.npos && own != given;)
                reply.replace(at, own.size(), given);
        }
        replies[test.path] = reply;
    };
    ask({"api/login/login", "", "", ""});
    for (const RequestCase& test : requestCases) {
        if (*test.reply || !replies.contains(test.path)) ask(test);
    }
    std::ofstream file(projectFile("tests/replies/replies.txt"));
    for (const auto& [path, reply] : replies) file << path << '\t' << reply << '\n';
}

TEST(Requests, ChangeNothingIfTheyAreRefused) {
    TestServer server;
    TestClient client(server);
    for (const RequestCase& test : requestCases) {
        if (!*test.refusedWhen) continue;
        SCOPED_TRACE(std::string(test.path) + " " + test.members);
        becomeGrown(client, test);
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
        if (!claims.contains(test.path) || !*test.reply) continue;
        SCOPED_TRACE(std::string(test.path) + " " + test.members);
        becomeGrown(client, test);
        int granted = 0;
        while (granted < 10 && !client.ask(test.path, test.members).has("error_msg")) ++granted;
        // The player has finished five steps of this task.
        EXPECT_EQ(granted, std::string(test.path) == "api/task/get_award" ? 5 : 1);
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

TEST(Requests, RejectNamesWithInvisibleCharacters) {
    TestServer server;
    const struct {
        const char *name, *stored;
    } cases[] = {{"Ann", "Ann"},
                 {" Ann  ", ""},
                 {"Zoë d'Arc", "Zoë d'Arc"},
                 {"😀👨\u200d👩", "😀👨\u200d👩"},
                 {"   ", ""},
                 {"A\u200bnn", ""},
                 {"\u202eAnn", ""},
                 {"Ann\u200d", ""},
                 {"Ann\u00a0", ""},
                 {"\u3164", ""},
                 {"中文", "中文"},
                 {"中\u200d文", ""},
                 {"中\ufe0f文", ""},
                 {"😀\u200d中", ""},
                 {"❤\ufe0f\u200d🔥", "❤\ufe0f\u200d🔥"},
                 {"a&b", ""},
                 {"abcdefghijklmnop", ""},
                 {" Bo ", "Bo"},
                 {"Ågnes", "Ågnes"}};
    for (const auto& [name, stored] : cases) {
        TestClient client(server);
        client.logIn();
        client.ask("api/charactor/init_charactor", Json::object({{"name", name}, {"picture", 1}}));
        EXPECT_EQ(client.stored()["name"].text(), stored) << name;
    }
}

// The notice board promises the same.
TEST(Requests, PacksContainTheGuaranteedCards) {
    const struct {
        const char *type, *counter;
        int packs;  // opened without the guaranteed quality
        int least, most;
    } cases[] = {{"coin", "", 0, 0, 3},
                 {"diamond", "", 0, 2, 4},
                 {"diamond", "packs_without_3", 9, 3, 4},
                 {"diamond", "packs_without_4", 39, 4, 4}};
    const Tables tables(madeTables);
    TestServer server;
    TestClient client(server);
    client.logInAs(grownPlayer);
    for (const auto& [type, counter, packs, least, most] : cases) {
        SCOPED_TRACE(std::string(type) + counter);
        std::set<std::string> contents;
        for (int i = 0; i < 20; ++i) {
            client.change(R"({"items":{"gachacoin_item":1,"gachadiamond_item":1}})");
            Json counts = Json::object({{"first_pack_coin", 1}, {"packs_without_4", 1}});
            client.change(Json::object({{"counts", counts.set(counter, packs)}}).write());
            const Json cards = client.ask("api/gacha/gacha", Json::object({{"gacha_type", type}}))["data"];
            int best = 0;
            for (const std::string& card : cards["get_cards"].texts())
                best = std::max(best, tables.card(card)->quality);
            EXPECT_TRUE(best >= least && best <= most) << cards.write();
            counts = client.stored()["counts"];
            EXPECT_EQ(counts[counter], 0) << "the count starts again";
            EXPECT_EQ(counts["packs_without_4"] == 0, best == 4) << "only an orange card resets this count";
            contents.insert(cards.write());
        }
        EXPECT_GT(contents.size(), 10u);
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
TEST(Requests, ArenaDraftsContainEachCardOnce) {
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
