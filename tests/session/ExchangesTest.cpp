// Sends every request of the game to the real server: once over a good connection, and once over a bad one.
#include "Exchanges.h"

#include <optional>
#include <set>

#include "FailedRequestFixture.h"
#include "NetWork/NetworkManager.h"
#include "NetWork/RequestKinds.h"
#include "Relay.h"
#include "RequestCases.h"
#include "SceneManager.h"
#include "SessionTest.h"
#include "engine/base/Format.h"

namespace {

std::string replaced(std::string text, const std::string& part, const std::string& by) {
    if (size_t at = text.find(part); at != text.npos) text.replace(at, part.size(), by);
    return text;
}

// Expands the abbreviations FIGHT and TEAM, which `Exchanges.cpp` explains.
std::string expectedText(const Exchange& exchange) {
    const std::string text = replaced(exchange.sends, "FIGHT", R"("team_index":0,"buff_city":"0",TEAM)");
    return replaced(text, "TEAM", R"("new_team":["1_card","2_card","",""])");
}

// Removes the members that every request contains, because `requestCases` only lists the others.
std::string withoutSender(std::string text) {
    for (const char* sender : {"SENDER,", ",SENDER", "SENDER"}) text = replaced(text, sender, "");
    return text;
}

// Returns the changes to `grownPlayer` that make the server grant this request.
std::string situationOf(const Exchange& exchange) {
    const std::string members = withoutSender(expectedText(exchange));
    for (const RequestCase& known : requestCases) {
        if (known.path == std::string(exchange.path) && known.members == members) return known.situation;
    }
    ADD_FAILURE() << "`requestCases` does not contain " << exchange.path << " " << members;
    return "{}";
}

class ExchangesTest : public SessionTest {
protected:
    // Logs in a new player who is allowed to send this request.
    void logInForRequest(const Exchange& exchange) {
        SceneManager::getInctanse()->RunScece(Stage::Login);
        playFrame();
        logInAs({grownPlayer, situationOf(exchange)});
    }
    // `message` has counted how often the game has posted the message of this exchange.
    static void expectEffect(const Exchange& exchange, const Ear& message) {
        if (*exchange.posts) {
            EXPECT_EQ(message.heard, 1);
        }
        if (exchange.opens) {
            EXPECT_EQ(stage(), *exchange.opens);
        }
        if (exchange.calls) {
            EXPECT_GE(exchange.calls->heard, 1);
        }
        EXPECT_TRUE(exchange.isApplied());
        expectServerAgrees();
    }
};

TEST_F(ExchangesTest, TheGameReadsEveryReply) {
    std::set<int> sent{RequestKind::Login};  // `logInForRequest` sends it
    for (const Exchange& exchange : allExchanges()) {
        SCOPED_TRACE(std::string(exchange.path) + " " + exchange.sends);
        logInForRequest(exchange);
        const Ear message(exchange.posts);
        forgetRequests();
        exchange.send(requests);
        sent.insert(requests->getcurrentIF());
        settle();
        EXPECT_EQ(lastRequest(), expectedText(exchange));
        expectEffect(exchange, message);
    }
    for (const RequestRow& row : requestRows())
        EXPECT_TRUE(sent.contains(row.kind)) << row.path << " is missing in `Exchanges.cpp`";
}

// --- A bad connection

class BadConnectionTest : public ExchangesTest {
protected:
    // Sends a request that fails once in each of these ways. The player taps "OK" until a reply arrives.
    void sendThroughFaults(const Exchange& exchange, const std::vector<Relay::Fault>& faults) {
        std::vector<Relay::Fault> all = faults;
        // The last fault delivers the request several times. The player must pay only once.
        all.push_back(Relay::RepeatsRequest);
        relay.spoil(std::move(all));
        NetworkManager::getInstance()->setServerAddress(format("http://127.0.0.1:%d/", relay.port()));
        exchange.send(requests);
        settle();
        constexpr size_t mostTaps = 20;
        size_t taps = 0;
        for (; isShown(connectionLost) && taps < mostTaps; ++taps) sendAgain();
        EXPECT_GE(taps, faults.size());  // more if the server itself takes longer than the timeout
        EXPECT_TRUE(requests->isLoaded);
        NetworkManager::getInstance()->setUrlFirst();  // returns to the direct connection
    }

    Relay relay{server.httpPort()};
};

TEST_F(BadConnectionTest, EveryRequestIsChargedOnlyOnce) {
    // No screen waits for the reply.
    constexpr const char* sentInBackground = "api/charactor/turn_guide_flags";
    constexpr int requestsPerTimeout = 8;  // Each timeout takes a second, so only a few requests have one.
    int number = 0;
    for (const Exchange& exchange : allExchanges()) {
        if (std::string_view(exchange.path) == sentInBackground) continue;
        SCOPED_TRACE(std::string(exchange.path) + " " + exchange.sends);
        logInForRequest(exchange);
        const Ear message(exchange.posts);
        std::vector<Relay::Fault> faults{Relay::LosesRequest, Relay::LosesReply, Relay::CutsReply};
        const bool hasTimeout = ++number % requestsPerTimeout == 0;
        std::optional<ShortTimeout> timeout;
        if (hasTimeout) {
            constexpr int seconds = 1;
            timeout.emplace(seconds);
            faults.push_back(Relay::NeverReplies);
        }
        sendThroughFaults(exchange, faults);
        timeout.reset();
        expectEffect(exchange, message);
    }
}

}  // namespace
