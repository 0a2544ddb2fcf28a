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

// The disk became full after the player's first login, which saved the uid, but not the tables.
class FullPhoneTest : public SessionTest {
protected:
    void SetUp() override {
        if (!disk) GTEST_SKIP() << "only root can mount a small disk";
        KeyValueStore::getInstance()->close();
        Files::setWritablePath(disk.folder);
        constexpr size_t enoughForUid = 100 << 10;
        disk.fillExcept(enoughForUid);
        ASSERT_TRUE(SaveLoadData::getInstance()->reserveUID());
        logInAs({R"({"name":"Tansy","lv":9})"});
        disk.fill();
    }
    void TearDown() override { closeGame(); }

    // The game saves its tables when it is closed.
    static void closeGame() {
        KeyValueStore::getInstance()->close();
        CGameData::forget();
    }
    void restartAndLogIn() {
        closeGame();
        game->myMaster->uid = SaveLoadData::getInstance()->GetUIDData();
        logInAgain();
    }
    void expectPlayerAndTables() const {
        EXPECT_EQ(game->myMaster->name, "Tansy");
        EXPECT_GT(game->myMaster->maxStamina, 0) << "This number comes from the tables.";
    }
    static bool hasSavedTables() { return SaveLoadData::getInstance()->loadConfigVersion() > 0; }

    const SmallDisk disk{server.data.path / "phone", "2m"};
};

TEST_F(FullPhoneTest, ThePlayerCanLogInWithoutFreeStorage) {
    // From the second login on, the game also has to cope with the incomplete files of the previous one.
    for (int login = 1; login <= 4; ++login) {
        SCOPED_TRACE(login);
        restartAndLogIn();
        expectPlayerAndTables();
        closeGame();
        EXPECT_FALSE(hasSavedTables());
    }
}

TEST_F(FullPhoneTest, TheTablesAreSavedWhenThereIsSpaceAgain) {
    constexpr size_t enoughForTables = 1 << 20;
    restartAndLogIn();
    closeGame();
    ASSERT_FALSE(hasSavedTables());
    disk.fillExcept(enoughForTables);
    restartAndLogIn();
    closeGame();
    EXPECT_TRUE(hasSavedTables());
    restartAndLogIn();
    expectPlayerAndTables();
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
    static void expectNextTryToFail() {
        Player::tapAndWait(tryAgainButton);  // this also closes the old message
        Player::awaitShown(noRoom);
    }
    static int experience() { return Player::game->myMaster->exp; }

    static void startFirstTutorialBattle() {
        logInAgain();
        auto* requests = RequestData::getInstance();
        requests->send_getNameRam();
        Player::settle();
        requests->send_chooseRoleOk(Player::game->randomNames.at(0), 1);
        Player::awaitStage(Stage::Battle);
    }
    static void followTutorialUntilShown(const char* message) {
        constexpr float longestMinutes = 5, secondsBetweenTouches = 0.1f;
        for (float seconds = 0; seconds < longestMinutes * 60 && !Player::isShown(message);
             seconds += secondsBetweenTouches) {
            // If the touch ends where it begins, this is a tap.
            if (const auto touch = Pupil::next()) Player::drag(touch->from, touch->to);
            Player::play(secondsBetweenTouches);
        }
        Player::awaitShown(message);
    }

    const TestFolder folder;
    const SmallDisk disk{folder.path / "home", "90m"};
    std::optional<Headless> session;
};

TEST_F(FullServerDiskTest, TheGameStartsWhenThereIsSpaceAgain) {
    disk.fill();
    startGame();
    Player::awaitShown(noRoom);  // for the pictures
    expectNextTryToFail();       // because there is no room for the server's data either
    EXPECT_EQ(Settings::current().gameServer, "http://127.0.0.1:0/")
        << "The game must not use somebody else's server on the default port.";
    expectNextTryToFail();
    disk.empty();
    Player::tap(tryAgainButton);
    awaitLogin();
    EXPECT_TRUE(std::filesystem::exists(disk.folder / "CardBigIcon"));
}

TEST_F(FullServerDiskTest, ProgressIsSavedWhenThereIsSpaceAgain) {
    startGame();
    awaitLogin();
    startFirstTutorialBattle();
    disk.fill();
    followTutorialUntilShown(notSaved);
    EXPECT_EQ(experience(), 0) << "The game must not show a reward that has not been saved.";
    disk.empty();
    Player::tap(tryAgainButton);
    ASSERT_TRUE(Player::playUntil([] { return experience() > 0; }));
    EXPECT_FALSE(Player::isShown(notSaved));
    const int earned = experience();
    EXPECT_TRUE(std::filesystem::exists(disk.folder / "server/players.db"))
        << "Older versions expect it there.";

    startGame();
    awaitLogin();
    Player::game->myMaster->uid = SaveLoadData::getInstance()->GetUIDData();
    logInAgain();
    EXPECT_EQ(experience(), earned);
}

}  // namespace
