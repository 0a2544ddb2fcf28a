#pragma once

#include <rapidjson/fwd.h>

#include <memory>
#include <string>

#include "Forward.h"
#include "Parse/GameRecords.h"
#include "Prelude.h"
#include "engine/net/WebSocket.h"
#include "engine/scene/Node.h"

// The line to the chat server: sends what the player writes and fills the game state's chat list.
//
// The server sends the older lines as one list, which replaces what is there, and every new one by itself,
// also to the one who wrote it. Each change is told with "cmd_resetChat". A lost line is opened again by the
// next visit to the chat, not by itself.
class ChatNetWork : public SocketDelegate, public Node {
public:
    static ChatNetWork* getInstance();

    bool connect();
    bool reconnect();
    void close(bool flag);
    void terminalProcess();
    void cancelPVP();
    void initNode(Node* screen);
    void delayLogic(float) {}
    void send_chatString(const std::string& words);

    void pare_chatStringArray(Json lines);
    void pare_chatString(Json message);

    void onOpen(WebSocket*) override;
    void onMessage(WebSocket*, const char* bytes, size_t length, bool isText) override;
    void onClose(WebSocket*) override;
    void onError(WebSocket*, int code) override;

    int socketState = 0;  // 4 once it was closed here
    bool isSocketClosed = true;
    bool closeFlag = false;

private:
    ChatNetWork() = default;
    ~ChatNetWork() override = default;

    void resetDesData();
    bool keepLine(Json message);

    std::unique_ptr<WebSocket> chatSocket;
    ChatContent chatContent;  // the line that is being read
};
