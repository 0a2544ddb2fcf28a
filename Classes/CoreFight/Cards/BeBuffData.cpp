/*
 * Adds up the bonuses of a card and collects those meant for several cards; the records are
 * shared, so erasing one from a list leaves it intact for cards that still hold it.
 */
#include "CoreFight/Cards/BeBuffData.h"

#include "CoreFight/Cards/CardSprite.h"

void BeBuffData::resetData() {
    addAttack = addArror = addHp = addMagic = 0;
}

void BeBuffData::updateMaxBeBuffData() {
    fullAttack = addAttack;
    fullArror = addArror;
    fullHp = addHp;
    fullMagic = addMagic;
}

bool BeBuffData::isFor(CardData* card) const {
    switch (matchKind) {
        case Colour: return card->ISHaveType(matchValue);
        case Camp: return card->camp == matchValue;
        case Race: return card->race == matchValue;
        case Myth: return card->myth == matchValue;
        default: return false;
    }
}

// Starts from 0, so repeated calls do not pile up. Of two active bonuses with 5 and 3 attack, only
// the 5 counts if the card that granted the second one has fallen.
void Message_BeBuffData::synBeBuffData() {
    resetData();
    for (const auto& bonus : beBuffArray) {
        if (!bonus->isBuffActive || !bonus->ownerCard || !bonus->ownerCard->isLive) continue;
        addAttack += bonus->addAttack;
        addArror += bonus->addArror;
        addHp += bonus->addHp;
        addMagic += bonus->addMagic;
    }
}

ShareBBD* ShareBBD::getInstance() {
    static auto* shared = new ShareBBD;
    return shared;
}

void ShareBBD::resetShareBBD() {
    myBeBuffArray = {};
    enemyBeBuffArray = {};
}

void ShareBBD::forgetCard(const CardSprite* card) {
    // Also drops records whose granting card no longer exists.
    auto isOfCard = [card](const auto& bonus) { return !bonus->ownerCard || bonus->ownerCard == card; };
    std::erase_if(myBeBuffArray, isOfCard);
    std::erase_if(enemyBeBuffArray, isOfCard);
}
