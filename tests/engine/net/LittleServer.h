#pragma once

#include <atomic>
#include <functional>
#include <string>
#include <thread>
#include <vector>

// A server whose replies are written by the test. They can also be invalid, slow or missing.
class LittleServer {
public:
    // Receives the socket and the first request. When the function returns, the connection is closed.
    using Answer = std::function<void(int socket, const std::string& request)>;

    explicit LittleServer(Answer answer);
    ~LittleServer();
    LittleServer(const LittleServer&) = delete;
    LittleServer& operator=(const LittleServer&) = delete;

    std::string url(const std::string& scheme, const std::string& path) const {
        return scheme + "://127.0.0.1:" + std::to_string(port) + path;
    }
    static void send(int socket, const std::string& bytes);
    static std::string receive(int socket);  // empty if the client has closed the connection
    static std::string receiveRequest(int socket);

private:
    void acceptConnections();
    void handle(int peer);

    Answer answer;
    int listener = -1, port = 0;
    std::thread thread;
    std::vector<std::pair<int, std::thread>> connections;
    std::atomic<bool> isEnding{false};
};
