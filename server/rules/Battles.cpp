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
constexpr int guidedSteps = 3;

void describeEnemies(Turn& turn, const Json& team, int level, const Json& favour, const Json& nature) {
    Json levels = Json::list();
    for (std::size_t i = 0; i < team.size(); ++i) levels.add(level);
    turn.data.set("enemy_team", team)
        .set("enemy_lv", levels)
        .set("enemy_favor", favour)
        .set("enemy_nature", nature);
}

const Json& stageOf(const Turn& turn, const std::string& city, int stage) {
    return turn.tables["conquer_config"][city][std::to_string(stage)];
}

void meetStage(Turn& turn, Battle& battle) {
    const Json& stage = stageOf(turn, battle.city, battle.stage);
    require(stage.isObject(), "There is no such battle.");
    describeEnemies(turn, stage["_enemy"], stage["_lv"].integer(), stage["_favor"], stage["_nature"]);
    battle.stamina = stage["stamina"].integer();
}

// The client looks up the story before a guided battle under the city's stage: it is told the guided one for
// as long as the battle lasts, and the stored one stays.
void startGuided(Turn& turn, Battle& battle) {
    battle.city = firstCity;
    int step = std::min(turn.player.newbie_step, guidedSteps - 1);
    while (step >= 0 && turn.text("room") != std::to_string(step - 7)) --step;
    require(turn.player.newbie_step < guidedSteps && step >= 0, "Win the battle before it first.");
    battle.stage = step - 7;
    meetStage(turn, battle);
    if (battle.stage > -7) {
        turn.update.set("cities", Json::object({{firstCity, Json::object({{"cur_conquer", battle.stage}})}}));
    }
}

void startConquest(Turn& turn, Battle& battle) {
    const auto city = turn.player.cities.find(battle.city);
    require(city != turn.player.cities.end() && city->second.status == City::conquering,
            "This city is not being conquered.");
    battle.stage = city->second.cur_conquer;
    meetStage(turn, battle);
}

void startReplay(Turn& turn, Battle& battle) {
    const auto city = turn.player.cities.find(battle.city);
    const std::string& stage = turn.text("floor");
    for (battle.stage = 1; std::to_string(battle.stage) != stage; ++battle.stage) {
        require(stageOf(turn, battle.city, battle.stage).isObject(), "There is no such battle.");
    }
    require(city != turn.player.cities.end() && battle.stage < city->second.cur_conquer,
            "Win this battle first.");
    meetStage(turn, battle);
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
    turn.data.set("enemy_team", team)
        .set("enemy_lv", levels)
        .set("enemy_favor", room["enemy_favor"])
        .set("enemy_nature", room["enemy_nature"]);
    battle.stamina = room["stamina"].integer();
}

// The long night is fought by a team that its story prescribes.
bool hasPrescribedTeam(const Battle& battle) {
    return battle.type == "challenge" && battle.city == firstCity && battle.floor == "1" &&
           battle.room == "1";
}

bool isGuided(const Battle& battle) {
    return battle.type == "conquer" && battle.stage < 1;
}

void addReputation(Turn& turn, const char* type) {
    const std::string& capital = turn.player.capital_city;
    if (capital.empty()) return;
    const int reputation = turn.tables.server("battle")["reputation"][type].integer();
    giveReputation(turn, reputation);
    turn.data.set(capital + "_city_reputation", reputation);
}

void conquerCity(Turn& turn, const std::string& id, City& city) {
    city.status = City::conquered;
    openFloors(city, turn.tables);
    // Its common people can be summoned from now on.
    for (const std::string& card : turn.tables.cards(
             [&](const CardInfo& info) { return std::to_string(info.camp) == id && info.quality <= 1; })) {
        turn.player.cards.try_emplace(card);
    }
    thankFor(turn, id);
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

// Experience for the stamina that stays spent, as much for each as a victory gives: nobody rises faster by
// giving up.
void lose(Turn& turn, const Battle& battle, const Json& award) {
    const int spent = std::min(battle.stamina, turn.tables.server("battle")["lost_stamina_kept"].integer());
    giveForBattle(turn,
                  Json::object({{"exp", spent > 0 ? award["exp"].integer() * spent / battle.stamina : 0}}));
    giveStamina(turn, battle.stamina - spent);
    if (turn.player.counts["defeats"]++ == 0) sendMail(turn, "first_defeat");
}

// Each victory leads to the next guided battle, also for whoever does not see its end, and the third ends the
// guide. Awards are paid once, however often a battle is begun anew.
void endGuided(Turn& turn, const Battle& battle, bool isWon) {
    turn.update.set("cities", Json::object({{firstCity, Json::object({{"cur_conquer", 1}})}}));
    const int step = battle.stage + 7;
    int& paid = turn.player.counts["guided"];
    if (!isWon || paid > step) return;
    paid = step + 1;
    giveForBattle(turn, stageOf(turn, battle.city, battle.stage)["_award"]);
    turn.player.newbie_step =
        paid == guidedSteps ? guidedBattlesAreOver : std::max(turn.player.newbie_step, paid);
}

void endOrdinary(Turn& turn, const Battle& battle, bool isWon) {
    const bool isRoom = battle.type == "challenge";
    const Json& award =
        isRoom ? turn.tables["challenge_config"][battle.city][battle.floor]["rooms"][battle.room]["award"]
               : stageOf(turn, battle.city, battle.stage)["_award"];
    countBattle(turn, battle, isWon);
    if (!isWon) return lose(turn, battle, award);
    countDeed(turn, isRoom ? "room_won" : "battle_won");
    addReputation(turn, battle.type.c_str());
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
    if (battle.type == "conquer" && turn.player.newbie_step < guidedBattlesAreOver &&
        turn.request.has("room")) {
        startGuided(turn, battle);
    } else if (battle.type == "conquer") {
        startConquest(turn, battle);
    } else if (battle.type == "replay") {
        startReplay(turn, battle);
    } else if (battle.type == "challenge") {
        startRoom(turn, battle);
    } else {
        reject("There is no such battle.");
    }
    if (hasPrescribedTeam(battle)) {
        battle.team = {};  // his own heroes stay at home, and win nothing there
    } else if (!isGuided(battle)) {
        saveTeam(turn, turn.integer("team_index"), battle.team, turn.text("buff_city"));
    }
    beginBattle(turn, std::move(battle));
}

void endBattle(Turn& turn) {
    const Battle battle = takeBattle(turn, turn.text("dungeon_type").c_str());
    if (!isGuided(battle) && battle.city != turn.text("city_id")) reject("This battle is already over.");
    if (isGuided(battle)) {
        endGuided(turn, battle, turn.flag("win"));
    } else {
        endOrdinary(turn, battle, isWon(turn, battle));
    }
    turn.isBattleOver = true;
}
