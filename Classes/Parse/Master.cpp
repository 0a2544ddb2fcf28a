#include "Parse/Master.h"

#include <algorithm>
#include <map>
#include <utility>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "Parse/CGameData.h"

// How the cards of an army are made.
struct Master::Recipe {
    CardSource source = CardSource::Table;
    bool isOwnSide = true;
    const std::vector<int>* levels = nullptr;  // by slot; null: the levels of the source
    bool isDrawn = true;                       // the cards show their values at once
};

namespace {

// Null if there is no saved team with this index.
Army* teamAt(const std::vector<RefPtr<Army>>& teams, int index) {
    const bool isSaved = index >= 0 && static_cast<size_t>(index) < teams.size();
    return isSaved ? teams[static_cast<size_t>(index)].get() : nullptr;
}

}  // namespace

Master::Master() = default;
Master::~Master() = default;

Master::Master(Master* source) : Master(*source) {
    army = owned(new Army);
    arenaArmy = owned(new Army);

    const CGameData* game = CGameData::getInstance();
    if (const Master* lender = game->specialMaster) {  // a challenge room lends the player a team
        createArmy(slotIds(lender->army), army, true, lender->cardLevels);
    } else {
        // Without a lender, a battle only copies the player, so `source` is `myMaster`.
        const Army* saved = teamAt(game->myMaster->teams, curTeamIndex);
        createArmy(slotIds(saved ? saved : source->army.get()), army);
    }
    createArenaArmy(game->arenaSelectedCards, arenaArmy);
}

// Unlike the constructor, keeps the present army, even if it is not a saved team. The arena army of a clone
// is empty.
Master* Master::clone() {
    auto* copy = new Master(this);
    copy->createArmy(slotIds(army), copy->army);
    copy->arenaArmy = owned(new Army);
    return copy;
}

void Master::setArmy(RefPtr<Army> newArmy) {
    army = std::move(newArmy);
}

void Master::setTeams(std::vector<RefPtr<Army>> newTeams) {
    teams = std::move(newTeams);
    fightWithCurrentTeam();
}

void Master::fightWithCurrentTeam() {
    if (Army* team = teamAt(teams, curTeamIndex)) army = team;
}

CardData* Master::getMyTargetIndexCardBase(const std::string& id) {
    const auto found = std::ranges::find_if(cards, [&](const CardSprite* card) { return card->id == id; });
    return found == cards.end() ? nullptr : *found;
}

std::vector<std::string> Master::slotIds(const Army* army) {
    std::vector<std::string> ids(Army::slots);
    if (!army) return ids;
    for (const CardSprite* card : army->cards) {
        const auto slot = static_cast<size_t>(card->arrayID);
        if (slot < ids.size()) ids[slot] = card->id;
    }
    return ids;
}

std::vector<size_t> Master::slotsWithoutCopy(const std::vector<std::string>& ids) {
    std::vector<size_t> without;
    std::map<std::string, int> copiesUsed;
    for (size_t slot = 0; slot < ids.size(); ++slot) {
        if (ids[slot].empty()) continue;
        const CardData* own = getMyTargetIndexCardBase(ids[slot]);
        const int copiesOwned = own ? own->num : 0;
        ++copiesUsed[ids[slot]];
        if (copiesUsed[ids[slot]] > copiesOwned) without.push_back(slot);
    }
    return without;
}

// --- Armies

// The overloads with `isOwnSide` take the cards from the card table. The overload without this parameter
// takes the player's own cards with their levels.
void Master::createArmy(const std::vector<std::string>& ids, Army* target, bool isOwnSide) {
    fill(target, ids, {.isOwnSide = isOwnSide});
}

void Master::createArmy(const std::vector<std::string>& ids, Army* target, bool isOwnSide,
                        const std::vector<int>& levels) {
    fill(target, ids, {.isOwnSide = isOwnSide, .levels = &levels});
}

void Master::createArmy(const std::vector<std::string>& ids, Army* target) {
    fill(target, ids, {.source = CardSource::OwnCards});
}

void Master::createArenaArmy(const std::vector<std::string>& ids, Army* target) {
    fill(target, ids, {.isDrawn = false});
}

void Master::fill(Army* target, const std::vector<std::string>& ids, const Recipe& recipe) {
    target->releaseCardspriteArray();
    target->ownedByPlayer = recipe.source == CardSource::OwnCards;
    const int filledSlots = std::min(static_cast<int>(ids.size()), Army::slots);
    for (int slot = 0; slot < filledSlots; ++slot) {
        CardSprite* card = createCard(ids[static_cast<size_t>(slot)], slot, recipe);
        if (!card) continue;
        card->retain();  // until `releaseCardspriteArray`
        target->cards.push_back(card);
    }
}

// Returns null if there is no card with this id. The card needs its level first, then the values of this
// level, and then the bonuses that depend on these values.
CardSprite* Master::createCard(const std::string& id, int slot, const Recipe& recipe) {
    const CardBase* definition = recipe.source == CardSource::OwnCards
                                     ? getMyTargetIndexCardBase(id)
                                     : CGameData::getInstance()->getTargetIndexCardBase(id);
    if (id.empty() || !definition) return nullptr;
    CardSprite* card = CardSprite::create(id, recipe.isOwnSide);
    if (!card) return nullptr;
    card->setCardBase(definition);
    if (recipe.levels) {
        const auto index = static_cast<size_t>(slot);
        card->lv = index < recipe.levels->size() ? (*recipe.levels)[index] : 1;
    }
    constexpr bool withCityBonus = false, showFill = false;
    card->initDatafromLv(withCityBonus);
    card->createCostSP(showFill);
    card->createBBD();  // its bonuses
    if (recipe.isDrawn) card->updateCardDataUI();
    card->arrayID = slot;
    return card;
}
