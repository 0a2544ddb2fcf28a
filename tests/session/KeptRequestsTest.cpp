#include <functional>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/PlayLayer.h"
#include "NetWork/KeptRequests.h"
#include "NetWork/NetworkManager.h"
#include "SceneManager.h"
#include "SessionTest.h"
#include "Tools/SaveLoadData.h"
#include "Tools/Settings.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/io/KeyValueStore.h"
#include "host/Game.h"
#include "host/players/Pupil.h"

namespace {

struct Fight {
    const char* what;
    int type;
    const char *start, *end;  // the paths of its requests
    const char* victory;      // the server's counter of such victories
};
constexpr Fight fights[] = {
    {"a stage", FightType::Conquest, "api/dungeon/start", "api/dungeon/end", "battle_won"},
    {"a replay", FightType::Replay, "api/dungeon/start", "api/dungeon/end", "battle_won"},
    {"a room", FightType::ChallengeRoom, "api/dungeon/start", "api/dungeon/end", "room_won"},
    {"the arena", FightType::Arena, "api/arena/start_fight", "api/arena/end_fight", "arena_won"},
    {"the ladder", FightType::Ladder, "api/pvp/start_botladder", "api/pvp/end_ladder", "duel_won"},
    {"the city war", FightType::CityWar, "api/invade/start_invade", "api/invade/end_invade", "war_won"},
    {"fighting back", FightType::CityWar, "api/invade/start_defense", "api/invade/end_defense", "war_won"},
};
const Fight &arena = fights[3], &revenge = std::end(fights)[-1];

constexpr const char* battleWaits = "Your last battle is still waiting.\nIt begins now.";
constexpr const char* loseRequest = R"({"do":"refuse"})";

// The requests at the start and at the end of a fight fail. The game keeps them and sends them again, so no
// victory is lost.
class KeptRequestsTest : public SessionTest {
protected:
    void choose(const Fight& fight) {
        open(Stage::Login);
        const std::string before = game->myMaster->uid;
        logInAs({guidesSeen(), traveller, format(R"({"name":"Tansy %d"})", ++players)});
        if (&fight != &revenge) return chooseFight(fight.type);
        change(format(R"({"war":{"log":[{"attacker":"%s","name":"Moss"}]}})", before));
        requests->send_CityWarInfo();
        for (const char* button : {raidLogButton, fightBackButton}) {
            play(1.5f);
            tap(button);
        }
        play(2);
    }
    static void pressFight() {
        play(3.5f);  // until the reminder of tasks no longer covers the button
        tap(startButton);
        play(0.5f);
        if (isShown(okButton) && !isShown(connectionLost)) tap(okButton);  // starts although a slot is empty
    }
    static void pressFightUntilItFails() {
        pressFight();
        for (int i = 0; i < 20 && !isShown(connectionLost); ++i) play(0.5f);
    }
    static void reachBattle() {
        awaitBattle();
        play(4);
    }
    void win() {
        for (int wave = 0; wave < 3 && battle()->isFightActive; ++wave) {
            defeat(game->enemyMaster->army);
            play(2);
        }
    }
    // Presses "Cancel" in the message about the failed request and logs in again.
    static void cancelAndLogIn() {
        ASSERT_TRUE(isShown(connectionLost));
        tap(cancelButton);
        play(1);
        ASSERT_EQ(stage(), Stage::Login);
        pressLogin();
    }
    static void pressLogin() {
        tap(loginButton);
        play(3);
    }
    // The phone ends the game, and the player starts it again.
    void restartGame() {
        SceneManager::getInctanse()->RunScece(Stage::Login);
        play(0.5f);
        KeyValueStore::getInstance()->close();
        CGameData::forget();
        game = CGameData::getInstance();
        requests->isLoaded = false;
        open(Stage::Login);
        tap(okButton);  // closes the notices
        play(1);
        pressLogin();
    }
    // When these screens open, the server counts a battle that has not ended as a defeat.
    void openFightScreens() {
        requests->send_checkArena("pve");
        play(1);
        requests->send_checkPvp();
        play(1);
        requests->send_CityWarInfo();
        play(1);
    }
    void expectOneVictory(const Fight& fight) {
        openFightScreens();
        EXPECT_EQ(stored()["counts"][fight.victory].number(), 1);
        EXPECT_EQ(stored()["counts"]["battle_fought"].number(), 1);
        EXPECT_EQ(stored()["pve"]["lose"].number(), 0);
        EXPECT_EQ(stored()["ladder"]["duels"].number(), fight.type == FightType::Ladder ? 1 : 0);
        EXPECT_EQ(stored()["war"]["fights"].number(), fight.type == FightType::CityWar ? 1 : 0);
        EXPECT_FALSE(KeptRequests::leftOver(game->myMaster->uid, true));
        expectBothSidesAgree();
    }

    int players = 0;
};

TEST_F(KeptRequestsTest, AVictoryCountsEvenIfItsReportFails) {
    const struct {
        const char *what, *fault;
        std::function<void()> recover;
        bool isShownAfterLogin = false;
    } troubles[] = {
        {"refused", refusal,
         [] {
             ASSERT_TRUE(isShown("Not now."));
             tap("OK");  // sends the report again
             play(2);
         }},
        {"answered by a hotel's login page", R"({"do":"text","text":"<html>Welcome to our hotel</html>"})",
         [] {
             ASSERT_TRUE(isShown(connectionLost));
             tap(okButton);
             play(2);
         }},
        {"refused, then the game ends", refusal, [this] { restartGame(); }, true},
        {"lost", loseRequest, [] { cancelAndLogIn(); }, true},
        {"its reply is lost, then the game ends", loseReply, [this] { restartGame(); }, true},
    };
    for (const Fight& fight : fights) {
        for (const auto& trouble : troubles) {
            SCOPED_TRACE(std::string(fight.what) + ", " + trouble.what);
            ASSERT_NO_FATAL_FAILURE(choose(fight));
            pressFight();
            ASSERT_NO_FATAL_FAILURE(reachBattle());
            spoil(fight.end, trouble.fault);
            win();
            ASSERT_NO_FATAL_FAILURE(trouble.recover());
            EXPECT_EQ(isShown("Your last victory counts!"), trouble.isShownAfterLogin);
            EXPECT_EQ(stage(), trouble.isShownAfterLogin ? Stage::Hub : Stage::Battle);
            expectOneVictory(fight);
        }
    }
}

// A defeat in a stage or a room costs nothing, so such battles are dropped and the player returns to the hub.
TEST_F(KeptRequestsTest, ABattleWhoseStartRequestWasLostBeginsAfterTheNextLogin) {
    for (const Fight& fight : fights) {
        SCOPED_TRACE(fight.what);
        ASSERT_NO_FATAL_FAILURE(choose(fight));
        spoil(fight.start, loseReply);
        ASSERT_NO_FATAL_FAILURE(pressFightUntilItFails());
        ASSERT_NO_FATAL_FAILURE(cancelAndLogIn());
        const bool defeatCosts = std::string(fight.start).find("dungeon") == std::string::npos;
        ASSERT_EQ(isShown(battleWaits), defeatCosts);
        EXPECT_EQ(stage(), defeatCosts ? Stage::Login : Stage::Hub);
        if (!defeatCosts) continue;
        control("clock", R"({"add":86400})");
        restartGame();
        ASSERT_TRUE(isShown(battleWaits)) << "The battle still waits on the next day.";
        spoil(fight.start, loseReply);
        tap("OK");
        play(2);
        ASSERT_NO_FATAL_FAILURE(cancelAndLogIn());
        ASSERT_TRUE(isShown(battleWaits));
        tap("OK");
        ASSERT_NO_FATAL_FAILURE(reachBattle());
        win();
        play(1);
        expectOneVictory(fight);
    }
}

TEST_F(KeptRequestsTest, ABattleThatTheServerNeverStartedIsDropped) {
    for (const Fight& fight : fights) {
        SCOPED_TRACE(fight.what);
        ASSERT_NO_FATAL_FAILURE(choose(fight));
        spoil(fight.start, loseRequest);
        ASSERT_NO_FATAL_FAILURE(pressFightUntilItFails());
        ASSERT_NO_FATAL_FAILURE(cancelAndLogIn());
        EXPECT_EQ(stage(), Stage::Hub);
        EXPECT_FALSE(KeptRequests::leftOver(game->myMaster->uid, true));
        EXPECT_EQ(stored()["battle"]["type"].text(), "");
    }
}

// The report is refused three times during one login, and then the start of another fight is refused.
TEST_F(KeptRequestsTest, AVictoryIsReportedUntilTheServerAcceptsIt) {
    const Fight& stage = fights[0];
    ASSERT_NO_FATAL_FAILURE(choose(stage));
    pressFight();
    ASSERT_NO_FATAL_FAILURE(reachBattle());
    spoil(stage.end, loseRequest);
    win();
    spoil(stage.end, refusal);
    ASSERT_NO_FATAL_FAILURE(cancelAndLogIn());
    for (int refusals = 1; refusals <= 3; ++refusals) {
        ASSERT_TRUE(isShown("Not now.")) << refusals;
        if (refusals < 3) spoil(stage.end, refusal);
        tap("OK");
        play(2);
    }
    EXPECT_EQ(Player::stage(), Stage::Hub);
    ASSERT_NO_FATAL_FAILURE(chooseFight(FightType::Arena));
    spoil(arena.start, refusal);
    pressFight();
    play(1);
    ASSERT_TRUE(isShown("Not now."));
    restartGame();
    EXPECT_TRUE(isShown("Your last victory counts!"));
    expectOneVictory(stage);
}

// Otherwise, a player could restart the game until they win.
TEST_F(KeptRequestsTest, EndingTheGameDuringABattleIsADefeat) {
    ASSERT_NO_FATAL_FAILURE(choose(arena));
    pressFight();
    ASSERT_NO_FATAL_FAILURE(reachBattle());
    restartGame();
    EXPECT_EQ(stage(), Stage::Hub);
    openFightScreens();
    EXPECT_EQ(stored()["pve"]["lose"].number(), 1);
}

// While a friend's server is off, the player continues on their own server. Then their sister uses the phone.
TEST_F(KeptRequestsTest, ASavedBattleBelongsToItsServerAndPlayer) {
    const ServerProcess own({"--host", "127.0.0.2"});
    const std::string friendsServer = Settings::current().gameServer;
    const auto playOnServer = [this](const std::string& address) {
        Game::useServers(address);
        NetworkManager::getInstance()->setServerAddress(Settings::current().gameServer);
        restartGame();
    };
    logInAs({guidesSeen(), traveller, R"({"name":"Moss"})"});
    const std::string sister = game->myMaster->uid;
    for (const bool isFought : {true, false}) {
        SCOPED_TRACE(isFought);
        ASSERT_NO_FATAL_FAILURE(choose(arena));
        const std::string player = game->myMaster->uid;
        if (isFought) {
            pressFight();
            ASSERT_NO_FATAL_FAILURE(reachBattle());
            spoil(arena.end, loseRequest);
            win();
        } else {
            spoil(arena.start, loseReply);
            ASSERT_NO_FATAL_FAILURE(pressFightUntilItFails());
        }
        ASSERT_TRUE(isShown(connectionLost));
        playOnServer("http://127.0.0.2:" + std::to_string(own.httpPort()) + "/");
        EXPECT_FALSE(isShown("This battle is already over."));
        SaveLoadData::getInstance()->saveUIDData(sister);
        playOnServer(friendsServer);
        EXPECT_EQ(stage(), Stage::Hub);
        EXPECT_FALSE(isShown("Your last victory counts!") || isShown(battleWaits))
            << "This battle is not the sister's.";
        ASSERT_NO_FATAL_FAILURE(chooseFight(FightType::Arena));
        pressFight();
        ASSERT_NO_FATAL_FAILURE(reachBattle());
        win();
        SaveLoadData::getInstance()->saveUIDData(player);
        restartGame();
        EXPECT_EQ(isShown("Your last victory counts!"), isFought);
        EXPECT_EQ(isShown(battleWaits), !isFought);
    }
}

TEST_F(KeptRequestsTest, AReportThatComesTooLateDoesNotBlockTheLogin) {
    ASSERT_NO_FATAL_FAILURE(choose(arena));
    pressFight();
    ASSERT_NO_FATAL_FAILURE(reachBattle());
    spoil(arena.end, loseRequest);
    win();
    change(R"({"battle":{"type":"arena","number":99}})");  // another battle has begun on another device
    ASSERT_NO_FATAL_FAILURE(cancelAndLogIn());
    EXPECT_TRUE(isShown("This battle is already over."));
    tap("OK");
    play(2);
    EXPECT_EQ(stage(), Stage::Hub);
    EXPECT_EQ(stored()["battle"]["number"].number(), 99) << "The battle on the other device goes on.";
    restartGame();
    EXPECT_EQ(stage(), Stage::Hub);
}

}  // namespace
