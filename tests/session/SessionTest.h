#pragma once

#include <gtest/gtest.h>

#include <string>

#include "Ear.h"
#include "LayoutNames.h"
#include "NetWork/RequestData.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "ServerControl.h"
#include "SimulatedUser.h"
#include "host/Headless.h"
#include "host/NewPlayer.h"

class PlayLayer;

enum class Outcome { Victory, Defeat };

// Changes to a player's record, for `logInAs` and `change`: {"cities":{"1":{"status":1,"cur_conquer":2}}}.
// The first stage of a city is stage 1.
std::string withCity(const char* city, CityStatus::Value status);
std::string withCity(const char* city, CityStatus::Value status, int nextStage);

// Plays the whole game, which runs without a window and is connected to a real server.
//
// `SimulatedUser` touches the screen, `ServerControl` makes the server misbehave, and this class logs in,
// opens screens and fights. A failed ASSERT throws, so it ends the whole test even if it is in a helper
// function.
class Player : public SimulatedUser, public ServerControl {
public:
    explicit Player(ServerProcess& server);
    ~Player();

    // --- Logging in
    // Creates a player who has finished the tutorial battles. The patches change the player's record first.
    void logInAs(std::initializer_list<std::string> patches);
    // Changes the player's record and logs in again, so that the game reads it.
    void changeAndLogIn(const std::string& patch);

    // --- Opening screens
    static void open(enum_LyaerStage stage);
    void openCity(const char* city, enum_LyaerStage stage);
    static void skipStory(int next);  // until the next screen (`Stage`) is open
    void openTeamForStage();          // the first stage of the first city
    // Taps through all screens before this type of fight (`FightType`). On the ladder, the computer soon
    // replaces the missing opponent.
    void openTeamForFight(int type);

    // --- Fighting
    static void pressStart(const char* button = startButton);  // on the team screen
    static void startFight();  // from the team screen until the battle has begun
    static void awaitBattle();
    static PlayLayer* battle();              // null if no battle is on the screen
    void endBattle(Outcome outcome);         // removes all cards of the loser
    void reportFight(Outcome outcome);       // tells the server this result, although the battle is not over
    static void seeResult(Outcome outcome);  // opens the result screen, then closes it and its awards
    // Skips the animations of a result and closes all messages until the team screen is open again.
    static void returnToTeam();
    static void awaitEndOfTaskReminder();  // on the team screen

    // Changes a player's record so that they can start every type of fight: the first city is conquered, and
    // one room of its challenge is open. The second city is being conquered, and the arena's draft is
    // complete.
    static constexpr const char* traveller = R"({"lv":20,"coin":9000,"diamond":500,"stamina":90,
        "capital_city":"0","cards":{"1_card":{"num":2,"lv":4},"2_card":{"num":1},"3_card":{"num":1}},
        "teams":[{"cards":["1_card","2_card","3_card",""],"flag":"0"}],
        "cities":{"0":{"status":2,"cur_conquer":9,"floors":{"1":{"status":1,"claims":3,
            "rooms":{"1":{"status":1},"2":{},"3":{},"4":{},"5":{}}},"2":{},"3":{},"4":{}}},
            "1":{"status":1,"cur_conquer":2}},
        "pve":{"step":5,"picks":["1_card","2_card","3_card","6_card"]}})";

    void killAndRestartServer(const std::function<void()>& whileItIsDown = [] {});

private:
    std::string httpAddress() const;

    Headless session;

public:  // after `session`, which sets the folder in which these objects store their files
    RequestData* requests = RequestData::getInstance();
    CGameData* game = CGameData::getInstance();
};

struct OwnServer {
    ServerProcess ownServer;
};

class SessionTest : public testing::Test, protected OwnServer, protected Player {
protected:
    SessionTest() : Player(ownServer) {}
};
