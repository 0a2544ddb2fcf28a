// Sends every request of the game to the real server: once over a good connection, and once over a bad one.
#include "Exchanges.h"

#include <set>

#include "NetWork/NetworkManager.h"
#include "NetWork/RequestKinds.h"
#include "Relay.h"
#include "RequestCases.h"
#include "SceneManager.h"
#include "SessionTest.h"
#include "engine/base/Format.h"
#include "engine/net/Http.h"

namespace {

std::string replaced(std::string text, const std::string& part, const std::string& by) {
    if (size_t at = text.find(part); at != text.npos) text.replace(at, part.size(), by);
    return text;
}

// Writes out the abbreviations for a battle and a team.
std::string expectedText(const Exchange& exchange) {
    const std::string text = replaced(exchange.sends, "FIGHT", R"("team_index":0,"buff_city":"0",TEAM)");
    return replaced(text, "TEAM", R"("new_team":["1_card","2_card","",""])");
}

// Returns the changes to `grownPlayer` with which the server grants this request.
const char* situationOf(const Exchange& exchange) {
    std::string members = expectedText(exchange);
    for (const char* sender : {"U,", ",U", "U"}) members = replaced(members, sender, "");
    for (const RequestCase& known : requestCases) {
        if (known.path == std::string(exchange.path) && known.members == members) return known.situation;
    }
    ADD_FAILURE() << "`requestCases` does not contain " << exchange.path << " " << members;
    return "{}";
}

class ExchangesTest : public SessionTest {
protected:
    // Logs in a new player who is allowed to send this request.
    void prepare(const Exchange& exchange) {
        SceneManager::getInctanse()->RunScece(Stage::Login);
        play(0.1f);
        logInAs({grownPlayer, situationOf(exchange)});
    }
    // Returns the message with which the game announces the reply, or "" if the reply has another effect.
    static const char* messageOf(const Exchange& exchange) {
        auto* message = std::get_if<const char*>(&exchange.then);
        return message ? *message : "";
    }
    static void expectEffect(const Exchange& exchange, const Ear& message) {
        if (std::holds_alternative<const char*>(exchange.then)) {
            EXPECT_EQ(message.heard, 1);
        }
        if (auto* next = std::get_if<enum_LyaerStage>(&exchange.then)) {
            EXPECT_EQ(stage(), *next);
        }
        if (auto* callback = std::get_if<Ear*>(&exchange.then)) {
            EXPECT_GE((*callback)->heard, 1);
        }
        EXPECT_TRUE(exchange.isApplied());
        expectServerAgrees();
    }
};

TEST_F(ExchangesTest, EveryReplyIsRead) {
    std::set<int> sent{RequestKind::Login};
    for (const Exchange& exchange : allExchanges()) {
        SCOPED_TRACE(std::string(exchange.path) + " " + exchange.sends);
        prepare(exchange);
        const Ear message(messageOf(exchange));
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

// Every request goes wrong in each of these ways in turn: it is lost, its reply is lost, cut or late, and it
// arrives several times. The player taps "OK" until the reply arrives, and pays only once.
TEST_F(ExchangesTest, ABadConnectionCostsThePlayerNothing) {
    constexpr const char* sentInBackground =
        "api/charactor/turn_guide_flags";  // no screen waits for the reply
    Relay relay(ownServer.httpPort());
    int number = 0;
    for (const Exchange& exchange : allExchanges()) {
        if (std::string_view(exchange.path) == sentInBackground) continue;
        SCOPED_TRACE(std::string(exchange.path) + " " + exchange.sends);
        NetworkManager::getInstance()->setUrlFirst();  // the direct connection
        prepare(exchange);
        const Ear message(messageOf(exchange));

        std::vector<Relay::Fault> faults{Relay::LosesRequest, Relay::LosesReply, Relay::CutsReply};
        const bool isSlow = ++number % 8 == 0;  // each delay costs a second, so only some replies are late
        if (isSlow) faults.push_back(Relay::DelaysReply);
        const size_t failures = faults.size();
        faults.push_back(Relay::RepeatsRequest);
        relay.spoil(std::move(faults));
        NetworkManager::getInstance()->setServerAddress(format("http://127.0.0.1:%d/", relay.port()));
        if (isSlow) Http::setTimeoutForRead(1);
        exchange.send(requests);
        settle();
        size_t taps = 0;
        for (; isShown(connectionLost) && taps < 20; ++taps) sendAgain();
        Http::setTimeoutForRead(20);
        EXPECT_GE(taps, failures);  // more if the server itself takes more than a second
        EXPECT_TRUE(requests->isLoaded);
        expectEffect(exchange, message);
    }
}

}  // namespace
