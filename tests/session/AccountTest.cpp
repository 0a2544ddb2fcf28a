// Logging in with an account of an app store or another platform. Guests can switch to an account, and all
// players keep their settings.
#include <fstream>

#include "Platform/PlatformTools.h"
#include "SessionTest.h"
#include "Tools/AudioManager.h"
#include "Tools/GuestKey.h"
#include "Tools/SaveLoadData.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/io/Files.h"

namespace {

constexpr const char *openid = "f1", *token = "t1";

class AccountTest : public SessionTest {
protected:
    AccountTest() { control("token", format(R"({"openid":"%s","token":"%s"})", openid, token)); }
    ~AccountTest() override { platform->openid = platform->token = ""; }

    void useAccount(const std::string& account) const {
        platform->openid = account;
        platform->token = token;
    }

    PlatformTools* platform = PlatformTools::getInstance();
};

// Some app stores have their own accounts. There, the player chooses between an account and playing as a
// guest.
class AppStoreTest : public AccountTest {
protected:
    static constexpr const char* guest = "uid-of-guest";

    // Opens the login screen of the Facebook version, which the game recognises by the file channel.xml.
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

TEST_F(SettingsTest, APlayerWithAnAccountKeepsTheirSettingsAfterLoggingOut) {
    constexpr const char* noGuest = "";
    useAccount(openid);
    logInAs({guidesSeen(), R"({"name":"Tansy"})"});
    SaveLoadData::getInstance()->saveUIDData(noGuest);
    expectSettingToSurviveLogout();
}

}  // namespace
