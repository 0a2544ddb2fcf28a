#pragma once

#include "Prelude.h"
#include "UI/Team/ResultRules.h"
#include "engine/scene/Node.h"

// Adds the badge of a ladder grade to the panel. It shows either the number of lit stars or a dark star for
// every star of the grade; the caller lights the stars.
Node* addLadderBadge(Node* panel, const Standing& standing);
