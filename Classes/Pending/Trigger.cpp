#include "CoreFight/Trigger.h"

// Until events set off skills: nothing waits for them.

void Trigger::trigger_TargetDead(CardSprite*) {}
void Trigger::trigger_Attack(CardSprite*) {}
