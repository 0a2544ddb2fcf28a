// Reads the opponent and the experience from replies that start and end battles.
#include "NetWork/Opponents.h"

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Parse/Master.h"

std::vector<int> levelsOf(Json list) {
    std::vector<int> levels;
    for (Json level : list.items()) levels.push_back(level.number(1));
    return levels;
}

void createOpponentArmy(Master* side, Json ids, const std::vector<int>& levels) {
    side->capital.clear();  // the capital of the previous opponent
    side->setArmy(owned(new Army));
    side->createArmy(ids.places<std::string>(), side->army, /*isOwnSide=*/false, levels);
}

void readNatures(Master* side, Json enemy) {
    for (size_t i = 0; i < side->nature.size(); ++i) {
        side->nature[i] = enemy["nature_" + std::to_string(i)].number();
    }
}

void createOpponentPlayer(Master* side, Json enemy) {
    createOpponentArmy(side, enemy["team"], levelsOf(enemy["card_lv"]));
    side->army->ownedByPlayer = true;
    // Unlike the levels, the favour values have no entries for the team's empty slots.
    const Json favours = enemy["card_favor"];
    for (size_t i = 0; i < side->army->cards.size(); ++i) {
        side->army->cards[i]->favor = favours[static_cast<int>(i)].number();
    }
    readNatures(side, enemy);
    enemy.get("team_index_lv", side->teamIndexLv);
    enemy.get("team_index", side->army->name);  // the city whose flag the team carries
    enemy.get("city_lv", side->cityLv);
}

// Despite its name, `expGained` is the player's new total.
void readExperience(Json award) {
    CGameData* game = CGameData::getInstance();
    if (int won; award.get("exp", won)) game->expGained = game->expBefore + won;
}
