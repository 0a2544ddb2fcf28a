// Progress and accounts survive a server that is killed, or that starts with the wrong folder for its data.
#include <filesystem>
#include <functional>

#include "SceneManager.h"
#include "SessionTest.h"

namespace {

CGameData* gameData() {
    return CGameData::getInstance();
}

// No battle is played here. The game's own flag is set by hand so that it agrees with the result
// that is sent.
void winBattle(RequestData* to) {
    gameData()->isFightWin = true;
    to->send_fightEnd(/*win=*/true, /*quit=*/false);
}

// Reports the next lesson, as the tutorial battle does after its last step.
void reportStep(RequestData* to) {
    // A reference, so the increment stays in SceneManager and the next call reports the following
    // lesson. With a copy, both calls in the table below would report the same number.
    int& lesson = SceneManager::getInctanse()->m_newBieStep;
    ++lesson;
    gameData()->isNoviceContinue = true;
    to->send_NewBieStep(lesson);
}

void startConquest(RequestData* to) {
    SceneManager::getInctanse()->m_isNewBie = false;
    to->send_fightStart(0, "0");
}

struct Step {
    const char* what;
    std::function<void(RequestData*)> send;
};
// The order matters, as steps build on earlier ones: the name comes from the suggestions of the
// first step, a pack is bought before it is opened, and diamonds are paid for before they are
// spent. The lambdas read the game's data only when their step runs, after the previous answer has
// arrived.
const Step firstEvening[] = {
    {"see suggested names", [](RequestData* to) { to->send_getNameRam(); }},
    {"choose a name, which starts lesson 1",
     [](RequestData* to) { to->send_chooseRoleOk(gameData()->randomNames.at(0), 1); }},
    {"win lesson 1", winBattle},
    {"continue with lesson 2", reportStep},
    {"win lesson 2", winBattle},
    {"continue with lesson 3", reportStep},
    {"win lesson 3", winBattle},
    {"finish the guide for the conquest", [](RequestData* to) { to->send_NewBieEndFlag("conquer"); }},
    {"save a team", [](RequestData* to) { to->send_newArmflag(0, "0", {"1_card", "2_card", "4_card", ""}); }},
    {"start stage 1", startConquest},
    {"win stage 1", winBattle},
    {"open a card pack", [](RequestData* to) { to->send_DrawCards("coin"); }},
    {"buy a card pack", [](RequestData* to) { to->send_DrawCardsBag("coin"); }},
    {"open the bought pack", [](RequestData* to) { to->send_DrawCards("coin"); }},
    {"claim the calendar's gift", [](RequestData* to) { to->send_signDailyGetOne(); }},
    {"claim the gift for new players", [](RequestData* to) { to->send_getLaunchgift(); }},
    {"open a chest", [](RequestData* to) { to->send_openTimeBox(0); }},
    {"see the letters", [](RequestData* to) { to->send_queryMailList(); }},
    {"claim a letter's gift", [](RequestData* to) { to->send_getMail(0); }},
    {"pay for diamonds",
     [](RequestData* to) { to->send_storeShopping("diamond", "1", "test", "first order"); }},
    {"buy goods for diamonds", [](RequestData* to) { to->send_storeShopping("item", "1", "", ""); }},
    {"start stage 2", startConquest},
    {"win stage 2", winBattle},
};

class KilledServerTest : public SessionTest {};

TEST_F(KilledServerTest, EverythingThatTheServerHasConfirmedIsKept) {
    const Ear lost("cmd_connectfail"), refused("cmd_connecterrornotback"), failed("cmd_connecterror");
    logInAgain();
    for (const Step& step : firstEvening) {
        SCOPED_TRACE(step.what);
        step.send(requests);
        // Only confirmed changes have to survive, so the answer must arrive before the server is
        // killed. As this happens after each step, the server also dies between the start and the
        // victory of a stage, and the open battle must outlast that.
        settle();
        EXPECT_EQ(lost.heard, 0);
        EXPECT_EQ(refused.heard, 0);
        EXPECT_EQ(failed.heard, 0);
        killAndRestartServer();
        expectServerAgrees();
    }
    EXPECT_EQ(game->getTargetIndexCurentCityData("0")->curConquer, 3) << "Stage 3 is the next one.";
    const Belongings owned = ownedInGame();
    const std::string name = game->myMaster->name;
    game->myMaster->name = "";  // the next login must restore it
    logInAgain();
    EXPECT_EQ(ownedInGame(), owned);
    EXPECT_EQ(game->myMaster->name, name);
    // Two empty names would be equal as well, so this rules out that nothing was restored.
    EXPECT_NE(name, "");
}

// With the wrong folder, the server knows no players. Even then, the phone must not forget the guest's uid.
TEST_F(KilledServerTest, AGuestIsRecognisedWhenTheServerUsesTheRightFolderAgain) {
    const std::filesystem::path folder = server.data.path, away = folder / "away";
    // SQLite keeps recent changes in the -wal file, and a killed server may leave them there, so
    // the three files move together. The target is removed even if there is no source file, so
    // that a leftover -wal never meets a different database.
    const auto movePlayers = [](const std::filesystem::path& from, const std::filesystem::path& to) {
        for (const char* file : {"players.db", "players.db-wal", "players.db-shm"}) {
            std::filesystem::remove(to / file);
            if (std::filesystem::exists(from / file)) std::filesystem::rename(from / file, to / file);
        }
    };
    std::filesystem::create_directory(away);
    logInAs({R"({"name":"Tansy","lv":9})"});
    // The files move while the server is down, because a running one would hold them open.
    killAndRestartServer([&] { movePlayers(folder, away); });
    // The server does not recognise the uid here, which is the moment when the phone could replace
    // it. The name and level checked at the end show that it did not.
    logInAgain();
    EXPECT_EQ(game->myMaster->name, "");
    killAndRestartServer([&] { movePlayers(away, folder); });
    logInAgain();
    EXPECT_EQ(game->myMaster->name, "Tansy");
    EXPECT_EQ(game->myMaster->lv, 9);
}

}  // namespace
