#pragma once

#include <cstdint>
#include <string>
#include <utility>

#include "Forward.h"
#include "NetWork/RequestKind.h"
#include "Prelude.h"
#include "engine/scene/Layer.h"

namespace engine {
struct HttpResponse;
}

// A request to the game server, with everything that is needed to read its reply or to send it again.
struct SentRequest : Ref {
    SentRequest(enum_Interface kind, std::string text, std::string path)
        : kind(kind), text(std::move(text)), path(std::move(path)) {}

    enum_Interface kind;  // determines how the reply is read
    std::string text, path;
    bool isLeftOver = false;  // saved before the last login and sent again, so no screen waits for the reply
    int number = 0;           // each request gets a new number whenever it is sent
};

// The latest reply, for apps that use the game as a library.
struct HttpState {
    bool isSuccess = false;    // the server has replied
    bool isParsed = false;     // the reply is valid JSON
    std::string responseText;  // the reply, or "" if it is invalid
};

// Sends requests to the game server and receives the replies. It signs the requests, shows the wait overlay
// (`WaittingLayer`) and reports errors. It is a layer only because layers have timers; it draws nothing.
//
// The overlay blocks all touches, so there is usually only one request at a time, but some reports are sent
// in parallel. When the player returns to the login screen, the replies to earlier requests are dropped.
class NetworkManager : public Layer {
public:
    NetworkManager();
    ~NetworkManager() override;
    static NetworkManager* getInstance();

    void beginLaunch();  // resets everything, because a phone may start the game again in the same process
    void setServerAddress(const std::string& address);

    // Sends a request, for the first time or again. If `showWait` is true, the wait overlay covers the screen
    // until the reply arrives.
    void send(SentRequest* request, bool showWait = true);
    int waiting() const { return static_cast<int>(underWay.size()); }  // requests without a reply
    // Returns the request whose reply or error is being handled. Null at other times.
    SentRequest* answered() const { return current; }
    void forgetRequests();  // for the return to the login screen

    static std::string UrlEncode(const std::string& text);
    static char ToHex(uint8_t value);

    // --- For apps that use the game as a library

    int initNetworkData();
    void setUrlFirst();

    // Two steps that replace `send`. The first one signs the text, the second one sends it as a request of
    // the kind that `RequestData::setcurrentIF` has set. If `keepUrl` is true, the request is sent to the
    // same address as the previous one.
    void createRequesData(const std::string& json, bool showWait);
    void RequestUrlAddress(const std::string& path, bool keepUrl);
    std::string AdditionalStrng() { return ""; }

    void efficacyData(const std::string& text);  // reads a reply as if it came from the server
    // Sets a function to call after each valid reply, while this layer is in the running scene. If several
    // requests are pending, some of their replies may not be reported.
    template <class T, class U>
    void setListenerAndCallfunND(T* target, void (U::*function)(Node*, void* state)) {
        listenerTarget = target;
        listenerCallback = static_cast<void (T::*)(Node*, void*)>(function);
    }
    void threadOver(float);

    std::string urlPath, requestUrl, captchaText, requestBody;  // data of the latest request
    HttpState httpState;
    std::string serverAddress;
    int addressMode = 1;  // 1: the address in the settings; others: set by `setServerAddress`

private:
    std::string signedBody(const std::string& text);
    void httpRequestBusiness(SentRequest* request, const std::string& url, const std::string& body);
    void onHttpRequestCompleted(int number, const HttpResponse& response);

    RefVector<SentRequest> underWay;
    RefPtr<SentRequest> current;
    int sent = 0;              // the number of requests since the start of the process
    int sentBefore = 0;        // the number of requests before this launch
    bool isFirstReply = true;  // the next reply is the first one since the launch: the notices
    bool isReplyDone = false;  // `threadOver` still has to call the listener
    WeakPtr<Ref> listenerTarget;
    Method<Node*, void*> listenerCallback;
};
