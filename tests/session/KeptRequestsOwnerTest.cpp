// The game keeps failed requests for one player and one server. It must not send them while somebody else
// plays, or to another server.
#include "KeptRequestsFixture.h"
#include "Tools/SaveLoadData.h"
#include "Tools/Settings.h"
#include "host/Game.h"

namespace {

// The player and their sister use the same phone.
class SharedPhoneTest : public KeptRequestsFixture {
protected:
    SharedPhoneTest() {
        logInAs({guidesSeen(), traveller, R"({"name":"Moss"})"});
        sister = game->myMaster->uid;
    }
    void continueAs(const std::string& uid) {
        SaveLoadData::getInstance()->saveUIDData(uid);
        restartGame();
    }
    // The player's sister borrows the phone. She sees nothing of the player's battle and wins one of her own.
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
class TwoServersTest : public KeptRequestsFixture {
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
