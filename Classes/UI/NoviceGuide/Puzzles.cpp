// Checks the player's moves in the puzzle battles. The solution starts with one prescribed swap. After it,
// the player only casts skills until the battle is won. Some puzzles have one exception: after the first
// skill, the player makes any swap they like, and the enemy answers with a prescribed one.
//
// After a wrong move, the lesson explains the mistake, and the battle starts over.

#include "CoreFight/Cards/CardSprite.h"
#include "UI/NoviceGuide/LessonSteps.h"
#include "UI/NoviceGuide/MaskLayer.h"

namespace {

// The player's progress with the solution: the values of `MaskLayer::battleGuideCounter`.
enum Progress { NotStarted, Swapped, Cast, EnemySwapped };

int& progress() {
    return MaskLayer::getInstance()->battleGuideCounter;
}

// Makes the explanation of a wrong move the next step of the lesson, but does not start it yet.
void chooseExplanation() {
    int& nextStep = MaskLayer::getInstance()->guideStep;
    switch (progress()) {
        case NotStarted: nextStep = Lesson::wrongFirstMove; break;
        case Swapped: nextStep = Lesson::wrongSecondMove; break;
        default: nextStep = Lesson::wrongThirdMove; break;
    }
}

}  // namespace

void restartPuzzle() {
    progress() = NotStarted;
}

// Returns true if the battle has to continue the lesson when the gems have moved. Returns false for the
// correct first swap, because the lesson continues at once.
bool puzzleSeesSwap(GemCell from, GemCell to) {
    const auto& puzzle = lesson().puzzle;
    if (!puzzle) return false;
    const bool isSolution = progress() == NotStarted && puzzle->swap.joins(from, to);
    if (isSolution) {
        progress() = Swapped;
        startNextStep();
        return false;
    }
    const bool isAnySwapRight = progress() == Cast && puzzle->enemySwap;
    if (!isAnySwapRight) chooseExplanation();
    return true;
}

// The card `wrongCaster` must not cast the first skill. After that, any card may cast.
void puzzleSeesCast(const CardSprite* card) {
    const auto& puzzle = lesson().puzzle;
    const bool hasCast = progress() >= Cast;
    if (!puzzle || hasCast) return;
    if (puzzle->wrongCaster && card->id == puzzle->wrongCaster) {
        chooseExplanation();
        MaskLayer::getInstance()->DetachMoveHand();
        return startNextStep();
    }
    if (progress() == NotStarted) return;  // the player may cast before the swap, but that solves nothing
    progress() = Cast;
    // If the enemy moves next, the lesson continues with the player's next turn.
    if (lessonStep().until == LessonStep::PuzzleMove) startNextStep();
}

// Returns the enemy's next swap, if the puzzle prescribes one. The computer asks once in each of its turns.
std::optional<GemSwap> takePuzzleEnemySwap() {
    const auto& puzzle = lesson().puzzle;
    if (!puzzle || !puzzle->enemySwap || progress() != Cast) return {};
    progress() = EnemySwapped;
    return puzzle->enemySwap;
}
