#pragma once

#include <sys/types.h>

#include <string>
#include <string_view>
#include <vector>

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
    void publishFile(const std::string& name, size_t size) const;
    // The processor time that the server has used so far. Other programs do not influence it.
    double processorSeconds() const;
    // Opens a connection that can be used for many requests. Returns its socket, which the caller must close.
    int openConnection() const;

private:
    const TemporaryFolder folder;
    const std::string data = folder.path;
    pid_t process = 0;
    int port = 0;
};

// HTTP on an open connection. All functions throw an exception if the server does not reply as expected.

void sendBytes(int connection, std::string_view bytes);
void post(int connection, const std::string& path, const std::string& body);
// Adds the next bytes to `reply`. Returns true if the reply is complete.
bool receivePart(int connection, std::string& reply);
// Sends a request and waits for the reply. Returns the content of the reply.
std::string request(int connection, const std::string& path, const std::string& body);

// Builds the signed body of a player's request. `moreMembers` is JSON and starts with a comma.
std::string requestOf(const std::string& uid, int timestamp, const char* moreMembers = "");
// Creates players on the server and returns the ids of the first 100.
std::vector<std::string> createPlayers(int connection, int count);
