// Failed requests at the start and at the end of a fight. The game keeps them and sends them again, so no
// victory is lost, and players cannot avoid a defeat by closing the game.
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
    // The paths of its requests, and the server's counter for its victories.
    const char *start = "api/dungeon/start", *end = "api/dungeon/end", *victories = "battle_won";
    bool isRevenge = false;
    bool isDefeatFree = false;  // A defeat costs nothing, so the game does not keep the request to start.
};
constexpr Fight conquest{.what = "a stage", .type = FightType::Conquest, .isDefeatFree = true};
constexpr Fight replay{.what = "a replay", .type = FightType::Replay, .isDefeatFree = true};
constexpr Fight room{
    .what = "a room", .type = FightType::ChallengeRoom, .victories = "room_won", .isDefeatFree = true};
constexpr Fight arena{
    .what = "the arena",
    .type = FightType::Arena,
    .start = "api/arena/start_fight",
    .end = "api/arena/end_fight",
    .victories = "arena_won",
};
constexpr Fight ladder{
    .what = "the ladder",
    .type = FightType::Ladder,
    .start = "api/pvp/start_botladder",
    .end = "api/pvp/end_ladder",
    .victories = "duel_won",
};
constexpr Fight raid{
    .what = "a raid",
    .type = FightType::CityWar,
    .start = "api/invade/start_invade",
    .end = "api/invade/end_invade",
    .victories = "war_won",
};
constexpr Fight revenge{
    .what = "revenge for a raid",
    .type = FightType::CityWar,
    .start = "api/invade/start_defense",
    .end = "api/invade/end_defense",
    .victories = "war_won",
    .isRevenge = true,
};
constexpr Fight fights[] = {conquest, replay, room, arena, ladder, raid, revenge};

constexpr const char* victoryCounts = "Your last victory counts!";
constexpr const char* battleWaits = "Your last battle is still waiting.\nIt begins now.";

class KeptRequestsTest : public SessionTest {
protected:
    // Logs in a new player and opens the team screen for this fight.
    void openTeamFor(const Fight& fight) {
        open(Stage::Login);
        const std::string previousPlayer = game->myMaster->uid;  // "" before the first fight of a test
        logInAs({guidesSeen(), traveller, format(R"({"name":"Tansy %d"})", ++players)});
        if (fight.isRevenge) {
            openTeamForRevenge(previousPlayer);
        } else {
            openTeamForFight(fight.type);
        }
    }
    void openTeamForRevenge(const std::string& attacker) {
        change(format(R"({"war":{"log":[{"attacker":"%s","name":"Moss"}]}})", attacker));
        requests->send_CityWarInfo();
        for (const char* button : {raidLogButton, fightBackButton}) {
            awaitShown(button);
            tap(button);
        }
        skipStory(Stage::TeamFormation);
    }
    void start(const Fight& fight) {
        openTeamFor(fight);
        pressStart();
        awaitBattle();
    }
    void win() {
        constexpr int mostWaves = 3;               // of enemies
        constexpr float secondsUntilNextWave = 2;  // or until the game reports the victory
        for (int wave = 0; wave < mostWaves && battle()->isFightActive; ++wave) {
            endBattle(Outcome::Victory);
            play(secondsUntilNextWave);
        }
    }
    void winWithFault(const Fight& fight, const char* fault) {
        start(fight);
        spoil(fight.end, fault);
        win();
    }
    void startWithFault(const Fight& fight, const char* fault) {
        openTeamFor(fight);
        spoil(fight.start, fault);
        pressStart();
        awaitShown(connectionLost);
    }

    static void cancelRequestAndLogIn() {
        cancelRequest();
        pressLogin();
    }
    static void pressLogin() {
        constexpr float secondsUntilHubOrMessage = 3;
        tap(loginButton);
        play(secondsUntilHubOrMessage);
    }
    // The phone closes the app without a warning, and the player starts it again.
    void restartGame() {
        open(Stage::Login);
        KeyValueStore::getInstance()->close();
        CGameData::forget();
        game = CGameData::getInstance();
        requests->isLoaded = false;
        open(Stage::Login);
        tapAndWait(okButton);  // closes the notices
        pressLogin();
    }

    // When these screens open, the server counts every battle that has not ended as a defeat.
    void letServerCountDefeats() {
        requests->send_checkArena("pve");
        settle();
        requests->send_checkPvp();
        settle();
        requests->send_CityWarInfo();
        settle();
    }
    // Also expects that the server never counts the same battle as a defeat.
    void expectOneVictory(const Fight& fight) {
        letServerCountDefeats();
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
        EXPECT_EQ(stage(), Stage::Battle);
        expectOneVictory(fight);
    }
}

// In a hotel, the login page of the network may answer instead of the server.
TEST_F(KeptRequestsTest, AReportIsSentAgainIfALoginPageAnswersIt) {
    for (const Fight& fight : fights) {
        SCOPED_TRACE(fight.what);
        winWithFault(fight, R"({"do":"text","text":"<html>Welcome to our hotel</html>"})");
        sendAgain();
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
            SCOPED_TRACE(std::string(fight.what) + ", " + fault);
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
    // After each login, the game sends the report up to three times. The server refuses all three attempts.
    spoil(conquest.end, refusal);
    cancelRequestAndLogIn();
    for (const char* attempt : {"second", "third"}) {
        SCOPED_TRACE(attempt);
        spoil(conquest.end, refusal);
        closeRefusal();
    }
    closeRefusal();
    awaitStage(Stage::Hub);

    // The game must keep the report even if the player tries to start another fight and the server refuses.
    openTeamForFight(FightType::Arena);
    spoil(arena.start, refusal);
    pressStart();
    awaitShown("Not now.");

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
    awaitStage(Stage::Hub);
    EXPECT_EQ(stored()["battle"]["number"].number(), 99) << "The battle on the other device continues.";
    restartGame();
    EXPECT_EQ(stage(), Stage::Hub);
}

// --- The start of a battle fails

TEST_F(KeptRequestsTest, ABattleThatTheServerHasStartedWaitsForThePlayer) {
    for (const Fight& fight : fights) {
        if (fight.isDefeatFree) continue;
        SCOPED_TRACE(fight.what);
        startWithFault(fight, loseReply);
        cancelRequestAndLogIn();
        EXPECT_TRUE(isShown(battleWaits));
        EXPECT_EQ(stage(), Stage::Login);

        constexpr int day = 24 * 60 * 60;
        moveClocks(day);
        restartGame();
        ASSERT_TRUE(isShown(battleWaits)) << "on the next day";

        spoil(fight.start, loseReply);
        tap("OK");
        awaitShown(connectionLost);
        cancelRequestAndLogIn();
        ASSERT_TRUE(isShown(battleWaits)) << "after the reply was lost a second time";

        tap("OK");
        awaitBattle();
        win();
        expectOneVictory(fight);
    }
}

TEST_F(KeptRequestsTest, ABattleDoesNotWaitIfADefeatWouldCostNothing) {
    for (const Fight& fight : fights) {
        if (!fight.isDefeatFree) continue;
        SCOPED_TRACE(fight.what);
        startWithFault(fight, loseReply);
        cancelRequestAndLogIn();
        EXPECT_FALSE(isShown(battleWaits));
        EXPECT_EQ(stage(), Stage::Hub);
    }
}

TEST_F(KeptRequestsTest, ABattleDoesNotWaitIfTheServerNeverStartedIt) {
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

// If this did not cost anything, a player could repeat a battle until they win.
TEST_F(KeptRequestsTest, ClosingTheGameDuringABattleCountsAsADefeat) {
    start(arena);
    restartGame();
    EXPECT_EQ(stage(), Stage::Hub);
    letServerCountDefeats();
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
    // The sister borrows the phone. She sees nothing of the player's battle and wins a battle of her own.
    void letSisterWinABattle() {
        const std::string player = game->myMaster->uid;
        continueAs(sister);
        EXPECT_EQ(stage(), Stage::Hub);
        EXPECT_FALSE(isShown(victoryCounts));
        EXPECT_FALSE(isShown(battleWaits));
        openTeamForFight(FightType::Arena);
        pressStart();
        awaitBattle();
        win();
        continueAs(player);
    }

    std::string sister;
};

TEST_F(SharedPhoneTest, AReportIsOnlySentWhenItsPlayerLogsIn) {
    winWithFault(arena, loseRequest);
    letSisterWinABattle();
    EXPECT_TRUE(isShown(victoryCounts));
}

TEST_F(SharedPhoneTest, ABattleOnlyContinuesWhenItsPlayerLogsIn) {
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

TEST_F(TwoServersTest, AReportIsOnlySentToItsOwnServer) {
    winWithFault(arena, loseRequest);
    visitOwnServer();
    EXPECT_TRUE(isShown(victoryCounts));
}

TEST_F(TwoServersTest, ABattleOnlyContinuesOnItsOwnServer) {
    startWithFault(arena, loseReply);
    visitOwnServer();
    EXPECT_TRUE(isShown(battleWaits));
}

}  // namespace
