/*
 * Checks that a player's progress survives a killed server, a full disk and a server that looks in
 * the wrong folder. The tests on `SessionTest` send requests directly and compare what the game
 * holds before and after a new login. A restart of the game is imitated by closing the key-value
 * store and forgetting `CGameData`, after which the uid must be read from the store before the
 * login. The test of the full disk instead launches whole sessions with `Headless` and operates
 * them through `Player`, as its server must share the small disk.
 */
#include <filesystem>
#include <functional>

#include "CoreFight/Cards/Army.h"
#include "SceneManager.h"
#include "SessionTest.h"
#include "SmallDisk.h"
#include "Tools/SaveLoadData.h"
#include "Tools/Settings.h"
#include "engine/io/Files.h"
#include "engine/io/KeyValueStore.h"
#include "host/players/Pupil.h"

namespace {

// Gets the instance anew at each call, so it also works after a restart of the game. In the tests
// on `SessionTest`, the fixture's member `game` hides this function.
CGameData* game() {
    return CGameData::getInstance();
}

// Sets the result instead of playing the battle, so that a whole evening takes just a few
// requests.
void winBattle(RequestData* to) {
    game()->isFightWin = true;
    to->send_fightEnd(true, false);
}

// The tutorial battle sends the same request after its last step.
void reportStep(RequestData* to) {
    game()->isNoviceContinue = true;
    // The step is raised before it is sent: if the counter is at 0, the first report sends 1 and
    // the next one 2.
    to->send_NewBieStep(++SceneManager::getInctanse()->m_newBieStep);
}

void startConquest(RequestData* to) {
    SceneManager::getInctanse()->m_isNewBie = false;
    to->send_fightStart(0, "0");
}

// What a new player does on the first evening.
const std::function<void(RequestData*)> firstEvening[] = {
    [](RequestData* to) { to->send_getNameRam(); },
    [](RequestData* to) { to->send_chooseRoleOk(game()->randomNames.at(0), 1); },  // opens the first battle
    winBattle,
    reportStep,
    winBattle,
    reportStep,
    winBattle,
    [](RequestData* to) { to->send_NewBieEndFlag("conquer"); },
    [](RequestData* to) { to->send_newArmflag(0, "0", {"1_card", "2_card", "4_card", ""}); },
    startConquest,
    winBattle,
    [](RequestData* to) { to->send_DrawCards("coin"); },
    [](RequestData* to) { to->send_DrawCardsBag("coin"); },
    [](RequestData* to) { to->send_DrawCards("coin"); },
    [](RequestData* to) { to->send_signDailyGetOne(); },
    [](RequestData* to) { to->send_getLaunchgift(); },
    [](RequestData* to) { to->send_openTimeBox(0); },
    [](RequestData* to) { to->send_queryMailList(); },
    [](RequestData* to) { to->send_getMail(0); },
    [](RequestData* to) { to->send_storeShopping("diamond", "1", "test", "first order"); },
    [](RequestData* to) { to->send_storeShopping("item", "1", "", ""); },
    startConquest,
    winBattle,
};

}  // namespace

TEST_F(SessionTest, AKilledServerLosesNothingThatItHasConfirmed) {
    Ear lost("cmd_connectfail"), refused("cmd_connecterrornotback"), failed("cmd_connecterror");
    logIn();
    for (const auto& sendRequest : firstEvening) {
        // The distance from the start of the list is the index of the request, so a failure in the
        // second one is reported with 1.
        SCOPED_TRACE(&sendRequest - firstEvening);
        sendRequest(requests);
        // Waits for the reply before the server is killed. Only what the server has confirmed must
        // survive.
        settle();
        EXPECT_EQ(lost.heard + refused.heard + failed.heard, 0);
        killServer();
        EXPECT_EQ(ownedHere(), ownedThere());
    }
    const Belongings owned = ownedHere();
    const std::string name = game->myMaster->name;
    EXPECT_FALSE(name.empty());
    EXPECT_EQ(game->getTargetIndexCurentCityData("0")->curConquer, 3);
    // Clears the name here, so that the last comparison can succeed only if the login brings it
    // back.
    game->myMaster->name = "";
    logIn();
    EXPECT_EQ(ownedHere(), owned);
    EXPECT_EQ(game->myMaster->name, name);
}

// If the tables do not fit on the phone, each login downloads them again.
TEST_F(SessionTest, AFullPhoneKeepsTheUidAndCanStillPlay) {
    const SmallDisk disk(ownServer.data.path / "phone", "2m");
    if (!disk) GTEST_SKIP() << "only root can mount a small disk";
    auto* store = SaveLoadData::getInstance();
    // After a restart, `game` must be fetched again with `getInstance` before the test uses it.
    const auto restartGame = [] {
        KeyValueStore::getInstance()->close();
        CGameData::forget();
    };
    // The store is closed before the path changes, so that it is opened again in the new folder
    // and not used further in the old one.
    KeyValueStore::getInstance()->close();
    Files::setWritablePath(disk.folder);
    // Leaves 100 << 10 = 102400 bytes free, which must be enough for the uid.
    disk.fill(100 << 10);
    ASSERT_TRUE(store->canKeepUID());
    logInAs({R"({"name":"Tansy","lv":9})"});
    // The second round without space starts from what the first one left behind. The third has 1
    // << 20 = 1048576 bytes, enough to keep the tables.
    for (size_t freeBytes : {0, 0, 1 << 20}) {
        SCOPED_TRACE(freeBytes);
        restartGame();
        // This is read before the disk is filled anew, so it tells what the previous round could
        // store. Version 0 means that no tables were kept, which still holds at the start of the
        // third round.
        EXPECT_EQ(store->loadConfigVersion(), 0);
        disk.fill(freeBytes);
        game = CGameData::getInstance();
        game->myMaster->uid = store->GetUIDData();
        logIn();
        EXPECT_EQ(game->myMaster->name, "Tansy");
        EXPECT_GT(game->myMaster->maxStamina, 0);
    }
    restartGame();
    EXPECT_GT(store->loadConfigVersion(), 0);
    game = CGameData::getInstance();
    game->myMaster->uid = store->GetUIDData();
    logIn();
    EXPECT_GT(game->myMaster->maxStamina, 0);
    // Closes the store while the disk still exists, because `disk` is destroyed at the end of the
    // test.
    restartGame();
}

// The game starts its own server here, which stores its data on the same disk.
TEST(FullDisk, ProgressIsSavedOnceThereIsSpace) {
    const TestFolder folder;
    // Declared after `folder` and therefore destroyed before it, so the disk is gone when the
    // folder around it is removed.
    const SmallDisk disk(folder.path / "home", "90m");
    if (!disk) GTEST_SKIP() << "only root can mount a small disk";
    const std::string noRoom = "There is not enough room on this device.",
                      unsaved = "Your progress cannot be saved. Is the disk full? Make room, then try again.";
    // Plays at most 600 steps of 0.1 s, which is one minute of game time. The result is checked
    // once more at the end, so success in the last step counts too.
    const auto playUntil = [](const auto& isDone) {
        for (int i = 0; i < 600 && !isDone(); ++i) Player::play(0.1f);
        return isDone();
    };
    const auto shows = [&](const std::string& message) {
        const bool isShown = playUntil([&] { return Player::isShown(message); });
        Player::play(0.5f);
        return isShown;
    };
    const auto reaches = [&](int stage) { return playUntil([&] { return Player::stage() == stage; }); };

    disk.fill();
    // Declared outside the block because it must outlive the first session, which ends with the
    // block before the second one opens the same data.
    int exp = 0;
    {
        Headless session({.data = disk.folder, .seed = 1});
        ASSERT_TRUE(session.launch());
        ASSERT_TRUE(shows(noRoom)) << "for the pictures";
        Player::tap(cancelButton);
        // The first tap tries again on a full disk and must lead to the same message. Before the
        // second tap the disk is emptied, so this attempt succeeds.
        for (int attempt = 0; attempt < 2; ++attempt) {
            ASSERT_TRUE(shows(noRoom)) << "for the server's data";
            // Somebody else's server may be running at the usual port.
            EXPECT_EQ(Settings::current().gameServer, "http://127.0.0.1:0/");
            if (attempt == 1) disk.empty();
            Player::tap(cancelButton);
            Player::play(1);
        }
        ASSERT_TRUE(reaches(Stage::Login));
        EXPECT_TRUE(std::filesystem::exists(disk.folder / "CardBigIcon"));

        logInAgain();
        auto* requests = RequestData::getInstance();
        requests->send_getNameRam();
        Player::settle();
        requests->send_chooseRoleOk(game()->randomNames.at(0), 1);
        ASSERT_TRUE(reaches(Stage::Battle));
        disk.fill();
        // Plays up to 3000 steps of 0.1 s, or five minutes. If the pupil has no move at the
        // moment, time simply passes.
        for (int i = 0; i < 3000 && !Player::isShown(unsaved); ++i) {  // follows the tutorial battle
            if (const auto next = Pupil::next()) Player::drag(next->from, next->to);
            Player::play(0.1f);
        }
        ASSERT_TRUE(shows(unsaved));
        // While the server cannot save the victory, the game must not show its experience either.
        EXPECT_EQ(game()->myMaster->exp, 0);
        disk.empty();
        Player::tap(cancelButton);
        Player::play(2);
        EXPECT_FALSE(Player::isShown(unsaved));
        exp = game()->myMaster->exp;
        EXPECT_GT(exp, 0);
        EXPECT_TRUE(std::filesystem::exists(disk.folder / "server/players.db"))
            << "older versions expect it there";
    }
    Headless session({.data = disk.folder, .seed = 1});
    ASSERT_TRUE(session.launch());
    ASSERT_TRUE(reaches(Stage::Login));
    game()->myMaster->uid = SaveLoadData::getInstance()->GetUIDData();
    logInAgain();
    EXPECT_EQ(game()->myMaster->exp, exp);
}

// With a wrong path or a missing disk, the server knows no player. The phone must still keep the guest's uid.
TEST_F(SessionTest, AGuestIsRecognisedAfterTheServerUsedTheWrongFolder) {
    const std::filesystem::path folder = ownServer.data.path, away = folder / "away";
    const auto moveStore = [](const std::filesystem::path& from, const std::filesystem::path& to) {
        // These are the SQLite database and its two companion files, which must move together.
        // Files already at the destination are removed first, so that the log of one database
        // never lies beside another.
        for (const char* file : {"players.db", "players.db-wal", "players.db-shm"}) {
            std::filesystem::remove(to / file);
            if (std::filesystem::exists(from / file)) std::filesystem::rename(from / file, to / file);
        }
    };
    std::filesystem::create_directory(away);
    logInAs({R"({"name":"Tansy","lv":9})"});
    // The files are moved while the server is down, so it starts again with an empty folder and
    // creates a new store.
    killServer([&] { moveStore(folder, away); });
    logIn();
    // The empty name shows that the server does not know the uid. The phone must keep it all the
    // same, because the last login depends on it.
    EXPECT_EQ(game->myMaster->name, "");
    killServer([&] { moveStore(away, folder); });
    logIn();
    EXPECT_EQ(game->myMaster->name, "Tansy");
    EXPECT_EQ(game->myMaster->lv, 9);
}
