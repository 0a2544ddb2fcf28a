#pragma once

#include <sys/types.h>

#include <string>
#include <vector>

#include "HttpConnection.h"
#include "host/TemporaryFolder.h"

// A server process with an empty temporary folder for its data. Players can also download the files in this
// folder.
class BenchServer {
public:
    BenchServer();
    ~BenchServer();
    BenchServer(const BenchServer&) = delete;
    BenchServer& operator=(const BenchServer&) = delete;

    bool isRunning() const { return port > 0; }
    HttpConnection connect() const { return HttpConnection(port); }
    void publishFile(const std::string& name, size_t size) const;
    // The processor time that the server has used so far. Other programs do not influence it.
    double processorSeconds() const;

private:
    const TemporaryFolder folder;
    const std::string data = folder.path;
    pid_t process = 0;
    int port = 0;
};

// Builds the signed body of a player's request. `moreMembers` is JSON and starts with a comma.
std::string requestOf(const std::string& uid, int timestamp, const char* moreMembers = "");
// Creates players on the server and returns the ids of the first 100.
std::vector<std::string> createPlayers(const HttpConnection& connection, int count);
