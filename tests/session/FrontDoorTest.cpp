#include <fstream>

#include "Platform/PlatformTools.h"
#include "SceneManager.h"
#include "SessionTest.h"
#include "SmallDisk.h"
#include "Tools/AudioManager.h"
#include "Tools/GuestKey.h"
#include "Tools/SaveLoadData.h"
#include "UI/ScreenTools.h"
#include "Updater/FileTools.h"
#include "engine/base/Format.h"
#include "engine/io/Files.h"
#include "engine/io/KeyValueStore.h"
#include "engine/scene/Director.h"
#include "engine/scene/Touch.h"
#include "host/NodeTree.h"

namespace {

// The way from the login screen into the game, with errors on the way.
class FrontDoorTest : public SessionTest {
protected:
    static void pressLogin() {
        tap(loginButton);
        play(2);
    }
    static void typeName(const std::string& name) {
        tap(Vec2(610, 67));
        Input::text(std::string(16, '\b') + name + "\n");
        play(0.1f);
    }
    static void closeMessage(const std::string& message) {
        EXPECT_TRUE(isShown(message));
        tap("OK");
        play(1);
    }
};

TEST_F(FrontDoorTest, EachStepCanBeRetriedAfterARefusal) {
    logInAs({R"({"name":"Tansy"})"});  // another player, who already has this name
    SaveLoadData::getInstance()->saveUIDData("");
    SceneManager::getInctanse()->RunScece(Stage::Login);
    play(0.5f);
    for (const char* path : {"api/login/login", "api/charactor/get_names"}) {
        SCOPED_TRACE(path);
        spoil(path, refusal);
        pressLogin();
        closeMessage("Not now.");
        EXPECT_EQ(stage(), Stage::Login);
    }
    Input::key(KeyListener::backKey);
    play(0.5f);
    EXPECT_TRUE(isShown("Do you want to leave the game?")) << "The back key asks whether to leave the game.";
    tap(cancelButton);
    play(0.5f);
    pressLogin();
    ASSERT_EQ(stage(), Stage::RoleCreation);
    spoil("api/charactor/init_charactor", refusal);
    tap(boyButton);
    tap(beginButton);
    play(0.5f);
    closeMessage("Not now.");
    typeName("Tansy");
    tap(beginButton);
    play(0.5f);
    closeMessage("Somebody else has this name. Try another one.");
    typeName(" ");
    tap(beginButton);
    play(0.5f);
    EXPECT_TRUE(isShown("Tell us your name first, Lamplighter.")) << "The name must not be empty.";
    play(3);
    typeName("Tan sy II");
    EXPECT_EQ(stage(), Stage::RoleCreation);
    spoil("api/dungeon/start", refusal);
    tap(beginButton);
    play(0.5f);
    closeMessage("Not now.");
    EXPECT_EQ(game->myMaster->picture, 1);
    EXPECT_EQ(game->myMaster->name, "TansyII");
    EXPECT_EQ(stage(), Stage::BattleLoading) << "The first tutorial battle begins.";
}

// Each request of a new player fails once. Sending it again continues at the same step.
TEST_F(FrontDoorTest, ServerErrorsOnlyDelayANewPlayer) {
    const auto sendAgain = [] {
        settle();
        play(0.5f);
        EXPECT_TRUE(isShown(connectionLost));
        tap(okButton);
        play(2);
    };
    std::string name = "Tansy";
    for (const char* fault : {R"({"do":"refuse"})", loseReply, R"({"do":"cut","bytes":30})"}) {
        SCOPED_TRACE(fault);
        SaveLoadData::getInstance()->saveUIDData("");
        requests->isLoaded = false;  // as after every return to the login screen
        SceneManager::getInctanse()->RunScece(Stage::Login);
        play(0.5f);
        for (const char* path :
             {"api/login/login", "api/charactor/get_names", "api/charactor/init_charactor"})
            spoil(path, fault);
        pressLogin();
        sendAgain();
        EXPECT_EQ(stage(), Stage::Login);
        sendAgain();
        ASSERT_EQ(stage(), Stage::RoleCreation);
        typeName(name += "a");
        tap(beginButton);
        sendAgain();
        EXPECT_EQ(game->myMaster->name, name);
        EXPECT_EQ(stage(), Stage::BattleLoading);
    }
}

// In versions for shops with accounts, the player chooses between an account and playing as a guest.
TEST_F(FrontDoorTest, AGuestCanSwitchToAnAccount) {
    auto* platform = PlatformTools::getInstance();
    const std::string usual = platform->platform;
    std::ofstream(Files::getWritablePath() + "/channel.xml") << "<a><b>facebook</b></a>";
    Files::setSearchPaths(Files::getSearchPaths());  // forgets that the file was missing
    const std::string guest = "guest0of0a0phone";
    SaveLoadData::getInstance()->saveUIDData(guest);
    SceneManager::getInctanse()->RunScece(Stage::Login);
    play(0.5f);
    EXPECT_FALSE(isShown("Tap to start")) << "Login needs a choice first.";
    tap("Play as guest");
    EXPECT_TRUE(isShown(GuestKey::alias(guest)));
    EXPECT_TRUE(isShown("Tap to start"));
    EXPECT_EQ(platform->platform, "");
    tap("Button_6");
    EXPECT_FALSE(isShown("Tap to start"));
    EXPECT_EQ(platform->platform, "facebook");

    control("token", R"({"openid":"f1","token":"t1"})");
    platform->openid = "f1";
    platform->token = "t1";
    post("LoginSuccess");
    EXPECT_TRUE(isShown("f1"));
    EXPECT_TRUE(isShown("Tap to start"));
    pressLogin();
    EXPECT_NE(game->myMaster->uid, guest);
    EXPECT_EQ(SaveLoadData::getInstance()->GetUIDData(), guest) << "The guest's uid is kept.";
    platform->openid = "";
    platform->platform = usual;
}

// Without the uid on the phone, a guest cannot get back into the game.
TEST_F(FrontDoorTest, AGuestIsWarnedIfTheUidCannotBeSaved) {
    const SmallDisk disk(ownServer.data.path / "phone", "100k");
    if (!disk) GTEST_SKIP() << "only root can mount a small disk";
    disk.fill();
    const std::pair<std::string, WriteTrouble> phones[] = {{"", WriteTrouble::NoRight},
                                                           {disk.folder, WriteTrouble::NoRoom}};
    for (const auto& [folder, trouble] : phones) {
        SCOPED_TRACE(folder);
        KeyValueStore::getInstance()->close();
        Files::setWritablePath(folder);
        SceneManager::getInctanse()->RunScece(Stage::Login);
        play(0.5f);
        pressLogin();
        EXPECT_EQ(stage(), Stage::Login);
        closeMessage(wordsFor(trouble));
        play(1);
        EXPECT_EQ(stage(), Stage::RoleCreation);
        requests->isLoaded = false;
    }
}

// A player with an account has no guest's uid on the device, but settings must be kept for them, too.
TEST_F(FrontDoorTest, SettingsAreKeptAfterLoggingOut) {
    auto* platform = PlatformTools::getInstance();
    control("token", R"({"openid":"f1","token":"t1"})");
    for (const char* account : {"", "f1"}) {
        SCOPED_TRACE(account);
        platform->openid = account;
        platform->token = "t1";
        logInAs({format(R"({"name":"Tansy%s","guidesDone":["conquer","gacha","cards","city"]})", account)});
        SaveLoadData::getInstance()->saveUIDData(*account ? "" : game->myMaster->uid);
        for (bool wasOn : {true, false}) {
            SceneManager::getInctanse()->RunScece(Stage::Hub);
            play(1.2f);
            tap(settingsButton);
            play(0.2f);
            tap("CheckBox_YX");
            EXPECT_EQ(AudioManager::getInstance()->getAudioSoundState(), !wasOn);
            tap(toLoginButton);
            play(0.5f);
            EXPECT_EQ(stage(), Stage::Login2);
            EXPECT_EQ(AudioManager::getInstance()->getAudioSoundState(), !wasOn);
            pressLogin();
            EXPECT_EQ(stage(), Stage::Hub);
        }
    }
    platform->openid = platform->token = "";
}

}  // namespace
