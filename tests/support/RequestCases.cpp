// The player and the list of all cases for tests that send every kind of request to the server.
#include "RequestCases.h"

#include <map>
#include <stdexcept>
#include <string_view>

#include "ServerProcess.h"

namespace {

// The values of "@name" in the player's record and in the test cases.
const std::map<std::string, std::string> values = {
    {"me", "@me"},  // the player's uid, which the client inserts later

    // The player's belongings at the start
    {"exp", "1672"},  // just enough for level 20
    {"expForNextLevel", "1840"},
    {"stamina", "98"},
    {"coins", "50000"},
    {"diamonds", "5000"},
    {"souls", "9000"},
    {"elementPoints", "5"},
    {"packs", "2"},         // of each kind
    {"warTokens", "500"},   // for the shop of the city war
    {"cityTokens", "400"},  // for the shop of the first city
    {"reputation", "60"},   // in the first city

    // Times in seconds since 1970
    {"now", std::to_string(testNoon)},
    {"farFuture", "1800000000"},
    {"today", "20231115"},  // the date of `now`

    // The "status" of a city
    {"closed", "0"},
    {"conquering", "1"},
    {"conquered", "2"},

    // The "status" of a challenge floor, and of a room on such a floor
    {"locked", "0"},
    {"open", "1"},
    {"completed", "2"},
    {"passed", "2"},
    // The "score" of a passed room
    {"withoutExtraGoal", "1"},
    {"withExtraGoal", "2"},

    // The "status" of a slot for chests, in addition to "locked"
    {"empty", "1"},
    {"waiting", "2"},  // contains a chest, which the player has to unlock
    {"running", "3"},  // contains a chest, which can be opened at "can_get_time"
    {"ready", "4"},

    // The "status" of an attack on the player's city
    {"lost", "0"},
    {"held", "1"},

    // The "step" of a run in the Arena
    {"noRun", "0"},
    {"firstPick", "1"},
    {"secondPick", "2"},
    {"thirdPick", "3"},
    {"fourthPick", "4"},
    {"fighting", "5"},
    {"over", "6"},
    {"fourPicks", R"(["1_card", "2_card", "5_card", "3_card"])"},

    // Daily tasks
    {"winThreeBattles", "0"},  // against the computer, outside the Arena
    {"winTwoRooms", "1"},
    {"finishTwoDuels", "2"},
    {"winTwoArenaBattles", "3"},
    {"levelUpOneCard", "5"},
    {"fightFiveBattles", "7"},  // of any kind

    // The record of a started battle, and the team in the request that starts one
    {"replay",
     R"({"type": "replay", "city": "0", "stage": 1, "stamina": 5, "team": ["1_card", "", "", ""]})"},
    {"teamWithFlag", R"("team_index":0,"buff_city":"0","new_team":["1_card","2_card","",""])"},
};

// Removes all leading characters of this kind from a text, and returns them.
std::string takeAll(std::string_view characters, std::string_view& text) {
    const std::string taken(text.substr(0, text.find_first_not_of(characters)));
    text.remove_prefix(taken.size());
    return taken;
}

// Removes the unit "h" or "min" from the beginning of a text. Returns its seconds, or 1 without a unit.
long takeUnit(std::string_view& text) {
    const struct {
        std::string_view name;
        long seconds;
    } units[] = {{"min", 60}, {"h", 3600}};
    for (const auto& unit : units) {
        if (!text.starts_with(unit.name)) continue;
        text.remove_prefix(unit.name.size());
        return unit.seconds;
    }
    return 1;
}

// Removes "coins", "coins-800" or "now+25min" from the beginning of a text, and returns its value.
std::string takeValue(std::string_view& text) {
    const std::string name = takeAll("abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ", text);
    const auto found = values.find(name);
    if (found == values.end()) throw std::invalid_argument("There is no value for @" + name + ".");
    const std::string difference = takeAll("+-0123456789", text);
    if (difference.empty()) return found->second;
    return std::to_string(std::stol(found->second) + std::stol(difference) * takeUnit(text));
}

std::string withValues(std::string_view text) {
    std::string result;
    for (auto at = text.find('@'); at != text.npos; at = text.find('@')) {
        result += text.substr(0, at);
        text.remove_prefix(at + 1);
        result += takeValue(text);
    }
    return result.append(text);
}

}  // namespace

// City 0 is conquered and is the capital, city 1 is being conquered, and city 2 can be opened. The player
// owns four copies of card 1, and has seen card 5 without owning it.
const std::string grownPlayer = withValues(R"({
    "lv":20, "exp":@exp, "stamina":@stamina, "coin":@coins, "diamond":@diamonds, "heroSoul":@souls,
    "invade_jeton":@warTokens, "nature_remain":@elementPoints, "capital_city":"0",
    "items":{"gachacoin_item":@packs, "gachadiamond_item":@packs, "arenaticket_item":1,
        "elementrefresh_item":1},
    "cards":{"1_card":{"num":4, "lv":3}, "5_card":{"num":0}},
    "cities":{
        "0":{"status":@conquered, "cur_conquer":9, "jeton":@cityTokens, "reputation":@reputation,
            "reputation_lv":1, "floors":{
                "1":{"status":@open, "claims":3,
                    "rooms":{"1":{"status":@open}, "2":{}, "3":{}, "4":{}, "5":{}}},
                "2":{}, "3":{}, "4":{}}},
        "1":{"status":@conquering, "cur_conquer":1},
        "2":{}}})");

const std::vector<RequestCase> requestCases = [] {
    std::vector<RequestCase> all;
    for (const auto& part : {playerRequests(), battleRequests(), cityRequests(), arenaRequests(),
                             rivalRequests(), rewardRequests(), chestRequests(), shopRequests()}) {
        all.insert(all.end(), part.begin(), part.end());
    }
    for (RequestCase& test : all) {
        for (std::string* text : {&test.situation, &test.members, &test.reply, &test.refusedWhen}) {
            *text = withValues(*text);
        }
    }
    return all;
}();
