#pragma once

#include <atomic>
#include <functional>
#include <string>
#include <thread>
#include <vector>

// A server that does what the test says with each connection: answers well, badly, slowly or not at all.
class LittleServer {
public:
    // Gets the socket and the first request; the connection ends when it returns.
    using Answer = std::function<void(int socket, const std::string& request)>;

    explicit LittleServer(Answer answer);
    ~LittleServer();
    LittleServer(const LittleServer&) = delete;
    LittleServer& operator=(const LittleServer&) = delete;

    std::string url(const std::string& scheme, const std::string& path) const {
        return scheme + "://127.0.0.1:" + std::to_string(port) + path;
    }
    static void send(int socket, const std::string& bytes);
    static std::string receive(int socket);  // "" once the other side has closed
    static std::string receiveRequest(int socket);

    // Accepts a WebSocket, and makes one of its frames.
    static void shakeHands(int socket, const std::string& request);
    static std::string frame(const std::string& payload, int kind, bool last = true);

private:
    Answer answer;
    int listener = -1, port = 0;
    std::thread thread;
    std::vector<std::pair<int, std::thread>> connections;
    std::atomic<bool> ending{false};
};
