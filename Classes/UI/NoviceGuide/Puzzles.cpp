// Checks the player's moves in the puzzle battles. The solution is a certain swap and then a skill. In some
// puzzles, the enemy then makes a swap, and the player has to cast a second skill. After a wrong move, the
// lesson explains the mistake and starts over.

#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Novice.h"
#include "UI/NoviceGuide/MaskLayer.h"

namespace {

// How far the puzzle has been solved: the values of `MaskLayer::battleGuideCounter`.
enum Progress { Nothing, Swapped, Cast, EnemySwapped };

int& progress() {
    return MaskLayer::getInstance()->battleGuideCounter;
}

void continueLesson() {
    MaskLayer::getInstance()->MaskCallbackTarget();
}

// Chooses the step that explains a wrong swap.
void explainNext(const Lesson::Puzzle& puzzle) {
    int& next = MaskLayer::getInstance()->guideStep;
    const Progress beforeLastSkill = puzzle.enemySwap ? EnemySwapped : Cast;
    if (progress() == Nothing) next = Lesson::wrongFirstMove;
    if (progress() == Swapped) next = Lesson::wrongSecondMove;
    if (progress() == beforeLastSkill) next = Lesson::wrongThirdMove;
}

}  // namespace

// Returns true if the swap is a mistake. The battle then continues the lesson, which explains the mistake.
bool puzzleSeesSwap(GemCell from, GemCell to) {
    const auto& puzzle = lesson().puzzle;
    if (!puzzle) return false;
    const bool isSolution = progress() == Nothing && puzzle->swap.joins(from, to);
    if (isSolution) {
        progress() = Swapped;
        continueLesson();
    } else {
        explainNext(*puzzle);
    }
    return !isSolution;
}

// Before the swap, the player may cast any skill except that of `wrongCaster`. After it, any other skill is
// the next move of the solution.
void puzzleSeesCast(const CardSprite* card) {
    const auto& puzzle = lesson().puzzle;
    if (!puzzle || progress() > Swapped) return;
    if (puzzle->wrongCaster && card->id == puzzle->wrongCaster) {
        auto* mask = MaskLayer::getInstance();
        mask->guideStep = progress() == Swapped ? Lesson::wrongSecondMove : Lesson::wrongFirstMove;
        mask->DetachMoveHand();
        return continueLesson();  // after a wrong swap, the battle does this
    }
    if (progress() == Nothing) return;
    progress() = Cast;
    if (lessonStep().until == LessonStep::PuzzleMove)
        continueLesson();  // otherwise the next turn continues it
}

// Returns the enemy's next swap, if the puzzle prescribes one. The computer asks once in each of its turns.
std::optional<GemSwap> takePuzzleEnemySwap() {
    const auto& puzzle = lesson().puzzle;
    if (!puzzle || !puzzle->enemySwap || progress() != Cast) return {};
    progress() = EnemySwapped;
    return puzzle->enemySwap;
}
