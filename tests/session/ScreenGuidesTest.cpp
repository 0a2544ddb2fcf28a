#include <algorithm>
#include <functional>

#include "SceneManager.h"
#include "SessionTest.h"
#include "UI/NoviceGuide/FunctionGuide.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/NoviceGuide/NoviceGuideManager.h"
#include "UI/ScreenTools.h"
#include "UI/UIBaseLayer.h"
#include "engine/base/Format.h"
#include "engine/scene/Touch.h"
#include "host/players/Pupil.h"

namespace {

// A guide that explains a screen on the player's first visit.
struct Guide {
    const char* flag;
    const char* record;                      // a patch for a player who sees the guide
    std::function<void()> open = nullptr;    // opens the screen; not needed if the guide starts in the hub
    std::function<void()> choose = nullptr;  // makes a choice where the guide does not point at a button
};

class ScreenGuidesTest : public SessionTest, public testing::WithParamInterface<Guide> {
protected:
    ScreenGuidesTest() {
        logInAs({R"({"lv":5})"});  // some guides only start if another player exists
        startOver();
    }
    void startOver() {
        SceneManager::getInctanse()->RunScece(Stage::Login);
        logInAs({guidesSeen(GetParam().flag), R"({"lv":20,"coin":9000})", GetParam().record});
        enterHub();
    }

    bool isWaiting() const { return game->valueOfNewBieType(GetParam().flag) > 0; }

    static void enterHub() {
        SceneManager::getInctanse()->RunScece(Stage::Hub);
        play(2);
    }
    void open() {
        if (GetParam().open) GetParam().open();
        play(1);
    }

    // Touches what the guide asks for. Returns false if the guide ends before this many touches.
    bool follow(int touches) {
        for (int i = 0; i < touches; ++i) {
            if (!isWaiting()) return false;
            const auto touch = Pupil::next();
            if (touch) {
                drag(touch->from, touch->to);
            } else if (GetParam().choose && MaskLayer::getInstance()->canClick) {
                GetParam().choose();
            }
            play(0.9f);
        }
        return isWaiting();
    }
    static void drag(Vec2 from, Vec2 to) {
        constexpr int steps = 8;
        Input::touch(0, TouchPhase::Began, from);
        for (int i = 0; i <= steps; ++i) {
            play(0.02f);
            if (from != to) Input::touch(0, TouchPhase::Moved, from + (to - from) * (i * 1.f / steps));
        }
        Input::touch(0, TouchPhase::Ended, to);
    }
    void expectGuideIsOver() {
        EXPECT_FALSE(isWaiting());
        EXPECT_FALSE(MaskLayer::getInstance()->maskRoot);
    }
    bool isStoredAsDone() {
        std::vector<std::string> done;
        stored()["guidesDone"].to(done);
        return std::ranges::count(done, GetParam().flag) > 0;
    }

    static constexpr int mostTouches = 60;
};

TEST_P(ScreenGuidesTest, EndsAfterTheLastStep) {
    ASSERT_TRUE(isWaiting());
    open();
    follow(mostTouches);
    expectGuideIsOver();
    play(1);
    EXPECT_TRUE(isStoredAsDone());
}

TEST_P(ScreenGuidesTest, StartsOverAfterAnInterruption) {
    for (int touches = 0; touches < 14; touches += 2) {
        SCOPED_TRACE(touches);
        open();
        if (!follow(touches)) return expectGuideIsOver();
        SceneManager::getInctanse()->RunScece(Stage::Login);
        play(0.5f);
        logIn();
        enterHub();
        if (!isWaiting()) return expectGuideIsOver();  // the guide's task was already done
    }
    open();
    follow(mostTouches);
    expectGuideIsOver();
}

// The back button leaves the guide, or does nothing while the guide asks for something else.
TEST_P(ScreenGuidesTest, SurvivesTheBackButton) {
    for (int touches = 0; touches < 12; touches += 3) {
        SCOPED_TRACE(touches);
        open();
        if (!follow(touches)) return expectGuideIsOver();
        for (const char* button : {barBackButton, backButton}) {
            if (isShown(button)) tap(button);
        }
        play(2);
        follow(mostTouches);
        expectGuideIsOver();
        startOver();
    }
}

// The player touches things before they have stopped moving, and touches them several times.
TEST_P(ScreenGuidesTest, AnImpatientPlayerReachesTheEndOfAGuide) {
    open();
    for (int i = 0; i < mostTouches && isWaiting(); ++i) {
        const auto touch = Pupil::next();
        for (int again = 0; touch && again < 3; ++again) {
            drag(touch->from, touch->to);
            play(0.05f);
        }
        play(0.1f * static_cast<float>(i % 4));
    }
    enterHub();  // a guide that was skipped by fast touches starts again
    if (isWaiting()) open();
    follow(mostTouches);
    expectGuideIsOver();
}

TEST_P(ScreenGuidesTest, AGuideEndsIfItsReportIsLost) {
    spoil("api/charactor/turn_guide_flags", R"({"do":"refuse"})");
    open();
    follow(mostTouches);
    expectGuideIsOver();
    enterHub();
    EXPECT_EQ(stage(), Stage::Hub);
}

// Screens that the hub does not point at.
void openTeam() {
    SceneManager::getInctanse()->m_armyMode = ArmyMode::Normal;
    SceneManager::getInctanse()->RunScece(Stage::TeamFormation);
}
void openArenaTeam() {
    SceneManager::getInctanse()->m_armyMode = ArmyMode::Arena;
    SceneManager::getInctanse()->RunScece(Stage::TeamFormation);
}
void openFirstCity() {
    CGameData::getInstance()->isFunctionGuide = true;
    CGameData::getInstance()->currentCityId = "0";
    SceneManager::getInctanse()->RunScece(Stage::CityHub);
}

const Guide guides[] = {
    {"cards", R"({"cards":{"2_card":{"num":1},"3_card":{"num":1},"4_card":{"num":1},"5_card":{"num":1}}})",
     [] { Player::tap(cardsButton); }, [] { Player::tap(firstCard); }},
    {"task", "{}", [] { Player::tap(tasksButton); }, [] { Player::tap(claimButton); }},
    {"charactor", R"({"nature_remain":2})", [] { Player::tap(heroButton); },
     [] { Player::tap(addPointButton); }},
    {"gacha", R"({"items":{"gachacoin_item":1}})"},
    {"conquer", "{}"},
    {"city", R"({"cities":{"0":{"status":2}}})"},
    {"opencity", R"({"cities":{"0":{"status":2},"1":{"status":0}}})"},
    {"pvp",
     R"({"cards":{"1_card":{"num":1},"2_card":{"num":1},"3_card":{"num":1},"6_card":{"num":1}},
         "teams":[{"cards":["1_card","2_card","3_card","6_card"],"flag":"0"}]})"},
    {"arena_pve", "{}"},
    {"arena_pvp", R"({"counts":{"arenaRuns":1}})"},
    {"team_index_normal", R"({"cities":{"0":{"status":2}}})", openTeam},
    {"team_index_special",
     R"({"cities":{"0":{"status":2}},"pve":{"step":5,"picks":["1_card","2_card","3_card","6_card"]}})",
     openArenaTeam},
    {"challenge", R"({"capital_city":"0","cities":{"0":{"status":2}}})", openFirstCity},
    {"invade", R"({"capital_city":"0","cities":{"0":{"status":2}}})"},
};

INSTANTIATE_TEST_SUITE_P(, ScreenGuidesTest, testing::ValuesIn(guides),
                         [](const auto& guide) { return std::string(guide.param.flag); });

void followGuide() {
    const auto touch = Pupil::next();
    if (!touch) return;
    touch->from == touch->to ? Player::tap(touch->from) : Player::drag(touch->from, touch->to);
}

// The touch must reach the button and not only advance the guide.
TEST_F(SessionTest, ATapOnTheTargetOfAGuideOpensIt) {
    logInAs(
        {R"({"lv":20,"coin":9000,"capital_city":"0","cities":{"0":{"status":2}},"cards":{"2_card":{"num":1}}})"});
    game->guideFlags = {{"cards", 1}};
    SceneManager::getInctanse()->RunScece(Stage::Handbook);
    play(1);
    tap(besideText);  // closes the guide's text
    play(1.2f);
    tap(firstCard);
    play(0.5f);
    EXPECT_TRUE(isShown(levelUpButton));

    game->guideFlags = {{"challenge", 6}};
    openFirstCity();
    play(1);
    ASSERT_TRUE(isShown(translated("挑战城内手指。。。")));
    tap(Vec2(1120, 170));
    play(0.5f);
    EXPECT_EQ(stage(), Stage::Challenge);

    game->guideFlags = {{"invade", 1}};
    game->isFunctionGuide = true;
    requests->send_CityWarInfo();
    play(2);
    tap(besideText);
    play(1);
    tap(Vec2(670, 160));
    play(3);
    ASSERT_TRUE(isShown(raidButton));
    tap(besideText);
    play(1);
    tap(Vec2(1005, 185));
    play(1);
    EXPECT_EQ(stage(), Stage::TeamFormation);
}

// If the player chooses something else than the guide shows, the guide continues or waits.
TEST_F(SessionTest, AGuideAllowsOtherChoices) {
    logInAs({R"({"lv":5,"guidesDone":["conquer"],"items":{"gachacoin_item":1,"gachadiamond_item":1}})"});
    game->isFunctionGuide = true;
    SceneManager::getInctanse()->RunScece(Stage::CardDraw);
    play(1);
    tap(besideText);  // closes the guide's text
    play(1);
    drag({230, 250}, {895, 375});  // opens the diamond pack instead of the gold pack
    play(3);
    for (int i = 0; i < 12 && game->valueOfNewBieType("gacha") > 0; ++i) {
        followGuide();
        play(1.2f);
    }
    EXPECT_EQ(stage(), Stage::Hub);
    EXPECT_EQ(game->valueOfNewBieType("gacha"), 0);

    logInAs({R"({"lv":5,"guidesDone":["conquer","gacha"],"cards":{"5_card":{"num":0}}})"});
    game->isFunctionGuide = true;
    SceneManager::getInctanse()->RunScece(Stage::Handbook);
    play(1);
    tap(besideText);
    play(1.2f);
    tap(missingTab);
    tap(firstCard);  // a card that the player does not own, so it has no level to raise
    play(0.5f);
    ASSERT_TRUE(isShown(getCardButton));
    tap(Vec2(1000, 690));
    play(0.5f);
    EXPECT_FALSE(isShown(getCardButton));
    tap(ownedTab);
    tap(firstCard);
    play(0.5f);
    ASSERT_TRUE(isShown(levelUpButton));
    for (int i = 0; i < 4 && game->valueOfNewBieType("cards") > 0; ++i) {
        followGuide();
        play(0.5f);
    }
    EXPECT_EQ(game->valueOfNewBieType("cards"), 0);
}

// Otherwise, the hub would later point at a draft that is already finished.
TEST_F(SessionTest, TheArenasGuideAlsoStartsFromATask) {
    logInAs({R"({"lv":20,"coin":9000})"});
    game->guideFlags = {{"arena_pve", 1}};
    requests->send_taskInfo();
    play(2);
    tap("Go");  // the first task with such a button leads to the arena
    play(1);
    ASSERT_EQ(stage(), Stage::ArenaDraft);
    for (int i = 0; i < 20 && game->valueOfNewBieType("arena_pve") > 0; ++i) {
        followGuide();
        play(0.9f);
    }
    EXPECT_EQ(game->valueOfNewBieType("arena_pve"), 0);
}

TEST_F(SessionTest, AGuideEndsIfThePlayerCannotPay) {
    logInAs({R"({"lv":20,"coin":0,"capital_city":"0","cities":{"0":{"status":2}}})"});
    game->guideFlags = {{"invade", 1}};
    game->isFunctionGuide = true;
    requests->send_CityWarInfo();
    settle();
    play(1);
    ASSERT_EQ(stage(), Stage::CityWar);
    tap(besideText);  // closes the guide's text
    play(0.5f);
    tap(searchVictimButton);
    ASSERT_TRUE(isShown("You have 0 gold. This costs more."));
    play(3);
    tap(barBackButton);
    play(1);
    EXPECT_EQ(stage(), Stage::Hub);

    logInAs({R"({"lv":1,"stamina":0,"next_recover_stamina_time":2147483647})"});
    game->guideFlags = {{"conquer", 1}};
    game->isFunctionGuide = true;
    chooseStage();
    for (int i = 0; i < 12 && !isShown(translated("体力不足！")); ++i) {
        followGuide();
        play(0.5f);
    }
    ASSERT_TRUE(isShown(translated("体力不足！")));
    play(3);
    for (auto [button, next] : {std::pair(backButton, Stage::ConquestMap),
                                {backButton, Stage::WorldMap},
                                {backButton, Stage::Hub}}) {
        tap(button);
        play(1);
        EXPECT_EQ(stage(), next);
    }
}

// The player has conquered a city before visiting the hub. There, the guide for packs comes before the one
// for cities.
TEST_F(SessionTest, TheNextGuideStartsAfterThePreviousOne) {
    logInAs(
        {R"({"lv":5,"guidesDone":["conquer"],"items":{"gachacoin_item":1},"cities":{"0":{"status":2}}})"});
    SceneManager::getInctanse()->RunScece(Stage::Hub);
    play(2);
    ASSERT_EQ(game->valueOfNewBieType("gacha"), 1);
    for (int i = 0; i < 20 && game->valueOfNewBieType("gacha") > 0; ++i) {
        followGuide();
        play(1.5f);
    }
    play(2);
    EXPECT_EQ(stage(), Stage::Hub);
    EXPECT_EQ(game->valueOfNewBieType("city"), 1);
    EXPECT_TRUE(MaskLayer::getInstance()->clickHand);
}

// The guide's hand already points at the place that the second city will reach.
TEST_F(SessionTest, TapsDoNotStopTheMapThatAGuideMoves) {
    logInAs({R"({"lv":20,"cities":{"0":{"status":2},"1":{"status":0}}})"});
    game->guideFlags = {{"opencity", 1}};
    game->isFunctionGuide = true;
    SceneManager::getInctanse()->RunScece(Stage::WorldMap);
    for (int i = 0; i < 100 && MaskLayer::getInstance()->guideStep < 2; ++i) play(0.02f);
    play(0.25f);  // the map is moving
    for (int taps = 0; taps < 2; ++taps) {
        finger(TouchPhase::Began, {380, 421});
        finger(TouchPhase::Ended, {380, 421});
        play(1);
    }
    EXPECT_TRUE(isShown(translated("开城"))) << "the button that opens the city";
}

// This guide has no steps. It only points at the new type of fight.
TEST_F(SessionTest, AHandPointsAtAnUnlockedTypeOfFight) {
    logInAs({"{}"});
    SceneManager::getInctanse()->RunScece(Stage::Hub);
    play(1.5f);
    game->guideFlags = {{"pvp", 1}};
    auto* screen = dynamic_cast<UIBaseLayer*>(SceneManager::getInctanse()->m_curLayer.get());
    FunctionGuide*& guider = SceneManager::getInctanse()->m_guider;
    ASSERT_FALSE(guider);
    guider = NoviceGuideManager::getInstance()->CreateNewBieGuider(GuiderId::Fight);
    guider->Init(screen);
    play(0.5f);
    EXPECT_FALSE(screen->getChildByTag(1001));
    ASSERT_TRUE(screen->getChildByTag(1003));
    EXPECT_EQ(screen->getChildByTag(1003)->getPosition(), Vec2(960, 145));
    MaskLayer::getInstance()->MaskCallbackTarget();
    EXPECT_FALSE(MaskLayer::getInstance()->maskRoot);
    EXPECT_TRUE(screen->getChildByTag(1003));
    SceneManager::getInctanse()->RunScece(Stage::Login);
}

}  // namespace
