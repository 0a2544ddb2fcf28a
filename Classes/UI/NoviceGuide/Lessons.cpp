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

// Returns the visible step. `MaskLayer::guideStep` is the number of the step after it.
const LessonStep& lessonStep() {
    static const LessonStep none;
    const auto& steps = lesson().steps;
    // Several steps have the same `next` only if they open a page. The battle does not need to tell these
    // apart.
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
        mask().MaskCallbackTarget();
    }
    return true;
}

// Starts the next step after a delay, unless a tap has started it by then.
Action* goOnAfter(float seconds) {
    const int next = mask().guideStep;
    return sequence(wait(seconds), call([next] {
                        if (mask().guideStep == next) mask().MaskCallbackTarget();
                    }));
}
