#pragma once

#include <functional>
#include <string>

namespace engine {

struct HttpRequest {
    std::string url;
    bool post = true;
    std::string body;
    std::string tag;
};

struct HttpResponse {
    HttpRequest request;
    bool succeeded = false;  // status 200 to 299
    int status = 0;          // 0: no answer
    std::string error;
    std::string body;
};

// Requests that run beside the game, one after the other: a reply that overtakes another would bring back
// what the player has spent since. Each is sent once and gets one completion, on the main thread, failures
// too. Redirects are not followed, and no answer: what is asked for here changes things, and who sends it
// elsewhere is not the server.
class Http {
public:
    // Without a byte, or with less than 2,000 of a reply that has begun.
    static void setTimeoutForRead(int seconds);
    static void send(HttpRequest request, std::function<void(const HttpResponse&)> completion);  // any thread
    static int waiting();  // requests without their completion
};

}  // namespace engine
