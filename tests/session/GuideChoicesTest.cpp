// Players who do something else than a guide shows, cannot pay for it, or meet two guides at once.
#include "SceneManager.h"
#include "SessionTest.h"
#include "Tools/MultiLanguageTools.h"
#include "UI/NoviceGuide/FunctionGuide.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/NoviceGuide/NoviceGuideManager.h"
#include "UI/UIBaseLayer.h"
#include "host/players/Pupil.h"

namespace {

class GuideChoicesTest : public SessionTest {
protected:
    // The next screen that opens starts this guide.
    void bringGuide(const char* flag, int step = 1) const {
        game->guideFlags = {{flag, step}};
        game->isFunctionGuide = true;
    }
    bool isGuideWaiting(const char* flag) const { return game->valueOfNewBieType(flag) > 0; }

    // Touches what the guide asks for, until it is over.
    void followGuide(const char* flag) const {
        constexpr int mostTouches = 20;
        for (int i = 0; i < mostTouches && isGuideWaiting(flag); ++i) touchWhatGuideShows();
        EXPECT_FALSE(isGuideWaiting(flag));
    }
    static void touchWhatGuideShows() {
        if (const auto touch = Pupil::next())
            touch->from == touch->to ? tap(touch->from) : drag(touch->from, touch->to);
        play(1.2f);
    }
    static void closeGuidesText() { tapAndWait(besideText); }
};

// --- The touch must reach the button, and not only continue the guide

TEST_F(GuideChoicesTest, TappingTheCardThatAGuideShowsOpensIt) {
    logInAs({R"({"lv":20,"coin":9000,"cards":{"2_card":{"num":1}}})"});
    bringGuide("cards");
    open(Stage::Handbook);
    closeGuidesText();
    tapAndWait(firstCard);
    EXPECT_TRUE(isShown(levelUpTab));
}

TEST_F(GuideChoicesTest, TappingTheChallengeThatAGuideShowsOpensIt) {
    constexpr int lastStep = 6;
    logInAs({R"({"lv":20,"capital_city":"0","cities":{"0":{"status":2}}})"});
    bringGuide("challenge", lastStep);
    openCity("0", Stage::CityHub);
    ASSERT_TRUE(isShown(translated("挑战城内手指。。。"))) << "the guide's text";
    tapAndWait(challengeButton);
    EXPECT_EQ(stage(), Stage::Challenge);
}

TEST_F(GuideChoicesTest, TappingTheButtonsThatAGuideShowsStartsARaid) {
    constexpr Vec2 search{670, 160}, raid{1005, 185};
    logInAs({R"({"lv":20,"coin":9000,"capital_city":"0","cities":{"0":{"status":2}}})"});
    bringGuide("invade");
    requests->send_CityWarInfo();
    play(2);
    closeGuidesText();
    tap(search);
    play(3);
    ASSERT_TRUE(isShown(raidButton));
    closeGuidesText();
    tapAndWait(raid);
    EXPECT_EQ(stage(), Stage::TeamFormation);
}

// --- The player makes another choice

TEST_F(GuideChoicesTest, ThePlayerMayOpenADiamondPackInsteadOfTheGoldPack) {
    constexpr Vec2 diamondPack{230, 250}, circle{895, 375};
    logInAs({R"({"lv":5,"guidesDone":["conquer"],"items":{"gachacoin_item":1,"gachadiamond_item":1}})"});
    game->isFunctionGuide = true;
    open(Stage::CardDraw);
    closeGuidesText();
    drag(diamondPack, circle);
    play(3);
    followGuide("gacha");
    EXPECT_EQ(stage(), Stage::Hub);
}

TEST_F(GuideChoicesTest, ThePlayerMayLookAtACardThatTheyDoNotOwn) {
    logInAs({R"({"lv":5,"guidesDone":["conquer","gacha"],"cards":{"5_card":{"num":0}}})"});
    game->isFunctionGuide = true;
    open(Stage::Handbook);
    closeGuidesText();
    tap(missingTab);
    tapAndWait(firstCard);
    ASSERT_TRUE(isShown(getCardButton));
    tapAndWait(cardBackButton);
    EXPECT_FALSE(isShown(getCardButton));
    EXPECT_TRUE(isGuideWaiting("cards"));
    tap(ownedTab);
    tapAndWait(firstCard);
    ASSERT_TRUE(isShown(levelUpTab));
    followGuide("cards");
}

// Otherwise, the hub would later point at a draft that is already finished.
TEST_F(GuideChoicesTest, TheArenasGuideAlsoStartsFromATask) {
    logInAs({R"({"lv":20,"coin":9000})"});
    game->guideFlags = {{"arena_pve", 1}};
    requests->send_taskInfo();
    play(2);
    tapAndWait("Go");  // the first task with such a button leads to the arena
    ASSERT_EQ(stage(), Stage::ArenaDraft);
    followGuide("arena_pve");
}

// --- The player cannot pay

TEST_F(GuideChoicesTest, APlayerWithoutGoldCanLeaveTheGuideForRaids) {
    logInAs({R"({"lv":20,"coin":0,"capital_city":"0","cities":{"0":{"status":2}}})"});
    bringGuide("invade");
    requests->send_CityWarInfo();
    awaitStage(Stage::CityWar);
    play(1);
    closeGuidesText();
    tap(searchVictimButton);
    ASSERT_TRUE(isShown("You have 0 gold. This costs more."));
    letMessageFade();
    tapAndWait(barBackButton);
    EXPECT_EQ(stage(), Stage::Hub);
}

TEST_F(GuideChoicesTest, APlayerWithoutStaminaCanLeaveTheGuideForBattles) {
    const std::string tooLittleStamina = translated("体力不足！");
    logInAs({R"({"lv":1,"stamina":0,"next_recover_stamina_time":2147483647})"});
    bringGuide("conquer");
    openTeamForStage();
    for (int i = 0; i < 12 && !isShown(tooLittleStamina); ++i) touchWhatGuideShows();
    ASSERT_TRUE(isShown(tooLittleStamina));
    letMessageFade();
    for (int next : {Stage::ConquestMap, Stage::WorldMap, Stage::Hub}) {
        tapAndWait(backButton);
        EXPECT_EQ(stage(), next);
    }
}

// --- The hub and the map

// The player has conquered a city before visiting the hub. There, the guide for packs comes before the one
// for cities.
TEST_F(GuideChoicesTest, TheNextGuideWaitsUntilThePreviousOneHasEnded) {
    logInAs(
        {R"({"lv":5,"guidesDone":["conquer"],"items":{"gachacoin_item":1},"cities":{"0":{"status":2}}})"});
    open(Stage::Hub);
    play(0.5f);
    ASSERT_TRUE(isGuideWaiting("gacha"));
    followGuide("gacha");
    play(2);
    EXPECT_EQ(stage(), Stage::Hub);
    EXPECT_TRUE(isGuideWaiting("city"));
    EXPECT_TRUE(MaskLayer::getInstance()->clickHand) << "The guide's hand points at the next button.";
}

// The guide's hand already points at the place that the second city will reach.
TEST_F(GuideChoicesTest, TapsDoNotStopAGuideFromMovingTheMap) {
    constexpr Vec2 secondCity{380, 421};
    logInAs({R"({"lv":20,"cities":{"0":{"status":2},"1":{"status":0}}})"});
    bringGuide("opencity");
    SceneManager::getInctanse()->RunScece(Stage::WorldMap);
    for (int i = 0; i < 100 && MaskLayer::getInstance()->guideStep < 2; ++i) play(0.02f);
    play(0.25f);  // the map is moving
    for (int taps = 0; taps < 2; ++taps) {
        tapWithoutWaiting(secondCity);
        play(1);
    }
    EXPECT_TRUE(isShown(translated("开城"))) << "the button that opens the city";
}

// This guide has no steps. It only points at the new type of fight.
TEST_F(GuideChoicesTest, TheGuidesHandPointsAtANewlyUnlockedTypeOfFight) {
    constexpr int arenaHandTag = 1001, ladderHandTag = 1003;
    constexpr Vec2 ladder{960, 145};
    logInAs({"{}"});
    open(Stage::Hub);
    game->guideFlags = {{"pvp", 1}};
    auto* screen = dynamic_cast<UIBaseLayer*>(SceneManager::getInctanse()->m_curLayer.get());
    FunctionGuide*& guider = SceneManager::getInctanse()->m_guider;
    ASSERT_FALSE(guider);
    guider = NoviceGuideManager::getInstance()->CreateNewBieGuider(GuiderId::Fight);
    guider->Init(screen);
    play(0.5f);
    EXPECT_FALSE(screen->getChildByTag(arenaHandTag));
    ASSERT_TRUE(screen->getChildByTag(ladderHandTag));
    EXPECT_EQ(screen->getChildByTag(ladderHandTag)->getPosition(), ladder);
    MaskLayer::getInstance()->MaskCallbackTarget();
    EXPECT_FALSE(MaskLayer::getInstance()->maskRoot);
    EXPECT_TRUE(screen->getChildByTag(ladderHandTag));
    open(Stage::Login);  // deletes the guide together with its screen
}

}  // namespace
