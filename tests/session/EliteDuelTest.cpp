// Duels in the Elite Arena: the search, and the victories and defeats of a run.
#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include "DuelFixture.h"
#include "Tools/Settings.h"
#include "engine/base/Format.h"

namespace {

// Checks what surrounds a duel in the Elite Arena: the search, an unreachable server, the news
// afterwards, and the end of a run. Tests that need a certain situation store it with `change` and
// then play one duel, whose result crosses the limit. Most duels are decided quickly by
// disconnecting the opponent, which counts as a victory. The expected rewards amount to 300 gold
// per win.
class EliteDuelTest : public DuelFixture {
protected:
    EliteDuelTest() : DuelFixture(DuelPlace::EliteArena) {}

    static constexpr int goldForTwoWins = 600, goldForTenWins = 3000;
};

// Accepts connections and never answers.
class SilentServer {
public:
    SilentServer() {
        // Port 0 lets the system pick a free port, which `getsockname` then writes into `address`.
        sockaddr_in address{
            .sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
        socklen_t size = sizeof(address);
        EXPECT_EQ(bind(listener, reinterpret_cast<sockaddr*>(&address), size), 0);
        getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
        // The system completes connections for a listening socket even though `accept` is never
        // called, so a client gets through but hears nothing.
        listen(listener, 16);
        port = ntohs(address.sin_port);
    }
    ~SilentServer() { close(listener); }
    // A copy would close the same descriptor a second time.
    SilentServer(const SilentServer&) = delete;
    SilentServer& operator=(const SilentServer&) = delete;

    int port;

private:
    const int listener = socket(AF_INET, SOCK_STREAM, 0);
};

TEST_F(EliteDuelTest, TheRulesCanBeReadDuringTheSearch) {
    reachSearch();
    awaitShown(rulesButton);
    tapAndWait(rulesButton);
    EXPECT_TRUE(isShown("Even ground"));
}

TEST_F(EliteDuelTest, TheSearchEndsAfterAMinuteWithoutOpponents) {
    constexpr int searchSeconds = 60;
    reachSearch();
    // Seconds of game time. No `DuelOpponent` is created, so nobody can be found.
    play(searchSeconds);
    awaitShown("Nobody here yet. Come back later?");
}

TEST_F(EliteDuelTest, AnUnreachableServerIsReported) {
    constexpr int closedPort = 1;
    const SilentServer silent;
    // The first port refuses the connection at once; the second accepts it, so the game itself
    // must give up waiting. Each round has to end at the start button, where the next one begins.
    for (int port : {closedPort, silent.port}) {
        SCOPED_TRACE(port);
        Settings::current().socketServer = "ws://127.0.0.1:" + std::to_string(port);
        pressSearch();
        EXPECT_TRUE(awaitText("The Elite Arena cannot be reached from here."));
        tap("OK");
        EXPECT_TRUE(playWithServer([] { return isShown(freeStartButton); }));
    }
}

TEST_F(EliteDuelTest, ANewLevelAndAFinishedTaskAreShownAfterADuel) {
    constexpr const char* fourOfFiveBattlesFought = R"({"dailyTasks":[{"task":7,"current":4}]})";
    const int level = game->myMaster->lv;
    change(fourOfFiveBattlesFought);
    // One point short of the next level, so the experience from this duel is enough to reach it.
    change(format(R"({"exp":%d})", game->getCurrentUserMaxExp(level) - 1));
    reachFirstMove();
    disconnectOpponent();
    EXPECT_TRUE(awaitText(opponentHasLeft));
    for (const char* news : {"A new level!", "Daily task complete!"}) {
        ASSERT_TRUE(awaitText(news)) << news;
        ASSERT_TRUE(playUntil([news] {  // the first taps may come too early
            if (isShown(news)) tap(closeNoticeButton);
            return !isShown(news);
        }));
    }
    EXPECT_EQ(game->myMaster->lv, level + 1);
    EXPECT_TRUE(game->loginAwards.empty()) << "No award is left to be shown.";
}

TEST_F(EliteDuelTest, ARunEndsWithTheTenthWin) {
    // The forfeit adds the tenth win to these nine.
    change(R"({"pvp":{"win":9}})");
    reachFirstMove();
    disconnectOpponent();
    returnToTeam();
    EXPECT_EQ(claimRunReward(), goldForTenWins);
}

TEST_F(EliteDuelTest, ARunEndsWithTheSecondDefeat) {
    // One more defeat makes two and ends the run, while the two wins still set the reward.
    change(R"({"pvp":{"win":2,"lose":1}})");
    reachFirstMove();
    endBattle(Outcome::Defeat);
    returnToTeam();
    EXPECT_EQ(claimRunReward(), goldForTwoWins);
}

TEST_F(EliteDuelTest, ADuelCostsNoStamina) {
    // The recovery time is the largest signed 32-bit number, so no stamina comes back during the
    // test.
    constexpr const char* exhausted = R"({"stamina":0,"next_recover_stamina_time":2147483647})";
    change(exhausted);
    reachFirstMove();
}

}  // namespace
