// The tutorial battles that only exist in the game's tables. The server does not know them, so the test
// writes its replies. Two of them are puzzles: only certain moves lead to the victory.
#include <iomanip>
#include <optional>
#include <sstream>

#include "CoreFight/AI.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Novice.h"
#include "CoreFight/Skills/SkillManage.h"
#include "LessonsFixture.h"
#include "engine/scene/Touch.h"
#include "host/players/Fighter.h"

namespace {

class LaterLessonsTest : public LessonsFixture {
protected:
    void beginWithoutServer(int number) {
        spoil("api/dungeon/start", replyWith(R"({"enemy_team":["53_card"],"enemy_lv":[1,1,1,1]})"));
        spoil("api/dungeon/end", replyWith(R"({"exp":1})"));
        begin(number);
        constexpr int endsWithDefeatOfOneSide = 1;
        game->guideMod = endsWithDefeatOfOneSide;
    }
    // Returns a fault for `spoil` that makes the server reply with this content.
    static std::string replyWith(const std::string& data) {
        const std::string reply =
            format(R"({"timestamp":%ld,"update_userInfo":{},"data":%s})", long{testNoon}, data);
        std::ostringstream fault;
        fault << R"({"do":"text","text":)" << std::quoted(reply) << "}";
        return fault.str();
    }
    // True if the guide currently lets the player touch everything in the battle.
    static bool mayTouchBattle() {
        if (!battle() || !guide().maskRoot) return false;
        const bool pointsAtButton = guide().touchRect.size.width > 0;
        const bool waitsForTap = !guide().eatOutsideTouches;  // anywhere, to continue with the next step
        return !pointsAtButton && !waitsForTap && !guide().touchListener->isSwallowTouches();
    }
    // Casts a skill, chooses its target or swaps gems.
    void playAutomatically() {
        if (const auto next = Fighter::next()) touch(next->from, next->to);
    }
};

TEST_F(LaterLessonsTest, LessonsWithoutPuzzlesCanBeWonLikeOtherBattles) {
    for (int number : {3, 5, 7}) {
        beginWithoutServer(number);
        touchUntil([this] { return isLessonOver(); },
                   [this] {
                       if (mayTouchBattle()) {
                           playAutomatically();
                       } else {
                           followGuide();
                       }
                   });
        expectLessonIsOver();
    }
}

// --- Puzzles

struct Cell {
    int row, column;
};
enum PuzzleMove { GivenSwap, AnySwap, CastSkill };

// A battle in which only one solution wins. The last move of the solution is repeated until the victory; the
// guide does not count the repetitions.
struct Puzzle {
    int lesson;
    Cell swapFrom, swapTo;  // the `GivenSwap`
    std::vector<PuzzleMove> solution;
};
const Puzzle puzzles[] = {
    {.lesson = 4, .swapFrom = {3, 3}, .swapTo = {3, 4}, .solution = {GivenSwap, CastSkill, CastSkill}},
    {.lesson = 6,
     .swapFrom = {4, 4},
     .swapTo = {3, 4},
     .solution = {GivenSwap, CastSkill, AnySwap, CastSkill}},
};

class PuzzleTest : public LaterLessonsTest {
protected:
    // Plays the lesson. In the first attempt, makes a wrong swap instead of the move with the index
    // `mistake`. Returns true if the guide has explained a mistake.
    bool playPuzzle(const Puzzle& puzzle, std::optional<size_t> mistake = {}) {
        constexpr int firstStepAboutMistakes = Lesson::wrongSecondMove;
        beginWithoutServer(puzzle.lesson);
        bool hasErred = false;
        touchUntil([this] { return isLessonOver(); },
                   [&] {
                       if (guide().guideStep >= firstStepAboutMistakes) hasErred = true;
                       if (mayTouchBattle()) {
                           makeMove(puzzle, hasErred ? std::nullopt : mistake);
                       } else {
                           followGuide();
                       }
                   });
        expectLessonIsOver();
        return hasErred;
    }

private:
    void makeMove(const Puzzle& puzzle, std::optional<size_t> mistake) {
        const bool mustChooseTarget =
            battle()->skillPanelLayer || SkillManage::getInstance()->ISOpenTwoclick_CardSprite();
        if (mustChooseTarget) return playAutomatically();
        const bool isOwnMove =
            battle()->gameStage == BattleStage::OwnAction && battle()->isBoardSettled && battle()->maySwap();
        if (!isOwnMove) return;
        const auto correctMoves = static_cast<size_t>(guide().battleGuideCounter);
        if (correctMoves == mistake) return swapAnything();
        switch (puzzle.solution.at(correctMoves)) {
            case GivenSwap: touch(placeOf(puzzle.swapFrom), placeOf(puzzle.swapTo)); break;
            case AnySwap: swapAnything(); break;
            case CastSkill: castSkill(); break;
        }
    }
    static void castSkill() {
        for (CardSprite* card : battle()->ownArmy->cards) {
            if (battle()->mayCast(card)) return tap(card->convertToWorldSpace({20, 20}));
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
    for (const Puzzle& puzzle : puzzles) EXPECT_FALSE(playPuzzle(puzzle)) << puzzle.lesson;
}

TEST_F(PuzzleTest, APuzzleStartsOverAfterAMistake) {
    for (const Puzzle& puzzle : puzzles) {
        for (size_t move = 0; move < puzzle.solution.size(); ++move) {
            const bool isEverySwapWrong = puzzle.solution[move] == CastSkill;
            if (!isEverySwapWrong) continue;  // the test could make the right swap by chance
            EXPECT_TRUE(playPuzzle(puzzle, move)) << "lesson " << puzzle.lesson << ", move " << move;
        }
    }
}

}  // namespace
