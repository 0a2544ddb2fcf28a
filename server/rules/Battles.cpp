// The battles against the computer: the three battles of the tutorial, the conquest of a city stage by stage,
// the replay of a conquered stage, and the challenge rooms of a conquered city.
#include "rules/Battles.h"

#include <algorithm>
#include <charconv>

#include "rules/BattleRewards.h"
#include "rules/Challenges.h"
#include "rules/Fame.h"
#include "rules/Guides.h"
#include "rules/Mails.h"
#include "rules/OpenBattle.h"
#include "rules/Purse.h"
#include "rules/Stamina.h"
#include "rules/Tasks.h"
#include "rules/Teams.h"

namespace {

const std::string firstCity = "0";
// The tutorial battles are stages -7, -6 and -5 of the first city.
constexpr int firstTutorialStage = -7, tutorialBattles = 3;

// The types of battles, as the client calls them.
constexpr std::string_view conquest = "conquer", replay = "replay", challenge = "challenge";

// --- The table rows of battles

const Json& stageOf(const Turn& turn, const std::string& city, int stage) {
    return turn.tables["conquer_config"][city][std::to_string(stage)];
}

// Returns the row of a stage or a challenge room. The two tables use different names: the reward is called
// "_award" in the first and "award" in the second, for example.
const Json& rowOf(const Turn& turn, const Battle& battle) {
    return battle.type == challenge ? roomOf(turn.tables, battle.city, battle.floor, battle.room)
                                    : stageOf(turn, battle.city, battle.stage);
}

const Json& awardOf(const Turn& turn, const Battle& battle) {
    return rowOf(turn, battle)[battle.type == challenge ? "award" : "_award"];
}

bool isTutorial(const Battle& battle) {
    return battle.type == conquest && battle.stage < 1;
}

// In the challenge room "The Long Night", the player fights with a team from the story.
bool isLongNight(const Battle& battle) {
    return battle.type == challenge && battle.city == firstCity && battle.floor == "1" && battle.room == "1";
}

// Tells the client that a city is at another stage than the stored one. The client uses this stage to find
// the story of a battle.
void showStage(Turn& turn, const std::string& city, int stage) {
    turn.update.set("cities", Json::object({{city, Json::object({{"cur_conquer", stage}})}}));
}

// --- Starting a battle

// True if a request for a conquest starts a battle of the tutorial. Other conquests do not send a room.
bool asksForTutorial(const Turn& turn) {
    return turn.player.newbie_step < tutorialDone && turn.request.has("room");
}

// Returns the stage that a request names, or nothing if the text is not a number. The client sends the stage
// of a tutorial battle as "room" and that of a replay as "floor". It sends none for the next stage of a
// conquest, which the server knows.
std::optional<int> stageIn(const std::string& text) {
    int stage = 0;
    const char* end = text.data() + text.size();
    const bool isNumber = !text.empty() && std::from_chars(text.data(), end, stage).ptr == end;
    return isNumber ? std::optional(stage) : std::nullopt;
}

void describeEnemies(Turn& turn, const Json& team, const Json& levels, const Json& favour,
                     const Json& nature) {
    turn.data.set("enemy_team", team)
        .set("enemy_lv", levels)
        .set("enemy_favor", favour)
        .set("enemy_nature", nature);
}

// The last step of starting a battle in a city.
void prepareStage(Turn& turn, Battle& battle) {
    const Json& stage = rowOf(turn, battle);
    require(stage.isObject(), "There is no such battle.");
    const std::vector<int> levels(stage["_enemy"].size(), stage["_lv"].integer());
    describeEnemies(turn, stage["_enemy"], levels, stage["_favor"], stage["_nature"]);
    battle.stamina = stage["stamina"].integer();
}

// Starts a tutorial battle that the player has unlocked.
void startTutorial(Turn& turn, Battle& battle) {
    const int wonBattles = turn.player.newbie_step;  // 0 to 2 during the tutorial battles
    const int lastUnlocked = firstTutorialStage + wonBattles;
    const auto stage = stageIn(turn.text("room"));
    const bool isUnlocked = stage && *stage >= firstTutorialStage && *stage <= lastUnlocked;
    require(isUnlocked && wonBattles < tutorialBattles, "Win the battle before it first.");
    battle.city = firstCity;
    battle.stage = *stage;
    prepareStage(turn, battle);
    const bool hasStory = battle.stage != firstTutorialStage;
    if (hasStory) showStage(turn, firstCity, battle.stage);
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
    battle.stage = stageIn(turn.text("floor")).value_or(0);
    require(battle.stage >= 1, "There is no such battle.");  // not a number, or a tutorial battle
    require(city != turn.player.cities.end() && battle.stage < city->second.cur_conquer,
            "Win this battle first.");
    prepareStage(turn, battle);
}

void startRoom(Turn& turn, Battle& battle) {
    battle.floor = turn.text("floor");
    battle.room = turn.text("room");
    requireOpenRoom(turn, battle);
    const Json& room = rowOf(turn, battle);
    Json team = Json::list(), levels = Json::list();
    for (const Json& enemy : room["enemy"].items()) {
        team.add(enemy[0]);
        levels.add(enemy[1]);
    }
    describeEnemies(turn, team, levels, room["enemy_favor"], room["enemy_nature"]);
    battle.stamina = room["stamina"].integer();
}

// --- Ending a battle

// A victory unlocks the next tutorial battle even if the player closes the game before seeing the result. The
// third victory ends the tutorial. Each reward is paid only once, even if the battle is repeated.
void endTutorial(Turn& turn, const Battle& battle, bool hasWon) {
    showStage(turn, firstCity, 1);  // the conquest of the city begins with this stage
    const int number = battle.stage - firstTutorialStage + 1;
    int& lastPaidBattle = turn.player.counts["guided"];
    if (!hasWon || lastPaidBattle >= number) return;
    lastPaidBattle = number;
    giveAndReport(turn, awardOf(turn, battle));
    int& step = turn.player.newbie_step;  // the number of won battles, or `tutorialDone`
    step = number == tutorialBattles ? tutorialDone : std::max(step, number);
}

void giveCapitalReputation(Turn& turn, const Battle& battle) {
    const std::string& capital = turn.player.capital_city;
    if (capital.empty()) return;
    const int reputation = turn.tables.server("battle")["reputation"][battle.type].integer();
    giveReputation(turn, reputation);
    turn.data.set(capital + "_city_reputation", reputation);
}

void conquerCity(Turn& turn, const std::string& id, City& city) {
    city.status = City::conquered;
    createFloors(city, turn.tables);
    // The common cards of this city can now be summoned.
    for (const std::string& card : turn.tables.cards(
             [&](const CardInfo& info) { return std::to_string(info.camp) == id && info.quality <= 1; })) {
        turn.player.cards.try_emplace(card);
    }
    sendConquestMail(turn, id);
}

void winStage(Turn& turn, const Battle& battle) {
    City& city = turn.player.cities[battle.city];
    const bool isNextStage = city.status == City::conquering && city.cur_conquer == battle.stage;
    if (!isNextStage) throw ImpossibleRequest("This battle is already over.");
    giveAndReport(turn, awardOf(turn, battle));
    give(turn, rowOf(turn, battle)["box_award"]);  // not reported, because the client shows it from its table
    ++city.cur_conquer;
    if (!stageOf(turn, battle.city, city.cur_conquer).isObject()) conquerCity(turn, battle.city, city);
}

void winReplay(Turn& turn, const Battle& battle) {
    const double share = turn.tables.server("battle")["replay_share"].number();
    giveAndReport(turn, partOf(awardOf(turn, battle), share));
}

void winRoom(Turn& turn, const Battle& battle) {
    Json award = awardOf(turn, battle);
    const bool isExtraDue = completeRoom(turn, battle, turn.flag("get_ext_award"));
    if (isExtraDue) addAward(award, rowOf(turn, battle)["ext_award"]);
    giveAndReport(turn, award);
}

// A defeat costs only a part of the battle's stamina, and the player gets the same experience per point of
// stamina as for a victory. Giving up is therefore no faster way to the next level.
void loseBattle(Turn& turn, const Battle& battle) {
    const int spent = staminaLostByDefeat(turn, battle);
    const int fullExperience = awardOf(turn, battle)["exp"].integer();
    const int experience = battle.stamina > 0 ? fullExperience * spent / battle.stamina : 0;
    giveAndReport(turn, Json::object({{"exp", experience}}));
    giveStamina(turn, battle.stamina - spent);
    int& defeats = turn.player.counts["defeats"];
    ++defeats;
    if (defeats == 1) sendMail(turn, "first_defeat");
}

// --- The types of battles after the tutorial

struct BattleType {
    std::string_view name;
    void (*start)(Turn&, Battle&);
    void (*win)(Turn&, const Battle&);
    const char* deed;  // what a victory counts as for tasks
};
constexpr BattleType battleTypes[] = {{conquest, startConquest, winStage, "battle_won"},
                                      {replay, startReplay, winReplay, "battle_won"},
                                      {challenge, startRoom, winRoom, "room_won"}};

const BattleType& typeOf(const Battle& battle) {
    const auto type = std::ranges::find(battleTypes, battle.type, &BattleType::name);
    if (type == std::end(battleTypes)) throw ImpossibleRequest("There is no such battle.");
    return *type;
}

void endAfterTutorial(Turn& turn, const Battle& battle, bool hasWon) {
    const BattleType& type = typeOf(battle);
    countBattle(turn, battle, hasWon);
    if (!hasWon) return loseBattle(turn, battle);
    countDeed(turn, type.deed);
    giveCapitalReputation(turn, battle);
    type.win(turn, battle);
}

}  // namespace

void startBattle(Turn& turn) {
    Battle battle;
    battle.type = turn.text("dungeon_type");
    battle.city = turn.text("city_id");
    battle.team = requestedTeam(turn);
    const BattleType& type = typeOf(battle);
    if (battle.type == conquest && asksForTutorial(turn)) {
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
    // Tutorial battles may be won within seconds, so `isWon` would reject some of these victories.
    if (isTutorial(battle)) return endTutorial(turn, battle, turn.flag("win"));
    if (battle.city != turn.text("city_id")) throw ImpossibleRequest("This battle is already over.");
    endAfterTutorial(turn, battle, isWon(turn, battle));
}
