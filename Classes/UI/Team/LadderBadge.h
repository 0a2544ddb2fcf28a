#pragma once

#include "Prelude.h"
#include "UI/Team/Standing.h"
#include "engine/scene/Node.h"

// Adds the badge of a ladder grade to the panel. The badge shows either the number of lit stars or a dark
// star for every star of the grade.
Node* addLadderBadge(Node* panel, const Standing& standing);

// Lights this many stars of a new badge. Does nothing if the badge shows a number instead of stars.
void lightStars(Node* badge, int count);
Node* findDarkStar(Node* badge, int index);  // null if the badge has fewer stars
Node* addLitStar(Node* darkStar);            // covers the dark star
Vec2 centreOfStar(const Node* darkStar);     // in the coordinates of the star
