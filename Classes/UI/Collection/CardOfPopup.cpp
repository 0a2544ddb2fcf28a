// Finds the card that a card's pop-up shows, and how many copies of it the player's teams need.

#include <algorithm>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "UI/Collection/CardPopupParts.h"
#include "UI/ScreenTools.h"

namespace {

int copiesInTeam(const Army* army, const std::string& id) {
    return static_cast<int>(std::ranges::count(Master::slotIds(army), id));
}

}  // namespace

// Looks up the card again, because a reply from the server may have replaced it. If the card no longer
// exists, the pop-up keeps the old one.
void Cardmoreinfolayer::Datahandle() {
    const std::string id = cardIdOf(cardNumber);
    if (!CardPopupParts::of(mode).isOwnCard) {
        if (CardSprite* made = makeCard(id)) card = made;
        return;
    }
    const auto& ownCards = CGameData::getInstance()->myMaster->cards;
    const auto own = std::ranges::find(ownCards, id, &CardSprite::id);
    if (own != ownCards.end()) card = *own;
}

// Creates a card just to display it. Its level, favour and copies are those of the player's own card, if the
// player has ever had one. Some modes replace level and favour.
CardSprite* Cardmoreinfolayer::makeCard(const std::string& id) const {
    auto* game = CGameData::getInstance();
    const CardBase* definition = game->getTargetIndexCardBase(id);
    constexpr bool isOwnSide = true;
    CardSprite* made = definition ? CardSprite::create(id, isOwnSide) : nullptr;
    if (!made) return nullptr;
    made->setCardBase(definition);
    made->lv = 1;
    if (const CardData* stored = game->myMaster->getMyTargetIndexCardBase(id)) {
        made->num = stored->num;
        made->lv = std::max(stored->lv, 1);
        made->favor = stored->favor;
    }
    if (mode == OfArena) {
        made->lv = game->arenaCardLv;
        made->favor = game->arenaCardFavor;
    } else if (mode == OtherForm) {
        if (firstForm) made->lv = firstForm->level;
    } else if (lent) {
        made->lv = lent->lv;
        made->favor = lent->favor;
    }
    constexpr bool hasCityBonus = false;
    made->initDatafromLv(hasCityBonus);  // needs the level and the favour
    return made;
}

void Cardmoreinfolayer::showLent(CardSprite* lentCard) {
    lent = lentCard;
    Datahandle();
    cardLayerCsb();
}

int Cardmoreinfolayer::copiesInUse() const {
    const std::string id = cardIdOf(cardNumber);
    const auto& special = CGameData::getInstance()->specialMaster;  // has the team of a challenge room
    return std::max(copiesNeededByTeams(id), special ? copiesInTeam(special->army, id) : 0);
}

int Cardmoreinfolayer::copiesNeededByTeams(const std::string& id) {
    const Master* player = CGameData::getInstance()->myMaster;
    int most = copiesInTeam(player->cityWarArmy, id);
    for (const Army* team : player->teams) most = std::max(most, copiesInTeam(team, id));
    return most;
}
