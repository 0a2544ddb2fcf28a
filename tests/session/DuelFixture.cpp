// Plays duels up to the moment that a test needs. The player uses the real game; `DuelOpponent` is the other
// side.
#include "DuelFixture.h"

#include <chrono>
#include <thread>

#include "CoreFight/AI.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/PlayLayer.h"
#include "NetWork/HelperPVP.h"
#include "host/players/Fighter.h"

namespace {

// Drives a duel step by step over real connections, with the player's game on one side and a
// scripted opponent on the other. Each `reach` function first plays the one before it, so a test
// names only the moment it needs. Progress is read from the state in `HelperPVP`, from the
// battle's stage and from the frames that the opponent receives. The constructor must have logged
// in both players, because the opponent later connects with the uid stored there.
constexpr const char* duellist = R"({"lv":20,"stamina":300,"cards":{"1_card":{"num":1},"2_card":{"num":1}},
    "teams":[{"cards":["1_card","2_card","",""],"flag":"0"}],"cur_team_index":0,"ladder":{"grade":14,"stars":2}})";

void awaitState(HelperPVP::DuelState state) {
    ASSERT_TRUE(Player::playInRealTimeUntil([state] { return HelperPVP::getInstance()->m_state == state; }))
        << state;
}

int battleStage() {
    return Player::battle()->gameStage;
}

bool isCasting() {
    return PlayLayer::ISLockSkill;
}

}  // namespace

DuelFixture::DuelFixture(DuelPlace place) : place(place) {
    // The server's clock only moves when a test changes it, so no connection times out on a slow machine.
    control("clock", R"({"stop":true})");
    logInAs({duellist, drafted});  // creates the opponent
    // Must be read before the second login, which puts the test's own player into `myMaster`.
    opponentUid = game->myMaster->uid;
    logInAs({duellist, drafted});
    game->pvpBotWaitSeconds = 90;  // long enough that the computer never replaces the opponent
}

// --- The steps of a duel

void DuelFixture::pressSearch() {
    constexpr int noArena = 0;
    // Both branches set the sub mode, so a value left by an earlier search cannot decide the kind
    // of duel.
    if (isElite()) {
        game->arenaSubMode = ArenaOpponent::Player;
        requests->send_checkArena("pvp");
    } else {
        game->arenaSubMode = noArena;
        requests->send_checkPvp();
    }
    const char* button = isElite() ? freeStartButton : startButton;
    awaitShown(button);
    pressStart(button);
}

void DuelFixture::reachSearch() {
    pressSearch();
    awaitState(HelperPVP::Searching);
}

void DuelFixture::reachOpponentFound() {
    reachSearch();
    const char* path = isElite() ? "/arena/" : "/ladder/";
    // The constructor sends `req_pvp` at once, so the player must already be searching. The path
    // follows the same choice as `pressSearch`, so that both sides look for the same kind of duel.
    opponent = std::make_unique<DuelOpponent>(server.socketPort(), path, opponentUid);
    opponent->awaitOffer();
    awaitState(HelperPVP::OpponentFound);
}

void DuelFixture::reachDuelAccepted() {
    reachOpponentFound();
    opponent->acceptOffer();
    // The two sides take turns here: the team is sent only after the player's game has taken in
    // the acceptance.
    awaitState(HelperPVP::OpponentKnown);
    opponent->sendTeam();
    awaitState(HelperPVP::Fighting);
    opponent->awaitBattle();
}

void DuelFixture::reachFirstMove() {
    reachDuelAccepted();
    awaitStage(Stage::Battle);
    // Either side may get the first move, so the wait ends in both cases. The opponent has no game
    // that would advance its turn, so `beginTurn` must announce the stages.
    ASSERT_TRUE(
        playUntil([] { return battleStage() == BattleStage::OwnAction || whoseTurn() == Side::Opponent; }));
    if (whoseTurn() == Side::Player) return;
    opponent->beginTurn();
    ASSERT_TRUE(playWithServer([] { return battleStage() == BattleStage::EnemyAction; }));
}

void DuelFixture::reachTurnOf(Side side) {
    reachFirstMove();
    if (whoseTurn() == side) return;
    if (side == Side::Player) return moveAsOpponent();
    // The player gives the first move away. This path stops at `EnemyStart`, while a duel that the
    // opponent opens is already at `EnemyAction`.
    swapGems();
    ASSERT_TRUE(playWithServer([] { return battleStage() == BattleStage::EnemyStart; }));
}

// --- Moves

Side DuelFixture::whoseTurn() {
    return game->isMyTurn ? Side::Player : Side::Opponent;
}

const SelectWay* DuelFixture::findMove() {
    AI* ai = AI::getInstance();
    const auto isFound = [ai] {
        // Searched anew at each poll, because the board may still be changing. The final poll
        // supplies the move that is returned.
        ai->createTwoConnectArray(battle()->sushiMatrix);
        return !ai->selectWays.empty();
    };
    require(playWithServer(isFound), "No swap of gems is possible.");
    return ai->selectWays.front();
}

void DuelFixture::swapGems() {
    const SelectWay* move = findMove();
    // `swapSushi` takes no arguments, so both gems must be set before the call.
    battle()->pickSushi = move->fromSushi;
    battle()->targetSushi = move->toSushi;
    battle()->swapSushi();
}

void DuelFixture::moveAsOpponent() {
    // The opponent has no board of its own, so its move is chosen on the player's board and sent
    // as two cell indices.
    const SelectWay* move = findMove();
    opponent->swapGems(move->fromSushi->getCellIndex(), move->toSushi->getCellIndex());
    ASSERT_TRUE(playWithServer([] { return battleStage() == BattleStage::OwnAction; }));
}

void DuelFixture::startCasting() {
    CardSprite* card = battle()->ownArmy->cards.front();
    card->mp = card->f_maxmp;
    ASSERT_TRUE(playUntil([&] {
        // Checked before the next touch too, so that no further drag disturbs a cast that has
        // begun.
        if (isCasting()) return true;
        if (const auto touch = Fighter::next()) {
            EXPECT_NE(touch->event, "swap") << "A player who can cast must do so first.";
            drag(touch->from, touch->to);
        }
        return isCasting();
    }));
}

void DuelFixture::surrender() {
    tapAndWait(settingsButton);
    tapAndWait(leaveBattleButton);
}

// --- The end of a duel

void DuelFixture::awaitReport() {
    ASSERT_TRUE(playWithServer([] { return HelperPVP::getInstance()->m_isEndRequested; }));
}

void DuelFixture::expectResult(Outcome outcome, const char* message) {
    if (message) {
        EXPECT_TRUE(awaitText(message)) << message;
        EXPECT_EQ(shownResults(), 0);
    }
    ASSERT_TRUE(playWithServer([this] { return shownResults() > 0; }));
    const bool isWon = outcome == Outcome::Victory;
    // Exact counts, so a second result screen fails the test as well.
    EXPECT_EQ(victories.heard, isWon ? 1 : 0);
    EXPECT_EQ(defeats.heard, isWon ? 0 : 1);
    // Null after `disconnectOpponent`; then only the player's side can be checked.
    if (opponent) {
        EXPECT_EQ(opponent->hasWon(), !isWon);
    }
}

void DuelFixture::returnToTeam() {
    ASSERT_TRUE(playWithServer([] {
        tapWithoutWaiting(besideButtons);  // closes the result screen
        if (isShown("OK")) tap("OK");      // a finished task
        return stage() == Stage::TeamFormation;
    }));
    awaitEndOfTaskReminder();
}

void DuelFixture::expectNormalBattle() {
    constexpr int enoughRounds = 3;
    openTeamForStage();
    startFight();
    EXPECT_TRUE(playUntil([this] {
        // If the duel still influenced the turns, the battle would not get to round three and the
        // wait would fail.
        if (battleStage() == BattleStage::OwnAction && battle()->maySwap()) swapGems();
        return game->roundCount == enoughRounds || !battle()->isFightActive;
    }));
    open(Stage::Hub);
}

// --- Waiting

bool DuelFixture::playWithServer(const std::function<bool()>& isDone) {
    // At most 600 rounds of 5 ms and 0.1 s: at least 3 s of real time for the server, but 60 s in
    // the game. `isDone` runs once more after the loop, so it must tolerate a call after it has
    // returned true.
    constexpr int attempts = 600;
    constexpr std::chrono::milliseconds untilMessagesArrive(5);
    for (int i = 0; i < attempts && !isDone(); ++i) {
        tellServer("clock", "{}");  // The reply shows that the server has handled all earlier messages.
        std::this_thread::sleep_for(untilMessagesArrive);
        play(0.1f);
    }
    return isDone();
}

bool DuelFixture::awaitText(const char* text) {
    return playWithServer([text] { return isShown(text); });
}
