#pragma once

#include <string>

#include "Parse/GameRecords.h"
#include "engine/scene/Node.h"

// The contents of the two tables in the city hall. Each column shows a level of the city, or a rank that the
// player can reach with their reputation there.

constexpr int cityLevels = 10, reputationRanks = 5;

Node* createLevelColumn(const CurentCityData& city, int level);  // levels count from 1
Node* createRankColumn(const CurentCityData& city, int rank);    // ranks count from 0

// Adds the list of the team skills that the ranks unlock.
void showTeamSkills(Node* parent, const CurentCityData& city);

std::string flagOf(const CurentCityData& city);  // the name of a picture
