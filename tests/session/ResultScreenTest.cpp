// The screen after a victory or a defeat: a touch skips its animations, and the next touch leads to the
// screen where the fight began.
#include "CoreFight/Cards/CardBase.h"
#include "CoreFight/Guanka/GuankaManager.h"
#include "ResultFixture.h"
#include "Tools/AudioManager.h"
#include "UI/ScreenTools.h"
#include "engine/ui/LoadingBar.h"

namespace {

// The tests prepare the game's state with `prepareResult`, open the screen directly without a
// fight, and then either wait for the animations or touch the screen while they run.
class ResultScreenTest : public ResultFixture {
protected:
    // Plays game time and does not check for an end, so it must last longer than the animations of
    // each result screen.
    static void awaitAnimations() {
        constexpr float animationSeconds = 4;
        play(animationSeconds);
    }
    // On some result screens, a star is still moving. The first touch then only skips its animation.
    static void leaveResult() {
        touch();
        touch();
    }
};

// --- Where the screen leads

TEST_F(ResultScreenTest, EveryFightReturnsToTheScreenWhereItBegan) {
    // A number that stands for no known type of fight. The screen must still lead somewhere,
    // namely to the hub.
    constexpr int unknown = 9;
    constexpr int starsBefore = 1, starsAfter = 2;  // on the ladder
    const struct {
        const char* what;
        int type;
        Outcome outcome;
        int next;
    } cases[] = {
        {"a won stage", FightType::Conquest, Outcome::Victory, Stage::StoryAfterStage},
        {"a lost stage", FightType::Conquest, Outcome::Defeat, Stage::TeamFormation},
        {"a won replay", FightType::Replay, Outcome::Victory, Stage::Replays},
        {"a lost replay", FightType::Replay, Outcome::Defeat, Stage::Replays},
        {"a won raid", FightType::CityWar, Outcome::Victory, Stage::CityWar},
        {"a lost raid", FightType::CityWar, Outcome::Defeat, Stage::CityWar},
        {"a won duel", FightType::Ladder, Outcome::Victory, Stage::TeamFormation},
        {"a lost duel", FightType::Ladder, Outcome::Defeat, Stage::TeamFormation},
        {"a victory in the arena", FightType::Arena, Outcome::Victory, Stage::TeamFormation},
        {"a defeat in the arena", FightType::Arena, Outcome::Defeat, Stage::TeamFormation},
        {"an unknown victory", unknown, Outcome::Victory, Stage::Hub},
        {"an unknown defeat", unknown, Outcome::Defeat, Stage::Hub},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.what);
        prepareResult(one.type);
        // The stars are set for all types of fights, not just for duels, so that the last check
        // can show which fights change them.
        game->ladderLightStar = starsBefore;
        game->ladderNewLightStar = starsAfter;
        openResult(one.outcome);
        awaitAnimations();
        leaveResult();
        awaitNextScreen(one.next);
        // Leaving the result of a duel takes over the new number, so 1 becomes 2. After any other
        // fight it must stay at 1.
        EXPECT_EQ(game->ladderLightStar, one.type == FightType::Ladder ? starsAfter : starsBefore);
    }
}

TEST_F(ResultScreenTest, EarningARoomsBonusLeadsToAStory) {
    const struct {
        const char* what;
        Outcome outcome;
        int next;
        // Both flags are false by default, so each case names only what is true for it.
        bool hasMetCondition = false;  // for the room's bonus
        bool isBonusMissed = false;
    } cases[] = {{.what = "won with the bonus",
                  .outcome = Outcome::Victory,
                  .next = Stage::StoryAfterRoom,
                  .hasMetCondition = true},
                 {.what = "won without the bonus",
                  .outcome = Outcome::Victory,
                  .next = Stage::Challenge,
                  .isBonusMissed = true},
                 {.what = "lost", .outcome = Outcome::Defeat, .next = Stage::Challenge}};
    for (const auto& one : cases) {
        SCOPED_TRACE(one.what);
        prepareResult(FightType::ChallengeRoom);
        // Replaces the city "1" that `prepareResult` has chosen.
        game->currentCityId = "0";  // a city whose rooms have stories
        game->challengeFloor = game->challengeRoom = "1";
        game->roomConditions = {"Alone"};
        GuankaManager::getInstance()->createGuanka("1_1_1");  // the same room; here, cities count from 1
        GuankaManager::getInstance()->setISSatisfy(one.hasMetCondition);
        openResult(one.outcome);
        awaitAnimations();
        // A defeat does not meet the condition either, but the missed bonus is mentioned only
        // after a victory.
        EXPECT_EQ(isShown("Bonus missed: Alone"), one.isBonusMissed);
        leaveResult();
        awaitNextScreen(one.next);
    }
}

TEST_F(ResultScreenTest, TheScreenCanBeLeftAfterTheServerRefusedOnce) {
    prepareResult(FightType::CityWar);
    openResult(Outcome::Victory);
    awaitAnimations();
    // The fault is set after the animations, just before the touch that asks for the city war's
    // data. It hits one request, so the second touch gets through.
    spoil("api/invade/info", refusal);
    touch();
    closeRefusal();
    // The refusal must leave the screen open and able to react, or the player would be stuck here.
    EXPECT_EQ(stage(), Stage::Victory);
    touch();
    awaitNextScreen(Stage::CityWar);
}

TEST_F(ResultScreenTest, ADefeatOffersCardPacksAndLevelUps) {
    // Prepares the same defeat for each button, so the two runs differ in nothing but the advice
    // that is followed.
    const auto followAdvice = [this](const char* button) {
        prepareResult(FightType::Conquest);
        game->guideFlags = {{"gacha", 1}};  // the guide for packs is unfinished
        openResult(Outcome::Defeat);
        awaitAnimations();
        tap(button);
    };
    followAdvice(toPacksButton);
    awaitNextScreen(Stage::CardDraw);
    // On the screen for packs, the unfinished guide is wanted. The second run starts with the same
    // flag but leads to the handbook, where it must be off.
    EXPECT_TRUE(isGuideEnabled("gacha"));
    followAdvice(toCardsButton);
    awaitNextScreen(Stage::Handbook);
    EXPECT_FALSE(isGuideEnabled("gacha")) << "The guide for packs must only run on its own screen.";
}

TEST_F(ResultScreenTest, TheLastAdviceTappedInAFrameCounts) {
    prepareResult(FightType::Conquest);
    openResult(Outcome::Defeat);
    awaitAnimations();
    // Both taps go straight to the input, with no frame between them. The packs come first and the
    // cards second, so the handbook must open. Both places are looked up before the first touch,
    // while the screen is certainly still there.
    for (const Vec2 button : {placeOf(toPacksButton), placeOf(toCardsButton)}) {
        Input::touch(0, TouchPhase::Began, button);
        Input::touch(0, TouchPhase::Ended, button);
    }
    awaitNextScreen(Stage::Handbook);
}

TEST_F(ResultScreenTest, TheNextScreenPlaysItsOwnMusic) {
    auto* audio = AudioManager::getInstance();
    const struct {
        enum_LyaerStage screen;
        const char* music;
    } cases[] = {{Stage::TeamFormation, "bgm_main.mp3"}, {Stage::Login2, "bgm_login.mp3"}};
    for (const auto& next : cases) {
        prepareResult(FightType::Conquest);
        // Starts music that belongs to neither of the next screens, so the check can succeed only
        // if the new screen has changed it.
        audio->PlayBackgroundMusic("bgm_arena.mp3");
        openResult(Outcome::Victory);
        awaitAnimations();
        open(next.screen);
        // Compares just the end, because the current path may have a folder before the name.
        EXPECT_TRUE(audio->getAudioCurrentPath().ends_with(next.music)) << audio->getAudioCurrentPath();
    }
}

// --- What a touch skips

TEST_F(ResultScreenTest, ATouchSkipsTheAnimationsAtAnyMoment) {
    // `content` is something that appears only in the course of the animations, and `screen` is
    // the result screen that must stay open until the second touch.
    const struct {
        Outcome outcome;
        std::string title, content;
        int screen, next;
    } results[] = {{.outcome = Outcome::Victory,
                    .title = "Victory!",
                    .content = std::to_string(wonGold),
                    .screen = Stage::Victory,
                    .next = Stage::StoryAfterStage},
                   {.outcome = Outcome::Defeat,
                    .title = "Defeat",
                    .content = toCardsButton,
                    .screen = Stage::Defeat,
                    .next = Stage::TeamFormation}};
    for (const auto& result : results) {
        // Each result is touched at four moments, which makes eight runs, each with a newly
        // prepared player.
        for (float seconds : {0.f, 1.f, 2.f, 2.6f}) {
            SCOPED_TRACE(testing::Message() << result.title << " " << seconds << " s");
            prepareResult(FightType::Conquest);
            openResult(result.outcome);
            play(seconds);
            touch();
            // One more frame lets the screen draw what the touch has brought to its end.
            playFrame();
            EXPECT_TRUE(isShown(result.title));
            EXPECT_TRUE(isShown(result.content));
            // Plays beyond the moment when the skipped animations would have ended by themselves,
            // in case one of them still acts then.
            awaitAnimations();
            EXPECT_EQ(stage(), result.screen) << "The end of a skipped animation must not close the screen.";
            touch();
            awaitNextScreen(result.next);
        }
    }
}

TEST_F(ResultScreenTest, TheExperienceContinuesToRiseAfterATouch) {
    constexpr float secondsUntilItRises = 2.9f;
    // Returns -1 if the bar is missing or is no loading bar, so that the first comparison below
    // fails instead of the test crashing.
    const auto shownPercent = [] {
        const auto* bar = dynamic_cast<const LoadingBar*>(shown("LoadingBar_JY"));
        return bar ? bar->getPercent() : -1;
    };
    prepareResult(FightType::Conquest);
    // Both levels are equal, so no box about a new level covers the bar.
    game->lvBefore = game->myMaster->lv = 1;
    game->expBefore = 0;
    game->expGained = 12;
    openResult(Outcome::Victory);
    play(secondsUntilItRises);
    const float percentAtTouch = shownPercent();
    EXPECT_GT(percentAtTouch, 0);
    touch();
    // Equality is allowed here, because hardly any time passes during a touch. The bar must not
    // fall back, though, and after the animations it must have risen further.
    EXPECT_GE(shownPercent(), percentAtTouch);
    awaitAnimations();
    EXPECT_GT(shownPercent(), percentAtTouch);
}

TEST_F(ResultScreenTest, ATouchDoesNotSkipNewCards) {
    constexpr float secondsBetweenTouches = 0.5f;
    prepareResult(FightType::Conquest);
    game->fightRewardItems = {gold(5), card("9_card")};
    openResult(Outcome::Victory);
    touch();
    // After this pause, the second touch would be able to leave the screen if no new card were
    // waiting. The card's box must appear nevertheless.
    play(secondsBetweenTouches);
    touch();
    awaitShown(closeGiftButton);
    EXPECT_EQ(textIn(heroName), game->getTargetIndexCardBase("9_card")->name);
    tap(closeGiftButton);
    // The tap that closes the box must not count as a touch on the result screen behind it.
    EXPECT_EQ(stage(), Stage::Victory);
}

// Each test starts on a victory screen whose animations have been skipped, shortly before the box
// about the new level appears.
class NewLevelTest : public ResultScreenTest {
protected:
    NewLevelTest() {
        prepareResult(FightType::Conquest);
        // The prepared player has level 14, so the level before the fight is 13 and the screen has
        // one rise to announce.
        game->lvBefore = game->myMaster->lv - 1;
        openResult(Outcome::Victory);
        touch();
    }
};

TEST_F(NewLevelTest, ATouchThatBeganEarlierDoesNotCloseTheLevelUpPopUp) {
    // The finger goes down before the box exists and is lifted after it has appeared. Lifting it
    // must not count as a tap on the box.
    finger(TouchPhase::Began, besideButtons);
    // An assertion, because the remaining steps prove nothing without the box.
    ASSERT_TRUE(playUntil([] { return isShown(newLevel); }));
    finger(TouchPhase::Ended, besideButtons);
    touch();  // too early, because the box does not show its values yet
    awaitShown(newStaminaText);
    EXPECT_TRUE(isShown(newLevel));
    EXPECT_EQ(textIn(newStaminaText), std::to_string(game->myMaster->maxStamina));
}

TEST_F(NewLevelTest, ClosingTheLevelUpPopUpLeavesTheResultScreenOpen) {
    closeNewLevel();
    EXPECT_EQ(stage(), Stage::Victory);
    // A single touch is enough to leave, since the one in the constructor has already skipped the
    // animations.
    touch();
    awaitNextScreen(Stage::StoryAfterStage);
}

// --- What the screen shows

TEST_F(ResultScreenTest, ANewCardLeavesNoGapAmongTheRewards) {
    prepareResult(FightType::Conquest);
    // The card lies between the gold rewards, where a gap would arise if its place stayed
    // reserved. The amounts all differ, so that each can be found by its text.
    game->fightRewardItems = {gold(41), card("2_card"), gold(42), gold(43), gold(44)};
    openResult(Outcome::Victory);
    touch();
    for (const char* amount : {"41", "42", "43", "44"}) EXPECT_TRUE(isShown(amount)) << amount;
    // The card is not among the amounts but appears by its name, and possibly later, so the test
    // waits for it.
    awaitShown(game->getTargetIndexCardBase("2_card")->name);
}

TEST_F(ResultScreenTest, TheArenasResultShowsVictoriesAndDefeats) {
    prepareResult(FightType::Arena);
    game->arenaWin = 4;
    game->arenaLose = 1;
    openResult(Outcome::Victory);
    awaitAnimations();
    EXPECT_EQ(textIn(victoriesText), "4");
    // Opens the defeat with the same numbers, directly from the victory screen. The single defeat
    // must light the first sign and leave the second one hidden.
    openResult(Outcome::Defeat);
    awaitAnimations();
    EXPECT_TRUE(isShown(firstDefeatSign));
    EXPECT_FALSE(isShown(secondDefeatSign));
}

}  // namespace
