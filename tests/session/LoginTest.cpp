// Tests that a login loads the player's state and resets the state from before.
#include "SessionTest.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "engine/base/Format.h"

namespace {

class LoginTest : public SessionTest {};

TEST_F(LoginTest, TheLoginLoadsTheTables) {
    logInAgain();
    EXPECT_EQ(
        lastRequest(),
        R"({SENDER,"last_update_time":0,"openid":"","token":"","platform":"lantern","client_version":"1.0.11","arena":"iOS_Asia"})");
    EXPECT_EQ(requests->loadingProgress, 100);
    EXPECT_EQ(game->allCityData.size(), 5u);
    EXPECT_FALSE(game->myMaster->uid.empty());
    expectServerAgrees();
}

// The player has left the game in the middle of something.
class NextLoginTest : public SessionTest {
protected:
    static void returnToLogin() {
        open(Stage::Login);  // also waits for late replies
        ASSERT_EQ(stage(), Stage::Login);
    }
    // Logs in and opens the first screen: the hub, or the tutorial battle that has not been won yet.
    void enterGame() {
        logInAgain();
        requests->gotoMianOrNewBie();
        settle();
    }
};

TEST_F(NextLoginTest, AnInterruptedTutorialBattleStartsAgain) {
    game->myMaster->uid = "";  // so the server creates a player who has not seen the tutorial
    logInAgain();
    requests->send_chooseRoleOk("Tansy", 1);
    settle();
    EXPECT_EQ(stage(), Stage::BattleLoading);
    returnToLogin();
    enterGame();
    EXPECT_EQ(stage(), Stage::BattleLoading);
}

TEST_F(NextLoginTest, TheTeamOfATutorialBattleIsNotUsedAfterwards) {
    constexpr const char* tutorialDone = R"({"newbie_step":8})";
    logInAs({"{}"});
    requests->SetNewBieArmyTwo();  // prepares a tutorial battle
    EXPECT_NE(MaskLayer::getInstance()->tutorialMaster, nullptr);
    change(tutorialDone);
    returnToLogin();
    enterGame();
    EXPECT_EQ(stage(), Stage::Hub);
    EXPECT_EQ(MaskLayer::getInstance()->tutorialMaster, nullptr);
}

// After the next login, another player may be using the game.
TEST_F(NextLoginTest, AnInterruptedFightIsForgotten) {
    logInAs({"{}"});
    game->specialMaster = owned(new Master);
    game->arenaFightReady = game->replayPending = game->capitalAwardPending = true;
    game->cityWarInfo = std::make_unique<CityWarAttribute>();
    returnToLogin();
    logInAgain();
    EXPECT_EQ(game->specialMaster, nullptr);
    EXPECT_EQ(game->cityWarInfo, nullptr);
    EXPECT_FALSE(game->arenaFightReady);
    EXPECT_FALSE(game->replayPending);
    EXPECT_FALSE(game->capitalAwardPending);
}

TEST_F(NextLoginTest, ALateReplyDoesNotCloseTheLoginScreen) {
    constexpr int gold = 5000;
    logInAs({format(R"({"lv":20,"coin":%d})", gold), withCity("0", CityStatus::Conquered),
             withCity("1", CityStatus::Closed)});
    spoil("api/city/open_city", late);
    requests->send_WillConquerCityName("1");  // the reply opens the city's map
    returnToLogin();
    EXPECT_LT(ownedOnServer()["coin"], gold) << "The server must have opened the city.";
}

}  // namespace
