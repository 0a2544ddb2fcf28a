// Sends every request, and decides what happens with each reply. `PareJson` receives the replies; then
// `handleError` or `readReply` processes them.
#include "NetWork/RequestData.h"

#include "NetWork/KeptPayments.h"
#include "NetWork/KeptRequests.h"
#include "NetWork/NetworkManager.h"
#include "NetWork/RequestKinds.h"
#include "NetWork/RequestText.h"
#include "NetWork/WaittingLayer.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Tools/MultiLanguageTools.h"
#include "Tools/ParseData.h"
#include "Tools/StringTools.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"

namespace {

// The error codes after which the player stays on the screen. After `notPossibleNow`, a request that is saved
// in `KeptRequests` stays there and is sent again.
constexpr int notPossibleNow = 7, invalidPayment = 8;

constexpr int percentWhenRead = 30;  // on the loading screen, before the login data is processed

// True if the game has sent the request by itself, so that no screen depends on the reply: the report of a
// payment, or a saved request from before the login.
bool isAutomatic(const SentRequest& request) {
    const bool reportsPayment = request.kind == RequestKind::Shopping && !orderOf(request).empty();
    return request.isLeftOver || reportsPayment;
}

// Among the requests that start conquests, only those of the scripted battles contain a room.
bool startsScriptedBattle(const SentRequest& request) {
    if (request.kind != RequestKind::FightStart) return false;
    const JsonDocument text("request", request.text);
    return text["dungeon_type"].text() == "conquer" && text.root().has("room");
}

// True if the scripted battles cannot continue until the reply to this request arrives.
bool isNeededByTutorial(const SentRequest& request) {
    return request.kind == RequestKind::NewBieStep || startsScriptedBattle(request);
}

// These messages tell `WaittingLayer` how the player continues after an error.
constexpr const char *returnToLogin = "cmd_connecterror", *repeatRequest = "cmd_connecterroragain",
                     *stayOnScreen = "cmd_connecterrornotback";

// Most errors lead to the login screen.
const char* messageForError(int code, const SentRequest& request) {
    const bool mayStay = code == notPossibleNow || code == invalidPayment || isAutomatic(request);
    if (!mayStay) return returnToLogin;
    // False if an app calls `PareJson` itself.
    const bool canBeRepeated = NetworkManager::getInstance()->answered() != nullptr;
    if (canBeRepeated && isNeededByTutorial(request)) return repeatRequest;
    return stayOnScreen;
}

// Shows the error, and decides how the player continues.
void handleError(int code, const std::string& message, const SentRequest& request) {
    if (code == invalidPayment) KeptPayments::settle(request, Payment::Failed);
    post(messageForError(code, request), TextObject::create(message));
}

// `WaittingLayer` translates this text: "The server's answer was unreadable. ..."
void reportInvalidReply() {
    post(returnToLogin, TextObject::create("网络解析错误"));
}

// Applies a reply that contains no error.
void readReply(RequestData* requests, Json reply, const std::string& text, const RequestRow* row) {
    CGameData* game = CGameData::getInstance();
    if (long now = 0; reply.get("timestamp", now)) game->setServerNow(now);
    if (game->beginNewDay()) post("cmd_newday");  // first, because the reply belongs to the new day
    if (Json changes = reply["update_userInfo"])
        requests->pare_userinfo(game->myMaster, changes, /*isUpdate=*/true);
    if (!row) return;
    if (row->kind == RequestKind::Login) requests->loginReplyText = text;  // `read` only gets the "data"
    if (row->kind == RequestKind::FightStart) game->savedReplyText = text;
    reply["data"].get("battle", game->battleNumber);
    row->read(requests, reply["data"]);
}

// True if the server has accepted the request without changing anything: the reply is {}, or its data is "".
bool isEmptyReply(const std::string& text, Json data) {
    return text == "{}" || (data.isText() && data.text().empty());
}

// True if the reply contains everything that its reader needs.
bool isComplete(Json reply, const RequestRow* row) {
    if (!reply.hasMember("data")) return false;
    return !row || !row->isComplete || row->isComplete(reply["data"]);
}

// Returns the request that the server has answered. If an app calls `PareJson` itself, only the kind is
// known.
RefPtr<SentRequest> answeredRequest() {
    if (SentRequest* request = NetworkManager::getInstance()->answered()) return request;
    return owned(new SentRequest(RequestData::getInstance()->getcurrentIF(), "{}", ""));
}

}  // namespace

RequestData* RequestData::m_pInstance = nullptr;

RequestData* RequestData::getInstance() {
    if (!m_pInstance) m_pInstance = new RequestData;
    return m_pInstance;
}

// --- Requests

void RequestData::send(enum_Interface kind, const RequestText& text, const char* path) {
    const RequestRow* row = requestRow(kind);  // null for `RequestKind::None`, whose replies need no reader
    if (!path && !row) return log("request %d has no row in RequestKinds.cpp", static_cast<int>(kind));
    // The player does not have to wait while the end of a tutorial is reported.
    const bool coversScreen = kind != RequestKind::GuideFlagEnd;
    NetworkManager::getInstance()->send(
        owned(new SentRequest(kind, toJsonText(text.document), path ? path : row->path)), coversScreen);
}

// Sets the text of the next request. Only for apps that use the game as a library.
void RequestData::createValueData(const rapidjson::Document& document) {
    ParseData::getInstance()->requestText = toJsonText(document);
}

// --- Replies

// A reply is {"timestamp", "update_userInfo", "data"}, or {"error_code", "error_msg"}.
void RequestData::PareJson(const std::string& received) {
    const RefPtr<SentRequest> request = answeredRequest();
    const std::string text = StringTools::convertJsonReplaceLanguage(received);
    const JsonDocument reply("reply", text);
    const int errorCode = reply["error_code"].number();
    const Json errorMessage = reply["error_msg"];

    // Even an invalid reply shows that the server has received the request. (`NetworkManager` has already
    // rejected replies from elsewhere, for example the login page of a hotel's network.)
    const bool mustBeRepeated = errorMessage && errorCode == notPossibleNow;
    if (!mustBeRepeated) KeptRequests::deleteCopy(*request);

    if (!reply.isValid()) return reportInvalidReply();
    if (!isLoaded) LoadingUpadteData(percentWhenRead, textOf("key750"));
    if (errorMessage) return handleError(errorCode, errorMessage.text(), *request);

    const RequestRow* row = requestRow(request->kind);
    const bool isEmpty = isEmptyReply(text, reply["data"]);
    if (!isEmpty && !isComplete(reply.root(), row)) return reportInvalidReply();
    WaittingLayer::removeOverlay();  // after an error, the player first has to close its message box
    if (!isEmpty) readReply(this, reply.root(), text, row);
}
