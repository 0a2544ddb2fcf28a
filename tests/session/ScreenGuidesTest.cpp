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
    const char* flag;           // its name in the player's record
    const char* record = "{}";  // changes the player's record so that the guide starts
    // Opens the guide's screen. Some guides start in the hub and lead there themselves.
    std::function<void()> open = nullptr;
    // In some steps, the guide does not point at a button, but lets the player choose.
    std::function<void()> choose = nullptr;
};

void openTeam(int mode) {
    SceneManager::getInctanse()->m_armyMode = mode;
    Player::open(Stage::TeamFormation);
}
void openFirstCity() {
    CGameData::getInstance()->isFunctionGuide = true;  // as if the player came from the hub
    CGameData::getInstance()->currentCityId = "0";
    Player::open(Stage::CityHub);
}

const Guide guides[] = {
    {.flag = "cards",
     .record = R"({"cards":{"2_card":{"num":1},"3_card":{"num":1},"4_card":{"num":1},"5_card":{"num":1}}})",
     .open = [] { Player::tap(cardsButton); },
     .choose = [] { Player::tap(firstCard); }},
    {.flag = "task", .open = [] { Player::tap(tasksButton); }, .choose = [] { Player::tap(claimButton); }},
    {.flag = "charactor",
     .record = R"({"nature_remain":2})",
     .open = [] { Player::tap(heroButton); },
     .choose = [] { Player::tap(addPointButton); }},
    {.flag = "gacha", .record = R"({"items":{"gachacoin_item":1}})"},
    {.flag = "conquer"},
    {.flag = "city", .record = R"({"cities":{"0":{"status":2}}})"},
    {.flag = "opencity", .record = R"({"cities":{"0":{"status":2},"1":{"status":0}}})"},
    {.flag = "pvp",
     .record = R"({"cards":{"1_card":{"num":1},"2_card":{"num":1},"3_card":{"num":1},"6_card":{"num":1}},
         "teams":[{"cards":["1_card","2_card","3_card","6_card"],"flag":"0"}]})"},
    {.flag = "arena_pve"},
    {.flag = "arena_pvp", .record = R"({"counts":{"arenaRuns":1}})"},
    {.flag = "team_index_normal",
     .record = R"({"cities":{"0":{"status":2}}})",
     .open = [] { openTeam(ArmyMode::Normal); }},
    {.flag = "team_index_special",
     .record =
         R"({"cities":{"0":{"status":2}},"pve":{"step":5,"picks":["1_card","2_card","3_card","6_card"]}})",
     .open = [] { openTeam(ArmyMode::Arena); }},
    {.flag = "challenge",
     .record = R"({"capital_city":"0","cities":{"0":{"status":2}}})",
     .open = openFirstCity},
    {.flag = "invade", .record = R"({"capital_city":"0","cities":{"0":{"status":2}}})"},
};

class ScreenGuidesTest : public SessionTest, public testing::WithParamInterface<Guide> {
protected:
    static constexpr int mostTouches = 60;  // A guide that needs more touches is stuck.

    ScreenGuidesTest() {
        logInAs({R"({"lv":5})"});  // Some guides only work with another player on the server.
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
    static void interrupt() {
        open(Stage::Login);
        logInAgain();
        enterHub();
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
    // True if the guide lets the player choose what to touch.
    static bool isChoiceFree() { return GetParam().choose && MaskLayer::getInstance()->canClick; }
    // Makes this many touches, or fewer if the guide ends earlier.
    void followGuide(int touches) {
        for (int i = 0; i < touches && isGuideWaiting(); ++i) {
            if (const auto touch = Pupil::next()) {
                dragSlowly(touch->from, touch->to);
            } else if (isChoiceFree()) {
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
};

TEST_P(ScreenGuidesTest, AGuideEndsAfterItsLastStep) {
    ASSERT_TRUE(isGuideWaiting());
    openScreen();
    followGuideToItsEnd();
    expectGuideIsOver();
    play(1);
    EXPECT_TRUE(isStoredAsDone());
}

// Each attempt is interrupted a little later, unless the guide has ended before.
TEST_P(ScreenGuidesTest, AGuideCanBeFinishedAfterInterruptions) {
    for (int touches : {0, 2, 4, 6, 8, 10, 12}) {
        if (!isGuideWaiting()) break;
        SCOPED_TRACE(touches);
        openScreen();
        followGuide(touches);
        if (isGuideWaiting()) interrupt();
    }
    if (isGuideWaiting()) openScreen();
    followGuideToItsEnd();
    expectGuideIsOver();
}

// The back button leaves the guide, or does nothing while the guide asks for something else.
TEST_P(ScreenGuidesTest, AGuideCanBeFinishedAfterATapOnTheBackButton) {
    for (int touches : {0, 3, 6, 9}) {
        SCOPED_TRACE(touches);
        startOver();
        openScreen();
        followGuide(touches);
        if (!isGuideWaiting()) return;  // the guide has already ended
        for (const char* button : {barBackButton, backButton}) {
            if (isShown(button)) tap(button);
        }
        play(2);
        followGuideToItsEnd();
        expectGuideIsOver();
    }
}

// The player touches things before they have stopped moving, and touches them several times.
TEST_P(ScreenGuidesTest, AnImpatientPlayerReachesTheEndOfAGuide) {
    openScreen();
    for (int i = 0; i < mostTouches && isGuideWaiting(); ++i) {
        if (const auto touch = Pupil::next()) {
            for (int times = 0; times < 3; ++times) {
                dragSlowly(touch->from, touch->to);
                play(0.05f);
            }
        }
        play(0.1f * static_cast<float>(i % 4));
    }
    enterHub();  // If fast touches have skipped a part of the guide, it starts again here.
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
