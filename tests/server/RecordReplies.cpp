// Not a test: writes tests/replies/replies.txt, which contains a reply to every kind of request. Run it with
// `server-tests --gtest_also_run_disabled_tests --gtest_filter=ReplyFile.*`.
//
// A line must only change if its own reply changes. Therefore, the clock is stopped, tasks and random numbers
// are fixed, and each request gets a new server with one other player.
#include <gtest/gtest.h>

#include <fstream>
#include <functional>
#include <map>

#include "LogInFor.h"
#include "ProjectFile.h"

namespace {

void replaceAll(std::string& text, const std::string& old, const std::string& replacement) {
    for (std::size_t at = text.find(old); at != text.npos; at = text.find(old, at + replacement.size())) {
        text.replace(at, old.size(), replacement);
    }
}

void fixRandomNumbers(TestServer& server) {
    server.control("random", Json::object({{"seed", 1}}));
}

// Prepares a server and a player, lets `ask` send the request, and returns its reply.
std::string record(const std::string& player, const std::function<Json(TestServer&, TestClient&)>& ask) {
    TestServer server;
    TestClient client(server);
    server.control("clock", Json::object({{"set", testNoon}, {"stop", true}}));
    TestClient(server).logInAs(R"({"lv":5})");
    fixRandomNumbers(server);
    client.logInAs(player);
    client.change(R"({"dailyTasks":[{"task":0},{"task":1},{"task":2}]})");
    std::string reply = ask(server, client).write();
    // The uid and the date of the tables are different each time.
    replaceAll(reply, client.uid, "abcdefgh01234567");
    replaceAll(reply, std::to_string(client.tablesDate), std::to_string(testNoon));
    return reply;
}

std::string recordReplyTo(const RequestCase& test) {
    return record(grownPlayer, [&](TestServer& server, TestClient& client) {
        client.change(test.situation);
        if (!testsReply(test)) client.change(test.refusedWhen);
        client.logIn();            // sends the changed player to the client
        fixRandomNumbers(server);  // the login may have used some of them
        return client.ask(test.path, test.members);
    });
}

}  // namespace

TEST(ReplyFile, DISABLED_RecordReplies) {
    std::map<std::string, std::string> replies;  // the key is the request's path
    // The client has logged in before, so this reply does not contain the tables.
    replies["api/login/login"] = record("{}", [](TestServer&, TestClient& client) { return client.logIn(); });
    // Each kind of request has several test cases. The file contains the reply to the last one that the
    // server grants. If it grants none, the file contains the first refusal.
    for (const RequestCase& test : requestCases) {
        if (testsReply(test) || !replies.contains(test.path)) replies[test.path] = recordReplyTo(test);
    }
    std::ofstream file(projectFile("tests/replies/replies.txt"));
    for (const auto& [path, reply] : replies) file << path << '\t' << reply << '\n';
    EXPECT_TRUE(file.flush()) << "the file cannot be written";
}
