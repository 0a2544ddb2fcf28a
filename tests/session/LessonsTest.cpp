// The first three tutorial battles, which every new player fights. Neither random touches nor server errors
// may block them.
#include "LessonsFixture.h"
#include "engine/base/Random.h"

namespace {

constexpr int firstLessons[] = {0, 1, 2};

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
        for (uint32_t seed :
             {1, 2, 3, 4, 5, 6, 7, 8, 9, 25}) {  // With 25, a touch hits gems that are still falling.
            SCOPED_TRACE(testing::Message() << "seed " << seed);
            Random::seed(seed);
            begin(number);
            for (int i = 0; i < mostSteps && !isLessonOver(); ++i) {
                play(0.1f * static_cast<float>(Random::arc4random() % 8));
                Random::arc4random() % 2 ? touchAnywhere() : followGuide();
            }
            expectLessonIsOver();
        }
    }
}

// The requests at the end of a lesson and at the start of the next one fail once each.
class LessonErrorsTest : public LessonsTest {
protected:
    // `answer` is the player's answer to the message about a lost connection.
    void playLessonWithFault(int number, const char* fault, const char* answer) {
        control("reset");
        begin(number);
        for (int i = 0; i < mostSteps && stage() != Stage::Battle; ++i) {
            play(0.5f);
            followGuide();  // through the story before the battle
        }
        spoil("api/dungeon/end", fault);
        if (number != lastLesson) {
            spoil("api/charactor/set_newbie_step", fault);
            spoil("api/dungeon/start", fault);
        }
        const int next = number == lastLesson ? Stage::Hub : Stage::Battle;
        bool hasLeftBattle = false;  // The next screen can be a battle, too.
        for (int i = 0; i < mostSteps && !(hasLeftBattle && stage() == next); ++i) {
            play(0.5f);
            hasLeftBattle = hasLeftBattle || (isLessonOver() && stage() != Stage::Battle);
            continueWith(answer);
        }
        expectLessonIsOver();
        EXPECT_EQ(stage(), next);
    }
    static void continueWith(const char* answer) {
        if (isShown("Not now.")) {
            tap("OK");
        } else if (isShown(connectionLost)) {
            tap(answer);
        } else if (stage() == Stage::Login && isShown(loginButton)) {
            tap(loginButton);
        } else {
            followGuide();
        }
    }

    static constexpr int lastLesson = 2;
};

TEST_F(LessonErrorsTest, ServerErrorsDoNotBlockALesson) {
    constexpr int tutorialDone = 8;
    constexpr const char *retry = okButton, *leave = cancelButton;
    const std::pair<const char*, const char*> troubles[] = {
        {refusal, retry}, {loseReply, retry}, {loseReply, leave}, {loseRequest, leave}};
    for (int number : firstLessons) {
        for (const auto& [fault, answer] : troubles) {
            SCOPED_TRACE(std::string(fault) + answer);
            playLessonWithFault(number, fault, answer);
            EXPECT_EQ(stored()["newbie_step"].number(), number == lastLesson ? tutorialDone : number + 1);
            EXPECT_EQ(stored()["counts"]["guided"].number(), number + 1) << "Each lesson pays once.";
        }
    }
}

}  // namespace
