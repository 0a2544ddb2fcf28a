#include "CoreFight/Skills/SkillData.h"

#include <algorithm>

SkillData::~SkillData() {
    for (SkillCoreData* row : rows) delete row;
}

bool SkillData::ISMainSkill() {
    return std::any_of(rows.begin(), rows.end(), [](const SkillCoreData* row) { return row->type == 0; });
}
