// Prepares a battle and stores both teams where the battle screen expects them. `prepareBattle` keeps the
// player's team and loads the enemies, and `prepareRandomBattle` chooses both teams.
#include "host/soak/BattleSetup.h"

#include <cstdlib>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Cards/GameMath.h"
#include "CoreFight/Guanka/GuankaManager.h"
#include "NetWork/Opponents.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "UI/CityConstruction/CityTalkChallenge.h"
#include "engine/base/Format.h"

namespace battlesetup {

namespace {

// An unknown type, for which the game does not report the result of the battle to the server.
constexpr int unreportedFightType = 6;
constexpr int teamSize = 4, highestLevel = 15;

const CardBase* randomElement(const std::vector<const CardBase*>& cards) {
    return cards[static_cast<size_t>(randomFrom(0, static_cast<int>(cards.size()) - 1))];
}

// Chooses different cards at random. If there is an opposing team, each card has the same quality as the one
// it faces, so that the results show which cards are too strong.
std::vector<std::string> randomTeam(const std::vector<std::string>& opposingTeam = {}) {
    auto* game = CGameData::getInstance();
    std::vector<const CardBase*> remaining(game->allCardBase.begin(), game->allCardBase.end());
    std::vector<std::string> team;
    for (int slot = 0; slot < teamSize; ++slot) {
        std::vector<const CardBase*> candidates = remaining;
        if (!opposingTeam.empty()) {
            const std::string& opposingCard = opposingTeam[static_cast<size_t>(slot)];
            const int quality = game->getTargetIndexCardBase(opposingCard)->quality;
            std::erase_if(candidates, [=](const CardBase* card) { return card->quality != quality; });
        }
        // `candidates` is never empty, because the opposing team has different cards from the same table.
        const CardBase* card = randomElement(candidates);
        team.push_back(card->id);
        std::erase(remaining, card);
    }
    return team;
}

RefPtr<Army> makeArmy(Master* owner, const std::vector<std::string>& cardIds,
                      const std::vector<int>& levels) {
    const bool isOwn = owner == CGameData::getInstance()->myMaster;
    const RefPtr<Army> army = owned(new Army);
    owner->createArmy(cardIds, army, isOwn, levels);
    army->name = "0";  // no flag
    return army;
}

struct Strength {
    int favour = 0;    // the favour level of each card
    int elements = 0;  // the level of each of the player's elements
};
void strengthenEnemy(const Strength& strength) {
    Master* enemy = CGameData::getInstance()->enemyMaster;
    for (CardSprite* card : enemy->army->cards) card->favor = strength.favour;
    enemy->nature.fill(strength.elements);
}

// A challenge room and its enemies.
struct Room {
    std::string city, floor, number;
    Json row;                            // in the table of rooms
    std::vector<std::string> team = {};  // empty if there is no such room
    std::vector<int> levels = {};
    Strength strength = {};

    bool exists() const { return !team.empty(); }
    // Returns "1_2_3", for example. This name counts the cities from 1.
    std::string name() const { return format("%d_%s_%s", std::atoi(city.c_str()) + 1, floor, number); }
};

Room findRoom(const std::string& city, const std::string& floor, const std::string& number) {
    const Json row = CGameData::getInstance()->challengeConfig.json()[city][floor]["rooms"][number];
    Room room{.city = city, .floor = floor, .number = number, .row = row};
    for (Json enemy : row["enemy"].items()) {
        room.team.push_back(enemy[0].text());
        room.levels.push_back(enemy[1].number());
    }
    room.strength = {.favour = row["enemy_favor"].number(), .elements = row["enemy_nature"].number()};
    return room;
}

Room findRandomRoom() {
    const std::string city = std::to_string(randomFrom(0, 4));
    const std::string floor = std::to_string(randomFrom(1, 4));
    const std::string number = std::to_string(randomFrom(1, 5));
    return findRoom(city, floor, number);
}

// Selects the room for the next battle and starts its script.
void enterRoom(const Room& room) {
    CGameData* game = CGameData::getInstance();
    game->fightType = FightType::ChallengeRoom;
    game->currentCityId = room.city;
    game->presetCardIds.clear();
    room.row.get("params", game->presetCardIds);

    auto* script = GuankaManager::getInstance();
    script->levelId = room.name();
    script->createGuanka(room.name());
    script->talkList =
        game->getTZTalkStringFromData(room.city, room.floor, room.number, CityTalkChallenge::InFight);
}

void prepareStage(const std::string& city, int number) {
    CGameData* game = CGameData::getInstance();
    game->fightType = FightType::Conquest;
    game->currentCityId = city;
    game->currentStage = number;
    const Json stage = game->conquerConfig.json()[city][std::to_string(number)];
    createOpponentArmy(game->enemyMaster, stage["_enemy"], std::vector<int>(teamSize, stage["_lv"].number()));
    strengthenEnemy({.favour = stage["_favor"].number(), .elements = stage["_nature"].number()});
}

// Gives the player exactly these cards, because a team can only contain cards that the player owns.
void replacePlayersCards(const std::vector<std::string>& team, int level, int elements) {
    CGameData* game = CGameData::getInstance();
    Master* player = game->myMaster;
    player->cards.clear();
    for (const std::string& id : team) {
        CardSprite* card = CardSprite::create(id, true);
        card->setCardBase(game->getTargetIndexCardBase(id));
        card->lv = level;
        card->initDatafromLv(false);
        player->cards.pushBack(card);
    }
    player->nature.fill(elements);
    player->curTeamIndex = 0;
    player->setTeams({makeArmy(player, team, std::vector<int>(teamSize, level))});
    player->fightWithCurrentTeam();
}

}  // namespace

int randomFrom(int low, int high) {
    return GameMath::getInstance()->getRand(low, high);
}

Sides prepareBattle(const Battle::Opponent& opponent) {
    CGameData* game = CGameData::getInstance();
    Sides sides;
    Master* enemy = game->enemyMaster;
    game->isPvpAiFight = bool(opponent.player);
    if (opponent.player) {
        game->fightType = unreportedFightType;
        createOpponentPlayer(enemy, opponent.player);
    } else if (opponent.room.empty()) {
        prepareStage(opponent.city, opponent.stage);
    } else {
        const Room room = findRoom(opponent.city, opponent.floor, opponent.room);
        if (!room.exists()) return {.fault = "there is no such challenge room"};
        enterRoom(room);
        sides.room = room.name();
        enemy->setArmy(makeArmy(enemy, room.team, room.levels));
        strengthenEnemy(room.strength);
    }
    for (const CardSprite* card : game->myMaster->army->cards) sides.ownTeam.push_back(card->id);
    for (const CardSprite* card : enemy->army->cards) sides.enemyTeam.push_back(card->id);
    return sides;
}

Sides prepareRandomBattle(RandomKind kind) {
    CGameData* game = CGameData::getInstance();
    const int level = randomFrom(1, highestLevel), favour = randomFrom(0, 3), elements = randomFrom(0, 100);
    game->isPvpAiFight = kind == RandomKind::Duel;
    // Sets the favour of all cards in this battle, because new cards copy it from this table.
    for (CardBase* card : game->allCardBase) card->favor = favour;

    Sides sides;
    sides.ownTeam = randomTeam();
    sides.enemyTeam = randomTeam(sides.ownTeam);
    std::vector<int> enemyLevels(teamSize, level);
    const Room room = kind == RandomKind::ChallengeRoom ? findRandomRoom() : Room();
    if (room.exists()) {
        enterRoom(room);
        sides.room = room.name();
        sides.enemyTeam = room.team;
        enemyLevels = room.levels;
    } else {
        game->fightType = unreportedFightType;
        game->currentCityId = "0";
    }
    replacePlayersCards(sides.ownTeam, level, elements);
    game->enemyMaster->nature.fill(elements);
    game->enemyMaster->setArmy(makeArmy(game->enemyMaster, sides.enemyTeam, enemyLevels));
    return sides;
}

}  // namespace battlesetup
