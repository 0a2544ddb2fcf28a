// A bad connection for tests: forwards the messages between the game and the server, and causes the faults
// that a test asks for.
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

// Returns the size of the message that starts with this text, or 0 if its header is still incomplete.
size_t messageSize(const std::string& text) {
    constexpr std::string_view lengthHeader = "content-length:", endOfHead = "\r\n\r\n";
    const size_t headSize = text.find(endOfHead);
    if (headSize == text.npos) return 0;
    std::string head = text.substr(0, headSize);
    for (char& letter : head) letter = static_cast<char>(std::tolower(letter));
    const size_t at = head.find(lengthHeader);
    const size_t bodySize = at == head.npos ? 0 : std::stoul(head.substr(at + lengthHeader.size()));
    return headSize + endOfHead.size() + bodySize;
}

// Returns one request or reply with its body, or "" if the connection is closed. The game and the server
// always send the length of a body, and never two messages at once.
std::string readMessage(int socket) {
    std::string text;
    size_t size = 0;
    while (size == 0 || text.size() < size) {
        char bytes[65536];
        const ssize_t count = recv(socket, bytes, sizeof bytes, 0);
        if (count <= 0) return "";
        text.append(bytes, static_cast<size_t>(count));
        if (size == 0) size = messageSize(text);
    }
    return text;
}

void sendAll(int socket, std::string_view text) {
    while (!text.empty()) {
        const ssize_t count = send(socket, text.data(), text.size(), MSG_NOSIGNAL);
        if (count <= 0) return;
        text.remove_prefix(static_cast<size_t>(count));
    }
}

}  // namespace

// --- Connections

Relay::Relay(int serverPort) : serverPort(serverPort) {
    listener = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address = local(0);
    socklen_t size = sizeof address;
    EXPECT_EQ(bind(listener, reinterpret_cast<sockaddr*>(&address), size), 0);
    EXPECT_EQ(listen(listener, 100), 0);
    getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
    ownPort = ntohs(address.sin_port);
    acceptor = std::thread([this] { acceptGames(); });
}

Relay::~Relay() {
    shutdown(listener, SHUT_RDWR);
    acceptor.join();
    for (Connection& connection : connections) {
        shutdown(connection.socket, SHUT_RDWR);
        connection.thread.join();
        close(connection.socket);
    }
    close(listener);
}

void Relay::acceptGames() {
    while (true) {
        const int gameSocket = accept(listener, nullptr, nullptr);
        if (gameSocket < 0) return;  // the listener has been shut down
        connections.push_back({gameSocket, std::thread([this, gameSocket] { serve(gameSocket); })});
    }
}

void Relay::serve(int gameSocket) {
    bool isOpen = true;
    while (isOpen) isOpen = answer(gameSocket);
    // The destructor closes the socket. Until then, no other connection can get its file descriptor.
    shutdown(gameSocket, SHUT_RDWR);
}

// --- Messages

// Answers the next request. Returns false if the connection must be closed.
bool Relay::answer(int gameSocket) {
    const std::string request = readMessage(gameSocket);
    if (request.empty()) return false;
    switch (nextFault()) {
        case None: sendAll(gameSocket, forwardWithLateCopy(request)); return true;
        case LosesRequest: return false;
        case LosesReply: forwardWithLateCopy(request); return false;
        case CutsReply: {
            const std::string reply = forwardWithLateCopy(request);
            sendAll(gameSocket, std::string_view(reply).substr(0, reply.size() / 2));
            return false;
        }
        case NeverReplies:
            forwardWithLateCopy(request);
            readMessage(gameSocket);  // returns when the game gives up and closes the connection
            return false;
        case RepeatsRequest: {
            const std::string reply = forwardWithLateCopy(request);
            forward(request);
            {
                const std::scoped_lock lock(mutex);
                lateCopy = request;
            }
            sendAll(gameSocket, reply);
            return true;
        }
    }
    return false;
}

// Forwards a request, and then the late copy of an earlier request, if any. Returns the reply to the new
// request.
std::string Relay::forwardWithLateCopy(const std::string& request) {
    const std::string reply = forward(request);
    std::string earlierRequest;
    {
        const std::scoped_lock lock(mutex);
        std::swap(earlierRequest, lateCopy);
    }
    if (!earlierRequest.empty()) forward(earlierRequest);
    return reply;
}

std::string Relay::forward(const std::string& request) const {
    const int connection = socket(AF_INET, SOCK_STREAM, 0);
    const sockaddr_in address = local(serverPort);
    EXPECT_EQ(connect(connection, reinterpret_cast<const sockaddr*>(&address), sizeof address), 0);
    sendAll(connection, request);
    const std::string reply = readMessage(connection);
    close(connection);
    return reply;
}

// --- Faults

void Relay::spoil(std::vector<Fault> next) {
    const std::scoped_lock lock(mutex);
    faults = std::move(next);
}

Relay::Fault Relay::nextFault() {
    const std::scoped_lock lock(mutex);
    if (faults.empty()) return None;
    const Fault fault = faults.front();
    faults.erase(faults.begin());
    return fault;
}
