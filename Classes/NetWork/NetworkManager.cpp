// Sends requests to the game server and receives the replies. Each request runs through these functions:
//
// 1. `send` signs the text (`createRequesData`), adds the request to `underWay` and sends it
// (`sendStoredBody`).
// 2. `httpRequestBusiness` passes it to `Http`, which works on its own thread.
// 3. `onHttpRequestCompleted` removes the request from `underWay` when the reply or an error arrives.
// 4. `efficacyData` checks the reply and passes it to `RequestData`, which updates the game.
// 5. `threadOver` calls the listener, if an app has set one, in the next frame.
//
// Apps that use the game as a library can call `createRequesData` and `RequestUrlAddress` instead of `send`.
#include "NetWork/NetworkManager.h"

#include <cctype>
#include <cstring>

#include "NetWork/KeptRequests.h"
#include "NetWork/RequestData.h"
#include "NetWork/WaittingLayer.h"
#include "Parse/Json.h"
#include "Tools/Md5.h"
#include "Tools/MultiLanguageTools.h"
#include "Tools/ParseData.h"
#include "Tools/Settings.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"
#include "engine/net/Http.h"

namespace {

constexpr int readSeconds = 20;
constexpr int addressFromSettings = 1;  // the only value of `addressMode` that the game uses
constexpr size_t signatureLength = 10;
constexpr int percentWhenSent = 5, percentWhenReceived = 20;  // of the loading screen

// Removes the request from the list and returns it. Returns null if the request has been forgotten.
RefPtr<SentRequest> takeRequest(RefVector<SentRequest>& requests, int number) {
    for (size_t i = 0; i < requests.size(); ++i) {
        if (requests[i]->number != number) continue;
        RefPtr<SentRequest> request = requests[i];
        requests.erase(i);
        return request;
    }
    return nullptr;
}

// Only logs the size of a login reply, because the reply contains megabytes of tables, and a uid that
// `forLog` cannot hide yet.
void logReply(const std::string& text) {
    const bool isLogin = RequestData::getInstance()->getcurrentIF() == RequestKind::Login;
    log("给我的数据————————————%s",
        (isLogin ? std::to_string(text.size()) : ParseData::forLog(text)).c_str());
}

}  // namespace

NetworkManager::NetworkManager() {
    Http::setTimeoutForRead(readSeconds);
}

NetworkManager::~NetworkManager() = default;

NetworkManager* NetworkManager::getInstance() {
    static auto* manager = [] {
        auto* made = new NetworkManager;
        made->initNetworkData();
        return made;
    }();
    return manager;
}

int NetworkManager::initNetworkData() {
    serverAddress.clear();
    addressMode = addressFromSettings;
    isReplyDone = false;
    httpState = {};
    setUrlFirst();
    return 1;
}

void NetworkManager::beginLaunch() {
    initNetworkData();
    forgetRequests();
    isFirstReply = true;
    sentBefore = sent;
}

void NetworkManager::setUrlFirst() {
    if (addressMode == addressFromSettings) serverAddress = Settings::current().gameServer;
}

void NetworkManager::setServerAddress(const std::string& address) {
    serverAddress = address;
}

// --- Sending

SentRequest* NetworkManager::send(enum_Interface kind, const std::string& text, const std::string& path,
                                  bool showWait) {
    RequestData::getInstance()->setcurrentIF(kind);
    createRequesData(text, showWait);
    requestUrl = serverAddress + path;
    return sendStoredBody(path);
}

void NetworkManager::sendAgain(SentRequest* request) {
    ParseData::getInstance()->requestText = request->text;  // `RequestData` does this for new requests
    SentRequest* repeated = send(request->kind, request->text, request->path, /*showWait=*/true);
    repeated->isLeftOver = request->isLeftOver;  // not part of the copy in `KeptRequests`
}

// Covers the screen if `showWait` is true, signs the text and stores the body. Send the body immediately,
// because the next call overwrites it.
void NetworkManager::createRequesData(const std::string& json, bool showWait) {
    if (showWait) {
        WaittingLayer::showOverlay();
    } else {
        WaittingLayer::hideOverlay();
    }
    auto* requests = RequestData::getInstance();
    if (!requests->isLoaded) requests->LoadingUpadteData(percentWhenSent, textOf("key774"));
    requestText = json;
    captchaText = md5(json + Settings::current().signatureSalt).substr(0, signatureLength);
    const std::string signedText = AdditionalStrng() + json;  // `AdditionalStrng` returns ""
    requestBody = "data=" + UrlEncode(signedText) + "&captcha=" + captchaText;
}

void NetworkManager::RequestUrlAddress(const std::string& path, bool keepUrl) {
    if (!keepUrl) requestUrl = serverAddress + path;
    sendStoredBody(path);
}

// Sends the body that `createRequesData` has stored, as a request of the current kind (`setcurrentIF`).
// Returns the request, which `underWay` owns.
SentRequest* NetworkManager::sendStoredBody(const std::string& path) {
    httpState = {};
    isReplyDone = false;
    urlPath = path;
    schedule(&NetworkManager::threadOver);

    RefPtr<SentRequest> request = owned(new SentRequest);
    request->number = ++sent;
    request->text = requestText;
    request->path = path;
    request->kind = RequestData::getInstance()->getcurrentIF();
    underWay.pushBack(request);
    KeptRequests::save(*request);
    httpRequestBusiness(request->number);
    return request;
}

// `Http` calls back on the main thread.
void NetworkManager::httpRequestBusiness(int number) {
    Http::send({.url = requestUrl, .post = true, .body = requestBody, .tag = "GETtest1"},
               [this, number](const HttpResponse& response) { onHttpRequestCompleted(number, response); });
}

void NetworkManager::forgetRequests() {
    underWay.clear();
}

// --- Replies

void NetworkManager::onHttpRequestCompleted(int number, const HttpResponse& response) {
    log("response code: %d", response.status);
    const RefPtr<SentRequest> request = takeRequest(underWay, number);
    // The login screen forgets all open requests when it opens, so the replies to them are dropped. Only the
    // notices are still needed. The game requests them before the login, and they are the first reply after
    // each launch.
    const bool isFromThisLaunch = number > sentBefore;
    const bool isNotices = isFirstReply && isFromThisLaunch && response.succeeded;
    if (!request && !isNotices) return log("a late reply is dropped");

    current = request;  // `answered` returns it until the reply has been handled
    if (request) RequestData::getInstance()->setcurrentIF(request->kind);
    if (response.succeeded) {
        httpState.isSuccess = true;
        efficacyData(response.body);
    } else {
        log("response failed");
        log("error buffer: %s", response.error.c_str());
        post("cmd_connectfail");
    }
    current = nullptr;
}

// Reads the text of a reply.
void NetworkManager::efficacyData(const std::string& text) {
    auto* requests = RequestData::getInstance();
    logReply(text);
    if (!requests->isLoaded) requests->LoadingUpadteData(percentWhenReceived, textOf("key597"));
    httpState.isParsed = JsonDocument("reply", text).isValid();
    httpState.responseText = httpState.isParsed ? text : "";
    if (!httpState.isParsed) {
        post("cmd_connectfail");  // not from the game server; perhaps the login page of a hotel's network
    } else if (isFirstReply) {
        isFirstReply = false;
        requests->parse_ActivtyData(text);  // the notices, which the game requests before everything else
    } else {
        requests->PareJson(text);
    }
    isReplyDone = true;
}

// For apps that use the game as a library. Runs in every frame after a request has been sent, until
// `efficacyData` has read a reply, and then calls the app's listener. If several requests are open, the
// listener may not be called for every reply.
void NetworkManager::threadOver(float) {
    if (!isReplyDone) return;
    isReplyDone = false;
    Ref* target = listenerTarget;
    bool isReadable = httpState.isSuccess && httpState.isParsed && !httpState.responseText.empty();
    if (isReadable && target && listenerCallback) listenerCallback.call(target, this, &httpState);
    unschedule(&NetworkManager::threadOver);
}

// --- Encoding

std::string NetworkManager::UrlEncode(const std::string& text) {
    std::string result;
    for (char letter : text) {
        auto byte = static_cast<unsigned char>(letter);
        bool isLetter = byte < 0x80 && std::isalnum(byte);
        if (isLetter || (byte && std::strchr("-_.~", byte))) {
            result += letter;
        } else if (letter == ' ') {
            result += '+';
        } else {
            result += {'%', ToHex(byte >> 4), ToHex(byte & 15)};
        }
    }
    return result;
}

char NetworkManager::ToHex(uint8_t value) {
    return "0123456789ABCDEF"[value & 15];
}
