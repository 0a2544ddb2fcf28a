// The settings that players can open during a battle.
#include "BattleScreenFixture.h"
#include "SystemManager.h"
#include "Tools/AudioManager.h"

namespace {

// Opens the settings through the battle and examines the layer that `SystemManager` holds. That
// pointer is null while no settings are open, so it shows whether they exist and, by comparison,
// whether they are still the same ones.
class BattleSettingsTest : public BattleScreenTest {
protected:
    static Node* settings() { return SystemManager::getInstance()->settingsLayer.get(); }
};

TEST_F(BattleSettingsTest, ASecondTapOnTheButtonDoesNotOpenTheSettingsAgain) {
    openSettings();
    // The weak pointer becomes null when the layer is deleted, so it notices a replacement.
    const WeakPtr<Node> first = settings();
    ASSERT_TRUE(first.get());
    openSettings();
    ASSERT_TRUE(first.get()) << "The settings were replaced.";
    EXPECT_EQ(settings(), first.get());
}

TEST_F(BattleSettingsTest, TheSettingsDoNotOpenAfterTheFight) {
    battle->isFightActive = false;
    openSettings();
    EXPECT_FALSE(settings());
}

TEST_F(BattleSettingsTest, ChangedSettingsTakeEffectAtOnce) {
    const char *music = "CheckBox_YY", *vibration = "CheckBox_ZD";
    auto* audio = AudioManager::getInstance();
    // The test does not assume how vibration was set. Two taps on each box leave both settings as
    // they were.
    const bool wasVibrating = audio->getAudioVibrateState();
    openSettings();
    tap(music);
    EXPECT_FALSE(audio->getAudioMusicState());
    tap(music);
    EXPECT_TRUE(audio->getAudioMusicState());
    tap(vibration);
    EXPECT_NE(audio->getAudioVibrateState(), wasVibrating);
    tap(vibration);
    EXPECT_EQ(audio->getAudioVibrateState(), wasVibrating);
}

TEST_F(BattleSettingsTest, TheFightContinuesAfterTheSettingsAreClosed) {
    openSettings();
    tap(backButton);
    ASSERT_TRUE(playUntil([] { return !settings(); }));
    EXPECT_TRUE(battle->isFightActive);
}

}  // namespace
