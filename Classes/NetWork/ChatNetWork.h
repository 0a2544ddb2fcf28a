#pragma once

#include <rapidjson/fwd.h>

#include <memory>
#include <string>

#include "Forward.h"
#include "Parse/GameRecords.h"
#include "Prelude.h"
#include "engine/net/WebSocket.h"
#include "engine/scene/Node.h"

// The connection to the chat server. It sends the player's messages and writes all received messages to
// `CGameData::chatList`.
//
// After connecting, the server sends the latest messages as one list, which replaces the current one. Later
// it sends every new message, even to its author. Each change of the list posts "cmd_resetChat".
//
// This class does not reconnect by itself. The chat screen does that while it is open.
class ChatNetWork : public SocketDelegate, public Node {
public:
    static ChatNetWork* getInstance();

    bool connect();
    bool reconnect();
    void close(bool flag);
    void terminalProcess();
    void send_chatString(const std::string& words);

    void pare_chatStringArray(Json lines);
    void pare_chatString(Json message);

    void onOpen(WebSocket*) override;
    void onMessage(WebSocket*, const char* bytes, size_t length, bool isText) override;
    void onClose(WebSocket*) override;
    void onError(WebSocket*, int code) override;

    bool isSocketClosed = true;  // false from `onOpen` until the connection ends

    // --- For apps that use the game as a library
    void cancelPVP();
    void initNode(Node* screen);
    void delayLogic(float) {}

    enum SocketState { NotClosed = 0, ClosedHere = 4 };  // `ClosedHere`: `close` has ended the connection
    int socketState = NotClosed;
    bool closeFlag = false;  // the last argument of `close`

private:
    ChatNetWork() = default;
    ~ChatNetWork() override = default;

    static bool keepLine(Json message);

    std::unique_ptr<WebSocket> chatSocket;
};
