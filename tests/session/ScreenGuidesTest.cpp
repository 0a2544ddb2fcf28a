// Every guide that explains a screen on the player's first visit. Whatever the player does, each guide
// reaches its end.
#include <algorithm>
#include <functional>

#include "SceneManager.h"
#include "SessionTest.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "host/players/Pupil.h"

namespace {

struct Guide {
    const char* flag;    // its name in the player's record
    const char* record;  // changes the player's record so that the guide starts
    std::function<void()> open =
        nullptr;  // opens the screen; not needed if the guide leads there from the hub
    std::function<void()> choose = nullptr;  // makes a choice where the guide does not point at a button
};

void openTeam(int mode) {
    SceneManager::getInctanse()->m_armyMode = mode;
    Player::open(Stage::TeamFormation);
}
void openFirstCity() {
    CGameData::getInstance()->isFunctionGuide = true;
    CGameData::getInstance()->currentCityId = "0";
    Player::open(Stage::CityHub);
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
    {"team_index_normal", R"({"cities":{"0":{"status":2}}})", [] { openTeam(ArmyMode::Normal); }},
    {"team_index_special",
     R"({"cities":{"0":{"status":2}},"pve":{"step":5,"picks":["1_card","2_card","3_card","6_card"]}})",
     [] { openTeam(ArmyMode::Arena); }},
    {"challenge", R"({"capital_city":"0","cities":{"0":{"status":2}}})", openFirstCity},
    {"invade", R"({"capital_city":"0","cities":{"0":{"status":2}}})"},
};

class ScreenGuidesTest : public SessionTest, public testing::WithParamInterface<Guide> {
protected:
    ScreenGuidesTest() {
        logInAs({R"({"lv":5})"});  // another player, whom some guides need
        startOver();
    }
    // Logs in a new player who has seen all other guides.
    void startOver() {
        SceneManager::getInctanse()->RunScece(Stage::Login);
        logInAs({guidesSeen(GetParam().flag), R"({"lv":20,"coin":9000})", GetParam().record});
        enterHub();
    }
    static void enterHub() {
        SceneManager::getInctanse()->RunScece(Stage::Hub);
        play(2);
    }
    static void openScreen() {
        if (GetParam().open) GetParam().open();
        play(1);
    }

    bool isGuideWaiting() const { return game->valueOfNewBieType(GetParam().flag) > 0; }
    void expectGuideIsOver() const {
        EXPECT_FALSE(isGuideWaiting());
        EXPECT_FALSE(MaskLayer::getInstance()->maskRoot) << "The guide still covers the screen.";
    }
    bool isStoredAsDone() {
        std::vector<std::string> done;
        stored()["guidesDone"].to(done);
        return std::ranges::count(done, GetParam().flag) > 0;
    }

    void followGuideToItsEnd() { followGuide(mostTouches); }
    // Makes this many touches, or fewer if the guide ends earlier.
    void followGuide(int touches) {
        for (int i = 0; i < touches && isGuideWaiting(); ++i) {
            const auto touch = Pupil::next();
            if (touch) {
                dragSlowly(touch->from, touch->to);
            } else if (GetParam().choose && MaskLayer::getInstance()->canClick) {
                GetParam().choose();
            }
            play(0.9f);
        }
    }
    // Some guides only notice a finger that moves slowly.
    static void dragSlowly(Vec2 from, Vec2 to) {
        constexpr int steps = 8;
        Input::touch(0, TouchPhase::Began, from);
        for (int i = 0; i <= steps; ++i) {
            play(0.02f);
            if (from != to) Input::touch(0, TouchPhase::Moved, from + (to - from) * (i * 1.f / steps));
        }
        Input::touch(0, TouchPhase::Ended, to);
    }

    static constexpr int mostTouches = 60;  // A guide that needs more is blocked.
};

TEST_P(ScreenGuidesTest, AGuideEndsAfterItsLastStep) {
    ASSERT_TRUE(isGuideWaiting());
    openScreen();
    followGuideToItsEnd();
    expectGuideIsOver();
    play(1);
    EXPECT_TRUE(isStoredAsDone());
}

// The player is interrupted after no touches, after two, after four and so on, until the guide is over.
TEST_P(ScreenGuidesTest, AGuideStartsOverAfterAnInterruption) {
    for (int touches = 0; touches < 14 && isGuideWaiting(); touches += 2) {
        SCOPED_TRACE(touches);
        openScreen();
        followGuide(touches);
        if (!isGuideWaiting()) break;
        open(Stage::Login);
        logIn();
        enterHub();
    }
    if (isGuideWaiting()) openScreen();
    followGuideToItsEnd();
    expectGuideIsOver();
}

// The back button leaves the guide, or does nothing while the guide asks for something else.
TEST_P(ScreenGuidesTest, AGuideSurvivesTheBackButton) {
    for (int touches = 0; touches < 12; touches += 3) {
        SCOPED_TRACE(touches);
        openScreen();
        followGuide(touches);
        if (!isGuideWaiting()) break;
        for (const char* button : {barBackButton, backButton}) {
            if (isShown(button)) tap(button);
        }
        play(2);
        followGuideToItsEnd();
        expectGuideIsOver();
        startOver();
    }
}

// The player touches things before they have stopped moving, and touches them several times.
TEST_P(ScreenGuidesTest, AnImpatientPlayerReachesTheEndOfAGuide) {
    openScreen();
    for (int i = 0; i < mostTouches && isGuideWaiting(); ++i) {
        const auto touch = Pupil::next();
        for (int again = 0; touch && again < 3; ++again) {
            dragSlowly(touch->from, touch->to);
            play(0.05f);
        }
        play(0.1f * static_cast<float>(i % 4));
    }
    enterHub();  // a guide that was skipped by fast touches starts again
    if (isGuideWaiting()) openScreen();
    followGuideToItsEnd();
    expectGuideIsOver();
}

TEST_P(ScreenGuidesTest, AGuideEndsEvenIfItsReportToTheServerIsLost) {
    spoil("api/charactor/turn_guide_flags", loseRequest);
    openScreen();
    followGuideToItsEnd();
    expectGuideIsOver();
    enterHub();
    EXPECT_EQ(stage(), Stage::Hub);
}

INSTANTIATE_TEST_SUITE_P(, ScreenGuidesTest, testing::ValuesIn(guides),
                         [](const auto& guide) { return std::string(guide.param.flag); });

}  // namespace
