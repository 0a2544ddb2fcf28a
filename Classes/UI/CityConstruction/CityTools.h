#pragma once

#include <string>
#include <vector>

#include "Forward.h"
#include "Prelude.h"
#include "UI/ScreenTools.h"

// Functions that several screens of a city use.

// Returns the city that the player has chosen. If there is no such city, returns null and opens the world map
// instead of the screen.
CurentCityData* chosenCityOrLeave(Node* screen);

// Opens the world map. If it cannot be built, opens the hub, because the current screen has nothing left to
// show.
void leaveForMap();

// Stores which stage of a city the player fights next. The story and the team screen read this from
// `CGameData`. Stages are numbered from 1.
void chooseStage(const CurentCityData& city, int stage, FightType::Value type);

// Opens the screen on which the player chooses a team for a city's fight. `CGameData` must already describe
// the fight.
void openTeamScreen();

// Shows the element stone of a city in an `ImageView`. If the city has two elements, the picture combines
// half of each stone.
void showCityElements(Node* root, const std::string& picture, const std::vector<int>& elements);

// Returns the award in the box that the player wins in this stage. Stages are numbered from 1.
LoginAward boxOf(const std::string& cityId, int stage);

// Adds an animation in the parent of `place`, at the same position, without starting it. Returns null if
// there is no such place or animation.
Spine* addSpineAt(Node* place, const char* name, int z);

// Adds an animation like `playSpine`, but starts it after a delay.
void playSpineLater(float delaySeconds, const std::string& name, Node* parent, const SpineLook& look);

// Creates the moving arrow that points at a stage or city that the player can open.
Node* createStageArrow();
