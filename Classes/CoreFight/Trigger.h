#pragma once

#include <vector>

#include "Forward.h"
#include "Prelude.h"
#include "engine/scene/Node.h"

// Watches what happens to the card that has it and uses a skill for that card when both filters match.
class Trigger : public Node {
public:
    static Trigger* create();
    static void trigger_TargetDead(CardSprite* card);
    static void trigger_Attack(CardSprite* card);

    bool ISCanTrigger(CardSprite* card);
    void delayPost(CardSprite* card, int skill);
    void triggerLogic(CardSprite* card);

    int turnStage = 0, triggerStage = 0;  // 0 matches any
    int isClose = 0;
    int skillID = 0;
    std::vector<WeakPtr<CardSprite>> triggeredArray;
};
