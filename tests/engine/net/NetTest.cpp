/*
 * Runs the engine's HTTP requests, downloads and WebSockets against small servers on this
 * computer, and checks what their callbacks report. Servers answer on their own threads, while
 * requests and sockets make progress in the frames that `until` runs, so a test starts something,
 * calls `until` and then compares. Downloads are different: `download` returns the result itself.
 * Values that a server's thread shares with a test are declared before the server, because its
 * destructor joins the threads that still use them.
 */
#include <gtest/gtest.h>

#include <zlib.h>

#include <atomic>
#include <chrono>

#include "IPv6.h"
#include "engine/base/Log.h"
#include "engine/net/Download.h"
#include "engine/net/Http.h"
#include "engine/net/LittleServer.h"
#include "engine/net/WebSocket.h"
#include "engine/scene/Director.h"

using namespace engine;

namespace {

using std::chrono::milliseconds;

// `head` is the status, perhaps followed by more headers.
std::string reply(const std::string& head, const std::string& body) {
    // The length is counted from the string, so a body may contain zero bytes. Further headers fit
    // into `head`: "302 Found\r\nLocation: /good" becomes the status line and one header.
    return "HTTP/1.1 " + head + "\r\nContent-Length: " + std::to_string(body.size()) +
           "\r\nConnection: close\r\n\r\n" + body;
}

// The same, compressed with gzip
std::string compressedReply(const std::string& body) {
    // `compressBound` assumes the short zlib wrapper. The 64 extra bytes leave room for the longer
    // gzip header and trailer, so that a single call of `deflate` can finish the stream.
    std::string bytes(compressBound(body.size()) + 64, '\0');
    z_stream stream{};
    // 15 is the largest window, and adding 16 makes zlib write the gzip format instead of its own.
    deflateInit2(&stream, Z_BEST_SPEED, Z_DEFLATED, 15 + 16, 8, Z_DEFAULT_STRATEGY);
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(body.data()));
    stream.avail_in = static_cast<uInt>(body.size());
    stream.next_out = reinterpret_cast<Bytef*>(bytes.data());
    stream.avail_out = static_cast<uInt>(bytes.size());
    deflate(&stream, Z_FINISH);
    // Cuts off the unused end of the buffer, because `reply` takes Content-Length from the size of
    // the string.
    bytes.resize(stream.total_out);
    deflateEnd(&stream);
    return reply("200 OK\r\nContent-Encoding: gzip", bytes);
}

// Prepares the process-wide settings before each test and puts them back afterwards, so that the
// tests do not depend on their order.
class NetTest : public testing::Test {
protected:
    NetTest() {
        // Many companies set a proxy for all programs. The game must ignore it; this one does not exist.
        setenv("http_proxy", "http://127.0.0.1:9", 1);
        setLogSink([](const std::string&) {});
    }
    ~NetTest() override {
        // The timeout is shared by all requests, and one test shortens it to 3 seconds. Resetting
        // it here also works after a failed expectation.
        Http::setTimeoutForRead(20);
        Director::getInstance()->reset();
        setLogSink(nullptr);
    }

    // Runs frames until the condition is true. Returns false if that takes longer than a minute.
    template <class Condition>
    static bool until(Condition happened) {
        auto end = std::chrono::steady_clock::now() + std::chrono::minutes(1);
        // The condition is checked before the clock, so a condition that is already true runs no
        // frame.
        while (!happened()) {
            if (std::chrono::steady_clock::now() > end) return false;
            Director::getInstance()->step(0);
            // Gives the server's threads time to run and keeps this loop from using a whole
            // processor core.
            std::this_thread::sleep_for(milliseconds(1));
        }
        return true;
    }
};

// --- Requests

TEST_F(NetTest, EveryRequestIsCompletedOnce) {
    // One server plays all roles, chosen by the path. For "/closes" no line matches, so nothing is
    // sent and the connection ends without a status.
    LittleServer server([](int socket, const std::string& request) {
        // The spaces are those around the path in the request line, as in "POST /slow HTTP/1.1",
        // so only a whole path matches.
        auto isFor = [&](const std::string& path) {
            return request.find(" " + path + " ") != std::string::npos;
        };
        // With 1000 bytes at once, 5 pieces take 4 seconds: longer than the timeout of 3 seconds,
        // but data keeps flowing, so the request succeeds. With 1 byte at once, the limit of 10
        // pieces ends the reply after 8 seconds, and the client must give up earlier.
        auto sendSlowly = [&](size_t bytesAtOnce) {
            LittleServer::send(socket,
                               "HTTP/1.1 200 OK\r\nContent-Length: 5000\r\nConnection: close\r\n\r\n");
            for (size_t i = 0; i < std::min<size_t>(5000 / bytesAtOnce, 10); ++i) {
                std::this_thread::sleep_for(milliseconds(800));
                LittleServer::send(socket, std::string(bytesAtOnce, 's'));
            }
        };
        // The explicit length 3 keeps the zero byte and the "b" after it. Without it the string
        // would end at "a".
        if (isFor("/good")) LittleServer::send(socket, reply("200 OK", std::string("a\0b", 3)));
        if (isFor("/echo")) {
            LittleServer::send(socket, reply("200 OK", request.substr(request.find("\r\n\r\n") + 4)));
        }
        if (isFor("/missing")) LittleServer::send(socket, reply("404 Not Found", "no"));
        // The target exists, so a client that followed the redirect would report 200 instead of
        // the expected 302.
        if (isFor("/moved")) LittleServer::send(socket, reply("302 Found\r\nLocation: /good", ""));
        if (isFor("/truncated")) {
            // Announces 500 bytes but sends 9. The connection closes when this function returns,
            // and the client must notice the difference.
            LittleServer::send(socket, "HTTP/1.1 200 OK\r\nContent-Length: 500\r\n\r\nonly this");
        }
        // Twice the timeout, so the client gives up first.
        if (isFor("/silent")) std::this_thread::sleep_for(milliseconds(6000));
        if (isFor("/slow")) sendSlowly(1000);
        if (isFor("/too-slow")) sendSlowly(1);
        if (isFor("/compressed")) LittleServer::send(socket, compressedReply("compressed"));
        // 17 MiB of the same letter are tiny when compressed. The request can therefore fail only
        // if the limit applies to the unpacked bytes.
        if (isFor("/too-long")) LittleServer::send(socket, compressedReply(std::string(17 << 20, 'x')));
    });
    struct Case {
        const char* path;
        bool succeeds;
        int status;
        std::string body;
    };
    const Case cases[] = {
        {"/good", true, 200, std::string("a\0b", 3)},
        {"/echo", true, 200, "data=1&captcha=2"},
        {"/missing", false, 404, "no"},
        {"/moved", false, 302, ""},
        {"/truncated", false, 200, "only this"},
        {"/closes", false, 0, ""},
        {"/silent", false, 0, ""},
        {"/slow", true, 200, std::string(5000, 's')},
        {"/compressed", true, 200, "compressed"},
    };
    Http::setTimeoutForRead(3);
    int ended = 0;
    for (const Case& c : cases) {
        const HttpRequest request{
            .url = server.url("http", c.path), .post = true, .body = "data=1&captcha=2", .tag = c.path};
        // `c` refers to an element of `cases`, not to a copy that ends with the loop, so the
        // callback can still use it during the later frames.
        Http::send(request, [&ended, &c](const HttpResponse& response) {
            ++ended;
            EXPECT_EQ(response.request.tag, c.path);
            EXPECT_EQ(response.succeeded, c.succeeds) << c.path;
            EXPECT_EQ(response.status, c.status) << c.path;
            EXPECT_EQ(response.body, c.body) << c.path;
            // A 404 page is a complete reply and has no error text. The redirect also has a
            // status, but counts as an error.
            EXPECT_EQ(response.error.empty(), c.succeeds || c.status == 404) << c.path;
        });
    }
    for (const char* url : {"file:///etc/passwd", "", "http://", "http://127.0.0.1:1/"}) {
        Http::send({.url = url, .post = false, .body = "", .tag = ""}, [&](const HttpResponse& response) {
            ++ended;
            EXPECT_FALSE(response.succeeded) << response.request.url;
        });
    }
    Http::send({server.url("http", "/too-long"), true, "x", ""}, [&](const HttpResponse& response) {
        ++ended;
        EXPECT_FALSE(response.succeeded);
        EXPECT_LE(response.body.size(), 16u << 20);
    });
    Http::send({server.url("http", "/too-slow"), true, "x", ""}, [&](const HttpResponse& response) {
        ++ended;
        EXPECT_FALSE(response.succeeded);
        EXPECT_LT(response.body.size(), 8u) << "the client gives up before the server has finished";
    });
    // 9 cases, 4 bad addresses and the 2 requests above. Even the bad addresses are still waiting
    // here: their callbacks come in a later frame, not from within `send`.
    EXPECT_EQ(Http::waiting(), 15);
    EXPECT_TRUE(until([&] { return ended == 15; }));
    // Complements the count: if one request had ended twice, `ended` could reach 15 while another
    // request was still waiting.
    EXPECT_EQ(Http::waiting(), 0);
}

// The server answers twice. If the client kept the connection and took the leftover reply for its
// second request, it would get "one=" instead of "two=".
TEST_F(NetTest, AnExtraReplyIsNotUsedForTheNextRequest) {
    std::atomic<int> extraReplies = 0;
    LittleServer server([&](int socket, const std::string& request) {
        const std::string body = request.substr(request.find("\r\n\r\n") + 4);
        const std::string answer = "HTTP/1.1 200 OK\r\nContent-Length: 4\r\n\r\n" + body;
        LittleServer::send(socket, answer);
        // Lets the client finish with the first reply before the second one arrives.
        std::this_thread::sleep_for(milliseconds(50));
        LittleServer::send(socket, answer);
        ++extraReplies;
        // Keeps the connection open, since returning would close it. It would then not be
        // reusable, and the test would prove nothing.
        LittleServer::receive(socket);
    });
    int requests = 0;
    for (const char* body : {"one=", "two="}) {
        std::string got;
        Http::send({server.url("http", "/"), true, body, ""},
                   [&](const HttpResponse& response) { got = response.body; });
        EXPECT_TRUE(until([&] { return !got.empty(); }));
        EXPECT_EQ(got, body);
        ++requests;
        // The next request must not start before the extra reply has been sent, or there would be
        // nothing to confuse it with.
        EXPECT_TRUE(until([&] { return extraReplies == requests; }));
    }
}

// The server accepts three requests on the same connection. It closes the connection instead of replying to
// the last one.
TEST_F(NetTest, ConnectionsAreReusedButRequestsAreNotRepeated) {
    std::atomic<int> connections = 0;
    std::vector<std::string> bodies;
    LittleServer server([&](int socket, std::string request) {
        // A connection on which no request arrives is not counted.
        if (!request.empty()) ++connections;
        // The server passes on just the first request of a connection, so later ones are read
        // here. An empty request means that the client has closed the connection.
        for (; !request.empty(); request = LittleServer::receiveRequest(socket)) {
            bodies.push_back(request.substr(request.find("\r\n\r\n") + 4));
            if (bodies.back() == "three=") return;
            LittleServer::send(socket, "HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\nok");
        }
    });
    std::string results;
    for (const char* body : {"one=", "two=", "three="}) {
        bool ended = false;
        Http::send({server.url("http", "/"), true, body, ""}, [&](const HttpResponse& response) {
            ended = true;
            results += response.succeeded ? "good " : "failed ";
        });
        EXPECT_TRUE(until([&] { return ended; }));
    }
    EXPECT_EQ(results, "good good failed ");
    // A repeated request would appear here as a second "three=".
    EXPECT_EQ(bodies, (std::vector<std::string>{"one=", "two=", "three="}));
    EXPECT_EQ(connections, 1);
}

TEST_F(NetTest, ADownloadIsCompleteOrFails) {
    const std::string large(3 << 20, 'x');
    LittleServer server([&](int socket, const std::string& request) {
        bool isCut = request.find(" /cut ") != std::string::npos;
        if (request.find(" /moved ") != std::string::npos) {
            return LittleServer::send(socket, reply("302 Found\r\nLocation: /whole", ""));
        }
        std::string answer = reply("200 OK", large);
        // The headers still announce 3 MiB, but the connection closes after 1 MiB, headers
        // included.
        LittleServer::send(socket, isCut ? answer.substr(0, 1 << 20) : answer);
    });
    std::string got;
    double expected = 0, received = 0;
    auto take = [&](std::string_view bytes) {
        got += bytes;
        return true;
    };
    EXPECT_TRUE(download(server.url("http", "/moved"), take, [&](double of, double now) {
        expected = of;
        received = now;
    }));
    // Must be compared before the next download, because `take` keeps appending to `got`.
    EXPECT_EQ(got, large);
    EXPECT_EQ(expected, double(large.size()));
    EXPECT_EQ(received, double(large.size()));
    const DownloadEnd cut = download(server.url("http", "/cut"), take, nullptr);
    EXPECT_FALSE(cut);
    EXPECT_NE(cut.error, "");
    // Redirects are followed, as "/moved" shows, but one that leads to a local file must fail.
    LittleServer thief([](int socket, const std::string&) {
        LittleServer::send(socket, reply("302 Found\r\nLocation: file:///etc/passwd", ""));
    });
    EXPECT_FALSE(download(thief.url("http", "/"), take, nullptr));
    auto refuse = [](std::string_view) { return false; };
    EXPECT_FALSE(download(server.url("http", "/whole"), refuse, nullptr));
}

// --- WebSockets

// Records the events of a socket. `then` is called after each event.
struct EventRecorder : SocketDelegate {
    void onOpen(WebSocket* socket) override { note("open", socket); }
    void onMessage(WebSocket* socket, const char* bytes, size_t length, bool isText) override {
        // Stored before `note`, so that `then` can already see the message.
        messages.emplace_back(bytes, length);
        note(isText ? "text" : "binary", socket);
    }
    void onClose(WebSocket* socket) override { note("close", socket); }
    void onError(WebSocket* socket, int) override { note("error", socket); }
    void note(const std::string& event, WebSocket* socket) {
        events += event + " ";
        // Comes last because `then` may delete the socket. The pointer must not be used
        // afterwards.
        if (then) then(event, socket);
    }
    bool has(const std::string& event) const { return events.find(event) != std::string::npos; }

    std::string events;
    std::vector<std::string> messages;
    std::function<void(const std::string&, WebSocket*)> then;
};

enum class WhoCloses { Client, Server };

// Sends these frames to every client.
LittleServer socketServer(const std::string& frames, WhoCloses whoCloses = WhoCloses::Client) {
    // Copies the frames, because the server's threads use them after this function has returned.
    return LittleServer([=](int socket, const std::string& request) {
        LittleServer::acceptWebSocket(socket, request);
        LittleServer::send(socket, frames);
        if (whoCloses == WhoCloses::Server) return;
        // Reads and ignores everything until the client closes, since returning would end the
        // connection from this side.
        while (!LittleServer::receive(socket).empty()) {
        }
    });
}

std::string text(const std::string& message) {
    return LittleServer::frame(message, LittleServer::Text);
}

TEST_F(NetTest, MessagesArriveCompleteAndInOrder) {
    // Longer than 65535 bytes, so the frame needs the 8-byte form of the length, and the message
    // is larger than one read is likely to deliver.
    const std::string large(300000, 'y');
    // One message in two frames. The client must join them and report a single text, "in pieces".
    const std::string inPieces =
        LittleServer::frame("in ", LittleServer::Text, LittleServer::MessageEnd::InLaterFrame) +
        LittleServer::frame("pieces", LittleServer::Continuation);
    LittleServer server =
        socketServer(text("one") + LittleServer::frame(large, LittleServer::Binary) + inPieces + text(""));
    EventRecorder recorder;
    WebSocket socket;
    socket.send("too early");
    EXPECT_TRUE(socket.open(&recorder, server.url("ws", "/ladder/")));
    // `open` only starts the connection. The delegate hears nothing until frames run.
    EXPECT_EQ(recorder.events, "");
    EXPECT_TRUE(until([&] { return recorder.messages.size() == 4; }));
    EXPECT_EQ(recorder.messages, (std::vector<std::string>{"one", large, "in pieces", ""}));
    EXPECT_EQ(recorder.events, "open text binary text text ");
    socket.close();
    // No frame has run since `close`, so the delegate is told from within that call.
    EXPECT_EQ(recorder.events, "open text binary text text close ");
    socket.close();
    socket.send("too late");
    until([] { return WebSocket::connections() == 0; });
    EXPECT_EQ(recorder.events, "open text binary text text close ");
    EXPECT_EQ(WebSocket::connections(), 0);

    EXPECT_TRUE(socket.open(&recorder, server.url("ws", "/ladder/")))
        << "a closed socket can be opened again";
    // The recorder keeps its first 4 messages, and the new connection adds the same 4 again.
    EXPECT_TRUE(until([&] { return recorder.messages.size() == 8; }));
}

// Deletes the socket from inside its own callback, once for each kind of event. For "close" the
// calls are nested: the first text calls `close`, which reports the event that deletes the socket.
TEST_F(NetTest, ADeletedSocketDoesNotCallItsDelegate) {
    LittleServer server = socketServer(text("one") + text("two"));
    for (const std::string last : {"open", "text", "close"}) {
        EventRecorder recorder;
        auto* socket = new WebSocket;
        recorder.then = [&](const std::string& event, WebSocket* told) {
            // `socket` becomes null before the destructor runs, which also ends the wait below.
            if (event == last) delete std::exchange(socket, nullptr);
            // Checking `socket` first matters: if the line above has deleted it, `told` points to
            // freed memory.
            if (event == "text" && socket) told->close();
        };
        EXPECT_TRUE(socket->open(&recorder, server.url("ws", "/")));
        EXPECT_TRUE(until([&] { return !socket; }));
        std::string events = recorder.events;
        until([] { return WebSocket::connections() == 0; });
        // The frames in between would have delivered "two" or another late event if the connection
        // still knew its delegate.
        EXPECT_EQ(recorder.events, events);
        EXPECT_TRUE(events.ends_with(last + " ")) << events;
    }
}

// When a phone loses its network, neither side is informed that the connection is lost.
TEST_F(NetTest, ASilentConnectionIsClosedUnlessPingsAreAnswered) {
    std::atomic<bool> hasReceivedPing{false};
    LittleServer dead([&](int socket, const std::string& request) {
        LittleServer::acceptWebSocket(socket, request);
        while (true) {
            const std::string frame = LittleServer::receive(socket);
            if (frame.empty()) return;
            // The low four bits of a frame's first byte are its type. The mask removes the bit
            // that marks the end of a message: 0x89 becomes 9, a ping.
            if ((frame[0] & 15) == LittleServer::Ping) hasReceivedPing = true;
        }
    });
    EventRecorder recorder;
    WebSocket watched, patient;
    // The third argument makes this socket check its connection. `patient` leaves it out and must
    // stay open, although the same server ignores both.
    EXPECT_TRUE(watched.open(&recorder, dead.url("ws", "/"), 1));
    EXPECT_TRUE(patient.open(&recorder, dead.url("ws", "/")));
    EXPECT_TRUE(until([&] { return recorder.has("close"); }));
    EXPECT_TRUE(hasReceivedPing);
    // Both sockets share the recorder, so its "close" does not tell which of them ended.
    EXPECT_FALSE(watched.isOpen());
    EXPECT_TRUE(patient.isOpen());
}

TEST_F(NetTest, TheDelegateLearnsThatAConnectionFailedOrEnded) {
    LittleServer leaving = socketServer(text("bye"), WhoCloses::Server);
    LittleServer deaf(
        [](int socket, const std::string&) { LittleServer::send(socket, "HTTP/1.1 500 No\r\n\r\n"); });
    struct Case {
        std::string url, events;
    };
    std::string inIPv6 = leaving.url("ws", "/");
    inIPv6.replace(inIPv6.find("127.0.0.1"), 9, "[::ffff:127.0.0.1]");
    const Case cases[] = {{leaving.url("ws", "/"), "open text close "},
                          {inIPv6, hasIPv6() ? "open text close " : "error close "},
                          {deaf.url("ws", "/"), "error close "},
                          {"ws://127.0.0.1:1/", "error close "}};
    for (const Case& c : cases) {
        EventRecorder recorder;
        WebSocket socket;
        // `open` returns true even if the connection fails later. The failure arrives as "error"
        // followed by "close".
        EXPECT_TRUE(socket.open(&recorder, c.url));
        EXPECT_TRUE(until([&] { return recorder.has("close"); })) << c.url;
        EXPECT_EQ(recorder.events, c.events) << c.url;
        EXPECT_FALSE(socket.isOpen());
    }
    EventRecorder recorder;
    // These addresses are refused at once: `open` returns false and the delegate gets no event.
    // Port 99999 is above the largest one, 65535.
    for (const char* wrong : {"", "http://127.0.0.1/", "ws://", "ws://a:99999/"}) {
        EXPECT_FALSE(WebSocket().open(&recorder, wrong)) << wrong;
    }
    EXPECT_EQ(recorder.events, "");
}

}  // namespace
