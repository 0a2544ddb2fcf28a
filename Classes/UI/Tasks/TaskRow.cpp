/*
 * Copies one task's record into the named nodes of a row that the caller has already loaded.
 */
#include "UI/Tasks/TaskRow.h"

#include "Parse/GameRecords.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"

void showTask(Node* row, const TaskInfo& task) {
    setPicture(row, "Image_RWIC", task.icon);
    setText(row, "Text_FBMC", task.title);
    // `desc` serves as the format string, so a `%d` in it becomes `total`.
    setText(row, "Text_XX", format(task.desc, task.total));
    setText(row, "Text_QW", format("%d/%d", task.current, task.total));
}
