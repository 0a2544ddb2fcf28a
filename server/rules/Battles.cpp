#include "rules/Battles.h"

#include <algorithm>

#include "rules/Challenges.h"
#include "rules/Fame.h"
#include "rules/Guides.h"
#include "rules/Mails.h"
#include "rules/OpenBattle.h"
#include "rules/Purse.h"
#include "rules/Tasks.h"
#include "rules/Teams.h"

namespace {

const std::string firstCity = "0";
// The tutorial battles are stages -7, -6 and -5 of the first city.
constexpr int firstTutorialStage = -7, tutorialBattles = 3;

void describeEnemies(Turn& turn, const Json& team, const Json& levels, const Json& favour,
                     const Json& nature) {
    turn.data.set("enemy_team", team)
        .set("enemy_lv", levels)
        .set("enemy_favor", favour)
        .set("enemy_nature", nature);
}

const Json& stageOf(const Turn& turn, const std::string& city, int stage) {
    return turn.tables["conquer_config"][city][std::to_string(stage)];
}

void prepareStage(Turn& turn, Battle& battle) {
    const Json& stage = stageOf(turn, battle.city, battle.stage);
    require(stage.isObject(), "There is no such battle.");
    const std::vector<int> levels(stage["_enemy"].size(), stage["_lv"].integer());
    describeEnemies(turn, stage["_enemy"], levels, stage["_favor"], stage["_nature"]);
    battle.stamina = stage["stamina"].integer();
}

// Starts a tutorial battle that the player has unlocked. The client finds the story of a battle by the
// current stage of the city, so the reply contains the stage of this battle. The stored stage does not
// change.
void startTutorial(Turn& turn, Battle& battle) {
    battle.city = firstCity;
    const int wonBattles = turn.player.newbie_step;
    int stage = firstTutorialStage;
    while (stage < 0 && std::to_string(stage) != turn.text("room")) ++stage;
    const bool isUnlocked = wonBattles < tutorialBattles && stage <= firstTutorialStage + wonBattles;
    require(isUnlocked, "Win the battle before it first.");
    battle.stage = stage;
    prepareStage(turn, battle);
    if (battle.stage != firstTutorialStage) {
        turn.update.set("cities", Json::object({{firstCity, Json::object({{"cur_conquer", battle.stage}})}}));
    }
}

void startConquest(Turn& turn, Battle& battle) {
    const auto city = turn.player.cities.find(battle.city);
    require(city != turn.player.cities.end() && city->second.status == City::conquering,
            "This city is not being conquered.");
    battle.stage = city->second.cur_conquer;
    prepareStage(turn, battle);
}

void startReplay(Turn& turn, Battle& battle) {
    const auto city = turn.player.cities.find(battle.city);
    const std::string& stage = turn.text("floor");
    for (battle.stage = 1; std::to_string(battle.stage) != stage; ++battle.stage) {
        require(stageOf(turn, battle.city, battle.stage).isObject(), "There is no such battle.");
    }
    require(city != turn.player.cities.end() && battle.stage < city->second.cur_conquer,
            "Win this battle first.");
    prepareStage(turn, battle);
}

void startRoom(Turn& turn, Battle& battle) {
    battle.floor = turn.text("floor");
    battle.room = turn.text("room");
    const Json& room = enterRoom(turn, battle.city, battle.floor, battle.room);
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
    return battle.type == "challenge" && battle.city == firstCity && battle.floor == "1" &&
           battle.room == "1";
}

bool isTutorial(const Battle& battle) {
    return battle.type == "conquer" && battle.stage < 1;
}

void giveCapitalReputation(Turn& turn, const char* type) {
    const std::string& capital = turn.player.capital_city;
    if (capital.empty()) return;
    const int reputation = turn.tables.server("battle")["reputation"][type].integer();
    giveReputation(turn, reputation);
    turn.data.set(capital + "_city_reputation", reputation);
}

void conquerCity(Turn& turn, const std::string& id, City& city) {
    city.status = City::conquered;
    openFloors(city, turn.tables);
    // The common cards of this city can now be summoned.
    for (const std::string& card : turn.tables.cards(
             [&](const CardInfo& info) { return std::to_string(info.camp) == id && info.quality <= 1; })) {
        turn.player.cards.try_emplace(card);
    }
    sendConquestMail(turn, id);
}

void winStage(Turn& turn, const Battle& battle) {
    City& city = turn.player.cities[battle.city];
    if (city.status != City::conquering || city.cur_conquer != battle.stage) {
        reject("This battle is already over.");
    }
    const Json& stage = stageOf(turn, battle.city, battle.stage);
    giveForBattle(turn, stage["_award"]);
    give(turn, stage["box_award"]);
    ++city.cur_conquer;
    if (!stageOf(turn, battle.city, city.cur_conquer).isObject()) conquerCity(turn, battle.city, city);
}

void winRoom(Turn& turn, const Battle& battle) {
    const Json& room = turn.tables["challenge_config"][battle.city][battle.floor]["rooms"][battle.room];
    Json award = room["award"];
    if (passRoom(turn, battle, turn.flag("get_ext_award"))) addAward(award, room["ext_award"]);
    giveForBattle(turn, award);
}

// A defeat costs only a part of the battle's stamina, and the player gets the same experience per point of
// stamina as for a victory. Giving up is therefore no faster way to the next level.
void loseBattle(Turn& turn, const Battle& battle, const Json& award) {
    const int spent = std::min(battle.stamina, turn.tables.server("battle")["lost_stamina_kept"].integer());
    const int experience = spent > 0 ? award["exp"].integer() * spent / battle.stamina : 0;
    giveForBattle(turn, Json::object({{"exp", experience}}));
    giveStamina(turn, battle.stamina - spent);
    int& defeats = turn.player.counts["defeats"];
    ++defeats;
    if (defeats == 1) sendMail(turn, "first_defeat");
}

// A victory unlocks the next tutorial battle even if the player closes the game before seeing the result. The
// third victory ends the tutorial. Each reward is paid only once, even if the battle is repeated.
void endTutorial(Turn& turn, const Battle& battle, bool isWon) {
    turn.update.set("cities", Json::object({{firstCity, Json::object({{"cur_conquer", 1}})}}));
    const int number = battle.stage - firstTutorialStage + 1;
    int& paid = turn.player.counts["guided"];  // the last battle whose reward has been paid
    if (!isWon || paid >= number) return;
    paid = number;
    giveForBattle(turn, stageOf(turn, battle.city, battle.stage)["_award"]);
    turn.player.newbie_step =
        paid == tutorialBattles ? tutorialDone : std::max(turn.player.newbie_step, paid);
}

void endOrdinary(Turn& turn, const Battle& battle, bool isWon) {
    const bool isRoom = battle.type == "challenge";
    const Json& award =
        isRoom ? turn.tables["challenge_config"][battle.city][battle.floor]["rooms"][battle.room]["award"]
               : stageOf(turn, battle.city, battle.stage)["_award"];
    countBattle(turn, battle, isWon);
    if (!isWon) return loseBattle(turn, battle, award);
    countDeed(turn, isRoom ? "room_won" : "battle_won");
    giveCapitalReputation(turn, battle.type.c_str());
    if (isRoom) return winRoom(turn, battle);
    if (battle.type == "conquer") return winStage(turn, battle);
    giveForBattle(turn, partOf(award, turn.tables.server("battle")["replay_share"].number()));
}

}  // namespace

void startBattle(Turn& turn) {
    Battle battle;
    battle.type = turn.text("dungeon_type");
    battle.city = turn.text("city_id");
    battle.team = requestedTeam(turn);
    const bool isInTutorial = turn.player.newbie_step < tutorialDone && turn.request.has("room");
    if (battle.type == "conquer" && isInTutorial) {
        startTutorial(turn, battle);
    } else if (battle.type == "conquer") {
        startConquest(turn, battle);
    } else if (battle.type == "replay") {
        startReplay(turn, battle);
    } else if (battle.type == "challenge") {
        startRoom(turn, battle);
    } else {
        reject("There is no such battle.");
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
    if (!isTutorial(battle) && battle.city != turn.text("city_id")) reject("This battle is already over.");
    if (isTutorial(battle)) {
        endTutorial(turn, battle, turn.flag("win"));
    } else {
        endOrdinary(turn, battle, isWon(turn, battle));
    }
    turn.isBattleOver = true;
}
