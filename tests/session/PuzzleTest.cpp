// Two of the tutorial battles are puzzles: only certain moves lead to the victory. After any other move, the
// guide explains the mistake, and the battle starts over.
#include <optional>

#include "CoreFight/AI.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Novice.h"
#include "CoreFight/Skills/SkillManage.h"
#include "LaterLessonsFixture.h"

namespace {

struct Cell {
    int row, column;
};
enum PuzzleMove { GivenSwap, AnySwap, CastSkill };

struct Puzzle {
    int lesson;
    Cell swapFrom, swapTo;  // the `GivenSwap`
    // The last move is repeated until the victory. The guide does not count the repetitions.
    std::vector<PuzzleMove> solution;
};
const Puzzle puzzles[] = {
    {.lesson = 4, .swapFrom = {3, 3}, .swapTo = {3, 4}, .solution = {GivenSwap, CastSkill, CastSkill}},
    {.lesson = 6,
     .swapFrom = {4, 4},
     .swapTo = {3, 4},
     .solution = {GivenSwap, CastSkill, AnySwap, CastSkill}},
};

class PuzzleTest : public LaterLessonsFixture {
protected:
    // Plays the lesson. If `mistake` is the index of a move, makes a wrong swap instead of this move until
    // the guide explains the mistake.
    void solve(const Puzzle& puzzle, std::optional<size_t> mistake = {}) {
        playLesson(puzzle.lesson, [&] {
            if (mustChooseTarget()) {
                makeAnyMove();
            } else if (isOwnMove()) {
                const bool mustErr = correctMoves() == mistake && !hasExplainedMistake();
                make(puzzle, mustErr ? AnySwap : puzzle.solution.at(correctMoves()));
            }
        });
    }
    bool hasExplainedMistake() const { return highestStep >= Lesson::mistakes; }

private:
    static bool mustChooseTarget() {
        return battle()->skillPanelLayer || SkillManage::getInstance()->ISOpenTwoclick_CardSprite();
    }
    static bool isOwnMove() {
        return battle()->gameStage == BattleStage::OwnAction && battle()->isBoardSettled &&
               battle()->maySwap();
    }
    static size_t correctMoves() { return static_cast<size_t>(guide().battleGuideCounter); }

    static void make(const Puzzle& puzzle, PuzzleMove move) {
        switch (move) {
            case GivenSwap: touch(placeOf(puzzle.swapFrom), placeOf(puzzle.swapTo)); break;
            case AnySwap: swapAnything(); break;
            case CastSkill: castSkill(); break;
        }
    }
    static void castSkill() {
        constexpr Vec2 cornerOfCard{20, 20};
        for (CardSprite* card : battle()->ownArmy->cards) {
            if (!battle()->mayCast(card)) continue;
            tap(card->convertToWorldSpace(cornerOfCard));
            return;
        }
    }
    static void swapAnything() {
        AI* ai = AI::getInstance();
        ai->createTwoConnectArray(battle()->sushiMatrix);
        const SelectWay& way = *ai->selectWays.front();
        touch(placeOf({way.fromSushi->getRow(), way.fromSushi->getCol()}),
              placeOf({way.toSushi->getRow(), way.toSushi->getCol()}));
    }
    static Vec2 placeOf(Cell cell) { return battle()->GetBallPostion(cell.row, cell.column); }
};

TEST_F(PuzzleTest, APuzzleCanBeSolvedWithoutAMistake) {
    for (const Puzzle& puzzle : puzzles) {
        solve(puzzle);
        EXPECT_FALSE(hasExplainedMistake()) << "lesson " << puzzle.lesson;
    }
}

TEST_F(PuzzleTest, APuzzleStartsOverAfterAMistake) {
    for (const Puzzle& puzzle : puzzles) {
        for (size_t move = 0; move < puzzle.solution.size(); ++move) {
            const bool isEverySwapWrong = puzzle.solution[move] == CastSkill;
            if (!isEverySwapWrong) continue;  // the test could make the right swap by chance
            solve(puzzle, move);
            EXPECT_GE(highestStep, Lesson::wrongSecondMove)
                << "lesson " << puzzle.lesson << ", move " << move;
        }
    }
}

}  // namespace
