// Sends requests to the game server and receives the replies. Each request runs through these functions:
//
// 1. `send` signs the text.
// 2. `httpRequestBusiness` adds the request to `underWay` and passes it to `Http`, which works on its own
// thread.
// 3. `onHttpRequestCompleted` removes the request from `underWay` when the reply or an error arrives.
// 4. `efficacyData` checks the reply and passes it to `RequestData`, which updates the game.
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
constexpr int percentWhenSent = 5, percentWhenReceived = 20;  // on the loading bar

void setScreenCovered(bool isCovered) {
    if (isCovered) {
        WaittingLayer::showOverlay();
    } else {
        WaittingLayer::hideOverlay();
    }
}

// Updates the loading bar during the login.
void showProgress(int percent, const char* textKey) {
    auto* requests = RequestData::getInstance();
    if (!requests->isLoaded) requests->LoadingUpadteData(percent, textOf(textKey));
}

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
    initNetworkData();
}

NetworkManager::~NetworkManager() = default;

NetworkManager* NetworkManager::getInstance() {
    static auto* manager = new NetworkManager;
    return manager;
}

int NetworkManager::initNetworkData() {
    addressMode = addressFromSettings;
    setUrlFirst();
    httpState = {};
    isReplyDone = false;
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

void NetworkManager::send(SentRequest* request, bool showWait) {
    RequestData::getInstance()->setcurrentIF(request->kind);
    ParseData::getInstance()->requestText = request->text;  // apps can read it there
    setScreenCovered(showWait);
    showProgress(percentWhenSent, "key774");
    httpRequestBusiness(request, serverAddress + request->path, signedBody(request->text));
}

// Returns the form that the server expects. It contains the text and its signature.
std::string NetworkManager::signedBody(const std::string& text) {
    captchaText = md5(text + Settings::current().signatureSalt).substr(0, signatureLength);
    return "data=" + UrlEncode(text) + "&captcha=" + captchaText;
}

void NetworkManager::httpRequestBusiness(SentRequest* request, const std::string& url,
                                         const std::string& body) {
    request->number = ++sent;
    underWay.pushBack(request);
    KeptRequests::save(*request);

    // For apps that use the game as a library.
    urlPath = request->path;
    requestUrl = url;
    requestBody = body;
    httpState = {};
    isReplyDone = false;
    schedule(&NetworkManager::threadOver);

    // The function must not own the request. `Http` calls it on the main thread, but copies it on another
    // one, where reference counting is not safe.
    Http::send({.url = url, .post = true, .body = body, .tag = "GETtest1"},
               [this, number = request->number](const HttpResponse& response) {
                   onHttpRequestCompleted(number, response);
               });
}

void NetworkManager::forgetRequests() {
    underWay.clear();
}

// --- Replies

void NetworkManager::onHttpRequestCompleted(int number, const HttpResponse& response) {
    log("response code: %d", response.status);
    const RefPtr<SentRequest> request = takeRequest(underWay, number);
    // Accept the notices, which are the first reply after each launch, even if the login screen has already
    // forgotten all pending requests.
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

void NetworkManager::efficacyData(const std::string& text) {
    logReply(text);
    showProgress(percentWhenReceived, "key597");
    const bool isValid = JsonDocument("reply", text).isValid();
    httpState.isParsed = isValid;
    httpState.responseText = isValid ? text : "";
    if (!isValid) {
        post("cmd_connectfail");  // not from the game server; perhaps the login page of a hotel's network
    } else if (isFirstReply) {
        isFirstReply = false;
        RequestData::getInstance()->parse_ActivtyData(text);  // the notices
    } else {
        RequestData::getInstance()->PareJson(text);
    }
    isReplyDone = true;
}

// --- Encoding

std::string NetworkManager::UrlEncode(const std::string& text) {
    std::string result;
    for (char letter : text) {
        const auto byte = static_cast<unsigned char>(letter);
        const bool isLetter = byte < 0x80 && std::isalnum(byte);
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

// --- For apps that use the game as a library

void NetworkManager::createRequesData(const std::string& json, bool showWait) {
    setScreenCovered(showWait);
    showProgress(percentWhenSent, "key774");
    ParseData::getInstance()->requestText = json;
    requestBody = signedBody(json);
}

void NetworkManager::RequestUrlAddress(const std::string& path, bool keepUrl) {
    const enum_Interface kind = RequestData::getInstance()->getcurrentIF();
    const std::string& text = ParseData::getInstance()->requestText;
    const std::string url = keepUrl ? requestUrl : serverAddress + path;
    httpRequestBusiness(owned(new SentRequest(kind, text, path)), url, requestBody);
}

// Runs in every frame after a request has been sent. Calls the app's listener when `efficacyData` has read a
// reply.
void NetworkManager::threadOver(float) {
    if (!isReplyDone) return;
    isReplyDone = false;
    Ref* target = listenerTarget;
    const bool isReadable = httpState.isSuccess && httpState.isParsed && !httpState.responseText.empty();
    if (isReadable && target && listenerCallback) listenerCallback.call(target, this, &httpState);
    unschedule(&NetworkManager::threadOver);
}
