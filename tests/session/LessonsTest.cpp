// The first three tutorial battles, which every new player fights. Neither random touches nor server errors
// may block them.
#include "LessonsFixture.h"
#include "engine/base/Random.h"

namespace {

constexpr int firstLessons[] = {0, 1, 2}, lastLesson = 2;

class LessonsTest : public LessonsFixture {
protected:
    static void touchAnywhere() {
        const auto anywhere = [] {
            constexpr unsigned width = 1334, belowSettingsButton = 650;
            return Vec2{static_cast<float>(Random::arc4random() % width),
                        static_cast<float>(Random::arc4random() % belowSettingsButton)};
        };
        const Vec2 from = anywhere();
        touch(from, Random::arc4random() % 2 ? from : anywhere());
    }
};

TEST_F(LessonsTest, RandomAndEarlyTouchesDoNotBlockALesson) {
    for (int number : firstLessons) {
        constexpr uint32_t touchesFallingGems = 25;
        for (uint32_t seed : {1u, 2u, 3u, 4u, 5u, 6u, 7u, 8u, 9u, touchesFallingGems}) {
            SCOPED_TRACE(testing::Message() << "lesson " << number << ", seed " << seed);
            Random::seed(seed);
            begin(number);
            for (int i = 0; i < mostSteps && !isLessonOver(); ++i) {
                const float pause = 0.1f * static_cast<float>(Random::arc4random() % 8);  // up to 0.7 s
                play(pause);
                const bool isCareless = Random::arc4random() % 2 != 0;
                if (isCareless) {
                    touchAnywhere();
                } else {
                    followGuide();
                }
            }
            expectLessonIsOver();
        }
    }
}

// The requests at the end of a lesson and at the start of the next one fail once each.
class LessonErrorsTest : public LessonsTest {
protected:
    // `answer` is the button with which the player answers the message about a lost connection.
    void playLessonWithFault(int number, const char* fault, const char* answer) {
        control("reset");  // deletes the players and faults of the previous lesson
        begin(number);
        reachBattle();
        spoil("api/dungeon/end", fault);
        if (number != lastLesson) {
            spoil("api/charactor/set_newbie_step", fault);
            spoil("api/dungeon/start", fault);
        }
        playUntilNextLesson(number == lastLesson ? Stage::Hub : Stage::Battle, answer);
        expectLessonIsOver();
    }
    void reachBattle() {
        touchUntil([] { return stage() == Stage::Battle; }, followGuide);  // through the story
        ASSERT_EQ(stage(), Stage::Battle);
    }
    // Waits until the player has left this battle, because the next lesson opens the same type of screen.
    void playUntilNextLesson(int nextStage, const char* answer) {
        const auto hasLeftBattle = [this] { return isLessonOver() && stage() != Stage::Battle; };
        const auto goOn = [answer] { continueWith(answer); };
        touchUntil(hasLeftBattle, goOn);
        touchUntil([nextStage] { return stage() == nextStage; }, goOn);
        EXPECT_EQ(stage(), nextStage);
    }
    static void continueWith(const char* answer) {
        constexpr const char* refusalMessage = "Not now.";
        if (isShown(refusalMessage)) {
            tap("OK");
        } else if (isShown(connectionLost)) {
            tap(answer);
        } else if (stage() == Stage::Login && isShown(loginButton)) {
            tap(loginButton);
        } else {
            followGuide();
        }
    }
};

TEST_F(LessonErrorsTest, ServerErrorsDoNotBlockALesson) {
    constexpr int tutorialDone = 8;
    constexpr const char *triesAgain = okButton, *logsInAgain = cancelButton;
    const struct {
        const char *what, *fault, *answer;
    } cases[] = {{.what = "refusal", .fault = refusal, .answer = triesAgain},
                 {.what = "lost reply, tries again", .fault = loseReply, .answer = triesAgain},
                 {.what = "lost reply, logs in again", .fault = loseReply, .answer = logsInAgain},
                 {.what = "lost request, logs in again", .fault = loseRequest, .answer = logsInAgain}};
    for (int number : firstLessons) {
        for (const auto& one : cases) {
            SCOPED_TRACE(testing::Message() << "lesson " << number << ": " << one.what);
            playLessonWithFault(number, one.fault, one.answer);
            EXPECT_EQ(stored()["newbie_step"].number(), number == lastLesson ? tutorialDone : number + 1);
            EXPECT_EQ(stored()["counts"]["guided"].number(), number + 1) << "Each lesson pays once.";
        }
    }
}

}  // namespace
