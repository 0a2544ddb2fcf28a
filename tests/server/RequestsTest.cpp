// Sends every kind of request to a server and checks the reply and the stored player. `RequestCases.h`
// explains the table of cases.
#include <gtest/gtest.h>

#include <set>

#include "JsonContains.h"
#include "LogInFor.h"
#include "server/rules/Requests.h"

namespace {

// GoogleTest builds this fixture anew for each test, so no test sees players left by another, but
// all cases within a test share one server and one client. `server` must stay above `client`:
// members are built in the order of their declaration, and the client is built from the server.
class Requests : public testing::Test {
protected:
    TestServer server;
    TestClient client{server};
};

}  // namespace

// The three members checked first are required whatever the case says. The text of the case only
// has to be contained in the reply, so a case can leave out members that do not matter to its
// rule.
TEST_F(Requests, ChangeThePlayerAndReturnTheResult) {
    for (const RequestCase& test : requestCases) {
        if (!testsReply(test)) continue;
        SCOPED_TRACE(std::string(test.path) + ": " + test.rule);
        logInFor(test, client);
        const Json reply = client.ask(test.path, test.members);
        EXPECT_TRUE(reply["timestamp"].isInt());
        EXPECT_TRUE(reply["update_userInfo"].isObject());
        EXPECT_TRUE(reply["data"].isObject());
        EXPECT_TRUE(contains(reply, Json::parse(test.reply))) << reply.write() << "\nwanted " << test.reply;
    }
}

TEST_F(Requests, ChangeNothingIfTheyAreRefused) {
    for (const RequestCase& test : requestCases) {
        if (!testsRefusal(test)) continue;
        SCOPED_TRACE(std::string(test.path) + ": " + test.rule);
        logInFor(test, client);
        client.change(test.refusedWhen);  // a change after which the request is no longer allowed
        // Taken after the change above, so that the last comparison sees only what the refused
        // request did. If the server took a price before it refused, the two records would differ.
        const Json before = client.stored();
        const Json reply = client.ask(test.path, test.members);
        EXPECT_EQ(reply["error_code"].integer(), test.errorCode) << reply.write();
        EXPECT_FALSE(reply["error_msg"].text().empty());
        EXPECT_EQ(client.stored(), before);
    }
}

TEST(RequestCases, CoverEveryKindOfRequest) {
    std::set<std::string> tested = {"api/login/login"};  // all tests begin with a login
    // A path counts whether its case tests a reply or a refusal. A request that is added to
    // allRequests() without a case makes the loop below fail and print its path.
    for (const RequestCase& test : requestCases) tested.insert(test.path);
    for (const RequestKind& kind : allRequests()) EXPECT_TRUE(tested.contains(kind.path)) << kind.path;
}

namespace {

// Requests for something that a player can only get once.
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

// The tested task has a reward for each step, and the player has finished five steps.
int rewardsFor(const RequestCase& test) {
    // For the task, five claims must succeed and the sixth must fail. For the other paths, the
    // second claim must already fail.
    return std::string(test.path) == "api/task/get_award" ? 5 : 1;
}

}  // namespace

TEST_F(Requests, ClaimRewardsOnlyOnce) {
    // Starts with all claims and loses a path once a case with a reply reaches it. Without this
    // set, a claim that has no such case would be skipped unnoticed. Several cases may share a
    // path, as erasing it again does nothing.
    std::set<std::string> untested = claims;
    for (const RequestCase& test : requestCases) {
        if (!claims.contains(test.path) || !testsReply(test)) continue;
        SCOPED_TRACE(std::string(test.path) + ": " + test.rule);
        untested.erase(test.path);
        logInFor(test, client);
        for (int i = 0; i < rewardsFor(test); ++i)
            EXPECT_FALSE(client.ask(test.path, test.members).has("error_msg"));
        EXPECT_TRUE(client.ask(test.path, test.members).has("error_msg")) << "claimed once too often";
    }
    // The message is only evaluated if the check fails, so begin() is not dereferenced when the
    // set is empty.
    EXPECT_TRUE(untested.empty()) << *untested.begin() << " has no case with a reward";
}

namespace {

// Requests that only a modified client sends.
class InvalidRequests : public Requests {
protected:
    // The record is read after the login, so changes made by the login itself do not count as a
    // difference.
    InvalidRequests() {
        client.logInAs(grownPlayer);
        before = client.stored();
    }
    // Runs after the body of each test in this fixture, so a new test also checks that its
    // requests leave the player unchanged. A test that is meant to change the player does not
    // belong here.
    void TearDown() override { EXPECT_EQ(client.stored(), before); }

    Json before;
};

}  // namespace

TEST_F(InvalidRequests, LeadBackToTheLoginIfAMemberIsMissingOrWrong) {
    // Among the cases are an empty request, a number in place of a text as the card's id, an array
    // in place of an object, and a team whose four places are all empty.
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
        EXPECT_EQ(client.ask(path, members)["error_code"].integer(), RequestCase::sendsToLogin)
            << path << members;
    }
}

TEST_F(InvalidRequests, LeadBackToTheLoginIfTheyAreNotFormEncoded) {
    // Posted directly instead of through client.ask, because the body must not be a proper form:
    // it is one long run of letters without any "=" or "&".
    const Json reply = Json::parse(server.post("api/card/summon", std::string(100'000, 'x')));
    EXPECT_EQ(reply["error_code"].integer(), RequestCase::sendsToLogin);
}

// The signature was computed by hand from the text and the server's salt.
TEST_F(InvalidRequests, AreNotReadWithoutAValidSignature) {
    // The name contains the characters that are easy to get wrong: %C3%AB is one letter in two
    // bytes of UTF-8, "+" is a space, and %26 is an "&" that must not end the member. The text
    // stops after "captcha=", so that errorWith can append a signature.
    const std::string form =
        "data=%7B%22uid%22%3A%22a%22%2C%22timestamp%22%3A1700000000%2C%22name%22%3A%22Zo%C3%AB+%26+Co%22"
        "%2C%22picture%22%3A1%7D&captcha=";
    const std::string validSignature = "83992b09d1", wrongSignature = "83992b09d2";
    const auto errorWith = [&](const std::string& signature) {
        return Json::parse(server.post("api/charactor/init_charactor", form + signature))["error_msg"];
    };
    // With a valid signature, the server reads the request, but there is no player with the uid "a".
    EXPECT_EQ(errorWith(validSignature), "Please log in again.");
    // Only the last digit of the signature differs from the request above, so the different
    // message must come from the check of the signature.
    EXPECT_EQ(errorWith(wrongSignature), "This request cannot be read.");
}
