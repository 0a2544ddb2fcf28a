/*
 * Passes battle events to the current room's script through one shared manager. `createGuanka`
 * must run before `InitBindData`, which does nothing without a script. Events also need `isOpen`,
 * while binding and the bonus flag need only a script.
 */
#include "CoreFight/Guanka/GuankaManager.h"

#include "CoreFight/Guanka/Rooms.h"
#include "Parse/Master.h"

void GuankaInterface::InitBindData(SushiSprite** cells, Master* own, Master* enemy) {
    board = cells;
    ownSide = own;
    enemySide = enemy;
}

GuankaManager* GuankaManager::getInstance() {
    static auto* manager = new GuankaManager;
    return manager;
}

void GuankaManager::createGuanka(const std::string& id) {
    // The assignment destroys the previous script, so its counters and `isSatisfy` start afresh.
    script = scriptOfRoom(id);
}

void GuankaManager::InitBindData(SushiSprite** cells, Master* own, Master* enemy) {
    if (script) script->InitBindData(cells, own, enemy);
}

bool GuankaManager::getISSatisfy() {
    // False without a script, although a new script starts with true.
    return script && script->isSatisfy;
}

void GuankaManager::setISSatisfy(bool on) {
    if (script) script->isSatisfy = on;
}

void GuankaManager::Pass_InitCheck() {
    if (listener()) listener()->Pass_InitCheck();
}
void GuankaManager::Pass_TurnCheck(Ref* enemyMaster) {
    if (listener()) listener()->Pass_TurnCheck(enemyMaster);
}
void GuankaManager::Pass_DeadCheck(Ref* card) {
    if (listener()) listener()->Pass_DeadCheck(card);
}
void GuankaManager::Pass_UseSkillStartCheck(Ref* caster) {
    if (listener()) listener()->Pass_UseSkillStartCheck(caster);
}
void GuankaManager::Pass_UseSkillEndCheck(Ref* caster) {
    if (listener()) listener()->Pass_UseSkillEndCheck(caster);
}
void GuankaManager::Pass_EndCheck() {
    // Scripts only read their counters here, so a repeated call gives the same result.
    if (listener()) listener()->Pass_EndCheck();
}
void GuankaManager::SpecialEvent_StartTurn() {
    if (listener()) listener()->SpecialEvent_StartTurn();
}
void GuankaManager::Pass_RemoveSuShi(SushiSprite* gem) {
    // The gem must not be null: room 1_1_5 reads its colour in the player's turn.
    if (listener()) listener()->Pass_RemoveSuShi(gem);
}
