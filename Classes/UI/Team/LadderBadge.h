#pragma once

#include "Prelude.h"
#include "UI/Team/ResultRules.h"
#include "engine/scene/Node.h"

// Adds the badge of a ladder grade to the panel. The badge shows either the number of lit stars or a dark
// star for every star of the grade.
Node* addLadderBadge(Node* panel, const Standing& standing);

// Lights the first dark stars of a badge. Badges with a number have none.
void lightStars(Node* badge, int count);
Node* findDarkStar(Node* badge, int index);  // null if the badge has fewer stars
Node* addLitStar(Node* darkStar);            // covers the dark star
Vec2 centreOfStar(const Node* darkStar);     // in its own coordinates
