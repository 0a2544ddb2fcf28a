/*
 * Builds a list of cases as plain text: the player's state before a request, the members sent, the
 * expected reply and a change with which the server refuses the request. Shared constants and one
 * helper supply the texts that several cases need. Words with "@" stand for values and are not
 * valid JSON, so they must be replaced before a text is parsed. Amounts are relative to such
 * values: `@coins-2000` expects a price of 2000, whatever the player owns. The cases share no
 * state, and what a case leaves out keeps the default of its type.
 */
#include "RequestCases.h"

namespace {

// Members of requests
constexpr const char* firstCity = R"({"city_id":"0"})";
// Used both for looking into a chest and for opening it, so the two requests differ only in their
// path.
constexpr const char* firstFloor = R"({"city_id":"0","floor":"1"})";
// Opening the second floor depends on the state of the first one, so the cases with these members
// change floor 1 and expect floor 2 in the reply. Paying with "coin" is why they expect 2000 coins
// less.
constexpr const char* secondFloor = R"({"city_id":"0","floor":"2","consume_type":"coin"})";

// Changes to the player
constexpr const char* firstCityIsNotConquered = R"({"cities": {"0": {"status": @conquering}}})";
// The player has taken one of the three rewards.
constexpr const char* openedChest = R"({"claims": 2, "refill": @now+1h})";

// The change must be a complete JSON object with its own braces. It uses the names of the record,
// so the floors are under "floors" here, while the replies have them under "challenge".
std::string changeToFirstFloor(const std::string& change) {
    // The text before the change opens four objects, and the four braces after it close them. For
    // example, `{"status": @open}` becomes `{"cities": {"0": {"floors": {"1": {"status":
    // @open}}}}}`.
    return R"({"cities": {"0": {"floors": {"1": )" + change + "}}}}";
}

}  // namespace

// Test cases for the requests about cities, the capital and the challenge floors.
//
// Each conquered city has four challenge floors, and each floor has five rooms and a chest. The chest
// contains up to three rewards and gets a new one every eight hours. Some members have different names in the
// record and in the reply:
//
//     "floors", "challenge"             the challenge floors of a city
//     "claims", "remian_award_cnt"      the number of rewards in a chest
//     "refill", "fresh_award_cnt_time"  the time of the next reward
std::vector<RequestCase> cityRequests() {
    // The designators must keep the order in which `RequestCase` declares its members, or this
    // does not compile. A reply names only what its rule is about: the second case for unlocking a
    // floor leaves out the rewards and rooms that the first one lists. Opening a full chest leaves
    // 3 - 1 = 2 rewards, and the rooms start again, with the first open and the second locked. In
    // the last case, the empty chest was due for a reward at `@now-1h`. Taking it leaves 0 again,
    // and the next one is due eight hours after that time, at `@now+7h`.
    return {
        // New cities and the capital
        {.rule = "A new city costs coins and needs a certain level",
         .path = "api/city/open_city",
         .members = R"({"city_id":"2"})",
         .reply = R"({"update_userInfo": {"coin": @coins-2000,
                     "cities": {"2": {"status": @conquering, "cur_conquer": 1}, "3": {"status": @closed}}}})",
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
                 "update_userInfo": {"coin": @coins+400, "cities": {"0": {"jeton": @cityTokens+10}}}})",
         .refusedWhen = R"({"cityAwardOn": @today})"},

        // Challenge floors
        {.rule = "A floor can be opened after the floor before it was completed",
         .path = "api/dungeon/unlock_challenge_floor",
         .situation = changeToFirstFloor(R"({"status": @completed})"),
         .members = secondFloor,
         .reply = R"({"update_userInfo": {"coin": @coins-2000, "cities": {"0": {"challenge": {
                     "2": {"status": @open, "remian_award_cnt": 3, "rooms": {"1": {"status": @open}}}}}}}})",
         .refusedWhen = changeToFirstFloor(R"({"status": @open})")},
        {.rule = "A floor whose chest was opened still counts as completed",
         .path = "api/dungeon/unlock_challenge_floor",
         .situation = changeToFirstFloor(openedChest),
         .members = secondFloor,
         .reply = R"({"update_userInfo": {"coin": @coins-2000, "cities": {"0": {"challenge": {
                     "2": {"status": @open}}}}}})"},
        {.rule = "The player can pay to reset the first floor",
         .path = "api/dungeon/refresh_challenge_floor",
         .situation = changeToFirstFloor(
             R"({"status": @completed, "rooms": {"1": {"status": @passed, "score": @withoutExtraGoal}}})"),
         .members = firstCity,
         .reply = R"({"update_userInfo": {"diamond": @diamonds-20, "cities": {"0": {"challenge": {
                     "1": {"status": @open, "rooms": {"1": {"status": @open}}}}}}}})",
         .refusedWhen = R"({"diamond": 0})"},
        {.rule = "Only floors of conquered cities can be reset",
         .path = "api/dungeon/refresh_challenge_floor",
         .members = firstCity,
         .refusedWhen = firstCityIsNotConquered},
        {.rule = "A passed room can be opened again until its extra goal has been reached",
         .path = "api/dungeon/refresh_challenge_room",
         .situation =
             changeToFirstFloor(R"({"rooms": {"3": {"status": @passed, "score": @withoutExtraGoal}}})"),
         .members = R"({"city_id":"0","floor":"1","room":"3"})",
         .reply = R"({"update_userInfo": {"diamond": @diamonds-5, "cities": {"0": {"challenge": {
                     "1": {"rooms": {"3": {"status": @open}}}}}}}})",
         .refusedWhen = changeToFirstFloor(R"({"rooms": {"3": {"score": @withExtraGoal}}})")},

        // The chests of the floors
        {.rule = "The player can look into the chests of a conquered city",
         .path = "api/dungeon/show_challenge_floor_award",
         .members = firstFloor,
         .reply = R"({"data": {"award": {"coin": 400, "heroSoul": 100, "diamond": 10}}})",
         .refusedWhen = firstCityIsNotConquered},
        {.rule = "Opening the chest of a completed floor takes one of three rewards and resets the floor",
         .path = "api/dungeon/get_challenge_floor_award",
         .situation = changeToFirstFloor(
             R"({"status": @completed, "rooms": {"1": {"status": @passed}, "2": {"status": @passed}}})"),
         .members = firstFloor,
         .reply = R"({"data": {"award": {"coin": 400, "diamond": 10}},
                 "update_userInfo": {"diamond": @diamonds+10, "cities": {"0": {"challenge": {
                     "1": {"status": @open, "remian_award_cnt": 2,
                         "rooms": {"1": {"status": @open}, "2": {"status": @locked}}}}}}}})",
         .refusedWhen = changeToFirstFloor(R"({"claims": 0, "refill": @farFuture})")},
        {.rule = "The chest of a floor stays closed until all rooms are passed",
         .path = "api/dungeon/get_challenge_floor_award",
         .members = firstFloor,
         .refusedWhen = RequestCase::always},
        {.rule = "A refilled chest can be opened, and refills again eight hours after the last time",
         .path = "api/dungeon/get_challenge_floor_award",
         .situation = changeToFirstFloor(R"({"status": @completed, "claims": 0, "refill": @now-1h})"),
         .members = firstFloor,
         .reply = R"({"update_userInfo": {"cities": {"0": {"challenge": {
                     "1": {"remian_award_cnt": 0, "fresh_award_cnt_time": @now+7h}}}}}})"},
    };
}
