#pragma once

#include <string>
#include <vector>

#include "CoreFight/Skills/SkillCodes.h"
#include "Prelude.h"

// One row of a skill: which skill logic runs, on which targets and with which numbers. Rows come from a table
// and may be shorter than a logic expects, so read their values through the functions.
struct SkillCoreData {
    bool wantsPick() const { return dothing == 1; }
    bool isValid() const { return dothing >= -1 && dothing <= 1; }  // other rows do nothing
    bool isSilent() const { return type == RowKind::Silent; }
    int selectValue(size_t i) const { return i < selectParameter.size() ? selectParameter[i] : -1; }
    int logicValue(size_t i) const { return i < LogicP.size() ? LogicP[i] : -1; }

    int type = RowKind::Cast;
    int dothing = 0;  // 1: the row waits for a pick; 0 and -1: it runs at once
    bool isShareTarget = false;
    int logicStage = 0;                // the number of the logic, from `Logic`
    std::vector<int> selectParameter;  // the choice of targets, by `Selector`
    std::vector<int> LogicP;           // codes whose meaning depends on the logic
    std::vector<std::string> NumP1;    // amounts, such as "40" or "40m" (40 and the caster's magic)
};

// A skill from the table. Reference-counted, because the definition of a card and all cards made from it
// share it.
struct SkillData : Ref {
    ~SkillData() override;
    bool ISMainSkill();  // true if a player can cast it

    std::string description;
    std::vector<SkillCoreData*> rows;  // owned
};

// One step of an attack or skill animation. The game state keeps every step until the program ends, because
// cards keep pointers to the steps; a new table only adds more.
struct SkillEffectData {
    std::string effectId;
    int type = 0;
    std::string name;
    float time = 0;
    int startP = 0, endP = 0, fatherNode = 1;
    std::string targetID = "0_0";
};
