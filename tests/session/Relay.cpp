#include "Relay.h"

#include <gtest/gtest.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

namespace {

sockaddr_in local(int port) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(static_cast<std::uint16_t>(port));
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    return address;
}

// One request or reply with its body; "" when the line has ended.
std::string readMessage(int line) {
    constexpr std::string_view length = "content-length:", end = "\r\n\r\n";
    std::string text;
    size_t size = 0;
    while (size == 0 || text.size() < size) {
        char bytes[65536];
        const ssize_t count = recv(line, bytes, sizeof bytes, 0);
        if (count <= 0) return "";
        text.append(bytes, static_cast<size_t>(count));
        const size_t body = text.find(end);
        if (size > 0 || body == text.npos) continue;
        std::string head = text.substr(0, body);
        for (char& letter : head) letter = static_cast<char>(std::tolower(letter));
        const size_t at = head.find(length);
        size = body + end.size() + (at == head.npos ? 0 : std::stoul(head.substr(at + length.size())));
    }
    return text;
}

void write(int line, std::string_view text) {
    while (!text.empty()) {
        const ssize_t count = send(line, text.data(), text.size(), MSG_NOSIGNAL);
        if (count <= 0) return;
        text.remove_prefix(static_cast<size_t>(count));
    }
}

}  // namespace

Relay::Relay(int server) : server(server) {
    door = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address = local(0);
    socklen_t size = sizeof address;
    EXPECT_EQ(bind(door, reinterpret_cast<sockaddr*>(&address), size), 0);
    EXPECT_EQ(listen(door, 100), 0);
    getsockname(door, reinterpret_cast<sockaddr*>(&address), &size);
    ownPort = ntohs(address.sin_port);
    doorman = std::thread([this] { accept(); });
}

Relay::~Relay() {
    shutdown(door, SHUT_RDWR);
    doorman.join();
    for (Line& line : lines) {
        shutdown(line.game, SHUT_RDWR);
        line.thread.join();
        close(line.game);
    }
    close(door);
}

void Relay::accept() {
    for (int game; (game = ::accept(door, nullptr, nullptr)) >= 0;) {
        lines.push_back({game, std::thread([this, game] { serve(game); })});
    }
}

void Relay::serve(int game) {
    for (std::string request; !(request = readMessage(game)).empty();) {
        const Fault fault = nextFault();
        if (fault == SwallowsRequest) break;
        const std::string reply = ask(request);
        if (const std::string late = swapDoubled(fault == DoublesRequest ? request : ""); !late.empty())
            ask(late);
        if (fault == SwallowsReply) break;
        if (fault == DoublesRequest) ask(request);
        if (fault == DelaysReply) readMessage(game);  // which ends when the game hangs up
        write(game, std::string_view(reply).substr(0, fault == CutsReply ? reply.size() / 2 : reply.npos));
        if (fault == CutsReply) break;
    }
    shutdown(game, SHUT_RDWR);
}

void Relay::spoil(std::vector<Fault> next) {
    const std::scoped_lock lock(memory);
    faults = std::move(next);
}

Relay::Fault Relay::nextFault() {
    const std::scoped_lock lock(memory);
    if (faults.empty()) return None;
    const Fault fault = faults.front();
    faults.erase(faults.begin());
    return fault;
}

std::string Relay::swapDoubled(std::string request) {
    const std::scoped_lock lock(memory);
    return std::exchange(doubled, std::move(request));
}

std::string Relay::ask(const std::string& request) const {
    const int line = socket(AF_INET, SOCK_STREAM, 0);
    const sockaddr_in address = local(server);
    EXPECT_EQ(connect(line, reinterpret_cast<const sockaddr*>(&address), sizeof address), 0);
    write(line, request);
    const std::string reply = readMessage(line);
    close(line);
    return reply;
}
