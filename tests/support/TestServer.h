#pragma once

#include <string>

#include "JsonContains.h"
#include "ServerProcess.h"
#include "server/store/Json.h"

// A server that tests can control: they read and change stored players, set the clock and cause errors.
class TestServer : public ServerProcess {
public:
    using ServerProcess::ServerProcess;
    // Sends a request to "/test/...", which only servers started with `--test` accept.
    Json control(const std::string& what, const Json& request = Json::object());
};

// A player's device. It signs requests and remembers the uid.
class TestClient {
public:
    explicit TestClient(TestServer& server) : server(server) {}

    // Sends a request. The members are JSON: R"({"card_id":"1_card"})". "uid" and "timestamp" are added.
    Json ask(const std::string& path, const std::string& members = "{}");
    Json ask(const std::string& path, const char* members) { return ask(path, std::string(members)); }
    Json ask(const std::string& path, const Json& members);
    // Sends the last request again unchanged, like the "retry" button.
    Json askAgain();
    // Logs in a new guest, or the same player again. The server only sends tables that have changed.
    Json logIn();
    // Logs in a new guest who has finished the tutorial, and changes the stored player by a merge patch.
    void logInAs(const std::string& patch);

    // Returns the player as stored by the server.
    Json stored() { return server.control("player", Json::object({{"uid", uid}})); }
    void change(std::string patch);  // Patches the stored player. "@me" stands for the uid.

    std::string uid;
    std::int64_t tablesDate = 0;  // the date of the client's copy of the tables
    std::int64_t timestamp = testNoon;
    bool isBroken = false;  // the last request got no reply

private:
    Json send(const std::string& path, const std::string& text);

    TestServer& server;
    std::string lastPath, lastText;
};
