#pragma once

#include "Forward.h"
#include "Prelude.h"

// What every row about a task shows: picture, title, what is to be done, and how far the player is.
void showTask(Node* row, const TaskInfo& task);
