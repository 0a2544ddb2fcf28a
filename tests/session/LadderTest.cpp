#include <functional>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/PlayLayer.h"
#include "NetWork/HelperPVP.h"
#include "SceneManager.h"
#include "SessionTest.h"
#include "Tools/Settings.h"
#include "UI/Arena/pvpWaitLayer.h"
#include "UI/ScreenTools.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Touch.h"

namespace {

constexpr const char* player = R"({"lv":20,"stamina":90,"cards":{"1_card":{"num":1},"2_card":{"num":1}},
    "teams":[{"cards":["1_card","2_card","",""],"flag":"0"}],"cur_team_index":0,"ladder":{"grade":14,"stars":1}})";

// A player on the ladder, where nobody else is.
class LadderTest : public SessionTest {
protected:
    void search(const char* patch = "{}") {
        logInAs({player, patch});
        game->pvpBotWaitSeconds = 20;
        game->arenaSubMode = 0;
        requests->send_checkPvp();
        play(1.5f);
        begin();
        ASSERT_TRUE(isShown(textOf("key788")));
    }
    static void begin() {
        tap("btn_KSZD");
        play(0.5f);
        if (isShown("btn_QD")) tap("btn_QD");
        play(1);
    }
    void expectNoDuel() const { EXPECT_FALSE(game->isRealPvp || game->isPvpAiFight || game->pvpWaiting); }
    void fightBot(bool wins) {
        for (int i = 0; i < 80 && stage() != Stage::Battle; ++i) play(0.5f);
        ASSERT_EQ(stage(), Stage::Battle);
        play(6);
        auto* battle = dynamic_cast<PlayLayer*>(SceneManager::getInctanse()->m_curLayer.get());
        for (const auto& card : cardsOf(wins ? game->enemyMaster->army : battle->ownArmy)) {
            card->isLeave = true;
            post("cmd_fightremovedeadcard", card);
        }
        for (int i = 0; i < 60 && stage() != Stage::TeamFormation; ++i) {
            Input::touch(0, TouchPhase::Began, {30, 30});
            Input::touch(0, TouchPhase::Ended, {30, 30});
            play(0.5f);
            if (isShown("OK")) tap("OK");  // a task is done
        }
        play(4);
        ASSERT_EQ(stage(), Stage::TeamFormation);
    }
};

TEST_F(LadderTest, AComputerStepsInAfterAWhileAndCounts) {
    search();
    play(15);
    EXPECT_TRUE(game->isRealPvp);
    for (int i = 0; i < 14 && !isShown("wanjia2.csb"); ++i) play(0.5f);
    EXPECT_TRUE(game->isPvpAiFight && !game->isRealPvp);
    EXPECT_TRUE(isShown(game->enemyMaster->name));
    fightBot(true);
    EXPECT_EQ(std::pair(game->ladderGrade, game->ladderLightStar), std::pair(14, 2));
    EXPECT_EQ(stored()["cards"]["1_card"]["exp"].number(), 1) << "his heroes grow fond of him";
    expectNoDuel();
    const struct {
        bool wins;
        int grade, stars;
        const char* before = nullptr;
    } duels[] = {{false, 14, 1},
                 {false, 14, 0},
                 {false, 15, 2},
                 {true, 15, 3},
                 {true, 14, 1},
                 {false, 10, 0, R"({"ladder":{"grade":10,"stars":0}})"},   // a safe one
                 {false, 15, 0, R"({"ladder":{"grade":15,"stars":0}})"}};  // the lowest
    for (const auto& duel : duels) {
        if (duel.before) change(duel.before);
        begin();
        play(22);
        fightBot(duel.wins);
        EXPECT_EQ(std::pair(game->ladderGrade, game->ladderLightStar), std::pair(duel.grade, duel.stars));
        expectNoDuel();
    }
}

TEST_F(LadderTest, WhoIsAloneSoonMeetsTheComputerButReadsTheRulesFirst) {
    pvpWaitLayer::isAlone = true;
    search();
    tap("btn_SM");
    play(30);
    EXPECT_TRUE(game->isRealPvp) << "he still searches";
    tap("Button_FH");
    play(10);
    EXPECT_EQ(stage(), Stage::Battle);
}

// In a school or a hotel, for instance.
TEST_F(LadderTest, AComputerAlsoComesWhereNoDuelCanBeReached) {
    Settings::current().socketServer = "ws://127.0.0.1:1";  // nobody listens
    search();
    playOn(1);
    EXPECT_EQ(HelperPVP::getInstance()->m_socket->isOpen(), false);
    EXPECT_TRUE(isShown(textOf("key790"))) << "he searches";
    play(22);
    fightBot(true);
    EXPECT_EQ(std::pair(game->ladderGrade, game->ladderLightStar), std::pair(14, 2));
}

TEST_F(LadderTest, TheWaitCanBeLeftAtAnyTime) {
    struct Phase {
        const char* what;
        std::function<void()> come;
    };
    const Phase phases[] = {
        {"at once", [] {}},
        {"in the queue", [] { EXPECT_TRUE(until([] { return HelperPVP::getInstance()->m_state == 2; })); }},
        {"the computer is refused: he goes on searching",
         [this] {
             spoil("api/pvp/start_botladder", refusal);
             play(22);
             tap("OK");
             play(1);
             EXPECT_TRUE(until([] { return HelperPVP::getInstance()->m_state == 2; }));
             EXPECT_TRUE(game->isRealPvp && game->pvpWaiting);
         }},
    };
    for (const Phase& phase : phases) {
        SCOPED_TRACE(phase.what);
        search();
        phase.come();
        tap("bnt_FH");
        play(1.5f);
        EXPECT_EQ(stage(), Stage::TeamFormation);
        EXPECT_TRUE(isShown("btn_KSZD"));
        expectNoDuel();
    }
    // He may not fight: the server hangs up.
    search();
    change(R"({"stamina":0})");
    HelperPVP::getInstance()->connect();
    EXPECT_TRUE(until([] { return isShown(textOf("key828")); }));
    tap("OK");
    play(1.5f);
    EXPECT_EQ(stage(), Stage::TeamFormation);
    expectNoDuel();

    search();
    phases[1].come();
    SceneManager::getInctanse()->RunScece(Stage::Login);
    play(0.1f);
    EXPECT_FALSE(HelperPVP::getInstance()->m_socket) << "or somebody meets one who has gone";
    expectNoDuel();
}

// The computer comes at a random second, which can be the one in which the screen still leaves.
TEST_F(LadderTest, WhoGoesBackPaysForNoDuel) {
    logInAs({player});
    game->arenaSubMode = 0;
    for (int times = 0; times < 8; ++times) {
        game->pvpBotWaitSeconds = 1;
        requests->send_checkPvp();
        play(4);
        tap("btn_KSZD");
        play(0.5f);
        tap("btn_QD");
        play(0.4f);
        tap("bnt_FH");
        play(2);
        ASSERT_EQ(stage(), Stage::TeamFormation);
        expectNoDuel();
    }
    const std::string stored = control("player", R"({"uid":")" + game->myMaster->uid + R"("})");
    EXPECT_GE(JsonDocument("player", stored)["stamina"].number(), 90);
}

}  // namespace
