// The hub's ring, on which the player chooses a type of fight. Swipes turn it, and a tap opens a type of
// fight.
#include <cmath>

#include "HubFixture.h"
#include "NetWork/WaittingLayer.h"
#include "Sounds.h"
#include "UI/Hub/HubRing.h"
#include "engine/base/Format.h"
#include "engine/scene/Node.h"

namespace {

// The tests move fingers over the ring, let it come to rest, and then compare the index in front
// with the pictures on the screen.
class HubRingTest : public HubFixture {
protected:
    static constexpr float glideSeconds = 0.4f;  // until the ring stops after a swipe

    // Moves a finger sideways.
    static void swipe(Vec2 from, float distance, TouchPhase end = TouchPhase::Ended) {
        constexpr float longestStep = 20;
        // A distance of -200 gives 10 moves of -20. Below 20 there are no moves at all, only the
        // start and the end of the touch.
        const float steps = std::floor(std::abs(distance) / longestStep);
        finger(TouchPhase::Began, from);
        for (float i = 1; i <= steps; ++i) finger(TouchPhase::Moved, from + Vec2(distance * i / steps, 0));
        finger(end, from + Vec2(distance, 0));
        // Without this wait, the callers would check a ring that is still turning.
        play(glideSeconds);
    }
    int inFront() const { return game->hubPageIndex; }
    // One picture must be large and in front, and the other three must be small.
    static void expectAtRest() {
        constexpr float smallScale = 0.43f, rounding = 0.001f;
        int large = 0, small = 0;
        for (int i = 1; i <= HubRing::count; ++i) {
            const Node* picture = shown(format("Image_%d", i));
            // A picture that is still on its way counts as neither large nor small, so the sums
            // also reveal a ring that has stopped between two places. The front picture must match
            // exactly; only the small scale needs a tolerance.
            large += picture->getScaleX() == 1 && picture->getPosition() == ring::front;
            small += std::abs(picture->getScaleX() - smallScale) < rounding;
        }
        EXPECT_EQ(large, 1);
        EXPECT_EQ(small, 3);
    }
};

TEST_F(HubRingTest, ATapOpensTheTypeOfFightUnderTheFinger) {
    constexpr const char* sound = "common_click.mp3";
    const struct {
        Vec2 place;
        int screen;
    } fights[] = {{.place = ring::front, .screen = Stage::TeamFormation},
                  {.place = ring::left, .screen = Stage::WorldMap},
                  {.place = ring::behind, .screen = Stage::CityWar},
                  {.place = ring::right, .screen = Stage::ArenaEntrance}};
    for (const auto& fight : fights) {
        finger(TouchPhase::Began, fight.place);
        // The sound belongs to the release, not to the first contact.
        EXPECT_FALSE(heard(sound));
        finger(TouchPhase::Ended, fight.place);
        EXPECT_TRUE(heard(sound));
        awaitStage(fight.screen);
        // `openHub` keeps the ring's index, unlike `startAs`. The next place in the table is
        // therefore right only if the tap has not turned the ring.
        openHub();
    }
}

TEST_F(HubRingTest, TheLadderCanStillBeOpenedAfterAVisitToTheArena) {
    constexpr int noArena = 0;
    // Opening the ladder must clear this value, or the fight would still count as one in the
    // arena.
    game->arenaSubMode = ArenaOpponent::Player;  // as after a visit
    tapAndWait(ring::front);
    EXPECT_EQ(stage(), Stage::TeamFormation);
    EXPECT_EQ(game->arenaSubMode, noArena);
}

TEST_F(HubRingTest, TheRingTurnsWithTheFinger) {
    const struct {
        const char* what;
        float distance;
        int inFront;
        // Only the last swipe overrides this start, so that it can run from x = -60 to 1340.
        Vec2 from = ring::front;
    } swipes[] = {{.what = "less than halfway", .distance = 170, .inFront = HubRing::Ladder},
                  {.what = "to the right", .distance = 200, .inFront = HubRing::Conquest},
                  {.what = "to the left", .distance = -200, .inFront = HubRing::Arena},
                  {.what = "past the next place", .distance = 600, .inFront = HubRing::CityWar},
                  {.what = "far to the left", .distance = -600, .inFront = HubRing::CityWar},
                  {.what = "all around, beyond both edges of the screen",
                   .distance = 1400,
                   .inFront = HubRing::Ladder,
                   .from = {-60, 390}}};
    for (const auto& one : swipes) {
        SCOPED_TRACE(one.what);
        // Puts the ladder in front again; otherwise each swipe would continue from the result of
        // the previous one.
        startAs();
        swipe(one.from, one.distance);
        EXPECT_EQ(inFront(), one.inFront);
        expectAtRest();
        // A finger that is lifted after a swipe must not count as a tap on a picture.
        EXPECT_EQ(stage(), Stage::Hub);
    }
}

TEST_F(HubRingTest, ACancelledTouchDoesNotTurnTheRing) {
    // A normal end would turn the ring here, since a swipe of 200 is already enough.
    swipe(ring::front, 300, TouchPhase::Cancelled);
    EXPECT_EQ(inFront(), HubRing::Ladder);
    expectAtRest();
}

TEST_F(HubRingTest, OnlyTheFirstFingerTurnsTheRing) {
    constexpr int secondFinger = 1;
    // The fingers move in opposite directions, so the result tells which one counted: the first
    // leads to the arena, the second would turn the ring the other way. The second is also lifted
    // first, which must not end the first one's swipe.
    const Vec2 firstEnd = ring::front + Vec2(-200, 0), secondEnd = ring::left + Vec2(300, 0);
    finger(TouchPhase::Began, ring::front);
    finger(TouchPhase::Began, ring::left, secondFinger);
    finger(TouchPhase::Moved, firstEnd);
    finger(TouchPhase::Moved, secondEnd, secondFinger);
    finger(TouchPhase::Ended, secondEnd, secondFinger);
    finger(TouchPhase::Ended, firstEnd);
    play(glideSeconds);
    EXPECT_EQ(inFront(), HubRing::Arena);
    expectAtRest();
}

TEST_F(HubRingTest, TheHubRemembersThePositionOfTheRing) {
    swipe(ring::front, -200);
    openHub();
    EXPECT_EQ(inFront(), HubRing::Arena);
    // The index alone could be right while the pictures are not, so the tap checks what is really
    // in front.
    tapAndWait(ring::front);
    EXPECT_EQ(stage(), Stage::ArenaEntrance);
}

// --- Touches while a request waits for its reply

TEST_F(HubRingTest, TouchesWorkAgainAfterARequest) {
    WaittingLayer::showOverlay();
    // Both taps must be dropped and not kept for later: the hub is still open once the overlay is
    // gone.
    for (int taps = 0; taps < 2; ++taps) tap(ring::left);
    WaittingLayer::hideOverlay();
    EXPECT_EQ(stage(), Stage::Hub);
    tap(ring::left);
    EXPECT_EQ(stage(), Stage::WorldMap);
}

// During a request, the button does nothing, but the hub must still react to the next touch.
TEST_F(HubRingTest, ReleasingAButtonDuringARequestDoesNotBlockTheHub) {
    constexpr float secondsToOpenScreen = 1;
    const Vec2 button = placeOf(tasksButton);
    finger(TouchPhase::Began, button);
    WaittingLayer::showOverlay();
    finger(TouchPhase::Ended, button);
    WaittingLayer::hideOverlay();
    // Gives a screen that opens late the time to appear, so that the next check would notice it.
    play(secondsToOpenScreen);
    EXPECT_EQ(stage(), Stage::Hub);
    tap(ring::left);
    EXPECT_EQ(stage(), Stage::WorldMap);
}

}  // namespace
