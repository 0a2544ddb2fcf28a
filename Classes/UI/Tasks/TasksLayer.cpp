// The screen with the lists of main and daily tasks. The player claims the rewards of main tasks, and can
// exchange daily tasks that they do not like.

#include "UI/Tasks/TasksLayer.h"

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "UI/Lamp.h"
#include "UI/NoviceGuide/FunctionGuide.h"
#include "UI/ScreenTools.h"
#include "UI/Tasks/TaskRow.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/ui/Layouts.h"
#include "engine/ui/Text.h"

namespace {

constexpr Size rowSize{1110, 170};
constexpr Rect mainArea{150, 10, 1130, 640}, dailyArea{150, 140, 1130, 510};
constexpr int lampZ = 1000;
constexpr int shownAwards = 3;

// The buttons next to a task.
constexpr const char *goButton = "btn_QW", *claimButton = "btn_LQ";
// The hints below the list.
constexpr const char *howDailyTasksPay = "Text_MRRWTS0", *howToExchangeTasks = "Text_MRRWTS1",
                     *dailyTasksDone = "Text_MRRWTS2", *allTasksDone = "Text_MRRWTS3";

void showAward(Node* row, const TaskInfo& task) {
    for (int i = 0; i < shownAwards; ++i) {
        const bool exists = i < std::ssize(task.award);
        for (const char* part : {"Image_JL%d", "Text_JL%d"}) setShown(row, format(part, i), exists);
        if (exists) showItem(row, task.award[static_cast<size_t>(i)], i);
    }
}

Node* createRow(const char* layoutFile, const TaskInfo& task) {
    Node* row = Layouts::load(layoutFile);
    showTask(row, task);
    showAward(row, task);
    setText(row, "Text_JL", textOf("key629"));  // "Reward:"
    return row;
}

}  // namespace

TasksLayer* TasksLayer::create() {
    return make<TasksLayer>();
}

bool TasksLayer::init() {
    if (!Layer::init()) return false;
    mainTasks = CGameData::getInstance()->taskList;
    dailyTasks = CGameData::getInstance()->dailyTaskList;
    Node* ground = addBackground("renwu.csb");
    panel = find(ground, "Panel_tujian");
    addHints();
    table = addList(this, this, mainArea, ScrollDirection::Vertical);
    addTopBar();
    addTabs(markedPosition(ground, "ProjectNode_2"));
    TouchListener* touches = swallowTouches(this);
    Lamp::hang(this, find(this, "Image_DL"), touches, lampZ);  // flares up when it is touched
    showTab();

    auto* center = NotificationCenter::getInstance();
    center->addObserver(this, &TasksLayer::getRewardCallback, "cmd_taskgetrewardback");
    center->addObserver(this, &TasksLayer::RefushCallback, "cmd_taskrefushback");
    center->addObserver(this, &TasksLayer::newDay, "cmd_newday");
    center->addObserver(this, &TasksLayer::showNewTasks, "cmd_newtasks");
    schedule(&TasksLayer::showStamina, 1);
    return true;
}

void TasksLayer::AcceptGuider(FunctionGuide* guider) {
    if (guider && isGuideUnfinished("task")) guider->Init(this);
}

void TasksLayer::endGuide() {
    if (isGuideUnfinished("task")) SceneManager::getInctanse()->endThisNewBieGuide();
}

void TasksLayer::addHints() {
    setText(panel, howDailyTasksPay, textOf("key625"));  // "Just play. Finished tasks pay out by themselves."
    setText(panel, howToExchangeTasks, textOf("key626"));  // "You can exchange a task for another one."
    setText(panel, dailyTasksDone, textOf("key627"));  // "All done for today. New tasks await you tomorrow!"
    setText(panel, allTasksDone, textOf("key628"));    // "You have completed every task. Well fought!"
}

void TasksLayer::addTopBar() {
    topBar = addLayout(this, "RenWu_Up.csb");
    dropTopBar(topBar);
    bindClick(topBar, "bnt_FH", [this](Ref*) { exitLayer({this, &TasksLayer::exitCb}); });
    setMoneyText(find<Text>(topBar.get(), "Text_M"));
    setDiamondText(find<Text>(topBar.get(), "Text_H"));
    bindBuyButton(topBar, "btn_QIAN", BuyGold);
    bindBuyButton(topBar, "btn_ZUAN", BuyDiamonds);
    bindBuyButton(topBar, "btn_TI", BuyStamina);
    showStamina();
}

// Runs when the player has bought stamina.
void TasksLayer::UpdeStaminaText(Ref*) {
    showStamina();
}

// Also runs every second, because stamina grows while the screen is open.
void TasksLayer::showStamina(float) {
    auto* game = CGameData::getInstance();
    game->takeRegainedStamina();
    const Master* player = game->myMaster;
    setText(topBar, "Text_TI", format("%d/%d", player->stamina, player->maxStamina));
}

void TasksLayer::addTabs(Vec2 place) {
    Node* column = addLayout(this, "RenWu_Down.csb");
    leftShow(column, place - Vec2(150, 0), place);
    setText(column, "Text_ZXRW", textOf("key623"));  // "Main"
    setText(column, "Text_MRRW", textOf("key624"));  // "Daily"
    tabs.add(find(column, "Image_YYY"), find(column, "Text_ZXRW"));
    tabs.add(find(column, "Image_MRRW"), find(column, "Text_MRRW"));
    tabs.start(Main);
    bindClick(column, "btn_ZXRW", {this, &TasksLayer::chooseNowLayer}, Main);
    bindClick(column, "btn_MRRW", {this, &TasksLayer::chooseNowLayer}, Daily);
}

void TasksLayer::chooseNowLayer(Ref* tabButton) {
    const int tab = static_cast<Node*>(tabButton)->getTag();
    if (tab == tabs.chosen()) return;
    endGuide();
    tabs.choose(tab);
    showTab();
    m_isCellShown = true;  // from now on, rows do not slide in
}

void TasksLayer::showTab() {
    const Rect area = tabs.chosen() == Daily ? dailyArea : mainArea;
    table->setViewSize(area.size);
    table->setPosition(area.origin);
    redraw();
    table->scrollToTop();
}

void TasksLayer::redraw() {
    table->reloadData();
    showHints();
}

void TasksLayer::showHints() {
    const bool isDaily = tabs.chosen() == Daily, isEmpty = shownTasks().empty();
    setShown(panel, howDailyTasksPay, isDaily);
    setShown(panel, howToExchangeTasks, isDaily);
    setShown(panel, dailyTasksDone, isDaily && isEmpty);
    setShown(panel, allTasksDone, !isDaily && isEmpty);
}

// Leaves the screen, which also ends its guide.
void TasksLayer::exitCb(Ref*) {
    endGuide();
    SceneManager::getInctanse()->RunScece(Stage::Hub);
}

// --- The rows

int TasksLayer::numberOfCellsInTableView(TableView*) {
    return static_cast<int>(shownTasks().size());
}

Size TasksLayer::cellSizeForTable(TableView*) {
    return rowSize;
}

TableViewCell* TasksLayer::tableCellAtIndex(TableView* list, int index) {
    TableViewCell* cell = emptyCell(list);
    const TaskInfo& task = *shownTasks()[static_cast<size_t>(index)];
    Node* row = tabs.chosen() == Daily ? createDailyRow(task, index) : createMainRow(task, index);
    row->setPosition(10, 0);
    cell->addChild(row);
    slideInRow(list, cell, rowSize.height);
    return cell;
}

Node* TasksLayer::createMainRow(const TaskInfo& task, int index) {
    Node* row = createRow("renwuneirong.csb", task);
    setText(row, "Text_LQ", textOf("key631"));  // "Claim"
    showState(row, task);
    bindClick(row, goButton, [this, index](Ref*) { gotoWhere(index); });
    bindClick(row, claimButton, [this, index](Ref*) { getReward(index); });
    return row;
}

// Shows the button "Claim" for a completed task. For any other task, shows its progress or another text, and
// the button that opens the feature.
void TasksLayer::showState(Node* row, const TaskInfo& task) {
    // The values of `TaskInfo::showType`. For any other value, the text is "Go".
    enum ShowType { Progress = 0, NotDoneYet = 1, ProgressWithoutButton = 2 };
    const bool showsProgress = task.showType == Progress || task.showType == ProgressWithoutButton;
    if (!showsProgress) {  // replaces the progress, which `showTask` has shown
        const bool isNotDoneYet = task.showType == NotDoneYet;
        setText(row, "Text_QW", textOf(isNotDoneYet ? "key634" : "key630"));  // "Not done yet" or "Go"
    }
    setShown(row, "Text_QW", !task.completed);
    setShown(row, goButton, !task.completed && task.showType != ProgressWithoutButton);
    setShown(row, claimButton, task.completed);
    setShown(row, "Image_ZTBG0", !task.completed);
    setShown(row, "Image_ZTBG1", task.completed);
}

Node* TasksLayer::createDailyRow(const TaskInfo& task, int index) {
    Node* row = createRow("renwuneirong1.csb", task);
    setText(row, "Text_SXRW", textOf("key632"));  // "Exchange"
    const bool isDone = task.current >= task.total;
    setText(row, "Text_YSXRW",
            isDone ? translated("Geted")  // "Claimed"
                   : textOf("key633"));   // "Stays for today"
    hide(row, claimButton);
    setShown(row, "btn_SXRW", task.canRefresh);
    setShown(row, "Text_YSXRW", !task.canRefresh);
    bindClick(row, "btn_SXRW", [index](Ref*) { RequestData::getInstance()->send_taskRefush(index); });
    return row;
}

// --- Claims and exchanges

void TasksLayer::getReward(int index) {
    const TaskInfo& task = *mainTasks[static_cast<size_t>(index)];
    claimed = task.award;  // shown by `getRewardCallback`; no other request can start before the reply
    RequestData::getInstance()->send_getTaskReward(task.taskId);
}

// Runs when the server has granted the reward. Its reply contains the next tasks.
void TasksLayer::getRewardCallback(Ref*) {
    CreateTIPLayer(claimed, nullptr);
    if (isCurrentGuide("task")) continueGuide("task");
    mainTasks = CGameData::getInstance()->taskList;
    showStamina();
    if (tabs.chosen() == Main) redraw();
}

// Runs when the server has replaced a daily task.
void TasksLayer::RefushCallback(Ref*) {
    dailyTasks = CGameData::getInstance()->dailyTaskList;
    showStamina();
    if (tabs.chosen() == Daily) redraw();
}

// Requests the new tasks at midnight. The reply posts "cmd_newtasks", which calls `showNewTasks`.
void TasksLayer::newDay(Ref*) {
    constexpr bool opensScreen = false;
    RequestData::getInstance()->send_taskInfo(opensScreen);
}

void TasksLayer::showNewTasks(Ref*) {
    mainTasks = CGameData::getInstance()->taskList;
    dailyTasks = CGameData::getInstance()->dailyTaskList;
    redraw();
}
