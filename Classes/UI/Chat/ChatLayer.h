#pragma once

#include <string>
#include <vector>

#include "UI/UIBaseLayer.h"
#include "engine/ui/TableView.h"

// The chat of all players. The player's own messages appear in the list when the server has sent them back.
//
// If the connection breaks, this screen opens it again. Messages that have got lost return to the input
// field.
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
    void addTable();
    void closeByTouchBeside();
    void resetChatTable(Ref*);
    void reconnect();
    void restoreLost();
    void leave();
    void exitCb(Ref*);
    Node* createBubble(const std::string& words, bool isOwn) const;

    WeakPtr<Node> layout;
    WeakPtr<TableView> table;
    WeakPtr<EditBox> input;
    struct SentMessage {
        std::string words;
        int time;
    };
    static bool isReceived(const SentMessage& sent);  // true if it is in the list
    std::vector<SentMessage> unconfirmed;             // not in the list yet
    std::vector<SentMessage> lost;                    // those that were unconfirmed when the connection broke
    float wideCharacter = 1.6f;                       // the width of a Chinese character, in digits
    bool mayClose = false, beganBeside = false;
    bool isPausing = false;  // after sending a message
};
