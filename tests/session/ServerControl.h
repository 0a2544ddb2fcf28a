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
constexpr const char* late = R"({"do":"late","seconds":0.3})";  // The reply arrives 0.3 s later.

// A test server. Changes its players, its clock and its behaviour, and reads what it has stored.
class ServerControl {
public:
    ServerControl() = default;  // starts a server
    // Controls a server that another process has started.
    ServerControl(int httpPort, int chatPort) : server(httpPort, chatPort) {}

    // Sends a test command and returns its reply. `json` contains the arguments.
    std::string control(const std::string& command, const std::string& json = "{}");

    void spoil(const std::string& path, const std::string& fault);  // affects the next request to this path
    // Replaces the data in the next reply to this path, even if the server refuses the request.
    void replaceReply(const std::string& path, const std::string& data);

    // --- The requests that the server has received, since its start or the last call of `forgetRequests`
    void forgetRequests();
    bool hasReceivedRequests();
    // Returns the newest request, with "SENDER" in place of the uid and without the time:
    // {"uid":"abc","timestamp":17,"city_id":"2"} becomes {SENDER,"city_id":"2"}.
    std::string lastRequest();

    void moveClocks(long seconds);   // of both the server and the game
    void letTimePass(long seconds);  // also waits until the screen shows the new time

    // Patches the stored player. In the patch, "@me" stands for the player's uid. The game does not notice
    // the change before the next login.
    void change(std::string patch);
    void changePlayer(const std::string& uid, const std::string& patch);  // another player
    JsonDocument stored();                                                // the player's record on the server
    JsonDocument storedPlayer(const std::string& uid);                    // another player's record

    // Expects that the game and the server agree on what the player owns.
    static void expectServerAgrees();

protected:
    static std::string ownUid();

    ServerProcess server;

private:
    void readNewRequests();

    std::string newestRequest;  // empty if none has been received since `forgetRequests`
};
