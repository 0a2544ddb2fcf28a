#include "Parse/Master.h"

#include <algorithm>
#include <map>
#include <utility>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Parse/CGameData.h"

// How the cards of an army are made.
struct Master::Making {
    bool isMine = true;
    bool fromOwnCards = false;
    const std::vector<int>* levels = nullptr;
    bool shown = true;
};

Master::Master() = default;

Master::Master(Master* source)
    : uid(source->uid),
      name(source->name),
      exp(source->exp),
      lv(source->lv),
      vipLv(source->vipLv),
      stamina(source->stamina),
      maxStamina(source->maxStamina),
      diamond(source->diamond),
      coin(source->coin),
      pkJeton(source->pkJeton),
      heroSoul(source->heroSoul),
      picture(source->picture),
      subpicture(source->subpicture),
      nature(source->nature),
      natureRemain(source->natureRemain),
      buyStaminaCnt(source->buyStaminaCnt),
      topfullExp(source->topfullExp),
      curTeamIndex(source->curTeamIndex),
      capital(source->capital),
      teamIndexLv(source->teamIndexLv),
      cityLv(source->cityLv),
      cards(source->cards),
      flags(source->flags),
      closeFlags(source->closeFlags),
      army(new Army),
      teams(source->teams),
      cardLevels(source->cardLevels),
      arenaArmy(new Army),
      cityWarArmy(source->cityWarArmy),
      sharesTeams(true) {
    CGameData* data = CGameData::getInstance();
    if (Master* special = data->specialMaster) {
        createArmy(slotIds(special->army), army, true, special->cardLevels);
    } else {
        const std::vector<Army*>& saved = data->myMaster->teams;
        bool inside = curTeamIndex >= 0 && static_cast<size_t>(curTeamIndex) < saved.size();
        createArmy(slotIds(inside ? saved[static_cast<size_t>(curTeamIndex)] : source->army), army);
    }
    createArenaArmy(data->arenaSelectedCards, arenaArmy);
}

Master::~Master() {
    std::vector<Army*> owned{arenaArmy};
    if (!sharesTeams) {
        owned.insert(owned.end(), teams.begin(), teams.end());
        owned.push_back(cityWarArmy);
    }
    if (std::find(owned.begin(), owned.end(), army) == owned.end()) owned.push_back(army);
    for (Army* one : owned) delete one;
}

Master* Master::clone() {
    auto* copy = new Master(this);
    copy->createArmy(slotIds(army), copy->army);
    delete copy->arenaArmy;
    copy->arenaArmy = new Army;
    return copy;
}

void Master::setArmy(Army* newArmy) {
    if (newArmy == army) return;
    bool isTeam = std::find(teams.begin(), teams.end(), army) != teams.end();
    Army* former = std::exchange(army, newArmy);
    if (!isTeam) delete former;
}

void Master::setTeams(const std::vector<Army*>& newTeams) {
    std::vector<Army*> former = std::exchange(teams, newTeams);
    for (Army* team : former) {
        bool isKept = team == army || std::find(teams.begin(), teams.end(), team) != teams.end();
        if (!isKept) delete team;
    }
    fightWithCurrentTeam();
}

void Master::fightWithCurrentTeam() {
    bool inside = curTeamIndex >= 0 && static_cast<size_t>(curTeamIndex) < teams.size();
    if (inside) setArmy(teams[static_cast<size_t>(curTeamIndex)]);
}

CardData* Master::getMyTargetIndexCardBase(const std::string& id) {
    auto found = std::find_if(cards.begin(), cards.end(), [&](CardSprite* card) { return card->id == id; });
    return found == cards.end() ? nullptr : *found;
}

std::vector<std::string> Master::slotIds(const Army* army) {
    std::vector<std::string> ids(Army::slots);
    if (!army) return ids;
    for (const CardSprite* card : army->cards) {
        auto slot = static_cast<size_t>(card->arrayID);
        if (slot < ids.size()) ids[slot] = card->id;
    }
    return ids;
}

std::vector<size_t> Master::slotsWithoutCopy(const std::vector<std::string>& ids) {
    std::vector<size_t> without;
    std::map<std::string, int> used;
    for (size_t slot = 0; slot < ids.size(); ++slot) {
        if (ids[slot].empty()) continue;
        const CardData* own = getMyTargetIndexCardBase(ids[slot]);
        if (++used[ids[slot]] > (own ? own->num : 0)) without.push_back(slot);
    }
    return without;
}

void Master::createArmy(const std::vector<std::string>& ids, Army* target, bool isMine) {
    fill(ids, target, {.isMine = isMine});
}

void Master::createArmy(const std::vector<std::string>& ids, Army* target, bool isMine,
                        const std::vector<int>& levels) {
    fill(ids, target, {.isMine = isMine, .levels = &levels});
}

void Master::createArmy(const std::vector<std::string>& ids, Army* target) {
    fill(ids, target, {.fromOwnCards = true});
}

void Master::createArenaArmy(const std::vector<std::string>& ids, Army* target) {
    fill(ids, target, {.shown = false});
}

void Master::fill(const std::vector<std::string>& ids, Army* target, const Making& making) {
    target->releaseCardspriteArray();
    target->ownedByPlayer = making.fromOwnCards;
    for (size_t slot = 0; slot < std::min<size_t>(ids.size(), Army::slots); ++slot) {
        const std::string& id = ids[slot];
        const CardBase* definition = making.fromOwnCards
                                         ? getMyTargetIndexCardBase(id)
                                         : CGameData::getInstance()->getTargetIndexCardBase(id);
        if (id.empty() || !definition) continue;
        CardSprite* card = CardSprite::create(id, making.isMine);
        if (!card) continue;
        card->retain();  // the army's own reference
        card->setCardBase(definition);
        if (making.levels) card->lv = slot < making.levels->size() ? (*making.levels)[slot] : 1;
        card->initDatafromLv(false);
        card->createCostSP(false);
        card->createBBD();
        if (making.shown) card->updateCardDataUI();
        card->arrayID = static_cast<int>(slot);
        target->cards.push_back(card);
    }
}
