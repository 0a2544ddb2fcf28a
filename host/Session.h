#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace engine {
class Application;
}
class GameServer;

// One run of the game, whoever draws it: its folders, its server, its chance, its beginning and end.
//
// The host makes the session, then opens its view, then launches.
class Session {
public:
    struct Options {
        std::string data = {};                // where the game writes
        std::string server = {};              // "HOST[:PORT[,CHATPORT]]"; "" starts one
        bool isTest = false;                  // the server that it starts obeys tests
        int speed = 1;                        // and its time runs so many times as fast
        std::string payment = {};             // what a purchase for money comes to: see `usePayment`
        std::vector<std::string> roots = {};  // full paths of the packaged resources
        std::optional<std::uint64_t> seed = {};
    };

    explicit Session(const Options&);
    ~Session();

    bool launch();
    // Where the game writes for this player; "" when there is no such place.
    static std::string ownFolder();
    void end();  // while there still is something to draw with

private:
    bool startServer(const Options&);

    std::unique_ptr<GameServer> server;
    std::unique_ptr<engine::Application> game;  // unless the platform made one
};
