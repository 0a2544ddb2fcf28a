// The player and the list of all cases for tests that send every kind of request to the server.
#include "RequestCases.h"

// City 0 is conquered and is the capital, city 1 is being conquered, and city 2 can be opened. The player
// owns four copies of card 1, and has seen card 5 without owning it.
const char* const grownPlayer = R"({
    "lv":20, "exp":1672, "stamina":98, "coin":50000, "diamond":5000, "heroSoul":9000, "invade_jeton":500,
    "nature_remain":5, "capital_city":"0",
    "items":{"gachacoin_item":2, "gachadiamond_item":2, "arenaticket_item":1, "elementrefresh_item":1},
    "cards":{"1_card":{"num":4, "lv":3}, "5_card":{"num":0}},
    "cities":{
        "0":{"status":2, "cur_conquer":9, "jeton":400, "reputation":60, "reputation_lv":1, "floors":{
            "1":{"status":1, "claims":3, "rooms":{"1":{"status":1}, "2":{}, "3":{}, "4":{}, "5":{}}},
            "2":{}, "3":{}, "4":{}}},
        "1":{"status":1, "cur_conquer":1},
        "2":{}}})";

const std::vector<RequestCase> requestCases = [] {
    std::vector<RequestCase> all;
    for (const auto& part :
         {playerRequests(), cityRequests(), arenaRequests(), rivalRequests(), rewardRequests()}) {
        all.insert(all.end(), part.begin(), part.end());
    }
    return all;
}();
