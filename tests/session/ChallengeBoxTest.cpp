// The reward box on each floor of a city's challenge. It opens after the battles in all five rooms.
#include <algorithm>

#include "ChallengeFixture.h"
#include "engine/skeleton/Spine.h"

namespace {

class ChallengeBoxTest : public ChallengeFixture {
protected:
    static void openBox() {
        constexpr const char* newHero = "HuoDeNew.csb";
        constexpr int mostHeroes = 8;
        tapAndWait(floorBox);
        for (int i = 0; i < mostHeroes && isShown(newHero); ++i) tapAndWait("OK");  // they hide the awards
    }
    // The flames are an animation: a sibling node of the box, at the same position.
    static bool isBoxBurning() {
        const Node* box = shown(floorBox);
        return std::ranges::any_of(box->getParent()->getChildren(), [box](const Node* one) {
            return dynamic_cast<const Spine*>(one) && one->isVisible() &&
                   one->getPosition() == box->getPosition();
        });
    }
};

TEST_F(ChallengeBoxTest, TappingAClosedBoxShowsItsContents) {
    enter({});
    tapAndWait(floorBox);
    EXPECT_TRUE(isShown("For all five rooms"));
}

TEST_F(ChallengeBoxTest, TheBoxOpensAfterAllFiveRooms) {
    enter({});
    for (const char* expectedRooms : {"21000", "22100", "22210", "22221", "22222"}) {
        SCOPED_TRACE(expectedRooms);
        winRoom();
        EXPECT_EQ(rooms(), expectedRooms);
    }
    openBox();
    EXPECT_TRUE(isBoxBurning());
    tap(besideText);  // closes the awards
    ASSERT_TRUE(playUntil([] { return !isBoxBurning(); }));
    awaitShown("2/3");  // the claims that are left
    awaitShown(fightRoomButton);
    EXPECT_EQ(rooms(), "10000") << "The floor starts over.";
    expectServerAgrees();
}

TEST_F(ChallengeBoxTest, ThePlayerCanLeaveWhileTheRoomsAreBeingLocked) {
    constexpr float secondsUntilSomeRoomsAreLocked = 2;
    enter({.status = ChallengeStatus::Passed, .firstRoom = passedRoom});
    openBox();
    tap(besideText);
    play(secondsUntilSomeRoomsAreLocked);
    tap(barBackButton);
    awaitStage(Stage::CityHub);
}

TEST_F(ChallengeBoxTest, NewRewardsBecomeAvailableWhileTheScreenIsOpen) {
    enter({.status = ChallengeStatus::Passed, .firstRoom = passedRoom, .claims = 1});
    EXPECT_TRUE(isShown("1/3"));
    for (const char* claims : {"2/3", "3/3"}) {
        EXPECT_TRUE(isShown(countdownText));
        const auto now = static_cast<int>(game->getTimeStampStr());
        floor().freshAwardCntTime = now;  // the next claim is due
        awaitShown(claims);
    }
    EXPECT_FALSE(isShown(countdownText)) << "All claims are back, so there is no countdown.";
}

}  // namespace
