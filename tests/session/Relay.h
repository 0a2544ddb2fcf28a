#pragma once

#include <mutex>
#include <string>
#include <thread>
#include <vector>

// A bad connection between the game and the server. It forwards their requests and replies, and causes the
// faults that a test asks for.
class Relay {
public:
    enum Fault {
        None,
        LosesRequest,    // before it reaches the server
        LosesReply,      // after the server has handled the request
        CutsReply,       // sends only the first half
        DelaysReply,     // until the game closes the connection
        RepeatsRequest,  // sends it twice, and once more after the next request
    };

    explicit Relay(int serverPort);
    ~Relay();
    Relay(const Relay&) = delete;
    Relay& operator=(const Relay&) = delete;

    int port() const { return ownPort; }
    // Each of the next requests has one of these faults. Requests after them are forwarded unchanged.
    void spoil(std::vector<Fault> next);

private:
    void accept();
    void serve(int gameSocket);
    Fault nextFault();
    // Stores the request that is repeated after the next one, and returns the one stored before.
    std::string swapRepeated(std::string request);
    std::string forward(const std::string& request) const;  // returns the server's reply

    int serverPort, listener = -1, ownPort = 0;
    std::mutex mutex;  // guards `faults` and `repeated`
    std::vector<Fault> faults;
    std::string repeated;
    struct Connection {
        int socket;
        std::thread thread;
    };
    std::vector<Connection> connections;
    std::thread acceptor;
};
