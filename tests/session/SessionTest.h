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

// Gives access to one of the game's singletons. It is looked up at each use, because the game deletes some of
// them when it restarts.
template <class Singleton>
struct Current {
    Singleton* operator->() const { return Singleton::getInstance(); }
    operator Singleton*() const { return Singleton::getInstance(); }
};

// Plays the whole game, which runs without a window and is connected to a real server.
//
// `SimulatedUser` touches the screen, `ServerControl` runs the server and makes it misbehave, and this class
// logs in, opens screens and fights.
class Player : public SimulatedUser, public ServerControl {
public:
    Player();                            // starts a server, too
    Player(int httpPort, int chatPort);  // joins a server that another process has started
    ~Player();

    static constexpr Current<CGameData> game{};
    static constexpr Current<RequestData> requests{};

    // --- Logging in
    // Creates a player who has finished the tutorial battles. The patches change the player's record first.
    static void logInAs(std::initializer_list<std::string> patches);
    // Changes the player's record and logs in again, so that the game reads it.
    void changeAndLogIn(const std::string& patch);
    // Presses the login button and waits for the next screen or for a message.
    static void pressLogin();

    // --- Opening screens
    static void open(enum_LyaerStage stage);
    static void openCity(const char* city, enum_LyaerStage stage);
    static void skipStory(int next);  // until the next screen (`Stage`) is open
    static void openTeamForStage();   // the first stage of the first city
    // Taps through all screens before this type of fight (`FightType`). On the ladder, the computer soon
    // replaces the missing opponent.
    static void openTeamForFight(int type);

    // --- Fighting
    static void pressStart(const char* button = startButton);  // on the team screen
    static void startFight();  // from the team screen until the battle has begun
    static void awaitBattle();
    static PlayLayer* battle();              // null if no battle is on the screen
    static void endBattle(Outcome outcome);  // removes all cards of the loser
    // Reports this result to the server while the battle is still running.
    static void reportFight(Outcome outcome);
    static void seeResult(Outcome outcome);  // opens the result screen, then closes it and its awards
    // Skips the animations of a result and closes all messages until the team screen is open again.
    static void returnToTeam();
    static void awaitEndOfTaskReminder();  // on the team screen

    // --- Awards
    static void closeAward();  // waits until it is shown
    // Claims the reward of a finished arena run on the team screen, and returns how much gold it contains.
    static int claimRunReward();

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

    // --- Failed requests (see `spoil`). Each function waits until the message is shown.
    static void closeRefusal();  // the message about a `refusal`
    // These two are for the message about a lost connection. "OK" sends the request again, and "Cancel"
    // returns to the login screen.
    static void sendAgain();
    static void cancelRequest();

    void killAndRestartServer(const std::function<void()>& whileItIsDown = [] {});

private:
    void reachLogin();
    std::string httpAddress() const;

    Headless session{
        {.server = httpAddress() + ",127.0.0.1:" + std::to_string(server.socketPort()), .seed = 1}};
};

class SessionTest : public testing::Test, protected Player {};
