// Kills the game again and again during the tutorial. A new player must always be able to continue.
#include "KilledGameFixture.h"

using namespace script;

namespace {

class KilledTutorialTest : public KilledGameFixture {
protected:
    // On the screen that follows the first login
    static std::string chooseName() {
        const engine::Vec2 nameField(610, 67);
        const std::string deleteSuggestedName = type("\\b\\b\\b\\b\\b\\b\\b\\b\\b\\b");
        const std::string screenSlidesIn = wait(0.5);
        return until(beginButton) + screenSlidesIn + tap(nameField) + deleteSuggestedName + type("Tansy\\n") +
               tap(beginButton);
    }
};

// A lesson is complete, and its award paid, as soon as its battle is won. An unfinished lesson starts again.
TEST_F(KilledTutorialTest, TheTutorialContinuesAfterARestart) {
    constexpr const char* startOfLesson1 = "Lamplighter Tansy! I am Corvane. There is a raider at the gate.";
    constexpr const char *startOfLesson2 = "Energy and Skills", *startOfLesson3 = "Four in a Row";
    const struct {
        const char *continuesWith, *killedAt;  // texts on the screen
    } attempts[] = {
        {.continuesWith = startOfLesson1, .killedAt = "To whom?"},  // in the story after the lesson
        {.continuesWith = startOfLesson2,
         .killedAt = "Here you can read what the skill does. Then press Cast."},
        {.continuesWith = startOfLesson2, .killedAt = "Victory!"},
        {.continuesWith = startOfLesson3,
         .killedAt = "This skill asks for an ally. Press Cast, then tap Sela."},
        {.continuesWith = startOfLesson3, .killedAt = "A card for you!"},  // the award
    };
    ASSERT_TRUE(
        game.killAfter(logIn + chooseName() + learnUntil("Try it. Drag this gem one place to the right.")));
    for (const auto& attempt : attempts) {
        SCOPED_TRACE(attempt.killedAt);
        ASSERT_TRUE(game.killAfter(logIn + until(attempt.continuesWith) + learnUntil(attempt.killedAt)));
    }

    // The initial 500 coins plus 200 from the lessons: each award has been paid exactly once.
    const std::string hubSlidesIn = wait(1), checkCoins = expect("700");
    // The first guide in the hub leads into a real battle.
    const std::string chooseCard = learnUntil("This place is free. Tap it to choose a card.");
    const std::string sortCards = learnUntil(
        "The first card strikes, and enemies hit it. Drag Osric onto Rowan: the stronger one should stand "
        "first.");
    const std::string dragCard = learnOneStep(), pressStart = learnOneStep();
    const std::string boardAppears = until("Panel_zhupan");
    ASSERT_TRUE(game.killAfter(openHub + hubSlidesIn + checkCoins + chooseCard));
    ASSERT_TRUE(game.killAfter(openHub + sortCards));
    ASSERT_TRUE(game.run(openHub + sortCards + dragCard + pressStart + boardAppears));
}

}  // namespace
