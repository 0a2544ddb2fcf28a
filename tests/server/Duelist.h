#pragma once

#include <string>
#include <utility>

#include "SocketClient.h"
#include "TestServer.h"

// A player's device in a duel. It plays nothing by itself: tests send the commands of the game one by one.
class Duelist {
public:
    // Logs in a player who may fight, and connects to the matchmaking. Stops the server's clock, so that no
    // timeout is reached on a slow machine. Tests move the time on themselves.
    Duelist(TestServer& server, const char* name, const char* path = "/ladder/");

    void send(const char* type, const Json& data = Json::object());
    void seek();
    void command(const std::string& json) { send("req_fight_command", Json::parse(json)); }
    // Reports the end of the fight.
    void claim(const std::string& winner, const char* reason = "normal");
    void beat(int times);  // sends heartbeats

    // Returns the data of the next frame, which must have this type.
    Json expect(const char* type);
    // Returns the data of the next frame of this type. Skips all others.
    Json await(const std::string& type);
    // Waits until the server has handled everything that this device has sent.
    void settle();

    TestClient client;
    SocketClient socket;
    std::string received;  // all frames that `expect` has read
    // Set by `begin`: the player's id for others, and what the server has said about the opponent and the
    // fight.
    std::string publicId;
    Json opponent, start;
};

// A valid board with many moves, which would help the player who proposes it.
Json easyBoard();

// Takes both players from the search to the start of the fight.
void begin(Duelist& one, Duelist& other);
// Returns the two players, the one who moves first in front.
std::pair<Duelist&, Duelist&> inOrder(Duelist& one, Duelist& other);

constexpr const char* move = R"({"command":"CMD_MoveCell","cell":0,"tocell":1})";
constexpr const char* takeTurn = R"({"command":"CMD_SetTurnStage","stage":false})";
// A report in which the sender's only card has this much life.
std::string reportOfLife(int life);

// Plays three turns each. At the end, the player who moved second reports this much life.
void fightForAWhile(Duelist& one, Duelist& other, int lifeAtTheEnd);
// Both players stay connected, but neither of them continues.
void stopPlaying(TestServer& server, Duelist& one, Duelist& other);
