#pragma once

#include <string>

#include "SocketClient.h"
#include "TestServer.h"

// A server whose clock stands still until a test advances it. Otherwise, players could run out of time on a
// slow machine.
class DuelServer : public TestServer {
public:
    DuelServer() { control("clock", Json::object({{"stop", true}})); }
};

// A player's device in a duel. Tests send the commands of the game one by one.
class Duelist {
public:
    // Logs in a player who may fight, and connects to the matchmaking.
    Duelist(DuelServer& server, const char* name, const char* path = "/ladder/");

    void send(const char* type, const Json& data = Json::object());
    void search();
    void command(const std::string& json) { send("req_fight_command", Json::parse(json)); }
    void giveUp() { send("req_cancel_pvp"); }
    // These report the end of the fight. The server decides whether to accept the report.
    void claimVictory(const char* reason = "normal") { reportWinner(client.uid, reason); }
    void admitDefeat(const char* reason = "normal") { reportWinner(opponent["uid"].text(), reason); }
    void sendHeartbeats(int count);

    // Returns the data of the next frame, which must have this type.
    Json expectNext(const char* type);
    // Skips all frames before the next one of this type, and returns its data.
    Json skipTo(const std::string& type);
    // Fails if the server has sent anything else to this device.
    void expectNothingElse();
    // Waits until the server has handled everything that this device has sent. Ignores all frames that arrive
    // meanwhile.
    void settle();

    TestClient client;
    SocketClient socket;
    std::string received;  // the text of all frames so far
    // Set by `beginDuel`: the id by which the opponent's device knows this player, and the server's messages
    // about the opponent and the start of the fight.
    std::string publicId;
    Json opponent, start;

private:
    std::string readFrame();
    void reportWinner(const std::string& id, const char* reason);
};

// Waits until the server has checked its timeouts. It does so several times a second, even while its clock is
// stopped.
void waitForTimeoutCheck();

struct TurnOrder {
    Duelist &first, &second;
};

// Takes two players from the search to the start of the fight. Returns them in the order of their turns.
TurnOrder beginDuel(Duelist& one, Duelist& other);

// The board that each device proposes, without three equal gems in a row. The server must not use it, because
// its many possible moves would favour the player who moves first.
Json proposedBoard();

constexpr const char* move = R"({"command":"CMD_MoveCell","cell":0,"tocell":1})";
constexpr const char* takeTurn = R"({"command":"CMD_SetTurnStage","stage":false})";

// `mover` makes a move, and then `next` takes the turn.
void playTurn(Duelist& mover, Duelist& next);

constexpr int fullLife = 10;
// A report in which the sender's only card has `life` hit points, and the opponent's has 9.
std::string reportOfLife(int life);

// Plays three turns of each player, because the server accepts no victory before that. Both players have full
// life until the last turn, in which `second` reports `lifeOfSecond` hit points. The next turn belongs to
// `first`.
void playSixTurns(const TurnOrder& players, int lifeOfSecond);
