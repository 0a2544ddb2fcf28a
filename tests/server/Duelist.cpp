// Lets tests play a duel: each `Duelist` sends and receives the messages of one player's device.
#include "Duelist.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "RequestCases.h"
#include "StoredPlayer.h"

// Gives each player a `client` for requests and a `socket` for the frames of the duel. `send`
// wraps data in the envelope of a frame, while `expectNext` and `skipTo` unwrap it; both read
// through `readFrame`, which also records the text in `received`. `beginDuel` has to come before
// the other functions that play, because it fills `opponent`, `start` and `publicId`. Frames
// nobody has read stay in line, so each helper reads the ones it causes.
Duelist::Duelist(DuelServer& server, const char* name, const char* path)
    : client(server), socket(server.socketPort(), path) {
    client.logInAs(grownPlayer);
    changePlayer(client, [&](Player& player) {
        player.name = name;
        // Stored for every player, but it matters for duels in the arena, where `order` is the
        // team.
        player.pvp.step = ArenaRun::fighting;
        player.pvp.order = {"5_card", "1_card", "2_card", "3_card"};
    });
}

void Duelist::send(const char* type, const Json& data) {
    const Json frame = Json::object(
        {{"msgtype", type}, {"timestamp", 1}, {"errorcode", 0}, {"errormsg", ""}, {"data", data}});
    socket.send(frame.write());
}

void Duelist::search() {
    send("req_pvp", Json::object({{"uid", client.uid}}));
    // After this reply, the server knows of the search, so `beginDuel` lets `one` search strictly
    // before `other`.
    expectNext("rsp_pvp");
}

void Duelist::reportWinner(const std::string& id, const char* reason) {
    send("req_end_fight", Json::object({{"winner", id}, {"end_reason", reason}}));
}

void Duelist::sendHeartbeats(int count) {
    for (int i = 0; i < count; ++i) send("req_heart_beat");
}

std::string Duelist::readFrame() {
    const std::string text = socket.next();
    received += text;
    return text;
}

Json Duelist::expectNext(const char* type) {
    const std::string text = readFrame();
    const Json frame = Json::parse(text);
    // A wrong type only records a failure. The test goes on with the data of the wrong frame.
    EXPECT_EQ(frame["msgtype"].text(), type) << text;
    EXPECT_FALSE(frame.has("errormsg"));
    return frame["data"];
}

Json Duelist::skipTo(const std::string& type) {
    // An empty text means that no frame has come, which ends the search. Skipped frames are gone
    // for later calls, but remain in `received`.
    for (std::string text = readFrame(); !text.empty(); text = readFrame()) {
        const Json frame = Json::parse(text);
        if (frame["msgtype"].text() == type) return frame["data"];
    }
    ADD_FAILURE() << "The server has not sent " << type << ".";
    return {};
}

void Duelist::expectNothingElse() {
    // Anything sent earlier would arrive before the heartbeat's reply and fail the type check. To
    // rule out effects of another device's command, call `settle` on that device first.
    sendHeartbeats(1);
    expectNext("inf_heart_beat");
}

// The server handles frames in order, so its reply to a heartbeat comes last.
void Duelist::settle() {
    sendHeartbeats(1);
    skipTo("inf_heart_beat");
}

void waitForTimeoutCheck() {
    std::this_thread::sleep_for(std::chrono::seconds(1));
}

TurnOrder beginDuel(Duelist& one, Duelist& other) {
    one.search();
    other.search();
    // Both players finish each step before the next one begins, so neither waits for a frame that
    // may depend on the other's answer.
    for (Duelist* player : {&one, &other}) {
        player->expectNext("inf_readying_pvp");
        player->send("ans_readying_pvp");
    }
    for (Duelist* player : {&one, &other}) {
        player->opponent = player->expectNext("inf_opponent_information");
        player->send("ans_opponent_information", Json::object({{"init_beads", proposedBoard()}}));
    }
    for (Duelist* player : {&one, &other}) player->start = player->expectNext("inf_start_fight");
    // What `other` learns about its opponent describes `one`, so the ids are assigned crosswise.
    one.publicId = other.opponent["uid"].text();
    other.publicId = one.opponent["uid"].text();
    // A uid is secret, so a device knows its own player by the uid and the opponent by the public id.
    const bool isOneFirst = one.start["attacker"] == one.client.uid;
    return isOneFirst ? TurnOrder{one, other} : TurnOrder{other, one};
}

Json proposedBoard() {
    constexpr int side = 8;
    Json board = Json::list();
    for (int row = 0; row < side; ++row) {
        // Row 1 is 1 1 0 0 1 1 0 0. Colours come in pairs along a row and alternate down a column,
        // so three equal gems never meet.
        for (int column = 0; column < side; ++column) board.add((row + column / 2) % 2);  // 0 0 1 1 0 0 1 1
    }
    return board;
}

std::string reportOfLife(int life) {
    const auto card = [](int index, int cardLife, const Json::List& statuses) {
        return Json::object({{"arrayID", index},
                             {"c_hp", cardLife},
                             {"c_attack", 1},
                             {"c_arror", 1},
                             {"c_magic", 1},
                             {"c_cast", 1},
                             {"debuffArray", statuses}});
    };
    // The names are from the receiver's point of view: "EnMy..." are the sender's cards.
    return Json::object({{"command", "CMD_MoveActionOver"},
                         {"IsFreshTable", false},
                         {"EnMyCSDArray", Json::list({card(0, life, {})})},
                         {"MyCSDArray", Json::list({card(10, 9, {2})})}})
        .write();
}

void playTurn(Duelist& mover, Duelist& next) {
    mover.command(move);
    // Waits for the move to be forwarded. Otherwise `takeTurn`, coming over another connection,
    // could overtake it and be dropped.
    next.skipTo("inf_fight_command");
    next.command(takeTurn);
    mover.skipTo("inf_fight_command");
}

void playSixTurns(const TurnOrder& players, int lifeOfSecond) {
    const auto reportAndPlay = [](Duelist& mover, Duelist& next, int life) {
        mover.command(reportOfLife(life));
        // The report and the move arrive as the same type of frame. If the report were left
        // unread, `playTurn` would take it for the move and send `takeTurn` too early.
        next.skipTo("inf_fight_command");
        playTurn(mover, next);
    };
    constexpr int rounds = 3;
    for (int round = 1; round <= rounds; ++round) {
        reportAndPlay(players.first, players.second, fullLife);
        // With `lifeOfSecond` 0, `second` reports 10, 10 and then 0.
        reportAndPlay(players.second, players.first, round == rounds ? lifeOfSecond : fullLife);
    }
}
