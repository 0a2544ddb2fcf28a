// Finds the current lesson and its step, and lets the battle report events, swaps and casts to them.
#include <algorithm>
#include <array>

#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Novice.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/NoviceGuide/ScriptedBattles.h"
#include "engine/scene/Actions.h"

namespace {

MaskLayer& mask() {
    return *MaskLayer::getInstance();
}

// Shows the step with the number `guideStep`.
void goOn() {
    mask().MaskCallbackTarget();
}

// What the player and the enemy have done in a riddle so far: the values of `MaskLayer::battleGuideCounter`.
enum Progress { Nothing, Swapped, Cast, EnemySwapped };

// Jumps to a step that comments on a mistake.
void commentAt(int step) {
    mask().guideStep = step;
    mask().DetachMoveHand();
    goOn();
}

const Lesson& lessonOf(int battle) {
    static const Lesson none;
    static const std::array all{&firstLesson, &secondLesson, &thirdLesson,   &fourthLesson,
                                &fifthLesson, &sixthLesson,  &seventhLesson, &eighthLesson};
    return battle >= 0 && battle < static_cast<int>(all.size()) ? *all[static_cast<size_t>(battle)] : none;
}

}  // namespace

const Lesson& lesson() {
    const auto* scenes = SceneManager::getInctanse();
    return lessonOf(scenes->m_isNewBie ? scenes->m_newBieStep : -1);
}

// Returns the current step. The mask only stores the number of the next step, so this is the step before it.
const LessonStep& lessonStep() {
    static const LessonStep none;
    const auto& steps = lesson().steps;
    // Only the steps that open a page share their `next`. They do not wait for an event, so it does not
    // matter which of them is found.
    const auto shown = std::ranges::find(steps, mask().guideStep, &LessonStep::next);
    return shown == steps.end() ? none : *shown;
}

// Returns true if the current step was waiting for this event.
bool tellLesson(LessonStep::Event event, Node* battle) {
    const LessonStep& step = lessonStep();
    if (step.until != event || event == LessonStep::None) return false;
    mask().DetachMoveHand();
    if (step.lingers > 0) {
        mask().MaskColorVisble(false);  // so that the player can see what happens next
        battle->runAction(goOnAfter(step.lingers));
    } else {
        goOn();
    }
    return true;
}

Action* goOnAfter(float seconds) {
    const int next = mask().guideStep;
    return sequence(wait(seconds), call([next] {
                        if (mask().guideStep == next) goOn();
                    }));
}

// --- Riddles

// Returns true if the swap is a mistake. The battle then calls the guide, which shows the comment.
bool riddleSeesSwap(GemCell from, GemCell to) {
    const auto& riddle = lesson().riddle;
    if (!riddle) return false;
    int& progress = mask().battleGuideCounter;
    if (progress == Nothing && riddle->swap.joins(from, to)) {
        progress = Swapped;
        goOn();
        return false;
    }
    // The last move of a riddle is a cast, so every swap is wrong then.
    const Progress beforeLastMove = riddle->enemySwap ? EnemySwapped : Cast;
    if (progress == Nothing) mask().guideStep = Lesson::wrongFirstMove;
    if (progress == Swapped) mask().guideStep = Lesson::wrongSecondMove;
    if (progress == beforeLastMove) mask().guideStep = Lesson::wrongThirdMove;
    return true;
}

void riddleSeesCast(const CardSprite* card) {
    const auto& riddle = lesson().riddle;
    int& progress = mask().battleGuideCounter;
    if (!riddle || progress > Swapped) return;
    if (riddle->wrongCaster && card->id == riddle->wrongCaster)
        return commentAt(progress == Swapped ? Lesson::wrongSecondMove : Lesson::wrongFirstMove);
    if (progress == Nothing) return;
    progress = Cast;
    if (lessonStep().until == LessonStep::RiddleMove) goOn();  // otherwise the next turn continues the lesson
}

// Returns the enemy's next swap, if the riddle prescribes it. The computer asks once in each of its turns.
std::optional<GemSwap> riddleEnemySwap() {
    const auto& riddle = lesson().riddle;
    int& progress = mask().battleGuideCounter;
    if (!riddle || !riddle->enemySwap || progress != Cast) return {};
    progress = EnemySwapped;
    return riddle->enemySwap;
}
