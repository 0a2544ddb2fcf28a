#pragma once

#include "TestServer.h"

// The battles that conquer a city, stage by stage. New players first fight three lessons, which belong to no
// city.

constexpr const char* firstLesson = "-7";
constexpr const char* secondLesson = "-6";
constexpr const char* thirdLesson = "-5";

inline Json startBattle(TestClient& client, const Json& place) {
    Json request = Json::parse(R"({"dungeon_type":"conquer","team_index":0,"buff_city":"0",
        "new_team":["1_card","","",""]})");
    request.merge(place);
    return client.ask("api/dungeon/start", request);
}
inline Json startLesson(TestClient& client, const char* lesson) {
    return startBattle(client, Json::object({{"room", lesson}, {"city_id", ""}}));
}
// Starts a battle for the next stage of a city.
inline Json startNextStage(TestClient& client, const char* city) {
    return startBattle(client, Json::object({{"city_id", city}}));
}

// Reports a victory in the battle that has been started last.
inline Json reportVictory(TestClient& client, const char* city = "") {
    return client.ask("api/dungeon/end",
                      Json::object({{"dungeon_type", "conquer"}, {"win", true}, {"city_id", city}}));
}
