/*
 * Deletes the rows that a skill owns, and looks for a castable one.
 */
#include "CoreFight/Skills/SkillData.h"

#include <algorithm>

SkillData::~SkillData() {
    for (SkillCoreData* row : rows) delete row;
}

bool SkillData::ISMainSkill() {
    return std::ranges::any_of(rows, [](const SkillCoreData* row) { return row->type == RowKind::Cast; });
}
