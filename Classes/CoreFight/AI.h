#pragma once

#include <vector>

#include "Forward.h"
#include "Prelude.h"

// A swap that would make a run.
struct SelectWay {
    int getStageColor();  // colour of the run

    WeakPtr<SushiSprite> fromSushi, toSushi;
    int removeCount = 0;
};

// Plays the enemy: lists the swaps that the board offers, takes the one that helps its cards most, or casts.
// The same list tells whether a board still has a move, and gives the player his hint.
class AI {
public:
    static AI* getInstance();

    void createTwoConnectArray(SushiSprite** board);
    SelectWay* createSelectWayOnce(Army* own, Army* other);  // null: no swap is worth it
    bool ISAICanUseSkill(Army* army);
    void UseSkill(Army* own, Army* other);
    void UseSkill(CardSprite* card, Army* own, Army* other);
    void UseGainSkillLogic(Army* own, Army* other);

    // Boards of 64 colours without a run.
    void createTable(int* colours);
    void createTable(int* colours, int excluded);
    void rebuildTable(int* colours);

    int aiType = 3;                      // `AiType`
    std::vector<SelectWay*> selectWays;  // owned; gone with the next scan
};

bool swapRan(int* colours, int index);
