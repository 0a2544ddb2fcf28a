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
                play(0.1f * static_cast<float>(Random::arc4random() % 8));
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
        control("reset");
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
        for (int i = 0; i < mostSteps && stage() != Stage::Battle; ++i) {
            play(0.5f);
            followGuide();  // through the story before the battle
        }
        ASSERT_EQ(stage(), Stage::Battle);
    }
    // The next lesson starts on the same type of screen, so the player must leave this battle first.
    void playUntilNextLesson(int nextStage, const char* answer) {
        bool hasLeftBattle = false;
        for (int i = 0; i < mostSteps && !(hasLeftBattle && stage() == nextStage); ++i) {
            play(0.5f);
            if (isLessonOver() && stage() != Stage::Battle) hasLeftBattle = true;
            continueWith(answer);
        }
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
    const struct {
        const char *what, *fault;
        const char* answer = okButton;
    } cases[] = {{"refusal", refusal},
                 {"lost reply, tries again", loseReply},
                 {"lost reply, logs in again", loseReply, cancelButton},
                 {"lost request, logs in again", loseRequest, cancelButton}};
    for (int number : firstLessons) {
        for (const auto& [what, fault, answer] : cases) {
            SCOPED_TRACE(testing::Message() << "lesson " << number << ": " << what);
            playLessonWithFault(number, fault, answer);
            EXPECT_EQ(stored()["newbie_step"].number(), number == lastLesson ? tutorialDone : number + 1);
            EXPECT_EQ(stored()["counts"]["guided"].number(), number + 1) << "Each lesson pays once.";
        }
    }
}

}  // namespace
