#pragma once

#include <string>
#include <vector>

#include "Prelude.h"

// One row of a skill: which of the skill logics runs, on whom and with which numbers. Rows come from a table
// and may be short; who reads past the end of a list gets -1, of the number texts "0".
struct SkillCoreData {
    int type = 0;     // 0 runs when the skill is cast, 1 grants a bonus while the army is built
    int dothing = 0;  // 1 waits for the player's pick
    bool isShareTarget = false;
    int logicStage = 0;  // number of the logic
    std::vector<int> selectParameter, LogicP;
    std::vector<std::string> NumP1;
};

// A skill as the table describes it. It is counted because a definition and the cards made from it share it.
struct SkillData : Ref {
    ~SkillData() override;
    bool ISMainSkill();  // there is something in it to cast

    std::string description;
    std::vector<SkillCoreData*> rows;  // owned
};

// One step of an attack or skill animation. The game state keeps one for each id as long as it lives: cards
// point at it. A new table adds steps and changes none.
struct SkillEffectData {
    std::string effectId;
    int type = 0;
    std::string name;
    float time = 0;
    int startP = 0, endP = 0, fatherNode = 1;
    std::string targetID = "0_0";
};
