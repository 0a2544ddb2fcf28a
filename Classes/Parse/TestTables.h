#pragma once

#include <string>
#include <vector>

#include "CoreFight/Skills/SkillData.h"

// The tables of the built-in test battle; cards and skills in the form in which the server sends them. They
// are there without a server.
std::string testCardTable();      // 41 cards; the battle is fought with 1 to 4
std::string testSkillTable();     // a skill for each of them, three bonuses, and one that follows others
std::string testLanguageTable();  // the few words that the battle shows of it
std::vector<SkillEffectData> testAnimations();  // the steps of their attacks and skills
