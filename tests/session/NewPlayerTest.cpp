// The way of a new player from the login screen into the game. Errors on the way only cost time.
#include "SessionTest.h"
#include "SmallDisk.h"
#include "Tools/SaveLoadData.h"
#include "Updater/FileTools.h"
#include "engine/io/Files.h"
#include "engine/io/KeyValueStore.h"

namespace {

class NewPlayerTest : public SessionTest {
protected:
    // Opens the login screen as on a phone on which nobody has played yet.
    static void openLoginOfNewPhone() {
        SaveLoadData::getInstance()->saveUIDData("");
        open(Stage::Login);
    }
    void openRoleCreation() {
        openLoginOfNewPhone();
        pressLogin();
        ASSERT_EQ(stage(), Stage::RoleCreation);
    }
    static void beginAs(const std::string& name) {
        constexpr Vec2 nameField{610, 67};
        constexpr size_t longestName = 16;
        tap(nameField);
        const std::string deleteSuggestedName(longestName, '\b');
        Input::text(deleteSuggestedName + name + "\n");
        playFrame();
        tapAndWait(beginButton);
    }
};

TEST_F(NewPlayerTest, TheLoginCanBeRetriedIfTheServerRefusesIt) {
    openLoginOfNewPhone();
    for (const char* path : {"api/login/login", "api/charactor/get_names"}) {
        SCOPED_TRACE(path);
        spoil(path, refusal);
        pressLogin();
        closeRefusal();
        EXPECT_EQ(stage(), Stage::Login);
    }
    pressLogin();
    EXPECT_EQ(stage(), Stage::RoleCreation);
}

TEST_F(NewPlayerTest, TheNameCanBeSentAgainIfTheServerRefusesIt) {
    openRoleCreation();
    spoil("api/charactor/init_charactor", refusal);
    tapAndWait(beginButton);
    closeRefusal();
    EXPECT_EQ(stage(), Stage::RoleCreation);
    tapAndWait(beginButton);
    EXPECT_EQ(stage(), Stage::BattleLoading);
}

// The player cannot press the button again, because its screen has already closed.
TEST_F(NewPlayerTest, TheFirstBattleLoadsEvenIfTheServerRefusesItAtFirst) {
    openRoleCreation();
    spoil("api/dungeon/start", refusal);
    tapAndWait(beginButton);
    closeRefusal();
    awaitStage(Stage::Battle);
}

TEST_F(NewPlayerTest, TheBackKeyAsksBeforeLeavingTheGame) {
    openLoginOfNewPhone();
    Input::key(KeyListener::backKey);
    awaitShown("Do you want to leave the game?");
    tapAndWait(cancelButton);
    EXPECT_EQ(stage(), Stage::Login);
}

TEST_F(NewPlayerTest, ANameMustBeNewAndNotEmpty) {
    logInAs({R"({"name":"Tansy"})"});  // another player, who already has this name
    openRoleCreation();
    beginAs("Tansy");
    closeMessage("Somebody else has this name. Try another one.");
    beginAs(" ");
    EXPECT_TRUE(isShown("Tell us your name first, Lamplighter."));
    EXPECT_EQ(stage(), Stage::RoleCreation);
}

TEST_F(NewPlayerTest, ThePlayerGetsTheChosenPictureAndTheNameWithoutSpaces) {
    constexpr int boy = 1;
    openRoleCreation();
    tap(boyButton);
    beginAs("Tan sy II");
    EXPECT_EQ(game->myMaster->picture, boy);
    EXPECT_EQ(game->myMaster->name, "TansyII");
    EXPECT_EQ(stage(), Stage::BattleLoading) << "The first tutorial battle begins.";
}

// Each request fails once. Sending it again continues at the same step.
TEST_F(NewPlayerTest, ANewPlayerReachesTheHubDespiteServerErrors) {
    const struct {
        const char *fault, *name;
    } cases[] = {{.fault = loseRequest, .name = "Tansy"},
                 {.fault = loseReply, .name = "Cobb"},
                 {.fault = cutReply, .name = "Moss"}};
    for (const auto& one : cases) {
        SCOPED_TRACE(one.fault);
        openLoginOfNewPhone();
        spoil("api/login/login", one.fault);
        spoil("api/charactor/get_names", one.fault);
        pressLogin();
        sendAgain();  // the login, after which the game requests names
        EXPECT_EQ(stage(), Stage::Login);
        sendAgain();  // the request for names
        awaitStage(Stage::RoleCreation);
        letPanelsSlideIn();
        spoil("api/charactor/init_charactor", one.fault);
        beginAs(one.name);
        sendAgain();
        awaitStage(Stage::BattleLoading);
        EXPECT_EQ(game->myMaster->name, one.name);
    }
}

// Without the uid on the phone, a guest cannot get back into the game.
class UnsavedUidTest : public SessionTest {
protected:
    void expectWarning(const std::string& folderOfPhone, WriteTrouble reason) {
        KeyValueStore::getInstance()->close();
        Files::setWritablePath(folderOfPhone);
        open(Stage::Login);
        pressLogin();
        EXPECT_EQ(stage(), Stage::Login);
        closeMessage(wordsFor(reason));
        awaitStage(Stage::RoleCreation);
    }
};

TEST_F(UnsavedUidTest, AGuestIsWarnedIfTheGameCannotCreateItsFolder) {
    const std::string impossibleFolder;  // No folder can be created for an empty path.
    expectWarning(impossibleFolder, WriteTrouble::NoRight);
}

TEST_F(UnsavedUidTest, AGuestIsWarnedIfTheDiskIsFull) {
    const SmallDisk disk(server.data.path / "phone", "100k");
    if (!disk) GTEST_SKIP() << "only root can mount a small disk";
    disk.fill();
    expectWarning(disk.folder, WriteTrouble::NoRoom);
}

}  // namespace
