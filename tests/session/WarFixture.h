#pragma once

#include "SessionTest.h"
#include "engine/base/Format.h"

// A player of the city war, in which players raid each other's cities.
class WarFixture : public SessionTest {
protected:
    static constexpr const char* warrior =
        R"({"lv":20,"coin":9000,"diamond":500,"stamina":90,"capital_city":"0",
        "cards":{"1_card":{"num":2,"lv":4},"2_card":{"num":1},"3_card":{"num":1}},
        "teams":[{"cards":["1_card","2_card","3_card",""],"flag":"0"}]})";

    // Logs in a new player and returns their uid. `patch` changes the player's record first.
    std::string startAs(const std::string& patch = "{}") {
        logInAs({guidesSeen(), warrior, withCity("0", CityStatus::Conquered), patch});
        return game->myMaster->uid;
    }
    void continueAs(const std::string& uid) {
        game->myMaster->uid = uid;
        logInAgain();
    }
    void openWar() {
        requests->send_CityWarInfo();
        awaitWar();
    }
    static void awaitWar() {
        awaitStage(Stage::CityWar);
        awaitShown(searchVictimButton);
    }
    static void searchVictim() {
        tap(searchVictimButton);
        awaitShown(raidButton);
    }
    void fight(Outcome outcome) {
        awaitStage(Stage::TeamFormation);
        startFight();
        reportFight(outcome);
        seeResult(outcome);
        awaitWar();
    }
};
