#pragma once

#include <sys/types.h>

#include <memory>
#include <string>

// A game server of this program's own. It ends with it.
class GameServer {
public:
    // Null when there is no server program or it does not start. `isTest`: it obeys tests, and its
    // time runs `speed` times as fast. The pack has its tables unless others are named.
    static std::unique_ptr<GameServer> start(const std::string& dataFolder, bool isTest, int speed = 1,
                                             const std::string& tables = "");
    ~GameServer();

    int httpPort = 0, socketPort = 0;

private:
    GameServer() = default;
    pid_t process = -1;
};
