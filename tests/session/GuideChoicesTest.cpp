// The choices that players have while a guide runs: they can tap the button that it points at or do something
// else. Some players cannot afford what the guide shows, and some have two guides waiting.
#include <functional>

#include "CityFixture.h"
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
    // Makes the next screen start this guide, whichever guides the login has chosen for the player.
    void prepareGuide(const char* flag, int step = 1) const {
        game->guideFlags = {{flag, step}};
        allowGuides();
    }
    // Lets the next screen start the guide that the login has chosen, as if the player had tapped a button of
    // the hub.
    void allowGuides() const { game->isFunctionGuide = true; }
    bool isGuideWaiting(const char* flag) const { return game->valueOfNewBieType(flag) > 0; }

    void followGuide(const char* flag) const {
        followGuideUntil([&] { return !isGuideWaiting(flag); });
    }
    // Touches what the guide asks for.
    static void followGuideUntil(const std::function<bool()>& isDone) {
        constexpr int mostTouches = 20;
        for (int i = 0; i < mostTouches && !isDone(); ++i) {
            if (const auto touch = Pupil::next()) {
                if (touch->from == touch->to) {
                    tap(touch->from);
                } else {
                    drag(touch->from, touch->to);
                }
            }
            play(1.2f);
        }
        ASSERT_TRUE(isDone());
    }
    static void closeGuidesText() { tapAndWait(besideText); }
};

// --- A guide points at a button. Tapping it must not only continue the guide, but also press the button.

TEST_F(GuideChoicesTest, TheHighlightedCardOpensWhenTapped) {
    logInAs({R"({"lv":20,"coin":9000,"cards":{"2_card":{"num":1}}})"});
    prepareGuide("cards");
    open(Stage::Handbook);
    closeGuidesText();
    tapAndWait(firstCard);
    EXPECT_TRUE(isShown(levelUpTab));
}

TEST_F(GuideChoicesTest, TheHighlightedChallengeOpensWhenTapped) {
    constexpr int lastStep = 6;
    const std::string guidesText = translated("挑战城内手指。。。");
    logInAs({R"({"lv":20,"capital_city":"0"})", withCity("0", CityStatus::Conquered)});
    prepareGuide("challenge", lastStep);
    openCity("0", Stage::CityHub);
    ASSERT_TRUE(isShown(guidesText));
    tapAndWait(challengeButton);
    EXPECT_EQ(stage(), Stage::Challenge);
}

TEST_F(GuideChoicesTest, TheHighlightedButtonsStartARaidWhenTapped) {
    constexpr Vec2 highlightedSearch{670, 160}, highlightedRaid{1005, 185};
    logInAs({R"({"lv":20,"coin":9000,"capital_city":"0"})", withCity("0", CityStatus::Conquered)});
    prepareGuide("invade");
    requests->send_CityWarInfo();
    play(2);
    closeGuidesText();
    tap(highlightedSearch);
    play(3);
    ASSERT_TRUE(isShown(raidButton));
    closeGuidesText();
    tapAndWait(highlightedRaid);
    EXPECT_EQ(stage(), Stage::TeamFormation);
}

// --- The player makes another choice

TEST_F(GuideChoicesTest, ThePlayerMayOpenADiamondPackInsteadOfTheGoldPack) {
    constexpr Vec2 diamondPack{230, 250}, circle{895, 375};
    logInAs({R"({"lv":5,"guidesDone":["conquer"],"items":{"gachacoin_item":1,"gachadiamond_item":1}})"});
    allowGuides();
    open(Stage::CardDraw);
    closeGuidesText();
    drag(diamondPack, circle);
    play(3);
    followGuide("gacha");
    EXPECT_EQ(stage(), Stage::Hub);
}

TEST_F(GuideChoicesTest, ThePlayerMayLookAtACardThatTheyDoNotOwn) {
    logInAs({R"({"lv":5,"guidesDone":["conquer","gacha"],"cards":{"5_card":{"num":0}}})"});
    allowGuides();
    open(Stage::Handbook);
    closeGuidesText();
    tap(missingTab);
    tapAndWait(firstCard);
    ASSERT_TRUE(isShown(summonButton));
    tapAndWait(cardBackButton);
    EXPECT_FALSE(isShown(summonButton));
    EXPECT_TRUE(isGuideWaiting("cards"));
    tap(ownedTab);
    tapAndWait(firstCard);
    ASSERT_TRUE(isShown(levelUpTab));
    followGuide("cards");
}

// If the guide did not start here, the hub would later point at a draft that is already finished.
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

TEST_F(GuideChoicesTest, APlayerWithoutGoldCanLeaveTheRaidGuide) {
    logInAs({R"({"lv":20,"coin":0,"capital_city":"0"})", withCity("0", CityStatus::Conquered)});
    prepareGuide("invade");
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

TEST_F(GuideChoicesTest, APlayerWithoutStaminaCanLeaveTheBattleGuide) {
    const std::string tooLittleStamina = translated("体力不足！");
    logInAs({R"({"lv":1,"stamina":0,"next_recover_stamina_time":2147483647})"});
    prepareGuide("conquer");
    openTeamForStage();
    followGuideUntil([&] { return isShown(tooLittleStamina); });
    letMessageFade();
    for (int next : {Stage::ConquestMap, Stage::WorldMap, Stage::Hub}) {
        tapAndWait(backButton);
        EXPECT_EQ(stage(), next);
    }
}

// --- The hub and the map

// The player has conquered a city before visiting the hub. There, the guide for packs comes before the guide
// for cities.
TEST_F(GuideChoicesTest, TheNextGuideWaitsUntilThePreviousOneHasEnded) {
    logInAs({R"({"lv":5,"guidesDone":["conquer"],"items":{"gachacoin_item":1}})",
             withCity("0", CityStatus::Conquered)});
    open(Stage::Hub);
    play(0.5f);
    ASSERT_TRUE(isGuideWaiting("gacha"));
    followGuide("gacha");
    play(2);
    EXPECT_EQ(stage(), Stage::Hub);
    EXPECT_TRUE(isGuideWaiting("city"));
    EXPECT_TRUE(MaskLayer::getInstance()->clickHand) << "The guide's hand points at the next button.";
}

// The guide scrolls the map to the second city, which the player has to tap.
TEST_F(GuideChoicesTest, TapsDoNotStopAGuideFromMovingTheMap) {
    constexpr int tapOnCity = 2;          // the guide's next step after it has begun to move the map
    constexpr Vec2 secondCity{380, 421};  // after the move
    const std::string openCityButton = translated("开城");
    const auto isMapMoving = [] { return MaskLayer::getInstance()->guideStep >= tapOnCity; };
    logInAs({R"({"lv":20})", withCity("0", CityStatus::Conquered), withCity("1", CityStatus::Closed)});
    prepareGuide("opencity");
    SceneManager::getInctanse()->RunScece(Stage::WorldMap);
    for (int frames = 0; frames < 600 && !isMapMoving(); ++frames) play(0.02f);
    ASSERT_TRUE(isMapMoving());
    play(0.25f);
    for (int taps = 0; taps < 2; ++taps) {
        tapWithoutWaiting(secondCity);
        play(1);
    }
    EXPECT_TRUE(isShown(openCityButton));
}

// Starts the guide for new types of fights on this screen. The guide ends together with the screen.
void startFightGuide(UIBaseLayer* screen) {
    FunctionGuide* guide = NoviceGuideManager::getInstance()->CreateNewBieGuider(GuiderId::Fight);
    SceneManager::getInctanse()->m_guider = guide;
    guide->Init(screen);
}

// This guide has no steps. It only points at the new type of fight.
TEST_F(GuideChoicesTest, TheGuidesHandPointsAtANewlyUnlockedTypeOfFight) {
    constexpr int arenaHandTag = 1001, ladderHandTag = 1003;
    constexpr Vec2 ladder{960, 145};
    const auto touchMask = [] { MaskLayer::getInstance()->MaskCallbackTarget(); };
    logInAs({"{}"});
    open(Stage::Hub);
    game->guideFlags = {{"pvp", 1}};
    auto* screen = dynamic_cast<UIBaseLayer*>(SceneManager::getInctanse()->m_curLayer.get());
    startFightGuide(screen);
    play(0.5f);
    EXPECT_FALSE(screen->getChildByTag(arenaHandTag));
    ASSERT_TRUE(screen->getChildByTag(ladderHandTag));
    EXPECT_EQ(screen->getChildByTag(ladderHandTag)->getPosition(), ladder);
    touchMask();
    EXPECT_FALSE(MaskLayer::getInstance()->maskRoot);
    EXPECT_TRUE(screen->getChildByTag(ladderHandTag));
    open(Stage::Login);
}

}  // namespace
