#pragma once

#include <sys/types.h>

#include <memory>
#include <string>

// A game server that this program starts for itself. The server process ends with this object.
class GameServer {
public:
    // Returns null if the server program is missing or does not start. With `isTest`, tests can control the
    // server, and its clock runs `speed` times as fast as the real one. `tables` is the folder with the
    // game's tables, by default the one in the resource pack.
    static std::unique_ptr<GameServer> start(const std::string& dataFolder, bool isTest, int speed = 1,
                                             const std::string& tables = "");
    ~GameServer();

    int httpPort = 0, socketPort = 0;

private:
    GameServer() = default;
    pid_t process = -1;
};
