#pragma once

#include <memory>
#include <string>
#include <vector>

#include "HttpConnection.h"
#include "host/GameServer.h"
#include "host/TemporaryFolder.h"

// A server process with an empty temporary folder for its data. Players can also download the files in this
// folder.
class BenchServer {
public:
    bool isRunning() const { return server != nullptr; }
    HttpConnection connect() const { return HttpConnection(server->getHttpPort()); }
    void publishFile(const std::string& name, size_t size) const;
    // The processor time that the server has used so far. Other programs do not influence it.
    double processorSeconds() const;

private:
    const TemporaryFolder folder;
    const std::unique_ptr<GameServer> server =
        GameServer::start({.data = folder.path, .isTest = true, .updates = folder.path});
};

// Builds the signed body of a player's request. `moreMembers` is JSON and starts with a comma.
std::string requestOf(const std::string& uid, int timestamp, const char* moreMembers = "");
// Creates players on the server and returns the ids of the first 100.
std::vector<std::string> createPlayers(const HttpConnection& connection, int count);
