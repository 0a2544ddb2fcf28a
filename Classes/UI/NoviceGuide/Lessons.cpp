// Finds the current lesson (a scripted battle) and its current step, and continues the lesson when the battle
// reports the event for which this step waits.

#include <algorithm>
#include <array>

#include "CoreFight/Novice.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/NoviceGuide/ScriptedBattles.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Node.h"

namespace {

MaskLayer& mask() {
    return *MaskLayer::getInstance();
}

}  // namespace

void startNextStep() {
    mask().MaskCallbackTarget();
}

const Lesson& lesson() {
    static const Lesson none;
    static const std::array all{&firstLesson, &secondLesson, &thirdLesson,   &fourthLesson,
                                &fifthLesson, &sixthLesson,  &seventhLesson, &eighthLesson};
    const auto* scenes = SceneManager::getInctanse();
    const int number = scenes->m_newBieStep;  // despite its name, this counts lessons
    const bool isLesson = scenes->m_isNewBie && number >= 0 && number < std::ssize(all);
    return isLesson ? *all[static_cast<size_t>(number)] : none;
}

// Returns the visible step, which leads to the step `guideStep`. Returns an empty step while a page covers
// the battle, or while a mistake has not been explained yet.
const LessonStep& lessonStep() {
    static const LessonStep none;
    const auto& steps = lesson().steps;
    const auto shown = std::ranges::find(steps, mask().guideStep, &LessonStep::next);
    const bool isPageOpen = mask().guideStep == LessonStep::setByPage;
    return isPageOpen || shown == steps.end() ? none : *shown;
}

// Returns true if the current step was waiting for this event.
bool tellLesson(LessonStep::Event event, Node* battle) {
    const LessonStep& step = lessonStep();
    const bool isAwaited = step.until == event && event != LessonStep::None;
    if (!isAwaited) return false;
    mask().DetachMoveHand();
    if (step.lingers > 0) {
        mask().MaskColorVisble(false);  // so that the player can see what happens next
        battle->runAction(goOnAfter(step.lingers));
    } else {
        startNextStep();
    }
    return true;
}

// Returns an action that starts the next step after a delay, unless a tap has started it by then.
Action* goOnAfter(float seconds) {
    const int next = mask().guideStep;
    return sequence(wait(seconds), call([next] {
                        if (mask().guideStep == next) startNextStep();
                    }));
}
