#pragma once

#include <memory>

#include "CoreFight/Skills/BuffData.h"
#include "Forward.h"
#include "Prelude.h"

// The situation in which a skill runs: its caster, the two armies, the board and the player's pick. The skill
// manager and its slots each have a copy. Everything is null between battles.
class SkillBase {
public:
    SkillBase();
    virtual ~SkillBase();

    virtual void synData(SkillBase* other, bool withTable);  // copies everything to `other`
    virtual void setArmy(Army* mine, Army* enemy);
    virtual void setTable(SushiSprite** board);
    virtual void resetData();

    Army* armyOf(const CardSprite* card) const;  // the army of the card's side, even if the card has left it

    // The slot or cell in the format of duel commands: the slot of an enemy card is increased by 10, and -1
    // means none.
    int gethaveCardSpriteIndex();
    int gettwoclickCardSpriteIndex();
    int gettwoclickShushiIndex();

    std::shared_ptr<BuffData> buffData;  // a slot can share the manager's
    Army* myArmy = nullptr;
    Army* enemyArmy = nullptr;
    SushiSprite** table = nullptr;             // the board, 64 cells
    WeakPtr<CardSprite> haveCardSprite;        // the caster
    WeakPtr<CardSprite> twoclickCardSprite;    // the picked card
    WeakPtr<SushiSprite> twoclickSushiSprite;  // the picked gem
};
