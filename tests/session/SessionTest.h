#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <string>

#include "Ear.h"
#include "LayoutNames.h"
#include "NetWork/RequestData.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Parse/Master.h"
#include "ServerProcess.h"
#include "engine/scene/Touch.h"
#include "host/Belongings.h"
#include "host/Headless.h"
#include "host/NewPlayer.h"

class Army;
class PlayLayer;

enum class Outcome { Victory, Defeat };

// A player of the whole game, which runs without a window and is connected to a real server. The test taps
// buttons, lets time pass and can make the server misbehave.
class Player {
public:
    explicit Player(ServerProcess& server);
    ~Player();

    void logIn();
    void readLoginReply();  // if there is one, in several steps, like the loading screen
    // Logs in a new guest who has finished the tutorial battles. The patches change the stored player.
    void logInAs(std::initializer_list<std::string> patches);
    static void settle() { Headless::settle(); }
    static void play(float seconds);  // The game's time only passes when no request is waiting for a reply.
    static void playWithoutReplies(float seconds);              // Time passes even if a request is waiting.
    static bool until(const std::function<bool()>& isDone);     // Waits for a socket, for a minute at most.
    static engine::Node* shown(const std::string& nameOrText);  // null if no visible node has it
    static bool isShown(const std::string& nameOrText) { return shown(nameOrText); }
    static void tap(const std::string& nameOrText);
    static void tap(engine::Vec2 place);
    static void finger(engine::TouchPhase phase, engine::Vec2 place, int id = 0);  // takes one frame
    static void click(const std::string& nameOrText);  // a tap that takes only two frames
    static void drag(engine::Vec2 from, engine::Vec2 to, engine::TouchPhase end = engine::TouchPhase::Ended);
    static int stage();
    static void open(enum_LyaerStage stage);
    void openCity(const char* city, enum_LyaerStage stage);
    static void skipStory(int next);  // until the next screen (`Stage`) is open
    static void chooseStage();        // opens the team screen for the first stage of the first city
    static void awaitBattle();        // for half a minute at most
    static void startFight();         // from the team screen until the battle has begun
    static PlayLayer* battle();       // null if no battle is on the screen
    // Removes all cards of one side, so that it loses the battle.
    static void defeat(const Army* side);
    // Skips the animations of a result and closes all messages until the team screen is open again.
    static void returnToTeam();
    // Opens the team screen for a fight of this type (`FightType`). On the ladder, the computer soon replaces
    // the missing opponent.
    void chooseFight(int type);
    // A patch for a player who can start every type of fight.
    static constexpr const char* traveller = R"({"lv":20,"coin":9000,"diamond":500,"stamina":90,
        "capital_city":"0","cards":{"1_card":{"num":2,"lv":4},"2_card":{"num":1},"3_card":{"num":1}},
        "teams":[{"cards":["1_card","2_card","3_card",""],"flag":"0"}],
        "cities":{"0":{"status":2,"cur_conquer":9,"floors":{"1":{"status":1,"claims":3,
            "rooms":{"1":{"status":1},"2":{},"3":{},"4":{},"5":{}}},"2":{},"3":{},"4":{}}},
            "1":{"status":1,"cur_conquer":2}},
        "pve":{"step":5,"picks":["1_card","2_card","3_card","6_card"]}})";

    // --- Controlling the server
    std::string control(const std::string& what, const std::string& json);
    void spoil(const std::string& path, const std::string& fault);  // affects the next request to this path
    static constexpr const char* refusal = R"({"do":"error","code":7,"msg":"Not now."})";
    static constexpr const char* late = R"({"do":"late","seconds":0.3})";
    static constexpr const char* loseReply = R"({"do":"lose"})";  // after carrying out the request
    void change(std::string patch);             // Patches the stored player. "@me" stands for the uid.
    JsonDocument stored(std::string uid = "");  // the stored player, or the one with this uid
    static void expectBothSidesAgree();         // Game and server must agree on what the player owns.
    // Returns the members of the newest request, with "U" in place of "uid" and "timestamp".
    std::string lastSeen();
    void killServer(const std::function<void()>& meanwhile = [] {});  // and starts it again

private:
    std::string address() const;

    ServerProcess& server;
    Headless session;

public:  // initialised after `session`, which sets the folder that they write to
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
