#include "Parse/GameRecords.h"

#include "Parse/Json.h"

ChallengeAward ChallengeAttribute::getChallengeAwardByJson(Json json) {
    ChallengeAward result;
    json.get("heroSoul", result.heroSoul);
    json.get("exp", result.exp);
    json.get("coin", result.coin);
    json.get("diamond", result.diamond);
    json.get("reputation", result.reputation);
    auto readPairs = [&](const char* name, std::vector<TypeNUM>& list) {
        for (Json pair : json[name].items()) {
            if (pair.isArray()) list.push_back({pair[1].number(), pair[0].text()});
        }
    };
    readPairs("card", result.cards);
    readPairs("item", result.items);
    return result;
}

// If the reply contains any rooms, the record lists all five. Rooms that are missing from the reply are
// marked as unknown, and rooms without details as locked.
void ChallengeUserData::buildSelfByJson(Json floor, const std::string& floorKey) {
    id = floorKey;
    status = floor["status"].number();
    floor.get("remian_award_cnt", remainAwardCnt);
    floor.get("fresh_award_cnt_time", freshAwardCntTime);
    Json states = floor["rooms"];
    if (!states.isObject()) return;
    for (const char* key : {"1", "2", "3", "4", "5"}) {
        Json state = states[key];
        ChallengeRoom room;
        if (state) room = {.status = ChallengeStatus::Locked, .score = 0};
        if (state.isObject()) {
            state.get("status", room.status);
            state.get("score", room.score);
        }
        rooms[key] = room;
    }
}
