/*
 * Checks who wins when a battle ends and where the result is reported. The text and the path of
 * the latest request are read from `ParseData` and `NetworkManager`, and the tests play the server
 * by posting the notification for a reply or a refusal. `BoardEndTest` repeats three endings for a
 * table of battle kinds, and `expectResult` derives from the table entry which server is told and
 * when the result screen appears. Requests that stay unanswered have to be dropped with
 * `forgetRequests`, because the network manager outlives the battle.
 */
#include <gmock/gmock.h>

#include "BoardFixture.h"
#include "CoreFight/Novice.h"
#include "NetWork/HelperPVP.h"
#include "NetWork/NetworkManager.h"
#include "Parse/GameRecords.h"
#include "SceneManager.h"
#include "Tools/ParseData.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "engine/base/NotificationCenter.h"

using testing::HasSubstr;
using testing::Not;

namespace {

constexpr const char *victory = R"("win":true)", *defeat = R"("win":false)";

// Returns a reference so that tests can clear the text before an action. If it is still empty
// afterwards, the action has sent nothing.
std::string& sentRequest() {
    return ParseData::getInstance()->requestText;
}

TEST_F(BoardTest, IfTheLastCardsOfBothSidesDieThePlayerLoses) {
    for (const bool quits : {false, true}) {  // the player gives up while the deaths are shown
        begin();
        sentRequest().clear();
        // The enemies are killed first. A battle that was decided by the first death would
        // therefore count as a victory, and the test would fail.
        for (const Army* army : {battle->enemyMaster->army, battle->ownArmy}) {
            // Loops over a copy, so that changes to the army during `kill` cannot disturb the
            // loop.
            for (CardSprite* card : std::vector(army->cards)) kill(card);
        }
        // After 0.6 seconds the deaths are still being shown and the player can give up. After 5
        // seconds the battle has ended by itself. Both ways must report a defeat.
        playFor(quits ? 0.6 : 5);
        if (quits) battle->QuitGame(nullptr);
        EXPECT_THAT(sentRequest(), HasSubstr(defeat));
        NetworkManager::getInstance()->forgetRequests();
        // The old battle has to be gone before the next pass creates another one, or both would
        // react to the same notifications.
        battle->removeFromParent();
        playFor(0.1);
    }
}

TEST_F(BoardTest, QuittingAfterTheLastEnemyHasDiedIsStillAVictory) {
    begin();
    const auto enemies = battle->enemyMaster->army->cards;
    for (CardSprite* card : enemies) kill(card);
    // Guards the situation under test: all enemies are dead, but still in the army. With an empty
    // army, the victory would already be decided.
    ASSERT_FALSE(battle->enemyMaster->army->cards.empty()) << "The last strike is still being shown.";
    sentRequest().clear();
    battle->QuitGame(nullptr);
    // Giving up must not send a defeat here. Nothing is sent until the deaths have been shown, and
    // then it is the victory.
    EXPECT_EQ(sentRequest(), "");
    playFor(5);
    EXPECT_THAT(sentRequest(), HasSubstr(victory));
    NetworkManager::getInstance()->forgetRequests();
}

// A dialogue pauses the battle.
TEST_F(BoardTest, TheResultScreenWaitsForTheEndOfADialogue) {
    begin();
    battle->pause();
    // The message arrives while the battle is paused. It must be neither handled at once nor lost,
    // so the result appears once after `resume()`.
    NotificationCenter::getInstance()->postNotification("cmd_endfight");
    playFor(1);
    EXPECT_EQ(timesSent("lost"), 0);
    battle->resume();
    playFor(1);
    EXPECT_EQ(timesSent("lost"), 1);
}

TEST_F(BoardTest, PlayersCanSendARefusedResultAgain) {
    auto refuse = [] { NotificationCenter::getInstance()->postNotification("cmd_connecterrornotback"); };
    begin();
    battle->QuitGame(nullptr);
    refuse();
    playFor(1);
    EXPECT_TRUE(PlayLayer::m_isTouchEnable) << "After a refused surrender, the battle continues.";

    while (!battle->enemyMaster->army->cards.empty()) takeAway(enemy(0));
    // Refuses the report of the victory, which was sent when the last enemy left. Quitting now has
    // to repeat that report instead of sending a surrender.
    refuse();
    sentRequest().clear();
    battle->QuitGame(nullptr);
    EXPECT_THAT(sentRequest(), HasSubstr(victory));
    sentRequest().clear();
    battle->QuitGame(nullptr);
    EXPECT_EQ(sentRequest(), "") << "The first request has not been answered yet.";
    NetworkManager::getInstance()->forgetRequests();
}

// After a defeat, the tutorial comments on it and starts the last scripted battle again.
TEST_F(BoardTest, ADefeatInTheLastTutorialBattleIsNotReported) {
    constexpr int commentOnDefeat = Lesson::defeat;
    begin();
    // Set after `begin()`, so the battle itself starts like an ordinary one. The destructor of
    // `BoardTest` resets both values.
    SceneManager::getInctanse()->m_isNewBie = true;
    SceneManager::getInctanse()->m_newBieStep = GuiderId::FightEight;
    auto* guide = MaskLayer::getInstance();

    guide->guideStep = 0;
    sentRequest().clear();
    battle->reportResult(false);
    EXPECT_EQ(guide->guideStep, commentOnDefeat);
    EXPECT_EQ(sentRequest(), "");

    // Back to 0, so that a comment on the victory would be noticed.
    guide->guideStep = 0;
    battle->reportResult(true);
    EXPECT_EQ(guide->guideStep, 0);
    EXPECT_NE(sentRequest(), "");
    NetworkManager::getInstance()->forgetRequests();
}

// --- The end of each kind of battle

struct BattleKind {
    enum Opponent { Computer, Player, ComputerInsteadOfPlayer };  // the last one if no player was found

    const char* name;
    int fightType;
    bool& (*result)(CGameData*);  // the member that stores the result
    // The request that reports the result to the game server. Duels against players are reported to the duel
    // server instead.
    const char* request = "";
    Opponent opponent = Computer;
};

// GoogleTest finds this function by its name and shows the kind in messages about failures.
// Without it, the bytes of the struct would be printed.
void PrintTo(const BattleKind& kind, std::ostream* out) {
    *out << kind.name;
}

// `BoardTest` is already a GoogleTest fixture, so just the parameter interface is added.
// `testing::TestWithParam` would bring in a second `testing::Test` base.
class BoardEndTest : public BoardTest, public testing::WithParamInterface<BattleKind> {
protected:
    BoardEndTest() {
        data->fightType = kind.fightType;
        const bool isArenaDuel = kind.fightType == FightType::Arena && kind.opponent != BattleKind::Computer;
        // An arena duel counts as one against a player even if the computer has stepped in. That
        // case has `ArenaOpponent::Player` here, `isRealPvp` false and `isPvpAiFight` true.
        data->arenaSubMode = isArenaDuel ? ArenaOpponent::Player : ArenaOpponent::Computer;
        data->isRealPvp = kind.opponent == BattleKind::Player;
        data->isPvpAiFight = kind.opponent == BattleKind::ComputerInsteadOfPlayer;
        data->pvpMaxRound = 50;
        if (!data->cityWarInfo) data->cityWarInfo = std::make_unique<CityWarAttribute>();
        setFirstDuelBoard();
        // Kinds without a request expect an empty path, so a path from an earlier test must not
        // remain.
        NetworkManager::getInstance()->urlPath.clear();
        sentRequest().clear();
    }
    ~BoardEndTest() override { NetworkManager::getInstance()->forgetRequests(); }

    void start() {
        enter();
        playFor(1);
        // `expectResult` looks for exactly this number in the report of a ladder duel. It is set
        // once the battle is running, just like the reset of the end request, so starting the
        // battle cannot overwrite it.
        data->ladderCityJeton = 2;
        HelperPVP::getInstance()->m_isEndRequested = false;
    }
    void removeAll(const Army* army) {
        for (CardSprite* card : std::vector(army->cards)) takeAway(card);
        // No time passes between the last removal and this check: the fight must stop together
        // with the last card.
        EXPECT_FALSE(battle->isFightActive);
    }
    bool showsResult() {
        constexpr int resultScreenZ = 20000;
        return battle->getChildren().plain().back()->getLocalZOrder() == resultScreenZ;
    }

    // Three ways are possible. A report to the game server has to be sent at once, and the result
    // screen waits for the reply. A duel against a player asks the duel server to end it, about a
    // second later. An arena duel against the computer is reported nowhere, so its result screen
    // is there immediately.
    void expectResult(bool won) {
        const bool isLadder = data->fightType == FightType::Ladder;
        const bool isReportedToGameServer = *kind.request != '\0';
        const bool isReportedToDuelServer = kind.opponent == BattleKind::Player;
        const bool isReported = isReportedToGameServer || isReportedToDuelServer;

        EXPECT_EQ(NetworkManager::getInstance()->urlPath, kind.request);
        if (isReportedToGameServer) {
            EXPECT_THAT(sentRequest(), HasSubstr(won ? victory : defeat));
        } else {
            EXPECT_THAT(sentRequest(), Not(HasSubstr(won ? victory : defeat)));
        }
        const bool hasTokens = sentRequest().find(R"("get_city_jeton":2)") != std::string::npos;
        EXPECT_EQ(hasTokens, isReportedToGameServer && isLadder) << sentRequest();
        EXPECT_EQ(showsResult(), !isReported) << "The result screen waits for the reply.";

        EXPECT_FALSE(HelperPVP::getInstance()->m_isEndRequested);
        playFor(1.1);
        EXPECT_EQ(HelperPVP::getInstance()->m_isEndRequested, isReportedToDuelServer);
        if (isReportedToDuelServer) return;  // the duel server decides the result

        EXPECT_EQ(kind.result(data), won);
        // Battles without a report already show their result, so there is no reply to imitate.
        if (!isReported || isLadder) return;
        NotificationCenter::getInstance()->postNotification("cmd_endfight");  // the reply
        EXPECT_EQ(timesSent(won ? "won" : "lost"), 1);
        EXPECT_TRUE(showsResult());
    }

    // Initialised before the body of the constructor runs, which already reads it.
    const BattleKind& kind = GetParam();
};

TEST_P(BoardEndTest, LosingAllCardsLosesTheBattle) {
    start();
    // Starts with the opposite of the expected result, so the check passes only if the battle
    // really stores its own.
    kind.result(data) = true;
    removeAll(battle->ownArmy);
    expectResult(false);
}

TEST_P(BoardEndTest, RemovingAllEnemiesWinsTheBattle) {
    start();
    kind.result(data) = false;
    removeAll(battle->enemyMaster->army);
    expectResult(true);
}

TEST_P(BoardEndTest, QuittingLosesTheBattle) {
    start();
    battle->QuitGame(nullptr);
    expectResult(false);
}

// These functions return references because the tests both preset the result and read it.
// `warResult` relies on the constructor of `BoardEndTest`, which creates `cityWarInfo` if it is
// missing.
bool& battleResult(CGameData* game) {
    return game->isFightWin;
}
bool& warResult(CGameData* game) {
    return game->cityWarInfo->fightWon;
}
bool& arenaResult(CGameData* game) {
    return game->arenaFightWon;
}
bool& ladderResult(CGameData* game) {
    return game->ladderFightWon;
}

// Nine kinds and three tests make 27 runs. An empty request means that the game server is not
// told, and kinds without an opponent are fought against the computer.
INSTANTIATE_TEST_SUITE_P(
    Kinds, BoardEndTest,
    testing::Values(BattleKind{"city stage", FightType::Conquest, battleResult, "api/dungeon/end"},
                    BattleKind{"challenge room", FightType::ChallengeRoom, battleResult, "api/dungeon/end"},
                    BattleKind{"replay", FightType::Replay, battleResult, "api/dungeon/end"},
                    BattleKind{"city war", FightType::CityWar, warResult, "api/invade/end_invade"},
                    BattleKind{"arena", FightType::Arena, arenaResult, "api/arena/end_fight"},
                    BattleKind{"arena duel", FightType::Arena, arenaResult, "", BattleKind::Player},
                    BattleKind{"arena duel against the computer", FightType::Arena, arenaResult, "",
                               BattleKind::ComputerInsteadOfPlayer},
                    BattleKind{"ladder duel", FightType::Ladder, ladderResult, "", BattleKind::Player},
                    BattleKind{"ladder duel against the computer", FightType::Ladder, ladderResult,
                               "api/pvp/end_ladder", BattleKind::ComputerInsteadOfPlayer}));

}  // namespace
