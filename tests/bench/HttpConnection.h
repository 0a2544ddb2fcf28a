#pragma once

#include <string>
#include <string_view>

// A connection to a server on this computer, for any number of requests. It uses a plain socket, which costs
// less time than an HTTP library. All functions throw an exception if the server does not reply as expected.
class HttpConnection {
public:
    explicit HttpConnection(int port);
    ~HttpConnection();
    HttpConnection(HttpConnection&&) noexcept;
    HttpConnection& operator=(HttpConnection&&) = delete;

    // Sends a request and waits for the reply. Returns the content of the reply.
    std::string request(const std::string& path, const std::string& body) const;

    // The steps of `request`, for benchmarks that use several connections at once
    void sendBytes(std::string_view bytes) const;
    void post(const std::string& path, const std::string& body) const;
    // Waits for the next bytes and adds them to `reply`. Returns true if the reply is complete.
    bool receivePart(std::string& reply) const;

    int getSocket() const { return socket; }

private:
    int socket;  // -1 after the connection was moved to another object
};
