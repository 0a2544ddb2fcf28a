// The opponent in a test of duels. It sends what another player's game would send.
#include "DuelOpponent.h"

#include <gtest/gtest.h>

#include "Numbers.h"
#include "Parse/Json.h"
#include "Prelude.h"
#include "engine/base/Format.h"

namespace {

constexpr const char* resultType = "inf_fight_result";

}  // namespace

DuelOpponent::DuelOpponent(int port, const char* path, const std::string& uid)
    : socket(port, path), uid(uid) {
    send("req_pvp", format(R"({"uid":"%s"})", uid));
}

void DuelOpponent::awaitOffer() {
    await("inf_readying_pvp");
}

void DuelOpponent::acceptOffer() {
    send("ans_readying_pvp");
}

void DuelOpponent::sendTeam() {
    send("ans_opponent_information", R"({"init_beads":[]})");
}

void DuelOpponent::awaitBattle() {
    await("inf_start_fight");
}

// The stages are named from the opponent's point of view, so "enemy" means this player.
void DuelOpponent::beginTurn() {
    for (int stage : {BattleStage::EnemyBegin, BattleStage::EnemyAction})
        command(format(R"({"command":"CMD_ChangeStage","stage":%d})", stage));
}

void DuelOpponent::swapGems(int cell, int otherCell) {
    constexpr int enoughForAllNewGems = 30;
    for (int i = 0; i < enoughForAllNewGems; ++i)
        command(R"({"command":"CMD_CreateRan","Num":0,"CMDCount":0})");  // a random number for a new gem
    command(format(R"({"command":"CMD_MoveCell","cell":%d,"tocell":%d})", cell, otherCell));
}

bool DuelOpponent::sendHeartbeat() {
    send("req_heart_beat");
    return !await("inf_heart_beat").empty();
}

bool DuelOpponent::hasWon() {
    if (!hasResult()) await(resultType);
    EXPECT_TRUE(hasResult()) << "The connection was closed before the result.";
    return result.find(uid) != std::string::npos;  // The result contains the winner's uid.
}

void DuelOpponent::send(const char* type, const std::string& data) {
    socket.send(format(R"({"msgtype":"%s","timestamp":1,"errorcode":0,"errormsg":"","data":%s})", type,
                       data.c_str()));
}

std::string DuelOpponent::await(const std::string& type) {
    for (std::string text = socket.next(); !text.empty(); text = socket.next()) {
        const std::string received = JsonDocument("frame", text)["msgtype"].text();
        if (received == resultType) result = text;
        if (received == type) return text;
    }
    return "";
}
