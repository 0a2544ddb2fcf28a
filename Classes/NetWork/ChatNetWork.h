#pragma once

#include <string>

#include "Forward.h"
#include "Parse/GameRecords.h"
#include "Prelude.h"
#include "engine/net/WebSocket.h"
#include "engine/scene/Node.h"

// The line to the chat server: sends what the player writes and fills the game state's chat list.
class ChatNetWork : public SocketDelegate, public Node {
public:
    static ChatNetWork* getInstance();

    bool connect();
    void close(bool flag);
    void initNode(Node* screen);
    void send_chatString(const std::string& words);

    void onOpen(WebSocket*) override;
    void onMessage(WebSocket*, const char* bytes, size_t length, bool isText) override;
    void onClose(WebSocket*) override;
    void onError(WebSocket*, int code) override;
};
