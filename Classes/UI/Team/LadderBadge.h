#pragma once

#include "Prelude.h"
#include "UI/Team/ResultRules.h"
#include "engine/scene/Node.h"

// The badge of a place on the ladder, at the panel's place for it: with a dark star for each one that the
// grade has, or with their number. Whoever adds it lights them.
Node* addLadderBadge(Node* panel, const Standing& standing);
