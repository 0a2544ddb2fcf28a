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

}  // namespace

RequestData* RequestData::m_pInstance = nullptr;

RequestData* RequestData::getInstance() {
    if (!m_pInstance) m_pInstance = new RequestData;
    return m_pInstance;
}

void RequestData::createValueData(const rapidjson::Document& document) {
    ParseData::getInstance()->requestText = written(document);
}

void RequestData::send(enum_Interface kind, const RequestText& text, const char* path) {
    const RequestRow* row = requestRow(kind);
    if (!path && !row) return log("request %d has no row in RequestKinds.cpp", static_cast<int>(kind));
    createValueData(text.document);
    setcurrentIF(kind);
    // The player does not have to wait while the end of a tutorial is reported.
    bool coversScreen = kind != RequestKind::GuideFlagEnd;
    NetworkManager::getInstance()->createRequesData(ParseData::getInstance()->requestText, coversScreen);
    NetworkManager::getInstance()->RequestUrlAddress(path ? path : row->path, false);
}

void RequestData::reportInvalidReply() {
    post("cmd_connecterror", TextObject::create("网络解析错误"));
}

// A reply is {"timestamp", "update_userInfo", "data"}, or {"error_code", "error_msg"}.
void RequestData::PareJson(const std::string& received) {
    const std::string text = StringTools::convertJsonReplaceLanguage(received);
    const JsonDocument reply("reply", text);
    const int code = reply["error_code"].number();
    const SentRequest* request = NetworkManager::getInstance()->answered();
    if (request) KeptRequests::takeAnswer(*request, reply.root().has("error_msg") && code == notPossibleNow);
    if (!reply.isValid()) return reportInvalidReply();
    if (!isLoaded) LoadingUpadteData(30, textOf("key750"));

    if (Json words = reply["error_msg"]) {
        if (code == invalidPayment) settlePayment(false);
        const bool stays = code == notPossibleNow || code == invalidPayment || isAutomatic(request);
        const char* message = !stays                        ? "cmd_connecterror"
                              : isNeededByTutorial(request) ? "cmd_connecterroragain"
                                                            : "cmd_connecterrornotback";
        return post(message, TextObject::create(words.text()));
    }

    const RequestRow* row = requestRow(getcurrentIF());
    bool isEmpty = text == "{}" || (reply["data"].isText() && reply["data"].text().empty());
    if (!isEmpty) {
        bool hasData = reply.root().isObject() && reply.root().raw().HasMember("data");
        if (!hasData || (row && !hasNeededData(*row, reply["data"]))) return reportInvalidReply();
    }
    NetworkManager::getInstance()->liftOverlay();
    if (isEmpty) return;

    CGameData* game = CGameData::getInstance();
    long now = 0;
    if (Json time = reply["timestamp"]; time.raw().IsInt64() && time.to(now)) game->setServerNow(now);
    if (game->beginNewDay()) post("cmd_newday");  // first, because the reply belongs to the new day
    if (Json changes = reply["update_userInfo"]) pare_userinfo(game->myMaster, changes, true);
    if (!row) return;
    if (row->kind == RequestKind::Login) loginReplyText = text;
    if (row->kind == RequestKind::FightStart) game->savedReplyText = text;
    reply["data"].get("battle", game->battleNumber);
    row->read(this, reply["data"]);
}
