// A small server on a free port of this computer. It passes the first request of each connection to the test,
// which sends the reply itself.
#include "engine/net/LittleServer.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <array>
#include <stdexcept>
#include <string_view>

LittleServer::LittleServer(Answer answer) : answer(std::move(answer)) {
    listener = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{};  // port 0: the system chooses a free one
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t length = sizeof address;
    const bool isListening =
        bind(listener, reinterpret_cast<sockaddr*>(&address), length) == 0 && listen(listener, 16) == 0;
    if (!isListening) throw std::runtime_error("The test cannot open a port.");
    getsockname(listener, reinterpret_cast<sockaddr*>(&address), &length);
    port = ntohs(address.sin_port);
    thread = std::thread([this] { acceptConnections(); });
}

LittleServer::~LittleServer() {
    isEnding = true;
    shutdown(listener, SHUT_RDWR);
    thread.join();
    close(listener);
    for (auto& [peer, worker] : connections) {
        shutdown(peer, SHUT_RDWR);
        worker.join();
        close(peer);
    }
}

void LittleServer::acceptConnections() {
    while (true) {
        const int peer = accept(listener, nullptr, nullptr);
        if (peer < 0) return;
        if (isEnding) {  // a client connected just before the server stopped
            close(peer);
            return;
        }
        connections.push_back({peer, std::thread([this, peer] { handle(peer); })});
    }
}

void LittleServer::handle(int peer) {
    answer(peer, receiveRequest(peer));
    // Ends the connection but keeps its file descriptor, so that no other connection can get the same one.
    // The destructor calls `close`.
    shutdown(peer, SHUT_RDWR);
}

void LittleServer::send(int socket, const std::string& bytes) {
    for (size_t sent = 0; sent < bytes.size();) {
        ssize_t more = ::send(socket, bytes.data() + sent, bytes.size() - sent, MSG_NOSIGNAL);
        if (more <= 0) return;
        sent += static_cast<size_t>(more);
    }
}

std::string LittleServer::receive(int socket) {
    std::array<char, 65536> bytes;
    ssize_t length = recv(socket, bytes.data(), bytes.size(), 0);
    return {bytes.data(), static_cast<size_t>(std::max<ssize_t>(length, 0))};
}

std::string LittleServer::receiveRequest(int socket) {
    constexpr std::string_view lengthHeader = "Content-Length: ", endOfHeaders = "\r\n\r\n";
    std::string request;
    size_t wholeLength = std::string::npos;  // unknown until all headers have arrived
    while (request.size() < wholeLength) {
        const std::string more = receive(socket);
        if (more.empty()) break;
        request += more;
        const size_t headersEnd = request.find(endOfHeaders), lengthAt = request.find(lengthHeader);
        if (headersEnd == request.npos) continue;
        const size_t bodyLength =
            lengthAt == request.npos ? 0 : std::stoul(request.substr(lengthAt + lengthHeader.size()));
        wholeLength = headersEnd + endOfHeaders.size() + bodyLength;
    }
    return request;
}
