#pragma once

#include "Forward.h"
#include "Prelude.h"

// Fills in what all rows with a task show: its picture, title, description and progress.
void showTask(Node* row, const TaskInfo& task);
