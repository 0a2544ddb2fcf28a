#pragma once

#include "Parse/GameRecords.h"
#include "UI/TabMarks.h"
#include "UI/UIBaseLayer.h"
#include "engine/ui/TableView.h"

// The screen with the main tasks and the daily tasks. The player can claim the rewards of main tasks and open
// the screens on which they can be done. They can exchange daily tasks for others.
class TasksLayer : public UIBaseLayer, public TableViewDataSource {
public:
    static TasksLayer* create();
    bool init() override;
    void AcceptGuider(FunctionGuide* guider) override;
    void UpdeStaminaText(Ref*) override;

    void chooseNowLayer(Ref* tabButton);
    void exitCb(Ref*);
    void gotoWhere(int index);  // TaskJumps.cpp

    int numberOfCellsInTableView(TableView*) override;
    Size cellSizeForTable(TableView*) override;
    TableViewCell* tableCellAtIndex(TableView* table, int index) override;

private:
    enum Tab { Main, Daily };

    void addHints();
    void addTopBar();
    void showStamina(float = 0);
    void addTabs(Vec2 place);
    void showTab();
    void redraw();
    void showHints();
    const RefVector<TaskInfo>& shownTasks() const { return tabs.chosen() == Daily ? dailyTasks : mainTasks; }
    Node* createMainRow(const TaskInfo& task, int index);
    void showState(Node* row, const TaskInfo& task);
    Node* createDailyRow(const TaskInfo& task, int index);
    void getReward(int index);
    void getRewardCallback(Ref*);
    void RefushCallback(Ref*);
    void newDay(Ref*);
    void showNewTasks(Ref*);
    void goToCity(const std::string& taskId);
    static void endGuide();  // does nothing if the player has already finished it

    // Copies of the game's lists, which the replies to other requests may clear.
    RefVector<TaskInfo> mainTasks, dailyTasks;
    std::vector<itemMap> claimed;  // the reward that has been requested last
    TabMarks tabs;
    WeakPtr<Node> panel, topBar;
    WeakPtr<TableView> table;
};
