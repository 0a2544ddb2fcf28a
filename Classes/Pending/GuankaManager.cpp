// The rooms of the cities have no scripts yet: nothing special happens, and the extra condition counts as
// met.
#include "CoreFight/Guanka/GuankaManager.h"

#include "Parse/CGameData.h"
#include "Parse/Master.h"

// Keeps the address of the cells, not a copy of them, so the array must outlive its use here.
void GuankaInterface::InitBindData(SushiSprite** cells, Master* own, Master* enemy) {
    board = cells;
    ownSide = own;
    enemySide = enemy;
}

// Made on the first call and never deleted, so the level id stays until `createGuanka` replaces
// it.
GuankaManager* GuankaManager::getInstance() {
    static auto* manager = new GuankaManager;
    return manager;
}

void GuankaManager::createGuanka(const std::string& id) {
    levelId = id;
}
// Unlike `GuankaInterface::InitBindData`, this keeps neither the board nor the sides.
void GuankaManager::InitBindData(SushiSprite**, Master*, Master*) {}
// True even after `setISSatisfy(false)`, which stores nothing.
bool GuankaManager::getISSatisfy() {
    return true;
}
void GuankaManager::setISSatisfy(bool) {}
void GuankaManager::Pass_InitCheck() {}
void GuankaManager::Pass_TurnCheck(Ref*) {}
void GuankaManager::Pass_DeadCheck(Ref*) {}
void GuankaManager::Pass_UseSkillStartCheck(Ref*) {}
void GuankaManager::Pass_UseSkillEndCheck(Ref*) {}
void GuankaManager::Pass_EndCheck() {}
void GuankaManager::SpecialEvent_StartTurn() {}
void GuankaManager::Pass_RemoveSuShi(SushiSprite*) {}
