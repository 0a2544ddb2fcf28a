#include <algorithm>
#include <tuple>

#include "CoreFight/Guanka/GuankaManager.h"
#include "SceneManager.h"
#include "SessionTest.h"
#include "Tools/AudioManager.h"
#include "UI/Chests/ChestRules.h"
#include "UI/ScreenTools.h"
#include "UI/Team/Standing.h"
#include "engine/base/Format.h"
#include "engine/scene/Touch.h"
#include "engine/ui/ImageView.h"
#include "host/NodeTree.h"

namespace {

constexpr const char* player = R"({"lv":14,"stamina":50,"capital_city":"0",
    "cities":{"0":{"status":2,"cur_conquer":9},"1":{"status":1,"cur_conquer":2}},
    "pve":{"step":5,"picks":["1_card","2_card","3_card","6_card"],"win":2}})";
constexpr Vec2 besideButtons{30, 30};

// The screens for a victory and a defeat. The game has just read the server's reply to the end of the battle.
class ResultScreenTest : public SessionTest {
protected:
    ResultScreenTest() { endFight(FightType::Conquest); }
    void endFight(int type) {
        logInAs({player});
        game->fightType = type;
        game->currentCityId = "1";
        game->currentStage = 1;
        game->arenaSubMode = ArenaOpponent::Computer;
        game->fightRewardItems = {coins(250)};
        game->lvBefore = game->myMaster->lv;
        game->ladderGrade = 12;
        game->ladderLightStar = 1;
        game->ladderShadeStar = 2;
        game->ladderNewGrade = 12;
        game->ladderNewLightStar = 2;
        game->ladderNewShadeStar = 1;
        game->ladderAwardName.clear();
    }
    static itemMap coins(int count) {
        itemMap item;
        item.name = "coin";
        item.count = count;
        return item;
    }
    static bool hasChest() {
        const auto* picture = dynamic_cast<const ImageView*>(shown("Image_LB"));
        return picture && picture->getPicture() == chestPicture("c");
    }
    static void open(Outcome outcome) {
        SceneManager::getInctanse()->RunScece(outcome == Outcome::Victory ? Stage::Victory : Stage::Defeat);
    }
    // Skips the animations. If they are over, it leaves the screen.
    static void touch() {
        Input::touch(0, TouchPhase::Began, besideButtons);
        Input::touch(0, TouchPhase::Ended, besideButtons);
        play(0.05f);
    }
    static void waitForNextScreen() {
        for (int i = 0; i < 20 && (stage() == Stage::Victory || stage() == Stage::Defeat ||
                                   stage() == Stage::BattleLoading);
             ++i) {
            play(0.5f);
        }
    }
};

TEST_F(ResultScreenTest, EveryFightReturnsToTheScreenWhereItBegan) {
    struct Case {
        const char* what;
        int type, afterVictory, afterDefeat;
    };
    const Case cases[] = {
        {"a stage", FightType::Conquest, Stage::StoryAfterStage, Stage::TeamFormation},
        {"a replay", FightType::Replay, Stage::Replays, Stage::Replays},
        {"a room with its bonus", FightType::ChallengeRoom, Stage::StoryAfterRoom, Stage::Challenge},
        {"a room without its bonus", FightType::ChallengeRoom, Stage::Challenge, Stage::Challenge},
        {"the city war", FightType::CityWar, Stage::CityWar, Stage::CityWar},
        {"the ladder", FightType::Ladder, Stage::TeamFormation, Stage::TeamFormation},
        {"the arena", FightType::Arena, Stage::TeamFormation, Stage::TeamFormation},
        {"an unknown type", 9, Stage::Hub, Stage::Hub},
    };
    for (const Case& one : cases) {
        for (Outcome outcome : {Outcome::Victory, Outcome::Defeat}) {
            const bool won = outcome == Outcome::Victory;
            SCOPED_TRACE(std::string(one.what) + (won ? " won" : " lost"));
            endFight(one.type);
            if (one.type == FightType::ChallengeRoom)
                game->currentCityId = "0";  // a city whose rooms have stories
            game->challengeFloor = game->challengeRoom = "1";
            GuankaManager::getInstance()->createGuanka("1_1_1");
            GuankaManager::getInstance()->setISSatisfy(one.afterVictory == Stage::StoryAfterRoom);
            game->roomConditions = {"Alone"};
            open(outcome);
            play(4);
            EXPECT_EQ(isShown("missedBonus"), won && one.afterVictory == Stage::Challenge);
            touch();
            touch();
            waitForNextScreen();
            EXPECT_EQ(stage(), won ? one.afterVictory : one.afterDefeat);
            EXPECT_EQ(game->ladderLightStar, one.type == FightType::Ladder ? 2 : 1);
        }
    }
}

TEST_F(ResultScreenTest, ATouchSkipsTheAnimationsAtAnyMoment) {
    for (float seconds : {0.f, 1.f, 2.f, 2.6f}) {
        for (Outcome outcome : {Outcome::Victory, Outcome::Defeat}) {
            const bool won = outcome == Outcome::Victory;
            SCOPED_TRACE(testing::Message() << seconds << " s" << (won ? ", won" : ", lost"));
            endFight(FightType::Conquest);
            open(outcome);
            play(seconds);
            touch();
            play(0.1f);
            EXPECT_TRUE(isShown(won ? "250" : toCardsButton));
            EXPECT_TRUE(isShown(won ? "Victory!" : "Defeat"));
            play(4);  // animations that had begun before the touch must not leave the screen
            EXPECT_EQ(stage(), won ? Stage::Victory : Stage::Defeat);
            touch();
            waitForNextScreen();
            EXPECT_EQ(stage(), won ? Stage::StoryAfterStage : Stage::TeamFormation);
        }
    }
}

TEST_F(ResultScreenTest, NewCardsAndANewLevelCannotBeSkipped) {
    itemMap card;
    card.name = "9_card";
    card.count = 1;
    game->fightRewardItems = {coins(5), card};
    game->lvBefore = game->myMaster->lv - 1;
    open(Outcome::Victory);
    touch();
    play(0.5f);
    touch();
    EXPECT_FALSE(isShown("A new level!"));
    play(3.5f);
    tap(closeGiftButton);
    tap("Victory!");
    finger(TouchPhase::Began, besideButtons);
    for (int i = 0; i < 20 && !isShown("A new level!"); ++i) play(0.1f);
    finger(TouchPhase::Ended, besideButtons);
    touch();
    play(1);
    tap(closeNoticeButton);
    ASSERT_TRUE(isShown("A new level!")) << "The touches came before its rewards were visible.";
    EXPECT_EQ(stage(), Stage::Victory);
    EXPECT_EQ(textOf(shown(newStaminaText)), std::to_string(game->myMaster->maxStamina));
    play(0.6f);
    touch();
    EXPECT_FALSE(isShown("A new level!"));
    EXPECT_EQ(stage(), Stage::Victory);
    play(0.7f);
    touch();
    waitForNextScreen();
    EXPECT_EQ(stage(), Stage::StoryAfterStage);
}

TEST_F(ResultScreenTest, ANewLevelIsShownAfterTheStarAndTheChest) {
    struct Case {
        const char* chest;
        Outcome outcome;
    };
    for (const Case& one :
         {Case{"Oak chest", Outcome::Victory}, Case{"", Outcome::Victory}, Case{"", Outcome::Defeat}}) {
        const bool won = one.outcome == Outcome::Victory;
        SCOPED_TRACE(testing::Message() << (won ? "won " : "lost ") << one.chest);
        endFight(FightType::Ladder);
        game->ladderAwardName = one.chest;
        game->ladderAwardQuality = "a";
        game->lvBefore = game->myMaster->lv - 1;
        if (!won) {
            std::swap(game->ladderLightStar, game->ladderNewLightStar);
            std::swap(game->ladderShadeStar, game->ladderNewShadeStar);
        }
        open(one.outcome);
        play(4.5f);
        EXPECT_FALSE(isShown("A new level!")) << "The star is still moving.";
        if (!won) tap(toCardsButton);
        for (int i = 0; i < 30 && !isShown("A new level!"); ++i) play(0.1f);
        ASSERT_TRUE(isShown("A new level!"));
        EXPECT_FALSE(isShown("BXDH.csb")) << "The chest has reached its place.";
        play(2);
        touch();
        EXPECT_FALSE(isShown("A new level!"));
        play(0.7f);
        won ? touch() : tap(toCardsButton);
        waitForNextScreen();
        EXPECT_EQ(stage(), won ? Stage::TeamFormation : Stage::Handbook);
    }
}

// While the animations play, the first tap skips them and the second one leaves. Afterwards, one tap leaves.
TEST_F(ResultScreenTest, TheStarAndTheChestAreShownBeforeLeaving) {
    struct Case {
        const char* what;
        Outcome outcome;
        Standing before, after;
        const char* chest;
        float lastSkipSeconds, endSeconds;  // the last moment to skip the animations, and their end
    };
    const Case cases[] = {
        {"a star", Outcome::Victory, {12, 1, 2}, {12, 2, 1}, "", 4.1f, 4.3f},
        {"a grade", Outcome::Victory, {12, 2, 1}, {11, 0, 3}, "", 5.1f, 5.3f},
        {"a chest", Outcome::Victory, {12, 1, 2}, {12, 2, 1}, "Iron chest", 3.6f, 6},
        {"a lost star", Outcome::Defeat, {12, 2, 1}, {12, 1, 2}, "", 4.4f, 4.6f},
        {"no change", Outcome::Defeat, {15, 0, 3}, {15, 0, 3}, "", 2.9f, 3.1f},
    };
    const auto isLit = [](int star) {
        Node* place = shown(format("Image_XJ%d", star));
        return place && std::ranges::any_of(place->getChildren(), &Node::isVisible);
    };
    for (const Case& one : cases) {
        const int resultScreen = one.outcome == Outcome::Victory ? Stage::Victory : Stage::Defeat;
        for (float seconds :
             {0.2f, std::min(3.3f, one.lastSkipSeconds), one.lastSkipSeconds, one.endSeconds}) {
            SCOPED_TRACE(testing::Message() << one.what << " after " << seconds << " s");
            endFight(FightType::Ladder);
            std::tie(game->ladderGrade, game->ladderLightStar, game->ladderShadeStar) =
                std::tie(one.before.grade, one.before.lit, one.before.unlit);
            std::tie(game->ladderNewGrade, game->ladderNewLightStar, game->ladderNewShadeStar) =
                std::tie(one.after.grade, one.after.lit, one.after.unlit);
            game->ladderAwardName = one.chest;
            game->ladderAwardQuality = "c";
            open(one.outcome);
            play(seconds);
            if (seconds < one.endSeconds) {
                touch();
                ASSERT_EQ(stage(), resultScreen);
                EXPECT_EQ(textOf(shown(levelText)), std::to_string(one.after.grade));
                for (int star = 0; star < 3; ++star) EXPECT_EQ(isLit(star), star < one.after.lit) << star;
                EXPECT_FALSE(hasChest()) << "The chest is still flying to its place.";
                if (*one.chest) play(2.3f);
            }
            EXPECT_EQ(hasChest(), *one.chest != 0);
            touch();
            EXPECT_NE(stage(), resultScreen);
            waitForNextScreen();
            EXPECT_EQ(stage(), Stage::TeamFormation);
        }
    }
}

// If the week ends during a duel, the grade changes by more than one star. In that case, no star is animated,
// so the chest appears early. It must stay when a touch skips the other animations.
TEST_F(ResultScreenTest, SkippingDoesNotMoveAChestThatHasArrived) {
    endFight(FightType::Ladder);
    game->ladderNewGrade = 14;
    game->ladderAwardName = "Iron chest";
    game->ladderAwardQuality = "c";
    open(Outcome::Victory);
    play(2.7f);
    EXPECT_TRUE(hasChest());
    touch();
    EXPECT_TRUE(hasChest());
}

TEST_F(ResultScreenTest, ACardAmongTheRewardsLeavesNoGap) {
    const itemMap card{"2_card", 1, "card"};
    game->fightRewardItems = {coins(41), card, coins(42), coins(43), coins(44)};
    open(Outcome::Victory);
    touch();
    for (const char* amount : {"41", "42", "43", "44"}) EXPECT_TRUE(isShown(amount)) << amount;
    play(3.5f);
    EXPECT_TRUE(isShown("Sela Greenbow"));
}

TEST_F(ResultScreenTest, AWonDuelWithoutAChestExplainsWhy) {
    game->capitalCity = "0";
    for (const auto& [chest, tokens] : {std::pair("", 0), std::pair("", 7), std::pair("Oak chest", 7)}) {
        endFight(FightType::Ladder);
        game->ladderAwardName = chest;
        game->ladderCityJeton = tokens;
        open(Outcome::Victory);
        play(3.2f);
        EXPECT_EQ(isShown("noRoom"), std::string(chest).empty());
        EXPECT_EQ(isShown(tokensPicture), tokens > 0);
        EXPECT_EQ(isShown("x7"), tokens > 0);
    }
}

TEST_F(ResultScreenTest, TheArenasResultShowsVictoriesAndDefeats) {
    endFight(FightType::Arena);
    game->arenaWin = 4;
    game->arenaLose = 1;
    open(Outcome::Victory);
    play(3.2f);
    EXPECT_EQ(textOf(shown(victoriesText)), "4");
    open(Outcome::Defeat);
    play(3.2f);
    EXPECT_TRUE(isShown(firstDefeatSign));
    EXPECT_FALSE(isShown(secondDefeatSign));
}

TEST_F(ResultScreenTest, ALostDuelShowsTheCapitalsTokens) {
    for (const auto& [capital, tokens] : {std::pair("", 2), std::pair("0", 0), std::pair("0", 2)}) {
        endFight(FightType::Ladder);
        game->capitalCity = capital;
        game->ladderCityJeton = tokens;
        open(Outcome::Defeat);
        play(3.2f);
        EXPECT_EQ(isShown(tokensPicture), game->capitalCity == "0" && tokens > 0);
    }
}

TEST_F(ResultScreenTest, ABadgeShowsAllStarsOfItsGrade) {
    for (int stars : {1, 2, 3, 4, 5}) {
        endFight(FightType::Ladder);
        game->ladderLightStar = game->ladderNewLightStar = 1;
        game->ladderShadeStar = game->ladderNewShadeStar = stars - 1;
        open(Outcome::Victory);
        play(3.2f);
        for (int place = 0; place < 6; ++place)
            EXPECT_EQ(isShown("Image_XJ" + std::to_string(place)), place < stars) << stars;
    }
}

TEST_F(ResultScreenTest, TheNextScreenPlaysItsOwnMusic) {
    auto* audio = AudioManager::getInstance();
    const auto isPlaying = [audio](const char* name) { return audio->getAudioCurrentPath().ends_with(name); };
    for (enum_LyaerStage next : {Stage::TeamFormation, Stage::Login2}) {
        endFight(FightType::Conquest);
        audio->PlayBackgroundMusic("bgm_arena.mp3");
        open(Outcome::Victory);
        play(0.5f);
        SceneManager::getInctanse()->RunScece(next);
        play(0.5f);
        EXPECT_TRUE(isPlaying(next == Stage::Login2 ? "bgm_login.mp3" : "bgm_main.mp3"))
            << audio->getAudioCurrentPath();
    }
}

TEST_F(ResultScreenTest, LeavingCanBeRetriedAfterARefusal) {
    endFight(FightType::CityWar);
    open(Outcome::Victory);
    play(4);
    spoil("api/invade/info", refusal);
    touch();
    play(0.5f);
    tap("OK");
    play(1);
    EXPECT_EQ(stage(), Stage::Victory);
    touch();
    waitForNextScreen();
    EXPECT_EQ(stage(), Stage::CityWar);
}

TEST_F(ResultScreenTest, ADefeatOffersCardPacksAndLevelUps) {
    for (auto [button, next] :
         {std::pair(toPacksButton, Stage::CardDraw), std::pair(toCardsButton, Stage::Handbook)}) {
        endFight(FightType::Conquest);
        game->guideFlags = {{"gacha", 1}};
        open(Outcome::Defeat);
        play(3.2f);
        tap(button);
        waitForNextScreen();
        EXPECT_EQ(stage(), next);
        EXPECT_EQ(isGuideEnabled("gacha"), next == Stage::CardDraw)
            << "The guide for packs must only run on its own screen.";
    }
}

}  // namespace
