// Every guide that explains a screen on the player's first visit. Whatever the player does, each guide
// reaches its end.
#include <algorithm>
#include <functional>

#include "SceneManager.h"
#include "SessionTest.h"
#include "UI/Helpers/Guides.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "host/players/Pupil.h"

namespace {

struct Guide {
    const char* flag;             // its name in the player's record
    bool needsFirstCity = false;  // The guide only starts after the player has conquered this city.
    std::string record = "{}";    // another change to the player's record that the guide needs
    // Opens the guide's screen. Some guides start in the hub and lead there themselves.
    std::function<void()> open = nullptr;
    // Called in steps in which the guide lets the player choose instead of pointing at a button.
    std::function<void()> choose = nullptr;
};

// Changes to the player's record
constexpr const char* hasCapital = R"({"capital_city":"0"})";
constexpr const char* hasGoldPack = R"({"items":{"gachacoin_item":1}})";
constexpr const char* hasElementPoints = R"({"nature_remain":2})";
constexpr const char* hasFiveCards =  // with the card that every player has
    R"({"cards":{"2_card":{"num":1},"3_card":{"num":1},"4_card":{"num":1},"5_card":{"num":1}}})";
constexpr const char* hasFullTeam =
    R"({"cards":{"1_card":{"num":1},"2_card":{"num":1},"3_card":{"num":1},"6_card":{"num":1}},
        "teams":[{"cards":["1_card","2_card","3_card","6_card"],"flag":"0"}]})";
constexpr const char* hasPickedArenaTeam =
    R"({"pve":{"step":5,"picks":["1_card","2_card","3_card","6_card"]}})";
constexpr const char* hasFinishedArenaRun = R"({"counts":{"arenaRuns":1}})";

void openTeam(int mode) {
    SceneManager::getInctanse()->m_armyMode = mode;
    Player::open(Stage::TeamFormation);
}
void openFirstCity() {
    Player::game->isFunctionGuide = true;  // as if the player came from the hub
    Player::game->currentCityId = "0";
    Player::open(Stage::CityHub);
}

const Guide guides[] = {
    {.flag = "cards",
     .record = hasFiveCards,
     .open = [] { Player::tap(cardsButton); },
     .choose = [] { Player::tap(firstCard); }},
    {.flag = "task", .open = [] { Player::tap(tasksButton); }, .choose = [] { Player::tap(claimButton); }},
    {.flag = "charactor",
     .record = hasElementPoints,
     .open = [] { Player::tap(heroButton); },
     .choose = [] { Player::tap(addPointButton); }},
    {.flag = "gacha", .record = hasGoldPack},
    {.flag = "conquer"},
    {.flag = "city", .needsFirstCity = true},
    {.flag = "opencity", .needsFirstCity = true, .record = withCity("1", CityStatus::Closed)},
    {.flag = "pvp", .record = hasFullTeam},
    {.flag = "arena_pve"},
    {.flag = "arena_pvp", .record = hasFinishedArenaRun},
    {.flag = "team_index_normal", .needsFirstCity = true, .open = [] { openTeam(ArmyMode::Normal); }},
    {.flag = "team_index_special",
     .needsFirstCity = true,
     .record = hasPickedArenaTeam,
     .open = [] { openTeam(ArmyMode::Arena); }},
    {.flag = "challenge", .needsFirstCity = true, .record = hasCapital, .open = openFirstCity},
    {.flag = "invade", .needsFirstCity = true, .record = hasCapital},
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
        const std::string cities = GetParam().needsFirstCity ? withCity("0", CityStatus::Conquered) : "{}";
        logInAs({guidesSeen(GetParam().flag), R"({"lv":20,"coin":9000})", cities, GetParam().record});
        enterHub();
    }
    static void enterHub() {
        constexpr float secondsUntilGuidePoints = 2;
        SceneManager::getInctanse()->RunScece(Stage::Hub);
        play(secondsUntilGuidePoints);
    }
    static void openScreen() {
        constexpr float secondsUntilGuideStarts = 1;
        if (GetParam().open) GetParam().open();
        play(secondsUntilGuideStarts);
    }
    static void interrupt() {
        open(Stage::Login);
        logInAgain();
        enterHub();
    }

    static bool isGuideUnfinished() { return ::isGuideUnfinished(GetParam().flag); }
    void expectGuideIsOver() const {
        EXPECT_FALSE(isGuideUnfinished());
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
        constexpr float secondsBetweenTouches = 0.9f;
        for (int i = 0; i < touches && isGuideUnfinished(); ++i) {
            if (const auto touch = Pupil::next()) {
                dragSlowly(touch->from, touch->to);
            } else if (isChoiceFree()) {
                GetParam().choose();
            }
            play(secondsBetweenTouches);
        }
    }
    // Some guides only notice a finger that moves slowly.
    static void dragSlowly(Vec2 from, Vec2 to) {
        constexpr int steps = 8;
        constexpr float secondsBetweenSteps = 0.02f;
        Input::touch(0, TouchPhase::Began, from);
        for (int i = 0; i <= steps; ++i) {
            play(secondsBetweenSteps);
            if (from != to) Input::touch(0, TouchPhase::Moved, from + (to - from) * (i * 1.f / steps));
        }
        Input::touch(0, TouchPhase::Ended, to);
    }
};

TEST_P(ScreenGuidesTest, AGuideEndsAfterItsLastStep) {
    ASSERT_TRUE(isGuideUnfinished());
    openScreen();
    followGuideToItsEnd();
    expectGuideIsOver();
    settle();
    EXPECT_TRUE(isStoredAsDone());
}

// Each attempt is interrupted a little later, unless the guide has ended before.
TEST_P(ScreenGuidesTest, AGuideCanBeFinishedAfterInterruptions) {
    for (int touches : {0, 2, 4, 6, 8, 10, 12}) {
        if (!isGuideUnfinished()) break;
        SCOPED_TRACE(touches);
        openScreen();
        followGuide(touches);
        if (isGuideUnfinished()) interrupt();
    }
    if (isGuideUnfinished()) openScreen();
    followGuideToItsEnd();
    expectGuideIsOver();
}

// The back button leaves the guide, or does nothing while the guide asks for something else.
TEST_P(ScreenGuidesTest, AGuideCanBeFinishedAfterATapOnTheBackButton) {
    constexpr float secondsUntilNextScreen = 2;
    for (int touches : {0, 3, 6, 9}) {
        SCOPED_TRACE(touches);
        startOver();
        openScreen();
        followGuide(touches);
        if (!isGuideUnfinished()) return;  // the guide has already ended
        for (const char* button : {barBackButton, backButton}) {
            if (isShown(button)) tap(button);
        }
        play(secondsUntilNextScreen);
        followGuideToItsEnd();
        expectGuideIsOver();
    }
}

// The player taps each button several times, even while it is still moving.
TEST_P(ScreenGuidesTest, RapidTapsDoNotBlockAGuide) {
    openScreen();
    for (int i = 0; i < mostTouches && isGuideUnfinished(); ++i) {
        if (const auto touch = Pupil::next()) {
            for (int times = 0; times < 3; ++times) {
                dragSlowly(touch->from, touch->to);
                playFrame();
            }
        }
        const float pause = 0.1f * static_cast<float>(i % 4);  // 0 to 0.3 s
        play(pause);
    }
    enterHub();  // If fast touches have skipped a part of the guide, it starts again here.
    if (isGuideUnfinished()) openScreen();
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
