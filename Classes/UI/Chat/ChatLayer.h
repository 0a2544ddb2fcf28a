#pragma once

#include <string>

#include "UI/Chat/ChatOutbox.h"
#include "UI/UIBaseLayer.h"
#include "engine/ui/TableView.h"

// The chat of all players. The player's own messages appear in the list when the server has sent them back.
//
// If the connection breaks, this screen opens it again. Messages that were lost return to the input field,
// one after the other, so that the player can send them again (`ChatOutbox`).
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
    void addInput();
    void showLength(float);

    // --- The list
    void addTable();
    void showMessages();
    void resetChatTable(Ref*);  // a message has arrived

    // --- The connection
    void checkConnection(float);
    void reconnect();
    void restoreLost();

    void leave();
    void exitCb(Ref*);

    WeakPtr<Node> layout;
    WeakPtr<TableView> table;
    WeakPtr<EditBox> input;
    ChatOutbox outbox;
    bool mayClose = false;   // the screen has slid in
    bool isPausing = false;  // the player has just sent a message
};
