#include "CoreFight/Skills/BuffData.h"

#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Cards/GameMath.h"

int BuffData::getBuffNum(int logicId) {
    isMatch = logicId == targetLogicStage;
    return getBuffNum();
}

int BuffData::getBuffNum() {
    return isMatch ? buffNum : 0;
}

int BuffData::getCSBuffNum(CardSprite* card) {
    auto share = [this](int value) { return bounded(static_cast<float>(value) * buffRate); };
    switch (buffType) {
        case 7: return share(card->getCurrentAttack(true));
        case 8: return share(card->getCurrentArror(true));
        case 9: return share(card->getCurrentHp(true));
        case 10: return share(card->mp);
        default: return 0;
    }
}

void BuffData::setBuffData(BuffData* other) {
    buffNum = other->buffNum;
    targetLogicStage = other->targetLogicStage;
    buffMode = other->buffMode;
    buffType = other->buffType;
    buffRate = other->buffRate;
}
