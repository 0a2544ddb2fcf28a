#pragma once

#include <string>

#include "SocketClient.h"

// The other player of a duel: a connection to the server without a game behind it. The test decides when this
// player answers, moves and leaves. Deleting the object breaks the connection.
class DuelOpponent {
public:
    // Searches for a duel at once. `path` is "/ladder/" or "/arena/".
    DuelOpponent(int port, const char* path, const std::string& uid);

    void awaitOffer();  // until the server has found the test's player
    void acceptOffer();
    void sendTeam();
    void awaitBattle();
    // Announces the second and the third of the four stages of a turn. The player's game waits for both
    // messages.
    void beginTurn();
    void swapGems(int cell, int otherCell);
    bool sendHeartbeat();  // waits for the answer; false if the connection is closed

    bool hasResult() const { return !result.empty(); }  // True if the result has already been received.
    bool hasWon();                                      // waits for the result

private:
    void send(const char* type, const std::string& data = "{}");
    void command(const std::string& data) { send("req_fight_command", data); }
    // Returns the next frame of this type, or "" if the connection closes first. Skips all other frames, but
    // remembers the result.
    std::string await(const std::string& type);

    SocketClient socket;
    std::string uid, result;
};
