// HTTP requests and downloads. The replies come from a small server on this computer. Each test decides what
// it sends, including slow, incomplete and invalid replies.
#include <zlib.h>

#include <atomic>
#include <mutex>

#include "engine/net/Download.h"
#include "engine/net/Http.h"
#include "engine/net/NetFixture.h"

using namespace engine;

namespace {

using std::chrono::milliseconds;
using std::chrono::seconds;

// Builds a reply. `head` is the status, perhaps followed by more headers.
std::string reply(const std::string& head, const std::string& body) {
    return "HTTP/1.1 " + head + "\r\nContent-Length: " + std::to_string(body.size()) +
           "\r\nConnection: close\r\n\r\n" + body;
}

// Builds a reply that is compressed with gzip.
std::string compressedReply(const std::string& body) {
    constexpr int gzipFormat = 15 + 16;
    std::string bytes(compressBound(body.size()) + 64, '\0');
    z_stream stream{};
    deflateInit2(&stream, Z_BEST_SPEED, Z_DEFLATED, gzipFormat, 8, Z_DEFAULT_STRATEGY);
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(body.data()));
    stream.avail_in = static_cast<uInt>(body.size());
    stream.next_out = reinterpret_cast<Bytef*>(bytes.data());
    stream.avail_out = static_cast<uInt>(bytes.size());
    deflate(&stream, Z_FINISH);
    bytes.resize(stream.total_out);
    deflateEnd(&stream);
    return reply("200 OK\r\nContent-Encoding: gzip", bytes);
}

// A server that gives every client the same reply.
LittleServer serverWith(const std::string& bytes) {
    return LittleServer([bytes](int socket, const std::string&) { LittleServer::send(socket, bytes); });
}

std::string bodyOf(const std::string& request) {
    return request.substr(request.find("\r\n\r\n") + 4);
}

class HttpTest : public NetTest {
protected:
    ~HttpTest() override {
        constexpr int usualTimeout = 20;  // seconds
        Http::setTimeoutForRead(usualTimeout);
    }

    static HttpResponse post(const LittleServer& server, const std::string& body = "data=1") {
        return send({.url = server.url("http", "/"), .post = true, .body = body, .tag = "mine"});
    }
    // Sends a request and waits for its end. Expects that the engine reports the end exactly once.
    static HttpResponse send(const HttpRequest& request) {
        HttpResponse response;
        int ends = 0;
        Http::send(request, [&](const HttpResponse& received) {
            response = received;
            ++ends;
        });
        EXPECT_EQ(Http::waiting(), 1);
        EXPECT_TRUE(until([&] { return ends > 0 && Http::waiting() == 0; }));
        EXPECT_EQ(ends, 1);
        EXPECT_EQ(response.request.tag, request.tag);
        return response;
    }
};

// Replies

TEST_F(HttpTest, TheStatusAndTheBodyAreReturned) {
    struct Case {
        const char* what;
        std::string bytes;  // sent by the server
        bool succeeds = false;
        int status = 0;
        std::string body = "";
        bool hasError = false;  // false for error pages, which are complete replies
    };
    const std::string textWithZero("a\0b", 3);
    const Case cases[] = {
        {.what = "a good reply",
         .bytes = reply("200 OK", textWithZero),
         .succeeds = true,
         .status = 200,
         .body = textWithZero},
        {.what = "a compressed reply",
         .bytes = compressedReply("compressed"),
         .succeeds = true,
         .status = 200,
         .body = "compressed"},
        {.what = "a missing page", .bytes = reply("404 Not Found", "no"), .status = 404, .body = "no"},
        {.what = "a redirect, which is not followed",
         .bytes = reply("302 Found\r\nLocation: /good", ""),
         .status = 302,
         .hasError = true},
        {.what = "a reply that is cut off",
         .bytes = "HTTP/1.1 200 OK\r\nContent-Length: 500\r\n\r\nonly this",
         .status = 200,
         .body = "only this",
         .hasError = true},
        {.what = "no reply", .bytes = "", .hasError = true},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        const HttpResponse response = post(serverWith(c.bytes));
        EXPECT_EQ(response.succeeded, c.succeeds);
        EXPECT_EQ(response.status, c.status);
        EXPECT_EQ(response.body, c.body);
        const bool hasError = !response.error.empty();
        EXPECT_EQ(hasError, c.hasError) << response.error;
    }
}

TEST_F(HttpTest, TheServerReceivesTheBody) {
    const LittleServer echo([](int socket, const std::string& request) {
        LittleServer::send(socket, reply("200 OK", bodyOf(request)));
    });
    EXPECT_EQ(post(echo, "data=1&captcha=2").body, "data=1&captcha=2");
}

TEST_F(HttpTest, AReplyThatIsTooLongFails) {
    constexpr size_t mostBytes = 16 << 20;
    const HttpResponse response = post(serverWith(compressedReply(std::string(mostBytes + 1, 'x'))));
    EXPECT_FALSE(response.succeeded);
    EXPECT_LE(response.body.size(), mostBytes);
}

TEST_F(HttpTest, InvalidAddressesFail) {
    for (const char* url : {"file:///etc/passwd", "", "http://", "http://127.0.0.1:1/"}) {
        EXPECT_FALSE(send({.url = url, .post = false, .body = "", .tag = ""}).succeeded) << url;
    }
}

// Timeouts. There is no limit for the whole reply, but at least 2000 bytes must arrive within each timeout.

class SlowReplyTest : public HttpTest {
protected:
    SlowReplyTest() { Http::setTimeoutForRead(timeout); }

    static constexpr int timeout = 3;  // seconds
    static constexpr size_t replyBytes = 5000;
    static constexpr size_t mostPieces = 10;  // then the server gives up

    // A server that sends its reply in pieces of this size, with a pause before each of them.
    static LittleServer serverWithPieces(size_t pieceBytes) {
        return LittleServer([pieceBytes](int socket, const std::string&) {
            LittleServer::send(socket, "HTTP/1.1 200 OK\r\nConnection: close\r\nContent-Length: " +
                                           std::to_string(replyBytes) + "\r\n\r\n");
            const size_t pieces = std::min(replyBytes / pieceBytes, mostPieces);
            for (size_t i = 0; i < pieces; ++i) {
                std::this_thread::sleep_for(milliseconds(800));
                LittleServer::send(socket, std::string(pieceBytes, 's'));
            }
        });
    }
};

TEST_F(SlowReplyTest, AReplyThatKeepsGrowingDoesNotTimeOut) {
    const HttpResponse response = post(serverWithPieces(1000));
    EXPECT_TRUE(response.succeeded);
    EXPECT_EQ(response.body.size(), replyBytes);
}

TEST_F(SlowReplyTest, AReplyThatHardlyGrowsTimesOut) {
    const HttpResponse response = post(serverWithPieces(1));
    EXPECT_FALSE(response.succeeded);
    EXPECT_LT(response.body.size(), mostPieces) << "the client gives up before the server does";
}

TEST_F(SlowReplyTest, ARequestTimesOutIfTheServerDoesNotReply) {
    const LittleServer silent(
        [](int, const std::string&) { std::this_thread::sleep_for(seconds(2 * timeout)); });
    const HttpResponse response = post(silent);
    EXPECT_FALSE(response.succeeded);
    EXPECT_EQ(response.status, 0);
    EXPECT_NE(response.error, "");
}

// Connections

TEST_F(HttpTest, AnExtraReplyIsNotUsedForTheNextRequest) {
    std::atomic<int> extraReplies = 0;
    const LittleServer server([&](int socket, const std::string& request) {
        const std::string answer = "HTTP/1.1 200 OK\r\nContent-Length: 4\r\n\r\n" + bodyOf(request);
        LittleServer::send(socket, answer);
        std::this_thread::sleep_for(milliseconds(50));  // so that the client reads the replies separately
        LittleServer::send(socket, answer);
        ++extraReplies;
        LittleServer::receive(socket);  // waits until the client sends more or closes the connection
    });
    EXPECT_EQ(post(server, "one=").body, "one=");
    EXPECT_TRUE(until([&] { return extraReplies == 1; }));
    EXPECT_EQ(post(server, "two=").body, "two=");
}

// The server accepts three requests on the same connection. It closes the connection instead of replying to
// the last one.
TEST_F(HttpTest, ConnectionsAreReusedButRequestsAreNotRepeated) {
    std::mutex mutex;  // protects `events`, because each connection has its own thread
    std::vector<std::string> events;
    const auto note = [&](const std::string& event) {
        const std::lock_guard lock(mutex);
        events.push_back(event);
    };
    const LittleServer server([&](int socket, std::string request) {
        // libcurl opens a new connection to repeat the last request, but must not send it.
        if (!request.empty()) note("connection");
        for (; !request.empty(); request = LittleServer::receiveRequest(socket)) {
            note(bodyOf(request));
            if (bodyOf(request) == "three=") return;
            LittleServer::send(socket, "HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\nok");
        }
    });
    EXPECT_TRUE(post(server, "one=").succeeded);
    EXPECT_TRUE(post(server, "two=").succeeded);
    EXPECT_FALSE(post(server, "three=").succeeded);
    const std::lock_guard lock(mutex);
    EXPECT_EQ(events, (std::vector<std::string>{"connection", "one=", "two=", "three="}));
}

// Downloads

class DownloadTest : public NetTest {
protected:
    bool start(const LittleServer& server) {
        const DownloadEnd end = download(
            server.url("http", "/"),
            [this](std::string_view bytes) {
                got += bytes;
                return true;
            },
            [this](double total, double now) {
                expected = total;
                received = now;
            });
        EXPECT_EQ(end.isComplete, end.error.empty()) << "only a failure has a reason";
        return end.isComplete;
    }

    const std::string file = std::string(3 << 20, 'x');
    std::string got;
    double expected = 0, received = 0;  // bytes, as reported during the download
};

TEST_F(DownloadTest, ADownloadFollowsRedirectsAndReportsItsProgress) {
    const LittleServer target = serverWith(reply("200 OK", file));
    const LittleServer server = serverWith(reply("302 Found\r\nLocation: " + target.url("http", "/"), ""));
    EXPECT_TRUE(start(server));
    EXPECT_TRUE(got == file);
    EXPECT_EQ(expected, double(file.size()));
    EXPECT_EQ(received, double(file.size()));
}

TEST_F(DownloadTest, AnIncompleteDownloadFails) {
    EXPECT_FALSE(start(serverWith(reply("200 OK", file).substr(0, 1 << 20))));
}

TEST_F(DownloadTest, ARedirectCannotReadLocalFiles) {
    EXPECT_FALSE(start(serverWith(reply("302 Found\r\nLocation: file:///etc/passwd", ""))));
    EXPECT_EQ(got, "");
}

TEST_F(DownloadTest, TheReceiverCanStopADownload) {
    const LittleServer server = serverWith(reply("200 OK", file));
    EXPECT_FALSE(download(server.url("http", "/"), [](std::string_view) { return false; }, nullptr));
}

}  // namespace
