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
        NeverReplies,    // waits until the game closes the connection
        RepeatsRequest,  // the same request arrives twice in a row, and a third time after the next request
    };

    explicit Relay(int serverPort);
    ~Relay();
    Relay(const Relay&) = delete;
    Relay& operator=(const Relay&) = delete;

    int port() const { return ownPort; }
    // Each of the next requests has one of these faults. Requests after them are forwarded unchanged.
    void spoil(std::vector<Fault> next);

private:
    void acceptGames();
    void serve(int gameSocket);
    bool answer(int gameSocket);
    std::string forwardWithLateCopy(const std::string& request);
    std::string forward(const std::string& request) const;
    Fault nextFault();

    int serverPort, listener = -1, ownPort = 0;
    std::mutex mutex;  // guards `faults` and `lateCopy`
    std::vector<Fault> faults;
    std::string lateCopy;  // a request to deliver again after the next one
    struct Connection {
        int socket;
        std::thread thread;
    };
    std::vector<Connection> connections;
    std::thread acceptor;
};
