#pragma once

#include <mutex>
#include <string>
#include <thread>
#include <vector>

// A bad line between the game and the server: every request and every reply passes here.
class Relay {
public:
    enum Fault {
        None,
        SwallowsRequest,  // the server never hears of it
        SwallowsReply,    // the game never hears what became of it
        CutsReply,        // the game gets half of the answer
        DelaysReply,      // until the game has given up
        DoublesRequest,   // it comes twice, and once more after the next one
    };

    explicit Relay(int server);
    ~Relay();
    Relay(const Relay&) = delete;
    Relay& operator=(const Relay&) = delete;

    int port() const { return ownPort; }
    // What happens to the next requests, one after the other; those after them pass.
    void spoil(std::vector<Fault> next);

private:
    void accept();
    void serve(int game);
    Fault nextFault();
    // Keeps the request that comes once more later, and gives the one that was kept.
    std::string swapDoubled(std::string request);
    std::string ask(const std::string& request) const;  // the server's reply

    int server, door = -1, ownPort = 0;
    std::mutex memory;  // of what follows
    std::vector<Fault> faults;
    std::string doubled;
    struct Line {
        int game;
        std::thread thread;
    };
    std::vector<Line> lines;
    std::thread doorman;
};
