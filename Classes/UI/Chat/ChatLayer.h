#pragma once

#include <string>
#include <vector>

#include "UI/UIBaseLayer.h"
#include "engine/ui/TableView.h"

// The chat of all players. The player's own messages appear in the list when the server has sent them back.
//
// A message that the player has sent is `unconfirmed` until it appears in the list. If the connection breaks
// before that, this screen opens it again, and the message is `lost`: it returns to the input field, unless
// it appears in the list after all.
class ChatLayer : public UIBaseLayer, public TableViewDataSource {
public:
    static ChatLayer* create();
    bool init() override;
    void onExit() override;

    void snedBntCallback(Ref*);
    void backBntCallback(Ref*);
    std::string createCellTalkStr(std::string_view line) const;  // adds line breaks

    int numberOfCellsInTableView(TableView*) override;
    Size tableCellSizeForIndex(TableView*, int index) override;
    TableViewCell* tableCellAtIndex(TableView* table, int index) override;

private:
    struct SentMessage {
        std::string words;
        int time;
    };

    void addInput();
    void showLength(float);

    // --- The list
    void addTable();
    void resetChatTable(Ref*);  // a message has arrived

    // --- ChatDelivery.cpp
    static bool isOwn(const ChatContent& message);
    void checkDelivery();
    void checkConnection(float);
    void reconnect();
    static bool isReceived(const SentMessage& sent);
    void restoreLost();

    void leave();
    void exitCb(Ref*);

    WeakPtr<Node> layout;
    WeakPtr<TableView> table;
    WeakPtr<EditBox> input;
    std::vector<SentMessage> unconfirmed;  // sent, but not in the list yet
    std::vector<SentMessage> lost;         // messages that were still unconfirmed when the connection broke
    bool mayClose = false;                 // the screen has slid in
    bool isPausing = false;                // the player has just sent a message
};
