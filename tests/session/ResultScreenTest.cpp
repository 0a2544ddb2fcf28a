// The screen after a victory or a defeat: a touch skips its animations, and the next touch leads to the
// screen where the fight began.
#include "CoreFight/Cards/CardBase.h"
#include "CoreFight/Guanka/GuankaManager.h"
#include "ResultFixture.h"
#include "Tools/AudioManager.h"
#include "UI/ScreenTools.h"

namespace {

class ResultScreenTest : public ResultFixture {
protected:
    static void awaitButtons() { play(3.2f); }
    static void awaitAnimations() { play(4); }
    // On some result screens, a star is still moving. The first touch then only skips its animation.
    static void leaveResult() {
        touch();
        touch();
    }
};

// --- Where the screen leads

class LeavingResultTest : public ResultScreenTest {
protected:
    void expectNextScreen(Outcome outcome, int expected) {
        openResult(outcome);
        awaitAnimations();
        leaveResult();
        awaitNextScreen(expected);
    }
};

TEST_F(LeavingResultTest, EveryFightReturnsToTheScreenWhereItBegan) {
    constexpr int unknown = 9;
    const struct {
        const char* what;
        int type, afterVictory, afterDefeat;
    } fights[] = {
        {"a stage", FightType::Conquest, Stage::StoryAfterStage, Stage::TeamFormation},
        {"a replay", FightType::Replay, Stage::Replays, Stage::Replays},
        {"the city war", FightType::CityWar, Stage::CityWar, Stage::CityWar},
        {"the ladder", FightType::Ladder, Stage::TeamFormation, Stage::TeamFormation},
        {"the arena", FightType::Arena, Stage::TeamFormation, Stage::TeamFormation},
        {"an unknown type", unknown, Stage::Hub, Stage::Hub},
    };
    for (const auto& fight : fights) {
        SCOPED_TRACE(fight.what);
        prepareResult(fight.type);
        expectNextScreen(Outcome::Victory, fight.afterVictory);
        prepareResult(fight.type);
        expectNextScreen(Outcome::Defeat, fight.afterDefeat);
    }
}

TEST_F(LeavingResultTest, WinningARoomWithItsBonusLeadsToAStory) {
    const struct {
        const char* what;
        Outcome outcome;
        bool hasBonus;
        int next;
    } cases[] = {{"won with the bonus", Outcome::Victory, true, Stage::StoryAfterRoom},
                 {"won without the bonus", Outcome::Victory, false, Stage::Challenge},
                 {"lost", Outcome::Defeat, false, Stage::Challenge}};
    for (const auto& one : cases) {
        SCOPED_TRACE(one.what);
        prepareResult(FightType::ChallengeRoom);
        game->currentCityId = "0";  // a city whose rooms have stories
        game->challengeFloor = game->challengeRoom = "1";
        game->roomConditions = {"Alone"};
        GuankaManager::getInstance()->createGuanka("1_1_1");
        GuankaManager::getInstance()->setISSatisfy(one.hasBonus);
        openResult(one.outcome);
        awaitAnimations();
        EXPECT_EQ(isShown("Bonus missed: Alone"), one.outcome == Outcome::Victory && !one.hasBonus);
        leaveResult();
        awaitNextScreen(one.next);
    }
}

TEST_F(LeavingResultTest, TheScreenCanBeLeftAfterARefusal) {
    prepareResult(FightType::CityWar);
    openResult(Outcome::Victory);
    awaitAnimations();
    spoil("api/invade/info", refusal);
    touch();
    play(0.5f);
    closeRefusal();
    EXPECT_EQ(stage(), Stage::Victory);
    touch();
    awaitNextScreen(Stage::CityWar);
}

TEST_F(LeavingResultTest, ADefeatOffersCardPacksAndLevelUps) {
    for (const auto& [button, next] :
         {std::pair(toPacksButton, Stage::CardDraw), {toCardsButton, Stage::Handbook}}) {
        prepareResult(FightType::Conquest);
        game->guideFlags = {{"gacha", 1}};
        openResult(Outcome::Defeat);
        awaitButtons();
        tap(button);
        awaitNextScreen(next);
        EXPECT_EQ(isGuideEnabled("gacha"), next == Stage::CardDraw)
            << "The guide for packs must only run on its own screen.";
    }
}

TEST_F(LeavingResultTest, TheNextScreenPlaysItsOwnMusic) {
    auto* audio = AudioManager::getInstance();
    for (const auto& [next, music] :
         {std::pair(Stage::TeamFormation, "bgm_main.mp3"), {Stage::Login2, "bgm_login.mp3"}}) {
        prepareResult(FightType::Conquest);
        audio->PlayBackgroundMusic("bgm_arena.mp3");
        openResult(Outcome::Victory);
        play(0.5f);
        open(next);
        EXPECT_TRUE(audio->getAudioCurrentPath().ends_with(music)) << audio->getAudioCurrentPath();
    }
}

// --- What a touch skips

TEST_F(ResultScreenTest, ATouchSkipsTheAnimationsAtAnyMoment) {
    constexpr const char* wonGold = "250";  // as set by `prepareResult`
    const struct {
        Outcome outcome;
        const char *title, *content;
        int screen, next;
    } results[] = {{Outcome::Victory, "Victory!", wonGold, Stage::Victory, Stage::StoryAfterStage},
                   {Outcome::Defeat, "Defeat", toCardsButton, Stage::Defeat, Stage::TeamFormation}};
    for (const auto& result : results) {
        for (float seconds : {0.f, 1.f, 2.f, 2.6f}) {
            SCOPED_TRACE(testing::Message() << result.title << " " << seconds << " s");
            prepareResult(FightType::Conquest);
            openResult(result.outcome);
            play(seconds);
            touch();
            play(0.1f);
            EXPECT_TRUE(isShown(result.title));
            EXPECT_TRUE(isShown(result.content));
            play(4);
            EXPECT_EQ(stage(), result.screen) << "The end of a skipped animation must not close the screen.";
            touch();
            awaitNextScreen(result.next);
        }
    }
}

TEST_F(ResultScreenTest, ATouchDoesNotSkipNewCards) {
    prepareResult(FightType::Conquest);
    game->fightRewardItems = {gold(5), {"9_card", 1, ""}};
    openResult(Outcome::Victory);
    touch();
    play(0.5f);
    touch();
    awaitShown(closeGiftButton);
    EXPECT_EQ(textIn(heroName), game->getTargetIndexCardBase("9_card")->name);
    tap(closeGiftButton);
    EXPECT_EQ(stage(), Stage::Victory);
}

class NewLevelTest : public ResultScreenTest {
protected:
    static constexpr const char* newLevel = "A new level!";

    NewLevelTest() {
        prepareResult(FightType::Conquest);
        game->lvBefore = game->myMaster->lv - 1;
        openResult(Outcome::Victory);
        touch();
    }
};

TEST_F(NewLevelTest, ATouchThatBeganEarlierDoesNotCloseTheNewLevel) {
    finger(TouchPhase::Began, besideButtons);
    ASSERT_TRUE(playUntil([] { return isShown(newLevel); }));
    finger(TouchPhase::Ended, besideButtons);
    touch();  // too early, because the box does not show its values yet
    play(1);
    EXPECT_TRUE(isShown(newLevel));
    EXPECT_EQ(textIn(newStaminaText), std::to_string(game->myMaster->maxStamina));
}

TEST_F(NewLevelTest, TheScreenStaysOpenWhenTheNewLevelIsClosed) {
    awaitShown(newLevel);
    play(2);
    touch();
    EXPECT_FALSE(isShown(newLevel));
    EXPECT_EQ(stage(), Stage::Victory);
    play(0.7f);
    touch();
    awaitNextScreen(Stage::StoryAfterStage);
}

// --- What the screen shows

TEST_F(ResultScreenTest, ACardThatIsIntroducedSeparatelyLeavesNoGapAmongTheRewards) {
    prepareResult(FightType::Conquest);
    game->fightRewardItems = {gold(41), {"2_card", 1, "card"}, gold(42), gold(43), gold(44)};
    openResult(Outcome::Victory);
    touch();
    for (const char* amount : {"41", "42", "43", "44"}) EXPECT_TRUE(isShown(amount)) << amount;
    play(3.5f);
    EXPECT_TRUE(isShown(game->getTargetIndexCardBase("2_card")->name));
}

TEST_F(ResultScreenTest, TheArenasResultShowsVictoriesAndDefeats) {
    prepareResult(FightType::Arena);
    game->arenaWin = 4;
    game->arenaLose = 1;
    openResult(Outcome::Victory);
    awaitButtons();
    EXPECT_EQ(textIn(victoriesText), "4");
    openResult(Outcome::Defeat);
    awaitButtons();
    EXPECT_TRUE(isShown(firstDefeatSign));
    EXPECT_FALSE(isShown(secondDefeatSign));
}

}  // namespace
