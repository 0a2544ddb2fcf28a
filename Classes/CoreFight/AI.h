#pragma once

#include <vector>

#include "Forward.h"
#include "Numbers.h"
#include "Prelude.h"

// A possible move: a swap of two neighbouring gems that makes a run.
struct SelectWay {
    int getStageColor();  // the colour of the run

    WeakPtr<SushiSprite> fromSushi, toSushi;
    int removeCount = 0;  // the number of gems in the run
};

// The computer opponent. It lists the possible moves. Then it chooses the one that is most useful for its
// cards, or casts a skill instead. The battle also uses the list of moves to find out whether the board has a
// move at all, and for the player's hints.
class AI {
public:
    static AI* getInstance();

    void createTwoConnectArray(SushiSprite** board);  // fills `selectWays`
    // Chooses one of `selectWays`. Null if the computer casts a skill instead, or if there is no move.
    SelectWay* createSelectWayOnce(Army* own, Army* other);
    bool ISAICanUseSkill(Army* army);
    void UseSkill(Army* own, Army* other);  // casts with a random card that is ready
    void UseSkill(CardSprite* card, Army* own, Army* other);
    void UseGainSkillLogic(Army* own, Army* other);  // picks the card or gem for a cast

    // Fill a board of 64 colours so that it contains no runs.
    void createTable(int* colours);
    void createTable(int* colours, int excluded);
    void rebuildTable(int* colours);

    int aiType = AiType::LovesAttackGems;
    std::vector<SelectWay*> selectWays;  // owned; replaced by the next `createTwoConnectArray`
};

bool swapRan(int* colours, int index);
