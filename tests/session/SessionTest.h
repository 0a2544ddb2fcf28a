#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <string>

#include "Ear.h"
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

// A player at the whole game, which runs without a window against the real server.
class Player {
public:
    explicit Player(ServerProcess& server);
    ~Player();

    void logIn();      // as the loading screen does it:
    void takeLogin();  // step by step, when there is a reply
    // A new guest behind the guided battles, changed at the server by these patches.
    void logInAs(std::initializer_list<std::string> patches);
    static void settle() { Headless::settle(); }
    static void play(float seconds);                            // with time for what is on the screen
    static void playOn(float seconds);                          // and wait for no reply
    static bool until(const std::function<bool()>& isDone);     // what a socket brings; a minute at most
    static engine::Node* shown(const std::string& nameOrText);  // null: nothing like that is visible
    static bool isShown(const std::string& nameOrText) { return shown(nameOrText); }
    static void tap(const std::string& nameOrText);
    static void tap(engine::Vec2 place);
    static void finger(engine::TouchPhase phase, engine::Vec2 place, int id = 0);  // and a frame
    static void click(const std::string& nameOrText);                              // no more than that
    static void drag(engine::Vec2 from, engine::Vec2 to, engine::TouchPhase end = engine::TouchPhase::Ended);
    static int stage();
    static void open(enum_LyaerStage stage);
    void openCity(const char* city, enum_LyaerStage stage);
    static void skipStory(int next);  // up to the screen behind it
    static void chooseStage();        // the first one: its team's screen
    static void startFight();         // from the team's screen into the battle
    // Up to the team's screen where a fight of this type (`FightType`) begins. On the ladder nobody is there
    // but the computer, which comes soon.
    void chooseFight(int type);
    // He can fight everywhere.
    static constexpr const char* traveller = R"({"lv":20,"coin":9000,"diamond":500,"stamina":90,
        "capital_city":"0","cards":{"1_card":{"num":2,"lv":4},"2_card":{"num":1},"3_card":{"num":1}},
        "teams":[{"cards":["1_card","2_card","3_card",""],"flag":"0"}],
        "cities":{"0":{"status":2,"cur_conquer":9,"floors":{"1":{"status":1,"claims":3,
            "rooms":{"1":{"status":1},"2":{},"3":{},"4":{},"5":{}}},"2":{},"3":{},"4":{}}},
            "1":{"status":1,"cur_conquer":2}},
        "pve":{"step":5,"picks":["1_card","2_card","3_card","6_card"]}})";

    // --- What the test does to the server
    std::string control(const std::string& what, const std::string& json);
    void spoil(const std::string& path, const std::string& fault);  // the next reply to this path
    static constexpr const char* refusal = R"({"do":"error","code":7,"msg":"Not now."})";
    static constexpr const char* late = R"({"do":"late","seconds":0.3})";
    void change(std::string patch);             // of the stored player; "@me" is his uid
    JsonDocument stored(std::string uid = "");  // his record, or somebody else's
    static void expectBothSidesAgree();         // game and server, on what he owns
    std::string lastSeen();                     // the last request that came, "uid" and "timestamp" as U
    void killServer(const std::function<void()>& meanwhile = [] {});  // and start it again

private:
    std::string address() const;

    ServerProcess& server;
    Headless session;

public:  // made once the session has told them where to write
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
