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
// When the connection opens, the server sends the latest messages as a list, which replaces `chatList`. Then
// it sends every new message to all players, including the author. Each change of the list posts
// "cmd_resetChat".
//
// This class does not reconnect by itself. The chat screen does that while it is open.
class ChatNetWork : public SocketDelegate, public Node {
public:
    static ChatNetWork* getInstance();

    bool connect();    // deletes the old connection, resets the state and calls `reconnect`
    bool reconnect();  // keeps the state until the new connection is open
    void close(bool flag);
    void terminalProcess();
    void send_chatString(const std::string& words);

    void pare_chatStringArray(Json lines);
    void pare_chatString(Json message);

    void onOpen(WebSocket*) override;
    void onMessage(WebSocket*, const char* bytes, size_t length, bool isText) override;
    void onClose(WebSocket*) override;
    void onError(WebSocket*, int code) override;

    bool isSocketClosed = true;  // also true while the connection is being opened

    // --- For apps that use the game as a library
    void cancelPVP();
    void initNode(Node* screen);
    void delayLogic(float) {}

    enum SocketState { IdleOrConnected = 0, ClosedByPlayer = 4 };  // `ClosedByPlayer`: after `close`
    int socketState = IdleOrConnected;
    bool closeFlag = false;  // the last argument of `close`

private:
    ChatNetWork() = default;
    ~ChatNetWork() override = default;

    void dropSocket(SocketState next);
    static bool keepLine(Json message);

    std::unique_ptr<WebSocket> chatSocket;
};
