/*
 * Keeps the two armies, the board and the selected sprites of a skill as plain pointers, and can
 * hand them from one skill to another. The manager is one shared object whose methods have no
 * effect or return their first argument.
 */
#include "CoreFight/SkillManage.h"

#include "CoreFight/Skill.h"

// Until skills can be cast: knows who would cast and on which field, and casts nothing.

SkillBase::SkillBase() = default;
SkillBase::~SkillBase() = default;

// Copies from this skill into `other`, not the other way round. `buffData` is left out, and
// without `withTable` the target keeps its own board.
void SkillBase::synData(SkillBase* other, bool withTable) {
    other->myArmy = myArmy;
    other->enemyArmy = enemyArmy;
    other->haveCardSprite = haveCardSprite;
    other->twoclickCardSprite = twoclickCardSprite;
    other->twoclickSushiSprite = twoclickSushiSprite;
    if (withTable) other->table = table;
}

void SkillBase::setArmy(Army* mine, Army* enemy) {
    myArmy = mine;
    enemyArmy = enemy;
}

void SkillBase::setTable(SushiSprite** board) {
    table = board;
}

// Installs a new object instead of clearing the old one, so code that still shares the old one
// keeps its values.
void SkillBase::resetData() {
    buffData = std::make_shared<BuffData>();
}

SkillManage::SkillManage() = default;
SkillManage::~SkillManage() = default;

SkillManage* SkillManage::getInstance() {
    static auto* manager = new SkillManage;
    return manager;
}

void SkillManage::SynSkillArray(bool) {}
void SkillManage::runSkill(SkillData*) {}
// Hands the number back unchanged: 37 stays 37.
int SkillManage::getPVPRanNum(int drawn) {
    return drawn;
}
int SkillManage::getPVPRanPercentNum(int percent, bool) {
    return percent;
}

Skill::Skill() = default;
Skill::~Skill() = default;
