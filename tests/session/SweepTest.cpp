// Taps every button of every screen: twice in a row, and with a request that fails. The tests find the
// buttons themselves.
#include "ScreenExplorer.h"
#include "engine/base/Format.h"

namespace {

// Tries out the buttons of a list of screens, one test for each screen and suite. `forEachButton`
// hands over the taps that lead to a button and a snapshot of the game after a single tap on it.
// Each check repeats all taps but the last, varies the last one, and compares the outcome with a
// snapshot. One suite varies the second tap, the other lets the request fail. A new screen only
// needs an entry in `screens`.
struct Screen {
    const char* name;
    int stage;
};

class SweepTest : public ScreenExplorer, public testing::WithParamInterface<Screen> {
    int screen() const override { return GetParam().stage; }
};

// --- A second tap

struct SecondTap {
    float pauseSeconds;          // since the first tap
    bool isThumbDown = false;    // The thumb that holds the phone touches the screen, too.
    bool isAlsoInBoxes = false;  // Only set for some taps, to save time.
};
// The pauses are chosen so that the second tap falls into different moments of the reaction to the
// first.
constexpr SecondTap secondTaps[] = {{.pauseSeconds = 0.1f},
                                    {.pauseSeconds = 0.3f, .isAlsoInBoxes = true},
                                    {.pauseSeconds = 0.3f, .isThumbDown = true, .isAlsoInBoxes = true},
                                    {.pauseSeconds = 0.5f}};

constexpr Vec2 thumb{4, 4};
constexpr int thumbId = 1;  // The finger that taps the buttons has the id 0.

TEST_P(SweepTest, ASecondTapHasNoFurtherEffect) {
    forEachButton([this](const Taps& taps, const Snapshot& afterOneTap) {
        const bool isInBox = taps.size() > 1;
        for (const SecondTap& second : secondTaps) {
            // More than one tap means that the button lies in a box which the earlier taps have
            // opened.
            if (isInBox && !second.isAlsoInBoxes) continue;
            SCOPED_TRACE(format("%.1f s later%s", second.pauseSeconds,
                                second.isThumbDown ? ", with a thumb on the screen" : ""));
            // Starts over for each pause, since the previous round has already used the button.
            const Vec2 button = tapAllButLast(taps);
            if (second.isThumbDown) {
                if (!isFree(thumb)) continue;  // here, the thumb would press a button
                finger(TouchPhase::Began, thumb, thumbId);
            }
            tapWithoutWaiting(button);
            wait(second.pauseSeconds);
            tapWithoutWaiting(button);
            // Both waits add up to `reactionSeconds` for each pause, so the rounds are compared
            // after the same time.
            wait(reactionSeconds - second.pauseSeconds);
            expectSameStageAndPlayer(afterOneTap);
            // The player's data may be the same although a second box has opened, so the buttons
            // are compared, too.
            EXPECT_EQ(difference(touchableNames(), afterOneTap.buttons), "");
            // Cancelled and not ended, so that lifting the thumb does not count as a tap.
            if (second.isThumbDown) finger(TouchPhase::Cancelled, thumb, thumbId);
        }
    });
}

// --- A failed request

// The game explains each error. In the end, the player owns the same as without the error.
class FailingSweepTest : public SweepTest {
protected:
    void tapWithFault(Vec2 button, const char* fault) {
        // The fault must be set right before the tap, because it hits the next request, whatever
        // its path. The taps that lead to the button must not use it up.
        spoil("*", fault);
        tapWithoutWaiting(button);
    }
    void expectRefusalToChangeNothing(const Taps& taps, const Snapshot& afterOneTap) {
        SCOPED_TRACE("refused");
        const Vec2 button = tapAllButLast(taps);
        // A refusal is compared with the state before the tap, not with `afterOneTap`.
        const Snapshot before = takeSnapshot();
        tapWithFault(button, refusal);
        wait(reactionSeconds);
        EXPECT_TRUE(isShown("Not now."));
        if (isShown("OK")) tap("OK");
        wait(reactionSeconds);
        expectSameStageAndPlayer(before);
        if (touchableNames() != before.buttons) return;  // the box with the button has closed
        // The fault is used up, so this tap must work as if nothing had happened.
        tapWithoutWaiting(button);
        wait(reactionSeconds);
        expectSameStageAndPlayer(afterOneTap);
    }
    void expectLostReplyToBeRepeated(const Taps& taps, const Snapshot& afterOneTap) {
        SCOPED_TRACE("reply lost, and the player tries again");
        tapWithFault(tapAllButLast(taps), loseReply);
        wait(reactionSeconds);
        EXPECT_TRUE(isShown(connectionLost));
        // Sends the request again, although the server has already acted on it. The result must
        // still be that of one tap, not of two.
        if (isShown(okButton)) tap(okButton);
        wait(reactionSeconds);
        expectSameStageAndPlayer(afterOneTap);
    }
    void expectNextLoginToShowResult(const Taps& taps, const Snapshot& afterOneTap) {
        SCOPED_TRACE("reply lost, and the player returns to the login");
        tapWithFault(tapAllButLast(taps), loseReply);
        wait(reactionSeconds);
        if (isShown(cancelButton)) tap(cancelButton);
        wait(reactionSeconds);
        EXPECT_EQ(stage(), Stage::Login);
        logInAgain();
        // The server acted before the reply was lost, so the player must own the result even
        // without a second attempt.
        EXPECT_EQ(ownedOnServer(), afterOneTap.owned);
        expectServerAgrees();
    }
    void expectLateReplyToBeApplied(const Taps& taps, const Snapshot& afterOneTap) {
        constexpr float longerThanAnyAnimation = 15;
        SCOPED_TRACE("late");
        tapWithFault(tapAllButLast(taps), late);
        // Lets the game run on while the reply is missing, so that it arrives after the animations
        // of the tap have ended. The next wait then shows its effect.
        waitWithoutReplies(longerThanAnyAnimation);
        wait(reactionSeconds);
        expectSameStageAndPlayer(afterOneTap);
    }
};

TEST_P(FailingSweepTest, AFailedRequestCostsNothing) {
    forEachButton([this](const Taps& taps, const Snapshot& afterOneTap) {
        // Without a request, there is nothing that could fail.
        if (!afterOneTap.hasSentRequest) return;
        expectRefusalToChangeNothing(taps, afterOneTap);
        expectLostReplyToBeRepeated(taps, afterOneTap);
        expectNextLoginToShowResult(taps, afterOneTap);
        expectLateReplyToBeApplied(taps, afterOneTap);
    });
}

constexpr Screen screens[] = {
    {"Hub", Stage::Hub},           {"Cards", Stage::Handbook},      {"Packs", Stage::CardDraw},
    {"Shop", Stage::Store},        {"Tasks", Stage::Tasks},         {"War", Stage::CityWar},
    {"Map", Stage::WorldMap},      {"Hero", Stage::Profile},        {"Team", Stage::TeamFormation},
    {"City", Stage::CityHub},      {"Challenge", Stage::Challenge}, {"Stages", Stage::ConquestMap},
    {"Past", Stage::Replays},      {"Arena", Stage::ArenaEntrance}, {"Draft", Stage::ArenaDraft},
    {"Events", Stage::Activities}, {"Chests", Stage::LadderChests}};
// Test names must be unique and consist of letters, digits and underscores, so the names in
// `screens` have to as well.
const auto nameOf = [](const auto& info) { return std::string(info.param.name); };
INSTANTIATE_TEST_SUITE_P(Screens, SweepTest, testing::ValuesIn(screens), nameOf);
// `FailingSweepTest` inherits the helpers but not the test of `SweepTest`, so the second taps are
// not run twice.
INSTANTIATE_TEST_SUITE_P(Screens, FailingSweepTest, testing::ValuesIn(screens), nameOf);

}  // namespace
