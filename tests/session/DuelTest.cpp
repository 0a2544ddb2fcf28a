#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <functional>
#include <memory>
#include <thread>

#include "CoreFight/AI.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/PlayLayer.h"
#include "NetWork/HelperPVP.h"
#include "SceneManager.h"
#include "SessionTest.h"
#include "SocketClient.h"
#include "Tools/Settings.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "host/players/Fighter.h"

namespace {

constexpr const char* player = R"({"lv":20,"stamina":300,"cards":{"1_card":{"num":1},"2_card":{"num":1}},
    "teams":[{"cards":["1_card","2_card","",""],"flag":"0"}],"cur_team_index":0,"ladder":{"grade":14,"stars":2}})";

constexpr const char* drafted = R"({"counts":{"arenaRuns":1},
    "pvp":{"step":5,"picks":["1_card","2_card","3_card","6_card"],"order":["1_card","2_card","3_card","6_card"]}})";

// The other player of a duel: a line without a game behind it.
class Stranger {
public:
    Stranger(int port, const char* path, const std::string& uid) : socket(port, path) {
        send("req_pvp", R"({"uid":")" + uid + R"("})");
    }
    void send(const char* type, const std::string& data = "{}") {
        socket.send(format(R"({"msgtype":"%s","timestamp":1,"errorcode":0,"errormsg":"","data":%s})", type,
                           data.c_str()));
    }
    void command(const char* data) { send("req_fight_command", data); }
    // The next frame of this type; "" when the line ends before.
    std::string await(const std::string& type) {
        if (type == end && !result.empty()) return result;
        for (std::string text = socket.next(); !text.empty(); text = socket.next()) {
            const std::string read = JsonDocument("frame", text)["msgtype"].text();
            if (read == end) result = text;
            if (read == type) return text;
        }
        return "";
    }
    bool isTold() const { return !result.empty(); }

private:
    static constexpr const char* end = "inf_fight_result";

    SocketClient socket;
    std::string result;
};

// A player who meets another one on the ladder.
class DuelTest : public SessionTest {
protected:
    DuelTest() {
        // The server's time passes only where a test moves it on: nobody falls silent on a slow machine.
        control("clock", R"({"stop":true})");
        logInAs({player, drafted});
        strangerUid = game->myMaster->uid;
        logInAs({player, drafted});
        game->pvpBotWaitSeconds = 90;  // nobody steps in
    }

    static bool reaches(int state) {
        return until([state] { return HelperPVP::getInstance()->m_state == state; });
    }
    static bool playUntil(const std::function<bool()>& isDone) {
        for (int i = 0; i < 600 && !isDone(); ++i) play(0.1f);
        return isDone();
    }

    // --- The steps of a duel, each after the one before
    void askForOpponent() {
        game->arenaSubMode = isElite ? ArenaOpponent::Player : 0;
        isElite ? requests->send_checkArena("pvp") : requests->send_checkPvp();
        const char* start = isElite ? "btn_KSZD1" : "btn_KSZD";
        ASSERT_TRUE(playUntil([start] { return isShown(start); }));
        play(3.5f);  // a reminder of tasks lies over it
        if (isShown("OK")) tap("OK");
        tap(start);
        play(0.5f);
        if (isShown("btn_QD")) tap("btn_QD");
        play(0.5f);
    }
    void search() {
        ASSERT_NO_FATAL_FAILURE(askForOpponent());
        ASSERT_TRUE(reaches(2));
    }
    void meet() {
        search();
        stranger =
            std::make_unique<Stranger>(ownServer.socketPort(), isElite ? "/arena/" : "/ladder/", strangerUid);
        stranger->await("inf_readying_pvp");
        ASSERT_TRUE(reaches(3));
    }
    void agree() {
        meet();
        stranger->send("ans_readying_pvp");
        ASSERT_TRUE(reaches(4));
        stranger->send("ans_opponent_information", R"({"init_beads":[]})");
        ASSERT_TRUE(reaches(5));
        stranger->await("inf_start_fight");
    }
    void fight() {
        agree();
        ASSERT_TRUE(playUntil([] { return stage() == Stage::Battle; }));
        ASSERT_TRUE(playUntil([] { return battle()->gameStage == BattleStage::OwnAction || isHisTurn(); }));
        if (isHisTurn()) {
            for (const char* stage : {R"({"command":"CMD_ChangeStage","stage":6})",
                                      R"({"command":"CMD_ChangeStage","stage":7})"}) {
                stranger->command(stage);
            }
            ASSERT_TRUE(playOnLine([] { return battle()->gameStage == BattleStage::EnemyAction; }));
        }
    }
    void fightInTurn(bool own) {
        fight();
        if (isHisTurn() != own) return;
        own ? strangerMoves() : move();
    }
    // Time of the game, with some of the line: the server has answered whatever it was told.
    static bool playOnLine(const std::function<bool()>& isDone) {
        for (int i = 0; i < 600 && !isDone(); ++i) {
            tellServer("clock", "{}");
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            play(0.1f);
        }
        return isDone();
    }
    static const SelectWay* anyWay() {
        AI* ai = AI::getInstance();
        const auto isFound = [ai] {
            ai->createTwoConnectArray(battle()->sushiMatrix);
            return !ai->selectWays.empty();
        };
        return playOnLine(isFound) ? ai->selectWays.front() : nullptr;
    }
    static void swap() {
        const SelectWay* way = anyWay();
        ASSERT_TRUE(way);
        battle()->pickSushi = way->fromSushi;
        battle()->targetSushi = way->toSushi;
        battle()->swapSushi(false);
    }
    static void move() {
        ASSERT_NO_FATAL_FAILURE(swap());
        ASSERT_TRUE(playOnLine([] { return battle()->gameStage == BattleStage::EnemyStart; }));
    }
    void strangerMoves() {
        const SelectWay* way = anyWay();
        ASSERT_TRUE(way);
        for (int colour = 0; colour < 30; ++colour)
            stranger->command(R"({"command":"CMD_CreateRan","Num":0,"CMDCount":0})");
        stranger->command(format(R"({"command":"CMD_MoveCell","cell":%d,"tocell":%d})",
                                 way->fromSushi->getCellIndex(), way->toSushi->getCellIndex())
                              .c_str());
        ASSERT_TRUE(playOnLine([] { return battle()->gameStage == BattleStage::OwnAction; }));
    }
    static void cast() {
        CardSprite* card = battle()->ownArmy->cards.front();
        card->mp = card->f_maxmp;
        Fighter fighter;
        for (int i = 0; i < 10 && !PlayLayer::ISLockSkill; ++i) {
            if (const auto touch = fighter.next()) {
                ASSERT_NE(touch->deed, "swap") << "whoever can cast does so";
                drag(touch->from, touch->to);
            }
            play(0.3f);
        }
        ASSERT_TRUE(PlayLayer::ISLockSkill);
    }
    static void killAll(Army* army) {
        for (const auto& card : cardsOf(army)) {
            card->isLeave = true;
            post("cmd_fightremovedeadcard", card);
        }
        play(0.3f);
    }

    static PlayLayer* battle() {
        return dynamic_cast<PlayLayer*>(SceneManager::getInctanse()->m_curLayer.get());
    }
    static bool isHisTurn() { return !CGameData::getInstance()->isMyTurn; }

    // --- The ways out
    void giveUp() {
        tap("btn_SZ");
        play(0.5f);
        tap("btn_LBDH");
        play(0.5f);
    }
    void strangerLeaves() { stranger.reset(); }
    // Nothing is played meanwhile, and so nothing is said.
    // A word of his may still be on its way and counts from when it arrives: the other one beats until the
    // server, which looks a few times a second, has told him.
    void fallSilent() {
        while (!stranger->isTold()) {
            stranger->send("req_heart_beat");
            if (stranger->await("inf_heart_beat").empty()) break;
            control("clock", R"({"add":6})");
            std::this_thread::sleep_for(std::chrono::milliseconds(300));
        }
    }
    void returnToTeam() {
        ASSERT_TRUE(playOnLine([] {
            finger(TouchPhase::Began, {30, 30});  // through the result
            finger(TouchPhase::Ended, {30, 30});
            if (isShown("OK")) tap("OK");
            return stage() == Stage::TeamFormation;
        }));
        play(4);  // what he has done for his tasks is shown first
    }

    // A battle against the computer takes its turns by itself.
    void conquer() {
        chooseStage();
        startFight();
        EXPECT_TRUE(playUntil([this] {
            if (battle()->gameStage == BattleStage::OwnAction && battle()->maySwap()) swap();
            return game->roundCount == 3 || !battle()->isFightActive;
        }));
        SceneManager::getInctanse()->RunScece(Stage::Hub);
        play(1);
    }

    bool isElite = false;
    std::string strangerUid;
    std::unique_ptr<Stranger> stranger;
};

TEST_F(DuelTest, WhoeverSearchesCanReadTheRulesOfHisDuel) {
    for (const char* rules : {"Safe steps", "Even ground"}) {
        search();
        play(1);
        tap("btn_SM");
        play(0.5f);
        EXPECT_TRUE(isShown(rules));
        isElite = true;
    }
}

TEST_F(DuelTest, WhoeverIsAloneInTheEliteArenaIsTold) {
    isElite = true;
    search();
    play(62);
    EXPECT_TRUE(isShown("Nobody here yet. Come back later?"));
}

TEST_F(DuelTest, WhoeverCannotReachTheEliteArenaIsTold) {
    const int silent = socket(AF_INET, SOCK_STREAM, 0);  // it takes calls and says nothing
    sockaddr_in place{
        .sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
    socklen_t size = sizeof(place);
    ASSERT_EQ(bind(silent, reinterpret_cast<sockaddr*>(&place), size), 0);
    getsockname(silent, reinterpret_cast<sockaddr*>(&place), &size);
    listen(silent, 16);
    isElite = true;
    for (int port : {1, int{ntohs(place.sin_port)}}) {  // nobody listens at the first one
        Settings::current().socketServer = "ws://127.0.0.1:" + std::to_string(port);
        ASSERT_NO_FATAL_FAILURE(askForOpponent());
        EXPECT_TRUE(playOnLine([] { return isShown("The Elite Arena cannot be reached from here."); }))
            << port;
        tap("OK");
        EXPECT_TRUE(playOnLine([] { return isShown("btn_KSZD1"); }));
    }
    close(silent);
}

// Whoever leaves whenever: both are told one result, it counts once, and the next battle knows nothing of it.
TEST_F(DuelTest, CanBeLeftAtAnyTime) {
    enum Result { None, Won, Lost };
    struct Case {
        const char* what;
        std::function<void()> come, leave;
        Result result;
        const char* reason = nullptr;  // that he reads first
    };
    constexpr const char* hasLeft = "Your opponent has left the field. Victory is yours!";
    const auto back = [] { tap("bnt_FH"); };
    const auto quit = [this] { giveUp(); };
    const auto gone = [this] { strangerLeaves(); };
    const Case cases[] = {
        {"he searches, and goes back", [this] { search(); }, back, None},
        {"somebody is found, and he goes back", [this] { meet(); }, back, None},
        {"somebody is found, and leaves: the search goes on", [this] { meet(); },
         [this] {
             EXPECT_FALSE(isShown("btn_SM"));
             strangerLeaves();
             ASSERT_TRUE(reaches(2));
             EXPECT_TRUE(isShown("btn_SM")) << "the rules, as before";
             tap("bnt_FH");
         },
         None},
        {"the other leaves before the battle stands", [this] { agree(); }, gone, Won, hasLeft},
        {"he gives up in his own turn", [this] { fightInTurn(true); }, quit, Lost},
        {"the other leaves in his turn", [this] { fightInTurn(true); }, gone, Won, hasLeft},
        {"his line is silent", [this] { fightInTurn(true); }, [this] { fallSilent(); }, Lost,
         "Your line was silent for too long, and the duel was lost."},
        {"he gives up in the other's turn", [this] { fightInTurn(false); }, quit, Lost},
        {"the other leaves in the other's turn", [this] { fightInTurn(false); }, gone, Won, hasLeft},
        {"he gives up while his skill is shown",
         [this] {
             fightInTurn(true);
             cast();
         },
         quit, Lost},
        {"the other leaves while a skill is shown",
         [this] {
             fightInTurn(true);
             cast();
         },
         gone, Won, hasLeft},
        {"the other leaves after he has won",
         [this] {
             fightInTurn(true);
             killAll(game->enemyMaster->army);
         },
         gone, Won},
        {"the other leaves after he has lost",
         [this] {
             fightInTurn(true);
             killAll(battle()->ownArmy);
             play(2);
             stranger->await("inf_fight_result");
         },
         gone, Lost},
    };
    int duels = 0;
    for (const Case& one : cases) {
        SCOPED_TRACE(one.what);
        Ear won("cmd_fightWinLayer"), lost("cmd_fightLoseLayer");
        ASSERT_NO_FATAL_FAILURE(one.come());
        one.leave();
        if (one.result != None) {
            if (one.reason) {
                EXPECT_TRUE(playOnLine([&] { return isShown(one.reason); }));
                EXPECT_EQ(won.heard + lost.heard, 0);
            }
            ASSERT_TRUE(playOnLine([&] { return won.heard + lost.heard > 0; }));
            EXPECT_EQ(std::pair(won.heard, lost.heard),
                      one.result == Won ? std::pair(1, 0) : std::pair(0, 1));
            ++duels;
        }
        if (stranger && one.result != None) {
            const bool isStrangerTheWinner =
                stranger->await("inf_fight_result").find(strangerUid) != std::string::npos;
            EXPECT_EQ(isStrangerTheWinner, one.result == Lost);
        }
        stranger.reset();
        ASSERT_NO_FATAL_FAILURE(returnToTeam());
        EXPECT_FALSE(game->isRealPvp || game->isPvpAiFight || game->pvpWaiting || game->pvpEndReceived);
        const std::string stored = control("player", R"({"uid":")" + game->myMaster->uid + R"("})");
        EXPECT_EQ(JsonDocument("player", stored)["ladder"]["duels"].number(), duels);
        ASSERT_NO_FATAL_FAILURE(conquer());
    }
}

TEST_F(DuelTest, WhoseReportWasRefusedLeavesWithItSentAgain) {
    const struct {
        const char* what;
        std::function<void()> end;
        bool isWon;
    } cases[] = {
        {"the other has left", [this] { strangerLeaves(); }, true},
        {"he has given up", [this] { giveUp(); }, false},
        {"the last card has fallen",
         [this] {
             killAll(game->enemyMaster->army);
             play(1.5f);
             strangerLeaves();
         },
         true},
    };
    int duels = 0;
    for (const auto& one : cases) {
        SCOPED_TRACE(one.what);
        ASSERT_NO_FATAL_FAILURE(fightInTurn(true));
        spoil("api/pvp/end_ladder", refusal);
        one.end();
        ASSERT_TRUE(playOnLine([] { return isShown("Not now."); }));
        Ear won("cmd_fightWinLayer"), lost("cmd_fightLoseLayer");
        tap("OK");  // which is enough
        ASSERT_TRUE(playOnLine([&] { return won.heard + lost.heard > 0; }));
        EXPECT_EQ(won.heard, one.isWon ? 1 : 0);
        ASSERT_NO_FATAL_FAILURE(returnToTeam());
        EXPECT_EQ(stored()["ladder"]["duels"].number(), ++duels);
        stranger.reset();
    }
}

TEST_F(DuelTest, WhoseReportNeverCameReadsOfHisVictoryAfterTheNextLogin) {
    change(R"({"name":"Tansy"})");
    ASSERT_NO_FATAL_FAILURE(fightInTurn(true));
    spoil("api/pvp/end_ladder", R"({"do":"refuse"})");
    strangerLeaves();
    ASSERT_TRUE(playOnLine([] { return isShown("btn_QX"); }));
    tap("btn_QX");
    play(1);
    tap("btn_DL");
    play(3);
    EXPECT_TRUE(isShown("Your last victory counts!"));
    EXPECT_EQ(stored()["ladder"]["duels"].number(), 1);
}

TEST_F(DuelTest, AnEliteDuelShowsWhatItBringsBesides) {
    isElite = true;
    const int level = game->myMaster->lv;
    change(format(R"({"exp":%d,"dailyTasks":[{"task":7,"current":4}]})",  // fight five battles
                  game->getCurrentUserMaxExp(level) - 1));
    ASSERT_NO_FATAL_FAILURE(fight());
    strangerLeaves();
    EXPECT_TRUE(playOnLine([] { return isShown("Your opponent has left the field. Victory is yours!"); }));
    for (const char* words : {"A new level!", "Daily task complete!"}) {
        ASSERT_TRUE(playOnLine([words] { return isShown(words); })) << words;
        play(1.7f);
        tap("btn_ZF");
        play(0.5f);
    }
    EXPECT_EQ(game->myMaster->lv, level + 1);
    EXPECT_TRUE(game->loginAwards.empty());
}

TEST_F(DuelTest, AnEliteRunEndsWithItsLastWinOrItsLastDefeat) {
    isElite = true;
    const struct {
        const char* soFar;
        bool wins;
        int gold;
    } runs[] = {{R"({"pvp":{"win":9}})", true, 3000}, {R"({"pvp":{"win":2,"lose":1}})", false, 600}};
    for (const auto& run : runs) {
        SCOPED_TRACE(run.soFar);
        change(run.soFar);
        change(R"({"stamina":0,"next_recover_stamina_time":2147483647})");  // it costs none
        ASSERT_NO_FATAL_FAILURE(fight());
        run.wins ? strangerLeaves() : killAll(battle()->ownArmy);
        ASSERT_NO_FATAL_FAILURE(returnToTeam());
        const int gold = game->myMaster->coin;
        tap("btn_LQJL");
        play(2);
        EXPECT_EQ(game->myMaster->coin - gold, run.gold);
        tap("OK");
        play(1);
        change(drafted);
    }
}

}  // namespace
