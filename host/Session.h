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

// One run of the game, from start to end, with its folders, its server and its random numbers. It does not
// display anything; that is up to `Window` or `Headless`.
//
// Create the session first, then the view (`engine::View`), then call `launch`.
class Session {
public:
    struct Options {
        std::string data = {};                   // the folder that the game writes to
        std::string server = {};                 // "HOST[:PORT[,CHATPORT]]"; "" joins or starts its own
        bool isTest = false;                     // lets tests control the server that the session starts
        int speed = 1;                           // speed of this server's clock, as a multiple of real time
        std::string payment = {};                // result of purchases with real money (see `usePayment`)
        std::vector<std::string> roots = {};     // absolute paths of the folders with the game's resources
        std::optional<std::uint64_t> seed = {};  // makes the random numbers the same in each run
    };

    explicit Session(const Options&);
    ~Session();

    bool launch();  // returns false if the game cannot start
    void end();     // must be called before the renderer is deleted

    // The folder for the data of the user who runs the program; "" if there is none.
    static std::string userFolder();

private:
    void chooseServer(const Options&);
    bool startServer(const Options&);
    void startServerLater(const Options&);

    std::unique_ptr<GameServer> server;
    std::unique_ptr<engine::Application> game;  // null if the platform has created the application
};
