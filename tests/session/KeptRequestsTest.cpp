// Requests at the start and at the end of a fight that fail. The game keeps them and sends them again, so no
// victory is lost, and nobody can avoid a defeat by closing the game.
#include "CoreFight/PlayLayer.h"
#include "NetWork/KeptRequests.h"
#include "NetWork/NetworkManager.h"
#include "SceneManager.h"
#include "SessionTest.h"
#include "Tools/SaveLoadData.h"
#include "Tools/Settings.h"
#include "engine/base/Format.h"
#include "engine/io/KeyValueStore.h"
#include "host/Game.h"

namespace {

struct Fight {
    const char* what;
    int type;
    const char *start, *end;  // the paths of its requests
    const char* victories;    // the server's counter
    bool defeatCosts = true;
    bool isRevenge = false;
};
constexpr Fight conquest{"a stage",         FightType::Conquest, "api/dungeon/start",
                         "api/dungeon/end", "battle_won",        false};
constexpr Fight replay{"a replay",        FightType::Replay, "api/dungeon/start",
                       "api/dungeon/end", "battle_won",      false};
constexpr Fight room{"a room", FightType::ChallengeRoom, "api/dungeon/start", "api/dungeon/end", "room_won",
                     false};
constexpr Fight arena{"the arena", FightType::Arena, "api/arena/start_fight", "api/arena/end_fight",
                      "arena_won"};
constexpr Fight ladder{"the ladder", FightType::Ladder, "api/pvp/start_botladder", "api/pvp/end_ladder",
                       "duel_won"};
constexpr Fight raid{"a raid", FightType::CityWar, "api/invade/start_invade", "api/invade/end_invade",
                     "war_won"};
constexpr Fight revenge{"fighting back",
                        FightType::CityWar,
                        "api/invade/start_defense",
                        "api/invade/end_defense",
                        "war_won",
                        true,
                        true};
constexpr Fight fights[] = {conquest, replay, room, arena, ladder, raid, revenge};

constexpr const char* victoryCounts = "Your last victory counts!";
constexpr const char* battleWaits = "Your last battle is still waiting.\nIt begins now.";

class KeptRequestsTest : public SessionTest {
protected:
    // Logs in a new player and opens the team screen for this fight.
    void choose(const Fight& fight) {
        open(Stage::Login);
        const std::string previousPlayer = game->myMaster->uid;
        logInAs({guidesSeen(), traveller, format(R"({"name":"Tansy %d"})", ++players)});
        if (!fight.isRevenge) return openTeamForFight(fight.type);
        change(format(R"({"war":{"log":[{"attacker":"%s","name":"Moss"}]}})", previousPlayer));
        requests->send_CityWarInfo();
        for (const char* button : {raidLogButton, fightBackButton}) {
            awaitShown(button);
            tap(button);
        }
        skipStory(Stage::TeamFormation);
    }
    static void reachBattle() {
        awaitBattle();
        play(3);
    }
    void start(const Fight& fight) {
        choose(fight);
        pressStart();
        reachBattle();
    }
    void win() {
        for (int wave = 0; wave < 3 && battle()->isFightActive; ++wave) {
            endBattle(Outcome::Victory);
            play(2);
        }
    }
    void winWithFault(const Fight& fight, const char* fault) {
        start(fight);
        spoil(fight.end, fault);
        win();
    }
    void startWithFault(const Fight& fight, const char* fault) {
        choose(fight);
        spoil(fight.start, fault);
        pressStart();
        awaitShown(connectionLost);
    }

    static void cancelRequestAndLogIn() {
        cancelRequest();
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
        tapAndWait(okButton);  // closes the notices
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
        EXPECT_EQ(stored()["counts"][fight.victories].number(), 1);
        EXPECT_EQ(stored()["counts"]["battle_fought"].number(), 1);
        EXPECT_EQ(stored()["pve"]["lose"].number(), 0);
        EXPECT_EQ(stored()["ladder"]["duels"].number(), fight.type == FightType::Ladder ? 1 : 0);
        EXPECT_EQ(stored()["war"]["fights"].number(), fight.type == FightType::CityWar ? 1 : 0);
        expectNothingKept();
        expectServerAgrees();
    }
    void expectNothingKept() const {
        EXPECT_FALSE(KeptRequests::leftOver(game->myMaster->uid, /*isBattleOpen=*/true));
    }

    int players = 0;
};

// --- The report of a victory fails

TEST_F(KeptRequestsTest, ARefusedReportIsSentAgain) {
    for (const Fight& fight : fights) {
        SCOPED_TRACE(fight.what);
        winWithFault(fight, refusal);
        closeRefusal();
        play(1);
        EXPECT_EQ(stage(), Stage::Battle);
        expectOneVictory(fight);
    }
}

TEST_F(KeptRequestsTest, AReportIsSentAgainAfterAHotelsLoginPageHasAnswered) {
    for (const Fight& fight : fights) {
        SCOPED_TRACE(fight.what);
        winWithFault(fight, R"({"do":"text","text":"<html>Welcome to our hotel</html>"})");
        sendAgain();
        play(1);
        EXPECT_EQ(stage(), Stage::Battle);
        expectOneVictory(fight);
    }
}

TEST_F(KeptRequestsTest, ALostReportIsSentAgainAfterTheNextLogin) {
    for (const Fight& fight : fights) {
        SCOPED_TRACE(fight.what);
        winWithFault(fight, loseRequest);
        cancelRequestAndLogIn();
        EXPECT_TRUE(isShown(victoryCounts));
        EXPECT_EQ(stage(), Stage::Hub);
        expectOneVictory(fight);
    }
}

TEST_F(KeptRequestsTest, AReportIsSentAgainAfterTheGameWasClosed) {
    for (const Fight& fight : fights) {
        for (const char* fault : {refusal, loseReply}) {
            SCOPED_TRACE(std::string(fight.what) + fault);
            winWithFault(fight, fault);
            restartGame();
            EXPECT_TRUE(isShown(victoryCounts));
            EXPECT_EQ(stage(), Stage::Hub);
            expectOneVictory(fight);
        }
    }
}

TEST_F(KeptRequestsTest, AVictoryIsReportedUntilTheServerAcceptsIt) {
    winWithFault(conquest, loseRequest);
    spoil(conquest.end, refusal);
    cancelRequestAndLogIn();
    for (int refusals = 1; refusals <= 3; ++refusals) {  // the third one is the last during this login
        SCOPED_TRACE(refusals);
        if (refusals < 3) spoil(conquest.end, refusal);
        closeRefusal();
        play(1);
    }
    EXPECT_EQ(stage(), Stage::Hub);

    // Even a refused start of another fight does not replace the report.
    openTeamForFight(FightType::Arena);
    spoil(arena.start, refusal);
    pressStart();
    play(1);
    EXPECT_TRUE(isShown("Not now."));

    restartGame();
    EXPECT_TRUE(isShown(victoryCounts));
    expectOneVictory(conquest);
}

TEST_F(KeptRequestsTest, AReportThatComesTooLateDoesNotBlockTheLogin) {
    winWithFault(arena, loseRequest);
    constexpr const char* battleOnAnotherDevice = R"({"battle":{"type":"arena","number":99}})";
    change(battleOnAnotherDevice);
    cancelRequestAndLogIn();
    closeMessage("This battle is already over.");
    play(1);
    EXPECT_EQ(stage(), Stage::Hub);
    EXPECT_EQ(stored()["battle"]["number"].number(), 99) << "The other battle goes on.";
    restartGame();
    EXPECT_EQ(stage(), Stage::Hub);
}

// --- The start of a battle fails

TEST_F(KeptRequestsTest, ABattleThatTheServerHasStartedWaitsForThePlayer) {
    for (const Fight& fight : fights) {
        if (!fight.defeatCosts) continue;
        SCOPED_TRACE(fight.what);
        startWithFault(fight, loseReply);
        cancelRequestAndLogIn();
        EXPECT_TRUE(isShown(battleWaits));
        EXPECT_EQ(stage(), Stage::Login);

        control("clock", R"({"add":86400})");
        restartGame();
        ASSERT_TRUE(isShown(battleWaits)) << "on the next day";

        spoil(fight.start, loseReply);
        tap("OK");
        play(2);
        cancelRequestAndLogIn();
        ASSERT_TRUE(isShown(battleWaits)) << "after the reply was lost a second time";

        tap("OK");
        reachBattle();
        win();
        play(1);
        expectOneVictory(fight);
    }
}

TEST_F(KeptRequestsTest, ABattleInWhichADefeatCostsNothingIsDropped) {
    for (const Fight& fight : fights) {
        if (fight.defeatCosts) continue;
        SCOPED_TRACE(fight.what);
        startWithFault(fight, loseReply);
        cancelRequestAndLogIn();
        EXPECT_FALSE(isShown(battleWaits));
        EXPECT_EQ(stage(), Stage::Hub);
    }
}

TEST_F(KeptRequestsTest, ABattleThatTheServerNeverStartedIsDropped) {
    for (const Fight& fight : fights) {
        SCOPED_TRACE(fight.what);
        startWithFault(fight, loseRequest);
        cancelRequestAndLogIn();
        EXPECT_EQ(stage(), Stage::Hub);
        EXPECT_EQ(stored()["battle"]["type"].text(), "");
        expectNothingKept();
    }
}

// --- The game is closed, or somebody else plays

// Otherwise, a player could restart the game until they win.
TEST_F(KeptRequestsTest, ClosingTheGameDuringABattleCountsAsADefeat) {
    start(arena);
    restartGame();
    EXPECT_EQ(stage(), Stage::Hub);
    openFightScreens();
    EXPECT_EQ(stored()["pve"]["lose"].number(), 1);
}

// The player and their sister use the same phone.
class SharedPhoneTest : public KeptRequestsTest {
protected:
    SharedPhoneTest() {
        logInAs({guidesSeen(), traveller, R"({"name":"Moss"})"});
        sister = game->myMaster->uid;
    }
    void continueAs(const std::string& uid) {
        SaveLoadData::getInstance()->saveUIDData(uid);
        restartGame();
    }
    // The sister sees nothing of the player's battle, wins a battle of her own and returns the phone.
    void letSisterWinABattle() {
        const std::string player = game->myMaster->uid;
        continueAs(sister);
        EXPECT_EQ(stage(), Stage::Hub);
        EXPECT_FALSE(isShown(victoryCounts));
        EXPECT_FALSE(isShown(battleWaits));
        openTeamForFight(FightType::Arena);
        pressStart();
        reachBattle();
        win();
        continueAs(player);
    }

    std::string sister;
};

TEST_F(SharedPhoneTest, AKeptReportBelongsToItsPlayer) {
    winWithFault(arena, loseRequest);
    letSisterWinABattle();
    EXPECT_TRUE(isShown(victoryCounts));
}

TEST_F(SharedPhoneTest, AWaitingBattleBelongsToItsPlayer) {
    startWithFault(arena, loseReply);
    letSisterWinABattle();
    EXPECT_TRUE(isShown(battleWaits));
}

// While a friend's server is off, the player continues on their own server.
class TwoServersTest : public KeptRequestsTest {
protected:
    void visitOwnServer() {
        const std::string friendsServer = Settings::current().gameServer, player = game->myMaster->uid;
        const ServerProcess own({"--host", "127.0.0.2"});
        playOn(format("http://127.0.0.2:%d/", own.httpPort()));
        EXPECT_FALSE(isShown("This battle is already over."));
        EXPECT_FALSE(isShown(victoryCounts));
        EXPECT_FALSE(isShown(battleWaits));
        SaveLoadData::getInstance()->saveUIDData(player);
        playOn(friendsServer);
    }

private:
    void playOn(const std::string& address) {
        Game::useServers(address);
        NetworkManager::getInstance()->setServerAddress(Settings::current().gameServer);
        restartGame();
    }
};

TEST_F(TwoServersTest, AKeptReportBelongsToItsServer) {
    winWithFault(arena, loseRequest);
    visitOwnServer();
    EXPECT_TRUE(isShown(victoryCounts));
}

TEST_F(TwoServersTest, AWaitingBattleBelongsToItsServer) {
    startWithFault(arena, loseReply);
    visitOwnServer();
    EXPECT_TRUE(isShown(battleWaits));
}

}  // namespace
