#pragma once

#include <gtest/gtest.h>
#include <sys/types.h>

#include <string>

#include "TestServer.h"

// The whole game, played by a script in a folder that outlives it, against a server of the test's own.
class Play {
public:
    explicit Play(const TestServer& server) : server(server) {}

    // Starts the game and waits for its end; what it printed is in `said` then.
    testing::AssertionResult run(const std::string& script);
    // Ends the game without warning, as soon as its folder holds so many files.
    void runAndKill(const std::string& script, size_t files) const;
    // The same, once it has come through the script.
    testing::AssertionResult runAndKill(const std::string& script);

    // What the game has stored under a key; "" when there is nothing.
    std::string stored(const std::string& key) const;
    void store(const std::string& key, const std::string& value) const;
    std::string file(const std::string& name) const;

    const TestFolder folder;
    std::string said;

private:
    pid_t start(const std::string& script) const;

    const TestServer& server;
};
