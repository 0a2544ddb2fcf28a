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
    // Kills the game as soon as its folder contains this many files, to interrupt an installation. Does
    // nothing if the game ends before that.
    void killAtFileCount(const std::string& script, size_t files) const;
    // Starts the game in an invisible window, with more options if needed. Its output goes to the game's own
    // log.
    pid_t openWindow(const std::vector<std::string>& more = {}) const;

    // The value that the game has stored under a key; "" if there is none.
    std::string stored(const std::string& key) const;
    void store(const std::string& key, const std::string& value) const;
    std::string file(const std::string& name) const;

    const TestFolder folder;
    const std::filesystem::path dataFolder = folder.path / "game";
    std::string said;

private:
    pid_t start(const std::string& script) const;
    // Starts a program with these arguments, and tells it which server and folder to use.
    pid_t start(const std::string& program, std::vector<std::string> arguments) const;

    const TestServer& server;
};
