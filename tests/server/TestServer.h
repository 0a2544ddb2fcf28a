#pragma once

#include <sys/types.h>

#include <filesystem>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "server/Json.h"

// Noon of a working day, so that no test runs into midnight or Monday.
constexpr std::int64_t testNoon = 1'700'046'000;

// A folder of its own for each test, gone afterwards.
class TestFolder {
public:
    TestFolder();
    ~TestFolder();
    const std::filesystem::path path;
};

// The server program, running on free ports with its own data.
class TestServer {
public:
    explicit TestServer(std::vector<std::string> options = {});
    ~TestServer();

    // The reply text, or nothing when the connection broke.
    std::string post(const std::string& path, const std::string& body, bool* isBroken = nullptr);
    std::string get(const std::string& path, const std::string& range = "", long* status = nullptr);
    // One of the "/test/..." wishes.
    Json control(const std::string& what, const Json& request = Json::object());

    int httpPort() const { return ports["http"].integer(); }
    int socketPort() const { return ports["ws"].integer(); }
    pid_t process() const { return pid; }

    // Ends it without warning and starts it again with the same data.
    void killAndRestart();
    // Its exit code after SIGTERM; -1 when a signal ended it.
    int terminate();

    const TestFolder data;

private:
    void start();

    std::vector<std::string> options;
    Json ports;
    pid_t pid = 0;
};

// A player at his device: signs what he asks and remembers his uid.
class TestClient {
public:
    explicit TestClient(TestServer& server) : server(server) {}

    // Members are JSON: R"({"card_id":"1_card"})". "uid" and "timestamp" are added.
    Json ask(const std::string& path, const char* members = "{}");
    Json ask(const std::string& path, const Json& members);
    // The same text once more, as the "retry" button sends it.
    Json askAgain();
    // A new guest, or the same player again. Tables that the client has are not sent again.
    Json logIn();
    // A new guest behind the guided battles, changed by a merge patch.
    void logInAs(const std::string& patch);

    // What the server has stored of him.
    Json stored() { return server.control("player", Json::object({{"uid", uid}})); }
    void change(const std::string& patch);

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
