#pragma once

#include <gtest/gtest.h>
#include <sys/types.h>

#include <string>
#include <vector>

#include "TestServer.h"

// Starts the whole game, several times if needed, always with the same data folder and server.
class Play {
public:
    explicit Play(const TestServer& server) : server(server) {}

    // Runs a script of the driver and waits for its end. Afterwards, `said` contains the output of this run.
    testing::AssertionResult run(const std::string& script);
    // Kills the game at the end of the script.
    testing::AssertionResult killAfter(const std::string& script);
    // Kills the game as soon as its folder contains this many files.
    void killAtFileCount(const std::string& script, size_t files) const;
    // Starts the game in a window that nobody sees. Its output goes to the game's own log.
    pid_t openWindow() const;

    // The value that the game has stored under a key; "" if there is none.
    std::string stored(const std::string& key) const;
    void store(const std::string& key, const std::string& value) const;
    std::string file(const std::string& name) const;

    const TestFolder folder;
    std::string said;

private:
    pid_t start(const std::string& script) const;
    // Starts a program with these arguments, and with those that name the server and the folder.
    pid_t start(const std::string& program, std::vector<std::string> arguments) const;

    const TestServer& server;
};
