// The game on a device whose disk is full. These tests mount a small disk, which only root can do.
#include <filesystem>

#include "SessionTest.h"
#include "SmallDisk.h"
#include "Tools/SaveLoadData.h"
#include "Tools/Settings.h"
#include "engine/io/Files.h"
#include "engine/io/KeyValueStore.h"
#include "host/players/Pupil.h"

namespace {

// --- A phone that plays on another computer's server

class FullPhoneTest : public SessionTest {
protected:
    void SetUp() override {
        if (!disk) GTEST_SKIP() << "only root can mount a small disk";
        KeyValueStore::getInstance()->close();
        Files::setWritablePath(disk.folder);
    }
    void TearDown() override { closeGame(); }

    // The game saves its tables when it is closed.
    static void closeGame() {
        KeyValueStore::getInstance()->close();
        CGameData::forget();
    }
    void restartAndLogIn() {
        closeGame();
        game = CGameData::getInstance();
        game->myMaster->uid = SaveLoadData::getInstance()->GetUIDData();
        logInAgain();
    }
    static bool hasSavedTables() { return SaveLoadData::getInstance()->loadConfigVersion() > 0; }

    const SmallDisk disk{ownServer.data.path / "phone", "2m"};
};

TEST_F(FullPhoneTest, WithAFullDiskThePlayerKeepsTheirUidAndDownloadsTheTablesAgain) {
    constexpr size_t enoughForUid = 100 << 10, enoughForTables = 1 << 20;
    disk.fillExcept(enoughForUid);
    ASSERT_TRUE(SaveLoadData::getInstance()->canKeepUID());
    logInAs({R"({"name":"Tansy","lv":9})"});
    // The second attempt also has to cope with the incomplete files of the first one.
    for (int attempt : {1, 2}) {
        SCOPED_TRACE(attempt);
        disk.fill();
        restartAndLogIn();
        closeGame();
        EXPECT_FALSE(hasSavedTables());
        restartAndLogIn();
        EXPECT_EQ(game->myMaster->name, "Tansy");
        EXPECT_GT(game->myMaster->maxStamina, 0) << "This number comes from the tables.";
    }
    disk.fillExcept(enoughForTables);
    restartAndLogIn();
    closeGame();
    EXPECT_TRUE(hasSavedTables());
    restartAndLogIn();
    EXPECT_GT(game->myMaster->maxStamina, 0);
}

// --- A computer on which the game also starts its own server, with the data on the same disk

constexpr const char* noRoom = "There is not enough room on this device.";
constexpr const char* notSaved =
    "Your progress cannot be saved. Is the disk full? Make room, then try again.";
constexpr const char* tryAgainButton = cancelButton;  // the only button of these messages

class FullServerDiskTest : public testing::Test {
protected:
    void SetUp() override {
        if (!disk) GTEST_SKIP() << "only root can mount a small disk";
    }
    void startGame() {
        session.reset();
        session.emplace(Session::Options{.data = disk.folder, .seed = 1});
        ASSERT_TRUE(session->launch());
    }
    // Before the login screen opens, the game unpacks its pictures and starts the server. Both need free
    // space.
    static void awaitLogin() { Player::awaitStage(Stage::Login); }
    static int experience() { return CGameData::getInstance()->myMaster->exp; }

    static void startFirstTutorialBattle() {
        logInAgain();
        auto* requests = RequestData::getInstance();
        requests->send_getNameRam();
        Player::settle();
        requests->send_chooseRoleOk(CGameData::getInstance()->randomNames.at(0), 1);
        Player::awaitStage(Stage::Battle);
    }
    static void followTutorialUntilShown(const char* message) {
        constexpr int mostSteps = 3000;  // five minutes
        for (int i = 0; i < mostSteps && !Player::isShown(message); ++i) {
            // If the touch ends where it begins, this is a tap.
            if (const auto touch = Pupil::next()) Player::drag(touch->from, touch->to);
            Player::play(0.1f);
        }
        Player::awaitShown(message);
    }

    const TestFolder folder;
    const SmallDisk disk{folder.path / "home", "90m"};
    std::optional<Headless> session;
};

TEST_F(FullServerDiskTest, TheGameStartsOnceThereIsSpace) {
    disk.fill();
    startGame();
    Player::awaitShown(noRoom);  // for the pictures
    Player::tap(tryAgainButton);
    Player::awaitShown(noRoom);  // for the server's data
    EXPECT_EQ(Settings::current().gameServer, "http://127.0.0.1:0/")
        << "The game must not use somebody else's server on the default port.";
    Player::tapAndWait(tryAgainButton);
    Player::awaitShown(noRoom);  // still for the server's data
    disk.empty();
    Player::tap(tryAgainButton);
    awaitLogin();
    EXPECT_TRUE(std::filesystem::exists(disk.folder / "CardBigIcon"));
}

TEST_F(FullServerDiskTest, ProgressIsSavedOnceThereIsSpace) {
    startGame();
    awaitLogin();
    startFirstTutorialBattle();
    disk.fill();
    followTutorialUntilShown(notSaved);
    EXPECT_EQ(experience(), 0) << "The game must not show a reward that has not been saved.";
    disk.empty();
    Player::tap(tryAgainButton);
    Player::play(2);
    EXPECT_FALSE(Player::isShown(notSaved));
    const int earned = experience();
    EXPECT_GT(earned, 0);
    EXPECT_TRUE(std::filesystem::exists(disk.folder / "server/players.db"))
        << "Older versions expect it there.";

    startGame();
    awaitLogin();
    CGameData::getInstance()->myMaster->uid = SaveLoadData::getInstance()->GetUIDData();
    logInAgain();
    EXPECT_EQ(experience(), earned);
}

}  // namespace
