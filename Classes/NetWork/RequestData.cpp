// Sends every request, and decides what happens with each reply.
#include "NetWork/RequestData.h"

#include "NetWork/KeptRequests.h"
#include "NetWork/NetworkManager.h"
#include "NetWork/RequestKinds.h"
#include "NetWork/RequestText.h"
#include "NetWork/WaittingLayer.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "SystemManager.h"
#include "Tools/MultiLanguageTools.h"
#include "Tools/ParseData.h"
#include "Tools/StringTools.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"

namespace {

// The error codes after which the player stays on the screen.
constexpr int notPossibleNow = 7, invalidPayment = 8;

constexpr int percentWhenRead = 30;  // of the loading screen

// Checks whether the game has sent the request by itself, so that no screen depends on the reply: the report
// of a payment, or a saved request from before the login.
bool isAutomatic(const SentRequest* request) {
    if (!request) return false;
    const bool isPurchase = request->kind == RequestKind::Shopping;
    return request->isLeftOver ||
           (isPurchase && !JsonDocument("purchase", request->text)["orderid"].text().empty());
}

// Checks whether the scripted battles can only continue with the reply to this request.
bool isNeededByTutorial(const SentRequest* request) {
    return request && (request->kind == RequestKind::NewBieStep || isLessonStart(*request));
}

// Returns the message that tells `WaittingLayer` how the player continues after an error.
const char* messageForError(int code, const SentRequest* request) {
    const bool mayStay = code == notPossibleNow || code == invalidPayment || isAutomatic(request);
    if (!mayStay) return "cmd_connecterror";                          // on the login screen
    if (isNeededByTutorial(request)) return "cmd_connecterroragain";  // the request is sent again
    return "cmd_connecterrornotback";                                 // on the same screen
}

// Applies a reply that contains no error.
void readReply(RequestData* requests, Json reply, const std::string& text, const RequestRow* row) {
    CGameData* game = CGameData::getInstance();
    if (long now = 0; reply.get("timestamp", now)) game->setServerNow(now);
    if (game->beginNewDay()) post("cmd_newday");  // first, because the reply belongs to the new day
    if (Json changes = reply["update_userInfo"])
        requests->pare_userinfo(game->myMaster, changes, /*isUpdate=*/true);
    if (!row) return;
    if (row->kind == RequestKind::Login) requests->loginReplyText = text;
    if (row->kind == RequestKind::FightStart) game->savedReplyText = text;
    reply["data"].get("battle", game->battleNumber);
    row->read(requests, reply["data"]);
}

}  // namespace

RequestData* RequestData::m_pInstance = nullptr;

RequestData* RequestData::getInstance() {
    if (!m_pInstance) m_pInstance = new RequestData;
    return m_pInstance;
}

// Sets the text of the current request.
void RequestData::createValueData(const rapidjson::Document& document) {
    ParseData::getInstance()->requestText = toJsonText(document);
}

void RequestData::send(enum_Interface kind, const RequestText& text, const char* path) {
    const RequestRow* row = requestRow(kind);
    if (!path && !row) return log("request %d has no row in RequestKinds.cpp", static_cast<int>(kind));
    createValueData(text.document);
    // The player does not have to wait while the end of a tutorial is reported.
    const bool coversScreen = kind != RequestKind::GuideFlagEnd;
    NetworkManager::getInstance()->send(kind, ParseData::getInstance()->requestText, path ? path : row->path,
                                        coversScreen);
}

void RequestData::reportInvalidReply() {
    post("cmd_connecterror", TextObject::create("网络解析错误"));
}

// A reply is {"timestamp", "update_userInfo", "data"}, or {"error_code", "error_msg"}.
void RequestData::PareJson(const std::string& received) {
    const std::string text = StringTools::convertJsonReplaceLanguage(received);
    const JsonDocument reply("reply", text);
    const int code = reply["error_code"].number();
    const Json errorText = reply["error_msg"];
    const SentRequest* request = NetworkManager::getInstance()->answered();
    const bool mustBeRepeated = errorText && code == notPossibleNow;
    if (request && !mustBeRepeated) KeptRequests::forget(*request);  // even if the reply cannot be read
    if (!reply.isValid()) return reportInvalidReply();
    if (!isLoaded) LoadingUpadteData(percentWhenRead, textOf("key750"));
    if (errorText) {
        if (code == invalidPayment) settlePayment(/*isGranted=*/false);
        return post(messageForError(code, request), TextObject::create(errorText.text()));
    }

    const RequestRow* row = requestRow(getcurrentIF());  // `NetworkManager` has set this kind
    const Json data = reply["data"];
    const bool isEmpty = text == "{}" || (data.isText() && data.text().empty());  // nothing to read
    const bool isUsable = reply.root().hasMember("data") && (!row || hasNeededData(*row, data));
    if (!isEmpty && !isUsable) return reportInvalidReply();
    NetworkManager::getInstance()->liftOverlay();
    if (!isEmpty) readReply(this, reply.root(), text, row);
}
