// The server program: who may log in and pay, how it treats old apps, and how it ends.
#include <gtest/gtest.h>

#include <cstdio>

#include "IPv6.h"
#include "JsonContains.h"
#include "ProjectFile.h"
#include "RequestCases.h"
#include "TestServer.h"

namespace {

// Logs in with a registered account instead of as a guest.
Json logInWithAccount(TestServer& server, const char* openid, const char* token,
                      const std::string& uid = "") {
    TestClient client(server);
    client.uid = uid;
    return client.ask("api/login/login", Json::object({{"last_update_time", 1},
                                                       {"openid", openid},
                                                       {"token", token},
                                                       {"platform", "shop"},
                                                       {"client_version", "1.0.11"},
                                                       {"arena", "iOS_Asia"}}));
}

std::string uidIn(const Json& reply) {
    return reply["data"]["user_info"]["uid"].text();
}

}  // namespace

TEST(Server, LetsOnlyTheOwnerLogInToAnAccount) {
    TestServer server;
    server.control("token", Json::parse(R"({"openid":"ann","token":"secret"})"));  // registers an account
    const std::string ann = uidIn(logInWithAccount(server, "ann", "secret"));
    EXPECT_EQ(ann.size(), 16u);
    EXPECT_EQ(uidIn(logInWithAccount(server, "ann", "secret")), ann);
    EXPECT_TRUE(logInWithAccount(server, "ann", "guess").has("error_msg"));

    const char *noAccount = "", *noToken = "";
    EXPECT_NE(uidIn(logInWithAccount(server, noAccount, noToken, ann)), ann)
        << "even with the right uid, a guest gets no access to an account";
}

// Without test mode, the server cannot check accounts and payments, so it only accepts them if nobody but its
// owner can connect.
TEST(Server, AcceptsAccountsAndPaymentsOnlyIfNobodyElseCanConnect) {
    constexpr bool isTestMode = false;
    const struct {
        const char *reason, *option, *value;
    } cases[] = {
        {.reason = "it listens on all IPv4 addresses", .option = "--host", .value = "0.0.0.0"},
        {.reason = "it listens on all addresses", .option = "--host", .value = hasIPv6() ? "::" : "0.0.0.0"},
        {.reason = "this option is for servers behind a proxy, which lets others in",
         .option = "--connections-each",
         .value = "0"},
    };
    for (const auto& [reason, option, value] : cases) {
        SCOPED_TRACE(reason);
        TestServer server({option, value}, isTestMode);
        TestClient client(server);
        client.logIn();
        const char* order = R"({"shop_type":"diamond","index":"1","payway":"x","orderid":"made up"})";
        EXPECT_TRUE(contains(client.ask("api/shop/shopping", order),
                             Json::parse(R"({"error_code":8,"error_msg":"This order is not paid."})")));
        EXPECT_EQ(logInWithAccount(server, "ann", "secret")["error_msg"], "Only guests can play here.");
    }
}

TEST(Server, AsksPlayersWithOldAppsToUpdate) {
    const std::string newApp = "http://x/app", noUpdate;
    TestServer server({"--oldest-app", "1.0.11", "--new-app", newApp});
    TestClient client(server);
    const auto offerFor = [&](const char* version) {
        return client.ask("notice", Json::object({{"version", version}}))["new_version_path"].text();
    };
    EXPECT_EQ(offerFor("1.0.9"), newApp);
    EXPECT_EQ(offerFor("1.0.11"), noUpdate);
    EXPECT_EQ(offerFor("1.1"), noUpdate);
}

TEST(Server, ListsReceivedRequestsForTests) {
    TestServer server;
    TestClient client(server);
    client.logInAs(grownPlayer);
    server.control("seen");  // returns the requests so far, and forgets them
    client.ask("api/card/off_new", R"({"card_id":"1_card"})");
    EXPECT_TRUE(contains(server.control("seen"),
                         Json::parse(R"([{"on":"api/card/off_new","content":{"card_id":"1_card"}}])")));
}

// If the player presses Ctrl-C, the signal reaches both the game and its server. The game first saves its
// data on the server and then stops the server.
TEST(Server, KeepsRunningAfterCtrlCUntilTheGameStopsIt) {
    TestServer server;
    server.interrupt();
    EXPECT_FALSE(server.post("notice", "").empty());
    EXPECT_EQ(server.terminate(), 0) << "it was still running";
}

TEST(Server, ExitsOnSigterm) {
    TestServer server;
    EXPECT_EQ(server.terminate(), 0);
}

TEST(Server, ExitsWhenItsParentExits) {
    const TestFolder data;
    // The shell starts the server in the background and exits. "$$" is the shell's process id, so the shell
    // is the parent.
    const std::string command = std::string(serverProgram) +
                                " --with-parent $$ --port 0 --chat-port 0 --tables " + madeTables +
                                " --data " + data.path.string() + " &";
    FILE* output = popen(command.c_str(), "r");
    char line[100] = "";
    EXPECT_TRUE(fgets(line, sizeof line, output)) << "the server has not started";
    // The server holds the other end of this pipe, so the loop only ends after the server has exited.
    while (fgets(line, sizeof line, output)) {
    }
    pclose(output);
}

TEST(Server, ExitsWithAMessageIfThisMachineDoesNotHaveTheAddress) {
    const TestFolder data;
    for (const char* address : {"192.0.2.1", "2001:db8::1"}) {  // reserved for examples
        const std::string command = std::string("timeout 20 ") + serverProgram + " --test --host " + address +
                                    " --port 0 --chat-port 0 --tables " + madeTables + " --data " +
                                    data.path.string() + " 2>&1";
        FILE* output = popen(command.c_str(), "r");
        std::string log(1000, '\0');
        log.resize(fread(log.data(), 1, log.size(), output));
        EXPECT_EQ(WEXITSTATUS(pclose(output)), 1) << "124 means that it was still trying";
        EXPECT_NE(log.find(std::string("Cannot listen on ") + address + ":"), std::string::npos) << log;
    }
}
