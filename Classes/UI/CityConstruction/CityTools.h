#pragma once

#include <string>
#include <vector>

#include "Forward.h"
#include "Prelude.h"

// What the screens of one city share.

// The city that the player has chosen. Should there be none, that is reported, and the world map takes the
// screen's place once it stands.
CurentCityData* chosenCity(Node* screen);

// The stone of a city's first kind, in an `ImageView`; a city of two kinds has half a stone of the other on
// it.
void showCityKinds(Node* root, const std::string& picture, const std::vector<int>& kinds);

// What lies in the box behind a stage, as an award.
LoginAward boxOf(const std::string& cityId, int stage);

// Bobs over a stage that can be fought.
Node* createStageArrow();
