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

// What is known of the reply to the last request.
struct HttpState {
    bool isSuccess = false;    // the server answered
    bool isParsed = false;     // with something readable
    std::string responseText;  // which stands here then
};

// A request on its way: all that it takes to understand its reply, or to send it once more.
struct SentRequest : Ref {
    int number = 0;
    std::string text, path;
    enum_Interface kind = RequestKind::None;
    bool isLeftOver = false;  // from before the last login: no screen of its own waits for the answer
};

// Takes the requests to the game server there and the replies back: signs the text, shows the wait overlay
// and reports what went wrong. It is a layer without a picture, for the timers that come with one.
//
// Nearly always one request is under way, since the overlay takes every touch. Some reports go out beside the
// others, so every request keeps its text, path and kind with it, and its reply is read by that kind. A reply
// to something that was asked before the player went back to the login screen is dropped.
class NetworkManager : public Layer {
public:
    NetworkManager();
    ~NetworkManager() override;
    static NetworkManager* getInstance();

    int initNetworkData();
    void beginLaunch();  // a phone may start the game again in the same process
    void setUrlFirst();
    void setServerAddress(const std::string& address);

    // First the body of the request, then its path, which sends it. `keepUrl`: to the last address.
    void createRequesData(const std::string& json, bool showWait);
    void RequestUrlAddress(const std::string& path, bool keepUrl);
    void sendAgain(SentRequest* request);

    int waiting() const { return static_cast<int>(underWay.size()); }  // requests without their reply
    // The request whose reply is being read, or whose failure is being told; null at other times.
    SentRequest* answered() const { return current; }
    void forgetRequests();  // the player is back at the login screen

    std::string AdditionalStrng() { return ""; }
    static std::string UrlEncode(const std::string& text);
    static char ToHex(uint8_t value);

    void efficacyData(const std::string& text);
    // Told of each readable reply, while this layer is in the running scene.
    template <class T, class U>
    void setListenerAndCallfunND(T* target, void (U::*function)(Node*, void* state)) {
        listenerTarget = target;
        listenerCallback = static_cast<void (T::*)(Node*, void*)>(function);
    }
    void threadOver(float);

    std::string urlPath;  // of the current request
    std::string captchaText, serverAddress, requestUrl, requestBody;
    int addressMode = 1;  // 1: the address of the settings
    HttpState httpState;

    // Covers the screen until the next reply, or lifts the cover when nothing is under way.
    void showOverlay(bool show);
    void liftOverlay();  // for good, unless something else still waits

private:
    void httpRequestBusiness(int number);
    void onHttpRequestCompleted(int number, const HttpResponse& response);

    std::string requestText;
    RefVector<SentRequest> underWay;
    RefPtr<SentRequest> current;
    int sent = 0, sentBefore = 0;  // this launch
    bool isFirstReply = true;      // the first one of a launch tells the news, whatever was asked
    bool isReplyDone = false;
    WeakPtr<Ref> listenerTarget;
    Method<Node*, void*> listenerCallback;
};
