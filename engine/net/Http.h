#pragma once

#include <functional>
#include <string>

namespace engine {

struct HttpRequest {
    std::string url;
    bool post = true;  // false: GET
    std::string body;
    std::string tag;  // not sent to the server; `completion` finds it in the response
};

struct HttpResponse {
    HttpRequest request;
    bool succeeded = false;  // status 200 to 299
    int status = 0;          // 0 if the server has not replied
    std::string error;
    std::string body;
};

// Sends requests to the game server while the game continues.
//
// Requests are sent one after the other. Otherwise, replies could arrive in a different order, and an old
// reply could restore money that the player has spent since. No request is ever sent twice, because the
// server might execute it twice. Redirects are not followed, but count as failures.
class Http {
public:
    // A request fails if nothing is sent or received for this long, or if an unfinished reply grows by less
    // than 2000 bytes in this time.
    static void setTimeoutForRead(int seconds);
    // Can be called from any thread. `completion` is called exactly once, on the main thread, even if the
    // request fails.
    static void send(HttpRequest request, std::function<void(const HttpResponse&)> completion);
    static int waiting();  // number of requests that have not been completed
};

}  // namespace engine
