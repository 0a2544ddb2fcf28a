#pragma once

#include <cstdint>
#include <string>

#include "Forward.h"
#include "NetWork/RequestKind.h"
#include "Prelude.h"
#include "engine/scene/Layer.h"

namespace engine {
struct HttpResponse;
}

// The result of the last request.
struct HttpState {
    bool isSuccess = false;    // the server has replied
    bool isParsed = false;     // the reply is valid JSON
    std::string responseText;  // the reply, or "" if it is invalid
};

// A request that has been sent, with everything that is needed to read its reply or to send it again.
struct SentRequest : Ref {
    int number = 0;
    std::string text, path;
    enum_Interface kind = RequestKind::None;
    bool isLeftOver = false;  // saved before the last login and sent again, so no screen waits for the reply
};

// Sends requests to the game server and receives the replies. It signs the requests, shows the wait overlay
// (`WaittingLayer`) and reports errors. It is a layer only because layers have timers; it draws nothing.
//
// The overlay blocks all touches, so there is usually only one request at a time, but some reports are sent
// in parallel. So every request has its own text, path and kind, which determines how its reply is read.
// When the player returns to the login screen, the replies to earlier requests are dropped.
class NetworkManager : public Layer {
public:
    NetworkManager();
    ~NetworkManager() override;
    static NetworkManager* getInstance();

    int initNetworkData();
    void beginLaunch();  // resets everything, because a phone may start the game again in the same process
    void setUrlFirst();
    void setServerAddress(const std::string& address);

    // Sends a request. If `showWait` is true, the wait overlay covers the screen until the reply arrives.
    SentRequest* send(enum_Interface kind, const std::string& text, const std::string& path, bool showWait);
    void sendAgain(SentRequest* request);
    // The two steps of `send`. The first one sets the body, the second one sets the path and sends the
    // request. If `keepUrl` is true, the path is ignored and the last address is used again.
    void createRequesData(const std::string& json, bool showWait);
    void RequestUrlAddress(const std::string& path, bool keepUrl);

    int waiting() const { return static_cast<int>(underWay.size()); }  // requests without a reply
    // Returns the request whose reply or error is being handled. Null at other times.
    SentRequest* answered() const { return current; }
    void forgetRequests();  // for the return to the login screen

    std::string AdditionalStrng() { return ""; }
    static std::string UrlEncode(const std::string& text);
    static char ToHex(uint8_t value);

    void efficacyData(const std::string& text);
    // For apps that use the game as a library: sets a function to call after each valid reply, while this
    // layer is in the running scene. If several requests are open, some of their replies may not be reported.
    template <class T, class U>
    void setListenerAndCallfunND(T* target, void (U::*function)(Node*, void* state)) {
        listenerTarget = target;
        listenerCallback = static_cast<void (T::*)(Node*, void*)>(function);
    }
    void threadOver(float);

    std::string urlPath;  // of the current request
    std::string captchaText, serverAddress, requestUrl, requestBody;
    int addressMode = 1;  // 1: the address in the settings; others: set by `setServerAddress`
    HttpState httpState;

private:
    SentRequest* sendStoredBody(const std::string& path);
    void httpRequestBusiness(int number);
    void onHttpRequestCompleted(int number, const HttpResponse& response);

    std::string requestText;
    RefVector<SentRequest> underWay;
    RefPtr<SentRequest> current;
    int sent = 0;        // the number of requests since the start of the process
    int sentBefore = 0;  // the number of requests before this launch
    // No reply has been read since the launch. The first reply contains the notices, because the game
    // requests them first.
    bool isFirstReply = true;
    bool isReplyDone = false;  // `threadOver` still has to call the listener
    WeakPtr<Ref> listenerTarget;
    Method<Node*, void*> listenerCallback;
};
