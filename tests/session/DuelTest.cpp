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

// The other player of a duel: a connection to the server without a game behind it.
class Opponent {
public:
    Opponent(int port, const char* path, const std::string& uid) : socket(port, path) {
        send("req_pvp", R"({"uid":")" + uid + R"("})");
    }
    void send(const char* type, const std::string& data = "{}") {
        socket.send(format(R"({"msgtype":"%s","timestamp":1,"errorcode":0,"errormsg":"","data":%s})", type,
                           data.c_str()));
    }
    void command(const std::string& data) { send("req_fight_command", data); }
    // Returns the next frame of this type, or "" if the connection closes first.
    std::string await(const std::string& type) {
        if (type == resultType && !result.empty()) return result;
        for (std::string text = socket.next(); !text.empty(); text = socket.next()) {
            const std::string received = JsonDocument("frame", text)["msgtype"].text();
            if (received == resultType) result = text;
            if (received == type) return text;
        }
        return "";
    }
    bool hasResult() const { return !result.empty(); }

private:
    static constexpr const char* resultType = "inf_fight_result";

    SocketClient socket;
    std::string result;
};

using enum HelperPVP::DuelState;

enum class Side { Player, Opponent };

// Duels between the game and an opponent that the test controls: on the ladder, or in the Elite Arena if
// `isElite` is set. Each step of a duel begins with the step before it, and stops if that one fails.
class DuelTest : public SessionTest {
protected:
    DuelTest() {
        // The server's clock only moves when a test changes it, so no connection times out on a slow machine.
        control("clock", R"({"stop":true})");
        logInAs({player, drafted});  // each login creates a new player; the first one becomes the opponent
        opponentUid = game->myMaster->uid;
        logInAs({player, drafted});
        game->pvpBotWaitSeconds = 90;  // long enough that the computer does not replace the opponent
    }

    static bool reaches(HelperPVP::DuelState state) {
        return until([state] { return HelperPVP::getInstance()->m_state == state; });
    }
    static bool playUntil(const std::function<bool()>& isDone) {
        for (int i = 0; i < 600 && !isDone(); ++i) play(0.1f);
        return isDone();
    }

    // --- The steps of a duel
    void startSearch() {
        game->arenaSubMode = isElite ? ArenaOpponent::Player : 0;
        isElite ? requests->send_checkArena("pvp") : requests->send_checkPvp();
        const char* start = isElite ? freeStartButton : startButton;
        ASSERT_TRUE(playUntil([start] { return isShown(start); }));
        play(3.5f);  // until the reminder of tasks no longer covers the button
        if (isShown("OK")) tap("OK");
        tap(start);
        play(0.5f);
        if (isShown(okButton)) tap(okButton);
        play(0.5f);
    }
    void search() {
        ASSERT_NO_FATAL_FAILURE(startSearch());
        ASSERT_TRUE(reaches(Searching));
    }
    void findOpponent() {
        ASSERT_NO_FATAL_FAILURE(search());
        opponent =
            std::make_unique<Opponent>(ownServer.socketPort(), isElite ? "/arena/" : "/ladder/", opponentUid);
        opponent->await("inf_readying_pvp");
        ASSERT_TRUE(reaches(OpponentFound));
    }
    void acceptDuel() {
        ASSERT_NO_FATAL_FAILURE(findOpponent());
        opponent->send("ans_readying_pvp");
        ASSERT_TRUE(reaches(OpponentKnown));
        opponent->send("ans_opponent_information", R"({"init_beads":[]})");
        ASSERT_TRUE(reaches(Fighting));
        opponent->await("inf_start_fight");
    }
    // Until the player or the opponent can make the first move.
    void startDuel() {
        ASSERT_NO_FATAL_FAILURE(acceptDuel());
        ASSERT_TRUE(playUntil([] { return stage() == Stage::Battle; }));
        ASSERT_TRUE(playUntil(
            [] { return battle()->gameStage == BattleStage::OwnAction || turnOf() == Side::Opponent; }));
        if (turnOf() == Side::Player) return;
        for (int stage : {BattleStage::EnemyBegin, BattleStage::EnemyAction})
            opponent->command(format(R"({"command":"CMD_ChangeStage","stage":%d})", stage));
        ASSERT_TRUE(playWithServer([] { return battle()->gameStage == BattleStage::EnemyAction; }));
    }
    void fightUntilTurnOf(Side side) {
        ASSERT_NO_FATAL_FAILURE(startDuel());
        if (turnOf() == side) return;
        if (turnOf() == Side::Player) {
            move();
        } else {
            moveAsOpponent();
        }
    }
    // Plays on while the server keeps up: before each step it has handled all earlier requests.
    static bool playWithServer(const std::function<bool()>& isDone) {
        for (int i = 0; i < 600 && !isDone(); ++i) {
            tellServer("clock", "{}");
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            play(0.1f);
        }
        return isDone();
    }
    static const SelectWay* findMove() {
        AI* ai = AI::getInstance();
        const auto isFound = [ai] {
            ai->createTwoConnectArray(battle()->sushiMatrix);
            return !ai->selectWays.empty();
        };
        return playWithServer(isFound) ? ai->selectWays.front() : nullptr;
    }
    static void swap() {
        const SelectWay* found = findMove();
        ASSERT_TRUE(found);
        battle()->pickSushi = found->fromSushi;
        battle()->targetSushi = found->toSushi;
        battle()->swapSushi(false);
    }
    static void move() {
        ASSERT_NO_FATAL_FAILURE(swap());
        ASSERT_TRUE(playWithServer([] { return battle()->gameStage == BattleStage::EnemyStart; }));
    }
    void moveAsOpponent() {
        const SelectWay* found = findMove();
        ASSERT_TRUE(found);
        constexpr int enoughForAllNewGems = 30;
        for (int i = 0; i < enoughForAllNewGems; ++i)
            opponent->command(R"({"command":"CMD_CreateRan","Num":0,"CMDCount":0})");
        opponent->command(format(R"({"command":"CMD_MoveCell","cell":%d,"tocell":%d})",
                                 found->fromSushi->getCellIndex(), found->toSushi->getCellIndex()));
        ASSERT_TRUE(playWithServer([] { return battle()->gameStage == BattleStage::OwnAction; }));
    }
    static void startCasting() {
        CardSprite* card = battle()->ownArmy->cards.front();
        card->mp = card->f_maxmp;
        Fighter fighter;
        for (int i = 0; i < 10 && !PlayLayer::ISLockSkill; ++i) {
            if (const auto touch = fighter.next()) {
                ASSERT_NE(touch->event, "swap") << "a player who can cast does so first";
                drag(touch->from, touch->to);
            }
            play(0.3f);
        }
        ASSERT_TRUE(PlayLayer::ISLockSkill);
    }

    static Side turnOf() { return CGameData::getInstance()->isMyTurn ? Side::Player : Side::Opponent; }

    // --- The ways in which a duel ends
    void giveUp() {
        tap(settingsButton);
        play(0.5f);
        tap(leaveBattleButton);
        play(0.5f);
    }
    void disconnectOpponent() { opponent.reset(); }
    // Only the opponent sends heartbeats while the server's clock moves on. A frame of the player may still
    // be on its way and counts from its arrival, so this goes on until the server has announced the result.
    void timeOutPlayer() {
        while (!opponent->hasResult()) {
            opponent->send("req_heart_beat");
            if (opponent->await("inf_heart_beat").empty()) break;
            control("clock", R"({"add":6})");
            std::this_thread::sleep_for(std::chrono::milliseconds(300));
        }
    }

    // Like `Player::returnToTeam`, but also waits for the server of the duel.
    static void returnToTeam() {
        ASSERT_TRUE(playWithServer([] {
            finger(TouchPhase::Began, {30, 30});  // closes the result screen
            finger(TouchPhase::Ended, {30, 30});
            if (isShown("OK")) tap("OK");
            return stage() == Stage::TeamFormation;
        }));
        play(4);  // the progress of daily tasks is shown first
    }

    // Fights the computer, to show that a battle after the duel changes turns by itself.
    void fightComputer() {
        ASSERT_NO_FATAL_FAILURE(chooseStage());
        ASSERT_NO_FATAL_FAILURE(startFight());
        EXPECT_TRUE(playUntil([this] {
            if (battle()->gameStage == BattleStage::OwnAction && battle()->maySwap()) swap();
            return game->roundCount == 3 || !battle()->isFightActive;
        }));
        SceneManager::getInctanse()->RunScece(Stage::Hub);
        play(1);
    }

    bool isElite = false;
    std::string opponentUid;
    std::unique_ptr<Opponent> opponent;
};

TEST_F(DuelTest, TheRulesCanBeReadDuringTheSearch) {
    for (const char* rules : {"Safe steps", "Even ground"}) {  // of the ladder and of the Elite Arena
        ASSERT_NO_FATAL_FAILURE(search());
        play(1);
        tap(rulesButton);
        play(0.5f);
        EXPECT_TRUE(isShown(rules));
        isElite = true;
    }
}

TEST_F(DuelTest, AnEmptyEliteArenaIsReported) {
    isElite = true;
    ASSERT_NO_FATAL_FAILURE(search());
    play(62);
    EXPECT_TRUE(isShown("Nobody here yet. Come back later?"));
}

TEST_F(DuelTest, AnUnreachableEliteArenaIsReported) {
    const int silent = socket(AF_INET, SOCK_STREAM, 0);  // accepts connections and never answers
    sockaddr_in address{
        .sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
    socklen_t size = sizeof(address);
    ASSERT_EQ(bind(silent, reinterpret_cast<sockaddr*>(&address), size), 0);
    getsockname(silent, reinterpret_cast<sockaddr*>(&address), &size);
    listen(silent, 16);
    isElite = true;
    constexpr int closedPort = 1;
    for (int port : {closedPort, int{ntohs(address.sin_port)}}) {
        Settings::current().socketServer = "ws://127.0.0.1:" + std::to_string(port);
        ASSERT_NO_FATAL_FAILURE(startSearch());
        EXPECT_TRUE(playWithServer([] { return isShown("The Elite Arena cannot be reached from here."); }))
            << port;
        tap("OK");
        EXPECT_TRUE(playWithServer([] { return isShown(freeStartButton); }));
    }
    close(silent);
}

// Whenever a player leaves, both players get the same result, it counts once, and it does not affect the next
// battle.
TEST_F(DuelTest, CanBeLeftAtAnyTime) {
    enum Result { None, Won, Lost };
    struct Case {
        const char* what;
        std::function<void()> begin, leave;
        Result result;
        const char* message = nullptr;  // shown before the result
    };
    constexpr const char* hasLeft = "Your opponent has left the field. Victory is yours!";
    const auto goBack = [] { tap(barBackButton); };
    const auto surrender = [this] { giveUp(); };
    const auto opponentLeaves = [this] { disconnectOpponent(); };
    const auto inOwnTurn = [this] { fightUntilTurnOf(Side::Player); };
    const auto inOpponentsTurn = [this] { fightUntilTurnOf(Side::Opponent); };
    const auto whileCasting = [this] {
        ASSERT_NO_FATAL_FAILURE(fightUntilTurnOf(Side::Player));
        startCasting();
    };
    const Case cases[] = {
        {"the player stops the search", [this] { search(); }, goBack, None},
        {"the player leaves when an opponent is found", [this] { findOpponent(); }, goBack, None},
        {"the opponent leaves when found, and the search continues", [this] { findOpponent(); },
         [this] {
             EXPECT_FALSE(isShown(rulesButton));
             disconnectOpponent();
             ASSERT_TRUE(reaches(Searching));
             EXPECT_TRUE(isShown(rulesButton)) << "the rules can be read again";
             tap(barBackButton);
         },
         None},
        {"the opponent leaves before the battle is on screen", [this] { acceptDuel(); }, opponentLeaves, Won,
         hasLeft},
        {"the player gives up in their own turn", inOwnTurn, surrender, Lost},
        {"the opponent leaves in the player's turn", inOwnTurn, opponentLeaves, Won, hasLeft},
        {"the player's connection times out", inOwnTurn, [this] { timeOutPlayer(); }, Lost,
         "Your connection timed out. You lost the duel."},
        {"the player gives up in the opponent's turn", inOpponentsTurn, surrender, Lost},
        {"the opponent leaves in their own turn", inOpponentsTurn, opponentLeaves, Won, hasLeft},
        {"the player gives up while casting", whileCasting, surrender, Lost},
        {"the opponent leaves while the player is casting", whileCasting, opponentLeaves, Won, hasLeft},
        {"the opponent leaves after the player has won",
         [this] {
             ASSERT_NO_FATAL_FAILURE(fightUntilTurnOf(Side::Player));
             defeat(game->enemyMaster->army);
         },
         opponentLeaves, Won},
        {"the opponent leaves after the player has lost",
         [this] {
             ASSERT_NO_FATAL_FAILURE(fightUntilTurnOf(Side::Player));
             defeat(battle()->ownArmy);
             play(2);
             opponent->await("inf_fight_result");
         },
         opponentLeaves, Lost},
    };
    int duels = 0;
    for (const Case& one : cases) {
        SCOPED_TRACE(one.what);
        Ear won("cmd_fightWinLayer"), lost("cmd_fightLoseLayer");
        ASSERT_NO_FATAL_FAILURE(one.begin());
        ASSERT_NO_FATAL_FAILURE(one.leave());
        if (one.result != None) {
            if (one.message) {
                EXPECT_TRUE(playWithServer([&] { return isShown(one.message); }));
                EXPECT_EQ(won.heard + lost.heard, 0);
            }
            ASSERT_TRUE(playWithServer([&] { return won.heard + lost.heard > 0; }));
            EXPECT_EQ(std::pair(won.heard, lost.heard),
                      one.result == Won ? std::pair(1, 0) : std::pair(0, 1));
            ++duels;
        }
        if (opponent && one.result != None) {
            const bool hasOpponentWon =
                opponent->await("inf_fight_result").find(opponentUid) != std::string::npos;
            EXPECT_EQ(hasOpponentWon, one.result == Lost);
        }
        opponent.reset();
        ASSERT_NO_FATAL_FAILURE(returnToTeam());
        EXPECT_FALSE(game->isRealPvp || game->isPvpAiFight || game->pvpWaiting || game->pvpEndReceived);
        EXPECT_EQ(stored()["ladder"]["duels"].number(), duels);
        ASSERT_NO_FATAL_FAILURE(fightComputer());
    }
}

TEST_F(DuelTest, ARefusedReportIsSentAgain) {
    const struct {
        const char* what;
        std::function<void()> end;
        bool isWon;
    } cases[] = {
        {"the opponent has left", [this] { disconnectOpponent(); }, true},
        {"the player has given up", [this] { giveUp(); }, false},
        {"the last card has fallen",
         [this] {
             defeat(game->enemyMaster->army);
             play(1.5f);
             disconnectOpponent();
         },
         true},
    };
    int duels = 0;
    for (const auto& one : cases) {
        SCOPED_TRACE(one.what);
        ASSERT_NO_FATAL_FAILURE(fightUntilTurnOf(Side::Player));
        spoil("api/pvp/end_ladder", refusal);
        one.end();
        ASSERT_TRUE(playWithServer([] { return isShown("Not now."); }));
        Ear won("cmd_fightWinLayer"), lost("cmd_fightLoseLayer");
        tap("OK");  // sends the report again
        ASSERT_TRUE(playWithServer([&] { return won.heard + lost.heard > 0; }));
        EXPECT_EQ(won.heard, one.isWon ? 1 : 0);
        ASSERT_NO_FATAL_FAILURE(returnToTeam());
        EXPECT_EQ(stored()["ladder"]["duels"].number(), ++duels);
        opponent.reset();
    }
}

TEST_F(DuelTest, AVictoryWithoutAReportIsShownAfterTheNextLogin) {
    change(R"({"name":"Tansy"})");
    ASSERT_NO_FATAL_FAILURE(fightUntilTurnOf(Side::Player));
    spoil("api/pvp/end_ladder", R"({"do":"refuse"})");
    disconnectOpponent();
    ASSERT_TRUE(playWithServer([] { return isShown(cancelButton); }));
    tap(cancelButton);
    play(1);
    tap(loginButton);
    play(3);
    EXPECT_TRUE(isShown("Your last victory counts!"));
    EXPECT_EQ(stored()["ladder"]["duels"].number(), 1);
}

TEST_F(DuelTest, AnEliteDuelShowsANewLevelAndAFinishedTask) {
    isElite = true;
    const int level = game->myMaster->lv;
    change(format(R"({"exp":%d,"dailyTasks":[{"task":7,"current":4}]})",  // fight five battles
                  game->getCurrentUserMaxExp(level) - 1));
    ASSERT_NO_FATAL_FAILURE(startDuel());
    disconnectOpponent();
    EXPECT_TRUE(
        playWithServer([] { return isShown("Your opponent has left the field. Victory is yours!"); }));
    for (const char* words : {"A new level!", "Daily task complete!"}) {
        ASSERT_TRUE(playWithServer([words] { return isShown(words); })) << words;
        play(1.7f);
        tap(closeNoticeButton);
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
        change(R"({"stamina":0,"next_recover_stamina_time":2147483647})");  // elite duels cost none
        ASSERT_NO_FATAL_FAILURE(startDuel());
        run.wins ? disconnectOpponent() : defeat(battle()->ownArmy);
        ASSERT_NO_FATAL_FAILURE(returnToTeam());
        const int gold = game->myMaster->coin;
        tap(claimRunButton);
        play(2);
        EXPECT_EQ(game->myMaster->coin - gold, run.gold);
        tap("OK");
        play(1);
        change(drafted);
    }
}

}  // namespace
