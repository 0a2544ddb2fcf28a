// Shows which tasks have made progress, for example after a battle, and then disappears.

#include "UI/Tasks/TaskRemindLayer.h"

#include "Parse/CGameData.h"
#include "UI/ScreenTools.h"
#include "UI/Tasks/TaskRow.h"
#include "engine/scene/Touch.h"

namespace {

constexpr Size rowSize{1110, 145};
constexpr Vec2 tablePlace{150, 10};
constexpr float tableWidth = 900, margin = 20;

}  // namespace

TaskRemindLayer* TaskRemindLayer::create() {
    return make<TaskRemindLayer>();
}

bool TaskRemindLayer::init() {
    if (!Layer::init()) return false;
    swallowTouches(this)->setTemporary(true);  // takes the first tap; a quick second one reaches the screen
    tasks = CGameData::getInstance()->remindTaskList;
    const Size tableSize{tableWidth, static_cast<float>(tasks.size()) * rowSize.height + margin};
    TableView* table = addList(this, this, {tablePlace, tableSize}, ScrollDirection::Vertical);
    table->setTouchEnabled(false);  // all rows are in view
    callAfter(secondsShown, [this] {
        CGameData::getInstance()->remindTaskList.clear();
        removeFromParent();
    });
    return true;
}

int TaskRemindLayer::numberOfCellsInTableView(TableView*) {
    return static_cast<int>(tasks.size());
}

Size TaskRemindLayer::cellSizeForTable(TableView*) {
    return rowSize;
}

TableViewCell* TaskRemindLayer::tableCellAtIndex(TableView* table, int index) {
    TableViewCell* cell = emptyCell(table);
    showTask(addLayout(cell, "renwuneirong2.csb"), *tasks[static_cast<size_t>(index)]);
    return cell;
}
