#pragma once

#include <string>
#include <vector>

#include "UI/UIBaseLayer.h"
#include "engine/ui/TableView.h"

// What the players say to each other, and a line for the player's own words. These appear once the server has
// sent them to everybody.
class ChatLayer : public UIBaseLayer, public TableViewDataSource {
public:
    static ChatLayer* create();
    bool init() override;
    void onExit() override;

    void snedBntCallback(Ref*);
    void backBntCallback(Ref*);
    std::string createCellTalkStr(std::string_view line) const;  // broken into lines

    int numberOfCellsInTableView(TableView*) override;
    Size tableCellSizeForIndex(TableView*, int index) override;
    TableViewCell* tableCellAtIndex(TableView* table, int index) override;

private:
    void addInput();
    void showLength(float);
    void addTable();
    void closeByTouchBeside();
    void resetChatTable(Ref*);
    void callAgain();
    void giveBack();
    void leave();
    void exitCb(Ref*);
    Node* createBubble(const std::string& words, bool isOwn) const;

    WeakPtr<Node> layout;
    WeakPtr<TableView> table;
    WeakPtr<EditBox> input;
    struct Spoken {
        std::string words;
        int time;
    };
    static bool isHeard(const Spoken& line);
    std::vector<Spoken> unheard;  // what has not come back yet
    std::vector<Spoken> lost;     // what was on its way when the connection broke
    float wideCharacter = 1.6f;   // in widths of a digit
    bool mayClose = false, beganBeside = false;
    bool isResting = false;  // he has just spoken
};
