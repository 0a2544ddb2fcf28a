// The connection to the chat server, and the messages that it sends and receives.
#include "NetWork/ChatNetWork.h"

#include "NetWork/RequestText.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Parse/Master.h"
#include "Tools/ParseData.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"
#include "engine/base/Utf8.h"

namespace {

// Pings detect a lost connection, for example when the phone is in a tunnel.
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
//
// The chat screen calls `connect` when it opens. While it is open, it regularly checks `isSocketClosed` and
// calls `connect` again if necessary. The game itself only reads `isSocketClosed`; `socketState` and
// `closeFlag` are for apps that use the game as a library.

bool ChatNetWork::connect() {
    terminalProcess();
    return reconnect();
}

// Replaces the old connection. With two of them, every message would arrive twice.
bool ChatNetWork::reconnect() {
    chatSocket = std::make_unique<WebSocket>();
    return chatSocket->open(this, CGameData::getInstance()->chatUrl, pingSeconds);
}

// Closes the connection when the chat screen closes. `flag` is stored, but has no effect.
void ChatNetWork::close(bool flag) {
    log("WebSocketDelegate::close m_socket=%p", static_cast<void*>(chatSocket.get()));
    if (!chatSocket) return;
    closeFlag = flag;
    chatSocket->close();
    dropSocket(ClosedByPlayer);
}

// Deletes the connection without calling `onClose`.
void ChatNetWork::terminalProcess() {
    dropSocket(IdleOrConnected);
}

void ChatNetWork::dropSocket(SocketState next) {
    if (chatSocket) isSocketClosed = true;
    chatSocket.reset();
    socketState = next;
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

// Check `isSocketClosed` first. Without a connection, the message is lost.
void ChatNetWork::send_chatString(const std::string& words) {
    if (!chatSocket) return;
    CGameData* game = CGameData::getInstance();
    const Master* player = game->myMaster;
    RequestText message, frame;
    message.add("uid", player->uid)
        .add("lv", player->lv)
        .add("name", player->name)
        .add("picture", player->picture)
        .add("words", withoutInvalidCharacters(words))
        .add("time", static_cast<int>(game->getTimeStampStr()));
    frame.add("data", message);
    chatSocket->send(ParseData::getInstance()->changeJsonSTR(frame.document));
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

// Replaces the history. Each element of `lines` is a string that contains a message as JSON text.
void ChatNetWork::pare_chatStringArray(Json lines) {
    CGameData::getInstance()->chatList.clear();
    for (Json line : lines.items()) {
        const JsonDocument message("chat line", line.text());
        keepLine(message["data"]);
    }
    post("cmd_resetChat");
}

// Adds a new message to the history.
void ChatNetWork::pare_chatString(Json message) {
    if (keepLine(message)) post("cmd_resetChat");
}

// Returns false if the message is empty.
bool ChatNetWork::keepLine(Json message) {
    ChatContent line;
    message.get("uid", line.uid);
    message.get("lv", line.lv);
    message.get("name", line.name);
    message.get("picture", line.picture);
    message.get("words", line.words);
    message.get("time", line.time);
    if (line.words.empty()) return false;
    CGameData::getInstance()->chatList.push_back(line);
    return true;
}

// --- Functions for apps that use the game as a library

// Closes the connection to the chat server, despite its name.
void ChatNetWork::cancelPVP() {
    if (socketState == IdleOrConnected) close(true);
}

// Moves this node to another screen. `delayLogic` does nothing.
void ChatNetWork::initNode(Node* screen) {
    removeFromParent(false);
    screen->addChild(this);
    schedule(&ChatNetWork::delayLogic);
}
