#pragma once

#include <functional>
#include <string>

#include "Parse/Json.h"
#include "ServerProcess.h"
#include "host/Belongings.h"

// --- What the server can do wrong with a request, for `ServerControl::spoil`

// The server refuses the request with the message "Not now.". The player stays on the screen and may try
// again.
constexpr const char* refusal = R"({"do":"error","code":7,"msg":"Not now."})";
constexpr const char* loseRequest = R"({"do":"refuse"})";  // The connection breaks before the server acts.
constexpr const char* loseReply = R"({"do":"lose"})";  // The connection breaks after the server has acted.
constexpr const char* cutReply = R"({"do":"cut","bytes":30})";
constexpr const char* late = R"({"do":"late","seconds":0.3})";  // replies after 0.3 s

// Changes the players, the clock and the behaviour of a test server, and reads what it has stored.
class ServerControl {
public:
    explicit ServerControl(ServerProcess& server) : server(server) {}

    // Sends a test command and returns its reply. `json` contains the arguments.
    std::string control(const std::string& command, const std::string& json = "{}");

    void spoil(const std::string& path, const std::string& fault);  // affects the next request to this path
    void forgetRequests();  // The server no longer remembers what it has received.
    // Returns the newest request as the server has received it, but with "U" in place of the uid and the
    // time:
    // {"uid":"abc","timestamp":17,"city_id":"2"} becomes {U,"city_id":"2"}.
    std::string lastRequest();

    void moveClocks(long seconds);   // those of the server and of the game
    void letTimePass(long seconds);  // also waits until the screen shows the new time

    // Patches the stored player. In the patch, "@me" stands for the player's uid. The game does not notice
    // the change before the next login.
    void change(std::string patch);
    void changePlayer(const std::string& uid, const std::string& patch);  // another player
    JsonDocument stored();                                                // the player's record on the server
    JsonDocument storedPlayer(const std::string& uid);                    // another player's record

    // Game and server must agree on everything that the player owns.
    static void expectServerAgrees();

protected:
    static std::string ownUid();

    ServerProcess& server;
};
