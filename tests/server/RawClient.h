#pragma once

#include <string>

// A TCP connection to the server that sends and reads plain bytes, so that tests can behave like faulty
// clients.
class RawClient {
public:
    // Connects from the address 127.0.0.`lastByte`. The server does not limit the connections of 127.0.0.1.
    explicit RawClient(int port, unsigned lastByte = 1);
    ~RawClient();
    RawClient(RawClient&& other) noexcept;
    RawClient& operator=(RawClient&&) = delete;

    // Returns false if the server has closed the connection.
    bool send(const std::string& bytes);
    // These wait for up to a minute.
    bool isAnswered();  // true if the server sends any data
    bool isAnsweredWith(const std::string& firstBytes);
    bool closes();          // true if the server closes the connection without sending anything
    std::string readAll();  // reads until the server closes the connection

private:
    enum class Event { Data, Closed, Timeout };
    Event waitForEvent();

    int socket;
};

extern const std::string validRequest;
// A request for a WebSocket. `path` is "/chat/", for example.
std::string handshakeFor(const std::string& path);
// The body of a guest's login request. `uid` is empty for a new guest.
std::string loginForm(const std::string& uid);
