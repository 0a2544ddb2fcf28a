// From the login screen into the game: a new player chooses a name, a guest can switch to an account, and
// errors on the way only cost time.
#include <fstream>

#include "Platform/PlatformTools.h"
#include "SessionTest.h"
#include "SmallDisk.h"
#include "Tools/AudioManager.h"
#include "Tools/GuestKey.h"
#include "Tools/SaveLoadData.h"
#include "Updater/FileTools.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/io/Files.h"
#include "engine/io/KeyValueStore.h"

namespace {

class FrontDoorTest : public SessionTest {
protected:
    // Opens the login screen as on a phone on which nobody has played yet.
    void openLoginOfNewPhone() {
        SaveLoadData::getInstance()->saveUIDData("");
        requests->isLoaded = false;
        open(Stage::Login);
    }
    static void pressLogin() {
        constexpr float secondsUntilNextScreen = 2;
        tap(loginButton);
        play(secondsUntilNextScreen);
    }
};

// --- New players

class NewPlayerTest : public FrontDoorTest {
protected:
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

// The player has already left the screen on which they chose a name.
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
TEST_F(NewPlayerTest, ANewPlayerGetsInDespiteServerErrors) {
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
class UnsavedUidTest : public FrontDoorTest {
protected:
    void expectWarning(const std::string& folderOfPhone, WriteTrouble reason) {
        KeyValueStore::getInstance()->close();
        Files::setWritablePath(folderOfPhone);
        requests->isLoaded = false;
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
    const SmallDisk disk(ownServer.data.path / "phone", "100k");
    if (!disk) GTEST_SKIP() << "only root can mount a small disk";
    disk.fill();
    expectWarning(disk.folder, WriteTrouble::NoRoom);
}

// --- Accounts

constexpr const char *openid = "f1", *token = "t1";

class AccountTest : public FrontDoorTest {
protected:
    AccountTest() { control("token", format(R"({"openid":"%s","token":"%s"})", openid, token)); }
    ~AccountTest() override { platform->openid = platform->token = ""; }

    void useAccount(const std::string& account) const {
        platform->openid = account;
        platform->token = token;
    }

    PlatformTools* platform = PlatformTools::getInstance();
};

// In versions for app stores with their own accounts, the player chooses between such an account and playing
// as a guest.
class AppStoreTest : public AccountTest {
protected:
    static constexpr const char* guest = "guest0of0a0phone";

    // Opens the login screen of the version for Facebook. The game recognises its version by this file.
    AppStoreTest() {
        std::ofstream(Files::getWritablePath() + "/channel.xml") << "<a><b>facebook</b></a>";
        Files::setSearchPaths(Files::getSearchPaths());  // forgets that the file was missing
        SaveLoadData::getInstance()->saveUIDData(guest);
        open(Stage::Login);
    }
    ~AppStoreTest() override { platform->platform = usualPlatform; }

    const std::string usualPlatform = platform->platform;
};

TEST_F(AppStoreTest, ThePlayerMustChooseHowToPlayBeforeTheLogin) {
    EXPECT_FALSE(isShown("Tap to start"));
    tap("Play as guest");
    EXPECT_TRUE(isShown("Tap to start"));
    EXPECT_TRUE(isShown(GuestKey::alias(guest)));
    EXPECT_EQ(platform->platform, "");
}

TEST_F(AppStoreTest, AGuestCanSwitchToAnAccount) {
    constexpr const char* switchButton = "Button_6";
    tap("Play as guest");
    tap(switchButton);
    EXPECT_FALSE(isShown("Tap to start"));
    EXPECT_EQ(platform->platform, "facebook");

    useAccount(openid);
    post("LoginSuccess");  // from the app store
    EXPECT_TRUE(isShown(openid));
    EXPECT_TRUE(isShown("Tap to start"));
    pressLogin();
    EXPECT_NE(game->myMaster->uid, guest);
    EXPECT_EQ(SaveLoadData::getInstance()->GetUIDData(), guest) << "The guest's uid is kept.";
}

// --- Settings

class SettingsTest : public AccountTest {
protected:
    static bool isSoundOn() { return AudioManager::getInstance()->getAudioSoundState(); }
    static void expectSettingToSurviveLogout() {
        constexpr const char* soundCheckBox = "CheckBox_YX";
        ASSERT_TRUE(isSoundOn());
        for (bool isOn : {false, true}) {
            open(Stage::Hub);
            tapAndWait(settingsButton);
            tap(soundCheckBox);
            EXPECT_EQ(isSoundOn(), isOn);
            tapAndWait(toLoginButton);
            EXPECT_EQ(stage(), Stage::Login2);
            EXPECT_EQ(isSoundOn(), isOn);
            pressLogin();
            EXPECT_EQ(stage(), Stage::Hub);
        }
    }
};

TEST_F(SettingsTest, AGuestsSettingsAreKeptAfterLoggingOut) {
    logInAs({guidesSeen(), R"({"name":"Tansy"})"});
    SaveLoadData::getInstance()->saveUIDData(game->myMaster->uid);
    expectSettingToSurviveLogout();
}

TEST_F(SettingsTest, ThePlayerOfAnAccountKeepsTheirSettingsAfterLoggingOut) {
    constexpr const char* noGuest = "";
    useAccount(openid);
    logInAs({guidesSeen(), R"({"name":"Tansy"})"});
    SaveLoadData::getInstance()->saveUIDData(noGuest);
    expectSettingToSurviveLogout();
}

}  // namespace
