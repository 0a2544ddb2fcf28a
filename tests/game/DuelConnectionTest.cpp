#include <gmock/gmock.h>

#include <functional>

#include "BoardFixture.h"
#include "CoreFight/CommandData.h"
#include "CoreFight/Effects/SkillEffectManager.h"
#include "CoreFight/Skills/SkillData.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Ear.h"
#include "NetWork/HelperPVP.h"
#include "NetWork/NetworkManager.h"
#include "Parse/Json.h"
#include "Tools/ParseData.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"

using testing::HasSubstr;

namespace {

// A duel against another player, without a server: the tests read the sent messages from the log, and pass
// received messages to the connection themselves.
//
// Commands name cards by their slot. 10 is added for the cards of the receiving player.
class DuelConnectionTest : public BoardTest {
protected:
    DuelConnectionTest() {
        ParseData::getInstance()->requestText.clear();
        data->isRealPvp = true;
        data->fightType = FightType::Ladder;
        data->pvpMaxRound = 50;
        data->myMaster->uid = "me";
        data->isMyTurn = true;
        setFirstDuelBoard();
        connection->connect();
        setLogSink([this](const std::string& text) {
            constexpr std::string_view prefix = "sendData________________";
            if (text.starts_with(prefix)) sent.push_back(text.substr(prefix.size()));
        });
    }
    ~DuelConnectionTest() override {
        setLogSink(nullptr);
        data->pvpWaiting = false;
        data->pvpEndReceived = false;
        connection->close(true);
        NetworkManager::getInstance()->forgetRequests();
    }

    void receive(const std::string& type, const std::string& content) {
        const std::string text = R"({"msgtype":")" + type + R"(","errorcode":0,"data":)" + content + "}";
        connection->onMessage(connection->m_socket.get(), text.data(), text.size(), true);
    }
    void receiveCommand(const std::string& command) { receive("inf_fight_command", command); }

    // Commands wait in a queue. This runs the next one if the game is ready for it.
    void runNextCommand() { connection->delayLogic(1); }

    // The opponent's device has started its turn, and the opponent can swap gems or cast.
    void beginOpponentsAction() {
        setBoardWithMove();
        battle->rechangeRight();
        battle->gameStage = BattleStage::EnemyAction;
        data->isMyTurn = false;
        connection->m_isFirstAction = false;
        connection->isTurnOurs = false;
        PlayLayer::m_isTouchEnable = true;
        enemy(0)->isLive = true;
        enemy(0)->isCanSkill = true;
        enemy(0)->mp = energyCost;
    }
    // Only a cast posts this message. A swap ends the turn without it.
    int countCasts() { return timesSent("turn over"); }

    long countSent(const std::string& text) {
        return std::ranges::count_if(
            sent, [&](const std::string& message) { return message.find(text) != std::string::npos; });
    }
    static const std::string& requestToGameServer() { return ParseData::getInstance()->requestText; }

    HelperPVP* connection = HelperPVP::getInstance();
    std::vector<std::string> sent;
};

// The stages in these commands are values of `BattleStage`, as the receiving device sees them.
constexpr const char *enemyActs = R"({"command":"CMD_ChangeStage","stage":7})",
                     *enemyStarts = R"({"command":"CMD_ChangeStage","stage":6})",
                     *ownTurnEnds = R"({"command":"CMD_ChangeStage","stage":4})",
                     *surge = R"({"command":"CMD_CreateRan","Num":1,"CMDCount":0})",
                     *noSurge = R"({"command":"CMD_CreateRan","Num":0,"CMDCount":0})",
                     *enemyStartsTurn = R"({"command":"CMD_SetTurnStage","stage":false})",
                     *firstCardCasts =
                         R"({"command":"CMD_FightSkill","csIndex":0,"tcsIndex":-1,"tsushIndex":-1})";

// --- Received commands

TEST_F(DuelConnectionTest, RandomNumbersArriveWhileGemsFall) {
    begin();
    tickByHand();
    Ear stage("cmd_changegamestage");
    auto& randomNumbers = CommandData::getInstance()->percentRanQueue;
    randomNumbers = {};
    PlayLayer::m_isTouchEnable = false;  // gems are falling
    receiveCommand(surge);
    receiveCommand(enemyActs);
    receiveCommand(noSurge);  // must not overtake the command that waits
    runNextCommand();
    EXPECT_EQ(randomNumbers.size(), 1u);
    EXPECT_EQ(stage.heard, 0);

    PlayLayer::m_isTouchEnable = true;
    for (int command = 0; command < 2; ++command) connection->delayLogic(0.01f);  // in their order
    EXPECT_EQ(stage.heard, 1);
    EXPECT_EQ(randomNumbers.size(), 2u);
}

TEST_F(DuelConnectionTest, InvalidCommandsAreIgnored) {
    begin();
    tickByHand();
    Ear stage("cmd_changegamestage"), cast("cmd_enemyfightskill");
    const std::pair<const char*, const char*> invalid[] = {
        {"a stage of the player's own turn", ownTurnEnds},
        {"no stage", R"({"command":"CMD_ChangeStage"})"},
        {"a missing card", R"({"command":"CMD_FightSkill","csIndex":7,"tcsIndex":-1,"tsushIndex":-1})"},
        {"a gem outside the board",
         R"({"command":"CMD_FightSkill","csIndex":0,"tcsIndex":-1,"tsushIndex":64})"},
        {"a list", "[]"}};
    for (const auto& [what, command] : invalid) {
        SCOPED_TRACE(what);
        receiveCommand(command);
        runNextCommand();
        EXPECT_EQ(stage.heard + cast.heard, 0);
    }
}

TEST_F(DuelConnectionTest, AReceivedCastContainsItsCardsAndRandomNumbers) {
    begin();
    tickByHand();
    connection->m_delayCount = 0;  // another command has just run
    Ear cast("cmd_enemyfightskill");
    data->isMyTurn = false;
    enemy(2)->mp = energyCost;
    receiveCommand(
        R"({"command":"CMD_FightSkill","csIndex":2,"tcsIndex":11,"tsushIndex":-1,"ranNUM":[5,6]})");
    connection->delayLogic(0.4f);
    EXPECT_EQ(cast.heard, 0) << "There is half a second between two commands.";
    connection->delayLogic(0.2f);
    EXPECT_EQ(cast.heard, 1);
    EXPECT_EQ(SkillManage::getInstance()->haveCardSprite.get(), enemy(2));
    EXPECT_EQ(SkillManage::getInstance()->twoclickCardSprite.get(), own(1));
    EXPECT_EQ(CommandData::getInstance()->skillRanQueue.size(), 2u);
}

// A modified game can send anything. The battle checks every action of the opponent.
TEST_F(DuelConnectionTest, TheOpponentCanOnlyDoWhatTheRulesAllow) {
    constexpr const char *swap = R"({"command":"CMD_MoveCell","cell":10,"tocell":2})",
                         *swapOfInvalidCells = R"({"command":"CMD_MoveCell","cell":-1,"tocell":2})",
                         *cast = firstCardCasts,
                         *castByMyCard =
                             R"({"command":"CMD_FightSkill","csIndex":10,"tcsIndex":-1,"tsushIndex":-1})",
                         *castByNoCard = R"({"command":"CMD_FightSkill","csIndex":7})",
                         *castAtInvalidTarget =
                             R"({"command":"CMD_FightSkill","csIndex":0,"tcsIndex":11,"tsushIndex":-1})";
    // An invalid action in the opponent's turn uses up that turn. Otherwise, the opponent could delay the
    // duel.
    enum Outcome { Runs, Ignored, UsesUpTurn };
    struct Case {
        const char* what;
        const char* command;
        Outcome outcome;
        std::function<void()> prepare = [] {};
    };
    enum Next { TurnEnds, ExtraTurn };
    const auto pretendOpponentHasActed = [this](Next next) {
        battle->isActionOver = true;
        battle->isTurnPass = next == TurnEnds;
    };
    const Case cases[] = {
        {"a swap", swap, Runs},
        {"a swap in my turn", swap, Ignored, [this] { data->isMyTurn = true; }},
        {"a second swap after reporting the stage again", swap, UsesUpTurn,
         [&] {
             pretendOpponentHasActed(TurnEnds);
             battle->gameStage = BattleStage::EnemyBegin;
         }},
        {"a second swap in an extra turn", swap, Runs, [&] { pretendOpponentHasActed(ExtraTurn); }},
        {"a second swap after the first move of the duel, which gives no extra turn", swap, Ignored,
         [&] {
             pretendOpponentHasActed(ExtraTurn);
             connection->m_isFirstAction = true;
         }},
        {"a swap before starting the turn", swap, Ignored, [this] { connection->isTurnOurs = true; }},
        {"a swap after the end of the turn", swap, Ignored,
         [this] { battle->gameStage = BattleStage::EnemyEnd; }},
        {"a swap before reporting the action stage", swap, Runs,
         [this] { battle->gameStage = BattleStage::EnemyStart; }},
        {"a swap of invalid cells", swapOfInvalidCells, UsesUpTurn},
        {"a cast", cast, Runs},
        {"a cast in my turn", cast, Ignored, [this] { data->isMyTurn = true; }},
        {"a cast after a swap", cast, UsesUpTurn, [&] { pretendOpponentHasActed(TurnEnds); }},
        {"a cast by a dead card", cast, UsesUpTurn, [this] { enemy(0)->isLive = false; }},
        {"a cast by a frozen card", cast, UsesUpTurn, [this] { enemy(0)->isCanSkill = false; }},
        {"a cast by one of my cards", castByMyCard, UsesUpTurn},
        {"a cast at a target that the skill does not allow", castAtInvalidTarget, UsesUpTurn},
        {"a cast without a card", castByNoCard, UsesUpTurn},
    };
    begin();
    tickByHand();
    own(0)->mp = energyCost;
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        beginOpponentsAction();
        c.prepare();
        const int stage = battle->gameStage, castsBefore = countCasts();

        receiveCommand(c.command);
        runNextCommand();

        const bool hasSwapped = row(0)[2] == '1', hasCast = countCasts() > castsBefore;
        EXPECT_EQ(hasSwapped || hasCast, c.outcome == Runs);
        if (c.outcome == Ignored) {
            EXPECT_EQ(battle->gameStage, stage);
        } else {
            EXPECT_EQ(battle->gameStage, BattleStage::EnemyAction);
            EXPECT_TRUE(battle->isActionOver);
            EXPECT_TRUE(battle->isTurnPass);
        }
        playFor(1);
    }
}

// A report of a surge can arrive after the cast that uses its energy. So the opponent's casts may lack some
// energy, but only 10 points in the whole duel.
TEST_F(DuelConnectionTest, TheOpponentMayCastWithSlightlyTooLittleEnergy) {
    begin();
    tickByHand();
    for (const auto& [missingEnergy, isAllowed] : {std::pair{6, true}, {5, false}, {4, true}}) {
        SCOPED_TRACE(missingEnergy);
        beginOpponentsAction();
        enemy(0)->mp = energyCost - missingEnergy;
        const int castsBefore = countCasts();
        receiveCommand(firstCardCasts);
        runNextCommand();
        EXPECT_EQ(countCasts() > castsBefore, isAllowed);
        playFor(1);
    }
}

TEST_F(DuelConnectionTest, OnlyValidShufflesAreApplied) {
    begin();
    tickByHand();
    // Receives a shuffle that swaps these pairs of cells. True if it has changed the board.
    const auto isApplied = [this](std::initializer_list<std::pair<int, int>> swappedCells) {
        std::array<int, board::cells> sources{};
        for (size_t cell = 0; cell < sources.size(); ++cell) sources[cell] = static_cast<int>(cell);
        for (auto [a, b] : swappedCells) {
            std::swap(sources[static_cast<size_t>(a)], sources[static_cast<size_t>(b)]);
        }
        std::string shuffle;
        for (size_t cell = 0; cell < sources.size(); ++cell) {
            shuffle += format(R"(%s"%d":%d)", cell > 0 ? "," : "", cell, sources[cell]);
        }
        PlayLayer::m_isTouchEnable = true;
        const std::string before = row(0);
        receiveCommand(R"({"command":"CMD_MoveActionOver","IsFreshTable":true,"FreshTableAction":{)" +
                       shuffle + "}}");
        runNextCommand();
        return row(0) != before;
    };
    setBoard({});
    EXPECT_FALSE(isApplied({{0, 1}})) << "The board has a move, so it needs no shuffle.";
    setBoard({".....5..", "......3.", "", "", "", "", "", ""});  // without the usual move
    EXPECT_FALSE(isApplied({{1, 7}, {2, 12}})) << "The new board contains a match.";
    EXPECT_TRUE(isApplied({{0, 1}}));
}

// --- Both devices play the same battle

// A coin toss decides who starts. Its animation takes equally long on both devices, and no card acts before.
TEST_F(DuelConnectionTest, TheFirstTurnStartsAfterTheCoinToss) {
    auto framesUntilTheFirstTurn = [this](bool isFirst) {
        data->isRealPvp = true;
        data->isMyTurn = isFirst;
        enter();
        receiveCommand(enemyStarts);  // the other device was faster
        int frames = 0;
        for (; !PlayLayer::m_isTouchEnable && frames < 600; ++frames) {
            EXPECT_LE(battle->gameStage, BattleStage::EnemyStart);
            playFor(1.0 / 60);
        }
        EXPECT_FALSE(battle->coinToss);
        EXPECT_EQ(battle->pvpClock, 30);
        connection->m_commandList = {};
        battle->removeFromParent();
        return frames;
    };
    const int frames = framesUntilTheFirstTurn(true);
    EXPECT_GT(frames, 4 * 60);
    EXPECT_EQ(framesUntilTheFirstTurn(false), frames);
}

// Gems are not cleared during a strike. A command that arrives in the meantime already assumes that they are.
TEST_F(DuelConnectionTest, CommandsWaitIfAStrikeDelaysTheClearingOfGems) {
    begin();
    tickByHand();
    Ear stage("cmd_changegamestage");
    bool& isStrikeOver = SkillEffectManager::getInstance()->isMoveOver;
    isStrikeOver = false;
    setBoard({"111"});
    tick();
    receiveCommand(enemyActs);
    runNextCommand();
    EXPECT_EQ(stage.heard, 0);

    isStrikeOver = true;
    tick();
    runNextCommand();
    EXPECT_EQ(stage.heard, 0) << "The match is being cleared now.";
    playFor(2);
    for (int i = 0; i < 4; ++i) {
        tick();
        playFor(1);
    }
    runNextCommand();
    EXPECT_EQ(stage.heard, 1);
}

// The opponent's device decides whether a match surges, which doubles its energy, and then sends the
// decision.
class DuelSurgeTest : public DuelConnectionTest {
protected:
    void enterInEnemysTurn() {
        data->isMyTurn = false;
        enter();
        constexpr double secondsOfCoinToss = 6;
        playFor(secondsOfCoinToss);
        tickByHand();
    }
};

TEST_F(DuelSurgeTest, ClearingARowWaitsForTheOpponentsSurgeDecision) {
    constexpr int twoSeconds = 10, eightSeconds = 41;  // in ticks
    const struct {
        const char* what;
        int ticks;
        const char* command;
        int energy;
    } cases[] = {
        {"the match surges", twoSeconds, surge, 6},
        {"the match does not surge", twoSeconds, noSurge, 3},
        {"the next command arrives instead", twoSeconds, enemyActs, 3},
        {"no command arrives", eightSeconds, nullptr, 3},
    };
    enterInEnemysTurn();
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        setBoard({"111....."});
        enemy(1)->mp = 0;
        for (int i = 1; i < c.ticks; ++i) tick();
        EXPECT_EQ(enemy(1)->mp, 0);
        EXPECT_FALSE(PlayLayer::m_isTouchEnable) << "The opponent's next command must wait, too.";
        if (c.command) receiveCommand(c.command);
        tick();
        EXPECT_EQ(enemy(1)->mp, c.energy);
        connection->m_commandList = {};
        playFor(1);
        tick();
        playFor(1);
    }
}

TEST_F(DuelSurgeTest, GemsClearedByASkillWaitForTheDecisionToo) {
    enterInEnemysTurn();
    setBoard({});
    enemy(1)->mp = 0;
    for (SushiSprite* red : {gem(0, 1), gem(1, 5), gem(2, 2)}) red->setIsNeedRemove(true);
    SkillManage::getInstance()->isSkillEnd = true;
    battle->refreshUIAndRemove(nullptr);
    constexpr int reducesArmour = 57;  // another skill, which the first one has triggered
    data->skillConfig = table("skill_config.json");
    SkillManage::getInstance()->useEventSkill(own(1), reducesArmour);
    tick();
    EXPECT_EQ(enemy(1)->mp, 0);
    receiveCommand(enemyStartsTurn);  // this turn has already started here, so the decision must be read, too
    receiveCommand(surge);
    tick();
    EXPECT_TRUE(battle->colourSurgeFired[GemColour::Red]) << "Triggers for a red surge run on both devices.";
    EXPECT_EQ(enemy(1)->mp, 3) << "Surges do not double the energy from gems that a skill has cleared.";
}

// The first move of a duel gives no extra turn. If one device reset the list of surges, triggers for the
// first surge of a turn would run again on that device only.
TEST_F(DuelSurgeTest, TheFirstMoveKeepsItsSurgesOnBothDevices) {
    begin();
    tickByHand();
    for (int stage : {BattleStage::OwnAction, BattleStage::EnemyAction}) {
        SCOPED_TRACE(stage);
        battle->gameStage = stage;
        data->isMyTurn = stage == BattleStage::OwnAction;
        connection->m_isFirstAction = true;
        battle->isActionOver = true;
        battle->isTurnPass = false;
        battle->colourSurgeFired[GemColour::Purple] = true;
        tick();
        EXPECT_EQ(battle->gameStage, stage + 1);
        EXPECT_TRUE(battle->colourSurgeFired[GemColour::Purple]);
    }
}

// Only the two devices know about extra turns. If the opponent starts a turn while the player still has one,
// this device claims the victory, and the server decides. In the first rounds, the server would believe the
// player who continues to act, so there are no claims then.
TEST_F(DuelConnectionTest, ThePlayerClaimsVictoryIfTheOpponentSkipsAnExtraTurn) {
    const struct {
        const char* what;
        int round;
        bool hasActed, isTurnOver, claimsVictory;
    } cases[] = {{"the player has acted", 6, true, true, false},
                 {"the player has earned an extra turn", 6, true, false, true},
                 {"the player has not acted yet", 6, false, false, true},
                 {"in the first rounds", 5, false, false, false}};
    begin();
    tickByHand();
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        sent.clear();
        data->isMyTurn = true;
        data->roundCount = c.round;
        PlayLayer::m_isTouchEnable = true;
        battle->isActionOver = c.hasActed;
        battle->isTurnPass = c.isTurnOver;
        connection->m_isFirstAction = false;
        receiveCommand(enemyStartsTurn);
        runNextCommand();
        EXPECT_FALSE(data->isMyTurn);
        EXPECT_EQ(countSent("req_end_fight"), c.claimsVictory ? 1 : 0);
    }
}

// --- Sent commands

// Reports wait for half a second, but a new command sends the waiting report first.
TEST_F(DuelConnectionTest, AReportIsSentBeforeTheNextCommand) {
    begin();
    sent.clear();
    own(1)->currentHp = 7;
    connection->reportSoon(battle->ownArmy, battle->enemyMaster->army, {});
    own(1)->currentHp = 3;
    EXPECT_EQ(sent.size(), 1u);
    EXPECT_EQ(countSent(R"("c_hp":7)"), 1)
        << "A report contains the values of the moment when it was created.";
    connection->fight_command_moveCell(8, 0);
    ASSERT_EQ(sent.size(), 2u);
    EXPECT_EQ(countSent(R"("data":{"command":"CMD_MoveCell","cell":8,"tocell":0})"), 1);
}

TEST_F(DuelConnectionTest, NoCommandsAreSentOutsideADuel) {
    begin();
    sent.clear();
    data->isRealPvp = false;
    connection->fight_command_moveCell(8, 0);
    connection->fight_changeStage(BattleStage::OwnBegin);
    EXPECT_EQ(sent, std::vector<std::string>{});
    data->isRealPvp = true;
}

// The other device looks for the cards in the places where they were before the cast.
TEST_F(DuelConnectionTest, ACastThatMovesCardsSendsTheirOldPlaces) {
    constexpr const char* swapsPlacesWithAlly = "50_skill";
    begin();
    sent.clear();
    data->skillConfig = table("skill_config.json");
    SkillData* skill = ParseData::getInstance()->getSkillData(swapsPlacesWithAlly);
    auto* skills = SkillManage::getInstance();
    skills->createSkill(skill);
    skill->release();
    skills->reset();
    skills->beginQueue(own(2), {});
    skills->skillArrayWork(own(2));
    const WeakPtr<CardSprite> ally = own(0);
    skills->twoclickSkill(ally, nullptr);
    EXPECT_EQ(ally->arrayID, 2);
    EXPECT_EQ(countSent(R"("csIndex":2,"tcsIndex":0)"), 1);
}

// --- Start and end of a duel

TEST_F(DuelConnectionTest, ADuelEndsAfterNineteenUnansweredHeartbeats) {
    Ear connectionLost("CMD_BackToArmLayer");
    for (int beat = 0; beat < 3; ++beat) connection->send_heartcheck();
    receive("inf_heart_beat", "{}");  // the count starts again
    sent.clear();
    for (int beat = 0; beat < 19; ++beat) connection->send_heartcheck();
    EXPECT_EQ(countSent("req_heart_beat"), 19);
    EXPECT_EQ(countSent(R"({"chc":18})"), 1);
    EXPECT_EQ(connectionLost.heard, 0);

    connection->send_heartcheck();
    EXPECT_EQ(countSent("req_heart_beat"), 19);
    EXPECT_EQ(connectionLost.heard, 1);
    connection->m_heartMiss = 0;
}

TEST_F(DuelConnectionTest, AnInvalidFirstBoardEndsTheSearch) {
    std::string gems = "0";
    for (int cell = 1; cell < board::cells; ++cell) gems += "," + std::to_string(cell % 7);
    auto receiveBoard = [this](const std::string& colours) {
        receive("inf_start_fight", R"({"attacker":"me","sequence":[1,2],"init_beads":[)" + colours + "]}");
    };
    data->pvpWaiting = true;
    Ear starts("cmd_pvpreadytofight"), searchEnds("cmd_pvpWaitStop");
    receiveBoard(gems);
    EXPECT_EQ(starts.heard, 1);
    EXPECT_EQ(connection->m_state, HelperPVP::Fighting);

    const std::string tooMany = gems + ",1", tooFew = gems.substr(2), invalidColour = "7" + gems.substr(1),
                      negativeColour = "-1" + gems.substr(1);
    for (const std::string& invalid : {tooMany, tooFew, invalidColour, negativeColour}) {
        connection->connect();
        receiveBoard(invalid);
        EXPECT_EQ(connection->m_state, HelperPVP::Over) << invalid;
    }
    EXPECT_EQ(starts.heard, 1);
    EXPECT_EQ(searchEnds.heard, 4);
}

TEST_F(DuelConnectionTest, TheFirstResultOfADuelCounts) {
    begin();
    sent.clear();
    receive("inf_fight_result", R"({"winner":"me","end_reason":"normal"})");
    receive("inf_fight_result", R"({"winner":"other","end_reason":"normal"})");
    playFor(0.1);
    EXPECT_EQ(countSent("ans_fight_result"), 2);
    EXPECT_THAT(requestToGameServer(), HasSubstr(R"("win":true,"is_bot":false)"));
}

TEST_F(DuelConnectionTest, GivingUpWithoutAConnectionLosesTheDuel) {
    begin();
    sent.clear();
    battle->QuitGame(nullptr);
    playFor(1.1);
    EXPECT_EQ(countSent("req_cancel_pvp"), 1);
    EXPECT_THAT(requestToGameServer(), HasSubstr(R"("win":false,"is_bot":false)"));
}

}  // namespace
