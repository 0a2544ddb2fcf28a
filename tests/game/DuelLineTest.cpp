/*
 * Plays one side of a duel against a scripted opponent and checks what the battle does with his
 * commands and what it sends itself. Messages go in through hear() and command() and wait in the
 * connection's queue until delayLogic() takes them out. Outgoing ones are caught by the log sink
 * and counted with saidOf(). The connection, the skill manager and the command data are
 * singletons, so state left by one case or test reaches the next unless it is reset. Tests that
 * call tickByHand() decide themselves when the battle advances, which lets them place a command
 * between two ticks.
 */
#include "BoardFixture.h"
#include "CoreFight/CommandData.h"
#include "CoreFight/Effects/SkillEffectManager.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Ear.h"
#include "NetWork/HelperPVP.h"
#include "NetWork/NetworkManager.h"
#include "Parse/Json.h"
#include "Tools/ParseData.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"

namespace {

// The log sink recognises outgoing messages by this prefix and cuts it off, so the tests compare
// the bare message.
constexpr std::string_view sending = "sendData________________";

// A duel whose line leads nowhere: what it says is read in the log, what it hears comes from the test.
class DuelLineTest : public BoardTest {
protected:
    DuelLineTest() {
        ParseData::getInstance()->requestText.clear();
        data->isRealPvp = true;
        data->fightType = FightType::Ladder;
        data->pvpMaxRound = 50;
        data->myMaster->uid = "me";
        data->isMyTurn = true;
        // Neighbours in a row differ by 1 and those in a column by 3, modulo 7, so the pattern has
        // no two equal gems side by side. The three changes after it add a move: row 0 begins 0 1
        // 2 2 1, and exchanging its fifth gem with the 2 above makes three 2s.
        for (int cell = 0; cell < board::cells; ++cell)
            data->pvpInitBoard[static_cast<size_t>(cell)] = (cell % 8 + 3 * (cell / 8)) % 7;
        data->pvpInitBoard[static_cast<size_t>(board::cellAt(0, 3))] = 2;
        data->pvpInitBoard[static_cast<size_t>(board::cellAt(1, 4))] = 2;
        data->pvpInitBoard[static_cast<size_t>(board::cellAt(0, 4))] = 1;
        line->connect();
        // Installed after connect(), so whatever connecting logs is not in the list.
        setLogSink([this](const std::string& text) {
            if (text.starts_with(sending)) said.push_back(text.substr(sending.size()));
        });
    }
    ~DuelLineTest() override {
        // The sink holds a pointer to this fixture, so it goes first. Otherwise a message logged
        // while closing would still be added to the list.
        setLogSink(nullptr);
        data->pvpWaiting = data->pvpEndReceived = false;
        line->close(true);
        NetworkManager::getInstance()->forgetRequests();
    }
    // The second argument is a whole JSON value, braces included, because it is put behind "data":
    // as it stands. The socket is read anew on each call, since a test may connect again in
    // between.
    void hear(const std::string& type, const std::string& members) {
        const std::string text = R"({"msgtype":")" + type + R"(","errorcode":0,"data":)" + members + "}";
        line->onMessage(line->m_socket.get(), text.data(), text.size(), true);
    }
    void command(const std::string& members) { hear("inf_fight_command", members); }
    // Counts messages that contain the words, not occurrences: two hits in one message are one.
    int saidOf(const std::string& words) {
        return static_cast<int>(std::ranges::count_if(
            said, [&](const std::string& text) { return text.find(words) != text.npos; }));
    }

    // To the game server.
    static const std::string& reported() { return ParseData::getInstance()->requestText; }

    HelperPVP* line = HelperPVP::getInstance();
    std::vector<std::string> said;
};

TEST_F(DuelLineTest, CommandsAreTakenOneByOneButRollsAtOnce) {
    begin();
    // Stands for gems that are still falling, during which commands other than rolls have to wait.
    PlayLayer::m_isTouchEnable = false;
    tickByHand();
    Ear stage("cmd_changegamestage"), cast("cmd_enemyfightskill");
    auto& rolls = CommandData::getInstance()->percentRanQueue;
    rolls = {};
    command(R"({"command":"CMD_CreateRan","Num":42,"CMDCount":0})");
    command(R"({"command":"CMD_ChangeStage","stage":7})");
    // The first roll found an empty queue and was taken at once. This one comes after a waiting
    // command and must stay behind it, so only one roll has arrived when the board is still
    // blocked.
    command(R"({"command":"CMD_CreateRan","Num":43,"CMDCount":1})");
    line->delayLogic(1);
    EXPECT_EQ(rolls.size(), 1u) << "the board still falls";
    EXPECT_EQ(stage.heard, 0);
    PlayLayer::m_isTouchEnable = true;
    // The full second above has already used up the pause between commands, so tiny steps are
    // enough. Both waiting commands pass within 0.02 seconds, so a roll needs no pause of its own.
    line->delayLogic(0.01f);
    line->delayLogic(0.01f);
    EXPECT_EQ(rolls.size(), 2u);
    EXPECT_EQ(stage.heard, 1);
    // What makes no sense is left out.
    for (const char* odd :
         {R"({"command":"CMD_ChangeStage","stage":4})", R"({"command":"CMD_ChangeStage"})",
          R"({"command":"CMD_FightSkill","csIndex":7,"tcsIndex":-1,"tsushIndex":-1})",
          R"({"command":"CMD_FightSkill","csIndex":0,"tcsIndex":-1,"tsushIndex":64})", "[]"}) {
        command(odd);
        // Longer than the pause of half a second, so each command gets its turn and is refused for
        // its content, not merely left waiting.
        line->delayLogic(0.6f);
    }
    EXPECT_EQ(stage.heard, 1);
    EXPECT_EQ(cast.heard, 0);
    data->isMyTurn = false;  // it is the other one who casts
    enemy(2)->mp = enemy(2)->f_maxmp;
    // Cards are named by slot, with 10 added for those of the receiving side: 2 is enemy(2) and 11
    // is own(1). The two numbers in ranNUM end up in the queue of rolls for skills.
    command(R"({"command":"CMD_FightSkill","csIndex":2,"tcsIndex":11,"tsushIndex":-1,"ranNUM":[5,6]})");
    line->delayLogic(0.4f);
    EXPECT_EQ(cast.heard, 0) << "not within half a second";
    line->delayLogic(0.2f);
    EXPECT_EQ(cast.heard, 1);
    EXPECT_EQ(SkillManage::getInstance()->haveCardSprite.get(), enemy(2));
    EXPECT_EQ(SkillManage::getInstance()->twoclickCardSprite.get(), own(1));
    EXPECT_EQ(CommandData::getInstance()->skillRanQueue.size(), 2u);
}

// A changed game can tell anything. What it may not do is left out, and was its action all the same.
TEST_F(DuelLineTest, WhatTheOtherOneMayNotDoIsLeftOut) {
    constexpr const char *swap = R"({"command":"CMD_MoveCell","cell":10,"tocell":2})",
                         *cast = R"({"command":"CMD_FightSkill","csIndex":0,"tcsIndex":-1,"tsushIndex":-1})",
                         *ofMine =
                             R"({"command":"CMD_FightSkill","csIndex":10,"tcsIndex":-1,"tsushIndex":-1})";
    auto hasActed = [this](bool earnsTurn) {
        battle->isActionOver = true;
        battle->isTurnPass = !earnsTurn;
    };
    // Done means that the swap or cast happens. LeftOut changes nothing, not even the stage. Spent
    // refuses the action too, but ends his turn as if he had acted, so that he can't hold up the
    // duel with nonsense.
    enum Outcome { Done, LeftOut, Spent };  // spent: his turn is over
    const struct {
        const char* what;
        const char* command;
        std::function<void()> before;
        Outcome outcome;
    } cases[] = {
        {"a swap", swap, [] {}, Done},
        {"in my turn", swap, [this] { data->isMyTurn = true; }, LeftOut},
        {"a second one, and a stage told once more", swap,
         [&] {
             hasActed(false);
             battle->gameStage = BattleStage::EnemyBegin;
         },
         Spent},
        {"a second one that a run has earned", swap, [&] { hasActed(true); }, Done},
        {"the opening move earns none", swap,
         [&] {
             hasActed(true);
             line->m_isFirstAction = true;
         },
         LeftOut},
        {"he has not taken his turn yet", swap, [this] { line->isTurnOurs = true; }, LeftOut},
        {"his turn has ended", swap, [this] { battle->gameStage = BattleStage::EnemyEnd; }, LeftOut},
        {"he has not told of his third stage", swap, [this] { battle->gameStage = BattleStage::EnemyStart; },
         Done},
        {"of cells that are none", R"({"command":"CMD_MoveCell","cell":-1,"tocell":2})", [] {}, Spent},
        {"a cast", cast, [] {}, Done},
        {"in my turn", cast, [this] { data->isMyTurn = true; }, LeftOut},
        {"after a swap", cast, [&] { hasActed(false); }, Spent},
        {"some energy is lent", cast, [this] { enemy(0)->mp = 4; }, Done},
        {"but no more than ten in a duel", cast, [this] { enemy(0)->mp = 5; }, Spent},
        {"by a card that has fallen", cast, [this] { enemy(0)->isLive = false; }, Spent},
        {"by a frozen one", cast, [this] { enemy(0)->isCanSkill = false; }, Spent},
        {"by one of mine", ofMine, [] {}, Spent},
        {"at a card that his skill does not offer",
         R"({"command":"CMD_FightSkill","csIndex":0,"tcsIndex":11,"tsushIndex":-1})", [] {}, Spent},
        {"by nobody", R"({"command":"CMD_FightSkill","csIndex":7})", [] {}, Spent},
    };
    begin();
    tickByHand();
    // Gives my card enough energy, so the cast in its name can't fail merely for want of it.
    own(0)->mp = own(0)->f_maxmp;
    for (const auto& c : cases) {
        SCOPED_TRACE(std::string(c.command) + ": " + c.what);
        // The last string is row 0. Moving the gem from cell 10 down to cell 2 completes 111
        // there, so a '1' at row(0)[2] shows that the swap took place.
        lay({"..1.....", "11......"});
        battle->rechangeRight();
        battle->gameStage = BattleStage::EnemyAction;
        data->isMyTurn = line->m_isFirstAction = line->isTurnOurs = false;
        enemy(0)->isLive = enemy(0)->isCanSkill = PlayLayer::m_isTouchEnable = true;
        enemy(0)->mp = enemy(0)->f_maxmp;
        // Runs after the reset, which would otherwise wipe out what the case prepares. The stage
        // is read only afterwards, because LeftOut must keep the prepared one.
        c.before();
        const int stage = battle->gameStage, casts = told("changeright");
        command(c.command);
        line->delayLogic(1);
        // A swap shows on the board and a cast in the count of events. The count grows over all
        // cases, so only its increase tells anything.
        EXPECT_EQ(row(0)[2] == '1' || told("changeright") > casts, c.outcome == Done);
        EXPECT_EQ(battle->gameStage, c.outcome == LeftOut ? stage : BattleStage::EnemyAction);
        EXPECT_TRUE(c.outcome == LeftOut || (battle->isActionOver && battle->isTurnPass));
        seconds(1);
    }

    // A shuffle: of a board without a move, to one without a run.
    const auto shuffled = [this](std::initializer_list<std::pair<int, int>> exchanged) {
        std::array<int, board::cells> sources{};
        for (int cell = 0; cell < board::cells; ++cell) sources[static_cast<size_t>(cell)] = cell;
        for (auto [a, b] : exchanged)
            std::swap(sources[static_cast<size_t>(a)], sources[static_cast<size_t>(b)]);
        std::string map;
        for (int cell = 0; cell < board::cells; ++cell)
            map += format(R"(%s"%d":%d)", cell ? "," : "", cell, sources[static_cast<size_t>(cell)]);
        PlayLayer::m_isTouchEnable = true;
        const std::string before = row(0);
        command(R"({"command":"CMD_MoveActionOver","IsFreshTable":true,"FreshTableAction":{)" + map + "}}");
        line->delayLogic(1);
        return row(0) != before;
    };
    lay({});
    EXPECT_FALSE(shuffled({{0, 1}})) << "a gem had a move";
    lay({".....5..", "......3.", "", "", "", "", "", ""});
    EXPECT_FALSE(shuffled({{1, 7}, {2, 12}})) << "three equal gems lie side by side";
    EXPECT_TRUE(shuffled({{0, 1}}));
    data->isMyTurn = true;
}

// Whoever begins: until the coin has told it nothing moves, and both devices wait equally long.
TEST_F(DuelLineTest, TheFirstTurnBeginsWhenTheCoinHasBeenRead) {
    std::array<int, 2> frames{};
    for (const bool isFirst : {true, false}) {
        data->isRealPvp = true;
        data->isMyTurn = isFirst;
        enter();
        command(R"({"command":"CMD_ChangeStage","stage":6})");  // the other one was quicker
        int& waited = frames[isFirst];
        // Stops after 600 frames, so a coin that never finishes fails the test instead of hanging
        // it.
        for (; !PlayLayer::m_isTouchEnable && waited < 600; ++waited) {
            EXPECT_LE(battle->gameStage, BattleStage::EnemyStart);
            seconds(1.0 / 60);
        }
        EXPECT_GT(waited, 4 * 60);
        EXPECT_FALSE(battle->coinToss);
        EXPECT_EQ(battle->pvpClock, 30);
        // The connection outlives the battle. A command left in its queue would be carried into
        // the second round.
        line->m_commandList = {};
        battle->removeFromParent();
    }
    EXPECT_EQ(frames[0], frames[1]);
    data->isMyTurn = true;
}

// A blow keeps the next run from being cleared. The report that comes meanwhile already counts it.
TEST_F(DuelLineTest, ACommandWaitsForTheRunThatABlowHoldsUp) {
    begin();
    tickByHand();
    Ear stage("cmd_changegamestage");
    // A reference to the manager's own flag, so the test can hold a blow in the air and let it
    // land without playing one.
    bool& isBlowOver = SkillEffectManager::getInstance()->isMoveOver;
    isBlowOver = false;
    lay({"111"});
    tick();
    command(R"({"command":"CMD_ChangeStage","stage":7})");
    line->delayLogic(1);
    EXPECT_EQ(stage.heard, 0);
    isBlowOver = true;
    tick();
    line->delayLogic(1);
    EXPECT_EQ(stage.heard, 0) << "now the run is cleared";
    seconds(2);
    // Clearing lets gems fall, which can form new runs. Several ticks, each with a second to play
    // out, bring the board to rest before the command is tried again.
    for (int i = 0; i < 4; ++i) tick(), seconds(1);
    line->delayLogic(1);
    EXPECT_EQ(stage.heard, 1);
}

// The other device may be held up between its move and its word on the surge.
TEST_F(DuelLineTest, GemsWaitForTheWordOnTheirSurge) {
    data->isMyTurn = false;
    enter();
    // Lets the coin toss finish while the battle still runs by itself. After tickByHand() it would
    // no longer advance on its own.
    seconds(6);
    tickByHand();
    // The loop below runs one tick fewer than given. In the silent case 40 ticks still leave the
    // energy at 0, and the 41st gives up waiting and counts the gems singly.
    constexpr int soon = 10, afterEightSeconds = 41;  // ticks
    const struct {
        const char* what;
        int ticks;
        const char* command;
        int energy;
    } cases[] = {
        {"they surge", soon, R"({"command":"CMD_CreateRan","Num":1,"CMDCount":0})", 6},
        {"they do not", soon, R"({"command":"CMD_CreateRan","Num":0,"CMDCount":1})", 3},
        {"he has gone on", soon, R"({"command":"CMD_ChangeStage","stage":7})", 3},
        {"he is silent", afterEightSeconds, nullptr, 3},
    };
    for (const auto& c : cases) {
        lay({"111....."});
        enemy(1)->mp = 0;
        for (int i = 1; i < c.ticks; ++i) tick();
        EXPECT_EQ(enemy(1)->mp, 0) << c.what;
        EXPECT_FALSE(PlayLayer::m_isTouchEnable) << "his next command would come too early";
        // Three gems give 3 points, or 6 with a surge. A different command in place of the roll
        // also ends the wait, as it shows that no surge is coming.
        if (c.command) command(c.command);
        tick();
        EXPECT_EQ(enemy(1)->mp, c.energy) << c.what;
        line->m_commandList = {};
        seconds(1);
        tick();
        seconds(1);
    }
}

// His device tells of the cast before it rolls for the gems that the cast has cleared.
TEST_F(DuelLineTest, GemsOfACastWaitForItToo) {
    data->isMyTurn = false;
    enter();
    seconds(6);
    tickByHand();
    lay({});
    enemy(1)->mp = 0;
    // Marks three scattered gems as a skill would, since no run is there to clear them. The two
    // steps after it stand in for the end of the cast.
    for (SushiSprite* red : {gem(0, 1), gem(1, 5), gem(2, 2)}) red->setIsNeedRemove(true);
    SkillManage::getInstance()->isSkillEnd = true;
    battle->refreshUIAndRemove(nullptr);
    data->skillConfig = table("skill_config.json");
    SkillManage::getInstance()->useEventSkill(own(1), 57);  // set off by the cast
    tick();
    EXPECT_EQ(enemy(1)->mp, 0);
    command(
        R"({"command":"CMD_SetTurnStage","stage":false})");  // it has begun here: the roll stands behind it
    // The roll is the second command in the queue, so the wait must look past the first. Stopping
    // there would lose the surge, and cards that react to it would do so on one device only.
    command(R"({"command":"CMD_CreateRan","Num":1,"CMDCount":0})");
    tick();
    EXPECT_TRUE(battle->colourSurgeFired[1]) << "cards hear of it here, too";
    EXPECT_EQ(enemy(1)->mp, 3) << "a skill's gems do not count double";
}

// The opening move earns no further turn: what its surges have set off is remembered on both devices, or the
// next surge would set it off on one of them only.
TEST_F(DuelLineTest, BothDevicesRememberTheSurgesOfTheOpeningMove) {
    begin();
    tickByHand();
    for (int stage : {BattleStage::OwnAction, BattleStage::EnemyAction}) {
        battle->gameStage = stage;
        data->isMyTurn = stage == BattleStage::OwnAction;
        line->m_isFirstAction = battle->isActionOver = battle->colourSurgeFired[5] = true;
        // Normally this would mean another turn. With m_isFirstAction set, the stage must move on
        // all the same and keep the mark for colour 5.
        battle->isTurnPass = false;
        tick();
        EXPECT_EQ(battle->gameStage, stage + 1);
        EXPECT_TRUE(battle->colourSurgeFired[5]) << stage;
    }
    data->isMyTurn = true;
}

// Nobody but the two knows of a further turn. Early in a duel the server would believe whoever still acts.
TEST_F(DuelLineTest, WhoeverTakesAnEarnedTurnIsContradicted) {
    const struct {
        const char* what;
        int round;
        bool hasActed, passes, isContradicted;
    } cases[] = {{"I have acted", 6, true, true, false},
                 {"a run has earned another action", 6, true, false, true},
                 {"it was granted", 6, false, false, true},
                 {"in the first turns", 5, false, false, false}};
    begin();
    tickByHand();
    for (const auto& c : cases) {
        said.clear();
        data->isMyTurn = PlayLayer::m_isTouchEnable = true;
        data->roundCount = c.round;
        battle->isActionOver = c.hasActed;
        battle->isTurnPass = c.passes;
        line->m_isFirstAction = false;
        command(R"({"command":"CMD_SetTurnStage","stage":false})");
        line->delayLogic(1);
        // The turn passes to the other side in every case. The claim comes on top and doesn't hold
        // up the duel.
        EXPECT_FALSE(data->isMyTurn);
        EXPECT_EQ(saidOf("req_end_fight"), c.isContradicted) << c.what;
    }
    data->isMyTurn = true;
}

TEST_F(DuelLineTest, AReportIsNeverBehindTheNextCommand) {
    begin();
    said.clear();
    own(1)->currentHp = 7;
    line->reportSoon(battle->ownArmy, battle->enemyMaster->army, {});
    // Changed after the report was made. If the report read the card only on sending, it would say
    // 3 and not 7.
    own(1)->currentHp = 3;
    EXPECT_TRUE(said.size() == 1 && saidOf(R"("c_hp":7)") == 1) << "made at once";
    line->fight_command_moveCell(8, 0);
    ASSERT_EQ(said.size(), 2u);
    EXPECT_EQ(saidOf(R"("data":{"command":"CMD_MoveCell","cell":8,"tocell":0})"), 1);
    data->isRealPvp = false;
    line->fight_command_moveCell(8, 0);
    line->fight_changeStage(BattleStage::OwnBegin);
    EXPECT_EQ(said.size(), 2u) << "nothing is sent outside a duel";
    data->isRealPvp = true;
}

// The other device finds both cards where they stood before.
TEST_F(DuelLineTest, ACastThatMovesItsCasterIsToldFromWhereItBegan) {
    begin();
    said.clear();
    data->skillConfig = table("skill_config.json");
    SkillData* tradesPlaces = ParseData::getInstance()->getSkillData("50_skill");
    auto* skills = SkillManage::getInstance();
    skills->createSkill(tradesPlaces);
    // Gives up this test's hold on the skill, so the pointer must not be used below.
    tradesPlaces->release();
    skills->reset();
    skills->beginQueue(own(2), {});
    skills->skillArrayWork(own(2));
    // Keeps hold of the card itself before the places change, so the check follows this card from
    // place 0 to place 2. The message must still name the old places, 2 for the caster and 0 for
    // the ally.
    const WeakPtr<CardSprite> ally = own(0);
    skills->twoclickSkill(ally, nullptr);
    EXPECT_EQ(ally->arrayID, 2);
    EXPECT_EQ(saidOf(R"("csIndex":2,"tcsIndex":0)"), 1);
}

TEST_F(DuelLineTest, ALineWithoutAnswerEndsTheDuel) {
    Ear lost("CMD_BackToArmLayer");
    for (int beat = 0; beat < 3; ++beat) line->send_heartcheck();
    // An answer sets the count of misses back to zero. Without that, the three beats before would
    // bring the limit closer and fewer than 19 could follow.
    hear("inf_heart_beat", "{}");
    said.clear();
    for (int beat = 0; beat < 19; ++beat) line->send_heartcheck();
    EXPECT_EQ(saidOf("req_heart_beat"), 19);
    // Each beat carries the misses counted before it, so the 19 beats run from 0 to 18. The next
    // one is not sent and reports the lost line instead.
    EXPECT_EQ(saidOf(R"({"chc":18})"), 1);
    EXPECT_EQ(lost.heard, 0);
    line->send_heartcheck();
    EXPECT_EQ(saidOf("req_heart_beat"), 19);
    EXPECT_EQ(lost.heard, 1);
    // The connection is shared, so the next test would start with a full count.
    line->m_heartMiss = 0;
}

TEST_F(DuelLineTest, AnOddFirstBoardEndsTheSearch) {
    std::string beads = "0";
    // One colour for each cell, running through 0 to 6, which is the valid range.
    for (int cell = 1; cell < board::cells; ++cell) beads += "," + std::to_string(cell % 7);
    const std::string start = R"({"attacker":"me","sequence":[1,2],"init_beads":[)";
    data->pvpWaiting = true;
    Ear begins("cmd_pvpreadytofight"), stops("cmd_pvpWaitStop");
    hear("inf_start_fight", start + beads + "]}");
    EXPECT_EQ(begins.heard, 1);
    // 5 is HelperPVP::Fighting, and the 7 below is HelperPVP::Over.
    EXPECT_EQ(line->m_state, 5);
    // In turn: one gem too many, one too few because "0," is cut off, a colour above the range,
    // and one below it.
    for (const std::string& odd :
         {beads + ",1", beads.substr(2), "7" + beads.substr(1), "-1" + beads.substr(1)}) {
        // A refused board leaves the connection over, so every attempt needs a new one.
        line->connect();
        hear("inf_start_fight", start + odd + "]}");
        EXPECT_EQ(line->m_state, 7) << odd;
    }
    EXPECT_EQ(begins.heard, 1);
    EXPECT_EQ(stops.heard, 4);
}

TEST_F(DuelLineTest, ADuelHasOneResult) {
    begin();
    said.clear();
    hear("inf_fight_result", R"({"winner":"me","end_reason":"normal"})");
    // Contradicts the first result. Both are answered, but the report to the game server has to
    // keep the win.
    hear("inf_fight_result", R"({"winner":"other","end_reason":"normal"})");
    seconds(0.1);
    EXPECT_EQ(saidOf("ans_fight_result"), 2);
    EXPECT_NE(reported().find(R"("win":true,"is_bot":false)"), std::string::npos) << reported();
}

TEST_F(DuelLineTest, WhoGivesUpWaitsForNobody) {
    begin();
    said.clear();
    battle->QuitGame(nullptr);
    // No answer arrives to the cancellation. After about a second the duel has to end without one.
    seconds(1.1);
    EXPECT_EQ(saidOf("req_cancel_pvp"), 1);
    // The line is not open: he has lost.
    EXPECT_NE(reported().find(R"("win":false,"is_bot":false)"), std::string::npos) << reported();
}

}  // namespace
