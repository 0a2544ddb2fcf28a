#include "Duelist.h"

#include <gtest/gtest.h>

#include "RequestCases.h"

namespace {

TestServer& stopped(TestServer& server) {
    server.control("clock", Json::parse(R"({"stop":true})"));
    return server;
}

}  // namespace

Duelist::Duelist(TestServer& server, const char* name, const char* path)
    : client(stopped(server)), socket(server.socketPort(), path) {
    client.logInAs(grownPlayer);
    const Json run = Json::parse(R"({"step":5,"order":["5_card","1_card","2_card","3_card"]})");
    client.change(Json::object({{"name", name}, {"pvp", run}}).write());
}

void Duelist::send(const char* type, const Json& data) {
    socket.send(Json::object(
                    {{"msgtype", type}, {"timestamp", 1}, {"errorcode", 0}, {"errormsg", ""}, {"data", data}})
                    .write());
}

void Duelist::seek() {
    send("req_pvp", Json::object({{"uid", client.uid}}));
    expect("rsp_pvp");
}

void Duelist::claim(const std::string& winner, const char* reason) {
    send("req_end_fight", Json::object({{"winner", winner}, {"end_reason", reason}}));
}

void Duelist::beat(int times) {
    for (int i = 0; i < times; ++i) send("req_heart_beat");
}

Json Duelist::expect(const char* type) {
    const std::string text = socket.next();
    received += text;
    const Json frame = Json::parse(text);
    EXPECT_EQ(frame["msgtype"].text(), type) << text;
    EXPECT_FALSE(frame.has("errormsg"));
    return frame["data"];
}

Json Duelist::await(const std::string& type) {
    for (std::string text = socket.next(); !text.empty(); text = socket.next()) {
        const Json frame = Json::parse(text);
        if (frame["msgtype"].text() == type) return frame["data"];
    }
    return {};
}

void Duelist::settle() {
    beat(1);
    await("inf_heart_beat");
}

Json easyBoard() {
    Json board = Json::list();
    for (int cell = 0; cell < 64; ++cell) board.add((cell / 8 + cell / 2) % 2);
    return board;
}

void begin(Duelist& one, Duelist& other) {
    one.seek();
    other.seek();
    for (Duelist* player : {&one, &other}) {
        player->expect("inf_readying_pvp");
        player->send("ans_readying_pvp");
    }
    for (Duelist* player : {&one, &other}) {
        player->opponent = player->expect("inf_opponent_information");
        player->send("ans_opponent_information", Json::object({{"init_beads", easyBoard()}}));
    }
    for (Duelist* player : {&one, &other}) player->start = player->expect("inf_start_fight");
    one.publicId = other.opponent["uid"].text();
    other.publicId = one.opponent["uid"].text();
}

std::pair<Duelist&, Duelist&> inOrder(Duelist& one, Duelist& other) {
    if (one.start["attacker"] == one.client.uid) return {one, other};
    return {other, one};
}

std::string reportOfLife(int life) {
    return R"({"command":"CMD_MoveActionOver","IsFreshTable":false,"EnMyCSDArray":[{"arrayID":0,"c_hp":)" +
           std::to_string(life) + R"(,"c_attack":1,"c_arror":1,"c_magic":1,"c_cast":1,"debuffArray":[]}],
        "MyCSDArray":[{"arrayID":10,"c_hp":9,"c_attack":1,"c_arror":1,"c_magic":1,"c_cast":1,"debuffArray":[2]}]})";
}

void fightForAWhile(Duelist& one, Duelist& other, int lifeAtTheEnd) {
    Duelist *mover = &one, *next = &other;
    for (int turn = 1; turn <= 6; ++turn, std::swap(mover, next)) {
        mover->command(reportOfLife(turn < 6 ? 10 : lifeAtTheEnd));
        next->await("inf_fight_command");
        mover->command(move);
        next->await("inf_fight_command");
        next->command(takeTurn);
        mover->await("inf_fight_command");
    }
}

void stopPlaying(TestServer& server, Duelist& one, Duelist& other) {
    for (int i = 0; i < 11; ++i) {
        one.settle();
        other.settle();
        server.control("clock", Json::parse(R"({"add":9})"));
    }
}
