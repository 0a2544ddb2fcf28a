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
    // Replaces the guides that were chosen at login with this one.
    void chooseGuide(const char* flag) const {
        constexpr int mayStart = 6;  // With lower values, some guides cannot start yet.
        game->guideFlags = {{flag, mayStart}};
    }
    bool isGuideWaiting(const char* flag) const { return game->valueOfNewBieType(flag) > 0; }
    // True if the guide's hand is on the screen.
    static bool isPointing() { return MaskLayer::getInstance()->clickHand; }
    // Lets the next screen start a waiting guide, as if the player had tapped a button of the hub. The guide
    // was chosen at login or by `chooseGuide`.
    void allowGuides() const { game->isFunctionGuide = true; }
    void prepareGuide(const char* flag) const {
        chooseGuide(flag);
        allowGuides();
    }

    void followGuide(const char* flag) const {
        followGuideUntil([&] { return !isGuideWaiting(flag); });
    }
    // Touches what the guide asks for.
    static void followGuideUntil(const std::function<bool()>& isDone) {
        constexpr int mostTouches = 20;
        constexpr float secondsBetweenTouches = 1.2f;
        for (int i = 0; i < mostTouches && !isDone(); ++i) {
            if (const auto touch = Pupil::next()) {
                if (touch->from == touch->to) {
                    tap(touch->from);
                } else {
                    drag(touch->from, touch->to);
                }
            }
            play(secondsBetweenTouches);
        }
        ASSERT_TRUE(isDone());
    }
    // Waits until a tap anywhere can close the guide's text, and closes it.
    static void closeGuidesText() {
        ASSERT_TRUE(playUntil([] {
            const MaskLayer& guide = *MaskLayer::getInstance();
            return guide.maskRoot && guide.canClick && !guide.eatOutsideTouches;
        }));
        tapAndWait(besideText);
    }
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
    const std::string guidesText = translated("挑战城内手指。。。");
    logInAs({R"({"lv":20,"capital_city":"0"})", withCity("0", CityStatus::Conquered)});
    prepareGuide("challenge");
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
    closeGuidesText();
    tap(highlightedSearch);
    awaitShown(raidButton);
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
TEST_F(GuideChoicesTest, ATaskCanAlsoStartTheArenaGuide) {
    logInAs({R"({"lv":20,"coin":9000})"});
    chooseGuide("arena_pve");
    requests->send_taskInfo();
    awaitShown("Go");
    tapAndWait("Go");  // the first task with such a button leads to the arena
    ASSERT_EQ(stage(), Stage::ArenaDraft);
    followGuide("arena_pve");
}

// --- The player cannot pay

TEST_F(GuideChoicesTest, APlayerWithoutGoldCanLeaveTheRaidGuide) {
    logInAs({R"({"lv":20,"coin":0,"capital_city":"0"})", withCity("0", CityStatus::Conquered)});
    prepareGuide("invade");
    requests->send_CityWarInfo();
    closeGuidesText();
    tap(searchVictimButton);
    ASSERT_TRUE(isShown("You have 0 gold. This costs more."));
    letMessageFade();
    tapAndWait(barBackButton);
    EXPECT_EQ(stage(), Stage::Hub);
}

TEST_F(GuideChoicesTest, APlayerWithoutStaminaCanLeaveTheBattleGuide) {
    const std::string tooLittleStamina = translated("体力不足！");
    constexpr const char* withoutStamina = R"({"stamina":0,"next_recover_stamina_time":2147483647})";
    logInAs({R"({"lv":1})", withoutStamina});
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
    ASSERT_TRUE(isGuideWaiting("gacha"));
    followGuide("gacha");
    awaitStage(Stage::Hub);
    EXPECT_TRUE(isGuideWaiting("city"));
    EXPECT_TRUE(playUntil(isPointing)) << "The guide's hand must point at the next button.";
}

// The guide scrolls the map to the second city, which the player has to tap.
TEST_F(GuideChoicesTest, TapsDoNotStopAGuideFromMovingTheMap) {
    constexpr int stepWhileMapMoves = 2;
    constexpr float halfOfMove = 0.25f;   // in seconds
    constexpr Vec2 secondCity{380, 421};  // after the move
    const std::string openThisCity = translated("开城");
    logInAs({R"({"lv":20})", withCity("0", CityStatus::Conquered), withCity("1", CityStatus::Closed)});
    prepareGuide("opencity");
    SceneManager::getInctanse()->RunScece(Stage::WorldMap);
    ASSERT_TRUE(playUntil([] { return MaskLayer::getInstance()->guideStep == stepWhileMapMoves; }));
    play(halfOfMove);
    tapWithoutWaiting(secondCity);
    ASSERT_TRUE(playUntil(isPointing));
    tapAndWait(secondCity);
    EXPECT_TRUE(isShown(openThisCity));
}

// This guide has no steps. It only points at the new type of fight.
class LadderGuideTest : public GuideChoicesTest {
protected:
    static constexpr int arenaHandTag = 1001, ladderHandTag = 1003;

    LadderGuideTest() {
        logInAs({"{}"});
        open(Stage::Hub);
        chooseGuide("pvp");
        hub = dynamic_cast<UIBaseLayer*>(SceneManager::getInctanse()->m_curLayer.get());
        FunctionGuide* guide = NoviceGuideManager::getInstance()->CreateNewBieGuider(GuiderId::Fight);
        SceneManager::getInctanse()->m_guider = guide;
        guide->Init(hub);
    }
    void SetUp() override {
        ASSERT_TRUE(playUntil([this] { return hub->getChildByTag(ladderHandTag); }));
    }
    void TearDown() override { open(Stage::Login); }  // deletes the guide

    UIBaseLayer* hub;
};

TEST_F(LadderGuideTest, TheGuidesHandPointsAtTheNewlyUnlockedLadder) {
    constexpr Vec2 ladder{960, 145};
    EXPECT_EQ(hub->getChildByTag(ladderHandTag)->getPosition(), ladder);
    EXPECT_FALSE(hub->getChildByTag(arenaHandTag));
}

TEST_F(LadderGuideTest, ThePointingHandStaysAfterTheGuideEnds) {
    MaskLayer::getInstance()->MaskCallbackTarget();  // ends the guide
    EXPECT_FALSE(MaskLayer::getInstance()->maskRoot);
    EXPECT_TRUE(hub->getChildByTag(ladderHandTag));
}

}  // namespace
