// WebSockets. The test acts as the server, so it can also split or omit messages.
#include <atomic>
#include <memory>

#include "IPv6.h"
#include "engine/net/NetFixture.h"
#include "engine/net/WebSocket.h"
#include "engine/net/WebSocketFrames.h"

using namespace engine;

namespace {

// Records the events of a socket. `then` is called after each event.
struct EventRecorder : SocketDelegate {
    void onOpen(WebSocket*) override { note("open"); }
    void onMessage(WebSocket*, const char* bytes, size_t length, bool isText) override {
        // The length is passed on, so empty messages and zero bytes are kept. The message is
        // stored before note() runs, so `then` can already see it.
        messages.emplace_back(bytes, length);
        note(isText ? "text" : "binary");
    }
    void onClose(WebSocket*) override { note("close"); }
    void onError(WebSocket*, int) override { note("error"); }
    void note(const std::string& event) {
        // The event is written down before `then` runs, because `then` may delete the socket that
        // is reporting it. The space after each event lets the tests compare the whole sequence as
        // one string.
        events += event + " ";
        if (then) then(event);
    }
    bool has(const std::string& event) const { return events.find(event) != std::string::npos; }

    std::string events;
    std::vector<std::string> messages;
    std::function<void(const std::string&)> then;
};

enum class WhoCloses { Client, Server };

// Sends these frames to every client.
LittleServer socketServer(const std::string& frames, WhoCloses whoCloses = WhoCloses::Client) {
    // Captures copies, because the server calls this function after socketServer() has returned
    // and its parameters are gone.
    return LittleServer([=](int socket, const std::string& request) {
        acceptWebSocket(socket, request);
        LittleServer::send(socket, frames);
        if (whoCloses == WhoCloses::Server) return;
        // Discards what the client sends. The loop keeps the connection in use until receive()
        // returns nothing, so that the client is the one who closes.
        while (!LittleServer::receive(socket).empty()) {
        }
    });
}

std::string text(const std::string& message) {
    return makeFrame(FrameKind::Text, message);
}

class WebSocketTest : public NetTest {
protected:
    EventRecorder recorder;
};

TEST_F(WebSocketTest, MessagesArriveCompleteAndInOrder) {
    // More than 65535 bytes, so that makeFrame() uses the length of 8 bytes.
    const std::string large(300000, 'y');
    // The second frame has the kind Continuation and no kind of its own. Both together must arrive
    // as one text message, with one event.
    const std::string inPieces = makeFrame(FrameKind::Text, "in ", FramePosition::MoreFollow) +
                                 makeFrame(FrameKind::Continuation, "pieces");
    const LittleServer server =
        socketServer(text("one") + makeFrame(FrameKind::Binary, large) + inPieces + text(""));
    WebSocket socket;
    EXPECT_TRUE(socket.open(&recorder, server.url("ws", "/ladder/")));
    EXPECT_EQ(recorder.events, "") << "events are only reported while the game's frames run";
    EXPECT_TRUE(until([&] { return recorder.messages.size() == 4; }));
    EXPECT_EQ(recorder.messages, (std::vector<std::string>{"one", large, "in pieces", ""}));
    EXPECT_EQ(recorder.events, "open text binary text text ");
}

TEST_F(WebSocketTest, AClosedConnectionIsReportedOnce) {
    const LittleServer server = socketServer(text("one"));
    WebSocket socket;
    // There is no connection yet. The call must neither produce an event nor disturb the open()
    // that follows.
    socket.send("too early");
    EXPECT_TRUE(socket.open(&recorder, server.url("ws", "/")));
    EXPECT_TRUE(until([&] { return recorder.has("text"); }));
    socket.close();
    // There is no until() before this check, so close() has to report the event before it returns.
    EXPECT_EQ(recorder.events, "open text close ");
    socket.close();
    socket.send("too late");
    // Waits until the connection is really gone. An event that came late would otherwise be missed
    // by the last check.
    EXPECT_TRUE(until([] { return WebSocket::connections() == 0; }));
    EXPECT_EQ(recorder.events, "open text close ");
}

TEST_F(WebSocketTest, AClosedSocketCanBeOpenedAgain) {
    const LittleServer server = socketServer(text("one"));
    WebSocket socket;
    for (size_t connections = 1; connections <= 2; ++connections) {
        EXPECT_TRUE(socket.open(&recorder, server.url("ws", "/")));
        // The messages of the first round are kept, and the server sends one per connection, so
        // their number equals the number of the round.
        EXPECT_TRUE(until([&] { return recorder.messages.size() == connections; }));
        socket.close();
    }
}

TEST_F(WebSocketTest, ADeletedSocketDoesNotCallItsDelegate) {
    // The second message matters when the socket is deleted during the first "text": it must not
    // be reported any more.
    LittleServer server = socketServer(text("one") + text("two"));
    for (const std::string last : {"open", "text", "close"}) {
        SCOPED_TRACE(last);
        recorder.events.clear();
        auto socket = std::make_unique<WebSocket>();
        // Deletes the socket while it is still calling its delegate. In the round for "close" this
        // goes even deeper: "text" calls close(), which reports "close", and the socket disappears
        // before close() has returned. The function refers to local variables, so each round has
        // to set it anew.
        recorder.then = [&](const std::string& event) {
            if (event == last) {
                socket = nullptr;
            } else if (event == "text") {
                socket->close();  // leads to "close"
            }
        };
        EXPECT_TRUE(socket->open(&recorder, server.url("ws", "/")));
        EXPECT_TRUE(until([&] { return !socket; }));
        EXPECT_TRUE(recorder.events.ends_with(last + " ")) << recorder.events;
        const std::string eventsBefore = recorder.events;
        // Gives the remaining connection time to end, in which a deleted socket could still call
        // the recorder.
        EXPECT_TRUE(until([] { return WebSocket::connections() == 0; }));
        EXPECT_EQ(recorder.events, eventsBefore);
    }
}

// When a phone loses its network, neither side is informed that the connection is lost. Only a socket that
// sends pings finds out, because nobody answers them.
TEST_F(WebSocketTest, AConnectionIsClosedIfItsPingsAreNotAnswered) {
    std::atomic<bool> hasReceivedPing{false};
    LittleServer dead([&](int socket, const std::string& request) {
        acceptWebSocket(socket, request);
        // Reads every frame but never answers with a pong, so to the client the connection looks
        // dead although it still exists.
        while (true) {
            const std::string frame = LittleServer::receive(socket);
            if (frame.empty()) return;
            if (kindOf(frame) == FrameKind::Ping) hasReceivedPing = true;
        }
    });
    constexpr int secondsBetweenPings = 1;
    WebSocket withPings, withoutPings;
    EXPECT_TRUE(withPings.open(&recorder, dead.url("ws", "/"), secondsBetweenPings));
    // Both sockets share the recorder, so a "close" does not tell which of them was closed. The
    // calls of isOpen() at the end do.
    EXPECT_TRUE(withoutPings.open(&recorder, dead.url("ws", "/")));
    EXPECT_TRUE(until([&] { return recorder.has("close"); }));
    EXPECT_TRUE(hasReceivedPing);
    EXPECT_FALSE(withPings.isOpen());
    EXPECT_TRUE(withoutPings.isOpen());
}

TEST_F(WebSocketTest, FailedAndClosedConnectionsAreReported) {
    LittleServer leaving = socketServer(text("bye"), WhoCloses::Server);
    LittleServer refusing(
        [](int socket, const std::string&) { LittleServer::send(socket, "HTTP/1.1 500 No\r\n\r\n"); });
    const std::string url = leaving.url("ws", "/"), address = "127.0.0.1";
    std::string urlInIPv6 = url;
    // This is the IPv4 address written as an IPv6 address, so it leads to the same server. A URL
    // needs the brackets to separate the colons of the address from the port, which stays
    // unchanged.
    urlInIPv6.replace(url.find(address), address.size(), "[::ffff:127.0.0.1]");
    struct Case {
        const char* what;
        std::string url, events;
    };
    // A connection that never came about reports "error" and then "close", without "open". Code
    // that waits for "close" therefore learns of every end.
    const Case cases[] = {
        {"the server closes the connection", url, "open text close "},
        {"the same over IPv6", urlInIPv6, hasIPv6() ? "open text close " : "error close "},
        {"the server refuses the connection", refusing.url("ws", "/"), "error close "},
        {"there is no server", "ws://127.0.0.1:1/", "error close "},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        // Without this, the "close" of the previous case would end the wait below at once.
        recorder.events.clear();
        WebSocket socket;
        // Succeeds even if nobody listens at the address. The result only says that the attempt
        // has begun, and failures follow as events.
        EXPECT_TRUE(socket.open(&recorder, c.url));
        EXPECT_TRUE(until([&] { return recorder.has("close"); }));
        EXPECT_EQ(recorder.events, c.events);
        EXPECT_FALSE(socket.isOpen());
    }
}

TEST_F(WebSocketTest, InvalidAddressesAreRefusedWithoutAnEvent) {
    // In this order: nothing at all, another protocol, no host, and a port above 65535.
    for (const char* wrong : {"", "http://127.0.0.1/", "ws://", "ws://a:99999/"}) {
        EXPECT_FALSE(WebSocket().open(&recorder, wrong)) << wrong;
    }
    EXPECT_EQ(recorder.events, "");
}

}  // namespace
