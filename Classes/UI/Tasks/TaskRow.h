#pragma once

#include "Forward.h"
#include "Prelude.h"

// Fills in the parts that all rows with a task have: picture, title, description and progress.
void showTask(Node* row, const TaskInfo& task);
