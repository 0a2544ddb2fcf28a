#include <functional>
#include <memory>

#include "CoreFight/Cards/CardBase.h"
#include "CoreFight/Guanka/GuankaManager.h"
#include "Parse/Master.h"
#include "ScreenFixture.h"
#include "SystemManager.h"
#include "UI/HelpUILayer/DialogueLayer.h"
#include "UI/HelpUILayer/ExplainLayer.h"
#include "UI/HelpUILayer/NovatioNecessariaLayer.h"

namespace {

struct Script : GuankaBase {
    void doNext() override {
        ++calls;
        if (next) next();
    }
    int calls = 0;
    std::function<void()> next;
};

class StoryTest : public ScreenTest {
protected:
    StoryTest() {
        auto* card = new CardBase;
        card->id = "7_card";
        card->name = "Nerine";
        card->picture = "7";
        data->allCardBase.push_back(card);
        data->myMaster->name = "Anna";
    }
    void say(const std::string& side, const std::string& cardId, const std::string& text) {
        TalkDialogue line;
        std::tie(line.side, line.cardId, line.text) = std::tie(side, cardId, text);
        story->SetDialogueContent(&line);
    }
    static void tapSomewhere() { tap(Vec2(600, 400)); }

    SystemManager* story = SystemManager::getInstance();
    std::unique_ptr<Script> script = std::make_unique<Script>();
};

TEST_F(StoryTest, SpeakersSlideInWithTheirFirstLine) {
    say("0", "", "Too early");
    EXPECT_FALSE(story->dialogue);

    story->AttachDialogue();
    story->AttachDialogue();
    EXPECT_TRUE(screen->isPaused());
    say("0", "", "First");
    Node *hero = shown("Image_ZJ"), *box = shown("Image_DHBG");
    Vec2 home = hero->getPosition() + Vec2(800, 0);
    EXPECT_EQ(box->getOpacity(), 0);
    seconds(0.51);
    EXPECT_EQ(hero->getPosition(), home);
    EXPECT_EQ(box->getOpacity(), 255);
    EXPECT_TRUE(shown("Anna"));

    say("0", "", "Second");
    EXPECT_EQ(hero->getPosition(), home) << "The hero is already on screen.";
    EXPECT_TRUE(shown("Second"));

    say("1", "7_card", "Mine");
    EXPECT_FALSE(shown("Anna"));
    Node* other = shown("Image_NPC");
    seconds(0.2);
    say("1", "7_card", "All mine");  // ends the speaker's slide
    Vec2 place = other->getPosition();
    seconds(0.1);
    EXPECT_EQ(other->getPosition(), place);
    EXPECT_TRUE(shown("Nerine") && shown("Image_MZBG_0"));

    for (const char* unknownCard : {"", "99_card"}) {
        say("1", unknownCard, "A bell rings");
        EXPECT_TRUE(shown("A bell rings"));
        EXPECT_FALSE(shown("Image_NPC"));
        EXPECT_FALSE(shown("Image_MZBG_0"));
    }
    story->DetachDialogue();
    EXPECT_FALSE(shown("Image_DHBG"));
    EXPECT_FALSE(screen->isPaused());
}

TEST_F(StoryTest, ATapClosesALineOnceItIsFullyVisible) {
    story->AttachDialogue();
    say("0", "", "Words");
    story->setTalkLayerListener(script.get());
    seconds(0.9);
    tapSomewhere();
    EXPECT_EQ(script->calls, 0) << "The line is still sliding in.";
    seconds(0.2);
    tapSomewhere();
    tapSomewhere();
    EXPECT_EQ(script->calls, 1);
    EXPECT_TRUE(story->dialogue);
    seconds(0.2);
    EXPECT_FALSE(story->dialogue);
}

TEST_F(StoryTest, AScriptCanContinueTheDialogue) {
    story->AttachDialogue();
    say("0", "", "First");
    story->setTalkLayerListener(script.get());
    script->next = [this] {
        say("0", "", "Second");
        story->setTalkLayerListener(script.get());
        script->next = [this] { say("0", "", ""); };
    };
    seconds(1.1);
    tapSomewhere();
    seconds(0.5);
    EXPECT_TRUE(shown("Second"));
    tapSomewhere();
    EXPECT_EQ(script->calls, 2) << "The script listens to this tap, too.";
    seconds(0.3);
    EXPECT_FALSE(story->dialogue) << "An empty line ends the dialogue.";

    story->AttachDialogue();
    say("0", "", "Third");
    story->setTalkLayerListener(script.get());
    seconds(1.1);
    script = nullptr;  // deleted with its challenge room
    tapSomewhere();
    seconds(0.3);
    EXPECT_FALSE(story->dialogue);
}

TEST_F(StoryTest, ATapClosesADialogueWithAnIncompleteLayout) {
    story->AttachDialogue();
    shown("Image_ZJ")->removeFromParent();
    seconds(0.1);
    say("0", "", "Words");
    story->setTalkLayerListener(script.get());
    tapSomewhere();
    EXPECT_EQ(script->calls, 1);
    seconds(0.3);
    EXPECT_FALSE(story->dialogue);
}

TEST_F(StoryTest, ClearSelfRemovesTheSettings) {
    story->clearSelf();
    auto* settings = Node::create();
    screen->addChild(settings);
    story->settingsLayer = settings;
    story->clearSelf();
    EXPECT_FALSE(story->settingsLayer);
    EXPECT_FALSE(settings->getParent());
}

TEST_F(StoryTest, ATapOutsideTheRulesPageClosesIt) {
    for (int kind = 0; kind <= 4; ++kind) {
        WeakPtr<ExplainLayer> page = ExplainLayer::create(kind);
        screen->addChild(page);
        seconds(0.1);
        tap(Vec2(667, 375));
        EXPECT_TRUE(page) << kind;
        kind % 2 ? tap(Vec2(30, 375)) : tap("Button_FH");
        EXPECT_FALSE(page) << kind;
    }
}

TEST_F(StoryTest, TheVersionNoticeStaysOpenAfterATap) {
    for (Callback callback : {Callback(&listener, &Listener::yes), Callback()}) {
        auto* notice = NovatioNecessariaLayer::create(callback);
        screen->addChild(notice);
        for (int taps = 0; taps < 2; ++taps) {
            seconds(0.1);
            tap("btn_GM");
            seconds(0.1);
            EXPECT_TRUE(shown("btn_GM"));
        }
        notice->removeFromParent();
    }
    EXPECT_EQ(listener.yesses, 2);
}

}  // namespace
