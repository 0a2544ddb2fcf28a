// The story's dialogue: two speakers with their pictures, and a text box. A tap shows the next line of the
// script.
#include <deque>
#include <functional>
#include <memory>

#include "CoreFight/Cards/CardBase.h"
#include "CoreFight/Guanka/GuankaManager.h"
#include "LayoutNames.h"
#include "Parse/Master.h"
#include "ScreenFixture.h"
#include "SystemManager.h"

namespace {

// The script of a dialogue. Each tap runs the next step, if there is one.
struct Script : GuankaBase {
    void doNext() override {
        // Counted before the early return, so a tap that finds no step left still shows up in
        // `calls`.
        ++calls;
        if (steps.empty()) return;
        // The step is copied and taken off the queue before it runs. The function therefore
        // outlives its queue entry, and a step may itself change `steps`.
        const std::function<void()> step = steps.front();
        steps.pop_front();
        step();
    }
    int calls = 0;
    std::deque<std::function<void()>> steps;
};

constexpr const char* nerine = "7_card";
// `moment` is the margin around a time limit: tests act at 0.9 s or 1.1 s when the limit is 1 s.
constexpr double moment = 0.1, slideSeconds = 0.5;
constexpr double lineSeconds = 1;  // after this time, a tap can close the first line of a speaker

// The player's hero, Anna, speaks from the left, and a card, Nerine, from the right.
class StoryTest : public ScreenTest {
protected:
    // A line refers to a card by its id, so the card must be in `allCardBase` before it speaks.
    // The hero has no id here; the expected name comes from `myMaster`.
    StoryTest() {
        auto* card = new CardBase;
        card->id = nerine;
        card->name = "Nerine";
        card->picture = "7";
        data->allCardBase.push_back(card);
        data->myMaster->name = "Anna";
    }

    void heroSays(const std::string& text) { say("0", "", text); }
    void cardSays(const std::string& cardId, const std::string& text) { say("1", cardId, text); }
    // Lets the script continue the dialogue after the next tap.
    void continueAfterTap() { story->setTalkLayerListener(script.get()); }
    static void tapSomewhere() { tapWithoutWaiting(Vec2(600, 400)); }
    static void readFirstLine() { play(lineSeconds + moment); }
    // The dialogue may close some time after the tap, so this waits instead of checking at once. A
    // failed ASSERT_TRUE leaves only this helper, not the test, so call it last.
    void awaitEndOfDialogue() {
        ASSERT_TRUE(playUntil([this] { return !story->dialogue; }));
    }

    SystemManager* story = SystemManager::getInstance();
    // The fixture owns the script, and the story gets a raw pointer. A test can thus destroy the
    // listener in the middle of a dialogue.
    std::unique_ptr<Script> script = std::make_unique<Script>();

private:
    void say(const std::string& side, const std::string& cardId, const std::string& text) {
        TalkDialogue line;
        line.side = side;
        line.cardId = cardId;
        line.text = text;
        // `line` is a local variable, so its address is valid only during this call.
        story->SetDialogueContent(&line);
    }
};

constexpr const char *textBox = "Image_DHBG", *cardNameplate = "Image_MZBG_0";

TEST_F(StoryTest, ADialoguePausesTheScreen) {
    heroSays("Too early");
    EXPECT_FALSE(story->dialogue) << "It has not been opened yet.";
    story->AttachDialogue();
    story->AttachDialogue();  // does nothing, because the dialogue is already open
    heroSays("First");
    EXPECT_TRUE(screen->isPaused());
    EXPECT_TRUE(isShown(textBox));
    // One call is enough after two calls of AttachDialogue, so they are not counted.
    story->DetachDialogue();
    EXPECT_FALSE(screen->isPaused());
    EXPECT_FALSE(isShown(textBox));
}

TEST_F(StoryTest, SpeakersSlideInWithTheirFirstLine) {
    story->AttachDialogue();
    heroSays("First");
    const Node *hero = shown(heroInStory), *box = shown(textBox);
    const Vec2 slideDistance(800, 0);
    // Must be read before any time passes, while the hero is still at the start of the slide, 800
    // to the left of the goal.
    const Vec2 finalPosition = hero->getPosition() + slideDistance;
    EXPECT_EQ(box->getOpacity(), 0);
    play(slideSeconds);
    playFrame();
    EXPECT_EQ(hero->getPosition(), finalPosition);
    EXPECT_EQ(box->getOpacity(), 255);
    EXPECT_TRUE(isShown("Anna"));

    heroSays("Second");
    // No time has passed since the second line, so a slide that started again would show here as a
    // jump back.
    EXPECT_EQ(hero->getPosition(), finalPosition) << "The hero is already on screen.";
    EXPECT_TRUE(isShown("Second"));
}

TEST_F(StoryTest, ASpeakerStopsSlidingWhenTheirSecondLineStarts) {
    story->AttachDialogue();
    cardSays(nerine, "Mine");
    EXPECT_FALSE(isShown("Anna"));
    const Node* card = shown(guestInStory);
    play(slideSeconds / 2);
    const Vec2 onTheWay = card->getPosition();
    cardSays(nerine, "All mine");
    // Read without playing a frame: the second line itself must have moved the card from its
    // position at 0.25 s to the end.
    const Vec2 finalPosition = card->getPosition();
    EXPECT_NE(finalPosition, onTheWay);
    // Long enough for a whole slide, so a movement that was not stopped would change the position.
    play(slideSeconds);
    EXPECT_EQ(card->getPosition(), finalPosition);
    EXPECT_TRUE(isShown("Nerine"));
    EXPECT_TRUE(isShown(cardNameplate));
}

TEST_F(StoryTest, ALineOfAnUnknownCardHasNoSpeaker) {
    story->AttachDialogue();
    // A known speaker comes first, so that there is a picture and a nameplate to hide.
    cardSays(nerine, "Mine");
    for (const char* unknownCard : {"", "99_card"}) {
        cardSays(unknownCard, "A bell rings");
        EXPECT_TRUE(isShown("A bell rings"));
        EXPECT_FALSE(isShown(guestInStory));
        EXPECT_FALSE(isShown(cardNameplate));
    }
}

TEST_F(StoryTest, ATapClosesALineOnceItIsFullyVisible) {
    story->AttachDialogue();
    heroSays("Words");
    continueAfterTap();
    play(lineSeconds - moment);
    tapSomewhere();
    EXPECT_EQ(script->calls, 0);
    // Now 0.9 + 0.2 = 1.1 s have passed, just over the limit.
    play(2 * moment);
    tapSomewhere();
    // This second tap must not reach the script again, so `calls` stays at 1.
    tapSomewhere();
    EXPECT_EQ(script->calls, 1);
    EXPECT_TRUE(story->dialogue) << "The script may still continue it.";
    awaitEndOfDialogue();
}

TEST_F(StoryTest, AScriptCanContinueTheDialogue) {
    const char* endOfDialogue = "";  // an empty line
    // The first step registers the script again so that it hears the second tap. The last step
    // does not, and its empty line ends the dialogue.
    script->steps = {[this] {
                         heroSays("Second");
                         continueAfterTap();
                     },
                     [this, endOfDialogue] { heroSays(endOfDialogue); }};
    story->AttachDialogue();
    heroSays("First");
    continueAfterTap();
    readFirstLine();
    tapSomewhere();
    ASSERT_TRUE(playUntil([] { return isShown("Second"); }));
    constexpr double secondsBetweenTaps = 0.5;  // enough, because the speaker is already on the screen
    play(secondsBetweenTaps);
    tapSomewhere();
    EXPECT_EQ(script->calls, 2) << "The script listens to this tap, too.";
    awaitEndOfDialogue();
}

TEST_F(StoryTest, ATapClosesADialogueWhoseScriptWasDeleted) {
    story->AttachDialogue();
    heroSays("Words");
    continueAfterTap();
    readFirstLine();
    script = nullptr;  // for example, because the player has left the challenge room
    tapSomewhere();
    awaitEndOfDialogue();
}

TEST_F(StoryTest, ATapClosesADialogueWithAnIncompleteLayout) {
    story->AttachDialogue();
    shown(heroInStory)->removeFromParent();
    playFrame();
    heroSays("Words");
    continueAfterTap();
    // Unlike in the other tests, no time passes before this tap. Without the hero's picture, the
    // line can be closed at once.
    tapSomewhere();
    EXPECT_EQ(script->calls, 1);
    awaitEndOfDialogue();
}

}  // namespace
