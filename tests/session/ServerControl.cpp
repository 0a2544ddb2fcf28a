// Controls the test server during a game: causes faults, changes players and moves the clock.
#include "ServerControl.h"

#include <gtest/gtest.h>

#include <iomanip>
#include <sstream>

#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "SimulatedUser.h"
#include "Tools/StringTools.h"
#include "engine/base/Format.h"

namespace {

// Returns a request without the values that differ from run to run (see `lastRequest`).
std::string comparableText(const Json& request) {
    // The comma depends on text being non-empty, so a skipped timestamp leaves no stray one. The
    // sender's uid becomes a bare word: {"uid":"7","timestamp":5,"cost":3} gives
    // {SENDER,"cost":3}, which is for comparing and is not valid JSON.
    std::string text;
    for (auto [name, value] : request.members()) {
        if (name == "timestamp") continue;
        if (!text.empty()) text += ",";
        text += name == "uid" ? "SENDER" : format(R"("%s":%s)", std::string(name), toJsonText(value.raw()));
    }
    return "{" + text + "}";
}

}  // namespace

std::string ServerControl::control(const std::string& command, const std::string& json) {
    std::string reply = server.post("test/" + command, json);
    // A refused command fails the test but does not stop it; the caller still gets the error
    // reply.
    EXPECT_FALSE(reply.starts_with(R"({"error")")) << command << " " << json << ": " << reply;
    return reply;
}

void ServerControl::spoil(const std::string& path, const std::string& fault) {
    std::string order = fault;
    const size_t firstMember = 1;  // after the opening brace
    // {"do":"text"} becomes {"on":"<path>","do":"text"}. The inserted text ends with a comma, so
    // the fault must start with its brace and have at least one member.
    order.insert(firstMember, format(R"("on":"%s",)", path));
    control("fault", order);
}

void ServerControl::replaceReply(const std::string& path, const std::string& data) {
    const std::string reply =
        format(R"({"timestamp":%ld,"update_userInfo":{},"data":%s})", long{testNoon}, data);
    std::ostringstream fault;
    // The reply travels as a string inside the fault, so its quotes and backslashes must be
    // escaped.
    fault << R"({"do":"text","text":)" << std::quoted(reply) << "}";
    spoil(path, fault.str());
}

// --- Received requests

void ServerControl::forgetRequests() {
    // Fetch what is still waiting before clearing, or the next read would report these old
    // requests as new.
    readNewRequests();
    newestRequest.clear();
}

bool ServerControl::hasReceivedRequests() {
    readNewRequests();
    return !newestRequest.empty();
}

std::string ServerControl::lastRequest() {
    readNewRequests();
    return newestRequest.empty() ? "no request" : newestRequest;
}

// The server reports each request only once.
void ServerControl::readNewRequests() {
    const JsonDocument seen("seen", control("seen"));
    // Each request overwrites the one before, so the last in the list remains. An empty list keeps
    // the earlier request until `forgetRequests`.
    for (const Json request : seen.root().items()) newestRequest = comparableText(request["content"]);
}

// --- The clock and the players

void ServerControl::moveClocks(long seconds) {
    control("clock", format(R"({"add":%ld})", seconds));
    // The game keeps its own offset to the server's time, so both must move by the same amount.
    CGameData::getInstance()->serverTimeOffset += static_cast<int>(seconds);
}

void ServerControl::letTimePass(long seconds) {
    moveClocks(seconds);
    SimulatedUser::play(1.1f);  // screens update their countdowns every second
}

void ServerControl::change(std::string patch) {
    const std::string uid = ownUid();
    // Lets a patch refer to the player without knowing the uid, which is only looked up here.
    StringTools::__replace(patch, "@me", uid);
    changePlayer(uid, patch);
}

void ServerControl::changePlayer(const std::string& uid, const std::string& patch) {
    // The patch is inserted as it is, so it must be a complete JSON value.
    control("player", R"({"uid":")" + uid + R"(","set":)" + patch + "}");
}

JsonDocument ServerControl::stored() {
    return storedPlayer(ownUid());
}

JsonDocument ServerControl::storedPlayer(const std::string& uid) {
    return {"player", control("player", R"({"uid":")" + uid + R"("})")};
}

void ServerControl::expectServerAgrees() {
    EXPECT_EQ(ownedInGame(), ownedOnServer());
}

std::string ServerControl::ownUid() {
    return CGameData::getInstance()->myMaster->uid;
}
