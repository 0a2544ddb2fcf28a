// The world map celebrates a newly conquered city, with fireworks and the reward of its last stage. Each
// device remembers the conquered cities of its players, so that no city is celebrated twice.
#include "CityFixture.h"
#include "Tools/GuestKey.h"
#include "Tools/Settings.h"
#include "engine/io/KeyValueStore.h"

namespace {

constexpr const char *fireworksBanner = "free", *rewardOfLastStage = "A chest!";

// The player has already conquered the first city, on another device.
class CelebrationTest : public CityFixture {
protected:
    // Wins the last battle for the second city and returns to the map.
    void conquerCity() {
        const int stages = game->getCurrentCityConquerNUm("1");
        changeAndLogIn(withCity("1", CityStatus::BeingConquered, stages));
        openCity("1", Stage::ConquestMap);
        if (isShown("OK")) tap("OK");  // the reward box of an earlier stage
        const std::string lastStageButton = format("btn_1_%d", stages - 1);
        tap(lastStageButton);
        fight(Outcome::Victory);
        skipStory(Stage::WorldMap);
    }
    // Opens the map. Afterwards, the device remembers the cities that have been conquered so far.
    static bool mapOpensWithFireworks() {
        constexpr float secondsUntilFireworks = 1;
        open(Stage::WorldMap);
        play(secondsUntilFireworks);
        return isShown(fireworksBanner);
    }
};

TEST_F(CelebrationTest, AConqueredCityIsCelebratedOnce) {
    conquerCity();
    awaitShown(fireworksBanner);
    closeMessage(rewardOfLastStage);
    EXPECT_FALSE(mapOpensWithFireworks());
    logInAgain();
    EXPECT_FALSE(mapOpensWithFireworks()) << "The device remembers the celebration after a new login.";
}

TEST_F(CelebrationTest, ASecondPlayerOnTheSameDeviceGetsTheirOwnCelebration) {
    conquerCity();
    logInAs({guidesSeen(), conqueror});
    conquerCity();
    awaitShown(fireworksBanner);
}

TEST_F(CelebrationTest, ANewDeviceDoesNotCelebrateOldConquests) {
    EXPECT_FALSE(mapOpensWithFireworks());
}

// An older version of the game has stored that the player has not seen any conquered city yet.
TEST_F(CelebrationTest, AnUpdateDoesNotCancelAWaitingCelebration) {
    const std::string keyOfOldVersion = "free cities of " + GuestKey::alias(game->myMaster->uid);
    KeyValueStore::getInstance()->setString(keyOfOldVersion, "00000");
    EXPECT_TRUE(mapOpensWithFireworks());
}

// The player starts over on a friend's server and then comes back. The test only changes the address under
// which the device remembers the cities; the requests still go to the same server.
TEST_F(CelebrationTest, TheDeviceRemembersCelebratedCitiesForEachServer) {
    EXPECT_FALSE(mapOpensWithFireworks());
    const std::string ownServer = std::exchange(Settings::current().gameServer, "http://friend:1998/");
    changeAndLogIn(withCity("0", CityStatus::BeingConquered));
    EXPECT_FALSE(mapOpensWithFireworks());
    Settings::current().gameServer = ownServer;
    changeAndLogIn(withCity("0", CityStatus::Conquered));
    EXPECT_FALSE(mapOpensWithFireworks())
        << "The visit to the other server must not change the list of this one.";
}

// The player closed the game right after the last battle, so the celebration comes with the next visit.
TEST_F(CelebrationTest, TheGuideForCitiesWaitsForTheCelebration) {
    const std::string guide = game->getLanguageFromConfig("function_guide", 0, "chengshi");
    open(Stage::WorldMap);  // the device remembers that the second city has not been conquered yet
    changeAndLogIn(withCity("1", CityStatus::Conquered));
    game->guideFlags = {{"city", 1}};
    game->isFunctionGuide = true;  // The next screen may start this guide.
    open(Stage::WorldMap);
    awaitShown(fireworksBanner);
    tap(cityButtons[1]);
    EXPECT_EQ(stage(), Stage::WorldMap) << "The city must not open before the end of the fireworks.";
    awaitShown(rewardOfLastStage);
    EXPECT_FALSE(isShown(guide));
    tap("OK");
    awaitShown(guide);
}

}  // namespace
