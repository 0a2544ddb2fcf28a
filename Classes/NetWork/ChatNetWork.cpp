#include "NetWork/ChatNetWork.h"

#include <rapidjson/document.h>

#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Parse/Master.h"
#include "Tools/ParseData.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"
#include "engine/base/Utf8.h"

namespace {

// Without pings, a phone that has lost its connection in a tunnel would never notice.
constexpr uint16_t pingSeconds = 10;

// The server closes the connection if a message contains invalid UTF-8.
std::string withoutInvalidCharacters(std::string_view words) {
    std::string text;
    while (!words.empty()) {
        const std::string_view character = takeCharacter(words);
        if (readUtf8(character).find(U'\uFFFD') == std::u32string::npos) text += character;
    }
    return text;
}

}  // namespace

ChatNetWork* ChatNetWork::getInstance() {
    static auto* chat = new ChatNetWork;
    return chat;
}

// --- The connection

bool ChatNetWork::connect() {
    terminalProcess();  // with two connections, every message would arrive twice
    return reconnect();
}

bool ChatNetWork::reconnect() {
    chatSocket = std::make_unique<WebSocket>();
    return chatSocket->open(this, CGameData::getInstance()->chatUrl, pingSeconds);
}

void ChatNetWork::close(bool flag) {
    log("WebSocketDelegate::close m_socket=%p", static_cast<void*>(chatSocket.get()));
    if (!chatSocket) return;
    closeFlag = flag;
    chatSocket->close();
    terminalProcess();
    socketState = ClosedHere;
}

void ChatNetWork::terminalProcess() {
    if (chatSocket) isSocketClosed = true;
    chatSocket.reset();
    socketState = NotClosed;
}

void ChatNetWork::cancelPVP() {
    if (socketState == NotClosed) close(true);
}

void ChatNetWork::initNode(Node* screen) {
    removeFromParent(false);
    screen->addChild(this);
    schedule(&ChatNetWork::delayLogic);
}

void ChatNetWork::onOpen(WebSocket* socket) {
    if (socket != chatSocket.get()) return;
    log("websocket send");
    isSocketClosed = false;
}

void ChatNetWork::onClose(WebSocket* socket) {
    if (socket != chatSocket.get()) return;
    log("websocket closed");
    isSocketClosed = true;
}

void ChatNetWork::onError(WebSocket* socket, int code) {
    if (socket == chatSocket.get()) log("websocket error %d", code);
}

// --- Messages

void ChatNetWork::send_chatString(const std::string& words) {
    if (!chatSocket) return;
    CGameData* game = CGameData::getInstance();
    const Master* player = game->myMaster;
    rapidjson::Document frame(rapidjson::kObjectType);
    auto& allocator = frame.GetAllocator();
    auto text = [&](const std::string& value) { return rapidjson::Value(value.c_str(), allocator); };
    rapidjson::Value message(rapidjson::kObjectType);
    message.AddMember("uid", text(player->uid), allocator);
    message.AddMember("lv", player->lv, allocator);
    message.AddMember("name", text(player->name), allocator);
    message.AddMember("picture", player->picture, allocator);
    message.AddMember("words", text(withoutInvalidCharacters(words)), allocator);
    message.AddMember("time", static_cast<int>(game->getTimeStampStr()), allocator);
    frame.AddMember("data", message, allocator);
    chatSocket->send(ParseData::getInstance()->changeJsonSTR(frame));
}

void ChatNetWork::onMessage(WebSocket* socket, const char* bytes, size_t length, bool) {
    if (socket != chatSocket.get()) return;
    const std::string text(bytes, length);
    const JsonDocument frame("chat", text);
    if (!frame.isValid()) return;
    log("getdata__________%s", ParseData::forLog(text).c_str());
    if (frame.root().isArray()) {
        pare_chatStringArray(frame.root());
    } else {
        pare_chatString(frame["data"]);
    }
}

void ChatNetWork::pare_chatStringArray(Json lines) {
    CGameData::getInstance()->chatList.clear();
    for (Json line : lines.items()) {
        const JsonDocument message("chat line", line.text());
        keepLine(message["data"]);
    }
    post("cmd_resetChat");
}

void ChatNetWork::pare_chatString(Json message) {
    if (keepLine(message)) post("cmd_resetChat");
}

void ChatNetWork::resetDesData() {
    chatContent = {};
}

bool ChatNetWork::keepLine(Json message) {
    resetDesData();
    message.get("uid", chatContent.uid);
    message.get("lv", chatContent.lv);
    message.get("name", chatContent.name);
    message.get("picture", chatContent.picture);
    message.get("words", chatContent.words);
    message.get("time", chatContent.time);
    if (chatContent.words.empty()) return false;
    CGameData::getInstance()->chatList.push_back(chatContent);
    return true;
}
