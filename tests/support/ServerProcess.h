#pragma once

#include <sys/types.h>

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "TestFolder.h"

// Noon of a working day, so that no test runs into midnight or Monday.
constexpr std::int64_t testNoon = 1'700'046'000;

// The server program, running on free ports with its own data. It starts at noon.
class ServerProcess {
public:
    // `isTest`: it takes wishes from tests, and trusts their victories.
    explicit ServerProcess(std::vector<std::string> options = {}, bool isTest = true);
    ServerProcess(int http, int sockets) : http(http), sockets(sockets) {}  // another test's, on these ports
    ~ServerProcess();
    ServerProcess(const ServerProcess&) = delete;
    ServerProcess& operator=(const ServerProcess&) = delete;

    // The reply text, or nothing when the connection broke.
    std::string post(const std::string& path, const std::string& body, bool* isBroken = nullptr);
    std::string get(const std::string& path, const std::string& range = "", long* status = nullptr);

    int httpPort() const { return http; }
    int socketPort() const { return sockets; }

    // Ends it without warning and starts it again with the same data, on other ports. Something may happen to
    // the data meanwhile.
    void killAndRestart(const std::function<void()>& meanwhile = [] {});
    // It stands still and says nothing, until it is woken.
    void halt();
    void wake();
    void interrupt();  // as Ctrl-C does
    // Its exit code after SIGTERM; -1 when a signal ended it.
    int terminate();

    const TestFolder data;

private:
    void start();

    std::vector<std::string> options;
    bool isTest = true;
    std::int64_t clock = testNoon;  // at its next start: time does not run backwards for its players
    int http = 0, sockets = 0;
    pid_t pid = 0;
};
