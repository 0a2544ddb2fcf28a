// Lets the player pick a card for a team in the handbook: counts the copies that are left, and adds the
// chosen card.

#include <algorithm>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "UI/Collection/Cardmoreinfolayer.h"
#include "UI/Collection/Handbook.h"
#include "UI/ScreenTools.h"

namespace {

int copiesIn(const Army* team, const CardBase* card) {
    return team ? static_cast<int>(std::ranges::count(team->cards, card->id, &CardSprite::id)) : 0;
}

}  // namespace

// Returns the team for which the player picks a card.
const Army* Handbook::editedTeam() const {
    if (getOpenersTeam) return getOpenersTeam();  // set by the team screen that opens before a battle
    const auto* game = CGameData::getInstance();
    if (game->cityTeamOpen) return game->myMaster->cityWarArmy;  // `CityTeam` is open
    if (game->specialMaster) return game->specialMaster->army;   // a challenge room lends the player a team
    return game->myMaster->army;
}

bool Handbook::isInTeam(const CardBase* card) const {
    return copiesIn(editedTeam(), card) > 0;
}

// Returns how many copies of a card are not in the team yet.
int Handbook::copiesLeft(const CardBase* card) const {
    return card->num - copiesIn(editedTeam(), card);
}

// Callback of a card's pop-up. If the pop-up is the sender and its last action was `JoinTeam`, the player has
// picked its card, so the handbook adds the card to the team and closes. Otherwise, the card may have
// changed, so the handbook redraws its cards.
void Handbook::UpdataArm(Ref* sender) {
    auto* chosen = dynamic_cast<Cardmoreinfolayer*>(sender);
    if (!chosen || chosen->lastActionTag != Cardmoreinfolayer::JoinTeam) return UpDate(nullptr);
    const CardBase* card =
        CGameData::getInstance()->myMaster->getMyTargetIndexCardBase(cardIdOf(chosen->getCardId()));
    if (!card || copiesLeft(card) <= 0)
        return chosen->CreateTIPLayer(textOf("key563"));  // "Every copy of this card is already in the team."
    const RefPtr<Handbook> held = this;                   // the callbacks may remove the handbook
    UICallbackTarget();                                   // slides the panels of the team screen in again
    picked(this);                                         // adds the card to the team
    removeFromParent();
}
