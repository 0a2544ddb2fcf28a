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

// What the player and the enemy have done in a riddle so far: the values of `MaskLayer::battleGuideCounter`.
enum Progress { Nothing, Swapped, Cast, EnemySwapped };

// Jumps to a step that comments on a mistake.
void commentAt(int step) {
    mask().guideStep = step;
    mask().DetachMoveHand();
    mask().MaskCallbackTarget();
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
    const auto shown =
        std::ranges::find(steps, mask().guideStep, &LessonStep::next);  // unique, except for `setByPage`
    return shown == steps.end() ? none : *shown;
}

bool tellLesson(LessonStep::Event event, Node* battle) {
    const LessonStep& step = lessonStep();
    if (step.until != event || event == LessonStep::None) return false;
    mask().DetachMoveHand();
    if (step.lingers > 0) {
        mask().MaskColorVisble(false);  // so that the player can see what happens next
        battle->runAction(goOnAfter(step.lingers));
    } else {
        mask().MaskCallbackTarget();
    }
    return true;
}

Action* goOnAfter(float seconds) {
    const int next = mask().guideStep;
    return sequence(wait(seconds), call([next] {
                        if (mask().guideStep == next) mask().MaskCallbackTarget();
                    }));
}

// --- Riddles

bool riddleSeesSwap(GemCell from, GemCell to) {
    const auto& riddle = lesson().riddle;
    if (!riddle) return false;
    int& progress = mask().battleGuideCounter;
    if (progress == Nothing && riddle->swap.joins(from, to)) {
        progress = Swapped;
        mask().MaskCallbackTarget();
        return false;
    }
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
    if (!riddle->wrongCaster) mask().MaskCallbackTarget();  // otherwise the guide waits for the next turn
}

std::optional<GemSwap> riddleEnemySwap() {
    const auto& riddle = lesson().riddle;
    int& progress = mask().battleGuideCounter;
    if (!riddle || !riddle->enemySwap || progress != Cast) return {};
    progress = EnemySwapped;
    return riddle->enemySwap;
}
