#pragma once

#include <sys/types.h>

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "TestFolder.h"

// Noon of a working day, so that no test runs into midnight or Monday.
constexpr std::int64_t testNoon = 1'700'046'000;

// The server program, running on free ports with its own data. Its clock starts at `testNoon`.
class ServerProcess {
public:
    // With `isTest`, the server obeys "/test/..." requests and believes every reported victory.
    explicit ServerProcess(std::vector<std::string> options = {}, bool isTest = true);
    ServerProcess(int http, int sockets)
        : http(http), sockets(sockets) {}  // a server that another test has started
    ~ServerProcess();
    ServerProcess(const ServerProcess&) = delete;
    ServerProcess& operator=(const ServerProcess&) = delete;

    // Return the text of the reply, or "" if the connection broke.
    std::string post(const std::string& path, const std::string& body, bool* isBroken = nullptr);
    std::string get(const std::string& path, const std::string& range = "", long* status = nullptr);

    int httpPort() const { return http; }
    int socketPort() const { return sockets; }

    // Kills the server and starts it again with the same data, on other ports. `meanwhile` may change the
    // data.
    void killAndRestart(const std::function<void()>& meanwhile = [] {});
    // Suspends the server until `wake` is called.
    void halt();
    void wake();
    void interrupt();  // like Ctrl-C
    // Sends SIGTERM and returns the exit code, or -1 if a signal ended the server.
    int terminate();

    const TestFolder data;

private:
    void start();
    std::vector<std::string> commandLine() const;
    void signal(int number) const;
    void killNow();
    int waitForEnd();  // returns the status from `waitpid`

    std::vector<std::string> options;
    bool isTest = true;
    std::int64_t clock = testNoon;  // the time that the server's clock shows after its next start
    int http = 0, sockets = 0;
    pid_t pid = 0;  // 0 while the server is not running
};
