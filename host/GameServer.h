#pragma once

#include <sys/types.h>

#include <memory>
#include <string>

// A game server that this program starts for itself. The server process ends with this object.
class GameServer {
public:
    struct Options {
        std::string data;     // the folder that the server writes to
        bool isTest = false;  // lets tests control the server and its clock
        int speed = 1;        // speed of its clock, as a multiple of real time; works only with `isTest`
        // The folders with the game's tables and with the updates that players download; "" for those in the
        // resource pack.
        std::string tables = "", updates = "";
    };
    // Returns null if the server program is missing or does not start.
    static std::unique_ptr<GameServer> start(const Options&);
    // Finds a running server that the user has started with this folder. Returns its address in the format
    // "HOST:PORT,CHATPORT", or an empty string if no such server is running.
    static std::string findRunning(const std::string& folder);
    ~GameServer();

    // Returns "HTTP,SOCKETS": the address for requests, and the one for chat and duels.
    std::string getAddresses() const;
    int getHttpPort() const { return httpPort; }
    pid_t getProcess() const { return process; }

private:
    GameServer() = default;
    bool readPorts(int output);  // also closes `output`

    int httpPort = 0, socketPort = 0;
    pid_t process = -1;
};
