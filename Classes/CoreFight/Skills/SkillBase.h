#pragma once

#include <memory>

#include "CoreFight/Skills/BuffData.h"
#include "Forward.h"
#include "Prelude.h"

// What a skill slot and the skill manager have in common: who casts, the two armies, the board, and what the
// player has picked. Between battles all of it is empty.
class SkillBase {
public:
    SkillBase();
    virtual ~SkillBase();

    virtual void synData(SkillBase* other, bool withTable);  // copies into `other`
    virtual void setArmy(Army* mine, Army* enemy);
    virtual void setTable(SushiSprite** board);
    virtual void resetData();

    Army* armyOf(const CardSprite* card) const;  // of its side, also when it has left it

    // As a duel sends them: + 10 for the enemy's cards, -1 for none.
    int gethaveCardSpriteIndex();
    int gettwoclickCardSpriteIndex();
    int gettwoclickShushiIndex();

    std::shared_ptr<BuffData> buffData;  // a slot can share the manager's
    Army* myArmy = nullptr;
    Army* enemyArmy = nullptr;
    SushiSprite** table = nullptr;  // 64 cells
    WeakPtr<CardSprite> haveCardSprite;
    WeakPtr<CardSprite> twoclickCardSprite;
    WeakPtr<SushiSprite> twoclickSushiSprite;
};
