#pragma once

#include "Parse/GameRecords.h"
#include "UI/TabMarks.h"
#include "UI/UIBaseLayer.h"
#include "engine/ui/TableView.h"

// The player's tasks: the main ones, which are claimed here and lead to the place where they are done, and
// those of the day, which can be exchanged.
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

    void addTopBar();
    void showStamina(float);
    void addTabs(Vec2 place);
    void showTab();
    void showHints();
    const RefVector<TaskInfo>& shownTasks() const { return tabs.chosen() == Daily ? dailyTasks : mainTasks; }
    Node* createMainRow(const TaskInfo& task, int index);
    Node* createDailyRow(const TaskInfo& task, int index);
    void getReward(int index);
    void getRewardCallback(Ref*);
    void RefushCallback(Ref*);
    void newDay(Ref*);
    void showNewTasks(Ref*);
    void goToCity(const std::string& taskId);

    // Its own lists: a reply to something else may empty those of the game.
    RefVector<TaskInfo> mainTasks, dailyTasks;
    std::vector<itemMap> claimed;  // what the claim under way will bring
    TabMarks tabs;
    WeakPtr<Node> panel, topBar;
    WeakPtr<TableView> table;
};
