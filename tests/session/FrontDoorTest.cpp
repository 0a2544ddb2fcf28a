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

// From the login screen into the game, by touches, with a server that is not always in the mood.
class FrontDoorTest : public SessionTest {
protected:
    static void start() {
        tap("btn_DL");
        play(2);
    }
    static void type(const std::string& name) {
        tap(Vec2(610, 67));
        Input::text(std::string(16, '\b') + name + "\n");
        play(0.1f);
    }
    // The player reads why, and presses OK.
    static void read(const std::string& words) {
        EXPECT_TRUE(isShown(words));
        tap("OK");
        play(1);
    }
};

TEST_F(FrontDoorTest, WhoIsRefusedAnywhereTriesAgain) {
    logInAs({R"({"name":"Tansy"})"});  // somebody else
    SaveLoadData::getInstance()->saveUIDData("");
    SceneManager::getInctanse()->RunScece(Stage::Login);
    play(0.5f);
    for (const char* path : {"api/login/login", "api/charactor/get_names"}) {
        SCOPED_TRACE(path);
        spoil(path, refusal);
        start();
        read("Not now.");
        EXPECT_EQ(stage(), Stage::Login);
    }
    Input::key(KeyListener::backKey);
    play(0.5f);
    EXPECT_TRUE(isShown(textOf("key636"))) << "or he leaves";
    tap("btn_QX");
    play(0.5f);
    start();
    ASSERT_EQ(stage(), Stage::RoleCreation);
    spoil("api/charactor/init_charactor", refusal);
    tap("btn_MAN");
    tap("btn_KSLC");
    play(0.5f);
    read("Not now.");
    type("Tansy");
    tap("btn_KSLC");
    play(0.5f);
    read("Somebody else has this name. Try another one.");
    type(" ");
    tap("btn_KSLC");
    play(0.5f);
    EXPECT_TRUE(isShown(textOf("key591"))) << "a name is wanted";
    play(3);
    type("Tan sy II");
    EXPECT_EQ(stage(), Stage::RoleCreation);
    spoil("api/dungeon/start", refusal);
    tap("btn_KSLC");
    play(0.5f);
    read("Not now.");
    EXPECT_EQ(game->myMaster->picture, 1);
    EXPECT_EQ(game->myMaster->name, "TansyII");
    EXPECT_EQ(stage(), Stage::BattleLoading) << "the first lesson";
}

// Each reply of the way in once fails to come; whoever asks again goes on where he was.
TEST_F(FrontDoorTest, ABadLineDelaysANewPlayerButLosesHimNothing) {
    const auto askAgain = [] {
        settle();
        play(0.5f);
        EXPECT_TRUE(isShown(textOf("key824")));
        tap("btn_QD");
        play(2);
    };
    std::string name = "Tansy";
    for (const char* fault : {R"({"do":"refuse"})", R"({"do":"lose"})", R"({"do":"cut","bytes":30})"}) {
        SCOPED_TRACE(fault);
        SaveLoadData::getInstance()->saveUIDData("");
        requests->isLoaded = false;  // as every way back to the login does
        SceneManager::getInctanse()->RunScece(Stage::Login);
        play(0.5f);
        for (const char* path :
             {"api/login/login", "api/charactor/get_names", "api/charactor/init_charactor"})
            spoil(path, fault);
        start();
        askAgain();
        EXPECT_EQ(stage(), Stage::Login);
        askAgain();
        ASSERT_EQ(stage(), Stage::RoleCreation);
        type(name += "a");
        tap("btn_KSLC");
        askAgain();
        EXPECT_EQ(game->myMaster->name, name);
        EXPECT_EQ(stage(), Stage::BattleLoading);
    }
}

// Whoever changes his mind after playing as a guest can still sign in.
TEST_F(FrontDoorTest, AChannelWithAccountsAsksWhoIsThere) {
    auto* platform = PlatformTools::getInstance();
    const std::string usual = platform->platform;
    std::ofstream(Files::getWritablePath() + "/channel.xml") << "<a><b>facebook</b></a>";
    Files::setSearchPaths(Files::getSearchPaths());  // it has been looked for before
    const std::string guest = "guest0of0a0phone";
    SaveLoadData::getInstance()->saveUIDData(guest);
    SceneManager::getInctanse()->RunScece(Stage::Login);
    play(0.5f);
    EXPECT_FALSE(isShown(textOf("key595"))) << "he has not said yet";
    tap("Play as guest");
    EXPECT_TRUE(isShown(GuestKey::alias(guest)));
    EXPECT_TRUE(isShown(textOf("key595")));
    EXPECT_EQ(platform->platform, "");
    tap("Button_6");
    EXPECT_FALSE(isShown(textOf("key595")));
    EXPECT_EQ(platform->platform, "facebook");

    control("token", R"({"openid":"f1","token":"t1"})");
    platform->openid = "f1";
    platform->token = "t1";
    post("LoginSuccess");
    EXPECT_TRUE(isShown("f1"));
    EXPECT_TRUE(isShown(textOf("key595")));
    start();
    EXPECT_NE(game->myMaster->uid, guest);
    EXPECT_EQ(SaveLoadData::getInstance()->GetUIDData(), guest) << "the guest waits for him";
    platform->openid = "";
    platform->platform = usual;
}

// A guest has nothing but the key that his phone keeps.
TEST_F(FrontDoorTest, WhomThePhoneCannotKeepIsToldBeforeHePlays) {
    const SmallDisk disk(ownServer.data.path / "phone", "100k");
    if (!disk) GTEST_SKIP() << "only root may make small disks";
    disk.fill();
    const std::pair<std::string, WriteTrouble> phones[] = {{"", WriteTrouble::NoRight},
                                                           {disk.folder, WriteTrouble::NoRoom}};
    for (const auto& [folder, trouble] : phones) {
        SCOPED_TRACE(folder);
        KeyValueStore::getInstance()->close();
        Files::setWritablePath(folder);
        SceneManager::getInctanse()->RunScece(Stage::Login);
        play(0.5f);
        start();
        EXPECT_EQ(stage(), Stage::Login);
        read(wordsFor(trouble));
        play(1);
        EXPECT_EQ(stage(), Stage::RoleCreation);
        requests->isLoaded = false;
    }
}

// Whoever plays with an account leaves no guest's key on his device, and has been here all the same.
TEST_F(FrontDoorTest, SettingsOutliveTheWayBackToTheLogin) {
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
            tap("btn_SZ");
            play(0.2f);
            tap("CheckBox_YX");
            EXPECT_EQ(AudioManager::getInstance()->getAudioSoundState(), !wasOn);
            tap("btn_FHDL");
            play(0.5f);
            EXPECT_EQ(stage(), Stage::Login2);
            EXPECT_EQ(AudioManager::getInstance()->getAudioSoundState(), !wasOn);
            start();
            EXPECT_EQ(stage(), Stage::Hub);
        }
    }
    platform->openid = platform->token = "";
}

}  // namespace
