// The hub's ring, on which the player chooses a type of fight. Swipes turn it, and a tap opens a type of
// fight.
#include <cmath>

#include "HubFixture.h"
#include "NetWork/WaittingLayer.h"
#include "UI/Hub/HubRing.h"
#include "engine/base/Format.h"
#include "engine/scene/Node.h"

namespace {

class HubRingTest : public HubFixture {
protected:
    // Moves a finger sideways.
    static void swipe(Vec2 from, float distance, TouchPhase end = TouchPhase::Ended) {
        constexpr float longestStep = 20;
        const float steps = std::floor(std::abs(distance) / longestStep);
        finger(TouchPhase::Began, from);
        for (float i = 1; i <= steps; ++i) finger(TouchPhase::Moved, from + Vec2(distance * i / steps, 0));
        finger(end, from + Vec2(distance, 0));
        play(0.4f);  // the ring glides to its place
    }
    int inFront() const { return game->hubPageIndex; }
    // One picture must be large and in front, and the other three must be small.
    static void expectAtRest() {
        int large = 0, small = 0;
        for (int i = 1; i <= HubRing::count; ++i) {
            const Node* picture = shown(format("Image_%d", i));
            large += picture->getScaleX() == 1 && picture->getPosition() == ring::front;
            small += std::abs(picture->getScaleX() - 0.43f) < 0.001f;
        }
        EXPECT_EQ(large, 1);
        EXPECT_EQ(small, 3);
    }
};

TEST_F(HubRingTest, ATapOpensTheTypeOfFightUnderTheFinger) {
    const std::pair<Vec2, int> places[] = {{ring::front, Stage::TeamFormation},
                                           {ring::left, Stage::WorldMap},
                                           {ring::behind, Stage::CityWar},
                                           {ring::right, Stage::ArenaEntrance}};
    for (const auto& [place, expected] : places) {
        SCOPED_TRACE(expected);
        finger(TouchPhase::Began, place);
        EXPECT_FALSE(heard("common_click.mp3"));
        finger(TouchPhase::Ended, place);
        EXPECT_TRUE(heard("common_click.mp3"));
        play(0.5f);
        EXPECT_EQ(stage(), expected);
        openHub();
    }
}

TEST_F(HubRingTest, TheLadderOpensAfterAVisitToTheArena) {
    constexpr int noArena = 0;
    game->arenaSubMode = ArenaOpponent::Player;  // left over from this visit
    tapAndWait(ring::front);
    EXPECT_EQ(stage(), Stage::TeamFormation);
    EXPECT_EQ(game->arenaSubMode, noArena);
}

TEST_F(HubRingTest, TheRingTurnsWithTheFinger) {
    const struct {
        const char* what;
        float distance;
        int inFront;
        Vec2 from = ring::front;
    } cases[] = {{"less than halfway", 170, HubRing::Ladder},
                 {"to the right", 200, HubRing::Conquest},
                 {"to the left", -200, HubRing::Arena},
                 {"past the next place", 600, HubRing::CityWar},
                 {"far to the left", -600, HubRing::CityWar},
                 {"all around, beyond both edges of the screen", 1400, HubRing::Ladder, {-60, 390}}};
    for (const auto& one : cases) {
        SCOPED_TRACE(one.what);
        startAs();
        swipe(one.from, one.distance);
        EXPECT_EQ(inFront(), one.inFront);
        expectAtRest();
        EXPECT_EQ(stage(), Stage::Hub);
    }
}

TEST_F(HubRingTest, ACancelledTouchDoesNotTurnTheRing) {
    swipe(ring::front, 300, TouchPhase::Cancelled);
    EXPECT_EQ(inFront(), HubRing::Ladder);
    expectAtRest();
}

TEST_F(HubRingTest, OnlyTheFirstFingerTurnsTheRing) {
    const Vec2 firstEnd = ring::front + Vec2(-200, 0), secondEnd = ring::left + Vec2(300, 0);
    finger(TouchPhase::Began, ring::front);
    finger(TouchPhase::Began, ring::left, 1);
    finger(TouchPhase::Moved, firstEnd);
    finger(TouchPhase::Moved, secondEnd, 1);
    finger(TouchPhase::Ended, secondEnd, 1);
    finger(TouchPhase::Ended, firstEnd);
    play(0.4f);
    EXPECT_EQ(inFront(), HubRing::Arena);
    expectAtRest();
}

TEST_F(HubRingTest, TheHubRemembersThePositionOfTheRing) {
    swipe(ring::front, -200);
    openHub();
    EXPECT_EQ(inFront(), HubRing::Arena);
    tapAndWait(ring::front);
    EXPECT_EQ(stage(), Stage::ArenaEntrance);
}

// --- Touches while a request waits for its reply

TEST_F(HubRingTest, TouchesWorkAgainAfterARequest) {
    WaittingLayer::showOverlay();
    for (int taps = 0; taps < 2; ++taps) tap(ring::left);
    WaittingLayer::hideOverlay();
    EXPECT_EQ(stage(), Stage::Hub);
    tap(ring::left);
    EXPECT_EQ(stage(), Stage::WorldMap);
}

// The button then does nothing, but the hub must still react to the next touch.
TEST_F(HubRingTest, LiftingAFingerFromAButtonDuringARequestDoesNotBlockTheHub) {
    const Vec2 button = placeOf(tasksButton);
    finger(TouchPhase::Began, button);
    WaittingLayer::showOverlay();
    finger(TouchPhase::Ended, button);
    WaittingLayer::hideOverlay();
    play(1);
    EXPECT_EQ(stage(), Stage::Hub);
    tap(ring::left);
    EXPECT_EQ(stage(), Stage::WorldMap);
}

}  // namespace
