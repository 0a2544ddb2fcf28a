// The spinner, which shows that the game is waiting for a reply.
#include "FailedRequestFixture.h"

namespace {

// Checks when the spinner appears, by holding back the reply to a purchase while game time goes
// on. Waiting is done with `playWithoutReplies`, because `play` would first wait for the reply.
class SpinnerTest : public FailedRequestFixture {};

constexpr const char* spinner = "spinner";
// The checks lie just around the limit: hidden at 2.8 s, visible at 3.2 s.
constexpr float secondsUntilSpinner = 3, moment = 0.2f;

TEST_F(SpinnerTest, ASpinnerAppearsAfterThreeSecondsWithoutAReply) {
    startAsRichPlayer();
    server.halt();
    buyPack();
    playWithoutReplies(secondsUntilSpinner - moment);
    EXPECT_FALSE(isShown(spinner));
    playWithoutReplies(2 * moment);
    EXPECT_TRUE(isShown(spinner));
    server.wake();
    settle();
    EXPECT_FALSE(isWaiting());
}

TEST_F(SpinnerTest, ASlowSecondAttemptShowsTheSpinner) {
    startAsRichPlayer();
    spoil(pathOfPack, loseRequest);
    buyPack();
    settle();
    spoil(pathOfPack, noReplyInTime);
    const ShortTimeout timeout;
    // `tap` would wait for the reply and miss the spinner.
    tapWithoutWaiting(okButton);
    constexpr float secondsUntilMessageHasClosed = 1;
    playWithoutReplies(secondsUntilMessageHasClosed + secondsUntilSpinner + moment);
    EXPECT_TRUE(isShown(spinner));
    settle();
    sendAgain();
    EXPECT_FALSE(isWaiting());
}

}  // namespace
