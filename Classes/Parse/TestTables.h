#pragma once

#include <string>
#include <vector>

#include "CoreFight/Skills/SkillData.h"

// The tables of the built-in test battle, which needs no server. Cards and skills have the format of the
// server's tables.
std::string testCardTable();      // 41 cards; the battle uses the cards 1 to 4
std::string testSkillTable();     // a skill for each card, three bonuses, and a skill that belongs to no card
std::string testLanguageTable();  // the few texts that the battle needs
std::vector<SkillEffectData> testAnimations();  // the steps of attacks and skills
