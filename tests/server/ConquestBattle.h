#pragma once

#include <gtest/gtest.h>

#include "TestServer.h"

// The battles that conquer a city, stage by stage. New players first fight three lessons, which belong to no
// city and have negative numbers.

constexpr int firstLesson = -7, secondLesson = -6, thirdLesson = -5;

inline Json startBattle(TestClient& client, const Json& place) {
    Json request = Json::parse(R"({"dungeon_type":"conquer","team_index":0,"buff_city":"0",
        "new_team":["1_card","","",""]})");
    request.merge(place);
    return client.ask("api/dungeon/start", request);
}
inline Json startLesson(TestClient& client, int lesson) {
    return startBattle(client, Json::object({{"room", std::to_string(lesson)}, {"city_id", ""}}));
}
// Starts a battle for the next stage of a city.
inline Json startNextStage(TestClient& client, const char* city) {
    return startBattle(client, Json::object({{"city_id", city}}));
}

// Reports a victory in the current battle.
inline Json reportVictory(TestClient& client, const char* city = "") {
    return client.ask("api/dungeon/end",
                      Json::object({{"dungeon_type", "conquer"}, {"win", true}, {"city_id", city}}));
}

inline void winLesson(TestClient& client, int lesson) {
    startLesson(client, lesson);
    EXPECT_GT(reportVictory(client)["data"]["exp"].integer(), 0);
    const int lessonsDone = lesson - firstLesson + 1;
    client.ask("api/charactor/set_newbie_step", Json::object({{"step", lessonsDone}}));
}
inline void finishTutorial(TestClient& client) {
    for (int lesson : {firstLesson, secondLesson, thirdLesson}) winLesson(client, lesson);
}
