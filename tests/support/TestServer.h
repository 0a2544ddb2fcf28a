#pragma once

#include <string>

#include "ServerProcess.h"
#include "server/store/Json.h"

// The server, told to misbehave and asked what it has stored.
class TestServer : public ServerProcess {
public:
    using ServerProcess::ServerProcess;
    // One of the "/test/..." wishes.
    Json control(const std::string& what, const Json& request = Json::object());
};

// A player at his device: signs what he asks and remembers his uid.
class TestClient {
public:
    explicit TestClient(TestServer& server) : server(server) {}

    // Members are JSON: R"({"card_id":"1_card"})". "uid" and "timestamp" are added.
    Json ask(const std::string& path, const std::string& members = "{}");
    Json ask(const std::string& path, const char* members) { return ask(path, std::string(members)); }
    Json ask(const std::string& path, const Json& members);
    // The same text once more, as the "retry" button sends it.
    Json askAgain();
    // A new guest, or the same player again. Tables that the client has are not sent again.
    Json logIn();
    // A new guest behind the guided battles, changed by a merge patch.
    void logInAs(const std::string& patch);

    // What the server has stored of him.
    Json stored() { return server.control("player", Json::object({{"uid", uid}})); }
    void change(std::string patch);  // "@me" in it is his uid

    std::string uid;
    std::int64_t tablesFrom = 0;
    std::int64_t timestamp = testNoon;
    bool isBroken = false;  // the last request got no answer

private:
    Json send(const std::string& path, const std::string& text);

    TestServer& server;
    std::string lastPath, lastText;
};

// True when everything that `expected` names is in `actual`. Lists must have the same length.
bool contains(const Json& actual, const Json& expected);
