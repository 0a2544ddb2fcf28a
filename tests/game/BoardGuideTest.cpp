/*
 * Replays the tutorial's scripted battles without a window and compares the board with a stored
 * picture after each planned move. A table gives each battle a start board and a list of moves.
 * The main test opens the lesson, fixes the colours of new gems and lays out the start board. For
 * each move, it then sets the guide's step, plays the swap and ticks until the board rests. The
 * moves of a battle build on each other, so one wrong board also spoils the comparisons after it.
 * The remaining tests cover swaps that the script does not plan, and the counting of turns.
 */
#include <optional>
#include <set>

#include "BoardFixture.h"
#include "CoreFight/Novice.h"
#include "Parse/RanSeedArray.h"
#include "SceneManager.h"
#include "UI/NoviceGuide/MaskLayer.h"

namespace {

// The `GemColour` of each gem, from the top row down: 0 to 5 charge cards, 6 is an attack gem.
using Rows = std::array<const char*, 8>;

// Rows count upwards here, but a `Rows` array begins with the top row, so row r is the string with
// index 7 - r. `Swap{4, 3, 4, 4}` therefore concerns the fourth string, at its characters 3 and 4.
struct Swap {
    int row, col, toRow, toCol;  // row 0 is the bottom row
};

// A swap of the player or the enemy, in the order of the lesson's script.
struct Move {
    std::optional<Swap> swap = std::nullopt;   // without one, the enemy chooses its own
    std::map<int, std::string> nextGems = {};  // by column: new gems that the script places there
    std::vector<int> nextColours = {};         // new colours for all other new gems; empty keeps the old list
    bool followsSkill = false;                 // a skill has turned seven gems yellow before this move
    Rows result;                               // the board after all matches
};

struct ScriptedBattle {
    int lesson;  // a `GuiderId`
    Rows start;
    std::vector<Move> moves;
};

// The boards of the tutorial's scripted battles, and the boards after each planned move.
const std::vector<ScriptedBattle>& scriptedBattles() {
    // In the first move of the first battle, row 4 turns from 14454550 into 14445550. This clears
    // three 4s and three 5s in columns 1 to 6. The gems above fall by one cell, and the six
    // `nextGems` fill the gaps in the top row, which becomes 35264660.
    static const std::vector<ScriptedBattle> all{
        {.lesson = GuiderId::FightOne,
         .start = {"32025520", "02512340", "04030132", "14454550", "13210414", "25252114", "01135325",
                   "22332543"},
         .moves = {{.swap = Swap{4, 3, 4, 4},
                    .nextGems = {{1, "5"}, {2, "2"}, {3, "6"}, {4, "4"}, {5, "6"}, {6, "6"}},
                    .result = {"35264660", "02025520", "02512342", "14030130", "13210414", "25252114",
                               "01135325", "22332543"}},
                   {.swap = Swap{7, 3, 7, 4},
                    .nextGems = {{4, "4"}, {5, "6"}, {6, "5"}},
                    .result = {"35244650", "02025520", "02512342", "14030130", "13210414", "25252114",
                               "01135325", "22332543"}}}},
        {.lesson = GuiderId::FightTwo,
         .start = {"54321040", "54321554", "21103230", "25042145", "45430101", "02323244", "54051015",
                   "54021001"},
         .moves = {{.swap = Swap{2, 3, 3, 3},
                    .result = {"56606040", "54021554", "21521230", "25103145", "45042101", "02420244",
                               "54051015", "54021001"}},
                   {.result = {"53460040", "54021554", "21521230", "25103145", "45042101", "02420244",
                               "54051015", "54021001"}}}},
        {.lesson = GuiderId::FightThree,
         .start = {"54414011", "54213244", "21040150", "24121535", "45340441", "02302005", "54251215",
                   "54124201"},
         .moves = {{.swap = Swap{3, 4, 2, 4},
                    .result = {"54400101", "54214014", "21013240", "24140155", "45321531", "02342445",
                               "54251215", "54124201"}},
                   {.swap = Swap{7, 5, 6, 5},
                    .result = {"54404001", "54244114", "21003240", "24140155", "45321531", "02342445",
                               "54251215", "54124201"}},
                   {.swap = Swap{7, 3, 6, 3},
                    .result = {"56606001", "54234114", "21023240", "24140155", "45321531", "02342445",
                               "54251215", "54124201"}},
                   {.nextColours = {2, 3, 4, 5},
                    .followsSkill = true,
                    .result = {"46606005", "44234114", "21023203", "24140152", "45321531", "02342445",
                               "54251215", "44124244"}},
                   {.nextColours = {0, 4, 4, 0, 4, 4},
                    .result = {"40440445", "44234114", "21023203", "24140152", "45321531", "02342445",
                               "54251215", "44124244"}},
                   {.swap = Swap{7, 4, 6, 4},
                    .nextColours = {5, 0, 3, 3, 0},
                    .result = {"40503305", "44230114", "21023203", "24140152", "45321531", "02342445",
                               "54251215", "44124244"}}}},
        {.lesson = GuiderId::FightFive,
         .start = {"41010132", "20541240", "33135313", "20015302", "22354551", "10414214", "35245430",
                   "34052134"},
         .moves = {{.swap = Swap{3, 3, 3, 4},
                    .result = {"41012012", "20545130", "33135243", "20010312", "22341301", "10414214",
                               "35245430", "34052134"}}}},
        {.lesson = GuiderId::FightSeven,
         .start = {"41060132", "20541240", "36130613", "20015302", "62654550", "10410214", "01245431",
                   "10052313"},
         .moves = {{.swap = Swap{4, 4, 3, 4},
                    .result = {"41011252", "20560130", "36141243", "20030612", "62614300", "10410214",
                               "01245431", "10052313"}}}},
    };
    return all;
}

class BoardGuideTest : public BoardTest {
protected:
    // The flag of the tutorial is set after `begin`, so the battle starts and reaches its first
    // move as an ordinary one.
    void beginTutorial() {
        begin();
        tickByHand();
        SceneManager::getInctanse()->m_isNewBie = true;
    }
    static void openLesson(int lesson) { SceneManager::getInctanse()->m_newBieStep = lesson; }
    // Sets the colours of the next new gems.
    void planColours(const std::vector<int>& colours) {
        data->ranSeedArray->reset();
        for (int colour : colours) data->ranSeedArray->addseed(colour);
    }
    // The values of `guideStep` during the steps with a planned swap.
    static std::vector<int> stepsWithMoves() {
        // While a step is shown, `guideStep` holds the `next` of this step, so that value is
        // collected and not the position in the list. The result is empty for a lesson without
        // planned swaps.
        std::vector<int> steps;
        for (const LessonStep& step : lesson().steps) {
            if (step.swap || step.enemySwap) steps.push_back(step.next);
        }
        return steps;
    }
    // In column 7, rows 3 and 4 become yellow, and row 6 already is. The enemy then swaps (5, 6)
    // with (5, 7), which joins them to four yellow gems. The `nextColours` 2, 3, 4, 5 fill rows 4
    // to 7 of that column from the bottom up.
    void recolourAsTheSkillDoes() {
        for (auto [row, col] : {std::pair(4, 7), {3, 7}, {0, 7}, {0, 6}, {7, 0}, {6, 0}, {0, 0}}) {
            gem(row, col)->setImgIndex(GemColour::Yellow);
        }
    }
    // Without a planned swap, the computer moves for the enemy. In the second battle, it turns the
    // top row from 56606040 into 56660040, which clears three attack gems. The wait at the end
    // also covers the short delay before the enemy's gems start to move.
    void play(const std::optional<Swap>& swap) {
        data->isMyTurn = swap.has_value();
        if (swap) {
            battle->pickSushi = gem(swap->row, swap->col);
            battle->targetSushi = gem(swap->toRow, swap->toCol);
            battle->swapSushi(false);
        } else {
            battle->aicallback(nullptr);
        }
        playFor(0.6);
    }
    void letBoardSettle() {
        // A match takes one tick to clear its gems and one to drop the new ones, and a last tick
        // finds the board settled. Five matches in a chain thus need eleven ticks. The 0.6 seconds
        // after each tick let gems vanish or land before the next one.
        constexpr int mostTicks = 12;  // more than the longest chain of matches in these battles needs
        for (int i = 0; i < mostTicks; ++i) {
            tick();
            playFor(0.6);
        }
        EXPECT_TRUE(battle->isBoardSettled);
    }
    std::vector<std::string> rows() {
        std::vector<std::string> all;
        for (int r = 7; r >= 0; --r) all.push_back(row(r));
        return all;
    }
};

TEST_F(BoardGuideTest, ScriptedBattlesProduceTheirPlannedBoards) {
    beginTutorial();
    battle->gameStage = 0;  // the tutorial controls the turns
    auto* guide = MaskLayer::getInstance();
    for (const ScriptedBattle& script : scriptedBattles()) {
        SCOPED_TRACE("scripted battle " + std::to_string(script.lesson));
        openLesson(script.lesson);
        guide->battleGuideCounter = 0;
        // `lesson()` takes no argument and follows the lesson that was opened last, so this must
        // stay after `openLesson`.
        planColours(lesson().colours);
        setBoard({script.start.begin(), script.start.end()});
        const std::vector<int> steps = stepsWithMoves();
        for (size_t i = 0; i < script.moves.size(); ++i) {
            SCOPED_TRACE("move " + std::to_string(i));
            const Move& move = script.moves[i];
            // A lesson without planned swaps leaves `guideStep` alone. Otherwise, `at` throws if
            // the table has more moves than the lesson has planned swaps.
            if (!steps.empty()) guide->guideStep = steps.at(i);
            setNextGems(move.nextGems);
            if (move.followsSkill) recolourAsTheSkillDoes();
            if (!move.nextColours.empty()) planColours(move.nextColours);
            play(move.swap);
            letBoardSettle();
            EXPECT_EQ(rows(), std::vector<std::string>(move.result.begin(), move.result.end()));
        }
    }

    // In the last of these battles, the player then casts a skill, and the enemy swaps two gems in the lower
    // left corner.
    constexpr int swapAndCast = 2;
    // The loop leaves the last lesson of the table open, and this check depends on it. Another
    // battle at the end of the table would change the lesson that is tested here.
    guide->battleGuideCounter = swapAndCast;
    data->isMyTurn = false;
    battle->aicallback(nullptr);
    // A set, because it does not matter which of the two gems the computer picks first.
    const std::set<int> swapped{battle->pickSushi->getCellIndex(), battle->targetSushi->getCellIndex()};
    EXPECT_EQ(swapped, (std::set{board::cellAt(0, 0), board::cellAt(1, 0)}));
}

TEST_F(BoardGuideTest, TheTutorialAcceptsOnlyTheSwapThatItShows) {
    beginTutorial();
    openLesson(GuiderId::FightOne);
    MaskLayer::getInstance()->guideStep = stepsWithMoves().front();
    setBoardWithMove();
    const auto before = rows();
    // This swap would make a match on this board, so the refusal comes from the guide and not from
    // a missing match. Touches must stay enabled afterwards, or the player could not try again.
    play(Swap{1, 2, 0, 2});
    EXPECT_EQ(rows(), before);
    EXPECT_TRUE(PlayLayer::m_isTouchEnable);
}

// In two scripted battles, the player has to find the right swap and skill. The tutorial comments on other
// swaps.
TEST_F(BoardGuideTest, TheTutorialCommentsOnWrongSwaps) {
    // These are values of `guideStep`. A wrong swap leads to 100 before any correct action, to 200
    // after one, and to 300 when the cases below have two or three behind them.
    constexpr int wrongFirstSwap = 100, wrongSecondSwap = 200, tooManySwaps = 300;
    const struct {
        int lesson, correctActions;  // before the wrong swap
        int comment;
    } cases[] = {
        {GuiderId::FightFive, 0, wrongFirstSwap},   {GuiderId::FightFive, 1, wrongSecondSwap},
        {GuiderId::FightFive, 2, tooManySwaps},     {GuiderId::FightSeven, 0, wrongFirstSwap},
        {GuiderId::FightSeven, 1, wrongSecondSwap}, {GuiderId::FightSeven, 3, tooManySwaps},
    };
    beginTutorial();
    auto* guide = MaskLayer::getInstance();
    for (const auto& c : cases) {
        openLesson(c.lesson);
        guide->battleGuideCounter = c.correctActions;
        guide->guideStep = 0;
        battle->pickSushi = gem(0, 0);
        battle->targetSushi = gem(0, 1);
        battle->swapSushi(false);
        EXPECT_EQ(guide->guideStep, c.comment)
            << "scripted battle " << c.lesson << " after " << c.correctActions << " correct actions";
        playFor(0.3);
    }
}

TEST_F(BoardGuideTest, AScriptedTurnIsAnnouncedOnce) {
    begin();
    SceneManager::getInctanse()->m_isNewBie = true;
    // Read after `begin`, which has already announced the player's first turn. The repeated call
    // adds nothing, then the enemy's turn and the player's next one add one each, so 1 would
    // become 3.
    const int round = data->roundCount;
    battle->MyTurnAtcion();
    EXPECT_EQ(data->roundCount, round) << "The player's turn has already been announced.";
    battle->EnemyTurnAtcion();
    battle->MyTurnAtcion();
    EXPECT_EQ(data->roundCount, round + 2);
}

}  // namespace
