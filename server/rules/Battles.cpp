// The battles against the computer: the three battles of the tutorial, the conquest of a city stage by stage,
// the replay of a conquered stage, and the challenge rooms of a conquered city. Each type has a function that
// starts a battle and one for a victory.
#include "rules/Battles.h"

#include <algorithm>
#include <charconv>

#include "rules/BattleRewards.h"
#include "rules/Challenges.h"
#include "rules/Fame.h"
#include "rules/Mails.h"
#include "rules/OpenBattle.h"
#include "rules/Purse.h"
#include "rules/Stamina.h"
#include "rules/Tasks.h"
#include "rules/Teams.h"

namespace {

const std::string firstCity = "0";

// Returns the table row of a stage, or null if the city has no such stage.
const Json& stageOf(const Turn& turn, const std::string& city, int stage) {
    return turn.tables["conquer_config"][city][std::to_string(stage)];
}

const Json& stageOf(const Turn& turn, const Battle& battle) {
    return stageOf(turn, battle.city, battle.stage);
}

const Json& awardOf(const Turn& turn, const Battle& battle) {
    if (battle.type == Battle::challenge) return roomOf(turn.tables, battle)["award"];
    return stageOf(turn, battle)["_award"];
}

std::optional<int> numberIn(const std::string& text) {
    int number = 0;
    const char* end = text.data() + text.size();
    const auto result = std::from_chars(text.data(), end, number);
    const bool isNumber = result.ec == std::errc() && result.ptr == end;
    return isNumber ? std::optional(number) : std::nullopt;
}

void describeEnemies(Turn& turn, const Json& team, const Json& levels, const Json& favour,
                     const Json& nature) {
    turn.data.set("enemy_team", team)
        .set("enemy_lv", levels)
        .set("enemy_favor", favour)
        .set("enemy_nature", nature);
}

// Adds the enemies of a stage to the reply, and sets the price of the battle.
void prepareStage(Turn& turn, Battle& battle) {
    const Json& stage = stageOf(turn, battle);
    require(stage.isObject(), "There is no such battle.");
    const std::vector<int> levels(stage["_enemy"].size(), stage["_lv"].integer());
    describeEnemies(turn, stage["_enemy"], levels, stage["_favor"], stage["_nature"]);
    battle.stamina = stage["stamina"].integer();
}

// --- The tutorial

// For the client, the tutorial battles are conquests, too. They are stages -7, -6 and -5 of the first city.
constexpr int firstTutorialStage = -7, tutorialBattles = 3;

bool isTutorial(const Battle& battle) {
    return battle.type == Battle::conquest && battle.stage < 1;
}

// True if a request for a conquest starts a tutorial battle. Other conquest requests contain no room.
bool asksForTutorial(const Turn& turn) {
    return turn.player.newbie_step < tutorialDone && turn.request.has("room");
}

// Sends the stage whose story the client should show. It can differ from the player's stored stage.
void sendStageForStory(Turn& turn, const std::string& city, int stage) {
    turn.update.set("cities", Json::object({{city, Json::object({{"cur_conquer", stage}})}}));
}

void startTutorial(Turn& turn, Battle& battle) {
    const int step = turn.player.newbie_step;
    const auto stage = numberIn(turn.text("room"));
    const bool isUnlocked = stage && *stage >= firstTutorialStage && *stage <= firstTutorialStage + step;
    require(isUnlocked && step < tutorialBattles, "Win the battle before it first.");
    battle.city = firstCity;
    battle.stage = *stage;
    prepareStage(turn, battle);
    const bool hasStory = battle.stage != firstTutorialStage;
    if (hasStory) sendStageForStory(turn, firstCity, battle.stage);
}

// A victory unlocks the next tutorial battle even if the player closes the game before seeing the result. The
// third victory ends the tutorial.
void endTutorial(Turn& turn, const Battle& battle) {
    sendStageForStory(turn, firstCity, 1);  // the conquest of the city begins with this stage
    const bool hasWon = turn.flag("win");   // not `isWon`, because these battles can be won within seconds
    const int number = battle.stage - firstTutorialStage + 1;  // from 1 to 3
    // Each reward is paid only once. `newbie_step` does not show which ones have been paid, because the
    // client changes it, too.
    int& lastPaidBattle = turn.player.counts["guided"];  // 0 if none was paid
    if (!hasWon || lastPaidBattle >= number) return;
    lastPaidBattle = number;
    giveAndReport(turn, awardOf(turn, battle));
    int& step = turn.player.newbie_step;
    step = number == tutorialBattles ? tutorialDone : std::max(step, number);
}

// --- The stages of a city

void startConquest(Turn& turn, Battle& battle) {
    const auto city = turn.player.cities.find(battle.city);
    require(city != turn.player.cities.end() && city->second.status == City::conquering,
            "This city is not being conquered.");
    battle.stage = city->second.cur_conquer;
    prepareStage(turn, battle);
}

void conquerCity(Turn& turn, const std::string& id, City& city) {
    city.status = City::conquered;
    createFloors(city, turn.tables);
    // The common cards of this city can now be summoned.
    const auto isCommonHere = [&](const CardInfo& card) {
        constexpr int commonQuality = 1;
        return std::to_string(card.camp) == id && card.quality <= commonQuality;
    };
    for (const std::string& card : turn.tables.cards(isCommonHere)) turn.player.cards.try_emplace(card);
    sendConquestMail(turn, id);
}

void winConquest(Turn& turn, const Battle& battle) {
    City& city = turn.player.cities[battle.city];
    const bool isNextStage = city.status == City::conquering && city.cur_conquer == battle.stage;
    requirePossible(isNextStage, "This battle is already over.");
    giveAndReport(turn, awardOf(turn, battle));
    give(turn, stageOf(turn, battle)["box_award"]);  // not sent, because the client has the same table
    ++city.cur_conquer;
    const bool hasNextStage = stageOf(turn, battle.city, city.cur_conquer).isObject();
    if (!hasNextStage) conquerCity(turn, battle.city, city);
}

void startReplay(Turn& turn, Battle& battle) {
    const auto city = turn.player.cities.find(battle.city);
    const auto stage = numberIn(turn.text("floor"));  // despite its name, this is the stage
    require(stage && *stage >= 1, "There is no such battle.");
    battle.stage = *stage;
    require(city != turn.player.cities.end() && battle.stage < city->second.cur_conquer,
            "Win this battle first.");
    prepareStage(turn, battle);
}

void winReplay(Turn& turn, const Battle& battle) {
    const double share = turn.tables.server("battle")["replay_share"].number();
    giveAndReport(turn, partOf(awardOf(turn, battle), share));
}

// --- The challenge rooms of a city

void startRoom(Turn& turn, Battle& battle) {
    battle.floor = turn.text("floor");
    battle.room = turn.text("room");
    requireOpenRoom(turn, battle);
    const Json& room = roomOf(turn.tables, battle);
    Json team = Json::list(), levels = Json::list();
    for (const Json& enemy : room["enemy"].items()) {
        team.add(enemy[0]);
        levels.add(enemy[1]);
    }
    describeEnemies(turn, team, levels, room["enemy_favor"], room["enemy_nature"]);
    battle.stamina = room["stamina"].integer();
}

// In the challenge room "The Long Night", the player fights with a team from the story.
bool isLongNight(const Battle& battle) {
    return battle.type == Battle::challenge && battle.city == firstCity && battle.floor == "1" &&
           battle.room == "1";
}

void winRoom(Turn& turn, const Battle& battle) {
    Json award = awardOf(turn, battle);
    const bool isExtraDue = completeRoom(turn, battle, turn.flag("get_ext_award"));
    if (isExtraDue) addAward(award, roomOf(turn.tables, battle)["ext_award"]);
    giveAndReport(turn, award);
}

// --- All battles after the tutorial

struct BattleType {
    std::string_view name;
    void (*start)(Turn&, Battle&);
    void (*win)(Turn&, const Battle&);
    const char* victory;  // the name under which tasks count a victory
};
constexpr BattleType battleTypes[] = {{Battle::conquest, startConquest, winConquest, "battle_won"},
                                      {Battle::replay, startReplay, winReplay, "battle_won"},
                                      {Battle::challenge, startRoom, winRoom, "room_won"}};

const BattleType& typeOf(const Battle& battle) {
    const auto type = std::ranges::find(battleTypes, battle.type, &BattleType::name);
    requirePossible(type != std::end(battleTypes), "There is no such battle.");
    return *type;
}

void giveCapitalReputation(Turn& turn, const Battle& battle) {
    const std::string& capital = turn.player.capital_city;
    if (capital.empty()) return;
    const int reputation = turn.tables.server("battle")["reputation"][battle.type].integer();
    giveReputation(turn, reputation);
    turn.data.set(capital + "_city_reputation", reputation);
}

// A defeat costs only part of the battle's stamina, and brings the same share of the experience for a first
// victory.
void loseBattle(Turn& turn, const Battle& battle) {
    const int lostStamina = staminaLostByDefeat(turn, battle);
    const int fullExperience = awardOf(turn, battle)["exp"].integer();
    const int experience = battle.stamina > 0 ? fullExperience * lostStamina / battle.stamina : 0;
    giveAndReport(turn, Json::object({{"exp", experience}}));
    giveStamina(turn, battle.stamina - lostStamina);  // the player paid the full price at the start
    int& defeats = turn.player.counts["defeats"];
    ++defeats;
    if (defeats == 1) sendMail(turn, "first_defeat");
}

}  // namespace

void startBattle(Turn& turn) {
    Battle battle;
    battle.type = turn.text("dungeon_type");
    battle.city = turn.text("city_id");
    battle.team = requestedTeam(turn);
    const BattleType& type = typeOf(battle);
    if (battle.type == Battle::conquest && asksForTutorial(turn)) {
        startTutorial(turn, battle);
    } else {
        type.start(turn, battle);
    }
    if (isLongNight(battle)) {
        battle.team = {};  // the player's own cards do not take part, so they gain no favour
    } else if (!isTutorial(battle)) {
        saveTeam(turn, turn.integer("team_index"), battle.team, turn.text("buff_city"));
    }
    beginBattle(turn, std::move(battle));
}

void endBattle(Turn& turn) {
    const Battle battle = takeBattle(turn, turn.text("dungeon_type").c_str());
    turn.isBattleOver = true;
    if (isTutorial(battle)) return endTutorial(turn, battle);
    requirePossible(battle.city == turn.text("city_id"), "This battle is already over.");
    const BattleType& type = typeOf(battle);
    const bool hasWon = isWon(turn, battle);
    countBattle(turn, battle, hasWon);
    if (!hasWon) return loseBattle(turn, battle);
    countDeed(turn, type.victory);
    giveCapitalReputation(turn, battle);
    type.win(turn, battle);
}

// The client reports each tutorial step when it is completed.
void setNewbieStep(Turn& turn) {
    const int step = turn.integer("step");
    int& stored = turn.player.newbie_step;
    require(step >= 0 && step <= tutorialDone && step <= stored + 1, "One step after the other.");
    stored = std::max(stored, step);
}
