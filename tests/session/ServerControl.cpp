// Gives orders to the test server while the game plays on it: faults, changes to players and the time.
#include "ServerControl.h"

#include <gtest/gtest.h>

#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "SimulatedUser.h"
#include "engine/base/Format.h"

std::string ServerControl::control(const std::string& command, const std::string& json) {
    std::string reply = server.post("test/" + command, json);
    EXPECT_FALSE(reply.starts_with(R"({"error")")) << command << " " << json << ": " << reply;
    return reply;
}

void ServerControl::spoil(const std::string& path, const std::string& fault) {
    std::string order = fault;
    const size_t firstMember = 1;  // after the opening brace
    order.insert(firstMember, format(R"("on":"%s",)", path));
    control("fault", order);
}

void ServerControl::forgetRequests() {
    control("seen");  // the server lists each request only once
}

bool ServerControl::hasReceivedRequests() {
    return control("seen") != "[]";
}

std::string ServerControl::lastRequest() {
    const JsonDocument seen("seen", control("seen"));
    const Json requests = seen.root();
    if (requests.size() == 0) return "no request";
    const Json newest = requests[requests.size() - 1];
    std::string text;
    for (auto [name, value] : newest["content"].members()) {
        if (name == "timestamp") continue;
        text += text.empty() ? "{" : ",";
        text += name == "uid" ? "SENDER" : format(R"("%s":%s)", std::string(name), toJsonText(value.raw()));
    }
    return text + "}";
}

void ServerControl::moveClocks(long seconds) {
    control("clock", format(R"({"add":%ld})", seconds));
    CGameData::getInstance()->serverTimeOffset += static_cast<int>(seconds);
}

void ServerControl::letTimePass(long seconds) {
    moveClocks(seconds);
    SimulatedUser::play(1.1f);  // screens update their countdowns every second
}

void ServerControl::change(std::string patch) {
    const std::string uid = ownUid();
    if (size_t me = patch.find("@me"); me != patch.npos) patch.replace(me, 3, uid);
    changePlayer(uid, patch);
}

void ServerControl::changePlayer(const std::string& uid, const std::string& patch) {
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
