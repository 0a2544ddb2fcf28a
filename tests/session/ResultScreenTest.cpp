#include <algorithm>
#include <tuple>

#include "CoreFight/Guanka/GuankaManager.h"
#include "SceneManager.h"
#include "SessionTest.h"
#include "Tools/AudioManager.h"
#include "UI/Chests/ChestRules.h"
#include "UI/ScreenTools.h"
#include "UI/Team/ResultRules.h"
#include "engine/base/Format.h"
#include "engine/scene/Touch.h"
#include "engine/ui/ImageView.h"
#include "host/NodeTree.h"

namespace {

constexpr const char* player = R"({"lv":14,"stamina":50,"capital_city":"0",
    "cities":{"0":{"status":2,"cur_conquer":9},"1":{"status":1,"cur_conquer":2}},
    "pve":{"step":5,"picks":["1_card","2_card","3_card","6_card"],"win":2}})";
constexpr Vec2 beside{30, 30};

// The end of a fight, whose reply has just been read.
class ResultScreenTest : public SessionTest {
protected:
    ResultScreenTest() { begin(FightType::Conquest); }
    void begin(int type) {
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
    void open(bool won) { SceneManager::getInctanse()->RunScece(won ? Stage::Victory : Stage::Defeat); }
    static void touch(Vec2 place = beside) {
        Input::touch(0, TouchPhase::Began, place);
        Input::touch(0, TouchPhase::Ended, place);
        play(0.05f);
    }
    void leave() {
        for (int i = 0; i < 20 && (stage() == Stage::Victory || stage() == Stage::Defeat ||
                                   stage() == Stage::BattleLoading);
             ++i) {
            play(0.5f);
        }
    }
};

TEST_F(ResultScreenTest, EveryFightLeadsBackToWhereItWasChosen) {
    struct Case {
        const char* what;
        int type, afterVictory, afterDefeat;
    };
    const Case cases[] = {
        {"a stage", FightType::Conquest, Stage::StoryAfterStage, Stage::TeamFormation},
        {"a stage again", FightType::Replay, Stage::Replays, Stage::Replays},
        {"a room", FightType::ChallengeRoom, Stage::StoryAfterRoom, Stage::Challenge},
        {"a room against its wish", FightType::ChallengeRoom, Stage::Challenge, Stage::Challenge},
        {"the war", FightType::CityWar, Stage::CityWar, Stage::CityWar},
        {"the ladder", FightType::Ladder, Stage::TeamFormation, Stage::TeamFormation},
        {"the arena", FightType::Arena, Stage::TeamFormation, Stage::TeamFormation},
        {"something else", 9, Stage::Hub, Stage::Hub},
    };
    for (const Case& one : cases) {
        for (bool won : {true, false}) {
            SCOPED_TRACE(std::string(one.what) + (won ? " won" : " lost"));
            begin(one.type);
            if (one.type == FightType::ChallengeRoom) game->currentCityId = "0";  // its rooms have a story
            game->challengeFloor = game->challengeRoom = "1";
            GuankaManager::getInstance()->createGuanka("1_1_1");
            GuankaManager::getInstance()->setISSatisfy(one.afterVictory == Stage::StoryAfterRoom);
            game->roomConditions = {"Alone"};
            open(won);
            play(4);
            EXPECT_EQ(isShown("missedBonus"), won && one.afterVictory == Stage::Challenge);
            touch();
            touch();  // he is in a hurry
            leave();
            EXPECT_EQ(stage(), won ? one.afterVictory : one.afterDefeat);
            EXPECT_EQ(game->ladderLightStar, one.type == FightType::Ladder ? 2 : 1);
        }
    }
}

TEST_F(ResultScreenTest, ATouchShowsAllAtOnceWheneverItComes) {
    for (float moment : {0.f, 1.f, 2.f, 2.6f}) {
        for (bool won : {true, false}) {
            SCOPED_TRACE(testing::Message() << moment << (won ? " won" : " lost"));
            begin(FightType::Conquest);
            open(won);
            play(moment);
            touch();
            play(0.1f);
            EXPECT_TRUE(isShown(won ? "250" : "btn_QH"));
            EXPECT_TRUE(isShown(won ? "Victory!" : "Defeat"));
            play(4);  // what was under way before it
            EXPECT_EQ(stage(), won ? Stage::Victory : Stage::Defeat);
            touch();
            leave();
            EXPECT_EQ(stage(), won ? Stage::StoryAfterStage : Stage::TeamFormation);
        }
    }
}

TEST_F(ResultScreenTest, NobodyLeavesBeforeNewCardsAndALevelWereShown) {
    itemMap card;
    card.name = "9_card";
    card.count = 1;
    game->fightRewardItems = {coins(5), card};
    game->lvBefore = game->myMaster->lv - 1;
    open(true);
    touch();
    play(0.5f);
    touch();
    EXPECT_FALSE(isShown("A new level!"));
    play(3.5f);
    tap("btn_GM");
    tap("Victory!");
    finger(TouchPhase::Began, beside);
    for (int i = 0; i < 20 && !isShown("A new level!"); ++i) play(0.1f);
    finger(TouchPhase::Ended, beside);
    touch();
    play(1);
    tap("btn_ZF");
    ASSERT_TRUE(isShown("A new level!")) << "he has not seen yet what it brings";
    EXPECT_EQ(stage(), Stage::Victory);
    EXPECT_EQ(textOf(shown("Text_SMH0")), std::to_string(game->myMaster->maxStamina));
    play(0.6f);
    touch();
    EXPECT_FALSE(isShown("A new level!"));
    EXPECT_EQ(stage(), Stage::Victory);
    play(0.7f);
    touch();
    leave();
    EXPECT_EQ(stage(), Stage::StoryAfterStage);
}

TEST_F(ResultScreenTest, ALevelWaitsForTheStarAndTheChest) {
    struct Case {
        const char* chest;
        bool won;
    };
    for (const Case& one : {Case{"Oak chest", true}, Case{"", true}, Case{"", false}}) {
        SCOPED_TRACE(testing::Message() << (one.won ? "won " : "lost ") << one.chest);
        begin(FightType::Ladder);
        game->ladderAwardName = one.chest;
        game->ladderAwardQuality = "a";
        game->lvBefore = game->myMaster->lv - 1;
        if (!one.won) std::swap(game->ladderLightStar, game->ladderNewLightStar);
        if (!one.won) std::swap(game->ladderShadeStar, game->ladderNewShadeStar);
        open(one.won);
        play(4.5f);
        EXPECT_FALSE(isShown("A new level!")) << "the star moves";
        if (!one.won) tap("btn_QH");
        for (int i = 0; i < 30 && !isShown("A new level!"); ++i) play(0.1f);
        ASSERT_TRUE(isShown("A new level!"));
        EXPECT_FALSE(isShown("BXDH.csb")) << "the chest has flown to its place";
        play(2);
        touch();
        EXPECT_FALSE(isShown("A new level!"));
        play(0.7f);
        one.won ? touch() : tap("btn_QH");
        leave();
        EXPECT_EQ(stage(), one.won ? Stage::TeamFormation : Stage::Handbook);
    }
}

// Until then a tap shows all at once and the next one leaves; afterwards nobody waits for anything.
TEST_F(ResultScreenTest, NobodyLeavesTheLadderBeforeStarAndChestWereShown) {
    struct Case {
        const char* what;
        bool won;
        Standing before, after;
        const char* chest;
        float lastSkip, allSeen;  // seconds
    };
    const Case cases[] = {
        {"a star", true, {12, 1, 2}, {12, 2, 1}, "", 4.1f, 4.3f},
        {"a grade", true, {12, 2, 1}, {11, 0, 3}, "", 5.1f, 5.3f},
        {"a chest", true, {12, 1, 2}, {12, 2, 1}, "Iron chest", 3.6f, 6},
        {"a lost star", false, {12, 2, 1}, {12, 1, 2}, "", 4.4f, 4.6f},
        {"nothing new", false, {15, 0, 3}, {15, 0, 3}, "", 2.9f, 3.1f},
    };
    const auto isLit = [](int star) {
        Node* place = shown(format("Image_XJ%d", star));
        return place && std::ranges::any_of(place->getChildren(), &Node::isVisible);
    };
    for (const Case& one : cases) {
        const int result = one.won ? Stage::Victory : Stage::Defeat;
        for (float moment : {0.2f, std::min(3.3f, one.lastSkip), one.lastSkip, one.allSeen}) {
            SCOPED_TRACE(testing::Message() << one.what << " after " << moment);
            begin(FightType::Ladder);
            std::tie(game->ladderGrade, game->ladderLightStar, game->ladderShadeStar) =
                std::tie(one.before.grade, one.before.lit, one.before.unlit);
            std::tie(game->ladderNewGrade, game->ladderNewLightStar, game->ladderNewShadeStar) =
                std::tie(one.after.grade, one.after.lit, one.after.unlit);
            game->ladderAwardName = one.chest;
            game->ladderAwardQuality = "c";
            open(one.won);
            play(moment);
            if (moment < one.allSeen) {
                touch();
                ASSERT_EQ(stage(), result);
                EXPECT_EQ(textOf(shown("Text_LV")), std::to_string(one.after.grade));
                for (int star = 0; star < 3; ++star) EXPECT_EQ(isLit(star), star < one.after.lit) << star;
                EXPECT_FALSE(hasChest()) << "it is on its way";
                if (*one.chest) play(2.3f);
            }
            EXPECT_EQ(hasChest(), *one.chest != 0);
            touch();
            EXPECT_NE(stage(), result);
            leave();
            EXPECT_EQ(stage(), Stage::TeamFormation);
        }
    }
}

// After a duel over the end of a week the standing has moved on by more than a star, and no star is shown on
// its way: the chest comes at once, and lies there when the rest is cut short.
TEST_F(ResultScreenTest, AChestStaysWhereItHasLanded) {
    begin(FightType::Ladder);
    game->ladderNewGrade = 14;
    game->ladderAwardName = "Iron chest";
    game->ladderAwardQuality = "c";
    open(true);
    play(2.7f);
    EXPECT_TRUE(hasChest());
    touch();
    EXPECT_TRUE(hasChest());
}

TEST_F(ResultScreenTest, SpoilsStandWithoutAGapWhereverACardIsAmongThem) {
    const itemMap card{"2_card", 1, "card"};
    game->fightRewardItems = {coins(41), card, coins(42), coins(43), coins(44)};
    open(true);
    touch();
    for (const char* amount : {"41", "42", "43", "44"}) EXPECT_TRUE(isShown(amount)) << amount;
    play(3.5f);
    EXPECT_TRUE(isShown("Sela Greenbow"));
}

TEST_F(ResultScreenTest, ADuelThatBringsNoChestSaysWhy) {
    game->capitalCity = "0";
    for (const auto& [chest, tokens] : {std::pair("", 0), std::pair("", 7), std::pair("Oak chest", 7)}) {
        begin(FightType::Ladder);
        game->ladderAwardName = chest;
        game->ladderCityJeton = tokens;
        open(true);
        play(3.2f);
        EXPECT_EQ(isShown("noRoom"), std::string(chest).empty());
        EXPECT_EQ(isShown("Image_DB"), tokens > 0);
        EXPECT_EQ(isShown(format(textOf("key510"), 7)), tokens > 0);
    }
}

TEST_F(ResultScreenTest, TheArenaCountsVictoriesAndDefeats) {
    begin(FightType::Arena);
    game->arenaWin = 4;
    game->arenaLose = 1;
    open(true);
    play(3.2f);
    EXPECT_EQ(textOf(shown("Text_CS")), "4");
    open(false);
    play(3.2f);
    EXPECT_TRUE(isShown("Image_SSZG1"));
    EXPECT_FALSE(isShown("Image_SSZG2"));
}

TEST_F(ResultScreenTest, ALostDuelTellsWhatTheCapitalGot) {
    for (const auto& [capital, tokens] : {std::pair("", 2), std::pair("0", 0), std::pair("0", 2)}) {
        begin(FightType::Ladder);
        game->capitalCity = capital;
        game->ladderCityJeton = tokens;
        open(false);
        play(3.2f);
        EXPECT_EQ(isShown("Image_DB"), game->capitalCity == "0" && tokens > 0);
    }
}

TEST_F(ResultScreenTest, ABadgeHasAStarForEachThatItsGradeAsksFor) {
    for (int stars : {1, 2, 3, 4, 5}) {
        begin(FightType::Ladder);
        game->ladderLightStar = game->ladderNewLightStar = 1;
        game->ladderShadeStar = game->ladderNewShadeStar = stars - 1;
        open(true);
        play(3.2f);
        for (int place = 0; place < 6; ++place)
            EXPECT_EQ(isShown("Image_XJ" + std::to_string(place)), place < stars) << stars;
    }
}

// Who is sent to the login from a result hears its music there, on any other way out that of the hub.
TEST_F(ResultScreenTest, TheNextScreenHasTheMusicThatItWants) {
    auto* audio = AudioManager::getInstance();
    const auto isPlaying = [audio](const char* name) { return audio->getAudioCurrentPath().ends_with(name); };
    for (enum_LyaerStage next : {Stage::TeamFormation, Stage::Login2}) {
        begin(FightType::Conquest);
        audio->PlayBackgroundMusic("bgm_arena.mp3");
        open(true);
        play(0.5f);
        SceneManager::getInctanse()->RunScece(next);
        play(0.5f);
        EXPECT_TRUE(isPlaying(next == Stage::Login2 ? "bgm_login.mp3" : "bgm_main.mp3"))
            << audio->getAudioCurrentPath();
    }
}

TEST_F(ResultScreenTest, ARefusedWayOutCanBeTriedAgain) {
    begin(FightType::CityWar);
    open(true);
    play(4);
    spoil("api/invade/info", refusal);
    touch();
    play(0.5f);
    tap("OK");
    play(1);
    EXPECT_EQ(stage(), Stage::Victory);
    touch();
    leave();
    EXPECT_EQ(stage(), Stage::CityWar);
}

TEST_F(ResultScreenTest, ADefeatLeadsToWhatWouldHelp) {
    for (auto [button, next] : {std::pair("btn_PD", Stage::CardDraw), std::pair("btn_QH", Stage::Handbook)}) {
        begin(FightType::Conquest);
        game->guideFlags = {{"gacha", 1}};
        open(false);
        play(3.2f);
        tap(button);
        leave();
        EXPECT_EQ(stage(), next);
        EXPECT_EQ(isGuideRunning("gacha"), next == Stage::CardDraw) << "else it finds his pack opened";
    }
}

}  // namespace
