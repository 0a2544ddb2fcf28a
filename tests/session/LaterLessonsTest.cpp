// The tutorial battles that only exist in the game's tables. The server does not know them, so the test
// writes its replies. Two of them are puzzles: only certain moves lead to the victory.
#include <iomanip>
#include <sstream>

#include "CoreFight/AI.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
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
    // Makes the server reply with this content.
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
        if (const auto next = fighter.next()) touch(next->from, next->to);
    }

    Fighter fighter;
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
constexpr int noMove = -1;

// A battle in which only one solution wins. Its first move is a certain swap, and all others are skills,
// except for one that may be any swap. The moves are numbered from 0.
struct Puzzle {
    int lesson;
    Cell swapFrom, swapTo;    // the first move
    int anySwap = noMove;     // the move that may be any swap
    int possibleMistakes[2];  // the moves that must not be swaps
};
constexpr Puzzle puzzles[] = {
    {.lesson = 4, .swapFrom = {3, 3}, .swapTo = {3, 4}, .possibleMistakes = {1, 2}},
    {.lesson = 6, .swapFrom = {4, 4}, .swapTo = {3, 4}, .anySwap = 2, .possibleMistakes = {1, 3}},
};

class PuzzleTest : public LaterLessonsTest {
protected:
    // Plays the lesson, with a mistake at this move of the first attempt. Returns true if the guide has
    // explained a mistake.
    bool playPuzzle(const Puzzle& puzzle, int mistake) {
        constexpr int firstStepAboutMistakes = 200;
        beginWithoutServer(puzzle.lesson);
        bool hasErred = false;
        touchUntil([this] { return isLessonOver(); },
                   [&] {
                       if (guide().guideStep >= firstStepAboutMistakes) hasErred = true;
                       if (!mayTouchBattle()) return followGuide();
                       makeMove(puzzle, hasErred ? noMove : mistake);  // after a mistake, the puzzle restarts
                   });
        expectLessonIsOver();
        return hasErred;
    }

private:
    void makeMove(const Puzzle& puzzle, int mistake) {
        const bool mustChooseTarget =
            battle()->skillPanelLayer || SkillManage::getInstance()->ISOpenTwoclick_CardSprite();
        if (mustChooseTarget) return playAutomatically();
        const bool isOwnMove =
            battle()->gameStage == BattleStage::OwnAction && battle()->isBoardSettled && battle()->maySwap();
        if (!isOwnMove) return;
        const int move = guide().battleGuideCounter;  // the number of correct moves so far
        if (move == mistake || move == puzzle.anySwap) return swapAnything();
        if (move == 0) return touch(placeOf(puzzle.swapFrom), placeOf(puzzle.swapTo));
        castSkill();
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
    for (const Puzzle& puzzle : puzzles) EXPECT_FALSE(playPuzzle(puzzle, noMove)) << puzzle.lesson;
}

TEST_F(PuzzleTest, APuzzleStartsOverAfterAMistake) {
    for (const Puzzle& puzzle : puzzles) {
        for (int mistake : puzzle.possibleMistakes) {
            EXPECT_TRUE(playPuzzle(puzzle, mistake)) << "lesson " << puzzle.lesson << ", move " << mistake;
        }
    }
}

}  // namespace
