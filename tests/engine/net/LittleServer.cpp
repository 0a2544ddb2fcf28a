#include "engine/net/LittleServer.h"

#include <arpa/inet.h>
#include <libwebsockets.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <array>

LittleServer::LittleServer(Answer answer) : answer(std::move(answer)) {
    listener = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in place{};
    place.sin_family = AF_INET;
    place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t length = sizeof place;
    bind(listener, reinterpret_cast<sockaddr*>(&place), length);
    listen(listener, 16);
    getsockname(listener, reinterpret_cast<sockaddr*>(&place), &length);
    port = ntohs(place.sin_port);
    thread = std::thread([this] {
        for (int peer; (peer = accept(listener, nullptr, nullptr)) >= 0;) {
            if (ending) {
                close(peer);
                return;
            }
            connections.push_back({peer, std::thread([this, peer] {
                                       this->answer(peer, receiveRequest(peer));
                                       shutdown(peer, SHUT_RDWR);
                                   })});
        }
    });
}

LittleServer::~LittleServer() {
    ending = true;
    shutdown(listener, SHUT_RDWR);
    thread.join();
    close(listener);
    for (auto& [peer, worker] : connections) {
        shutdown(peer, SHUT_RDWR);
        worker.join();
        close(peer);
    }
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
    const std::string announced = "Content-Length: ";
    std::string request = receive(socket);
    size_t body = request.find("\r\n\r\n") + 4, length = request.find(announced);
    if (length == request.npos) return request;
    size_t whole = body + std::stoul(request.substr(length + announced.size()));
    for (std::string more = "-"; request.size() < whole && !more.empty(); request += more) {
        more = receive(socket);
    }
    return request;
}

void LittleServer::shakeHands(int socket, const std::string& request) {
    const std::string name = "Sec-WebSocket-Key: ";
    size_t start = request.find(name) + name.size();
    std::string key = request.substr(start, request.find('\r', start) - start);
    key += "258EAFA5-E914-47DA-95CA-C5AB0DC85B11";
    std::array<unsigned char, 20> digest;
    lws_SHA1(reinterpret_cast<const unsigned char*>(key.data()), key.size(), digest.data());
    std::array<char, 64> text;
    lws_b64_encode_string(reinterpret_cast<const char*>(digest.data()), digest.size(), text.data(),
                          text.size());
    send(socket, std::string("HTTP/1.1 101 Switching Protocols\r\nUpgrade: websocket\r\n") +
                     "Connection: Upgrade\r\nSec-WebSocket-Accept: " + text.data() + "\r\n\r\n");
}

std::string LittleServer::frame(const std::string& payload, int kind, bool last) {
    std::string bytes(1, static_cast<char>(kind | (last ? 0x80 : 0)));
    int lengthBytes = payload.size() < 126 ? 0 : payload.size() < 65536 ? 2 : 8;
    bytes += static_cast<char>(lengthBytes == 0 ? payload.size() : lengthBytes == 2 ? 126 : 127);
    for (int i = lengthBytes; i-- > 0;) bytes += static_cast<char>(payload.size() >> (8 * i));
    return bytes + payload;
}
