#include "RequestCases.h"

namespace {

// Members of requests. A battle's end must name the same type and city as its start.
constexpr const char* winReplay = R"({"dungeon_type":"replay","win":true,"city_id":"0"})";
constexpr const char* firstCity = R"({"city_id":"0"})";
constexpr const char* firstFloor = R"({"city_id":"0","floor":"1"})";
constexpr const char* secondFloor = R"({"city_id":"0","floor":"2","consume_type":"coin"})";

// Changes to the player.
constexpr const char* firstCityIsNotConquered = R"({"cities": {"0": {"status": 1}}})";

}  // namespace

// Test cases for the requests about cities: battles against the computer, challenge floors and the capital.
//
// Each case starts with a player of level 20, who has 98 stamina, 50000 coins and 5000 diamonds, and applies
// the changes in `situation`. The server must then send at least `reply`, in which null stands for a missing
// member. After the further changes in `refusedWhen` (`always` stands for none), it must refuse the same
// request. A case without `reply` tests only the refusal. Times are seconds since 1970, and the test's clock
// starts at 1700046000.
//
// A conquered city has challenge floors, and each floor has five rooms and a chest. The requests and records
// contain these numbers:
//
//     "status"       0: closed; 1: open; 2: the city is conquered, the floor completed or the room passed
//     "score"        of a passed room; 1: without the extra goal; 2: with it
//     "cur_conquer"  the next stage of a city
//     "battle"       the battle that has started; "stamina" is what the player has paid for it
//
// The chest of a floor refills every eight hours. The server stores how often it can be opened as "claims"
// and the time of the next refill as "refill", but sends them as "remian_award_cnt" and
// "fresh_award_cnt_time". It stores the floors of a city as "floors", but sends them as "challenge".
const std::vector<RequestCase>& cityRequests() {
    static const std::vector<RequestCase> cases = {
        // The start of a battle
        {.rule = "A battle for a new city takes stamina and saves the team",
         .path = "api/dungeon/start",
         .members = R"({"dungeon_type":"conquer","city_id":"1","team_index":0,"buff_city":"0",)"
                    R"("new_team":["1_card","2_card","",""]})",
         .reply = R"({"data": {"enemy_team": ["53_card", "2_card", "53_card"], "enemy_lv": [3, 3, 3],
                     "enemy_favor": 1, "enemy_nature": 5},
                 "update_userInfo": {"stamina": 92, "lv": 20,
                     "teams": {"0": [["1_card", "2_card", "", ""], "0"]}}})",
         .refusedWhen = R"({"stamina": 1})"},
        {.rule = "Only battles that the player has won can be replayed",
         .path = "api/dungeon/start",
         .members = R"({"dungeon_type":"replay","floor":"4","city_id":"0","team_index":0,"buff_city":"0",)"
                    R"("new_team":["1_card","2_card","",""]})",
         .reply = R"({"data": {"enemy_team": ["53_card", "59_card"]},
                 "update_userInfo": {"stamina": 93}})",
         .refusedWhen = R"({"cities": {"0": {"cur_conquer": 4}}})"},
        {.rule = "If stamina was already below its maximum, the time of the next point stays the same",
         .path = "api/dungeon/start",
         .situation = R"({"stamina": 50, "next_recover_stamina_time": 1700046290})",
         .members = R"({"dungeon_type":"replay","floor":"3","city_id":"0","team_index":0,"buff_city":"0",)"
                    R"("new_team":["1_card","2_card","",""]})",
         .reply = R"({"update_userInfo": {"next_recover_stamina_time": 1700046290}})"},
        {.rule = "All cards of the team must belong to the player",
         .path = "api/dungeon/start",
         .situation = R"({"cities": {"0": {"floors": {"1": {"rooms": {"2": {"status": 1}}}}}}})",
         .members = R"({"dungeon_type":"challenge","floor":"1","room":"2","city_id":"0","team_index":0,)"
                    R"("buff_city":"0","new_team":["1_card","2_card","",""]})",
         .refusedWhen = R"({"cards": {"2_card": {"num": 0}}})"},
        {.rule = "A room is closed after the player has passed it",
         .path = "api/dungeon/start",
         .members = R"({"dungeon_type":"challenge","floor":"1","room":"1","city_id":"0","team_index":0,)"
                    R"("buff_city":"0","new_team":["1_card","2_card","",""]})",
         .reply = R"({"data": {"enemy_team": ["53_card", "5000_card", "53_card", "59_card"],
                     "enemy_lv": [3, 3, 3, 3]}, "update_userInfo": {"stamina": 92}})",
         .refusedWhen = R"({"cities": {"0": {"floors": {"1": {"rooms": {"1": {"status": 2}}}}}}})"},

        // The end of a battle
        {.rule = "A victory pays, opens the next stage and counts for the daily task to fight battles",
         .path = "api/dungeon/end",
         .situation = R"({"dailyTasks": [{"task": 7, "current": 3}],
                 "battle": {"type": "conquer", "city": "1", "stage": 1, "stamina": 6,
                     "team": ["1_card", "1_card", "", ""]}})",
         .members = R"({"dungeon_type":"conquer","win":true,"city_id":"1"})",
         .reply = R"({"data": {"exp": 16, "coin": 105, "heroSoul": 51, "0_city_reputation": 3},
                 "update_userInfo": {"coin": 50105,
                     "cities": {"0": {"reputation": 63}, "1": {"cur_conquer": 2}},
                     "cards": {"1_card": {"exp": 1}}, "info_daily_tasks": [{"current": 4, "total": 5}]}})",
         .refusedWhen = R"({"battle": {"type": ""}})",
         .errorCode = RequestCase::sendsToLogin},
        {.rule = "A report about an older battle is refused",
         .path = "api/dungeon/end",
         .situation = R"({"battle": {"type": "replay", "city": "0", "stage": 4, "stamina": 5,
                     "number": 2}})",
         .members = R"({"dungeon_type":"replay","win":true,"city_id":"0","battle":1})",
         .refusedWhen = RequestCase::always,
         .errorCode = RequestCase::sendsToLogin},
        {.rule = "A replay pays half",
         .path = "api/dungeon/end",
         .situation = R"({"battle": {"type": "replay", "city": "0", "stage": 1, "stamina": 5,
                     "team": ["1_card", "", "", ""]}})",
         .members = winReplay,
         .reply = R"({"data": {"exp": 6, "coin": 32, "heroSoul": 7}})"},
        {.rule = "A new level brings 20 stamina and an element point",
         .path = "api/dungeon/end",
         .situation = R"({"exp": 1839,
                 "battle": {"type": "replay", "city": "0", "stage": 1, "stamina": 5,
                     "team": ["1_card", "", "", ""]}})",
         .members = winReplay,
         .reply = R"({"update_userInfo": {"lv": 21, "stamina": 118, "nature_remain": 6}})"},
        {.rule = "One battle can finish two daily tasks",
         .path = "api/dungeon/end",
         .situation = R"({"dailyTasks": [{"task": 0, "current": 2}, {"task": 7, "current": 4}],
                 "battle": {"type": "replay", "city": "0", "stage": 1, "stamina": 5,
                     "team": ["1_card", "", "", ""]}})",
         .members = winReplay,
         .reply = R"({"update_userInfo": {"diamond": 5020,
                     "daily_task_award": {"diamond": 20, "coin": 300}}})"},
        // The player gets no letter, because this is not their first defeat. So there are no new "flags".
        {.rule = "A defeat returns 4 of 5 points of stamina, and counts for the task to fight five battles",
         .path = "api/dungeon/end",
         .situation = R"({"stamina": 50, "next_recover_stamina_time": 1800000000,
                 "counts": {"defeats": 1}, "dailyTasks": [{"task": 7, "current": 4}],
                 "battle": {"type": "replay", "city": "0", "stage": 4, "stamina": 5,
                     "team": ["1_card", "", "", ""]}})",
         .members = R"({"dungeon_type":"replay","win":false,"city_id":"0"})",
         .reply = R"({"data": {"exp": 2},
                 "update_userInfo": {"daily_task_award": {"diamond": 10}, "stamina": 54, "exp": 1674,
                     "cards": null, "flags": null}})",
         .refusedWhen = R"({"battle": {"city": "1"}})",
         .errorCode = RequestCase::sendsToLogin},
        {.rule = "A victory without the extra goal pays no diamonds",
         .path = "api/dungeon/end",
         .situation = R"({"battle": {"type": "challenge", "city": "0", "floor": "1", "room": "3",
                     "team": ["1_card", "", "", ""]}})",
         .members = R"({"dungeon_type":"challenge","win":true,"get_ext_award":false,"city_id":"0"})",
         .reply = R"({"data": {"exp": 12, "coin": 160, "heroSoul": 20, "diamond": null},
                 "update_userInfo": {"cities": {"0": {"challenge": {"1": {
                     "rooms": {"3": {"status": 2, "score": 1}}}}}}}})"},
        {.rule = "A victory with the extra goal pays a diamond and opens the next room",
         .path = "api/dungeon/end",
         .situation = R"({"dailyTasks": [{"task": 1, "current": 1}],
                 "battle": {"type": "challenge", "city": "0", "floor": "1", "room": "1",
                     "team": ["1_card", "", "", ""]}})",
         .members = R"({"dungeon_type":"challenge","win":true,"get_ext_award":true,"city_id":"0"})",
         .reply = R"({"data": {"exp": 12, "coin": 120, "heroSoul": 20, "diamond": 1,
                     "0_city_reputation": 8},
                 "update_userInfo": {"daily_task_award": {"diamond": 10},
                     "cities": {"0": {"challenge": {"1": {
                         "rooms": {"1": {"status": 2, "score": 2}, "2": {"status": 1}}}}}}}})",
         .refusedWhen = R"({"battle": {"type": "conquer"}})",
         .errorCode = RequestCase::sendsToLogin},

        // Challenge floors of a conquered city
        {.rule = "The player can pay to reset a floor",
         .path = "api/dungeon/refresh_challenge_floor",
         .situation = R"({"cities": {"0": {"floors": {"1": {
                     "status": 2, "rooms": {"1": {"status": 2, "score": 1}}}}}}})",
         .members = firstCity,
         .reply = R"({"update_userInfo": {"diamond": 4980,
                     "cities": {"0": {"challenge": {"1": {"status": 1, "rooms": {"1": {"status": 1}}}}}}}})",
         .refusedWhen = R"({"diamond": 0})"},
        {.rule = "Only floors of conquered cities can be reset",
         .path = "api/dungeon/refresh_challenge_floor",
         .members = firstCity,
         .refusedWhen = firstCityIsNotConquered},
        {.rule = "A floor can be opened after the floor before it was completed",
         .path = "api/dungeon/unlock_challenge_floor",
         .situation = R"({"cities": {"0": {"floors": {"1": {"status": 2}}}}})",
         .members = secondFloor,
         .reply = R"({"update_userInfo": {"coin": 48000,
                     "cities": {"0": {"challenge": {"2": {
                         "status": 1, "remian_award_cnt": 3, "rooms": {"1": {"status": 1}}}}}}}})",
         .refusedWhen = R"({"cities": {"0": {"floors": {"1": {"status": 1}}}}})"},
        {.rule = "A floor whose chest was opened still counts as completed",
         .path = "api/dungeon/unlock_challenge_floor",
         .situation = R"({"cities": {"0": {"floors": {"1": {"claims": 2, "refill": 1700050000}}}}})",
         .members = secondFloor,
         .reply = R"({"update_userInfo": {"coin": 48000,
                     "cities": {"0": {"challenge": {"2": {"status": 1}}}}}})"},
        {.rule = "The player can look into the chests of a conquered city",
         .path = "api/dungeon/show_challenge_floor_award",
         .members = firstFloor,
         .reply = R"({"data": {"award": {"coin": 400, "heroSoul": 100, "diamond": 10}}})",
         .refusedWhen = firstCityIsNotConquered},
        {.rule = "A passed room can be opened again until its extra goal has been reached",
         .path = "api/dungeon/refresh_challenge_room",
         .situation = R"({"cities": {"0": {"floors": {"1": {"rooms": {"3": {"status": 2, "score": 1}}}}}}})",
         .members = R"({"city_id":"0","floor":"1","room":"3"})",
         .reply = R"({"update_userInfo": {"diamond": 4995,
                     "cities": {"0": {"challenge": {"1": {"rooms": {"3": {"status": 1}}}}}}}})",
         .refusedWhen = R"({"cities": {"0": {"floors": {"1": {"rooms": {"3": {"score": 2}}}}}}})"},
        {.rule = "Opening the chest of a completed floor takes one of three claims and resets the floor",
         .path = "api/dungeon/get_challenge_floor_award",
         .situation = R"({"cities": {"0": {"floors": {"1": {
                     "status": 2, "rooms": {"1": {"status": 2}, "2": {"status": 2}}}}}}})",
         .members = firstFloor,
         .reply = R"({"data": {"award": {"coin": 400, "diamond": 10}},
                 "update_userInfo": {"diamond": 5010,
                     "cities": {"0": {"challenge": {"1": {
                         "status": 1, "remian_award_cnt": 2,
                         "rooms": {"1": {"status": 1}, "2": {"status": 0}}}}}}}})",
         .refusedWhen = R"({"cities": {"0": {"floors": {"1": {"claims": 0, "refill": 1800000000}}}}})"},
        {.rule = "The chest of a floor stays closed until all rooms are passed",
         .path = "api/dungeon/get_challenge_floor_award",
         .members = firstFloor,
         .refusedWhen = RequestCase::always},
        {.rule = "A refilled chest can be opened, and refills again eight hours after the last refill",
         .path = "api/dungeon/get_challenge_floor_award",
         .situation = R"({"cities": {"0": {"floors": {"1": {
                     "status": 2, "claims": 0, "refill": 1700045000}}}}})",
         .members = firstFloor,
         .reply = R"({"update_userInfo": {"cities": {"0": {"challenge": {"1": {
                     "remian_award_cnt": 0, "fresh_award_cnt_time": 1700073800}}}}}})"},

        // New cities and the capital
        {.rule = "A new city costs coins and needs a certain level",
         .path = "api/city/open_city",
         .members = R"({"city_id":"2"})",
         .reply = R"({"update_userInfo": {"coin": 48000,
                     "cities": {"2": {"status": 1, "cur_conquer": 1}, "3": {"status": 0}}}})",
         .refusedWhen = R"({"lv": 5})"},
        {.rule = "Only a conquered city can be the capital",
         .path = "api/city/set_capital",
         .situation = R"({"capital_city": ""})",
         .members = firstCity,
         .reply = R"({"update_userInfo": {"capital_city": "0", "city_award": {"coin": 1}}})",
         .refusedWhen = firstCityIsNotConquered},
        {.rule = "The capital gives coins and tokens once a day",
         .path = "api/city/get_city_award",
         .reply = R"({"data": {"login_awards": [{"type": "city", "award": {"coin": 400}}]},
                 "update_userInfo": {"coin": 50400, "cities": {"0": {"jeton": 410}}}})",
         .refusedWhen = R"({"cityAwardOn": 20231115})"},
    };
    return cases;
}
